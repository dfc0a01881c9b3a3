/*
 * Links sketches with copies that follow them between flat pattern and folded part, and undoes
 * such links. A source attribute on the sketch tells the two directions apart: Transpose sets it
 * and tries to make a constraint with a copied sketch, and the next run finds it and removes the
 * link. A copy that features have consumed goes to the break-link request, where Free puts it on a
 * side face of the body at its old place; other copies are deleted. Both requests update the part
 * once, after their loops.
 */
#include "Request/Delete/TransposeSketchReq.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "Request/Delete/DeleteRequest.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/dy/DYxTransposeSketch.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxIFxPart.h"
#include "yl/YLxRequestUtil.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/feature/SketchPlaceRequests.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"TransposeSketchReq"};
constexpr uint32_t kNotFreed = 0xE04B63F9, kNoSketch = 0xE04BB1DE, kDeformed = 0xE04BB1DF, kRefused = 0xE04BB1E0;
using Sketch = UloRef<QNxPlanarSketch>;

WrgMatrix3d PlaceOf(const Sketch& sketch) { return sketch->GetTransform()->GetTransform(); }
WrgVector3d XAxisOf(const Sketch& sketch) { return PlaceOf(sketch) * WrgVector3d::kXAxis; }

// Keeps what is drawn at its place in space while the sketch gets another coordinate system.
void KeepPlace(const Sketch& sketch, const WrgMatrix3d& before) {
  // Maps old sketch coordinates to new ones by way of space. With equal axes, an old origin at
  // (10,0,0) and a new one at (4,0,0), the point (1,2) becomes (7,2), and both lie at (11,2,0) in
  // space.
  const WrgMatrix3d move = PlaceOf(sketch).inverse() * before;
  for (const UloRef<QNxGeometry2>& geometry : sketch->GetGeometries()) {
    const UloRef<QNxPoint2> point(geometry);
    // Only points are moved here; other kinds of geometry are passed over.
    if (!point) continue;
    const WrgPoint3d at = move * WrgPoint3d(point->GetPosition().x, point->GetPosition().y, 0);
    point->SetPosition({at.x, at.y});
    point->MarkEdited(true);
  }
  sketch->MarkEdited(true);
}

// Turns the X axis, where it has turned away from the old one, along an edge that runs that way, if there is one.
HWxResult TurnAxis(GZxSceneDoc* document, const UloRef<QNxPart>& part, const Sketch& sketch, const ZOxFACE& face,
                   const WrgVector3d& before) {
  // The dot product is positive while the two axes are less than a right angle apart, and then
  // nothing is done. For an old axis (1,0,0), a new one (0.6,0.8,0) gives 0.6 and stays, whereas
  // (0,1,0) gives 0 and goes on to the edges.
  if (before.dot(XAxisOf(sketch)) >= zox::get_resabs()) return {};
  const auto direction = [](const ZOxEDGE& edge) {
    return (zox::edge_end_position(edge) - zox::edge_start_position(edge)).normal();
  };
  std::vector<ZOxEDGE> edges = zox::get_all_edges(face);
  std::erase_if(edges, [](const ZOxEDGE& edge) { return !zox::is_LinearEdge(edge); });
  // Without a straight edge the axis stays as the attach request left it, which counts as success.
  if (edges.empty()) return {};
  const auto along =
      std::ranges::find_if(edges, [&](const ZOxEDGE& edge) { return direction(edge).isParallelTo(before); });
  const auto longest = std::ranges::max_element(edges, {}, zox::edge_length);
  // Falls back on the longest straight edge when none is parallel to the old axis. The list is not
  // empty here, so max_element has a valid result.
  const ZOxEDGE edge = along != edges.end() ? *along : *longest;
  // An edge can be parallel and still point the other way. An edge along (-1,0,0) against an old
  // axis (1,0,0) gives -1, so the request is told to reverse it.
  const bool reversed = direction(edge).dot(before) < -zox::get_resabs();
  const SmartPtr<GZxChangeRequest> turns =
      new RQxEditCoordAxisReq(sketch, part->GetBody(edge), edge, true, reversed, false, 0, nullptr, nullptr);
  HWX_TRY(turns->Execute(document));
  return part->UpdateComponent(false, nullptr);
}

