#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <random>
#include <sstream>

#include "hwx/HWxText.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"

// Features of all families that have a tool, repeated over an uneven body, make what the same ones do when each is
// drawn in its place. A seed makes a part. KELVO_SEEDS names the first one and the last one, as for RandomEdits.
namespace {
// Where a feature is drawn: moved, or behind a plane across X
struct Place {
  double dx = 0, dy = 0, mirror = 0;
  bool isMirrored = false;

  double X(double x) const { return isMirrored ? 2 * mirror - x : x + dx; }
  double Y(double y) const { return y + dy; }
};

class Drawing {
 public:
  explicit Drawing(unsigned seed) : random_(seed) {}

  std::vector<std::wstring> lines;

  double Between(double low, double high) {  // in steps of half a millimetre: things often lie flush
    const int steps = static_cast<int>((high - low) / 0.05);
    return low + 0.05 * static_cast<int>(random_() % static_cast<unsigned>(steps + 1));
  }
  int Below(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

  // Adds a line, and answers the name of what it makes.
  template <class... Parts>
  std::wstring Do(const Parts&... parts) {
    std::wostringstream line;
    (line << ... << parts);
    line << L" |; " << ++count_;
    lines.push_back(line.str());
    return std::to_wstring(count_ + 1) + L".1";
  }
  void Sketch(const wchar_t* plane, double offset) {
    const std::wstring at =
        Do(L"PlaneOffsetPlaneReq | Origin Plane = String \"", plane, L"\" | Offset = String \"", 10 * offset, L" mm\"");
    Do(L"RQxSketchOnWorkplaneReq | Plane = UloRef ", at);
  }
  void Lines(const std::vector<std::pair<double, double>>& points) {
    std::wostringstream all;
    for (const auto& [x, y] : points) all << L' ' << x << L' ' << y;
    Do(L"RQxPolylineReq | Points = DoubleVect", all.str());
  }
  std::wstring Profile(std::vector<std::pair<double, double>> points) {
    points.push_back(points.front());
    Lines(points);
    return Do(L"NFxProfileCreateReq");
  }
  std::wstring Circle(double x, double y, double radius) {
    Do(L"RQxCircByCtrReq | Center = DoubleVect ", x, L' ', y, L" | Radius = Double ", radius);
    return Do(L"NFxProfileCreateReq");
  }
  std::wstring Box(double x0, double y0, double x1, double y1) {
    return Profile({{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}});
  }
  std::wstring Upright(double x, double y) {
    const std::wstring low = Do(L"FixedPointReq | Position = Point3 ", x, L',', y, L",0");
    const std::wstring high = Do(L"FixedPointReq | Position = Point3 ", x, L',', y, L",1");
    return Do(L"PointsAxisReq | Points = UloRefVect ", low, L' ', high);
  }

  // A block of 15 x 8 x 3 with steps, pockets and slots where y is below 5, and a flat band or a channel beyond
  void UnevenBody(bool hasChannel) {
    const std::wstring block = Box(0, 0, 15, 8);
    body_ = Do(L"Create Extrusion | Profile = UloRef ", block, L" | Distance = String \"30 mm\" | Operation = Int 1");
    body_.back() = L'2';
    for (int i = 0; i < 5; ++i) {
      const double x = Between(0.5, 12), y = Between(0, 3.5), depth = Between(0.5, 2.5);
      const bool adds = Below(2) == 0;
      Sketch(L"XY Plane", 3);
      Extrude(Box(x, y, std::min(x + Between(0.5, 4), 15.), std::min(y + Between(0.5, 4), 4.5)), depth, !adds);
    }
    if (!hasChannel) return;
    Sketch(L"XY Plane", 3);
    Extrude(Box(0.5, 5.5, 14.5, 7.5), 1.5, true);
  }
  std::wstring Extrude(const std::wstring& profile, double depth, bool cuts, bool isReversed = false) {
    return Do(L"Create Extrusion | Profile = UloRef ", profile, L" | Distance = String \"", 10 * depth,
              L" mm\" | Operation = Int ", cuts ? 2 : 3, L" | Reverse = Bool ", cuts != isReversed ? L"true" : L"false",
              L" | Bodies = UloRefVect ", body_);
  }
  const std::wstring& Body() const { return body_; }

 private:
  std::mt19937 random_;
  int count_ = 10;
  std::wstring body_;
};

struct Sizes {
  double x, y, z, a, b, c;
  int way;
  bool cuts;
  const wchar_t* Operation() const { return cuts ? L"2" : L"3"; }
};
using Draw = std::wstring (*)(Drawing& to, const Sizes& size, const Place& at);
const struct {
  const char* name;
  Draw draw;
  bool hasChannel = false;
} kFamilies[] = {
    {"extrusion",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", size.z);
       const std::wstring profile = size.way % 2 ? to.Circle(at.X(size.x), at.Y(size.y), size.a)
                                                 : to.Profile({{at.X(size.x - size.a), at.Y(size.y - size.b)},
                                                               {at.X(size.x + size.a), at.Y(size.y - size.b)},
                                                               {at.X(size.x + size.b), at.Y(size.y + size.c)}});
       return to.Extrude(profile, 4 * size.b, size.cuts, size.way / 2 % 2 == 1);
     }},
    {"revolution",
     [](Drawing& to, const Sizes& size, const Place& at) {
       const std::wstring axis = to.Upright(at.X(size.x), at.Y(size.y));
       to.Sketch(L"XZ Plane", at.Y(size.y));
       const double out = size.way % 2 ? 0 : 0.2;
       const std::wstring profile = to.Profile({{-at.X(size.x + out), size.z - size.b},
                                                {-at.X(size.x + out + size.a), size.z},
                                                {-at.X(size.x + out), size.z + size.c}});
       return to.Do(L"Create Revolution | Profile = UloRef ", profile, L" | Axis = UloRef ", axis,
                    L" | Angle = String \"360 deg\" | Operation = Int ", size.Operation(), L" | Bodies = UloRefVect ",
                    to.Body());
     }},
    {"sweep",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", size.z);
       to.Lines({{at.X(size.x), at.Y(size.y)},
                 {at.X(size.x), at.Y(size.y + size.a)},
                 {at.X(size.x + 2 * size.b), at.Y(size.y + 2 * size.a)}});
       const std::wstring path = to.Do(L"RQx2dPathCreateReq");
       to.Sketch(L"XZ Plane", at.Y(size.y));
       const std::wstring profile = to.Circle(-at.X(size.x), size.z, 0.2);
       return to.Do(L"Create Sweep | Profile = UloRef ", profile, L" | Path = UloRef ", path, L" | Operation = Int ",
                    size.Operation(), L" | Bodies = UloRefVect ", to.Body());
     }},
    {"loft",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", size.z - size.b);
       const std::wstring low =
           to.Box(at.X(size.x - size.a), at.Y(size.y - size.a), at.X(size.x + size.a), at.Y(size.y + size.a));
       to.Sketch(L"XY Plane", size.z + size.c);
       const std::wstring high =
           to.Box(at.X(size.x - size.b), at.Y(size.y - size.c), at.X(size.x + size.b), at.Y(size.y + size.c));
       return to.Do(
           L"Create Loft Feature | Operation = Int ", size.Operation(),
           L" | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef ", low,
           L" | TangentType0 = Int 0 | Weight0 = String \"0\" | Angle0 = String \"90 deg\" | Profile1 = UloRef ", high,
           L" | TangentType1 = Int 0 | Weight1 = String \"0\" | Angle1 = String \"90 deg\"",
           L" | Modify ExistingBodies = UloRefVect ", to.Body());
     }},
    {"coil",
     [](Drawing& to, const Sizes& size, const Place& at) {
       const std::wstring axis = to.Upright(at.X(size.x), at.Y(size.y));
       to.Sketch(L"XZ Plane", at.Y(size.y));
       const double x = size.x + 0.2 + size.a, z = size.z - 0.4;
       const std::wstring profile =
           to.Profile({{-at.X(x), z}, {-at.X(x + 0.15), z}, {-at.X(x + 0.15), z + 0.15}, {-at.X(x), z + 0.15}});
       return to.Do(L"Create Coil Feature | Profile = UloRef ", profile, L" | Axis = UloRef ", axis,
                    L" | Operation = Int ", size.Operation(),
                    L" | Type = Int 0 | Reverse = Bool false | Rotation = Bool ", at.isMirrored ? L"false" : L"true",
                    L" | Pitch = String \"3 mm\" | Revolutions = String \"2\" | Height = String \"1 cm\" | Taper Angle "
                    L"= String \"0 deg\"",
                    L" | Start Condition = Bool false | Start Transition Angle = String \"90 deg\"",
                    L" | Start Flat Angle = String \"90 deg\" | End Condition = Bool false",
                    L" | End Transition Angle = String \"90 deg\" | End Flat Angle = String \"90 deg\"",
                    L" | Affected Solid = UloRef ", to.Body());
     }},
    {"hole",
     [](Drawing& to, const Sizes& size, const Place& at) {
       const bool isThrough = size.way % 2 == 0;
       to.Sketch(L"XY Plane", isThrough ? 0 : size.z);
       const std::wstring point = to.Do(L"RQxPointReq | Position = DoubleVect ", at.X(size.x), L' ', at.Y(size.y));
       const std::wstring extent = isThrough ? L"3 | Flip = Bool true"
                                             : L"1 | Tip Angle = String \"118 deg\" | Depth = String \"" +
                                                   std::to_wstring(30 * size.b) + L" mm\"";
       const wchar_t* forms[] = {L"0", L"1 | Mouth Depth = String \"1 mm\" | Mouth Diameter = String \"",
                                 L"2 | Mouth Angle = String \"90 deg\" | Mouth Diameter = String \""};
       const int form = size.way / 2 % 3;
       const std::wstring mouth = form ? std::to_wstring(10 * size.a + 2) + L" mm\"" : L"";
       return to.Do(L"Create Hole | Points = UloRefVect ", point, L" | Diameter = String \"", 10 * size.a,
                    L" mm\" | Extent = Int ", extent, L" | Form = Int ", forms[form], mouth, L" | Bodies = UloRefVect ",
                    to.Body());
     }},
    {"emboss",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", 3);
       const std::wstring profile = to.Box(at.X(size.x), 6, at.X(size.x + size.a), 7);
       return to.Do(
           L"Create Emboss | Profile = UloRef ", profile, L" | WrapFaces = ENTITYVect  | Depht = String \"",
           10 * size.b, L" mm\" | Taper = String \"0 deg\" | OperationType = Bool ", size.cuts ? L"false" : L"true",
           L" | ReverseDir = Bool false | BothWays = Bool false | FromPlane = Bool false | WrapToSurf = Bool false");
     }},
    {"rib",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", 3 - size.b);
       to.Lines({{at.X(size.x), 6}, {at.X(size.x), 7}});
       const std::wstring path = to.Do(L"RQxOpenProfileFromPathCreateReq | Depth = String \"", 10 * size.a,
                                       L" mm\" | Extent = Int 2 | Extend = Bool true");
       return to.Do(L"Create Rib | Profile = UloRef ", path, L" | Solid body = UloRef ", to.Body(),
                    L" | Thickness = String \"", 10 * size.a, L" mm\" | Extent = String \"0 mm\" | Flip = Bool false",
                    L" | TwoWay = Bool true | Termination Type = Int 1 | Direction Type = Int 1");
     },
     true}};

