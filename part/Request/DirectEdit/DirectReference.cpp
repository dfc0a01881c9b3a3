/*
 * Turns a pick into data that outlives it, and that data into geometry that follows the model.
 * SetSelection sorts the pick by its class and fills the fields its kind uses; Keys passes the
 * same fields through a transcript line. The methods that make geometry for a step work from these
 * fields and not from the pick, so a reference read from a line serves as well as a picked one.
 * For the way back, the node that drives a geometry tells what was picked, and a new selection is
 * built from it. Since kind_ decides which fields count, it has to be set before they are read.
 */
#include "Request/DirectEdit/DirectReference.h"

#include <algorithm>
#include <typeinfo>

#include "Request/MoveBodies/FollowedGeometry.h"
#include "qn/sketch/QNxMoves.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxSketchCurve.h"
#include "tq/YLxObjectNodes.h"
#include "yl/feature/PickList.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/PathTo.h"
#include "yl/select/YLxDirectSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Geometry.h"

namespace {
constexpr HWxSource Fail{"DirectRequestHelper"};
constexpr uint32_t kCannotPlace = 0xE04B6401, kDamagedLine = 0xE04B6405;
constexpr int kOnPlane = 4;  // which point of a face

// Passes a key that a line can't do without. When reading, a missing key is reported to the line
// as damage; when writing, there is nothing to check.
template <class T>
void Need(YLxLine& line, const wchar_t* key, T& value) {
  if (line.IsReading() && !line.Has(key)) line.Try(Fail(kDamagedLine, 50));
  line(key, value);
}

// An edge of which the vertex is an end, and which one: 1 or 2. Null without an edge.
ZOxEDGE EdgeAt(const ZOxVERTEX& vertex, int& end) {
  for (const ZOxEDGE& edge : zox::get_all_edges(zox::get_body(vertex))) {
    // The first edge that touches the vertex wins. If none does, end still holds 2 from the last
    // edge tried, so a caller must look at the returned edge before it uses the number.
    end = zox::get_start_vertex(edge) == vertex ? 1 : 2;
    if (end == 1 || zox::get_end_vertex(edge) == vertex) return edge;
  }
  return {};
}

// The new point has no place of its own yet: the node made after it ties it to the drawn point.
// That node is the point's first input, by which DrawnPickFor later finds the drawn point again.
UloRef<QNxGeometry3> PointAt(const UloRef<QNxFragment>& fragment, const UloRef<QNxPoint2>& drawn) {
  const auto point = QNx::Make<QNxPoint3>(fragment, WrgPoint3d());
  QNx::Make<QNxSketchPoint>(fragment, drawn, point);
  return point;
}

UloRef<QNxGeometry3> MiddleOf(const UloRef<QNxFragment>& fragment, const UloRef<QNxLine2>& line) {
  const auto point = QNx::Make<QNxPoint3>(fragment, WrgPoint3d());
  QNx::Make<QNxSketchMidpoint>(fragment, line, point);
  return point;
}

// A point, the line itself, or the axis of a circle
UloRef<QNxGeometry3> Follow(const UloRef<QNxFragment>& fragment, const UloRef<QNxGeometry2>& drawn) {
  // A conversion to a class that the drawn geometry doesn't have gives null, so these conversions
  // serve as tests of the class.
  if (const UloRef<QNxPoint2> point(drawn); point) return PointAt(fragment, point);
  const UloRef<QNxLine2> line(drawn);
  const UloRef<QNxArc2> circle(drawn);
  // Other drawn geometry has nothing to follow here. The null goes up to the callers, and
  // MakeReferenceGeometry makes a failure of it.
  if (!line && !circle) return {};
  // The line is made without geometry, which it gets from the node that ties it to the drawing.
  const auto axis = QNx::Make<QNxLine3>(fragment, nullptr);
  if (line) {
    QNx::Make<QNxSketchCurve>(fragment, line, axis);
  } else {
    QNx::Make<QNxSketchCircleAxis>(fragment, circle, axis);
  }
  return axis;
}

// The point that a pick of drawn geometry means: of a line the nearest of its ends and its middle, of a circle the
// centre
UloRef<QNxGeometry3> PointOn(const UloRef<QNxFragment>& fragment, const UloRef<QNxGeometry2>& drawn,
                             const WrgPoint3d& picked) {
  if (const UloRef<QNxArc2> circle(drawn); circle) return PointAt(fragment, circle->GetCenter());
  const UloRef<QNxLine2> line(drawn);
  if (!line) return Follow(fragment, drawn);
  const WrgPoint3d start = line->GetStartPoint()->GetPosition3d(), end = line->GetEndPoint()->GetPosition3d();
  const double toStart = (start - picked).length(), toEnd = (end - picked).length();
  // On a line from 0 to 10, a pick at 4 is 1 from the middle and 4 from the start, so it means the
  // middle. A pick at 2 is 3 from the middle and 2 from the start, so it means the start. At 2.5
  // both are equally far, and the middle wins.
  if ((start + (end - start) * 0.5 - picked).length() <= std::min(toStart, toEnd)) return MiddleOf(fragment, line);
  return PointAt(fragment, toStart < toEnd ? line->GetStartPoint() : line->GetEndPoint());
}

// The drawn geometry that a reference follows, as it was picked in its sketch
SmartPtr<GZxSelection> DrawnPickFor(const UloRef<QNxNode>& driver) {
  const auto pathTo = [](const UloRef<QNxPlanarSketch>& sketch) { return PathTo<NFxSketchNode>({}, sketch); };
  const auto pickCurve = [&](const UloRef<QNxCurve2>& curve) -> SmartPtr<GZxSelection> {
    if (!curve) return nullptr;
    return new NFxCurveSelection(curve->GetPlanarSketch(), curve, pathTo(curve->GetPlanarSketch()), {});
  };
  // These tests match the node classes that PointAt, MiddleOf and Follow make, so a new class
  // there needs a test here. A null driver fits none of them and gives null at the end.
  if (const UloRef<QNxSketchPoint> drawn(driver); drawn && drawn->GetRefPoint2()) {
    return new NFxPointSelection(drawn->GetRefSketch(), drawn->GetRefPoint2(), pathTo(drawn->GetRefSketch()), {});
  }
  if (const UloRef<QNxSketchMidpoint> middle(driver); middle && middle->GetRefCurve2()) {
    const UloRef<QNxPlanarSketch> sketch = middle->GetRefCurve2()->GetPlanarSketch();
    return new NFxMidPointSelection(sketch, middle->GetRefCurve2(), pathTo(sketch), {});
  }
  if (const UloRef<QNxSketchCurve> line(driver); line) return pickCurve(line->GetRefCurve2());
  const UloRef<QNxSketchCircleAxis> circle(driver);
  return circle ? pickCurve(circle->GetCircle2()) : nullptr;
}

// The direction of a work feature, as it was picked
SmartPtr<GZxSelection> DirectionPickFor(const UloRef<QNxNode>& driver) {
  // MakeGeometry makes this node for an axis vector or a plane normal. It keeps the work feature
  // and the sense, from which the same pick can be built again.
  const UloRef<QNxDirectionLine> way(driver);
  if (!way) return nullptr;
  const TQxScenePath path = PathTo<TQxSceneNode>({}, way->GetSource());
  const UloRef<QNxPlane> plane(way->GetSource());
  // A source that is no plane is taken to be an axis. The reversed state goes back into the pick
  // as its flip, so the direction survives the way there and back.
  if (plane) return new YLxWorkPlaneNormalSelection(plane, path, {}, way->IsReversed());
  return new YLxWorkAxisVectorSelection(UloRef<QNxLine3>(way->GetSource()), path, {}, way->IsReversed());
}
}  // namespace

