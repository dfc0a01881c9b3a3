/*
 * Offsets faces of the solid under edit by one distance. The faces are kept as names, taken from a
 * preview packet or a line, and _Execute looks them up in the body of the edit context before
 * moving them.
 */
#include "Request/SolidEditOffsetReq.h"

#include "Main/EditModes/KVxSolidEditCtx.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/feature/QNxSolidEditUtil.h"

namespace {
constexpr HWxSource Fail{"Request/ThickenRequest"};
constexpr uint32_t kCannotOffset = 0xE04B6400;
}  // namespace

const RequestFacts KVxSolidEditOffsetReq::facts{{Fail}, L"Offset Faces", 0x604B62BF, kCannotOffset};

KVxSolidEditOffsetReq::KVxSolidEditOffsetReq(const QNxThickenPreviewPacket* packet) {
  // Without a packet hasInputs_ stays false and _Execute fails; a packet without faces counts as
  // input, but changes nothing.
  if (!packet) return;
  hasInputs_ = true;
  reverse_ = packet->GetIsReverse();
  blends_ = packet->GetIsAutomaticBlending();
  if (packet->GetFaceOffsetPairList().empty()) return;
  const auto& [faces, offset] = packet->GetFaceOffsetPairList().front();
  for (const ZOxFACE& face : faces) faces_.push_back(zox::NameOf(face));
  offset_ = offset;
}

void KVxSolidEditOffsetReq::Inputs(YLxLine& line) {
  if (line.IsReading()) hasInputs_ = true;
  line.IfAny(L"Thicken Faces", faces_);
  line(L"Thicken Offset", offset_);
  line(L"Thicken Reverse", reverse_);
  line(L"Automatic Blending", blends_);
}

HWxResult KVxSolidEditOffsetReq::_Execute(GZxSceneDoc* document) {
  if (!hasInputs_) return Fail(kCannotOffset, 37);
  const auto* context = dynamic_cast<KVxSolidEditCtx*>(document->GetSolidEditCtx(false));
  const UloRef<QNxFeature> feature = context ? context->GetFeature() : nullptr;
  const UloRef<QNxPart> part = feature ? context->GetPart() : nullptr;
  // No open solid edit or no faces means nothing to do, which is a success.
  if (!part || faces_.empty()) return {};

  // Has to exist before the offset and the update to gather their messages. Pending ones turn the
  // result into a failure although the faces have moved.
  HWxResultMessageParent messages;
  std::vector<ZOxFACE> faces;
  for (_GeomId& name : faces_) {
    if (name.IsPoint()) name.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);
    ZOxENTITY face;
    HWX_TRY(SVxUtil::GetTranscriptMgr()->GetENTITY(name, {context->GetDCBody()}, face));
    faces.emplace_back(face);
  }
  // Reverse flips the sign: 0.002 becomes -0.002.
  HWX_TRY(QNxSolidEditUtil::OffsetFaces(feature, faces, reverse_ ? -offset_ : offset_, blends_));
  (void)part->UpdateComponent(false, nullptr);  // what it says is told below
  FeatureVerbs::RedrawPart(part);
  if (!messages.HasPendingMessages()) return {};
  HWxResult result = Fail(kCannotOffset, 61);
  result.Adopt(messages);
  return result;
}
