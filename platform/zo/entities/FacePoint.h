#pragma once

#include <vector>

#include "wrg/WrgPoint3d.h"
#include "zo/handles/ZOxENTITY.h"

// How points lie to a face.
namespace zox {

// The point of its surface that is next to this one, wherever the face ends.
WrgPoint3d find_point_perp(const ZOxFACE& face, const WrgPoint3d& point);

enum EInFace { E_InFace = 1, E_OnBorder = 2, E_OutsideFace = 3 };
EInFace point_in_face(const WrgPoint3d& point, const ZOxFACE& face);

// How far along a ray it meets the face, from near to far.
std::vector<double> ray_test_entity(const WrgPoint3d& start, const WrgVector3d& direction, const ZOxFACE& face);

}  // namespace zox
