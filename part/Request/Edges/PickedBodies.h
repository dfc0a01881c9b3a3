#pragma once

#include <cstddef>
#include <vector>

class FeatureStates;
class PickList;

// The bodies that a feature changes are those of what was picked for it.
namespace PickedBodies {
void Pass(FeatureStates& states, std::size_t position, const std::vector<const PickList*>& picks);
}
