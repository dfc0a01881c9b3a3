#pragma once

class TopoDS_Shape;

namespace zox {

// Whether faces run through each other anywhere. `apart` is how far those lie from each other that must not: when that
// is too little to be told at their size, the answer is no.
bool FacesCross(const TopoDS_Shape& faces, double apart = 1e100);

}  // namespace zox
