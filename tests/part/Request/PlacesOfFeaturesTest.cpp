/*
 * Checks that a feature finds the face, edge or corner it was built on again after earlier
 * features have changed. A table holds the cases: text lines that build a model, then changes with
 * the volume and centre expected of the last body. One test runs each case live, replays the
 * recorded lines on the reopened file and goes back and forth by undo and redo. The other fills
 * the data of a thicken feature and shows that the clicked half of a merged face counts. The
 * helpers rely on fixed numbers, such as 14.2 for the block's body.
 */
#include <algorithm>
#include <string>
#include <vector>

#include "Request/SuppressReq.h"
#include "Request/Thicken/ThickenRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/PartFixture.h"
#include "yl/feature/PickList.h"
#include "yl/select/TQxSelection.h"

// The last feature stands on faces or edges that earlier ones have made. Those change: what it stands on moves, parts,
// becomes part of another face, goes and comes back.
namespace {
using Lines = std::vector<std::wstring>;

Lines operator+(Lines lines, const Lines& more) {
  // The left side is taken by value and grown, so several lists can be chained in one expression.
  // A single line has to be wrapped in a list of its own first.
  lines.insert(lines.end(), more.begin(), more.end());
  return lines;
}

// A parameter gets a value, or a feature is suppressed. Then the last body has this volume and centre; none: the
// feature tells that its face or edge is gone.
struct Change {
  // A null value means that the feature with this label is suppressed. A volume of 0 stands for an
  // expected failure, so a real result has to be above 0; for a sheet it holds the area.
  const wchar_t *what, *value;
  double volume = 0;
  WrgPoint3d centre = {};
};
struct Case {
  const char* name;
  Lines lines;
  // These are applied in turn to the same part, so a later change starts from the values that the
  // earlier ones have left.
  std::vector<Change> changes;
};

// Takes the numbers from `first` on; the feature has first + 4.
Lines Extruded(int first, const std::wstring& sketch, const std::wstring& more) {
  // A line with number n is referred to as n + 1, so the profile made at first + 2 is first + 3 in
  // the extrusion. A name before an equals sign in a distance, such as height, becomes the
  // parameter that a change edits by that name.
  const auto number = [first](int step) { return std::to_wstring(first + step); };
  return {L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; " + number(0), sketch + L" |; " + number(1),
          L"NFxProfileCreateReq |; " + number(2),
          L"Create Extrusion | Profile = UloRef " + number(3) + L".1 | " + more + L" |; " + number(3)};
}
std::wstring Points(const std::wstring& points) { return L"RQxPolylineReq | Points = DoubleVect " + points; }
std::wstring Circle(const std::wstring& centre, const std::wstring& radius) {
  return L"RQxCircByCtrReq | Center = DoubleVect " + centre + L" | Radius = Double " + radius;
}
// The extrusion of the block has number 13, so its body is 14.2. Both texts fit only lists that
// begin with that block.
const std::wstring kJoined = L" | Operation = Int 3 | Bodies = UloRefVect 14.2",
                   kCut = L" | Operation = Int 2 | Bodies = UloRefVect 14.2";

// 10 by 6, its top at height 4
const Lines kBlock =
    Extruded(10, Points(L"0 0 10 0 10 6 0 6 0 0"), L"Distance = String \"height = 40 mm\" | Operation = Int 1");
// A second one beside it, 4 long
Lines Beside(const std::wstring& height) {
  // With both heights at 4 the tops merge into one face of 14 by 6, and a plate of 1 mm on it has
  // a volume of 84 · 0.1 = 8.4. At another height there are two faces, with 60 · 0.1 = 6 over the
  // first and 24 · 0.1 = 2.4 over the second. These values recur in the table.
  return kBlock + Extruded(20, Points(L"10 0 14 0 14 6 10 6 10 0"),
                           L"Distance = String \"second = " + height + L" mm\"" + kJoined);
}
// The same with a notch at the seam
const Lines kNotched = kBlock + Extruded(20, Points(L"11 0 14 0 14 6 10 6 10 2 11 2 11 0"),
                                         L"Distance = String \"second = 40 mm\"" + kJoined);
// A slot in the top that comes from the back. When it is longer than the block, it parts the top and the front edge.
Lines SlotFrom(int first, const std::wstring& length) {
  const auto number = [first](int step) { return std::to_wstring(first + step); };
  // The sketch's x runs against that of the model here, so -4 to -5 becomes x = 4 to 5, and the
  // cut begins at height 3. From y = 6, a length of 30 mm ends at y = 3 and leaves a top of 60 - 3
  // = 57. A length of 70 mm passes the front at y = 0 and leaves two faces of 24 and 30.
  return {L"PlaneOffsetPlaneReq | Origin Plane = String \"XZ Plane\" | Offset = String \"60 mm\" |; " + number(0),
          L"RQxSketchOnWorkplaneReq | Plane = UloRef " + number(1) + L".1 |; " + number(1),
          Points(L"-4 3 -5 3 -5 5 -4 5 -4 3") + L" |; " + number(2), L"NFxProfileCreateReq |; " + number(3),
          L"Create Extrusion | Profile = UloRef " + number(4) +
              L".1 | Reverse = Bool true | Distance = String \"slot = " + length + L" mm\"" + kCut + L" |; " +
              number(4)};
}
Lines Slot(const std::wstring& length) { return kBlock + SlotFrom(20, length); }
// A bar with a bore across that begins at x = -3
Lines Bore(const std::wstring& depth) {
  // The bar has radius 2 and its body is 10.3, so the text for cuts in 14.2 does not fit here.
  // From x = -3, a depth of 60 mm ends at x = 3 and goes through; 30 mm end at x = 0, so the bore
  // is blind and has no far mouth.
  return {L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 2 6 | Position = Point3 0,0,0 |; 9",
          L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"-30 mm\" |; 20",
          L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21",
          Circle(L"0 3", L"0.5") + L" |; 22",
          L"NFxProfileCreateReq |; 23",
          L"Create Extrusion | Profile = UloRef 24.1 | Distance = String \"bore = " + depth +
              L" mm\" | Operation = Int 2 | Bodies = UloRefVect 10.3 |; 24"};
}
// A pin that is cut off on both sides
const Lines kFlats = {
    L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 2 6 | Position = Point3 0,0,0 |; 9",
    L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20",
    Points(L"1.5 -3 3 -3 3 3 1.5 3 1.5 -3") + L" |; 21",
    Points(L"-1.5 -3 -3 -3 -3 3 -1.5 3 -1.5 -3") + L" |; 22",
    L"NFxProfileCreateReq |; 23",
    L"Create Extrusion | Profile = UloRef 24.1 | Distance = String \"flats = 70 mm\" | Operation = Int 2 | Bodies = "
    L"UloRefVect 10.3 |; 24"};
// Three bosses of 1 by 1 by 1 on the block, 3 apart
const Lines kBosses = kBlock +
                      Extruded(20, Points(L"1 1 2 1 2 2 1 2 1 1"), L"Distance = String \"boss = 50 mm\"" + kJoined) +
                      Lines{
                          L"Create Rectangular Pattern | Features = UloRefVect 24.1 | Origin Direction = String \"X "
                          L"Axis\" | Count = String \"many = 3\" | Spacing = String \"gap = 30 mm\" |; 30"};

// The face is named by a point on it, and that point also tells which half of a merged face is
// meant. The plate is a body of its own and 0.1 thick, so on a flat face its volume is a tenth of
// the area. Later lines can pick its walls, such as @12,0,4.05 halfway up its front.
Lines Thickened(const std::wstring& face, const std::wstring& number = L"50") {
  return {L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect " + face +
          L" | Thicken Offset_1 = String \"1 mm\" | Thicken Operation = Int 1 | Thicken Reverse = Bool false | Thicken "
          L"Side = Int 0 | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; " +
          number};
}
// Hollow, open on the left
const Lines kShelled = {
    L"Create Shell | Thickness = String \"1 mm\" | Type = Int 0 | Blank bodies = UloRefVect 14.2 | RemovedFaces = "
    L"ENTITYVect @0,2,2 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 40"};
// Unlike Thickened, this leaves a sheet without volume 1 mm off the face, so over a top at 4 its
// edges are found at 4.1. The table gives areas for it: over the second block, grown twice at the
// end that is 6 long, 24 + 6 + 6 = 36.
Lines SheetOn(const std::wstring& face, const std::wstring& number = L"40") {
  return {L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect " + face +
          L" | Thicken Offset_1 = String \"1 mm\" | Thicken Operation = Int 5 | Thicken Reverse = Bool false | Thicken "
          L"Side = Int 0 | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; " +
          number};
}
Lines Extended(const std::wstring& edge) {
  // The sheet grows by 1 along the edge. Over the second block with the notch it has an area of 24
  // - 2 = 22 and a front edge of 3, so it becomes 25; over both tops together it is 82 + 3 = 85.
  return {L"Create Extend | Edges = ENTITYVect " + edge +
          L" | ExtendType = Int 0 | TerminationType = Int 1 | Distance = String \"10 mm\" |; 50"};
}
// 3 mm above the second block
const Lines kReplaced = {
    L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"second + 3 mm\" |; 40",
    L"Create Replace Face | Replace Face New Face Count = Int 0 | Replace Face New Plane Count = Int 1 | Replace Face "
    L"New Plane_1 = UloRef 41.1 | Replace Face Body = UloRef 14.2 | Replace Face Existing Faces = ENTITYVect @12,3,4 "
    L"|; 41"};
// The strip sets out from the front edge, is 1 wide and is later thickened by 0.1. An edge of 4
// thus gives 0.4, and the merged one of 14 gives 1.4.
const Lines kRuled = {
    L"Create RuledSurface | RuledSurfaceType = Int 1 | RuledSurfaceDistance = String \"10 mm\" | RuledSurfaceReverse = "
    L"Bool false | RuledSurfaceChain = Bool false | RuledSurfaceTrim = Bool true | RuledSurfaceFill = Bool true | "
    L"RuledSurfaceEdges = ENTITYVect @12,0,4 | RuledSurfaceFaces = ENTITYVect @12,3,4 |; 40"};
// A sheet above it, 1 cm longer at both straight edges
const Lines kHalfDisc =
    Lines{Points(L"0 0 3 0 3 2 0 2 0 0") + L" |; 10", L"NFxProfileCreateReq |; 11",
          L"Create Revolution | Profile = UloRef 12.1 | Origin Axis = String \"Y Axis\" | Angle = String \"turn = 180 "
          L"deg\" | Operation = Int 1 |; 12"} +
    SheetOn(L"@0,2,-1", L"20") + Extended(L"@1.5,2.1,0 @-1.5,2.1,0");
// From x = 8 to 15, without what lies in the block
const Lines kTrimmed = {
    L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect 8 1 2 15 1 2 15 5 2 8 5 2 |; 20",
    L"Create Trim | Cutting Tool Type = Int 4 | Cutting Tool Part Face = ENTITYVect @10,3,2 | Trim Blank Body = UloRef "
    L"21.3 | Trim Removable Faces = ENTITYVect @9,3,2 |; 21"};
// Takes 2 mm off both sides of the edge, so the slope is 0.2 · √2 = 0.2828 wide. A plate of 0.1 on
// it has 0.1131 over a length of 4 and 0.396 over 14.
Lines Chamfered(const std::wstring& edge) {
  return {L"Create Chamfer | Edges = ENTITYVect " + edge + L" | Type = Int 0 | Distance = String \"2 mm\" |; 40"};
}
// A fillet of radius r takes (1 - π / 4) · r² off each unit of length, which is 0.2146 for 10 mm
// and 0.0086 for the default. With a slot through both blocks 336 - 6 = 330 remain, and the edge
// from x = 5 to 14 takes another 9 · 0.2146.
Lines Rounded(const std::wstring& edge, const std::wstring& radius = L"2") {
  return {L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect " + edge + L" | Radius0 = String \"" + radius +
          L" mm\" |; 50"};
}
// The long decimals in the table put the point on the curve: a bore of radius 0.5 meets the bar of
// radius 2 at y = 0.5 where x = -√(4 - 0.25) = -1.9364917. The patch is a sheet, so its expected
// value is an area.
Lines Patched(const std::wstring& edge, const std::wstring& face) {
  return {
      L"Create BoundaryPatch3D Request | Uses Profile = Bool false | Loop Count = Int 1 | SelSet Count_0 = Int 1 | "
      L"Segment Condition_0_0 = Int 0 | Segment Weight_0_0 = String \"0\" | Segment Type_0_0 = Int 0 | "
      L"Segment Count_0_0 = Int 1 | EdgeVector_0_0 = ENTITYVect " +
      edge + L" | FaceVector_0_0 = ENTITYVect " + face + L" | Tension = String \"0\" | GuideRail Count = Int 0 |; 50"};
}
// To a square above the second block
Lines LoftedFrom(const std::wstring& profile) {
  // Takes the numbers 40 to 45; the square is 2 by 2 and lies at height 10. From a border of 4 by
  // 6 at height 5 the volume is (24 + 4 · 12 + 4) · 5 / 6 = 63.3333, where 12 is the section of 3
  // by 4 halfway up.
  return {profile + L" |; 40",
          L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"100 mm\" |; 41",
          L"RQxSketchOnWorkplaneReq | Plane = UloRef 42.1 |; 42",
          Points(L"11 2 13 2 13 4 11 4 11 2") + L" |; 43",
          L"NFxProfileCreateReq |; 44",
          L"Create Loft Feature | Operation = Int 1 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 41.1 | "
          L"TangentType0 = Int 0 | Weight0 = String \"0\" | Angle0 = String \"90 deg\" | Profile1 = UloRef 45.1 | "
          L"TangentType1 = Int 0 | Weight1 = String \"0\" | Angle1 = String \"90 deg\" |; 45"};
}
Lines Lofted(const std::wstring& face) { return LoftedFrom(L"RQxFaceLoopProfileRequest | Loop = ENTITYVect " + face); }
Lines LoftedFromCorner(const std::wstring& body, const std::wstring& corner) {
  // From a corner the loft is a pyramid with a volume of 4 · h / 3 and its centre h / 4 below the
  // square. When the half disc turns on to 270 degrees, the end of its second edge goes from
  // height 0 to 3 and h from 10 to 7. This gives 28 / 3 = 9.3333 and a centre at 10 - 7 / 4 =
  // 8.25.
  return LoftedFrom(L"Loft Point Profile | InputPointType = Int 2 | InputPointBody = UloRef " + body +
                    L" | InputVertex = ENTITY " + corner + L" | InputPlaneType = Int 0");
}

// Looks from the end for a body that is not empty and falls back on default measures if there is
// none. A sheet has no volume, so its area takes that place and both kinds can be compared alike.
zox::Measures Last(KVxPartDoc* document) {
  const std::vector<UloRef<QNxBody>> bodies = document->GetPart()->GetBodies();
  const auto last = std::find_if(bodies.rbegin(), bodies.rend(), [](const auto& body) { return !body->IsNull(); });
  zox::Measures measures = last == bodies.rend() ? zox::Measures() : MeasuresOf(*last);
  if (!(measures.volume > 0)) measures.volume = measures.area;  // of a sheet
  return measures;
}
void ExpectLike(const zox::Measures& measures, double volume, const WrgPoint3d& centre) {
  // The table is rounded to four places, and terms such as 9 · 0.2146 are about 2e-5 off. The
  // limits allow for this, yet stay far below what a wrong edge would change, such as the 0.0515
  // between a 2 mm fillet on a length of 4 and one on 10.
  EXPECT_NEAR(measures.volume, volume, 2e-4);
  EXPECT_LT(measures.centre.distanceTo(centre), 2e-3)
      << measures.centre.x << ' ' << measures.centre.y << ' ' << measures.centre.z;
}

const std::wstring kChamfer =
    L"Create Chamfer | Edges = ENTITYVect @0,0,2 | Type = Int 0 | Distance = String \"5 mm\" |; 20";
const wchar_t* const kSuppressed = nullptr;

// For a parameter the result is that of the edit. A suppression may succeed although a later
// feature has lost its face, so the health of all features is asked afterwards. The list is taken
// before the suppression and serves both the search and that check.
HWxResult Make(const Change& change, KVxPartDoc* document) {
  if (change.value) return Edit(document, change.what, change.value);
  const auto isIt = [&](const UloRef<QNxFeature>& feature) { return feature->GetBrowserLabel() == change.what; };
  const std::vector<UloRef<QNxFeature>> features = document->GetPart()->GetAllFeatures();
  const auto feature = std::ranges::find_if(features, isIt);
  if (feature == features.end()) return HWxError(0xE0000000, "no such feature", 0);
  SuppressData data(QNxNodeSet{*feature});
  HWX_TRY(document->ProcessChangeRequest(new RQxSuppressRequest(&data)));
  const bool areWell = std::ranges::all_of(features, [](const auto& one) { return one->IsHealthy(); });
  return areWell ? HWxResult() : HWxError(0xE0000001, "a feature lost its place", 0);
}

// Many cases end by setting a parameter back, which checks the way back too. With four bosses at a
// gap of 10 mm the tops join to 4 by 1, hence 0.4. Between flats of 70 mm the pin's front wall is
// an arc of 1.6961 rad, and its plate has 0.205 · 1.6961 · 6 = 2.0862. Flats of 30 mm leave a full
// ring above that joins front and back: 2.0862 + 0.41 · π · 3 = 5.9504.
const Case kCases[] = {
    {"on the first of two flush blocks",
     Beside(L"40") + Thickened(L"@5,3,4"),
     {{L"second", L"30 mm", 6, {5, 3, 4.05}},
      {L"second", L"40 mm", 8.4, {7, 3, 4.05}},
      {L"height", L"50 mm", 6, {5, 3, 5.05}}}},
    {"on the second of two flush blocks",
     Beside(L"40") + Thickened(L"@12,3,4"),
     {{L"second", L"30 mm", 2.4, {12, 3, 3.05}},
      {L"second", L"40 mm", 8.4, {7, 3, 4.05}},
      {L"height", L"50 mm", 2.4, {12, 3, 4.05}}}},
    {"on the second of three flush blocks",
     Beside(L"40") +
         Extruded(30, Points(L"14 0 16 0 16 6 14 6 14 0"), L"Distance = String \"third = 40 mm\"" + kJoined) +
         Thickened(L"@12,3,4"),
     {{L"third", L"50 mm", 8.4, {7, 3, 4.05}}, {L"second", L"30 mm", 2.4, {12, 3, 3.05}}}},
    {"on a strip of the second of two flush blocks, in the half of a split body",
     Beside(L"40") +
         Lines{L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"120 mm\" |; 30",
               L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Work Plane = UloRef 31.1 | Split "
               L"Blank Body = UloRef 14.2 |; 31"} +
         Thickened(L"@11,3,4"),
     {{L"second", L"50 mm", 1.2, {11, 3, 5.05}}, {L"second", L"40 mm", 7.2, {6, 3, 4.05}}}},
    {"front edge of the first of two flush blocks",
     Beside(L"40") + Rounded(L"@5,0,4"),
     {{L"second", L"30 mm", 311.9142, {6.6158, 3.0008, 1.884}}, {L"second", L"40 mm", 335.8798, {7, 3.0011, 1.9993}}}},
    {"front edge of the second of two flush blocks",
     Beside(L"40") + Rounded(L"@12,0,4"),
     {{L"second", L"30 mm", 311.9657, {6.6148, 3.0003, 1.8845}}, {L"second", L"40 mm", 335.8798, {7, 3.0011, 1.9993}}}},
    {"front edge of the second of two flush blocks, then a slot parts that of the first",
     Beside(L"40") + SlotFrom(30, L"30") + Rounded(L"@12,0,4", L"10"),
     {{L"slot", L"70 mm", 330 - 9 * 0.2146, {7.031, 3.0163, 1.9621}}}},
    {"on the second of two flush blocks, then a slot parts the first",
     Beside(L"40") + SlotFrom(30, L"30") + Thickened(L"@12,3,4"),
     {{L"slot", L"70 mm", 5.4, {9.5, 3, 4.05}}, {L"second", L"50 mm", 2.4, {12, 3, 5.05}}}},
    {"inside of a shell, below the second of two flush blocks",
     Beside(L"40") + kShelled + Thickened(L"@12,2,3.9"),
     {{L"second", L"50 mm", 2.204, {12, 3, 4.85}}}},
    {"inside of a shell, below the second of two flush blocks, behind a slot",
     Beside(L"40") + SlotFrom(30, L"70") + kShelled + Thickened(L"@12,2,3.9"),
     {{L"second", L"50 mm", 2.204, {12, 3, 4.85}}, {L"second", L"40 mm", 5.104, {9.5, 3, 3.85}}}},
    {"sheet on the second of two flush blocks, behind a slot, that grows twice at its end",
     Beside(L"40") + SlotFrom(30, L"70") + SheetOn(L"@12,3,4") + Extended(L"@14,3,4.1") + Extended(L"@15,3,4.1"),
     {{L"second", L"50 mm", 36, {13, 3, 5.1}}, {L"second", L"40 mm", 66, {10.5, 3, 4.1}}}},
    {"sheet on the second of two flush blocks that grows at its front, beside a notch",
     kNotched + SheetOn(L"@12,3,4") + Extended(L"@12.5,0,4.1"),
     {{L"second", L"60 mm", 25, {12.18, 2.74, 6.1}}, {L"second", L"40 mm", 85, {7.1118, 2.9235, 4.1}}}},
    {"sheet on the second of two flush blocks that grows at the first, beside a notch",
     kNotched + SheetOn(L"@12,3,4") + Extended(L"@10,1,4.1"),
     {{L"second", L"60 mm"}, {L"second", L"40 mm", 84, {7, 3, 4.1}}}},
    {"border of the second of two flush blocks",
     Beside(L"40") + Lofted(L"@12,3,4"),
     {{L"second", L"50 mm", 63.3333, {12, 3, 6.8421}}, {L"second", L"40 mm", 216, {8.5741, 3, 5.8889}}}},
    {"side of a loft on the border of the second of two flush blocks",
     Beside(L"40") + Lofted(L"@12,3,4") + Thickened(L"@12,1,7"),
     {{L"second", L"60 mm", 1.3416, {12, 0.8442, 7.8001}}, {L"second", L"40 mm", 5.0596, {8.875, 0.7026, 6.2658}}}},
    {"side of a loft on the border of the first of two flush blocks",
     Beside(L"40") + Lofted(L"@3,3,4") + Thickened(L"@7,1,7"),
     {{L"second", L"60 mm", 3.7947, {7.7222, 0.7303, 6.3491}}}},
    {"on a block that becomes flush",
     Beside(L"30") + Thickened(L"@12,3,3"),
     {{L"second", L"40 mm", 8.4, {7, 3, 4.05}}, {L"second", L"50 mm", 2.4, {12, 3, 5.05}}}},
    {"sketch on the second of two flush blocks",
     Beside(L"40") + Lines{L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 50",
                           L"RQxReattachPartSketchRequest | Sketch = UloRef 51.1 | Face = ENTITY @12,3,4 |; 51",
                           Points(L"11 2 13 2 13 4 11 4 11 2") + L" |; 52", L"NFxProfileCreateReq |; 53",
                           L"Create Extrusion | Profile = UloRef 54.1 | Distance = String \"1 cm\" | Operation = Int "
                           L"1 |; 54"},
     {{L"second", L"30 mm", 4, {12, 3, 3.5}}, {L"height", L"30 mm", 4, {12, 3, 3.5}}}},
    {"edge of the second of two flush blocks",
     Beside(L"40") + Rounded(L"@14,3,4"),
     {{L"second", L"30 mm", 311.9485, {6.614, 3, 1.884}}, {L"second", L"40 mm", 335.9485, {6.999, 3, 2}}}},
    {"front edge of a block that was pushed above the one beside it",
     Beside(L"20") +
         Lines{L"Create Push Face | Faces = ENTITYVect @12,3,2 | Move Type = Int 0 | Distance = String "
               L"\"push = 40 mm\" |; 40"} +
         Rounded(L"@12,0,6"),
     {{L"push", L"10 mm", 311.9657, {6.6148, 3.0003, 1.8845}}, {L"push", L"20 mm", 335.8798, {7, 3.0011, 1.9993}}}},
    {"side of a block that was pushed above the one beside it",
     Beside(L"20") +
         Lines{L"Create Push Face | Faces = ENTITYVect @12,3,2 | Move Type = Int 0 | Distance = String "
               L"\"push = 40 mm\" |; 40"} +
         Thickened(L"@10,3,5"),
     {{L"push", L"10 mm"}}},
    {"top that a slot parts", Slot(L"30") + Thickened(L"@8,3,4"), {{L"slot", L"70 mm", 5.4, {5.0556, 3, 4.05}}}},
    {"piece of a top that becomes whole",
     Slot(L"70") + Thickened(L"@8,3,4"),
     {{L"slot", L"30 mm", 5.7, {5.0263, 2.9211, 4.05}}, {L"slot", L"70 mm", 3, {7.5, 3, 4.05}}}},
    {"piece of a top, beside one with a peg, that becomes whole",
     Slot(L"70") + Extruded(40, Circle(L"1.5 1.5", L"1"), L"Distance = String \"50 mm\"" + kJoined) +
         Thickened(L"@8,3,4"),
     {{L"slot", L"30 mm", 5.3858, {5.232, 3.0039, 4.05}}}},
    {"edge that a slot parts",
     Slot(L"30") + Rounded(L"@8,0,4", L"10"),
     {{L"slot", L"70 mm", 234 - 9 * 0.2146, {5.0125, 3.0231, 1.9464}}}},
    {"piece of an edge that becomes whole",
     Slot(L"70") + Rounded(L"@8,0,4", L"10"),
     {{L"slot", L"30 mm", 237 - 10 * 0.2146, {5.0064, 3.0062, 1.9646}}}},
    {"edge beside a chamfer that is suppressed",
     kBlock + Lines{kChamfer} + Rounded(L"@5,0,4"),
     {{L"Chamfer1", kSuppressed, 239.9142, {5, 3.001, 1.999}}}},
    {"wall of a plate beside a chamfer that is suppressed",
     kBlock + Lines{kChamfer} + Thickened(L"@5,3,4", L"40") + Thickened(L"@5,0,4.05"),
     {{L"Chamfer1", kSuppressed, 0.1, {5, -0.05, 4.05}}}},
    {"on a plate on the second of two flush blocks, behind a slot",
     Beside(L"40") + SlotFrom(30, L"70") + Thickened(L"@12,3,4", L"40") + Thickened(L"@12,3,4.1"),
     {{L"second", L"50 mm", 2.4, {12, 3, 5.15}}, {L"second", L"40 mm", 5.4, {9.5, 3, 4.15}}}},
    {"on a chamfer of the second of two flush blocks",
     Beside(L"40") + Chamfered(L"@12,0,4") + Thickened(L"@12,0.1,3.9"),
     {{L"second", L"60 mm", 0.1131, {12, 0.0646, 5.9354}}, {L"second", L"40 mm", 0.396, {7, 0.0646, 3.9354}}}},
    {"on a fillet of the second of two flush blocks",
     Beside(L"40") + Rounded(L"@12,0,4", L"10") + Thickened(L"@12,0.2929,3.7071", L"60"),
     {{L"second", L"60 mm", 0.6597, {12, 0.331, 5.669}}, {L"second", L"40 mm", 2.3091, {7, 0.331, 3.669}}}},
    {"wall of a plate on the second of two flush blocks",
     Beside(L"40") + Thickened(L"@12,3,4", L"40") + Thickened(L"@12,0,4.05"),
     {{L"second", L"60 mm", 0.04, {12, -0.05, 6.05}}, {L"second", L"40 mm", 0.14, {7, -0.05, 4.05}}}},
    {"on a new face in place of that of two flush blocks, behind a slot",
     Beside(L"40") + SlotFrom(30, L"70") + kReplaced + Thickened(L"@12,3,4.3"),
     {{L"second", L"60 mm", 2.4, {12, 3, 6.35}}, {L"second", L"40 mm", 5.4, {9.5, 3, 4.35}}}},
    {"on a ruled surface that sets out from the second of two flush blocks",
     Beside(L"40") + kRuled + Thickened(L"@12,-0.5,4"),
     {{L"second", L"60 mm", 0.4, {12, -0.5, 6.05}}, {L"second", L"40 mm", 1.4, {7, -0.5, 4.05}}}},
    {"wall of a pin between two flats",  // equal to the one behind
     kFlats + Thickened(L"@0,-2,3"),
     {{L"flats", L"30 mm", 5.9504, {0, 0, 3.4485}}, {L"flats", L"70 mm", 2.0862, {0, -1.8126, 3}}}},
    {"near mouth of a bore that becomes blind",
     Bore(L"60") + Patched(L"@-1.9364917,0.5,3", L"@-2,0,1"),
     {{L"bore", L"30 mm", 0.7887409, {-1.9684, 0, 3}}}},
    {"far mouth of a bore that becomes blind",
     Bore(L"60") + Patched(L"@1.9685020,0.3535534,2.6464466", L"@-2,0,1"),
     {{L"bore", L"30 mm"}, {L"bore", L"60 mm", 0.071805, {1.9683, 0.292, 2.708}}}},
    {"mouth of a blind bore that goes through",
     Bore(L"30") + Patched(L"@-1.9364917,0.5,3", L"@-2,0,1"),
     {{L"bore", L"60 mm", 0.7887409, {-1.9684, 0, 3}}}},
    {"corner of a sheet that had grown",
     kBlock + SheetOn(L"@10,3,2", L"20") + Extended(L"@10.1,3,4 @10.1,6,2") + LoftedFromCorner(L"21.11", L"@10.1,0,0"),
     {{L"Extend1", kSuppressed, 13.3333, {11.525, 2.25, 7.5}}}},
    {"corner of a sheet on the second of two flush blocks, beside a notch",
     kNotched + SheetOn(L"@12,3,4", L"30") + LoftedFromCorner(L"31.11", L"@11,0,4.1"),
     {{L"second", L"60 mm", 5.2, {11.75, 2.25, 9.025}}}},
    {"corner of a sheet on the second of two flush blocks that is on the first",
     kNotched + SheetOn(L"@12,3,4", L"30") + LoftedFromCorner(L"31.11", L"@10,0,4.1"),
     {{L"second", L"60 mm"}}},
    {"corner of half a disc that had grown at both straight edges, where the first of them begins",
     kHalfDisc + LoftedFromCorner(L"21.11", L"@3,2.1,0"),
     {{L"turn", L"270 deg", 13.3333, {9.75, 2.775, 7.5}}}},
    {"corner of half a disc that had grown at both straight edges, where the second one ends",
     kHalfDisc + LoftedFromCorner(L"21.11", L"@-3,2.1,0"),
     {{L"turn", L"270 deg", 9.3333, {9, 2.775, 8.25}}, {L"turn", L"180 deg", 13.3333, {8.25, 2.775, 7.5}}}},
    {"corner where a sheet was trimmed",
     kBlock + kTrimmed + LoftedFromCorner(L"21.3", L"@10,1,2"),
     {{L"Trim1", kSuppressed}}},
    {"mouth of a bore that goes on through the other wall of a pipe",
     Bore(L"30") +
         Extruded(30, Circle(L"0 0", L"1"),
                  L"Distance = String \"70 mm\" | Operation = Int 2 | Bodies = UloRefVect 10.3") +
         Patched(L"@-1.9364917,0.5,3", L"@-2,0,1"),
     {{L"bore", L"60 mm", 0.7887409, {-1.9684, 0, 3}}}},
    {"side of a mirrored block that is made of what the first one touches",
     Beside(L"40") +
         Lines{L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"140 mm\" |; 30",
               L"Create Mirror | Features = UloRefVect 24.1 | Plane = UloRef 31.1 |; 31"} +
         Rounded(L"@18,3,4"),
     {{L"second", L"60 mm", 527.9485, {9.9083, 3, 2.5451}}, {L"second", L"30 mm", 383.9485, {8.3737, 3, 1.8123}}}},
    {"boss of a pattern",
     kBosses + Thickened(L"@7.5,1.5,5"),
     {{L"many", L"2"},
      {L"many", L"4", 0.1, {7.5, 1.5, 5.05}},
      {L"gap", L"20 mm", 0.1, {5.5, 1.5, 5.05}},
      {L"gap", L"10 mm", 0.4, {3, 1.5, 5.05}}}},
    {"boss in the second row of a pattern",
     kBlock + Extruded(20, Points(L"1 1 2 1 2 2 1 2 1 1"), L"Distance = String \"50 mm\"" + kJoined) +
         Lines{
             L"Create Rectangular Pattern | Features = UloRefVect 24.1 | Origin Direction = String \"X Axis\" | Count "
             L"= String \"many = 2\" | Spacing = String \"20 mm\" | Origin Second Direction = String \"Y Axis\" | "
             L"Second Count = String \"rows = 2\" | Second Spacing = String \"30 mm\" |; 30"} +
         Thickened(L"@3.5,4.5,5"),
     {{L"many", L"4", 0.1, {3.5, 4.5, 5.05}}, {L"rows", L"1"}, {L"rows", L"2", 0.1, {3.5, 4.5, 5.05}}}},
};
}  // namespace

