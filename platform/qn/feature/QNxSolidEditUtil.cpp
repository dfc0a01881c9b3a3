#include "qn/feature/QNxSolidEditUtil.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxBaseFeatUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "wrg/WrgPlane.h"
#include "zo/Blends.h"
#include "zo/Bodies.h"
#include "zo/OffsetFaces.h"
#include "zo/UniformSection.h"

namespace {
constexpr HWxSource Fail{"qn\\QNxSolidEditUtil"};
constexpr uint32_t E_NoBody = 0xE00D0100, E_FaceGone = 0xE00D0150;

// Names of new faces differ from those that earlier changes made.
zox::FeatureId IdOfChange(const UloRef<QNxFeature>& base, const zox::Topology& shape) {
  zox::FeatureId id = base->GetNodeId();
  for (const zox::Face& face : shape.Faces()) id = zox::Mix(id, face.id);
  return id;
}

template <class Change>
HWxResult ChangeInput(const UloRef<QNxFeature>& base, Change change) {
  const UloRef<QNxBody> input = base ? base->State<QNxBody>(QNxBase::kInput) : nullptr;
  const zox::TopologyPtr shape = input ? input->Present() : nullptr;
  if (!shape) return Fail(E_NoBody, 34);
  zox::TopologyPtr changed;
  HWX_TRY(change(IdOfChange(base, *shape), *shape, changed));
  input->SetModelerBody(zox::make_body(std::move(changed)));
  if (const auto result = base->State<QNxBody>(QNxBase::kResult)) result->SetModelerBody({});
  return {};
}
}  // namespace

HWxResult QNxSolidEditUtil::OffsetFaces(const UloRef<QNxFeature>& base, const std::vector<ZOxFACE>& faces,
                                        double distance, bool withBlends) {
  std::vector<zox::FaceDistance> offsets;
  for (const ZOxFACE& face : faces) {
    ZOxFACE matching;
    if (!QNxBaseFeatUtil::GetMatchingFace(base, face, false, matching)) return Fail(E_FaceGone, 49);
    offsets.push_back({matching.Id(), distance});
  }
  return ChangeInput(base, [&](zox::FeatureId id, const zox::Topology& shape, zox::TopologyPtr& changed) {
    return withBlends ? zox::OffsetBlendedFaces(id, shape, offsets, changed)
                      : zox::OffsetFaces(id, shape, offsets, changed);
  });
}

HWxResult QNxSolidEditUtil::UniformSection(const UloRef<QNxFeature>& base, const WrgPlane& plane, double distance) {
  return ChangeInput(base, [&](zox::FeatureId id, const zox::Topology& shape, zox::TopologyPtr& changed) {
    return zox::UniformSection(id, shape, plane.pointOnPlane(), plane.normal(), distance, changed);
  });
}
