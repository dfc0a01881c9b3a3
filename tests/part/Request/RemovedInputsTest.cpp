/*
 * Text lines build a small model, a thickening is put on one face of it, and an edit or a deletion
 * then takes an input away, after which a point on the thickened body tells whether it still
 * follows the same face. Small builders put the lines together, Inputs turns one set of values
 * into both the creating and the changing line, Cases holds the results as a table, and the test
 * at the end runs it. Lines refer to each other by id: what a line ending in 10 makes is called
 * 11.1, 11.3 and so on, so a changed number has to be changed wherever it is used.
 */
#include <string>
#include <vector>

#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"

// A face of what a feature has made of two inputs is thickened, and one of the inputs goes.
namespace {
using Lines = std::vector<std::wstring>;

// Faces that come from the two inputs, and what leaves the feature without the first or the second one. It may name the
// feature's own bodies and earlier ones.
struct Case {
  const char* name;
  // The numbers at the ends of these lines stay below 30, as the test thickens with 30 and the
  // lines in without use 40 and 41.
  Lines lines;
  // Each is a point in centimetres, written as @x,y,z, and is read by PointOf as well as by the
  // replayed lines. The point of one input is checked again after the other has gone, so it has to
  // lie on a part of the face that this removal leaves alone.
  const wchar_t* faces[2];
  // Entry 0 takes the first input away and so keeps the face at faces[1]; entry 1 is the reverse.
  // Several lines run in order, such as a new profile and then the edit that uses it.
  Lines without[2];
  // Null means the same place as in faces. A pushed face differs: a push of 10 mm puts it at x =
  // 5, and without the push it is back at x = 4.
  const wchar_t* facesThen[2] = {};  // where the faces lie without their inputs, if that is told
};

// The points are pairs of x and y in centimetres, and repeating the first one at the end closes
// the outline. The line is left open, so that a caller can add a key such as Sketch before the
// number.
std::wstring Polyline(const std::wstring& points) { return L"RQxPolylineReq | Points = DoubleVect " + points; }
// The position is the middle of the block: size 20 4 2 at 0,0,-1 spans z from -2 to 0. With the
// line number 9 the body is 10.3.
std::wstring Block(const std::wstring& size, const std::wstring& at) {
  return L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect " + size + L" | Position = Point3 " + at;
}
// Offsets are in millimetres while points are in centimetres, so an offset of 25 from the YZ plane
// is found at x = 2.5.
std::wstring Plane(const std::wstring& origin, const std::wstring& offset) {
  return L"PlaneOffsetPlaneReq | Origin Plane = String \"" + origin + L"\" | Offset = String \"" + offset + L" mm\"";
}
// Two closed outlines in a sketch on a plane: 11.1 is the sketch, 14.1 the profile.
Lines Outlines(const std::wstring& plane, const std::wstring& first, const std::wstring& second) {
  // The sketch comes first, as the polylines name none and go into this one. Outlines of four
  // sides become 12.1 to 12.4 and 13.1 to 13.4, and the profile, which names no loops, takes both.
  return {L"RQxSketchOnWorkplaneReq | " + plane + L" |; 10", Polyline(first) + L" |; 11", Polyline(second) + L" |; 12",
          L"NFxProfileCreateReq |; 13"};
}
// The profile 41.1 has only one of them.
std::wstring Outline(const std::wstring& one) {
  // A loop is named by one of its curves: 13.1 stands for the whole second outline. The number 40
  // makes the profile 41.1, which the edit that follows names.
  return L"NFxProfileCreateReq | Sketch = UloRef 11.1 | Loops = UloRefVect " + one + L" |; 40";
}
std::wstring Curves(const std::wstring& curves) {
  return L"NFxProfileCreateReq | Sketch = UloRef 11.1 | Curves = UloRefVect " + curves + L" |; 40";
}
// The first list is taken by value, so a caller's list stays as it is. The second follows it
// because its lines may name what the first ones make.
Lines And(Lines lines, const Lines& more) {
  lines.insert(lines.end(), more.begin(), more.end());
  return lines;
}
// The same inputs make the feature and change it. One of them differs.
struct Inputs {
  // create opens the creating line, edit stops at the key that names the feature, and inputs holds
  // what both lines have in common. It starts with a bar, so it can follow the differing part
  // directly.
  std::wstring create, edit, inputs;
  // The creating line has the number 20, hence 21. kFill, kJoin and kStitch are addressed as 21.0
  // instead.
  std::wstring feature = L"21.1";

