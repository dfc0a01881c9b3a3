#pragma once

#include <algorithm>
#include <vector>

namespace zox {

// Puts pieces into chains in which each begins where the one before it ends, and goes on at both ends as long as
// anything fits; a closed chain takes no more. Pieces have GetStartPosition(), GetEndPosition() and Turned(), the same
// piece backwards. The first piece of each chain is the first that is left, and keeps its direction.
template <class Piece>
std::vector<std::vector<Piece>> Chains(std::vector<Piece> pieces) {
  std::vector<std::vector<Piece>> chains;
  while (!pieces.empty()) {
    std::vector<Piece> chain{pieces.front()};
    pieces.erase(pieces.begin());
    const auto take = [&](const auto& end, bool after) {
      const auto touches = [&](const Piece& piece) {
        return piece.GetStartPosition() == end || piece.GetEndPosition() == end;
      };
      const auto next = std::find_if(pieces.begin(), pieces.end(), touches);
      if (next == pieces.end()) return false;
      const bool fits = (after ? next->GetStartPosition() : next->GetEndPosition()) == end;
      chain.insert(after ? chain.end() : chain.begin(), fits ? *next : next->Turned());
      pieces.erase(next);
      return true;
    };
    while (!(chain.front().GetStartPosition() == chain.back().GetEndPosition()) &&
           (take(chain.back().GetEndPosition(), true) || take(chain.front().GetStartPosition(), false))) {
    }
    chains.push_back(std::move(chain));
  }
  return chains;
}

}  // namespace zox
