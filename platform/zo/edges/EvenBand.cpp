/*
 * Replaces the faces of a fillet, given by name, with a lofted sheet and sews the body shut again.
 * Edges between the band and other faces are sorted into long smooth borders and ends; the borders
 * become the two sections of a loft, and edges of the sheet take the place of the arcs at the
 * ends. Each step reads what the first one stored in members, so the borders must be found before
 * the sheet is made, and the ends replaced before the faces are put together. A body that doesn't
 * fit this pattern is refused with E_CannotBeEven.
 */
#include "zo/edges/EvenBand.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/body/Settle.h"
#include "zo/loft/Loft.h"
#include "zo/loft/Outline.h"
#include "zo/names/Naming.h"
#include "zo/simplify/Pockets.h"
#include "zo/wires/Wires.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\EvenBand"};

// The kernel measures between shapes, so the point becomes a vertex. The distance is to the
// bounded shape, not to the endless surface under it.
double Distance(const gp_Pnt& point, const TopoDS_Shape& shape) {
  return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), shape).Value();
}

// Good for one call of Make: FindBorders appends to members that are not cleared.
class EvenBand {
 public:
  EvenBand(FeatureName feature, const std::vector<EntityName>& band, TopologyPtr body)
      : feature_(feature), body_(std::move(body)), isBand_(body_->Faces().size()) {
    for (std::size_t face = 0; face < isBand_.size(); ++face) {
      isBand_[face] = std::ranges::find(band, body_->Faces()[face].name) != band.end();
    }
  }

  HWxResult Make(double radius, TopologyPtr& made) {
    HWX_TRY(FindBorders());
    TopologyPtr sheet;
    HWX_TRY(MakeSheet(radius, sheet));
    BRepTools_ReShape reshape;
    for (const std::uint32_t end : ends_) HWX_TRY(ReplaceEnd(end, *sheet, reshape));
    return PutIn(*sheet, reshape, made);
  }

 private:
  // Finds the long borders, over which the band goes on smoothly, and the short ones at its ends.
  HWxResult FindBorders() {
    std::vector<EdgeOf> borders;
    for (std::uint32_t edge = 0; edge < body_->Edges().size(); ++edge) {
      const Coedge& use = body_->Coedges()[body_->Edges()[edge].coedge];
      // An edge without a partner has a face on one side only, so it can't part the band from the
      // rest.
      if (use.partner == kNoIndex) continue;
      const std::uint32_t a = body_->Links()->FaceOf(use), b = body_->Links()->FaceOf(body_->Coedges()[use.partner]);
      if (isBand_[a] == isBand_[b]) continue;
      if (MeetingAt(*body_, edge).kind == EMeeting::Smooth) {
        borders.push_back({body_, edge});
        beside_.push_back({body_, isBand_[a] ? b : a});
      } else {
        ends_.push_back(edge);
      }
    }
    if (borders.empty()) return Fail(E_CannotBeEven, 77);
    HWX_TRY(JoinEdges(feature_, borders, borders_));
    // A band with ends has two open borders and two arcs; one that goes round has two closed
    // borders and no arcs. Other counts, such as two open borders with three ends, are refused.
    const bool isOpen = borders_.size() == 2 && !borders_[0]->Wires()[0].closed;
    return borders_.size() == 2 && ends_.size() == (isOpen ? 2 : 0) ? HWxResult() : Fail(E_CannotBeEven, 80);
  }

  // Makes the new surface: it runs from border to border as a loft does, and its middle is that of the fillet.
  HWxResult MakeSheet(double radius, TopologyPtr& sheet) const {
    const Outline first(*borders_[0]), last(*borders_[1]);
    const double width = Distance(first.At(first.Length() / 2), borders_[1]->Kernel().shape);
    // The width is the chord of the arc: width = 2 * radius * sin(turn / 2). Radius 10 and width
    // 14.142 give a quarter turn. The limit of 1 keeps asin defined when the width comes out a
    // little above the diameter.
    const double turn = 2 * std::asin(std::min(1.0, width / (2 * radius)));
    LoftCondition condition{.way = LoftCondition::EWay::Smooth, .faces = beside_};
    // Dividing by the distance of the centres leaves a number without unit, so the size of the
    // part doesn't matter. With radius 10, a quarter turn and centres 14.142 apart: 10 *
    // tan(22.5°) = 4.142, then 13.25, then 0.937.
    condition.weight = radius * std::tan(turn / 4) / 0.3125 / first.Centre().Distance(last.Centre());
    LoftForm form;
    form.isSheet = true;
    for (const TopologyPtr& border : borders_) form.sections.push_back({.wire = border, .condition = condition});
    return Loft(feature_, form, sheet);
  }

