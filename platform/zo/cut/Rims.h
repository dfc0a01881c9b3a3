#pragma once

#include <NCollection_IndexedDataMap.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Shape.hxx>
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

namespace zox {

std::vector<TopoDS_Shape> WiresOf(const TopoDS_Shape& face);  // as they are seen in it
// A copy of a face with other wires
TopoDS_Shape WithWires(const TopoDS_Shape& face, const std::vector<TopoDS_Shape>& wires);

// The faces in the result of a cut
class CutResult {
 public:
  using Made = std::function<TopTools_ListOfShape(const TopoDS_Shape& face)>;  // what has become of a face
  CutResult(const Made& made, const TopoDS_Shape& result);

  std::size_t Count() const { return static_cast<std::size_t>(faces_.Extent()); }
  std::vector<TopoDS_Shape> LeftOf(const TopoDS_Shape& face) const;  // as it is turned there

 private:
  const Made& made_;
  TopTools_IndexedMapOfShape faces_;
};

// Holes and bosses that are put into the plane faces of solids. What hangs together is a part; it hangs on the rims
// that it has in these faces.
struct PartsOnRims {
  using Part = std::uint32_t;
  using Faces = NCollection_IndexedDataMap<TopoDS_Shape, TopoDS_Shape, TopTools_ShapeMapHasher>;

  Faces filled;                                     // faces with their new rims, by the same ones without
  std::vector<std::pair<TopoDS_Shape, Part>> rims;  // {face without, what hangs there}
  std::vector<std::pair<TopoDS_Shape, Part>> faces;

  // False when a part would have to join what is apart. `inOrder`: the faces then follow each other as the kernel puts
  // them, for edges with the same faces beside them are told apart by their order; false also when one stands free.
  bool PutInto(TopoDS_Shape& solids, bool inOrder = false) const;
};

}  // namespace zox
