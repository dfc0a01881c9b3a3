/*
 * Gives the folders of the examples and releases, whose paths come from macros, and lists the
 * transcripts among the examples.
 */
#include "Examples.h"

std::filesystem::path ExamplesFolder() { return KELVO_EXAMPLES; }
std::filesystem::path ReleasesFolder() { return KELVO_RELEASES; }

std::vector<std::filesystem::path> PartExamples() {
  std::vector<std::filesystem::path> transcripts;
  // Subfolders are not searched, and the order of the files is unspecified.
  for (const auto& entry : std::filesystem::directory_iterator(ExamplesFolder())) {
    if (entry.path().extension() == ".txt") transcripts.push_back(entry.path());
  }
  return transcripts;
}
