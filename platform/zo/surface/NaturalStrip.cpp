/*
 * Makes strips by following a face's own surface past edges that lie on its parameter lines. Edges
 * of one face share one growing surface, so a lengthening for one strip is there for the others,
 * and the room they use is added up in one place. Edges are sorted out first, and those with
 * unsuitable surfaces or open corners are handed back. All remaining lines grow before the first
 * face is made, because a corner needs the ends of both its strips and the surface can still be
 * replaced until then.
 */
#include "zo/surface/NaturalStrip.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "zo/body/EdgeFrame.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\NaturalStrip"};

// A parameter line that an edge lies on, and the strip that sets out from it. Coordinates are 0 for u and 1 for v.
struct BorderLine {
  StripEdge edge;
  int across;        // the coordinate that is the same all along
  double from, to;   // the line, and the end of the strip
  double low, high;  // of the other coordinate
  gp_Vec out;

  // Whether each of two lines begins where the other one ends.
  bool Meets(const BorderLine& other) const {
    // Take a line at u = 5 with v from 0 to 2, and one at v = 2 with u from 0 to 5. The 2 is an
    // end of the first and the 5 an end of the second, so they meet.
    const auto isEnd = [](const BorderLine& line, double at) {
      return std::min(std::abs(at - line.low), std::abs(at - line.high)) < 1e-6;
    };
    return edge.face == other.edge.face && across != other.across && isEnd(*this, other.from) && isEnd(other, from);
  }
};

