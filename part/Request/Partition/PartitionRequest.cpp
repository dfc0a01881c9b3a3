/*
 * Builds, edits, reads back and dissolves a partition: a body split in two by an offset plane,
 * with posts on one half and matching holes in the other. Creation makes the plane, then the
 * split, then the posts and holes through PartitionBuildState, and wraps what came out in one
 * feature. An edit writes the parameters first, then adds the first posts or reworks the present
 * ones, depending on whether the feature has hole circles. Reading stores each post's arc with its
 * point, and the edit needs those arcs to know old posts from new. Exploding releases the children
 * before it deletes the partition.
 */
#include "Request/Partition/PartitionRequest.h"

#include "Request/Split/SplitRequest.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/node/QNxUserActionRestrictionsAttr.h"
#include "qn/sketch/QNxConstraint2.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/RollUtil.h"
#include "yl/feature/WorkFeatureRequests.h"

namespace {
constexpr HWxSource Fail{"Request\\PartitionRequest"};
constexpr std::uint32_t kCannotPartition = 0xE04B640B, kNotInTwo = 0xE04B640E;

// Returns the first input of the node that converts to T, or an empty reference for a null node or
// when nothing matches. Callers have to test the result, since a plane or a circle need not have
// such an input.
template <class T>
UloRef<T> InputOf(const UloRef<QNxNode>& node) {
  if (!node) return {};
  for (const UloRef<QNxNode>& input : node->Inputs()) {
    if (UloRef<T> found(input); found) return found;
  }
  return {};
}

// The posts stand on the second half, behind the plane, unless the partition is flipped.
struct Halves {
  UloRef<QNxBody> post, hole;
};
// Relies on the order in which the split gives its bodies: unflipped, bodies[1] takes the posts
// and bodies[0] the holes; flipped, the other way round. A count other than two fails before an
// index is used. The place comes from the caller, so that the failure points to the step that
// asked.
HWxResult HalvesOf(const UloRef<QNxFeature>& split, bool flipped, int place, Halves& halves) {
  const std::vector<UloRef<QNxBody>>& bodies = split->GetOutputBodies();
  if (bodies.size() != 2) return Fail(kNotInTwo, place);
  halves = {bodies[flipped ? 0 : 1], bodies[flipped ? 1 : 0]};
  return {};
}

void ShowBodyTranslucent(const UloRef<QNxBody>& body) {
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  if (!node) return;
  const UloRef<TQxAttributeStack> stack = node->MakeAttributeStack();
  // An attribute that is already on the stack is changed in place, so a repeated preview does not
  // pile up a second one.
  if (const auto before = stack->Find<YLxBodyTransparencyAttr>(); before) {
    before->SetValue(0.25);
  } else {
    stack->Push(UloRef<YLxBodyTransparencyAttr>(Ulo::New<YLxBodyTransparencyAttr>(Ulo::SegmentOf(node))));
  }
}
}  // namespace

const RequestFacts KVxCreatePartitionRequest::facts{{Fail}, L"Create Partition", 0x604B62C8, kCannotPartition};
const RequestFacts KVxEditPartitionRequest::facts{{Fail}, L"Edit Partition", 0x604B62CA, kCannotPartition};
const RequestFacts KVxPartitionReadDataRequest::facts{{Fail}, L"Read Partition Data", 0x604B62C9, kCannotPartition};
const RequestFacts KVxExplodePartitionRequest::facts{{Fail}, L"Explode Partition", 0x604B62CB, kCannotPartition};

// A preview reports success whatever DoExecute returns and drops the messages raised on the way,
// so that incomplete input still shows the parts that could be made. Outside a preview the result
// passes through unchanged.
HWxResult KVxCreatePartitionRequest::_Execute(GZxSceneDoc* document) {
  if (!ExecutingForPreview()) return DoExecute(document);
  HWxResultMessageParent messages;  // a preview shows what there is
  const HWxResult shown = DoExecute(document);
  messages.AbortMessages();
  return {};
}

