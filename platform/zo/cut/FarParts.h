#pragma once

#include <NCollection_DataMap.hxx>
#include <functional>
#include <span>

#include "zo/body/Kernel.h"
#include "zo/names/Naming.h"

namespace zox {
struct PartsOnRims;

// Makes cuts quick: they take the kernel as long as the body is large, wherever the tools are. So the holes, pockets
// and bosses in plane faces that no tool comes near are left out, and those faces closed. This says no as soon as
// anything is unusual; then all of the body is cut.
class FarParts {
 public:
  FarParts(const Topology& solid, std::span<const TopologyPtr> tools);

  bool IsEmpty() const { return rest_.IsNull(); }
  const TopoDS_Shape& Rest() const { return rest_; }           // what is to be cut: one solid
  const TopoDS_Shape& OfRest(const TopoDS_Shape& face) const;  // the closed one of a face with holes

  // Adds what was left out to the result of the cut. `images` answers what has become of a face of the rest.
  using Images = std::function<TopTools_ListOfShape(const TopoDS_Shape& face)>;
  bool PutBack(const Images& images, TopoDS_Shape& result, Naming& naming) const;

 private:
  // The place in a face where a part that was left out begins
  struct Hole {
    std::uint32_t face, part;
    TopoDS_Shape rim;
  };
  bool FindParts(std::span<const TopologyPtr> tools);
  bool MakeRest();
  bool Fill(const Images& images, const TopoDS_Shape& result, PartsOnRims& parts) const;

  const Topology& solid_;
  std::vector<std::uint32_t> parts_;  // by face: the number of the part that it belongs to; kNoIndex when it stays
  std::vector<Hole> holes_;           // by their faces
  TopoDS_Shape rest_;
  NCollection_DataMap<TopoDS_Shape, TopoDS_Shape, TopTools_ShapeMapHasher>
      closed_;  // of the rest, by those of the solid
};

}  // namespace zox
