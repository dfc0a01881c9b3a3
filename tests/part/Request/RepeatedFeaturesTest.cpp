/*
 * Builds test parts from lines of command text and checks what patterns and mirrors of their
 * features make. Drawing collects the lines and answers the names of what they make. The seeded
 * comparisons copy a drawing just before its features, let Repeat add a pattern or mirror to one
 * copy, draw the features at each place that Repeat answers in the other, and hand both to
 * Compare, which replays them and compares volume and area. Other tests expect a computed volume,
 * lasting face names or a refusal code. Lengths are in centimetres, and the factors of ten turn
 * them into millimetres for the command strings.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <iostream>
#include <numbers>
#include <random>
#include <span>
#include <sstream>

#include "hwx/HWxStream.h"
#include "hwx/HWxText.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/PartFixture.h"

// Features of all families that have a tool, repeated over an uneven body, make what the same ones do when each is
// drawn in its place. A seed makes a part. KELVO_SEEDS names the first one and the last one, as for RandomEdits.
namespace {
// Where a feature is drawn: moved, and mirrored along X, along Y or both, which turns it about Z
struct Place {
  // The sign is applied before the shift, so with dx = 12 and alongX = -1 a point at 1.5 lands at
  // 10.5. The default values leave a point where it is, which is why an empty Place stands for the
  // original.
  double dx = 0, dy = 0, alongX = 1, alongY = 1;

  double X(double x) const { return alongX * x + dx; }
  double Y(double y) const { return alongY * y + dy; }
  // One mirror changes the handedness of a shape, two make a half turn that keeps it. The coil
  // asks this to choose the way it winds.
  bool IsMirrored() const { return alongX * alongY < 0; }
  // Applies the right side first and then this one, so the first shift is itself mirrored and
  // shifted, and the signs multiply. A step of 3 followed by a mirror at 7.5 gives dx = 15 - 3 =
  // 12 and alongX = -1.
  Place operator*(const Place& first) const {
    return {X(first.dx), Y(first.dy), alongX * first.alongX, alongY * first.alongY};
  }
};

// A copy takes along the lines, the count, the body's name and the state of the generator. Two
// drawings that part at a copy therefore go on with equal names, and what they draw alike stays
// alike line by line. The comparisons rest on this.
class Drawing {
 public:
  explicit Drawing(unsigned seed) : random_(seed) {}

  // One command for each entry, in the order of replay. Make takes an index into this list for the
  // line that has to succeed.
  std::vector<std::wstring> lines;

  double Between(double low, double high) {  // in steps of half a millimetre: things often lie flush
    // Both ends can come up: from 0.25 to 0.75 there are 10 steps, and the remainder by 11 picks
    // one of 11 values.
    const int steps = static_cast<int>((high - low) / 0.05);
    return low + 0.05 * static_cast<int>(random_() % static_cast<unsigned>(steps + 1));
  }
  // Answers 0 to count - 1. The count is a divisor and has to be positive.
  int Below(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

  // Adds a line, and answers the name of what it makes.
  template <class... Parts>
  std::wstring Do(const Parts&... parts) {
    // Arguments that draw lines themselves, such as Box(...), are evaluated before this body runs.
    // Their lines come first and have their numbers by the time this line takes its own.
    HWxStream<std::wostringstream> line;
    (line << ... << parts);
    // The name that is answered is one higher than the number in the line: the first call writes
    // 11 and answers 12.1. To name something else that the same line made, callers replace the
    // last character, for instance by 2 for a body.
    line << L" |; " << ++count_;
    lines.push_back(line.str());
    return std::to_wstring(count_ + 1) + L".1";
  }
  void Sketch(const wchar_t* plane, double offset) {
    // The curves that are drawn afterwards name no sketch and go by the order of the lines. So
    // this call has to come directly before the outline that belongs on the plane, after any other
    // sketch is finished.
    const std::wstring at =
        Do(L"PlaneOffsetPlaneReq | Origin Plane = String \"", plane, L"\" | Offset = String \"", 10 * offset, L" mm\"");
    Do(L"RQxSketchOnWorkplaneReq | Plane = UloRef ", at);
  }
  // Leaves the polyline open and does not answer its name, since a path or profile command follows
  // it as a rule. A caller that needs the name has to derive it from the number of lines, as the
  // bend does.
  void Lines(const std::vector<std::pair<double, double>>& points) {
    HWxStream<std::wostringstream> all;
    for (const auto& [x, y] : points) all << L' ' << x << L' ' << y;
    Do(L"RQxPolylineReq | Points = DoubleVect", all.str());
  }
  // Takes the points by value because it closes the outline by repeating the first one. The list
  // must not be empty.
  std::wstring Profile(std::vector<std::pair<double, double>> points) {
    points.push_back(points.front());
    Lines(points);
    return Do(L"NFxProfileCreateReq");
  }
  std::wstring Circle(double x, double y, double radius) {
    Do(L"RQxCircByCtrReq | Center = DoubleVect ", x, L' ', y, L" | Radius = Double ", radius);
    return Do(L"NFxProfileCreateReq");
  }
  // A mirrored place hands over x0 > x1 or y0 > y1. That reverses the way round the outline but
  // encloses the same rectangle.
  std::wstring Box(double x0, double y0, double x1, double y1) {
    return Profile({{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}});
  }
  // The axis runs through two points above each other, at heights 0 and 1, so it points up.
  // Revolution, coil and circular pattern take it by its name.
  std::wstring Upright(double x, double y) {
    const std::wstring low = Do(L"FixedPointReq | Position = Point3 ", x, L',', y, L",0");
    const std::wstring high = Do(L"FixedPointReq | Position = Point3 ", x, L',', y, L",1");
    return Do(L"PointsAxisReq | Points = UloRefVect ", low, L' ', high);
  }

  // The body that the features change
  void Block(double length, double width, double height) {
    // Operation 1 makes a body of its own. The outline goes into the sketch that is current, so a
    // test that has drawn something before the block calls Sketch again first.
    body_ = Do(L"Create Extrusion | Profile = UloRef ", Box(0, 0, length, width), L" | Distance = String \"",
               10 * height, L" mm\" | Operation = Int 1");
    // With the ending 1 the name stands for the feature, with 2 for the body it made. Later
    // operations need the body, and the few tests that repeat the block itself change the ending
    // back.
    body_.back() = L'2';
  }
  // A block of 15 x 8 x 3 with steps, pockets and slots where y is below 5, and a flat band or an uneven channel beyond
  void UnevenBody(bool hasChannel) {
    Block(15, 8, 3);
    for (int i = 0; i < 5; ++i) {
      // Declarators are evaluated from left to right, so a seed gives these values in a fixed
      // order. As arguments of one call, the order of the draws would be open.
      const double x = Between(0.5, 12), y = Between(0, 3.5), depth = Between(0.5, 2.5);
      const bool adds = Below(2) == 0;
      Sketch(L"XY Plane", 3);
      const double width = Between(0.5, 4), length = Between(0.5, 4);
      const bool isRound = Below(3) == 0;
      // The limits keep the steps inside the plate and off the band at the back. A box is cut off
      // at x = 15 and y = 4.5. A circle has its centre at most at y = 3.5 + 0.5 = 4 and a radius
      // of at most 0.5, so it ends at 4.5 too.
      Extrude(isRound ? Circle(x + 0.5, y + 0.5, std::min(width / 3, 0.5))
                      : Box(x, y, std::min(x + width, 15.), std::min(y + length, 4.5)),
              depth, !adds);
    }
    if (!hasChannel) return;
    Sketch(L"XY Plane", 3);
    // The floor of the channel is at 3 - 1.5 = 1.5. The pockets below start from there and go at
    // most 1 deeper, which leaves 0.5 of the plate under them. They end flush with the wall at y =
    // 7.5.
    Extrude(Box(0.5, 5.5, 14.5, 7.5), 1.5, true);
    for (int i = 0; i < 3; ++i) {
      const double x = Between(1, 12), y = Between(5.5, 6.5), depth = Between(0.2, 1);
      Sketch(L"XY Plane", 1.5);
      Extrude(Box(x, y, x + Between(0.5, 2), 7.5), depth, true);
    }
  }
  std::wstring Extrude(const std::wstring& profile, double depth, bool cuts, bool isReversed = false) {
    // Operation 2 takes from the body and 3 adds to it. Reverse is true where exactly one of cuts
    // and isReversed is set: on the XY plane a cut then goes down from its sketch and a join goes
    // up, and isReversed turns either round.
    return Do(L"Create Extrusion | Profile = UloRef ", profile, L" | Distance = String \"", 10 * depth,
              L" mm\" | Operation = Int ", cuts ? 2 : 3, L" | Reverse = Bool ", cuts != isReversed ? L"true" : L"false",
              L" | Bodies = UloRefVect ", body_);
  }
  const std::wstring& Body() const { return body_; }

  // Changes of faces, which are given as points
  std::wstring Push(const std::wstring& faces, double by) {
    // The faces are text, a blank and an @ before each point, such as " @15,4,1". A negative
    // distance moves a face into the body: -1 takes the wall at x = 15 to 14.
    return Do(L"Create Push Face | Faces = ENTITYVect", faces, L" | Move Type = Int 0 | Distance = String \"", 10 * by,
              L" mm\"");
  }
  std::wstring PlaneAt(const wchar_t* plane, double offset) {
    return Do(L"PlaneOffsetPlaneReq | Origin Plane = String \"", plane, L"\" | Offset = String \"", 10 * offset,
              L" mm\"");
  }
  std::wstring Replace(const std::wstring& face, double x) {
    // Takes the position that the face shall have, not the distance it moves. Changed therefore
    // works out the new position before it calls this.
    const std::wstring plane = PlaneAt(L"YZ Plane", x);
    return Do(
        L"Create Replace Face | Replace Face New Face Count = Int 0 | Replace Face New Plane Count = Int 1 | Replace "
        L"Face New Plane_1 = UloRef ",
        plane, L" | Replace Face Body = UloRef ", body_, L" | Replace Face Existing Faces = ENTITYVect", face);
  }
  std::wstring Thicken(const std::wstring& face, double by) {
    // The sign chooses the operation as well: a positive layer is joined to the body (3), a
    // negative one is cut from it (2). So -0.1 brings a side in by 0.1.
    return Do(L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect", face,
              L" | Thicken Offset_1 = String \"", 10 * by, L" mm\" | Thicken Operation = Int ", by > 0 ? L"3" : L"2",
              L" | Modify ExistingBodies = UloRefVect ", body_,
              L" | Thicken Reverse = Bool false | Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false",
              L" | Thicken Is Surf Body = Bool false");
  }
  std::wstring Split(const wchar_t* how, double x) {
    // The method is pasted in as text, so a caller can append further parameters to it, such as
    // the direction to remove or the faces to split.
    const std::wstring plane = PlaneAt(L"YZ Plane", x);
    return Do(L"Create Split Feature | Split Tool = Int 1 | Work Plane = UloRef ", plane,
              L" | Split Blank Body = UloRef ", body_, L" | Split Method = Int ", how);
  }
  std::wstring Shell(const std::wstring& open) {
    // The wall stays 0.1 thick, and the faces in open are the ones that are taken away.
    return Do(L"Create Shell | Thickness = String \"1 mm\" | Type = Int 0 | Blank bodies = UloRefVect ", body_,
              L" | RemovedFaces = ENTITYVect", open);
  }
  std::wstring Move(double x) {
    return Do(L"Create Move Bodies | Moved bodies = UloRefVect ", body_,
              L" | Move Count = Uint32 1 | Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect \"", 10 * x,
              L" mm\" \"0 mm\" \"0 mm\"");
  }

 private:
  std::mt19937 random_;
  // The start fixes the names: after n lines the last one made n + 11. The bend in ShareTheirBody
  // relies on this sum.
  int count_ = 10;
  // Empty until Block has run, so whatever changes the body has to come after it.
  std::wstring body_;
};

// One set of numbers serves all families, and each draw function takes what it needs from it. The
// meaning of a, b and c therefore differs from family to family.
struct Sizes {
  double x, y, z, a, b, c;
  // Drawn from 0 to 11 and split by remainders. As 12 is divisible by 4 and by 6, the two shapes
  // and two directions of an extrusion come up equally often, and so do the two extents and three
  // mouths of a hole.
  int way;
  bool cuts;
  const wchar_t* Operation() const { return cuts ? L"2" : L"3"; }
};
using Draw = std::wstring (*)(Drawing& to, const Sizes& size, const Place& at);
// Each function works out its coordinates through the place it is given, so a copy in the second
// drawing is drawn there from the start and no pattern or mirror takes part. The lambdas capture
// nothing, which lets them be kept as plain function pointers.
const struct {
  const char* name;
  Draw draw;
  // The first flag shortens the steps in CompareOne, the second asks UnevenBody for a channel and
  // keeps Repeat to rows and mirrors along X.
  bool follows = false, hasChannel = false;  // the body, where it stands, and in a channel along X
} kFamilies[] = {
    {"extrusion",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", size.z);
       // An odd way gives a circle, an even one a triangle without symmetry, which would look
       // different if it were mirrored the wrong way. The next bit of way turns the direction: way
       // 6 is a triangle with its direction reversed.
       const std::wstring profile = size.way % 2 ? to.Circle(at.X(size.x), at.Y(size.y), size.a)
                                                 : to.Profile({{at.X(size.x - size.a), at.Y(size.y - size.b)},
                                                               {at.X(size.x + size.a), at.Y(size.y - size.b)},
                                                               {at.X(size.x + size.b), at.Y(size.y + size.c)}});
       return to.Extrude(profile, 4 * size.b, size.cuts, size.way / 2 % 2 == 1);
     }},
    {"revolution",
     [](Drawing& to, const Sizes& size, const Place& at) {
       const std::wstring axis = to.Upright(at.X(size.x), at.Y(size.y));
       // On the XZ plane the first coordinate of a sketch runs against X, so X values are negated
       // after the place was applied. The sweep, the coil and the sloping fields do the same.
       to.Sketch(L"XZ Plane", at.Y(size.y));
       // At 0 the triangle has a side on the axis and the ring is solid in the middle, at 0.2 a
       // core of that radius stays out. A mirrored place puts the triangle on the other side of
       // the axis, which makes no difference after a full turn.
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
       // The path starts at the centre of the circle that is drawn below, and its first leg runs
       // along Y, square to the plane of that circle. The second leg bends away in X.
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
       // The lower section is a square with half its side equal to a, at z - b. The upper one is a
       // rectangle of 2b by 2c at z + c, so the sides lean differently in X and in Y.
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
       // The section is a square of 0.15 whose inner side keeps a distance of 0.2 + a from the
       // axis, so the turns do not reach it.
       const double x = size.x + 0.2 + size.a, z = size.z - 0.4;
       const std::wstring profile =
           to.Profile({{-at.X(x), z}, {-at.X(x + 0.15), z}, {-at.X(x + 0.15), z + 0.15}, {-at.X(x), z + 0.15}});
       // The mirror image of a helix winds the other way, so Rotation changes where the place has
       // a single mirror. With both mirrors the place is a half turn, and the winding stays as it
       // was.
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
       // A hole through the body starts at the bottom and is flipped upwards, so the uneven top
       // does not matter. A blind one starts at the drawn height and is 3b deep.
       const bool isThrough = size.way % 2 == 0;
       to.Sketch(L"XY Plane", isThrough ? 0 : size.z);
       const std::wstring point = to.Do(L"RQxPointReq | Position = DoubleVect ", at.X(size.x), L' ', at.Y(size.y));
       const std::wstring extent =
           isThrough ? L"3 | Flip = Bool true"
                     : L"1 | Tip Angle = String \"118 deg\" | Depth = String \"" + InLine(30 * size.b) + L" mm\"";
       const wchar_t* forms[] = {L"0", L"1 | Mouth Depth = String \"1 mm\" | Mouth Diameter = String \"",
                                 L"2 | Mouth Angle = String \"90 deg\" | Mouth Diameter = String \""};
       // This is independent of the bit that chose the extent: way 9 is odd and gives a blind
       // hole, and 9 / 2 % 3 = 1 gives it a mouth with a depth. The mouth is 2 mm wider than the
       // hole. Form 0 has no open quote to close, so its text stays empty.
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
       // Operation 1 keeps the tool apart from the body until the combination uses it up. The tool
       // itself is not repeated, only the combination is.
       std::wstring tool = to.Do(L"Create Extrusion | Profile = UloRef ", profile, L" | Distance = String \"",
                                 30 * size.c, L" mm\" | Operation = Int 1");
       tool.back() = L'2';
       std::wstring feature =
           to.Do(L"Create Combine | Blank Body = UloRef ", to.Body(), L" | Tool Bodies = UloRefVect ", tool,
                 L" | Operation = Int ", size.Operation(), L" | Keep Tool Bodies = Bool false");
       // For a combination the name has to end in 0 where a pattern takes it as a feature.
       feature.back() = L'0';
       return feature;
     }},
    {"emboss",
     [](Drawing& to, const Sizes& size, const Place& at) {
       // Nothing in UnevenBody reaches higher than 3 + 2.5 = 5.5, so a plane at 6 is above the
       // whole body wherever the area is drawn.
       to.Sketch(L"XY Plane", 6);
       // The area is 1 long and ends at 2.4 at most. CompareOne puts the mirror across Y at 2.5 or
       // more, so an image there does not touch its original.
       const double y = std::min(size.y, 1.4);  // where two meet, one would stand on the other
       const std::wstring profile = to.Box(at.X(size.x), at.Y(y), at.X(size.x + size.a), at.Y(y + 1));
       return to.Do(
           L"Create Emboss | Profile = UloRef ", profile, L" | WrapFaces = ENTITYVect  | Depht = String \"",
           10 * size.b, L" mm\" | Taper = String \"0 deg\" | OperationType = Bool ", size.cuts ? L"false" : L"true",
           L" | ReverseDir = Bool false | BothWays = Bool false | FromPlane = Bool false | WrapToSurf = Bool false");
     },
     true},
    {"rib",
     [](Drawing& to, const Sizes& size, const Place& at) {
       to.Sketch(L"XY Plane", 3 - size.b);
       // The Y values are written out and do not go through the place, which is right as long as
       // ribs are repeated along X alone. The line from 6 to 7 is shorter than the channel, and
       // Extend takes it to the walls at both ends.
       to.Lines({{at.X(size.x), 6}, {at.X(size.x), 7}});
       const std::wstring path = to.Do(L"RQxOpenProfileFromPathCreateReq | Depth = String \"", 10 * size.a,
                                       L" mm\" | Extent = Int 2 | Extend = Bool true");
       return to.Do(L"Create Rib | Profile = UloRef ", path, L" | Solid body = UloRef ", to.Body(),
                    L" | Thickness = String \"", 10 * size.a, L" mm\" | Extent = String \"0 mm\" | Flip = Bool false",
                    L" | TwoWay = Bool true | Termination Type = Int 1 | Direction Type = Int 1");
     },
     true, true}};

std::wstring DrawFamily(const std::string& name, Drawing& to, const Sizes& size) {
  // The name has to be one of the table, as the result of the search is used unchecked. The empty
  // place draws the feature at its own coordinates.
  return std::ranges::find(kFamilies, name, [](const auto& family) { return std::string(family.name); })
      ->draw(to, size, {});
}

// Runs the lines. What has no effect in its place is left out, but for the feature that is repeated.
std::string Make(Part& part, const std::vector<std::wstring>& lines, std::size_t needed) {
  for (std::size_t i = 0; i < lines.size(); ++i) {
    // The first line goes to Replay, which takes the part, and the others to ReplayNext. Running
    // them one by one makes it possible to pass over a single failure and go on.
    const std::string causes = CausesOf([&] { return i ? ReplayNext(lines[i]) : Replay(part, {lines[i]}); });
    const auto says = [&](const char* code) { return causes.find(code) != std::string::npos; };
    // These two codes count as having no effect. A line carries its number in its own text, so
    // leaving one out does not rename what comes later. The line at needed may not be left out
    // because the pattern refers to it, and an index past the end demands none.
    const bool hasNoEffect = says("0xE00C0004") || says("0xE00D0116");
    if (!causes.empty() && (i == needed || !hasNoEffect)) return causes;
  }
  return {};
}

struct Steps {
  double x, y;           // from one to the next
  double middle, depth;  // where they are mirrored
};
// Repeats features in some way, and answers all places where they are then.
std::vector<Place> Repeat(Drawing& part, const std::wstring& feature, const Steps& steps, bool isInRow) {
  // The members are unpacked by position, so their order in Steps has to match.
  const auto& [step, across, middle, depth] = steps;
  // The count includes the original. The extra text adds a second direction, and the name that is
  // answered lets a whole row be mirrored in turn.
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
  // A mirror at middle takes x to 2 * middle - x, which is a shift of 2 * middle with the sign of
  // X changed.
  const Place moved{step}, behind{2 * middle, 0, -1};
  // The first three cases stay on a line along X, which is all that a channel allows. The answer
  // has to begin with the empty place: the callers draw all places into the second drawing, and so
  // the original gets the same index there as in the first.
  switch (part.Below(isInRow ? 3 : 6)) {
    case 0:
      rows(3);
      return {{}, moved, {2 * step}};
    case 1:
      mirror(feature, L"YZ Plane", middle);
      return {{}, behind};
    case 2:
      // The row is mirrored as a whole, with its original, so two commands make four places. The
      // last one is stepped first and mirrored afterwards: with step 3 and middle 7.5, x = 1.5
      // goes to 4.5 and then to 10.5.
      mirror(rows(2), L"YZ Plane", middle);
      return {{}, moved, behind, behind * moved};
    case 3:
      mirror(feature, L"XZ Plane", depth);
      return {{}, {0, 2 * depth, 1, -1}};
    case 4:
      rows(
          2,
          L" | Origin Second Direction = String \"Y Axis\" | Second Count = String \"2\" | Second Spacing = String \"" +
              InLine(10 * across) + L" mm\"");
      return {{}, moved, {0, across}, {step, across}};
    default: {
      // Half a turn about an upright axis is a mirror in X and one in Y together, so (x, y) goes
      // to (2 * middle - x, 2 * depth - y).
      const std::wstring axis = part.Upright(middle, depth);
      part.Do(L"Create Circular Pattern | Features = UloRefVect ", feature, L" | Axis = UloRef ", axis,
              L" | Count = String \"2\" | Angle = String \"180 deg\"");
      return {{}, {2 * middle, 2 * depth, -1, -1}};
    }
  }
}

// CompareAll uses the values as indices into its three counts, so they have to start at 0 without
// a gap.
enum EOutcome { kAlike, kNotDrawn, kDifferent };

EOutcome Compare(const std::string& trace, const Drawing& repeated, const Drawing& single, std::size_t original) {
  // The variable that names the seeds also turns on the reports, so that a normal run prints
  // nothing about seeds that could not be drawn.
  const bool tells = std::getenv("KELVO_SEEDS");
  Part drawn;
  // The features drawn one by one come first, as they give the measure. Where these fail there is
  // nothing to compare with, and the seed counts as not drawn instead of failing the test.
  if (const std::string causes = Make(drawn, single.lines, original); !causes.empty()) {
    if (tells) std::cout << trace << " is not drawn: " << causes;
    return kNotDrawn;
  }
  // Taken before the part is closed. The second part is opened after that.
  const zox::Measures expected = MeasuresOf(drawn->GetPart()->GetStoredSolidBody());
  drawn.Close();
  SCOPED_TRACE(trace);
  Part part;
  const std::string causes = Make(part, repeated.lines, original);
  EXPECT_EQ(causes, "");
  EXPECT_EQ(Volumes(part).size(), 1u);
  const zox::Measures made = MeasuresOf(part->GetPart()->GetStoredSolidBody());
  // Both are relative, so that the limit of 1e-6 suits bodies of any size: of a volume of 360 it
  // lets 0.00036 pass. The area catches shapes that differ but happen to hold the same volume.
  const double volume = made.volume / expected.volume - 1, area = made.area / expected.area - 1;
  EXPECT_NEAR(volume, 0, 1e-6);
  EXPECT_NEAR(area, 0, 1e-6);
  const bool isAlike = causes.empty() && std::abs(volume) < 1e-6 && std::abs(area) < 1e-6;
  if (!isAlike && tells) {
    // Prints the commands of the repeated drawing, from which the failing part can be made again.
    for (const std::wstring& line : repeated.lines) std::cout << HWxText::ToUtf8(line) << '\n';
  }
  return isAlike ? kAlike : kDifferent;
}

EOutcome CompareOne(unsigned seed) {
  Drawing repeated(seed);
  // Neighbouring seeds go through the nine families in turn: seed 7 draws the embossed area, seed
  // 9 the extrusion again.
  const auto& family = kFamilies[seed % std::size(kFamilies)];
  repeated.UnevenBody(family.hasChannel);
  // Values in braces are evaluated from left to right, so the draws keep their order. Moving them
  // into a call with parentheses would leave it open and could change the part that a seed makes.
  const Sizes size{repeated.Between(1.2, 2.2), repeated.Between(1, 3.5),     repeated.Between(1, 4),
                   repeated.Between(0.3, 0.8), repeated.Between(0.25, 0.75), repeated.Between(0.3, 0.6),
                   repeated.Below(12),         repeated.Below(2) == 0};
  // The copy is made when the body is complete and the feature is not yet drawn. An earlier copy
  // would lack part of the body, a later one would hold the original twice.
  Drawing single = repeated;
  const std::wstring feature = family.draw(repeated, size, {});
  // The index of the feature's last line, taken before Repeat adds its own. It is valid for both
  // drawings because the original is the first place in either.
  const std::size_t original = repeated.lines.size() - 1;
  // What follows the body would also follow the one before where two meet.
  const Steps steps{repeated.Between(3, family.follows ? 4 : 5), 2, family.follows ? 7.2 : repeated.Between(4, 8),
                    repeated.Between(2.5, 4.5)};
  for (const Place& place : Repeat(repeated, feature, steps, family.hasChannel)) family.draw(single, size, place);
  return Compare("seed " + std::to_string(seed) + ", " + family.name, repeated, single, original);
}

// A block of 15 x 8 x 3 in which each field of 3 x 4 has a height of its own, some with a slope along X
class Fields {
 public:
  explicit Fields(Drawing& part) {
    part.Block(15, 8, 3);
    for (int i = 0; i < 10; ++i) {
      // Five fields along X and two along Y: field 7 starts at x = 6 and y = 4.
      const double x = 3 * (i % 5), y = 4 * (i / 5);
      auto& [left, right] = depths_[i];
      left = part.Between(0, 1);
      // Half of the fields are flat, which the same depth on both sides gives. The rest may rise
      // or fall along X.
      right = part.Below(2) ? left : part.Between(0, 1);
      // A field that keeps its full height has an empty outline, so nothing is cut there. The
      // comparison is exact because the lowest draw is 0 itself.
      if (left + right == 0) continue;
      part.Sketch(L"XZ Plane", y);
      // Seen on the XZ plane, this is what is missing between the top at 3 and the new surface.
      // Where one depth is 0 two corners coincide, and one of them has to go or the outline would
      // have an edge without length.
      std::vector<std::pair<double, double>> profile{{-x, 3}, {-x, 3 - left}, {-x - 3, 3 - right}, {-x - 3, 3}};
      if (left == 0) profile.erase(profile.begin());
      if (right == 0) profile.pop_back();
      // The reversal makes this cut run along Y from the front of the field, so 4 covers exactly
      // its own row.
      part.Extrude(part.Profile(profile), 4, true, kIsReversed);
    }
  }
  double HeightAt(double x, double y) const {
    // Holds for x from 0 to below 15 and y from 0 to below 8. At x = 15 the index would already be
    // that of the first field in the next row.
    const auto& [left, right] = depths_[static_cast<int>(x / 3) + 5 * static_cast<int>(y / 4)];
    // Goes straight from one depth to the other across the field. With depths 0.2 and 0.8, x = 4.5
    // is halfway through its field and answers 3 - 0.2 - 0.3 = 2.5.
    return 3 - left - (right - left) * (x / 3 - std::floor(x / 3));
  }

 private:
  static constexpr bool kIsReversed = true;
  std::pair<double, double> depths_[10];
};

// A pin or a pocket, perhaps with a hole in the pin, and edges that are broken: on top, at the foot or the mouth, and
// at the hole
struct Group {
  // The size is a radius or half a side, measured from the middle.
  double x, y, size;
  bool isPin, isRound, hasHole, isThrough;
  int onTop, below, atHole;  // 1: a fillet, 2: a chamfer
  double draft;              // of the sides of a pin, which keeps its size on top

  std::vector<std::wstring> Draw(Drawing& to, const Fields& fields, const Place& at) const {
    const double x0 = at.X(x), y0 = at.Y(y), top = 4;
    // The outline is symmetric about the middle, so it is enough to move its centre to the place;
    // the mirrors need no further care here.
    const auto shape = [&](double half) {
      return isRound ? to.Circle(x0, y0, half) : to.Box(x0 - half, y0 - half, x0 + half, y0 + half);
    };
    const auto around = [&](auto pointAt) {  // a point on each side
      HWxStream<std::wostringstream> points;
      const std::pair<double, double> ways[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
      // A round shape has one edge all around, for which a single point will do. A square needs a
      // point on each of its four sides.
      for (const auto& [dx, dy] : std::span(ways).first(isRound ? 1 : 4)) {
        // The distance from the middle and the height may differ from side to side, since the
        // ground can slope.
        const auto& [out, height] = pointAt(dx, dy);
        points << L" @" << x0 + out * dx << L',' << y0 + out * dy << L',' << height;
      }
      return points.str();
    };
    const auto onTopOfIt = [&](double half) {
      return around([&, half](double, double) { return std::pair(half, top); });
    };
    const auto onBody = [&] {
      return around([&](double dx, double dy) {
        // The distance sets where the ground is read, and the height found there sets the distance
        // of a side that leans. Repeating this settles quickly because the lean is slight: with
        // size 0.6, a lean of 0.05 and flat ground at 2.5, the foot is at 0.6 + 1.5 * 0.05 =
        // 0.675. A pocket does not lean and keeps its size.
        std::pair<double, double> at{size, 0};
        for (int i = 0; i < 8; ++i) {  // a side that leans is farther out where the body is lower
          at.second = fields.HeightAt(x0 + at.first * dx, y0 + at.first * dy);
          at.first = size + (isPin ? (top - at.second) * std::tan(draft) : 0);
        }
        return at;
      });
    };
    // Whatever is not 1 becomes a chamfer, so callers leave out the call where nothing is to be
    // broken.
    const auto breakRim = [&](int how, double size, const std::wstring& edges) {
      return how == 1
                 ? to.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"", 10 * size,
                         L" mm\" | Edges0 = ENTITYVect", edges)
                 : to.Do(L"Create Chamfer | Distance = String \"", 10 * size, L" mm\" | Edges = ENTITYVect", edges);
    };
    std::vector<std::wstring> made;
    // The ground is between 2 and 3 high. A pin starts at 1 inside the body and so stands on it
    // without a gap at any place. A pocket is cut from 4 down to 1.2, from above the ground to
    // well below its lowest point.
    to.Sketch(L"XY Plane", isPin ? 1 : top);
    made.push_back(to.Extrude(shape(size), isPin ? top - 1 : top - 1.2, !isPin));
    if (isPin && draft > 0) {
      // At 3.9 the points are above any ground, so they meet the sides of the pin. The top is not
      // yet broken when they are used.
      const std::wstring sides = around([&](double, double) { return std::pair(size, top - 0.1); });
      const std::wstring up = to.Do(L"YLxGetVectorReq | Origin Axis = String \"Z Axis\"");
      const std::wstring plane =
          to.Do(L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"", 10 * top, L" mm\"");
      // The plane at the top is the one that stays fixed, so the pin gets wider downwards and
      // later picks on top can use the plain size.
      made.push_back(to.Do(L"Create Taper Edge | Face Set = ENTITYVect", sides, L" | Draft Angle = String \"",
                           draft * 180 / std::numbers::pi, L" deg\" | Draft Vector = UloRef ", up,
                           L" | FixedPlaneId = UloRef ", plane));
      // Patterns take a draft by the ending 8 of its name.
      made.back().back() = L'8';
    }
    if (isPin && hasHole) {
      to.Sketch(L"XY Plane", top);
      // From the top down by 4 the hole reaches the bottom of the body at 0, by 0.8 it ends inside
      // the pin.
      made.push_back(to.Extrude(shape(size / 2), isThrough ? top : 0.8, true));
      if (atHole) made.push_back(breakRim(atHole, 0.05, onTopOfIt(size / 2)));
    }
    // The rims are broken last, when the sides lean and the hole is there, so the picks meet the
    // edges in their final position.
    if (isPin && onTop) made.push_back(breakRim(onTop, 0.1, onTopOfIt(size)));
    if (below) made.push_back(breakRim(below, 0.15, onBody()));
    // In the order in which they were made. The list holds at least the pin or the pocket, so
    // joining the names leaves a blank at the end that can be removed.
    return made;
  }
};

EOutcome CompareGroup(unsigned seed) {
  Drawing repeated(seed);
  const Fields fields(repeated);
  // These ranges keep a group on a single field of 3 by 4. In X it covers 1.2 - 0.8 = 0.4 to 1.8 +
  // 0.8 = 2.6, and a lean of about 0.1 and a foot of 0.15 still leave room. HeightAt can then
  // describe the ground at the foot from one field.
  const Group group{repeated.Between(1.2, 1.8), repeated.Between(1.2, 2.8), repeated.Between(0.4, 0.8),
                    repeated.Below(3) > 0,      repeated.Below(2) == 0,     repeated.Below(2) == 0,
                    repeated.Below(2) == 0,     repeated.Below(3),          repeated.Below(3),
                    repeated.Below(3),          repeated.Below(2) * 0.05};
  Drawing single = repeated;
  std::wstring features;
  for (const std::wstring& feature : group.Draw(repeated, fields, {})) features += feature + L' ';
  features.pop_back();
  const std::size_t original = repeated.lines.size() - 1;
  const bool areNear = repeated.Below(2) == 0;
  // Steps of 3 or 6 and of 4, and mirrors at 7.5, 6 or 4, take fields onto fields, so a copy
  // stands on ground of another height but does not cross a border. The farthest one of a row ends
  // at 1.8 + 12 + 0.8 = 14.6, within the 15 of the block.
  const Steps steps{areNear ? 3. : 6., 4, areNear ? 7.5 : 6., 4};
  for (const Place& place : Repeat(repeated, features, steps, false)) (void)group.Draw(single, fields, place);
  return Compare("group " + std::to_string(seed), repeated, single, original);
}

// A pin or a pocket of which faces were pushed, replaced, thickened or deleted, one or two times
struct Changed {
  double x, y, size;
  bool isPin;
  // The first number chooses the case in Draw. The second moves a side away from the middle if
  // positive, for a pin and a pocket alike.
  std::vector<std::pair<int, double>> changes;  // {how, by how much}

  std::vector<std::wstring> Draw(Drawing& to, const Place& at) const {
    // The height at which sides are picked: 3.9 is above the ground and on the pin, 1.3 is just
    // above the floor of the pocket at 1.2 and below the lowest ground at 2.
    const double top = 4, height = isPin ? top - 0.1 : 1.3;
    const auto point = [&](double dx, double dy, double z) {
      // Offsets from the middle go through the place as well, so in a mirrored copy the changed
      // side is on the other hand, as it has to be.
      return L" @" + InLine(at.X(x + dx)) + L',' + InLine(at.Y(y + dy)) + L',' + InLine(z);
    };
    const auto boxAround = [&](double half) {
      return to.Box(at.X(x - half), at.Y(y - half), at.X(x + half), at.Y(y + half));
    };
    std::vector<std::wstring> made;
    to.Sketch(L"XY Plane", isPin ? 1 : top);
    made.push_back(to.Extrude(boxAround(size), isPin ? top - 1 : top - 1.2, !isPin));
    // Later changes pick the sides by these distances, so each case has to keep them up to date. A
    // side that was picked where it used to be would not be found.
    double out = size, left = size;  // how far the changed sides are from the middle
    bool isRound = false;
    for (const auto& [how, amount] : changes) {
      const std::wstring side = point(out, 0, height), other = point(-left, 0, height);
      // A positive push or layer adds material. The side of a pocket moves away from the middle
      // when material is taken, so the sign is opposite there.
      const double outwards = isPin ? amount : -amount;
      switch (how) {
        case 0:
          // Both sides move by the same amount, after which the distances follow. The points were
          // made before, from the old ones.
          made.push_back(to.Push(side + other, outwards));
          out += amount, left += amount;
          break;
        case 1:
          // This move is a vector in the space of the part, not a distance along the normal. It
          // needs the sign of the place, and no change of sign for a pocket.
          made.push_back(to.Do(L"Create Push Face | Faces = ENTITYVect", side,
                               L" | Move Type = Int 1 | Way = Int 0 | FreeDragOffset = StringVect \"",
                               10 * at.alongX * amount, L" mm\" \"0 mm\" \"0 mm\""));
          out += amount;
          break;
        case 2:
          // The distance is changed before the call because the plane is given by its final
          // position.
          out += amount;
          made.push_back(to.Replace(side, at.X(x + out)));
          break;
        case 3:
          made.push_back(to.Thicken(side, outwards));
          out += amount;
          break;
        case 4:  // once
          // The two upright edges at this side are gone after the first time, so a second round is
          // passed over without a command. The sides keep their distances.
          if (isRound) break;
          isRound = true;
          made.push_back(to.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"1 mm\" | Edges0 = ENTITYVect",
                               point(out, size, height), point(out, -size, height)));
          break;
        default: {  // a bore through a pin, or an island in a pocket
          to.Sketch(L"XY Plane", isPin ? top : 1);
          // Both are narrow cylinders in the middle. The bore goes from 4 down to 0, the island
          // from 1 up to 1.9 and so rises 0.7 above the floor of the pocket.
          made.push_back(to.Extrude(to.Circle(at.X(x), at.Y(y), 0.1), isPin ? 4 : 0.9, isPin));
          // Takes the cylinder away again by its faces and heals what is left, so the shape is the
          // one from before. A bore has just its wall, while the island has a top at 1.9 too.
          made.push_back(
              to.Do(L"Create DelFace Data | DelFace Heal = Bool true | DelFace DelLump = Bool false | DelFace "
                    L"DelFaces = ENTITYVect",
                    point(0.1, 0, height), isPin ? L"" : point(0, 0, 1.9)));
          made.back().back() = L'0';
        }
      }
    }
    return made;
  }
};

EOutcome CompareChanged(unsigned seed) {
  Drawing repeated(seed);
  const Fields fields(repeated);
  Changed changed{
      repeated.Between(1.2, 1.8), repeated.Between(1.2, 2.8), repeated.Between(0.4, 0.7), repeated.Below(2) == 0, {}};
  // The count runs down to 0 inclusive, so there are one to three changes. They act on the same
  // shape one after the other.
  for (int i = repeated.Below(3); i >= 0; --i) {
    changed.changes.emplace_back(repeated.Below(6), repeated.Below(2) ? 0.15 : -0.1);
  }
  Drawing single = repeated;
  // A pattern gets all features of the shape in one list, with the original extrusion in front.
  std::wstring features;
  for (const std::wstring& feature : changed.Draw(repeated, {})) features += feature + L' ';
  features.pop_back();
  const std::size_t original = repeated.lines.size() - 1;
  const bool areNear = repeated.Below(2) == 0;
  // The same steps as for the groups: copies land on other fields at the same position within
  // them.
  const Steps steps{areNear ? 3. : 6., 4, areNear ? 7.5 : 6., 4};
  for (const Place& place : Repeat(repeated, features, steps, false)) (void)changed.Draw(single, place);
  return Compare("changed " + std::to_string(seed), repeated, single, original);
}

// Compares the parts of these seeds, or of those that the environment names.
template <class Way>
void CompareAll(unsigned first, unsigned last, Way compare) {
  // The variable holds two numbers with a blank between them and overrides the range of the
  // caller, so "7 7" runs seed 7 alone.
  if (const char* seeds = std::getenv("KELVO_SEEDS")) std::istringstream(seeds) >> first >> last;
  int count[3] = {};
  for (unsigned seed = first; seed <= last; ++seed) ++count[compare(seed)];
  // Seeds that can't be drawn do not fail by themselves, so this keeps a test from passing on
  // nothing. Of 18 seeds without a difference, 13 alike and 5 not drawn are enough, 12 and 6 are
  // not.
  EXPECT_GT(count[kAlike], 2 * count[kNotDrawn]);
  if (std::getenv("KELVO_SEEDS")) {
    std::cout << count[kAlike] << " alike, " << count[kDifferent] << " different, " << count[kNotDrawn]
              << " not drawn\n";
  }
}
}  // namespace

TEST(RepeatedFeatures, AreWholeWhateverTheFirstOneMet) {
  const auto row = [](Drawing& part, const std::wstring& feature) {  // 4 apart
    part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", feature,
            L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String \"40 mm\"");
  };
  const auto hole = [](Drawing& part, const wchar_t* form, const wchar_t* extent = L"3") {
    // The plate is 0.5 thick on the left and 2 on the right, 16 + 24 in volume. The copy at x = 6
    // has to go through all of the 2, although the sketch of the original is at 0.5.
    part.Block(8, 4, 0.5);  // at (2, 2), from the top of a thin plate whose other half is thick
    part.Sketch(L"XY Plane", 0.5);
    part.Extrude(part.Box(4, 0, 8, 4), 1.5, false);
    part.Sketch(L"XY Plane", 0.5);
    const std::wstring point = part.Do(L"RQxPointReq | Position = DoubleVect 2 2");
    return part.Do(L"Create Hole | Points = UloRefVect ", point, L" | Diameter = String \"8 mm\" | Extent = Int ",
                   extent, L" | Form = Int ", form);
  };
  constexpr double kPi = std::numbers::pi;
  const struct {
    const char* name;
    std::function<void(Drawing& part)> draw;
    double volume;
  } cases[] = {{"a pocket over a hole",
                [&](Drawing& part) {
                  // The first pocket finds part of its room taken by the bore, the copy does not.
                  // Both are to be 1 x 1 x 0.5 in full, and the bore counts for the 0.5 below the
                  // pocket alone.
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  part.Extrude(part.Circle(1, 1, 0.2), 1, true);
                  part.Sketch(L"XY Plane", 1);
                  row(part, part.Extrude(part.Box(0.5, 0.5, 1.5, 1.5), 0.5, true));
                },
                32 - 2 * 0.5 - 0.04 * kPi * 0.5},
               {"a boss half in a wall",
                [&](Drawing& part) {
                  // Half of the first boss is inside the wall and adds 0.5 * 1 * 0.5 = 0.25. Its
                  // copy stands free and adds 0.5, which it would not if the added half were
                  // copied.
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  part.Extrude(part.Box(0, 0, 1, 4), 1, false);
                  part.Sketch(L"XY Plane", 1);
                  row(part, part.Extrude(part.Box(0.5, 0.5, 1.5, 1.5), 0.5, false));
                },
                32 + 4 + 0.25 + 0.5},
               {"a bore half beside the edge",
                [&](Drawing& part) {
                  // The centre lies on the edge at x = 0, so the first bore takes half a circle
                  // and the copy at x = 4 a whole one, 1.5 together.
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  row(part, part.Extrude(part.Circle(0, 2, 0.4), 1, true));
                },
                32 - 0.16 * kPi * 1.5},
               {"a hole through a thinner place", [&](Drawing& part) { row(part, hole(part, L"0")); },
                16 + 24 - 0.16 * kPi * (0.5 + 2)},
               {"a hole up to the bottom of a thinner place",
                [&](Drawing& part) { row(part, hole(part, L"0", L"7 | End Face = ENTITYVect @1,1,0")); },
                16 + 24 - 0.16 * kPi * (0.5 + 2)},
               {"a hole with a counterbore",
                [&](Drawing& part) {
                  // The mouth is 0.2 deep and leaves 0.3 of the narrow hole on both sides. In the
                  // thick half the mouth goes on to the top at 2, which makes it 2 - 0.3 = 1.7
                  // long there.
                  row(part, hole(part, L"1 | Mouth Depth = String \"2 mm\" | Mouth Diameter = String \"12 mm\""));
                },
                16 + 24 - kPi * (0.16 * 0.3 * 2 + 0.36 * (0.2 + 1.7))},
               {"a boss that was picked after the hole through it",
                [&](Drawing& part) {
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  const std::wstring boss = part.Extrude(part.Circle(2, 2, 0.8), 1, false);
                  part.Sketch(L"XY Plane", 2);
                  // The names are listed in another order than that in which the features were
                  // made. The copies still have to come out with the boss first, or the hole would
                  // end up filled by it.
                  row(part, part.Extrude(part.Circle(2, 2, 0.3), 2, true) + L' ' + boss);
                },
                32 + 2 * kPi * (0.64 - 0.09 * 2)},
               {"a slot with round corners through a thinner place",
                [&](Drawing& part) {
                  part.Block(8, 4, 0.5);
                  part.Sketch(L"XY Plane", 0.5);
                  part.Extrude(part.Box(4, 0, 8, 4), 1.5, false);
                  part.Sketch(L"XY Plane", 3);
                  // The rounds of 0.5 leave out (4 - kPi) * 0.25 of the square of 4. The slot
                  // starts at 3, above both halves, so its depth counts as 0.5 in one and 2 in the
                  // other.
                  const std::wstring slot = part.Extrude(part.Box(1, 1, 3, 3), 3, true);
                  row(part, slot + L' ' +
                                part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"5 mm\" | Edges0 = "
                                        L"ENTITYVect @1,1,0.25 @3,1,0.25 @1,3,0.25 @3,3,0.25"));
                },
                16 + 24 - (4 - (4 - kPi) * 0.25) * (0.5 + 2)},
               {"a round corner where two bosses lie flush",
                [&](Drawing& part) {
                  // The two bosses form an angle and share a square of 0.25. The rounded corner
                  // belongs to both, so its edge exists in the copy only after both were repeated.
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
                  // The pins go from 1.35 to 3.15. Three are in the pockets and count with their
                  // whole 1.8, the fourth is in the solid plate and adds the 0.15 above 3. The two
                  // in the second pocket touch its wall, as 1.25 + 4.35 - 0.45 is exactly 5.15.
                  part.Sketch(L"XY Plane", 1.35);
                  const std::wstring pin = part.Extrude(part.Circle(1.25, 1.7, 0.45), 1.8, false);
                  part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", pin,
                          L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String "
                          L"\"43.5 mm\" | Origin Second Direction = String \"Y Axis\" | Second Count = String \"2\""
                          L" | Second Spacing = String \"20 mm\"");
                },
                360 - 3.4 * 1.75 * 1.75 - 2.85 * 3.35 * 2.5 + kPi * 0.2025 * (3 * 1.8 + 0.15)},
               {"a body that was joined, with the features that made it",
                [&](Drawing& part) {
                  part.Block(8, 4, 1);
                  part.Sketch(L"XY Plane", 1);
                  const std::wstring block = part.Do(L"Create Extrusion | Profile = UloRef ", part.Box(1, 1, 3, 3),
                                                     L" | Distance = String \"10 mm\" | Operation = Int 1");
                  std::wstring tool = block;
                  // The hole is cut into the separate block, which has to be named as a body for
                  // that, while the pattern takes the same block as a feature.
                  tool.back() = L'2';
                  part.Sketch(L"XY Plane", 2);
                  const std::wstring hole =
                      part.Do(L"Create Extrusion | Profile = UloRef ", part.Circle(2, 2, 0.5),
                              L" | Distance = String \"10 mm\" | Operation = Int 2 | Reverse = Bool true",
                              L" | Bodies = UloRefVect ", tool);
                  std::wstring joined =
                      part.Do(L"Create Combine | Blank Body = UloRef ", part.Body(), L" | Tool Bodies = UloRefVect ",
                              tool, L" | Operation = Int 3 | Keep Tool Bodies = Bool false");
                  joined.back() = L'0';
                  row(part, block + L' ' + hole + L' ' + joined);
                },
                32 + 2 * (4 - 0.25 * kPi)},
               {"a bridge that joins two bodies",
                [&](Drawing& part) {
                  part.Sketch(L"XY Plane", 0);
                  std::wstring other = part.Do(L"Create Extrusion | Profile = UloRef ", part.Box(3, 0, 5, 2),
                                               L" | Distance = String \"10 mm\" | Operation = Int 1");
                  other.back() = L'2';
                  // The second body needs an outline of its own, so a new sketch comes before the
                  // block.
                  part.Sketch(L"XY Plane", 0);
                  part.Block(2, 2, 1);
                  part.Sketch(L"XY Plane", 0);
                  const std::wstring bridge = part.Box(1, 0.5, 4, 1);
                  // The bridge from x = 1 to 4 adds just the gap from 2 to 3, which is 0.25. Its
                  // copy from 5 to 8 starts at the end of the second body and adds its full 0.75.
                  row(part, part.Do(L"Create Extrusion | Profile = UloRef ", bridge,
                                    L" | Distance = String \"5 mm\" | Operation = Int 3 | Bodies = UloRefVect ",
                                    part.Body(), L' ', other));
                },
                4 + 4 + 0.25 + 0.75}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // The seed does not matter here, as these cases draw no random values.
    Drawing drawing(0);
    test.draw(drawing);
    Part part;
    ASSERT_OK(Replay(part, drawing.lines));
    ExpectVolumes(part, {test.volume});
  }
}

// Ribs, embossed areas, fillets and chamfers are fitted to the body where they are.
TEST(RepeatedFeatures, FollowTheBodyInTheirPlace) {
  constexpr double kPi = std::numbers::pi;
  const auto row = [](Drawing& part, const std::wstring& features) {  // 6 apart
    part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", features,
            L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String \"60 mm\"");
  };
  const auto mirror = [](Drawing& part, const std::wstring& features, double at) {
    const std::wstring plane =
        part.Do(L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"", 10 * at, L" mm\"");
    return part.Do(L"Create Mirror | Features = UloRefVect ", features, L" | Plane = UloRef ", plane);
  };
  const auto cut = [](Drawing& part, double x0, double y0, double x1, double y1, double depth) {  // from z = 3
    part.Sketch(L"XY Plane", 3);
    part.Extrude(part.Box(x0, y0, x1, y1), depth, true);
  };
  const auto edge = [](Drawing& part, const wchar_t* size, double x, double y, double z) {
    // The text holds the whole beginning of the command, up to the parameter that takes the edge.
    // So one function serves rounds, bevels and bevels with two distances.
    return part.Do(L"Create ", size, L"ENTITYVect @", x, L',', y, L',', z);
  };
  const auto round = [&](Drawing& part, double x, double y, double z) {  // 1 mm
    return edge(part, L"Fillet | Radii = Int 1 | Radius0 = String \"1 mm\" | Edges0 = ", x, y, z);
  };
  const auto bevel = [&](Drawing& part, double x, double y, double z) {  // 1 mm
    return edge(part, L"Chamfer | Distance = String \"1 mm\" | Edges = ", x, y, z);
  };
  const auto lowRight = [&](Drawing& part) {
    // The step at x = 7 leaves 3 on the left and 2 on the right, 24 and 16 for each unit of length
    // along X.
    part.Block(15, 8, 3);
    cut(part, 7, 0, 15, 8, 1);
  };
  const auto lowLeft = [&](Drawing& part) {  // with a sketch at z = 1, in the body
    part.Block(15, 8, 3);
    cut(part, 0, 0, 7, 8, 1);
    // The pins of the callers start in this sketch, 1 below the lowered floor at 2. So one that is
    // 3 high rises 2 above the floor on the left and 1 above the top on the right.
    part.Sketch(L"XY Plane", 1);
  };
  // What a round of 1 mm fills at the foot of a pin, and a bevel takes from the mouth of a hole
  const auto foot = [&](double r) { return 2 * kPi * (r * (1 - kPi / 4) * 0.01 + (5. / 6 - kPi / 4) * 0.001); };
  // The volume of a ring is the area of its section times the way of its centroid. The bevel is a
  // triangle of 0.005 with its centroid at r + 0.1 / 3. The round has the area (1 - kPi / 4) *
  // 0.01, and its first moment about the corner gives the term with 5 / 6.
  const auto mouth = [&](double r) { return kPi * (r * 0.01 + 0.001 / 3); };
  const auto cone = [&](double height) {  // from a radius of 0.5 on
    // The radius shrinks by the tangent of 3 degrees for each unit of height. The next line is the
    // volume of a truncated cone with these two radii.
    const double top = 0.5 - height * std::tan(kPi / 60);
    return kPi * height * (0.25 + 0.5 * top + top * top) / 3;
  };
  const struct {
    const char* name;
    std::function<void(Drawing& part)> draw;
    double volume;
  } cases[] = {
      {"a rib over a deeper floor",
       [&](Drawing& part) {
         // The ribs end at 3 - 0.25 = 2.75 in both places, above floors at 2.5 and 1.5. So the
         // first is 0.25 high and its copy 1.25.
         part.Block(15, 8, 3);
         cut(part, 0.5, 5.5, 7, 7.5, 0.5);
         cut(part, 7, 5.5, 14.5, 7.5, 1.5);
         row(part, DrawFamily("rib", part, {2, 0, 0, 0.4, 0.25, 0, 0, false}));
       },
       360 - 6.5 * 2 * 0.5 - 7.5 * 2 * 1.5 + 0.4 * 2 * (0.25 + 1.25)},
      {"a rib between walls that are farther apart",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         cut(part, 0.5, 5.5, 7, 7.5, 1);
         // This part of the channel is 2.9 wide instead of 2, and the copy has to reach both
         // walls. Both floors are at 2, so the height is 0.75 for either.
         cut(part, 7, 5, 14.5, 7.9, 1);
         row(part, DrawFamily("rib", part, {2, 0, 0, 0.4, 0.25, 0, 0, false}));
       },
       360 - 6.5 * 2 - 7.5 * 2.9 + 0.4 * 0.75 * (2 + 2.9)},
      {"a label over a step",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         // The step at x = 2.5 runs through the middle of the first label. Each label is 0.5 thick
         // above whatever is below it, which makes 0.5 for either one.
         cut(part, 0, 0, 2.5, 8, 1);
         row(part, DrawFamily("emboss", part, {2, 0, 0, 1, 0.5, 0, 0, false}));
       },
       360 - 2.5 * 8 + 2 * 0.5},
      {"an engraving over a groove",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         // The groove crosses the copy. The engraving goes 0.5 below the floor of the groove as
         // well, so it takes the same 0.5 in both places.
         cut(part, 8.2, 0, 8.4, 8, 1);
         row(part, DrawFamily("emboss", part, {2, 0, 0, 1, 0.5, 0, 0, true}));
       },
       360 - 0.2 * 8 - 2 * 0.5},
      {"a label across the plane behind which it is repeated",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         // The label covers 6.75 to 7.75 and its image 7.25 to 8.25. Together they are 1.5 long,
         // and where they overlap the image must not stand on the label.
         mirror(part, DrawFamily("emboss", part, {6.75, 0, 0, 1, 0.5, 0, 0, false}), 7.5);
       },
       360 + 1.5 * 0.5},
      {"the round foot of a pin",
       [&](Drawing& part) {
         lowLeft(part);
         const std::wstring pin = part.Extrude(part.Circle(2, 2, 0.5), 3, false);
         row(part, pin + L' ' + round(part, 2, 2.5, 2));
       },
       360 - 56 + kPi * 0.25 * (1 + 2) + 2 * foot(0.5)},
      {"the round foot of a pin that was cut down to the floor at this side",
       [&](Drawing& part) {
         lowLeft(part);
         // The side moves in by 0.1 and the foot of that side is rounded after it, so the pick is
         // at 2.4. A section of 0.9 and a round of length 1 remain in both places.
         const std::wstring pin = part.Extrude(part.Box(1.5, 1.5, 2.5, 2.5), 3, false);
         const std::wstring side = part.Thicken(L" @2.5,2,3.5", -0.1);
         row(part, pin + L' ' + side + L' ' + round(part, 2.4, 2, 2));
       },
       360 - 56 + 0.9 * (1 + 2) + 2 * (1 - kPi / 4) * 0.01},
      {"the bevelled mouth of a hole",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         cut(part, 7, 0, 15, 8, 1);
         part.Sketch(L"XY Plane", 3);
         const std::wstring hole = part.Extrude(part.Circle(2, 2, 0.5), 3, true);
         row(part, hole + L' ' + bevel(part, 2, 2.5, 3));
       },
       360 - 64 - kPi * 0.25 * (3 + 2) - 2 * mouth(0.5)},
      {"the round foot of a wall that stands half beside the body elsewhere",
       [&](Drawing& part) {
         part.Block(7.5, 8, 3);
         part.Sketch(L"XY Plane", 3);
         const std::wstring wall = part.Extrude(part.Box(1, 1, 2, 7), 1, false);
         // The copy stands from x = 7 to 8 on a body that ends at 7.5. Its rounded side is over
         // nothing, so a single round is counted, while the wall counts twice.
         row(part, wall + L' ' + round(part, 2, 4, 3));
       },
       180 + 2 * 6 + 6 * (1 - kPi / 4) * 0.01},
      {"a round edge of a pin that ends in a step",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         cut(part, 0, 0, 7, 8, 1.5);
         part.Sketch(L"XY Plane", 1);
         const std::wstring pin = part.Extrude(part.Circle(2, 2, 0.5), 1.5, false);
         // The pin ends at 2.5 and its copy is wholly inside the plate, which is 3 high there.
         // Neither of its rounds has an edge, and the volume holds the first pin alone.
         row(part, pin + L' ' + round(part, 2, 2.5, 1.5) + L' ' + round(part, 2, 2.5, 2.5));
       },
       360 - 84 + kPi * 0.25 + foot(0.5) - (2 * kPi * (0.5 * (1 - kPi / 4) * 0.01 - (5. / 6 - kPi / 4) * 0.001))},
      {"a round corner of a plate that has a notch on the other side",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         // The notch shortens the opposite edge from 8 to 7, so the rounds are 15 long together.
         cut(part, 14, 3, 15, 4, 1);
         mirror(part, round(part, 0, 4, 3), 7.5);
       },
       360 - 1 - 15 * (1 - kPi / 4) * 0.01},
      {"an engraving that is beside the body elsewhere",
       [&](Drawing& part) {
         part.Block(7, 8, 3);
         // The copy would be at x = 8, past the end of the body at 7. An engraving has nothing to
         // take there and is left out, whereas a label in the same place is refused.
         row(part, DrawFamily("emboss", part, {2, 0, 0, 1, 0.5, 0, 0, true}));
       },
       168 - 0.5},
      {"the bevelled foot of a pin, flatter than steep",
       [&](Drawing& part) {
         lowLeft(part);
         const std::wstring pin = part.Extrude(part.Circle(2, 2, 0.5), 3, false);
         // The 2 mm lie along the floor and the 1 mm goes up the pin. The ring has a section of
         // 0.01 with its centroid at 0.5 + 0.2 / 3, and the copy must not swap the two.
         row(part, pin + L' ' +
                       edge(part,
                            L"Chamfer | Type = Int 2 | Distance = String \"2 mm\" | Second Distance = String \"1 mm\" "
                            L"| Face = ENTITYVect @6,6,2 | Edges = ",
                            2, 2.5, 2));
       },
       360 - 56 + kPi * 0.25 * (1 + 2) + 2 * (2 * kPi * 0.01 * (0.5 + 0.2 / 3))},
      {"a pin whose sides lean from its foot on",
       [&](Drawing& part) {
         lowLeft(part);
         const std::wstring pin = part.Extrude(part.Circle(2, 2, 0.5), 3, false);
         const std::wstring up = part.Do(L"YLxGetVectorReq | Origin Axis = String \"Z Axis\"");
         // The foot edge stays fixed here. Each pin has a radius of 0.5 at its own floor and leans
         // in from there, hence one cone of height 2 and one of height 1.
         std::wstring draft = part.Do(
             L"Create Taper Edge | Face Set = ENTITYVect @2.5,2,3 | Draft Angle = String "
             L"\"3 deg\" | Edge Set = ENTITYVect @2.5,2,2 | Draft Vector = UloRef ",
             up);
         draft.back() = L'8';
         row(part, pin + L' ' + draft);
       },
       360 - 56 + cone(1) + cone(2)},
      {"a wall that was pushed in, and is higher on the other side",
       [&](Drawing& part) { mirror(part, (lowRight(part), part.Push(L" @15,4,1", -1)), 7.5); }, 6 * 24 + 7 * 16},
      {"one that was replaced",
       [&](Drawing& part) { mirror(part, (lowRight(part), part.Replace(L" @15,4,1", 14)), 7.5); }, 6 * 24 + 7 * 16},
      {"one that was thickened",
       [&](Drawing& part) { mirror(part, (lowRight(part), part.Thicken(L" @15,4,1", 1)), 7.5); }, 8 * 24 + 9 * 16},
      {"one that was cut off",
       [&](Drawing& part) {
         // The comma makes the body first and then hands over the change. The right side loses 1
         // of its 16 for each unit and the image takes 1 of the left side's 24, as in the
         // neighbouring cases.
         mirror(part, (lowRight(part), part.Split(L"2 | Remove Direction Index = Bool true", 14)), 7.5);
       },
       6 * 24 + 7 * 16},
      {"one that leans",
       [&](Drawing& part) {
         lowRight(part);
         const std::wstring up = part.Do(L"YLxGetVectorReq | Origin Axis = String \"Z Axis\"");
         // The plane at the bottom stays fixed, so a wall of height h loses a triangle of h * h /
         // 2 times the tangent: 9 / 2 on the high side and 4 / 2 on the low one, over a length of
         // 8.
         std::wstring draft = part.Do(
             L"Create Taper Edge | Face Set = ENTITYVect @15,4,1 | Draft Angle = String \"3 deg\" | Draft Vector = "
             L"UloRef ",
             up, L" | FixedPlaneId = UloRef ", part.PlaneAt(L"XY Plane", 0));
         draft.back() = L'8';
         mirror(part, draft, 7.5);
       },
       7 * 24 + 8 * 16 - 8 * std::tan(kPi / 60) * (9 + 4) / 2},
      {"floors of pockets that were pushed, of which one is wider",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         cut(part, 1, 1, 3, 3, 2);
         cut(part, 7, 1, 10, 3, 2);
         // The pick is the floor of the first pocket. The copy meets a floor that is 3 wide, not
         // 2, and the whole of it goes down, so both pockets become 2.5 deep.
         row(part, part.Push(L" @2,2,1", -0.5));
       },
       360 - 2 * 2 * 2.5 - 3 * 2 * 2.5},
      {"a pin that was made before its plate was moved",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         part.Sketch(L"XY Plane", 2);
         const std::wstring pin = part.Extrude(part.Circle(2, 2, 0.5), 2, false);
         // The plate is 15 long and moves by 20. A copy that was placed by the coordinates of the
         // original sketch alone would miss it.
         part.Move(20);
         row(part, pin);
       },
       360 + 2 * kPi * 0.25},
      {"a block that was moved into the place of its copy",
       [&](Drawing& part) {
         part.Block(4, 4, 3);
         std::wstring block = part.Body();
         block.back() = L'1';
         // Without its move the copy would stand at 6 to 10 and run into the block, which is now
         // at 5 to 9. Moved along, it is at 11 to 15, and both volumes are whole.
         row(part, block + L' ' + part.Move(5));
       },
       2 * 48},
      {"a quarter of a housing, with a boss that came after its shell",
       [&](Drawing& part) {
         part.Block(7.5, 4, 3);
         std::wstring quarter = part.Body();
         quarter.back() = L'1';
         // The three open faces are the top and the two sides at which the quarters meet. The
         // walls of 0.1 remain at the bottom and at two sides, and the boss starts on the floor at
         // 0.1.
         quarter += L' ' + part.Shell(L" @3,3,3 @7.5,3,1 @3,4,1");
         part.Sketch(L"XY Plane", 0.1);
         quarter += L' ' + part.Extrude(part.Box(2, 2, 3, 3), 1, false);
         const std::wstring half = mirror(part, quarter, 7.5), plane = part.PlaneAt(L"XZ Plane", 4);
         // The second mirror takes the quarter and the first mirror together, which makes four
         // quarters from two commands.
         part.Do(L"Create Mirror | Features = UloRefVect ", quarter, L' ', half, L" | Plane = UloRef ", plane);
       },
       4 * (7.5 * 4 * 3 - 7.4 * 3.9 * 2.9 + 1)},
      {"what two flat sides leave of a rod",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         part.Sketch(L"XY Plane", 0);
         const std::wstring profile = part.Box(-1, 2, 14, 10);
         // The intersection keeps x up to 14, its image about 8 keeps x from 2 on. Both apply, so
         // 12 x 6 x 3 is left, not the union of the two.
         mirror(part,
                part.Do(L"Create Extrusion | Profile = UloRef ", profile,
                        L" | Distance = String \"30 mm\" | Operation = Int 4 | Bodies = UloRefVect ", part.Body()),
                8);
       },
       12 * 6 * 3}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Drawing drawing(0);
    test.draw(drawing);
    Part part;
    // The text of the causes shows up in the message if a case fails, and the volume is looked at
    // in any case.
    EXPECT_EQ(CausesOf([&] { return Replay(part, drawing.lines); }), "");
    ExpectVolumes(part, {test.volume});
  }
}

TEST(RepeatedFeatures, KeepTheirFacesWhenTheBodyChangesUnderThem) {
  using Change = std::wstring (*)(Drawing & part);
  // The middle of a round of 0.2 at a side 0.5 from the middle. Its centre is at 0.7, and half a
  // right angle takes off 0.2 * 0.7071, which gives about 0.5586 outwards and 0.0586 above the
  // floor.
  const double onFoot = 0.7 - 0.2 * std::sqrt(0.5);  // from the middle of the pin, and half a unit less above the floor
  const struct {
    const char* name;
    Change change;
    double out;  // where the face is
    // On a round foot the height to pick depends on the floor. A later change is repeated by a
    // pattern of its own, after the one of the pin.
    bool isFoot = false, isLater = false;
  } cases[] = {{"a round foot",
                [](Drawing& part) {
                  return part.Do(
                      L"Create Fillet | Radii = Int 1 | Radius0 = String \"2 mm\" | Edges0 = ENTITYVect @2.5,2,2 "
                      L"@1.5,2,2 @2,2.5,2 @2,1.5,2");
                },
                onFoot, true},
               {"a pushed side", [](Drawing& part) { return part.Push(L" @2.5,2,3", 0.5); }, 1},
               {"a thickened one", [](Drawing& part) { return part.Thicken(L" @2.5,2,3", 0.5); }, 1},
               {"a replaced one", [](Drawing& part) { return part.Replace(L" @2.5,2,3", 3); }, 1},
               {"one that was pushed when the pin had its copy",
                [](Drawing& part) { return part.Push(L" @2.5,2,3", 0.5); }, 1, false, true}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Drawing drawing(0);
    const auto row = [&](const std::wstring& features) {
      drawing.Do(L"Create Rectangular Pattern | Features = UloRefVect ", features,
                 L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String \"60 mm\"");
    };
    drawing.Block(12, 8, 3);
    const auto cut = [&](double from, const wchar_t* depth) {
      drawing.Sketch(L"XY Plane", 3);
      const std::wstring profile = drawing.Box(from, 0, from + 6, 8);
      drawing.Do(L"Create Extrusion | Profile = UloRef ", profile, L" | Distance = String \"", depth,
                 L"\" | Operation = Int 2 | Reverse = Bool true | Bodies = UloRefVect ", drawing.Body());
    };
    cut(0, L"10 mm");
    // The depth under the copy gets a name, so that Edit can change it later. Both halves start
    // with a floor at 2.
    cut(6, L"deep = 10 mm");
    drawing.Sketch(L"XY Plane", 1);
    const std::wstring pin = drawing.Extrude(drawing.Box(1.5, 1.5, 2.5, 2.5), 3, false);
    if (test.isLater) row(pin);
    const std::wstring change = test.change(drawing);
    // Where the pin already has its copy, the second pattern takes the change alone; otherwise one
    // pattern takes both.
    row(test.isLater ? change : pin + L' ' + change);
    Part part;
    ASSERT_OK(Replay(part, drawing.lines));
    const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
    const auto faceAt = [&](double floor) {
      // The copy has its middle at 2 + 6 = 8. The other faces are picked at 3, which is on the
      // side of the pin for each of the floors.
      return FaceAt(body, {8 + test.out, 2, test.isFoot ? floor + test.out - 0.5 : 3}).Name();
    };
    const zox::EntityName face = faceAt(2);
    // The last depth is the first one again, so the name is also checked after the body has come
    // back to its old state. The name from before the edits is what counts.
    for (const auto& [depth, floor] : {std::pair(L"15 mm", 1.5), {L"5 mm", 2.5}, {L"10 mm", 2.}}) {
      ASSERT_OK(Edit(part, L"deep", depth));
      EXPECT_EQ(faceAt(floor), face) << floor;
    }
  }
}

// On a ball the kernel knows the edges of each copy a little differently, and can't round those of the second.
TEST(RepeatedFeatures, StandOnABallWithRoundFeet) {
  Drawing part(0);
  part.Sketch(L"XZ Plane", 0);
  // With the arc this is a quarter of a disc with radius 4, which turns into half a ball of 128 *
  // kPi / 3.
  part.Lines({{0, 4}, {0, 0}, {-4, 0}});
  part.Do(L"RQxArcByCtrReq | Center = DoubleVect 0 0 | Start = DoubleVect 0 4 | End = DoubleVect -4 0");
  const std::wstring profile = part.Do(L"NFxProfileCreateReq");
  std::wstring body = part.Do(L"Create Revolution | Profile = UloRef ", profile,
                              L" | Origin Axis = String \"Z Axis\" | Angle = String \"360 deg\" | Operation = Int 1");
  body.back() = L'2';
  // The two axes make a normal that points outwards and up at 45 degrees. The pin starts inside
  // the ball and sticks out of it.
  const std::wstring plane =
      part.Do(L"FixedPlaneReq | Origin = Point3 2,0,2 | X Axis = Point3 0,1,0 | Y Axis = Point3 -1,0,1");
  part.Do(L"RQxSketchOnWorkplaneReq | Plane = UloRef ", plane);
  const std::wstring pin = part.Do(L"Create Extrusion | Profile = UloRef ", part.Circle(0, 0, 0.5),
                                   L" | Distance = String \"22 mm\" | Operation = Int 3 | Bodies = UloRefVect ", body);
  // The foot is a circle of radius 0.5 on the ball, so its plane is the root of 16 - 0.25 away
  // from the centre. Divided by the root of 2 this is the share of X and of Z.
  const double out = std::sqrt((16 - 0.25) / 2);
  HWxStream<std::wostringstream> edges;
  for (const double up : {-0.25, 0.25}) {
    for (const double side : {-0.25, 0.25}) {
      // Four points on that circle: the offset is up in X and Z and 0.25 * sqrt2 in Y, and the
      // squares add up to 0.0625 + 0.0625 + 0.125 = 0.25.
      edges << L" @" << out - up << L',' << side * std::numbers::sqrt2 << L',' << out + up;
    }
  }
  const std::wstring foot =
      part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"1.2 mm\" | Edges0 = ENTITYVect", edges.str());
  Part made;
  ASSERT_OK(Replay(made, part.lines));
  // What the pin with its foot adds is measured, not computed, before the pattern runs. So the
  // pattern comes as a separate line, with a number that the drawing has not used.
  const double first = Volumes(made).front() - 128 * std::numbers::pi / 3;
  ASSERT_OK(
      ReplayNext(L"Create Circular Pattern | Features = UloRefVect " + pin + L' ' + foot +
                 L" | Origin Axis = String \"Z Axis\" | Count = String \"5\" | Angle = String \"360 deg\" |; 100"));
  ExpectVolumes(made, {128 * std::numbers::pi / 3 + 5 * first}, 1e-4);
}

// Slots part the top of a plate. Whoever has picked a strip of it finds that again when bevels are repeated, too.
TEST(RepeatedFeatures, HaveTheSameFacesWithAndWithoutBevels) {
  std::vector<zox::EntityName> faces[2];
  for (const bool areBevelled : {false, true}) {
    Drawing drawing(0);
    drawing.Block(15, 8, 3);
    drawing.Sketch(L"XY Plane", 3);
    std::wstring features = drawing.Extrude(drawing.Box(2, 0, 3, 8), 1, true);
    // The bevel is made in both runs, and its name is merely left out of the pattern in the first.
    // So the bodies differ by the repeated bevels alone.
    const std::wstring bevel = drawing.Do(L"Create Chamfer | Distance = String \"1 mm\" | Edges = ENTITYVect @2,4,3");
    if (areBevelled) features += L' ' + bevel;
    drawing.Do(L"Create Rectangular Pattern | Features = UloRefVect ", features,
               L" | Origin Direction = String \"X Axis\" | Count = String \"5\" | Spacing = String \"20 mm\"");
    Part part;
    ASSERT_OK(Replay(part, drawing.lines));
    // Five slots of 8 each, and a bevel takes 0.005 along a length of 8, once or five times.
    ExpectVolumes(part, {360 - 5 * 8 - (areBevelled ? 5 : 1) * 0.005 * 8});
    for (const zox::Face& face : part->GetPart()->GetStoredSolidBody()->Present()->Faces()) {
      faces[areBevelled].push_back(face.name);
    }
    std::ranges::sort(faces[areBevelled]);
  }
  // The four further bevels are the only new faces. The search for the old names needs both lists
  // sorted.
  EXPECT_EQ(faces[1].size(), faces[0].size() + 4);
  EXPECT_TRUE(std::ranges::includes(faces[1], faces[0]));
}

// Holes with bevels are countersunk ones. Four that run into each other leave an island, whose top the bevels take.
TEST(RepeatedFeatures, HaveWholeBevelsWhereTheyRunIntoEachOther) {
  for (const wchar_t* rows : {L"1", L"3"}) {
    Drawing parts[2]{Drawing(0), Drawing(0)};
    // Fills the first drawing with bevelled holes and the second with countersunk ones. A mouth of
    // 12 mm at 90 degrees around a hole of 10 mm is 1 mm wide and deep, just like the bevel.
    for (const bool areSunk : {false, true}) {
      Drawing& part = parts[areSunk];
      part.Block(15, 8, 3);
      part.Sketch(L"XY Plane", 3);
      const std::wstring point = part.Do(L"RQxPointReq | Position = DoubleVect 2 2");
      std::wstring features = part.Do(
          L"Create Hole | Points = UloRefVect ", point, L" | Diameter = String \"10 mm\" | Extent = Int 3",
          areSunk ? L" | Form = Int 2 | Mouth Diameter = String \"12 mm\" | Mouth Angle = String \"90 deg\"" : L"");
      if (!areSunk)
        features += L' ' + part.Do(L"Create Chamfer | Distance = String \"1 mm\" | Edges = ENTITYVect @2,2.5,3");
      // The holes are 0.8 apart and 1 wide, so they overlap. Between four of them the middle is
      // 0.566 from each centre: outside the radius of 0.5, but inside the mouth of 0.6.
      part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", features,
              L" | Origin Direction = String \"X Axis\" | Count = String \"4\" | Spacing = String \"8 mm\"",
              L" | Origin Second Direction = String \"Y Axis\" | Second Spacing = String \"8 mm\" | Second Count = "
              L"String \"",
              rows, L'"');
    }
    // The index is past the end, so Make demands no particular line of either drawing.
    EXPECT_EQ(Compare("holes", parts[0], parts[1], parts[0].lines.size()), kAlike);
  }
}

// The kernel's work for the bevels grows with the places that are unlike, not with the holes.
TEST(RepeatedFeatures, AreManyOverAStep) {
  constexpr int kSide = 20;
  constexpr double kRadius = 0.3, kBevel = 0.1;
  Drawing drawing(0);
  drawing.Block(kSide, kSide, 0.5);
  drawing.Sketch(L"XY Plane", 0.4);
  // The cut goes up from 0.4 because it is reversed. It takes the upper 0.1 of the right half,
  // which leaves plates of 0.5 and 0.4.
  drawing.Extrude(drawing.Box(kSide / 2, 0, kSide, kSide), 1, true, true);
  drawing.Sketch(L"XY Plane", 0.5);
  const std::wstring point = drawing.Do(L"RQxPointReq | Position = DoubleVect 0.5 0.5");
  std::wstring features =
      drawing.Do(L"Create Hole | Points = UloRefVect ", point, L" | Diameter = String \"6 mm\" | Extent = Int 3");
  features += L' ' + drawing.Do(L"Create Chamfer | Distance = String \"1 mm\" | Edges = ENTITYVect @0.5,0.8,0.5");
  drawing.Do(
      L"Create Rectangular Pattern | Features = UloRefVect ", features,
      L" | Origin Direction = String \"X Axis\" | Count = String \"20\" | Spacing = String \"10 mm\" | Origin "
      L"Second Direction = String \"Y Axis\" | Second Count = String \"20\" | Second Spacing = String \"10 mm\"");
  Part part;
  ASSERT_OK(Replay(part, drawing.lines));
  // One hole in each of the 400 squares of 1 x 1. Half of them are 0.5 deep and half 0.4, hence
  // the 0.45, while the bevel is the same in both.
  const double hole = std::numbers::pi * kRadius * kRadius * 0.45,  // on average
      bevel = std::numbers::pi * kBevel * kBevel * (kRadius + kBevel / 3);
  ExpectVolumes(part, {kSide * kSide * (0.45 - hole - bevel)});
}

// All edges that are broken lie in the same face of the body.
TEST(RepeatedFeatures, StandInARowUpASlope) {
  // The top rises from 1 at x = 0 to 3 at x = 15, as the wedge that is cut below leaves it.
  const auto heightAt = [](double x) { return 1 + x * 2 / 15; };
  using DrawAt = std::wstring (*)(Drawing & part, double x, double height);
  const std::pair<const char*, DrawAt> cases[] = {
      {"pins with round feet",
       [](Drawing& part, double x, double height) {
         part.Sketch(L"XY Plane", 0.5);
         const std::wstring pin = part.Extrude(part.Circle(x, 2, 0.5), 3.5, false);
         // The point is beside the middle in Y, where the slope has the same height as at the
         // middle, so heightAt(x) is exactly on the foot.
         return pin + L' ' +
                part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"1 mm\" | Edges0 = ENTITYVect @", x,
                        L",2.5,", height);
       }},
      {"round pockets with bevelled mouths", [](Drawing& part, double x, double height) {
         part.Sketch(L"XY Plane", 3);
         const std::wstring pocket = part.Extrude(part.Box(x, 1, x + 1.5, 4), 2.5, true);
         HWxStream<std::wostringstream> corners;
         // The upright edges run from the floor at 0.5 to the slope, which is at 1.267 or higher,
         // so 0.8 is on them for each of the five pockets.
         for (const double at : {x, x + 1.5}) corners << L" @" << at << L",1,0.8 @" << at << L",4,0.8";
         const std::wstring round =
             part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"3 mm\" | Edges0 = ENTITYVect", corners.str());
         return pocket + L' ' + round + L' ' +
                part.Do(L"Create Chamfer | Distance = String \"0.5 mm\" | Edges = ENTITYVect @", x, L",2.5,", height);
       }}};
  for (const auto& [name, draw] : cases) {
    Drawing repeated(0);
    repeated.Block(15, 8, 3);
    repeated.Sketch(L"XZ Plane", 0);
    repeated.Extrude(repeated.Profile({{0, 3}, {0, 1}, {-15, 3}}), 8, true, true);
    Drawing single = repeated;
    const std::wstring first = draw(repeated, 2, heightAt(2));
    const std::size_t original = repeated.lines.size() - 1;
    repeated.Do(L"Create Rectangular Pattern | Features = UloRefVect ", first,
                L" | Origin Direction = String \"X Axis\" | Count = String \"5\" | Spacing = String \"25 mm\"");
    // Each pin or pocket is drawn with the height of its own place, which the pattern has to find
    // by itself.
    for (int i = 0; i < 5; ++i) (void)draw(single, 2 + 2.5 * i, heightAt(2 + 2.5 * i));
    EXPECT_EQ(Compare(name, repeated, single, original), kAlike);
  }
}

TEST(RepeatedFeatures, PartFacesThatAreThere) {
  Drawing drawing(0);
  drawing.Block(15, 8, 3);
  // Parts the face on top at x = 5 without parting the body. The copies at 8 and 11 each add one
  // more face to the six.
  const std::wstring parted = drawing.Split(L"1 | All Faces Index = Bool false | Split Faces = ENTITYVect @1,1,3", 5);
  drawing.Do(L"Create Rectangular Pattern | Features = UloRefVect ", parted,
             L" | Origin Direction = String \"X Axis\" | Count = String \"3\" | Spacing = String \"30 mm\"");
  Part part;
  ASSERT_OK(Replay(part, drawing.lines));
  EXPECT_EQ(part->GetPart()->GetStoredSolidBody()->Present()->Faces().size(), 6 + 3u);
}

// Those that change a body as a whole are done again when all copies are there.
TEST(RepeatedFeatures, ShareTheirBody) {
  const auto ground = [](Drawing& part) {
    part.Block(15, 8, 3);
    part.Sketch(L"XY Plane", 3);
    // This slot is under the second pin, which stands from x = 7 to 9, so the copy meets other
    // ground than the original.
    part.Extrude(part.Box(8.5, 0, 9, 8), 1, true);
  };
  const auto pin = [](Drawing& part, double x) {
    part.Sketch(L"XY Plane", 3);
    const std::wstring made = part.Extrude(part.Box(x, 1, x + 2, 3), 1, false);
    return made + L' ' +
           part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"2 mm\" | Edges0 = ENTITYVect @", x, L",1,3.5 @",
                   x + 2, L",3,3.5");
  };
  const auto bend = [](Drawing& part, double x) {
    part.Sketch(L"XY Plane", 0);
    part.Lines({{x, 0}, {x, 8}});
    // Lines answers no name, so it is derived here: the count starts at 10 and a name is one
    // higher than its line, which makes the number of lines + 11. This has to be done before
    // another line is added.
    const std::wstring line = std::to_wstring(part.lines.size() + 11) + L".1";
    return part.Do(
        L"Create Bend | Line = UloRef ", line,
        L" | Given = Int 0 | Radius = String \"50 mm\" | Angle = String \"30 deg\" | Flip = Bool true | Side = "
        L"Int 1 | Moved = Int 0 | Body = UloRef ",
        part.Body());
  };
  const auto row = [](Drawing& part, const std::wstring& features, const wchar_t* step) {
    part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", features,
            L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String \"", step, L"\"");
  };
  Drawing repeated(0);
  ground(repeated);
  Drawing single = repeated;
  const std::wstring first = pin(repeated, 1);
  row(repeated, first + L' ' + repeated.Shell(L" @2,2,4"), L"60 mm");
  for (const double x : {1, 7}) (void)pin(single, x);
  // Both pins are opened by one shell, as a second shell would hollow the walls of the first. The
  // repeated drawing has to come to the same body.
  single.Shell(L" @2,2,4 @8,2,4");
  EXPECT_EQ(Compare("hollow pins", repeated, single, 0), kAlike);

  Drawing bent(0);
  ground(bent);
  single = bent;
  // The step is negative, so the copy is on the side of the smaller X, at 6.
  row(bent, bend(bent, 12), L"-60 mm");
  for (const double x : {12, 6}) (void)bend(single, x);
  EXPECT_EQ(Compare("bends", bent, single, 0), kAlike);
}

// A hole that ends at a face goes there from wherever it is repeated: the face serves as far as it extends.
TEST(RepeatedFeatures, EndAtTheirFace) {
  const auto countMarks = [](const Part& part) {
    return part->GetPart()->GetStoredSolidBody()->Present()->GetMarks().Records().size();
  };
  const auto tunnel = [](Drawing& part) {  // with a ceiling that comes down along X
    part.Block(15, 8, 3);
    part.Sketch(L"XZ Plane", 1);
    // The ceiling comes down from 2 at x = 0 to 1 at x = 15, which makes it 1.5 high at x = 7.5,
    // where the holes pick it.
    part.Extrude(part.Profile({{0, 0.5}, {-15, 0.5}, {-15, 1}, {0, 2}}), 6, true, true);
  };
  const auto hole = [](Drawing& part, double x, double z, const wchar_t* end) {
    part.Sketch(L"XY Plane", z);
    const std::wstring point = part.Do(L"RQxPointReq | Position = DoubleVect ", x, L" 4");
    // From the bottom the hole has to be flipped to go up into the body. At other heights it goes
    // down.
    return part.Do(L"Create Hole | Points = UloRefVect ", point, L" | Diameter = String \"5 mm\" | Flip = Bool ",
                   z == 0 ? L"true" : L"false", L" | Extent = Int 7 | End Face = ENTITYVect @", end,
                   L" | Bodies = UloRefVect ", part.Body());
  };
  const struct {
    const char* name;
    std::function<void(Drawing& part)> ground;
    std::function<std::wstring(Drawing& part, double x)> draw;
  } cases[] = {
      {"a slope", tunnel, [&](Drawing& part, double x) { return hole(part, x, 3, L"7.5,6,1.5"); }},
      {"a slope, from a step up as well",
       [&](Drawing& part) {
         tunnel(part);
         part.Sketch(L"XY Plane", 3);
         // Drawn one by one, a hole starts at the top where it is, 2.5 or 3. The repeated one has
         // the sketch at 2.5 everywhere and must still be open up to 3 beyond the step.
         part.Extrude(part.Box(0, 0, 6, 8), 0.5, true);
       },
       [&](Drawing& part, double x) { return hole(part, x, x < 6 ? 2.5 : 3, L"7.5,6,1.5"); }},
      {"a slope, from a bevelled mouth", tunnel,
       [&](Drawing& part, double x) {
         const std::wstring drilled = hole(part, x, 3, L"7.5,6,1.5");
         return drilled + L' ' +
                part.Do(L"Create Chamfer | Distance = String \"1 mm\" | Edges = ENTITYVect @", x, L",4.25,3");
       }},
      {"a slope, with a thread", tunnel,
       [&](Drawing& part, double x) {
         const std::wstring drilled = hole(part, x, 3, L"7.5,6,1.5");
         return drilled + L' ' +
                part.Do(L"Create Thread | Faces = ENTITYVect @", x + 0.25,
                        L",4,2.5 | Display in Model = Bool true | Full Length = Bool true | Length = String "
                        L"\"1 cm\" | Offset = String \"0 cm\" | Flip = Bool false | ThreadInfo Type = Bool "
                        L"true | Thread Internal = Bool true | Thread Designation = String \"M5x0.8\" | Thread "
                        L"Class = String \"6H\"");
       }},
      {"a slope of another body that is partly below this one",
       [](Drawing& part) {
         part.Sketch(L"XZ Plane", 0);
         // The slope falls from 3 to 0 and passes the underside of the block, at 1, at x = 10. The
         // last hole, at x = 12, therefore leaves the block before it gets to the face.
         const std::wstring wedge = part.Profile({{0, 0}, {-15, 0}, {0, 3}});
         part.Do(L"Create Extrusion | Profile = UloRef ", wedge, L" | Distance = String \"80 mm\" | Operation = Int 1");
         part.Sketch(L"XY Plane", 1);
         part.Block(15, 8, 3);
       },
       [&](Drawing& part, double x) { return hole(part, x, 4, L"14,0.1,0.2"); }},
      {"the floor of a bore that it uses up", [](Drawing& part) { part.Block(15, 8, 3); },
       [&](Drawing& part, double x) {
         part.Sketch(L"XY Plane", 3);
         const std::wstring bore = part.Extrude(part.Circle(x, 4, 0.25), 1, true);
         // The hole comes up from below and ends at the floor of the bore, which has the same
         // radius, so no floor is left. The temporary text lives until the whole expression is
         // done, which is long enough for its pointer.
         return bore + L' ' + hole(part, x, 0, (InLine(x) + L",4,2").c_str());
       }}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Drawing repeated(0);
    test.ground(repeated);
    Drawing single = repeated;
    const std::wstring first = test.draw(repeated, 2);
    repeated.Do(L"Create Rectangular Pattern | Features = UloRefVect ", first,
                L" | Origin Direction = String \"X Axis\" | Count = String \"5\" | Spacing = String \"25 mm\"");
    for (int i = 0; i < 5; ++i) (void)test.draw(single, 2 + 2.5 * i);
    Part drawn;
    ASSERT_OK(Replay(drawn, single.lines));
    // All volumes are compared, since one of the cases has two bodies. The marks are compared as
    // well, because volumes alone do not show whether each copy has its own.
    const std::vector<double> volumes = Volumes(drawn);
    const std::size_t marks = countMarks(drawn);
    drawn.Close();
    Part part;
    ASSERT_OK(Replay(part, repeated.lines));
    ExpectVolumes(part, volumes);
    EXPECT_EQ(countMarks(part), marks);
  }
}

// There is nothing on which they could stand, and nothing is done by halves.
TEST(RepeatedFeatures, AreRefusedWhereTheyCannotFollow) {
  const auto row = [](Drawing& part, const std::wstring& feature) {
    part.Do(L"Create Rectangular Pattern | Features = UloRefVect ", feature,
            L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String \"60 mm\"");
  };
  const struct {
    const char* name;
    std::function<void(Drawing& part)> draw;
    const char* code;
  } cases[] = {
      {"a label beside the body",
       [&](Drawing& part) {
         part.Block(7, 8, 3);
         row(part, DrawFamily("emboss", part, {2, 0, 0, 1, 0.5, 0, 0, false}));
       },
       "0xE00D0201"},
      {"a round edge of the body",
       [&](Drawing& part) {
         // The round is repeated without a feature that makes an edge for it, and at x = 6 there
         // is none.
         part.Block(15, 8, 3);
         row(part, part.Do(L"Create Fillet | Radii = Int 1 | Radius0 = String \"2 mm\" | Edges0 = ENTITYVect "
                           L"@0,4,3"));
       },
       "0xE00D0137"},
      {"the bevelled mouth of a hole above another one",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         part.Sketch(L"XY Plane", 3);
         part.Extrude(part.Box(7, 0, 15, 8), 1, true);
         part.Sketch(L"XY Plane", 3);
         row(part, part.Extrude(part.Circle(2, 2, 0.5), 3, true));
         // The bevel is repeated by itself, after the holes. It looks for an edge at 3, but the
         // mouth of the second hole is at 2. Repeated together with its hole, the bevel does
         // follow.
         row(part, part.Do(L"Create Chamfer | Distance = String \"1 mm\" | Edges = ENTITYVect @2,2.5,3"));
       },
       "0xE00D0137"},
      {"a wall that was pushed in, where there is none",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         row(part, part.Push(L" @0,4,1", -1));
       },
       "0xE00D0137"},
      {"a body that was parted",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         row(part, part.Split(L"3", 5));
       },
       "0xE00D0132"},
      {"a plate that was moved",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         row(part, part.Move(5));
       },
       "0xE00D0138"},
      {"a hollow pin whose plate has got a hole since",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         part.Sketch(L"XY Plane", 3);
         const std::wstring pin = part.Extrude(part.Circle(2, 2, 0.5), 1, false);
         const std::wstring shell = part.Shell(L" @2,2,4");
         part.Sketch(L"XY Plane", 3);
         // The hole in the plate comes between the shell and the pattern. Without it, pins with
         // their shell can be repeated.
         part.Extrude(part.Circle(5, 5, 0.5), 1, true);
         row(part, pin + L' ' + shell);
       },
       "0xE00D0138"},
      {"an intersection that leaves nothing",
       [&](Drawing& part) {
         part.Block(15, 8, 3);
         part.Sketch(L"XY Plane", 0);
         const std::wstring profile = part.Box(0, 0, 5, 8);
         // The first intersection leaves x from 0 to 5 and the copy would keep 6 to 11, so the two
         // have nothing in common.
         row(part, part.Do(L"Create Extrusion | Profile = UloRef ", profile,
                           L" | Distance = String \"30 mm\" | Operation = Int 4 | Bodies = UloRefVect ", part.Body()));
       },
       "0xE00D0113"}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Drawing drawing(0);
    test.draw(drawing);
    // The last line is the pattern. It is held back so that the volumes can be taken just before
    // it, and they have to be the same after it was refused.
    const std::wstring pattern = drawing.lines.back();
    drawing.lines.pop_back();
    Part part;
    ASSERT_OK(Replay(part, drawing.lines));
    const std::vector<double> before = Volumes(part);
    // The message replays the pattern once more to show its causes, which happens only if the
    // expectation fails.
    EXPECT_NE(CausesOf([&] { return ReplayNext(pattern); }).find(test.code), std::string::npos)
        << CausesOf([&] { return ReplayNext(pattern); });
    ExpectVolumes(part, before);
  }
}

// What an earlier release has stored stays as it was where this one would refuse it, or do something else.
TEST(RepeatedFeatures, StayInPartsOfEarlierReleases) {
  const struct {
    const char* name;
    std::function<std::wstring(Drawing& part)> draw;
    double volume;
  } cases[] = {{"an intersection that takes a corner",
                [](Drawing& part) {
                  part.Sketch(L"XY Plane", 0);
                  // The outline lacks a triangle of 0.5 at one corner. The expected volume loses
                  // that triangle twice, and not the strip from y = 0 to 2 that an intersection
                  // with the moved outline would take too.
                  const std::wstring profile = part.Profile({{0, 0}, {14, 0}, {15, 1}, {15, 8}, {0, 8}});
                  return part.Do(L"Create Extrusion | Profile = UloRef ", profile,
                                 L" | Distance = String \"30 mm\" | Operation = Int 4 | Bodies = UloRefVect ",
                                 part.Body());
                },
                360 - 2 * 0.5 * 3},
               {"a bevel where there is no edge",
                [](Drawing& part) {
                  // The copy is at y = 2, in the middle of the top. It takes the same section of
                  // 0.005 over the length of 15 as the bevel on the edge.
                  return part.Do(L"Create Chamfer | Distance = String \"1 mm\" | Edges = ENTITYVect @7,0,3");
                },
                360 - 2 * 15 * 0.005}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Drawing drawing(0);
    drawing.Block(15, 8, 3);
    drawing.Do(L"Create Rectangular Pattern | Features = UloRefVect ", test.draw(drawing),
               L" | Origin Direction = String \"Y Axis\" | Count = String \"2\" | Spacing = String \"20 mm\"");
    // Has to be in place before the part is replayed, and lasts until the end of this round of the
    // loop.
    const XTxNamingVersionCtrl version(4);
    Part part;
    ASSERT_OK(Replay(part, drawing.lines));
    ExpectVolumes(part, {test.volume});
  }
}

TEST(RepeatedFeatures, AreLikeThoseDrawnOneByOne) { CompareAll(1, 18, &CompareOne); }  // each family twice
TEST(RepeatedFeatures, AreLikeGroupsDrawnOneByOne) { CompareAll(1, 20, &CompareGroup); }
// KELVO_SEEDS replaces the range in all three of these tests at once, so a filter on the test's
// name is needed to run a seed in one of them.
TEST(RepeatedFeatures, AreLikeChangedOnesDrawnOneByOne) { CompareAll(1, 12, &CompareChanged); }
