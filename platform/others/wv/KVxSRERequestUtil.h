#pragma once

#include "ulo/UloRef.h"

class QNxImportFileObjectCollector;
class QNxNode;

class KVxSRERequestUtil {
 public:
  // The object that stands for the file the node was imported from; null for any other node.
  static UloRef<QNxImportFileObjectCollector> GetParentIFO(const UloRef<QNxNode>& node);
};
