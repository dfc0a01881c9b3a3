/*
 * Checks that the browser folder of design views follows the manager of the views. Each change is
 * made at the manager or at a view, and the result is read back through the entries as one line of
 * text, so label, order and icons are compared together. The tests cover changes, undo and redo,
 * and deletion of the entries while the views live on.
 */
#include "EntryTestBase.h"
#include "browser/model/KVxViewRepEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "hwx/HWxStringResource.h"
#include "lh/YLxBrowserIcons.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "ulo/UloTransaction.h"

namespace {
struct DesignViewEntries : Entries {
  // The rows with a mark at the active and a sign at the locked ones
  std::wstring Rows() const {
    // The folder's own text comes first, then a colon, so "View: a: #Master *a b" has the folder
    // "View: a" and three rows.
    std::wstring rows = folder->Text(anywhere) + L":";
    for (const UloRef<LHxEntry>& child : folder->Children(anywhere)) {
      const UloRef<KVxViewRepEntry> entry(child);
      rows += L' ';
      if (entry->StateIcon(anywhere) == YLxBrowserUtil::ViewRepActiveIcon()) rows += L'*';
      if (entry->Icon(anywhere) == YLxBrowserUtil::ViewRepLockedIcon()) rows += L'#';
      rows += entry->Text(anywhere);
    }
    return rows;
  }

  UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  UloRef<KVxViewRepFolderEntry> folder = root->FindViewRepFolderEntry();
};
}  // namespace

TEST_F(DesignViewEntries, FollowTheDesignViews) {
  ASSERT_TRUE(folder);
  views->ActivateDesignView({});
  EXPECT_EQ(Rows(), L"View: Master: #Master");
  const UloRef<GZxDesignView> a = views->CreateDesignView(L"a"), b = views->CreateDesignView(L"b");
  EXPECT_EQ(Rows(), L"View: b: #Master a b") << "without an active one the last gives the name";
  views->ActivateDesignView(a);
  EXPECT_EQ(Rows(), L"View: a: #Master *a b");
  views->ActivateDesignView(b);
  views->SetLocked(a, true);
  EXPECT_EQ(Rows(), L"View: b: #Master #a *b");
  views->SetLocked(a, false);
  // A transient view does not get the mark when it is activated: the row of Master and the
  // folder's name take its place.
  a->SetTransient(true);
  views->ActivateDesignView(a);
  EXPECT_EQ(Rows(), L"View: Master: *#Master a b");

  // Cleared first, so that the flag read below can only come from the new name.
  folder->ClearModified();
  b->SetName(L"c");
  views->DesignViewChanged(b);
  EXPECT_TRUE(folder->IsModified());
  EXPECT_EQ(Rows(), L"View: Master: *#Master a c");
  views->DeleteDesignView(b);
  EXPECT_EQ(Rows(), L"View: Master: *#Master a");
  a->SetTransient(false);
  views->ActivateDesignView(a);
  ExpectStored(part);
  EXPECT_EQ(part->GetDesignViewMgr()->GetActiveDesignView(false)->GetName(), L"a") << "the user goes on in it";
}

TEST_F(DesignViewEntries, AreUndoneWithTheirViews) {
  const StoredForm before(*part->GetUloDb());
  {
    UloTransaction transaction(L"views");
    views->ActivateDesignView(views->CreateDesignView(L"a"));
    transaction.Commit();
  }
  const std::wstring after = Rows();
  EXPECT_TRUE(UloTransaction::Undo(part->GetUloDb()));
  EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  EXPECT_TRUE(UloTransaction::Redo(part->GetUloDb()));
  EXPECT_EQ(Rows(), after);
}

TEST_F(DesignViewEntries, EndWithTheirFolderAndTheFolderWithThePart) {
  const UloRef<GZxDesignView> view = views->CreateDesignView(L"a");
  // Master and the new view make two. The references are held to see them turn empty.
  const LHxEntry::Entries children = folder->Children(anywhere);
  ASSERT_EQ(children.size(), 2u);
  Ulo::Delete(root);
  EXPECT_FALSE(folder);
  for (const UloRef<LHxEntry>& child : children) EXPECT_FALSE(child);
  EXPECT_FALSE(manager->FindBrowserEntry(view));
  // The view outlives its entry, so changing and deleting it must work with no folder left to
  // tell.
  views->SetLocked(view, true);
  views->DeleteDesignView(view);
}
