/*
 * Implements the four requests that create an add-in's client feature, hide its parameters, change
 * what it depends on and mark it for another solution. Inputs passes the fields of a request to or
 * from a transcript line, ValidateInputs checks them and _Execute changes the model. The later
 * steps dereference feature_ or the component of the data without asking again, so they count on
 * ValidateInputs having succeeded. Refusals carry a place number that tells the checks apart.
 */
#include "Request/ClientFeature/ClientFeatureReq.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxClientFeature.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/node/QNxUserActionRestrictionsAttr.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/units/QNxReal.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/FeatureEventUtil.h"

namespace {
// Called with an error code and a place, it gives the HWxResult of a failure. The constructors
// hand it to the base class, whose Refuse calls it with the code of the request.
constexpr HWxSource Fail{"Request/ClientFeatureReq"};
// Given to the event before creation, when there is no feature yet that could tell its type.
// CanDependOn lists the same number, so a client feature in a part can depend on another one.
constexpr uint32_t kObjectType = 0x5019100;

// A parameter that an add-in made is safe from the user as long as a client feature needs it.
void CountUse(const UloRef<QNxNode>& object, bool isUsed) {
  // The cast gives null for objects that are no scalars, so callers may pass any dependency
  // object. Internal parameters, the user's own and those without the attribute of an add-in are
  // left uncounted.
  const UloRef<QNxScalar> parameter(object);
  if (!parameter || parameter->IsInternalParameter() || parameter->IsUserParameter()) return;
  const auto made = parameter->FindAttribute<APICreatedParamAttr>();
  if (!made) return;
  const uint32_t count = made->GetUseCount();
  // The count is unsigned, so taking one from 0 would wrap around to a huge number. Subtracting
  // the comparison keeps it at 0, while 2 becomes 1.
  made->SetUseCount(isUsed ? count + 1 : count - (count > 0));
  made->SetInUse(made->GetUseCount() > 0);
  const auto restrictions = parameter->FindAttribute<QNxUserActionRestrictionsAttr>();
  // When a use ends but others remain, as from 2 to 1, the restrictions stay as they are. Only the
  // step to 0 changes them.
  if (restrictions && (isUsed || !made->IsInUse())) restrictions->SetRestrictions(isUsed ? 0 : 1);
}
}  // namespace

// data may be null for a request that is to be read from a line; InitFromTranscript then provides
// the data.
RQxClientFeatureCreateRequest::RQxClientFeatureCreateRequest(ClientFeatureData* data)
    : ClientFeatureRequest({kName, 0x604B6291, Fail, 0xE04B63D1}), data_(data) {}

HWxResult RQxClientFeatureCreateRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  constexpr uint32_t kNoComponent = 0xE04B638C;
  const UloRef<QNxComponent> component = ComponentOf(document);
  // Uses a code of its own instead of the one that Refuse would give.
  if (!component) return Fail(kNoComponent, 173);
  own_ = std::make_unique<ClientFeatureData>(component);
  // Has to be set before the base class gets the line, because Inputs works through data_ without
  // checking it.
  data_ = own_.get();
  return YLxChildRequest::InitFromTranscript(document, line);
}

void RQxClientFeatureCreateRequest::Inputs(YLxLine& line) {
  QNxNodes elements;
  std::vector<bool> visible, editable;
  // On a line the elements are three parallel lists. Writing fills them from the data; for
  // reading, InitFromTranscript has made new data without elements, so they start empty.
  for (const ClientFeatureElementDef& element : data_->elements_) {
    elements.push_back(element.GetNode());
    visible.push_back(element.IsVisible());
    editable.push_back(element.IsEditable());
  }
  line(L"ClientId", data_->clientId_);
  line(L"FeatureType", data_->featureType_);
  line(L"Elements", elements);
  line(L"ElementVisibilities", visible);
  line(L"ElementEditabilities", editable);
  line(L"ConsumedNodes", data_->consumed_);
  line.Later(L"IsCustomSolved", data_->customSolved_);
  line.Later(L"HightLightCGs", data_->highlightGraphics_);
  line.Later(L"DependencyObjects", data_->dependencies_);
  if (!line.IsReading()) return;
  // The loop below indexes all three lists by the position of the element. Three elements with two
  // visibilities would read past the end, so lists of unequal length are refused.
  if (visible.size() != elements.size() || editable.size() != elements.size()) return line.Try(Refuse(214));
  // Appends in the order of the line. The first element must stay first, since ValidateInputs and
  // Show take their bearings from it.
  for (size_t i = 0; i < elements.size(); ++i) data_->InsertElementDef(elements[i], visible[i], editable[i]);
}

