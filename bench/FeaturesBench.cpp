// A part of 200 mixed features is computed anew, beside the bare calls of the modeling kernel that make its bodies.
#include <benchmark/benchmark.h>
#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepGProp.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepOffsetAPI_MakeThickSolid.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeHalfSpace.hxx>
#include <GProp_GProps.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

#include <cmath>

#include "NewPart.h"
#include "Request/RebuildAllReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "zo/body/Measure.h"

namespace {

// The thirteen are two blocks, a cylinder, two combines, an extrusion, a taper, a thread, a split,
// a shell, a rib, a loft and a patch; planes, sketches and profiles are not counted. That makes
// 195 in all, which the benchmark names round to 200.
constexpr int kUnits = 15;  // of thirteen features each
// In radians, as the kernel takes it. Step 8 of UnitLines says the same as "2 deg"; if only one of
// them changes, the volumes in Rebuild no longer agree.
constexpr double kLean = 2 * M_PI / 180;

// A drafted block with a threaded hole and a boss, cut off at one end and shelled, to which a foot is joined. A rib
// stands across in it, and a loft on the foot, with a patch over its end.
std::vector<std::wstring> UnitLines(int unit) {
  // Numbers without a unit are centimetres, as in BareUnit: the 3 mm of the shell are 0.3 there. A
  // dimension changed here must be changed there too.
  std::vector<std::wstring> lines;
  // Steps are ten numbers apart and the last is 30, so unit 0 ends with 400 and unit 1 can start
  // at 500 without a clash.
  const int first = 100 + 400 * unit;
  // Blocks are 10 long and stand 15 apart along X, so the units never touch.
  const auto at = [&](double x) { return std::to_wstring(x + 15 * unit); };
  // A reference is the number of the step's line plus one, then which of its results is meant: in
  // unit 1, ref(5, 1) gives 500 + 50 + 1, so 551.1.
  const auto ref = [&](int step, int made) {
    return std::to_wstring(first + 10 * step + 1) + L"." + std::to_wstring(made);
  };
  const auto add = [&](int step, const std::wstring& line) {
    lines.push_back(L"[{C4E1D9A7-52B8-4F03-9E6A-7B1F0C3D8E24}#1] " + line + L" |; " +
                    std::to_wstring(first + 10 * step));
  };
  // Later steps go on naming the body by the block that began it, even after it has been cut,
  // shelled and joined.
  const std::wstring body = ref(0, 3);
  // A block is placed by its centre: 5,3,2 with the size 10 6 4 reaches from 0,0,0 to 10,6,4. The
  // cylinder below is placed by the middle of its base, so it runs from z = -0.5 to 4.5 and sticks
  // out of the block at both ends.
  add(0,
      LR"(RQxBaseCreateRequest | New Result Body = Bool true | Shape = String "Block" | Size = DoubleVect 10 6 4 | )"
      L"Position = Point3 " +
          at(5) + L",3,2");
  add(1,
      LR"(RQxBaseCreateRequest | New Result Body = Bool true | Shape = String "Cylinder" | Size = DoubleVect 1 5 | )"
      L"Position = Point3 " +
          at(3) + L",3,-0.5");
  // Operation 2 corresponds to BOPAlgo_CUT in BareUnit, and 3 in the later steps to BOPAlgo_FUSE.
  add(2, L"Create Combine | Blank Body = UloRef " + body + L" | Tool Bodies = UloRefVect " + ref(1, 3) +
             L" | Operation = Int 2 | Keep Tool Bodies = Bool false");
  // The circle and the profile name no sketch, so they depend on coming right after the line that
  // opens one.
  add(3, LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane")");
  add(4, L"RQxCircByCtrReq | Center = DoubleVect " + at(6) + L" 3 | Radius = Double 0.5");
  add(5, L"NFxProfileCreateReq");
  add(6, L"Create Extrusion | Profile = UloRef " + ref(5, 1) +
             LR"( | Distance = String "5 cm" | Operation = Int 3 | Bodies = UloRefVect )" + body);
  add(7, LR"(YLxGetVectorReq | Origin Axis = String "Z Axis")");
  // An @ picks a face or an edge by a point on it; 5,0,2 lies on the side at y = 0. The lean
  // starts from the XY plane, so the lower edge of that side stays in place.
  add(8, L"Create Taper Edge | Face Set = ENTITYVect @" + at(5) + L",0,2 | Draft Angle = String \"2 deg\" | " +
             L"Draft Vector = UloRef " + ref(7, 1) + LR"( | Origin FixedPlaneId = String "XY Plane")");
  // 4,3,2 is on the wall of the hole, which has its axis at 3,3 and the radius 1, fitting the 20
  // mm of M20. BareUnit has no thread, so the check in Rebuild holds only while this step leaves
  // the volume alone.
  add(9,
      L"Create Thread | Faces = ENTITYVect @" + at(4) +
          LR"(,3,2 | Display in Model = Bool true | Full Length = Bool true | Length = String "1 cm" | )"
          LR"(Offset = String "0 cm" | Flip = Bool false | ThreadInfo Type = Bool true | Thread Designation = String "M20x2.5" | )"
          LR"(Thread Class = String "6H")");
  add(10, LR"(PlaneOffsetPlaneReq | Origin Plane = String "YZ Plane" | Offset = String ")" + at(9) + L" cm\"");
  add(11,
      L"Create Split Feature | Split Method = Int 2 | Split Tool = Int 1 | Remove Direction Index = Bool true | "
      L"Work Plane = UloRef " +
          ref(10, 1) + L" | Split Blank Body = UloRef " + body);
  // 5,3,0 is on the underside, between the hole, which ends at x = 4, and the boss, which begins
  // at 5.5. The shell is therefore open below.
  add(12, L"Create Shell | Thickness = String \"3 mm\" | Type = Int 0 | Blank bodies = UloRefVect " + body +
              L" | RemovedFaces = ENTITYVect @" + at(5) +
              L",3,0 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect ");
  add(13,
      LR"(RQxBaseCreateRequest | New Result Body = Bool true | Shape = String "Block" | )"
      L"Size = DoubleVect 2 8 1 | Position = Point3 " +
          at(8) + L",3,4.5");
  add(14, L"Create Combine | Blank Body = UloRef " + body + L" | Tool Bodies = UloRefVect " + ref(13, 3) +
              L" | Operation = Int 3 | Keep Tool Bodies = Bool false");
  add(15, LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "1 cm")");
  add(16, L"RQxSketchOnWorkplaneReq | Plane = UloRef " + ref(15, 1));
  // The line ends short of the walls on both sides; the next step extends it. The 2 mm of the rib
  // are shared between its two sides, so it fills x = 7.4 to 7.6 like the wall in BareUnit.
  add(17, L"RQxPolylineReq | Points = DoubleVect " + at(7.5) + L" 2 " + at(7.5) + L" 4");
  add(18, LR"(RQxOpenProfileFromPathCreateReq | Depth = String "2 mm" | Extent = Int 2 | Extend = Bool true)");
  add(19, L"Create Rib | Profile = UloRef " + ref(18, 1) + L" | Solid body = UloRef " + body +
              LR"( | Thickness = String "2 mm" | Extent = String "0 mm" | Flip = Bool false | TwoWay = Bool true | )"
              LR"(Termination Type = Int 1 | Direction Type = Int 0)");
  std::wstring sections;
  for (const int end : {0, 1}) {
    // The sections take steps 20 to 23 and 24 to 27, so the loft that uses them comes at 28.
    const int step = 20 + 4 * end;
    const double half = end ? 0.25 : 0.5;
    std::wstring corners;
    // The first corner is repeated at the end to close the outline.
    for (const auto& [x, y] : {std::pair(-half, -half), {half, -half}, {half, half}, {-half, half}, {-half, -half}}) {
      corners += L' ' + at(8 + x) + L' ' + std::to_wstring(3 + y);
    }
    add(step, LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String ")" +
                  std::wstring(end ? L"7 cm\"" : L"5 cm\""));
    add(step + 1, L"RQxSketchOnWorkplaneReq | Plane = UloRef " + ref(step, 1));
    add(step + 2, L"RQxPolylineReq | Points = DoubleVect" + corners);
    add(step + 3, L"NFxProfileCreateReq");
    const std::wstring n = std::to_wstring(end);
    sections += L" | Profile" + n + L" = UloRef " + ref(step + 3, 1) + L" | TangentType" + n + L" = Int 0 | Weight" +
                n + L" = String \"0\" | Angle" + n + L" = String \"90 deg\"";
  }
  add(28, L"Create Loft Feature | Operation = Int 3 | Closed = Int 0 | NumSections = Int 2" + sections +
              L" | Modify ExistingBodies = UloRefVect " + body);
  // The middles of the four sides of the upper square, at z = 7. These edges exist only once the
  // loft is made.
  add(29, L"RQxFaceEdgesProfileRequest | Edges = ENTITYVect @" + at(8) + L",2.75,7 @" + at(8.25) + L",3,7 @" + at(8) +
              L",3.25,7 @" + at(7.75) + L",3,7");
  add(30, L"Create BoundaryPatch | Profile Type = Bool false | BoundaryPatch Profile = UloRef " + ref(29, 1));
  return lines;
}

// Runs one boolean operation; a cut takes the tool from the blank, so their order matters.
// Unifying then merges neighbouring faces that lie on the same surface. Without it the base of the
// boss could stay a face of its own in the underside, and FaceWhere, which returns a single face,
// would give the shell only part of what must be opened.
TopoDS_Shape Combine(BOPAlgo_Operation operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
  TopTools_ListOfShape blanks, tools;
  blanks.Append(blank);
  tools.Append(tool);
  BRepAlgoAPI_BooleanOperation boolean;
  boolean.SetOperation(operation);
  boolean.SetArguments(blanks);
  boolean.SetTools(tools);
  boolean.Build();
  ShapeUpgrade_UnifySameDomain unify(boolean.Shape());
  unify.Build();
  return unify.Shape();
}

// Gives the first face whose centre of area is accepted, or a null face if there is none. The test
// sees only the centre, so it has to fit a single face of the shape.
TopoDS_Face FaceWhere(const TopoDS_Shape& shape, const std::function<bool(const gp_Pnt&)>& accepts) {
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    GProp_GProps properties;
    BRepGProp::SurfaceProperties(face.Current(), properties);
    if (accepts(properties.CentreOfMass())) return TopoDS::Face(face.Current());
  }
  return {};
}

// The piece of the wall that lies between the walls of the body.
TopoDS_Shape BareRib(const TopoDS_Shape& body, const TopoDS_Shape& wall, const gp_Pnt& middle) {
  // What is left of the wall falls apart into the piece in the cavity and what lies outside the
  // body. The outer part reaches up to z = 21, so its centre is far more than 1 from the middle
  // given. A null shape is returned if no piece is near.
  for (TopExp_Explorer piece(Combine(BOPAlgo_CUT, wall, body), TopAbs_SOLID); piece.More(); piece.Next()) {
    GProp_GProps properties;
    BRepGProp::VolumeProperties(piece.Current(), properties);
    if (properties.CentreOfMass().Distance(middle) < 1) return piece.Current();
  }
  return {};
}

