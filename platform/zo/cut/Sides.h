#pragma once

#include <NCollection_DataMap.hxx>

#include "zo/body/Kernel.h"
#include "zo/names/Naming.h"

namespace zox {

// Tells on which side of a tool a solid lies that the tool was cut into. The front of a sheet is where its normal
// points, that of a solid is its outside.
class Sides {
 public:
  template <class Operation>
  Sides(const Topology& tool, Operation& operation) : tool_(tool) {
    for (const TopoDS_Face& face : tool.Kernel().faces) {
      const TopTools_ListOfShape& pieces = operation.Modified(face);
      if (pieces.IsEmpty()) pieces_.Bind(face, face);
      for (const TopoDS_Shape& piece : pieces) pieces_.Bind(piece, piece);
    }
  }

  bool IsInFront(const TopoDS_Shape& solid) const;

 private:
  bool IsInFront(const gp_Pnt& point) const;

  const Topology& tool_;
  NCollection_DataMap<TopoDS_Shape, TopoDS_Shape, TopTools_ShapeMapHasher> pieces_;
};

// Names the pieces of a tool's faces in the result of a cut.
template <class Operation>
void NameCutFaces(const Topology& tool, Operation& operation, Naming& naming) {
  for (std::size_t i = 0; i < tool.Faces().size(); ++i) {
    const TopoDS_Face& face = tool.Kernel().faces[i];
    naming.Derive(face, tool.Faces()[i].name, EntityKind::Face);
    for (const TopoDS_Shape& piece : operation.Modified(face)) {
      naming.Derive(piece, tool.Faces()[i].name, EntityKind::Face);
    }
  }
}

}  // namespace zox