  // Gives the face at an end the border of the sheet in place of the arc.
  HWxResult ReplaceEnd(std::uint32_t end, const Topology& sheet, BRepTools_ReShape& reshape) const {
    const TopoDS_Edge arc = TopoDS::Edge(body_->Kernel().edges[end].Oriented(TopAbs_FORWARD));
    const TopoDS_Vertex from = TopExp::FirstVertex(arc), to = TopExp::LastVertex(arc);
    const Coedge& use = body_->Coedges()[body_->Edges()[end].coedge];
    const std::uint32_t a = body_->Links()->FaceOf(use), b = body_->Links()->FaceOf(body_->Coedges()[use.partner]);
    const GeomLib_IsPlanarSurface flat(BRep_Tool::Surface(body_->Kernel().faces[isBand_[a] ? b : a]));
    // The new edge gets a curve in space but none in the parameters of the face. The kernel can do
    // without that on a plane.
    if (!flat.IsPlanar()) return Fail(E_CannotBeEven, 104);
    for (const TopoDS_Edge& edge : sheet.Kernel().edges) {
      double first, last;
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
      if (curve.IsNull()) continue;
      const auto isAt = [&](double parameter, const TopoDS_Vertex& vertex) {
        return curve->Value(parameter).Distance(BRep_Tool::Pnt(vertex)) < kNearest;
      };
      const bool isAlong = isAt(first, from) && isAt(last, to);
      if (!isAlong && !(isAt(first, to) && isAt(last, from))) continue;
      // The ends agree with those of the arc already; four places between them tell whether the
      // curve stays in the plane as well.
      for (const double share : {0.2, 0.4, 0.6, 0.8}) {
        if (flat.Plan().Distance(curve->Value(first + share * (last - first))) > kNearest)
          return Fail(E_CannotBeEven, 116);
      }
      // Built on the vertices of the arc, not on those of the sheet, so that the other edges of
      // the face still meet it.
      const TopoDS_Edge border =
          BRepBuilderAPI_MakeEdge(curve, isAlong ? from : to, isAlong ? to : from, first, last).Edge();
      // A curve that runs against the arc goes in reversed, which keeps the sense of the wire.
      reshape.Replace(arc, border.Oriented(isAlong ? TopAbs_FORWARD : TopAbs_REVERSED));
      return {};
    }
    return Fail(E_CannotBeEven, 123);
  }

  HWxResult PutIn(const Topology& sheet, BRepTools_ReShape& reshape, TopologyPtr& made) const {
    std::vector<std::pair<TopoDS_Shape, EntityName>> faces;
    for (std::size_t face = 0; face < isBand_.size(); ++face) {
      if (!isBand_[face]) faces.emplace_back(reshape.Apply(body_->Kernel().faces[face]), body_->Faces()[face].name);
    }
    for (const TopoDS_Face& face : sheet.Kernel().faces) faces.emplace_back(face, NearestOf(MiddleOf(face).point));
    // The sheet has border edges of its own. They become one with those of the old faces where
    // sewing finds them within 1e-5.
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const auto& [face, id] : faces) sewing.Add(face);
    sewing.Perform();
    Naming naming(feature_);
    for (const auto& [face, id] : faces) naming.Keep(sewing.IsModified(face) ? sewing.Modified(face) : face, id);
    const std::vector<TopoDS_Shell> shells = ShellsOf(sewing.SewedShape());
    const auto isClosed = [](const TopoDS_Shell& shell) { return BRep_Tool::IsClosed(shell); };
    // A shell that is still open has a gap beside the sheet. No shell at all passes here, and
    // IsSolid below decides.
    if (!std::ranges::all_of(shells, isClosed)) return Fail(E_CannotBeEven, 143);
    naming.FollowImages(*body_, [](const TopoDS_Shape&) { return TopoDS_Shape(); });  // for its marks
    HWX_TRY(naming.Publish(SolidsWithin(shells), made));
    return made->IsSolid() ? HWxResult() : Fail(E_CannotBeEven, 148);
  }

  // The face of the fillet that was at the point
  EntityName NearestOf(const gp_Pnt& point) const {
    EntityName nearest = 0;
    double least = 1e100;
    for (std::size_t face = 0; face < isBand_.size(); ++face) {
      // A face outside the band gets the least distance so far, which is not less than itself: it
      // is passed over without measuring.
      const double distance = isBand_[face] ? Distance(point, body_->Kernel().faces[face]) : least;
      if (distance < least) least = distance, nearest = body_->Faces()[face].name;
    }
    return nearest;
  }

  FeatureName feature_;
  TopologyPtr body_;
  std::vector<bool> isBand_;
  std::vector<TopologyPtr> borders_;
  // Faces outside the band, one entry for each smooth border edge, so a face can come twice
  std::vector<LoftCondition::FaceBeside> beside_;
  std::vector<std::uint32_t> ends_;
};

}  // namespace

HWxResult MakeBandEven(FeatureName feature, const std::vector<EntityName>& band, double radius, TopologyPtr& body) {
  // EvenBand holds a pointer of its own to the old body, so `body` can take the result while the
  // old one is still being read.
  const auto make = [&] { return EvenBand(feature, band, body).Make(radius, body); };
  return Attempt(make) ? HWxResult() : Fail(E_CannotBeEven, 172);
}

}  // namespace zox
