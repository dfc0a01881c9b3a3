/*
 * Declares the factories that turn a feature tag into a tear-off object. One factory serves
 * patterns and picks among them by an index and a kinds argument. The others come from one class
 * template, instantiated for each B-rep feature class. Each factory hands its own interface GUID
 * to the base on construction.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxBrepCacheFactories.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxPatternBrepCacheFactory final : public UloInterfaceOf<IFxPatternBrepCacheFactory> {
 public:
  KVxIFxPatternBrepCacheFactory() : UloInterfaceOf(HWxGuidForIFxPatternBrepCacheFactory()) {}

  uint32_t GetPatternCount(const XTxFeatureTag& tag, uint32_t kinds) override;
  uint32_t GetPatternKind(const XTxFeatureTag& tag, uint32_t index, uint32_t kinds) override;
  // The caller owns the returned tear-off.
  std::unique_ptr<IFxTearOffInterface> CreatePatternTearOff(const XTxFeatureTag& tag, uint32_t index,
                                                            uint32_t kinds) override;
  bool GetPatternTag(const XTxFeatureTag& tag, XTxFeatureTag& pattern) override;
  bool IsSamePatternTag(const XTxFeatureTag& tag, const XTxFeatureTag& other) override;
};

// Makes tear-offs of the features of one class.
template <class BrepFeature>
class KVxBrepCacheFactory : public UloInterfaceOf<IFxBrepCacheFactory> {
 public:
  using UloInterfaceOf::UloInterfaceOf;
  std::unique_ptr<IFxTearOffInterface> CreateTearOff(const XTxFeatureTag& tag) override;
};

// Name is pasted into both the class name and the GUID function, so a new row needs a matching
// HWxGuidForIFx function. RectPattern, for example, gives KVxIFxRectPatternBrepCacheFactory.
#define KVX_BREP_CACHE_FACTORY(Name, BrepFeature)                                                      \
  class KVxIFx##Name##BrepCacheFactory final : public KVxBrepCacheFactory<BrepFeature> {               \
   public:                                                                                             \
    KVxIFx##Name##BrepCacheFactory() : KVxBrepCacheFactory(HWxGuidForIFx##Name##BrepCacheFactory()) {} \
  };
KVX_BREP_CACHE_FACTORY(RectPattern, ZOxBrepRectangularPattern)
KVX_BREP_CACHE_FACTORY(PolarPattern, ZOxBrepPolarPattern)
KVX_BREP_CACHE_FACTORY(MirrorPattern, ZOxBrepMirrorPattern)
KVX_BREP_CACHE_FACTORY(DerivedComponent, ZOxBrepDerivedComponent)
#undef KVX_BREP_CACHE_FACTORY