// Runs the lines. What has no effect in its place is left out, but for the feature that is repeated.
std::string Make(Part& part, const std::vector<std::wstring>& lines, std::size_t needed) {
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const std::string causes = CausesOf([&] { return i ? ReplayNext(lines[i]) : Replay(part, {lines[i]}); });
    const auto says = [&](const char* code) { return causes.find(code) != std::string::npos; };
    const bool hasNoEffect = says("0xE00C0004") || says("0xE00D0116");
    if (!causes.empty() && (i == needed || !hasNoEffect)) return causes;
  }
  return {};
}

enum EOutcome { kAlike, kNotDrawn, kDifferent };

EOutcome Compare(unsigned seed) {
  Drawing repeated(seed);
  const auto& family = kFamilies[seed % std::size(kFamilies)];
  repeated.UnevenBody(family.hasChannel);
  const Sizes size{repeated.Between(1.2, 2.2), repeated.Between(1, 3.5),     repeated.Between(1, 4),
                   repeated.Between(0.3, 0.8), repeated.Between(0.25, 0.75), repeated.Between(0.3, 0.6),
                   repeated.Below(12),         repeated.Below(2) == 0};
  Drawing single = repeated;
  std::vector<Place> places{{}};
  const std::wstring feature = family.draw(repeated, size, {});
  const std::size_t original = repeated.lines.size() - 1;
  if (repeated.Below(2)) {
    const double step = repeated.Between(3, 5);
    for (int i = 1; i < 3; ++i) places.push_back({i * step});
    repeated.Do(L"Create Rectangular Pattern | Features = UloRefVect ", feature,
                L" | Origin Direction = String \"X Axis\" | Count = String \"3\" | Spacing = String \"", 10 * step,
                L" mm\"");
  } else {
    const double middle = repeated.Between(4, 8);
    places.push_back({0, 0, middle, true});
    const std::wstring plane = repeated.Do(
        L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"", 10 * middle, L" mm\"");
    repeated.Do(L"Create Mirror | Features = UloRefVect ", feature, L" | Plane = UloRef ", plane);
  }
  for (const Place& place : places) family.draw(single, size, place);

  const bool tells = std::getenv("KELVO_SEEDS");
  const std::string trace = "seed " + std::to_string(seed) + ", " + family.name;
  Part drawn;
  if (const std::string causes = Make(drawn, single.lines, original); !causes.empty()) {
    if (tells) std::cout << trace << " is not drawn: " << causes;
    return kNotDrawn;
  }
  const std::vector<double> expected = Volumes(drawn);
  drawn.Close();
  SCOPED_TRACE(trace);
  Part part;
  const std::string causes = Make(part, repeated.lines, original);
  EXPECT_EQ(causes, "");
  const std::vector<double> volumes = Volumes(part);
  EXPECT_EQ(volumes.size(), 1u);
  const double difference = volumes.front() - expected.front();
  EXPECT_NEAR(difference, 0, 1e-6 * expected.front());
  const bool isAlike = causes.empty() && std::abs(difference) < 1e-6 * expected.front();
  if (!isAlike && tells) {
    for (const std::wstring& line : repeated.lines) std::cout << HWxText::ToUtf8(line) << '\n';
  }
  return isAlike ? kAlike : kDifferent;
}
}  // namespace

TEST(RepeatedFeatures, AreLikeThoseDrawnOneByOne) {
  unsigned first = 1, last = 24;
  if (const char* seeds = std::getenv("KELVO_SEEDS")) std::istringstream(seeds) >> first >> last;
  int count[3] = {};
  for (unsigned seed = first; seed <= last; ++seed) ++count[Compare(seed)];
  EXPECT_GT(count[kAlike], 2 * count[kNotDrawn]);
  if (std::getenv("KELVO_SEEDS")) {
    std::cout << count[kAlike] << " alike, " << count[kDifferent] << " different, " << count[kNotDrawn]
              << " not drawn\n";
  }
}