HWxResult KVxCreatePartitionRequest::DoExecute(GZxSceneDoc* document) {
  if (!SVxUtil::CanExecuteRequest(document, this)) return SVxUtil::CannotExecuteRequest(document, this);
  if (!data_) return Fail(kCannotPartition, 174);
  const UloRef<QNxPart>& part = data_->GetPart();
  if (!part) return Fail(kCannotPartition, 178);
  if (!part->GetFragment()) return Fail(kCannotPartition, 181);
  PartitionBuildState made(data_);
  // The result is not tested yet. If a step failed midway, the feature is still made around what
  // exists, with empty references for the rest, so a preview can show the plane and the split even
  // when the posts do not fit. A real run returns the failure further down, before the part is
  // updated.
  const HWxResult result = CreateBrowserChildren(document, made);
  partition_ = QNx::Make<QNxPartitionFeature>(part->GetFragment(), offset_, made.flip, made.postDiameter, made.depth,
                                              made.taper, made.tolerance, made.posts, made.holes);
  part->MakeBrowserVisible(partition_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  const QNxNodeSet children{plane_, made.sketch, split_, made.post, made.hole};  // those that there are
  CompoundFeature::TakeIn(partition_, children);
  if (ExecutingForPreview()) {
    for (const UloRef<QNxNode>& child : children) QNxBrowserUtil::HideBrowserChild(partition_, child);
  }
  if (ExecutingForPreview()) return result;
  YLxRequestUtil::RegisterRefs({partition_});
  HWX_TRY(result);
  return part->UpdateComponent(false, nullptr);
}

// Runs the steps in the order in which they need each other: the split cuts with plane_, and the
// posts need both halves. Results go into members or into made as they come, so an early return
// still leaves the earlier parts for DoExecute to take in.
HWxResult KVxCreatePartitionRequest::CreateBrowserChildren(GZxSceneDoc* document, PartitionBuildState& made) {
  if (!data_->GetBody()) return Fail(kCannotPartition, 289);
  HWX_TRY(MakePlane(document));
  HWX_TRY(SplitBody(document));
  Halves halves;
  HWX_TRY(HalvesOf(split_, data_->IsFlipped(), 348, halves));
  if (ExecutingForPreview()) ShowBodyTranslucent(halves.hole);
  // Without points, the partition is just a plane and a split. A later edit sees this by the empty
  // hole circles and can add the first posts then.
  if (data_->GetPoints().empty()) return {};
  return made.BuildPostsAndHoles(document, plane_, halves.post, halves.hole, ExecutingForPreview());
}

// A face wins over a plane when the data holds both. The offset parameter is not made here but
// looked up at the constraint that positions the new plane. Without it the step fails, since
// reading and editing both refuse a partition that has no offset.
HWxResult KVxCreatePartitionRequest::MakePlane(GZxSceneDoc* document) {
  const ZOxFACE face = data_->GetInputFace();
  SmartPtr<YLxCGPlaneRequest> request;
  if (face) {
    request = new PlanarFacePlaneReq(data_->GetPart(), data_->GetBody(), face, data_->GetOffset());
  } else if (data_->GetInputPlane()) {
    request = new PlaneOffsetPlaneReq(data_->GetPart(), data_->GetInputPlane(), data_->GetOffset());
  } else {
    return Fail(kCannotPartition, 304);
  }
  HWX_TRY(request->Execute(document));
  plane_ = request->GetPlane();
  if (!plane_) return Fail(kCannotPartition, 321);
  const auto constraint = InputOf<QNxPlaneOffsetPlane>(plane_);
  if (constraint) offset_ = constraint->GetOffset();
  return offset_ ? HWxResult() : Fail(kCannotPartition, 325);
}

// Splits the body into two with plane_. The feature is stored before the result is tested, so
// whatever a failed split leaves behind still reaches the children that DoExecute takes in.
HWxResult KVxCreatePartitionRequest::SplitBody(GZxSceneDoc* document) {
  PartingLineData data(data_->GetPart());
  data.SetSplitMethod(PartingLineData::E_TwoBodies);
  data.SetSplitTool(PartingLineData::E_WorkPlane);
  data.SetWorkplane(plane_);
  data.SetBlankBody(data_->GetBody());
  // Gathers the split's own messages, which are dropped on failure, so that the caller gets
  // kNotInTwo in place of the details of an inner request.
  HWxResultMessageParent messages;
  SmartPtr<RQxPartingLineCreateRequest> request = new RQxPartingLineCreateRequest(&data);
  request->SetExecutingForPreview(ExecutingForPreview());
  const HWxResult result = request->Execute(document);
  split_ = request->GetFeature();
  if (split_ && result.IsOk()) return {};
  messages.AbortMessages();
  return Fail(kNotInTwo, 343);
}

// Reads the present partition into a separate PartitionData, so that data_ is not overwritten by
// it, and offers those values to the line for the other keys. Without a partition there is nothing
// to read them from.
void KVxEditPartitionRequest::TakeWhatStays(GZxSceneDoc* document, YLxLine& line) {
  data_->KeepCut();
  PartitionData before(data_->GetPart());
  UloRef<QNxPartitionFeature> partition;
  line(L"PartitionFeature", partition);
  if (!partition) return line.LeaveOthers();
  before.SetPartitionFeature(partition);
  const SmartPtr<KVxPartitionReadDataRequest> read = new KVxPartitionReadDataRequest(&before);
  line.Try(read->Execute(document));
  line.TakeOthersFrom([&](YLxLine& whole) { before.Keys(whole); });
}

// The hole circles decide the path. If there are some, EditPosts moves, adds and removes. If there
// are none, the part is updated first, so that the split follows the new offset before posts are
// built on its halves; without points, that update ends the edit.
HWxResult KVxEditPartitionRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPartitionFeature> partition = data_ ? data_->GetPartitionFeature() : nullptr;
  if (!partition) return Fail(kCannotPartition, 639);
  if (!partition->GetFragment()) return Fail(kCannotPartition, 643);
  if (!data_->GetPart()) return Fail(kCannotPartition, 647);
  HWX_TRY(EditParameters(document));
  PartitionBuildState made(data_);
  made.flip = partition->GetFlip();
  made.sketch = partition->GetSketch();
  if (!partition->GetHoleCircles().empty()) return EditPosts(document, made);
  HWX_TRY(data_->GetPart()->UpdateComponent(false, nullptr));
  return data_->GetPoints().empty() ? HWxResult() : AddFirstPosts(document, made);
}

