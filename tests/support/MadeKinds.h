#pragma once

#include <ostream>
#include <string>
#include <vector>

// Transcript lines that make features of a kind: the start, and what the last line makes on it.
struct MadeKind {
  const char* name;
  std::vector<std::wstring> start, lines;

  std::vector<std::wstring> All() const {
    std::vector<std::wstring> all = start;
    all.insert(all.end(), lines.begin(), lines.end());
    return all;
  }
  friend std::ostream& operator<<(std::ostream& out, const MadeKind& kind) { return out << kind.name; }
};
const std::vector<MadeKind>& MadeKinds();
