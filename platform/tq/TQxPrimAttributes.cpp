/*
 * Registers the drawing attributes, the value classes from the shared table, and looks them up or
 * deletes them by type number.
 */
#include "tq/TQxPrimAttributes.h"

#include "tq/HQxStream.h"
#include "ulo/Ulo.h"

ULO_REGISTER(TQxPrimAttribute)
ULO_REGISTER(TQxTextureTypePrimAttr)
ULO_REGISTER(TQxPrimAttrStack)
#define TQX_REGISTER(Class, ...) ULO_REGISTER(Class)
TQX_PRIM_ATTRIBUTES(TQX_REGISTER)
#undef TQX_REGISTER

UloRef<TQxPrimAttribute> TQxPrimAttrStack::Find(uint32_t type) const {
  for (const UloRef<TQxPrimAttribute>& attribute : attributes_) {
    if (attribute && attribute->GetType() == type) return attribute;
  }
  return {};
}

void TQxPrimAttrStack::Remove(uint32_t type) {
  UloRef<TQxPrimAttribute> attribute = Find(type);
  // Taken out of the list before it is deleted, so that the list does not point to a deleted
  // attribute.
  if (attributes_.Remove(attribute)) Ulo::Delete(attribute);
}

void TQxPrimAttrStack::OnDelete() {
  for (const UloRef<TQxPrimAttribute>& attribute : attributes_) Ulo::Delete(attribute);
}
