/*
 * Changes the elements, the consumed sketches and the flags of a client feature, with a request
 * class for each kind of change. In each of them Inputs passes the arguments through a line under
 * fixed keys, ValidateInputs refuses those that do not fit, and _Execute makes the change. The add
 * request depends on that order, as it learns during validation at which end the element goes.
 * Requests that change elements, consumed nodes or solving end with an update of the component;
 * those that only set display flags do not. Every refusal carries a number of its own, which tells
 * the check that failed.
 */
#include "Request/ClientFeature/ClientFeatureElementReq.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "lh/LHxArrangement.h"
#include "others/ifx/IFxClientFeature.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"

namespace {
constexpr HWxSource Fail{"Request/ClientFeatureElementReq"};

bool Contains(const QNxNodes& nodes, const UloRef<QNxNode>& node) {
  return std::ranges::find(nodes, node) != nodes.end();
}

bool IsConsumedBy(const UloRef<QNxSketch>& sketch, const UloRef<QNxClientFeature>& feature) {
  return Contains(feature->GetConsumedNodes(), sketch);
}
}  // namespace

// The definition is taken apart here because its node and three flags pass through a line under
// separate keys.
RQxClientFeatureAddElementRequest::RQxClientFeatureAddElementRequest(const UloRef<QNxClientFeature>& feature,
                                                                     const ClientFeatureElementDef& element)
    : ClientFeatureRequest({kName, 0x604B6292, Fail, 0xE04B63D3}, feature),
      element_(element.GetNode()),
      visible_(element.IsVisible()),
      editable_(element.IsEditable()),
      highlight_(element.IsHighlightedWithFeature()) {}

// The end at which the element goes is not among the keys, since ValidateInputs works it out from
// the browser order.
void RQxClientFeatureAddElementRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"ClientFeatureElement", element_);
  line(L"ElementVisibility", visible_);
  line(L"ElementEditability", editable_);
  line(L"ElementHighlight", highlight_);
}

HWxResult RQxClientFeatureAddElementRequest::ValidateInputs(GZxSceneDoc*) {
  IFxClientFeature* api = Api();
  if (!api || !IsOfSameDocument(element_)) return Refuse(141);
  if (!QNxClientFeature::CanHold(element_)) return Refuse(152);
  // A node is either consumed by the feature or an element of it, not both; the consume request
  // keeps the same rule from its side.
  if (Contains(feature_->GetConsumedNodes(), element_)) return Refuse(161);
  // An empty feature has no neighbours that the element must touch, so any place will do and
  // atFront_ keeps its value.
  if (feature_->GetChildren().empty() && feature_->GetConsumedNodes().empty()) return {};
  UloRef<QNxNode> first, last;
  // The feature and the element together must form an unbroken run. IsContiguous also gives the
  // ends of that run: if it starts with the element, the element goes to the front, otherwise to
  // the back.
  if (!api->IsContiguous({element_, feature_}, first, last)) return Refuse(177);
  atFront_ = first == element_;
  return {};
}

HWxResult RQxClientFeatureAddElementRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxComponent> component = ComponentOf(document);
  if (!component) return Refuse(203);
  // A feature without children takes its place from the element: it is moved to just before the
  // element, and only then takes it in.
  if (feature_->GetChildren().empty()) {
    (void)QNxBrowserUtil::DoReorderSurgery(UloRef<QNxComplexTemplate>(element_->GetFragment()->GetContainer()),
                                           feature_, feature_, element_, QNxBrowserUtil::eBefore);
  }
  if (!feature_->AddElement(element_, atFront_, visible_, editable_, highlight_)) return Refuse(218);
  Announce(feature_);
  (void)component->UpdateComponent(false, nullptr);
  return {};
}

RQxClientFeatureRemoveElementRequest::RQxClientFeatureRemoveElementRequest()
    : ClientFeatureRequest({kName, 0x604B6293, Fail, 0xE04B63D4}) {}
RQxClientFeatureRemoveElementRequest::RQxClientFeatureRemoveElementRequest(const UloRef<QNxClientFeature>& feature,
                                                                           const UloRef<QNxNode>& element,
                                                                           const QNxNodes& ownedParameters)
    : ClientFeatureRequest({kName, 0x604B6293, Fail, 0xE04B63D4, 0x80}, feature),
      element_(element),
      parameters_(ownedParameters) {}

void RQxClientFeatureRemoveElementRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"ClientFeatureElement", element_);
  line.Later(L"ElementOwnedParameters", parameters_);
}

// Checks only that both are given. Whether the element stands at an end is left to _Execute, which
// gets the list of elements.
HWxResult RQxClientFeatureRemoveElementRequest::ValidateInputs(GZxSceneDoc*) {
  return feature_ && element_ ? HWxResult() : Refuse(301);
}

