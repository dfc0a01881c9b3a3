#pragma once

#include "qn/part/QNxPart.h"
#include "zo/GeomId.h"
#include "zo/UloKernelEntityWrapper.h"

// What belongs to another part changes and closes without this one, so nothing may be made of it.
namespace SamePart {

inline bool Has(const UloRef<QNxPart>& part, const UloRef<UloIDed>& input) {
  return input.IsNull() || Ulo::DatabaseOf(input) == Ulo::DatabaseOf(part);
}
// Another part may have an entity of the same name.
inline bool HasNamed(const UloRef<QNxPart>& part, const _GeomId& name) { return Has(part, UloRef<UloIDed>(name.body)); }

}  // namespace SamePart