// The offset must exist. The other four are null in a partition without posts, as RemovePosts
// clears them, and are then skipped. The loop stops at the first failure and does not take back
// the parameters that it has already set.
HWxResult KVxEditPartitionRequest::EditParameters(GZxSceneDoc* document) {
  const UloRef<QNxPartitionFeature>& partition = data_->GetPartitionFeature();
  if (!partition->GetOffset()) return Fail(kCannotPartition, 658);
  // Each text is read in its own kind of unit: lengths, an angle for the taper, and a bare number
  // for the tolerance, which is a factor on the post radius.
  const struct {
    UloRef<QNxReal> parameter;
    const std::wstring& text;
    QNxUnit kind;
    int place;
  } edits[] = {
      {partition->GetOffset(), data_->GetOffset(), QNxUnitMeter(), 665},
      {partition->GetPostDiameter(), data_->GetPostDiameter(), QNxUnitMeter(), 672},
      {partition->GetDepth(), data_->GetDepth(), QNxUnitMeter(), 681},
      {partition->GetTaper(), data_->GetTaper(), QNxUnitRadian(), 690},
      {partition->GetTolerance(), data_->GetTolerance(), QNxUnitConstant(), 699},
  };
  for (const auto& edit : edits) {
    UloRef<QNxReal> parameter = edit.parameter;
    if (!parameter) continue;
    const HWxResult set =
        FeatureVerbs::SetParameter(document, partition->GetFragment(), edit.text, edit.kind, parameter);
    if (!set.IsOk()) return Fail(kCannotPartition, edit.place);
  }
  return {};
}

