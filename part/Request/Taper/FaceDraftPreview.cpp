/*
 * Draws small glyphs that show which way each picked face will lean. The preview node walks the
 * picked faces and edges, has a glyph made for each fitting pair and keeps it in a record under
 * its face. A glyph is a display list of lines from an anchor point and an arc whose arrowhead is
 * an item of its own. The anchor is the middle of the fixed edge, or a point found from the
 * neutral plane. Make picks between the two by the draft type and turns the pull round for a
 * negative angle.
 */
#include "Request/Taper/FaceDraftPreview.h"

#include <cmath>
#include <numbers>

#include "Request/Taper/FaceDraftData.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "tq/TQxDisplayCurves.h"
#include "tq/TQxDrawTarget.h"
#include "tq/TQxPrimAttributes.h"
#include "tq/TQxSVxClientContext.h"
#include "ulo/UloGeometry.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Entities.h"
#include "zo/entities/FacePoint.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/SmoothEdges.h"

ULO_REGISTER(FaceDraftArrowHead)
ULO_REGISTER(FaceDraftPreviewNode)

namespace {
constexpr double kPi = std::numbers::pi, kHeadAngle = kPi / 9;  // the arc ends 20 degrees before the head's apex
constexpr double kScreenSize = 35, kHeadHeight = 12, kHeadRadius = 4;

// Apex, then the rim, whose last point is its first again.
struct HeadMesh {
  // The apex lies at the origin and the cone extends towards negative z, so scaling and turning
  // the mesh leave the tip in place.
  std::vector<WrgPoint3d> points{{}};
  std::vector<HQxVector3f> normals{{0, 0, 1}};

  HeadMesh() {
    for (int i = 0; i <= 8; ++i) {
      // The rim has eight steps of 45 degrees; i = 2 gives (0, 4, -12). The remainder makes point
      // 8 exactly equal to point 0, so the fan closes without a gap from rounding.
      const double angle = (i % 8) * kPi / 4;
      points.emplace_back(kHeadRadius * std::cos(angle), kHeadRadius * std::sin(angle), -kHeadHeight);
      normals.push_back({static_cast<float>(std::cos(angle)), static_cast<float>(std::sin(angle)), 0});
    }
  }
};

// Lines from one point, and arcs with a head between them.
class Glyph {
 public:
  explicit Glyph(const UloRef<TQxDisplayList>& parent)
      : segment_(Ulo::SegmentOf(parent)), list_(Ulo::New<TQxDisplayList>(segment_)) {}

  void Line(const WrgPoint3d& from, const WrgVector3d& along) { Add<TQxDisplayLine>(from, from + along); }
  // The radius is the length of from, while towards only sets the plane and the sense of turning.
  // The two must not be parallel, since their cross product gives the arc's normal.
  void Arc(const WrgPoint3d& centre, const WrgVector3d& from, const WrgVector3d& towards, double angle) {
    const WrgVector3d normal = from.cross(towards).normal();
    WrgCircArc3d arc{centre, from.normal(), normal.cross(from).normal(), from.length(), from, angle};
    const WrgPoint3d apex = arc.endPoint();
    // The full arc gives the apex, then the arc is cut short and the head points along the chord
    // between both ends. For 45 degrees the line is drawn to 25, and the head takes up the rest.
    arc.angle = angle - kHeadAngle;
    Add<TQxDisplayOpenArc>(arc);
    Add<FaceDraftArrowHead>(apex, apex - arc.endPoint());
  }
  // Adds a list that keeps its size on the screen about a point.
  UloRef<TQxDisplayList> AddTo(const UloRef<TQxDisplayList>& parent, const WrgPoint3d& anchor) {
    list_->GetAttributes()->Push(
        UloRef<TQxPrimAttribute>(Ulo::New<TQxNonScalablePrimAttr>(segment_, kScreenSize, anchor, 1.0, 1)));
    // The list joins its parent only here, so a glyph that is given up earlier never shows.
    parent->Add(list_);
    return list_;
  }
  const UloRef<TQxDisplayList>& List() const { return list_; }

 private:
  template <class Item, class... Args>
  void Add(const Args&... args) {
    list_->Add(UloRef<TQxDisplayListItem>(Ulo::New<Item>(segment_, args...)));
  }