  // For kExtrusion and the profile 14.1 this gives Create Extrusion | Profile = UloRef 14.1 |
  // Distance = String "20 mm" | Operation = Int 1 |; 20.
  std::wstring Make(const std::wstring& own) const { return create + L" | " + own + inputs + L" |; 20"; }
  // The shared values are written out again, so own is the one thing that differs from the
  // creation, and a face that moves or vanishes is due to the missing input. The number 41 leaves
  // 40 to a profile made just before.
  std::wstring Change(const std::wstring& own) const {
    return edit + L" = UloRef " + feature + L" | " + own + inputs + L" |; 41";
  }
};

// Some values fix ids that a case has to provide: kReplace works on body 11.3, kJoin on 10.3, kRib
// on profile 14.1 and body 6.3, and kSweep follows path 18.1. The sizes decide where the points of
// the cases lie. A fillet of 10 mm on the edge at x = 4, z = 2 has its axis at 3 and 1, so the
// middle of its arc is at 3.7071 and 1.7071; the chamfer of 10 mm has its middle at 3.5 and 1.5.
// Another size here needs other points there.
const Inputs kExtrusion{L"Create Extrusion", L"Edit Extrusion | Feature",
                        L" | Distance = String \"20 mm\" | Operation = Int 1"},
    kRevolution{L"Create Revolution", L"Edit Revolution | Feature",
                L" | Origin Axis = String \"Y Axis\" | Angle = String \"90 deg\" | Operation = Int 1"},
    kEmboss{L"Create Emboss", L"Edit Emboss | Feature",
            L" | WrapFaces = ENTITYVect  | Depht = String \"5 mm\" | Taper = String \"0 deg\" | OperationType = Bool "
            L"true | "
            L"ReverseDir = Bool false | BothWays = Bool false | FromPlane = Bool false | WrapToSurf = Bool false"},
    kFill{L"Create FillDrain Request", L"Edit FillDrain Request | FillDrain Feature",
          L" | Operation Type = Bool true | New SolidBody = Bool true", L"21.0"},
    kReplace{L"Create Replace Face", L"Edit Replace Face | Replace Face Feature",
             L" | Replace Face Body = UloRef 11.3"},
    kJoin{L"Create Combine", L"Edit Combine | Feature",
          L" | Blank Body = UloRef 10.3 | Operation = Int 3 | Keep Tool Bodies = Bool false", L"21.0"},
    kStitch{L"Create Knit Data", L"Edit Knit Data | Knit Feature",
            L" | Knit Stitch To Result Body = Bool false | Maintain As Surface Body = Bool true", L"21.0"},
    kRuled{L"Create RuledSurface", L"Edit RuledSurface | Feature",
           L" | RuledSurfaceType = Int 1 | RuledSurfaceDistance = String \"5 mm\" | RuledSurfaceReverse = Bool false | "
           L"RuledSurfaceChain = Bool true | RuledSurfaceTrim = Bool true | RuledSurfaceFill = Bool true"},
    kPattern{L"Create Rectangular Pattern", L"Edit Rectangular Pattern | Feature",
             L" | Origin Direction = String \"X Axis\" | Count = String \"2\" | Spacing = String \"50 mm\""},
    kHole{L"Create Hole", L"Edit Hole | Feature", L" | Diameter = String \"10 mm\" | Extent = Int 3"},
    kFillet{L"Create Fillet", L"Edit Fillet | Feature", L" | Radius0 = String \"10 mm\""},
    kChamfer{L"Create Chamfer", L"Edit Chamfer | Feature", L" | Distance = String \"10 mm\""},
    kPush{L"Create Push Face", L"Edit Push Face | Feature", L" | Move Type = Int 0 | Distance = String \"10 mm\""},
    kCoil{
        L"Create Coil Feature", L"Edit Coil | Feature",
        L" | Origin Axis = String \"Y Axis\" | Operation = Int 1 | Type = Int 0 | Reverse = Bool false | Rotation = "
        L"Bool true | Pitch = String \"10 mm\" | Height = String \"10 mm\" | Revolutions = String \"1\" | Taper Angle "
        L"= String \"0 deg\" | Start Condition = Bool false | Start Transition Angle = String \"90 deg\" | Start Flat "
        L"Angle = String \"90 deg\" | End Condition = Bool false | End Transition Angle = String \"90 deg\" | End Flat "
        L"Angle = String \"90 deg\""},
    kShell{
        L"Create Shell", L"Edit Shell Data | Feature",
        L" | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  | Thickness = String \"2 mm\" | Type = Int 0"},
    kLoft{L"Create Loft Feature", L"Edit Loft | Feature", L" | Operation = Int 1 | Closed = Int 0"},
    kRib{L"Create Rib", L"Edit Rib Data | Feature",
         L" | Profile = UloRef 14.1 | Thickness = String \"2 mm\" | Extent = String \"1 mm\" | Flip = Bool false | "
         L"TwoWay = Bool true | Termination Type = Int 1 | Direction Type = Int 1 | Solid body = UloRef 6.3 | "
         L"RibPostDiam = String \"6 mm\" | RibPostOffset = String \"5 mm\" | RibPostTaper = String \"0 deg\""},
    kSweep{L"Create Sweep", L"Edit Sweep | Feature", L" | Path = UloRef 18.1 | Operation = Int 1"};

// A plate, and on its top the points 12.1 and 13.1
Lines Points() {
  // The block's top lies at z = 0, in the XY plane of the sketch. A hole of 10 mm about x = 0.5
  // has its wall at x = 1, and one about 4.5 at x = 5, which is where the case of the holes looks.
  return {Block(L"20 4 2", L"0,0,-1") + L" |; 9", L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 10",
          L"RQxPointReq | Position = DoubleVect 0.5 0 |; 11", L"RQxPointReq | Position = DoubleVect 4.5 0 |; 12"};
}

// The profiles 7.1, 11.1 and 15.1 stand one above the other.
Lines Storeys() {
  Lines lines;
  // Each storey uses four numbers, 3 to 6, 7 to 10 and 11 to 14, so the step of four keeps their
  // ids apart.
  for (const int number : {3, 7, 11}) {
    const auto at = [number](int step) { return std::to_wstring(number + step); };
    // Multiplied before the halving, the heights are 0, 30 and 60 mm; 15 / 2 on its own would be
    // cut down to 7.
    lines.push_back(Plane(L"XY Plane", std::to_wstring((number - 3) * 15 / 2)) + L" |; " + at(0));
    lines.push_back(L"RQxSketchOnWorkplaneReq | Plane = UloRef " + at(1) + L".1 |; " + at(1));
    lines.push_back(Polyline(L"0 0 2 0 2 2 0 2 0 0") + L" |; " + at(2));
    lines.push_back(L"NFxProfileCreateReq |; " + at(3));
  }
  return lines;
}
// The count and the suffixes come from the places in the list. Without the first of three, profile
// 11.1 is written as Profile0, though it was Profile1 before, so these numbers do not tell a
// profile apart across an edit.
std::wstring Sections(const std::vector<std::wstring>& profiles) {
  std::wstring line = L"NumSections = Int " + std::to_wstring(profiles.size());
  for (size_t i = 0; i < profiles.size(); ++i) {
    const std::wstring number = std::to_wstring(i);
    line += L" | Profile" + number + L" = UloRef " + profiles[i] + L" | TangentType" + number + L" = Int 0 | Weight" +
            number + L" = String \"0\" | Angle" + number + L" = String \"90 deg\"";
  }
  return line;
}

// A patch of the four sides of each square, by the number of their polyline
std::wstring Patch(const std::wstring& start, const std::vector<std::wstring>& squares, const std::wstring& number) {
  // squares holds the ids of the polylines without the curve, such as 12. Loops are counted anew
  // from 0, so when the first square goes, the keys of the second change from _1 to _0.
  std::wstring line = start + L" | Uses Profile = Bool false | Loop Count = Int " + std::to_wstring(squares.size());
  for (std::size_t i = 0; i < squares.size(); ++i) {
    // There is one set per loop, so the last index stays 0: the second square has SelSet Count_1
    // and Segment Count_1_0.
    const std::wstring loop = L"_" + std::to_wstring(i), set = loop + L"_0";
    line += L" | SelSet Count" + loop + L" = Int 1 | Segment Condition" + set + L" = Int 0 | Segment Weight" + set +
            L" = String \"1\" | Segment Type" + set + L" = Int 1 | Segment Count" + set + L" = Int 4";
    for (const wchar_t* side : {L"0", L"1", L"2", L"3"}) {
      // The keys count the sides from 0 and the curves count from 1, so side 0 of polyline 12 is
      // 12.1. The sum is an int, and the cast makes a character of it again.
      line += L" | Segment Curve2" + set + L"_" + side + L" = UloRef " + squares[i] + L"." + wchar_t(*side + 1);
    }
  }
  // The line is closed here with the given number, 20 for the creation and 41 for the edit, so
  // callers add nothing to it.
  return line + L" | Tension = String \"0\" |; " + number;
}

// Two squares 2 cm wide with a gap of 2 cm, so that they do not touch. Their middles, 1,1 and 5,1,
// come back as points in several cases.
const std::wstring kSquares[] = {L"0 0 2 0 2 2 0 2 0 0", L"4 0 6 0 6 2 4 2 4 0"};

// The text begins with a bar because it follows the counts and offsets. Those are the caller's to
// keep in step: two points in faces go with Thicken Face Count = IntVect 1 1 and two offsets.
std::wstring Thicken(const std::wstring& faces, int operation) {
  return L" | Thicken Faces = ENTITYVect " + faces + L" | Thicken Operation = Int " + std::to_wstring(operation) +
         L" | Thicken Reverse = Bool false | Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | "
         L"Thicken Is Surf Body = Bool false";
}
// count has to match the planes, whose keys run from 1. When the first of two planes goes, the
// other becomes Replace Face New Plane_1, and faces keeps just the face that belongs to it.
std::wstring Replaced(int count, const std::wstring& planes, const std::wstring& faces) {
  return L"Replace Face New Face Count = Int 0 | Replace Face New Plane Count = Int " + std::to_wstring(count) +
         planes + L" | Replace Face Existing Faces = ENTITYVect " + faces;
}

// The YZ plane cuts at x = 0. With the number 12 the halves are 13.11 on the side of positive x
// and 13.12 on the negative side, and the case of the stitch relies on this when it leaves one
// out.
std::wstring SplitSheet(const std::wstring& sheet, const std::wstring& number) {
  return L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Origin Work Plane = String \"YZ Plane\" "
         L"| "
         L"Split Blank Body = UloRef " +
         sheet + L" |; " + number;
}

// Three bodies are joined: 10.3, and two that share their ids in a part of an earlier release.
Lines Joined(const Lines& bodies, const std::wstring& tools) {
  // The blank comes first and bears the number 9 even where the bodies use 4 and 5: the numbers
  // give ids and need not rise. It lies around y = -3, clear of the tools, so the join leaves
  // their faces where they are.
  return And(And({Block(L"20 1 1", L"0,-3,0") + L" |; 9"}, bodies), {kJoin.Make(L"Tool Bodies = UloRefVect " + tools)});
}
// The points tell where the tools lie after any moves. The left half of a block 8 wide spans x
// from -4 to 0; moved by -20 mm it spans -6 to -2, so the middle of its top is at x = -4.
Case Join(const char* name, const Lines& bodies, const std::wstring& first, const std::wstring& second,
          const wchar_t* firstFace, const wchar_t* secondFace) {
  // To be without the first tool, the edit lists the second alone, and the reverse. facesThen
  // stays null, so a lost face is looked for at its old place.
  return {
      name,
      Joined(bodies, first + L" " + second),
      {firstFace, secondFace},
      {{kJoin.Change(L"Tool Bodies = UloRefVect " + second)}, {kJoin.Change(L"Tool Bodies = UloRefVect " + first)}}};
}

// The points follow from the sizes in the lines. A shell of 2 mm in a block whose bottom is at z =
// -2 has its inner floor at -1.8, and an emboss of 5 mm on a top at z = 2 ends at 2.5. The fill
// has spare planes: without the one at x = 4 it can still end at the one at x = 6. The points of a
// pattern go by deleting a sketch point, so no line there edits the pattern itself.
const std::vector<Case>& Cases() {
  // Built at the first call and kept, so the reference stays valid while the test walks through
  // the table. The entries are aggregates and have to follow the order of the fields of Case;
  // facesThen may be left off at the end.
  static const std::vector<Case> cases = {
      {"outlines of an extrusion",
       And(Outlines(L"Origin Plane = String \"XY Plane\"", kSquares[0], kSquares[1]),
           {kExtrusion.Make(L"Profile = UloRef 14.1")}),
       {L"@1,1,2", L"@5,1,2"},
       {{Outline(L"13.1"), kExtrusion.Change(L"Profile = UloRef 41.1")},
        {Outline(L"12.1"), kExtrusion.Change(L"Profile = UloRef 41.1")}}},
      {"outlines that another extrusion has, too",
       And(Outlines(L"Origin Plane = String \"XY Plane\"", kSquares[0], kSquares[1]),
           {kExtrusion.Make(L"Profile = UloRef 14.1"),
            L"Create Extrusion | Profile = UloRef 14.1 | Distance = String \"9 mm\" | Reverse = Bool true | Operation "
            L"= Int "
            L"1 |; 25"}),
       {L"@1,1,2", L"@5,1,2"},
       {{Outline(L"13.1"), kExtrusion.Change(L"Profile = UloRef 41.1")},
        {Outline(L"12.1"), kExtrusion.Change(L"Profile = UloRef 41.1")}}},
      {"outlines that were one",
       {L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 10", Polyline(L"0 2 0 0") + L" |; 11",
        Polyline(L"0 0 6 0") + L" |; 12", Polyline(L"6 0 6 2") + L" |; 13", Polyline(L"6 2 0 2") + L" |; 14",
        L"NFxProfileCreateReq |; 15", kExtrusion.Make(L"Profile = UloRef 16.1"),
        Polyline(L"0 0 2 0 2 2 0 2") + L" | Sketch = UloRef 11.1 |; 22",
        Polyline(L"6 2 4 2 4 0 6 0") + L" | Sketch = UloRef 11.1 |; 23",
        Curves(L"12.1 23.1 23.2 23.3 14.1 24.1 24.2 24.3"), kExtrusion.Change(L"Profile = UloRef 41.1")},
       {L"@1,1,2", L"@5,1,2"},
       {{Curves(L"14.1 24.1 24.2 24.3"), kExtrusion.Change(L"Profile = UloRef 41.1")},
        {Curves(L"12.1 23.1 23.2 23.3"), kExtrusion.Change(L"Profile = UloRef 41.1")}}},
      {"outlines of a revolution",
       And(Outlines(L"Origin Plane = String \"XY Plane\"", L"1 0 2 0 2 1 1 1 1 0", L"4 0 5 0 5 1 4 1 4 0"),
           {kRevolution.Make(L"Profile = UloRef 14.1")}),
       {L"@1.5,0.5,0", L"@4.5,0.5,0"},
       {{Outline(L"13.1"), kRevolution.Change(L"Profile = UloRef 41.1")},
        {Outline(L"12.1"), kRevolution.Change(L"Profile = UloRef 41.1")}}},
      {"outlines of a coil",
       And(Outlines(L"Origin Plane = String \"XY Plane\"", L"2 0 3 0 3 0.5 2 0.5 2 0", L"5 0 6 0 6 0.5 5 0.5 5 0"),
           {kCoil.Make(L"Profile = UloRef 14.1")}),
       {L"@2.5,0.25,0", L"@5.5,0.25,0"},
       {{Outline(L"13.1"), kCoil.Change(L"Profile = UloRef 41.1")},
        {Outline(L"12.1"), kCoil.Change(L"Profile = UloRef 41.1")}}},
      {"outlines of an emboss",
       And(And({Block(L"9 9 2", L"3,1,1") + L" |; 5", Plane(L"XY Plane", L"20") + L" |; 6"},
               Outlines(L"Plane = UloRef 7.1", kSquares[0], kSquares[1])),
           {kEmboss.Make(L"Profile = UloRef 14.1")}),
       {L"@1,1,2.5", L"@5,1,2.5"},
       {{Outline(L"13.1"), kEmboss.Change(L"Profile = UloRef 41.1")},
        {Outline(L"12.1"), kEmboss.Change(L"Profile = UloRef 41.1")}}},
      {"bodies of a shell",
       {Block(L"4 4 4", L"0,0,0") + L" |; 9", Block(L"4 4 4", L"9,0,0") + L" |; 10",
        kShell.Make(L"Blank bodies = UloRefVect 10.3 11.3 | RemovedFaces = ENTITYVect @0,0,2 @9,0,2")},
       {L"@0,0,-1.8", L"@9,0,-1.8"},
       {{kShell.Change(L"Blank bodies = UloRefVect 11.3 | RemovedFaces = ENTITYVect @9,0,2")},
        {kShell.Change(L"Blank bodies = UloRefVect 10.3 | RemovedFaces = ENTITYVect @0,0,2")}}},
      {"planes of a fill",
       {Plane(L"YZ Plane", L"40") + L" |; 10", Plane(L"XY Plane", L"40") + L" |; 11",
        Plane(L"YZ Plane", L"60") + L" |; 12", Plane(L"XY Plane", L"60") + L" |; 13",
        Plane(L"XZ Plane", L"40") + L" |; 14", Plane(L"YZ Plane", L"0") + L" |; 15",
        Plane(L"XY Plane", L"0") + L" |; 16", Plane(L"XZ Plane", L"0") + L" |; 17",
        kFill.Make(L"Limit Entities = UloRefVect 11.1 12.1 13.1 14.1 15.1 16.1 17.1 18.1 | Limit Entity Direction = "
                   L"IntVect 1 1 1 1 1 2 2 2")},
       {L"@4,2,2", L"@2,2,4"},
       {{kFill.Change(L"Limit Entities = UloRefVect 12.1 13.1 14.1 15.1 16.1 17.1 18.1 | Limit Entity Direction = "
                      L"IntVect 1 1 1 1 2 2 2")},
        {kFill.Change(L"Limit Entities = UloRefVect 11.1 13.1 14.1 15.1 16.1 17.1 18.1 | Limit Entity Direction = "
                      L"IntVect 1 1 1 1 2 2 2")}}},
      {"planes in the place of faces",
       {Block(L"4 4 4", L"0,0,0") + L" |; 10", Plane(L"YZ Plane", L"25") + L" |; 11",
        Plane(L"XY Plane", L"25") + L" |; 12",
        kReplace.Make(Replaced(2, L" | Replace Face New Plane_1 = UloRef 12.1 | Replace Face New Plane_2 = UloRef 13.1",
                               L"@2,0,0 @0,0,2"))},
       {L"@2.5,0,0", L"@0,0,2.5"},
       {{kReplace.Change(Replaced(1, L" | Replace Face New Plane_1 = UloRef 13.1", L"@0,0,2"))},
        {kReplace.Change(Replaced(1, L" | Replace Face New Plane_1 = UloRef 12.1", L"@2,0,0"))}},
       {L"@2,0,0", L"@0,0,2"}},
      Join("halves of one body",
           {Block(L"8 2 2", L"0,0,0") + L" |; 10",
            L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Origin Work Plane = String \"YZ "
            L"Plane\" | "
            L"Split Blank Body = UloRef 11.3 |; 11",
            L"Create Move Bodies | Moved bodies = UloRefVect 12.12 | Move Count = Uint32 1 | Move Type0 = Uint32 0 | "
            L"FreeDragOffset0 = StringVect \"-20 mm\" \"0 mm\" \"0 mm\" |; 12"},
           L"12.11", L"12.12", L"@2,0,1", L"@-4,0,1"),
      Join("a body and its kept copy",
           {Block(L"2 2 2", L"-5,3,0") + L" |; 10", Block(L"2 2 2", L"2,0,0") + L" |; 11",
            L"Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 | Operation = Int 3 | "
            L"Keep Tool Bodies = Bool true |; 12",
            L"Create Move Bodies | Moved bodies = UloRefVect 12.3 | Move Count = Uint32 1 | Move Type0 = Uint32 0 | "
            L"FreeDragOffset0 = StringVect \"50 mm\" \"0 mm\" \"0 mm\" |; 13"},
           L"11.3", L"12.3", L"@2,0,1", L"@7,0,1"),
      Join("bodies cut by one extrusion",
           {Block(L"2 4 2", L"2,0,0") + L" |; 4", Block(L"2 4 2", L"-2,0,0") + L" |; 5",
            L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 10",
            Polyline(L"-9 -1 9 -1 9 1 -9 1 -9 -1") + L" |; 11", L"NFxProfileCreateReq |; 12",
            L"Create Extrusion | Profile = UloRef 13.1 | Distance = String \"20 mm\" | Operation = Int 2 | Bodies = "
            L"UloRefVect 5.3 6.3 |; 13"},
           L"5.3", L"6.3", L"@2,0,0", L"@-2,0,0"),
      {"sheets of a stitch",
       {L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect -2 0 0 2 0 0 2 0 2 -2 0 2 |; 9",
        SplitSheet(L"10.3", L"10"),
        L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect -2 0 0 2 0 0 2 2 0 -2 2 0 |; 11",
        SplitSheet(L"12.3", L"12"), kStitch.Make(L"Knit Knits = UloRefVect 11.11 11.12 13.11 13.12")},
       {L"@-1,1,0", L"@1,1,0"},
       {{kStitch.Change(L"Knit Knits = UloRefVect 11.11 11.12 13.11")},
        {kStitch.Change(L"Knit Knits = UloRefVect 11.11 11.12 13.12")}}},
      {"boundaries of a patch",
       And(Outlines(L"Origin Plane = String \"XY Plane\"", kSquares[0], kSquares[1]),
           {Patch(L"Create BoundaryPatch3D Request", {L"12", L"13"}, L"20")}),
       {L"@1,1,0", L"@5,1,0"},
       {{Patch(L"Edit BoundaryPatch3D Request | BoundaryPatch Feature = UloRef 21.1", {L"13"}, L"41")},
        {Patch(L"Edit BoundaryPatch3D Request | BoundaryPatch Feature = UloRef 21.1", {L"12"}, L"41")}}},
      {"edges of a ruled surface",
       {Block(L"4 4 4", L"0,0,0") + L" |; 10",
        kRuled.Make(L"RuledSurfaceEdges = ENTITYVect @0,-2,2 @0,2,2 | RuledSurfaceFaces = ENTITYVect @0,0,2 @0,0,2")},
       {L"@0,-2.2,2", L"@0,2.2,2"},
       {{kRuled.Change(L"RuledSurfaceEdges = ENTITYVect @0,2,2 | RuledSurfaceFaces = ENTITYVect @0,0,2")},
        {kRuled.Change(L"RuledSurfaceEdges = ENTITYVect @0,-2,2 | RuledSurfaceFaces = ENTITYVect @0,0,2")}}},
      {"thickened faces",
       {Block(L"4 4 4", L"0,0,0") + L" |; 10",
        L"Create Thicken Data | Thicken Face Count = IntVect 1 1 | Thicken Offset_1 = String \"5 mm\" | Thicken "
        L"Offset_2 = "
        L"String \"5 mm\"" +
            Thicken(L"@2,0,0 @-2,0,0", 1) + L" |; 20"},
       {L"@2.5,0,0", L"@-2.5,0,0"},
       {{L"Edit Thicken Data | Thicken Feature = UloRef 21.1 | Thicken Face Count = IntVect 1 | Thicken Offset_1 = "
         L"String "
         L"\"5 mm\"" +
         Thicken(L"@-2,0,0", 1) + L" |; 40"},
        {L"Edit Thicken Data | Thicken Feature = UloRef 21.1 | Thicken Face Count = IntVect 1 | Thicken Offset_1 = "
         L"String "
         L"\"5 mm\"" +
         Thicken(L"@2,0,0", 1) + L" |; 40"}}},
      {"holes",
       And(Points(), {kHole.Make(L"Points = UloRefVect 12.1 13.1")}),
       {L"@1,0,-1", L"@5,0,-1"},
       {{kHole.Change(L"Points = UloRefVect 13.1")}, {kHole.Change(L"Points = UloRefVect 12.1")}}},
      {"rounded edges",
       {Block(L"8 4 4", L"0,0,0") + L" |; 10", kFillet.Make(L"Radii = Int 1 | Edges0 = ENTITYVect @4,0,2 @-4,0,2")},
       {L"@3.70710678,0,1.70710678", L"@-3.70710678,0,1.70710678"},
       {{kFillet.Change(L"Radii = Int 1 | Edges0 = ENTITYVect @-4,0,2")},
        {kFillet.Change(L"Radii = Int 1 | Edges0 = ENTITYVect @4,0,2")}}},
      {"bevelled edges",
       {Block(L"8 4 4", L"0,0,0") + L" |; 10", kChamfer.Make(L"Edges = ENTITYVect @4,0,2 @-4,0,2")},
       {L"@3.5,0,1.5", L"@-3.5,0,1.5"},
       {{kChamfer.Change(L"Edges = ENTITYVect @-4,0,2")}, {kChamfer.Change(L"Edges = ENTITYVect @4,0,2")}}},
      {"pushed faces",
       {Block(L"8 4 4", L"0,0,0") + L" |; 10", kPush.Make(L"Faces = ENTITYVect @4,0,0 @-4,0,0")},
       {L"@5,0,0", L"@-5,0,0"},
       {{kPush.Change(L"Faces = ENTITYVect @-4,0,0")}, {kPush.Change(L"Faces = ENTITYVect @4,0,0")}},
       {L"@4,0,0", L"@-4,0,0"}},
      {"outlines of a sweep",
       And(Outlines(L"Origin Plane = String \"XY Plane\"", kSquares[0], kSquares[1]),
           {L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XZ Plane\" |; 15", Polyline(L"0 0 0 3") + L" |; 16",
            L"RQx2dPathCreateReq |; 17", kSweep.Make(L"Profile = UloRef 14.1")}),
       {L"@1,1,3", L"@5,1,3"},
       {{Outline(L"13.1"), kSweep.Change(L"Profile = UloRef 41.1")},
        {Outline(L"12.1"), kSweep.Change(L"Profile = UloRef 41.1")}}},
      {"ends of a loft",  // it may go on to the end that takes its place
       And(Storeys(), {kLoft.Make(Sections({L"7.1", L"11.1", L"15.1"}))}),
       {L"@1,1,0", L"@1,1,6"},
       {{kLoft.Change(Sections({L"11.1", L"15.1"}))}, {kLoft.Change(Sections({L"7.1", L"11.1"}))}},
       {L"@1,1,3", L"@1,1,3"}},
      {"posts of a rib",
       {Block(L"10 8 5", L"5,4,2.5") + L" |; 5",
        L"Create Shell | Thickness = String \"5 mm\" | Type = Int 0 | Blank bodies = UloRefVect 6.3 | RemovedFaces = "
        L"ENTITYVect @5,4,5 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 6",
        Plane(L"XY Plane", L"40") + L" |; 7", L"RQxSketchOnWorkplaneReq | Plane = UloRef 8.1 |; 8",
        Polyline(L"2 4 8 4") + L" |; 9", L"RQxPointReq | Position = DoubleVect 3 4 |; 10",
        L"RQxPointReq | Position = DoubleVect 7 4 |; 11",
        L"RQxOpenProfileFromPathCreateReq | Depth = String \"2 mm\" | Extent = Int 2 | Extend = Bool true | Reverse = "
        L"Bool false |; 13",
        kRib.Make(L"RibPostCenters = UloRefVect 11.1 12.1")},
       {L"@3,4,4.5", L"@7,4,4.5"},
       {{kRib.Change(L"RibPostCenters = UloRefVect 12.1")}, {kRib.Change(L"RibPostCenters = UloRefVect 11.1")}}},
      {"points of a pattern",
       And(Points(),
           {L"Create Hole | Points = UloRefVect 12.1 | Diameter = String \"10 mm\" | Extent = Int 3 |; 14",
            L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 15",
            L"RQxPointReq | Position = DoubleVect 0.5 0 |; 16", L"RQxPointReq | Position = DoubleVect -3 0 |; 17",
            L"RQxPointReq | Position = DoubleVect -6 0 |; 18",
            L"Create Sketch Driven Pattern | Features = UloRefVect 15.1 | Sketch = UloRef 16.1 |; 20"}),
       {L"@-2.5,0,-1", L"@-5.5,0,-1"},
       {{L"Delete Feature | Node Set = UloRefVect 18.1 | Delete Dependent Features = Bool false | Delete Consumed "
         L"Sketches = Bool false |; 41"},
        {L"Delete Feature | Node Set = UloRefVect 19.1 | Delete Dependent Features = Bool false | Delete Consumed "
         L"Sketches = Bool false |; 41"}}},
      {"features of a pattern",
       {Block(L"20 4 2", L"0,0,-1") + L" |; 9", L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 10",
        Polyline(L"0 0 1 0 1 1 0 1 0 0") + L" |; 11", L"NFxProfileCreateReq |; 12",
        L"Create Extrusion | Profile = UloRef 13.1 | Distance = String \"10 mm\" | Operation = Int 3 | Bodies = "
        L"UloRefVect "
        L"10.3 |; 13",
        L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 14",
        Polyline(L"2 0 3 0 3 1 2 1 2 0") + L" |; 15", L"NFxProfileCreateReq |; 16",
        L"Create Extrusion | Profile = UloRef 17.1 | Distance = String \"10 mm\" | Operation = Int 3 | Bodies = "
        L"UloRefVect "
        L"10.3 |; 17",
        kPattern.Make(L"Features = UloRefVect 14.1 18.1")},
       {L"@5.5,0.5,1", L"@7.5,0.5,1"},
       {{kPattern.Change(L"Features = UloRefVect 18.1")}, {kPattern.Change(L"Features = UloRefVect 14.1")}}},
  };
  return cases;
}

// The answer is also false when the feature has no body or an empty one, so the first check in the
// test shows as well that the thickening has made something.
bool LiesOn(const UloRef<QNxFeature>& feature, const WrgPoint3d& point) {
  // Asked for at each call, as an edit may give the feature another body.
  const UloRef<QNxBody> body = feature->GetOutputBody();
  // The order matters: a missing body is not followed, and a null one is not asked for its modeler
  // body. The search is for faces, so an edge or a vertex alone is no match.
  return body && !body->IsNull() && zox::entity_at({body->GetModelerBody()}, zox::EntityKind::Face, point);
}
WrgPoint3d PointOf(const std::wstring& face) {
  // For @1.5,0.5,0 second is 5 and third is 9, the places just after the commas. Both commas have
  // to be there.
  const std::size_t second = face.find(L',') + 1, third = face.find(L',', second) + 1;
  return {HWxText::ToDouble(face.substr(1)), HWxText::ToDouble(face.substr(second)),
          HWxText::ToDouble(face.substr(third))};
}
}  // namespace

