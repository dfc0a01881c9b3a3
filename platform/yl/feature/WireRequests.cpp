/*
 * Turns sketch curves or body edges into the path or profile that a feature is built on. Inputs
 * fills a request from a transcript line, or callers set it directly; _Execute then validates, has
 * the subclass's Make build the driver, registers the results and updates the driver, and only
 * after that does GetMade answer. Loop requests own the loops they collect and may still pick them
 * from the sketch during validation. Entity requests hold ids taken when the entities were set,
 * and look them up again in Make.
 */
#include "yl/feature/WireRequests.h"

#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/PickList.h"
#include "yl/feature/SketchRequests.h"

namespace {
constexpr HWxSource Fail{"yl\\WireRequests"};
constexpr std::uint32_t kNoSketch = 0xE04BF271, kNoLoop = 0xE04BF273, kNoCurve = 0xE04BF281, kInPieces = 0xE00D0124,
                        kNoEntity = 0xE00D0150;
constexpr std::uint32_t kProfile = 0x604BF224, kPath = 0x604BF230;

// Curves in the order of their loops: each loop goes on as long as the next curve begins where it ends.
template <class Loop>
std::vector<UloRef<Loop>> Connect(const std::vector<UloRef<typename Loop::Curve>>& curves,
                                  const std::vector<bool>& reversed) {
  std::vector<typename Loop::Traversals> loops;
  // One curve that is null or not whole voids the list; Inputs sees the empty result and reports
  // the error.
  if (!std::ranges::all_of(curves, [](const auto& curve) { return curve && curve->IsWhole(); })) return {};
  for (std::size_t i = 0; i < curves.size(); ++i) {
    // The last curve stands in as its own next, so when it starts a loop it touches its own end
    // and stays unturned.
    const QNxTraversal one(curves[i]), next(i + 1 < curves.size() ? curves[i + 1] : curves[i]);
    const auto touches = [](const auto& piece, const auto& point) {
      return piece.GetStartPosition() == point || piece.GetEndPosition() == point;
    };
    // Either end of the curve may touch the loop's end, but a loop that is back at its start takes
    // no more. Four sides of a rectangle followed by a circle so give two loops, of four curves
    // and of one.
    const bool goesOn = !loops.empty() && touches(one, loops.back().back().GetEndPosition()) &&
                        !(loops.back().front().GetStartPosition() == loops.back().back().GetEndPosition());
    // Given directions win, and curves past the end of that list stay unturned. Only an empty list
    // has the directions worked out from the positions.
    bool turned = i < reversed.size() && reversed[i];
    if (reversed.empty()) {
      // A curve that goes on is turned when its start isn't at the loop's end. The first curve of
      // a loop looks ahead: if it runs from B to A and the next from B to C, only its start
      // touches the next, so it is turned to run from A to B.
      turned = goesOn ? !(one.GetStartPosition() == loops.back().back().GetEndPosition())
                      : !touches(next, one.GetEndPosition()) && touches(next, one.GetStartPosition());
    }
    if (!goesOn) loops.emplace_back();
    loops.back().emplace_back(curves[i], turned);
  }
  std::vector<UloRef<Loop>> made;
  // These loops are transient and belong to the request that stores them, which deletes them in
  // its destructor.
  for (const auto& loop : loops) made.emplace_back(Ulo::New<Loop>(Ulo::TransientSegment(), loop));
  return made;
}
}  // namespace

HWxResult WireRequest::ValidateInputs(GZxSceneDoc*) { return IsOk() ? HWxResult() : Fail(nothing_, 54); }

HWxResult WireRequest::_Execute(GZxSceneDoc* document) {
  // For loop requests this also picks the loops, so it has to come before Make, which takes the
  // first loop unchecked.
  HWX_TRY(ValidateInputs(document));
  UloRef<QNxWireDriver> made;
  HWX_TRY(Make(document, made));
  std::vector<UloRef<UloIDed>> known{made};
  if (const UloRef<QNxProfile3d> profile(made); profile) {  // the browser lists what it follows
    known.emplace_back(profile->GetMatchedLoop());
    for (const UloRef<QNxMatchedEdge>& edge : profile->GetMatchedEdges()) known.emplace_back(edge);
  }
  YLxRequestUtil::RegisterRefs(known);
  HWX_TRY(QNxFormInWork::Of(made)->UpdateComponent(false, nullptr));
  // Set last, so that GetMade stays null when Make or the update fails.
  driver_ = made;
  return {};
}