TopoDS_Wire Square(const gp_Pnt& middle, double half) {
  BRepBuilderAPI_MakePolygon square;
  for (const auto& [x, y] : {std::pair(-half, -half), {half, -half}, {half, half}, {-half, half}}) {
    square.Add(middle.Translated({x, y, 0}));
  }
  square.Close();
  return square.Wire();
}

// Makes the solid of UnitLines in the same order and with the same dimensions, but by direct
// kernel calls. Each stage works on the result of the one before, since the faces to lean and to
// remove are looked up in the current shape.
TopoDS_Shape BareUnit(int unit) {
  const auto at = [&](double x, double y, double z) { return gp_Pnt(15 * unit + x, y, z); };
  const TopoDS_Shape hole = BRepPrimAPI_MakeCylinder(gp_Ax2(at(3, 3, -0.5), gp::DZ()), 1, 5);
  TopoDS_Shape body = Combine(BOPAlgo_CUT, BRepPrimAPI_MakeBox(at(0, 0, 0), 10, 6, 4), hole);
  body = Combine(BOPAlgo_FUSE, body, BRepPrimAPI_MakeCylinder(gp_Ax2(at(6, 3, 0), gp::DZ()), 0.5, 5));
  BRepOffsetAPI_DraftAngle draft(body);
  // The plane z = 0 is where the leaning face keeps its place; at the top, 4 higher, it has moved
  // by 4 * tan(2°), about 0.14.
  draft.Add(FaceWhere(body, [](const gp_Pnt& middle) { return std::abs(middle.Y()) < 1e-6; }), gp::DZ(), kLean,
            gp_Pln(at(0, 0, 0), gp::DZ()));
  draft.Build();
  const TopoDS_Face plane = BRepBuilderAPI_MakeFace(gp_Pln(at(9, 0, 0), gp::DX()));
  // The point at x = 20 tells which side of the plane is solid, so all beyond x = 9 is cut away.
  body = Combine(BOPAlgo_CUT, draft.Shape(), BRepPrimAPI_MakeHalfSpace(plane, at(20, 0, 0)).Solid());
  TopTools_ListOfShape removed;
  removed.Append(FaceWhere(body, [](const gp_Pnt& middle) { return std::abs(middle.Z()) < 1e-6; }));
  BRepOffsetAPI_MakeThickSolid shell;
  // A negative offset puts the walls inside the body, so the outer dimensions stay.
  shell.MakeThickSolidByJoin(body, removed, -0.3, 1e-6, BRepOffset_Skin, false, false, GeomAbs_Intersection);
  body = Combine(BOPAlgo_FUSE, shell.Shape(), BRepPrimAPI_MakeBox(at(7, -1, 4), 2, 8, 1));
  // Far larger than the body in Y and upwards, so that the body itself trims it. The lower side at
  // z = 1 is the sketch plane of the rib.
  const TopoDS_Shape wall = BRepPrimAPI_MakeBox(at(7.4, -20, 1), 0.2, 50, 20);
  body = Combine(BOPAlgo_FUSE, body, BareRib(body, wall, at(7.5, 3, 2.3)));
  const TopoDS_Wire end = Square(at(8, 3, 7), 0.25);
  BRepOffsetAPI_ThruSections loft(true, true);
  loft.AddWire(Square(at(8, 3, 5), 0.5));
  loft.AddWire(end);
  loft.Build();
  // The patch is no part of the solid returned; it is made here only so that its cost counts.
  benchmark::DoNotOptimize(BRepBuilderAPI_MakeFace(end, true).Shape());
  return Combine(BOPAlgo_FUSE, body, loft.Shape());
}

