/*
 * Turns feature tags, which are paths of node ids, into features, their types and the component
 * that holds them. GetBrepFeature is the base of this: it asks the Brep components of the
 * representations first and falls back on the nodes of the parts. Where a feature stands for
 * something from another document, the rest of the tag is passed to that document's own object of
 * the same interface, so one question can run through a chain of documents.
 */
#include "Interfaces/KVxIFxFeatureType.h"

#include "Interfaces/KVxBrepFeature.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "hwx/HWxStringResource.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "zo/handles/XTxFeatureTag.h"
#include "zo/handles/ZOxBrepComponent.h"

namespace {

IFxFeatureType* TypesIn(const UloRef<QNxComponent>& component) {
  return FindInterface<IFxFeatureType>(Ulo::InterfaceSet(component), HWxGuidForIFxFeatureType());
}

// Keeps the node id of each level and drops whatever else a level holds, since the Brep component
// looks features up by ids alone.
ZOxBrepComponent::Path IdsOf(const XTxFeatureTag& tag) {
  ZOxBrepComponent::Path ids;
  for (const XTxFeatureTag::Level& level : tag.levels) ids.push_back(level.node);
  return ids;
}

// Works on its own copy of the tag. With levels = 2, a tag {4, 7, 9} becomes {9}.
XTxFeatureTag TailFrom(XTxFeatureTag tag, size_t levels) {
  while (levels--) tag = tag.Tail();
  return tag;
}

// The types of the features whose own features stand in another document
struct SourceTypes {
  // Must stay the first member: members are initialised in the order of declaration, and the
  // numbers below are looked up through it.
  IFxFeatExtLibUtil* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  const uint16_t bodyInitializer = kinds->TypeNumber(HWxUtil::LoadHWxMessage(0x6004003C));
  const uint16_t derivedOccurrence = kinds->TypeNumber(HWxUtil::LoadHWxMessage(0x6004004E));
  const uint16_t assemblyComponent = kinds->TypeNumber(HWxUtil::LoadHWxMessage(0x60040099));

  static const SourceTypes& Get() {
    // Made on the first call and kept, so the type numbers are looked up once. The interface for
    // them has to be registered by then.
    static const SourceTypes types;
    return types;
  }
};

}  // namespace

// Finds a feature in the folded part, else in a flat pattern.
UloRef<QNxFeature> KVxIFxFeatureType::Find(const XTxFeatureTag& tag) const {
  // Goes through the representations by index and stops at the first hit; the result is null when
  // there is no manager or no match.
  const UloRef<KVxPartRepresentationMgr> all = document_->GetRepresentationManager();
  UloRef<QNxFeature> found;
  for (uint32_t i = 0; !found && all && i < all->NumRepresentations(); ++i) {
    const UloRef<QNxPart> part = all->GetRepresentation(i)->GetPart();
    found = UloRef<QNxFeature>(part ? part->GetFragment()->GetNode(tag) : nullptr);
  }
  return found;
}

// The pointer is not the caller's to delete. It may point to asked_, which a later call replaces,
// so read what is needed before asking again.
ZOxBrepFeature* KVxIFxFeatureType::GetBrepFeature(const XTxFeatureTag& tag) {
  if (tag.IsEmpty()) return nullptr;
  const UloRef<KVxPartRepresentationMgr> all = document_->GetRepresentationManager();
  for (uint32_t i = 0; all && i < all->NumRepresentations(); ++i) {
    const UloRef<ZOxBrepComponent> known = all->GetRepresentation(i)->GetBrepComponent();
    if (ZOxBrepFeature* feature = known ? known->GetFeature(IdsOf(tag)) : nullptr) return feature;
  }
  const UloRef<QNxFeature> feature = Find(tag);
  if (tag.levels.size() > 1) {
    IFxFeatureType* source = TypesIn(KVx::SourceOf(feature));
    // Say {4, 7} is in no Brep component: the document that feature 4 comes from is then asked for
    // {7}. The test against this object stops a feature whose source is its own document from
    // sending the question round in circles.
    return source && source != this ? source->GetBrepFeature(tag.Tail()) : nullptr;
  }
  // The earlier object is deleted before its successor is made, so at most one made feature exists
  // at a time.
  if (asked_) Ulo::Delete(asked_);
  asked_ = KVx::MakeBrepFeature(feature);
  return asked_.Get();
}

// Gives one type for each prefix: {4, 7} yields the type of {4}, then that of {4, 7}. If a prefix
// is not found, the result is false and the types found so far stay in the list. An empty tag
// gives false too.
bool KVxIFxFeatureType::GetFeatureTypes(const XTxFeatureTag& tag, std::vector<uint16_t>& types) {
  types.clear();
  for (size_t length = 1; length <= tag.levels.size(); ++length) {
    const ZOxBrepFeature* feature = GetBrepFeature(tag.Prefix(length));
    if (!feature) return false;
    types.push_back(feature->GetType());
  }
  return !tag.IsEmpty();
}

// The feature must also have the wanted type, unless the caller passes AnyType.
UloRef<QNxFeature> KVxIFxFeatureType::GetFeatureFromTag(const XTxFeatureTag& tag, uint16_t type) {
  auto* kinds = FindInterface<IFxFeatExtLibUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxFeatExtLibUtil());
  const UloRef<QNxFeature> feature = Find(tag);
  const bool fits = feature && (type == kinds->AnyType() || type == kinds->TypeNumberOf(feature));
  return fits ? feature : nullptr;
}

bool KVxIFxFeatureType::ResolveFeatureTag(const UloRef<QNxComponent>& component, const XTxFeatureTag& tag,
                                          UloRef<QNxComponent>& holder, XTxFeatureTag& inside) {
  const UloRef<QNxPart> part(component);
  if (!part) return false;
  // Set before the loop, as they are the answer when no level leads into another document.
  holder = part;
  inside = tag;
  for (size_t length = 1; length <= tag.levels.size(); ++length) {
    const ZOxBrepFeature* feature = GetBrepFeature(tag.Prefix(length));
    // An unknown level is no failure: the part and the whole tag set above stand as the answer.
    if (!feature) return true;
    const uint16_t type = feature->GetType();
    if (type == SourceTypes::Get().assemblyComponent) {
      // The holder becomes this document's own part, while the tag stays whole.
      holder = document_->GetPart();
      return true;
    }
    if (type != SourceTypes::Get().bodyInitializer && type != SourceTypes::Get().derivedOccurrence) continue;
    const UloRef<QNxComponent> source = KVx::SourceOf(part->GetFragment()->GetNode(tag.levels[length - 1].node));
    IFxFeatureType* types = TypesIn(source);
    // The source document resolves the remaining levels. If the second level of {4, 7, 9} is a
    // derived occurrence, length is 2 and the source is asked for {9}. Its answer replaces holder
    // and inside.
    return types && types != this && types->ResolveFeatureTag(source, TailFrom(tag, length), holder, inside);
  }
  return true;
}

bool KVxIFxFeatureType::IsSameFeatureTag(const XTxFeatureTag& tag, const XTxFeatureTag& other) { return tag == other; }
