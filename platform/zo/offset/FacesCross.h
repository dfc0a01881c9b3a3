#pragma once

class TopoDS_Shape;

namespace zox {

// Whether faces run through each other anywhere. Those that lie so far apart must be told from each other: too near
// ones always seem sound.
bool FacesCross(const TopoDS_Shape& faces, double apart = 1e100);

}  // namespace zox
