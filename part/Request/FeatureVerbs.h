#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloIDed.h"

class QNxBody;
class QNxBodyStateSet;
class QNxFeature;
class QNxMatchedBody;
class QNxPart;

// The steps of which the making and the editing of features consist.
namespace FeatureVerbs {
// States that name bodies as the feature finds them.
UloRef<QNxMatchedBody> NameBody(const UloRef<QNxFeature>& feature, const UloRef<QNxBody>& body);
UloRef<QNxBodyStateSet> NameBodies(const UloRef<QNxFeature>& feature, const std::vector<UloRef<QNxBody>>& bodies);

// Shows or hides the bodies that have a scene node.
void Show(const std::vector<UloRef<QNxBody>>& bodies, bool visible);
// The part's scene node draws the part anew.
void RedrawPart(const UloRef<QNxPart>& part);

// The body manager keeps account of which feature works on which bodies. An edit takes the lists before it changes
// the feature, and reports with them afterwards.
void TellBodyManager(const UloRef<QNxFeature>& feature);
class BodiesBeforeEdit {
 public:
  explicit BodiesBeforeEdit(const UloRef<QNxFeature>& feature);
  void TellBodyManager() const;

 private:
  UloRef<QNxFeature> feature_;
  std::vector<UloRef<QNxBody>> inputs_;
  std::vector<UloRef<QNxBody>> outputs_;
};
}  // namespace FeatureVerbs