class GrowingSurface {
 public:
  explicit GrowingSurface(const TopoDS_Face& face) : face_(face), surface_(BRep_Tool::Surface(face)) {
    if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface_); !trimmed.IsNull()) {
      // A trimmed surface ends at its trim, while the one beneath may go on and leave room for a
      // strip.
      surface_ = trimmed->BasisSurface();
    }
    double u0, u1, v0, v1;
    BRepTools::UVBounds(face, u0, u1, v0, v1);
    // The face itself uses up part of a period before any strip does.
    taken_ = {u1 - u0, v1 - v0};
  }

  std::optional<BorderLine> Find(const TopoDS_Edge& edge) const {
    double first, last;
    const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, face_, first, last);
    const gp_Pnt2d start = line->Value(first), end = line->Value(last);
    const GeomAdaptor_Surface adaptor(surface_);
    for (const int across : {0, 1}) {
      // Turns a length of 1e-6 into a step of the parameter, so that the test is equally strict on
      // small and large surfaces: on a cylinder of radius 10 it is about 1e-7 in u.
      const double same = across == 0 ? adaptor.UResolution(1e-6) : adaptor.VResolution(1e-6);
      bool stays = true;
      // Comparing only the ends would accept a curve that leaves the line and comes back, so
      // points between them are compared too.
      for (int i = 1; i <= 8; ++i) {
        const gp_Pnt2d at = line->Value(first + (last - first) * i / 8);
        stays = stays && std::abs(at.Coord(across + 1) - start.Coord(across + 1)) < same;
      }
      if (!stays) continue;
      // Coord counts from 1: across + 1 is the coordinate that stays, 2 - across the one that
      // runs. For across 0 these are u and v. The strip's end starts out equal to the line until
      // Grow moves it, and the caller fills in the edge.
      const auto [low, high] = std::minmax({start.Coord(2 - across), end.Coord(2 - across)});
      const double from = start.Coord(across + 1);
      return BorderLine{{}, across, from, from, low, high, EdgeFrame(edge, face_, 0.5).out};
    }
    return {};
  }

  // Whether a strip is left to MakeStrips: straight ones can be mitred and bounded by other edges. On a cylinder or
  // cone they would be surfaces of their own.
  bool IsLeftToStrips(const BorderLine& line) const {
    const bool isRound = surface_->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)) ||
                         surface_->IsKind(STANDARD_TYPE(Geom_ConicalSurface));
    // The curve that leads away from the edge decides. One that is periodic, as on a torus, can be
    // followed further; a plane offers nothing of the kind and is left over. A spline's curve
    // counts as a spline even where it is straight, so spline patches stay here.
    const GeomAdaptor_Curve across(Across(line));
    const bool canGrow = isRound || across.IsPeriodic() || surface_->IsKind(STANDARD_TYPE(Geom_SphericalSurface)) ||
                         surface_->IsKind(STANDARD_TYPE(Geom_BSplineSurface));
    return !canGrow || (!isRound && across.GetType() == GeomAbs_Line);
  }

  // Finds the end of the strip, and makes the surface longer where it ends before.
  bool Grow(BorderLine& line, double width) {
    GeomAdaptor_Curve across(Across(line));
    gp_Pnt point;
    gp_Vec direction;
    across.D1(line.from, point, direction);
    // The strip runs towards higher parameters if the curve's tangent points to the same side as
    // the way out of the face, and towards lower ones otherwise.
    const bool after = direction.Dot(line.out) > 0;
    if (!across.IsPeriodic()) {
      const double border = after ? across.LastParameter() : across.FirstParameter();
      const bool isAtBorder = std::abs(border - line.from) < 1e-9;
      const double left = isAtBorder ? 0 : GCPnts_AbscissaPoint::Length(across, line.from, border);
      // Only what is missing gets added, with 5% to spare: a width of 10 with 4 left lengthens the
      // surface by 6.3. Surfaces other than splines can't be lengthened, so the strip fails.
      if (left < width && !Lengthen(1.05 * (width - left), line.across == 0, after)) return false;
      // The curve still belongs to the surface as it was before it was lengthened.
      across.Load(Across(line));
    }
    // The width is a length along the curve, not a difference of parameters; a negative one goes
    // backwards.
    const GCPnts_AbscissaPoint end(across, after ? width : -width, line.from);
    if (!end.IsDone()) return false;
    line.to = end.Parameter();
    if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface_); !cone.IsNull() && line.across == 1) {
      // The radius is 0 at this v. With a radius of 5 and a half angle of 30 degrees it is -10, so
      // a strip from -4 to -11 gives 6 and -1, whose product is below 0: it would pass the apex
      // and open out again on the other side.
      const double apex = -cone->RefRadius() / std::sin(cone->SemiAngle());
      if ((line.from - apex) * (line.to - apex) <= 0) return false;
    }
    // Strips on both sides of a face count towards the same total. On a period of 6.28, a face
    // that takes 5 leaves less than 1.28 for all its strips.
    taken_[line.across] += std::abs(line.to - line.from);
    return !across.IsPeriodic() || taken_[line.across] < across.Period() - 1e-6;  // or it meets itself
  }

  TopoDS_Face FaceOf(const BorderLine& line) const {
    // A strip can run towards lower parameters, but the face needs its bounds in rising order. It
    // takes the orientation of the sheet's face, so that both look to the same side.
    const auto [first, last] = std::minmax(line.from, line.to);
    const bool inU = line.across == 0;
    const BRepBuilderAPI_MakeFace face =
        inU ? BRepBuilderAPI_MakeFace(surface_, first, last, line.low, line.high, 1e-7)
            : BRepBuilderAPI_MakeFace(surface_, line.low, line.high, first, last, 1e-7);
    return face.IsDone() ? TopoDS_Face(TopoDS::Face(face.Face().Oriented(face_.Orientation()))) : TopoDS_Face();
  }
  gp_Pnt FarPoint(const BorderLine& line, double share) const {
    const double along = line.low + (line.high - line.low) * share;
    return line.across == 0 ? surface_->Value(line.to, along) : surface_->Value(along, line.to);
  }

 private:
  Handle(Geom_Curve) Across(const BorderLine& line) const {
    // The width is measured at the middle of the edge only. The strip ends at one parameter all
    // along, so elsewhere it may be wider or narrower.
    const double middle = (line.low + line.high) / 2;
    return line.across == 0 ? surface_->VIso(middle) : surface_->UIso(middle);
  }
  bool Lengthen(double by, bool inU, bool after) {
    if (!surface_->IsKind(STANDARD_TYPE(Geom_BSplineSurface))) return false;
    // Works on a copy, since the sheet's own face may share this surface and must not change with
    // it.
    auto longer = Handle(Geom_BoundedSurface)::DownCast(surface_->Copy());
    GeomLib::ExtendSurfByLength(longer, by, 2, inU, after);
    surface_ = longer;
    return true;
  }

  const TopoDS_Face face_;
  Handle(Geom_Surface) surface_;
  std::array<double, 2> taken_;  // by the face and the strips, in u and in v
};

