/*
 * Registers the attribute that tells the two sides of a split apart.
 */
#include "qn/body/QNxSplitBodyOrientationAttrib.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxSplitBodyOrientationAttrib)
