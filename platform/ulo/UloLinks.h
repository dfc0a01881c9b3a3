#pragma once

#include "ulo/UloField.h"

// Place of an element in a long list, looked for from the back, since most that comes and goes stands there. The size
// of the list when it is not in it.
template <class List>
size_t UloLastPlaceOf(const List& list, const typename List::value_type& element) {
  for (size_t i = list.size(); i-- > 0;) {
    if (list[i] == element) return i;
  }
  return list.size();
}

// Takes out the last equal element; false when there is none.
template <class List>
bool UloRemoveLast(UloField<List>& list, const typename List::value_type& element) {
  size_t at = UloLastPlaceOf(list.Get(), element);
  if (at == list.size()) return false;
  list.Erase(at);
  return true;
}
