#include "yl/JUx3DPrint.h"

#include "ulo/UloStream.h"

ULO_REGISTER(JUx3DPrintMgr)
