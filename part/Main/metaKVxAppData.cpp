/*
 * Registers KVxAppData through the ULO_REGISTER macro; there is no other code.
 */
#include "Main/KVxAppData.h"

ULO_REGISTER(KVxAppData)
