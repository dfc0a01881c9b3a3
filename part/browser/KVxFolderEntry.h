#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/QNxBrowserNodes.h"

// A folder of the browser's own structure, such as the origin of a part.
class KVxFolderEntry final : public KVxEntryFrame<KVxFolderEntry, QNxBrowserFolder> {
  ULO_PERSISTENT(KVxFolderEntry, KVxEntryBase, 1, L"{6CDD3AB0-62C0-11D2-801F-00A0C9C794D6}")

 public:
  static constexpr KVxEntryFacts kFacts{.help = L"KV_Origin"};
  using KVxEntryFrame::KVxEntryFrame;

 private:
  KVxFolderEntry() = default;
};