// The kind of a pick by its very class: what derives from one of them is something else.
DirectReference::EKind DirectReference::GetDirectSelectionKind(const GZxSelection& pick) {
  // A pick whose class isn't listed becomes E_Other. E_Ellipse has no class here, so no pick gives
  // it, though a line may still carry its number.
  const std::pair<const std::type_info&, EKind> kinds[] = {{typeid(YLxDirectFaceSelection), E_DirectFace},
                                                           {typeid(YLxDirectEdgeSelection), E_DirectEdge},
                                                           {typeid(NFxDirectSelection), E_DirectDrawn},
                                                           {typeid(KVxFaceSelection), E_Face},
                                                           {typeid(KVxEdgeSelection), E_Edge},
                                                           {typeid(KVxEdgeMidpointSelection), E_Midpoint},
                                                           {typeid(KVxVertexSelection), E_Vertex},
                                                           {typeid(NFxCurveSelection), E_Curve},
                                                           {typeid(NFxPointSelection), E_SketchPoint},
                                                           {typeid(NFxMidPointSelection), E_SketchMidpoint},
                                                           {typeid(YLxWorkpointSelection), E_Workpoint},
                                                           {typeid(YLxWorkaxisSelection), E_Workaxis},
                                                           {typeid(YLxWorkAxisVectorSelection), E_AxisVector},
                                                           {typeid(YLxWorkplaneSelection), E_Workplane},
                                                           {typeid(YLxWorkPlaneNormalSelection), E_PlaneNormal}};
  // On a reference to a polymorphic object, typeid gives the class of the object itself, so a
  // derived class doesn't match the entry of its base.
  const auto isOf = [&](const auto& kind) { return kind.first == typeid(pick); };
  const auto* found = std::ranges::find_if(kinds, isOf);
  return found == std::end(kinds) ? E_Other : found->second;
}

