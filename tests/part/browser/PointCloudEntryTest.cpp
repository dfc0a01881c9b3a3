/*
 * Checks the entries of attached point clouds and their folder: when the folder is shown, how
 * often the tree is fully rebuilt, which problem a cloud's state icon reports, and how activation
 * reaches a client. Clouds are attached below one folder node made by the fixture. Rebuilds are
 * counted by the arrangement, so tests compare the count with one noted just before.
 */
#include "browser/imported/KVxPointCloudEntry.h"

#include "EntryTestBase.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "support/RequestChecks.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloTransaction.h"
#include "yl/browser/YLxBrowserHelper.h"

namespace {
struct PointClouds : Entries {
  PointClouds() { QNxBrowserUtil::MakeBrowserVisible(folderNode, nullptr, nullptr, QNxBrowserUtil::eAfter); }

  // Adds the cloud as the last child of the folder under the given name and returns the node, from
  // which a test can get the entry.
  UloRef<QNxPointCloudHolder> Attach(const wchar_t* name) const {
    const auto cloud = Make<QNxPointCloudHolder>();
    QNxBrowserUtil::MakeBrowserVisible(cloud, folderNode, name, nullptr, QNxBrowserUtil::eLastChild);
    return cloud;
  }
  uint32_t Rebuilds() const { return part->GetDefaultArrangement()->FullRebuilds(); }

  UloRef<QNxPointCloudFolder> folderNode = Make<QNxPointCloudFolder>();
  Entry folder = Ask(folderNode);
};
}  // namespace

TEST_F(PointClouds, TheirFolderShowsWhileItHasSome) {
  EXPECT_FALSE(Below(root).Row(folder).ShouldDisplay);
  uint32_t before = Rebuilds();
  // Attaches two clouds but expects one full rebuild: the first makes the folder appear, the
  // second just joins it.
  const UloRef<QNxPointCloudHolder> clouds[] = {Attach(L"Hall"), Attach(L"Yard")};
  EXPECT_EQ(Rebuilds(), before + 1) << "for the first one";
  const LHxRow row = Below(root).Row(folder);
  EXPECT_TRUE(row.ShouldDisplay);
  EXPECT_EQ(row.Text, L"Point Clouds");
  EXPECT_NE(row.Icon, row.OpenIcon);

  before = Rebuilds();
  for (const UloRef<QNxPointCloudHolder>& cloud : clouds) {
    Ulo::Delete(cloud.Get());
    // Each deletion costs one rebuild. From a count of 5, the first cloud leaves 6 and the second
    // 7.
    EXPECT_EQ(Rebuilds(), ++before);
  }
  EXPECT_FALSE(Below(root).Row(UloRef<KVxEntryBase>(part->GetEntryOf(folderNode))).ShouldDisplay);

  UloTransaction transaction(L"attach");
  Attach(L"Roof");
  transaction.Commit();
  before = Rebuilds();
  // The attachment was the whole transaction, so undo removes the cloud and redo brings it back.
  // At least one rebuild is demanded each time, the exact number is left open.
  UloTransaction::Undo(part->GetUloDb());
  EXPECT_GT(Rebuilds(), before);
  before = Rebuilds();
  UloTransaction::Redo(part->GetUloDb());
  EXPECT_GT(Rebuilds(), before);
}

TEST_F(PointClouds, ShowTheirWorstProblem) {
  const auto cloud = Attach(L"Hall");
  const Entry entry(manager->FindBrowserEntry(cloud));
  const auto node = TQx::MakeChild<YLxPointCloudBaseNode>(part->GetSceneRoot(), cloud);
  // Shows the ranking when problems meet: a warning goes before cropping, and a missing or sick
  // cloud before both. The last row is missing and has a warning, and reports the missing file.
  const struct {
    bool isMissing, isSick, hasWarning, isCropped;
    uint32_t icon;
    const wchar_t* tooltip;
  } cases[] = {
      {false, false, false, false, LHx::kNoIcon, L""},
      {false, false, false, true, YLxBrowserUtil::PointCloudCroppedIcon(), L"The point cloud is cropped."},
      {false, false, true, true, YLxBrowserUtil::WarningIcon(), L"The point cloud was read with warnings."},
      {false, true, false, true, YLxBrowserUtil::UnresolvedIcon(), L"The linked file cannot be found."},
      {true, false, true, false, YLxBrowserUtil::UnresolvedIcon(), L"The linked file cannot be found."},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    cloud->SetUnresolved(test.isMissing);
    // The same cloud serves all rows, so each state is also set back explicitly. Without
    // SetHealthy the last row would still be sick from the one before.
    test.isSick ? cloud->SetComatose() : cloud->SetHealthy();
    node->SetCropped(test.isCropped);
    node->SetWarning(test.hasWarning);
    entry->Touch(manager.Get(), KVxEntryBase::E_Own);
    const LHxRow row = Below(folder).Row(entry);
    EXPECT_EQ(row.StateIcon, test.icon);
    EXPECT_EQ(row.StateIconTooltip, test.tooltip);
  }
  ExpectStored(part);
}

TEST_F(PointClouds, AreActivatedByTheClient) {
  struct Client final : YLxBrowserHelper {
    // Names the class of entries whose activation it wants to receive.
    Client() : YLxBrowserHelper(KVxPointCloudEntry::Meta()) {}
    void Activate(const UloRef<LHxEntry>& entry, const LHxContext&) override { activated = entry; }
    UloRef<LHxEntry> activated;
  };
  const Entry entry(manager->FindBrowserEntry(Attach(L"Hall")));
  EXPECT_TRUE(entry->Activate(anywhere).IsOk()) << "without a client nothing happens";
  // Made after the first activation on purpose: the same call succeeds without a client, and is
  // passed on once there is one.
  Client client;
  EXPECT_TRUE(entry->Activate(anywhere).IsOk());
  EXPECT_EQ(client.activated, entry);
}
