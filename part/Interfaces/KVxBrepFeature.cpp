/*
 * Describes a part feature for the modeler: a pattern by its transforms and suppressed
 * occurrences, a derived component by its placement, another feature by its type number alone.
 * MakeBrepFeature tests for the kind, and the matching DataOf reads the values from the feature's
 * states or its copier. States that are missing leave the defaults of the record. SourceOf uses
 * the same search for a copier to find the component that a derived node comes from.
 */
#include "Interfaces/KVxBrepFeature.h"

#include <cmath>

#include "hwx/HWxGuidForIFx.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxReal.h"
#include "ulo/IFxInterfaceSet.h"
#include "zo/handles/ZOxBrepPatterns.h"

namespace {

// The order of the states decides when several would fit; null if none does.
template <class State>
UloRef<State> FirstState(const UloRef<QNxFeature>& feature) {
  for (const UloRef<QNxState>& state : feature->GetStates()) {
    if (const UloRef<State> found(state); found) return found;
  }
  return {};
}

void TakePlaces(const UloRef<QNxPattern>& pattern, ZOxPatternData& data) {
  for (uint32_t number = 1; number <= pattern->GetOccurrenceCount(); ++number) {
    // The part counts occurrences from 1, the record from 0. The number is taken before the
    // transform is added, so a suppressed third occurrence is stored as 2. Suppressed occurrences
    // get a transform as well, which keeps the later indices right.
    if (pattern->IsSuppressed(number)) data.suppressed.push_back(data.NumOccurrences());
    data.transforms.push_back(pattern->GetOccurrenceTransform(number));
  }
}

// The part numbers occurrences along the first direction, the modeler along the second.
ZOxRectangularPatternData DataOf(const UloRef<QNxRectangularPattern>& pattern) {
  using namespace QNxRectangularState;
  ZOxRectangularPatternData data;
  for (size_t i = 0; i < data.directions.size(); ++i) {
    // The states of the second direction follow those of the first at a fixed distance, so 0 or
    // kSecond is added to the same names.
    const size_t at = i * kSecond;
    const auto direction = pattern->State<QNxLine3>(at + kDirection);
    const auto count = pattern->State<QNxReal>(at + kCount), spacing = pattern->State<QNxReal>(at + kSpacing);
    if (!direction || !count || !spacing) continue;
    data.directions[i].vector = direction->GetDirection();
    // The count is stored as a real number, and cutting off 2.9999999 would lose an occurrence.
    data.directions[i].count = static_cast<uint32_t>(std::lround(count->GetValue()));
    data.directions[i].spacing = spacing->GetValue();
  }
  for (uint32_t i = 0; i < data.Count(0); ++i) {
    for (uint32_t j = 0; j < data.Count(1); ++j) {
      // With counts of 3 and 2, the transforms are added in the order 1, 4, 2, 5, 3, 6 of the
      // part's numbers.
      const uint32_t number = j * data.Count(0) + i + 1;
      if (pattern->IsSuppressed(number)) data.suppressed.push_back(data.NumOccurrences());
      data.transforms.push_back(pattern->GetOccurrenceTransform(number));
    }
  }
  return data;
}

ZOxPolarPatternData DataOf(const UloRef<QNxPolarPattern>& pattern) {
  ZOxPolarPatternData data;
  TakePlaces(pattern, data);
  if (const auto axis = FirstState<QNxLine3>(pattern)) {
    data.axis = axis->GetDirection();
    data.root = axis->GetLine3().startPoint();
  }
  for (const UloRef<QNxState>& state : pattern->GetStates()) {
    const UloRef<QNxReal> angle(state);
    // The angle is recognized by its unit, since a count is a real number too. If several states
    // have that dimension, the last one counts.
    if (angle && angle->GetUnitType().Dimension() == QNxUnitRadian().Dimension()) data.angle = angle->GetValue();
  }
  return data;
}

ZOxMirrorPatternData DataOf(const UloRef<QNxMirrorPattern>& pattern) {
  ZOxMirrorPatternData data;
  TakePlaces(pattern, data);
  if (const auto plane = FirstState<QNxPlane>(pattern)) data.plane = plane->GetPlane();
  return data;
}

// Looks for a copier directly before the node, and failing that for a collector directly after it
// that knows its copier. A node outside a fragment has neither.
UloRef<QNxDerivedCopier> CopierOf(const UloRef<QNxNode>& node) {
  const UloRef<QNxFragment> fragment = node ? node->GetFragment() : nullptr;
  if (!fragment) return {};
  QNxNodes copiers;
  fragment->GetImmediateKindOfPredecessors(node, QNxDerivedCopier::Meta(), copiers);
  if (!copiers.empty()) return UloRef<QNxDerivedCopier>(copiers.front());
  const UloRef<QNxDerivedCollector> collector(fragment->GetImmediateKindOfSuccessor(node, QNxDerivedCollector::Meta()));
  return collector ? collector->GetDerivedCopier() : nullptr;
}

// The plane at which a placement mirrors: along the normal, and only there, it turns directions round.
WrgPlane MirrorPlaneOf(const WrgMatrix3d& placement, double scale) {
  // The scale is taken out, which leaves a rotation about the normal combined with a reflection
  // along it.
  const WrgMatrix3d turn = placement * WrgMatrix3d::scaling(1 / scale);
  const double trace = turn(0, 0) + turn(1, 1) + turn(2, 2);
  WrgVector3d normal;
  for (const WrgVector3d& axis : {WrgVector3d::kXAxis, WrgVector3d::kYAxis, WrgVector3d::kZAxis}) {
    // This combination cancels the part of an axis that lies in the plane and stretches the part
    // along the normal by trace + 3. For a mirror across x the trace is 1, so the x axis gives 4
    // and y and z give 0. The longest of the three results is used, as an axis within the plane
    // says nothing about the normal.
    const WrgVector3d turned = turn * axis, along = turn * turned - turned * (trace + 1) + axis;
    if (along.length() > normal.length()) normal = along;
  }
  constexpr double kNone = 1e-9;  // through a point, every plane will do
  normal = normal.length() > kNone ? normal.normal() : WrgVector3d::kZAxis;
  const WrgVector3d moved = placement * WrgPoint3d() - WrgPoint3d();
  // A plane at distance d moves the origin to d times 1 + scale along the normal. An origin that
  // moved by 8 at scale 3 puts the plane at 2.
  return {WrgPoint3d() + normal * (normal.dot(moved) / (1 + scale)), normal};
}

ZOxDerivedComponentData DataOf(const UloRef<QNxDerivedCopier>& copier) {
  ZOxDerivedComponentData data;
  if (!copier->GetTransform()) return data;
  data.transform = copier->GetTransform()->GetTransform();
  WrgPoint3d origin;
  WrgVector3d x, y, z;
  data.transform.getCoordSystem(origin, x, y, z);
  // The signed volume of the three axes gives both values: axes of length 2 with one of them
  // reversed give -8, hence scale 2 and mirrored. A mirrored placement has a volume below zero, so
  // MirrorPlaneOf does not divide by zero.
  const double volume = x.dot(y.cross(z));
  data.scale = std::cbrt(std::abs(volume));
  data.mirrored = volume < 0;
  if (data.mirrored) data.plane = MirrorPlaneOf(data.transform, data.scale);
  return data;
}

// The type of the source selects the DataOf overload, whose result must suit the record.
template <class Record, class Source>
UloRef<ZOxBrepFeature> Make(uint16_t type, const Source& source) {
  return UloRef<ZOxBrepFeature>(Ulo::New<Record>(Ulo::TransientSegment(), type, DataOf(source)));
}

}  // namespace

