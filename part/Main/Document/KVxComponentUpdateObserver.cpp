/*
 * Turns events of a part into updates of its scene. Observe subscribes to a set of event codes and
 * GetEventMap leads each of them to a handler. The handlers for computed and newly visible nodes
 * check which form of the part the node belongs to and end in BuildNodeGraphics, which tries the
 * Show overloads until the kind of node fits. An overload first looks up the scene node in the
 * scene tag map, so that a second event for the same node adds no second one.
 */
#include "Main/Document/KVxComponentUpdateObserver.h"

#include <algorithm>

#include "Main/Derived/KVxDerivedWorkFeature.h"
#include "Main/Document/KVxPartDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/node/QNxEvents.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxIFxPart.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "tq/YLxSceneNodeUtil.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloStream.h"
#include "yl/JUx3DPrint.h"

ULO_REGISTER(KVxComponentUpdateObserver)

namespace {

constexpr uint32_t kChanged = 6;

template <class SceneNode>
UloRef<SceneNode> Shown(const UloRefBase& object) {
  return TQxDataUtil::GetSceneTagMap()->GetScene<SceneNode>(object);
}

// The part in whose scene nodes are shown, and the segment of new scene nodes.
struct Scene {
  UloRef<QNxPart> part;
  UloRef<KVxPartNode> partNode;  // may be null
  UloSegment* segment;

  // Null without a parent.
  template <class SceneNode, class... Args>
  UloRef<SceneNode> Add(const UloRef<TQxGroupNode>& parent, const Args&... args) const {
    // Leaving before Ulo::New means that no scene node is made that would hang nowhere in the
    // scene.
    if (!parent) return {};
    const UloRef<SceneNode> made(Ulo::New<SceneNode>(segment, args...));
    parent->AddChild(made);
    return made;
  }
};

// A work feature is always shown anew.
template <class SceneNode, class Node>
UloRef<SceneNode> ShowWorkFeature(const Scene& scene, const UloRef<Node>& node) {
  // BuildSceneNode makes the first scene node; later calls find that one and invalidate it. The
  // result can be null, so callers test it.
  const auto shown = Shown<SceneNode>(node);
  if (!shown) return SceneNode::BuildSceneNode(scene.part, node);
  shown->Invalidate(false, kChanged);
  return shown;
}

// Planes without derived extents keep the box that their scene node has. The second Invalidate is
// needed because the one in ShowWorkFeature, if it ran, came before UpdateBox.
void Show(const Scene& scene, const UloRef<QNxPlane>& plane) {
  const auto shown = ShowWorkFeature<YLxWorkplaneNode>(scene, plane);
  WrgPoint3d lowerLeft, upperRight;
  if (!shown || !GetDerivedWorkFeatureExtents(plane, lowerLeft, upperRight)) return;
  shown->UpdateBox(lowerLeft, upperRight);
  shown->Invalidate(false, kChanged);
}

// Works as for a plane, with two end points in place of the corners of a box.
void Show(const Scene& scene, const UloRef<QNxLine3>& axis) {
  const auto shown = ShowWorkFeature<YLxWorkaxisNode>(scene, axis);
  WrgPoint3d from, to;
  if (!shown || !GetDerivedWorkFeatureExtents(axis, from, to)) return;
  shown->SetDisplayBoundary(from, to);
  shown->Invalidate(false, kChanged);
}

void Show(const Scene& scene, const UloRef<QNxPoint3>& point) { ShowWorkFeature<YLxWorkpointNode>(scene, point); }

// A block is seen where it is placed, not by itself.
void Show(const Scene& scene, const UloRef<QNxSketchRigidSetDef>& block) {
  if (Shown<NFxSketchNode>(block) || !scene.partNode) return;
  const auto shown = scene.Add<NFxSketchNode>(scene.partNode, block);
  const UloRef<TQxSceneVisibilityAttr> hidden(
      Ulo::New<TQxSceneVisibilityAttr>(scene.segment, TQxAttributePriority(5), false));
  // The attribute goes on the stack of the part node, but its path names the new sketch node, so
  // that the block is hidden and its siblings are not.
  hidden->SetPendingPath(TQxScenePath({shown}));
  scene.partNode->MakeAttributeStack()->Push(hidden);
}

bool IsCopiedBlock(const UloRef<QNxGeometry2>& geometry) {
  return geometry && geometry->GetGeomType() == QNxGeometry::E_BlockInstance &&
         geometry->IsGeomFlagOn(QNxGeometry::kCopied);
}

void Show(const Scene& scene, const UloRef<QNxPlanarSketch>& sketch) {
  const auto shown = Shown<NFxSketchNode>(sketch);
  if (!shown) {
    // A planar sketch that is already shown is left alone, unless it is a copied one that holds at
    // least one copied block. In that case its display list is rebuilt right here.
    scene.Add<NFxSketchNode>(scene.partNode, sketch);
  } else if (sketch->IsFPTransCopiedSketch() && std::ranges::any_of(sketch->GetGeometries(), IsCopiedBlock)) {
    shown->Invalidate(true, kChanged);
    shown->RebuildDisplayListIfNecessary();
  }
}

void Show(const Scene& scene, const UloRef<QNxSketch3d>& sketch) {
  if (!Shown<H4xSketch3dNode>(sketch)) scene.Add<H4xSketch3dNode>(scene.partNode, sketch);
}

void Show(const Scene& scene, const UloRef<QNxBody>& body) {
  if (Shown<KVxBodyNode>(body) || !scene.partNode) return;
  const auto shown = scene.Add<KVxBodyNode>(scene.partNode, scene.partNode, body);
  // The shrinkwrap mark is kept by the body manager of the body's own database, under the node id.
  // Without a manager or a mark the new scene node stays as it was made.
  const XTxBodyManager* bodies = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(body), true);
  if (!bodies || !bodies->IsShrinkwrap(body->GetNodeId())) return;
  shown->SetOpaque(true);
  shown->SetShrinkWrapFlag(true);
}

