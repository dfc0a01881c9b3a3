/*
 * Finds the directions and moves in a shape that the kernel would change on reading, and puts them
 * back bit for bit afterwards. Of and PutInto both walk the shape with Places, which hands each
 * place to a visitor together with a function that sets it. A place is known only by its number in
 * that walk, so the order of the walk belongs to the stored data: if it changes, numbers stored
 * before point to other places.
 */
#include "zo/stored/ExactPlaces.h"

#include <BRep_CurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_TFace.hxx>
#include <Geom2d_Conic.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_OffsetCurve.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom_Conic.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopLoc_Datum3D.hxx>
#include <TopoDS_Iterator.hxx>
#include <cstring>
#include <unordered_set>
#include <utility>

namespace zox {
namespace {

// How a part was moved: the rows of its matrix as directions, with the translation as their location
struct Motion {
  explicit Motion(const gp_Trsf& motion) : scale(motion.ScaleFactor()) {
    const gp_Mat& matrix = motion.HVectorialPart();
    // This is the order in which gp_Ax3 holds its members: location, direction, Y, X. Copying the
    // bytes keeps the numbers as they are, where making a gp_Dir would bring them to length 1
    // again.
    const gp_XYZ parts[] = {motion.TranslationPart(), matrix.Row(3), matrix.Row(2), matrix.Row(1)};
    static_assert(sizeof parts == sizeof rows);
    std::memcpy(static_cast<void*>(&rows), parts, sizeof rows);
  }
  gp_Trsf Get() const {
    gp_Trsf motion;
    // SetTransformation works out a translation of its own and sets the scale to 1, so the other
    // two have to be set after it.
    motion.SetTransformation(rows);
    motion.SetTranslationPart(rows.Location().XYZ());
    motion.SetScaleFactor(scale);
    return motion;
  }

  gp_Ax3 rows;
  double scale;
};

// What the kernel makes of a place when it reads it
gp_Dir Read(const gp_Dir& d) { return {d.X(), d.Y(), d.Z()}; }
gp_Dir2d Read(const gp_Dir2d& d) { return {d.X(), d.Y()}; }
gp_Ax1 Read(const gp_Ax1& axis) { return {axis.Location(), Read(axis.Direction())}; }
gp_Ax2d Read(const gp_Ax2d& axis) { return {axis.Location(), Read(axis.Direction())}; }
gp_Ax2 Read(const gp_Ax2& axes) { return {axes.Location(), Read(axes.Direction()), Read(axes.XDirection())}; }
gp_Ax22d Read(const gp_Ax22d& axes) { return {axes.Location(), Read(axes.XDirection()), Read(axes.YDirection())}; }
gp_Ax3 Read(const gp_Ax3& axes) {
  gp_Ax3 read(axes.Location(), Read(axes.Direction()), Read(axes.XDirection()));
  // The constructor makes right-handed axes, so a left-handed system gets its Y turned round
  // again.
  if (!axes.Direct()) read.YReverse();
  return read;
}
Motion Read(const Motion& motion) {
  const gp_Trsf m = motion.Get();
  gp_Trsf read;
  // SetValues works out the scale anew and makes the matrix orthogonal, which can change the last
  // digits.
  read.SetValues(m.Value(1, 1), m.Value(1, 2), m.Value(1, 3), m.Value(1, 4), m.Value(2, 1), m.Value(2, 2),
                 m.Value(2, 3), m.Value(2, 4), m.Value(3, 1), m.Value(3, 2), m.Value(3, 3), m.Value(3, 4));
  return Motion(read);
}

template <class Place>
bool AreEqual(const Place& a, const Place& b) {
  // The places consist of doubles without gaps, so their bytes can be compared. This is stricter
  // than ==: 0 and -0 differ.
  return std::memcmp(&a, &b, sizeof a) == 0;
}

// Calls visit(place, set) for the place of each curve, surface and moved part, in an order that storing keeps.
template <class Visit>
class Places {
 public:
  explicit Places(Visit visit) : visit_(std::move(visit)) {}

  void Of(const TopoDS_Shape& shape) {
    Of(shape.Location());
    // A part that is used twice is entered once, but its location, visited above, belongs to the
    // use and counts each time.
    if (shape.ShapeType() == TopAbs_VERTEX || !seen_.insert(shape.TShape().get()).second) return;
    if (shape.ShapeType() == TopAbs_FACE) {
      const auto& face = static_cast<const BRep_TFace&>(*shape.TShape());
      Of(face.Location());
      Of(face.Surface());
    } else if (shape.ShapeType() == TopAbs_EDGE) {
      for (const Handle(BRep_CurveRepresentation) & on : static_cast<const BRep_TEdge&>(*shape.TShape()).Curves()) {
        Of(on->Location());
        if (on->IsCurve3D()) Of(on->Curve3D());
        if (on->IsCurveOnSurface()) Of(on->PCurve());
        if (on->IsCurveOnClosedSurface()) Of(on->PCurve2());
      }
    }
    // The parts come with their own locations, not combined with that of the whole, since the
    // steps are visited one by one.
    for (TopoDS_Iterator part(shape, false, false); part.More(); part.Next()) Of(part.Value());
  }

