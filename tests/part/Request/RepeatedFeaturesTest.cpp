#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <iostream>
#include <numbers>
#include <random>
#include <sstream>

#include "hwx/HWxStream.h"
#include "hwx/HWxText.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"

// Features of all families that have a tool, repeated over an uneven body, make what the same ones do when each is
// drawn in its place. A seed makes a part. KELVO_SEEDS names the first one and the last one, as for RandomEdits.
namespace {
// Where a feature is drawn: moved, and mirrored along X, along Y or both, which turns it about Z
struct Place {
  double dx = 0, dy = 0, alongX = 1, alongY = 1;

  double X(double x) const { return alongX * x + dx; }
  double Y(double y) const { return alongY * y + dy; }
  bool IsMirrored() const { return alongX * alongY < 0; }
  Place operator*(const Place& first) const {
    return {X(first.dx), Y(first.dy), alongX * first.alongX, alongY * first.alongY};
  }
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
    HWxStream<std::wostringstream> line;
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
    HWxStream<std::wostringstream> all;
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

  // The body that the features change
  void Block(double length, double width, double height) {
    body_ = Do(L"Create Extrusion | Profile = UloRef ", Box(0, 0, length, width), L" | Distance = String \"",
               10 * height, L" mm\" | Operation = Int 1");
    body_.back() = L'2';
  }
  // A block of 15 x 8 x 3 with steps, pockets and slots where y is below 5, and a flat band or a channel beyond
  void UnevenBody(bool hasChannel) {
    Block(15, 8, 3);
    for (int i = 0; i < 5; ++i) {
      const double x = Between(0.5, 12), y = Between(0, 3.5), depth = Between(0.5, 2.5);
      const bool adds = Below(2) == 0;
      Sketch(L"XY Plane", 3);
      const double width = Between(0.5, 4), length = Between(0.5, 4);
      const bool isRound = Below(3) == 0;
      Extrude(isRound ? Circle(x + 0.5, y + 0.5, std::min(width / 3, 0.5))
                      : Box(x, y, std::min(x + width, 15.), std::min(y + length, 4.5)),
              depth, !adds);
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
  bool isInRow = false, hasChannel = false;  // where the body is the same all along X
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
                    L" | Type = Int 0 | Reverse = Bool false | Rotation = Bool ", at.IsMirrored() ? L"false" : L"true",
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
       const std::wstring extent =
           isThrough ? L"3 | Flip = Bool true"
                     : L"1 | Tip Angle = String \"118 deg\" | Depth = String \"" + InLine(30 * size.b) + L" mm\"";
       const wchar_t* forms[] = {L"0", L"1 | Mouth Depth = String \"1 mm\" | Mouth Diameter = String \"",
                                 L"2 | Mouth Angle = String \"90 deg\" | Mouth Diameter = String \""};
       const int form = size.way / 2 % 3;
       const std::wstring mouth = form ? InLine(10 * size.a + 2) + L" mm\"" : L"";
       return to.Do(L"Create Hole | Points = UloRefVect ", point, L" | Diameter = String \"", 10 * size.a,
                    L" mm\" | Extent = Int ", extent, L" | Form = Int ", forms[form], mouth, L" | Bodies = UloRefVect ",
                    to.Body());
     }},
    {"combine",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", size.z - size.b);
       const std::wstring profile =
           size.way % 2 ? to.Circle(at.X(size.x), at.Y(size.y), size.a)
                        : to.Box(at.X(size.x - size.a), at.Y(size.y - size.b), at.X(size.x + size.a), at.Y(size.y));
       std::wstring tool = to.Do(L"Create Extrusion | Profile = UloRef ", profile, L" | Distance = String \"",
                                 30 * size.c, L" mm\" | Operation = Int 1");
       tool.back() = L'2';
       std::wstring feature =
           to.Do(L"Create Combine | Blank Body = UloRef ", to.Body(), L" | Tool Bodies = UloRefVect ", tool,
                 L" | Operation = Int ", size.Operation(), L" | Keep Tool Bodies = Bool false");
       feature.back() = L'0';
       return feature;
     }},
    {"emboss",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", 3);
       const std::wstring profile = to.Box(at.X(size.x), 6, at.X(size.x + size.a), 7);
       return to.Do(
           L"Create Emboss | Profile = UloRef ", profile, L" | WrapFaces = ENTITYVect  | Depht = String \"",
           10 * size.b, L" mm\" | Taper = String \"0 deg\" | OperationType = Bool ", size.cuts ? L"false" : L"true",
           L" | ReverseDir = Bool false | BothWays = Bool false | FromPlane = Bool false | WrapToSurf = Bool false");
     },
     true},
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
     true, true}};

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

