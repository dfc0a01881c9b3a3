/*
 * Declares the top entry of a document with flat patterns, which takes its icon and name from the
 * document and reacts to file and representation events.
 */
#pragma once

#include "browser/model/KVxPartEntry.h"

// Stands at the top of a document with flat patterns; the entries of the part's representations are below it.
class KVxPartDocEntry final : public KVxPartEntry {
  ULO_PERSISTENT(KVxPartDocEntry, KVxPartEntry, 0, L"{D9389A04-E41B-4EE7-B582-F603817F6248}")

 public:
  KVxPartDocEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxPart>& part);

  using KVxPartEntry::Text;
  using KVxPartEntry::Touch;
  COLORREF BackgroundColor(const LHxContext&) const override { return GetSysColor(COLOR_BTNFACE); }
  uint32_t Icon(const LHxContext& context) const override;
  std::wstring Text(const LHxContext& context) const override;
  // Unlike KVxPartEntry, it does not look at E_Representation.
  bool CanRename(const LHxContext& context) const override { return FunctionalInCurrentContext(context); }
  void CreateModifiers(const LHxContext& context) const override;
  bool OnEvent(const UloEvent* event) override;
  void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const override;
  std::wstring GetHowToHelp() const override { return L"KV_Sheet_Metal"; }
  // Does nothing, which keeps KVxPartEntry::Touch from creating feature rows or an end of part
  // below this entry.
  bool Touch(KVxEntryManager*, ETouchHint, void*) override { return false; }

 private:
  KVxPartDocEntry() = default;
  void RemoveEntryOf(const UloRef<UloIDed>& part);
};
