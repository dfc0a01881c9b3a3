/*
 * Switches features of a part off or on in one request. Listeners are told first; execution then
 * drops the conditions of the features, switches them together with what their groups hold, and
 * passes the change on to annotations, the body manager and the error display. Bodies that
 * simulating features hide are collected before the switch and shown or hidden by a nested request
 * after it. At the end the new state goes into the row of the table that is in edit scope, if
 * there is one.
 */
#include "Request/SuppressReq.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/ifx/IFx3daUtils.h"
#include "others/ifx/IFxClientFeature.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxConditionalSuppressInfo.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxEntityEvent.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloNotifier.h"
#include "yl/TransUtil.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/feature/FeatureEventUtil.h"

namespace {
constexpr HWxSource Fail{"SuppressReq"};
constexpr uint32_t kImported = 0xE04B5DE8;

// The bodies of which these features show a thought shape: they are hidden while the features are on.
QNxNodeSet GetSimulatedBodies(const QNxNodeSet& nodes, bool suppressed) {
  QNxNodeSet found;
  for (const UloRef<QNxNode>& node : nodes) {
    const UloRef<QNxFeature> feature(node);
    // Nodes that aren't features have no hidden bodies and are passed over.
    if (!feature) continue;
    if (const QNxFeatureKind* kind = feature->GetKind(); kind && kind->simulates) {
      found.Add(QNxFeatureUtil::GetHidden(feature));
    } else if (suppressed && !feature->GetPrevious()) {
      break;  // without the first feature there is nothing to show
    }
  }
  return found;
}

bool IsImported(const UloRef<QNxNode>& node) { return TransUtil::IsAssociativeImported(UloRef<QNxFeature>(node)); }

// A null part is accepted, and so is a missing interface. The change of a flat pattern part isn't
// passed on to the body manager.
void TellBodyManager(const UloRef<QNxPart>& part) {
  if (!part) return;
  auto* flatPattern = FindInterface<IFxFlatPattern>(Ulo::InterfaceSet(part), HWxGuidForIFxFlatPattern());
  if (flatPattern && flatPattern->IsFlatPatternPart(part->GetFragment())) return;
  auto* manager = FindInterface<IFxBodyManagerUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxBodyManagerUtil());
  if (manager) manager->PartChanged(part);
}

// Annotations of what is gone from the part are shown in another way.
void TellAnnotations(GZxSceneDoc* document) {
  auto* annotations = FindInterface<IFx3daUtils>(GZx::InterfaceSet(document), HWxGuidForIFx3daUtils());
  if (!annotations) return;
  const UloRef<QNxNode> view = annotations->Get3daViewAsQNxNode(UloRef<QNxComponent>(document->GetDesignUnit()));
  // The edit event is sent on the view although the view itself didn't change; without a view
  // nothing is sent.
  if (view) UloNotifier::NotifyOf(QNxEntityEvent(view, QNxEntityEvent::kEdited), UloNotifier::kPre);
}
}  // namespace

HWxResult SwitchFeatures(const QNxNodeSet& nodes, bool suppresses) {
  auto* clients = FindInterface<IFxClientFeature>(Ulo::InterfaceSet(nodes.First()), HWxGuidForIFxClientFeature());
  QNxNodeSet all = nodes, held;
  // What client features hold is gathered in a set of its own and joined to the given nodes
  // afterwards.
  if (clients) clients->PropagateSuppression(nodes, held, suppresses);
  all.Add(held);
  // The loop runs over a copy, because all grows inside it. Nodes that are added here aren't
  // expanded in their turn.
  for (const UloRef<QNxNode>& node : QNxNodes(all.Nodes())) {
    if (UloRef<QNxBrowserCollector>(node)) all.Add(QNxConditionalSuppressInfo::GetSuppressedTogether(node));
  }
  if (suppresses) return QNxFeatureUtil::SuppressFeatures(all);
  // The update suppresses again what a condition holds back.
  for (const UloRef<QNxNode>& node : all) QNxConditionalSuppressInfo::Recheck(node);
  return QNxFeatureUtil::UnsuppressFeatures(all);
}

