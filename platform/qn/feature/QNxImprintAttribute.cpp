/*
 * Registers the rib's attribute as a persistent class; its accessors are inline.
 */
#include "qn/feature/QNxImprintAttribute.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxImprintAttribute)
