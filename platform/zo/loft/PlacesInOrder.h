#pragma once

#include <functional>
#include <vector>

#include "zo/loft/Outline.h"

namespace zox {

// Finds where a line passes the sections of a loft, and turns it round when that gives their order. `find` answers all
// places on the line as it runs, or none. When the loft is closed, the first one stands at the end once more, after a
// full round. Empty when the line passes them in another order, or has a corner on the way.
std::vector<double> PlacesInOrder(Outline& line, bool isClosed,
                                  const std::function<std::vector<double>(const Outline&)>& find);

}  // namespace zox