double VolumeOf(const TopoDS_Shape& shape) {
  GProp_GProps properties;
  BRepGProp::VolumeProperties(shape, properties);
  return properties.Mass();
}

// Replays all units into one part and times complete rebuilds of it. The volume is checked after
// the loop, outside the measured time.
void Rebuild(benchmark::State& state) {
  NewPart part;
  for (int unit = 0; unit < kUnits; ++unit) {
    const HWxResult made = SVxUtil::GetTranscriptMgr()->ReplayLines(UnitLines(unit), part.operator->());
    if (!made.IsOk()) return state.SkipWithError("the part was not made");
  }
  for (auto _ : state) {
    if (!part->ProcessChangeRequest(new KVxRebuildAllRequest(part->GetPart())).IsOk()) {
      return state.SkipWithError("the part was not computed");
    }
  }
  double volume = 0;
  for (const UloRef<QNxBody>& body : part->GetPart()->GetBodies()) {
    zox::Measures measures;
    if (body->IsLeft() && zox::Measure(*body->Present(), measures).IsOk()) volume += measures.volume;
  }
  // One bare unit can stand for all, as they differ only by a shift along X. The difference is
  // relative to the whole volume, and the patches must add nothing to it.
  const bool isSame = std::abs(volume / (kUnits * VolumeOf(BareUnit(0))) - 1) < 1e-9;
  if (!isSame) state.SkipWithError("the kernel makes another body");
}
BENCHMARK(Rebuild)->Name("Features/rebuild 200/ours")->Iterations(5)->Unit(benchmark::kMillisecond);

