/*
 * Keeps what design views change about the visibility and colour of nodes, and works out what is
 * shown. Modifiers enter a global index by subject in Appeared, leave it in Vanished and are
 * deleted ahead of their subject. A visibility modifier writes its state into the node when its
 * view becomes active and puts the remembered one back afterwards. SetEntityVisible therefore has
 * to keep node, modifier and scene hidings in step, and IsEntityVisible reads them in a fixed
 * order.
 */
#include "yl/browser/YLxDesignViewUtil.h"

#include <algorithm>
#include <unordered_map>

#include "gz/GZxDesignViewManager.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxSceneDoc.h"
#include "gz/IFxDesignViewUtil.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxStringResource.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxOccurrence.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxScenePath.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloObjectObserver.h"
#include "ulo/UloStream.h"
#include "yl/YLxVelmorUtil.h"

ULO_REGISTER(YLxDVOccModifier)
ULO_REGISTER(YLxDVOccVisibilityModifier)
ULO_REGISTER(YLxDVOccColorModifier)

namespace {
// All of them by their subject, with which they end.
class Modifiers final : public UloObjectObserver {
 public:
  Modifiers() {
    UloNotifier::NotifyOnEventTo(UloObserveKey{&QNxNode::Meta},
                                 UloEventSet::Of({UloEvent::kDeleted}, UloNotifier::kPre), this);
  }
  bool OnEvent(const UloEvent* event) override {
    if (event->Event() != UloEvent::kDeleted) return false;
    // Collected first, because a modifier that is deleted leaves bySubject through Vanished, and
    // that would invalidate the iterator.
    std::vector<UloRef<YLxDVOccModifier>> modifiers;
    for (auto [at, end] = bySubject.equal_range(event->SubjectRef()); at != end; ++at) modifiers.push_back(at->second);
    for (const UloRef<YLxDVOccModifier>& modifier : modifiers) Ulo::Delete(modifier);
    return false;
  }

  std::unordered_multimap<UloRefBase, UloRef<YLxDVOccModifier>> bySubject;
};
Modifiers& All() {
  // Stays alive to the end of the program, as the notifier holds its address and modifiers may
  // vanish late.
  static auto* all = new Modifiers;
  return *all;
}

YLxDesignViewUtil::View ActiveViewOf(const UloRef<QNxNode>& node) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(node);
  const UloRef<GZxDesignViewManager> views = document ? document->GetDesignViewMgrOf(node) : nullptr;
  return views ? views->GetActiveDesignView(false) : nullptr;
}
}  // namespace

// The type must match exactly, so that a visibility and a colour modifier of the same view and
// subject aren't taken for each other.
UloRef<YLxDVOccModifier> YLxDVOccModifier::Find(const UloRefBase& view, const UloRefBase& subject,
                                                const UloMetaType* type) {
  if (view.IsNull()) return {};
  for (auto [at, end] = All().bySubject.equal_range(subject); at != end; ++at) {
    if (at->second.TypeOf() == type && at->second->view_.Get() == view) return at->second;
  }
  return {};
}

void YLxDVOccModifier::Appeared() { All().bySubject.emplace(subject_.Get(), this); }

void YLxDVOccModifier::Vanished() {
  for (auto [at, end] = All().bySubject.equal_range(subject_.Get()); at != end; ++at) {
    // A subject can have modifiers of several views and types; only the entry of this one may go.
    if (at->second != UloRef<YLxDVOccModifier>(this)) continue;
    All().bySubject.erase(at);
    return;
  }
}

void YLxDVOccModifier::OnDelete() {
  if (GZxDesignView* view = view_.Get().Get()) view->RemoveModifier(this);
}

// Remembers how the node is outside the view, so it has to be made before the node changes.
// SetEntityVisible calls Record ahead of SetVisible for this reason. A subject that isn't a node
// counts as visible elsewhere.
YLxDVOccVisibilityModifier::YLxDVOccVisibilityModifier(const UloRef<GZxDesignView>& view,
                                                       const UloRef<UloIDed>& subject, bool visible)
    : YLxDVOccModifierOf(view, subject, visible) {
  const UloRef<QNxNode> node(subject);
  elsewhere_ = !node || node->IsVisible();
}

