#include "qn/feature/QNxStateSets.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"

ULO_REGISTER(QNxSet)
ULO_REGISTER(QNxStateRow)
ULO_REGISTER(QNxStateCollector)
ULO_REGISTER(QNxBoundaryStateCollector)
ULO_REGISTER(QNxGuideRailStateCollector)
ULO_REGISTER(QNxBodyStateSet)
ULO_REGISTER(QNxThicknessOverride)
ULO_REGISTER(QNxEdgeFaceSet)

#define SET(Class, Member, Getter) \
  ULO_REGISTER(Class)              \
  std::vector<UloRef<Member>> Class::Getter() const { return MembersOf<Member>(); }
#include "qn/node/QNxSetKinds.def"
#undef SET

UloRef<QNxStateCollector> QNxSet::GetCollector() const {
  for (const UloRef<QNxNode>& input : Inputs()) {
    if (UloRef<QNxStateCollector> collector(input); collector) return collector;
  }
  return {};
}

void QNxSet::Add(const UloRef<QNxNode>& member) {
  if (member && !held_.Contains(member)) held_.Append(member);
}

void QNxSet::Collect(const std::vector<UloRef<QNxNode>>& members) {
  UloRef<QNxStateCollector> collector = GetCollector();
  if (!collector) collector = QNx::Make<QNxStateCollector>(GetFragment(), UloRef<QNxState>(this));
  collector->RemoveAll();
  for (const UloRef<QNxNode>& member : members) collector->Add(member);
  MarkEdited(true);
}

std::vector<UloRef<QNxNode>> QNxSet::Members() const {
  const UloRef<QNxStateCollector> collector = GetCollector();
  std::vector<UloRef<QNxNode>> members = collector ? collector->Inputs() : held_.Get();
  std::erase_if(members, [](const UloRef<QNxNode>& member) { return !member; });
  return members;
}

void QNxStateCollector::RemoveAll() {
  while (!Inputs().empty()) StopDependingOn(UloRef<QNxNode>(Inputs().back()));
}

void QNxBodyStateSet::SetBodies(const std::vector<UloRef<QNxBody>>& bodies) {
  Hold(std::vector<UloRef<QNxNode>>(bodies.begin(), bodies.end()));
}

std::vector<UloRef<QNxBody>> QNxBodyStateSet::GetBodies() const {
  std::vector<UloRef<QNxBody>> bodies;
  const auto add = [&bodies](const UloRef<QNxBody>& body) {
    if (body && std::find(bodies.begin(), bodies.end(), body) == bodies.end()) bodies.push_back(body);
  };
  for (const UloRef<QNxNode>& held : Held()) add(UloRef<QNxBody>(held));
  if (!bodies.empty()) return bodies;
  for (const UloRef<QNxNode>& member : Members()) {
    add(UloRef<QNxBody>(member));
    const UloRef<QNxMatchedBody> matched(member);
    if (!matched) continue;
    for (const UloRef<QNxBody>& body : matched->GetBodies()) add(body);
  }
  return bodies;
}

UloRef<QNxFaceSet> QNxThicknessOverride::GetFaceSet() const {
  const auto sets = MembersOf<QNxFaceSet>();
  return sets.empty() ? UloRef<QNxFaceSet>() : sets.front();
}
UloRef<QNxReal> QNxThicknessOverride::GetThickness() const {
  const auto reals = MembersOf<QNxReal>();
  return reals.empty() ? UloRef<QNxReal>() : reals.front();
}

std::vector<UloRef<QNxEdge>> QNxEdgeFaceSet::GetEdges() const {
  const auto sets = MembersOf<QNxEdgeSet>();
  return sets.empty() ? std::vector<UloRef<QNxEdge>>() : sets.front()->GetEdges();
}
std::vector<UloRef<QNxFace>> QNxEdgeFaceSet::GetFaces() const {
  const auto sets = MembersOf<QNxFaceSet>();
  return sets.empty() ? std::vector<UloRef<QNxFace>>() : sets.front()->GetFaces();
}

void QNxSet::Hold(std::vector<UloRef<QNxNode>> members) { held_ = std::move(members); }
