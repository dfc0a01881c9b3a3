/*
 * Builds features on one half of a split plate, changes or joins that half afterwards, and checks
 * that the features keep their shape when they are edited or replayed. The scripts are transcript
 * lines: kHalves makes the plate, a row of kFeatures or kClicked adds a feature, and an entry of
 * kChanges alters the half. Lines refer to earlier results by step number, so the tables can be
 * combined because their numbers rise from one to the next and the halves are 51.11 and 51.12
 * throughout. The tests compare bodies mainly through Shapes.
 */
#include <algorithm>
#include <array>

#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/RuledSurface/RuledSurfaceReq.h"
#include "Request/Thicken/ThickenRequest.h"
#include "Request/Trim/TrimRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "support/Bodies.h"
#include "support/EditAgain.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "ulo/UloDatabase.h"
#include "yl/feature/PickList.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/select/TQxSelection.h"

// Both halves of a split body come from the same faces. Each feature stands on the second one, which is then changed:
// the feature stays where it is, whoever edits it and wherever its lines are replayed.
namespace {
using Feature = UloRef<QNxFeature>;
using Lines = std::vector<std::wstring>;

// A plate of 8 by 4 by 2 in two halves: 51.11 where x > 0, and 51.12 with two pins.
const Lines kHalves = {
    L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 8 4 2 | Position = Point3 0,0,1 |; 10",
    L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 0.5 2 | Position = Point3 -2,0,2 |; 11",
    L"RQxBaseCreateRequest | Shape = String \"Cylinder\" | Size = DoubleVect 0.3 1 | Position = Point3 -3.2,-1.2,2 |; "
    L"12",
    L"Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 13.3 | Operation = Int 3 | "
    L"Keep Tool Bodies = Bool false |; 13",
    L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Origin Work Plane = String \"YZ Plane\" | "
    L"Split Blank Body = UloRef 11.3 |; 50"};

// A feature to be built on top of kHalves. What step n makes is addressed as n + 1, so the split
// of step 50 gives 51.11 and 51.12, and the lines here start at 59 or later. A value such as
// @-3,-2,1 picks the face or edge at that point. The plate runs from -4 to 4 in x, -2 to 2 in y
// and 0 to 2 in z, so this one is its side at y = -2.
struct Row {
  const char* name;
  Lines lines;  // the last one makes the feature
};

// counts has one number for each group of faces: "1 1" means two groups of one face, with 3 mm for
// the first and 2 mm for the second. Any text but "1" gets exactly one more offset, so three
// groups would need a further argument here.
std::wstring Thicken(const std::wstring& counts, const std::wstring& faces, int operation) {
  std::wstring line = L"Create Thicken Data | Thicken Face Count = IntVect " + counts +
                      L" | Thicken Faces = ENTITYVect " + faces + L" | Thicken Offset_1 = String \"3 mm\"";
  if (counts != L"1") line += L" | Thicken Offset_2 = String \"2 mm\"";
  return line + L" | Thicken Operation = Int " + std::to_wstring(operation) +
         L" | Modify ExistingBodies = UloRefVect 51.12 | Thicken Reverse = Bool false | Thicken Side = Int 0 | "
         L"Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 60";
}
// Step 60 makes the direction, which step 61 uses as 61.1. Both parameters are whole arguments
// with name and value, so a row can pull along an axis or a face and hold a plane or a face.
Lines Draft(const std::wstring& pull, const std::wstring& fixed) {
  return {L"YLxGetVectorReq | " + pull + L" |; 60",
          L"Create Taper Edge | Face Set = ENTITYVect @-3,-2,1 | Draft Angle = String \"5 deg\" | "
          L"Draft Vector = UloRef 61.1 | " +
              fixed + L" | Draft Reblend = Bool true |; 61"};
}
// The face to be replaced is the top of the small pin, which stands on the plate at z = 2 and is 1
// high, hence z = 3. The number 61 leaves step 60 free for a plane that surface refers to.
std::wstring Replace(const std::wstring& surface) {
  return L"Create Replace Face | " + surface +
         L" | Replace Face Body = UloRef 51.12 | Replace Face Existing Faces = ENTITYVect @-3.2,-1.2,3 |; 61";
}
// From 61.1 to a square on the left of the plate
Lines LoftTo(const std::wstring& first, const std::wstring& tangent, const std::wstring& more) {
  // The caller's line has to be step 60 and make the profile that is used as 61.1. The square lies
  // in a plane at x = -7, 3 away from the end of the plate at x = -4. The text in tangent serves
  // twice, as the type and as the weight of the first profile.
  return {first,
          L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"-7 cm\" |; 61",
          L"RQxSketchOnWorkplaneReq | Plane = UloRef 62.1 |; 62",
          L"RQxPolylineReq | Points = DoubleVect -1 0 1 0 1 2 -1 2 -1 0 |; 63",
          L"NFxProfileCreateReq |; 64",
          L"Create Loft Feature | Operation = Int 1 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 61.1 | "
          L"TangentType0 = Int " +
              tangent + L" | Weight0 = String \"" + tangent +
              L"\" | Angle0 = String \"90 deg\" | Profile1 = UloRef 65.1 | "
              L"TangentType1 = Int 0 | Weight1 = String \"0\" | Angle1 = String \"90 deg\"" +
              more + L" |; 65"};
}
// At z = 2 the point meets the upper edge of the side y = -2, at z = 1 the side itself.
const std::wstring kRuled =
    L"Create RuledSurface | RuledSurfaceType = Int 1 | RuledSurfaceDistance = String \"5 mm\" | RuledSurfaceReverse = "
    L"Bool false | RuledSurfaceChain = Bool true | RuledSurfaceTrim = Bool true | RuledSurfaceFill = Bool true | "
    L"RuledSurfaceEdges = ENTITYVect @-3,-2,2 | RuledSurfaceFaces = ENTITYVect @-3,-2,1 |; 60";
// A square sheet at z = 1 that runs from -3 to -1 in x and y, so the side of the plate at y = -2
// cuts it in the middle. The point (-2, -2.5, 1) is on the piece outside the plate, which is the
// one removed.
const Lines kTrimmed = {
    L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect -3 -3 1 -1 -3 1 -1 -1 1 -3 -1 1 |; 60",
    L"Create Trim | Cutting Tool Type = Int 4 | Cutting Tool Part Face = ENTITYVect @-3,-2,1 | Trim Blank Body = "
    L"UloRef "
    L"61.3 | Trim Removable Faces = ENTITYVect @-2,-2.5,1 |; 61"};
// These strings are built at start-up in the order of their definitions, so they have to stand
// before kPoint, kFeatures and kChanges, which read them. kHeight breaks off before its value:
// whoever uses it adds the height, the closing bar and the step number.
const std::wstring kZ = L"Origin Axis = String \"Z Axis\"", kGround = L"Origin FixedPlaneId = String \"XY Plane\"",
                   kHeight = L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String ";

// On top of the plate
const Lines kPoint = {kHeight + L"\"20 mm\" |; 59", L"RQxSketchOnWorkplaneReq | Plane = UloRef 60.1 |; 60",
                      L"RQxPointReq | Position = DoubleVect -3 1.3 |; 61"};

const Row kFeatures[] = {
    {"thickened face", {Thicken(L"1", L"@-3,-2,1", 1)}},
    {"two thickened faces, joined", {Thicken(L"1 1", L"@-3,-2,1 @-3,2,1", 3)}},
    {"thickened pin", {Thicken(L"1", L"@-1.5,0,3", 1)}},
    {"sheet beside a face", {Thicken(L"1", L"@-3,-2,1", 5)}},
    {"draft about a plane", Draft(kZ, kGround)},
    {"draft about a face", Draft(kZ, L"FixedFaceId = ENTITY @-3,1,2")},
    {"draft along a face", Draft(L"Face = ENTITYVect @-3,1,2", kGround)},
    {"shell with a wall of its own",
     {L"Create Shell | Thickness = String \"2 mm\" | Type = Int 0 | Blank bodies = UloRefVect 51.12 | RemovedFaces = "
      L"ENTITYVect @-3,1,0 | OverrideFaceCounts = IntVect 1 | OverrideFaces = ENTITYVect @-3,-2,1 | "
      L"OverrideThicknesses_1 = String \"3 mm\" |; 60"}},
    {"rounded edge",
     {L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @-2,-2,2 | Radius0 = String \"3 mm\" |; 60"}},
    {"hole",
     {kPoint[0], kPoint[1], kPoint[2],
      L"Create Hole | Points = UloRefVect 62.1 | Diameter = String \"4 mm\" | Depth = String \"5 mm\" | Form = Int 1 | "
      L"Mouth Diameter = String \"6 mm\" | Mouth Depth = String \"2 mm\" | Bodies = UloRefVect 51.12 |; 62"}},
    {"hole up to a face",
     {kPoint[0], kPoint[1], kPoint[2],
      L"Create Hole | Points = UloRefVect 62.1 | Diameter = String \"4 mm\" | Extent = Int 7 | End Face = ENTITYVect "
      L"@-3,1,0 | Bodies = UloRefVect 51.12 |; 62"}},
    {"holes on points",
     {kPoint[0], kPoint[1], kPoint[2],
      L"Create Hole | Points = UloRefVect 62.1 | Diameter = String \"4 mm\" | Depth = String \"5 mm\" | Bodies = "
      L"UloRefVect 51.12 |; 62",
      L"RQxSketchOnWorkplaneReq | Plane = UloRef 60.1 |; 63", L"RQxPointReq | Position = DoubleVect -3 1.3 |; 64",
      L"RQxPointReq | Position = DoubleVect -1 1.3 |; 65",
      L"Create Sketch Driven Pattern | Features = UloRefVect 63.1 | Sketch = UloRef 64.1 |; 66"}},
    {"sweep cut from it",
     {L"RQxSketchOnWorkplaneReq | Origin Plane = String \"YZ Plane\" |; 60",
      L"RQxCircByCtrReq | Center = DoubleVect 1.5 0.7 | Radius = Double 0.2 |; 61", L"NFxProfileCreateReq |; 62",
      L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 63",
      L"RQxPolylineReq | Points = DoubleVect 0 1.5 -3 1.5 |; 64", L"RQx2dPathCreateReq |; 65",
      L"Create Sweep | Profile = UloRef 63.1 | Path = UloRef 66.1 | Operation = Int 2 | Bodies = UloRefVect 51.12 |; "
      L"66"}},
    {"bend",
     {L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 60",
      L"RQxPolylineReq | Points = DoubleVect -0.8 2 -0.8 -2 |; 61",
      L"Create Bend | Line = UloRef 62.1 | Given = Int 0 | Radius = String \"50 mm\" | Angle = String \"5 deg\" | "
      L"Body = UloRef 51.12 |; 62"}},
    {"moved face",
     {L"Create Push Face | Faces = ENTITYVect @-3,-2,1 | Move Type = Int 1 | Way = Int 0 | FreeDragOffset = StringVect "
      L"\"0 mm\" \"-3 mm\" \"0 mm\" |; 60"}},
    {"deleted pin",
     {L"Create DelFace Data | DelFace Heal = Bool true | DelFace DelLump = Bool false | DelFace DelFaces = ENTITYVect "
      L"@-3.2,-1.2,3 @-2.9,-1.2,2.5 |; 60"}},
    {"bevelled edge",
     {L"Create Chamfer | Edges = ENTITYVect @-2,-2,2 | Type = Int 2 | Distance = String \"3 mm\" | Second Distance = "
      L"String \"2 mm\" | Face = ENTITYVect @-2,-2,1 |; 60"}},
    {"pushed face",
     {L"Create Push Face | Faces = ENTITYVect @-3,-2,1 | Move Type = Int 0 | Distance = String \"3 mm\" |; 60"}},
    {"split face",
     {kHeight + L"\"8 mm\" |; 60",
      L"Create Split Feature | Split Method = Int 1 | Split Tool = Int 1 | All Faces Index = Bool false | "
      L"Split Faces = ENTITYVect @-3,-2,1 | Work Plane = UloRef 61.1 | Split Blank Body = UloRef 51.12 |; 61"}},
    {"face replaced by a plane",
     {kHeight + L"\"33 mm\" |; 60",
      Replace(L"Replace Face New Face Count = Int 0 | Replace Face New Plane Count = Int 1 "
              L"| Replace Face New Plane_1 = UloRef 61.1")}},
    {"face replaced by another one",
     {Replace(L"Replace Face New Face Count = Int 1 | Replace Face New Face Owning Body_1 = UloRef 51.12 | "
              L"Replace Face New Face_1 = ENTITY @-2,0,4")}},
    {"ruled surface", {kRuled}},
    {"sheet extended up to a face",
     {L"RQxBaseCreateRequest | Shape = String \"Polygon\" | Size = DoubleVect -9 -1 1 -6 -1 1 -6 1 1 -9 1 1 |; 60",
      L"Create Extend | Edges = ENTITYVect @-6,0,1 | ExtendType = Int 0 | TerminationType = Int 7 | ToFace = ENTITY "
      L"@-4,0,1 | ExtendTerminationSurface = Bool true |; 61"}},
    {"sheet trimmed by a face", kTrimmed},
    {"patch over the pin",
     {L"Create BoundaryPatch3D Request | Uses Profile = Bool false | Loop Count = Int 1 | SelSet Count_0 = Int 1 | "
      L"Segment Condition_0_0 = Int 1 | Segment Weight_0_0 = String \"0\" | Segment Type_0_0 = Int 0 | "
      L"Segment Count_0_0 = Int 1 | EdgeVector_0_0 = ENTITYVect @-1.5,0,4 | FaceVector_0_0 = ENTITYVect @-1.5,0,3 | "
      L"Tension = String \"0\" | GuideRail Count = Int 0 |; 60"}},
    {"thread",
     {L"Create Thread | Faces = ENTITYVect @-1.5,0,3 | Display in Model = Bool true | Flip = Bool false | Full Length "
      L"= "
      L"Bool false | Reference Edges = ENTITYVect @-1.5,0,4 | Length = String \"1 cm\" | Offset = String \"0 cm\" | "
      L"ThreadInfo Type = Bool true | Thread Designation = String \"M10x1.25\" | Thread Class = String \"6g\" |; 60"}},
    {"emboss round the pin",
     {L"PlaneOffsetPlaneReq | Origin Plane = String \"XZ Plane\" | Offset = String \"5 mm\" |; 60",
      L"RQxSketchOnWorkplaneReq | Plane = UloRef 61.1 |; 61",
      L"RQxPolylineReq | Points = DoubleVect 2.1 2.8 1.9 2.8 1.9 3.2 2.1 3.2 2.1 2.8 |; 62",
      L"NFxProfileCreateReq |; 63",
      L"Create Emboss | Profile = UloRef 64.1 | Taper = String \"0 deg\" | BothWays = Bool false | Depht = String \"1 "
      L"mm\" | OperationType = Bool true | ReverseDir = Bool true | FromPlane = Bool false | WrapToSurf = Bool true | "
      L"WrapFaces = ENTITYVect @-2,0.5,3 | BlankBody = UloRef 51.12 |; 64"}},
    {"loft from a face",
     LoftTo(
         L"RQxFaceLoopProfileRequest | Loop = ENTITYVect @-4,0,1 |; 60", L"1",
         L" | CurvePoints = UloRefVect null 64.1 | CurvePointEdges = ENTITYVect @-4,-2,1 -1.0.0 | Params = DoubleVect "
         L"0.5 0")},
    {"loft from a corner",
     LoftTo(L"Loft Point Profile | InputPointType = Int 2 | InputPointBody = UloRef 51.12 | InputVertex = ENTITY "
            L"@-4,-2,2 | InputPlaneType = Int 2 | InputPlaneBody = UloRef 51.12 | Face = ENTITY @-4,0,1 |; 60",
            L"1", L"")},
    {"move along a face",
     {L"Create Move Bodies | Moved bodies = UloRefVect 51.12 | Move Count = Uint32 1 | Move Type0 = Uint32 1 | "
      L"TranslateDistance0 = String \"2 mm\" | IsEntity0 = Bool true | TranslateDirection0 = ENTITY @-3,1,2 | IsFlip0 "
      L"= "
      L"Bool false |; 60"}},
};

// Splits the second half at y = 0. As kChanges uses it, method 1 splits the faces, 2 removes a
// side and 3 makes two bodies; more brings the argument that belongs to the method.
std::wstring Split(int method, const wchar_t* more, const wchar_t* number) {
  return L"Create Split Feature | Split Method = Int " + std::to_wstring(method) + more +
         L" | Split Tool = Int 1 | Origin Work Plane = String \"XZ Plane\" | Split Blank Body = UloRef 51.12 |; " +
         number;
}
// The blank goes on as the joined body and the tool is used up. The order of the two halves
// therefore decides whose identity the result has, and kChanges tries both.
std::wstring Join(const wchar_t* blank, const wchar_t* tool, const wchar_t* number) {
  return std::wstring(L"Create Combine | Blank Body = UloRef ") + blank + L" | Tool Bodies = UloRefVect " + tool +
         L" | Operation = Int 3 | Keep Tool Bodies = Bool false |; " + number;
}
// Each has numbers of its own, for a transcript gives none twice.
const struct {
  const char* name;
  // Empty in the first entry, so that the feature is also edited again with nothing changed. The
  // steps run from 80 to 170, above those of the rows, which end at 66. An entry may build on
  // itself: the block of step 120 is 121.3 and becomes the blank of step 122.
  Lines lines;
} kChanges[] = {
    {"left as it is", {}},
    {"split faces", {Split(1, L" | All Faces Index = Bool true", L"80")}},
    {"in two", {Split(3, L"", L"90")}},
    {"one side removed", {Split(2, L" | Remove Direction Index = Bool true", L"100")}},
    {"partitioned",
     {L"Create Partition | Body = UloRef 51.12 | Origin Plane = String \"XZ Plane\" | Offset = String \"0 mm\" | "
      L"Diameter = String \"5 mm\" | Depth = String \"5 mm\" | Taper = String \"0 deg\" | Tolerance = String \"1.05\" "
      L"| "
      L"Flip = Bool false |; 110"}},
    {"joined to a block",
     {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 1 1 | Position = Point3 -5,0,0.8 |; 120",
      Join(L"121.3", L"51.12", L"122")}},
    {"joined to the first half", {Join(L"51.11", L"51.12", L"130")}},
    {"with the first half joined to it", {Join(L"51.12", L"51.11", L"140")}},
    {"shelled",
     {L"Create Shell | Thickness = String \"0.2 mm\" | Type = Int 0 | Blank bodies = UloRefVect 51.12 | RemovedFaces = "
      L"ENTITYVect @-4,0,1 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 150"}},
    {"drafted on both sides of a plane",
     {L"YLxGetVectorReq | Origin Axis = String \"Z Axis\" |; 160", kHeight + L"\"10 mm\" |; 161",
      L"Create Taper Edge | Face Set = ENTITYVect @-4,0,1 | Draft Angle = String \"2 deg\" | Draft Vector = UloRef "
      L"161.1 | FixedPlaneId = UloRef 162.1 | Draft Direction = Int 1 | Draft Reblend = Bool true |; 162"}},
    {"moved",
     {L"Create Move Bodies | Moved bodies = UloRefVect 51.12 | Move Count = Uint32 1 | Move Type0 = Uint32 0 | "
      L"FreeDragOffset0 = StringVect \"0 mm\" \"0 mm\" \"4 mm\" |; 170"}},
};

// Gives a pick the point that was clicked. When a face covers both halves, the entity alone does
// not say which half is meant, but the point does. Should the pick be of another class, the cast
// to a reference throws std::bad_cast instead of going on without a point.
SmartPtr<GZxSelection> Click(const UloRef<QNxPart>& part, const ZOxENTITY& entity, const WrgPoint3d& at) {
  const SmartPtr<GZxSelection> pick = Picks::Of(part, entity);
  dynamic_cast<TQxSelection&>(*pick).SetClosestPoint(at);
  return pick;
}

// But for what was there before
std::vector<std::array<double, 5>> Shapes(KVxPartDoc* document) {
  std::vector<std::array<double, 5>> shapes = ShapesOf(document);
  // Takes out the block that the first test places at x = 99, so that a part which had it
  // beforehand can be compared with one that had not. What the tables build stays far below 50.
  std::erase_if(shapes, [](const auto& shape) { return shape[2] > 50; });
  return shapes;
}
}  // namespace

