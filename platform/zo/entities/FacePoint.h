#pragma once

#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/handles/ZOxENTITY.h"

// Questions about how points lie to a face.
namespace zox {

// The point of the face's surface that is next to the given one, wherever the face ends.
WrgPoint3d find_point_perp(const ZOxFACE& face, const WrgPoint3d& point);

enum EInFace { E_InFace = 1, E_OnBorder = 2, E_OutsideFace = 3 };
EInFace point_in_face(const WrgPoint3d& point, const ZOxFACE& face);

// The distances along a ray at which it meets the face, from near to far.
std::vector<double> ray_test_entity(const WrgPoint3d& start, const WrgVector3d& direction, const ZOxFACE& face);

}  // namespace zox