// Also on a file that was opened again, by the recorded lines, and after undoing and redoing them.
TEST(PlacesOfFeatures, Stay) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  for (const Case& test : kCases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, test.lines));
    const zox::Measures start = Last(part);
    // The file keeps the state before the changes. Recording starts after the save and ends before
    // the part is closed, so the lines hold the changes alone.
    part.Save();
    transcript.StartRecording();
    for (const Change& change : test.changes) {
      SCOPED_TRACE(HWxText::ToUtf8(std::wstring(change.what) + L' ' + (change.value ? change.value : L"")));
      // A change has to succeed exactly when a volume is expected. After a failure the next one
      // runs all the same, which checks that a lost place is found again.
      EXPECT_EQ(Make(change, part).IsOk(), change.volume > 0);
      if (change.volume > 0) ExpectLike(Last(part), change.volume, change.centre);
    }
    transcript.StopRecording();
    const zox::Measures end = Last(part);
    part.Close();
    part.Open();
    // The changes were never saved, so the reopened part is at its start again, and the recorded
    // lines have to lead from there to the same end.
    ExpectLike(Last(part), start.volume, start.centre);
    EXPECT_OK(transcript.ReplayLines(std::vector(transcript.RecordedLines()), part));
    ExpectLike(Last(part), end.volume, end.centre);
    while (part->Undo()) continue;
    // Since the part was opened only the replayed changes were made, so undoing all there is leads
    // to the start and not to an empty part.
    ExpectLike(Last(part), start.volume, start.centre);
    while (part->Redo()) continue;
    ExpectLike(Last(part), end.volume, end.centre);
  }
}

