/*
 * Builds a table of named modelling cases, each written as transcript lines in two parts, and
 * hands out one shared copy of it. Lines refer to one another by number: a line ending in 11 makes
 * objects 12.1, 12.2 and so on, so the extrusion in kBlock takes 12.1 as its profile. The text
 * helpers write long lines that several steps have in common, and their callers depend on the
 * numbers fixed in them. Faces and edges are picked by a point, so @5,3,4 is the top of the block,
 * and changing earlier geometry can mean changing later picks too.
 */
#include "MadeKinds.h"

namespace {
using Lines = std::vector<std::wstring>;

// A block of 10 × 6 × 4 with a corner in the origin: the feature is 13.1, its body 13.2.
const Lines kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 6 0 6 0 0 |; 10)", L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 40 mm" | Operation = Int 1 |; 12)"};
// A pin of radius 0.5 and height 3 that stands in the origin.
const Lines kPin = {
    LR"(RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 0.5 |; 10)", L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "tall = 3 cm" | Operation = Int 1 |; 12)"};

// Writes the request that thickens one picked face. The face count in the text is fixed at 1, so
// face holds a single pick such as @5,3,4; the kind Thicken, with two groups and two offsets,
// spells out its own line. offset is an expression and may name a parameter made earlier: after
// kBlock, height / 4 is 1 cm. It goes between the quotes as it stands, with nothing escaped.
std::wstring Thicken(const std::wstring& face, const std::wstring& offset, const wchar_t* number = L"90") {
  // The number at the end has to differ from the others in the same kind. ThickenedTwice passes 91
  // for its second step, whose results become 92.x beside the 91.x of the first. That step picks
  // @5,3,5, since the first one has raised the top from 4 by 1 cm.
  return L"Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect " + face +
         L" | Thicken Offset_1 = String \"" + offset +
         L"\" | Thicken Operation = Int 3 | Thicken Reverse = Bool false | Thicken Side = Int 0 | "
         L"Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; " +
         number;
}

// The caller must have made its profile with a line ending in 43, because the reference 44.1 is
// fixed here, and must not use 50 for another line. inputs holds the values that differ, joined by
// bars but without one at the end, since the closing bar is added after it. EmbossOnAStep passes
// kFlat and a depth, EmbossRoundARod a depth and a face to wrap on, picked at @0,4,1.
std::wstring Emboss(const std::wstring& inputs) {
  return L"Create Emboss | Profile = UloRef 44.1 | Taper = String \"0 deg\" | BothWays = Bool false | " + inputs +
         L" |; 50";
}
// What stands behind the line of a step, up to the values of its kind.
std::wstring DirectStep(const wchar_t* whole, int mode, const wchar_t* origin) {
  // whole is the reference for the collector: null in the first step of DirectEdit and 31.1 in the
  // later ones, which is what the line ending in 30 made. origin begins with the number for the
  // selection type and can carry more values behind it, as the first step does with its entity at
  // @10,3,2; it must not end in a bar, as one follows here. The result stops after a bar and a
  // space, so it isn't a complete line yet: the caller adds the remaining values and the ending,
  // through Distances or by hand as the step of mode 1 does.
  return std::wstring(L"Create Direct Data | Direct Feature Collector = ") + whole + L" | Direct Mode = Int " +
         std::to_wstring(mode) +
         L" | Direct Triad has origin selection = Bool true | KVxTrnscrptDESelectionType0 = Int " + origin +
         L" | Direct Triad has alignment selection = Bool false | Direct Triad transform mode = Int 1 | "
         L"Direct Triad is aligned to x = Bool true | ";
}
// Completes a line begun by DirectStep with a move along z; x and y get 0 mm but are still written
// out. alongZ is an expression, such as height / 4, which is 1 cm on the block.
std::wstring Distances(const wchar_t* alongZ) {
  std::wstring values;
  // The axis letter becomes part of the key: the first pass writes the reference mode, has
  // reference, order mode and distance of Direct Move x, and the next two write the same four for
  // y and z. A pass ends in a bar and a space, which lets the next one follow directly.
  for (const wchar_t axis : {L'x', L'y', L'z'}) {
    const std::wstring key = std::wstring(L"Direct Move ") + axis;
    values += key + L" reference mode = Int 0 | " + key + L" has reference = Bool false | " + key +
              L" order mode = Int 0 | " + key + L" distance = String \"" + (axis == L'z' ? alongZ : L"0 mm") + L"\" | ";
  }
  // After the z pass the text ends in a bar and a space. Dropping that one space and adding the
  // ending gives a bar, a semicolon and the word child, where other lines have their counter. As
  // there is no number, the later steps of DirectEdit refer to 31.1 and not to what this line
  // made.
  return values.substr(0, values.size() - 1) + L"; child";
}
// Values for an emboss that takes no faces to wrap on. The empty list is written as two spaces
// before the bar, like the empty lists of the shell in RibInATray. The text ends in a bar and a
// space, so more values have to follow, as the depth and the operation do in EmbossOnAStep.
const std::wstring kFlat =
    L"WrapFaces = ENTITYVect  | WrapToSurf = Bool false | FromPlane = Bool false | ReverseDir = Bool false | ";
}  // namespace

