#pragma once

#include "hwx/HWxGUID.h"

// HWxGuidForIFxBody() and so on: the GUID under which each interface is found.
#define INTERFACE(Name)                                      \
  constexpr HWxGUID HWxGuidForIFx##Name() {                  \
    constexpr HWxGUID guid = HWxGUID::FromName("IFx" #Name); \
    return guid;                                             \
  }
#include "hwx/HWxGuidForIFx.def"
#undef INTERFACE