// Ends the link of a copied sketch and attaches the sketch to a face of the stored solid body. The
// caller must have checked that a constraint exists, since it is used here without a test. The old
// transform is read before the attach request, because TurnAxis and KeepPlace both compare against
// it.
HWxResult Free(GZxSceneDoc* document, const UloRef<QNxPart>& part, const Sketch& sketch) {
  const auto constraint = DYxTransposeSketchUtil::FindConstraint(sketch);
  constraint->RemoveCopiedSketch();
  // The constraint goes only after it has removed its copied sketch entry, as that call is made on
  // the constraint itself.
  Ulo::Delete(constraint);
  if (!sketch->IsConsumed()) sketch->MarkNotShared();
  if (!sketch->GetTransform()) return Fail(kNotFreed, 172);

  QNxNodes users;
  sketch->GetFeatures(users);
  // Only the first feature that uses the sketch is tested, and it is also the one to which the
  // part is rolled back.
  const bool isUsed = !users.empty() && QNxBrowserUtil::IsAnyNodeAboveStopNode(users.front());
  if (isUsed) HWX_TRY(part->Rollback(users.front(), true));
  const WrgMatrix3d before = PlaceOf(sketch);
  const UloRef<QNxBody> body = part->GetStoredSolidBody();
  const std::vector<ZOxFACE> sides = DYxTransposeSketchUtil::GetSides(body ? body->GetModelerBody() : ZOxBODY());
  // Takes the first side that faces the same way as the old Z axis. With that axis at (0,0,1), a
  // side with normal (0,0,1) gives 1 and is taken, while one with (0,0,-1) gives -1 and is passed
  // over.
  const auto side = std::ranges::find_if(
      sides, [&](const ZOxFACE& face) { return zox::plane_normal(face).dot(before * WrgVector3d::kZAxis) > 0; });
  if (side == sides.end()) return Fail(kNotFreed, 203);

  // Lives to the end of the function, so it also covers the rollback, the axis request and the
  // hiding further down.
  const HWxResultSuspendUserMessages quiet;
  const SmartPtr<GZxChangeRequest> attaches =
      new RQxReattachPartSketchRequest(part, body, sketch, nullptr, *side, false, nullptr, true, false, false);
  if (!attaches->Execute(document).IsOk()) return Fail(kNotFreed, 214);
  if (isUsed) HWX_TRY(part->Rollback(users.front(), true));
  HWX_TRY(TurnAxis(document, part, sketch, *side, before * WrgVector3d::kXAxis));
  // Must follow TurnAxis: the points are converted to the final coordinate system, and a later
  // turn of the axis would carry them along.
  KeepPlace(sketch, before);
  // Hiding is left for a sketch that has users of which the first is not above the stop node. An
  // unused sketch stays as visible as it was.
  if (users.empty() || isUsed) return {};
  const SmartPtr<GZxChangeRequest> hides = new RQxShowHideRequest({sketch}, false, YLxDesignViewUtil::E_AllViews);
  return hides->Execute(document);
}

UloRef<DYxVQKFlatPattern> FlatPatternOf(const UloRef<QNxPart>& part) {
  for (const auto& [id, node] : part->GetFragment()->NodesById()) {
    // The first flat pattern in the order of the node map is taken.
    if (const UloRef<DYxVQKFlatPattern> pattern(node); pattern) return pattern;
  }
  return {};
}

// The sketch is a source from now on, and has a copy when it lies on a face that the folded part has, too.
HWxResult Transpose(const UloRef<QNxPart>& folded, const Sketch& sketch, QNxNodeSet& created) {
  // The mark is made before the checks below, so a sketch that gets no copy is a source too, and
  // the next run takes it for one to undo.
  Ulo::New<QNxFPTransSourceSketchAttribute>(Ulo::SegmentOf(sketch), UloRef<QNxObject>(sketch));
  if (!DYxTransposeSketchUtil::GetSketchAlignerFace(sketch)) return {};
  if (DYxTransposeSketchUtil::IsSketchFaceDeformed(sketch)) return Fail(kDeformed, 391);
  const UloRef<DYxVQKFlatPattern> flatPattern = FlatPatternOf(folded);
  if (!flatPattern || !flatPattern->GetStartFace()) return {};
  const auto constraint = QNx::Make<DYxFPTransposeSketchConstraint>(sketch->GetFragment(), flatPattern);
  // A constraint that made no copy is removed again, and the sketch still counts as handled.
  // Copies that are made end up in the caller's set.
  if (!constraint->CreateCopiedSketch(sketch, created)) Ulo::Delete(constraint);
  return {};
}
}  // namespace

