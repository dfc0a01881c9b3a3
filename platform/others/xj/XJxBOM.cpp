#include "others/xj/XJxBOM.h"

#include "ulo/UloStream.h"

ULO_REGISTER(XJxBOM)