TEST(Halves, KeepTheFeaturesThatStandOnThem) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  for (const Row& row : kFeatures) {
    SCOPED_TRACE(row.name);
    // What one change left behind: the number of lines recorded up to then and the shapes at that
    // moment. The replay stops at the same count and must find the same shapes.
    struct Stage {
      const char* name;
      std::size_t lines;
      std::vector<std::array<double, 5>> shapes;
    };
    std::vector<Stage> stages;
    std::vector<std::wstring> recorded;
    {
      Part part;
      // Starts before the halves are built, since the other part has to replay everything from the
      // first line on.
      transcript.StartRecording();
      Lines lines = kHalves;
      lines.insert(lines.end(), row.lines.begin(), row.lines.end());
      ASSERT_OK(Replay(part, lines));
      const Feature feature = part->GetPart()->GetAllFeatures().back();
      // The undo step to return to after each change, so that every entry of kChanges starts from
      // the same halves and the same feature. The number of steps a change takes need not be
      // known.
      const std::uint64_t made = part->GetUloDb()->LastUndoStep();
      for (const auto& change : kChanges) {
        SCOPED_TRACE(change.name);
        for (const std::wstring& line : change.lines) ASSERT_OK(ReplayNext(line));
        const auto before = Shapes(part);
        // Editing the feature with the inputs it already has must not move anything, although the
        // half it stands on has been changed.
        EXPECT_OK(EditAgain(part, feature));
        EXPECT_EQ(Shapes(part), before);
        // The lines are counted before the undoing. Whatever gets recorded while undoing thus
        // falls into the range of the next stage, which is where the replay needs it.
        stages.push_back({change.name, transcript.RecordedLines().size(), before});
        while (part->GetUloDb()->LastUndoStep() > made) ASSERT_TRUE(part->Undo());
      }
      // Copied out because the part is closed at the end of this block, and the replay has to
      // manage with the lines alone.
      recorded = transcript.RecordedLines();
      transcript.StopRecording();
    }
    // On a part that has something already
    Part other;
    ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 1, 1, 1, {99, 0, 0})));
    transcript.StartRecording();
    std::size_t done = 0;
    for (const Stage& stage : stages) {
      SCOPED_TRACE(stage.name);
      const auto at = [&](std::size_t line) { return recorded.begin() + static_cast<std::ptrdiff_t>(line); };
      EXPECT_OK(transcript.ReplayLines({at(done), at(stage.lines)}, other));
      EXPECT_EQ(Shapes(other), stage.shapes);
      done = stage.lines;
    }
    transcript.StopRecording();
  }
}

