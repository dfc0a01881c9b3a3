/*
 * Connects the general feature commands, such as hole, extrude, revolve, chamfer, fillet and
 * pattern, to part documents. Most methods take what the user has picked and answer whether it is
 * acceptable, or which body, node or feature it stands for. Shared checks sit in the unnamed
 * namespace, and the command templates forward to them. The last group reads and changes features,
 * and refuses states that come from a different fragment than the feature.
 */
#include "Interfaces/KVxIFxPartCmds.h"

#include "Main/Document/KVxPartDoc.h"
#include "Request/FeatureData.h"
#include "Request/Hole/HoleData.h"
#include "gz/GZxEditContext.h"
#include "gz/SVxDocUtil.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/xt/XTxNameUtil.h"
#include "qn/feature/QNxAuxState.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "tq/KVxBodyNode.h"
#include "yl/select/KVxBodyNodeSelection.h"

namespace {

bool IsIn(const KVxPartSelectionBase* selection, GZxSceneDoc* document) {
  const UloRef<YLxComponentNode> node = selection ? selection->GetComponent() : nullptr;
  // The component and the design unit are compared through the common reference type, so this
  // tests for the same object. A null selection, node or document counts as not inside.
  return node && document && UloRefBase(node->GetLogicalComponent()) == document->GetDesignUnit();
}

// While the document is edited inside of an assembly, things are picked in the assembly's window.
bool IsValidTermination(const KVxPartSelectionBase* selection, GZxSceneDoc* document) {
  if (!selection || !document) return false;
  GZxSceneDoc* active = SVxDocUtil::GetActiveDocument();
  GZxEditContext* edited = active ? active->GetEditContext() : nullptr;
  bool isValid = IsIn(selection, document);
  // A pick in an assembly window belongs to the assembly's tree, so IsIn fails for it. The edit
  // context then finds the occurrence on the picked path, and the pick is valid if that occurrence
  // shows this document's design unit.
  if (!isValid && edited) {
    const QNxOccurrencePtr occurrence = edited->GetOccurrence(selection->GetPath(), 0);
    isValid = occurrence && UloRefBase(occurrence.Get()->GetComponent()) == document->GetDesignUnit();
  }
  const GZxInPlaceEditor* editor = active ? active->GetInPlaceEditor() : nullptr;
  if (!editor || !editor->IsConnected()) return isValid;
  return !isValid || !edited || edited->AcceptsPath(selection->GetPath());
}

UloRef<QNxBody> PickedBody(const KVxBodyNodeSelection* selection) {
  return selection && selection->GetBodyNode() ? selection->GetBodyNode()->GetBody() : nullptr;
}

template <class Selection>
const Selection* As(const SmartPtr<GZxSelection>& selection) {
  return dynamic_cast<const Selection*>(selection.Get());
}

UloRef<QNxNode> LastFeatureOn(const KVxFaceSelection& selection) {
  const XTxNameUtil::FeatureIds features = XTxNameUtil::GetLastFeatureActingOnFace(selection.Face());
  const UloRef<QNxPart> part = selection.GetPart();
  // The naming data yields feature ids, which have to be looked up in the fragment of the part
  // that owns the face. The test for an empty list must come first, as front() on one is
  // undefined.
  return part && !features.empty() ? part->GetFragment()->GetNode(features.front()) : nullptr;
}

bool CanTake(const UloRef<QNxFeature>& feature, const UloRef<QNxState>& state) {
  // A null state is accepted, and SetNullState depends on that. A state from another fragment is
  // not.
  return feature && (!state || state->GetFragment() == feature->GetFragment());
}

template <class Sketch>
void AppendSketches(const FeatureData* data, std::vector<UloRef<Sketch>>& sketches) {
  std::vector<UloRef<QNxSketch>> all;
  if (data && data->GetFeature()) data->GetFeature()->GetSketches(all);
  for (const UloRef<QNxSketch>& one : all) {
    // The conversion gives null for a sketch of another kind, so only those that match the element
    // type of the caller's vector are added. What the vector already held stays in it.
    if (const UloRef<Sketch> sketch(one); sketch) sketches.push_back(sketch);
  }
}

}  // namespace

