#pragma once

class BRepAlgoAPI_BooleanOperation;
class TopoDS_Shape;

namespace zox {

// Puts the solids of a union side by side when they only touch, and in nothing but points, lines and circles. The
// kernel makes solids anew of all their faces, and may turn one inside out there. Along other curves they may as well
// run into each other: then this is false.
bool PutSideBySide(const BRepAlgoAPI_BooleanOperation& boolean, TopoDS_Shape& united);

}  // namespace zox
