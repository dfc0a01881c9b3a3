#pragma once

#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <optional>
#include <span>

#include "zo/cut/AlikeTools.h"
#include "zo/cut/Operations.h"

namespace zox {

// One cut by the kernel with all tools at once. It is asked for its history as the kernel's own operations are.
class Cutting {
 public:
  HWxResult Run(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);

  const TopoDS_Shape& Shape() const { return shape_; }
  bool IsDeleted(const TopoDS_Shape& shape);
  TopTools_ListOfShape Modified(const TopoDS_Shape& shape);
  TopTools_ListOfShape Images(const TopoDS_Shape& face);  // also a face that is as it was

 private:
  HWxResult CutAlike(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);
  HWxResult Build(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools);

  std::optional<BRepAlgoAPI_BooleanOperation> boolean_;
  AlikeTools::Now copies_;
  TopoDS_Shape shape_;
};

}  // namespace zox
