#pragma once

#include <cstdint>
#include <vector>

#include "hwx/IFxInterface.h"

class HWxGUID;
class UloSegment;
class ZOxBODY;

// The modeler's bodies of a part document, by their node ids. An unknown one is empty.
class IFxBody : public IFxInterface {
 public:
  virtual ZOxBODY GetCurrentBody(uint32_t body) = 0;
  // Where the flat pattern has its bodies, and where they are shown; null without one.
  virtual UloSegment* GetFlatPatternBrepSegment() = 0;
  virtual UloSegment* GetFlatPatternGraphicsSegment() = 0;
  virtual ZOxBODY GetFlatPatternBody(uint32_t body) = 0;
  virtual ZOxBODY GetFlatPatternSolidBody() = 0;  // the first

  virtual void GetSolidBodyIds(std::vector<uint32_t>& bodies) = 0;  // appends
  // The body as a representation has it; no id: its solid body. A null GUID becomes that of the active representation.
  virtual ZOxBODY GetBodyForRepresentation(HWxGUID* representation, const uint32_t* body) = 0;
  // Without volume. That of a solid that lost faces is open, and counts as empty when it is asked for.
  virtual bool IsBodyEmpty(const ZOxBODY& body, bool acceptOpenSolid) = 0;
};
