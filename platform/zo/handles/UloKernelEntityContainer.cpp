/*
 * Searches the bodies of a part from front to back, passing over references that are null.
 */
#include "zo/handles/UloKernelEntityContainer.h"

ULO_REGISTER(UloKernelEntityContainer)

UloKernelEntityContainer::Wrappers UloKernelEntityContainer::GetSolidWrappers() const {
  Wrappers solid;
  for (const UloRef<UloKernelEntityWrapper>& wrapper : wrappers_) {
    // The shape is tested before it is asked, since a wrapper may have none.
    if (wrapper && wrapper->Shape() && wrapper->Shape()->IsSolid()) solid.push_back(wrapper);
  }
  return solid;
}

UloRef<UloKernelEntityWrapper> UloKernelEntityContainer::FindWrapper(std::uint32_t bodyId) const {
  for (const UloRef<UloKernelEntityWrapper>& wrapper : wrappers_) {
    if (wrapper && wrapper->BodyId() == bodyId) return wrapper;
  }
  return {};
}