// For a modifier that hides a visible node, activation stores true in elsewhere_ and hides the
// node, and leaving the view shows it again. If the node was shown in the meantime, it no longer
// matches the modifier and leaving doesn't touch it.
void YLxDVOccVisibilityModifier::OnActivate(bool active) {
  const UloRef<QNxNode> node(Subject());
  if (!node || (!active && node->IsVisible() != IsVisible())) return;  // somebody has changed it since
  if (active) elsewhere_ = node->IsVisible();
  const bool visible = active ? IsVisible() : elsewhere_.Get();
  if (node->IsVisible() != visible) node->SetVisible(visible);
}

// Searches from the last node of the path back to the first, so the modifier nearest to the end of
// the path wins.
UloRef<YLxDVOccVisibilityModifier> YLxDVOccVisibilityModifier::FindUpwards(const UloRef<GZxDesignView>& view,
                                                                           const TQxScenePath& path) {
  for (auto node = path.GetNodes().rbegin(); node != path.GetNodes().rend(); ++node) {
    const UloRef<YLxDVOccVisibilityModifier> modifier = *node ? Find(view, (*node)->SceneObject()) : nullptr;
    if (modifier) return modifier;
  }
  return {};
}

UloRef<GZxRenderingStyle> YLxDVOccColorModifier::GetRenderingStyle() const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(this);
  // Null means that the view sets no colour of its own, and GetShownColor then falls back to the
  // scene.
  if (!document || IsAsDefault()) return {};
  return UloRef<GZxRenderingStyle>(
      YLxVelmorUtil::GetStyleByAnyName(document, OWxStylesManager::c_RenderingCollection, GetColorName()));
}

YLxDesignViewUtil::View YLxDesignViewUtil::CreateSystemVisibilityDV(GZxSceneDoc*, GZxDesignViewManager*, bool) {
  // It shows a document as it is, so that one does for all.
  static const View master(Ulo::New<GZxDesignView>(Ulo::TransientSegment(), GZxDesignView::MasterName(), true));
  return master;
}

bool YLxDesignViewUtil::IsDefaultDVName(const std::wstring& name) {
  return name == HWxUtil::LoadHWxMessage(0x604BA8E3);
}

UloRef<YLxBodyVisibilityAttr> YLxDesignViewUtil::FindHiding(GZxSceneDoc* document, TQxScenePath path) {
  const UloRef<TQxGroupNode> root = document ? document->GetSceneRoot() : nullptr;
  const UloRef<TQxAttributeStack> stack = root ? root->GetAttributeStack() : nullptr;
  if (!stack || !stack->Find<YLxBodyVisibilityAttr>()) return {};
  // The attributes hold paths below the scene root, so the path is made relative before the
  // comparison. It is a copy, and the caller's stays as it was.
  path.MakeRelativeTo(root);
  for (const UloRef<TQxOccSpecAttribute>& attribute : stack->GetAttributes()) {
    const UloRef<YLxBodyVisibilityAttr> one(attribute);
    if (one && one->GetOccurrencePath() == path) return one;
  }
  return {};
}

void YLxDesignViewUtil::EndHiding(GZxSceneDoc* document, const TQxScenePath& path) {
  const UloRef<YLxBodyVisibilityAttr> hiding = FindHiding(document, path);
  if (!hiding) return;
  // A hiding that was found proves that document, root and stack exist. It leaves the stack before
  // it is deleted, so that the stack doesn't keep a deleted attribute.
  document->GetSceneRoot()->GetAttributeStack()->Remove(hiding);
  Ulo::Delete(hiding);
}

