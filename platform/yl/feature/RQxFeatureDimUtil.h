#pragma once

#include "qn/feature/QNxFeatureStates.h"
#include "qn/node/QNxAttributes.h"

class QNxChamferTypeEnum;
class QNxPattern;
class QNxReal;

// The dimensions that features show: each of these adds one for every parameter that is set.
class RQxFeatureDimUtil {
 public:
  enum EType : std::uint32_t { E_Length = 0, E_Angle = 1 };
  using Real = UloRef<QNxReal>;
  using Dimensions = UloRef<QNxFeatureDimInfoState>;

  static void CreateFilletDimStates(const UloRef<QNxEdgeRadSet>& radii, const UloRef<QNxEdgePointSet>& points,
                                    const Dimensions& state);
  static void CreateChamferDimStates(const Real& distance, const Real& second, const UloRef<QNxChamferTypeEnum>& type,
                                     const Dimensions& state);
  static void CreateShellDimStates(const UloRef<QNxThicknessOverrideSet>& overrides, const Real& thickness,
                                   const Dimensions& state);
  static void CreateThreadDimStates(const Real& length, const Real& offset, const Dimensions& state);
  static void CreateTaperDimStates(const Real& angle, const Dimensions& state) { Add(angle, state); }
  static void CreateSweepDimStates(const Real& taper, const Dimensions& state) { Add(taper, state); }
  static void CreateExtrudeDimStates(const Real& taper, const Dimensions& state) { Add(taper, state); }
  static void CreateRectangularArrayDimStates(const UloRef<QNxPattern>& pattern) { AddParameters(pattern); }
  static void CreatePolarArrayDimStates(const UloRef<QNxPattern>& pattern) { AddParameters(pattern); }

  static void Add(const Real& parameter, const Dimensions& state);  // nothing without a parameter

  // Make and drop the drafting states by which a host draws the dimensions. Nothing is drawn here.
  static void CreateDimensionAttrs(const Dimensions&, const UloRef<QNxFragment>&, const UloRef<QNxFeature>&) {}
  static void ClearDimensionAttrs(const UloRef<QNxFeature>&) {}

 private:
  static void AddParameters(const UloRef<QNxPattern>& pattern);
};

// How a dimension of a feature is drawn: the drafting state, what it measures and the dimensions it belongs to.
class YLxFeatureDimensionStateAttr
    : public QNxValueAttribute<UloRef<QNxState>, std::uint32_t, std::uint32_t, UloRef<QNxFeatureDimInfoState>> {
  QNX_VALUES(YLxFeatureDimensionStateAttr)
  const UloRef<QNxState>& GetState() const { return Get<0>(); }
};
