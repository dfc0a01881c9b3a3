#pragma once

#include "ulo/UloRef.h"
#include "zo/body/Topology.h"

class QNxBody;
class QNxFeature;
class QNxMultiBody;
class QNxPart;
class ZOxBODY;
class ZOxFACE;

// Base features that were made from a modeler's body take their result from it, but for the time in which that result
// is edited directly.
class QNxBaseFeatUtil {
 public:
  // A shape from outside with names of its own, as the input of a base feature: bodies that were made alike have the
  // same ones.
  static zox::TopologyPtr NamedFor(const UloRef<QNxBody>& input, const zox::Topology& shape);
  static void BringIn(const UloRef<QNxBody>& input, const ZOxBODY& shape);
  // Brings a shape in as one of several; answers its id there.
  static uint32_t BringIn(const UloRef<QNxMultiBody>& input, const zox::Topology& shape);
  static void SetRMMMode(const UloRef<QNxFeature>& feature, bool on, bool = true);
  static void SetRMMForAllBaseFeatures(const UloRef<QNxPart>& part, bool on, bool = true);
  // Has the next update take the result from the body that was brought in, whatever it was before.
  static void ReinitCache(const UloRef<QNxFeature>& feature);
  // Finds the face of the body that was brought in from which this one of the result comes.
  static bool GetMatchingFace(const UloRef<QNxFeature>& feature, const ZOxFACE& face, bool, ZOxFACE& matching);
};