bool YLxDesignViewUtil::IsEntityVisible(GZxSceneDoc* document, const QNxPassiveOccPath& occurrence,
                                        const UloRef<QNxNode>& node, const View& view) {
  IFxDesignViewUtil* assembly = GZxDesignViewManager::GetDesignViewUtilInterface();
  // The assembly can only veto: its false is final, its true leaves the decision to the steps
  // below.
  if (assembly && !assembly->IsEntityVisible(document, occurrence, node, view)) return false;
  const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(node);
  const TQxScenePath path = TQxScenePath::To(shown);
  // A hiding in the scene outweighs every modifier and the node's own state.
  if (FindHiding(document, path)) return false;
  const auto modifier = YLxDVOccVisibilityModifier::FindUpwards(view, path);
  if (modifier || !node) return !modifier || modifier->IsVisible();
  // The node's flag carries the change of the active view. If that view hides a node that is
  // visible elsewhere, the flag is false, but another view without a modifier must get true.
  const auto now = YLxDVOccVisibilityModifier::Find(ActiveViewOf(node), node);  // of which this view knows nothing
  return now ? now->IsVisibleElsewhere() : node->IsVisible();
}

bool YLxDesignViewUtil::SetEntityVisible(const UloRef<QNxNode>& node, bool visible, EWhere where) {
  if (!node) return true;
  if (const UloRef<QNxFeature> feature(node); feature && !feature->GetOutputBodies().empty()) {
    const std::vector<UloRef<QNxBody>> bodies = feature->GetOutputBodies();
    // A feature succeeds when all its bodies do. The first refusal ends the loop, and bodies
    // before it keep their new state.
    return std::ranges::all_of(bodies, [=](const auto& body) { return SetEntityVisible(body, visible, where); });
  }
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(node);
  const UloRef<GZxDesignViewManager> views = document ? document->GetDesignViewMgrOf(node) : nullptr;
  const View view = views ? views->GetActiveDesignView(false) : nullptr;
  const auto modifier = YLxDVOccVisibilityModifier::Find(view, node);
  if (view && view->IsLocked()) {
    // Even a locked view notes the new state for the time after it. Showing a node for all views
    // that the locked view hides sets elsewhere_ to true, then returns false and leaves the node
    // hidden for now.
    if (modifier && where == E_AllViews) modifier->SetVisibleElsewhere(visible);
    if (modifier && modifier->IsVisible() != visible) return false;
  } else if (where == E_AllViews) {
    // Without its modifier the active view follows the node's own flag, which is set below.
    if (modifier) Ulo::Delete(modifier);
  } else if (view && !view->IsSystem() && YLxDVOccVisibilityModifier::Record(view, node, visible)) {
    views->DesignViewChanged(view);
  }
  // IsEntityVisible asks for hidings first, so a node that is to be shown would stay hidden if one
  // were left.
  if (visible) EndHiding(document, TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(node)));
  node->SetVisible(visible);
  return true;
}

bool YLxDesignViewUtil::IsShown(const UloRef<QNxBody>& body) {
  return IsEntityVisible(SVxDocUtil::DocumentOf(body), {}, body, ActiveViewOf(body));
}

// The active view's colour comes first, then that of the scene node. Null when the view sets none
// and the body isn't in the scene.
UloRef<GZxRenderingStyle> YLxDesignViewUtil::GetShownColor(const UloRef<QNxBody>& body) {
  const auto modifier = YLxDVOccColorModifier::Find(ActiveViewOf(body), body);
  const UloRef<GZxRenderingStyle> style = modifier ? modifier->GetRenderingStyle() : nullptr;
  const auto shown = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  return style || !shown ? style : shown->GetColor();
}

void YLxDesignViewUtil::UpdatePartColorIfAsMaterial(GZxSceneDoc* document,
                                                    const UloRef<GZxRenderingStyle>& ofMaterial) {
  // A document that doesn't render as its material keeps the style it has.
  if (document && document->ShouldRenderAsMaterial()) document->SetRenderingStyle(ofMaterial);
}

bool YLxDesignViewUtil::SetBodyColor(GZxSceneDoc* document, const UloRef<QNxBody>& body, const std::wstring& style,
                                     const View& view, Modifier& modifier) {
  return SetMeshFeatureColor(document, body, style, view, modifier);
}

bool YLxDesignViewUtil::SetMeshFeatureColor(GZxSceneDoc*, const UloRef<QNxNode>& mesh, const std::wstring& style,
                                            const View& view, Modifier& modifier) {
  const UloRef<YLxDVOccColorModifier> color = YLxDVOccColorModifier::Record(view, mesh, style);
  // The caller's modifier is replaced only on success; with false it keeps its former value.
  if (color) modifier = color;
  return !!color;
}
