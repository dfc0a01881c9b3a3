#pragma once

#include <vector>

#include "ulo/UloRef.h"

class GZxSceneDoc;
class QNxFeature;
class QNxImportFileObjectCollector;
class QNxNode;
class ZOxBODY;

class KVxSRERequestUtil {
 public:
  // The object that stands for the file the node was imported from; null for any other node.
  static UloRef<QNxImportFileObjectCollector> GetParentIFO(const UloRef<QNxNode>& node);

  // Bodies of a feature change: what its analyst knows of their faults is dropped, and found out anew. The faults are
  // those of all bodies of the feature, so all are looked at. Without an analyst nothing happens.
  static void InvalidAnalystData(const UloRef<UloIDed>& analyst, const UloRef<QNxFeature>& feature,
                                 const std::vector<ZOxBODY>& bodies);
  static void UpdateAnalystData(const UloRef<UloIDed>& analyst, const UloRef<QNxFeature>& feature,
                                const std::vector<ZOxBODY>& bodies, GZxSceneDoc* document, bool);

  // The faults known of a feature that came from a file count no more while it is suppressed. False for other nodes.
  static bool SuppressErrorsIfUnderIFO(const UloRef<QNxNode>& node) { return SetErrorsActive(node, false); }
  static bool UnSuppressErrorsIfUnderIFO(const UloRef<QNxNode>& node) { return SetErrorsActive(node, true); }

 private:
  static bool SetErrorsActive(const UloRef<QNxNode>& node, bool active);
};
