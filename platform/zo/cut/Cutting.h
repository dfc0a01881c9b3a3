#pragma once

#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <optional>
#include <span>

#include "zo/cut/AlikeTools.h"
#include "zo/cut/Operations.h"

namespace zox {

// A cut with all tools at once. It is asked for its history as the kernel's own operations are.
class Cutting {
 public:
  // How far the work may be divided: after a cut place by place nobody knows what has become of edges.
  enum class Divided { No, ByTool, ByPlace };
  explicit Cutting(Divided divided = Divided::ByPlace) : divided_(divided) {}

  HWxResult Run(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);

  // How far that may be for a body, of whose edges some hold faces apart
  static Divided MostFor(const Topology& blank) {
    return blank.GetMarks().Has(Mark::NoMerge) ? Divided::ByTool : Divided::ByPlace;
  }
  bool IsDivided() const { return !now_.IsEmpty(); }

  const TopoDS_Shape& Shape() const { return shape_; }
  bool IsDeleted(const TopoDS_Shape& shape);
  TopTools_ListOfShape Modified(const TopoDS_Shape& shape);
  TopTools_ListOfShape Images(const TopoDS_Shape& face);  // also a face that is as it was

 private:
  HWxResult CutAlike(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);
  HWxResult CutEach(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);
  HWxResult CutByPlace(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);
  HWxResult Build(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);

  Divided divided_;
  std::optional<BRepAlgoAPI_BooleanOperation> boolean_;
  AlikeTools::Now now_;  // what has become of faces, where the boolean doesn't know it
  TopoDS_Shape shape_;
};

}  // namespace zox
