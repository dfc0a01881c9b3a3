/*
 * Builds the posts and holes of a partition from one sketch. About each point it draws a circle
 * for the hole and one for the post, dimensions the first pair and ties the others to it by equal
 * radii; then it joins the extruded posts to one body and cuts the holes into the other. The steps
 * share the sketch, the circles and the parameters as members, so their order matters. Sizes of
 * the holes are expressions of the post's parameters and follow them when these change. The first
 * step that fails ends the build.
 */
#include "Request/Partition/PartitionPosts.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/node/QNxUserActionRestrictionsAttr.h"
#include "qn/sketch/QNxConstraint2.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/SketchRequests.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"Request\\PartitionRequest"};
constexpr std::uint32_t kCannotPartition = 0xE04B640B, kNoHoles = 0xE04B640C, kPostStandsOff = 0xE04B640D,
                   kPostsMeet = 0xE04B640F;
constexpr std::uint32_t kKeep = QNxUserActionRestrictionsAttr::E_NoDelete,
                        kLeaveAlone = QNxUserActionRestrictionsAttr::E_NoEdit;

// Joins the names, not the values, so the result stays linked to both parameters: names d1 and d2
// give the expression d1 * d2.
std::wstring Product(const UloRef<QNxReal>& a, const UloRef<QNxReal>& b) {
  return a->GetName() + L" * " + b->GetName();
}
}  // namespace

SmartPtr<NFxProfileCreateReq> PartitionSketch::ProfileOf(const UloRef<QNxPlanarSketch>& sketch,
                                                         const PartitionBuildState::Circles& circles) {
  SmartPtr<NFxProfileCreateReq> profile = new NFxProfileCreateReq;
  profile->SetSketch(sketch);
  const std::vector<UloRef<QNxCurve2>> curves(circles.begin(), circles.end());
  for (const UloRef<QNxLoop>& loop : QNxRxUtil::CreateTransientLoopFromSelectedCurves(curves)) profile->AddLoop(loop);
  return profile;
}

// The restrictions are flags that can be combined with |. The attribute is made in the segment of
// the object it restricts.
void PartitionSketch::Restrict(const UloRef<QNxObject>& object, std::uint32_t restrictions) {
  Ulo::New<QNxUserActionRestrictionsAttr>(Ulo::SegmentOf(object), object, restrictions);
}

HWxResult PartitionBuildState::BuildPostsAndHoles(GZxSceneDoc* document, const UloRef<QNxPlane>& plane,
                                                  const UloRef<QNxBody>& postBody, const UloRef<QNxBody>& holeBody,
                                                  bool preview) {
  const UloRef<QNxPart>& part = input->GetPart();
  if (!part) return Fail(kCannotPartition, 1196);
  if (!part->GetFragment()) return Fail(kCannotPartition, 1199);
  // Has to come first: the circles need the value of the tolerance, and the expressions for the
  // holes need its name.
  HWX_TRY(MakeParameters(document));
  // A partition that exists already keeps its sketch; a new one is made on the plane only if there
  // is none.
  if (input->GetPartitionFeature()) sketch = input->GetPartitionFeature()->GetSketch();
  if (!sketch) {
    SmartPtr<RQxSketchOnWorkplaneReq> onPlane = new RQxSketchOnWorkplaneReq(part, plane);
    HWX_TRY(onPlane->Execute(document));
    sketch = onPlane->GetSketch();
    if (!sketch) return Fail(kCannotPartition, 1239);
  }
  HWX_TRY(DrawCircles(document));

  // Posts go before holes, because the distance and taper of the holes are written in terms of
  // parameters that this extrusion makes.
  HWX_TRY(ExtrudeCircles(document, postBody, posts, input->GetDepth(), input->GetTaper(), true, preview, post));
  // A preview skips this check, so a post that stands off its body is shown there and refused only
  // in the real build.
  if (!preview) HWX_TRY(CheckPosts(post));
  depth = post->State<QNxReal>(QNxExtrusionState::kDistance);
  taper = post->State<QNxReal>(QNxExtrusionState::kTaper);
  // The holes are deeper than the posts by the tolerance, 10.5 for a depth of 10 and a factor of
  // 1.05, while the taper is taken over unchanged.
  HWX_TRY(ExtrudeCircles(document, holeBody, holes, Product(depth, tolerance), taper->GetName(), false, preview, hole));
  for (const UloRef<QNxNode>& state : hole->Inputs()) {
    // Inputs that are no QNxReal convert to null and are passed over.
    if (const UloRef<QNxReal> parameter(state); parameter) parameter->SetInternalParameter(true);
  }
  return {};
}

