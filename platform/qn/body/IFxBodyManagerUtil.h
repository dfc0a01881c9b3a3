#pragma once

#include <cstdint>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxBody;
class QNxComputeContext;
class QNxFeature;
class QNxPart;
class QNxSketch;

// Keeps the body managers of parts up to date and answers what becomes of bodies.
class IFxBodyManagerUtil : public IFxStaticInterface {
 public:
  using Bodies = std::vector<UloRef<QNxBody>>;

  // Takes a new feature in: told after its states are set, before the part is updated.
  virtual void FeatureCreated(const UloRef<QNxFeature>& feature) = 0;
  // Takes an edit in, with the two body lists of IFxFeatExtLibUtil from before it.
  virtual void FeatureEdited(const UloRef<QNxFeature>& feature, const Bodies& inputs, const Bodies& outputs) = 0;
  virtual void PartChanged(const UloRef<QNxPart>& part) = 0;
  virtual void PartUpdated(const UloRef<QNxPart>& part, const QNxComputeContext& update) = 0;  // told by each update
  virtual void SketchAdded(const UloRef<QNxSketch>& sketch) = 0;

  virtual bool IsConsumed(const UloRef<QNxPart>& part, std::uint32_t body) = 0;  // a feature has used it up
  virtual bool IsDisplayed(const UloRef<QNxBody>& body) = 0;
  virtual void ListBodies(const UloRef<QNxPart>& part, Bodies& bodies) = 0;
};
