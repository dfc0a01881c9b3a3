#include "qn/part/QNxAssembly.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxAssembly)
ULO_REGISTER(QNxComponentDef)
ULO_REGISTER(QNxComponentInstance)
