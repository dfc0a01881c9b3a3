#include "Main/KVxFlatPatternMgrs.h"

ULO_REGISTER(KVxFlatPatternBendOrderMgr)
ULO_REGISTER(KVxFlatPatternOrientationMgr)
