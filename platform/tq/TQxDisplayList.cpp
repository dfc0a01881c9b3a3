/*
 * Keeps the tree of display lists: an item knows the list it stands in, and a list holds and
 * deletes its items. Boxes are gathered from the items upwards, while net transforms are found by
 * climbing from an item to the outermost list.
 */
#include "tq/TQxDisplayList.h"

#include "tq/TQxPrimAttributes.h"
#include "ulo/Ulo.h"
#include "ulo/UloGeometry.h"

ULO_REGISTER(TQxDisplayListItem)
ULO_REGISTER(TQxDisplayList)
ULO_REGISTER(TQxDisplayListNode)
ULO_REGISTER(TQxBodyDisplayList)

namespace {
// What belongs to an object and is made beside it at need.
template <class T>
UloRef<T> Made(UloField<UloRef<T>>& field) {
  if (!field.Get()) field = UloRef<T>(Ulo::New<T>(UloHeap::SegmentOf(&field)));
  return field;
}
}  // namespace

WrgMatrix3d TQxDisplayListItem::GetNetXform() const {
  WrgMatrix3d net;
  // Starts at the enclosing list, so a list's own transform is left out; its BoundingBox has
  // already applied that one. With list A around list B around the item, net is A * B.
  for (TQxDisplayList* list = list_.Get().Get(); list; list = list->list_.Get().Get()) net = list->GetXform() * net;
  return net;
}

void TQxDisplayListItem::OnDelete() {
  if (TQxDisplayList* list = list_.Get().Get()) list->items_.Remove(this);
}

void TQxDisplayList::Add(const UloRef<TQxDisplayListItem>& item) {
  if (!item || item->list_.Get()) return;
  item->list_ = UloRef<TQxDisplayList>(this);
  items_.Append(item);
}

void TQxDisplayList::RemoveAll() {
  // A copy, since each deleted item removes itself from items_ in OnDelete.
  const std::vector<UloRef<TQxDisplayListItem>> items = items_;
  for (size_t i = items.size(); i-- > 0;) Ulo::Delete(items[i]);
}

UloRef<TQxPrimAttrStack> TQxDisplayList::GetAttributes() { return Made(attributes_); }

BBox TQxDisplayList::BoundingBox(TQxDLContext* context) {
  BBox box;
  for (const UloRef<TQxDisplayListItem>& item : items_) box.AddBox(item->BoundingBox(context));
  return box.TransformedBy(xform_);
}

void TQxDisplayList::OnDelete() {
  RemoveAll();
  Ulo::Delete(attributes_.Get());
  TQxDisplayListItem::OnDelete();
}

UloRef<TQxDisplayList> TQxDisplayListNode::GetDisplayList() { return Made(list_); }

BBox TQxDisplayListNode::GetBoundingBox() const {
  BBox box = TQxGroupNode::GetBoundingBox();
  TQxDLContext context;
  // Reads list_ directly, because GetDisplayList would make a list just to measure it.
  if (TQxDisplayList* list = list_.Get().Get()) box.AddBox(list->BoundingBox(&context));
  return box;
}

void TQxDisplayListNode::OnDelete() {
  Ulo::Delete(list_.Get());
  TQxGroupNode::OnDelete();
}

UloRef<TQxPrimAttrStack> TQxBodyDisplayList::GetAttributes(uint32_t of, bool make) {
  // Every value other than 2 means the faces.
  UloField<UloRef<TQxPrimAttrStack>>& stack = of == 2 ? edges_ : faces_;
  return make ? Made(stack) : stack.Get();
}

void TQxBodyDisplayList::OnDelete() {
  Ulo::Delete(faces_.Get());
  Ulo::Delete(edges_.Get());
}
