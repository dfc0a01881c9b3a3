/*
 * Bends a solid by cutting it into a part that stays, a part that rolls about an axis and a part
 * that turns as it is, and then sewing their faces into solids again. Bend moves the body so that
 * its plane is z = 0 and the arc starts at x = 0, lets Bending work there and moves the result
 * back. Rolling maps the points, curves and surfaces within the arc; CurveThrough and
 * SurfaceThrough fit splines where a plain surface won't do, and for the edges. If this fails, it
 * is tried once more with closed edges split.
 */
#include "zo/details/Bend.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools.hxx>
#include <BRepTools_Modification.hxx>
#include <BRepTools_Modifier.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BSplCLib.hxx>
#include <ElSLib.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeUpgrade_ShapeDivideClosedEdges.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

#include "hwx/HWxResultMessageParent.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Sheets.h"
#include "zo/cut/Split.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Bend"};
constexpr int kDegree = 8;
// A fifth of the 1e-7 that rolled shapes get as their least tolerance, so a spline that meets it
// adds nothing to that.
constexpr double kExact = 2e-8;

// The knots of a spline between two parameters, and the places at which it is to go through its points
struct Grid {
  // With n spans there are n + 8 poles and as many places, and n + 17 flat knots. One span thus
  // has 9 poles and 18 flat knots.
  Grid(double from, double to, int spans)
      : knots(1, spans + 1),
        multiplicities(1, spans + 1),
        flat(1, spans + 2 * kDegree + 1),
        places(1, spans + kDegree) {
    multiplicities.Init(1);
    // The end knots count kDegree + 1 times, so the spline begins and ends exactly at its first
    // and last pole.
    multiplicities(1) = multiplicities(spans + 1) = kDegree + 1;
    for (int i = 0; i <= spans; ++i) knots(i + 1) = from + (to - from) * i / spans;
    BSplCLib::KnotSequence(knots, multiplicities, flat);
    // Each place is the mean of kDegree neighbouring flat knots. This gives one place per pole,
    // the first at `from` and the last at `to`, and the interpolation can be solved.
    BSplCLib::BuildSchoenbergPoints(kDegree, flat, places);
  }
  // Turns points at the places into poles; each has so many numbers.
  void Fit(int numbers, double& first) const {
    TColStd_Array1OfInteger orders(1, places.Length());
    // Order 0 asks for the value itself at each place, not for a derivative.
    orders.Init(0);
    int problem = 0;
    // Works in place: the points that start at `first` are overwritten by the poles, so the caller
    // needs places.Length() * numbers values in a row there.
    BSplCLib::Interpolate(kDegree, flat, places, orders, numbers, first, problem);
  }

  TColStd_Array1OfReal knots;
  TColStd_Array1OfInteger multiplicities;
  TColStd_Array1OfReal flat, places;
};

constexpr int kMostSpans = 128;
using Values = std::vector<double>;

void Append(Values& values, const gp_Pnt& point) { values.insert(values.end(), {point.X(), point.Y(), point.Z()}); }
gp_Pnt PointOf(const Values& values, std::size_t place) {
  return {values[3 * place], values[3 * place + 1], values[3 * place + 2]};
}

// Makes a spline with more and more spans until it is exact; `off` is by how much it then deviates.
Handle(Geom_BSplineCurve) CurveThrough(double from, double to, const std::function<gp_Pnt(double)>& at, double& off) {
  for (int spans = 1;; spans *= 2) {
    const Grid grid(from, to, spans);
    const int count = grid.places.Length();
    Values values;
    for (const double place : grid.places) Append(values, at(place));
    grid.Fit(3, values.front());
    TColgp_Array1OfPnt poles(1, count);
    for (int i = 0; i < count; ++i) poles(i + 1) = PointOf(values, static_cast<std::size_t>(i));
    const Handle(Geom_BSplineCurve) curve = new Geom_BSplineCurve(poles, grid.knots, grid.multiplicities, kDegree);
    off = 0;
    // The curve goes through its points at the places, so the deviation is measured halfway
    // between them.
    for (int i = 1; i < count; ++i) {
      const double between = (grid.places(i) + grid.places(i + 1)) / 2;
      off = std::max(off, curve->Value(between).Distance(at(between)));
    }
    // Spans double from 1 up to kMostSpans. At that limit the curve is returned even if it isn't
    // exact, and callers must take `off` into their tolerance.
    if (off < kExact || spans >= kMostSpans) return curve;
  }
}

