/*
 * Finds the patterns that a feature tag leads through and makes tear-off objects holding their
 * data. A tag has levels, and each prefix of it is tested for being a pattern; counting, indexing
 * and picking all share this one walk. For a tear-off, the kind of the pattern found names a
 * second factory, which reads the feature's data.
 */
#include "Interfaces/KVxIFxBrepCacheFactories.h"

#include "hwx/HWxStringResource.h"
#include "others/ifx/IFxFeatureType.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "zo/handles/XTxFeatureTag.h"

namespace {

using Factory = IFxPatternBrepCacheFactory;

// `kind` is tested against a mask with `&`, so each kind needs a bit of its own. `factory` is the
// GUID under which the maker of its tear-offs is sought.
struct PatternKind {
  Factory::EKind kind;
  uint32_t name;  // message by which features of the kind are called
  HWxGUID factory;
};

const PatternKind kinds[] = {
    {Factory::E_Rectangular, 0x6004002C, HWxGuidForIFxRectPatternBrepCacheFactory()},
    {Factory::E_Circular, 0x6004002D, HWxGuidForIFxPolarPatternBrepCacheFactory()},
    {Factory::E_Mirror, 0x6004002E, HWxGuidForIFxMirrorPatternBrepCacheFactory()},
    {Factory::E_SketchDriven, 0x60040114, HWxGuidForIFxSketchDrivenPatternBrepCacheFactory()},
};

// The kind of pattern that a feature is; null for others.
const PatternKind* KindOf(IFxFeatureType* types, const XTxFeatureTag& tag) {
  auto* numbers = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  const ZOxBrepFeature* feature = types && numbers ? types->GetBrepFeature(tag) : nullptr;
  for (const PatternKind& one : kinds) {
    // Types are compared by number, and the number is obtained from the loaded name at run time,
    // so a kind is recognised only if its message gives the name the type is known by.
    if (feature && feature->GetType() == numbers->TypeNumber(HWxUtil::LoadHWxMessage(one.name))) return &one;
  }
  return nullptr;
}

// Calls `visit(kind, tag)` for each pattern that the tag leads through, until it says that it is done.
template <class Visit>
void ForEachPattern(IFxInterfaceSet* set, const XTxFeatureTag& tag, uint32_t wanted, Visit visit) {
  auto* types = FindInterface<IFxFeatureType>(set, HWxGuidForIFxFeatureType());
  // Shortest prefix first: a tag with three levels is tried with one, two and then all three.
  // Index 0 thus means the pattern nearest the start of the tag.
  for (size_t length = 1; length <= tag.levels.size(); ++length) {
    const PatternKind* kind = KindOf(types, tag.Prefix(length));
    if (kind && (kind->kind & wanted) && visit(*kind, tag.Prefix(length))) return;
  }
}

}  // namespace

uint32_t KVxIFxPatternBrepCacheFactory::GetPatternCount(const XTxFeatureTag& tag, uint32_t wanted) {
  uint32_t count = 0;
  ForEachPattern(InterfaceSet(), tag, wanted, [&](const PatternKind&, const XTxFeatureTag&) {
    ++count;
    return false;
  });
  return count;
}

uint32_t KVxIFxPatternBrepCacheFactory::GetPatternKind(const XTxFeatureTag& tag, uint32_t index, uint32_t wanted) {
  uint32_t kind = 0;
  ForEachPattern(InterfaceSet(), tag, wanted, [&](const PatternKind& one, const XTxFeatureTag&) {
    if (index == 0) kind = one.kind;
    // Compares before counting down. With index 1 the first pattern leaves `kind` alone and lowers
    // the index to 0; the second sets it and ends the walk. With too few patterns the result stays
    // 0.
    return index-- == 0;
  });
  return kind;
}

// Patterns of a kind that nobody makes tear-offs of are not counted.
std::unique_ptr<IFxTearOffInterface> KVxIFxPatternBrepCacheFactory::CreatePatternTearOff(const XTxFeatureTag& tag,
                                                                                         uint32_t index,
                                                                                         uint32_t wanted) {
  std::unique_ptr<IFxTearOffInterface> made;
  ForEachPattern(InterfaceSet(), tag, wanted, [&](const PatternKind& kind, const XTxFeatureTag& pattern) {
    auto* factory = FindInterface<IFxBrepCacheFactory>(InterfaceSet(), kind.factory);
    // `!factory` comes first so that a skipped pattern doesn't use up the index. If the second of
    // three patterns has no factory, index 1 means the third here but the second in
    // GetPatternKind.
    if (!factory || index-- != 0) return false;
    made = factory->CreateTearOff(pattern);
    return true;
  });
  return made;
}

// Gives the shortest prefix that is a pattern of any kind. `pattern` is left unchanged if there is
// none.
bool KVxIFxPatternBrepCacheFactory::GetPatternTag(const XTxFeatureTag& tag, XTxFeatureTag& pattern) {
  bool found = false;
  ForEachPattern(InterfaceSet(), tag, E_All, [&](const PatternKind&, const XTxFeatureTag& one) {
    pattern = one;
    return found = true;
  });
  return found;
}

bool KVxIFxPatternBrepCacheFactory::IsSamePatternTag(const XTxFeatureTag& tag, const XTxFeatureTag& other) {
  XTxFeatureTag pattern, otherPattern;
  // Two tags that lead through no pattern are not the same: both must have one before the tags are
  // compared.
  return GetPatternTag(tag, pattern) && GetPatternTag(other, otherPattern) && pattern == otherPattern;
}

template <class BrepFeature>
std::unique_ptr<IFxTearOffInterface> KVxBrepCacheFactory<BrepFeature>::CreateTearOff(const XTxFeatureTag& tag) {
  using Data = std::remove_cvref_t<decltype(std::declval<BrepFeature>().Data())>;
  auto* types = FindInterface<IFxFeatureType>(InterfaceSet(), HWxGuidForIFxFeatureType());
  // The cast yields null both for a missing feature and for one of another class, and the result
  // is then null.
  const auto* feature = dynamic_cast<const BrepFeature*>(types ? types->GetBrepFeature(tag) : nullptr);
  return feature ? std::make_unique<IFxBrepCacheTearOff<Data>>(feature->Data()) : nullptr;
}

// The template's member is defined only in this source file, so each feature class used elsewhere
// must be instantiated here. A new one needs its own line.
template class KVxBrepCacheFactory<ZOxBrepRectangularPattern>;
template class KVxBrepCacheFactory<ZOxBrepPolarPattern>;
template class KVxBrepCacheFactory<ZOxBrepMirrorPattern>;
template class KVxBrepCacheFactory<ZOxBrepDerivedComponent>;
