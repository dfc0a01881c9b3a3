#pragma once

#include "zo/handles/ZOxENTITY.h"

// Fillets that can be made anew, and the radii of round faces. A null or vanished face gives false or 0.
namespace zox {

// Whether a fillet rounds an outer edge or an inner one
enum EReblend_Convexity : int { E_NoReblend, E_ReblendConvex, E_ReblendConcave };

// Tell fillets with one radius throughout, with a changing one, or with either.
bool IsReblendFaceForRadius(const ZOxFACE& face, double& radius, EReblend_Convexity& convexity);
bool IsReblendFaceForVariableRadius(const ZOxFACE& face);
bool IsReblendFace(const ZOxFACE& face);

double get_cylinder_radius(const ZOxFACE& face);
bool IsInnerCylinder(const ZOxFACE& face);  // the wall of a hole

}  // namespace zox
