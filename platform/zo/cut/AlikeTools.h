#pragma once

#include <NCollection_DataMap.hxx>
#include <TopLoc_Location.hxx>
#include <span>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/cut/Rims.h"

namespace zox {

// Makes cuts with many equal tools quick, such as the holes of a perforated plate. Two of them find the same where the
// same plane faces go through the space around each, and no edge or other tool lies in it. Then the kernel cuts with
// one, the first, and what that has made is copied to the others.
class AlikeTools {
 public:
  AlikeTools(const TopoDS_Shape& solids, std::span<const TopologyPtr> tools);

  bool AreNone() const { return followers_.empty(); }
  const std::vector<TopologyPtr>& ToCut() const { return toCut_; }  // those that the kernel has to use

  // Adds what the other tools make to the result of the cut. `made` answers what has become of a face there; `now` gets
  // what has become of the faces of these tools and of those that they meet. False when something is unusual.
  using Now = NCollection_DataMap<TopoDS_Shape, TopTools_ListOfShape, TopTools_ShapeMapHasher>;
  bool Complete(const CutResult::Made& made, TopoDS_Shape& result, Now& now) const;

 private:
  struct Follower {
    TopologyPtr tool, first;
    TopLoc_Location move;                    // from the first to this one
    std::vector<TopoDS_Face> met, firstMet;  // the faces that go through the space around each, in the same order
  };

  std::vector<TopologyPtr> toCut_;
  std::vector<Follower> followers_;  // by their first
};

}  // namespace zox
