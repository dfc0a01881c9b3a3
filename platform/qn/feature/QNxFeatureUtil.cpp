/*
 * Gives helpers for suppressing features, cutting dependencies and arranging nodes in the browser.
 * Suppression sets its marks first and then updates the component once through AnnounceAndUpdate.
 * Cutting takes two steps: DisconnectNodes only notes pairs with the fragment, and CutOff works
 * them off later and deletes what is left unused. The browser functions decide from the consumers
 * of a node whether it is listed below one feature or remains with several.
 */
#include "qn/feature/QNxFeatureUtil.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxValueState.h"

namespace {
HWxResult AnnounceAndUpdate(const QNxNodeSet& nodes, QNxComputeContext* context) {
  UloRef<QNxComponent> component;
  for (const UloRef<QNxNode>& node : nodes) {
    if (!node) continue;
    QNxNodeEvent::Raise(node);
    // The last node that is not null decides which component is updated, so the nodes should all
    // belong to one. Without such a node there is nothing to do, and the result is success.
    component = UloRef<QNxComponent>(node->GetFragment()->GetContainer());
  }
  if (!component) return {};
  // Set up before the update and asked only after it, when the failures of other nodes are turned
  // into warnings.
  QNxSpoiltNodes spoilt(component);
  const HWxResult updated = component->UpdateComponent(false, context);
  // Others may fail without the nodes, or with them. Only they themselves must succeed.
  const auto fails = [](const UloRef<QNxNode>& node) { return node && node->IsUnsuppressed() && node->IsComatose(); };
  if (std::ranges::any_of(nodes, fails)) return updated;
  spoilt.TellAsWarnings();
  return {};
}
}  // namespace

bool QNxFeatureUtil::DependencyFilter(const UloRef<QNxNode>& input, const UloRef<QNxNode>&) {
  // True means that the input is taken. The second parameter is there because all filters share
  // one signature.
  return !UloRef<QNxStopNode>(input);
}

bool QNxFeatureUtil::DependencyNotAFeature(const UloRef<QNxNode>& input, const UloRef<QNxNode>&) {
  return !UloRef<QNxFeature>(input);
}

bool QNxFeatureUtil::BrowserConsumptionFilter(const UloRef<QNxNode>& input, const UloRef<QNxNode>&) {
  const UloRef<QNxFeature> feature(input);
  // Unlike the two filters above, this one needs an input that is not null.
  return input->IsBrowserVisible() && (UloRef<QNxSketch>(input) || (feature && feature->IsSurfaceFeature()));
}

bool QNxFeatureUtil::DisconnectNodes(const QNxNodeInput& nodes, const QNxNodeSet& from, QNxNodeSet*, bool) {
  // Checks all pairs before noting the first, so a failure leaves nothing half noted. Nodes and
  // users have to lie in the same fragment.
  for (const UloRef<QNxNode>& node : nodes) {
    if (!node) continue;
    const UloRef<QNxFragment> fragment = node->GetFragment();
    if (!fragment) return false;
    for (const UloRef<QNxNode>& user : from) {
      if (user && user->GetFragment() != fragment) return false;
    }
  }
  for (const UloRef<QNxNode>& node : nodes) {
    if (!node) continue;
    auto& cutOff = node->GetFragment()->cutOff_;
    // An empty second half stands for all users that the node has when CutOff runs, not for those
    // it has now.
    if (from.IsEmpty()) cutOff.Append({node, {}});
    for (const UloRef<QNxNode>& user : from) cutOff.Append({node, user});
  }
  return true;
}

void QNxFeatureUtil::CutOff(const UloRef<QNxFragment>& fragment) {
  auto noted = fragment->cutOff_.Get();
  if (noted.empty()) return;
  // Emptied before the work starts, so that pairs noted meanwhile wait for the next call and none
  // is worked off twice.
  fragment->cutOff_ = decltype(noted)();
  for (const auto& [node, from] : noted) {
    if (!node) continue;
    // A copy of the users, because StopDependingOn changes the list that is being walked.
    const QNxNodes users = from.IsNull() ? node->Users() : QNxNodes{from};
    for (const UloRef<QNxNode>& user : users) {
      const UloRef<QNxInstance> instance(user);
      // An instance that still holds the node as one of its states goes on depending on it.
      if (user && !(instance && instance->HasState(node))) user->StopDependingOn(node);
    }
  }
  // Runs after all pairs are cut. With A noted for X and for Y, A has lost both users by the time
  // it is tested.
  for (const auto& [node, from] : noted) DeleteUnused(node);
}

HWxResult QNxFeatureUtil::SuppressFeatures(const QNxNodeSet& nodes, QNxComputeContext* context, bool) {
  for (const UloRef<QNxNode>& node : nodes) {
    // All marks are set before the one update that follows, so the component is not computed with
    // only some of the nodes suppressed.
    if (node) node->SetDirectlySuppressed();
  }
  return AnnounceAndUpdate(nodes, context);
}

