/*
 * Registers three scene nodes and computes the box of a body node from its body.
 */
#include "tq/KVxInstanceNodes.h"

#include "ulo/UloGeometry.h"
#include "zo/entities/Bodies.h"

ULO_REGISTER(KVxCatalogIntermediateNode)
ULO_REGISTER(KVxCatalogFeatureNode)
ULO_REGISTER(TQxBodyDLNode)

BBox TQxBodyDLNode::GetBoundingBox() const { return zox::get_entity_box(body_); }
