/*
 * Registers the attribute for user restrictions with Ulo as persistent class.
 */
#include "qn/node/QNxUserActionRestrictionsAttr.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxUserActionRestrictionsAttr)
