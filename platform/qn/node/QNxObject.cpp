/*
 * Keeps the attributes of an object as a singly linked chain: the object holds the head, and an
 * attribute holds the link to its successor. The constructor of an attribute appends it at the
 * end, and its OnDelete unhooks it, so the chain stays in order of creation.
 */
#include "qn/node/QNxObject.h"

#include "qn/node/QNxAttribute.h"
#include "ulo/Ulo.h"
#include "ulo/UloChain.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxObject)
ULO_REGISTER(QNxAttribute)

static const UloChain attributes(&QNxObject::Meta, [](const UloIDed& object, UloChain::Refs& next) {
  // An attribute is an object too, so it can report both a chain of its own and its successor.
  const UloRef<QNxAttribute> first = static_cast<const QNxObject&>(object).GetAttributeChain();
  if (!first.IsNull()) next.push_back(first);
  const auto* attribute = dynamic_cast<const QNxAttribute*>(&object);
  if (attribute && !attribute->next().IsNull()) next.push_back(attribute->next());
});

std::wstring QNxObject::GetBrowserLabel() const { return label_->empty() ? name_ : label_; }

bool QNxObject::IsBrowserVisible() const { return false; }

UloRefBase QNxObject::FindAttribute(const UloMetaType* type) const {
  for (UloRef<QNxAttribute> at = attributes_; at; at = at->next()) {
    if (type->IsMetaBaseOf(at.TypeOf())) return at;
  }
  return {};
}

void QNxObject::DeleteAttribute(const UloRef<QNxAttribute>& attribute) {
  if (attribute && attribute->GetOwner() == UloRef<QNxObject>(this)) Ulo::Delete(attribute);
}

// Ends because the OnDelete of the head attribute moves the head on to the next one.
void QNxObject::OnDelete() {
  while (attributes_.Get()) Ulo::Delete(attributes_.Get());
}

QNxAttribute::QNxAttribute(const UloRef<QNxObject>& owner) : owner_(owner) {
  if (!owner) return;
  UloField<UloRef<QNxAttribute>>* end = &owner->attributes_;
  while (end->Get()) end = &end->Get()->next_;
  *end = UloRef<QNxAttribute>(this);
}

void QNxAttribute::OnDelete() {
  // The attribute's own attributes go first, while it is still linked to its owner.
  QNxObject::OnDelete();
  if (!owner_.Get()) return;
  // Walks over links instead of attributes, so the head needs no special case: in A, B, C,
  // deleting B sets the next_ of A to C.
  UloField<UloRef<QNxAttribute>>* link = &owner_->attributes_;
  while (link->Get() && link->Get().Get() != this) link = &link->Get()->next_;
  if (link->Get()) *link = next_.Get();
}
