/*
 * Lets code that holds just a general document or a database ask about a part: its
 * representations, parts, material, subtype and scene nodes. A document is narrowed to a part
 * document by a cast, a database through KVxPartDoc::Of, and most answers then come from the
 * representation manager. A null at one step is carried on to the next, so a document of another
 * kind gives false, zero or null instead of an error. Creating a part document is a plain call
 * passed on at the end.
 */
#include "Interfaces/KVxIFxPartDocUtil.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/model/KVxDeselTableEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/SVxDocUtil.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"

namespace {

// Gives null both for a null document and for one of another kind, so the result has to be tested
// before use.
KVxPartDoc* AsPart(GZxSceneDoc* document) { return dynamic_cast<KVxPartDoc*>(document); }

UloRef<KVxPartRepresentationMgr> RepresentationsOf(KVxPartDoc* part) {
  return part ? part->GetRepresentationManager() : nullptr;
}

}  // namespace

bool KVxIFxPartDocUtil::SwitchActiveRepresentationToPart(GZxSceneDoc* document, const UloRef<QNxPart>& part) {
  const auto representations = RepresentationsOf(AsPart(document));
  const auto shown = representations ? representations->GetRepresentation(part) : nullptr;
  // The test on the left keeps GetGUID() from being called for a part that has no representation.
  return shown && SwitchActiveRepresentation(document, shown->GetGUID());
}
bool KVxIFxPartDocUtil::SwitchActiveRepresentation(GZxSceneDoc* document, const HWxGUID& representation) {
  // A manager can only come from a part document, so the cast in the next step cannot give null.
  // The true at the end means that the switch was passed on, not that its outcome was checked.
  if (!RepresentationsOf(AsPart(document))) return false;
  AsPart(document)->SwitchActiveRepresentation(representation);
  return true;
}
bool KVxIFxPartDocUtil::GetNonActiveRepGUID(GZxSceneDoc* document, HWxGUID& representation) {
  const auto representations = RepresentationsOf(AsPart(document));
  // On false the caller's GUID is left as it was.
  if (representations) representation = representations->GetNonActiveRepGUID();
  return !!representations;
}
uint32_t KVxIFxPartDocUtil::GetRepresentationCount(GZxSceneDoc* document) {
  const auto representations = RepresentationsOf(AsPart(document));
  return representations ? representations->NumRepresentations() : 0;
}
void KVxIFxPartDocUtil::GetRepresentationParts(GZxSceneDoc* document, std::vector<UloRef<QNxPart>>& parts) {
  const auto representations = RepresentationsOf(AsPart(document));
  // The count is zero when there is no manager, which is what keeps the loop body from using a
  // null one.
  for (uint32_t i = 0; i < GetRepresentationCount(document); ++i) {
    // Empty slots are skipped and parts are appended without clearing the vector, so its size need
    // not match GetRepresentationCount().
    if (const auto one = representations->GetRepresentation(i)) parts.push_back(one->GetPart());
  }
}

bool KVxIFxPartDocUtil::IsPartEntry(const KVxEntryBase* entry) { return dynamic_cast<const KVxPartEntry*>(entry); }
bool KVxIFxPartDocUtil::IsDeselTableEntry(const KVxEntryBase* entry) {
  return dynamic_cast<const KVxDeselTableEntry*>(entry);
}
UloRef<LHxEntry> KVxIFxPartDocUtil::GetPrimaryPartEntry(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = GetPrimaryPart(document);
  // A primary part can only be found through a document, so document is not null in the first
  // branch.
  return part ? document->GetEntryOf(part) : nullptr;
}

