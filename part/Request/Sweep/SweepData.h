#pragma once

#include <string>
#include <vector>

#include "qn/units/QNxEnum.h"
#include "yl/feature/InputModel.h"
#include "yl/feature/Source.h"
#include "yl/feature/WireRequests.h"

// Inputs of a sweep: a profile that goes along a path.
//   [{…}#1] Create Sweep | Profile = UloRef 15.1 | Path = UloRef 18.1 | Operation = Int 1 |;
class SweepData : public InputModel {
 public:
  using Curves = Source<QNxWireDriver, WireRequest>;

  explicit SweepData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  Curves& GetProfile() { return profile_; }
  Curves& GetPath() { return path_; }
  Curves& GetRail() { return rail_; }  // to which a side of the profile points, and up to which it reaches

  YLX_INPUT(int, Operation, operation_) = QNxOperationEnum::E_Base;
  YLX_INPUT(bool, Parallel, parallel_) = false;  // the profile keeps its direction
  YLX_INPUT(std::wstring, TaperAngle, taper_) = L"0 deg";
  YLX_INPUT(std::wstring, TwistAngle, twist_) = L"0 deg";
  // The bodies that the solid is joined to or cut from; none for a new body.
  YLX_INPUT(std::vector<UloRef<QNxBody>>, BlankBodies, bodies_);

 private:
  Curves profile_, path_, rail_;
};
