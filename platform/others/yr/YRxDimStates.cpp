#include "others/yr/YRxDimStates.h"

#include "qn/units/QNxReal.h"

ULO_REGISTER(YRxArrowHeadState)
ULO_REGISTER(YRxDimBoxState)
ULO_REGISTER(YRxAngDimState)
