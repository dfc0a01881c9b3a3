/*
 * Works out what a design view shows in a part: whether an entry or entity is visible, and which
 * colour a body, face or mesh takes. The helpers lead from a document and an object to the design
 * views of its form, then to the active view and to the scene node. The public methods look for a
 * modifier in that view and mostly fall back on what the node itself says. Nothing is cached
 * between calls but a constant table of node kinds. Showing and hiding run as requests, and a
 * change of annotation scale is sent out as an event.
 */
#include "Interfaces/KVxIFxPartDesignViewUtil.h"

#include "Main/Document/KVxPartDoc.h"
#include "Request/Mesh/MeshColorReq.h"
#include "browser/KVxBrowserContext.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxIFxDocument.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/OWxStylesManager.h"
#include "others/xt/XTxFFColorUtil.h"
#include "others/yr/YRx3daView.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/node/QNxEntityEvent.h"
#include "qn/part/QNxFormInWork.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxMeshNodes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloNotifier.h"
#include "yl/YLxVelmorUtil.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {

// Called like a function to build the failing HWxResult of ShowHide, where the second argument
// tells the failing step.
constexpr HWxSource Fail{"Interfaces\\KVxIFxPartDesignViewUtil"};
constexpr int kPart = 1;  // a kind of document

using View = UloRef<GZxDesignView>;

// The design views of the form that an object belongs to, for each form of the part has its own. Of an object outside
// the part, those of the form that is shown.
UloRef<GZxDesignViewManager> ViewsOf(GZxSceneDoc* document, const UloRefBase& object) {
  // The conversion gives null for an object that is not a part, which is how the two cases are
  // told apart: a part is asked for its stored solid body, while another object is passed on as a
  // node itself.
  const UloRef<QNxPart> part(object);
  return document ? document->GetDesignViewMgrOf(part ? part->GetStoredSolidBody() : UloRef<QNxNode>(object)) : nullptr;
}
// A null document or a missing manager ends in a null view, which callers take as having no view
// to consult.
View ActiveViewOf(GZxSceneDoc* document, const UloRefBase& object) {
  const UloRef<GZxDesignViewManager> views = ViewsOf(document, object);
  return views ? views->GetActiveDesignView(false) : nullptr;
}
// An assembly without views of its own has its parts in the colours that they show themselves.
View ColoringViewOf(GZxSceneDoc* document, const UloRefBase& object) {
  // If the given document has no views for the object, the object's own document is asked instead.
  // For a body placed in such an assembly, the active view of the part document then sets the
  // colour.
  return ActiveViewOf(ViewsOf(document, object) ? document : SVxDocUtil::DocumentOf(object), object);
}

bool IsPart(GZxSceneDoc* document) {
  auto* interface = FindInterface<IFxDocument>(GZx::InterfaceSet(document), HWxGuidForIFxDocument());
  // A document that does not offer IFxDocument counts as a part.
  return !interface || interface->DocumentKind() == kPart;
}

// The scene node of the form that a face belongs to
UloRef<KVxPartNode> PartNodeOf(GZxSceneDoc* document, const ZOxENTITY& face = {}) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!part) return {};
  const UloRef<QNxPart> flat = QNxFormInWork::FlatIn(document->GetUloDb());
  // Testing flat first matters: without a flat form, a face that belongs to no form would
  // otherwise compare equal, null against null, and be sent to the flat branch.
  const bool isOnFlat = flat && QNxFormInWork::Of(QNxFaceOrigin::BodyOf(face)) == flat;
  return isOnFlat ? TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(flat) : part->GetRootPartNode();
}
// Reads the look set on the node itself, without regard to design views. A missing node, attribute
// stack or attribute gives null.
UloRef<GZxRenderingStyle> PartColor(const UloRef<KVxPartNode>& node) {
  const UloRef<TQxAttributeStack> attributes = node ? node->GetAttributeStack() : nullptr;
  const auto look = attributes ? attributes->Find<KVxPartDrawAttr>() : nullptr;
  return look ? look->GetStyle() : nullptr;
}
std::wstring NameOf(const UloRef<GZxRenderingStyle>& style) { return style ? style->GetStyleName() : std::wstring(); }

