/*
 * Drafts chosen faces of one body by an angle to a pull vector. Compute finds the faces, ReadRule
 * turns the state into a rule, and Draft picks by kFixedObject what stays in place. The cases feed
 * each other: a planar face goes on as a plane, while a plane that passes through the body, a
 * surface or a line may end as a sheet in AboutCut. The About methods read faces_, chosen_ and
 * rule_, so these must be filled first. The body is replaced only after the draft has succeeded.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxPath.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/Measure.h"
#include "zo/cut/Sheets.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Geometry.h"
#include "zo/faces/PartedDraft.h"

using namespace QNxTaperState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeTaper"};
constexpr uint32_t E_NoFaces = 0xE00D0150, E_NoPull = 0xE00D0180, E_NothingStays = 0xE00D0181;

using Ids = std::vector<zox::EntityName>;

// Turns the indices of a place into names, in the same order. An index means something in that one
// shape alone, and the draft calls take names.
Ids IdsOf(const QNxFeatureStep::Place& place) {
  Ids ids;
  for (const uint32_t entity : place.entities) ids.push_back(place.shape->Name(place.kind, entity));
  return ids;
}

class Taper {
 public:
  explicit Taper(QNxFeatureStep& step) : step_(step) {}

  HWxResult Compute() {
    HWX_TRY(step_.Find(step_.State<QNxFaceSet>(kFaces), faces_));
    if (faces_.entities.empty()) return Fail(E_NoFaces, 43);
    chosen_ = IdsOf(faces_);
    HWX_TRY(ReadRule());
    zox::TopologyPtr drafted;
    HWX_TRY(Draft(drafted));
    step_.Leave(faces_.body, drafted);
    return {};
  }

 private:
  HWxResult ReadRule() {
    const auto pull = step_.State<QNxVector3>(kPull);
    const auto angle = step_.State<QNxReal>(kAngle), second = step_.State<QNxReal>(kSecondAngle);
    if (!pull || pull->IsNull() || !angle) return Fail(E_NoPull, 56);
    // The feature has the last word on the sense, for other features may use the vector, too.
    const auto reversed = step_.State<QNxBool>(kReversed);
    // The vector may have been reversed by its source already, so it is turned only when the two
    // flags differ. With reversed 1 and a reversed source nothing happens; with reversed 0 and a
    // reversed source the factor -1 undoes the turn. Without kReversed the vector is taken as it
    // comes.
    const bool isTurned = reversed && (reversed->GetValue() != 0) != QNxVectorSource::Of(pull).isReversed;
    rule_.pull = pull->GetVector() * (isTurned ? -1 : 1);
    rule_.isAbsolute = step_.IsTrue(kAbsoluteAngle);
    rule_.blendsAgain = step_.IsTrue(kBlendAgain);
    rule_.chains = step_.IsTrue(kFaceChain, true);
    // Adding material changes the sign of both angles. An angle of 0.1 becomes -0.1 here, and a
    // second angle gets the same factor below.
    const double sense = step_.IsTrue(kAddMaterial) ? -1 : 1;
    rule_.angle = sense * angle->GetValue();
    const int direction = step_.Choice(kDirection);
    // A value in rule_.below means that the other side of the fixed object is drafted, too.
    // Symmetric takes the first angle for it, asymmetric or split needs the second, and otherwise
    // it stays unset, which AboutPlane relies on.
    if (direction == QNxTaperDirectionEnum::E_Symmetric) rule_.below = rule_.angle;
    const bool isSplit = step_.IsTrue(kSplit);
    const bool hasTwo = isSplit || direction == QNxTaperDirectionEnum::E_Asymmetric;
    // Symmetric wins over a split: the second angle is then neither needed nor read.
    if (hasTwo && direction != QNxTaperDirectionEnum::E_Symmetric) {
      if (!second) return Fail(E_NoPull, 71);
      rule_.below = sense * second->GetValue();
    }
    return {};
  }

  HWxResult Draft(zox::TopologyPtr& drafted) {
    switch (step_.Choice(kFixedObject)) {
      case QNxTaperFixedObjectTypeEnum::E_WorkPlane: {
        const auto plane = step_.State<QNxPlane>(kFixedPlane);
        if (!plane) return Fail(E_NothingStays, 81);
        return AboutPlane(plane->GetPlane().pointOnPlane(), plane->GetPlane().normal(), drafted);
      }
      case QNxTaperFixedObjectTypeEnum::E_Face:
        return AboutFace(drafted);
      case QNxTaperFixedObjectTypeEnum::E_Surface: {
        const zox::TopologyPtr surface = step_.Before(step_.State<QNxBody>(kSurface));
        return surface ? AboutCut(*surface, drafted) : Fail(E_NothingStays, 88);
      }
      case QNxTaperFixedObjectTypeEnum::E_PartingLine:
        return AboutLine(drafted);
      default:
        // Fixed edges also serve for a choice that none of the cases above names.
        return AboutEdges(drafted);
    }
  }

  HWxResult AboutEdges(zox::TopologyPtr& drafted) {
    QNxFeatureStep::Place edges;
    HWX_TRY(step_.Find(step_.State<QNxEdgeSet>(kEdges), edges));
    // The edges must belong to the body of the faces, since their names are looked up in
    // faces_.shape.
    if (edges.entities.empty() || edges.body != faces_.body) return Fail(E_NothingStays, 100);
    return zox::DraftAboutEdges(step_.Name(), *faces_.shape, rule_, chosen_, IdsOf(edges), drafted);
  }

  // Chooses among three ways. When the draft is parted and the body lies on both sides, the plane
  // becomes a sheet that cuts the faces. When the body lies wholly on the side away from the pull,
  // only the rule for below applies. In all other cases the plane itself is the neutral place of
  // an ordinary draft.
  HWxResult AboutPlane(const WrgPoint3d& point, const WrgVector3d& normal, zox::TopologyPtr& drafted) {
    const bool isParted = rule_.below || step_.Choice(kType) == QNxTaperTypeEnum::E_PartingLine;
    const Sides sides = SidesOf(point, normal);
    if (isParted && sides.above && sides.below) {
      zox::TopologyPtr sheet;
      HWX_TRY(zox::PlaneSheet(step_.Name(), point, normal, zox::BoxOf(*faces_.shape), sheet));
      return AboutCut(*sheet, drafted);
    }
    // The side towards the pull is above when the normal runs with the pull, otherwise below. With
    // normal and pull both along +z and a body from z = -5 to 0, nothing is above, so isPast is
    // true.
    const bool isPast = isParted && (normal.dot(rule_.pull) > 0 ? !sides.above : !sides.below);
    if (!isPast) return zox::DraftAboutPlane(step_.Name(), *faces_.shape, rule_, chosen_, point, normal, drafted);
    drafted = faces_.shape;
    if (!rule_.below) return {};  // the draft goes the other way
    // The other side is drafted as a one-sided rule of its own: the pull is turned round, the
    // angle is that of below, and below is cleared so that it isn't applied a second time. The
    // work is done on a copy, and rule_ stays as it was read.
    zox::DraftRule below = rule_;
    below.pull = rule_.pull * -1;
    below.angle = *rule_.below;
    below.below.reset();
    return zox::DraftAboutPlane(step_.Name(), *faces_.shape, below, chosen_, point, normal, drafted);
  }

  // The sides of the plane on which the body lies
  struct Sides {
    bool above = false, below = false;
  };
  // Judges by the corners of the box round each face, not by the surfaces themselves. The three
  // bits of the corner number pick least or greatest x, y and z: corner 5, binary 101, is greatest
  // x, least y, greatest z. A face that lies in the plane stays within 1e-6 and counts for neither
  // side.
  Sides SidesOf(const WrgPoint3d& point, const WrgVector3d& normal) const {
    Sides sides;
    for (uint32_t i = 0; i < faces_.shape->Faces().size(); ++i) {
      const BBox box = zox::BoxOf(*faces_.shape, zox::EntityKind::Face, i);
      for (int corner = 0; corner < 8; ++corner) {
        const WrgPoint3d at(corner & 1 ? box.Max().x : box.Min().x, corner & 2 ? box.Max().y : box.Min().y,
                            corner & 4 ? box.Max().z : box.Min().z);
        const double height = (at - point).dot(normal);
        sides.above |= height > 1e-6;
        sides.below |= height < -1e-6;
      }
    }
    return sides;
  }

  HWxResult AboutFace(zox::TopologyPtr& drafted) {
    QNxFeatureStep::Place fixed;
    HWX_TRY(step_.Find(step_.State<QNxFace>(kFixedFace), fixed));
    // Only a planar face can stand in for a plane; a curved one has no single point and normal to
    // hand on.
    if (fixed.shape->Faces()[fixed.entities.front()].kind != zox::SurfaceKind::Plane) return Fail(E_NothingStays, 133);
    const ZOxFACE face(zox::make_body(fixed.shape), fixed.entities.front());
    return AboutPlane(zox::plane_point(face), zox::plane_normal(face), drafted);
  }

  HWxResult AboutCut(const zox::Topology& sheet, zox::TopologyPtr& drafted) {
    QNxFeatureStep::Place edges;
    HWX_TRY(step_.Find(step_.State<QNxEdgeSet>(kEdges), edges));
    // The edges are extra here. Those of another body are passed over instead of refused, because
    // their names have no meaning in this one.
    if (edges.body == faces_.body) rule_.held = IdsOf(edges);
    return zox::DraftAboutCut(step_.Name(), *faces_.shape, rule_, chosen_, sheet, drafted);
  }

  // Drafts about a line. Edges of the body that lie on it part the faces already; else a wall along it cuts them, or
  // what a line round the body encloses.
  HWxResult AboutLine(zox::TopologyPtr& drafted) {
    const auto set = step_.State<QNxWireSet>(kPartingLine);
    std::vector<zox::TopologyPtr> wires;
    HWX_TRY(step_.GetWires(set, wires));
    if (wires.empty()) return Fail(E_NothingStays, 148);
    const Ids edges = zox::EdgesOnWires(*faces_.shape, chosen_, wires);
    if (!edges.empty()) return zox::DraftAboutEdges(step_.Name(), *faces_.shape, rule_, chosen_, edges, drafted);
    // Many wires may lie on edges, but the sheet that cuts is built from a single one.
    if (wires.size() != 1) return Fail(E_NothingStays, 152);
    zox::TopologyPtr sheet;
    if (wires.front()->Wires().front().closed) {
      HWX_TRY(zox::PatchSheet(step_.Name(), *wires.front(), sheet));
    } else {
      HWX_TRY(zox::WallSheet(step_.Name(), *wires.front(), NormalOf(set), zox::BoxOf(*faces_.shape), sheet));
    }
    return AboutCut(*sheet, drafted);
  }

  // The normal of the plane in which the line was drawn. A line in space goes across the first face.
  WrgVector3d NormalOf(const UloRef<QNxWireSet>& line) const {
    // The reference is null when the driver of the line is not a path, which leads to the face
    // normal below.
    const UloRef<QNxPath> path(QNxWireDriver::Of(line));
    // The transform of the sketch carries its local z axis, the normal of the sketch plane, into
    // space.
    if (path) return path->GetPlanarSketch()->GetTransform()->GetTransform() * WrgVector3d::kZAxis;
    const ZOxFACE face(zox::make_body(faces_.shape), faces_.entities.front());
    return zox::face_normal(face, zox::get_centroid_box(face));
  }

  QNxFeatureStep& step_;
  // Not empty once Compute has passed its first check, which is why NormalOf may take the front
  // entity.
  QNxFeatureStep::Place faces_;
  // The names of faces_, in the same order.
  Ids chosen_;
  zox::DraftRule rule_;
};
}  // namespace

HWxResult ComputeTaper(QNxFeatureStep& step) { return Taper(step).Compute(); }