// A cut through the second half becomes deeper, and parts the faces on which features stand. The dialogs are used
// meanwhile.
TEST(Halves, KeepTheFeaturesOfFacesThatArePartedForAWhile) {
  Lines start = kHalves;
  // Two slots that rise from z = 0: one across the whole width between x = -1.3 and -1.1, the
  // other into the end at x = -4 about y = 0.5. At 10 mm they reach half the height of the plate
  // and each face stays in one piece. At 30 mm they go right through, which parts the sides at y =
  // -2 and 2, the end and the top.
  const Lines cut = {
      L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 30",
      L"RQxPolylineReq | Points = DoubleVect -1.3 -3 -1.1 -3 -1.1 3 -1.3 3 -1.3 -3 |; 31",
      L"RQxPolylineReq | Points = DoubleVect -5 0.4 -3.8 0.4 -3.8 0.6 -5 0.6 -5 0.4 |; 32",
      L"NFxProfileCreateReq |; 33",
      L"Create Extrusion | Profile = UloRef 34.1 | Distance = String \"depth = 10 mm\" | Operation = Int 2 | Bodies = "
      L"UloRefVect 11.3 |; 34"};
  // Goes in before the last line, the split, so that the halves are made from a plate that is
  // already cut. Steps 30 to 34 fit between 13 and 50 and leave the numbers of the halves as they
  // are.
  start.insert(start.end() - 1, cut.begin(), cut.end());
  // With string_view the search compares text, whereas two char pointers would be compared as
  // addresses. A name that fits no row is passed over without notice, so a row that is renamed has
  // to be renamed here too.
  const std::string_view names[] = {"thickened face",     "two thickened faces, joined",
                                    "draft about a face", "draft along a face",
                                    "pushed face",        "sheet extended up to a face"};
  for (const Row& row : kFeatures) {
    if (std::ranges::find(names, row.name) == std::end(names)) continue;
    SCOPED_TRACE(row.name);
    Part part;
    Lines lines = start;
    lines.insert(lines.end(), row.lines.begin(), row.lines.end());
    ASSERT_OK(Replay(part, lines));
    const auto whole = Shapes(part);
    ASSERT_OK(Edit(part, L"depth", L"30 mm"));
    const auto parted = Shapes(part);
    // If the deeper cut changed nothing, the equal shapes at the end would prove nothing.
    EXPECT_NE(parted, whole);
    // The feature is edited while its face is in pieces. That must neither change it nor bind it
    // to one piece only, for once the cut is shallow again the shapes have to equal those from
    // before.
    ExpectReplays(part, [&](KVxPartDoc* document) {
      HWX_TRY(EditAgain(document, document->GetPart()->GetAllFeatures().back()));
      EXPECT_EQ(Shapes(document), parted);
      return Edit(document, L"depth", L"10 mm");
    });
    EXPECT_EQ(Shapes(part), whole);
  }
}

