/*
 * Deletes the browser rows of a part one after the other, with each combination of the three
 * delete options, and checks that undo, redo and reopening show the same states again. DeleteRows
 * records a Moment at the start and after each deletion that succeeds; the test then walks that
 * list backwards with Undo and forwards with Redo, so one deletion has to be one undo step. After
 * reopening, the tree and the volumes are compared but not the stored form.
 */
#include "Request/Delete/DeleteRequest.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"

namespace {
struct Moment {
  explicit Moment(KVxPartDoc* document)
      : tree(ShownTree(document)), volumes(Volumes(document)), form(*document->GetUloDb()) {
    // The search starts at 1, so a line break in first place is not taken for the end of the name.
    tree.erase(0, tree.find('\n', 1));  // the name of the part
  }
  void ExpectShown(KVxPartDoc* document) const {
    const Moment now(document);
    EXPECT_EQ(tree, now.tree);
    ASSERT_EQ(volumes.size(), now.volumes.size());
    for (size_t i = 0; i < volumes.size(); ++i) EXPECT_NEAR(volumes[i], now.volumes[i], 1e-6);
  }
  void Expect(KVxPartDoc* document) const {
    EXPECT_TRUE(SameForm(form, StoredForm(*document->GetUloDb())));
    ExpectShown(document);
  }

  std::string tree;
  std::vector<double> volumes;
  StoredForm form;
};

void OpenAgain(Part& part) {
  part.Save();
  part.Close();
  GZxSketchPreferences& sketching = SVxUtil::GetPreferences()->GetSketchPreferences();
  sketching.SetFlag(GZxSketchPreferences::E_NoBaseSketch);  // a part without sketches would get one
  part.Open();
  sketching.ClearFlag(GZxSketchPreferences::E_NoBaseSketch);
}

// One row after the other, if it is still there. One that is refused leaves the part as it is. Answers each state.
std::vector<Moment> DeleteRows(KVxPartDoc* document, int flags) {
  std::vector<Moment> moments{Moment(document)};
  QNxNodes rows;
  QNxBrowserUtil::GetAllBrowserNodesInOrderNoDups(document->GetPart()->GetFragment(), rows);
  for (const UloRef<QNxNode>& row : rows) {
    // The rows are gathered once, before anything goes, so an earlier deletion may have emptied
    // this reference.
    if (!row) continue;
    SCOPED_TRACE(HWxText::ToUtf8(row->GetBrowserLabel()));
    DeleteData data(QNxNodeSet{row});
    // The bits are independent: flags 5 takes dependents and work features along, but not consumed
    // sketches.
    data.deleteDependents = flags & 1;
    data.deleteConsumedSketches = flags & 2;
    data.deleteWorkFeatures = flags & 4;
    if (document->ProcessChangeRequest(new RQxDeleteRequest(&data)).IsOk()) {
      moments.emplace_back(document);
    } else {
      moments.back().Expect(document);
    }
  }
  return moments;
}
}  // namespace

class DeletedRows : public testing::TestWithParam<MadeKind> {};
TEST_P(DeletedRows, ComeBackAndGoAgain) {
  std::vector<std::wstring> lines = GetParam().All();
  for (int flags = 0; flags < 8; ++flags) {
    SCOPED_TRACE(testing::Message() << "flags " << flags);
    Part part;
    ASSERT_OK(Replay(part, lines));
    const std::vector<Moment> moments = DeleteRows(part, flags);
    ASSERT_GT(moments.size(), 1u);
    // With three moments this visits 1 and then 0; the last moment is the present state.
    for (size_t i = moments.size() - 1; i-- > 0;) {
      ASSERT_TRUE(part->Undo());
      moments[i].Expect(part);
    }
    for (size_t i = 1; i < moments.size(); ++i) {
      ASSERT_TRUE(part->Redo());
      moments[i].Expect(part);
    }
    OpenAgain(part);
    moments.back().ExpectShown(part);
    (void)part->GetPart()->UpdateComponent(true, nullptr);  // what was sick still is
    moments.back().ExpectShown(part);
  }
}
INSTANTIATE_TEST_SUITE_P(All, DeletedRows, testing::ValuesIn(MadeKinds()),
                         [](const auto& test) { return test.param.name; });