  UloSegment* segment_;
  UloRef<TQxDisplayList> list_;
};

// Brings an angle measured round a full turn down to the smaller one between the two directions:
// 315 degrees becomes 45.
double Folded(double angle) { return angle > kPi ? 2 * kPi - angle : angle; }
// Vectors at exactly 90 degrees don't count as pointing the same way.
bool PointsAlong(const WrgVector3d& a, const WrgVector3d& b) { return a.angleTo(b) < kPi / 2; }

// The place of the glyph for a face that turns about a plane
struct PlaneAnchor {
  WrgPoint3d middle;
  // The direction from the anchor in which the glyph's first line goes; it is the pull unless
  // FindAnchor has a better one.
  WrgVector3d along;
  // If this and isOnBorder are both false, the plane gave no point in the face, and the glyph is
  // drawn with an offset.
  bool isInside = false;
  bool isOnBorder = false;
};

// Inside the face the pull itself serves as direction. On the border it is taken from the edge
// through the point, square to that edge. If the plane misses the face, the nearest edge middle
// becomes the anchor and the direction leads from the plane to it.
PlaneAnchor FindAnchor(const ZOxFACE& face, const WrgPlane& plane, const WrgVector3d& pull) {
  PlaneAnchor anchor{{}, pull};
  if (zox::find_plane_section(face, plane, anchor.middle)) {
    const zox::EInFace place = zox::point_in_face(anchor.middle, face);
    anchor.isInside = place == zox::E_InFace;
    anchor.isOnBorder = place == zox::E_OnBorder;
    if (!anchor.isOnBorder) return anchor;
    for (const ZOxEDGE& edge : zox::get_all_edges(face)) {
      WrgPoint3d closest;
      double distance = 0;
      const HWxResult measured = zox::entity_point_distance(edge, anchor.middle, closest, distance);
      // The point comes from a computed section, so an edge counts as passing through it within
      // ten times the fitting tolerance.
      if (!measured.IsOk() || distance > 10 * zox::get_resfit()) continue;
      const ZOxCOEDGE coedge = zox::find_coedge(edge, face);
      if (coedge) anchor.along = zox::coedge_mid_normal(coedge).cross(zox::coedge_mid_direction(coedge));
      break;
    }
    return anchor;
  }
  double nearest = INFINITY;
  for (const ZOxEDGE& edge : zox::get_all_edges(face)) {
    const WrgPoint3d middle = zox::edge_mid_position(edge);
    // Infinity lets the first edge in; at equal distances the earlier edge stays.
    if (plane.distanceTo(middle) >= nearest) continue;
    nearest = plane.distanceTo(middle);
    anchor.middle = middle;
  }
  anchor.along = (anchor.middle - plane.closestPointTo(anchor.middle)).normal();
  return anchor;
}
}  // namespace

FDPreviewInfo::~FDPreviewInfo() {
  // Records are shared by copies of the map, so the drawn item is deleted when the last copy lets
  // go of its record.
  if (glyph) Ulo::Delete(glyph);
}

void FaceDraftArrowHead::OnDraw(TQxGraphicsContext* context, TQxPrimAttrCtx*) {
  static const HeadMesh mesh;
  TQxDrawTarget* target = context ? context->GetDrawTarget() : nullptr;
  if (!target) return;
  target->SetState(TQxDrawTarget::E_OwnShape);
  const double shown = target->GetScale(kHeadHeight, 0);
  const WrgMatrix3d turn = WrgVector3d::kZAxis.rotateTo(direction_);
  const WrgMatrix3d place = WrgMatrix3d::translation(apex_->asVector()) * turn;
  const WrgMatrix3d before = target->GetModelMatrix();
  // Read from the right: scale about the apex, turn z into the direction, move to the apex, then
  // apply the matrix in force. If GetScale gives 24 for the height of 12, the factor is 0.5;
  // without a positive answer the head keeps its size.
  const WrgMatrix3d model = before * place * WrgMatrix3d::scaling(shown > 0 ? kHeadHeight / shown : 1);
  target->SetModelMatrix(model);
  // The size depends on the view, so it is known only while drawing. The boxes and OnQualify rely
  // on this stored point.
  baseCentre_ = model * WrgPoint3d(0, 0, -kHeadHeight);
  target->SetSurfaceStrategy(true, 0.1);
  target->DrawFan(mesh.points, mesh.normals);
  // Matrix and state go back to what they were, or items drawn later would be displaced.
  target->SetModelMatrix(before);
  target->SetState(TQxDrawTarget::E_Usual);
}

BBox FaceDraftArrowHead::BoundingBoxInWorld(TQxDLContext*) {
  return {GetNetXform() * apex_.Get(), GetNetXform() * baseCentre_.Get()};
}