// Counts the lumps of the body before and after the join. A post that does not touch its body adds
// a lump, as from 1 to 2, but any other change of the number fails as well. Without both
// topologies nothing is compared and the check passes.
HWxResult PartitionBuildState::CheckPosts(const UloRef<QNxFeature>& post) {
  const UloRef<QNxBody> body = post->GetOutputBody();
  const zox::TopologyPtr before = body ? body->Before(post) : nullptr, after = body ? body->After(post) : nullptr;
  const bool standsOff = before && after && before->Lumps().size() != after->Lumps().size();
  return standsOff ? Fail(kPostStandsOff, 1357) : HWxResult();
}

HWxResult PartitionBuildState::MakeParameters(GZxSceneDoc* document) {
  const UloRef<QNxFragment> fragment = input->GetPart()->GetFragment();
  if (!flip) flip = QNx::Make<QNxBool>(fragment, input->IsFlipped());
  // Set even when the parameter was there before, so that it takes the present input.
  flip->SetValue(input->IsFlipped());
  const HWxResult made =
      FeatureVerbs::SetParameter(document, fragment, input->GetTolerance(), QNxUnitConstant(), tolerance);
  return made.IsOk() ? HWxResult() : Fail(kCannotPartition, 1216);
}

HWxResult PartitionBuildState::CheckRoom(double postRadius, double holeRadius) const {
  const double least = 2 * std::max(postRadius, holeRadius) + zox::get_resabs();
  const std::vector<PartitionData::PointData>& points = input->GetPoints();
  for (auto one = points.begin(); one != points.end(); ++one) {
    const auto isNear = [&](const auto& other) { return (other.point - one->point).length() < least; };
    if (std::any_of(points.begin(), one, isNear)) return Fail(kPostsMeet, 1250);
  }
  return {};
}

HWxResult PartitionBuildState::DrawCircles(GZxSceneDoc* document) {
  double diameter = 0;
  const bool isLength = QNxUnitUtil::EqnIsDouble(input->GetPostDiameter(), diameter, input->GetUnitManager(),
                                                 sketch->GetFragment(), input->GetLengthUnit());
  if (!isLength) return Fail(kCannotPartition, 1246);
  // These numbers only size the drawing. The dimensions added afterwards carry the expressions.
  const double postRadius = diameter / 2, holeRadius = postRadius * tolerance->GetValue();
  HWX_TRY(CheckRoom(postRadius, holeRadius));
  // The points are in model space, the circles in coordinates of the sketch.
  const WrgMatrix3d toSketch = sketch->GetTransform()->GetTransform().inverse();
  for (const PartitionData::PointData& data : input->GetPoints()) {
    UloRef<QNxArc2> postArc, holeArc;
    HWX_TRY(CreatePostAndHoleCircles(document, data.point, postRadius, holeRadius, toSketch, postArc, holeArc));
    posts.push_back(postArc);
    holes.push_back(holeArc);
    // Runs for the first pair only, and relies on the list of posts being empty at the start;
    // otherwise the size would never be 1 here and no diameter would be dimensioned.
    if (posts.size() == 1) HWX_TRY(DimensionFirst(document));
  }
  // A single pair is fixed by its dimensions and has no other circle to be equal to.
  if (posts.size() < 2) return {};
  HWX_TRY(ConstrainEqualRadii(document, holes));
  return ConstrainEqualRadii(document, posts);
}

