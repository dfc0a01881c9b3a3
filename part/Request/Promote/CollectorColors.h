#pragma once

#include "others/oy/OYxCollector.h"

// Colours what is taken of a body outside the parts as it looks there: by the colours of its faces, of the whole body,
// or of the collector that holds it.
zox::TopologyPtr WithCollectorColors(const zox::TopologyPtr& taken, const ZOxBODY& body, const OYxRef& reference);