TEST(PartedFace, CarriesItsSketch) {
  Part part;
  // A box of 10 x 6 x 4 with a slot from x = 4 to 5 that starts at the ground and is 2 high, so
  // the top is still whole. The sketch is moved to the top by a point at x = 8, and its 2 x 2
  // square is joined on 1 high, with a volume of 4.
  ASSERT_OK(Replay(
      part,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
       L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"height = 40 mm\" | Operation = Int 1 |; 12",
       L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 14",
       L"RQxPolylineReq | Points = DoubleVect 4 -1 5 -1 5 7 4 7 4 -1 |; 15", L"NFxProfileCreateReq |; 16",
       L"Create Extrusion | Profile = UloRef 17.1 | Distance = String \"depth = 20 mm\" | Operation = Int 2 | Bodies = "
       L"UloRefVect 13.2 |; 17",
       L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20",
       L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @8,3,4 |; 21",
       L"RQxPolylineReq | Points = DoubleVect 7 2 9 2 9 4 7 4 7 2 |; 22", L"NFxProfileCreateReq |; 23",
       L"Create Extrusion | Profile = UloRef 24.1 | Distance = String \"1 cm\" | Operation = Int 3 | Bodies = "
       L"UloRefVect 13.2 |; 24"}));
  // 8 is more than the height of 4, so the slot now parts the top face that carries the sketch. It
  // also stays open when the height grows to 6.
  ASSERT_OK(Edit(part, L"depth", L"80 mm"));
  ASSERT_OK(Edit(part, L"height", L"60 mm"));
  // The slot takes 1 x 6 from the 10 x 6 ground and leaves 54; times the height of 6, plus 4, that
  // is 328. Had the sketch stayed behind at z = 4, its block would lie inside the box and the 4
  // would be lost.
  ExpectVolumes(part, {54 * 6 + 4});
}

