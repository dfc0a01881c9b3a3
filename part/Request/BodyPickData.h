#pragma once

#include "yl/feature/InputModel.h"

// Inputs of features that work on whole bodies, which the user picks one by one or all at once.
class BodyPickData : public InputModel {
 public:
  ~BodyPickData() override { picks_->RemoveAll(); }

  bool SetComponentPath(const TQxScenePath& path);  // false: there is one, which stays
  bool EditingFeature() const { return editing_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }

  // The first feature that left the body with a shape.
  static UloRef<QNxFeature> MakerOf(const UloRef<QNxBody>& body);

 protected:
  explicit BodyPickData(const UloRef<QNxPart>& part) : InputModel(part) {}
  BodyPickData(const BodyPickData&) = default;
  BodyPickData& operator=(const BodyPickData&) = default;

  void Reset();
  const SmartPtr<GZxSelectionSet>& Picks() const { return picks_; }
  // Shows a stored body as the user would have picked it.
  SmartPtr<GZxSelection> PickBody(const UloRef<QNxBody>& body) const;
  // Whether a command that takes all bodies takes this one, which the feature makes.
  static bool IsTakenWithAll(const UloRef<QNxBody>& body, const UloRef<QNxFeature>& maker, const UloRef<QNxPart>& part);

 private:
  SmartPtr<GZxSelectionSet> picks_{new GZxSelectionSet};  // copies share it
  bool editing_ = false;
};
