/*
 * Represents a flat pattern's part as one selected object and answers the questions that commands
 * and the browser ask of it. A selection generator registered for kObjectKind makes such
 * selections from pathed objects. Most answers start from the part and go through its document to
 * the representation manager or to the flat pattern interface. A scene path is translated from the
 * browser path only when the selection has none of its own.
 */
#include "Main/EditModes/KVxFlatPartSelection.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxStringResource.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxUtil.h"
#include "lh/LHxArrangement.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxCommandCtx.h"
#include "yl/select/OWxSelectionGenerator.h"

namespace {

// Answers of the document for a call that names a representation would be those of that representation.
auto OutsideAPICalls() { return HWxSwitched(HWxUtil::GetInAPICall, HWxUtil::SetInAPICall, false); }

UloRef<QNxNode> FlatPatternNodeOf(const UloRef<QNxPart>& part) {
  auto* flatPattern = FindInterface<IFxFlatPattern>(Ulo::InterfaceSet(part), HWxGuidForIFxFlatPattern());
  return flatPattern ? flatPattern->GetFlatPatternNode(part) : nullptr;
}

SmartPtr<TQxSelection> SelectFlatPart(const OWxPathedObject& object) {
  const UloRef<QNxPart> part = UloRef<QNxPart>(UloRef<UloIDed>::Trusted(object.Object()));
  const UloRef<KVxPartNode> node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part);
  TQxScenePath path = object.Path();
  // Switched before the document is asked for its part; otherwise the comparison below could be
  // with the part of the representation that the call names.
  const auto outside = OutsideAPICalls();
  KVxPartDoc* document = KVxPartDoc::Of(part);
  // Only the part that the document has at present gets its own node as the end of the path. For
  // another part the path stays as it was given.
  if (document && document->GetPart() == part) path.SetLast(node);
  return new KVxFlatPartSelection(node, path);
}
const OWxSelectionGenerator generator(1, KVxFlatPartSelection::kObjectKind, &SelectFlatPart);

}  // namespace

UloRef<KVxPartRepresentation> KVxFlatPartSelection::FlatPattern() const {
  KVxPartDoc* document = KVxPartDoc::Of(Part());
  const UloRef<KVxPartRepresentationMgr> manager = document ? document->GetRepresentationManager() : nullptr;
  return manager ? manager->GetRepresentation(Part()) : nullptr;
}

std::wstring KVxFlatPartSelection::TypeName() const { return HWxUtil::LoadHWxMessage(0x604B2EAD); }

// Without a document nothing stands in the way. Otherwise the document must be the active one or
// be edited from within another, and an open flat pattern mode must have no command running, in 2D
// or 3D.
bool KVxFlatPartSelection::CanDelete() const {
  KVxPartDoc* document = KVxPartDoc::Of(Part());
  if (!document) return true;
  const bool isElsewhere = document != SVxDocUtil::GetActiveDocument();
  // A part edited in place in an assembly passes, because its editing document is the assembly and
  // not itself.
  if (isElsewhere && document == SVxDocUtil::GetEditingDocument(document)) return false;
  if (!IsOn(document->GetFlatPatternEditCtx(false))) return true;
  return !IsOn(document->GetCommandCtx(false)) && !IsOn(document->GetCommandCtx3d(false));
}

// A flat pattern node without a browser representation counts as not healthy, just like a missing
// node.
bool KVxFlatPartSelection::IsHealthy() const {
  const UloRef<DYxFlatPatternConstraint> node(FlatPatternNodeOf(Part()));
  return node && node->GetBrowserRep() && node->GetBrowserRep()->IsHealthy();
}

// Returns the flat pattern node only when it is sick or comatose; null means that there is nothing
// to cure.
UloRef<UloIDed> KVxFlatPartSelection::GetPatient() const {
  const UloRef<KVxPartRepresentation> shown = FlatPattern();
  KVxPartDoc* document = KVxPartDoc::Of(Part());
  UloRef<QNxNode> node;
  // The document needs no test of its own: a representation was found, and FlatPattern finds one
  // only through the document.
  if (shown && document->GetRepresentationManager()->GetActiveRepresentation() == shown) {
    auto* util = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil());
    if (util) node = util->GetFlatPatternNode(Ulo::DatabaseOf(Part()));
  } else {
    node = FlatPatternNodeOf(Part());
  }
  return node && (node->IsSick() || node->IsComatose()) ? node : nullptr;
}

OWxPathedObject KVxFlatPartSelection::OnTarget() const {
  const UloRef<KVxPartRepresentation> flatPattern = FlatPattern();
  return flatPattern ? OWxPathedObject(flatPattern->GetPart(), kObjectKind, GetPath()) : OWxPathedObject();
}

// Handles only the request for a scene path by a selection that has no valid one; the base class
// answers the rest. The translated path is kept, so the pointer stays good as long as the
// selection. A translation that fails leaves the path invalid and is tried again at the next call.
const HWxHierPath* KVxFlatPartSelection::GetHierPath(const std::type_info& type) const {
  if (type != typeid(TQxScenePath) || GetPath().IsValid()) return KVxPartSelection::GetHierPath(type);
  if (!scenePath_.IsValid()) {
    LHxAbsPath browserPath = BrowserPath();
    KVxPartDoc* document = KVxPartDoc::Of(browserPath.Arrangement());
    if (!document) return nullptr;
    // Done before the translation, as these elements have a meaning in the browser only.
    browserPath.RemoveBrowserSpecificPathElements();
    const auto outside = OutsideAPICalls();
    document->TranslateHierPath(browserPath, typeid(LHxAbsPath), scenePath_, typeid(TQxScenePath));
  }
  return scenePath_.IsValid() ? &scenePath_ : nullptr;
}
