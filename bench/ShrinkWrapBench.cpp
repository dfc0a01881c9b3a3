// The bodies of an assembly become simple: 1,000 different ones, beside the kernel's own removal of faces, and 1,000
// occurrences of ten parts that a part takes over.
#include <benchmark/benchmark.h>
#include <tbb/parallel_for.h>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Defeaturing.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepGProp.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <GProp_GProps.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>

#include <cmath>
#include <filesystem>

#include "Main/ShrinkWrap/Simplify.h"
#include "NewPart.h"
#include "Request/ShrinkWrapReq.h"
#include "others/oq/OQxAssmDoc.h"
#include "others/oq/OQxRequests.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/Bodies.h"
#include "zo/Fillet.h"
#include "zo/Measure.h"
#include "zo/Operations.h"

namespace {

constexpr int kBodies = 1000, kBare = 10, kParts = 10;
constexpr double kRadius = 0.3, kHole = 0.4;

// A plate with four holes whose upright edges are rounded. No two are as long.
double LengthOf(int number) { return 6 + number * 0.002; }

zox::TopologyPtr Plate(int number) {
  const double length = LengthOf(number);
  zox::TopologyPtr plate;
  if (!zox::MakeCuboid(1, length, 4, 1, plate).IsOk()) std::abort();
  zox::FilletEdges upright{{}, kRadius};
  for (std::uint32_t edge = 0; edge < plate->Edges().size(); ++edge) {
    const BBox box = zox::BoxOf(*plate, zox::EntityKind::Edge, edge);
    if (box.Max().z - box.Min().z > 0.5) upright.edges.push_back(edge);
  }
  std::vector<zox::TopologyPtr> holes(4);
  for (int i = 0; i < 4; ++i) {
    const WrgPoint3d at{(i % 2 ? 0.3 : -0.3) * length, i < 2 ? 1.0 : -1.0, -1};
    if (!zox::MakeCylinder(static_cast<zox::FeatureId>(i + 2), kHole, 2, holes[static_cast<size_t>(i)], at).IsOk())
      std::abort();
  }
  if (!zox::Fillet(6, *plate, {&upright, 1}, plate).IsOk() ||
      !zox::Combine(7, zox::EBoolean::Subtract, *plate, holes, plate).IsOk())
    std::abort();
  return plate;
}

ShrinkWrapOptions Everything() {
  constexpr ShrinkWrapOptions::Limit any{.isOn = true};
  return {.holes = any, .rounds = any, .chamfers = any, .cutLoops = any};
}

void SimplifyBodies(benchmark::State& state) {
  std::vector<SourceBody> plates(kBodies);
  tbb::parallel_for(0, kBodies, [&](int i) {
    plates[static_cast<size_t>(i)] = {{}, {static_cast<uint32_t>(i + 1)}, OWx::eSolid, {}, Plate(i), {}};
  });
  std::vector<SourceBody> bodies;
  for (auto _ : state) {
    bodies = plates;
    if (!Simplify(bodies, Everything()).IsOk()) return state.SkipWithError("the bodies were not simplified");
  }
  for (int i = 0; i < kBodies; ++i) {
    zox::Measures measures;
    const bool isMeasured = zox::Measure(*bodies[static_cast<size_t>(i)].shape, measures).IsOk();
    if (!isMeasured || std::abs(measures.volume - 4 * LengthOf(i)) > 1e-6) state.SkipWithError("a detail stayed");
  }
  state.SetItemsProcessed(state.iterations() * kBodies);
}
BENCHMARK(SimplifyBodies)->Name("Shrink-wrap/1000 bodies/ours")->Unit(benchmark::kMillisecond)->UseRealTime();

TopoDS_Shape BarePlate(int number) {
  const double length = LengthOf(number);
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(length, 4, 1).Shape();
  BRepFilletAPI_MakeFillet round(block);
  for (TopExp_Explorer edge(block, TopAbs_EDGE); edge.More(); edge.Next()) {
    GProp_GProps line;
    BRepGProp::LinearProperties(edge.Current(), line);
    if (std::abs(line.Mass() - 1) < 1e-6) round.Add(kRadius, TopoDS::Edge(edge.Current()));
  }
  TopoDS_Shape plate = round.Shape();
  for (int i = 0; i < 4; ++i) {
    const gp_Ax2 at(gp_Pnt((i % 2 ? 0.8 : 0.2) * length, i < 2 ? 1 : 3, -1), gp::DZ());
    plate = BRepAlgoAPI_Cut(plate, BRepPrimAPI_MakeCylinder(at, kHole, 3)).Shape();
  }
  return plate;
}

// All round faces go.
void DefeatureBare(benchmark::State& state) {
  std::vector<TopoDS_Shape> plates;
  for (int i = 0; i < kBare; ++i) plates.push_back(BarePlate(i));
  for (auto _ : state) {
    tbb::parallel_for(size_t{0}, plates.size(), [&](size_t i) {
      BRepAlgoAPI_Defeaturing heal;
      heal.SetShape(plates[i]);
      for (TopExp_Explorer face(plates[i], TopAbs_FACE); face.More(); face.Next()) {
        const BRepAdaptor_Surface surface(TopoDS::Face(face.Current()), false);
        if (surface.GetType() == GeomAbs_Cylinder) heal.AddFaceToRemove(face.Current());
      }
      heal.Build();
      benchmark::DoNotOptimize(heal.Shape());
    });
  }
  state.SetItemsProcessed(state.iterations() * kBare);
}
BENCHMARK(DefeatureBare)->Name("Shrink-wrap/10 bodies/peer")->Unit(benchmark::kMillisecond)->UseRealTime();

// Files of ten plates and of an assembly that has each of them 100 times
class Files {
 public:
  Files() {
    std::filesystem::create_directories(folder_);
    GZxDocManager& documents = *SVxUtil::GetDocManager();
    for (int i = 0; i < kParts; ++i) {
      NewPart part;
      const ZOxBODY plate = zox::make_body(Plate(i));
      const bool isMade = part->ProcessChangeRequest(new RQxBaseCreateRequest(plate, part->GetPart(), true)).IsOk();
      if (!isMade || !part->Save(PartFile(i), GZxSceneDoc::E_Save).IsOk()) std::abort();
    }
    GZxSceneDoc* assembly = documents.NewDocument(documents.GetDocTemplate(GZxDocManager::kAssemblyTemplate));
    for (int i = 0; i < kBodies; ++i) {
      const WrgMatrix3d place = WrgMatrix3d::translation({10.0 * (i % 40), 5.0 * (i / 40), 0});
      if (!assembly->ProcessChangeRequest(new OQxInsertComponentRequest(PartFile(i % kParts), place)).IsOk())
        std::abort();
    }
    if (!assembly->Save(Assembly(), GZxSceneDoc::E_Save).IsOk()) std::abort();
    assembly->SetQuiet(true);
    documents.CloseDocument(assembly);
  }
  Files(const Files&) = delete;
  Files& operator=(const Files&) = delete;
  ~Files() { std::filesystem::remove_all(folder_); }

  std::wstring Assembly() const { return (folder_ / "all.vqa").wstring(); }

 private:
  std::wstring PartFile(int number) const { return (folder_ / (std::to_string(number) + ".vqe")).wstring(); }

  std::filesystem::path folder_ = std::filesystem::temp_directory_path() / "kelvo-shrink-wrap-bench";
};

void WrapAssembly(benchmark::State& state) {
  NewPart part;
  const Files files;
  const GZxBorrowedDocument open(files.Assembly());
  for (auto _ : state) {
    if (!part->ProcessChangeRequest(new KVxShrinkWrapRequest(files.Assembly(), Everything())).IsOk())
      return state.SkipWithError("the part took nothing over");
    state.PauseTiming();
    if (part->GetPart()->GetSolidBodies().size() != kBodies || !part->Undo()) return state.SkipWithError("not all");
    state.ResumeTiming();
  }
}
BENCHMARK(WrapAssembly)->Name("Shrink-wrap/1000 occurrences/ours")->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