// Makes a surface in the same way. Each direction takes spans of its own: a wall that is rolled up stays straight one
// way, and later cuts are quick.
Handle(Geom_BSplineSurface)
    SurfaceThrough(const double (&bounds)[4], const std::function<gp_Pnt(double, double)>& at, double& off) {
  for (int spansAcross = 1, spansAlong = 1;;) {
    const Grid across(bounds[0], bounds[1], spansAcross), along(bounds[2], bounds[3], spansAlong);
    const int width = across.places.Length(), length = along.places.Length();
    Values values;
    for (const double u : across.places) {
      for (const double v : along.places) Append(values, at(u, v));
    }
    // A tensor fit in two passes. Here all points of one u count as a single point with 3 * length
    // numbers, which fits every v at once; the next line then fits each of these rows along v.
    across.Fit(3 * length, values.front());
    for (int i = 0; i < width; ++i) along.Fit(3, values[static_cast<std::size_t>(3 * length * i)]);
    TColgp_Array2OfPnt poles(1, width, 1, length);
    for (int i = 0; i < width * length; ++i) {
      // Values run along v first. With a length of 9, value 10 becomes pole (2, 2).
      poles(i / length + 1, i % length + 1) = PointOf(values, static_cast<std::size_t>(i));
    }
    const Handle(Geom_BSplineSurface) surface = new Geom_BSplineSurface(
        poles, across.knots, along.knots, across.multiplicities, along.multiplicities, kDegree, kDegree);
    const auto offAt = [&](double u, double v) { return surface->Value(u, v).Distance(at(u, v)); };
    double offAcross = 0, offAlong = 0;
    for (int i = 1; i < width; ++i) {
      for (const double v : along.places) {
        // At a v among the places the surface has no error along v, so what is found here comes
        // from the spans across alone. The next loop does the same the other way round.
        offAcross = std::max(offAcross, offAt((across.places(i) + across.places(i + 1)) / 2, v));
      }
    }
    for (int i = 1; i < length; ++i) {
      for (const double u : across.places) {
        offAlong = std::max(offAlong, offAt(u, (along.places(i) + along.places(i + 1)) / 2));
      }
    }
    off = offAcross + offAlong;
    const int before = spansAcross + spansAlong;
    // Each direction may use up half of kExact and is refined only if it exceeds that, up to 32
    // spans. When neither can or need grow, the sum stays as it was and the loop ends.
    if (offAcross > kExact / 2 && spansAcross < kMostSpans / 4) spansAcross *= 2;
    if (offAlong > kExact / 2 && spansAlong < kMostSpans / 4) spansAlong *= 2;
    if (spansAcross + spansAlong == before) return surface;
  }
}

// Rolls a sheet that lies below z = 0 about an axis along y, from x = 0 on.
class Rolling : public BRepTools_Modification {
 public:
  explicit Rolling(double radius) : radius_(radius) {}

  gp_Pnt At(const gp_Pnt& p) const {
    // Length is kept at z = 0. With a radius of 10, x = 5 pi gives a quarter turn, so z = 0 lands
    // at (10, y, 10) and z = -2 at (12, y, 10). With a radius of -10 both angle and r are
    // negative, and z = 0 lands at (10, y, -10).
    const double angle = p.X() / radius_, r = radius_ - p.Z();
    return {r * std::sin(angle), p.Y(), radius_ - r * std::cos(angle)};
  }

  bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location, double& tolerance,
                  bool& turnsWires, bool& turnsFace) override {
    turnsWires = turnsFace = false;
    // Surfaces and curves are read with their location already applied, so it must not be applied
    // again.
    location.Identity();
    tolerance = 1e-7;
    const BRepAdaptor_Surface old(face, false);
    if (IsFlat(face, gp::DZ())) {
      // These axes put u = pi at x = 0, half a turn from the seam, and let u grow with x.
      // NewCurve2d counts on just this layout.
      const double side = radius_ < 0 ? -1 : 1, height = old.Plane().Location().Z();
      const gp_Ax3 axes({0, 0, radius_}, gp_Dir(0, -side, 0), gp_Dir(0, 0, side));
      surface = new Geom_CylindricalSurface(axes, std::abs(radius_ - height));
      // The cross product is the true normal even if the plane's axes are left-handed. The
      // cylinder's normal points away from the axis, so a face that looked towards the axis has to
      // be turned over.
      const gp_Vec normal = old.Plane().Position().XDirection().Crossed(old.Plane().Position().YDirection());
      turnsWires = turnsFace = normal.Z() * side > 0;
    } else if (IsFlat(face, gp::DY())) {
      // Rolling leaves y alone, so a side across y stays in its plane.
      surface = BRep_Tool::Surface(face);
    } else if (IsFlat(face, gp::DX())) {
      const gp_Pnt at = old.Plane().Location();
      gp_Trsf turn;
      turn.SetRotation(gp_Ax1({0, 0, radius_}, gp_Dir(0, -1, 0)), at.X() / radius_);
      gp_Trsf back;
      back.SetTranslation(gp_Vec(-at.X(), 0, 0));
      // Moves the plane to x = 0 first and then turns it, which is where At puts points of that x.
      surface = new Geom_Plane(old.Plane().Transformed(turn * back));
    } else {
      double bounds[4];
      BRepTools::UVBounds(face, bounds[0], bounds[1], bounds[2], bounds[3]);
      // Keeps u and v of the old surface, so the old curves on it still fit; NewCurve2d hands them
      // on.
      const auto at = [&](double u, double v) { return At(old.Value(u, v)); };
      surface = SurfaceThrough(bounds, at, tolerance);
      tolerance = std::max(1e-7, tolerance);
    }
    return true;
  }

  bool NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                double& tolerance) override {
    double from, to;
    const Handle(Geom_Curve) old = BRep_Tool::Curve(edge, from, to);
    location.Identity();
    tolerance = 1e-7;
    // An edge may have no curve in space, such as one at the tip of a cone.
    if (old.IsNull()) return false;
    // The new curve runs over the same parameters as the old one. That is why NewParameter has
    // nothing to change and the curves on the faces still match.
    curve = CurveThrough(
        from, to, [&](double t) { return At(old->Value(t)); }, tolerance);
    tolerance = std::max(1e-7, tolerance);
    return true;
  }

  bool NewPoint(const TopoDS_Vertex& vertex, gp_Pnt& point, double& tolerance) override {
    point = At(BRep_Tool::Pnt(vertex));
    tolerance = 1e-7;
    return true;
  }

  bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                  Handle(Geom2d_Curve) & curve, double& tolerance) override {
    // On a plane the kernel can work out an edge's curve by itself.
    if (IsFlat(face, gp::DX()) || IsFlat(face, gp::DY())) return false;
    double from, to;
    const Handle(Geom2d_Curve) old = BRep_Tool::CurveOnSurface(edge, face, from, to);
    tolerance = 1e-7;
    if (!IsFlat(face, gp::DZ())) {
      curve = old;
      return true;
    }
    // Unrolls the plane: x counts round the cylinder, y along it.
    const gp_Pln plane = BRepAdaptor_Surface(face, false).Plane();
    const auto roll = [&](double t) {
      const gp_Pnt2d on = old->Value(t);
      const gp_Pnt at = ElSLib::Value(on.X(), on.Y(), plane);
      // The x of this point is u on the cylinder and its y is v, with signs as in NewSurface. Its
      // z is 0 only so that CurveThrough can be used. With a radius of 10, x = 5 pi gives u = 1.5
      // pi.
      return gp_Pnt(std::numbers::pi + at.X() / std::abs(radius_), radius_ < 0 ? at.Y() : -at.Y(), 0);
    };
    const Handle(Geom_BSplineCurve) rolled = CurveThrough(from, to, roll, tolerance);
    TColgp_Array1OfPnt2d poles(1, rolled->NbPoles());
    for (int i = 1; i <= rolled->NbPoles(); ++i) poles(i) = {rolled->Pole(i).X(), rolled->Pole(i).Y()};
    curve = new Geom2d_BSplineCurve(poles, rolled->Knots(), rolled->Multiplicities(), rolled->Degree());
    tolerance = std::max(1e-7, tolerance);
    return true;
  }

  bool NewParameter(const TopoDS_Vertex&, const TopoDS_Edge&, double&, double&) override { return false; }

  GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& first, const TopoDS_Face& second,
                           const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) override {
    return BRep_Tool::Continuity(edge, first, second);
  }

 private:
  static bool IsFlat(const TopoDS_Face& face, const gp_Dir& normal) {
    const BRepAdaptor_Surface surface(face, false);
    // Opposite directions are parallel too, so a plate's top and bottom both count.
    return surface.GetType() == GeomAbs_Plane && surface.Plane().Axis().Direction().IsParallel(normal, 1e-9);
  }

  double radius_;
};

// The body with faces that no cut unites: where a side lies flush with another one or with the cut, each must be found.
TopologyPtr WithFacesApart(const Topology& body) {
  std::vector<MarkRecord> marks(body.Faces().size());
  for (std::uint32_t i = 0; i < marks.size(); ++i) marks[i] = {EntityKind::Face, i, Mark::NoMerge, {}, {}};
  return body.WithMarks(Marks(std::move(marks)));
}