// Begins from an empty reference, so that no flag, point or name of an earlier pick is left beside
// the new one.
void DirectReference::SetSelection(const SmartPtr<GZxSelection>& pick) {
  *this = DirectReference();
  pick_ = pick;
  // A null pick ends here with everything cleared. A pick of another family is kept, but its kind
  // stays E_Other and nothing can be made from it.
  const auto* one = dynamic_cast<const TQxSelection*>(pick.Get());
  if (!one) return;
  kind_ = GetDirectSelectionKind(*pick);
  const TQxSelection::Pick picked = one->GetPick();
  // One of drawn_, geometry_ and entity_ is filled, or none for E_Other. E_DirectDrawn counts as
  // drawn although it is also a direct kind, which is why IsEntity leaves it out.
  if (IsDrawn()) {
    drawn_ = UloRef<QNxGeometry2>(picked.object);
  } else if (!IsEntity() && kind_ != E_Other) {
    geometry_ = UloRef<QNxGeometry3>(picked.object);
  } else if (IsEntity()) {
    // A vertex is kept by the name of an edge and the end it is at. For the end vertex of an edge,
    // entity_ names the edge and detail_ is 2; FindEntity looks for the edge and takes its end
    // vertex. A vertex without an edge is named itself.
    const ZOxEDGE edge = kind_ == E_Vertex ? EdgeAt(ZOxVERTEX(picked.entity), detail_) : ZOxEDGE();
    entity_ = zox::NameOf(edge ? edge : picked.entity);
    // EdgeAt may have left a number behind, and FindEntity would take anything above 0 for an end
    // of an edge.
    if (kind_ == E_Vertex && !edge) detail_ = 0;
    if (kind_ == E_Face || kind_ == E_Edge) detail_ = static_cast<const KVxBodyNodeSelection*>(one)->GetGeomType();
    // A midpoint has no use for a triad origin, so origin_ carries its place for the line.
    if (kind_ == E_Midpoint) origin_ = zox::edge_mid_position(ZOxEDGE(picked.entity));
  }
  if (const auto* axis = dynamic_cast<const YLxWorkAxisVectorSelection*>(one)) isFlipped_ = axis->IsFlipped();
  if (const auto* normal = dynamic_cast<const YLxWorkPlaneNormalSelection*>(one)) isFlipped_ = normal->IsFlipped();
  // Tells where on the pick the triad was put. A point that the pick lacks stays empty, and
  // MakeTriadOriginGeometry then uses the picked geometry as a whole.
  if (const auto* triad = dynamic_cast<const YLxOriginSelectionInterface*>(one)) {
    isAlignment_ = triad->IsAlignment();
    if (triad->HasPickPoint()) origin_ = triad->PickPoint();
    if (triad->HasAxisPoint()) axis_ = triad->AxisPoint();
    detail_ = triad->FacePickPointSubType();
  }
}

