#pragma once

#include <filesystem>
#include <vector>

std::filesystem::path ExamplesFolder();
std::filesystem::path ReleasesFolder();  // part files as earlier releases have stored them
// The example transcripts that make a part each.
std::vector<std::filesystem::path> PartExamples();
