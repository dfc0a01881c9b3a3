#pragma once

#include <gtest/gtest.h>

#include "lh/KVxEntryFrame.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "qn/part/QNxPart.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"
#include "ulo/UloTransaction.h"

// An entry class as a document has them: its facts, and a bit of its own.
class NodeEntry final : public KVxEntryFrame<NodeEntry, QNxNode> {
  ULO_PERSISTENT(NodeEntry, KVxEntryBase, 0)

 public:
  static constexpr uint32_t kOwnBit = 0x200, kFilter = 0x604B2BCB;
  static constexpr KVxEntryFacts kFacts{.help = L"KV_Node", .filters = {kFilter}};
  using KVxEntryFrame::KVxEntryFrame;

  void GoodbyeChild(const LHxEntry* child) override { gone.emplace_back(child); }
  bool OnEvent(const UloEvent* event) override;
  std::vector<UloRef<LHxEntry>> gone;
  std::vector<std::pair<uint32_t, const UloMetaType*>> heard;  // code and class of the child

 protected:
  // Has the last word, as a class, on flags that follow the state of the node.
  void OnTouch(KVxEntryManager*, ETouchHint hint) override {
    SetStateFlag(kOwnBit);
    SetStateFlag(kInvisible, false);
  }
};

// A document's browser of a part, with one supplier for all nodes.
struct Browser : testing::Test {
  Browser();
  static UloRef<NodeEntry> Make(const UloRef<LHxEntry>& parent, const UloRef<LHxEntry>& anchor = {},
                                bool before = true);
  std::vector<std::byte> Stored() const { return UloLoader::Save(*segment); }
  std::vector<std::wstring> Labels(const UloRef<LHxEntry>& parent) const;

  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"browser", nullptr);
  UloSegment* design = database.CreateSegment(L"design", nullptr);
  UloRef<QNxPart> part;
  UloRef<LHxDocManager> documents;
  UloRef<LHxArrangement> arrangement;
  UloRef<KVxEntryManager> manager;
  UloRef<NodeEntry> root;
};