// Faces of both become one that has the name of the first.
TEST(Halves, AreToldApartByAClickOnWhatTheyHaveBecome) {
  for (const bool isFirst : {true, false}) {
    Part part;
    ASSERT_OK(Replay(part, kHalves));
    const UloRef<QNxPart> model = part->GetPart();
    // The split put the halves at the end of the list, the one with x > 0 first. They are fetched
    // before the join, which changes the list.
    const UloRef<QNxBody> halves[] = {model->GetBodies()[model->GetBodies().size() - 2], model->GetBodies().back()};
    ASSERT_OK(ReplayNext(isFirst ? Join(L"51.11", L"51.12", L"60") : Join(L"51.12", L"51.11", L"60")));
    // The half that was the blank is now the joined body.
    const UloRef<QNxBody> joined = halves[isFirst ? 0 : 1];
    for (const double x : {3., -3.}) {
      // Both points are on the side at y = -2, which runs across the two halves once they are
      // joined.
      const WrgPoint3d click{x, -2, 1};
      PickList picks(zox::EntityKind::Face);
      picks.GetSelectionSet()->Add(Click(model, FaceAt(joined, click), click));
      ASSERT_EQ(picks.Names().size(), 1u);
      // Goes back to before the join, where the halves are separate bodies. The name of the picked
      // face fits both of them there, and only the click decides: x = 3 must lead to the first and
      // x = -3 to the second.
      ASSERT_OK(model->Rollback(model->GetAllFeatures().back(), true));
      std::vector<ZOxENTITY> found;
      EXPECT_OK(picks.Find(model, found));
      ASSERT_EQ(found.size(), 1u);
      EXPECT_EQ(model->GetBody(found.front()), halves[x > 0 ? 0 : 1]) << x;
      // The next point is clicked on the joined body, so the rollback has to end first.
      model->EndRollback();
    }
  }
}

