#include "zo/stored/Fingerprint.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <cmath>

#include "zo/body/Kernel.h"

namespace zox {
namespace {

// A coordinate as a number of steps: computed anew, it differs in its last digits. No round number lies at the end of a
// step.
std::uint64_t StepOf(double coordinate) {
  constexpr double stepsPerUnit = 1e5, shift = 0.3183;
  return static_cast<std::uint64_t>(std::llround(coordinate * stepsPerUnit + shift));
}

std::uint64_t Add(std::uint64_t sum, EntityName name, const gp_Pnt& point) {
  return Mix(Mix(sum, name), Mix(StepOf(point.X()), StepOf(point.Y()), StepOf(point.Z())));
}

}  // namespace

std::uint64_t Fingerprint(const Topology& body) {
  std::uint64_t sum = 1;
  const KernelBody& kernel = body.Kernel();
  (void)Attempt([&]() -> HWxResult {
    for (std::size_t i = 0; i < kernel.faces.size(); ++i) {
      const Face& face = body.Faces()[i];
      const bool liesAsEdges = face.kind == SurfaceKind::Plane;  // a point inside takes longer than all of these
      sum = liesAsEdges ? Mix(sum, face.name) : Add(sum, face.name, MiddleOf(kernel.faces[i]).point);
    }
    for (std::size_t i = 0; i < kernel.edges.size(); ++i) {
      if (kernel.edges[i].IsNull()) continue;
      const BRepAdaptor_Curve curve(kernel.edges[i]);
      sum = Add(sum, body.Edges()[i].name, curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2));
    }
    for (std::size_t i = 0; i < kernel.vertices.size(); ++i) {
      sum = Add(sum, body.Vertices()[i].name, BRep_Tool::Pnt(kernel.vertices[i]));
    }
    return {};
  });
  return sum;
}

}  // namespace zox
