/*
 * Checks entries that are made through KVxEBEEntry: their names, their answers on display and
 * renaming, and the selections kept for them by number. Initialize must come before the first
 * CreateEntry, which gives nothing until then.
 */
#include "EntryTestBase.h"
#include "browser/model/KVxEBEEntry.h"
#include "support/RequestChecks.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloTransaction.h"

TEST_F(Entries, ExternalOnesHaveNamesOfTheirOwn) {
  const UloRef<LHxEntry> parent = root;
  EXPECT_FALSE(KVxEBEEntry::CreateEntry(parent, L"early"));
  KVxEBEEntry::Initialize(part->GetBrowserSegment());
  const UloRef<KVxEBEEntry> first(KVxEBEEntry::CreateEntry(parent, L"")), second(KVxEBEEntry::CreateEntry(parent, L""));
  ASSERT_TRUE(first && second);
  // An empty name is replaced by a made one, "Entry" and a number. The start is not fixed, so only
  // the step is checked: after Entry4 comes Entry5.
  const std::wstring name = first->Name();
  ASSERT_TRUE(name.starts_with(L"Entry"));
  EXPECT_EQ(second->Name(), L"Entry" + std::to_wstring(std::stoi(name.substr(5)) + 1));
  EXPECT_EQ(first->TypeName(), L"ExternalBrowserEntryType");
  EXPECT_FALSE(KVxEBEEntry::CreateEntry(parent, name));
  EXPECT_TRUE(KVxEBEEntry::CreateEntry(part->GetDefaultArrangement(), name)) << "another place";

  std::string shown, renamed;
  // The answers go on where others have left them, so they are read from the next refusal on.
  int granted = 0;
  while (first->ShouldDisplay(anywhere) && granted < 7) ++granted;
  // Seven grants in a row would mean that no refusal comes. Otherwise the last answer was a
  // refusal, and the pattern of two grants and a refusal starts afresh.
  EXPECT_LT(granted, 7);
  for (int i = 0; i < 6; ++i) shown += first->ShouldDisplay(anywhere) ? '+' : '-';
  // Brings the alternating answers to a grant, so the four below begin with a refusal.
  if (!second->CanRename(anywhere)) {
    EXPECT_TRUE(second->CanRename(anywhere));
  }
  for (int i = 0; i < 4; ++i) renamed += second->CanRename(anywhere) ? '+' : '-';
  EXPECT_EQ(shown, "++-++-");
  EXPECT_EQ(renamed, "-+-+");
  ExpectStored(part);
  EXPECT_FALSE(KVxEBEEntry::CreateEntry(UloRef<LHxEntry>(part->GetBrowserRoot()), L"late")) << "its segment was closed";
}

TEST_F(Entries, TheSelectionOfAnExternalOneIsForgottenWithItsMaking) {
  KVxEBEEntry::Initialize(part->GetBrowserSegment());
  OWxPathedObjects objects, others;
  uint32_t id = 0;
  {
    UloTransaction transaction(L"entry");
    id = KVxEBEEntry::CreateEntry(UloRef<LHxEntry>(root), L"mine")->EntryId();
    KVxDEBESelectionsManager::Get()->Add(id, &objects);
    KVxDEBESelectionsManager::Get()->Add(id, &others);
    transaction.Commit();
  }
  // The second Add for the same number did not replace the first.
  EXPECT_EQ(KVxDEBESelectionsManager::Get()->Objects(id), &objects);
  part.Close();
  EXPECT_FALSE(KVxDEBESelectionsManager::Get()->Objects(id));
}