// An entry holds a name, the start and the lines, and All() joins the two lists in that order. An
// empty start means that the lines make their own geometry; Extrusion is the reverse, as its start
// already makes the feature. kBlock and kPin use up the counters 10 to 12, so lines that follow
// them begin at 13 or higher. Counters have to be distinct within a kind but need not rise:
// DirectEdit has 90 before 50. An extrusion puts its body second, 13.2 in kBlock, while
// RQxBaseCreateRequest puts it third, as 11.3 and 12.3 in Combine show.
const std::vector<MadeKind>& MadeKinds() {
  // The first call copies kBlock and kPin, so it must come after this file's constants are
  // initialized. Many picks follow from earlier steps. In PegBesideASlot the slot takes x from 4
  // to 6 out of the top, so the second sketch picks @2,3,4 and not @5,3,4. In HoleInAnOccurrence a
  // boss at x 1.5, repeated at 30 mm, has its second copy at 4.5, and its height of 1 cm puts the
  // top at z 5: hence @4.5,1.5,5. In RibInATray the plane lies at 40 - 10 mm, so the rib is picked
  // at z 3.
  static const std::vector<MadeKind> kinds = {
      {"Extrusion", kBlock, {}},
      {"Base", {}, {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 2 2 |; 10)"}},
      {"Revolution",
       {},
       {L"RQxPolylineReq | Points = DoubleVect 1 0 3 0 3 2 1 2 1 0 |; 10", L"NFxProfileCreateReq |; 11",
        LR"(Create Revolution | Profile = UloRef 12.1 | Origin Axis = String "Y Axis" | )"
        LR"(Angle = String "part = 90 deg" | Operation = Int 1 |; 12)"}},
      {"Thicken",
       kBlock,
       {LR"(Create Thicken Data | Thicken Face Count = IntVect 1 1 | Thicken Faces = ENTITYVect @5,3,4 @10,3,2 | )"
        LR"(Thicken Offset_1 = String "height / 4" | Thicken Offset_2 = String "2 cm" | )"
        LR"(Thicken Operation = Int 3 | Thicken Reverse = Bool false | Thicken Side = Int 0 | )"
        LR"(Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 20)"}},
      {"Thread",
       kPin,
       {LR"(Create Thread | Faces = ENTITYVect @0.5,0,1.4 | Display in Model = Bool true | )"
        LR"(Flip = Bool false | Full Length = Bool false | Reference Edges = ENTITYVect @0.5,0,3 | Length = String "1 cm" | )"
        LR"(Offset = String "0 cm" | ThreadInfo Type = Bool true | Thread Designation = String "M10x1.25" | )"
        LR"(Thread Class = String "6g" |; 13)"}},
      {"Combine",
       {},
       {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 |; 10)",
        LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 1 3 |; 11)",
        LR"(Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 | Operation = Int 2 | )"
        LR"(Keep Tool Bodies = Bool false |; 12)"}},
      {"PegBesideASlot",
       kBlock,
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
        L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,3,4 |; 21",
        L"RQxPolylineReq | Points = DoubleVect 4 0 6 0 6 6 4 6 4 0 |; 22", L"NFxProfileCreateReq |; 23",
        LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "1 cm" | Reverse = Bool true | )"
        LR"(Operation = Int 2 | Bodies = UloRefVect 13.2 |; 24)",
        LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
        L"RQxReattachPartSketchRequest | Sketch = UloRef 31.1 | Face = ENTITY @2,3,4 |; 31",
        L"RQxCircByCtrReq | Center = DoubleVect 2 3 | Radius = Double 1 |; 32", L"NFxProfileCreateReq |; 33",
        LR"(Create Extrusion | Profile = UloRef 34.1 | Distance = String "peg = 2 cm" | Operation = Int 3 | )"
        LR"(Bodies = UloRefVect 13.2 |; 34)"}},
      {"HoleInAnOccurrence",
       kBlock,
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
        L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,3,4 |; 21",
        L"RQxCircByCtrReq | Center = DoubleVect 1.5 1.5 | Radius = Double 0.5 |; 22", L"NFxProfileCreateReq |; 23",
        LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "boss = 1 cm" | Operation = Int 3 | )"
        LR"(Bodies = UloRefVect 13.2 |; 24)",
        LR"(Create Rectangular Pattern | Features = UloRefVect 25.1 | Origin Direction = String "X Axis" | )"
        LR"(Count = String "3" | Spacing = String "30 mm" |; 28)",
        LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
        L"RQxReattachPartSketchRequest | Sketch = UloRef 31.1 | Face = ENTITY @4.5,1.5,5 |; 31",
        L"RQxCircByCtrReq | Center = DoubleVect 4.5 1.5 | Radius = Double 0.2 |; 32", L"NFxProfileCreateReq |; 33",
        LR"(Create Extrusion | Profile = UloRef 34.1 | Distance = String "boss / 2" | Reverse = Bool true | )"
        LR"(Operation = Int 2 | Bodies = UloRefVect 13.2 |; 34)"}},
      {"ThickenedTwice", kBlock, {Thicken(L"@5,3,4", L"1 cm"), Thicken(L"@5,3,5", L"height / 4", L"91")}},
      {"CoilOnAPin",
       kPin,
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XZ Plane" |; 20)",
        L"RQxPolylineReq | Points = DoubleVect 0.4 1 0.6 1 0.6 1.2 0.4 1.2 0.4 1 |; 21", L"NFxProfileCreateReq |; 22",
        LR"(Create Coil Feature | Profile = UloRef 23.1 | Origin Axis = String "Z Axis" | Operation = Int 3 | )"
        LR"(Type = Int 0 | Reverse = Bool false | Rotation = Bool true | Pitch = String "tall / 6" | )"
        LR"(Height = String "1.00" | Revolutions = String "2" | Taper Angle = String "0 deg" | )"
        LR"(Start Condition = Bool true | Start Transition Angle = String "90 deg" | )"
        LR"(Start Flat Angle = String "90 deg" | End Condition = Bool false | )"
        LR"(End Transition Angle = String "0" | End Flat Angle = String "0" |; 23)"}},
      {"RibInATray",
       kBlock,
       {LR"(Create Shell | Thickness = String "wall = 5 mm" | Type = Int 0 | Blank bodies = UloRefVect 13.2 | )"
        LR"(RemovedFaces = ENTITYVect @5,3,4 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 13)",
        LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height - 10 mm" |; 20)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21", L"RQxPolylineReq | Points = DoubleVect 4 3 6 3 |; 22",
        LR"(RQxOpenProfileFromPathCreateReq | Depth = String "rib = 4 mm" | Extent = Int 2 | Extend = Bool true |; 30)",
        LR"(Create Rib | Profile = UloRef 31.1 | Solid body = UloRef 13.2 | Thickness = String "rib" | )"
        LR"(Extent = String "0 mm" | Flip = Bool false | TwoWay = Bool true | Termination Type = Int 1 | )"
        LR"(Direction Type = Int 1 |; 40)",
        Thicken(L"@5,3,3", L"height / 8")}},
      {"EmbossOnAStep",
       kBlock,
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
        L"RQxPolylineReq | Points = DoubleVect 5 0 10 0 10 6 5 6 5 0 |; 21", L"NFxProfileCreateReq |; 22",
        LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "height + 5 mm" | Operation = Int 3 | )"
        LR"(Bodies = UloRefVect 13.2 |; 23)",
        LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height + 10 mm" |; 30)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 40",
        L"RQxPolylineReq | Points = DoubleVect 3 2 7 2 7 4 3 4 3 2 |; 41", L"NFxProfileCreateReq |; 43",
        Emboss(kFlat + LR"(Depht = String "depth = 3 mm" | OperationType = Bool true)"),
        Thicken(L"@4,3,4.3", L"depth")}},
      {"EmbossRoundARod",
       {LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 4 10 | Position = Point3 0,0,0 |; 10)"},
       {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "40 mm" |; 20)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 40",
        L"RQxPolylineReq | Points = DoubleVect -1 3 1 3 1 7 -1 7 -1 3 |; 41", L"NFxProfileCreateReq |; 43",
        Emboss(LR"(Depht = String "depth = 3 mm" | OperationType = Bool true | ReverseDir = Bool true | )"
               LR"(FromPlane = Bool false | WrapToSurf = Bool true | WrapFaces = ENTITYVect @0,4,1)")}},
      {"Extension",
       kBlock,
       {LR"(Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect @10,3,2)"
        LR"( | Thicken Offset_1 = String "10 mm" | Thicken Operation = Int 5 | Thicken Reverse = Bool false)"
        LR"( | Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | Thicken Is Surf Body = Bool false |; 13)",
        LR"(Create Extend | Edges = ENTITYVect @11,3,4 @11,6,2 | ExtendType = Int 0 | TerminationType = Int 1)"
        LR"( | Distance = String "height / 4" |; 14)"}},
      {"LoftOnABlock",
       kBlock,
       {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height" |; 20)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21",
        L"RQxPolylineReq | Points = DoubleVect 3 1 7 1 7 5 3 5 3 1 |; 22", L"NFxProfileCreateReq |; 23",
        LR"(PlaneOffsetPlaneReq | Plane = UloRef 21.1 | Offset = String "rise = 3 cm" |; 30)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 31",
        L"RQxPolylineReq | Points = DoubleVect 4 2 6 2 6 4 4 4 4 2 |; 32", L"NFxProfileCreateReq |; 33",
        LR"(Create Loft Feature | Operation = Int 3 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 24.1 | )"
        LR"(TangentType0 = Int 0 | Weight0 = String "0" | Angle0 = String "90 deg" | Profile1 = UloRef 34.1 | )"
        LR"(TangentType1 = Int 0 | Weight1 = String "0" | Angle1 = String "90 deg" | )"
        LR"(Modify ExistingBodies = UloRefVect 13.2 |; 40)",
        Thicken(L"@5,3,7", L"rise / 4")}},
      {"LoftOverABlock",  // begins a body
       kBlock,
       {LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "height + 30 mm" |; 30)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 31",
        L"RQxCircByCtrReq | Center = DoubleVect 5 3 | Radius = Double 2 |; 32", L"NFxProfileCreateReq |; 33",
        LR"(PlaneOffsetPlaneReq | Plane = UloRef 31.1 | Offset = String "height" |; 40)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 41.1 |; 41",
        L"RQxCircByCtrReq | Center = DoubleVect 5 3 | Radius = Double 1 |; 42", L"NFxProfileCreateReq |; 43",
        LR"(Create Loft Feature | Operation = Int 1 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 34.1 | )"
        LR"(TangentType0 = Int 0 | Weight0 = String "0" | Angle0 = String "90 deg" | Profile1 = UloRef 44.1 | )"
        LR"(TangentType1 = Int 0 | Weight1 = String "0" | Angle1 = String "90 deg" |; 50)"}},
      {"Patch",
       kPin,
       {LR"(Create BoundaryPatch3D Request | Uses Profile = Bool false | Loop Count = Int 1 | SelSet Count_0 = Int 1 | )"
        LR"(Segment Condition_0_0 = Int 1 | Segment Weight_0_0 = String "tall / 10 cm" | Segment Type_0_0 = Int 0 | )"
        LR"(Segment Count_0_0 = Int 1 | EdgeVector_0_0 = ENTITYVect @0.5,0,3 | FaceVector_0_0 = ENTITYVect @0.5,0,1 | )"
        LR"(Tension = String "0" | GuideRail Count = Int 0 |; 20)"}},
      {"PatchOfCurvesAndAnEdge",
       kBlock,
       {L"RQxNewSketch3dReq |; 50",
        LR"(RQxCurve3dReq | Shape = String "Lines" | Points = Point3Vect 0,0,4 0,-3,6 10,-3,6 10,0,4 |; 51)",
        LR"(Create BoundaryPatch3D Request | Uses Profile = Bool false | Loop Count = Int 1 | SelSet Count_0 = Int 2 | )"
        LR"(Segment Condition_0_0 = Int 0 | Segment Weight_0_0 = String "1" | Segment Type_0_0 = Int 0 | )"
        LR"(Segment Count_0_0 = Int 1 | EdgeVector_0_0 = ENTITYVect @5,0,4 | FaceVector_0_0 = ENTITYVect @5,3,4 | )"
        LR"(Segment Condition_0_1 = Int 0 | Segment Weight_0_1 = String "1" | Segment Type_0_1 = Int 1 | )"
        LR"(Segment Count_0_1 = Int 3 | Segment Curve3_0_1_0 = UloRef 52.1 | Segment Curve3_0_1_1 = UloRef 52.2 | )"
        LR"(Segment Curve3_0_1_2 = UloRef 52.3 | Tension = String "0" | GuideRail Count = Int 0 |; 80)"}},
      {"PatchOverAProfile",
       kBlock,
       {L"RQxFaceEdgesProfileRequest | Edges = ENTITYVect @5,0,4 @10,3,4 @5,6,4 @0,3,4 |; 20",
        L"Create BoundaryPatch | Profile Type = Bool false | BoundaryPatch Profile = UloRef 21.1 |; 30"}},
      {"RuledSurface",
       kBlock,
       {LR"(Create RuledSurface | RuledSurfaceType = Int 1 | RuledSurfaceDistance = String "reach = 1 cm" | )"
        LR"(RuledSurfaceReverse = Bool false | RuledSurfaceChain = Bool true | RuledSurfaceTrim = Bool true | )"
        LR"(RuledSurfaceFill = Bool true | RuledSurfaceEdges = ENTITYVect @5,0,4 @10,3,4 @5,6,4 @0,3,4 | )"
        LR"(RuledSurfaceFaces = ENTITYVect @5,3,4 @5,3,4 @5,3,4 @5,3,4 |; 30)"}},
      {"RuledSurfaceFromAPath",
       {},
       {L"RQxPolylineReq | Points = DoubleVect 20 0 23 0 23 4 |; 15", L"RQx2dPathCreateReq |; 17",
        LR"(YLxGetVectorReq | Origin Axis = String "Z Axis" |; 20)",
        LR"(Create RuledSurface | RuledSurfaceType = Int 2 | RuledSurfaceSweepType = Int 1 | )"
        LR"(RuledSurfaceVector = UloRef 21.1 | RuledSurfaceDistance = String "reach = 2 cm" | )"
        LR"(RuledSurfaceReverse = Bool false | RuledSurfaceChain = Bool true | RuledSurfaceSweepPath2 = UloRef 18.1 |; 30)"}},
      {"Holes",
       kBlock,
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
        L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,3,4 |; 21",
        L"RQxPointReq | Position = DoubleVect 2 2 |; 22", L"RQxPointReq | Position = DoubleVect 7 3 |; 23",
        LR"(Create Hole | Points = UloRefVect 23.1 24.1 | Diameter = String "bore = 10 mm" | Extent = Int 1 | )"
        LR"(Depth = String "height / 2" | Tip Angle = String "118 deg" | Form = Int 1 | )"
        LR"(Mouth Diameter = String "bore * 2" | Mouth Depth = String "5 mm" |; 30)"}},
      {"Fillets",
       kBlock,
       {LR"(Create Fillet | Radii = Int 2 | Edges0 = ENTITYVect @5,0,4 @0,3,4 | Radius0 = String "rim = 5 mm" | )"
        LR"(Edges1 = ENTITYVect @5,6,4 | Radius1 = String "height / 4" |; 30)"}},
      {"Chamfer",
       kBlock,
       {LR"(Create Chamfer | Edges = ENTITYVect @5,0,4 @0,3,4 | Type = Int 2 | Distance = String "rim = 5 mm" | )"
        LR"(Second Distance = String "height / 4" | Face = ENTITYVect @5,3,4 |; 30)"}},
      {"DeletedFaces",
       kBlock,
       {LR"(Create Chamfer | Edges = ENTITYVect @5,0,4 | Type = Int 0 | Distance = String "rim = 5 mm" |; 30)",
        LR"(Create DelFace Data | DelFace Heal = Bool true | DelFace DelLump = Bool false | )"
        LR"(DelFace DelFaces = ENTITYVect @5,0.25,3.75 |; 31)"}},
      {"PushedFaces",
       kBlock,
       {LR"(Create Push Face | Faces = ENTITYVect @5,3,4 | Move Type = Int 1 | Way = Int 0 | )"
        LR"(FreeDragOffset = StringVect "0 mm" "0 mm" "height / 4" |; 30)",
        LR"(Create Push Face | Faces = ENTITYVect @10,3,2 | Move Type = Int 0 | Distance = String "push = 5 mm" |; 31)"}},
      {"DirectEdit",
       kBlock,
       {LR"(Create Push Face | Faces = ENTITYVect @10,3,2 | Move Type = Int 2 |; 30)",
        DirectStep(L"UloRef null", 0, L"4 | KVxTrnscrptDEEntity0 = ENTITY @10,3,2") + Distances(L"height / 4"),
        LR"(FixedPointReq | Position = Point3 1,1,5 |; 40)", Thicken(L"@5,3,4", L"0 mm"),
        DirectStep(L"UloRef 31.1", 1,
                   L"1 | KVxTrnscrptDEEntity0 = ENTITY @5,3,4 | KVxTrnscrptDETriadOrigin0 = Point3 "
                   L"5,3,4 | KVxTrnscrptDEHasTriadOrigin0 = Bool true") +
            L"Direct Size has reference = Bool true | KVxTrnscrptDESelectionType6 = Int 12 | "
            L"KVxTrnscrptDEWorkGeometry6 = UloRef 41.1 |; child",
        LR"(Create Move Bodies | Moved bodies = UloRefVect 13.2 | Move Count = Uint32 1 | Move Type0 = Uint32 3 |; 50)",
        DirectStep(L"UloRef 31.1", 4, L"5 | KVxTrnscrptDEEntity0 = ENTITY @0,0,2") + Distances(L"5 mm")}},
      {"Bend",
       {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 10 4 0.5 | Position = Point3 0,0,-0.25 |; 10)"},
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
        L"RQxPolylineReq | Points = DoubleVect 0 -2 0 2 |; 21",
        LR"(Create Bend | Line = UloRef 22.1 | Given = Int 0 | Radius = String "tight = 10 mm" | )"
        LR"(Angle = String "60 deg" |; 30)"}},
      {"Sweep",
       {},
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "YZ Plane" |; 30)",
        L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 0.5 |; 31", L"NFxProfileCreateReq |; 32",
        LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 40)",
        L"RQxPolylineReq | Points = DoubleVect 0 0 5 0 5 4 |; 41", L"RQx2dPathCreateReq |; 42",
        LR"(Create Sweep | Profile = UloRef 33.1 | Path = UloRef 43.1 | Operation = Int 1 |; 50)"}},
      {"BossesOnASketch",
       kBlock,
       {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
        L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,3,4 |; 21",
        L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 0.5 |; 22", L"NFxProfileCreateReq |; 23",
        LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "boss = 1 cm" | Operation = Int 3 | )"
        LR"(Bodies = UloRefVect 13.2 |; 24)",
        LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 30)",
        L"RQxPointReq | Position = DoubleVect 2 2 |; 31", L"RQxPointReq | Position = DoubleVect 5 4 |; 32",
        L"RQxPointReq | Position = DoubleVect 8 2 |; 33",
        L"Create Sketch Driven Pattern | Features = UloRefVect 25.1 | Sketch = UloRef 31.1 |; 40"}},
      {"Move",
       kBlock,
       {LR"(Create Move Bodies | Moved bodies = UloRefVect 13.2 | Move Count = Uint32 1 | )"
        LR"(Move Type0 = Uint32 0 | FreeDragOffset0 = StringVect "40 mm" "0 mm" "0 mm" |; 20)"}}};
  // More numbers to keep in step when a case changes: EmbossOnAStep picks z 4.3, the block's 4
  // plus a depth of 3 mm. LoftOnABlock picks z 7, 4 plus a rise of 3 cm, while LoftOverABlock
  // begins its loft at 4 + 3 = 7, clear of the block. DeletedFaces picks the middle of a 5 mm
  // chamfer, y 0.25 and z 3.75. In PatchOfCurvesAndAnEdge four points give three curves, 52.1 to
  // 52.3, which run between the ends of the edge at @5,0,4 and close the loop with it.
  // RuledSurface repeats its face once for each of its four edges.
  return kinds;
}