// A plate whose plane is z = 0, with the arc from x = 0 on.
class Bending {
 public:
  // The arc is measured in the plane z = 0: a radius of 10 and an angle of pi / 2 make it about
  // 15.7 long.
  Bending(FeatureName feature, const Topology& body, double radius, double angle)
      : feature_(feature), body_(body), apart_(WithFacesApart(body)), radius_(radius), arc_(std::abs(radius) * angle) {}

  // `rims` tells what becomes of the rims of holes in the arc: those that touch its end may have to be in two halves,
  // for the kernel takes a closed curve there for one that crosses the end.
  enum class ERims { Whole, Halved };
  HWxResult Make(ERims rims, TopologyPtr& bent) const {
    TopologyPtr fixed, rest, zone, far;
    // The body may begin within the arc, for a plate that is rolled up.
    if (!Attempt([&] { return CutAt(0, 1, *apart_, rest, fixed); })) {
      const BBox box = BoxOf(body_);
      const bool isAcross = box.Min().x < -kNearest && box.Max().x > kNearest;
      // A body on both sides of the line should have been cut, so this is a real failure and not a
      // body that begins within the arc.
      if (isAcross) return Fail(E_InvalidResult, 260);
      // Otherwise some of the body lies in the arc and nothing stays behind, so `fixed` is empty.
      if (box.Max().x < kNearest || box.Min().x > arc_ - kNearest) return Fail(E_BendMissesBody, 261);
      rest = apart_;
    }
    // The arc may reach past the end of the body.
    const bool hasEnd = Attempt([&] { return CutAt(arc_, 2, *rest, far, zone); });
    if (!hasEnd) zone = rest;
    // The distance from the axis is radius - z. At the axis it would be zero and beyond it the
    // body would turn inside out.
    if (BoxOf(*zone).Max().z > radius_ - kNearest && radius_ > 0) return Fail(E_BendTooTight, 266);
    if (BoxOf(*zone).Min().z < radius_ + kNearest && radius_ < 0) return Fail(E_BendTooTight, 267);
    return KernelCall([&]() -> HWxResult {
      Naming naming(feature_);
      // One list of faces and names for each lump of the body.
      std::vector<std::vector<std::pair<TopoDS_Shape, EntityName>>> lumps(body_.Lumps().size());
      const auto take = [&](const Topology& part, const auto& imageOf, bool isNew) {
        for (std::size_t i = 0; i < part.Faces().size(); ++i) {
          const EntityName name = WholeOf(part, part.Faces()[i].name);
          // Faces made by the cuts are left out, or they would stay as walls inside the solid.
          if (name == 0) continue;
          const std::uint32_t shell = body_.Faces()[body_.Find(EntityKind::Face, name)].shell;
          // A face that runs through the whole arc leaves its flat pieces on both sides under its
          // own name, while the bent piece gets a mixed one.
          lumps[body_.Shells()[shell].lump].emplace_back(imageOf(part.Kernel().faces[i]),
                                                         isNew ? Mix(feature_, name) : name);
        }
      };
      const auto asItIs = [](const TopoDS_Face& face) -> TopoDS_Shape { return face; };
      if (fixed) take(*fixed, asItIs, false);

      TopologyPtr copy;
      HWX_TRY(WritableCopy(*zone, copy));
      const TopoDS_Shape skin = Skin(*copy);
      // Empty, it gives shapes back unchanged, so whole and halved rims take the same path below.
      Handle(ShapeBuild_ReShape) halved = new ShapeBuild_ReShape;
      if (rims == ERims::Halved) {
        ShapeUpgrade_ShapeDivideClosedEdges divide(skin);
        if (divide.Perform()) halved = divide.GetContext();
      }
      BRepTools_Modifier modifier(halved->Apply(skin), new Rolling(radius_));
      if (!modifier.IsDone()) return Fail(E_KernelFailed, 290);
      const auto rolled = [&](const TopoDS_Face& face) {  // the kernel tells only by how much it was turned over
        return modifier.ModifiedShape(halved->Apply(face)).Composed(face.Orientation());
      };
      // Must be the copy that the skin was made from, for the modifier finds a rolled face only by
      // the very face it was given.
      take(*copy, rolled, true);

      if (far) {
        gp_Trsf back, turn;
        back.SetTranslation(gp_Vec(-arc_, 0, 0));
        turn.SetRotation(gp_Ax1({0, 0, radius_}, gp_Dir(0, -1, 0)), arc_ / radius_);
        // Shifts the end of the arc to x = 0 and then turns it. With a radius of 10 and a quarter
        // turn, a point 5 past the end at z = 0 lands at (10, y, 15).
        const TopLoc_Location move(turn * back);
        const TopoDS_Shape turned = far->Kernel().shape.Moved(move);
        if (fixed && BRepExtrema_DistShapeShape(fixed->Kernel().shape, turned).Value() < kNearest) {
          return Fail(E_BendMeetsBody, 299);
        }
        take(
            *far, [&](const TopoDS_Face& face) { return face.Moved(move); }, false);
      }
      BRep_Builder builder;
      TopoDS_Compound solids;
      builder.MakeCompound(solids);
      for (const auto& faces : lumps) {  // each by itself: where they touch they stay two
        BRepBuilderAPI_Sewing sewing(1e-6);
        for (const auto& [face, name] : faces) sewing.Add(face);
        sewing.Perform();
        for (const auto& [face, name] : faces) {
          // Sewing may replace a face to share its edges, and the name must go to the one in the
          // result.
          naming.Keep(sewing.IsModified(face) ? sewing.Modified(face) : face, name);
        }
        TopoDS_Solid solid;
        builder.MakeSolid(solid);
        for (const TopoDS_Shell& shell : ShellsOf(sewing.SewedShape())) {
          // A gap means that the pieces didn't meet. Bend then tries again with halved rims.
          if (!BRep_Tool::IsClosed(shell)) return Fail(E_InvalidResult, 310);
          builder.Add(solid, shell);
        }
        builder.Add(solids, solid);
      }
      naming.FollowImages(body_, [](const TopoDS_Shape&) { return TopoDS_Shape(); });  // for its marks
      return naming.PublishCut(solids, bent);                                          // its sides are flat all the way
    });
  }

