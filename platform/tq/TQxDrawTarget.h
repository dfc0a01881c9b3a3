#pragma once

#include <cstdint>
#include <vector>

#include "tq/HQxValues.h"
#include "wrg/WrgMatrix3d.h"
#include "wrg/WrgPoint3d.h"

// Canvas on which items of display lists draw. The program that shows documents has one.
class TQxDrawTarget {
 public:
  virtual ~TQxDrawTarget() = default;

  virtual void SetState(std::uint32_t state) = 0;             // E_OwnShape around shapes that an item draws by itself
  virtual double GetScale(double length, int = 0) const = 0;  // how long this length is shown at present
  virtual const WrgMatrix3d& GetModelMatrix() const = 0;
  virtual void SetModelMatrix(const WrgMatrix3d& matrix) = 0;
  // Solid surfaces are drawn from the front, in the nearest part of the depth.
  virtual void SetSurfaceStrategy(bool visibleOnly, double frontLayer) = 0;
  // Triangles about the first point, between each of the others and the next.
  virtual void DrawFan(const std::vector<WrgPoint3d>& points, const std::vector<HQxVector3f>& normals) = 0;

  enum EState : std::uint32_t { E_Usual = 0, E_OwnShape = 58 };
};