// Only E_Closed gets the profile message and the missing loop error. Requests with E_All, even
// those that make profiles, go by the path message and the missing curve error.
template <class Loop, class Sketch>
LoopRequest<Loop, Sketch>::LoopRequest(ELoops taken)
    : WireRequest(taken == E_Closed ? kProfile : kPath, taken == E_Closed ? kNoLoop : kNoCurve), taken_(taken) {}

template <class Loop, class Sketch>
LoopRequest<Loop, Sketch>::~LoopRequest() {
  // AddLoop, Connect and ChooseLoops all leave their loops to the request, so they end with it.
  for (const UloRef<Loop>& loop : loops_) Ulo::Delete(loop);
}

template <class Loop, class Sketch>
bool LoopRequest<Loop, Sketch>::IsOk() const {
  // One valid loop is enough; without loops the answer is false.
  return std::ranges::any_of(loops_, [](const auto& loop) { return loop && loop->IsValid(); });
}

template <class Loop, class Sketch>
HWxResult LoopRequest<Loop, Sketch>::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // Set before the line is read, because Inputs needs a sketch to search when the line gives one
  // curve of each loop.
  sketch_ = LastFreeSketch<Sketch>(document);
  return WireRequest::InitFromTranscript(document, line);
}

// Loops that have one of the curves; without curves all, or all closed ones.
template <class Loop, class Sketch>
void LoopRequest<Loop, Sketch>::ChooseLoops(const Curves& chosen) {
  Curves all;
  for (const auto& geometry : sketch_->GetGeometries()) {
    // What isn't a curve becomes null in the cast and drops out, and work geometry never becomes
    // part of a loop.
    if (UloRef<typename Loop::Curve> curve(geometry); curve && !curve->IsGeomFlagOn(QNxGeometry::kWorkGeometry))
      all.push_back(curve);
  }
  for (const UloRef<Loop>& loop : QNxRxUtil::CreateTransientLoopFromSelectedCurves(all)) {
    const auto isChosen = [&](const auto& curve) { return std::ranges::find(chosen, curve) != chosen.end(); };
    // With chosen curves a loop is taken once however many of them it has, and need not be closed.
    // With none, E_Closed keeps a rectangle and drops a loose line beside it.
    const bool isTaken =
        chosen.empty() ? taken_ != E_Closed || loop->IsClosed() : std::ranges::any_of(loop->GetCurves(), isChosen);
    // Each loop made above is either kept or deleted here; nobody else holds it.
    isTaken ? AddLoop(loop) : Ulo::Delete(loop);
  }
}

template <class Loop, class Sketch>
void LoopRequest<Loop, Sketch>::Inputs(YLxLine& line) {
  Curves curves, one;
  std::vector<bool> reversed;
  if (line.IsReading()) {
    // The sketch comes first, since ChooseLoops below searches the one that the line names.
    line.Later(L"Sketch", sketch_);
    line.Later(L"Loops", one);
    line.Later(L"Curves", curves);
    line.Later(L"Reversed", reversed);
    if (!one.empty() && sketch_ && std::ranges::all_of(one, [](const auto& curve) { return !!curve; })) {
      ChooseLoops(one);
    }
    if (!curves.empty()) loops_ = Connect<Loop>(curves, reversed);
    // Curves that were named but gave no loop are an error. A line that names none passes, and
    // ValidateInputs picks the loops later.
    if (loops_.empty() && one.size() + curves.size() > 0) line.Try(Fail(taken_ == E_Closed ? kNoLoop : kNoCurve, 108));
    return;
  }
  // Loops are written as one flat list of curves with a direction for each, never under the Loops
  // key. Connect finds the borders between loops again when the line is read.
  for (const UloRef<Loop>& loop : loops_) {
    for (const auto& traversal : loop->GetTraversals()) {
      curves.push_back(traversal.GetCurve());
      reversed.push_back(traversal.IsReversed());
    }
  }
  // When writing, a sketch that was never set is taken from the first loop; sketch_ itself stays
  // as it was.
  UloRef<Sketch> sketch = line.IsWriting() ? GetSketch() : sketch_;
  line(L"Sketch", sketch);
  line(L"Curves", curves);
  line(L"Reversed", reversed);
}

