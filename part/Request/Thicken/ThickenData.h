#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Request/ApproxOffset.h"
#include "Request/FaceThickness.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnit.h"

// Faces that are offset by one distance.
class ThickenFacesOffset : private FaceThickness {
 public:
  explicit ThickenFacesOffset(const UloRef<QNxPart>& part) : part_(part) {}

  const std::wstring& GetOffset() const { return text; }
  void SetOffset(const std::wstring& offset) { text = offset; }
  const std::wstring& GetOffsetName() const { return name; }  // of the parameter
  void SetOffsetName(const std::wstring& itsName) { name = itsName; }
  std::vector<ZOxFACE> GetFaces() const;
  void SetFaces(const std::vector<ZOxFACE>& picked) { faces.Set(part_, picked); }
  // The same faces as they were picked: where tells what is meant by a face that several have become.
  const SmartPtr<GZxSelectionSet>& GetSelectionSet() const { return faces.GetSelectionSet(); }
  YLX_INPUT(int, OffsetType, type_) = 0;  // kept for the dialog

 private:
  friend class ThickenData;

  UloRef<QNxPart> part_;
};

// Inputs of the thicken feature: faces or a surface that become a solid, or an offset surface.
class ThickenData : public InputModel, public ApproxOffset {
 public:
  enum EThickenDirection : int { E_Forwards, E_Backwards, E_BothWays };

  explicit ThickenData(const UloRef<QNxPart>& part);

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  // The first path that is set stays until the model is reset.
  bool SetComponentPath(const TQxScenePath& path);

  // The model owns the sets of faces.
  void AddFacesSet(ThickenFacesOffset* set) { sets_.emplace_back(set); }
  std::vector<ThickenFacesOffset*> GetThickenFacesOffsetSets() const;
  void GetAllFaces(std::vector<ZOxFACE>& faces) const;
  void ClearFacesSet();

  // A surface body that is thickened as a whole, in place of sets of faces
  bool IsSurfBody() const { return isSurface_; }
  void SetIsSurfBody(bool surface) { isSurface_ = surface; }
  const UloRef<QNxBody>& GetSurfBody() const { return surface_; }
  void SetSurfBody(const UloRef<QNxBody>& body);
  void ClearSurfBody();
  // The first offset of the process is the one that models are reset to.
  const std::wstring& GetDefaultOffset() const { return offset_; }
  void SetDefaultOffset(const std::wstring& text);

  int GetBoolOp() const { return operation_; }  // QNxOperationEnum
  void SetBoolOp(int operation) { operation_ = operation; }
  bool IsOffset() const { return operation_ == QNxOperationEnum::E_Surface; }
  bool IsPartBodyASurface() const;

  // Drives the offset of a set in direct editing, where it belongs to the whole edit.
  using Composer = std::function<HWxResult(FeatureStates& states, const ZOxFACE& face, const UloRef<QNxReal>& offset)>;
  void SetComposer(Composer composer) { composer_ = std::move(composer); }
  // The pick from which a direct edit measures the offset
  const SmartPtr<GZxSelection>& GetReferenceSel() const { return reference_; }
  void SetReferenceSel(const SmartPtr<GZxSelection>& selection);
  bool IsUseReference() const { return usesReference_; }
  void SetUseReference(bool use) { usesReference_ = use; }

  bool GetAutomaticFaceChain() const { return chain_; }
  void SetAutomaticChain(bool chain) { chain_ = chain; }
  // Kept for the dialog
  bool EditingFeature() const { return editing_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }
  bool IsExtTwoWay() const { return twoWay_; }
  void SetExtTwoWay(bool twoWay) { twoWay_ = twoWay; }

  void Reset();

  YLX_INPUT(int, ThickenDirection, side_) = E_Forwards;
  YLX_INPUT(bool, Reverse, reverse_) = false;
  YLX_INPUT(bool, VerticalFaces, upright_) = false;
  YLX_INPUT(std::vector<UloRef<QNxBody>>, BlankBodies, bodies_);
  YLX_INPUT(bool, AutomaticBlending, blends_) = true;
  YLX_INPUT(bool, ReBlend, blendsAgain_) = false;
  YLX_INPUT(std::wstring, DefaultOffsetName, offsetName_);
  YLX_INPUT(_GeomId, ReferenceId, referenceId_);

 private:
  std::vector<FaceThickness*> CountedSets() const;  // that have faces
  UloRef<QNxBody> FirstBody(FeatureStates& states) const;
  bool FitsTogether(const FeatureStates& states, const UloRef<QNxBody>& first) const;
  bool TakeOffset(FeatureStates& states) const;
  HWxResult ComposeOffsets(FeatureStates& states) const;
  bool TakeBodies(FeatureStates& states, const UloRef<QNxBody>& first) const;  // that the solid goes to
  void RegisterNew(FeatureStates& states) const;
  void Read(FeatureStates& states);

  std::vector<std::unique_ptr<ThickenFacesOffset>> sets_;
  UloRef<QNxBody> surface_;
  std::wstring offset_;
  int operation_ = QNxOperationEnum::E_Join;
  bool isSurface_ = false;
  bool chain_ = false;
  bool editing_ = false;
  bool twoWay_ = false;
  SmartPtr<GZxSelection> reference_;
  bool usesReference_ = false;
  Composer composer_;
};