namespace {
// Picks the face, or the edge there, again in the dialog of a feature.
struct ClickedAgain {
  const char* name;
  Lines lines;
  // A point on the second half where the face, once joined, also reaches the first one; the test
  // makes sure of this by mirroring x.
  WrgPoint3d at;
  // A plain function pointer, so the lambdas in the table cannot capture anything and get all they
  // need as arguments.
  HWxResult (*again)(KVxPartDoc* document, const Feature& feature, const UloRef<QNxBody>& body, const WrgPoint3d& at);
};

// Does the work of a dialog: reads the feature into data, lets pick change an input, and sends the
// edit. The pick has to follow the reading, which fills data from the feature. Callers name Read
// and Edit themselves, while Data and Picks are deduced from the arguments and therefore stand
// last.
template <class Read, class Edit, class Data, class Picks>
HWxResult PickAgain(KVxPartDoc* document, const Feature& feature, Data& data, Picks pick) {
  data.SetFeature(feature);
  HWX_TRY(document->ProcessNoTxnRequest(RequestOn<Read>(&data, feature)));
  pick();
  return document->ProcessChangeRequest(RequestOn<Edit>(&data, feature));
}
// The set still has the pick that was read from the feature, so it is emptied first: the new pick
// is to replace the old one, not to be added to it.
void Take(const SmartPtr<GZxSelectionSet>& picks, const SmartPtr<GZxSelection>& pick) {
  picks->RemoveAll();
  picks->Add(pick);
}

const ClickedAgain kClicked[] = {
    {"thicken",
     {Thicken(L"1", L"@-3,-2,1", 1)},
     {-3, -2, 1},
     [](KVxPartDoc* document, const Feature& feature, const UloRef<QNxBody>& body, const WrgPoint3d& at) {
       ThickenData data(document->GetPart());
       return PickAgain<RQxThickenReadDataRequest, RQxThickenEditDataRequest>(document, feature, data, [&] {
         Take(data.GetThickenFacesOffsetSets().front()->GetSelectionSet(),
              Click(document->GetPart(), FaceAt(body, at), at));
       });
     }},
    {"ruled surface",
     {kRuled},
     {-3, -2, 2},
     [](KVxPartDoc* document, const Feature& feature, const UloRef<QNxBody>& body, const WrgPoint3d& at) {
       RuledSurfaceData data(document->GetPart());
       return PickAgain<RQxRuledSurfaceReadRequest, RQxRuledSurfaceEditRequest>(document, feature, data, [&] {
         // The pairs read from the feature go as well, or the old one would stay beside the new.
         // The new pair joins the clicked edge at z = 2 with the side below it, found at z = 1.
         data.RemoveEdgeFacePairs();
         const ZOxEDGE edge = EdgeAt(body, at);
         Take(data.GetEdgeSelSet(), Click(document->GetPart(), edge, at));
         RuledSurfaceEdgeFacePair* pair = data.AddEdgeFacePair();
         pair->SetEdge(edge);
         pair->SetFace(FaceAt(body, {at.x, at.y, 1}));
       });
     }},
    {"trim",
     kTrimmed,
     {-3, -2, 1},
     [](KVxPartDoc* document, const Feature& feature, const UloRef<QNxBody>& body, const WrgPoint3d& at) {
       TrimData data(document->GetPart());
       return PickAgain<RQxTrimReadRequest, RQxTrimEditRequest>(document, feature, data, [&] {
         Take(data.GetPartFaceSelectionSet(), Click(document->GetPart(), FaceAt(body, at), at));
       });
     }},
    {"face that is replaced",
     {L"Create Push Face | Faces = ENTITYVect @-3,-2,1 | Move Type = Int 0 | Distance = String \"3 mm\" |; 60",
      L"PlaneOffsetPlaneReq | Origin Plane = String \"XZ Plane\" | Offset = String \"-20 mm\" |; 62",
      L"Create Replace Face | Replace Face New Face Count = Int 0 | Replace Face New Plane Count = Int 1 | "
      L"Replace Face New Plane_1 = UloRef 63.1 | Replace Face Body = UloRef 51.12 | Replace Face Existing Faces = "
      L"ENTITYVect @-3,-2.3,1 |; 63"},
     {-3, -2, 1},
     [](KVxPartDoc* document, const Feature& feature, const UloRef<QNxBody>& body, const WrgPoint3d& at) {
       ReplaceFaceData data(document->GetPart());
       return PickAgain<RQxReplaceFaceQueryRequest, RQxReplaceFaceEditRequest>(document, feature, data, [&] {
         // The face and its body are set together, since the face now belongs to the joined body.
         // The row first pushes the side out from y = -2 to -2.3 and then replaces it by a plane
         // at y = -2, so that after the join it is level with the side of the first half.
         data.GetExistingFaces() = {FaceAt(body, at)};
         data.SetBlankBody(body);
         Take(data.GetExistingFaceSelectionSet(), Click(document->GetPart(), FaceAt(body, at), at));
       });
     }},
    {"face that replaces another one",
     {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 1 1 1 | Position = Point3 -3,-1,5 |; 60",
      L"Create Replace Face | Replace Face New Face Count = Int 1 | Replace Face New Face Owning Body_1 = UloRef 51.12 "
      L"| Replace Face New Face_1 = ENTITY @-3,1,2 | Replace Face Body = UloRef 61.3 | Replace Face Existing Faces = "
      L"ENTITYVect @-3,-1,4.5 |; 61"},
     {-3, 1, 2},
     [](KVxPartDoc* document, const Feature& feature, const UloRef<QNxBody>& body, const WrgPoint3d& at) {
       ReplaceFaceData data(document->GetPart());
       return PickAgain<RQxReplaceFaceQueryRequest, RQxReplaceFaceEditRequest>(document, feature, data, [&] {
         // The new face is the top of the plate at z = 2, down to which the block's lower face at
         // z = 4.5 is drawn. Only this one is picked again; the replaced face stays as it was
         // read.
         data.GetNewFaces() = {FaceAt(body, at)};
         Take(data.GetNewFaceSelectionSet(), Click(document->GetPart(), FaceAt(body, at), at));
       });
     }},
};
}  // namespace