HWxResult QNxFeatureUtil::UnsuppressFeatures(const QNxNodeSet& nodes) {
  for (const UloRef<QNxNode>& node : nodes) {
    if (node) node->SetUnsuppressed();
  }
  return AnnounceAndUpdate(nodes, nullptr);
}

// Finds the nearest listed nodes on the way up: what these are computed from is their own affair.
void QNxFeatureUtil::GetBrowserVisibleDependencies(const UloRef<QNxNode>& parent, QNxNodeSet& nodes, Filter filter) {
  QNxNodeSet seen{parent};
  // The set serves as the queue, too: hidden inputs are added at its end and walked in turn, each
  // once.
  for (size_t i = 0; i < seen.Count(); ++i) {
    const UloRef<QNxNode> node = seen.Nodes()[i];
    for (const UloRef<QNxNode>& input : node->Inputs()) {
      if (!input) continue;
      if (!input->IsBrowserVisible()) {
        seen.Add(input);
      } else if (!filter || filter(input, parent)) {
        // A listed input ends the way up, whether or not the filter takes it.
        nodes.Add(input);
      }
    }
  }
}

QNxNodeSet QNxFeatureUtil::GetConsumerSet(const UloRef<QNxNode>& node) {
  QNxNodeSet parents, consumers;
  QNxBrowserUtil::GetBrowserParents(node, parents);
  for (const UloRef<QNxNode>& parent : parents) {
    if (UloRef<QNxFeature>(parent)) consumers.Add(parent);
  }
  return consumers;
}

bool QNxFeatureUtil::IsConsumedByNonSiblingFeat(const QNxNodeSet& consumers, const QNxNodeSet& taken,
                                                const UloRef<QNxNode>& feature) {
  return std::ranges::any_of(consumers,
                             [&](const UloRef<QNxNode>& other) { return other != feature && !taken.Contains(other); });
}

void QNxFeatureUtil::ConsumeFeaturesInBrowser(const UloRef<QNxNode>& feature, const QNxNodeSet& nodes, Filter filter) {
  QNxNodeSet own;
  for (const UloRef<QNxNode>& node : nodes) {
    // Nodes that no outsider consumes become children of the feature. A feature that is also
    // consumed elsewhere keeps its place and only gets an attribute that links it to this one.
    if (!UloRef<QNxFeature>(node) || !IsConsumedByNonSiblingFeat(GetConsumerSet(node), nodes, feature)) {
      own.Add(node);
    } else if (!filter || filter(node, feature)) {
      QNxBrowserUtil::MakeBrowserInfoAttribute(node, feature, true);
      QNxNodeEvent::Raise(node);
    }
  }
  // The filter is passed on here because the nodes in own have not been tested yet.
  QNxBrowserUtil::MakeBrowserChildren(feature, own, filter);
}

void QNxFeatureUtil::SetUnconsumed(const UloRef<QNxNode>& parent, const QNxNodeSet& nodes) {
  for (const UloRef<QNxNode>& node : nodes) {
    // With a second consumer, only the link to this parent goes and the node stays listed below
    // the other. Otherwise it returns to the top level, provided that this parent is the one it is
    // listed under.
    if (UloRef<QNxFeature>(node) && GetConsumerSet(node).Count() > 1) {
      QNxBrowserUtil::RemoveBrowserChild(parent, node);
    } else if (QNxBrowserUtil::GetBrowserParent(node) == parent) {
      QNxBrowserUtil::MakeTopLevelBrowserNode(node, nullptr);
    }
  }
}

bool QNxFilletUtil::IsFilletAllG2(const UloRef<QNxFeature>& feature) {
  const UloRef<QNxEdgeRadSet> set = feature->State<QNxEdgeRadSet>(QNxFilletState::kRadii);
  const QNxNodes radii = set ? set->Members() : QNxNodes();
  const UloRef<QNxEdgePointSet> changing = feature->State<QNxEdgePointSet>(QNxFilletState::kChanging);
  // One point with a changing radius is enough for a no, whatever the rows say.
  if (changing && !changing->Members().empty()) return false;
  // An empty set gives false, although all_of alone would give true. A member that is not a row,
  // or a row without the smooth value, also counts as not smooth.
  return !radii.empty() && std::all_of(radii.begin(), radii.end(), [](const UloRef<QNxNode>& radius) {
    const UloRef<QNxStateRow> row(radius);
    const auto isSmooth = row ? row->State<QNxBool>(QNxFilletState::kSmooth) : UloRef<QNxBool>();
    return isSmooth && isSmooth->GetValue();
  });
}

void QNxNodeUtil::UnsetBehindFlag(const QNxNodes& nodes) {
  for (const UloRef<QNxNode>& node : nodes) {
    if (node) node->MarkEdited(false);
  }
}
