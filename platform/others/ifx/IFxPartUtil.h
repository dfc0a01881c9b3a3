#pragma once

#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxSceneDoc;
class LHxEntry;

// Leads other libraries into part documents.
class IFxPartUtil : public IFxStaticInterface {
 public:
  // The browser entries of features, and their features. False for a document that is no part.
  virtual bool GetFeatureEntries(GZxSceneDoc* document, std::vector<UloRef<LHxEntry>>& entries,
                                 UloRefVect& features) = 0;
};