void DirectReference::Keys(YLxLine& line, const UloRef<QNxPart>& part, int slot) {
  line.Numbered(std::to_wstring(slot), [&] {
    // The number is read into an int and checked before it becomes a kind. E_PlaneNormal is 16, so
    // a 17 turns into E_Other and none of the keys below is asked for.
    int kind = kind_;
    Need(line, L"KVxTrnscrptDESelectionType", kind);
    kind_ = kind < 0 || kind > E_PlaneNormal ? E_Other : static_cast<EKind>(kind);  // of a later release
    if (IsEntity()) {
      EntityKeys(line);
    } else if (IsDrawn()) {
      DrawnKeys(line);
    } else if (kind_ != E_Other) {
      YLxWorkFeature::Pass(line, L"KVxTrnscrptDEWorkGeometry", part, geometry_);
      // Relies on the order of the kinds: after E_Workpoint come the two that need a line,
      // E_Workaxis and E_AxisVector, and then the two that need a plane. Null geometry fits none
      // of them and is reported as damage.
      const bool fits = kind_ == E_Workpoint    ? !!UloRef<QNxPoint3>(geometry_)
                        : kind_ <= E_AxisVector ? !!UloRef<QNxLine3>(geometry_)
                                                : !!UloRef<QNxPlane>(geometry_);
      if (!fits) line.Try(Fail(kDamagedLine, 55));
      line.Later(L"KVxTrnscrptDEWorkGeometryFlip", isFlipped_);
    }
  });
}

// People who write lines may leave out all but the entity.
void DirectReference::EntityKeys(YLxLine& line) {
  Need(line, L"KVxTrnscrptDEEntity", entity_);
  if (IsDirect()) return TriadKeys(line);
  // detail_ means something else for each kind, so each has its own key.
  if (kind_ == E_Face) line.Later(L"KVxTrnscrptDEFaceGeomType", detail_);
  if (kind_ == E_Edge) line.Later(L"KVxTrnscrptDEEdgeGeomType", detail_);
  if (kind_ == E_Vertex) line.Later(L"KVxTrnscrptDEWhichVertex", detail_);
  if (kind_ == E_Midpoint) {
    // This goes through a copy, and a point that is read isn't kept: MakeGeometry takes the middle
    // from the edge itself.
    WrgPoint3d middle = origin_.value_or(WrgPoint3d());
    line.Later(L"KVxTrnscrptDEMidEdgePoint", middle);
  }
}

void DirectReference::DrawnKeys(YLxLine& line) {
  std::vector<UloRef<QNxGeometry2>> blocks;  // through which it is seen: sketches show what is in them as their own
  Need(line, L"KVxTrnscrptDESketchGeom", drawn_);
  line.Later(L"KVxTrnscrptDESketchGeomPath", blocks);
  // The key can be there and still lead to no geometry, which Need doesn't notice.
  if (!drawn_) line.Try(Fail(kDamagedLine, 52));
  if (IsDirect()) TriadKeys(line);
}

void DirectReference::TriadKeys(YLxLine& line) {
  // An optional point takes two keys, the place and whether there is one. An empty one is written
  // as a default point with false, and reading that pair makes it empty again.
  const auto point = [&](const wchar_t* key, const wchar_t* hasKey, std::optional<WrgPoint3d>& value) {
    WrgPoint3d at = value.value_or(WrgPoint3d());
    bool isThere = value.has_value();
    line.Later(key, at);
    line.Later(hasKey, isThere);
    if (line.IsReading()) value = isThere ? std::optional(at) : std::nullopt;
  };
  line.Later(L"KVxTrnscrptDEIsAlignment", isAlignment_);
  if (kind_ == E_DirectFace) line.Later(L"KVxTrnscrptDEFaceSubType", detail_);
  point(L"KVxTrnscrptDETriadOrigin", L"KVxTrnscrptDEHasTriadOrigin", origin_);
  point(L"KVxTrnscrptDETriadAxisPoint", L"KVxTrnscrptDEHasTriadAxisPoint", axis_);
}

