#include "qn/feature/QNxSolidEditUtil.h"

#include <span>

#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/sketch/QNxGeometry3.h"
#include "wrg/WrgPlane.h"
#include "zo/cut/Operations.h"
#include "zo/details/UniformSection.h"
#include "zo/entities/Bodies.h"
#include "zo/faces/Blends.h"
#include "zo/offset/OffsetFaces.h"
#include "zo/simplify/RemoveFaces.h"

namespace {
constexpr HWxSource Fail{"qn\\QNxSolidEditUtil"};
constexpr uint32_t E_NoBody = 0xE00D0100, E_FaceGone = 0xE00D0150;

// The number after which the new faces of a change are named. It differs from those of earlier changes.
zox::FeatureName IdOfChange(const UloRef<QNxFeature>& base, const zox::Topology& shape) {
  zox::FeatureName id = base->GetNodeId();
  for (const zox::Face& face : shape.Faces()) id = zox::Mix(id, face.name);
  return id;
}

// Changes the shape that was brought in, in the place and size that it has in the part. Solids that were joined are
// edited as they came out, and are one body from then on. A composite is no solid.
template <class Change>
HWxResult ChangeInput(const UloRef<QNxFeature>& base, Change change) {
  const UloRef<QNxBody> input = base ? base->State<QNxBody>(QNxBase::kInput) : nullptr;
  const UloRef<QNxBody> result = base ? base->State<QNxBody>(QNxBase::kResult) : nullptr;
  const UloRef<QNxMultiBody> joined(input && input->GetType() == OWx::eSolid ? input : nullptr);
  zox::TopologyPtr shape = joined && result ? result->After(base) : input ? input->Present() : nullptr;
  if (!shape) return Fail(E_NoBody, 34);
  const auto place = base->State<QNxTransform>(QNxBase::kPlace);
  if (place) HWX_TRY(zox::Transform(*shape, place->GetTransform(), shape));
  zox::TopologyPtr changed;
  HWX_TRY(change(IdOfChange(base, *shape), *shape, changed));
  if (place) HWX_TRY(zox::Transform(*changed, place->GetTransform().inverse(), changed));
  const ZOxBODY body = zox::make_body(std::move(changed));
  if (joined) {
    const std::vector<uint32_t> members = joined->GetWrapperNodeIds();
    joined->Replace(members.front(), body);
    for (const uint32_t other : std::span(members).subspan(1)) joined->Remove(other, true);
  } else {
    input->SetModelerBody(body);
  }
  if (result) result->SetModelerBody({});
  base->MarkEdited(true);
  return {};
}

// The picks may mean parts of faces that lie flush. What changes is the whole; 0 when it is gone.
zox::EntityName NameIn(const zox::Topology& shape, const ZOxFACE& face) {
  return shape.Name(face.Kind(), shape.Find(face.Kind(), face.Name()));
}
}  // namespace

HWxResult QNxSolidEditUtil::OffsetFaces(const UloRef<QNxFeature>& base, const std::vector<ZOxFACE>& faces,
                                        double distance, bool withBlends) {
  return ChangeInput(base,
                     [&](zox::FeatureName id, const zox::Topology& shape, zox::TopologyPtr& changed) -> HWxResult {
                       std::vector<zox::FaceDistance> offsets;
                       for (const ZOxFACE& face : faces) {
                         const zox::EntityName name = NameIn(shape, face);
                         if (!name) return Fail(E_FaceGone, 49);
                         offsets.push_back({name, distance});
                       }
                       return withBlends ? zox::OffsetBlendedFaces(id, shape, offsets, changed)
                                         : zox::OffsetFaces(id, shape, offsets, changed);
                     });
}

HWxResult QNxSolidEditUtil::UniformSection(const UloRef<QNxFeature>& base, const WrgPlane& plane, double distance) {
  return ChangeInput(base, [&](zox::FeatureName id, const zox::Topology& shape, zox::TopologyPtr& changed) {
    return zox::UniformSection(id, shape, plane.pointOnPlane(), plane.normal(), distance, changed);
  });
}

HWxResult QNxSolidEditUtil::DeleteFaces(const UloRef<QNxFeature>& base, const std::vector<ZOxFACE>& faces) {
  if (faces.empty()) return {};
  return ChangeInput(base, [&](zox::FeatureName id, const zox::Topology& shape, zox::TopologyPtr& changed) {
    std::vector<zox::EntityName> names;
    for (const ZOxFACE& face : faces) names.push_back(NameIn(shape, face));
    return zox::RemoveFaces(id, shape, names, changed);
  });
}
