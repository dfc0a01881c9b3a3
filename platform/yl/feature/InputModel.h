#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "gz/GZxChangeRequest.h"
#include "qn/part/QNxPart.h"
#include "tq/TQxScenePath.h"
#include "yl/YLxLine.h"
#include "yl/feature/FeatureStates.h"
#include "yl/feature/PickList.h"
#include "yl/feature/Source.h"

class KVxPartNode;

// A value of an input model with its getter and setter:
//   YLX_INPUT(std::wstring, Distance, distance_) = L"1 cm";
#define YLX_INPUT(Type, Name, member)                                           \
 public:                                                                        \
  const std::type_identity_t<Type>& Get##Name() const { return member; }        \
  void Set##Name(const std::type_identity_t<Type>& value) { (member) = value; } \
                                                                                \
 private:                                                                       \
  Type member

// The inputs of one kind of feature. A dialog fills the model and gives it to the request that makes or changes the
// feature; the request that reads a feature fills it for the dialog. Two lists say all that the frame needs to know:
//
//   void CombineData::Keys(YLxLine& line, bool creates) {  // on a transcript line, written and read
//     line(L"Blank Body", blank_);
//     …
//   void CombineData::States(FeatureStates& states) {      // of the feature: made, changed and read
//     states.Body(0, blank_);
//     …
class InputModel {
 public:
  virtual ~InputModel() = default;

  virtual void Keys(YLxLine& line, bool creates) = 0;
  virtual void States(FeatureStates& states) = 0;

  // The feature before it has states; a kind with a class of its own makes that.
  virtual UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const {
    return QNx::Make<QNxFeature>(part_->GetFragment(), made, -2);
  }
  // Requests that make what the feature is made from: a profile, a path. They run before the feature is made, and
  // write their lines first. Those of its sources are found in the list of keys.
  virtual YLxLine::Requests GetRequestsBefore() {
    return YLxLine::RequestsIn([this](YLxLine& line) { Keys(line, !feature_); });
  }
  // Positions of the parameters that an edit writes into the table of a part family.
  virtual std::vector<std::size_t> GetFamilyParameters() const { return {}; }

  void SetContainingPart(const UloRef<QNxPart>& part) { part_ = part; }
  const UloRef<QNxPart>& GetContainingPart() const { return part_; }
  void SetFragment(const UloRef<QNxFragment>& fragment) { fragment_ = fragment; }
  UloRef<QNxFragment> GetFragment() const { return fragment_ || !part_ ? fragment_ : part_->GetFragment(); }
  void SetPartNode(const UloRef<KVxPartNode>& node) { partNode_ = node; }
  const UloRef<KVxPartNode>& GetPartNode() const { return partNode_; }
  void SetComponentPath(const TQxScenePath& path) { componentPath_ = path; }
  const TQxScenePath& GetComponentPath() const { return componentPath_; }

  // The feature that is edited or was read; null for a new one.
  void SetFeature(const UloRef<QNxFeature>& feature) { feature_ = feature; }
  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  void SetFeatureName(const std::wstring& name) { featureName_ = name; }
  const std::wstring& GetFeatureName() const { return featureName_; }

 protected:
  explicit InputModel(const UloRef<QNxPart>& part = {}) : part_(part) {}
  InputModel(const InputModel&) = default;
  InputModel& operator=(const InputModel&) = default;

 private:
  UloRef<QNxPart> part_;
  UloRef<QNxFragment> fragment_;
  UloRef<KVxPartNode> partNode_;
  TQxScenePath componentPath_;
  UloRef<QNxFeature> feature_;
  std::wstring featureName_;
};