HWxResult KVxEditPartitionRequest::AddFirstPosts(GZxSceneDoc* document, PartitionBuildState& made) {
  const UloRef<QNxPartitionFeature>& partition = data_->GetPartitionFeature();
  if (!partition->GetPlane()) return Fail(kCannotPartition, 718);
  if (!partition->GetSplit()) return Fail(kNotInTwo, 722);
  Halves halves;
  HWX_TRY(HalvesOf(partition->GetSplit(), data_->IsFlipped(), 726, halves));
  HWX_TRY(CompoundFeature::MakeBehind(partition, [&]() -> HWxResult {
    HWX_TRY(made.BuildPostsAndHoles(document, partition->GetPlane(), halves.post, halves.hole, false));
    CompoundFeature::TakeIn(partition, {made.sketch, made.post, made.hole});
    return {};
  }));
  // Reached only when the posts were built. The feature needs the circles as well as the sizes:
  // the next edit finds hole circles, goes to EditPosts and reads the diameter and the tolerance
  // from here.
  partition->SetFlip(made.flip);
  partition->SetPostDiameter(made.postDiameter);
  partition->SetHoleScaleFactor(made.tolerance);
  partition->SetDepth(made.depth);
  partition->SetTaper(made.taper);
  partition->SetPostCircles(made.posts);
  partition->SetHoleCircles(made.holes);
  return data_->GetPart()->UpdateComponent(false, nullptr);
}

namespace {
using Circles = PartitionBuildState::Circles;

bool Contains(const Circles& circles, const UloRef<QNxArc2>& circle) {
  return std::ranges::find(circles, circle) != circles.end();
}

// The constraints that keep circles at their radius
template <class Constraint>
QNxNodeSet ConstraintsOn(const Circles& circles) {
  QNxNodeSet found;
  for (const UloRef<QNxArc2>& circle : circles) {
    // A constraint can hang on either side of a circle in the node graph, so both its inputs and
    // its users are searched.
    for (const QNxNodes& beside : {circle->Inputs(), circle->Users()}) {
      for (const UloRef<QNxNode>& node : beside) {
        if (UloRef<Constraint>(node)) found.Add(node);
      }
    }
  }
  return found;
}

// Takes the constraints and the centres along with the circles, so that none is left without its
// geometry. A dimension that has to live on must be moved to another circle before this runs.
void DeleteCircles(const Circles& circles) {
  QNxNodeSet gone = ConstraintsOn<QNxEqualRadius2>(circles);
  gone.Add(ConstraintsOn<QNxDiameter2>(circles));
  for (const UloRef<QNxArc2>& circle : circles) {
    gone.Add(circle);
    gone.Add(circle->GetCenter());
  }
  QNxFeatureUtil::DeleteNodes(gone, true);
}

// A list of circles, posts or holes, on its way through an edit
struct Row {
  // The new list is kept followed by added. A post and its hole share an index across the two
  // rows, so both rows must be filled in step.
  Circles kept, removed, added;

  Circles All() const {
    Circles all = kept;
    all.insert(all.end(), added.begin(), added.end());
    return all;
  }
  // The first leads the others: when it goes, the next one takes its dimension over.
  HWxResult Constrain(GZxSceneDoc* document, PartitionBuildState& made, const UloRef<QNxArc2>& firstBefore) const {
    // Take circles A, B, C and a new D. If B goes, A still leads and only A and D are bound,
    // because C is still tied to A. If A goes, its equal radii are deleted, its dimension moves to
    // B, and B, C and D are bound anew. An empty list needs nothing here, as DeleteCircles removes
    // the dimension too.
    const Circles all = All();
    if (all.empty()) return {};
    Circles toLead = added;
    if (all.front() == firstBefore) {
      toLead.insert(toLead.begin(), firstBefore);
    } else {
      QNxFeatureUtil::DeleteNodes(ConstraintsOn<QNxEqualRadius2>({firstBefore}), true);
      if (const auto dimension = InputOf<QNxDiameter2>(firstBefore); dimension) dimension->ReplaceGeometry(all.front());
      toLead = all;
    }
    return toLead.size() > 1 ? made.ConstrainEqualRadii(document, toLead) : HWxResult();
  }
};
}  // namespace