TEST(Halves, KeepWhatIsClickedAgainOnAFaceOfBoth) {
  for (const ClickedAgain& row : kClicked) {
    SCOPED_TRACE(row.name);
    Part part;
    Lines lines = kHalves;
    lines.insert(lines.end(), row.lines.begin(), row.lines.end());
    ASSERT_OK(Replay(part, lines));
    const Feature feature = part->GetPart()->GetAllFeatures().back();
    // Noted before the join, so that an edit which takes the click for one on the first half shows
    // up as a different list.
    const std::vector<UloRef<QNxBody>> used = feature->GetUsedBodies();
    // The first half is the blank, so the joined body goes on as that half, while the click will
    // be on what came from the second.
    ASSERT_OK(ReplayNext(Join(L"51.11", L"51.12", L"80")));
    const UloRef<QNxBody> joined = part->GetPart()->GetAllFeatures().back()->GetOutputBodies().front();
    const auto before = Shapes(part);
    // Makes sure that the pick is in doubt at all: (-3, -2, 1) and its mirror image (3, -2, 1)
    // must be on one and the same face.
    ASSERT_TRUE(FaceAt(joined, row.at).IsSame(FaceAt(joined, {-row.at.x, row.at.y, row.at.z})));
    EXPECT_OK(row.again(part, feature, joined, row.at));
    EXPECT_EQ(feature->GetUsedBodies(), used);
    EXPECT_EQ(Shapes(part), before);
  }
}

