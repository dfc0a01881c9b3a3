/*
 * Rows for the design views of a part and for the folder that holds them. A view row keeps a word
 * of flag bits that is stored with it; the folder adds no data and has a fixed label that cannot
 * be renamed.
 */
#pragma once

#include "gz/GZxDesignView.h"
#include "lh/KVxEntryFrame.h"
#include "qn/QNxPart.h"

// A design view; the master view has no object.
class KVxViewRepEntry final : public KVxEntryFrame<KVxViewRepEntry, GZxDesignView> {
  ULO_PERSISTENT(KVxViewRepEntry, KVxEntryBase, 0, L"{B4278FFF-BB1E-42D1-A750-5AAEC57680CE}")

 public:
  enum EFlag : uint32_t { E_Master = 0x1, E_Locked = 0x10 };

  static constexpr KVxEntryFacts kFacts{};
  using KVxEntryFrame::KVxEntryFrame;

  uint32_t GetFlags() const { return flags_; }
  // True if at least one of the bits is on: for the mask 0x11, E_Locked alone is enough.
  bool IsFlagOn(uint32_t bits) const { return (flags_ & bits) != 0; }
  void SetFlag(uint32_t bits) { flags_ = flags_ | bits; }

  template <class Archive>
  void Fields(Archive& a) {
    // Base first, then the flags: this order is the stored layout.
    a.template Base<KVxEntryBase>(this);
    a(flags_);
  }

 private:
  KVxViewRepEntry() = default;

  UloField<uint32_t> flags_;
};

// Holds the design views of a part.
class KVxViewRepFolderEntry final : public KVxEntryFrame<KVxViewRepFolderEntry, QNxPart> {
  ULO_PERSISTENT(KVxViewRepFolderEntry, KVxEntryBase, 0, L"{18BAA333-F7CE-48AE-A747-4FBF027714E2}")

 public:
  static constexpr KVxEntryFacts kFacts{.text = 0x604B2E38, .rename = KVxEntryFacts::E_Never};
  using KVxEntryFrame::KVxEntryFrame;

 private:
  KVxViewRepFolderEntry() = default;
};
