/*
 * Deletes a browser object from inside an event while a fixed series of model changes runs, and
 * then uses the tree again. The loops pair each object that can be listened to with each that can
 * be deleted, with and without a transaction. A recorded run also compares the stored form after
 * an undo with the one from before.
 */
#include "EntryTestBase.h"
#include "browser/model/KVxViewRepEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "ulo/UloTransaction.h"

namespace {
// Deletes an entry at the first event it hears.
class Deleter final : public UloObjectObserver {
 public:
  explicit Deleter(const UloRef<UloIDed>& victim) : victim_(victim) {}
  bool OnEvent(const UloEvent*) override {
    heard = true;
    Ulo::Delete(victim_);
    return false;
  }
  bool heard = false;

 private:
  UloRef<UloIDed> victim_;
};
}  // namespace

// Whatever goes while the browser follows the model, the rest stays in order, and an undo brings all of it back.
TEST(EntryDeletion, IsSafeInsideOfEvents) {
  // The values are indices into the array of places below, so both must keep the same order.
  enum Place { OfPart, OfRoot, OfFolder, OfOther, OfEntry, kPlaces };
  for (bool recorded : {true, false}) {
    for (int source = 0; source < kPlaces; ++source) {
      // Starts behind the part, which is listened to but not deleted. That makes 2 * 5 * 4 = 40
      // runs, each with a new part.
      for (int victim = OfRoot; victim < kPlaces; ++victim) {
        SCOPED_TRACE(testing::Message() << recorded << ' ' << source << ' ' << victim);
        Part part;
        const UloRef<QNxPart> model = part->GetPart();
        const UloRef<KVxEntryManager> manager = part->GetEntryManager();
        auto make = [&](const wchar_t* label) {
          const auto node = QNx::Make<QNxBrowserFolder>(model->GetFragment());
          QNxBrowserUtil::MakeBrowserVisible(node, nullptr, label, nullptr, QNxBrowserUtil::eAfter);
          return UloRef<QNxNode>(node);
        };
        const UloRef<QNxNode> folder = make(L"folder"), other = make(L"other"), node = make(L"node");
        const UloRef<UloIDed> places[] = {model, part->GetBrowserRoot(), manager->FindBrowserEntry(folder),
                                          manager->FindBrowserEntry(other), manager->FindBrowserEntry(node)};
        Deleter deleter(places[victim]);
        // Hearing both phases lets the deletion fall before a change as well as after it.
        UloNotifier::NotifyOnEventTo(places[source], UloNotifier::kPre | UloNotifier::kPost, &deleter);

        const StoredForm before(*part->GetUloDb());
        auto change = [&] {
          // The node is below the second folder when that one is deleted at the end, and it is
          // still renamed afterwards.
          QNxBrowserUtil::AppendNestedBrowserChild(folder, node);
          node->SetBrowserLabel(L"renamed");
          QNxBrowserUtil::AppendNestedBrowserChild(other, node);
          part->GetDesignViewMgr()->ActivateDesignView(part->GetDesignViewMgr()->CreateDesignView(L"view"));
          folder->SetVisible(false);
          Ulo::Delete(other);
        };
        if (recorded) {
          UloTransaction transaction(L"change");
          change();
          transaction.Commit();
        } else {
          change();
        }
        // The result is dropped: walking the tree after the deletion is what counts here.
        ShownTree(part);
        if (recorded) {
          EXPECT_TRUE(UloTransaction::Undo(part->GetUloDb()));
          EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
          EXPECT_TRUE(UloTransaction::Redo(part->GetUloDb()));
        }
        node->SetBrowserLabel(L"again");
        ShownTree(part);
        // The observer is a local of this round, so it must be taken off before it goes out of
        // scope.
        UloNotifier::EraseObserverOf(places[source], &deleter);
      }
    }
  }
}