template <class Interface>
bool KVxPartTerminatedCmd<Interface>::GetSelectionScenePath(const UloRef<QNxBody>&, const UloRef<KVxBodyNode>& node,
                                                            TQxScenePath& path) {
  // Only the body node is added to the path; the body itself plays no part.
  path.Push(node);
  return true;
}
template <class Interface>
bool KVxPartTerminatedCmd<Interface>::IsTerminationSelectionValid(const KVxPartSelectionBase* selection,
                                                                  GZxSceneDoc* document) {
  return IsValidTermination(selection, document);
}

template <class Interface>
bool KVxPartProfileCmd<Interface>::IsInsideComponent(GZxSceneDoc* document, const KVxPartSelectionBase* selection) {
  // Narrower than the termination check: a pick that reaches this document only through an
  // assembly's edit context does not count here.
  return IsIn(selection, document);
}
template <class Interface>
bool KVxPartProfileCmd<Interface>::GetDataForBrepId(const UloRef<QNxComponent>&, const KVxFaceSelection* selection,
                                                    UloRef<QNxBody>& body, QNxOccurrencePtr& occurrence) {
  if (!selection) return false;
  // The body may be null although the method returns true, which happens when the selection has no
  // body node.
  body = PickedBody(selection);
  occurrence = nullptr;
  return true;
}

bool KVxIFxPartExtrudeCmd::GetDataForBrepId(const UloRef<QNxComponent>& component,
                                            const KVxBodyNodeSelection* selection, UloRef<QNxBody>& body,
                                            QNxOccurrencePtr& occurrence) {
  if (!component || !selection) return false;
  // Set before the component is examined, so the caller may find a body here even when the result
  // is false.
  body = PickedBody(selection);
  return GetDataForBrepId(component, static_cast<const KVxPartSelectionBase*>(selection), occurrence);
}
bool KVxIFxPartExtrudeCmd::GetDataForBrepId(const UloRef<QNxComponent>& component,
                                            const KVxPartSelectionBase* selection, QNxOccurrencePtr& occurrence) {
  if (!component || !selection) return false;
  occurrence = nullptr;
  // True only if the component is a part; any other kind of component converts to a null
  // reference.
  return !!UloRef<QNxPart>(component);
}

template <class Interface>
bool KVxPartEdgeCmd<Interface>::AllowSelectionOnMultipleBodies() {
  auto* sheets = FindInterface<IFxFlatPatternUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFlatPatternUtil());
  // Several bodies are refused in just one case, a flat pattern document that has one body. If the
  // document or the utility interface is absent, the selection is allowed.
  return !document_ || !sheets || !document_->IsFlatPatternDocument() || !sheets->HasOneBody(document_);
}

// The template members are defined in this source file alone, so other files rely on these
// instantiations. Using a template with a further command interface needs a line here, or the link
// fails.
template class KVxPartTerminatedCmd<IFxHoleCmd>;
template class KVxPartTerminatedCmd<IFxRevolveCmd>;
template class KVxPartTerminatedCmd<IFxExtrudeCmd>;
template class KVxPartProfileCmd<IFxRevolveCmd>;
template class KVxPartProfileCmd<IFxExtrudeCmd>;
template class KVxPartEdgeCmd<IFxChamferCmd>;
template class KVxPartEdgeCmd<IFxFilletCmd>;

void KVxIFxPartHoleCmd::InitData(FeatureData* data, double length) {
  // Yields null both for null data and for data of another feature, and nothing is initialized
  // then.
  auto* hole = dynamic_cast<HoleData*>(data);
  if (!hole) return;
  hole->InitUnits(true, length);
  const UloRef<QNxPart> part(hole->GetComponent());
  const KVxPartDoc* document = KVxPartDoc::Of(part);
  const auto settings = document && document->IsFlatPatternDocument() ? DYxUtil::GetMetalBendSettings(part) : nullptr;
  // The depth is given as the name of the thickness parameter and not as a number. Outside flat
  // pattern documents settings is null and the depth is left as InitUnits made it.
  if (settings && settings->GetThicknessRef()) hole->SetHoleDepth(settings->GetThicknessRef()->GetName());
}

