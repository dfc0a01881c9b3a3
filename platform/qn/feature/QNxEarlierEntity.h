#pragma once

#include "ulo/UloRef.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Entity.h"
#include "zo/handles/ZOxENTITY.h"

class QNxBody;

// An entity that a body has at any step, as it is at the present one. An edit works on the part as it was before its
// feature, but is told of entities as they are at the end: there the body may have been split, joined to another, or
// moved. The way back goes from step to step, body by body.
struct QNxEarlierEntity {
  UloRef<QNxBody> body;    // null when it is not there yet
  zox::EntityName id = 0;  // 0: the one at the same place, for edges and vertices that were named otherwise

  // Goes the way back. Faces of two bodies may have become one, which has the name of the first: then the point tells
  // which one is meant.
  static QNxEarlierEntity Find(const UloRef<QNxBody>& body, zox::EntityKind kind, zox::EntityName name,
                               const WrgPoint3d* clicked = nullptr);
  // The face that was at the point before it became one with others that lie flush: when they part again, that is
  // meant.
  static ZOxENTITY PartAt(const ZOxENTITY& face, const WrgPoint3d& point);
};
