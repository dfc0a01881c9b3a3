#pragma once

#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxFeature;
class QNxPart;
class YLxCommandCtx;
class ZOxBODY;

// The mode in which imported surfaces are repaired.
class IFxSurfaceRepairEnvr : public IFxInterface {
 public:
  using Bodies = std::vector<ZOxBODY>;

  virtual YLxCommandCtx* GetSurfaceRepairCtx(bool create) = 0;
  virtual bool IsActive() = 0;
  // Bodies of a feature were changed: their faults are forgotten, and found out anew. Nothing while the mode is off.
  virtual void InvalidAnalystData(const UloRef<QNxFeature>& feature, const Bodies& bodies) = 0;
  virtual void UpdateAnalystData(const UloRef<QNxFeature>& feature, const Bodies& bodies, bool) = 0;
  // Whether the stored body of the part is free for its next feature.
  virtual bool IsBodyReusable(const UloRef<QNxPart>& part) = 0;
};