void RebuildBare(benchmark::State& state) {
  for (auto _ : state) {
    for (int unit = 0; unit < kUnits; ++unit) benchmark::DoNotOptimize(BareUnit(unit));
  }
}
BENCHMARK(RebuildBare)->Name("Features/rebuild 200/peer")->Iterations(5)->Unit(benchmark::kMillisecond);

// One body, as in most real parts: a plate with holes, pockets and bosses. The kernel alone cuts them one by one.
constexpr int kRow = 20;
// In centimetres: the distance between places, the radius of holes and bosses, the side of a
// pocket and the thickness of the plate.
constexpr double kStep = 3, kRadius = 0.5, kWidth = 1.6, kPlate = 4;

// Fills rows of 20, each place in the middle of its cell: number 23 is column 3 of row 1, so x = 3
// * 3.5 = 10.5 and y = 3 * 1.5 = 4.5.
gp_Pnt PlaceOf(int number) { return {kStep * (number % kRow + 0.5), kStep * (number / kRow + 0.5), 0}; }

std::vector<std::wstring> PlateLines(int count) {
  std::vector<std::wstring> lines;
  const auto add = [&](const std::wstring& line, int number) {
    lines.push_back(L"[{C4E1D9A7-52B8-4F03-9E6A-7B1F0C3D8E24}#1] " + line + L" |; " + std::to_wstring(number));
  };
  const auto text = [](double value) { return std::to_wstring(value); };
  // The count should be a multiple of 20: the length grows with the count, not with whole rows, so
  // a row begun would hang over the edge.
  const double width = kStep * kRow, length = kStep * count / kRow;
  add(LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect )" + text(width) + L' ' + text(length) +
          L" 4 | Position = Point3 " + text(width / 2) + L',' + text(length / 2) + L",2",
      100);
  for (int i = 0; i < count; ++i) {
    const int first = 200 + 10 * i;
    // Numbers within a feature are adjacent, so ref(2) is the profile made by line first + 2,
    // although the extrusion's own line has the number first + 3 that appears in it.
    const auto ref = [&](int step) { return std::to_wstring(first + step + 1) + L".1"; };
    const gp_Pnt at = PlaceOf(i);
    const double low = at.X() - kWidth / 2, high = at.X() + kWidth / 2, front = at.Y() - kWidth / 2,
                 back = at.Y() + kWidth / 2;
    add(LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane")", first);
    if (i % 3 == 1) {
      std::wstring points;
      for (const double value : {low, front, high, front, high, back, low, back, low, front})
        points += L' ' + text(value);
      add(L"RQxPolylineReq | Points = DoubleVect" + points, first + 1);
    } else {
      add(L"RQxCircByCtrReq | Center = DoubleVect " + text(at.X()) + L' ' + text(at.Y()) + L" | Radius = Double " +
              text(kRadius),
          first + 1);
    }
    add(L"NFxProfileCreateReq", first + 2);
    // In turn a hole through the plate of 40 mm, a pocket 20 mm deep and a boss that rises 20 mm
    // above it. All start from the XY plane, the underside of the plate. The order must match the
    // cases in BarePlate.
    const wchar_t* how[] = {LR"( | Distance = String "50 mm" | Operation = Int 2 | )",
                            LR"( | Distance = String "20 mm" | Operation = Int 2 | )",
                            LR"( | Distance = String "60 mm" | Operation = Int 3 | )"};
    add(L"Create Extrusion | Profile = UloRef " + ref(2) + how[i % 3] + L"Bodies = UloRefVect 101.3", first + 3);
  }
  return lines;
}

