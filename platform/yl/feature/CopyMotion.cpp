/*
 * Works out the matrix by which copied objects move when other faces and planes replace those they
 * were built on. The constructor records a motion for each planar input face and AddPlane one for
 * a plane; Of searches from an object to the nearest of these, and OfPlace and PlaceSketches build
 * on Of. Planes have to be added before anything is asked, and the content must outlive this
 * object, which keeps a reference to it and pointers to its names.
 */
#include "yl/feature/CopyMotion.h"

#include <unordered_set>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxMatched.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"yl\\CopyMotion"};
constexpr uint32_t kMovesDifferently = 0xE04BF2B0;

WrgVector3d DirectionOf(const ZOxEDGE& edge) {
  return edge ? zox::edge_end_position(edge) - zox::edge_start_position(edge) : WrgVector3d();
}

// The input that a name stands for, or none.
std::optional<size_t> InputOf(const std::vector<QNxNameStep>& steps) {
  // A name of several steps, or with one step of another kind, is not an input itself and gives
  // nothing.
  if (steps.size() != 1 || steps.front().kind != QNxNameStep::eInput) return {};
  return steps.front().number;
}

bool IsSame(const WrgMatrix3d& one, const WrgMatrix3d& other) { return one.isEqualTo(other); }
}  // namespace

CopyMotion::CopyMotion(const QNxFeatureContent& content, const std::vector<ZOxENTITY>& entities,
                       const WrgMatrix3d& offset)
    : content_(content), offset_(offset) {
  // This pass must be complete before the next one, because EdgeOnFace looks up names that may
  // stand later in the table.
  for (const QNxNameTable::Name& name : content.names.names) names_[name.record] = &name.steps;
  for (const QNxNameTable::Name& name : content.names.names) {
    const std::optional<size_t> input = InputOf(name.steps);
    const ZOxFACE face(input && UloRef<QNxFacePlaneId>(name.record) ? entities[*input] : ZOxENTITY());
    if (!face || !zox::is_PlanarFace(face)) continue;
    const QNxEntityInput& before = content.names.inputs[*input];
    const WrgMatrix3d from = FrameOn(PlaneOfFace(before.point, before.direction), EdgeOnFace(*input, nullptr));
    const WrgMatrix3d to =
        FrameOn(PlaneOfFace(zox::plane_point(face), zox::plane_normal(face)), EdgeOnFace(*input, &entities));
    // Read from the right: out of the old frame, shifted by the offset, into the new frame. With
    // origins (1,0,0) and (5,0,0), equal axes and an offset of (0,2,0), the point (1,3,0) becomes
    // (0,3,0), then (0,5,0), then (5,5,0).
    motions_[name.record] = to * offset * from.inverse();
  }
}

// Along which a sketch on the face lies, as it was or as it is with these entities.
WrgVector3d CopyMotion::EdgeOnFace(size_t face, const std::vector<ZOxENTITY>* entities) const {
  for (const UloRef<UloIDed>& object : content_.objects) {
    const UloRef<QNxFaceAligner> aligner(object);
    if (!aligner || !aligner->GetEdge() || !aligner->GetPlane()) continue;
    std::optional<size_t> on, along;
    for (const UloRef<QNxNode>& driver : aligner->GetPlane()->Inputs()) {
      if (const auto name = names_.find(UloRef<UloIDed>(driver)); name != names_.end()) on = InputOf(*name->second);
    }
    if (const auto name = names_.find(UloRef<UloIDed>(aligner->GetEdge()->GetId())); name != names_.end())
      along = InputOf(*name->second);
    // An empty number differs from every face, so an aligner whose plane comes from no input is
    // passed over too. The first aligner that fits decides.
    if (on != face || !along) continue;
    return entities ? DirectionOf(ZOxEDGE((*entities)[*along])) : content_.names.inputs[*along].direction;
  }
  return {};
}

void CopyMotion::AddPlane(const UloRef<QNxNode>& formal, const UloRef<QNxNode>& there) {
  const UloRef<QNxPlane> from(formal), to(there);
  if (from && to) motions_[formal] = FrameOn(to->GetPlane()) * offset_ * FrameOn(from->GetPlane()).inverse();
}

// A breadth-first search: reached is the queue, and seen keeps circular references from running
// forever. Bodies are not entered.
std::optional<WrgMatrix3d> CopyMotion::Of(const UloRef<UloIDed>& object) const {
  std::vector<UloRef<UloIDed>> reached{object};
  std::unordered_set<UloRef<UloIDed>> seen{object};
  const auto reach = [&](const UloRef<UloIDed>& next) {
    if (next && !UloRef<QNxBody>(next) && seen.insert(next).second) reached.push_back(next);
  };
  for (size_t i = 0; i < reached.size(); ++i) {  // the nearest counts
    // Copied, and reached by index, because reach may grow the vector and move its elements
    // meanwhile.
    const UloRef<UloIDed> at = reached[i];
    if (const auto motion = motions_.find(at); motion != motions_.end()) return motion->second;
    if (const auto name = names_.find(at); name != names_.end()) {
      for (const QNxNameStep& step : *name->second) reach(step.node);
    } else {
      for (const UloRef<UloIDed>& next : QNxNodeCopier::ReferencesOf(at)) reach(next);
    }
  }
  return {};
}

HWxResult CopyMotion::OfPlace(const UloRef<QNxNode>& place, std::optional<WrgMatrix3d>& motion) const {
  // An object without a motion agrees with anything; the first motion found is kept and later ones
  // must equal it. One that the caller passes in already counts as the first.
  const auto take = [&](const std::optional<WrgMatrix3d>& one) {
    if (one && motion && !IsSame(*one, *motion)) return false;
    if (one) motion = one;
    return true;
  };
  QNxNodeSet users;
  HWX_TRY(place->GetFragment()->GetAllDependents({place}, users));
  for (const UloRef<QNxNode>& feature : content_.features) {
    if (users.Contains(feature) && !take(Of(feature))) return Fail(kMovesDifferently, 96, place->GetName());
  }
  if (motion) return {};
  // Without a motion from a dependent feature, all recorded motions have to agree. If there are
  // none, the call succeeds and motion stays empty.
  for (const auto& [_, one] : motions_) {  // its features hang on none
    if (!take(one)) return Fail(kMovesDifferently, 100, place->GetName());
  }
  return {};
}

void CopyMotion::PlaceSketches(QNxNodeCopier& copier) const {
  for (const UloRef<UloIDed>& object : content_.objects) {
    const UloRef<QNxPlaneAligner> aligner(object);
    const std::optional<WrgMatrix3d> motion = aligner ? Of(aligner) : std::nullopt;
    if (!motion) continue;
    for (const UloRef<QNxNode>& user : aligner->Users()) {
      const UloRef<QNxTransform> transform(user), there = copier.CopyOf(transform);
      const UloRef<QNxPlaneAligner> copy = copier.CopyOf(aligner);
      if (!there || !copy) continue;  // the user has placed it otherwise since
      UloRef<QNxFaceAligner> onFace(copy);
      if (!onFace) {  // a plane keeps its sketch at its own origin
        onFace = QNx::Make<QNxFaceAligner>(copy->GetFragment(), copy->GetPlane(), there);
        // The copier learns of the replacement and the transform lets go of the old aligner before
        // that is deleted, so neither is left holding it.
        copier.Know(aligner, onFace);
        there->StopDependingOn(copy);
        Ulo::Delete(copy);
      }
      // The motion applies to the place of the original sketch, not to that of the copy.
      onFace->SetPlace(*motion * transform->GetTransform());
    }
  }
}