template <class Loop, class Sketch>
HWxResult LoopRequest<Loop, Sketch>::ValidateInputs(GZxSceneDoc* document) {
  if (loops_.empty() && sketch_.IsNull()) return Fail(kNoSketch, 138);
  // Loops that were added or read before are kept; the sketch is searched only when there are
  // none.
  if (loops_.empty() && sketch_) ChooseLoops({});
  // A path has to be in one piece: a sketch with two lines that don't meet gives two loops and is
  // refused.
  if (taken_ == E_One && loops_.size() > 1) return Fail(kInPieces, 140);
  return WireRequest::ValidateInputs(document);
}

// The members are defined in this file, so other files link against these two instances. Another
// pair of loop and sketch types needs a line of its own here.
template class LoopRequest<QNxLoop, QNxPlanarSketch>;
template class LoopRequest<QNxLoop3, QNxSketch3d>;

NFxProfileCreateReq::NFxProfileCreateReq() : LoopRequest(E_Closed) {}
RQxProfile3dCreateReq::RQxProfile3dCreateReq() : LoopRequest(E_Closed) {}

HWxResult RQx2dPathCreateReq::Make(GZxSceneDoc*, UloRef<QNxWireDriver>& made) {
  // With E_One, validation has left exactly one loop, so the first is the whole path.
  made = QNx::Make<QNxPath>(GetFragment(), GetLoops().front());
  return {};
}

HWxResult RQx3dPathCreateReq::Make(GZxSceneDoc*, UloRef<QNxWireDriver>& made) {
  made = QNx::Make<QNxPath3>(GetFragment(), GetLoops().front());
  return {};
}

HWxResult RQxProfileFromPathCreateReq::Make(GZxSceneDoc*, UloRef<QNxWireDriver>& made) {
  // E_All lets open loops get this far; the request for closed loops makes the same call without
  // the last argument.
  made = QNx::Make<QNxProfile>(GetFragment(), GetSketch(), GetLoops(), true);
  return {};
}

HWxResult RQxProfileFrom3dPathCreateReq::Make(GZxSceneDoc*, UloRef<QNxWireDriver>& made) {
  made = QNx::Make<QNxProfile3d>(GetFragment(), GetLoops(), true);
  return {};
}

void RQxOpenProfileFromPathCreateReq::Inputs(YLxLine& line) {
  RQx2dPathCreateReq::Inputs(line);
  line(L"Depth", depth_);
  line.Later(L"Depth Parameter", rib_.depth);
  line.Later(L"Extent", rib_.termination);
  line.Later(L"Extend", rib_.extend);
  line.Later(L"Reverse", rib_.reverse);
}

HWxResult RQxOpenProfileFromPathCreateReq::Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) {
  // A copy, so that a depth parameter made here doesn't end up in the request's own inputs. A
  // parameter set earlier goes in with the copy and is changed.
  QNxOpenProfile::Rib rib = rib_;
  HWX_TRY(FeatureVerbs::SetParameter(document, GetFragment(), depth_, QNxUnitMeter(), rib.depth));
  made = QNx::Make<QNxOpenProfile>(GetFragment(), GetLoops(), rib);
  return {};
}

HWxResult NFxProfileCreateReq::Make(GZxSceneDoc*, UloRef<QNxWireDriver>& made) {
  made = QNx::Make<QNxProfile>(GetFragment(), GetSketch(), GetLoops());
  return {};
}

