/*
 * Reads and rebuilds the wires of faces, finds which faces a cut has left, and puts faces with new
 * rims back into solids. PutInto builds new shells in which filled faces replace the old ones,
 * uses the rims to find the shell of each part, adds the part's faces there and wraps the shells
 * into solids again.
 */
#include "zo/cut/Rims.h"

#include <BRep_Builder.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <unordered_map>

#include "zo/body/Kernel.h"

namespace zox {

std::vector<TopoDS_Shape> WiresOf(const TopoDS_Shape& face) {
  std::vector<TopoDS_Shape> wires;
  for (TopoDS_Iterator wire(face); wire.More(); wire.Next()) wires.push_back(wire.Value());
  return wires;
}

// Expects wires as WiresOf gives them, with the face's orientation worked in. For a reversed face
// they are turned back before they go into the forward copy, and turning the copy at the end
// restores how they are seen.
TopoDS_Shape WithWires(const TopoDS_Shape& face, const std::vector<TopoDS_Shape>& wires) {
  TopoDS_Shape copy = face.EmptyCopied();
  copy.Orientation(TopAbs_FORWARD);
  const bool isReversed = face.Orientation() == TopAbs_REVERSED;
  BRep_Builder builder;
  for (const TopoDS_Shape& wire : wires) builder.Add(copy, isReversed ? wire.Reversed() : wire);
  return copy.Oriented(face.Orientation());
}

// Only a reference to `made` is kept, so the function must outlive this object.
CutResult::CutResult(const Made& made, const TopoDS_Shape& result) : made_(made) {
  TopExp::MapShapes(result, TopAbs_FACE, faces_);
}

std::vector<TopoDS_Shape> CutResult::LeftOf(const TopoDS_Shape& face) const {
  std::vector<TopoDS_Shape> left;
  for (const TopoDS_Shape& image : made_(face)) {
    // The map finds a face whichever way it is turned, and 0 means that it is not in the result.
    // The map's own face is returned, since the image may be turned differently.
    if (const int found = faces_.FindIndex(image)) left.push_back(faces_(found));
  }
  return left;
}

bool PartsOnRims::PutInto(TopoDS_Shape& solids, bool inOrder) const {
  TopTools_DataMapOfShapeInteger shellOf;
  std::vector<TopoDS_Shell> shells;
  // Running totals: solids with two shells and one shell give 2 and 3.
  std::vector<std::size_t> ends;  // of the shells of each solid
  BRep_Builder builder;
  for (TopExp_Explorer solid(solids, TopAbs_SOLID); solid.More(); solid.Next()) {
    for (TopoDS_Iterator old(solid.Current()); old.More(); old.Next()) {
      if (old.Value().ShapeType() != TopAbs_SHELL) return false;
      builder.MakeShell(shells.emplace_back());
      for (TopoDS_Iterator face(old.Value()); face.More(); face.Next()) {
        const TopoDS_Shape* now = filled.Seek(face.Value());
        if (now) shellOf.Bind(face.Value(), static_cast<int>(shells.size()) - 1);
        // A filled face is found whichever way it is turned, so it has to take over the
        // orientation that the old one has in this shell.
        builder.Add(shells.back(), now ? now->Oriented(face.Value().Orientation()) : face.Value());
      }
    }
    ends.push_back(shells.size());
  }
  // A part that hangs on two faces may join what the cut has left apart.
  std::unordered_map<Part, int> shellOfPart;
  for (const auto& [face, part] : rims) {
    const int* shell = shellOf.Seek(face);
    // emplace keeps the first shell of a part: with rims in shells 0 and 2 it still answers 0,
    // which differs from 2, so the part is refused. Several rims in one shell are fine.
    if (!shell || shellOfPart.emplace(part, *shell).first->second != *shell) return false;
  }
  for (const auto& [face, part] : faces) {
    const auto shell = shellOfPart.find(part);
    if (shell == shellOfPart.end()) return false;
    builder.Add(shells[static_cast<std::size_t>(shell->second)], face);
  }
  TopoDS_Compound all;
  builder.MakeCompound(all);
  TopoDS_Solid solid;
  for (std::size_t first = 0; const std::size_t end : ends) {
    builder.MakeSolid(solid);
    for (; first < end; ++first) {
      if (inOrder) {
        const std::vector<TopoDS_Shell> whole = ShellsOf(shells[first]);
        if (whole.size() != 1) return false;
        shells[first] = whole.front();
      }
      shells[first].Closed(true);
      builder.Add(solid, shells[first]);
    }
    builder.Add(all, solid);
  }
  // `solids` is set only here, so it stays as it was whenever false is returned. One solid comes
  // back bare, any other number in a compound.
  solids = ends.size() == 1 ? TopoDS_Shape(solid) : TopoDS_Shape(all);
  return true;
}

}  // namespace zox
