/*
 * Registers the attribute classes and keeps the attributes of a scene node in two lists, one for
 * those that are saved and one for transient ones. Push picks the list, and the other methods go
 * through the saved list first, which gives the combined order.
 */
#include "tq/TQxAttributes.h"

#include "ulo/UloStream.h"

ULO_REGISTER(TQxOccSpecAttribute)
ULO_REGISTER(TQxAttributeStack)
TQX_VISIBILITY_ATTRIBUTES(ULO_REGISTER)
ULO_REGISTER(KVxPartDrawAttr)
ULO_REGISTER(KVxPartRoleAttr)
ULO_REGISTER(YLxBodyTransparencyAttr)
ULO_REGISTER(YLxCOGAttribute)
ULO_REGISTER(YLxMeshFeatureAttr)

std::vector<UloRef<TQxOccSpecAttribute>> TQxAttributeStack::GetAttributes() const {
  std::vector<UloRef<TQxOccSpecAttribute>> attributes = attributes_;
  attributes.insert(attributes.end(), passing_.begin(), passing_.end());
  return attributes;
}

UloRef<TQxOccSpecAttribute> TQxAttributeStack::Find(const UloMetaType* type) const {
  for (const auto* list : {&attributes_, &passing_}) {
    for (const UloRef<TQxOccSpecAttribute>& attribute : *list) {
      // Also matches attributes of classes derived from the one asked for; null entries are
      // skipped.
      if (attribute && type->IsMetaBaseOf(attribute.TypeOf())) return attribute;
    }
  }
  return {};
}

void TQxAttributeStack::Push(const UloRef<TQxOccSpecAttribute>& attribute) {
  if (!attribute || attributes_.Contains(attribute) || passing_.Contains(attribute)) return;
  (attribute->IsTransient() ? passing_ : attributes_).Append(attribute);
}

void TQxAttributeStack::Remove(const UloRef<TQxOccSpecAttribute>& attribute) {
  // The transient list is tried only if the saved one did not hold the attribute.
  if (!attributes_.Remove(attribute)) passing_.Remove(attribute);
}

void TQxAttributeStack::PopToMark() {
  while (attributes_.size() > mark_->first) attributes_.Erase(attributes_.size() - 1);
  while (passing_.size() > mark_->second) passing_.Erase(passing_.size() - 1);
}
