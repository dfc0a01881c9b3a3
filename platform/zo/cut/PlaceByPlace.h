#pragma once

#include <NCollection_DataMap.hxx>
#include <NCollection_IndexedMap.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <unordered_map>

#include "zo/cut/AlikeTools.h"
#include "zo/cut/MetFace.h"
#include "zo/cut/Operations.h"

namespace zox {

// Solids that many tools cut, a few neighbours at a time. For each tool that meets a face the kernel walks along all
// edges of that, so it only gets what the tools come near: holes and bosses elsewhere in a plane face are left out,
// with all that hangs on them.
class PlaceByPlace {
 public:
  PlaceByPlace(EBoolean operation, const TopoDS_Shape& solids);

  // A solid that tools come near, as far as it has to be there for them
  struct Place {
    TopoDS_Shape solid;
    std::vector<TopologyPtr> tools{};
    std::vector<std::pair<std::size_t, TopoDS_Shape>> faces{};  // {number, the face as it is there}
  };
  // Each is false when the solids have to be cut whole.
  bool Find(std::span<const TopologyPtr> tools, std::vector<Place>& places);
  // Takes over what the tools have made of a place. `made` answers what has become of a face.
  bool Take(const Place& place, const CutResult::Made& made, const TopoDS_Shape& result);
  // The solids as they are in the end; `now` gets what has become of all faces.
  TopoDS_Shape Finish(AlikeTools::Now& now) const;

 private:
  using Wire = MetFace::Wire;
  struct Face {
    MetFace met;
    std::vector<int> sources;  // the faces of which it is a piece
    bool isGone = false;
  };
  class Reach;

  void Add(const MetFace& face, std::vector<int> sources);
  void Remove(std::size_t face);
  bool Replace(std::size_t old, const TopoDS_Shape& there, const std::vector<TopoDS_Shape>& pieces);
  std::vector<Place> Places(const Reach& reach) const;
  bool IsOutside(const TopologyPtr& tool) const;

  EBoolean operation_;
  TopoDS_Shape solids_;  // as they were
  std::vector<Face> faces_;
  std::size_t count_ = 0;  // of those that are there
  NCollection_IndexedMap<TopoDS_Shape, TopTools_ShapeMapHasher> sources_;
  std::unordered_map<const Wire*, std::size_t> faceOf_;
  NCollection_DataMap<TopoDS_Shape, std::vector<const Wire*>, TopTools_ShapeMapHasher> at_;  // by vertex
};

}  // namespace zox
