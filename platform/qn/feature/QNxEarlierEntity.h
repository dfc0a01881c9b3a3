#pragma once

#include "ulo/UloRef.h"
#include "zo/body/Entity.h"

class QNxBody;

// An entity that a body has at any step, as it is at the present one. An edit works on the part as it was before its
// feature, but is told of entities as they are at the end: there the body may have been split, joined to another, or
// moved. The way back goes from step to step, body by body.
struct QNxEarlierEntity {
  UloRef<QNxBody> body;      // null when it is not there yet
  zox::EntityName name = 0;  // 0: the one at the same place, for edges and vertices that were named otherwise

  static QNxEarlierEntity Find(const UloRef<QNxBody>& body, zox::EntityKind kind, zox::EntityName name);
};
