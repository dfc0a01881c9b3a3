#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "hwx/HWxResult.h"
#include "zo/body/Topology.h"

// Solids and sheets as SAT text, in which modelers exchange them. One unit of length is 10 mm.
namespace zox {

HWxResult WriteSat(std::span<const TopologyPtr> bodies, std::string& text);

// Reads the format from version 4 on. A text that is cut short or damaged is refused. The faces are named after the
// feature and their place in the text.
HWxResult ReadSat(FeatureName feature, std::string_view text, std::vector<TopologyPtr>& bodies);

// Write and read files of this text. A file that can't be written whole leaves nothing behind.
HWxResult SaveSat(const std::string& path, std::span<const TopologyPtr> bodies);
HWxResult LoadSat(FeatureName feature, const std::string& path, std::vector<TopologyPtr>& bodies);

}  // namespace zox