// Releases the sketches that only the element used: they go with it. The others stand between the elements that stay.
HWxResult RQxClientFeatureRemoveElementRequest::ReleaseSketches(IFxClientFeature& api, bool isFirst) const {
  std::vector<UloRef<QNxSketch>> own;
  if (const UloRef<QNxFeature> feature(element_); feature) feature->GetSketches(own);
  for (const UloRef<QNxSketch>& sketch : own) {
    // A shared sketch has other users, and one that the feature does not consume has no tie here
    // to undo, so both are left as they are.
    if (sketch->IsShared() || !IsConsumedBy(sketch, feature_)) continue;
    QNxClientFeature::RemoveAssociation(feature_, sketch);
    QNxBrowserUtil::RemoveBrowserChild(feature_, sketch);
  }
  // The loop runs over a copy of the list, so releasing a node cannot disturb it.
  for (const UloRef<QNxNode>& consumed : QNxNodes(feature_->GetConsumedNodes())) {
    if (consumed->IsShared()) continue;
    // Nodes on the outer side of the leaving element would be parted from those that stay. Below
    // the last element they cause a refusal, above the first they are released. A sole element
    // counts as the first, so it takes the second way.
    if (!isFirst && QNxBrowserUtil::IsAnyNode1BelowAnyNode2(consumed, element_)) return Refuse(348);
    if (isFirst && QNxBrowserUtil::IsAnyNode1AboveAnyNode2(consumed, element_)) {
      api.ReleaseElement(feature_, consumed, nullptr);
    }
  }
  return {};
}

// Takes an element only from an end, so that the rest stays an unbroken run: of A, B and C, either
// A or C can go, but B is refused.
HWxResult RQxClientFeatureRemoveElementRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxComponent> component = ComponentOf(document);
  IFxClientFeature* api = Api();
  if (!component || !api) return Refuse(321);
  QNxNodes elements;
  api->GetElements(feature_, elements);
  if (elements.empty()) return Refuse(329);
  const bool isFirst = elements.front() == element_;
  if (!isFirst && elements.back() != element_) return Refuse(334);
  // Has to come before RemoveElement, because it compares the browser positions of the sketches
  // with that of the element while the feature still holds it.
  HWX_TRY(ReleaseSketches(*api, isFirst));
  api->RemoveElement(feature_, element_);
  for (const UloRef<QNxNode>& parameter : parameters_) {
    // Asked after the element is gone, so the answer is about the feature as it is now. A
    // parameter that the feature still depends on stays hidden, and one that is not hidden is left
    // alone.
    const bool isHidden = Contains(feature_->GetHiddenParameters(), parameter);
    if (isHidden && !feature_->IsInDependencySet(parameter)) api->ToggleParameterVisible(parameter, true);
  }
  Announce(feature_);
  // A client feature can itself belong to another one, which has to hear of the change too.
  if (const UloRef<QNxClientFeature> parent = QNxClientFeature::OwnerOf(feature_); parent) Announce(parent);
  (void)component->UpdateComponent(false, nullptr);
  return {};
}

// The key of the flag comes from the derived class, so the three flag requests share this method
// and still write different lines.
void ClientFeatureFlagRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"ClientFeatureElement", element_);
  line(key_, on_);
}

// The element must be among the children; a sketch that the feature merely consumes is not enough.
HWxResult ClientFeatureFlagRequest::ValidateInputs(GZxSceneDoc*) {
  return feature_ && element_ && Contains(feature_->GetChildren(), element_) ? HWxResult() : Refuse(441);
}

HWxResult ClientFeatureFlagRequest::_Execute(GZxSceneDoc* document) {
  // The flags are kept in an attribute of the element, not in the feature, so an element without
  // that attribute is refused.
  const auto element = element_->FindAttribute<Attribute>();
  if (!document || !element) return Refuse(462);
  (element.Get()->*set_)(on_);
  Announce(feature_);
  const UloRef<LHxDocManager> browser = document->GetBrowserMgr();
  // The setter tells which flag is meant. Visibility and editability ask the browser for a full
  // rebuild, highlighting does not. A document without a browser still gets its flag set.
  const bool changesRows = set_ != &Attribute::SetHighlightWithFeature;
  if (changesRows && browser && browser->GetPathTranslator()) browser->GetPathTranslator()->SetFullRebuild();
  return {};
}

// This constructor and the next two only choose the facts, the key and the setter; the base does
// the work. The keys are the ones that the add request uses for the same flags.
RQxClientFeatureElementVisibilityRequest::RQxClientFeatureElementVisibilityRequest(
    const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& element, bool on)
    : ClientFeatureFlagRequest({kName, 0x604B6294, Fail, 0xE04B63D5}, L"ElementVisibility", &Attribute::SetVisible,
                               feature, element, on) {}
