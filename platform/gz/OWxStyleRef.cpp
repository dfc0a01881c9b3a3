/*
 * Moves one counted use from the old style to the new one.
 */
#include "gz/OWxStyleRef.h"

void OWxStyleUtil::ReferenceCount(const void* holder, const UloRef<GZxStyle>& before, const UloRef<GZxStyle>& now) {
  if (before == now) return;
  if (before) before->DecrementUseCount(holder);
  if (now) now->IncrementUseCount(holder);
}
