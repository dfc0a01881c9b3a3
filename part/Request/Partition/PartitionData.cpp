/*
 * Keeps the inputs of a partition consistent and passes them to and from a transcript line. The
 * cutting plane is derived from a face or work plane and the offset text, and the points of the
 * posts are projected onto it whenever one of these is set. The hole diameter likewise follows
 * from the post diameter and the tolerance. Reading a line fills the fields directly, so both
 * derivations run once more at its end.
 */
#include "Request/Partition/PartitionData.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/feature/YLxWorkFeature.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"

// Goes from the partition to its split, to the matched body in the blank state, and takes the
// topology that this body had before the split. A null link anywhere on the way gives an empty
// ZOxBODY.
ZOxBODY WholeBodyOf(const UloRef<QNxPartitionFeature>& partition) {
  const UloRef<QNxFeature> split = partition->GetSplit();
  const auto matched = split ? split->State<QNxMatchedBody>(QNxSplitState::kBlank) : UloRef<QNxMatchedBody>();
  const UloRef<QNxBody> body = matched ? matched->GetBody() : UloRef<QNxBody>();
  const zox::TopologyPtr whole = body ? body->Before(split) : nullptr;
  return whole ? zox::make_body(whole) : ZOxBODY();
}

// What only one of the two requests can change
template <class Pass>
static void PassIf(YLxLine& line, bool isGiven, Pass pass) {
  isGiven ? pass() : line.Kept(pass);
}

PartitionData::PartitionData(const UloRef<QNxPart>& part) : part_(part) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(part);
  if (document) units_ = document->GetUnitMgr();
  // Stays the default when there is no unit system, or when its length type is neither metre nor
  // inch.
  postDiameter_ = L"5.00";
  const QNxUnitContext context(units_);
  if (const QNxUnitSystem* system = context.System()) {
    lengthUnit_ = system->InstanceLength();
    angleUnit_ = system->InstanceAngle();
    if (system->Length().type == QNxUnit::E_Meter) {
      postDiameter_ = QNxUnitUtil::Format(context, 10.0, 0.001, QNxUnitUtil::E_Meter, true, 0);
    } else if (system->Length().type == QNxUnit::E_Inch) {
      postDiameter_ = QNxUnitUtil::Format(context, 0.5, 1.0, QNxUnitUtil::E_Inch, true, 3);
    }
  }
  depth_ = postDiameter_;
  // Comes last because it needs the units and the length unit set above; without a document it
  // returns early and the hole diameter stays empty.
  CalculateHoleDiameter();
}

void PartitionData::SetOffset(const std::wstring& text) {
  offset_ = text;
  // The new text must be stored first, since the plane is computed from it. A text that cannot be
  // evaluated leaves the points where they were.
  ProjectPointsToPlane();
}

void PartitionData::SetPostDiameter(const std::wstring& text) {
  postDiameter_ = text;
  CalculateHoleDiameter();
}

void PartitionData::SetTolerance(const std::wstring& text) {
  tolerance_ = text;
  CalculateHoleDiameter();
}

void PartitionData::SetBasePlane(const UloRef<QNxPlane>& plane) {
  plane_ = plane;
  // Face and plane exclude each other. PassBase writes a face in preference to a plane, so one
  // left here would be recorded as the base.
  face_ = ZOxFACE();
  ProjectPointsToPlane();
}

void PartitionData::SetBasePlane(const ZOxFACE& face) {
  face_ = face;
  // GetBasePlane asks the work plane first; without this reset the old plane would hide the new
  // face.
  plane_ = nullptr;
  ProjectPointsToPlane();
}

bool PartitionData::GetBasePlane(WrgPlane& plane) const {
  if (plane_) {
    plane = plane_->GetPlane();
    return true;
  }
  if (!face_) return false;
  const WrgPoint3d centre = zox::get_centroid_box(face_);
  plane.set(centre, zox::face_normal(face_, centre));
  return true;
}

bool PartitionData::GetPlane(WrgPlane& plane) const {
  double offset = 0;
  if (!GetBasePlane(plane) || !part_) return false;
  // On failure the argument already holds the base plane without its offset, so callers have to
  // look at the result.
  if (!QNxUnitUtil::EqnIsDouble(offset_, offset, units_, part_->GetFragment(), lengthUnit_)) return false;
  // The offset runs along the normal, and a negative one goes to the other side: with a unit
  // normal along z, a base at z = 0 and an offset of 2, the cut is at z = 2.
  plane.transformBy(WrgMatrix3d::translation(plane.normal() * offset));
  return true;
}

