#pragma once

#include <string>
#include <vector>

#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/YLxLine.h"
#include "yl/feature/InputModel.h"
#include "zo/handles/ZOxENTITY.h"

class QNxArc2;
class QNxPartitionFeature;
class QNxPlane;

// The inputs of a partition: a body is cut by a plane beside a face or work plane, and posts on one half fit into holes
// of the other. Texts are expressions in the units of the document.
class PartitionData {
 public:
  struct PointData {
    WrgPoint3d point;
    UloRef<QNxArc2> arc;  // the post that stands there
  };

  explicit PartitionData(const UloRef<QNxPart>& part);
  virtual ~PartitionData() = default;

  void Keys(YLxLine& line);
  void KeepCut() { keepsCut_ = true; }  // an edit changes the posts, and how far the cut is from its base

  const std::wstring& GetOffset() const { return offset_; }
  void SetOffset(const std::wstring& text);  // moves the points, too
  const std::wstring& GetPostDiameter() const { return postDiameter_; }
  void SetPostDiameter(const std::wstring& text);
  const std::wstring& GetTolerance() const { return tolerance_; }  // how much larger the holes are: a factor
  void SetTolerance(const std::wstring& text);
  const std::wstring& GetHoleDiameter() const { return holeDiameter_; }  // a number, or empty

  // The posts stand on the cutting plane: a new base plane moves them.
  std::vector<PointData>& GetPoints() { return points_; }
  void AddPoint(const WrgPoint3d& point, const UloRef<QNxArc2>& arc) { points_.push_back({point, arc}); }

  const ZOxFACE& GetInputFace() const { return face_; }
  const UloRef<QNxPlane>& GetInputPlane() const { return plane_; }
  void SetBasePlane(const UloRef<QNxPlane>& plane);
  void SetBasePlane(const ZOxFACE& face);
  bool GetBasePlane(WrgPlane& plane) const;
  bool GetPlane(WrgPlane& plane) const;  // that cuts

  bool IsFlipped() const { return flipped_; }  // the posts stand on the front half
  void SetFlipped(bool flipped) { flipped_ = flipped; }

  bool GetKRVCustomData(GZxChangeRequest::UsageData&) const { return false; }  // tells nothing about its use

  YLX_INPUT(std::wstring, Depth, depth_);
  YLX_INPUT(std::wstring, Taper, taper_) = L"-5.00 deg";
  YLX_INPUT(UloRef<QNxPart>, Part, part_);
  YLX_INPUT(UloRef<QNxBody>, Body, body_);
  YLX_INPUT(UloRef<QNxPartitionFeature>, PartitionFeature, partition_);  // that is edited or was read
  YLX_INPUT(UloRef<QNxUnitManager>, UnitManager, units_);
  YLX_INPUT(QNxUnitComplex, LengthUnit, lengthUnit_);
  YLX_INPUT(QNxUnitComplex, AngleUnit, angleUnit_);
  YLX_INPUT(std::uint32_t, KRVUIData, usage_) = 0;  // kept for the command

 private:
  bool CalculateHoleDiameter();
  void ProjectPointsToPlane();
  void PassBase(YLxLine& line);
  void PassPoints(YLxLine& line);

  std::wstring offset_ = L"0.00";
  std::wstring postDiameter_;
  std::wstring tolerance_ = L"1.05";
  std::wstring holeDiameter_;
  std::vector<PointData> points_;
  ZOxFACE face_;
  UloRef<QNxPlane> plane_;
  bool flipped_ = false;
  bool keepsCut_ = false;
};

// The body that a partition has cut, as it was before; it is used up since.
ZOxBODY WholeBodyOf(const UloRef<QNxPartitionFeature>& partition);
