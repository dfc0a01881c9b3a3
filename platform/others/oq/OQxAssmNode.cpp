/*
 * Registers the scene root class of assemblies for storage by name.
 */
#include "others/oq/OQxAssmNode.h"

#include "ulo/UloStream.h"

ULO_REGISTER(OQxAssmNode)
