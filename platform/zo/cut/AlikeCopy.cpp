#include "zo/cut/AlikeCopy.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <cmath>
#include <gp_Trsf2d.hxx>
#include <numbers>
#include <optional>
#include <vector>

#include "zo/cut/PlainCopy.h"

namespace zox {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kExact = 1e-9;  // in lengths and angles: the edges stay where they are

// The surface of a cylinder or a cone, and how a face lies in it
struct Round {
  gp_Ax3 axes;
  double radius = 0, slope = 0;  // a cylinder has none
  double middle = 0;             // of the face, round the axis
  gp_Trsf2d moved{};             // the parameters, from where the face had them
  bool isNew = false, isReversed = false;

  static std::optional<Round> Of(const TopoDS_Face& face) {
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    if (type != GeomAbs_Cylinder && type != GeomAbs_Cone) return {};
    const BRepAdaptor_Surface surface(face);  // this walks all edges, and planes may have many
    const double middle = (surface.FirstUParameter() + surface.LastUParameter()) / 2;
    if (type == GeomAbs_Cylinder) {
      return Round{surface.Cylinder().Position(), surface.Cylinder().Radius(), 0, middle};
    }
    return Round{surface.Cone().Position(), surface.Cone().RefRadius(), surface.Cone().SemiAngle(), middle};
  }

  // The same face in the surface of another one; nothing when it lies elsewhere.
  std::optional<Round> In(const Round& other) const {
    const gp_Dir &x = other.axes.XDirection(), &y = other.axes.YDirection(), &z = other.axes.Direction();
    const double along = z.Dot(axes.Direction()) > 0 ? 1 : -1,
                 rise = gp_Vec(other.axes.Location(), axes.Location()).Dot(z);
    if (!z.IsParallel(axes.Direction(), kExact) || std::abs(other.slope - along * slope) > kExact ||
        gp_Lin(other.axes.Axis()).Distance(axes.Location()) > kExact ||
        std::abs(other.radius + rise * std::tan(other.slope) - radius) > kExact) {
      return {};
    }
    const double round = (axes.Direct() == other.axes.Direct() ? 1 : -1) * along;
    const bool beginsThere = slope == 0 || std::abs(rise) < kExact;
    if (round > 0 && along > 0 && beginsThere) return *this;
    Round now{other.axes, other.radius, other.slope};
    double turn = std::atan2(axes.XDirection().Dot(y), axes.XDirection().Dot(x));
    turn += kTurn * std::round((other.middle - round * middle - turn) / kTurn);
    now.middle = round * middle + turn;
    now.moved.SetValues(round, 0, turn, 0, along, rise / std::cos(other.slope));
    now.isNew = true;
    now.isReversed = round != along;
    return now;
  }

  Handle(Geom_Surface) Surface() const {
    if (slope == 0) return new Geom_CylindricalSurface(axes, radius);
    return new Geom_ConicalSurface(axes, slope, radius);
  }
};

class Copying : public PlainCopy {
 public:
  explicit Copying(const TopoDS_Shape& shape) {
    TopTools_IndexedDataMapOfShapeListOfShape beside;
    TopExp::MapShapesAndAncestors(shape, TopAbs_EDGE, TopAbs_FACE, beside);
    for (TopExp_Explorer first(shape, TopAbs_FACE); first.More(); first.Next()) {
      std::vector<TopoDS_Shape> group;
      const auto add = [&](const TopoDS_Shape& face, const std::optional<Round>& round) {
        if (round && rounds_.Bind(face, *round)) group.push_back(face);
      };
      if (!rounds_.IsBound(first.Current())) add(first.Current(), Round::Of(TopoDS::Face(first.Current())));
      for (std::size_t i = 0; i < group.size(); ++i) {
        const Round from = rounds_(group[i]);
        for (TopExp_Explorer edge(TopoDS_Shape(group[i]), TopAbs_EDGE); edge.More(); edge.Next()) {
          for (const TopoDS_Shape& next : beside.FindFromKey(edge.Current())) {
            if (rounds_.IsBound(next)) continue;
            if (const std::optional<Round> own = Round::Of(TopoDS::Face(next))) add(next, own->In(from));
          }
        }
      }
    }
  }

  bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location, double& tolerance,
                  bool& turnsWires, bool& turnsFace) override {
    PlainCopy::NewSurface(face, surface, location, tolerance, turnsWires, turnsFace);
    const Round* round = rounds_.Seek(face);
    if (round && round->isNew) {
      surface = round->Surface();
      location.Identity();
      turnsWires = turnsFace = round->isReversed;
    } else if (surface->IsUClosed() || surface->IsVClosed()) {
      // Two parts of a face may meet again where its parameters begin. Their edges there have only one place on the
      // surface each, and the kernel finds no room for both on one that the parts share.
      surface = Handle(Geom_Surface)::DownCast(surface->Copy());
    }
    return true;
  }

  bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge& newEdge,
                  const TopoDS_Face& newFace, Handle(Geom2d_Curve) & curve, double& tolerance) override {
    PlainCopy::NewCurve2d(edge, face, newEdge, newFace, curve, tolerance);
    const Round* round = rounds_.Seek(face);
    if (round && round->isNew && !curve.IsNull()) {
      curve = Handle(Geom2d_Curve)::DownCast(curve->Transformed(round->moved));
    }
    return true;
  }

 private:
  NCollection_DataMap<TopoDS_Shape, Round, TopTools_ShapeMapHasher> rounds_;
};

}  // namespace

AlikeCopy::AlikeCopy(const TopoDS_Shape& shape) {
  myModification = new Copying(shape);
  DoModif(shape);
}

}  // namespace zox