// Finds the entity in the part as it stands now, by the name kept from the pick. It fails when the
// name leads to nothing, so callers may use the entity without a test.
HWxResult DirectReference::FindEntity(const UloRef<QNxPart>& part, ZOxENTITY& entity) const {
  _GeomId name = entity_;
  // Above 0, detail_ says that entity_ names an edge and not the vertex.
  const bool isEnd = kind_ == E_Vertex && detail_ > 0;
  if (name.IsPoint()) {  // a line may tell only the place
    // A name that is just a place needs to be told what to look for. A vertex with detail_ 2 looks
    // for an edge there, since its end is taken afterwards; with detail_ 0 it looks for the
    // vertex.
    name.kind = static_cast<uint32_t>(kind_ == E_Face || kind_ == E_DirectFace ? zox::EntityKind::Face
                                      : kind_ == E_Vertex && !isEnd            ? zox::EntityKind::Vertex
                                                                               : zox::EntityKind::Edge);
  }
  HWX_TRY(Picks::Find(part, name, {}, entity));
  // What was found may not be an edge, and then it is taken as it is.
  if (isEnd && ZOxEDGE(entity)) entity = detail_ == 1 ? zox::get_start_vertex(entity) : zox::get_end_vertex(entity);
  return entity ? HWxResult() : Fail(kCannotPlace, 75);
}

// Makes geometry from the picked thing as a whole, without the points of the triad. It can succeed
// and still leave geometry null, for an empty reference or for a drawing that can't be followed,
// so the callers decide what null means.
HWxResult DirectReference::MakeGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& geometry) const {
  const UloRef<QNxPart>& part = states.Part();
  // This is null for a kind that isn't a work feature, and is filled further down if there is
  // something to follow.
  geometry = geometry_;
  if (kind_ == E_AxisVector || kind_ == E_PlaneNormal) {
    const auto line = QNx::Make<QNxLine3>(states.Fragment(), nullptr);
    // The line gets its direction from this node, turned round if the pick was flipped. The work
    // feature itself wouldn't tell the sense.
    QNx::Make<QNxDirectionLine>(states.Fragment(), geometry_, isFlipped_, line);
    geometry = line;
  }
  if (drawn_) {
    // A sketch midpoint that isn't on a line leaves this null and is followed like other drawn
    // geometry.
    const UloRef<QNxLine2> line(kind_ == E_SketchMidpoint ? drawn_ : nullptr);
    geometry = line ? MiddleOf(states.Fragment(), line) : Follow(states.Fragment(), drawn_);
  }
  if (!IsEntity()) return {};
  ZOxENTITY entity;
  HWX_TRY(FindEntity(part, entity));
  // The midpoint is asked for first: an elliptical edge would otherwise give its axis even where
  // its middle was picked.
  geometry = kind_ == E_Midpoint              ? FollowedGeometry::MiddleOf(part, ZOxEDGE(entity))
             : zox::is_EllipticalEdge(entity) ? FollowedGeometry::AxisOf(part, entity)
                                              : FollowedGeometry::Of(part, entity);
  return {};
}

HWxResult DirectReference::MakeReferenceGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& geometry) const {
  if (IsDirect() || kind_ == E_AxisVector || kind_ == E_PlaneNormal) return {};  // nothing to measure from
  HWX_TRY(MakeGeometry(states, geometry));
  // A reference that was never set is no error and leaves the geometry null. With a known kind,
  // null means that the pick can't be followed.
  return geometry || kind_ == E_Other ? HWxResult() : Fail(kCannotPlace, 76);
}

HWxResult DirectReference::MakeTriadAxisGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& axis) const {
  // An edge that keeps an axis point is followed at that point. The rest give their whole
  // geometry, such as the line of a work axis.
  if (kind_ != E_DirectEdge || !axis_) return MakeGeometry(states, axis);
  ZOxENTITY edge;
  HWX_TRY(FindEntity(states.Part(), edge));
  axis = FollowedGeometry::PointOn(states.Part(), edge, *axis_);
  return {};
}

