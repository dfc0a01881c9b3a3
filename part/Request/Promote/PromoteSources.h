#pragma once

#include <vector>

#include "Request/Promote/PromoteData.h"

class GZxSceneDoc;

// A body on its way into the part: what is taken of which body, and where it comes to stand.
struct PromoteSource {
  ZOxBODY body = {};
  UloRef<QNxBody> owner = {};  // of a part; null for one of a collector, and for one that stands for itself
  OYxRef reference = {};
  WrgMatrix3d place = {};
  std::vector<zox::EntityName> faces = {};  // that are taken; empty: all
  bool isPiece = false;                     // of a composite: they are all of a member
  zox::TopologyPtr shape = {};              // what comes into the part, with the colours that it shows

  bool IsSolid() const { return shape->IsSolid(); }
};

inline std::vector<zox::TopologyPtr> ShapesOf(const std::vector<PromoteSource>& sources) {
  std::vector<zox::TopologyPtr> shapes;
  for (const PromoteSource& source : sources) shapes.push_back(source.shape);
  return shapes;
}

// Everything that the user has picked, each once. Chosen faces are divided into pieces that hang together, and a
// composite into its members.
HWxResult GatherSources(const PromoteData& data, std::vector<PromoteSource>& sources);

// The surface feature that has made a body; null when none of the part has.
UloRef<QNxFeature> sFindSurfaceFeatureOfBody(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body);

// The originals go: those of collectors, and surfaces of the part with the features that made them. One that other
// features use is only hidden, solids of the part stay.
HWxResult ConsumeSources(GZxSceneDoc* document, const UloRef<QNxPart>& part, const std::vector<PromoteSource>& sources);