// Repeats a feature in some way, and answers all places where it is then.
std::vector<Place> Repeat(Drawing& part, const std::wstring& feature, bool isInRow) {
  // What follows the body would also follow the one before where two meet.
  const double step = part.Between(3, isInRow ? 4 : 5), middle = isInRow ? 7.2 : part.Between(4, 8),
               depth = part.Between(2.5, 4.5);
  const auto rows = [&](int count, const std::wstring& more = {}) {
    return part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", feature,
                   L" | Origin Direction = String \"X Axis\" | Count = String \"", count, L"\" | Spacing = String \"",
                   10 * step, L" mm\"", more);
  };
  const auto mirror = [&](const std::wstring& what, const wchar_t* plane, double at) {
    const std::wstring made = part.Do(L"PlaneOffsetPlaneReq | Origin Plane = String \"", plane,
                                      L"\" | Offset = String \"", 10 * at, L" mm\"");
    part.Do(L"Create Mirror | Features = UloRefVect ", what, L" | Plane = UloRef ", made);
  };
  const Place moved{step}, behind{2 * middle, 0, -1};
  switch (part.Below(isInRow ? 3 : 6)) {
    case 0:
      rows(3);
      return {{}, moved, {2 * step}};
    case 1:
      mirror(feature, L"YZ Plane", middle);
      return {{}, behind};
    case 2:
      mirror(rows(2), L"YZ Plane", middle);
      return {{}, moved, behind, behind * moved};
    case 3:
      mirror(feature, L"XZ Plane", depth);
      return {{}, {0, 2 * depth, 1, -1}};
    case 4:
      rows(2,
           L" | Origin Second Direction = String \"Y Axis\" | Second Count = String \"2\" | Second Spacing = String "
           L"\"20 mm\"");
      return {{}, moved, {0, 2}, {step, 2}};
    default: {
      const std::wstring axis = part.Upright(middle, depth);
      part.Do(L"Create Circular Pattern | Features = UloRefVect ", feature, L" | Axis = UloRef ", axis,
              L" | Count = String \"2\" | Angle = String \"180 deg\"");
      return {{}, {2 * middle, 2 * depth, -1, -1}};
    }
  }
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
  const std::wstring feature = family.draw(repeated, size, {});
  const std::size_t original = repeated.lines.size() - 1;
  for (const Place& place : Repeat(repeated, feature, family.isInRow)) family.draw(single, size, place);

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