HWxResult RQxClientFeatureCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!data_ || !data_->component_) return Refuse(316);
  // Writes the choice back into the data, so that _PreExecute and _Execute work on the same
  // component that is checked here. The caller's data changes with it.
  if (const UloRef<QNxPart> part(data_->component_); part) data_->component_ = QNxFormInWork::Choose(part);
  // A feature without elements is allowed. These checks start from the first element and are
  // skipped then.
  if (!data_->elements_.empty()) {
    const UloRef<QNxNode>& first = data_->elements_.front().GetNode();
    const UloRef<QNxFragment> fragment = first ? first->GetFragment() : nullptr;
    auto* api = Ulo::InterfaceSet(data_->component_)->Find<IFxClientFeature>(HWxGuidForIFxClientFeature());
    // The first element has to lie in the fragment of the component, as _Execute makes the feature
    // there. A null element has no fragment and is refused as well.
    if (!fragment || fragment != data_->component_->GetFragment() || !api) return Refuse(327);
    if (!api->CanCreateClientFeature(fragment, data_->elements_)) return Refuse(331);
    for (const UloRef<QNxNode>& node : data_->consumed_) {
      // What the feature consumes must stand above its first element in the browser.
      if (!node || !QNxBrowserUtil::IsAnyNode1BelowAnyNode2(first, node)) return Refuse(339);
    }
  }
  return CanDependOn(document, QNxNodeSet(data_->dependencies_)) ? HWxResult() : Refuse(345);
}

HWxResult RQxClientFeatureCreateRequest::_PreExecute(GZxSceneDoc* document) {
  // Fires no event if the base class fails, since its result is returned at once.
  HWX_TRY(YLxChildRequest::_PreExecute(document));
  return FeatureEventUtil::FireXLayerPreEntityEvent(data_->component_->GetFragment(), 1, kObjectType);
}

// Lists the feature where its elements are; else last.
void RQxClientFeatureCreateRequest::Show(const UloRef<QNxComponent>& component) {
  using enum QNxBrowserUtil::EInsertionLocationType;
  const UloRef<QNxNode> first = data_->elements_.empty() ? nullptr : data_->elements_.front().GetNode();
  QNxBrowserUtil::MakeBrowserVisible(feature_, nullptr, first, first ? eBefore : eAfter);
  YLxClientFeatureNode::BuildSceneNode(component, feature_);
}

HWxResult RQxClientFeatureCreateRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxComponent>& component = data_->component_;
  (void)component->UpdateComponent(false, nullptr);
  const UloRef<QNxFragment> fragment = component->GetFragment();
  // The class can't be deduced from an argument, hence the calls through operator(). Both kinds of
  // feature take the same arguments.
  const auto make = [&]<class Feature>() {
    return QNx::Make<Feature>(fragment, data_->clientId_, data_->featureType_, data_->customSolved_);
  };
  // One branch is converted by hand because the two classes give different reference types, and
  // the conditional needs a common one.
  feature_ = document->GetDocumentType() == 2 ? UloRef<QNxClientFeature>(make.operator()<QNxClientObject>())
                                              : make.operator()<QNxClientFeature>();
  feature_->SetClientFlag(QNxClientFeature::kHighlightGraphics, data_->highlightGraphics_);
  Show(component);
  for (const ClientFeatureElementDef& element : data_->elements_) {
    feature_->AddElement(element.GetNode(), false, element.IsVisible(), element.IsEditable(),
                         element.IsHighlightedWithFeature());
  }
  // Api asks feature_ for the interface, so it can't be called before the feature is made.
  // ValidateInputs had to ask the component instead.
  IFxClientFeature* api = Api();
  if (!api) return Refuse(421);
  for (const UloRef<QNxNode>& node : data_->consumed_) {
    if (!api->Consume(feature_, node)) return Refuse(427);
  }
  feature_->SetDependencyObjects(QNxNodeSet(data_->dependencies_));
  // The event is raised while the creation flags have not been cleared yet. Keep this order, as
  // receivers may look at the flags.
  Announce(feature_);
  feature_->SetClientFlag(QNxClientFeature::kCreating, false);
  feature_->ClearFlag(QNxObject::kBeingCreated);
  feature_->GetClientFeatureCopier()->ClearFlag(QNxObject::kBeingCreated);
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // Registers the feature under the next request number, by which transcript lines can refer to
  // it.
  transcript.RegisterRef(transcript.GetNextRefRequestId(), 1, feature_);
  (void)component->UpdateComponent(false, nullptr);
  return {};
}

HWxResult RQxClientFeatureCreateRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PostExecute(document));
  // By now there is a feature, so this event gets the feature itself, where the one before got a
  // fragment and a type.
  return FeatureEventUtil::FireXLayerPostEntityEvent(feature_, 1);
}

RQxClientFeatureHiddenParametersRequest::RQxClientFeatureHiddenParametersRequest(
    const UloRef<QNxClientFeature>& feature, const QNxNodeSet& hidden, const QNxNodeSet& owned)
    : ClientFeatureRequest({kName, 0x604B629F, Fail, 0xE04B63DF}, feature),
      hidden_(hidden.Nodes()),
      owned_(owned.Nodes()) {}

void RQxClientFeatureHiddenParametersRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"HiddenParameters", hidden_);
  line(L"OwnedParameters", owned_);
}

HWxResult RQxClientFeatureHiddenParametersRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!document || !feature_) return Refuse(541);
  // Each hidden parameter must be a QNxReal and among the owned ones: with d0 and d1 owned, hiding
  // d1 passes and hiding d2 is refused. An empty list passes and hides nothing.
  const bool areOwn = std::ranges::all_of(hidden_, [this](const UloRef<QNxNode>& parameter) {
    return UloRef<QNxReal>(parameter) && std::ranges::find(owned_, parameter) != owned_.end();
  });
  return areOwn ? HWxResult() : Refuse(549);
}

HWxResult RQxClientFeatureHiddenParametersRequest::_Execute(GZxSceneDoc*) {
  IFxClientFeature* api = Api();
  if (!api) return Refuse(561);
  feature_->SetHiddenParameters(hidden_);
  // Goes through all owned parameters, not just the hidden ones, so that one hidden earlier is
  // shown again when it is no longer listed. With d0 and d1 owned and d1 hidden, d0 gets true and
  // d1 false.
  for (const UloRef<QNxNode>& parameter : owned_) {
    api->ToggleParameterVisible(parameter, std::ranges::find(hidden_, parameter) == hidden_.end());
  }
  return {};
}

RQxClientFeatureObjectDependencyRequest::RQxClientFeatureObjectDependencyRequest(
    const UloRef<QNxClientFeature>& feature, const QNxNodeSet& objects, bool adds)
    : ClientFeatureRequest({kName, 0x604B629E, Fail, 0xE04B63DE}, feature), objects_(objects.Nodes()), adds_(adds) {}

void RQxClientFeatureObjectDependencyRequest::Inputs(YLxLine& line) {
  ClientFeatureRequest::Inputs(line);
  line(L"DependencyObjects", objects_);
  line(L"AddOrRemove", adds_);
}

