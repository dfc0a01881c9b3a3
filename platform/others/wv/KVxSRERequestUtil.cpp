/*
 * Keeps the recorded faults of imported bodies in step with the model. An update first drops what
 * the analyst knows of the feature's body, then checks each modeler body and adds a record for
 * each bad entity. Suppressing only switches records off or on, and finds the analyst by climbing
 * from the node to its import object.
 */
#include "others/wv/KVxSRERequestUtil.h"

#include "others/wv/WVxDataAnalyst.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "zo/entities/Bodies.h"

UloRef<QNxImportFileObjectCollector> KVxSRERequestUtil::GetParentIFO(const UloRef<QNxNode>& node) {
  for (UloRef<QNxNode> at = node; at;) {
    const auto child = at->FindAttribute<QNxBrowserCollectorChildAttribute>();
    // The climb begins at the parent, so the node itself is never returned; a node without the
    // attribute ends it.
    at = child ? UloRef<QNxNode>(child->GetParent()) : nullptr;
    if (const UloRef<QNxImportFileObjectCollector> file(at); file) return file;
  }
  return {};
}

void KVxSRERequestUtil::InvalidAnalystData(const UloRef<UloIDed>& analyst, const UloRef<QNxFeature>& feature,
                                           const std::vector<ZOxBODY>&) {
  const UloRef<WVxDataAnalyst> known(analyst);
  const UloRef<QNxBody> body = WVxDataAnalyst::BodyOf(feature);
  if (!known || !body) return;
  known->DeleteErrors(body);
  for (const ZOxBODY& member : body->GetModelerBodies()) {
    zox::strip_attribs(member, 0, zox::entity_quality_attrib_type());
  }
}

void KVxSRERequestUtil::UpdateAnalystData(const UloRef<UloIDed>& analyst, const UloRef<QNxFeature>& feature,
                                          const std::vector<ZOxBODY>& bodies, GZxSceneDoc*, bool) {
  // AddError only appends, so without this step every update would add the same faults again.
  InvalidAnalystData(analyst, feature, bodies);
  const UloRef<WVxDataAnalyst> known(analyst);
  const UloRef<QNxBody> body = WVxDataAnalyst::BodyOf(feature);
  if (!known || !body) return;
  for (const ZOxBODY& member : body->GetModelerBodies()) {
    std::vector<ZOxENTITY> bad;
    bool checked = false, sound = false;
    (void)zox::check_entity_quality(member, bad, checked, sound);  // one that can't be checked stays unchecked
    // Three bad entities give three records, all of the same kind; the entities themselves aren't
    // kept.
    for (size_t i = 0; i < bad.size(); ++i) known->AddError(body, WVxDataAnalyst::kInvalidGeometry);
  }
}

bool KVxSRERequestUtil::SetErrorsActive(const UloRef<QNxNode>& node, bool active) {
  const UloRef<QNxImportFileObjectCollector> file = GetParentIFO(node);
  const UloRef<WVxDataAnalyst> analyst(file ? file->GetDataAnalyst() : nullptr);
  // A node that isn't a feature gives no body, and so false. True doesn't mean that there were any
  // records.
  const UloRef<QNxBody> body = WVxDataAnalyst::BodyOf(UloRef<QNxFeature>(node));
  if (!analyst || !body) return false;
  analyst->SetErrorsActive(body, active);
  return true;
}
