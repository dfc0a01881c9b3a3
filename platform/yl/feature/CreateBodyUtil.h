#pragma once

#include "ulo/UloRef.h"

class KVxBodyNode;
class QNxBody;
class QNxPart;

// The bodies that new features put their results into.
class CreateBodyUtil {
 public:
  // Every part has a stored solid body from the start; it is free until a feature makes it.
  static bool IsBody2AvaliableToReuse(const UloRef<QNxPart>& part);
  // The stored solid body when it is free, else a new one.
  static UloRef<QNxBody> GetNewSolidBody(const UloRef<QNxPart>& part, bool& made, bool = true, bool = true);
  // The scene node of the body, made below that of the part when there is none.
  static UloRef<KVxBodyNode> GetBodyNode(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body);
};