double KVxIFxPartDocUtil::GetMaterialDensity(UloDatabase* database) {
  KVxPartDoc* part = KVxPartDoc::Of(database);
  const UloRef<GZxMaterialStyle> material = part ? part->GetMaterialStyle() : nullptr;
  // Without a part or a material the density is 1.0, so a mass worked out as volume times density
  // has the same figure as the volume: 5 gives 5.
  return material ? material->GetDensity() : 1.0;
}
UloRef<QNxPart> KVxIFxPartDocUtil::GetPrimaryPart(GZxSceneDoc* document) {
  const auto representations = RepresentationsOf(AsPart(document));
  return representations ? representations->GetPrimaryPart() : nullptr;
}
// Asks the document itself, whereas GetPrimaryPart goes through the representation manager.
UloRef<QNxPart> KVxIFxPartDocUtil::GetPart(GZxSceneDoc* document) {
  KVxPartDoc* part = AsPart(document);
  return part ? part->GetPart() : nullptr;
}
uint32_t KVxIFxPartDocUtil::GetPartIndexForObjectNameKey(UloDatabase* database, const UloRef<QNxPart>& part) {
  const auto representations = RepresentationsOf(KVxPartDoc::Of(database));
  // Zero is also the answer when there is no manager, so it does not prove that the part was
  // found.
  return representations ? representations->GetPartIndexForUZQ(part) : 0;
}
// The way back from an index of GetPartIndexForObjectNameKey to its part; both must be asked of
// the same database.
UloRef<QNxPart> KVxIFxPartDocUtil::GetPartFromObjectNameKeyIndex(UloDatabase* database, uint32_t index) {
  const auto representations = RepresentationsOf(KVxPartDoc::Of(database));
  return representations ? representations->GetPartFromUZQIndex(index) : nullptr;
}

bool KVxIFxPartDocUtil::IsFlatPatternObject(const UloIDed* object) {
  return object && IsFlatPatternDocument(SVxDocUtil::DocumentOf(object));
}
// Needs no cast to a part document, as the class id of the subtype decides. A document without a
// subtype is not a flat pattern.
bool KVxIFxPartDocUtil::IsFlatPatternDocument(GZxSceneDoc* document) {
  const GZxDocSubType* type = document ? document->GetDocSubType() : nullptr;
  return type && type->GetCLSID() == KVxFlatPatternSubTypeCLSID;
}
uint32_t KVxIFxPartDocUtil::GetBodyNodeId(const UloRef<UloIDed>& component, const ZOxENTITY& entity) {
  const auto part = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(component);
  const UloRef<KVxBodyNode> body = part ? part->GetBodyNode(entity) : nullptr;
  // Zero stands for no body, whether the component has no part node in the scene or the entity
  // belongs to none of its bodies.
  return body ? body->GetNodeId() : 0;
}
UloRef<GZxRenderingStyle> KVxIFxPartDocUtil::GetRenderingStyle(GZxSceneDoc* document) {
  KVxPartDoc* part = AsPart(document);
  return part ? part->GetRenderingStyle() : nullptr;
}
// Narrower than asking whether the database has a part document: one with another subtype gives
// false.
bool KVxIFxPartDocUtil::IsPartDocSubType(UloDatabase* database) {
  const KVxPartDoc* part = KVxPartDoc::Of(database);
  const GZxDocSubType* type = part ? part->GetDocSubType() : nullptr;
  return type && type->GetCLSID() == GZxDocManager::kPartTemplate;
}
UloRef<KVxPartNode> KVxIFxPartDocUtil::GetRootPartNode(GZxSceneDoc* document) {
  KVxPartDoc* part = AsPart(document);
  return part ? part->GetRootPartNode() : nullptr;
}

GZxSceneDoc* KVxIFxPartCreateUtil::CreatePartDocument(const ZOxBODY& body, bool openFrame, double scale,
                                                      const WrgPoint3d& scaleOrigin, const HWxGUID& templateId,
                                                      const std::wstring& templatePath) {
  // The false between the template id and path is fixed here, so callers of this interface cannot
  // choose it.
  return KVxPartDoc::CreateNewDocument(body, openFrame, scale, scaleOrigin, templateId, false, templatePath);
}