HWxResult KVxEditPartitionRequest::EditPosts(GZxSceneDoc* document, PartitionBuildState& made) {
  const UloRef<QNxPartitionFeature>& partition = data_->GetPartitionFeature();
  const Circles postsBefore = partition->GetPostCircles(), holesBefore = partition->GetHoleCircles();
  // The points of the data are in model space, but the arcs lie in the plane of the sketch. The
  // inverse transform brings a point there, and only its x and y are used.
  const WrgMatrix3d toSketch = made.sketch->GetTransform()->GetTransform().inverse();
  // A diameter of 10 with a tolerance of 1.05 gives radii of 5 and 5.25. The room is checked with
  // them before any circle is touched, so a failure there leaves the sketch as it was.
  const double postRadius = partition->GetPostDiameter()->GetValue() / 2,
               holeRadius = postRadius * partition->GetTolerance()->GetValue();
  HWX_TRY(made.CheckRoom(postRadius, holeRadius));
  Row posts, holes;
  Circles wanted;
  for (const PartitionData::PointData& data : data_->GetPoints()) {
    // The arc stored with a point tells an old post from a new one. An old post is moved and noted
    // in wanted; the old ones that are not noted there are removed below.
    if (Contains(postsBefore, data.arc)) {
      const WrgPoint3d at = toSketch * data.point;
      data.arc->GetCenter()->SetPosition({at.x, at.y});  // the hole has the same centre
      wanted.push_back(data.arc);
      continue;
    }
    UloRef<QNxArc2> post, hole;
    HWX_TRY(made.CreatePostAndHoleCircles(document, data.point, postRadius, holeRadius, toSketch, post, hole));
    posts.added.push_back(post);
    holes.added.push_back(hole);
  }
  // Walks both old lists by one index, so they must match in length and order. With A, B, C before
  // and C, A wanted, kept becomes A, C and removed becomes B: the old order holds, not that of the
  // points.
  for (std::size_t i = 0; i < postsBefore.size(); ++i) {
    const bool stays = Contains(wanted, postsBefore[i]);
    (stays ? posts.kept : posts.removed).push_back(postsBefore[i]);
    (stays ? holes.kept : holes.removed).push_back(holesBefore[i]);
  }
  // Has to run while the removed circles still exist, because the old first one may be among them
  // and its dimension must be handed on. Posts and holes each have a leader of their own.
  HWX_TRY(posts.Constrain(document, made, postsBefore.front()));
  HWX_TRY(holes.Constrain(document, made, holesBefore.front()));
  made.sketch->MarkEdited(true);

  const UloRef<QNxFeature> post = partition->GetPost(), hole = partition->GetHole();
  if (!post) return Fail(kCannotPartition, 924);
  if (!hole) return Fail(kCannotPartition, 927);
  // The flip is compared here, before its new value is written below. Posts that only move leave
  // the profiles with the same circles, so the extrusions need no edit and the update carries the
  // new positions.
  const bool changes = !posts.added.empty() || !posts.removed.empty() || made.flip->GetValue() != data_->IsFlipped();
  if (posts.All().empty()) {
    HWX_TRY(RemovePosts(document));
  } else if (changes) {
    HWX_TRY(EditExtrusion(document, post, posts.All(), true));
    HWX_TRY(EditExtrusion(document, hole, holes.All(), false));
  }
  // The extrusions and the lists of the feature must let go of the removed circles before these
  // are deleted. Removed posts and holes are joined first, so that one deletion takes both.
  partition->SetPostCircles(posts.All());
  partition->SetHoleCircles(holes.All());
  made.flip->SetValue(data_->IsFlipped());
  posts.removed.insert(posts.removed.end(), holes.removed.begin(), holes.removed.end());
  DeleteCircles(posts.removed);
  HWX_TRY(data_->GetPart()->UpdateComponent(false, nullptr));
  // Judges the posts after the update, when the part has its new shape. After RemovePosts there
  // may be no post left to check.
  return partition->GetPost() ? PartitionBuildState::CheckPosts(partition->GetPost()) : HWxResult();
}

