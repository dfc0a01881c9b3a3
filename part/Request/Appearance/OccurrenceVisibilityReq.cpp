/*
 * Shows, hides or makes translucent things that appear in the scene: single bodies, the
 * occurrences of a pattern, and surface bodies with their collectors. Hiding a body puts an
 * attribute with its path on the scene root, and showing it ends that hiding. The pattern request
 * either switches work features for the pattern as a whole or goes through its occurrences one by
 * one. Requests store model objects or paths, and scene nodes are looked up when the request runs.
 */
#include "Request/Appearance/OccurrenceVisibilityReq.h"

#include "gz/GZxSceneDoc.h"
#include "others/ev/EVxNodes.h"
#include "qn/body/QNxBody.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {
constexpr HWxSource Fail{"Request/OccurrenceVisibilityReq"};
constexpr uint32_t kNoOccurrences = 0xE04B63BA;

template <class Node>
UloRef<Node> SceneOf(const UloRefBase& object) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<Node>(object);
}
}  // namespace

void RQxBodyVisibilityRequest::Inputs(YLxLine& line) {
  TQxScenePath::Nodes nodes = path_.GetNodes();
  line(L"Visible", visible_);
  if (!line.IsWriting()) line.Later(L"SurfaceBody Node", bodyNode_);
  // Writing puts out the path and never the body node. Reading tries the body node first and asks
  // for the path only if the line has none.
  if (line.IsWriting() || bodyNode_.IsNull()) line(L"ScenePath", nodes);
  if (!line.IsReading()) return;
  // Entries that could not be resolved come back null and would break the path.
  std::erase_if(nodes, [](const UloRef<TQxSceneNode>& node) { return node.IsNull(); });
  path_ = TQxScenePath(nodes);
}

HWxResult RQxBodyVisibilityRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(YLxChildRequest::InitFromTranscript(document, line));
  // Without a body node, the path that Inputs read from the line stands.
  if (!bodyNode_) return {};
  const UloRef<TQxGroupNode> root = document->GetSceneRoot();
  // Rebuilds the path from the top: root, then the part's node if there is one, then the body.
  path_ = TQxScenePath({root});
  if (const auto part = root ? root->FindChild<KVxPartNode>() : nullptr) path_.Push(part);
  path_.Push(bodyNode_);
  return {};
}

HWxResult RQxBodyVisibilityRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<TQxGroupNode> root = document->GetSceneRoot();
  TQxScenePath below = path_;
  // The attribute sits on the root, so it needs the path as seen from there.
  below.MakeRelativeTo(path_.Root());
  if (!root || !below.IsValid()) return {};
  if (visible_) {
    YLxDesignViewUtil::EndHiding(document, below);
  } else {
    UloRef<YLxBodyVisibilityAttr> hides = YLxDesignViewUtil::FindHiding(document, below);
    // A hiding attribute that exists for this path is used again; a new one is made only if there
    // is none.
    if (!hides) hides = Ulo::New<YLxBodyVisibilityAttr>(root.Segment(), TQxAttributePriority(2), false);
    hides->SetTransient(true);
    hides->SetDocSpecific(true);
    hides->SetPendingPath(below);
    hides->SetVisibility(false);
    root->MakeAttributeStack()->Push(hides);
  }
  document->UpdateAllViews();
  return {};
}

void RQxAllOccurrenceVisibilityRequest::Inputs(YLxLine& line) {
  // Without data there is nothing to put on the line, and _Execute then fails.
  if (!data_) return;
  line(L"Owning Pattern", data_->pattern);
  line.Later(L"Visibility Change Type", data_->type);
  line(L"Turning Visibile", data_->turningVisible);
}

HWxResult RQxAllOccurrenceVisibilityRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // In a replay no caller supplies the data, so the request owns it. It must exist before the base
  // class reads the line, because Inputs writes through data_. Its type stays at work features
  // unless the line names another.
  own_ =
      std::make_unique<AllOccurrenceVisibilityData>(nullptr, false, AllOccurrenceVisibilityData::WorkFeatureVisibility);
  data_ = own_.get();
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult RQxAllOccurrenceVisibilityRequest::_Execute(GZxSceneDoc*) {
  if (!data_ || !data_->pattern) return Fail(kNoOccurrences, 101);
  const UloRef<QNxPattern>& pattern = data_->pattern;
  const bool on = data_->turningVisible;
  switch (data_->type) {
    case AllOccurrenceVisibilityData::WorkFeatureVisibility:
      on ? pattern->SetAllOccurrenceWorkFeaturesVisible() : pattern->SetAllOccurrenceWorkFeaturesInvisible();
      return {};
    case AllOccurrenceVisibilityData::SurfaceBodyVisibility:
    // Both kinds for surface bodies go on to the loop below, where they are told apart again.
    case AllOccurrenceVisibilityData::SurfaceBodyOpacity:
      break;
    default:
      return Fail(kNoOccurrences, 111);
  }
  QNxNodes nodes;
  pattern->GetAllOccurrenceNodes(nodes);
  for (const UloRef<QNxNode>& one : nodes) {
    const UloRef<QNxFeature> feature(one);
    const UloRef<QNxBody> body = feature && feature->IsSurfaceFeature() ? feature->GetOutputBody() : nullptr;
    const UloRef<KVxBodyNode> node = SceneOf<KVxBodyNode>(body);
    // Occurrences that aren't surface features, or that have no node in the scene, are passed over
    // without an error.
    if (!node) continue;
    if (data_->type == AllOccurrenceVisibilityData::SurfaceBodyOpacity) {
      node->SetOpaque(on);
    } else if (!YLxDesignViewUtil::SetEntityVisible(body, on)) {
      return Fail(kNoOccurrences, 121);  // the design view is locked
    }
  }
  return {};
}

RQxTranslucencyRequest::RQxTranslucencyRequest(const std::vector<UloRef<TQxSceneNode>>& nodes, bool translucent)
    : YLxChildRequest(kName, 0x604B625C, 64), translucent_(translucent) {
  // Keeps the body or collector behind each node, not the node itself. Nodes of other kinds, and
  // bodies that aren't surfaces, are dropped silently.
  for (const UloRef<TQxSceneNode>& node : nodes) {
    const UloRef<KVxBodyNode> body(node);
    const UloRef<EVxMultiBodyNode> environment(node);
    if (body && body->GetType() == OWx::eSurface && body->GetBody()) bodies_.push_back(body->GetBody());
    if (environment && environment->GetCollector()) collectors_.push_back(environment->GetCollector());
  }
}

void RQxTranslucencyRequest::Inputs(YLxLine& line) {
  line(L"Make Translucent", translucent_);
  line.IfAny(L"QN Nodes", bodies_);
  line.IfAny(L"COLLECTORS", collectors_);
}

HWxResult RQxTranslucencyRequest::_Execute(GZxSceneDoc*) {
  for (const UloRef<QNxNode>& one : bodies_) {
    const auto body = SceneOf<KVxBodyNode>(one);
    // Checked again, since bodies read from a line never went through the constructor's test.
    if (body && body->GetType() == OWx::eSurface) body->SetOpaque(!translucent_);
  }
  for (const UloRef<OYxCollector>& collector : collectors_) {
    if (const auto environment = SceneOf<EVxMultiBodyNode>(collector)) environment->SetOpaque(!translucent_);
  }
  return {};
}
