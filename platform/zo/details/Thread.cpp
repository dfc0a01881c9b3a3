/*
 * Finds for each round face the stretch of its axis that a thread covers. Measure brings a
 * cylinder or cone to a common form, with positions counted along the axis from its origin.
 * LayThread then takes the whole stretch, or clips it to a window that begins at an edge. The
 * first face fixes the direction for those after it, so their order matters, and the caller's list
 * changes only on success.
 */
#include "zo/details/Thread.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepGProp.hxx>
#include <BRepTools.hxx>
#include <GProp_GProps.hxx>
#include <gp_Cone.hxx>
#include <gp_Cylinder.hxx>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Thread"};

// The axis of a cylinder or cone, and the stretch of it that the face surrounds.
struct Round {
  gp_Ax1 axis;
  double low = 0, high = 0;
  double diameter = 0;
  bool isInternal = false;

  double At(const gp_Pnt& point) const { return gp_Vec(axis.Location(), point).Dot(axis.Direction()); }
};

bool Measure(const TopoDS_Face& face, Round& round) {
  const BRepAdaptor_Surface surface(face);
  double slope = 1, u0, u1;
  if (surface.GetType() == GeomAbs_Cylinder) {
    round.axis = surface.Cylinder().Axis();
  } else if (surface.GetType() == GeomAbs_Cone) {
    round.axis = surface.Cone().Axis();
    // The second parameter of a cone runs along its slanted side: with a half angle of 60 degrees,
    // 10 there are 5 along the axis.
    slope = std::cos(surface.Cone().SemiAngle());
  } else {
    return false;
  }
  BRepTools::UVBounds(face, u0, u1, round.low, round.high);
  const PointAndNormal middle = MiddleOf(face);
  const gp_Vec across(round.axis.Location(), middle.point), along(round.axis.Direction());
  // What is left after taking off the part along the axis is the radius at the middle of the face.
  const gp_Vec out = across - along * across.Dot(along);
  round.diameter = 2 * out.Magnitude();
  round.isInternal = out.Dot(middle.normal) < 0;
  round.low *= slope;
  round.high *= slope;
  return true;
}

gp_Pnt CentreOf(const EdgeOf& edge) {
  GProp_GProps line;
  BRepGProp::LinearProperties(edge.body->Kernel().edges[edge.edge], line);
  return line.CentreOfMass();
}
}  // namespace

HWxResult LayThread(const Topology& body, std::span<const std::uint32_t> faces, const ThreadStart* start,
                    std::vector<ThreadedFace>& threaded) {
  return KernelCall([&]() -> HWxResult {
    std::vector<ThreadedFace> made;
    const gp_Pnt edge = start ? CentreOf(start->edge) : gp_Pnt();
    gp_Vec direction;  // the same for all faces: into the first one
    for (const std::uint32_t face : faces) {
      Round round;
      if (!Measure(body.Kernel().faces[face], round)) return Fail(E_BadInput, 58);
      const gp_Vec axis(round.axis.Direction());
      double from = round.low, to = round.high;
      if (!start) {
        direction = axis;
      } else {
        const double at = round.At(edge);
        // A length of zero means that no face has set the direction yet.
        if (direction.Magnitude() == 0) {
          const double inwards = (from + to) / 2 - at;
          if (std::abs(inwards) < kNearest) return Fail(E_BadInput, 67);  // an edge along the face shows no direction
          direction = (inwards > 0) != start->flipped ? axis : -axis;
        }
        const double side = axis.Dot(direction);
        // The axes may point opposite ways but must be parallel, or one direction could not serve
        // them all.
        if (std::abs(side) < 1 - kNearest) return Fail(E_BadInput, 71);
        // On a face from 0 to 20 with the edge at 20, side is -1; offset 2 and length 5 give 18
        // and 13, which are then put in order as 13 to 18.
        const double begin = at + side * start->offset, end = begin + side * start->length;
        from = std::max(from, std::min(begin, end));
        to = std::min(to, std::max(begin, end));
      }
      // A face beyond the window ends up with its limits crossed: 10 to 20 against 2 to 7 gives
      // from 10, to 7.
      if (to - from > kNearest)
        made.push_back(
            {face, from, to, {direction.X(), direction.Y(), direction.Z()}, round.diameter, round.isInternal});
    }
    if (made.empty()) return Fail(E_NoEffect, 78);
    threaded = std::move(made);
    return {};
  });
}

}  // namespace zox
