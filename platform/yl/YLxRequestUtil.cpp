/*
 * Answers questions that requests ask about documents, parts and bodies, and numbers objects for
 * the transcript. The questions change nothing and take missing documents, unknown ids and null
 * list entries as a plain no. A part, in contrast, has to be given. RegisterRefs is the one method
 * that changes state, as it takes a request id from the transcript.
 */
#include "yl/YLxRequestUtil.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxPart.h"

bool YLxRequestUtil::IsSheetMetalDocument(GZxSceneDoc* document) {
  constexpr HWxGUID kFlatPattern{L"{9C464203-9BAE-11D3-8BAD-0060B0CE6BB4}"};
  const GZxDocSubType* type = document ? document->GetDocSubType() : nullptr;
  return type && type->GetCLSID() == kFlatPattern;
}

bool YLxRequestUtil::BodyHasFeaturesBeforeThisFeature(const UloRef<QNxPart>& part, std::uint32_t bodyId,
                                                      std::uint32_t featureId) {
  const UloRef<QNxNode> feature = part->GetFragment()->GetNode(featureId);
  const UloRef<QNxBody> body = part->GetBody(bodyId);
  if (!feature || !body) return false;
  // Strictly earlier, so the feature itself doesn't count as coming before itself.
  const auto isEarlier = [&](const UloRef<QNxFeature>& other) { return other->GetChronoId() < feature->GetChronoId(); };
  const std::vector<UloRef<QNxFeature>>& changers = body->GetChangers();
  // Only the first changer is compared, which is enough as long as the changers stand in
  // chronological order.
  if (!changers.empty() && isEarlier(changers.front())) return true;
  return std::ranges::any_of(QNxFeatureUtil::GetMakers(body), isEarlier);  // one that fails leaves no shape
}

std::vector<UloRef<QNxBody>> YLxRequestUtil::GetAvailableSolidBodies(const UloRef<QNxPart>& part,
                                                                     const std::vector<UloRef<QNxBody>>& bodies) {
  std::vector<UloRef<QNxBody>> available;
  std::copy_if(bodies.begin(), bodies.end(), std::back_inserter(available), [&](const UloRef<QNxBody>& body) {
    // Looking the id up in the part drops bodies that belong to another part or are no longer its
    // own.
    return body && body->GetType() == OWx::eSolid && !body->IsNull() && part->GetBody(body->GetNodeId()) == body;
  });
  return available;
}

void YLxRequestUtil::RegisterRefs(const std::vector<UloRef<UloIDed>>& objects, int first) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // One id is taken for the whole list and only the index grows: three objects with first = 1 get
  // 1, 2 and 3.
  const int id = transcript->GetNextRefRequestId();
  for (const UloRef<UloIDed>& object : objects) transcript->RegisterRef(id, first++, object);
}
