/*
 * Gives shapes from outside names that depend on the node which takes them in, and stores them
 * there as the input of a base feature. The mode and cache methods only mark features as edited
 * and leave the work to the next update.
 */
#include "qn/feature/QNxBaseFeatUtil.h"

#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Bodies.h"

zox::TopologyPtr QNxBaseFeatUtil::NamedFor(const UloRef<QNxBody>& input, const zox::Topology& shape) {
  return zox::Renamed(shape, input->GetNodeId());
}

void QNxBaseFeatUtil::BringIn(const UloRef<QNxBody>& input, const ZOxBODY& shape) {
  const zox::TopologyPtr& from = shape.Topology();
  // A shape without topology replaces the earlier input with an empty body.
  input->SetModelerBody(from ? zox::make_body(NamedFor(input, *from)) : ZOxBODY());
}

uint32_t QNxBaseFeatUtil::BringIn(const UloRef<QNxMultiBody>& input, const zox::Topology& shape) {
  const uint32_t member = input->GetFragment()->TakeNodeId();
  // The member's id is mixed into the names, so that one shape added twice has different names in
  // the same input.
  input->Add(zox::make_body(zox::Renamed(shape, zox::Mix(input->GetNodeId(), member))), member);
  return member;
}

void QNxBaseFeatUtil::SetRMMMode(const UloRef<QNxFeature>& feature, bool on, bool) {
  const UloRef<QNxRMMFeatureAttribute> attribute = feature ? feature->FindAttribute<QNxRMMFeatureAttribute>() : nullptr;
  // Features without the attribute are passed over, so the method can be called for each feature
  // of a part.
  if (!attribute || attribute->GetMode() == on) return;
  attribute->SetMode(on);
  feature->MarkEdited(true);
}

void QNxBaseFeatUtil::SetRMMForAllBaseFeatures(const UloRef<QNxPart>& part, bool on, bool) {
  if (!part) return;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) SetRMMMode(feature, on);
}

void QNxBaseFeatUtil::ReinitCache(const UloRef<QNxFeature>& feature) {
  if (feature && feature->GetTemplateGUID() == QNxBase::g_guid) feature->MarkEdited(true);
}

bool QNxBaseFeatUtil::GetMatchingFace(const UloRef<QNxFeature>& feature, const ZOxFACE& face, bool, ZOxFACE& matching) {
  const UloRef<QNxBody> input = feature ? feature->State<QNxBody>(QNxBase::kInput) : nullptr;
  const ZOxBODY body = input ? input->GetModelerBody() : ZOxBODY();
  if (!body || !face) return false;
  // The faces are matched by name alone. If none has it, `matching` is still overwritten, with a
  // null face.
  matching = ZOxFACE(body, body.Topology()->Find(zox::EntityKind::Face, face.Name()));
  return !matching.IsNull();
}
