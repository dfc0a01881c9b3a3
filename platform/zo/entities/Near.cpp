/*
 * Narrows the entities of a body down to those that a point may lie on, by boxes instead of exact
 * tests. EntitiesNear holds the point against the boxes from BoxesOf, which has BoxAround compute
 * them once for a body and a kind and keeps them per thread. The test is coarse: an entity can be
 * in the answer though the point misses it.
 */
#include "zo/entities/Near.h"

#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <memory>

#include "zo/body/Kernel.h"
#include "zo/body/Touch.h"
#include "zo/entities/Geometry.h"

namespace zox {
namespace {

Bnd_Box BoxAround(const Topology& body, EntityKind kind, std::uint32_t index) {
  Bnd_Box box;
  const KernelBody& kernel = body.Kernel();
  if (kind == EntityKind::Face) {
    AddAround(body, index, box);
  } else if (kind == EntityKind::Edge && !kernel.edges[index].IsNull()) {
    AddAround(kernel.edges[index], box);
  } else {
    // An edge without a shape in the kernel gets the box of its start vertex.
    box.Add(BRep_Tool::Pnt(kernel.vertices[kind == EntityKind::Edge ? body.Edges()[index].start : index]));
  }
  box.Enlarge(get_resfit());
  return box;
}

// The boxes of all entities of a kind; void where the kernel gave up. Most picks follow others of the same body, so
// those of the last one are kept.
const std::vector<Bnd_Box>& BoxesOf(const Topology& body, EntityKind kind) {
  struct Known {
    std::weak_ptr<const KernelBody> shape;
    std::vector<Bnd_Box> boxes;
  };
  thread_local Known last[kEntityKinds];
  Known& known = last[static_cast<std::size_t>(kind)];
  // The weak pointer doesn't keep an old body alive, nor can it take a new kernel at the same
  // address for the old one.
  if (known.shape.lock() == body.SharedKernel()) return known.boxes;
  known.shape = body.SharedKernel();
  known.boxes.assign(kind == EntityKind::Face     ? body.Faces().size()
                     : kind == EntityKind::Edge   ? body.Edges().size()
                     : kind == EntityKind::Vertex ? body.Vertices().size()
                                                  : 0,
                     {});
  (void)Attempt([&]() -> HWxResult {
    for (std::uint32_t i = 0; i < known.boxes.size(); ++i) known.boxes[i] = BoxAround(body, kind, i);
    return {};
  });
  return known.boxes;
}

}  // namespace

std::vector<ZOxENTITY> EntitiesNear(const ZOxBODY& body, EntityKind kind, const WrgPoint3d& point) {
  std::vector<ZOxENTITY> near;
  if (!body) return near;
  const std::vector<Bnd_Box>& boxes = BoxesOf(*body.Topology(), kind);
  for (std::uint32_t i = 0; i < boxes.size(); ++i) {
    // IsOut is true for a void box, so IsVoid is asked first: what has no box stays in the answer.
    if (boxes[i].IsVoid() || !boxes[i].IsOut(gp_Pnt(point.x, point.y, point.z))) near.emplace_back(body, kind, i);
  }
  return near;
}

}  // namespace zox