void Show(const Scene& scene, const UloRef<QNxPicture>& picture) {
  // The parent is the scene node of the picture's sketch and not the part node. While that sketch
  // has no scene node, Add gives null and the picture is not shown.
  if (!Shown<NFxImageNode>(picture)) scene.Add<NFxImageNode>(Shown<NFxSketchNode>(picture->GetSketch()), picture);
}

template <class Node>
bool ShowIfIs(const Scene& scene, const UloRef<QNxNode>& node) {
  // The result tells whether the node is of this kind, not whether something was drawn. A body
  // that already has its scene node still gives true and so ends the search through the kinds.
  const UloRef<Node> one(node);
  if (one) Show(scene, one);
  return static_cast<bool>(one);
}

// The kinds of nodes in the order in which they are tried: a block is a planar sketch as well.
constexpr bool (*kinds[])(const Scene&, const UloRef<QNxNode>&) = {
    &ShowIfIs<QNxPlane>,        &ShowIfIs<QNxLine3>,    &ShowIfIs<QNxPoint3>, &ShowIfIs<QNxSketchRigidSetDef>,
    &ShowIfIs<QNxPlanarSketch>, &ShowIfIs<QNxSketch3d>, &ShowIfIs<QNxBody>,   &ShowIfIs<QNxPicture>,
};

// The node that an event carries; null for an event of another code or without one.
UloRef<QNxNode> NodeOf(const UloEvent* event, uint32_t code) {
  // The cast also gives null for a null event, so handlers can pass on what they receive without a
  // test of their own.
  const auto* carrier = dynamic_cast<const QNxNodeEvent*>(event);
  return carrier && carrier->Event() == code ? carrier->GetNode() : nullptr;
}

}  // namespace

const UloObjectObserverM::EventMap* KVxComponentUpdateObserver::GetEventMap() const {
  using Self = KVxComponentUpdateObserver;
  static const Entry entries[] = {
      On(QNx::kComponentUpdate, &Self::OnEvent11),
      // What other modules change about the design
      On(12, &Self::OnPartEvent),
      On(14, &Self::OnPartEvent),
      On(QNx::kCompInterfaceInitial, &Self::OnPartEvent),
      On(17, &Self::OnPartEvent),
      On(QNx::kNodeComputed, &Self::OnEvent8),
      On(QNx::kNodeMadeVisible, &Self::OnEvent9),
      On(QNx::kPrinterMade, &Self::OnEvent0),
      On(QNx::kRepresentationAdded, &Self::OnNewForm),
      {},
  };
  static const EventMap map{&UloObjectObserverM::eventMap, entries};
  return &map;
}

void KVxComponentUpdateObserver::Observe(const UloRef<QNxDesignUnit>& component) {
  // These are the same nine codes as in GetEventMap. A new code has to be added in both places, or
  // its handler is not reached.
  constexpr auto heard =
      UloEventSet::Of({QNx::kPrinterMade, QNx::kRepresentationAdded, QNx::kNodeComputed, QNx::kNodeMadeVisible,
                       QNx::kComponentUpdate, 12, 14, QNx::kCompInterfaceInitial, 17},
                      UloEventSet::kPost);
  UloNotifier::NotifyOnEventTo(component, heard, this);
}

bool KVxComponentUpdateObserver::OnPartEvent(const UloEvent* event) {
  if (!event || SVxDocUtil::OpeningDocument() == document_) return false;  // reading a document changes no design
  // Only the form that is shown in the document has its design intent revised. An event whose
  // subject is another form leaves the revision as it is.
  const UloRef<QNxPart> part = QNxFormInWork::ShownIn(document_->GetUloDb());
  if (part && event->SubjectRef() == part) part->RevDesignIntent(true);
  return false;
}

