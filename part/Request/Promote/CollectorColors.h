#pragma once

#include "others/oy/OYxCollector.h"

// What is taken of a body outside the parts gets the colours that it shows there: those of its faces, of the whole body,
// or of the collector that holds it.
zox::TopologyPtr WithCollectorColors(const zox::TopologyPtr& taken, const ZOxBODY& body, const OYxRef& reference);