// A mesh takes the colour of the part whenever its view says so, whatever it has in others.
UloRef<GZxRenderingStyle> MeshColor(GZxSceneDoc* document, const UloRef<TQxMeshFeatureNode>& mesh, const View& given,
                                    bool& isDefault) {
  const View view = given ? given : ColoringViewOf(document, mesh->GetObject());
  const auto modifier = YLxDVOccColorModifier::Find(view, mesh->GetObject());
  // The modifier of the view has the first word: its colour name equal to kAsFeature leaves the
  // facets their own colours. The mesh's own flag counts only when there is no modifier.
  const bool ofFacets =
      modifier ? modifier->GetColorName() == KVxMeshColorChangeReq::kAsFeature : mesh->IsColoredAsFeature();
  UloRef<GZxRenderingStyle> style;
  if (!ofFacets) style = modifier ? modifier->GetRenderingStyle() : mesh->GetColor();
  // A null style alone does not mean default. Facets with their own colours give null and false, a
  // mesh with neither style nor facet colours gives null and true, and a found style gives false.
  isDefault = !ofFacets && !style;
  return style;
}

// The scene node of an object that a design view can show and hide by itself
UloRef<TQxSceneNode> SceneNodeOf(const UloRefBase& object) {
  static const UloMetaType* const kinds[] = {YLxWorkpointNode::Meta(),
                                             YLxWorkaxisNode::Meta(),
                                             YLxWorkplaneNode::Meta(),
                                             YLxUCSNode::Meta(),
                                             NFxSketchNode::Meta(),
                                             H4xSketch3dNode::Meta(),
                                             KVxBodyNode::Meta(),
                                             TQxMeshGroupNode::Meta(),
                                             TQxMeshFeatureNode::Meta(),
                                             YLx3DAnnotationNode::Meta(),
                                             YLxPeloEntityNode::Meta(),
                                             YLxClientFeatureNode::Meta(),
                                             NFxRigidSetInstanceNode::Meta()};
  // The kinds are tried in table order and the first with a scene node wins. An object of a kind
  // outside the table yields an empty reference, which IsEntryVisible treats as not controlled by
  // the view.
  for (const UloMetaType* kind : kinds) {
    if (const UloRef<TQxSceneNode> node = TQxDataUtil::GetSceneTagMap()->GetScene(object, kind)) return node;
  }
  return {};
}

// The scene shows the same components as the browser; below the last of them it has an order of its own.
TQxScenePath ScenePathOf(GZxSceneDoc* document, LHxAbsPath entries, const UloRef<TQxSceneNode>& node) {
  // The path is taken by value so that it can be stripped here without touching the caller's copy.
  // Browser elements have no counterpart in the scene and must go before the translation.
  entries.RemoveBrowserSpecificPathElements();
  TQxScenePath path, below = TQxScenePath::To(node);
  document->TranslateHierPath(entries, typeid(LHxAbsPath), path, typeid(TQxScenePath));
  // Cutting the node's own path at the last translated component keeps the loop from pushing nodes
  // that the result already holds.
  below.MakeRelativeTo(path.Last());
  for (const UloRef<TQxSceneNode>& next : below.GetNodes()) path.Push(next);
  return path;
}

}  // namespace

bool KVxIFxPartDesignViewUtil::IsDefaultDVName(const std::wstring& name) {
  return YLxDesignViewUtil::IsDefaultDVName(name);
}
UloRef<TQxGroupNode> KVxIFxPartDesignViewUtil::GetComponentNode(GZxSceneDoc* document) {
  return document ? TQx::NodeOfPart(document->GetDesignUnit()) : nullptr;
}