// A face of two flush blocks is picked in the dialog, then on its other half.
TEST(PlacesOfFeatures, AreThoseOfTheClick) {
  Part part;
  ASSERT_OK(Replay(part, Beside(L"40")));
  const UloRef<QNxPart> model = part->GetPart();
  const UloRef<QNxBody> blocks = model->GetBodies().back();
  // Both halves are one face, so the face alone cannot tell them apart; the closest point says
  // which half was meant. The cast is to a reference and throws if the pick is of another type.
  const auto click = [&](const WrgPoint3d& at) {
    const SmartPtr<GZxSelection> pick = Picks::Of(model, FaceAt(blocks, at));
    dynamic_cast<TQxSelection&>(*pick).SetClosestPoint(at);
    return pick;
  };
  ThickenData data(model);
  auto* faces = new ThickenFacesOffset(model);
  faces->GetSelectionSet()->Add(click({12, 3, 4}));
  faces->SetOffset(L"1 mm");
  data.AddFacesSet(faces);
  data.SetBoolOp(QNxOperationEnum::E_Base);
  const SmartPtr<RQxCreateThickenRequest> create = new RQxCreateThickenRequest(&data);
  ASSERT_OK(part->ProcessChangeRequest(create));
  ExpectLike(Last(part), 8.4, {7, 3, 4.05});
  // Only now do the halves part. The plate stays on the clicked one, with 24 · 0.1 = 2.4 and its
  // centre at 3 + 0.05.
  ASSERT_OK(Edit(part, L"second", L"30 mm"));
  ExpectLike(Last(part), 2.4, {12, 3, 3.05});
  // The tops are made flush again, so the data is read while both halves are one face.
  ASSERT_OK(Edit(part, L"second", L"40 mm"));

  ThickenData read(model);
  read.SetFeature(create->GetFeature());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&read, create->GetFeature())));
  const SmartPtr<GZxSelectionSet> picks = read.GetThickenFacesOffsetSets().front()->GetSelectionSet();
  EXPECT_TRUE(picks->Contains(click({5, 3, 4})));  // it is one face
  // The data goes back as it was read. The plate must still follow the half that was clicked
  // first, so the point has to survive both reading and editing.
  ASSERT_OK(part->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, create->GetFeature())));
  ASSERT_OK(Edit(part, L"second", L"30 mm"));
  ExpectLike(Last(part), 2.4, {12, 3, 3.05});
  ASSERT_OK(Edit(part, L"second", L"40 mm"));

  // The set does not tell the halves apart, so the old pick is removed before the other half is
  // added. The plate then stays with the first block, 60 · 0.1 = 6.
  picks->RemoveAll();
  picks->Add(click({5, 3, 4}));
  ASSERT_OK(part->ProcessChangeRequest(new RQxThickenEditDataRequest(&read, create->GetFeature())));
  ASSERT_OK(Edit(part, L"second", L"30 mm"));
  ExpectLike(Last(part), 6, {5, 3, 4.05});
}
