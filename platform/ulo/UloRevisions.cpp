/*
 * Keeps names and revisions in order of addition; a search goes from the front, so the first of
 * two equal names wins.
 */
#include "ulo/UloRevisions.h"

UloRevisions::UloRevisions(std::initializer_list<std::pair<std::string, uint16_t>> classes) : classes_(classes) {}

void UloRevisions::Add(std::string name, uint16_t revision) { classes_.emplace_back(std::move(name), revision); }

uint16_t UloRevisions::Find(std::string_view name, uint16_t otherwise) const {
  for (const auto& [known, revision] : classes_) {
    if (known == name) return revision;
  }
  return otherwise;
}
