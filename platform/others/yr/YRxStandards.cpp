#include "others/yr/YRxStandards.h"

#include "ulo/UloStream.h"

ULO_REGISTER(YRxStandardManager)
ULO_REGISTER(YRxLineStyleManager)
