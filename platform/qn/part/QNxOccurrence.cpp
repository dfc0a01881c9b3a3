/*
 * Registers the persistent class QNxOccurrence, whose methods are defined inline.
 */
#include "qn/part/QNxOccurrence.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxOccurrence)
