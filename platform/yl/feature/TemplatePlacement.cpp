#include "yl/feature/TemplatePlacement.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserOrder.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/CreateBodyUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/Bodies.h"

namespace {
constexpr HWxSource Fail{"yl\\TemplatePlacement"};
constexpr uint32_t kNoTemplate = 0xE04BF218, kNoBody = 0xE04BF219, kNoValue = 0xE04BF21A;

// The only solid body, else the one that was changed last
UloRef<QNxNode> ChooseBody(const UloRef<QNxPart>& part) {
  UloRef<QNxBody> chosen;
  uint32_t last = 0;
  for (const UloRef<QNxBody>& body : part->GetSolidBodies()) {
    if (body->IsNull()) continue;
    const uint32_t changed = body->GetChangers().empty() ? 0 : body->GetChangers().back()->GetChronoId();
    if (chosen && changed < last) continue;
    chosen = body;
    last = changed;
  }
  return chosen;
}
}  // namespace

std::vector<std::wstring> TemplatePlacement::GetLabels() const {
  std::vector<std::wstring> labels;
  const auto list = template_ ? template_->FindAttribute<QNxTemplateContentAttribute>() : nullptr;
  if (!list) return labels;
  const QNxFeatureContent content = list->GetContent();
  for (const QNxNodes* inputs : {&content.bodies, &content.places, &list->GetParameters()}) {
    for (const UloRef<QNxNode>& input : *inputs) labels.push_back(input->GetName());
  }
  return labels;
}

UloRef<QNxNode> TemplatePlacement::InputOf(const UloRef<QNxNode>& formal) const {
  const auto given = inputs_.find(formal->GetName());
  if (given != inputs_.end() && given->second.node) return given->second.node;
  if (UloRef<QNxBody>(formal)) return ChooseBody(part_);
  const UloRef<QNxNode> same = YLxWorkFeature::FindInOrigin(part_, formal->GetName());
  return same && same->GetMeta() == formal->GetMeta() ? same : nullptr;
}

HWxResult TemplatePlacement::StandIn(const QNxFeatureContent& content, QNxNodeCopier& copier,
                                     const UloRef<QNxFeature>& placed, QNxNodes& states) {
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  bool isFirst = true, isNew;
  for (const UloRef<QNxNode>& formal : content.made) {
    const int type = UloRef<QNxBody>(formal)->GetType();
    const bool takesStored = type == OWx::eSolid && std::exchange(isFirst, false);
    const UloRef<QNxBody> body = takesStored ? CreateBodyUtil::GetNewSolidBody(part_, isNew)
                                             : QNx::Make<QNxBody>(fragment, ZOxBODY(), type, true, true, false);
    CreateBodyUtil::GetBodyNode(part_, body);
    copier.StandIn(formal, body);
  }
  for (const UloRef<QNxNode>& formal : content.brought) {
    const UloRef<QNxBody> body(formal);
    const ZOxBODY shape = zox::make_body(body->Present(), ZOxScratchPartition::GetScratchPartition());
    copier.StandIn(formal, QNx::Make<QNxBody>(fragment, shape, body->GetType(), true, false, false));
  }
  for (const UloRef<QNxNode>& formal : content.bodies) {
    const UloRef<QNxNode> body = InputOf(formal);
    if (!UloRef<QNxBody>(body)) return Fail(kNoBody, 81);
    copier.StandIn(formal, body);
    states.push_back(FeatureVerbs::NameBody(placed, UloRef<QNxBody>(body)));
  }
  for (const UloRef<QNxNode>& formal : content.places) {
    UloRef<QNxNode> place = InputOf(formal);
    if (!place) place = QNxTemplateUtil::MakeLike(fragment, formal);
    copier.StandIn(formal, place);
    states.push_back(place);
  }
  return {};
}

HWxResult TemplatePlacement::SetParameters(const QNxNodes& formal, const QNxNodeCopier& copier) {
  const QNxUnitContext context(document_->GetUnitMgr());
  for (const UloRef<QNxNode>& parameter : formal) {
    const auto given = inputs_.find(parameter->GetName());
    if (given == inputs_.end() || given->second.text.empty()) continue;
    const UloRef<QNxReal> own(copier.CopyOf(parameter));
    const QNxUnitComplex unit = own->GetUnitType().InstanceAllDefaults(context.System());
    UloRef<QNxEquation> equation;
    if (!QNxUnitUtil::EditRealAndEqn(given->second.text, context, part_->GetFragment(), unit, own, equation)) {
      return Fail(kNoValue, 103, given->first, given->second.text);
    }
  }
  return {};
}

void TemplatePlacement::AddRows(const QNxFeatureContent& content, const QNxNodeCopier& copier,
                                const UloRef<QNxFeature>& placed) {
  const std::wstring label = part_->GetFragment()->NewLabel(template_->GetName());
  QNxBrowserUtil::MakeBrowserVisible(placed, nullptr, label, nullptr, QNxBrowserUtil::eAfter);
  for (const UloRef<QNxNode>& source : content.features) {
    const UloRef<QNxFeature> feature(copier.CopyOf(source));
    std::vector<UloRef<QNxSketch>> sketches;
    feature->GetSketches(sketches);
    QNxBrowserOrder::PlaceBefore(feature, nullptr);
    part_->MakeBrowserVisible(feature, placed, nullptr, QNxBrowserUtil::eLastChild);
    for (const UloRef<QNxSketch>& sketch : sketches) {
      sketch->SetUnconsumed(feature);
      part_->MakeBrowserVisible(sketch, nullptr, nullptr, QNxBrowserUtil::eAfter);
      FeatureVerbs::ConsumeSketch(feature, sketch);
    }
    feature->DependOn(placed);
    FeatureVerbs::TellBodyManager(feature);
  }
}

HWxResult TemplatePlacement::Place(UloRef<QNxFeature>& placed) {
  UloRef<QNxComplexTemplate> there;
  HWX_TRY(QNxTemplateUtil::BringInto(template_, Ulo::SegmentOf(part_), there));
  const auto list = there->FindAttribute<QNxTemplateContentAttribute>();
  if (!list) return Fail(kNoTemplate, 137);
  const QNxFeatureContent content = list->GetContent();
  const UloRef<QNxFragment> fragment = part_->GetFragment();

  const auto made = QNx::Make<QNxFeature>(fragment, there, -2);
  const uint32_t firstNew = fragment->GetNextNodeId();
  QNxNodeCopier copier(there->GetFragment(), fragment);
  QNxNodes states;
  HWX_TRY(StandIn(content, copier, made, states));
  HWX_TRY(content.Copy(copier));
  HWX_TRY(SetParameters(list->GetParameters(), copier));
  for (const UloRef<QNxNode>& parameter : list->GetParameters()) states.push_back(copier.CopyOf(parameter));
  for (size_t i = 0; i < states.size(); ++i) made->SetState(i, UloRef<QNxState>(states[i]));
  AddRows(content, copier, made);
  Ulo::New<QNxPlacedNodesAttribute>(Ulo::SegmentOf(made), made, fragment->GetNodesFrom(firstNew));
  HWX_TRY(part_->UpdateComponent(false, nullptr));
  placed = made;
  return {};
}
