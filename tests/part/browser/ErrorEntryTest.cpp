/*
 * Checks the entries that list the faults of an imported body, grouped by kind below one folder
 * entry. The fixture puts faults into an analyst, and Rows rebuilds the entries from it and
 * returns them as text. Nothing in the tests updates the list but Rows, so a change of the faults
 * is seen after the next call. The second test looks at what groups and records take from the
 * entry above them.
 */
#include "browser/model/ErrorEntry.h"

#include "EntryTestBase.h"
#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "Main/ErrorGlyphVisibilityActive.h"
#include "lh/YLxBrowserIcons.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// A body that was imported, with an analyst, and the entry that its faults are listed below.
struct ErrorEntries : Entries {
  // Each step needs the one before: the feature gives the body that faults are added to, and the
  // analyst is made for the collector and then set in it.
  ErrorEntries() {
    const auto request = RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3);
    EXPECT_TRUE(part->ProcessChangeRequest(request).IsOk());
    feature = request->GetFeature();
    collector = Make<QNxImportFileObjectCollector>(L"imported");
    analyst = UloRef<WVxDataAnalyst>(Ulo::New<WVxDataAnalyst>(Ulo::SegmentOf(collector), collector));
    collector->SetDataAnalyst(analyst);
    entry = Ask(Make<QNxBrowserFolder>());
  }
  // The kind is an index into the error codes: 2 gives the text of GetErrorCodes()[2].
  UloRef<WVxErrorRecord> Fault(uint32_t kind) { return analyst->AddError(feature->State<QNxBody>(0), kind); }
  // "kind(count): record record; ..."
  std::wstring Rows() {
    // The present children are passed along, and groups and records that still apply keep their
    // entries.
    ErrorEntry::BuildErrorEntries(manager.Get(), feature, entry, collector, entry->Children(anywhere));
    std::wstring rows;
    for (const UloRef<LHxEntry>& group : entry->Children(anywhere)) {
      rows += group->Text(anywhere) + L":";
      for (const UloRef<LHxEntry>& record : group->Children(anywhere)) rows += L" " + record->Text(anywhere);
      rows += L"; ";
    }
    return rows;
  }

  UloRef<QNxFeature> feature;
  UloRef<QNxImportFileObjectCollector> collector;
  UloRef<WVxDataAnalyst> analyst;
  Entry entry;
};
}  // namespace

TEST_F(ErrorEntries, ListTheActiveFaultsByKind) {
  const std::wstring gap = HWxUtil::LoadHWxMessage(WVxDataAnalyst::GetErrorCodes()[0]),
                     sliver = HWxUtil::LoadHWxMessage(WVxDataAnalyst::GetErrorCodes()[2]);
  EXPECT_EQ(Rows(), L"");
  const UloRef<WVxErrorRecord> first = Fault(2), second = Fault(2);
  EXPECT_EQ(Rows(), sliver + L"(2): " + sliver + L"1 " + sliver + L"2; ");
  // The group of the two faults and the record of the second one, held to see that a rebuild keeps
  // them.
  const UloRef<LHxEntry> group = entry->Children(anywhere).front(), kept = group->Children(anywhere).back();

  // The count falls from 2 to 1, but the record that stays keeps its number 2. The new kind comes
  // behind the old group although its index is lower.
  first->SetActive(false);
  const UloRef<WVxErrorRecord> other = Fault(0);
  EXPECT_EQ(Rows(), sliver + L"(1): " + sliver + L"2; " + gap + L"(1): " + gap + L"1; ");
  EXPECT_EQ(entry->Children(anywhere).front(), group);
  EXPECT_EQ(group->Children(anywhere), (LHxEntry::Entries{kept}));
  EXPECT_FALSE(manager->FindBrowserEntry(first));

  // With its last fault gone the group goes too, and the held references turn empty.
  Ulo::Delete(second);
  EXPECT_EQ(Rows(), gap + L"(1): " + gap + L"1; ");
  EXPECT_FALSE(group);
  EXPECT_FALSE(kept);
  // The faults stay in the analyst, so setting it again below brings the same row back.
  collector->SetDataAnalyst(nullptr);
  EXPECT_EQ(Rows(), L"");
  EXPECT_FALSE(manager->FindBrowserEntry(other));

  collector->SetDataAnalyst(analyst);
  EXPECT_EQ(Rows(), gap + L"(1): " + gap + L"1; ");
  ExpectStored(part);
}

TEST_F(ErrorEntries, LookLikeTheEntryTheyStandBelowAndGoWithIt) {
  Fault(0);
  // Called for its effect: it makes the entries that are read next.
  Rows();
  const UloRef<LHxEntry> group = entry->Children(anywhere).front(), record = group->Children(anywhere).front();
  entry->SetStateFlag(KVxEntryBase::kSuppressed);
  EXPECT_EQ(group->ForegroundColor(anywhere), GetSysColor(COLOR_GRAYTEXT));
  EXPECT_EQ(record->ForegroundColor(anywhere), GetSysColor(COLOR_GRAYTEXT));

  auto* repair = dynamic_cast<KVxSurfaceRepairCtx*>(part->GetSurfaceRepairCtx(true));
  ASSERT_TRUE(repair->Attach(collector));
  // Adding the group is not enough for the icon. It is shown while the object in the block below
  // lives, and the record, which was not added, gets none.
  repair->AddEntry(group);
  EXPECT_EQ(group->StateIcon(anywhere), LHx::kNoIcon);
  {
    const ErrorGlyphVisibilityActive shown;
    EXPECT_EQ(group->StateIcon(anywhere), YLxBrowserUtil::ViewRepActiveIcon());
    EXPECT_EQ(record->StateIcon(anywhere), LHx::kNoIcon) << "another entry";
  }
  repair->Detach(false);

  Ulo::Delete(entry);
  EXPECT_FALSE(group);
  EXPECT_FALSE(record);
}
