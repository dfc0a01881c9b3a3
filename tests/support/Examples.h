#pragma once

#include <filesystem>
#include <vector>

std::filesystem::path ExamplesFolder();
// The example transcripts that make a part each.
std::vector<std::filesystem::path> PartExamples();
