#include "Things.h"

#include "ulo/UloStream.h"

ULO_REGISTER(Thing)
ULO_REGISTER(Box)