// Tests the cone's axis instead of its surface. The ray has to meet the axis within the tolerance,
// and the grown box then rules out points beyond the head's ends.
bool FaceDraftArrowHead::OnQualify(TQxDLSelectionContext* context, WrgPoint3d& hit) {
  const WrgVector3d axis = apex_.Get() - baseCentre_.Get();
  if (axis.normal() == WrgVector3d()) return false;
  const double tolerance = context->GetTolerance(hit);
  WrgTol tol;
  tol.equalPoint = tolerance;
  const auto met = context->GetRay().intersectWith({apex_, axis}, tol);
  if (!met) return false;
  hit = *met;
  return BBox(apex_, baseCentre_).GrownBy(tolerance).Contains(hit);
}

UloRef<TQxDisplayListItem> FaceDraftArrowHead::Clone(UloSegment* segment) {
  auto* copy = Ulo::New<FaceDraftArrowHead>(segment, apex_.Get(), direction_.Get());
  // The constructor doesn't set this, and without it the copy would lack its extent until it is
  // drawn.
  copy->baseCentre_ = baseCentre_.Get();
  return UloRef<TQxDisplayListItem>(copy);
}

void FaceDraftGlyphs::PushAttributes(const UloRef<TQxDisplayList>& list) {
  constexpr std::size_t kColor = 5;
  constexpr float kWidth = 2;
  UloSegment* segment = Ulo::SegmentOf(list);
  const HQxColor color = SVxUtil::GetPreferences()->GetColorSchemePreferences().GetCurrentScheme().at(kColor);
  const auto push = [&](TQxPrimAttribute* attribute) {
    list->GetAttributes()->Push(UloRef<TQxPrimAttribute>(attribute));
  };
  HQxLineStyle style;
  style.settings = {1, kWidth};
  push(Ulo::New<TQxColorMaterialPrimAttr>(segment, color, 3));
  push(Ulo::New<TQxLineStylePrimAttr>(segment, 3, style));
  push(Ulo::New<TQxDepthRangePrimAttr>(segment, 0.0, 0.1, 1));
}

UloRef<TQxDisplayList> FaceDraftGlyphs::MakeFixedEdgeGlyph(const ZOxFACE& face, const SmartPtr<TQxSelection>& pick,
                                                           const WrgVector3d& pull,
                                                           const UloRef<TQxDisplayList>& parent) {
  const auto* selection = dynamic_cast<const KVxEdgeSelection*>(pick.Get());
  const ZOxEDGE edge = selection ? selection->Edge() : ZOxEDGE();
  // Just two coedges means that the edge joins two sides; a free edge or one where more sides meet
  // gets no glyph.
  if (!edge || zox::get_all_coedges(edge).size() != 2) return {};
  const ZOxCOEDGE coedge = zox::find_coedge(edge, face);
  if (!coedge) return {};
  const WrgPoint3d middle = zox::coedge_mid_position(coedge);
  const WrgVector3d direction = zox::coedge_mid_direction(coedge);
  WrgVector3d normal = zox::coedge_mid_normal(coedge);
  const WrgVector3d inFace = normal.cross(direction);
  // With the coedge along x and the normal along z, inFace is y. For a pull along y the normal
  // turns to -z and leaning becomes (0, 1, -1). Measured about x that is 315 degrees, which Folded
  // makes 45.
  if (PointsAlong(inFace, pull)) normal = -normal;
  const WrgVector3d leaning = normal + inFace;

  Glyph glyph(parent);
  glyph.Line(middle, inFace);
  glyph.Arc(middle, inFace, leaning, Folded(inFace.angleTo(leaning, direction)));
  glyph.Line(middle, leaning);
  return glyph.AddTo(parent, middle);
}

