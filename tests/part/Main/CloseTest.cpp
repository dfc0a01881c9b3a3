/*
 * Checks what closing a part document releases, when it asks about changes, and how paths are
 * translated between scene and browser. The memory test runs a full cycle of editing, undoing,
 * saving, closing and reopening many times and compares the heap in use. The other tests call the
 * single steps of closing directly on an open part and look at what is left in it.
 */
#include <gtest/gtest.h>
#include <malloc.h>

#include "gz/GZxDocManager.h"
#include "gz/GZxPrompterMgr.h"
#include "gz/SVxUtil.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "sheetmetal/FlatPattern.h"
#include "support/PartFixture.h"
#include "tq/TQxScenePath.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
void WorkOnAPart() {
  Part part;
  part->SetQuiet(true);
  EXPECT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3)).IsOk());
  EXPECT_TRUE(part->Undo());
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  EXPECT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  part.Save();
  part.Close();
  part.Open();
}
}  // namespace

TEST(Close, LeavesNothingInTheProcess) {
  constexpr size_t documents = 20, noise = 1000;  // bytes that the allocator keeps back for each
  // A few rounds first, so that memory allocated once for the whole process is already counted in
  // before.
  for (int i = 0; i < 5; ++i) WorkOnAPart();
  const size_t before = mallinfo2().uordblks;
  for (size_t i = 0; i < documents; ++i) WorkOnAPart();
  // The limit is 20 * 1000 = 20000 bytes for all rounds, so a leak of more than about 1000 bytes a
  // document fails.
  EXPECT_LT(mallinfo2().uordblks, before + documents * noise);
}

TEST(Close, EndsTheContextsOfAllModes) {
  Part part;
  // Pointers to the getters, so one loop covers all modes. With true a getter makes a missing
  // context, with false it only looks.
  const auto contexts = {&GZxSceneDoc::GetCommandCtx,         &GZxSceneDoc::GetCommandCtx3d,
                         &GZxSceneDoc::GetSolidEditCtx,       &GZxSceneDoc::GetConstructionEnvCtx,
                         &GZxSceneDoc::GetFlatPatternEditCtx, &GZxSceneDoc::GetSurfaceRepairCtx,
                         &GZxSceneDoc::GetTSplineCtx,         &GZxSceneDoc::Get3DPrintCtx};
  // The second time shows that contexts can be made again after RemoveAll.
  for (int time = 0; time < 2; ++time) {
    for (auto context : contexts) EXPECT_TRUE((part->*context)(true));
    EXPECT_TRUE(part->Is3DPrintDoc());
    part->RemoveAll();
    for (auto context : contexts) EXPECT_FALSE((part->*context)(false));
  }
}

TEST(Close, EmptiesTheSegmentsThatThereAre) {
  Part part;
  // Emptied, not removed: the loop below finds each named segment and counts its objects.
  part->DeleteContents();
  for (const wchar_t* name : {L"KvGraphicsSegment", L"KvResultSegment", L"KvBRepSegment", L"KvRVSegment",
                              L"KvBrowserSegment", L"KvAppSegment", L"DesignViewSegment"}) {
    EXPECT_EQ(part->GetUloDb()->FindSegment(name)->CountObjects(), 0u) << testing::PrintToString(name);
  }
  // Emptying must not create the segments that this part never had.
  EXPECT_FALSE(part->GetUloDb()->FindSegment(L"OyDataSegment"));
  EXPECT_FALSE(part->GetUloDb()->FindSegment(L"OySceneSegment"));
}

TEST(Close, AsksAboutChangesUnlessItIsAPrintDocument) {
  Part part;
  GZxPrompter* prompter = GZxPrompterMgr::Get()->GetPrompter(GZxPrompterMgr::E_SaveModified);
  // The answer 0 keeps the document open, so CloseDocument returns false and the part can be used
  // further on.
  prompter->SetAnswer([](const std::wstring&) { return 0; });
  part->SetModifiedFlag();
  EXPECT_FALSE(SVxUtil::GetDocManager()->CloseDocument(part));
  part->Get3DPrintCtx(true);
  // The prompter would still answer 0, so a result other than 0 shows that it was not heeded.
  EXPECT_NE(part->SaveModified(), 0);
  // The prompter belongs to a manager shared by the process, so the answer would otherwise reach
  // later tests.
  prompter->SetAnswer({});
}

TEST(PartDoc, TranslatesPathsBetweenSceneAndBrowser) {
  Part part;
  const UloRef<LHxEntry> entry = part->GetDefaultArrangement()->RootEntry();
  LHxAbsPath browser;
  TQxScenePath scene;
  // The source comes first, then the target, each with its type. An empty scene path gives the
  // browser path of just the root entry.
  part->TranslateHierPath(scene, typeid(TQxScenePath), browser, typeid(LHxAbsPath));
  EXPECT_EQ(browser.GetEntries(), LHxAbsPath::Entries{entry});
  part->TranslateHierPath(browser, typeid(LHxAbsPath), scene, typeid(TQxScenePath));
  EXPECT_EQ(scene, TQxScenePath({part->GetSceneRoot(), part->GetRootPartNode()}));

  const TQxScenePath same = scene;
  // The same type on both sides leaves the path as it was.
  part->TranslateHierPath(same, typeid(TQxScenePath), scene, typeid(TQxScenePath));
  // The stated types do not fit the objects in this call and the next. Neither path may change, as
  // the last two checks show.
  part->TranslateHierPath(browser, typeid(LHxAbsPath), browser, typeid(TQxScenePath));  // which it is not
  part->TranslateHierPath(scene, typeid(LHxAbsPath), scene, typeid(TQxScenePath));
  EXPECT_EQ(scene, same);
  EXPECT_EQ(browser.GetEntries().size(), 1u);
}