TEST(RepeatedFeatures, AreWholeWhateverTheFirstOneMet) {
  const auto row = [](Drawing& part, const std::wstring& feature) {  // 4 apart
    part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", feature,
            L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String \"40 mm\"");
  };
  const auto hole = [](Drawing& part,
                       const wchar_t* form) {  // at (2, 2), from the top of a thin plate whose other half is thick
    part.Block(8, 4, 0.5);
    part.Sketch(L"XY Plane", 0.5);
    part.Extrude(part.Box(4, 0, 8, 4), 1.5, false);
    part.Sketch(L"XY Plane", 0.5);
    const std::wstring point = part.Do(L"RQxPointReq | Position = DoubleVect 2 2");
    return part.Do(L"Create Hole | Points = UloRefVect ", point,
                   L" | Diameter = String \"8 mm\" | Extent = Int 3 | Form = Int ", form);
  };
  constexpr double kPi = std::numbers::pi;
  const struct {
    const char* name;
    std::function<void(Drawing& part)> draw;
    double volume;
  } cases[] = {{"a pocket over a hole",
                [&](Drawing& part) {
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  part.Extrude(part.Circle(1, 1, 0.2), 1, true);
                  part.Sketch(L"XY Plane", 1);
                  row(part, part.Extrude(part.Box(0.5, 0.5, 1.5, 1.5), 0.5, true));
                },
                32 - 2 * 0.5 - 0.04 * kPi * 0.5},
               {"a boss half in a wall",
                [&](Drawing& part) {
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  part.Extrude(part.Box(0, 0, 1, 4), 1, false);
                  part.Sketch(L"XY Plane", 1);
                  row(part, part.Extrude(part.Box(0.5, 0.5, 1.5, 1.5), 0.5, false));
                },
                32 + 4 + 0.25 + 0.5},
               {"a bore half beside the edge",
                [&](Drawing& part) {
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  row(part, part.Extrude(part.Circle(0, 2, 0.4), 1, true));
                },
                32 - 0.16 * kPi * 1.5},
               {"a hole through a thinner place", [&](Drawing& part) { row(part, hole(part, L"0")); },
                16 + 24 - 0.16 * kPi * (0.5 + 2)},
               {"a hole with a counterbore",
                [&](Drawing& part) {
                  row(part, hole(part, L"1 | Mouth Depth = String \"2 mm\" | Mouth Diameter = String \"12 mm\""));
                },
                16 + 24 - kPi * (0.16 * 0.3 * 2 + 0.36 * (0.2 + 1.7))},
               {"a boss that was picked after the hole through it",
                [&](Drawing& part) {
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  const std::wstring boss = part.Extrude(part.Circle(2, 2, 0.8), 1, false);
                  part.Sketch(L"XY Plane", 2);
                  row(part, part.Extrude(part.Circle(2, 2, 0.3), 2, true) + L' ' + boss);
                },
                32 + 2 * kPi * (0.64 - 0.09 * 2)},
               {"a slot with round corners through a thinner place",
                [&](Drawing& part) {
                  part.Block(8, 4, 0.5);
                  part.Sketch(L"XY Plane", 0.5);
                  part.Extrude(part.Box(4, 0, 8, 4), 1.5, false);
                  part.Sketch(L"XY Plane", 3);
                  const std::wstring slot = part.Extrude(part.Box(1, 1, 3, 3), 3, true);
                  row(part, slot + L' ' +
                                part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"5 mm\" | Edges0 = "
                                        L"ENTITYVect @1,1,0.25 @3,1,0.25 @1,3,0.25 @3,3,0.25"));
                },
                16 + 24 - (4 - (4 - kPi) * 0.25) * (0.5 + 2)},
               {"a round corner where two bosses lie flush",
                [&](Drawing& part) {
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  const std::wstring wide = part.Extrude(part.Box(1, 1, 3, 1.5), 1, false);
                  part.Sketch(L"XY Plane", 1);
                  const std::wstring deep = part.Extrude(part.Box(1, 1, 1.5, 3), 1, false);
                  row(part, wide + L' ' + deep + L' ' +
                                part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"4 mm\" | Edges0 = "
                                        L"ENTITYVect @1,1,1.5"));
                },
                32 + 2 * (1 + 1 - 0.25 - (4 - kPi) * 0.04)},
               {"pins, two of which touch a wall",
                [&](Drawing& part) {
                  part.Block(15, 8, 3);
                  part.Sketch(L"XY Plane", 3);
                  part.Extrude(part.Box(0.75, 0.5, 4.15, 2.25), 1.75, true);
                  part.Sketch(L"XY Plane", 3);
                  part.Extrude(part.Box(5.15, 0.95, 8, 4.3), 2.5, true);
                  part.Sketch(L"XY Plane", 1.35);
                  const std::wstring pin = part.Extrude(part.Circle(1.25, 1.7, 0.45), 1.8, false);
                  part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", pin,
                          L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String "
                          L"\"43.5 mm\" | Origin Second Direction = String \"Y Axis\" | Second Count = String \"2\""
                          L" | Second Spacing = String \"20 mm\"");
                },
                360 - 3.4 * 1.75 * 1.75 - 2.85 * 3.35 * 2.5 + kPi * 0.2025 * (3 * 1.8 + 0.15)},
               {"a bridge that joins two bodies",
                [&](Drawing& part) {
                  part.Sketch(L"XY Plane", 0);
                  std::wstring other = part.Do(L"Create Extrusion | Profile = UloRef ", part.Box(3, 0, 5, 2),
                                               L" | Distance = String \"10 mm\" | Operation = Int 1");
                  other.back() = L'2';
                  part.Sketch(L"XY Plane", 0);
                  part.Block(2, 2, 1);
                  part.Sketch(L"XY Plane", 0);
                  const std::wstring bridge = part.Box(1, 0.5, 4, 1);
                  row(part, part.Do(L"Create Extrusion | Profile = UloRef ", bridge,
                                    L" | Distance = String \"5 mm\" | Operation = Int 3 | Bodies = UloRefVect ",
                                    part.Body(), L' ', other));
                },
                4 + 4 + 0.25 + 0.75}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Drawing drawing(0);
    test.draw(drawing);
    Part part;
    ASSERT_OK(Replay(part, drawing.lines));
    ExpectVolumes(part, {test.volume});
  }
}

TEST(RepeatedFeatures, AreLikeThoseDrawnOneByOne) {
  unsigned first = 1, last = 18;  // each family twice
  if (const char* seeds = std::getenv("KELVO_SEEDS")) std::istringstream(seeds) >> first >> last;
  int count[3] = {};
  for (unsigned seed = first; seed <= last; ++seed) ++count[Compare(seed)];
  EXPECT_GT(count[kAlike], 2 * count[kNotDrawn]);
  if (std::getenv("KELVO_SEEDS")) {
    std::cout << count[kAlike] << " alike, " << count[kDifferent] << " different, " << count[kNotDrawn]
              << " not drawn\n";
  }
}
