// The bodies of an assembly become simple: 1,000 different ones, beside the kernel's own removal of faces, and 1,000
// occurrences of ten parts that a part takes over.
#include <benchmark/benchmark.h>
#include <tbb/global_control.h>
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
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/edges/Chamfer.h"
#include "zo/edges/Fillet.h"
#include "zo/entities/Bodies.h"

namespace {

// 1,000 occurrences of ten parts give each part 100. Plate and BarePlate share the radii of
// corners and holes, so both kernels work on the same shape.
constexpr int kBodies = 1000, kBare = 10, kParts = 10;
constexpr double kRadius = 0.3, kHole = 0.4;

void Must(const HWxResult& result) {
  if (!result.IsOk()) std::abort();
}

// A body while it is made, with its details or without them
class Making {
 public:
  Making(bool isPlain, double x, double y, double z) : isPlain_(isPlain) {
    Must(zox::MakeCuboid(Next(), x, y, z, body_));
  }
  Making(bool isPlain, double radius, double height) : isPlain_(isPlain) {
    Must(zox::MakeCylinder(Next(), radius, height, body_));
  }

  // Both forms of Add ignore isPlain_, since a boss or a wall belongs to the wanted shape. Drill,
  // Pocket, Round and Bevel make details and leave a plain body as it is, which so becomes the
  // expected result of simplifying its twin.
  void Add(double radius, double height, double z) { Combine(zox::EBoolean::Unite, Rod(radius, height, {0, 0, z})); }
  void Add(double x, double y, double z, const WrgPoint3d& middle) {
    Combine(zox::EBoolean::Unite, Cuboid(x, y, z, middle));
  }
  // The rod is 9 long, so from z = -1 it reaches 8. The highest body drilled here, the bracket,
  // ends at 3.75, and each hole goes right through.
  void Drill(double radius, const WrgPoint3d& from) {
    if (!isPlain_) Combine(zox::EBoolean::Subtract, Rod(radius, 9, from));
  }
  void Pocket(double x, double y, double z, const WrgPoint3d& middle) {
    if (!isPlain_) Combine(zox::EBoolean::Subtract, Cuboid(x, y, z, middle));
  }
  // Edges with a box that is wanted
  template <class Test>
  void Round(double radius, const Test& test) {
    // The search looks at the body as it is at this call, because the edge numbers it returns are
    // indices into that body, and the next operation replaces body_.
    const zox::FilletEdges edges{Find(test), radius};
    if (!isPlain_) Must(zox::Fillet(Next(), *body_, {&edges, 1}, body_));
  }
  template <class Test>
  void Bevel(double distance, const Test& test) {
    const zox::ChamferEdges edges{Find(test), distance};
    if (!isPlain_) Must(zox::Chamfer(Next(), *body_, {&edges, 1}, body_));
  }
  const zox::TopologyPtr& Body() const { return body_; }

 private:
  // Counts before it returns, so the first name is 1. Tools take names too: in Drill the rod gets
  // its name before the subtraction gets the next one.
  zox::FeatureName Next() { return ++feature_; }
  zox::TopologyPtr Rod(double radius, double height, const WrgPoint3d& from) {
    zox::TopologyPtr rod;
    Must(zox::MakeCylinder(Next(), radius, height, rod, from));
    return rod;
  }
  zox::TopologyPtr Cuboid(double x, double y, double z, const WrgPoint3d& middle) {
    zox::TopologyPtr cuboid;
    Must(zox::MakeCuboid(Next(), x, y, z, cuboid, middle));
    return cuboid;
  }
  void Combine(zox::EBoolean operation, const zox::TopologyPtr& tool) {
    Must(zox::Combine(Next(), operation, *body_, {&tool, 1}, body_));
  }
  template <class Test>
  std::vector<std::uint32_t> Find(const Test& test) const {
    std::vector<std::uint32_t> edges;
    for (std::uint32_t edge = 0; edge < body_->Edges().size(); ++edge) {
      if (test(zox::BoxOf(*body_, zox::EntityKind::Edge, edge))) edges.push_back(edge);
    }
    return edges;
  }