// Turns the feature back into a plane, a split and a sketch. The extrusions leave the partition
// before they are deleted, and the sizes become null, which lets EditParameters pass over them
// next time. EditPosts empties the circle lists afterwards.
HWxResult KVxEditPartitionRequest::RemovePosts(GZxSceneDoc*) {
  const UloRef<QNxPartitionFeature>& partition = data_->GetPartitionFeature();
  const QNxNodeSet extrusions{partition->GetPost(), partition->GetHole()};
  for (const UloRef<QNxNode>& extrusion : extrusions) partition->RemoveChild(extrusion);
  partition->SetPostDiameter(nullptr);
  partition->SetDepth(nullptr);
  partition->SetHoleScaleFactor(nullptr);
  partition->SetTaper(nullptr);
  QNxFeatureUtil::DeleteNodes(extrusions, false);
  QNxBrowserUtil::MakeBrowserChildren(partition, {partition->GetSketch()}, nullptr);  // no longer that of an extrusion
  return {};
}

// Starts from the extrusion's present data, so that settings not changed here stay as they are. On
// a flip, direction and body change together: the extrusion turns round and works on the other
// half. The profile is rebuilt from the full list of circles, not just from the changed ones.
HWxResult KVxEditPartitionRequest::EditExtrusion(GZxSceneDoc* document, const UloRef<QNxFeature>& extrusion,
                                                 const Circles& circles, bool isPost) {
  const UloRef<QNxPartitionFeature>& partition = data_->GetPartitionFeature();
  ExtrudeData data(data_->GetPart());
  SmartPtr<KVxExtrudeReadDataRequest> read = new KVxExtrudeReadDataRequest(extrusion, &data);
  HWX_TRY(read->Execute(document));
  if (data.GetReverse() != data_->IsFlipped()) {
    data.SetReverse(data_->IsFlipped());
    if (!partition->GetSplit()) return Fail(kCannotPartition, 1118);
    Halves halves;
    if (!HalvesOf(partition->GetSplit(), data_->IsFlipped(), 1122, halves).IsOk()) return Fail(kCannotPartition, 1122);
    data.SetBlankBodies({isPost ? halves.post : halves.hole});
  }
  data.SetProfileReq(PartitionSketch::ProfileOf(partition->GetSketch(), circles));
  SmartPtr<KVxExtrudeEditRequest> edit = new KVxExtrudeEditRequest(&data, false);
  return edit->Execute(document);
}

HWxResult KVxPartitionReadDataRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPartitionFeature> partition = data_ ? data_->GetPartitionFeature() : nullptr;
  if (!partition) return Fail(kCannotPartition, 473);
  const UloRef<QNxFeature> split = partition->GetSplit();
  if (!partition->GetPlane() || !split) return Fail(kCannotPartition, 484);
  if (const auto blank = split->State<QNxMatchedBody>(QNxSplitState::kBlank); blank) data_->SetBody(blank->GetBody());
  SetBasePlane(partition->GetPlane());
  // Cleared first, so that reading twice into the same data does not double the points. Each point
  // gets its arc, by which EditPosts recognises the post.
  data_->GetPoints().clear();
  for (const UloRef<QNxArc2>& post : partition->GetPostCircles()) {
    if (post && post->GetCenter()) data_->AddPoint(post->GetCenter()->GetPosition3d(), post);
  }
  if (!partition->GetOffset()) return Fail(kCannotPartition, 505);
  // Keeps the given text when the parameter is null, so a partition without posts leaves the sizes
  // in the data as they were. The offset needs no such text, having just been checked.
  const auto textOf = [&](const UloRef<QNxReal>& parameter, std::wstring text) {
    if (parameter) parameter->GetDisplayValue(document->GetUnitMgr(), text);
    return text;
  };
  data_->SetOffset(textOf(partition->GetOffset(), {}));
  data_->SetDepth(textOf(partition->GetDepth(), data_->GetDepth()));
  data_->SetPostDiameter(textOf(partition->GetPostDiameter(), data_->GetPostDiameter()));
  data_->SetTolerance(textOf(partition->GetTolerance(), data_->GetTolerance()));
  data_->SetTaper(textOf(partition->GetTaper(), data_->GetTaper()));
  if (partition->GetFlip()) data_->SetFlipped(partition->GetFlip()->GetValue());
  return {};
}

