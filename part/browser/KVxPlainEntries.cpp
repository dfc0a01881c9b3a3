/*
 * Expands the list of plain entries again to register each class.
 */
#include "browser/KVxPlainEntries.h"

#include "ulo/UloStream.h"

#define ENTRY(Class, ...) ULO_REGISTER(Class)
#include "browser/KVxPlainEntries.def"
#undef ENTRY