HWxResult RQxTransposeBreakLinkRequest::_Execute(GZxSceneDoc* document) {
  UloRef<QNxPart> part;
  for (const Sketch& sketch : sketches_) {
    const UloRef<QNxPart> own = QNxFormInWork::Of(sketch);
    // The part is noted even when the sketch is then skipped, so the update after the loop runs as
    // soon as one sketch has a part.
    if (own) part = own;
    if (!own || !sketch->IsFPTransCopiedSketch() || !DYxTransposeSketchUtil::FindConstraint(sketch)) continue;
    HWX_TRY(Free(document, own, sketch));
  }
  return part ? part->UpdateComponent(false, nullptr) : HWxResult();
}

// Refuses to run while the flat pattern waits for its update.
HWxResult RQxTransposeSketchRequest::ValidateInputs(GZxSceneDoc* document) {
  auto* flatPatterns = FindInterface<IFxFlatPatternUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFlatPatternUtil());
  const UloRef<QNxPart> part(document ? document->GetDesignUnit() : nullptr);
  // Refuses only when part and utility are both found and the update is deferred; if either is
  // absent the inputs pass.
  return part && flatPatterns && flatPatterns->IsDeferred(Ulo::DatabaseOf(part)) ? Fail(kRefused, 309) : HWxResult();
}

HWxResult RQxTransposeSketchRequest::_Execute(GZxSceneDoc* document) {
  auto* partDocument = dynamic_cast<KVxPartDoc*>(document);
  const UloRef<QNxPart> folded = partDocument ? partDocument->GetPrimaryPart() : nullptr;
  if (sketches_.empty() || !folded) return Fail(kNoSketch, 326);
  QNxNodeSet created, unused;
  Sketches used;
  for (const Sketch& sketch : sketches_) {
    if (!sketch) return Fail(kNoSketch, 366);
    const auto mark = sketch->FindAttribute<QNxFPTransSourceSketchAttribute>();
    // No mark means that the sketch is to be transposed; with a mark, the rest of the loop takes
    // the link away.
    if (!mark) {
      HWX_TRY(Transpose(folded, sketch, created));
      continue;
    }
    const Sketch copy = DYxTransposeSketchUtil::GetCopiedSketch(sketch);
    // The constraint of a consumed copy is left in place here, because Free still needs to find it
    // and deletes it itself.
    if (copy && copy->IsConsumed()) {
      used.push_back(copy);
    } else {
      Ulo::Delete(DYxTransposeSketchUtil::FindConstraint(sketch));
      if (copy) unused.Add(copy);  // the user may have deleted it
    }
    // Removed in both cases, so that the next run transposes the sketch anew.
    sketch->DeleteAttribute(mark);
  }
  // Copies are gathered first and handled by one request each for freeing and deleting, after all
  // sketches have been gone through.
  if (!used.empty()) {
    const SmartPtr<GZxChangeRequest> frees = new RQxTransposeBreakLinkRequest(used);
    HWX_TRY(frees->Execute(document));
  }
  if (!unused.IsEmpty()) {
    const SmartPtr<GZxChangeRequest> deletes = new RQxDeleteRequest(unused);
    HWX_TRY(deletes->ValidateInputs(document));
    HWX_TRY(deletes->Execute(document));
  }
  // Only copies made in this run are registered; a run that merely undoes links passes an empty
  // list.
  YLxRequestUtil::RegisterRefs(std::vector<UloRef<UloIDed>>(created.begin(), created.end()), 0);
  return folded->UpdateComponent(false, nullptr);
}