 private:
  void Of(TopLoc_Location location) {
    for (; !location.IsIdentity(); location = location.NextLocation()) {
      const Handle(TopLoc_Datum3D) step = location.FirstDatum();
      // The datum itself is overwritten, so locations that share it change along with it.
      visit_(Motion(step->Transformation()), [&](const Motion& motion) { *step = TopLoc_Datum3D(motion.Get()); });
    }
  }
  void Of(const Handle(Geom2d_Curve) & curve) {
    if (const auto line = Handle(Geom2d_Line)::DownCast(curve)) {
      visit_(line->Position(), [&](const gp_Ax2d& axis) { line->SetPosition(axis); });
    } else if (const auto conic = Handle(Geom2d_Conic)::DownCast(curve)) {
      visit_(conic->Position(), [&](const gp_Ax22d& axes) { conic->SetAxis(axes); });
    } else if (const auto piece = Handle(Geom2d_TrimmedCurve)::DownCast(curve)) {
      Of(piece->BasisCurve());
    } else if (const auto offset = Handle(Geom2d_OffsetCurve)::DownCast(curve)) {
      Of(offset->BasisCurve());
    }
  }
  void Of(const Handle(Geom_Curve) & curve) {
    if (const auto line = Handle(Geom_Line)::DownCast(curve)) {
      visit_(line->Position(), [&](const gp_Ax1& axis) { line->SetPosition(axis); });
    } else if (const auto conic = Handle(Geom_Conic)::DownCast(curve)) {
      visit_(conic->Position(), [&](const gp_Ax2& axes) { conic->SetPosition(axes); });
    } else if (const auto piece = Handle(Geom_TrimmedCurve)::DownCast(curve)) {
      Of(piece->BasisCurve());
    } else if (const auto offset = Handle(Geom_OffsetCurve)::DownCast(curve)) {
      visit_(offset->Direction(), [&](const gp_Dir& direction) { offset->SetDirection(direction); });
      Of(offset->BasisCurve());
    }
  }
  void Of(const Handle(Geom_Surface) & surface) {
    if (const auto elementary = Handle(Geom_ElementarySurface)::DownCast(surface)) {
      visit_(elementary->Position(), [&](const gp_Ax3& axes) { elementary->SetPosition(axes); });
    } else if (const auto extrusion = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface)) {
      visit_(extrusion->Direction(), [&](const gp_Dir& direction) { extrusion->SetDirection(direction); });
      Of(extrusion->BasisCurve());
    } else if (const auto revolution = Handle(Geom_SurfaceOfRevolution)::DownCast(surface)) {
      visit_(revolution->Axis(), [&](const gp_Ax1& axis) { revolution->SetAxis(axis); });
      Of(revolution->BasisCurve());
    } else if (const auto piece = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface)) {
      Of(piece->BasisSurface());
    } else if (const auto offset = Handle(Geom_OffsetSurface)::DownCast(surface)) {
      Of(offset->BasisSurface());
    }
  }

  Visit visit_;
  std::unordered_set<const TopoDS_TShape*> seen_;
};

}  // namespace

ExactPlaces ExactPlaces::Of(const TopoDS_Shape& shape) {
  ExactPlaces exact;
  std::uint32_t number = 0;
  Places([&](const auto& place, const auto&) {
    ++number;
    if (AreEqual(Read(place), place)) return;
    exact.which.push_back(number);
    // The type of a place tells its size. If a line in space (6 doubles) is number 3 and a motion
    // (13) is number 5, and both change, which is {3, 5} and values has 19 numbers, with the
    // motion from index 6 on.
    const std::size_t at = exact.values.size();
    exact.values.resize(at + sizeof place / sizeof(double));
    std::memcpy(&exact.values[at], &place, sizeof place);
  }).Of(shape);
  return exact;
}

void ExactPlaces::PutInto(const TopoDS_Shape& read) const {
  if (which.empty()) return;
  std::uint32_t number = 0;
  std::size_t next = 0, at = 0;
  Places([&](const auto& place, const auto& set) {
    constexpr std::size_t kSize = sizeof place / sizeof(double);
    // If values ends too soon, number has already gone past which[next], so no later place matches
    // and the rest stays as the kernel read it.
    if (next == which.size() || which[next] != ++number || values.size() - at < kSize) return;
    auto exact = place;
    std::memcpy(static_cast<void*>(&exact), &values[at], sizeof place);
    // A curve shared by several edges comes up again after it was set. It then holds the exact
    // value, which differs from what Read makes of it, so it is left alone while at and next still
    // move on.
    if (AreEqual(Read(exact), place)) set(exact);  // else the kernel has read something else
    at += kSize;
    ++next;
  }).Of(read);
}

}  // namespace zox
