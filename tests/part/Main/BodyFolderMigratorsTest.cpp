/*
 * Rebuilds the state of a part without body folders by deleting them, passes the part through
 * OpenOlder, and expects the browser to look as it did before. The yardstick is a textual picture
 * of the browser tree, so Rows has to be taken before anything is deleted. After OpenOlder the
 * tests look folders and entries up afresh and compare them by text, label or node id.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "browser/model/KVxViewRepEntry.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/part/QNxPart.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"

namespace {

const std::wstring kCore = L"KvRVSegment", kBrowser = L"KvBrowserSegment";

// The browser as it is read, a row an entry
void List(const UloRef<LHxEntry>& entry, const std::wstring& indent, std::vector<std::wstring>& rows) {
  const std::string_view name = entry->GetMeta()->Name();
  rows.push_back(indent + std::wstring(name.begin(), name.end()) + L" " + entry->Text(LHxContext()));
  // Two more spaces for each level. The flat pattern case below counts on that width when it lifts
  // the tree by one level.
  for (const UloRef<LHxEntry>& child : entry->Children(LHxContext())) List(child, indent + L"  ", rows);
}
std::vector<std::wstring> Rows(KVxPartDoc* document) {
  std::vector<std::wstring> rows;
  List(KVx::RootEntry(document), L"", rows);
  return rows;
}

template <class T>
void DeleteAll(UloSegment* segment) {
  // Converting to UloRef<T> is the type filter: an object of another class gives an empty
  // reference and is passed over.
  for (const UloRef<UloIDed>& object : segment->Objects()) {
    if (const UloRef<T> found(object); found) Ulo::Delete(found);
  }
}

// The folders come in the order of the fragment's nodes. The tests rely on it: index 0 is the
// surfaces folder, index 1 the solids folder.
std::vector<UloRef<QNxBodyFolder>> Folders(KVxPartDoc* document) {
  std::vector<UloRef<QNxBodyFolder>> folders;
  for (const UloRef<QNxNode>& node : document->GetPart()->GetFragment()->GetNodes()) {
    if (const UloRef<QNxBodyFolder> folder(node); folder) folders.push_back(folder);
  }
  return folders;
}

}  // namespace

TEST(BodyFolders, AreMadeForOlderParts) {
  for (const bool isFlatPattern : {false, true}) {
    SCOPED_TRACE(isFlatPattern);
    Part part;
    if (isFlatPattern) part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
    part.Save();
    // Must come before the deletions, since these rows are what the migrated part is measured
    // against.
    std::vector<std::wstring> expected = Rows(part);
    DeleteAll<KVxBodyFolderEntry>(part->GetBrowserSegment());
    DeleteAll<KVxViewRepFolderEntry>(part->GetBrowserSegment());
    DeleteAll<QNxBodyFolder>(part->GetRVSegment());
    OpenOlder(part, {{kBrowser, {}, 104}, {kCore, {}, 229}});

    std::vector<std::wstring> rows = Rows(part);
    if (isFlatPattern) {  // the part stands below its document now
      EXPECT_TRUE(rows.front().starts_with(L"KVxPartDocEntry"));
      rows.erase(rows.begin());
      // Without the document's row everything is one level too deep, so "    X" has to become "
      // X" to match the rows from before.
      for (std::wstring& row : rows) row.erase(0, 2);
      // The part's own row is taken over from the result, so this case compares only the rows
      // below it.
      expected.front() = rows.front();
    }
    EXPECT_EQ(rows, expected);
    const auto folders = Folders(part);
    ASSERT_EQ(folders.size(), 2u);
    EXPECT_EQ(folders[0]->GetBrowserLabel(), HWxUtil::LoadHWxMessage(0x600400E3));
    EXPECT_EQ(folders[1]->GetBrowserLabel(), HWxUtil::LoadHWxMessage(0x600400E2));
    // In the order of Folders, so that kinds[i] belongs to folders[i].
    const uint32_t kinds[] = {KVxBodyFolderEntry::E_Surfaces, KVxBodyFolderEntry::E_Solids};
    for (size_t i = 0; i < 2; ++i) {
      const KVxEntryBase* entry = part->GetEntryManager()->FindBrowserEntry(folders[i]);
      EXPECT_TRUE(entry && entry->StateFlagIsSet(kinds[i]));
    }
  }
}

TEST(BodyFolders, EntriesThatShowSomethingElseGetTheirs) {
  // The second round is the control: its entry already shows the folder and must come through
  // unchanged.
  for (const bool isWrong : {true, false}) {
    Part part;
    part.Save();
    const std::vector<std::wstring> expected = Rows(part);
    // Kept as a number, so that it can be compared with the folder found after OpenOlder.
    const uint32_t solids = Folders(part)[1]->GetNodeId();
    const auto entry = UloRef<LHxEntry>(part->GetEntryManager()->FindBrowserEntry(Folders(part)[1]));
    // The entry of the solids folder now shows the part instead, which the migration has to put
    // right.
    if (isWrong) entry->SetSubject(part->GetPart());
    OpenOlder(part, {{kCore, {}, 255}});
    EXPECT_EQ(Rows(part), expected);
    ASSERT_EQ(Folders(part).size(), 2u);
    const UloRef<LHxEntry> shown(part->GetEntryManager()->FindBrowserEntry(Folders(part)[1]));
    // The same id means that the entry was led back to the existing folder, not to a newly made
    // one.
    EXPECT_EQ(UloRef<QNxBodyFolder>(shown->Subject())->GetNodeId(), solids);
  }
}

TEST(BodyFolders, NeedTheOriginFolder) {
  Part part;
  // Body folders are not made when there is no QNxBrowserFolder in the segment, and the part still
  // has to open.
  DeleteAll<QNxBrowserFolder>(part->GetRVSegment());
  OpenOlder(part, {{kBrowser, {}, 106}, {kCore, {}, 229}});
  EXPECT_TRUE(Folders(part).empty());
}

// Everything that there is to migrate, in one go.
TEST(OldestParts, BecomeLikeNewOnes) {
  Part part;
  part.Save();
  const std::vector<std::wstring> expected = Rows(part);
  DeleteAll<KVxBodyFolderEntry>(part->GetBrowserSegment());
  DeleteAll<KVxViewRepFolderEntry>(part->GetBrowserSegment());
  DeleteAll<QNxBodyFolder>(part->GetRVSegment());
  UloSegment* app = part->GetAppSegment();
  for (const HWxGUID& root :
       {KVxPartDoc::GetRepresentationManagerGuid(), KVxPartDoc::GetFlatPatternOrientationManagerGuid()}) {
    // Emptying a root leaves its index in place. The getters checked at the end must find managers
    // again.
    app->SetRoot(app->RootIndex(root, false), UloRefBase());
  }
  part->GetDesignViewSegment()->SetRoot(0, UloRefBase());

  OpenOlder(part, {{L"KvAppSegment", {{"KVxAppData", 1}}, 0}, {kBrowser, {}, 0}, {kCore, {{"QNxFeature", 4}}, 0}});
  EXPECT_EQ(Rows(part), expected);
  EXPECT_TRUE(part->GetSketch3dSettings() && part->GetDocDisplaySettings() && part->GetTextStyleManager());
  EXPECT_TRUE(part->GetFlatPatternOrientationManager() && part->GetDesignViewMgr());
  const UloRef<KVxPartRepresentationMgr> representations = part->GetRepresentationManager();
  // An assertion, because the next line goes through the reference.
  ASSERT_TRUE(representations);
  EXPECT_EQ(representations->GetActivePart(), part->GetPart());
  ExpectStored(part);
}