HWxResult DirectReference::MakeTriadOriginGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& origin,
                                                   UloRef<QNxGeometry3>& axis) const {
  // The axis is made first because it may turn out to be all there is, in which case it serves as
  // the origin.
  HWX_TRY(MakeTriadAxisGeometry(states, axis));
  if (!IsDirect() || !origin_) {
    // Without a place on the pick, its whole geometry becomes the origin. With a work point, axis
    // holds the point, and the swap moves it to origin and leaves axis null. For this, origin has
    // to be null when the method is called.
    std::swap(origin, axis);
    return origin || kind_ == E_Other ? HWxResult() : Fail(kCannotPlace, 77);
  }
  if (drawn_) {
    origin = PointOn(states.Fragment(), drawn_, *origin_);
    return {};
  }
  ZOxENTITY entity;
  HWX_TRY(FindEntity(states.Part(), entity));
  origin = FollowedGeometry::PointOn(states.Part(), entity, *origin_);
  return {};
}

void DirectReference::MakeSelectionFromGeometry(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry) {
  *this = DirectReference();
  if (!geometry) return;
  // The first input is the node that PointAt, Follow and the like tie to the geometry. Geometry
  // without inputs, as a work feature may be, is left to FollowedGeometry::PickFor.
  const UloRef<QNxNode> driver = geometry->Inputs().empty() ? nullptr : geometry->Inputs().front();
  SmartPtr<GZxSelection> pick = DrawnPickFor(driver);
  if (!pick) pick = DirectionPickFor(driver);
  SetSelection(pick ? pick : FollowedGeometry::PickFor(part, geometry));
  const UloRef<QNxBrepId> id(driver);
  if (!id || pick_) return;  // a later step has changed it
  const ZOxENTITY named = id->GetNamed().front();
  // The name and kind are kept even though nothing can be selected, so the reference still counts
  // as set and can be written to a line. detail_ stays 0, so a vertex is then looked for by its
  // own name.
  entity_ = zox::NameOf(named);
  if (named.Kind() == zox::EntityKind::Face) kind_ = E_Face;
  // An edge can be followed for its middle or for itself, and the class of the id tells which.
  if (named.Kind() == zox::EntityKind::Edge) kind_ = UloRef<QNxEdgePointId>(id) ? E_Midpoint : E_Edge;
  if (named.Kind() == zox::EntityKind::Vertex) kind_ = E_Vertex;
}

void DirectReference::MakeTriadSelection(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& origin,
                                         const UloRef<QNxGeometry3>& axis, bool isAlignment) {
  // Where there is an axis, it was made from the pick. Without one, the origin came from the pick
  // as a whole, as MakeTriadOriginGeometry leaves it.
  MakeSelectionFromGeometry(part, axis ? axis : origin);
  // The remaining kinds have no direct form and stay as they are.
  if (kind_ != E_Face && kind_ != E_Edge && kind_ != E_Curve) return;
  const UloRef<QNxPoint3> point(origin);
  // An origin that is a line or a plane gives no point, and the place stays empty.
  const YLxOriginSelectionInterface::Point place = point ? std::optional(point->GetPoint()) : std::nullopt;
  if (const auto* face = dynamic_cast<const KVxFaceSelection*>(pick_.Get())) {
    auto* direct =
        new YLxDirectFaceSelection(face->GetBodyNode(), face->Face(), face->GetPath(), {}, isAlignment, place);
    if (point && zox::is_PlanarFace(face->Face())) direct->SetFacePickPointSubType(kOnPlane);
    SetSelection(SmartPtr<GZxSelection>(direct));
  } else if (const auto* edge = dynamic_cast<const KVxEdgeSelection*>(pick_.Get())) {
    SetSelection(
        new YLxDirectEdgeSelection(edge->GetBodyNode(), edge->Edge(), edge->GetPath(), {}, isAlignment, place));
  } else if (const auto* curve = dynamic_cast<const NFxCurveSelection*>(pick_.Get())) {
    SetSelection(new NFxDirectSelection(curve->GetCurve(), curve->GetPath(), {}, isAlignment, place));
  } else {
    // Reached for a face or an edge that is known just by its name, with no pick to build on. The
    // fields are set by hand here, as SetSelection would clear entity_.
    kind_ = kind_ == E_Face ? E_DirectFace : E_DirectEdge;
    origin_ = place;
    isAlignment_ = isAlignment;
  }
}