bool KVxIFxPartDesignViewUtil::IsEntryVisible(const LHxAbsPath& path, bool* byView) {
  // Cleared first so that each early return leaves it false; it turns true only when a modifier of
  // the view decided.
  if (byView) *byView = false;
  GZxSceneDoc* document = KVx::DocumentAtTop(LHxContext(path));
  const UloRef<LHxEntry> entry = path.Entry();
  if (!document || !entry) return true;
  const View view = ActiveViewOf(document, entry->Subject());
  // Scene nodes are looked up in part documents only. In another document node stays null, and the
  // answer comes from the entry itself or, with an active view, is true.
  const UloRef<TQxSceneNode> node = IsPart(document) ? SceneNodeOf(entry->Subject()) : nullptr;
  const TQxScenePath place = node ? ScenePathOf(document, path, node) : TQxScenePath();
  // Comes before the view is consulted, so what is found hiding the place wins even over a
  // modifier that says visible.
  if (node && YLxDesignViewUtil::FindHiding(document, place)) return false;
  // Without an active view the entry judges for itself, in the context of the shortened path.
  if (!view) return entry->GetVisibility(LHxContext(path.Shortened()));
  if (!node) return true;
  const auto modifier = GetVisibilityModifier(document, view, place);
  if (byView) *byView = !!modifier;
  // For a node that is switched off but has a modifier saying visible, the result is true and
  // byView is true. Without the modifier the result is false and byView stays false.
  return modifier ? modifier->IsVisible() : node->IsVisible();
}

bool KVxIFxPartDesignViewUtil::IsEntityVisible(GZxSceneDoc* document, const QNxPassiveOccPath& occurrence,
                                               const UloRef<QNxNode>& node, const View& view) {
  return YLxDesignViewUtil::IsEntityVisible(document, occurrence, node, view);
}
// The object supplies the document, while the node decides which form's views apply. An empty view
// name means the active view, and without any views the entity counts as visible.
bool KVxIFxPartDesignViewUtil::IsEntityVisibleInView(const UloRefBase& object, const QNxPassiveOccPath& occurrence,
                                                     const UloRef<QNxNode>& node, const std::wstring& view) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(object);
  const UloRef<GZxDesignViewManager> views = ViewsOf(document, node);
  if (!views) return true;
  return IsEntityVisible(document, occurrence, node,
                         view.empty() ? views->GetActiveDesignView(false) : views->GetViewRep(view));
}
UloRef<YLxDVOccVisibilityModifier> KVxIFxPartDesignViewUtil::GetVisibilityModifier(GZxSceneDoc* document,
                                                                                   const View& view,
                                                                                   const TQxScenePath& path) {
  // The lookup gets the whole path, unlike the colour modifiers, which are looked up for a single
  // object.
  return document ? YLxDVOccVisibilityModifier::FindUpwards(view, path) : nullptr;
}

UloRef<GZxRenderingStyle> KVxIFxPartDesignViewUtil::GetBodyColor(GZxSceneDoc* document, const TQxScenePath& path,
                                                                 const View& given, bool& isDefault) {
  isDefault = true;
  const UloRef<TQxSceneNode> node = path.Last();
  // Meshes follow their own rules and must branch off before the document check: MeshColor can
  // manage without a document, because ColoringViewOf then turns to that of the object.
  if (const UloRef<TQxMeshFeatureNode> mesh(node); mesh) return MeshColor(document, mesh, given, isDefault);
  const UloRef<KVxBodyNode> body(node);
  if (!document || !(body || UloRef<KVxPartNode>(node))) return {};
  const View view = given ? given : ColoringViewOf(document, node->SceneObject());
  // Leaves before the body's own colour is read, so without a view the result is null and default
  // even for a coloured body.
  if (!view) return {};
  UloRef<GZxRenderingStyle> style;
  if (const auto modifier = YLxDVOccColorModifier::Find(view, node->SceneObject())) {
    isDefault = modifier->IsAsDefault();
    style = modifier->GetRenderingStyle();
  }
  // The fallback is for bodies; a part node keeps what the modifier said. If a modifier is marked
  // as default and has no style, but the body has a colour, that colour is returned and isDefault
  // changes from true to false.
  if (!style && body) {
    style = body->GetColor();
    isDefault = !style;
  }
  return style;
}

// Searches from the narrowest owner outwards: the face, its body, the part in the view, and last
// the part's own look.
UloRef<GZxRenderingStyle> KVxIFxPartDesignViewUtil::GetFaceColor(GZxSceneDoc* document, const ZOxENTITY& face,
                                                                 const View& view) {
  const UloRef<KVxPartNode> part = PartNodeOf(document, face);
  if (!part) return {};
  UloRef<GZxRenderingStyle> style;
  // The face stores a style name, not a style. If the document knows no style by that name, style
  // stays null and the search goes on.
  if (XTxFFColorData own; XTxFFColorUtil::GetFFColorData(0, face, own)) {
    style = UloRef<GZxRenderingStyle>(
        YLxVelmorUtil::GetStyleByAnyName(document, OWxStylesManager::c_RenderingCollection, own.name));
  }
  bool isDefault;
  // The body must stand before the part, since the first style found ends the search. The flag is
  // needed for the call but not read.
  for (const UloRef<TQxSceneNode>& node : {UloRef<TQxSceneNode>(part->GetBodyNode(face)), UloRef<TQxSceneNode>(part)}) {
    if (!style && node) style = GetBodyColor(document, TQxScenePath::To(node), view, isDefault);
  }
  return style ? style : PartColor(part);
}

