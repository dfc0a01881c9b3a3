#pragma once

#include <cstdint>

#include "hwx/IFxInterface.h"

// The annotations of a document, for other libraries.
class IFx3daUtils : public IFxInterface {
 public:
  // The folders below a part, in the order in which they stand there.
  enum EFolderType : uint32_t { E_Annotations, E_Notes };
};