HWxResult RQxProfile3dCreateReq::Make(GZxSceneDoc*, UloRef<QNxWireDriver>& made) {
  made = QNx::Make<QNxProfile3d>(GetFragment(), GetLoops());
  return {};
}

// The key is kept as a pointer, so it has to outlive the request, as the literals passed below do.
EntityProfileRequest::EntityProfileRequest(const wchar_t* key, zox::EntityKind kind)
    : WireRequest(kProfile, kNoEntity), key_(key), kind_(kind) {}

void EntityProfileRequest::SetEntities(const std::vector<ZOxENTITY>& entities) {
  entities_ = entities;
  HWxResult named = SVxUtil::GetTranscriptMgr()->GetKernelEntityIdVect(entities, ids_);
  // Without ids IsOk is false, so a failed naming shows up as an error when the request is
  // validated.
  if (!named.IsOk()) ids_.clear();
}

HWxResult EntityProfileRequest::Make(GZxSceneDoc* document, UloRef<QNxWireDriver>& made) {
  const UloRef<QNxPart> part(document ? document->GetDesignUnit() : nullptr);
  if (!part) return Fail(kNoEntity, 182);
  const UloRef<QNxFragment> fragment = part->GetFragment();
  // Ties the matched loop or edge to its entity through an id of the given type. False means that
  // no body of the part has the entity.
  const auto name = [&]<class Id>(const ZOxENTITY& entity, const auto& matched) {
    const UloRef<QNxBody> body = part->GetBody(entity);
    if (body) QNx::Make<Id>(fragment, body, entity, matched, 0u, nullptr, NamingVersion_LATEST());
    return !!body;
  };
  std::vector<UloRef<QNxMatchedEdge>> edges;
  for (_GeomId& id : ids_) {
    ZOxENTITY entity;
    // An id that is a point doesn't tell what to look for there, so it takes the kind of this
    // request.
    if (id.IsPoint()) id.kind = static_cast<std::uint32_t>(kind_);
    HWX_TRY(Picks::Find(part, id, {}, entity));
    // The entity found decides, not the request's kind. The first loop makes the profile alone and
    // ends the work, while edges are gathered into one profile.
    if (entity.Kind() == zox::EntityKind::Loop) {
      const auto loop = QNx::Make<QNxMatchedLoop>(fragment);
      if (!name.operator()<QNxLoopId>(entity, loop)) return Fail(kNoEntity, 199);
      made = QNx::Make<QNxProfile3d>(fragment, loop);
      return {};
    }
    edges.push_back(QNx::Make<QNxMatchedEdge>(fragment));
    if (!name.operator()<QNxEdgeId>(entity, edges.back())) return Fail(kNoEntity, 204);
  }
  made = QNx::Make<QNxProfile3d>(fragment, edges);
  return {};
}

RQxFaceLoopProfileRequest::RQxFaceLoopProfileRequest() : EntityProfileRequest(L"Loop", zox::EntityKind::Loop) {}
RQxFaceLoopProfileRequest::RQxFaceLoopProfileRequest(const ZOxLOOP& loop) : RQxFaceLoopProfileRequest() {
  SetEntities({loop});
}

RQxFaceEdgesProfileRequest::RQxFaceEdgesProfileRequest() : EntityProfileRequest(L"Edges", zox::EntityKind::Edge) {}
// Only the edges are used; the bodies and both numbers are ignored.
RQxFaceEdgesProfileRequest::RQxFaceEdgesProfileRequest(const std::vector<UloRef<QNxBody>>&,
                                                       const std::vector<ZOxEDGE>& edges, int, int)
    : RQxFaceEdgesProfileRequest() {
  SetEntities({edges.begin(), edges.end()});
}

std::vector<ZOxEDGE> RQxFaceEdgesProfileRequest::GetEdges() const {
  // Only SetEntities fills the entities, so a request read from a line has ids but gives no edges
  // here.
  std::vector<ZOxEDGE> edges;
  for (const ZOxENTITY& entity : GetEntities()) edges.emplace_back(entity);
  return edges;
}
