#pragma once

#include <string>
#include <vector>

// Lines of all sorts that are all right, from part/Request/GoodLines.def, with what the part needs for each.
struct GoodLine {
  std::wstring line;
  std::vector<std::wstring> before = {};
  std::wstring free = {};  // keys under which anything goes
};
const std::vector<GoodLine>& GoodLines();

// What all of them start from: a block of 10 × 6 × 4 with a corner in the origin (11.3), another one that overlaps its
// end (12.3), a pin (13.3), a sheet above the block (14.3) and one across that (15.3).
const std::vector<std::wstring>& GoodLinesStart();
