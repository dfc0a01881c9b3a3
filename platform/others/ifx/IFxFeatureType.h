#pragma once

#include <cstdint>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxComponent;
class QNxFeature;
class ZOxBrepFeature;
struct XTxFeatureTag;

// Finds features by their tags. A tag that leads into derived components is followed into their documents.
class IFxFeatureType : public IFxInterface {
 public:
  // The numbers of IFxFeatExtLibUtil, for each level; false, with the leading levels that are known, when one is
  // missing.
  virtual bool GetFeatureTypes(const XTxFeatureTag& tag, std::vector<std::uint16_t>& types) = 0;
  // The feature with the tag; null for a feature of another type.
  virtual UloRef<QNxFeature> GetFeatureFromTag(const XTxFeatureTag& tag, std::uint16_t type) = 0;
  // The feature as the modeler has it at this moment, null for none. It holds until the next call.
  virtual ZOxBrepFeature* GetBrepFeature(const XTxFeatureTag& tag) = 0;
  // The component that really has the feature, and the tag in there.
  virtual bool ResolveFeatureTag(const UloRef<QNxComponent>& component, const XTxFeatureTag& tag,
                                 UloRef<QNxComponent>& holder, XTxFeatureTag& inside) = 0;
  virtual bool IsSameFeatureTag(const XTxFeatureTag& tag, const XTxFeatureTag& other) = 0;
};
