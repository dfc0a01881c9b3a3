#pragma once

class TopoDS_Shape;

namespace zox {

bool BoxesTouch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within);
// Whether two shapes come this near to each other. Their boxes tell for most that don't.
bool Touch(const TopoDS_Shape& a, const TopoDS_Shape& b, double within = 1e-6);

}  // namespace zox