// Whether two strips leave a gap between them, or cross, where their edges meet.
bool PartAtACorner(const Topology& sheet, const StripEdge& a, const StripEdge& b) {
  const TopoDS_Edge first = EdgeInFace(sheet, a), second = EdgeInFace(sheet, b);
  const auto vertex = [](const TopoDS_Edge& edge, int end) {
    return end == 0 ? TopExp::FirstVertex(edge, true) : TopExp::LastVertex(edge, true);
  };
  const auto out = [&](const TopoDS_Edge& edge, const StripEdge& strip, int end) {
    return EdgeFrame(edge, sheet.Kernel().faces[strip.face], end).out;
  };
  for (const int i : {0, 1}) {
    for (const int j : {0, 1}) {
      if (!vertex(first, i).IsSame(vertex(second, j))) continue;
      // Where a border goes straight on from one edge to the next, both ways out agree and the
      // strips fit side by side. Beyond 1e-4 radians they would leave a gap or overlap.
      if (out(first, a, i).Angle(out(second, b, j)) > 1e-4) return true;
    }
  }
  return false;
}

// Leaves lines to MakeStrips that would leave a corner open. Two natural strips of one face fill the corner between
// them, and straight ones fill any.
void LeaveOpenCorners(const Topology& sheet, std::vector<BorderLine>& lines, std::vector<StripEdge>& left) {
  const auto isOpen = [&](const BorderLine& line) {
    return std::ranges::any_of(left, [&](const StripEdge& edge) { return PartAtACorner(sheet, line.edge, edge); }) ||
           std::ranges::any_of(lines, [&](const BorderLine& other) {
             return &other != &line && !line.Meets(other) && PartAtACorner(sheet, line.edge, other.edge);
           });
  };
  // Searches from the start after each removal, because an edge that has just moved to left can
  // open the corner of a line that was fine before. Each round takes one line away, so this ends.
  for (auto line = std::ranges::find_if(lines, isOpen); line != lines.end();
       line = std::ranges::find_if(lines, isOpen)) {
    left.push_back(line->edge);
    lines.erase(line);
  }
}

}  // namespace

HWxResult MakeNaturalStrips(const Topology& sheet, std::span<const StripEdge> edges, double width,
                            std::vector<NaturalStrip>& strips, std::vector<StripEdge>& left) {
  std::map<std::uint32_t, GrowingSurface> surfaces;  // of the faces
  std::vector<BorderLine> lines;
  for (const StripEdge& edge : edges) {
    GrowingSurface& surface = surfaces.try_emplace(edge.face, sheet.Kernel().faces[edge.face]).first->second;
    std::optional<BorderLine> line = surface.Find(EdgeInFace(sheet, edge));
    if (!line || surface.IsLeftToStrips(*line)) {
      left.push_back(edge);
      continue;
    }
    line->edge = edge;
    lines.push_back(*line);
  }
  LeaveOpenCorners(sheet, lines, left);
  for (BorderLine& line : lines) {
    if (!surfaces.at(line.edge.face).Grow(line, width)) return Fail(E_InvalidResult, 160);
  }
  for (const BorderLine& line : lines) {
    BorderLine wide = line;
    for (const BorderLine& other : lines) {
      // Only the strip across u is widened; if both were, they would overlap in the corner. With v
      // from 0 to 2 and a neighbour that grows from 2 to 3, it reaches from 0 to 3.
      if (line.across != 0 || !line.Meets(other)) continue;
      wide.low = std::min(wide.low, other.to);
      wide.high = std::max(wide.high, other.to);
    }
    const GrowingSurface& surface = surfaces.at(line.edge.face);
    NaturalStrip strip{line.edge, surface.FaceOf(wide), {}};
    if (strip.face.IsNull()) return Fail(E_KernelFailed, 172);
    // Taken from the line before it was widened, so the points lie opposite the edge and not in
    // the corner.
    strip.far = {surface.FarPoint(line, 0.05), surface.FarPoint(line, 0.5), surface.FarPoint(line, 0.95)};
    strips.push_back(strip);
  }
  return {};
}

}  // namespace zox
