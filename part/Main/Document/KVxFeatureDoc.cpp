/*
 * Adapts a part document to hold a single catalog feature. Each override runs the base's step
 * first and then adds its own: sketching is switched off, the extracted-feature interface is
 * added, or the extension hook is called. The document that explains the placement is kept as a
 * name and not as a pointer, so it can be stored in the archive and is searched for on each
 * request.
 */
#include "Main/Document/KVxFeatureDoc.h"

#include <new>

#include "Main/Document/KVxIFxExtractedFeature.h"
#include "Main/Document/KVxSceneDocBuilders.h"
#include "afx/CArchive.h"
#include "tq/KVxInstanceNodes.h"
#include "ulo/UloDatabase.h"

// An item that nobody has named goes by its number.
static CString GeneratedName(const GZxOleClientItem* item) {
  CString name;
  if (!item) return name;
  // An embedded item with number 3 becomes "Embedding 3"; an item of another type with that number
  // becomes "Linking 3".
  const bool isEmbedded = item->GetType() == GZxOleClientItem::E_Embedded;
  name.Format(isEmbedded ? L"Embedding %lu" : L"Linking %lu", item->GetItemNumber());
  return name;
}

KVxFeatureDoc::KVxFeatureDoc(GZxIFxDocProvider* provider) : KVxPartDoc(provider) {
  KVxPartDoc::EnableSketching(false);
  SetExtensionBuilder(KVxIFxSceneDocExBuilder_Feature::Get());
}

KVxFeatureDoc* KVxFeatureDoc::CreateFeatureDoc(GZxIFxDocProvider* provider) {
  return new (std::nothrow) KVxFeatureDoc(provider);
}

UloRef<KVxCatalogIntermediateNode> KVxFeatureDoc::IntermediateNode() {
  const UloRef<TQxGroupNode> root = GetSceneRoot();
  return root ? root->FindChild<KVxCatalogIntermediateNode>() : nullptr;
}

UloRef<KVxCatalogFeatureNode> KVxFeatureDoc::FeatureNode() {
  const UloRef<KVxCatalogIntermediateNode> node = IntermediateNode();
  return node ? node->FindChild<KVxCatalogFeatureNode>() : nullptr;
}

// Listed from the root downwards. The second one is null while the scene has no intermediate node.
std::vector<UloRef<TQxGroupNode>> KVxFeatureDoc::NodesAbovePart() { return {GetSceneRoot(), IntermediateNode()}; }

HWxGUID KVxFeatureDoc::GetCatalogTemplateGuid(UloRef<QNxPrimaryGUIDAttribute>& attribute) {
  const UloRef<QNxPart> part = GetPart();
  // The attribute is overwritten on each call, so a caller can tell by a null that the GUID was
  // newly made and is stored nowhere.
  attribute = part ? part->FindAttribute<QNxPrimaryGUIDAttribute>() : nullptr;
  return attribute ? attribute->GetHWxGUID() : HWxGUID(HWxGUID::E_New);
}

int KVxFeatureDoc::GetPlacementHelpClientItem(GZxOleClientItem*& item) const {
  // An empty name leaves the item untouched, while a search without success sets it to null. The
  // returned 0 or 1 is what tells whether one was found.
  if (placementHelp_.IsEmpty()) return 0;
  auto isHelp = [this](const std::wstring& displayName, const GZxOleClientItem* one) {
    return displayName == placementHelp_ || GeneratedName(one) == placementHelp_;
  };
  for (Position at = GetStartPosition(); at != 0;) {
    item = GetNextClientItem(at);
    if (item && isHelp(item->GetDisplayName(false), item)) return 1;
  }
  auto* self = const_cast<KVxFeatureDoc*>(this);  // the document keeps its place among the files
  // Passing true starts the walk over the linked files and false continues it. The position
  // belongs to the document, so this search also moves any other such walk that is under way.
  for (GZxRefdFile* file = self->NextRefdFile(true); file; file = self->NextRefdFile(false)) {
    item = file->GetClientItem();
    if (item && isHelp(file->GetDisplayName(false), item)) return 1;
  }
  item = nullptr;
  return 0;
}

int KVxFeatureDoc::SetPlacementHelpClientItem(const GZxOleClientItem* item) {
  // Null clears the name, after which the search gives 0 at once.
  placementHelp_ = item ? item->GetDisplayName(false) : std::wstring();
  return 1;
}

bool KVxFeatureDoc::CreateInitialData() {
  if (!KVxPartDoc::CreateInitialData()) return false;
  // Repeated after the base's setup, so that sketching ends up off whatever that setup did.
  EnableSketching(false);
  return true;
}

int KVxFeatureDoc::OnNewDocument() {
  if (KVxPartDoc::OnNewDocument() == 0) return 0;
  EnableSketching(false);
  return 1;
}

void KVxFeatureDoc::AddInterfaces() {
  KVxPartDoc::AddInterfaces();
  Ulo::New<KVxIFxExtractedFeature>(Ulo::SegmentOf(GetUloDb()));
}

void KVxFeatureDoc::OnFinalInitialize(bool isNew) {
  KVxPartDoc::OnFinalInitialize(isNew);
  KVxFeatureDocExtra()->OnFinalInitialize(this);
}

void KVxFeatureDoc::Serialize(CArchive& archive) {
  KVxPartDoc::Serialize(archive);
  if (archive.IsStoring()) {
    archive.WriteText(placementHelp_);
    return;
  }
  // Cleared first, so that a name from before the reading doesn't survive when the archive holds
  // none.
  placementHelp_.clear();
  const bool isStored = archive.UnreadBytes() > 0;  // earlier documents end here
  // After a failed read the name is emptied again, so that no partly read text is searched for.
  if (isStored && !archive.ReadText(placementHelp_)) placementHelp_.clear();
}