RQxClientFeatureElementEditabilityRequest::RQxClientFeatureElementEditabilityRequest(
    const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& element, bool on)
    : ClientFeatureFlagRequest({kName, 0x604B6295, Fail, 0xE04B63D6}, L"ElementEditability", &Attribute::SetEditable,
                               feature, element, on) {}
// Passes the very setter that _Execute compares with, which is how this request goes without a
// rebuild of the browser.
RQxClientFeatureElementHighlightingRequest::RQxClientFeatureElementHighlightingRequest(
    const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& element, bool on)
    : ClientFeatureFlagRequest({kName, 0x604B6299, Fail, 0xE04B63D9}, L"ElementHighlight",
                               &Attribute::SetHighlightWithFeature, feature, element, on) {}

RQxClientFeatureConsumeRequest::RQxClientFeatureConsumeRequest(const UloRef<QNxClientFeature>& feature,
                                                               const QNxNodeSet& consumed, const QNxNodeSet& released)
    : ClientFeatureRequest({kName, 0x604B6298, Fail, 0xE04B63D8}, feature),
      consumed_(consumed.Nodes()),
      released_(released.Nodes()) {}

void RQxClientFeatureConsumeRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"NodesToBeConsumed", consumed_);
  line(L"NodesToBeUnconsumed", released_);
}

HWxResult RQxClientFeatureConsumeRequest::ValidateInputs(GZxSceneDoc*) {
  IFxClientFeature* api = Api();
  // Either list may be empty, but not both, for then there would be nothing to do.
  if (!api || (consumed_.empty() && released_.empty())) return Refuse(821);
  for (const UloRef<QNxNode>& node : consumed_) {
    // The reference is null for a node that is not a sketch, and such a node is refused. So is a
    // sketch that the feature stands above: what it consumes must not come after it.
    const UloRef<QNxSketch> sketch(node);
    if (!sketch || !IsOfSameDocument(node) || QNxBrowserUtil::IsAnyNode1AboveAnyNode2(feature_, node))
      return Refuse(836);
    if (Contains(feature_->GetChildren(), node) || IsConsumedBy(sketch, feature_)) return Refuse(849);
  }
  for (const UloRef<QNxNode>& node : released_) {
    const UloRef<QNxSketch> sketch(node);
    // A node to be released must be consumed now, while a node to be consumed must not be. A node
    // that is in both lists therefore fails one of the two checks.
    if (!sketch || !IsOfSameDocument(node) || !IsConsumedBy(sketch, feature_) || !api->CanRelease(node))
      return Refuse(871);
  }
  return {};
}

HWxResult RQxClientFeatureConsumeRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxComponent> component = ComponentOf(document);
  IFxClientFeature* api = Api();
  if (!component || !api) return Refuse(903);
  // Consumes first and releases afterwards. The first node that fails ends the request, and the
  // component is then not updated.
  for (const UloRef<QNxNode>& node : consumed_) {
    if (!api->Consume(feature_, node)) return Refuse(911);
  }
  for (const UloRef<QNxNode>& node : released_) {
    if (!api->Release(feature_, node)) return Refuse(918);
  }
  (void)component->UpdateComponent(false, nullptr);
  return {};
}

RQxClientFeatureCustomSolvedRequest::RQxClientFeatureCustomSolvedRequest(const UloRef<QNxClientFeature>& feature,
                                                                         bool solved)
    : ClientFeatureRequest({kName, 0x604B629D, Fail, 0xE04B63DD}, feature), solved_(solved) {}

void RQxClientFeatureCustomSolvedRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"ClientFeatureCustomSolved", solved_);
}

HWxResult RQxClientFeatureCustomSolvedRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxComponent> component = ComponentOf(document);
  if (!component) return Refuse(1021);
  feature_->SetCustomSolved(solved_);
  // The flag is set first, then the fragment is told of the change for the feature's copier with
  // the same value, and the update of the component comes last, so that it works with both.
  feature_->GetFragment()->DependencyChange(feature_->GetClientFeatureCopier(), solved_);
  (void)component->UpdateComponent(false, nullptr);
  return {};
}

RQxClientFeatureClientGraphicsHighlightingRequest::RQxClientFeatureClientGraphicsHighlightingRequest(
    const UloRef<QNxClientFeature>& feature, bool highlight)
    : ClientFeatureRequest({kName, 0x604B62A1, Fail, 0xE04B63E4}, feature), highlight_(highlight) {}

void RQxClientFeatureClientGraphicsHighlightingRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"HighlightClientGraphicsWithFeature", highlight_);
}

HWxResult RQxClientFeatureClientGraphicsHighlightingRequest::_Execute(GZxSceneDoc* document) {
  // The component is needed here only as a check. It is not updated, since the flag concerns
  // highlighting and not the shape of the part.
  if (!ComponentOf(document)) return Refuse(1121);
  feature_->SetClientFlag(QNxClientFeature::kHighlightGraphics, highlight_);
  return {};
}
