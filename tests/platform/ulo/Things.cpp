/*
 * Registers each class of the test model once for the program.
 */
#include "Things.h"

#include "ulo/UloStream.h"

ULO_REGISTER(Thing)
ULO_REGISTER(Box)
ULO_REGISTER(Crate)
ULO_REGISTER(Sealed)
ULO_REGISTER(Nest)
ULO_REGISTER(Hen)
ULO_REGISTER(Picky)
ULO_REGISTER(Ghost)
