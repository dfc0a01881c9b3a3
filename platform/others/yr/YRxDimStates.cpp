#include "others/yr/YRxDimStates.h"

#include "qn/QNxReal.h"

ULO_REGISTER(YRxArrowHeadState)
ULO_REGISTER(YRxDimBoxState)
ULO_REGISTER(YRxAngDimState)
