#pragma once

#include <vector>

#include "hwx/HWxResult.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "wrg/BBox.h"
#include "zo/cut/Split.h"

class QNxFeature;

// The tool of a trim: a body, one of its faces, the wall over a wire of a sketch, or a plane. Previews and features
// make their sheet of it.
struct TrimTool {
  zox::TopologyPtr body;
  std::uint32_t face = zox::kNoIndex;  // kNoIndex: the whole body
  zox::TopologyPtr wire;
  UloRef<QNxPlanarSketch> sketch;
  UloRef<QNxPlane> plane;

  HWxResult MakeSheet(zox::FeatureName feature, const BBox& around, zox::TopologyPtr& sheet) const;
};

// Finds the parts that a trim takes away, in the sheet as the trim finds it: a region for each, with a point on it now.
HWxResult FindTrimmedRegions(const UloRef<QNxFeature>& trim, std::vector<zox::SheetRegion>& regions);
