#pragma once

#include "browser/KVxViewRepEntry.h"

// The part itself, at the top of the browser.
class KVxPartEntry final : public KVxEntryFrame<KVxPartEntry, QNxPart> {
  ULO_PERSISTENT(KVxPartEntry, KVxEntryBase, 1, L"{F7676AB1-3618-11D2-8012-00A0C9C794D6}")

 public:
  enum EState : uint32_t { E_Representation = 0x200, E_Folded = 0x400 };  // in a document of a flat pattern

  static constexpr KVxEntryFacts kFacts{.help = L"KV_Part", .labelled = false};
  using KVxEntryFrame::KVxEntryFrame;

  UloRef<KVxViewRepFolderEntry> FindViewRepFolderEntry() const;

 private:
  KVxPartEntry() = default;
};
