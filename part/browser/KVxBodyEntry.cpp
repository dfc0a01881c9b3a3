#include "browser/KVxBodyEntry.h"

#include "ulo/UloStream.h"

ULO_REGISTER(KVxBodyFolderEntry)