  bool isPlain_;
  zox::FeatureName feature_ = 0;
  zox::TopologyPtr body_;
};

bool IsUpright(const BBox& edge) { return edge.Max().z - edge.Min().z > 0.5 && edge.Max().x - edge.Min().x < 1e-3; }
auto IsAt(double z) {
  return [z](const BBox& edge) { return std::abs(edge.Min().z - z) < 1e-3 && std::abs(edge.Max().z - z) < 1e-3; };
}

// What assemblies consist of, with 4 to 27 faces. No two numbers give the same.
zox::TopologyPtr Plate(int number, bool isPlain = false) {
  const double length = 6 + number * 0.002;
  Making plate(isPlain, length, 4, 1);
  plate.Round(kRadius, IsUpright);
  for (const double x : {-0.3, 0.3}) {
    for (const double y : {-1.0, 1.0}) plate.Drill(kHole, {x * length, y, -1});
  }
  return plate.Body();
}
zox::TopologyPtr Washer(int number, bool isPlain) {
  Making washer(isPlain, 1 + number * 0.001, 0.3);
  washer.Drill(0.5, {0, 0, -1});
  return washer.Body();
}
zox::TopologyPtr Bolt(int number, bool isPlain) {
  const double length = 4 + number * 0.002;
  Making bolt(isPlain, 0.5, length);
  bolt.Bevel(0.1, IsAt(0));
  bolt.Add(1, 0.7, length);
  // The box is centred on the top of the head, so half of its height of 0.8 stays outside and the
  // socket is 0.4 deep in a head of 0.7.
  bolt.Pocket(0.6, 0.6, 0.8, {0, 0, length + 0.7});
  return bolt.Body();
}
zox::TopologyPtr Shaft(int number, bool isPlain) {
  const double length = 4 + number * 0.002;
  Making shaft(isPlain, 1, length);
  shaft.Add(1.4, 6, length);
  shaft.Add(0.8, 3, length + 6);
  shaft.Bevel(0.1, IsAt(0));
  shaft.Bevel(0.1, IsAt(length + 9));
  shaft.Pocket(0.6, 1, 3, {0, 1.5, length + 3});
  return shaft.Body();
}
zox::TopologyPtr Flange(int number, bool isPlain) {
  Making flange(isPlain, 4 + number * 0.002, 0.8);
  flange.Add(2, 3, 0);
  // Two circles lie at z = 0.8: the foot of the hub, which reaches x = 2, and the rim of the disc,
  // which reaches 4 or more. The limit of 2.1 takes only the first.
  flange.Round(0.3, [](const BBox& edge) { return IsAt(0.8)(edge) && edge.Max().x < 2.1; });
  flange.Drill(1.2, {0, 0, -1});
  for (int i = 0; i < 8; ++i) flange.Drill(0.3, {3 * std::cos(i * M_PI / 4), 3 * std::sin(i * M_PI / 4), -1});
  return flange.Body();
}
zox::TopologyPtr Bracket(int number, bool isPlain) {
  const double length = 5 + number * 0.002;
  Making bracket(isPlain, length, 3, 0.5);
  bracket.Add(0.5, 3, 4, {0.25 - length / 2, 0, 1.75});
  // The inner corner lies at x = 0.5 - length / 2, just under the limit: -2 against -1.9 for a
  // length of 5. The edges along the sides of the base reach its free end and fail the test.
  bracket.Round(0.4, [&](const BBox& edge) { return IsAt(0.25)(edge) && edge.Max().x < 0.6 - length / 2; });
  // The two corners of the free end are 0.5 high, which isn't more than the 0.5 that IsUpright
  // asks for, so they have a test of their own: at the end in x and without extent in y.
  bracket.Round(
      0.5, [&](const BBox& edge) { return edge.Min().x > length / 2 - 1e-3 && edge.Max().y - edge.Min().y < 1e-3; });
  for (const double y : {-0.8, 0.8}) bracket.Drill(0.25, {1, y, -1});
  return bracket.Body();
}
zox::TopologyPtr Housing(int number, bool isPlain) {
  const double length = 10 + number * 0.002;
  Making housing(isPlain, length, 8, 2);
  housing.Round(0.8, IsUpright);
  housing.Pocket(length - 2.4, 5.6, 3, {0, 0, 1});
  // By now the rounded outside has upright edges too. With a length of 10 they lie 4.2 or more
  // from the middle in x, the corners of the pocket 3.8, and the limit of 4 parts them.
  housing.Round(0.4, [&](const BBox& edge) {
    return IsUpright(edge) && edge.Max().x < length / 2 - 1 && edge.Min().x > 1 - length / 2;
  });
  for (const double x : {-0.5, 0.5}) {
    for (const double y : {-3.4, 3.4}) housing.Drill(0.2, {x * (length - 1.2), y, -2});
  }
  housing.Drill(0.5, {0, 0, -2});
  return housing.Body();
}

zox::TopologyPtr Body(int number, bool isPlain = false) {
  // The number chooses both the kind and the size: 0 and 7 are plates, 6 and 6.014 long. It must
  // not be negative, since it becomes an unsigned index.
  constexpr zox::TopologyPtr (*kinds[])(int, bool) = {Plate, Washer, Bolt, Shaft, Flange, Bracket, Housing};
  return kinds[static_cast<size_t>(number) % std::size(kinds)](number, isPlain);
}

ShrinkWrapOptions Everything() {
  constexpr ShrinkWrapOptions::Limit any{.isOn = true};
  return {.holes = any, .rounds = any, .chamfers = any, .cutLoops = any};
}

double VolumeOf(const zox::TopologyPtr& body) {
  zox::Measures measures;
  Must(zox::Measure(*body, measures));
  return measures.volume;
}

// In as many threads as the range says
void SimplifyBodies(benchmark::State& state) {
  std::vector<SourceBody> details(kBodies);
  std::vector<double> volumes(kBodies);
  // Each index writes only its own two elements, so the threads need no lock. The plain twin gives
  // the volume that simplifying must arrive at.
  tbb::parallel_for(0, kBodies, [&](int i) {
    const auto at = static_cast<size_t>(i);
    details[at] = {{}, {static_cast<uint32_t>(i + 1)}, OWx::eSolid, {}, Body(i), {}};
    volumes[at] = VolumeOf(Body(i, true));
  });
  // Comes after the bodies are made, so that the limit holds for the measured work but doesn't
  // slow the preparation.
  const tbb::global_control threads(tbb::global_control::max_allowed_parallelism, static_cast<size_t>(state.range(0)));
  std::vector<SourceBody> bodies;
  for (auto _ : state) {
    // Simplify changes the list it is given, so each round starts from a fresh copy of the
    // detailed bodies. The copying is part of the measured time.
    bodies = details;
    if (!Simplify(bodies, Everything()).IsOk()) return state.SkipWithError("the bodies were not simplified");
  }
  // Checks the result of the last round, outside of the timing. It relies on the bodies keeping
  // their order, as volumes[i] belongs to number i.
  for (size_t i = 0; i < kBodies; ++i) {
    if (std::abs(VolumeOf(bodies[i].shape) - volumes[i]) > 1e-6) state.SkipWithError("a detail stayed");
  }
  state.SetItemsProcessed(state.iterations() * kBodies);
}
BENCHMARK(SimplifyBodies)
    ->Name("Shrink-wrap/1000 bodies/ours")
    ->Arg(1)
    ->Arg(4)
    ->Arg(8)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

TopoDS_Shape BarePlate(int number) {
  const double length = 6 + number * 0.002;
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(length, 4, 1).Shape();
  BRepFilletAPI_MakeFillet round(block);
  for (TopExp_Explorer edge(block, TopAbs_EDGE); edge.More(); edge.Next()) {
    GProp_GProps line;
    BRepGProp::LinearProperties(edge.Current(), line);
    // The mass of a line is its length here. Only the upright edges are 1 long; the others are 4
    // or at least 6.
    if (std::abs(line.Mass() - 1) < 1e-6) round.Add(kRadius, TopoDS::Edge(edge.Current()));
  }
  TopoDS_Shape plate = round.Shape();
  for (int i = 0; i < 4; ++i) {
    // This box starts at the origin instead of being centred, so 0.2 and 0.8 of the length and y =
    // 1 and 3 are the same places as in Plate. The cylinder goes from z = -1 to 2, through a plate
    // from 0 to 1.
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
        // The false leaves out the bounds of the face, which the type of its surface doesn't
        // depend on. Cylinders are the four rounded corners and the four holes, so eight faces of
        // a plate are to go.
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
      // Rows of 40, 10 apart in x and 5 in y, keep plates of at most 6.018 by 4 from touching.
      // Occurrence 41 goes to x = 10, y = 5 and is of part 1.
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
  // Declared before open and so destroyed after it: the folder is removed only when open is gone.
  const Files files;
  const GZxBorrowedDocument open(files.Assembly());
  for (auto _ : state) {
    if (!part->ProcessChangeRequest(new KVxShrinkWrapRequest(files.Assembly(), Everything())).IsOk())
      return state.SkipWithError("the part took nothing over");
    state.PauseTiming();
    // Undo takes the bodies away again, so that each round starts with the same part. Neither it
    // nor the count is timed.
    if (part->GetPart()->GetSolidBodies().size() != kBodies || !part->Undo()) return state.SkipWithError("not all");
    state.ResumeTiming();
  }
}
BENCHMARK(WrapAssembly)->Name("Shrink-wrap/1000 occurrences/ours")->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
