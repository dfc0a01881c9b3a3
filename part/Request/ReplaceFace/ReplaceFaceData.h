#pragma once

#include "qn/sketch/QNxGeometry3.h"
#include "yl/feature/InputModel.h"

// Inputs of the feature that puts another surface in the place of faces of a body: faces of any body of the part, or a
// work plane.
class ReplaceFaceData : public InputModel {
 public:
  explicit ReplaceFaceData(const UloRef<QNxPart>& part = {}) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;

  void Initialize();  // forgets all but the feature, the part too

  UloRef<QNxPart> GetPart() const { return GetContainingPart(); }
  void SetPart(const UloRef<QNxPart>& part) { SetContainingPart(part); }

  // The faces and planes of the request, lists that the caller fills
  std::vector<ZOxFACE>& GetNewFaces() { return newFaces_; }
  std::vector<ZOxFACE>& GetExistingFaces() { return existingFaces_; }
  std::vector<UloRef<QNxPlane>>& GetNewPlanes() { return newPlanes_; }
  // How faces of the lists were picked, if somebody did: where tells what is meant by a face that several have become.
  const SmartPtr<GZxSelectionSet>& GetNewFaceSelectionSet() const { return newPicks_.GetSelectionSet(); }
  const SmartPtr<GZxSelectionSet>& GetExistingFaceSelectionSet() const { return existingPicks_.GetSelectionSet(); }

  int EditingFeature() const { return editing_; }
  void SetEditingFeature(int editing) { editing_ = editing; }

  YLX_INPUT(UloRef<QNxBody>, BlankBody, blank_);  // whose faces are replaced
  YLX_INPUT(int, AutoFaceChain, autoFaceChain_) = 0;
  YLX_INPUT(int, AutoBlend, autoBlend_) = 0;
  YLX_INPUT(UloRef<KVxPartNode>, SurrogatePartNode, surrogatePartNode_);
  YLX_INPUT(TQxScenePath, SurrogateScenePath, surrogateScenePath_);

 private:
  void PassNewFaces(YLxLine& line, bool creates);
  void PassNewPlanes(YLxLine& line);
  void FindFaces(YLxLine& line);
  void TakePicks();

  std::vector<ZOxFACE> newFaces_;
  std::vector<ZOxFACE> existingFaces_;
  std::vector<UloRef<QNxPlane>> newPlanes_;
  int editing_ = 0;
  // The faces as lines and features name them. An edit that is replayed has only the names until the part is rolled
  // back.
  PickList newPicks_{zox::EntityKind::Face};
  PickList existingPicks_{zox::EntityKind::Face};
  std::vector<UloRef<QNxBody>> owners_;  // of the new faces
};
