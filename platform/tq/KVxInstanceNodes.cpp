#include "tq/KVxInstanceNodes.h"

#include "ulo/UloGeometry.h"

ULO_REGISTER(KVxCatalogIntermediateNode)
ULO_REGISTER(KVxCatalogFeatureNode)
