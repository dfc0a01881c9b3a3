#pragma once

#include "hwx/IFxInterface.h"

class LHxEntry;

// Tells the entries of a sheet-metal part apart: the document's, the folded model's and the flat pattern's.
class IFxSheetMetalPartEntry : public IFxStaticInterface {
 public:
  virtual bool HasRepresentationEntries(const LHxEntry* entry) = 0;  // the folded model and a flat pattern below it
  virtual bool IsFoldedPartEntry(const LHxEntry* entry) = 0;
  virtual bool IsFoldedRepresentationEntry(const LHxEntry* entry) = 0;
};