bool PartitionData::CalculateHoleDiameter() {
  if (!part_ || !units_) return false;
  double diameter = 0, factor = 0;
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  if (!QNxUnitUtil::EqnIsDouble(postDiameter_, diameter, units_, fragment, lengthUnit_)) return false;
  // The tolerance is a plain factor and so is evaluated without a length unit: a diameter of 5 and
  // a tolerance of 1.05 give a hole of 5.25.
  if (!QNxUnitUtil::EqnIsDouble(tolerance_, factor, units_, fragment, QNxUnitConstant())) return false;
  if (diameter <= 0 && factor <= 0) return false;
  std::wstring text;
  if (!QNxUnitUtil::ConvertAndDisplayDouble(units_, {}, lengthUnit_, diameter * factor, text)) return false;
  holeDiameter_ = text;
  return true;
}

// Each point goes to the nearest one on the cutting plane, so it keeps its place along the plane:
// with the cut at z = 2, (3, 4, 0) becomes (3, 4, 2). Repeating it changes nothing.
void PartitionData::ProjectPointsToPlane() {
  WrgPlane plane;
  if (points_.empty() || !GetPlane(plane)) return;
  for (PointData& data : points_) data.point = plane.closestPointTo(data.point);
}

void PartitionData::Keys(YLxLine& line) {
  // The partition has to come before the base, because PassBase looks for the face on the body of
  // that partition.
  PassIf(line, keepsCut_, [&] { line.IfAny(L"PartitionFeature", partition_); });
  PassIf(line, !keepsCut_, [&] {
    line(L"Body", body_);
    PassBase(line);
  });
  PassPoints(line);
  line(L"Offset", offset_);
  line.Usual(L"Diameter", postDiameter_);
  line.Usual(L"Depth", depth_);
  line.Usual(L"Taper", taper_);
  line.Usual(L"Tolerance", tolerance_, "how much wider the holes are, 1.05 for 5 %");
  line.Usual(L"Flip", flipped_);
  line.CountsIf(!points_.empty(), {L"Posts", L"Diameter", L"Depth", L"Taper", L"Tolerance", L"Flip"}, L"Points");
  if (!line.IsReading()) return;
  ProjectPointsToPlane();
  CalculateHoleDiameter();
}

void PartitionData::PassBase(YLxLine& line) {
  _GeomId face;
  if (!line.IsReading()) {
    if (face_) {
      line.Try(zox::ToGeomId(face_, face));
      line(L"Face", face);
    } else if (!plane_.IsNull()) {
      YLxWorkFeature::Pass(line, L"Plane", part_, plane_);
    }
    return;
  }
  line.HasOneOf({L"Face", L"Origin Plane", L"Plane"});
  line.Later(L"Face", face);
  if (face.IsEmpty()) return YLxWorkFeature::Pass(line, L"Plane", part_, plane_);
  if (face.IsPoint()) face.kind = static_cast<std::uint32_t>(zox::EntityKind::Face);
  std::vector<ZOxBODY> bodies;
  part_->GetModelerBodies(bodies);
  // The part's present bodies are those after the cut. The face was picked on the whole body, so
  // for a known partition only that one is searched.
  if (partition_) bodies = {WholeBodyOf(partition_)};
  ZOxENTITY found;
  line.Try(SVxUtil::GetTranscriptMgr()->GetENTITY(face, bodies, found));
  face_ = ZOxFACE(found);
}

void PartitionData::PassPoints(YLxLine& line) {
  std::vector<WrgPoint3d> points;
  std::vector<UloRef<QNxArc2>> posts;  // or an edit would make all of them anew when it is replayed
  for (const PointData& data : points_) {
    points.push_back(data.point);
    posts.push_back(data.arc);
  }
  line.Later(L"Points", points);
  const bool hasPosts = std::ranges::any_of(posts, [](const auto& post) { return !!post; });
  if (line.IsReading() || hasPosts) {
    // Written only if at least one point has an arc; the list then holds a null for each point
    // without one, which keeps both lists in step.
    PassIf(line, keepsCut_, [&] { line.Later(L"Posts", posts); });
  }
  if (!line.IsReading()) return;
  points_.clear();
  // Pairs the lists by index whatever their lengths: three points with one post give two points
  // without an arc, and surplus posts are dropped.
  posts.resize(points.size());
  for (std::size_t i = 0; i < points.size(); ++i) AddPoint(points[i], posts[i]);
}
