/*
 * Registers the base flange feature; its own members are inline in the header.
 */
#include "others/dy/DYxBaseFlange.h"

#include "ulo/UloStream.h"

ULO_REGISTER(DYxBaseFlangeFeature)
