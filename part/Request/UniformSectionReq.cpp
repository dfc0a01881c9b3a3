#include "Request/UniformSectionReq.h"

#include "Main/EditModes/KVxSolidEditCtx.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxSolidEditUtil.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"Request/UniformSectionReq"};
constexpr uint32_t kCannotCut = 0xE04B5E01;

// The base feature that brought the body in.
UloRef<QNxFeature> BaseOf(const UloRef<QNxPart>& part, const ZOxENTITY& entity) {
  const ZOxBODY body = zox::get_body(entity);
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) {
    if (feature->GetTemplateGUID() != QNxBase::g_guid) continue;
    for (const std::size_t position : {QNxBase::kInput, QNxBase::kResult}) {
      const auto known = feature->State<QNxBody>(position);
      if (known && body && known->GetModelerBody() == body) return feature;
    }
  }
  return {};
}
}  // namespace

const RequestFacts KVxUniformSectionReq::facts{{Fail}, L"Uniform Cross Section", 0x604B5D4E, kCannotCut};

KVxUniformSectionReq::KVxUniformSectionReq(const ZOxENTITY& body, const WrgPlane& plane, double distance)
    : body_(body), plane_(plane), distance_(distance) {}

KVxUniformSectionReq::KVxUniformSectionReq(const ZOxENTITY& body, const ZOxFACE& face, double distance)
    : body_(body), distance_(distance) {
  if (zox::is_PlanarFace(face)) plane_ = WrgPlane(zox::plane_point(face), zox::plane_normal(face));
}

KVxUniformSectionReq::KVxUniformSectionReq(const ZOxENTITY& body, const UloRef<QNxPlane>& plane, double distance)
    : body_(body), distance_(distance) {
  if (plane) plane_ = plane->GetPlane();
}

HWxResult KVxUniformSectionReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  if (!FeatureFrame::PartOf(document)) return {};
  if (const auto* context = dynamic_cast<KVxSolidEditCtx*>(document->GetSolidEditCtx(true))) {
    body_ = context->GetDCBody();
  }
  return NamedRequest::InitFromTranscript(document, line);
}

void KVxUniformSectionReq::Inputs(YLxLine& line) {
  const WrgPlane plane = plane_.value_or(WrgPlane());
  const WrgVector3d along = plane.normal();
  std::vector<double> normal{along.x, along.y, along.z};
  std::vector<double> point{plane.pointOnPlane().x, plane.pointOnPlane().y, plane.pointOnPlane().z};
  line(L"Plane Normal", normal);
  line(L"Plane Point", point);
  line(L"Distance", distance_);
  if (!line.IsReading() || !line.Result().IsOk()) return;
  const bool isPlane = point.size() == 3 && normal.size() == 3 && normal != std::vector<double>(3, 0.0);
  if (!isPlane) return line.Try(Fail(kCannotCut, 65));
  plane_ = WrgPlane({point[0], point[1], point[2]}, {normal[0], normal[1], normal[2]});
}

HWxResult KVxUniformSectionReq::_Execute(GZxSceneDoc* document) {
  const YLxCommandCtx* solid = document->GetSolidEditCtx(false);
  const UloRef<QNxPart> part = IsOn(solid) ? solid->GetPart() : FeatureFrame::PartOf(document);
  if (!part) return {};
  HWxResultMessageParent messages;
  const UloRef<QNxFeature> base = BaseOf(part, body_);
  // The body of another feature would be as before after the next update.
  if (!plane_ || !base) return Fail(kCannotCut, 75);
  if (!QNxSolidEditUtil::UniformSection(base, *plane_, distance_).IsOk()) return Fail(kCannotCut, 76);
  HWX_TRY(part->UpdateComponent(false, nullptr));
  FeatureVerbs::RedrawPart(part);
  if (!messages.HasPendingMessages()) return {};
  HWxResult result = Fail(kCannotCut, 80);
  result.Adopt(messages);
  return result;
}