 private:
  // `front` is what lies at greater x. The two cuts need different numbers so that their names
  // differ.
  HWxResult CutAt(double x, std::uint64_t number, const Topology& body, TopologyPtr& front, TopologyPtr& back) const {
    TopologyPtr plane;
    HWX_TRY(PlaneSheet(Mix(feature_, number), {x, 0, 0}, WrgVector3d::kXAxis, BoxOf(body), plane));
    return Split(Mix(feature_, number), body, *plane, &front, &back);
  }

  // The face of the body that a face of a part is, or is a piece of; 0 for those that the cuts have made.
  EntityName WholeOf(const Topology& part, EntityName face) const {
    while (face && body_.Find(EntityKind::Face, face) == kNoIndex) face = part.Origin(face);
    return face;
  }

  // Open at both ends, since faces made by the cuts are missing.
  TopoDS_Shape Skin(const Topology& part) const {
    BRep_Builder builder;
    TopoDS_Compound skin;
    builder.MakeCompound(skin);
    for (std::size_t i = 0; i < part.Faces().size(); ++i) {
      if (WholeOf(part, part.Faces()[i].name)) builder.Add(skin, part.Kernel().faces[i]);
    }
    return skin;
  }

  FeatureName feature_;
  // Only a reference, so the body must outlive this object. Names are looked up here, while the
  // cuts work on `apart_`.
  const Topology& body_;
  TopologyPtr apart_;
  double radius_, arc_;
};

}  // namespace

HWxResult Bend(FeatureName feature, const Topology& body, const BendForm& form, TopologyPtr& bent) {
  // Written so that an angle or a cross product that is not a number is refused, too. `beyond`
  // must not run along the normal, or the line would have no direction.
  if (!body.IsSolid() || !IsLength(std::abs(form.radius)) ||
      !(form.angle > 1e-6 && form.angle < 2 * std::numbers::pi) || !(form.beyond.cross(form.normal).length() > 1e-9)) {
    return Fail(E_BadInput, 353);
  }
  // Only the part of `beyond` across the normal counts: with a normal of (0, 0, 1) and (1, 0, 1)
  // beyond, y is (0, 1, 0) and x is (1, 0, 0).
  const WrgVector3d z = form.normal.normal(), y = z.cross(form.beyond).normal();
  const WrgMatrix3d place(form.point, y.cross(z), y, z);
  TopologyPtr flat, made;
  HWX_TRY(Transform(body, place.inverse(), flat));
  const Bending bending(feature, *flat, form.radius, form.angle);
  HWxResultMessageParent messages;
  const HWxResult done = bending.Make(Bending::ERims::Whole, made);
  if (!done.IsOk()) {
    // If this fails as well, the caller gets the result of the first attempt.
    if (!Attempt([&] { return bending.Make(Bending::ERims::Halved, made); })) return done;
    messages.AbortMessages();
  }
  return Transform(*made, place, bent);
}

}  // namespace zox
