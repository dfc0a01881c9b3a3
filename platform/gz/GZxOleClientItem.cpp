#include "gz/GZxOleClientItem.h"

bool GZxOleClientItem::CreateCloneFrom(const GZxOleClientItem* item) {
  if (!item) return false;
  const int number = number_;
  *this = *item;
  number_ = number;
  return true;
}