// Also those of the release before, whose halves share their ids.
TEST(Halves, KeepWhatIsPickedAgainOnTheFinishedPart) {
  for (const int naming : {2, NamingVersion_LATEST()}) {
    for (const bool isSecond : {false, true}) {
      SCOPED_TRACE(testing::Message() << "naming " << naming << (isSecond ? ", second half" : ", first half"));
      Part part;
      {
        // Declared in a block of its own around the building steps, and again around the join
        // below. The later reading and editing run outside both blocks.
        const XTxNamingVersionCtrl version(naming);
        Lines lines = kHalves;
        // Takes the second half from between -4 and 0 to between -6 and -2. The gap of 2 keeps the
        // sides of the halves apart, so they remain two faces after the join.
        lines.push_back(
            L"Create Move Bodies | Moved bodies = UloRefVect 51.12 | Move Count = Uint32 1 | Move Type0 = Uint32 0 | "
            L"FreeDragOffset0 = StringVect \"-20 mm\" \"0 mm\" \"0 mm\" |; 55");
        lines.push_back(Thicken(L"1", isSecond ? L"@-5,-2,1" : L"@3,-2,1", 1));
        ASSERT_OK(Replay(part, lines));
      }
      const Feature thicken = part->GetPart()->GetAllFeatures().back();
      {
        const XTxNamingVersionCtrl version(naming);
        // A slab whose top is at z = 0, just where the halves stand. With both of them as tools in
        // the next step, all three become one body.
        ASSERT_OK(
            ReplayNext(L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 20 10 1 | Position = "
                       L"Point3 0,0,-0.5 |; 80"));
        ASSERT_OK(ReplayNext(Join(L"81.3", L"51.11 51.12", L"82")));
      }
      const auto before = Shapes(part);
      const UloRef<QNxBody> plate = part->GetPart()->GetBodies().back();
      ThickenData data(part->GetPart());
      data.SetFeature(thicken);
      ASSERT_OK(part->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&data, thicken)));
      // Picked without a clicked point, so here the face itself has to tell which half it came
      // from. The two points are those at which the feature was made.
      const ZOxFACE face = FaceAt(plate, {isSecond ? -5. : 3., -2, 1});
      ASSERT_TRUE(face);
      data.GetThickenFacesOffsetSets().front()->SetFaces({face});
      EXPECT_OK(part->ProcessChangeRequest(new RQxThickenEditDataRequest(&data, thicken)));
      EXPECT_EQ(Shapes(part), before);
    }
  }
}

// Nothing can be done with them meanwhile, whatever the dialogs say.
TEST(Halves, HaveTheirFeaturesAgainWhenThePlaneReturns) {
  Lines halves = kHalves;
  // Puts a plane with the parameter "place" in front of the split, so that the split can be moved.
  // The split itself keeps step 50, and with it the halves keep the numbers that the rows refer
  // to.
  halves.back() = L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"place = 0 mm\" |; 48";
  halves.push_back(
      L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Work Plane = UloRef 49.1 | Split Blank Body "
      L"= UloRef 11.3 |; 50");
  for (const Row& row : kFeatures) {
    SCOPED_TRACE(row.name);
    Part part;
    Lines lines = halves;
    lines.insert(lines.end(), row.lines.begin(), row.lines.end());
    ASSERT_OK(Replay(part, lines));
    const auto before = Shapes(part);
    // At 99 mm the plane is at x = 9.9, beyond the end of the plate at x = 4. There is nothing
    // left to split, and the edit has to report a failure.
    EXPECT_FALSE(Edit(part, L"place", L"99 mm").IsOk());
    (void)EditAgain(part, part->GetPart()->GetAllFeatures().back());
    // The answer to the edit in between is deliberately dropped, as it may well be refused. What
    // counts is that it did no harm: the old place has to bring back the old shapes.
    EXPECT_OK(Edit(part, L"place", L"0 mm"));
    EXPECT_EQ(Shapes(part), before);
  }
}

TEST(Halves, AreToldAsTheToolOfATrim) {
  Part part;
  Lines lines = kHalves;
  lines.insert(lines.end(), kTrimmed.begin(), kTrimmed.end());
  ASSERT_OK(Replay(part, lines));
  const Feature trim = part->GetPart()->GetAllFeatures().back();
  // The trimmed sheet is the last body, so the last but one is the second half. Its id is read
  // now, because the join uses this half up.
  const std::wstring half =
      std::to_wstring(part->GetPart()->GetBodies()[part->GetPart()->GetBodies().size() - 2]->GetNodeId());
  ASSERT_OK(ReplayNext(Join(L"51.11", L"51.12", L"80")));
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // Recording starts only here, so that the last line recorded comes from the edit and not from
  // the building steps.
  transcript.StartRecording();
  ASSERT_OK(EditAgain(part, trim));
  const std::wstring line = transcript.RecordedLines().back();
  transcript.StopRecording();
  // The cutting face is on the joined body by now, so the line has to name the half by its id. The
  // bar behind the number keeps a longer id from passing: 51 would otherwise be found in 512.
  EXPECT_NE(line.find(L"Trim Tool Node Ids = IntVect " + half + L" |"), std::wstring::npos) << HWxText::ToUtf8(line);
}