KVxCommandRequests::Request KVxIFxPartPatternCmd::GetReadRequestObject(FeatureData* data) {
  return KVxCommandRequests::Make(VirtualGuid(), &KVxCommandRequests::read, data);
}
KVxCommandRequests::Request KVxIFxPartPatternCmd::GetEditRequestObject(FeatureData* data) {
  return KVxCommandRequests::Make(VirtualGuid(), &KVxCommandRequests::edit, data);
}
uint32_t KVxIFxPartPatternCmd::GetSelectedOccurrenceIndex(const SmartPtr<GZxSelection>& selection) {
  const auto* picked = As<KVxPatternOccuranceSelection>(selection);
  // 0 is also the answer when no pattern occurrence is picked. GetSelectedPattern returns null in
  // that case and can tell the two apart.
  return picked ? picked->GetIndex() : 0;
}
UloRef<QNxNode> KVxIFxPartPatternCmd::GetSelectedPattern(const SmartPtr<GZxSelection>& selection) {
  const auto* picked = As<KVxPatternOccuranceSelection>(selection);
  return picked ? picked->Pattern() : nullptr;
}

UloRef<QNxNode> KVxIFxPartFeature::GetSelectedFeatureNode(const SmartPtr<GZxSelectionSet>& selected,
                                                          const HWxGUID& templateId) {
  if (!selected || selected->Count() != 1) return {};
  const SmartPtr<GZxSelection> selection = selected->First();
  const auto* partition = As<KVxPartitionFeatureSelection>(selection);
  // A partition selection is settled here: its feature is returned if that template was asked for,
  // otherwise null, and the checks below are not tried.
  if (partition) return templateId == QNxPartitionFeature::g_guid ? partition->Feature() : nullptr;
  UloRef<QNxFeature> feature;
  if (const auto* picked = As<KVxFeatureSelection>(selection)) {
    feature = picked->Feature();
  } else if (const auto* face = As<KVxFaceSelection>(selection)) {
    // Becomes null if the node found is not a feature.
    feature = UloRef<QNxFeature>(LastFeatureOn(*face));
  }
  // A face leads only to the last feature that acted on it. If a fillet did so and the extrusion's
  // template is asked for, the answer is null even though the extrusion made the face.
  return feature && feature->GetTemplateGUID() == templateId ? feature : nullptr;
}
UloRef<QNxFeature> KVxIFxPartFeature::GetPrimitiveFeature(const UloRef<QNxNode>& node) {
  return UloRef<QNxFeature>(node);
}
void KVxIFxPartFeature::SetState(const UloRef<QNxFeature>& feature, uint32_t index, const UloRef<QNxState>& state) {
  // A state that does not fit is dropped without notice, so a caller who must know has to compare
  // the fragments beforehand.
  if (CanTake(feature, state)) feature->SetState(index, state);
}
void KVxIFxPartFeature::SetNullState(const UloRef<QNxFeature>& feature, uint32_t index) {
  SetState(feature, index, nullptr);
}
void KVxIFxPartFeature::SetAuxState(const UloRef<QNxFeature>& feature, const std::string& name,
                                    const UloRef<QNxState>& state) {
  if (CanTake(feature, state)) QNxAuxState::Set(feature, name, state);
}
std::wstring KVxIFxPartFeature::GetBrowserLabel(const UloRef<QNxFeature>& feature) {
  return feature ? feature->GetBrowserLabel() : std::wstring();
}
void KVxIFxPartFeature::SetRolledComponentNode(FeatureData* data, const UloRef<YLxComponentNode>&,
                                               const UloRef<YLxComponentNode>& rolledNode) {
  if (!data) return;
  // The rolled node takes both places, and the unrolled one that is passed in goes unused.
  data->SetComponentNode(rolledNode);
  data->SetRolledComponentNode(rolledNode);
}
void KVxIFxPartFeature::GetEditingFeaturePlanarSketches(const FeatureData* data,
                                                        std::vector<UloRef<QNxPlanarSketch>>& sketches) {
  // The element type of the vector selects the kind of sketch, here planar ones and in the next
  // method 3D ones.
  AppendSketches(data, sketches);
}
void KVxIFxPartFeature::GetEditingFeature3dSketches(const FeatureData* data,
                                                    std::vector<UloRef<QNxSketch3d>>& sketches) {
  AppendSketches(data, sketches);
}
