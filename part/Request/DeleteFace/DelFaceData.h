#pragma once

#include "yl/feature/InputModel.h"

// Inputs of the feature that deletes faces of a body: single ones, with or without healing the gap, or whole lumps and
// voids.
class DelFaceData : public InputModel {
 public:
  explicit DelFaceData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  UloRef<QNxFeature> MakeFeature(const UloRef<QNxTemplate>& made) const override;

  // The first path that is set stays until the model is reset.
  bool SetComponentPath(const TQxScenePath& path);
  const SmartPtr<GZxSelectionSet>& GetDelFacesSelectionSet() const { return faces_.GetSelectionSet(); }
  void AddFace(const ZOxFACE& face);
  // Adds the faces of a picked face's lump to the picks, or takes them away; those of a void when it bounds one.
  void PropagateToLump(const SmartPtr<GZxSelection>& pick, const SmartPtr<GZxSelectionSet>& picks, bool add) const;
  void Reset();

  bool EditingFeature() const { return editing_; }  // kept for the dialog
  void SetEditingFeature(bool editing) { editing_ = editing; }

  YLX_INPUT(bool, Heal, heal_) = false;
  YLX_INPUT(bool, DeleteLump, wholeLumps_) = false;
  YLX_INPUT(UloRef<QNxBody>, InputBody, body_);  // null: that of the first face

 private:
  PickList faces_{zox::EntityKind::Face};
  bool editing_ = false;
};
