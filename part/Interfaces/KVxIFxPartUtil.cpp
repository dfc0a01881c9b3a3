#include "Interfaces/KVxIFxPartUtil.h"

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxUtil.h"
#include "Request/KVxDocRequest.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/KVxBodyEntry.h"
#include "gz/GZxCompositChangeRequest.h"
#include "gz/SVxDocUtil.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/LHxVisitor.h"
#include "lh/YLxEntries.h"
#include "qn/part/QNxPart.h"

namespace {

using Entries = IFxPartUtil::Entries;

KVxPartDoc* AsPart(GZxSceneDoc* document) { return dynamic_cast<KVxPartDoc*>(document); }

class KVxCollectFeaturesVisitor final : public LHxVisitor {
 public:
  KVxCollectFeaturesVisitor(Entries& entries, UloRefVect& features) : entries_(entries), features_(features) {}

  void VisitEntry(const LHxContext&, UloRef<LHxEntry> entry) override {
    const UloRef<KVxFeatureEntry> shown(entry);
    if (!shown || !shown->Subject()) return;
    entries_.push_back(entry);
    features_.push_back(shown->Subject());
    found_ = true;
  }
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry>) override { return !found_; }
  void OnPostVisit(const LHxContext&, UloRef<LHxEntry>) override { found_ = false; }

 private:
  Entries& entries_;
  UloRefVect& features_;
  bool found_ = false;
};

class KVxBodyEntryCollector final : public LHxVisitor {
 public:
  explicit KVxBodyEntryCollector(Entries& entries) : entries_(entries) {}

  void VisitEntry(const LHxContext&, UloRef<LHxEntry> entry) override {
    if (UloRef<KVxBodyEntry>(entry)) entries_.push_back(entry);
  }
  bool ShouldVisitChildren(const LHxContext&, UloRef<LHxEntry> entry) override {
    return !!UloRef<KVxBodyFolderEntry>(entry);
  }

 private:
  Entries& entries_;
};

template <class Do>
bool ForEachReference(const UloRef<QNxNode>& feature, Do run) {
  KVxPartDoc* document = KVxPartDoc::Of(feature);
  const UloRef<KVxFeatureEntry> entry = KVxFeatureEntry::GetFeatureEntry(document, feature);
  if (!entry) return false;
  for (const UloRef<LHxEntry>& child : KVx::Children(document, entry)) {
    if (const UloRef<YLxReferenceFeatureEntry> reference(child); reference) run(*entry, reference);
  }
  return true;
}

}  // namespace

bool KVxIFxPartUtil::GetFeatureEntries(GZxSceneDoc* document, Entries& entries, UloRefVect& features) {
  KVxPartDoc* part = AsPart(document);
  if (!part) return false;
  entries.clear();
  features.clear();
  KVxCollectFeaturesVisitor visitor(entries, features);
  KVx::Traverse(part, visitor);
  return true;
}

void KVxIFxPartUtil::GetBodyEntries(GZxSceneDoc* document, Entries& entries) {
  const UloRef<LHxArrangement> arrangement = document ? document->GetDefaultArrangement() : nullptr;
  const UloRef<LHxEntry> root = arrangement ? arrangement->RootEntry() : nullptr;
  if (!root) return;
  KVxBodyEntryCollector visitor(entries);
  LHxContext(LHxAbsPath(arrangement, {root})).Traverse(&visitor);
}

UloRef<QNxFeature> KVxIFxPartUtil::GetFeatureFromSelection(const GZxSelection* selection) {
  return selection ? KVxUtil::GetFeatureFromTQxSelection(selection) : nullptr;
}

UloRef<QNxPart> KVxIFxPartUtil::GetPart(GZxSceneDoc* document) {
  KVxPartDoc* part = AsPart(document);
  return part ? part->GetPart() : nullptr;
}

SmartPtr<GZxCompositChangeRequest> KVxIFxPartUtil::CreateFeatPropCompositeRequest() {
  return KVxCompositeRequests::CreateFeatPropCompositeRequest();
}

bool KVxIFxPartUtil::RemoveReferenceFeatureChildren(const UloRef<QNxNode>& feature) {
  return ForEachReference(feature, [](KVxFeatureEntry& entry, const UloRef<YLxReferenceFeatureEntry>& reference) {
    entry.RemoveChild(reference);
    Ulo::Delete(reference);
  });
}
bool KVxIFxPartUtil::RefreshReferenceFeatureChildren(const UloRef<QNxNode>& feature) {
  return ForEachReference(
      feature, [](KVxFeatureEntry&, const UloRef<YLxReferenceFeatureEntry>& reference) { reference->SetModified(); });
}

UloRef<QNxFeature> KVxIFxPartUtil::InitializeBaseBody(GZxSceneDoc* document, const ZOxBODY& body,
                                                      const HWxGUID& templateId, bool newResultBody,
                                                      QNxTranslatorCreateIFOHelper* importHelper, bool tSpline,
                                                      bool markAsRMM) {
  KVxPartDoc* part = AsPart(document);
  if (!part) return {};
  return KVxInit::InitializeBaseBody(part, body, templateId, newResultBody, importHelper, tSpline, markAsRMM, false, 0);
}
