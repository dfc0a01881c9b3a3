#include "others/yr/YRxStandards.h"

ULO_REGISTER(YRxStandardManager)
ULO_REGISTER(YRxLineStyleManager)
ULO_REGISTER(YRxTextStyle)
ULO_REGISTER(YRxDimensionStyle)