// A plane that was made on a face stands beside one that nobody sees.
void KVxPartitionReadDataRequest::SetBasePlane(const UloRef<QNxPlane>& plane) {
  const auto offset = InputOf<QNxPlaneOffsetPlane>(plane);
  const UloRef<QNxPlane> base = offset ? offset->GetRefPlane() : UloRef<QNxPlane>();
  if (!base) return;
  // A work plane or base plane is itself the base. Otherwise the face is looked up in the whole
  // body by the name that its constraint holds; if that finds nothing, the base in the data is
  // left alone.
  if (base->IsGeomFlagOn(QNxGeometry::kWorkPlane | QNxGeometry::kBase)) return data_->SetBasePlane(base);
  const auto onFace = InputOf<QNxFacePlaneId>(base);
  if (!onFace) return;
  const ZOxBODY whole = WholeBodyOf(data_->GetPartitionFeature());
  const ZOxFACE face(ZOxENTITY::Named(whole, zox::EntityKind::Face, onFace->GetName()));
  if (face) data_->SetBasePlane(face);
}

// Null entries are dropped only when reading, so that a line whose partitions are all gone ends in
// the test for an empty list in _Execute.
void KVxExplodePartitionRequest::Inputs(YLxLine& line) {
  line(L"PartitionFeature", partitions_);
  if (line.IsReading()) std::erase_if(partitions_, [](const auto& partition) { return partition.IsNull(); });
}

namespace {
void Release(const QNxNodeSet& nodes) {
  for (const UloRef<QNxNode>& node : nodes) {
    if (const auto mark = node->FindAttribute<QNxUserActionRestrictionsAttr>(); mark) node->DeleteAttribute(mark);
  }
}

// The user may change the sketch and the sizes of the holes again.
void RemoveRestrictions(const UloRef<QNxPartitionFeature>& partition) {
  // The marks sit on several nodes: the dimension, the parameter behind it, the equal radii and
  // the circle. Leaving one out would keep that piece locked.
  for (const Circles& circles : {partition->GetPostCircles(), partition->GetHoleCircles()}) {
    const QNxNodeSet dimensions = ConstraintsOn<QNxDiameter2>(circles);
    Release(dimensions);
    Release(ConstraintsOn<QNxEqualRadius2>(circles));
    for (const UloRef<QNxNode>& dimension : dimensions) Release({UloRef<QNxDiameter2>(dimension)->GetParameter()});
    for (const UloRef<QNxArc2>& circle : circles) Release({circle});
  }
  // Uses the hole without a test, so callers must make sure that there is one.
  for (const UloRef<QNxNode>& input : partition->GetHole()->Inputs()) {
    if (const UloRef<QNxReal> parameter(input); parameter) parameter->SetInternalParameter(false);
  }
}
}  // namespace

// Restrictions are lifted while the partition still gives access to its circles. The children are
// let go before their partition is deleted, and the deletion waits until the loop has been through
// the whole list.
HWxResult KVxExplodePartitionRequest::_Execute(GZxSceneDoc* document) {
  if (partitions_.empty()) return Fail(kCannotPartition, 1713);
  QNxNodeSet gone;
  for (const UloRef<QNxPartitionFeature>& partition : partitions_) {
    if (!partition) return Fail(kCannotPartition, 1719);
    const UloRef<QNxFeature> split = partition->GetSplit(), hole = partition->GetHole();
    if (!partition->GetPlane() || !split) return Fail(kCannotPartition, 1728);
    if (!partition->GetFragment()) return Fail(kCannotPartition, 1752);
    if (hole) RemoveRestrictions(partition);
    CompoundFeature::LetGo(partition,
                           {partition->GetPlane(), partition->GetSketch(), split, partition->GetPost(), hole});
    gone.Add(partition);
    split->MarkEdited(true);
  }
  QNxFeatureUtil::DeleteNodes(gone, true);
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  return part ? part->UpdateComponent(false, nullptr) : HWxResult();
}
