#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "lh/LHxExternalEntry.h"
#include "ulo/UloTxnBulletin.h"
#include "yl/select/OWxPathedObject.h"

// An entry that a program outside puts into the browser of a part.
class KVxEBEEntry final : public LHxExternalEntry {
  ULO_PERSISTENT(KVxEBEEntry, LHxExternalEntry, 0, L"{83A656D0-BFAD-4E92-89DA-E8C28227E0CA}")

 public:
  using LHxExternalEntry::LHxExternalEntry;

  // Sets the segment in which new entries are made, as long as it is there. Without it there are none.
  static void Initialize(LHxExternalEntryType* type, UloSegment* segment) { Initialize(segment); }
  static void Initialize(UloSegment* segment);
  // Adds an entry; null when the name is taken there. An empty name stands for "Entry" and a number.
  static KVxEBEEntry* CreateEntry(const UloRef<LHxArrangement>& arrangement, const std::wstring& name);
  static KVxEBEEntry* CreateEntry(const UloRef<LHxEntry>& parent, const std::wstring& name);

  uint32_t Icon(const LHxContext&) const override { return 0; }
  bool ShouldDisplay(const LHxContext&) const override;
  bool CanRename(const LHxContext&) const override;
  SmartPtr<HWxSelection> BuildSelection(const LHxContext& context) const override;

 private:
  KVxEBEEntry() = default;
  template <class Place>
  static KVxEBEEntry* CreateAt(const UloRef<Place>& place, const std::wstring& name);

  static inline UloSegment* segment_ = nullptr;
};

// The objects that are selected with external entries, by the ids of these. They belong to who adds them.
class KVxDEBESelectionsManager {
 public:
  static KVxDEBESelectionsManager* Get();

  void Add(uint32_t entry, OWxPathedObjects* objects) { objects_.emplace(entry, objects); }  // the first ones stay
  void Remove(uint32_t entry) { objects_.erase(entry); }
  OWxPathedObjects* Objects(uint32_t entry) const;  // null for none

 private:
  std::map<uint32_t, OWxPathedObjects*> objects_;
};

// Forgets the selection of an entry when the record of its making goes.
class KVxRemoveEBEEntryBulletin final : public UloTxnBulletin {
 public:
  explicit KVxRemoveEBEEntryBulletin(const KVxEBEEntry* entry);
  ~KVxRemoveEBEEntryBulletin() override { KVxDEBESelectionsManager::Get()->Remove(entry_); }

 private:
  uint32_t entry_;  // the entry itself may be gone by then
};
