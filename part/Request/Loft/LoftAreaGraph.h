#pragma once

#include <memory>
#include <string>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "wrg/WrgPoint3d.h"
#include "yl/feature/InputModel.h"
#include "zo/loft/LoftPreview.h"

class LoftData;
class LoftSet;

// A place on the centre line, and the area that the loft has there: a driving point imposes it, others only tell. One
// stands at each section, the others are placed by a distance from the first section or by a share of the way to the
// last one. Texts are expressions; lengths and areas have centimetres unless the units of the document are asked for.
class LoftAreaGraphCLPoint {
 public:
  LoftAreaGraphCLPoint() = default;
  explicit LoftAreaGraphCLPoint(LoftData* owner, const LoftSet* section = nullptr) : owner_(owner), set_(section) {}

  void Keys(YLxLine& line);
  void States(FeatureStates& own);
  void SetOwner(LoftData* owner) { owner_ = owner; }

  const LoftSet* GetLoftSet() const { return set_; }
  void SetLoftSet(const LoftSet* section) { set_ = section; }
  bool IsSectionPoint() const { return section_ >= 0; }

  // A value that changes takes along what follows from it; with `update` the loft follows, too.
  const std::wstring& GetParamValue() const { return share_; }
  void SetParamValue(const std::wstring& text, bool update);
  std::wstring GetDistValue(bool inCurrentUnits) const;
  void SetDistValue(const std::wstring& text, bool update);
  const std::wstring& GetScaleValue() const { return scale_; }
  void SetScaleValue(const std::wstring& text, bool update);
  std::wstring GetCurrentAreaValue(bool inCurrentUnits) const;
  void SetCurrentAreaValue(const std::wstring& text, bool update);
  const std::wstring& GetOriginalAreaValue() const { return original_; }  // that the loft has by itself
  bool SetOriginalAreaValue(const std::wstring& text);                    // whether it is another one
  bool IsCurrentAreaInvalid() const;                                      // the loft has none there

  bool IsDriving() const { return drives_; }
  bool SetDriving(bool driving, bool update);
  bool CanBeDriving() const;  // a section that leads the sides away has its own area

  bool IsLocationByParam() const { return byShare_; }
  void SetLocationByParam(bool byParam) { byShare_ = byParam; }
  bool IsAreaByScale() const { return byScale_; }
  void SetAreaByScale(bool byScale) { byScale_ = byScale; }
  bool IsPointInvalid() const { return isOff_; }  // beyond the ends of the loft
  void SetPointInvalid(bool invalid) { isOff_ = invalid; }

  // The texts that the other values would have, for the dialog
  void GetAreaOnScaleChange(const std::wstring& scale, std::wstring& area) const;
  void GetScaleOnAreaChange(const std::wstring& area, double& scale) const;
  void GetDistanceOnParamChange(const std::wstring& share, std::wstring& distance) const;
  void GetParamOnDistanceChange(const std::wstring& distance, double& share) const;

  // Between the point and the loft
  zox::LoftPlace GetPlace() const;
  bool GetArea(zox::LoftArea& area) const;  // that it imposes
  void Follow(const zox::LoftStation& station);
  const zox::TopologyPtr& GetPreviewCurves() const { return outline_; }

  YLX_INPUT(int, SectionIndex, section_) = -1;
  YLX_INPUT(std::wstring, Name, name_);
  YLX_INPUT(WrgPoint3d, Point, point_);
  YLX_INPUT(std::wstring, ParametricDistanceName, shareName_);
  YLX_INPUT(std::wstring, AbsoluteDistanceName, distanceName_);
  YLX_INPUT(std::wstring, AreaName, areaName_);
  YLX_INPUT(std::wstring, ScaleName, scaleName_);

  void TakeArea(FeatureStates& own);
  void ScaleArea();  // to the natural one

  LoftData* owner_ = nullptr;
  const LoftSet* set_ = nullptr;
  std::wstring share_ = L"0.000000", distance_ = L"0.000000", scale_ = L"0.000000";
  std::wstring original_ = L"0.000000", current_ = L"0.000000";
  bool byShare_ = true, byScale_ = false, drives_ = true, isOff_ = false;
  zox::TopologyPtr outline_;
};

// The points along the centre line: those of the sections in their order, then the placed ones
class LoftAreaGraphCLGuide {
 public:
  using Points = std::vector<std::unique_ptr<LoftAreaGraphCLPoint>>;

  explicit LoftAreaGraphCLGuide(LoftData* owner) : owner_(owner) {}

  Points& GetPoints() { return points_; }
  // Named after its place; -1 is none of a section.
  LoftAreaGraphCLPoint* AddPoint(std::unique_ptr<LoftAreaGraphCLPoint> point, int section);
  void ClearPoints() { points_.clear(); }
  // The point with an index among all, or among the placed ones; null when there is none.
  LoftAreaGraphCLPoint* GetPoint(int index, bool isPlaced) const;
  LoftAreaGraphCLPoint* FindPoint(const LoftSet* section) const;
  std::size_t GetPointsSize() const { return points_.size(); }
  std::size_t GetSelectedSectionPointsSize() const;
  bool RemovePlacedSectionPoint(int index);
  bool RemoveSelectedSectionPoint(int index);
  void SortSectionPoints();
  void NameEnds(std::size_t sections);  // after one came or went: so many are left
  void NameLast(std::size_t sections);  // after they moved

  // Takes the places and areas of the loft that was previewed last
  bool Follow(zox::LoftForm& loft);
  double GetParametrizedLength() const { return length_; }  // below zero before there is one
  bool IsValidPoint(const WrgPoint3d& point, double& share, double& distance) const;

  const SmartPtr<GZxSelectionSet>& GetInternalPointSelectionSet() const { return picks_; }

  YLX_INPUT(std::wstring, StartProfileName, startName_);
  YLX_INPUT(std::wstring, EndProfileName, endName_);
  YLX_INPUT(std::wstring, CLGuideName, name_);

  LoftData* owner_;
  Points points_;
  SmartPtr<GZxSelectionSet> picks_{new GZxSelectionSet};
  int nextNumber_ = 1;
  double length_ = -1;
};
