#pragma once

#include <memory>

#include "hwx/IFxInterface.h"
#include "zo/handles/ZOxBrepPatterns.h"

struct XTxFeatureTag;

// Copies of what the modeler knows of a feature, for whoever asks.
class IFxTearOffInterface {
 public:
  virtual ~IFxTearOffInterface() = default;
};
template <class Data>
class IFxBrepCacheTearOff final : public IFxTearOffInterface, public Data {
 public:
  explicit IFxBrepCacheTearOff(const Data& data) : Data(data) {}
};
using IFxRectPatternBrepCacheTearOff = IFxBrepCacheTearOff<ZOxRectangularPatternData>;
using IFxPolarPatternBrepCacheTearOff = IFxBrepCacheTearOff<ZOxPolarPatternData>;
using IFxMirrorPatternBrepCacheTearOff = IFxBrepCacheTearOff<ZOxMirrorPatternData>;
using IFxDerivedComponentBrepCacheTearOff = IFxBrepCacheTearOff<ZOxDerivedComponentData>;

// Maker of one kind of tear-off, found by its GUID; it answers null for a feature of another kind.
class IFxBrepCacheFactory : public IFxInterface {
 public:
  virtual std::unique_ptr<IFxTearOffInterface> CreateTearOff(const XTxFeatureTag& tag) = 0;
};

// The patterns that a tag leads through, from the outermost in.
class IFxPatternBrepCacheFactory : public IFxInterface {
 public:
  enum EKind : std::uint32_t { E_Rectangular = 1, E_Circular = 2, E_Mirror = 4, E_SketchDriven = 8, E_All = 15 };

  virtual std::uint32_t GetPatternCount(const XTxFeatureTag& tag, std::uint32_t kinds) = 0;
  virtual std::uint32_t GetPatternKind(const XTxFeatureTag& tag, std::uint32_t index, std::uint32_t kinds) = 0;
  virtual std::unique_ptr<IFxTearOffInterface> CreatePatternTearOff(const XTxFeatureTag& tag, std::uint32_t index,
                                                                    std::uint32_t kinds) = 0;
  virtual bool GetPatternTag(const XTxFeatureTag& tag, XTxFeatureTag& pattern) = 0;  // of the outermost
  virtual bool IsSamePatternTag(const XTxFeatureTag& tag, const XTxFeatureTag& other) = 0;
};