// Each case runs in four combinations: the thickening stands on either input, and either input
// goes.
TEST(RemovedInputs, LeaveTheFacesOfTheOthers) {
  for (const Case& test : Cases()) {
    SCOPED_TRACE(test.name);
    for (const int stands : {0, 1}) {
      // A new part for each face, so that one thickening of the test exists at a time and the ids
      // of the case are free again.
      Part part;
      ASSERT_OK(Replay(part, test.lines));
      ASSERT_OK(
          ReplayNext(L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Offset_1 = String \"1 mm\"" +
                     Thicken(test.faces[stands], 1) + L" |; 30"));
      // The newest feature comes last. It is taken before the edits and kept, so the checks below
      // look at this same feature after each of them.
      const UloRef<QNxFeature> thicken = part->GetPart()->GetAllFeatures().back();
      const WrgPoint3d place = PointOf(test.faces[stands]);
      // Ends the test when the point is wrong from the start, since the later checks would then
      // say nothing about the removal.
      ASSERT_TRUE(LiesOn(thicken, place));
      // Both removals run on the same part, one after the other, and rely on the undo at the end
      // of the loop.
      for (const int goes : {0, 1}) {
        SCOPED_TRACE(testing::Message() << "on input " << stands << ", without " << goes);
        HWxResult done;
        for (const std::wstring& line : test.without[goes]) {
          // After a failure the rest is skipped, so an edit is not tried without the profile it
          // names, and done keeps the first error.
          if (done.IsOk()) done = ReplayNext(line);
        }
        // When the other input goes, the thickening has to stay: on @5,1,2 with the first square
        // gone, it is still healthy and still has a face at that point.
        if (stands != goes) {
          EXPECT_OK(done);
          EXPECT_TRUE(thicken->IsHealthy());
          EXPECT_TRUE(LiesOn(thicken, place));
        } else {  // it may be lost, or the edit refused, but it never goes on to another face
          // A feature may have a new face in the place of the lost one. The loft without its first
          // profile starts at the second, so the spot to look at is @1,1,3 instead of @1,1,0.
          const WrgPoint3d then = test.facesThen[goes] ? PointOf(test.facesThen[goes]) : place;
          // No body, an empty one and one on the expected spot all pass; a body elsewhere means
          // that the thickening has gone over to another face.
          EXPECT_TRUE(!thicken->GetOutputBody() || thicken->GetOutputBody()->IsNull() || LiesOn(thicken, then));
        }
        // A removal that went through is taken back, so that the next pass finds the feature with
        // both inputs again.
        if (done.IsOk()) {
          ASSERT_TRUE(part->Undo());
        }
      }
    }
  }
}