// Draws the circles of post and hole about one point.
HWxResult PartitionBuildState::CreatePostAndHoleCircles(GZxSceneDoc* document, const WrgPoint3d& centre,
                                                        double postRadius, double holeRadius,
                                                        const WrgMatrix3d& toSketch, UloRef<QNxArc2>& postArc,
                                                        UloRef<QNxArc2>& holeArc) {
  const WrgPoint3d at = toSketch * centre;
  SmartPtr<RQxCircByCtrReq> circle =
      new RQxCircByCtrReq(sketch, nullptr, WrgPoint2d{at.x, at.y}, WrgPoint2d{at.x + holeRadius, at.y});
  HWX_TRY(circle->Execute(document));
  holeArc = circle->GetArc();
  // Takes its centre from the hole's circle, which keeps the two concentric and is why the hole is
  // drawn first.
  circle = new RQxCircByCtrReq(sketch, nullptr, holeArc->GetCenter(), WrgPoint2d{at.x + postRadius, at.y});
  HWX_TRY(circle->Execute(document));
  postArc = circle->GetArc();
  PartitionSketch::Restrict(holeArc, kKeep);
  return {};
}

HWxResult PartitionBuildState::DimensionFirst(GZxSceneDoc* document) {
  const auto dimension = [&](const UloRef<QNxArc2>& arc, const std::wstring& text, UloRef<QNxReal>& parameter) {
    SmartPtr<RQxDiameterDimensionReq> request = new RQxDiameterDimensionReq(sketch, arc, {}, false, text);
    HWX_TRY(request->Execute(document));
    PartitionSketch::Restrict(request->GetConstraint(), kKeep);
    parameter = request->GetConstraint()->GetParameter();
    return parameter ? HWxResult() : Fail(kCannotPartition, 1296);
  };
  HWX_TRY(dimension(posts.front(), input->GetPostDiameter(), postDiameter));
  UloRef<QNxReal> holeDiameter;
  // Needs the post's parameter from the call before, whose name goes into the expression.
  HWX_TRY(dimension(holes.front(), Product(postDiameter, tolerance), holeDiameter));
  // This diameter is derived, so editing it is barred; that of the post gets no such restriction
  // and stays the one to change.
  PartitionSketch::Restrict(holeDiameter, kLeaveAlone);
  return {};
}

// Called once for the holes and once for the posts, since the two differ in radius. Through these
// constraints the dimensions of the first pair reach all the others.
HWxResult PartitionBuildState::ConstrainEqualRadii(GZxSceneDoc* document, const Circles& arcs) {
  SmartPtr<RQxEqualRadiusConstraintReq> request = new RQxEqualRadiusConstraintReq(sketch, arcs);
  HWX_TRY(request->Execute(document));
  for (const auto& constraint : request->GetConstraints()) PartitionSketch::Restrict(constraint, kKeep | kLeaveAlone);
  return {};
}

HWxResult PartitionBuildState::ExtrudeCircles(GZxSceneDoc* document, const UloRef<QNxBody>& body,
                                              const Circles& circles, const std::wstring& distance,
                                              const std::wstring& angle, bool join, bool preview,
                                              UloRef<QNxFeature>& made) {
  ExtrudeData data(input->GetPart());
  data.SetProfileReq(PartitionSketch::ProfileOf(sketch, circles));
  data.SetDistance(distance);
  data.SetDraftAngle(angle);
  data.SetOperation(join ? QNxOperationEnum::E_Join : QNxOperationEnum::E_Cut);
  data.SetBlankBodies({body});
  // Posts and holes take the same flag, so both extrusions run the same way.
  data.SetReverse(input->IsFlipped());
  HWxResultMessageParent messages;
  SmartPtr<RQxExtrudeCreateRequest> request = new RQxExtrudeCreateRequest(&data);
  request->SetExecutingForPreview(preview);
  HWX_TRY(request->Execute(document));
  made = request->GetFeature();
  // The request can succeed and still leave messages pending. They count as a failure here and are
  // dropped in favour of one code, which tells a failed cut from a failed join.
  if (messages.HasPendingMessages()) {
    messages.AbortMessages();
    return join ? Fail(kCannotPartition, 1476) : Fail(kNoHoles, 1478);
  }
  return made ? HWxResult() : Fail(kCannotPartition, 1482);
}
