/*
 * Registers the entry for sketch pictures, which is otherwise defined inline.
 */
#include "browser/geometry/KVxNFxImageEntry.h"

#include "ulo/UloStream.h"

ULO_REGISTER(KVxNFxImageEntry)