// Null means no feature or no interface for the type numbers; a feature of another kind still gets
// a plain record. The type number is that of the feature itself, also where the data comes from
// its copier.
UloRef<ZOxBrepFeature> KVx::MakeBrepFeature(const UloRef<QNxFeature>& feature) {
  auto* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  if (!feature || !kinds) return {};
  const uint16_t type = kinds->TypeNumberOf(feature);
  if (const UloRef<QNxRectangularPattern> pattern(feature); pattern) {
    return Make<ZOxBrepRectangularPattern>(type, pattern);
  }
  if (const UloRef<QNxPolarPattern> pattern(feature); pattern) return Make<ZOxBrepPolarPattern>(type, pattern);
  if (const UloRef<QNxMirrorPattern> pattern(feature); pattern) return Make<ZOxBrepMirrorPattern>(type, pattern);
  if (const auto copier = CopierOf(feature)) return Make<ZOxBrepDerivedComponent>(type, copier);
  return UloRef<ZOxBrepFeature>(Ulo::New<ZOxBrepFeature>(Ulo::TransientSegment(), type));
}

UloRef<QNxComponent> KVx::SourceOf(const UloRef<QNxNode>& node) {
  const UloRef<QNxDerivedOccFeature> derived(node);
  if (const UloRef<QNxDerivedAssembly> assembly = derived ? derived->GetDA() : nullptr) {
    // A broken or suppressed link ends the search, so no component is reported through a copier
    // instead. An intact link without an occurrence goes on to the copier.
    if (assembly->IsLinkBroken() || assembly->IsLinkSuppressed()) return {};
    if (derived->GetOcc()) return derived->GetOcc()->GetComponent();
  }
  const UloRef<QNxDerivedCopier> copier = CopierOf(node);
  const UloRef<QNxComponentDef> definition = copier ? copier->GetCompDef() : nullptr;
  return definition ? definition->GetComponent() : nullptr;
}
