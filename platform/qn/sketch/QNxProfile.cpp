/*
 * Builds profiles from sketch loops, from a loop round a face or from edges, and gets back from
 * the wires what they were built from. Sketch loops get a wire each; a face loop or a list of
 * edges shares a single QNxEdgeWire. Compute tells the two ways apart by whether there are matched
 * entities, and checks loops only if there are none.
 */
#include "qn/sketch/QNxProfile.h"


ULO_REGISTER(QNxProfileBase)
ULO_REGISTER(QNxProfile)
ULO_REGISTER(QNxProfile3d)
ULO_REGISTER(QNxLoopElementCollector)

static constexpr HWxSource Fail{"qn\\QNxProfile"};

QNxProfileBase::QNxProfileBase(const UloRef<QNxFragment>& fragment, bool mayBeOpen)
    : QNxWireDriver(fragment), wires_(QNx::Make<QNxWireSet>(fragment)), mayBeOpen_(mayBeOpen) {
  wires_->DependOn(this);
}

void QNxProfileBase::OnDelete() {
  if (wires_.Get()) {  // they may have gone first, with their fragment
    // The wires are reached through their set, so they go before it does.
    for (const UloRef<QNxWire>& wire : wires_->GetWires()) Ulo::Delete(wire);
  }
  Ulo::Delete(wires_.Get());
  QNxWireDriver::OnDelete();
}

HWxResult QNxProfileBase::Open() { return Fail(0xE00D0120, 104); }

QNxProfile::QNxProfile(const UloRef<QNxFragment>& fragment, const UloRef<QNxPlanarSketch>& sketch,
                       const std::vector<UloRef<QNxLoop>>& loops, bool mayBeOpen)
    : QNxProfileBase(fragment, mayBeOpen), sketch_(sketch) {
  AddLoops<QNxWire2d>(loops);
}

QNxProfile3d::QNxProfile3d(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxLoop3>>& loops,
                           bool mayBeOpen)
    : QNxProfileBase(fragment, mayBeOpen) {
  AddLoops<QNxWire3d>(loops);
}

QNxProfile3d::QNxProfile3d(const UloRef<QNxFragment>& fragment, const UloRef<QNxMatchedLoop>& loop)
    : QNxProfileBase(fragment, false) {
  // The collector links the loop to this profile, where the constructor from edges calls DependOn
  // itself.
  QNx::Make<QNxLoopElementCollector>(fragment, loop, UloRef<QNxNode>(this));
  AddWire(QNx::Make<QNxEdgeWire>(fragment, std::vector{UloRef<QNxMatchedEntity>(loop)}));
}

QNxProfile3d::QNxProfile3d(const UloRef<QNxFragment>& fragment, const std::vector<UloRef<QNxMatchedEdge>>& edges)
    : QNxProfileBase(fragment, true) {
  SetFlag(kFromFaceEdges);
  for (const UloRef<QNxMatchedEdge>& edge : edges) DependOn(edge);
  AddWire(QNx::Make<QNxEdgeWire>(fragment, std::vector<UloRef<QNxMatchedEntity>>(edges.begin(), edges.end())));
}

std::vector<UloRef<QNxMatchedEntity>> QNxProfile3d::GetEntities() const {
  // The first edge wire is enough, as a constructor adds no more than one. Profiles of sketch
  // loops have none and give an empty list.
  const auto wires = GetWireSet()->MembersOf<QNxEdgeWire>();
  return wires.empty() ? std::vector<UloRef<QNxMatchedEntity>>() : wires.front()->GetEntities();
}

UloRef<QNxSketch3d> QNxProfile3d::Get3dSketch() const {
  const std::vector<UloRef<QNxLoop3>> loops = GetLoops();
  // The first loop's sketch stands for the whole profile.
  return loops.empty() ? UloRef<QNxSketch3d>() : loops.front()->GetSketch();
}

UloRef<QNxMatchedLoop> QNxProfile3d::GetMatchedLoop() const {
  const std::vector<UloRef<QNxMatchedEntity>> entities = GetEntities();
  // The conversion also gives null when the first entity is an edge and not a loop.
  return UloRef<QNxMatchedLoop>(entities.empty() ? nullptr : entities.front());
}

std::vector<UloRef<QNxMatchedEdge>> QNxProfile3d::GetMatchedEdges() const {
  std::vector<UloRef<QNxMatchedEdge>> edges;
  for (const UloRef<QNxMatchedEntity>& entity : GetEntities()) {
    // Passes over a matched loop, so a profile made from one has no edges here.
    if (UloRef<QNxMatchedEdge> edge(entity); edge) edges.push_back(edge);
  }
  return edges;
}

// Whether the edges are still there shows when a feature looks for them in its step.
HWxResult QNxProfile3d::Compute(QNxComputeContext*) { return GetEntities().empty() ? Check(GetLoops()) : HWxResult(); }