UloRef<TQxDisplayList> FaceDraftGlyphs::MakeFixedPlaneGlyph(const ZOxFACE& face, const WrgPoint3d& position,
                                                            const WrgVector3d& pull,
                                                            const UloRef<TQxDisplayList>& parent) {
  const HWxResultMessageParent quiet;
  const PlaneAnchor anchor = FindAnchor(face, WrgPlane(position, pull), pull);
  Glyph glyph(parent);
  WrgVector3d inFace = anchor.along;
  // Without a direction there is neither line nor arc to draw. The caller gets an empty list that
  // was not added to the parent.
  if (inFace.length() < WrgTol().equalVector) return glyph.List();
  WrgVector3d normal = zox::face_normal(face, anchor.middle);
  const WrgVector3d across = normal.cross(pull);
  WrgPoint3d from = anchor.middle;

  glyph.Line(from, inFace);
  if (PointsAlong(inFace, pull)) normal = -normal;
  WrgVector3d leaning = normal + inFace;
  double angle = Folded(inFace.angleTo(leaning, across));
  if (!anchor.isInside && !anchor.isOnBorder) {
    glyph.Line(from, normal * 0.5);
    from = from + normal * 0.5;
    // The slanted line starts half a normal off the anchor, but the arc stays centred on the
    // anchor, so its angle must aim at the line's shifted end. From 45 degrees, atan(1 + 0.5)
    // gives about 56.3.
    angle = std::atan(std::tan(angle) + 0.5);
  }
  glyph.Arc(anchor.middle, inFace, leaning, angle);
  glyph.Line(from, leaning);
  if (anchor.isInside) {  // the other side turns the other way
    inFace = -inFace;
    glyph.Line(from, inFace);
    if (PointsAlong(inFace, pull)) normal = -normal;
    // Inside the face the first slanted line ran along pull minus normal. This one runs along
    // normal minus pull, so both form one straight line through the anchor.
    leaning = inFace - normal;
    glyph.Arc(from, inFace, leaning, Folded(inFace.angleTo(leaning, across)));
    glyph.Line(from, leaning);
  }
  return glyph.AddTo(parent, anchor.middle);
}

UloRef<TQxDisplayList> FaceDraftGlyphs::Make(const FaceDraftData& data, const ZOxFACE& face,
                                             const SmartPtr<TQxSelection>& pick, const UloRef<TQxDisplayList>& parent) {
  double angle = 0;
  // Text that can't be converted counts as a positive angle, so a half-typed value still gives a
  // glyph.
  const bool isNegative = data.Convert2Value(data.GetAngle1(), data.GetDraftUnit(), angle) && angle < 0;
  const WrgVector3d pull = data.GetDraftVector() * (isNegative ? -1 : 1);
  if (data.GetDraftType() == FaceDraftData::E_PartingLine) return {};
  if (data.GetDraftType() == FaceDraftData::E_FixedPlane) {
    return MakeFixedPlaneGlyph(face, data.GetDraftVectorPos(), pull, parent);
  }
  return MakeFixedEdgeGlyph(face, pick, pull, parent);
}

FaceDraftPreviewNode::FaceDraftPreviewNode(FaceDraftData* data) : data_(data) {
  FaceDraftGlyphs::PushAttributes(GetDisplayList());
}

void FaceDraftPreviewNode::AddFaceGlyph(const ZOxFACE& face, const SmartPtr<TQxSelection>& pick) {
  const UloRef<TQxDisplayListItem> glyph = FaceDraftGlyphs::Make(*data_, face, pick, GetDisplayList());
  // The record is kept even if no glyph could be made, because the selection observer reads the
  // edge from it. A face may have several records, one for each of its edges.
  glyphs_.emplace(face, std::make_shared<FDPreviewInfo>(pick, glyph));
}

// Only adds, so ClearPreview has to come first or the glyphs would double.
void FaceDraftPreviewNode::UpdatePreviewGraphics() {
  if (data_->GetDraftSubType() == FaceDraftData::E_Shadow) return;
  std::vector<ZOxFACE> faces;
  const bool turnsWhole =
      data_->GetDraftType() == FaceDraftData::E_FixedPlane && data_->GetDraftDirection() == FaceDraftData::E_OneWay;
  for (const SmartPtr<GZxSelection>& pick : data_->GetFaceSelectionSet()->Selections()) {
    const auto* face = dynamic_cast<const KVxFaceSelectionBase*>(pick.Get());
    if (!face) continue;
    faces.push_back(face->Face());
    if (turnsWhole) AddFaceGlyph(face->Face(), {});
  }
  if (faces.empty()) return;
  for (const SmartPtr<GZxSelection>& pick : data_->GetEdgeSelectionSet()->Selections()) {
    auto* edge = dynamic_cast<KVxEdgeSelection*>(pick.Get());
    if (!edge) continue;
    ZOxFACE beside[2];
    zox::get_manifold_adjacent_faces(edge->Edge(), beside[0], beside[1]);
    // An edge between two picked faces gets a glyph on each of them. A side that is missing or not
    // picked gets none.
    for (const ZOxFACE& face : beside) {
      if (face && std::ranges::find(faces, face) != faces.end()) AddFaceGlyph(face, edge);
    }
  }
}

void FaceDraftPreviewNode::ClearPreview() {
  // The list lets go of the items before the records delete them.
  GetDisplayList()->RemoveAll();
  glyphs_.clear();
}