// The solid of PlateLines, with one boolean operation for each feature on the plate as it stands
// so far.
TopoDS_Shape BarePlate(int count) {
  TopoDS_Shape plate = BRepPrimAPI_MakeBox(gp_Pnt(0, 0, 0), kStep * kRow, kStep * count / kRow, kPlate);
  for (int i = 0; i < count; ++i) {
    const gp_Pnt at = PlaceOf(i), corner = at.Translated({-kWidth / 2, -kWidth / 2, 0});
    const gp_Ax2 axis(at, gp::DZ());
    if (i % 3 == 0) plate = Combine(BOPAlgo_CUT, plate, BRepPrimAPI_MakeCylinder(axis, kRadius, 5));
    if (i % 3 == 1) plate = Combine(BOPAlgo_CUT, plate, BRepPrimAPI_MakeBox(corner, kWidth, kWidth, 2));
    if (i % 3 == 2) plate = Combine(BOPAlgo_FUSE, plate, BRepPrimAPI_MakeCylinder(axis, kRadius, 6));
  }
  return plate;
}

// All, or a dimension of the feature at a place, which gets another value or keeps it.
void RebuildPlate(benchmark::State& state, int count, int changed, bool differs) {
  NewPart part;
  if (!SVxUtil::GetTranscriptMgr()->ReplayLines(PlateLines(count), part.operator->()).IsOk()) {
    return state.SkipWithError("the part was not made");
  }
  const UloRef<QNxPart> model = part->GetPart();
  bool isLonger = false;
  for (auto _ : state) {
    // A negative place asks for a complete rebuild; differs has no effect then.
    if (changed < 0) {
      if (!part->ProcessChangeRequest(new KVxRebuildAllRequest(model)).IsOk()) state.SkipWithError("not computed");
      continue;
    }
    // The feature at this place must be an extrusion, as its distance is read.
    const auto depth = model->GetAllFeatures()[changed]->State<QNxReal>(QNxExtrusionState::kDistance);
    isLonger = !isLonger;
    // Longer and shorter take turns, so the value does not drift: 50 mm becomes 52.5 and then 50
    // again. If it is not to differ, the same value is set and the update still runs.
    depth->SetValue(depth->GetValue() * (differs ? (isLonger ? 1.05 : 1 / 1.05) : 1));
    if (!model->UpdateComponent(false, nullptr).IsOk()) state.SkipWithError("not computed");
  }
}

void RebuildPlateBare(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(BarePlate(200));
}
BENCHMARK(RebuildPlateBare)->Name("Features/one body 200/peer")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RebuildPlate, all, 200, -1, true)
    ->Name("Features/one body 200/ours")
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);
// Has no "/ours" in its name, so it gets no ratio; it is to be read beside the 200 above.
BENCHMARK_CAPTURE(RebuildPlate, twice, 400, -1, true)
    ->Name("Features/one body 400")
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);
// Place 10 has nearly all other features after it, place 190 in the next case only a few.
BENCHMARK_CAPTURE(RebuildPlate, early, 200, 10, true)
    ->Name("Features/one body 200, early")
    ->Iterations(4)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RebuildPlate, late, 200, 190, true)
    ->Name("Features/one body 200, late")
    ->Iterations(4)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RebuildPlate, same, 200, 10, false)
    ->Name("Features/one body 200, no effect")
    ->Iterations(4)
    ->Unit(benchmark::kMillisecond);

}  // namespace
