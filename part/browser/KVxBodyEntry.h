#pragma once

#include "lh/KVxEntryFrame.h"
#include "qn/QNxBrowserNodes.h"

// The folder of a part's solid or surface bodies. An older part has no node for it.
class KVxBodyFolderEntry final : public KVxEntryFrame<KVxBodyFolderEntry, QNxBrowserFolder> {
  ULO_PERSISTENT(KVxBodyFolderEntry, KVxEntryBase, 0, L"{240BF169-6138-444D-B5B0-B7E01C576E51}")

 public:
  static constexpr KVxEntryFacts kFacts{};
  using KVxEntryFrame::KVxEntryFrame;

 private:
  KVxBodyFolderEntry() = default;
};