bool KVxIFxPartDesignViewUtil::GetBodyColorInView(const UloRefBase& object, const TQxScenePath& path,
                                                  const std::wstring& view) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(object);
  // The last node of the path decides whose views are used; the object steps in when the path has
  // none.
  const UloRef<GZxDesignViewManager> views = ViewsOf(document, path.Last() ? path.Last()->SceneObject() : object);
  if (!views) return false;
  const bool isActive = view.empty() || view == views->GetDefaultDesignViewName();
  bool isDefault;
  // Only the presence of a style is reported. A mesh that shows its facet colours has none, so it
  // gives false here.
  return !!GetBodyColor(document, path, isActive ? nullptr : views->GetViewRep(view), isDefault);
}

bool KVxIFxPartDesignViewUtil::GetBodyColorName(const UloRef<QNxBody>& body, const std::wstring& view,
                                                std::wstring& color, bool& isDefault) {
  color.clear();
  isDefault = true;
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(body);
  if (!document) return false;
  const UloRef<GZxDesignViewManager> views = ViewsOf(document, body);
  // The view is looked up by name, and with no views a null view is passed on.
  const auto modifier = YLxDVOccColorModifier::Find(views ? views->GetViewRep(view) : nullptr, body);
  if (modifier) color = modifier->GetColorName();
  // A modifier without a colour name does not settle the matter; the body's own colour is tried
  // next.
  if (color.empty()) {
    const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
    if (node) color = NameOf(node->GetColor());
  }
  // Follows from the name alone, not from IsAsDefault() of the modifier as in GetBodyColor.
  isDefault = color.empty();
  return true;
}

std::wstring KVxIFxPartDesignViewUtil::GetPartColorName(GZxSceneDoc* document) {
  return NameOf(PartColor(PartNodeOf(document)));
}
// Gives the body's own colour without asking a design view. An unknown id and a body without a
// colour both give an empty string.
std::wstring KVxIFxPartDesignViewUtil::GetBodyColorNameById(GZxSceneDoc* document, uint32_t bodyId) {
  const UloRef<KVxPartNode> node = PartNodeOf(document);
  const UloRef<KVxBodyNode> body = node ? node->GetBodyNode(bodyId) : nullptr;
  return body ? NameOf(body->GetColor()) : std::wstring();
}

// Hiding runs first and its failure stops the showing. When both run, a node in both lists is
// asked to be visible last.
HWxResult KVxIFxPartDesignViewUtil::ShowHide(GZxSceneDoc* document, const QNxNodes& hide, const QNxNodes& show) {
  const auto run = [document](const QNxNodes& nodes, bool visible) {
    // The temporary SmartPtr keeps the request alive until Execute has returned, then lets it go.
    return SmartPtr<RQxShowHideRequest>(new RQxShowHideRequest(nodes, visible))->Execute(document);
  };
  if (!run(hide, false).IsOk()) return Fail(0xE04B7D3C, 604);
  const HWxResult shown = run(show, true);
  return shown.IsOk() ? shown : Fail(0xE04B7D3C, 609);
}

void KVxIFxPartDesignViewUtil::NotifyAnnotationScaleChange(GZxSceneDoc* document) {
  const UloRef<YRx3daView> view = YLx3daFrameworkUtility().Get3daView(document);
  if (!view) return;
  // The event kind is the general one for edits, so the pair of strings is what marks this change
  // out. Nothing is rescaled here.
  const QNxEntityEvent event(view, QNxEntityEvent::kEdited, {L"ContextAnnoScaleChange", L"true"});
  UloNotifier::NotifyOf(event, UloNotifier::kPre);
}
