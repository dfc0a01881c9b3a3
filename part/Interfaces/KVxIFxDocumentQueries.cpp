/*
 * Answers small questions about a part document by passing them on to the document that each
 * object was built with. Two of the answers are more than a forwarded call: segments are matched
 * with kind numbers in both directions, and roots of quite different sorts are returned through
 * one reference type. What the document does not have comes back as null, zero or an empty
 * reference, so callers have to test for it.
 */
#include "Interfaces/KVxIFxDocumentQueries.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "others/ufr/UFRx.h"
#include "others/xj/XJxBOM.h"
#include "qn/part/QNxPart.h"
#include "qn/part/QNxUsePrimaryPart.h"
#include "tq/KVxPartNode.h"
#include "tq/OWxPath.h"
#include "tq/TQxSceneTagMap.h"

UloSegment* KVxIFxDocSegment::GetSegment(uint32_t kind) {
  switch (kind) {
    case E_DesignCore:
      return document_->GetRVSegment();
    case E_Graphics:
      return document_->GetGraphicsSegment();
    case E_Application:
      return document_->GetAppSegment();
    case E_Browser:
      return document_->GetBrowserSegment();
    default:
      return nullptr;
  }
}

// The way back from GetSegment for the same four kinds. A null segment matches no row and ends as
// E_Other, which GetSegment in turn answers with null.
uint32_t KVxIFxDocSegment::GetSegmentKind(const UloSegment* segment) {
  const std::pair<UloSegmentType*, EKind> kinds[] = {{KVx::AppSegType(), E_Application},
                                                     {KVx::HQxSegType(), E_Graphics},
                                                     {KVx::RvSegType(), E_DesignCore},
                                                     {KVx::LHxSegType(), E_Browser}};
  for (const auto& [type, kind] : kinds) {
    if (segment && segment->GetType() == type) return kind;
  }
  return E_Other;
}

bool KVxIFxProxyDocument::SetProxyDocFlag() { return document_->SetProxyDocFlag(); }
bool KVxIFxProxyDocument::IsProxyDoc() { return document_->isProxyDoc(); }

void KVxIFxLevelsOfDetail::GetTolerancesToSave(TQxToleranceList& tolerances) {
  tolerances = document_->GetListOfTolerancesToBeSaved();
}
void KVxIFxLevelsOfDetail::SetSavedLODs(uint32_t mask) { document_->SetSavedLODs(mask); }

UloRef<XJxBOM> KVxIFxBOM::GetBOM() { return document_->GetBOM(); }
// Zero also stands for a document without settings, so it does not prove that zero was set.
uint32_t KVxIFxBOM::GetDefaultBOMStructure() {
  const UFRxCompSettings* settings = GetBOMSettings();
  return settings ? settings->GetDefaultBOMStructure() : 0;
}
// Without settings the value is dropped and the caller is not told.
void KVxIFxBOM::SetDefaultBOMStructure(uint32_t structure) {
  if (UFRxCompSettings* settings = GetBOMSettings()) settings->SetDefaultBOMStructure(structure);
}
UFRxCompSettings* KVxIFxBOM::GetBOMSettings() { return document_->GetCompSettings(0); }

UloRef<UloIDed> KVxIFxUFRxRoots::GetRoot(uint32_t kind) {
  const auto rootOf = [](UloSegment* segment) {
    return segment ? UloRef<UloIDed>(segment->GetRoot(0)) : UloRef<UloIDed>();
  };
  switch (kind) {
    case E_PartNode:
      return document_->GetRootPartNode();
    case E_BrowserEntry: {
      const UloRef<LHxArrangement> arrangement = document_->GetDefaultArrangement();
      // The empty reference is typed as LHxEntry so that it can stand beside the root entry in the
      // conditional.
      return arrangement ? arrangement->RootEntry() : UloRef<LHxEntry>();
    }
    case E_PrimaryPart:
      return document_->GetPrimaryPart();
    case E_Bodies: {
      // Nothing uses this object by name; it works by its lifetime, so it must be made before the
      // segment is fetched and live until the root is read. The braces around the case are needed
      // because a later label may not jump past its initialisation.
      const QNxUsePrimaryPart usePrimaryPart;
      return rootOf(document_->GetBREPSegment());
    }
    case E_BOM:
      return document_->GetBOM();
    case E_Notebook:
      return rootOf(document_->GetNotebookSegment());
    default:
      return {};
  }
}

bool KVxIFxSelectionRoot::GetSelectionRoot(OWxPath& path) {
  // The path leads from the scene root to the component node that the scene tag map holds for the
  // part; the order of the two matters.
  const auto part = TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(document_->GetPart());
  path = OWxPath(OWxPath::E_Scene, {document_->GetSceneRoot(), part});
  return true;
}
