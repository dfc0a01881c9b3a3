/*
 * Counts where a line, followed from its start, meets the faces of a shape. The constructor just
 * boxes the faces; a face gets its intersector or its plane classifier when a line first hits its
 * box, and keeps it for later lines. Counting therefore changes the object.
 */
#include "zo/body/Crossings.h"

#include <BRepBndLib.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <cmath>

#include "zo/body/Reach.h"

namespace zox {

constexpr double kOn = 1e-7;

Crossings::Crossings(const TopoDS_Shape& shape) {
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    Side& side = sides_.emplace_back();
    side.face = TopoDS::Face(face.Current());
    BRepBndLib::Add(side.face, side.box, false);
    side.box.Enlarge(kNearest);
  }
}

int Crossings::Count(const gp_Lin& line) {
  int count = 0;
  for (Side& side : sides_) {
    if (!side.box.IsOut(line)) count += Count(line, side);
  }
  return count;
}

int Crossings::Count(const gp_Lin& line, Side& side) {
  // Neither is set until the first line comes near; afterwards exactly one of them is.
  if (!side.flat && !side.curved) {
    TopLoc_Location place;
    const auto plane = Handle(Geom_Plane)::DownCast(BRep_Tool::Surface(side.face, place));
    if (plane.IsNull()) {
      side.curved = std::make_unique<IntCurvesFace_Intersector>(side.face, kOn);
    } else {
      // The stored plane knows nothing of the face's location, which has to be applied before
      // lines are compared with it.
      side.plane = plane->Pln().Transformed(place.Transformation());
      side.flat = std::make_unique<BRepTopAdaptor_FClass2d>(side.face, kOn);
    }
  }
  if (side.curved) {
    side.curved->Perform(line, 0, kFarthest);
    return side.curved->IsDone() ? side.curved->NbPnt() : 0;
  }
  // The kernel's way would go through all edges of the face each time.
  const gp_Dir& normal = side.plane.Axis().Direction();
  const double slope = line.Direction().Dot(normal);
  // The way along the line to the plane. From z = 2 straight up to a plane at z = 5 it is 3;
  // straight down it is -3, which lies behind the start. A parallel line gets -1 and so counts as
  // a miss.
  const double at =
      std::abs(slope) < Precision::Angular() ? -1 : gp_Vec(line.Location(), side.plane.Location()).Dot(normal) / slope;
  if (at < 0) return 0;
  double u, v;
  ElSLib::Parameters(side.plane, line.Location().Translated(at * gp_Vec(line.Direction())), u, v);
  // A hit on the border counts as well; the truth value adds 0 or 1.
  return side.flat->Perform({u, v}) != TopAbs_OUT;
}

}  // namespace zox
