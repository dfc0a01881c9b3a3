/*
 * Continues the surface of a face past one of its edges by a given width. BorderLine first finds
 * out in parameter space whether the edge keeps u or v constant, then End turns the width into a
 * parameter on the curve that crosses the edge. End may replace the surface by a longer copy, so
 * it has to run before UpTo and At, which evaluate whatever surface is held then. Make puts these
 * steps together and tells an edge that doesn't qualify (no strip) from a surface without room (a
 * strip with a null face).
 */
#include "zo/NaturalStrip.h"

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
#include <algorithm>
#include <cmath>
#include <tuple>

#include "zo/EdgeFrame.h"

namespace zox {
namespace {

// A parameter line of a surface that an edge lies on. `across` runs over it, `along` with it.
class BorderLine {
 public:
  BorderLine(const TopoDS_Edge& edge, const TopoDS_Face& face)
      : surface_(BRep_Tool::Surface(face)), out_(EdgeFrame(edge, face, 0.5).out) {
    // The bounds of a trimmed surface would end the strip at the edge; its basis goes on.
    if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface_); !trimmed.IsNull()) {
      surface_ = trimmed->BasisSurface();
    }
    double first, last;
    const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, face, first, last);
    const GeomAdaptor_Surface adaptor(surface_);
    const gp_Pnt2d start = line->Value(first), end = line->Value(last);
    const auto stays = [&](int coordinate) {
      // The tolerance is a length, turned into a parameter: on a cylinder of radius 10, 1e-6 is
      // about 1e-7 in u.
      const double same = coordinate == 1 ? adaptor.UResolution(1e-6) : adaptor.VResolution(1e-6);
      for (int i = 1; i <= 8; ++i) {
        const gp_Pnt2d at = line->Value(first + (last - first) * i / 8);
        if (std::abs(at.Coord(coordinate) - start.Coord(coordinate)) > same) return false;
      }
      return true;
    };
    isOne_ = stays(1) || stays(2);
    // With atU_ the edge has constant u, so the strip grows in u and the edge runs in v; otherwise
    // the reverse.
    atU_ = isOne_ && stays(1);
    from_ = start.Coord(atU_ ? 1 : 2);
    std::tie(low_, high_) = std::minmax({start.Coord(atU_ ? 2 : 1), end.Coord(atU_ ? 2 : 1)});
    double u0, u1, v0, v1;
    BRepTools::UVBounds(face, u0, u1, v0, v1);
    taken_ = atU_ ? u1 - u0 : v1 - v0;
  }

  bool IsOne() const { return isOne_; }
  // Such a strip can be mitred and bounded by other edges. On a cylinder or cone it would be a surface of its own.
  bool IsLeftToStrips() const {
    // The lines along a cylinder or cone are straight too, so the test for a line alone would turn
    // away the rim of a tube.
    const bool isRound = surface_->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)) ||
                         surface_->IsKind(STANDARD_TYPE(Geom_ConicalSurface));
    return !isRound && GeomAdaptor_Curve(Across()).GetType() == GeomAbs_Line;
  }

  // The parameter at the end of the strip. Makes the surface longer where it ends before.
  std::optional<double> End(double width) {
    GeomAdaptor_Curve across(Across());
    gp_Pnt point;
    gp_Vec direction;
    across.D1(from_, point, direction);
    // Whether the parameter grows or falls on the way out of the face.
    const bool after = direction.Dot(out_) > 0;
    if (!across.IsPeriodic()) {
      const double border = after ? across.LastParameter() : across.FirstParameter();
      const double left = std::abs(border - from_) < 1e-9 ? 0 : GCPnts_AbscissaPoint::Length(across, from_, border);
      // With a width of 10 and 4 left, the surface is made longer by 6.3, a little more than
      // needed, so that the end doesn't fall on the new border.
      if (left < width && !Lengthen(1.05 * (width - left), after)) return {};
      // The adaptor still holds a curve of the surface before it was lengthened.
      across.Load(Across());
    }
    const GCPnts_AbscissaPoint end(across, after ? width : -width, from_);
    if (!end.IsDone()) return {};
    if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface_); !cone.IsNull() && !atU_) {
      // The radius is zero at this v: with a radius of 5 and a half angle of 30 degrees, at -10.
      // From 2 to -12 the product is 12 * -2, below zero, so the strip would pass the apex.
      const double apex = -cone->RefRadius() / std::sin(cone->SemiAngle());
      if ((from_ - apex) * (end.Parameter() - apex) <= 0) return {};
    }
    // A face that takes 5 of a full turn of 6.283 has no room for a strip of 1.5, as 6.5 would
    // overlap it.
    const bool meetsItself = across.IsPeriodic() && std::abs(end.Parameter() - from_) + taken_ > across.Period() - 1e-6;
    return meetsItself ? std::optional<double>() : end.Parameter();
  }

  gp_Pnt At(double across, double share) const {
    const double along = low_ + (high_ - low_) * share;
    return atU_ ? surface_->Value(across, along) : surface_->Value(along, across);
  }
  TopoDS_Face UpTo(double end) const {
    // The end may lie below the edge's parameter, and the bounds of a face must ascend.
    const auto [first, last] = std::minmax(from_, end);
    const BRepBuilderAPI_MakeFace face = atU_ ? BRepBuilderAPI_MakeFace(surface_, first, last, low_, high_, 1e-7)
                                              : BRepBuilderAPI_MakeFace(surface_, low_, high_, first, last, 1e-7);
    return face.IsDone() ? face.Face() : TopoDS_Face();
  }
  // It meets itself somewhere, so there is an end to its room.
  bool IsRound() const {
    return GeomAdaptor_Curve(Across()).IsPeriodic() || surface_->IsKind(STANDARD_TYPE(Geom_ConicalSurface)) ||
           surface_->IsKind(STANDARD_TYPE(Geom_SphericalSurface));
  }

 private:
  Handle(Geom_Curve) Across() const {
    const double middle = (low_ + high_) / 2;
    return atU_ ? surface_->VIso(middle) : surface_->UIso(middle);
  }
  bool Lengthen(double by, bool after) {
    if (!surface_->IsKind(STANDARD_TYPE(Geom_BSplineSurface))) return false;
    // The face shares this surface, so a copy is extended and the face stays as it was.
    auto longer = Handle(Geom_BoundedSurface)::DownCast(surface_->Copy());
    GeomLib::ExtendSurfByLength(longer, by, 2, atU_, after);
    surface_ = longer;
    return true;
  }

  Handle(Geom_Surface) surface_;
  gp_Vec out_;
  bool isOne_ = false;
  bool atU_ = false;
  double from_ = 0;            // where the line lies
  double low_ = 0, high_ = 0;  // from where to where the edge takes it
  double taken_ = 0;           // what the face has of the surface, across the line
};

}  // namespace

std::optional<NaturalStrip> NaturalStrip::Make(const TopoDS_Edge& edge, const TopoDS_Face& face, double width) {
  BorderLine line(edge, face);
  if (!line.IsOne() || line.IsLeftToStrips()) return {};
  NaturalStrip strip;
  const std::optional<double> end = line.End(width);
  // On a round surface the room is used up, which the caller learns from the null face. Elsewhere
  // the surface couldn't be continued, and there is no strip.
  if (!end) return line.IsRound() ? std::optional(strip) : std::nullopt;
  strip.face = line.UpTo(*end);
  if (!strip.face.IsNull()) strip.face.Orientation(face.Orientation());
  strip.far = {line.At(*end, 0.05), line.At(*end, 0.5), line.At(*end, 0.95)};
  return strip;
}

}  // namespace zox
