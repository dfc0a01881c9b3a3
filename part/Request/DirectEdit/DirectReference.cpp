#include "Request/DirectEdit/DirectReference.h"

#include "Request/MoveBodies/FollowedGeometry.h"
#include "qn/sketch/QNxPointDrivers.h"
#include "yl/feature/PickList.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
constexpr HWxSource Fail{"DirectRequestHelper"};
constexpr uint32_t kCannotPlace = 0xE04B6401, kDamagedLine = 0xE04B6405;

template <class Selection>
bool Is(const GZxSelection* pick) {
  return dynamic_cast<const Selection*>(pick) != nullptr;
}
}  // namespace

void DirectReference::SetSelection(const SmartPtr<GZxSelection>& pick) {
  *this = DirectReference();
  pick_ = pick;
  const GZxSelection* one = pick.Get();
  if (Is<KVxFaceSelection>(one)) kind_ = E_Face;
  if (Is<KVxEdgeSelection>(one)) kind_ = E_Edge;
  if (Is<KVxEdgeMidpointSelection>(one)) kind_ = E_Midpoint;
  if (Is<KVxVertexSelection>(one)) kind_ = E_Vertex;
  if (IsEntity()) entity_ = zox::NameOf(static_cast<const KVxBodyNodeSelection*>(one)->GetEntity());
  if (const auto* point = dynamic_cast<const NFxPointSelection*>(one)) {
    kind_ = E_SketchPoint;
    drawn_ = point->GetSketchPoint();
  } else if (const auto* work = dynamic_cast<const YLxWorkpointSelection*>(one)) {
    kind_ = E_Workpoint;
    geometry_ = work->GetWorkpoint();
  } else if (const auto* axis = dynamic_cast<const YLxWorkaxisSelection*>(one)) {
    kind_ = E_Workaxis;
    geometry_ = axis->GetWorkaxis();
  } else if (const auto* plane = dynamic_cast<const YLxWorkplaneSelection*>(one)) {
    kind_ = E_Workplane;
    geometry_ = plane->GetWorkplane();
  }
}

zox::EntityKind DirectReference::GetEntityKind() const {
  if (kind_ == E_Face) return zox::EntityKind::Face;
  return kind_ == E_Vertex ? zox::EntityKind::Vertex : zox::EntityKind::Edge;
}

void DirectReference::Keys(YLxLine& line, const UloRef<QNxPart>& part, int slot) {
  line.Numbered(std::to_wstring(slot), [&] {
    line(L"KVxTrnscrptDESelectionType", kind_, E_Workplane);
    if (IsEntity()) {
      line(L"KVxTrnscrptDEEntity", entity_);
      if (entity_.IsPoint()) entity_.kind = static_cast<uint32_t>(GetEntityKind());  // a line may tell only the place
    } else if (kind_ == E_SketchPoint) {
      line(L"KVxTrnscrptDESketchGeom", drawn_);
      if (!drawn_) line.Try(Fail(kDamagedLine, 52));
    } else if (kind_ != E_Other) {
      YLxWorkFeature::Pass(line, L"KVxTrnscrptDEWorkGeometry", part, geometry_);
      if (!geometry_) line.Try(Fail(kDamagedLine, 55));
    }
  });
}

HWxResult DirectReference::Make(const FeatureStates& states, UloRef<QNxGeometry3>& geometry) const {
  const UloRef<QNxPart>& part = states.Part();
  geometry = geometry_;
  if (kind_ == E_SketchPoint) {
    const auto point = QNx::Make<QNxPoint3>(states.Fragment(), WrgPoint3d());
    QNx::Make<QNxSketchPoint>(states.Fragment(), drawn_, point);
    geometry = point;
  } else if (IsEntity()) {
    ZOxENTITY entity;
    _GeomId name = entity_;
    HWX_TRY(Picks::Find(part, name, {}, entity));
    if (entity) {
      geometry =
          kind_ == E_Midpoint ? FollowedGeometry::MiddleOf(part, ZOxEDGE(entity)) : FollowedGeometry::Of(part, entity);
    }
    if (!geometry) return Fail(kCannotPlace, 75);
  }
  return {};
}

void DirectReference::Read(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry) {
  *this = DirectReference();
  if (!geometry) return;
  const UloRef<QNxNode> driver = geometry->Inputs().empty() ? nullptr : geometry->Inputs().front();
  if (const UloRef<QNxSketchPoint> drawn(driver); drawn) {
    kind_ = E_SketchPoint;
    drawn_ = drawn->GetRefPoint2();
    return;
  }
  SetSelection(FollowedGeometry::PickFor(part, geometry));
  if (UloRef<QNxEdgePointId>(driver)) kind_ = E_Midpoint;
  const UloRef<QNxBrepId> id(driver);
  if (!id || pick_) return;  // a later step has changed it
  const ZOxENTITY named = id->GetNamed();
  entity_ = zox::NameOf(named);
  if (named.Kind() == zox::EntityKind::Face) kind_ = E_Face;
  if (named.Kind() == zox::EntityKind::Edge && kind_ != E_Midpoint) kind_ = E_Edge;
  if (named.Kind() == zox::EntityKind::Vertex) kind_ = E_Vertex;
}