const RequestFacts RQxSuppressRequest::facts{{Fail}, L"Suppress Feature", 0x604B6214};
const RequestFacts RQxUnsuppressRequest::facts{{Fail}, L"Unsuppress Feature", 0x604B6215};

void SuppressionRequest::Inputs(YLxLine& line) {
  QNxNodes features = GetFeatures().Nodes();
  line(L"Feature Set", features);
  if (!line.IsReading()) return;
  // A set that was read from a line has no other owner: own_ keeps it alive and data_ only points
  // to it.
  own_ = std::make_unique<SuppressData>(QNxNodeSet(features));
  data_ = own_.get();
}

HWxResult SuppressionRequest::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(ModelRequest::_PreExecute(document));
  for (const UloRef<QNxNode>& node : GetFeatures()) {
    // Browser groups and other nodes get no event. The result of the event is dropped, so a
    // listener can't stop the request this way.
    if (!UloRef<QNxFeature>(node) && !UloRef<QNxClientFeature>(node)) continue;
    (void)FeatureEventUtil::FireXLayerPreSuppressEntityEvent(node, FeatureEventUtil::E_Edit, true);
  }
  return {};
}

HWxResult SuppressionRequest::_Execute(GZxSceneDoc* document) {
  const QNxNodeSet features = GetFeatures();
  // One imported feature refuses the whole set, and it does so before any condition is dropped or
  // any feature is switched. Switching on has no such check.
  if (suppresses_ && std::ranges::any_of(features, IsImported)) return Fail(kImported, 141);
  const QNxNodeSet simulated = GetSimulatedBodies(features, suppresses_);
  // Or the next change of the parameter would switch them back.
  for (const UloRef<QNxNode>& node : features) QNxConditionalSuppressInfo::Attach(node, nullptr);
  // The result is held back until the end: annotations, body manager and errors have to follow the
  // model even when a feature failed to compute.
  const HWxResult switched = SwitchFeatures(features, suppresses_);
  if (suppresses_) TellAnnotations(document);
  if (!features.IsEmpty()) TellBodyManager(QNxFormInWork::Of(features.First()));
  for (const UloRef<QNxNode>& node : features) {
    suppresses_ ? KVxSRERequestUtil::SuppressErrorsIfUnderIFO(node)
                : KVxSRERequestUtil::UnSuppressErrorsIfUnderIFO(node);
  }
  if (!switched.IsOk() || simulated.empty()) return switched;
  // The bodies are hidden while their features are on. Switching off therefore passes true to show
  // them, and switching on passes false to hide them.
  return document->ProcessChangeRequest(new RQxShowHideRequest(simulated.Nodes(), suppresses_), true, false);
}

HWxResult SuppressionRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(ModelRequest::_PostExecute(document));
  const QNxNodeSet features = GetFeatures();
  int row = -1;
  QNxDeselTable* table = YLxPartDeselUtil::GetTableInEditScope(document, &row);
  // Outside the edit scope of a table there is no row to record the state in.
  if (!table || features.IsEmpty()) return {};

  const std::wstring off = QNxPartDeselUtil::GetSuppressStr(), on = QNxPartDeselUtil::GetUnSuppressStr();
  QNxNodeSet configurable;
  YLxPartDeselUtil::GetConfigurableFeatures(features.First()->GetFragment(), configurable);
  bool captured = false;
  for (const UloRef<QNxNode>& node : features) {
    // Features that the table can't configure are switched all the same, but get no column.
    if (!configurable.Contains(node)) continue;
    const std::wstring column = node->GetBrowserLabel() + YLxPartDeselUtil::GetFlatOpStrIfNeeded(document);
    // The new value comes first and its opposite second: switching off passes off, on. The |=
    // makes the call for each configurable feature, where || would stop calling after the first
    // capture.
    captured |= YLxPartDeselUtil::AutoCaptureValue(table, row, column, suppresses_ ? off : on, suppresses_ ? on : off);
  }
  // One export serves all captured values. Its result is dropped, so a failed export doesn't fail
  // the switch.
  if (captured) (void)YLxDeselTableUtil::ExportTable(table);
  return {};
}
