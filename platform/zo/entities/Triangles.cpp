/*
 * Meshes a copy of the body and gathers the triangles of its faces in one list, each tagged with
 * the index of its face. The copy, and the mesh stored in it, end with the call.
 */
#include "zo/entities/Triangles.h"

#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <Poly_Triangulation.hxx>

#include "zo/body/Kernel.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Triangles"};
}

HWxResult Triangulate(const Topology& body, double distance, double angle, std::vector<Triangle>& triangles) {
  triangles.clear();
  // Negated comparisons turn away NaN too, which a plain "<= 0" would let through.
  if (!(distance > 0) || !(angle > 0)) return Fail(E_BadInput, 1);
  return KernelCall([&]() -> HWxResult {
    TopologyPtr copy;  // the kernel keeps them in the shape
    HWX_TRY(WritableCopy(body, copy));
    BRepMesh_IncrementalMesh(copy->Kernel().shape, distance, false, angle);
    bool isWhole = true;
    for (std::uint32_t face = 0; face < copy->Faces().size(); ++face) {
      const TopoDS_Face& shape = copy->Kernel().faces[face];
      TopLoc_Location location;
      const Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(shape, location);
      isWhole = isWhole && !mesh.IsNull();
      for (int i = 1; !mesh.IsNull() && i <= mesh->NbTriangles(); ++i) {
        int corners[3];
        mesh->Triangle(i).Get(corners[0], corners[1], corners[2]);
        // The mesh follows the surface, so a reversed face needs its winding turned round.
        if (shape.Orientation() == TopAbs_REVERSED) std::swap(corners[1], corners[2]);
        Triangle& made = triangles.emplace_back(Triangle{{}, face});
        for (int c = 0; c < 3; ++c) {
          // Nodes are stored in the face's own frame; the location brings them into that of the
          // body.
          const gp_Pnt at = mesh->Node(corners[c]).Transformed(location);
          made.corners[c] = {at.X(), at.Y(), at.Z()};
        }
      }
    }
    return isWhole ? HWxResult() : Fail(E_KernelFailed, 2);
  });
}

}  // namespace zox