HWxResult RQxClientFeatureObjectDependencyRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!document || !feature_ || objects_.empty()) return Refuse(651);
  const auto isKnown = [this](const UloRef<QNxNode>& object) { return feature_->IsInDependencySet(object); };
  // Removal is all or nothing: one object that the feature doesn't depend on refuses the whole
  // request.
  if (!adds_ && !std::ranges::all_of(objects_, isKnown)) return Refuse(658);
  if (!CanDependOn(document, QNxNodeSet(objects_))) return Refuse(663);
  // The copier stands for the feature among the dependencies. Adding needs it for the test below;
  // removing can do without.
  const UloRef<QNxNode> copier = feature_->GetClientFeatureCopier();
  if (adds_ && !copier) return Refuse(670);
  for (const UloRef<QNxNode>& object : objects_) {
    QNxNodeSet needed;
    // Collects what the object itself depends on. If the copier is among it, the object already
    // needs this feature, and the feature would wait for itself. For a removal the set stays empty
    // and the test passes.
    if (adds_) HWX_TRY(feature_->GetFragment()->GetAllDependencies(object, needed));
    if (needed.Contains(copier)) return Refuse(679);  // a circle
  }
  return {};
}

HWxResult RQxClientFeatureObjectDependencyRequest::_Execute(GZxSceneDoc* document) {
  QNxNodeSet counted(feature_->GetParameters());
  for (const UloRef<QNxNode>& object : objects_) {
    // Skips objects that are already as wanted. Otherwise adding a known object would raise its
    // use count again, and a later removal would leave it above zero.
    if (feature_->IsInDependencySet(object) == adds_) continue;
    CountUse(object, adds_);
    // The feature's parameter list holds the scalars among its dependencies; other objects only go
    // into the dependency set. The list is written back once, after the loop.
    if (UloRef<QNxScalar>(object)) adds_ ? counted.Add(object) : counted.Remove(object);
    adds_ ? feature_->AddDependencyObject(object) : feature_->RemoveDependencyObject(object);
  }
  feature_->SetParameters(counted.Nodes());
  const UloRef<QNxNode> copier = feature_->GetClientFeatureCopier();
  // A removal may get here without a copier, as ValidateInputs demands one only for adding.
  if (copier) copier->GetFragment()->DependencyChange(copier, true);
  const UloRef<QNxComponent> component = ComponentOf(document);
  // Unlike in creation, the result of the update is the result of the request.
  return component ? component->UpdateComponent(false, nullptr) : Refuse(742);
}

RQxClientFeatureRequiresUpdateRequest::RQxClientFeatureRequiresUpdateRequest(const UloRef<QNxClientFeature>& feature,
                                                                             bool requires_)
    : ClientFeatureRequest({kName, 0x604B62A0, Fail, 0xE04B63E0}, feature), required_(requires_) {}

void RQxClientFeatureRequiresUpdateRequest::Inputs(YLxLine& line) {
  // Passes the feature itself, with Later, instead of calling Inputs of the base class.
  line.Later(L"ClientFeature", feature_);
  line.Later(L"RequiresUpdate", required_);
}

HWxResult RQxClientFeatureRequiresUpdateRequest::ValidateInputs(GZxSceneDoc* document) {
  // Only a feature that its add-in solves can be asked for another solution.
  return document && feature_ && feature_->IsCustomSolved() ? HWxResult() : Refuse(812);
}

HWxResult RQxClientFeatureRequiresUpdateRequest::_Execute(GZxSceneDoc*) {
  // Distinct from QNxClientFeature::kRequiresUpdate, which is meant for SetClientFlag on the
  // feature.
  constexpr uint32_t kRequiresUpdate = 0x10;  // on a copier
  feature_->SetClientFlag(QNxClientFeature::kRequiresUpdate, required_);
  IFxClientFeature* api = Api();
  const UloRef<QNxClientFeature> top(api ? api->GetTopClientFeature(feature_) : nullptr);
  // Marks the copier of the feature and that of its topmost client feature. Without an interface
  // there is no top and only the first is marked; if both are the same, the flag is just written
  // twice.
  for (const UloRef<QNxClientFeature>& feature : {feature_, top}) {
    const UloRef<QNxNode> copier = feature ? feature->GetClientFeatureCopier() : nullptr;
    if (copier) required_ ? copier->SetFlag(kRequiresUpdate) : copier->ClearFlag(kRequiresUpdate);
  }
  return {};
}