bool KVxComponentUpdateObserver::OnNewForm(const UloEvent*) {
  // The new form is looked up in the database and not taken from the event. Once observed, the
  // flat form sends the same codes as the folded one, and its nodes get scene nodes too.
  if (const UloRef<QNxPart> flat = QNxFormInWork::FlatIn(document_->GetUloDb())) Observe(flat);
  return false;
}

bool KVxComponentUpdateObserver::OnEvent11(const UloEvent* event) {
  // OnPartEvent returns early while the document is being opened, but the mesh feature below is
  // shown in that case as well.
  OnPartEvent(event);
  if (event && document_->Is3DPrintDoc()) JUx3DPrintSrvUtils::ShowMeshFeature(document_);
  return false;
}

bool KVxComponentUpdateObserver::OnEvent9(const UloEvent* event) {
  const UloRef<QNxNode> node = NodeOf(event, QNx::kNodeMadeVisible);
  // The event has to come from the very form that the node belongs to; otherwise the node would be
  // drawn for an event of another part.
  if (const UloRef<QNxPart> part = QNxFormInWork::Of(node); part && event->SubjectRef() == part) {
    BuildNodeGraphics(node, part);
  }
  return false;
}

bool KVxComponentUpdateObserver::OnEvent8(const UloEvent* event) {
  const UloRef<QNxNode> node = NodeOf(event, QNx::kNodeComputed);
  if (!node) return false;
  UloRef<QNxPart> part = QNxFormInWork::Of(node);
  const UloRef<QNxPlanarSketch> sketch(node);
  if (sketch && sketch->IsFPTransCopiedSketch()) {
    // A copied sketch is drawn in the flat pattern, whatever part it belongs to and whatever the
    // event's subject is. Without a flat pattern part the variable becomes null, and
    // BuildNodeGraphics then does nothing.
    auto* parts = FindInterface<IFxPart>(Ulo::InterfaceSet(part), HWxGuidForIFxPart());
    part = parts ? parts->GetFlatPatternPart() : nullptr;
  } else if (event->SubjectRef() != part) {
    return false;
  }
  const UloRef<QNxDerivedOccFeature> derived(node);
  // A node that is no derived feature gives false here and is drawn, as is a derived surface
  // feature. Other derived features are passed over.
  const bool isSolid = derived && !derived->IsSurfaceFeature();
  if (!isSolid) BuildNodeGraphics(node, part);
  return false;
}

bool KVxComponentUpdateObserver::OnEvent0(const UloEvent* event) {
  const UloRef<QNx3DPrinterDevice> device(NodeOf(event, QNx::kPrinterMade));
  if (!device) return false;
  // The sides are walked as consecutive enum values, so kBottom has to stay the first and kTop the
  // last of them.
  for (int side = QNx3DPrinterDevice::kBottom; side <= QNx3DPrinterDevice::kTop; ++side) {
    const UloRef<QNxPlane> plane = device->GetPlane(static_cast<QNx3DPrinterDevice::ESide>(side));
    const auto shown = YLxWorkplaneNode::BuildSceneNode(document_->GetPart(), plane);
    // A side that gets no scene node is left out, and the remaining sides are still built.
    if (!shown) continue;
    const bool isBed = side == QNx3DPrinterDevice::kBottom;
    shown->SetPrinterSide(isBed ? YLxWorkplaneNode::E_PrinterBed : YLxWorkplaneNode::E_PrinterWall);
    // The bed stays visible, while the walls are in the scene but hidden from the user.
    if (!isBed) YLxSceneNodeUtil::MakeNodeUserInvisible(shown);
  }
  const UloRef<TQxGroupNode> root = document_->GetSceneRoot();
  root->AddChild(UloRef<TQxSceneNode>(Ulo::New<YLHost3DPrinterDeviceNode>(document_->GetGraphicsSegment(), device)));
  root->Invalidate(true, 2);
  return false;
}

void KVxComponentUpdateObserver::BuildNodeGraphics(const UloRef<QNxNode>& node, const UloRef<QNxPart>& part) {
  if (!part) return;
  const UloRef<KVxPartNode> partNode = Shown<KVxPartNode>(part);
  // New scene nodes go into the segment of the part node, or into the document's graphics segment
  // while there is none. Without a part node, sketches, blocks and bodies are not added, but work
  // features are still built because BuildSceneNode takes the part itself.
  const Scene scene{part, partNode, partNode ? Ulo::SegmentOf(partNode) : document_->GetGraphicsSegment()};
  // The search is used for its early stop: the first kind that fits ends it, and the result is not
  // needed. That is why the order of the kinds matters.
  std::ranges::any_of(kinds, [&](auto show) { return show(scene, node); });
}
