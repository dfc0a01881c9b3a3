/*
 * Saves a part that refers to a base, copies the folder of both, and then moves, renames, replaces
 * or removes files behind the back of the program. After that the part is opened or resolved
 * again, and the tests compare the path its first reference has got and the messages that were
 * reported. Where a test counts messages, the collector is made before the call that may report
 * them.
 */
#include <filesystem>
#include <fstream>
#include <functional>

#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ufr/UFRx.h"
#include "support/Ok.h"
#include "support/PartFixture.h"

// Which file a document takes for one that it refers to, when somebody has worked in its folder with other programs.
namespace {
namespace fs = std::filesystem;
// The cases tell these apart by code; a case with 0 expects silence.
constexpr std::uint32_t kReplaced = 0xA04BF292, kSeveral = 0xA04BF293, kOther = 0xA04BF294, kOtherThere = 0xA04BF295;

// Leaves two equal trees, first and variant, each with part.vqe and bases/base.vqe. The base is
// saved before it is added, since the reference is made from its path.
struct ReferencedFiles : testing::Test {
  ReferencedFiles() {
    fs::create_directories(first / "bases");
    Part base, part;
    EXPECT_OK(base->Save((first / "bases/base.vqe").wstring(), GZxSceneDoc::E_Save));
    part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(base->GetPathName())));
    EXPECT_OK(part->Save((first / "part.vqe").wstring(), GZxSceneDoc::E_Save));
    fs::copy(first, variant, fs::copy_options::recursive);
  }
  // To the cases below, a file written this way is another part even under the old name, while one
  // that fs::copy made is still the same.
  static void SaveOther(const fs::path& from, const fs::path& as) {
    GZxSceneDoc* document = SVxUtil::GetDocManager()->OpenDocument(from.wstring());
    EXPECT_OK(document->Save(as.wstring(), GZxSceneDoc::E_SaveAs));
    SVxUtil::GetDocManager()->CloseDocument(document);
  }

  // Has to stand before the two paths, which are initialized from it.
  TestFolder folder;
  const fs::path first = folder.path / "first", variant = folder.path / "variant";
};
}  // namespace

TEST_F(ReferencedFiles, AreThoseOfTheFolderOfTheDocument) {
  const fs::path own = variant / "bases/base.vqe", original = first / "bases/base.vqe";
  // Each case works on the files that the one before has left, so their order matters and none can
  // run alone. The part itself is not saved in between and keeps the reference it was copied with.
  const struct {
    const char* what;
    std::function<void()> work;
    fs::path expected;
    std::uint32_t told = 0;
  } cases[] = {
      {"the folder was copied", [] {}, own},
      {"it was not copied", [&] { fs::rename(own, folder.path / "kept"); }, original, kReplaced},
      {"the copy got another part of that name",
       [&] { SaveOther(folder.path / "kept", variant / "new"), fs::rename(variant / "new", own); }, original,
       kOtherThere},
      {"which is all that is left", [&] { fs::rename(original, folder.path / "away"); }, own, kReplaced},
      {"it was renamed", [&] { fs::rename(folder.path / "away", variant / "bases/other"), fs::remove(own); },
       variant / "bases/other", kReplaced},
      {"nobody knows which one", [&] { fs::copy(variant / "bases/other", variant / "bases/backup"); }, original,
       kSeveral},
      {"it was saved under another name",
       [&] {
         SaveOther(variant / "bases/other", variant / "bases/variant");
         // Only the part written by the save is left, and it does not count as the base. The
         // reference keeps its old path, where no file is now, and nothing is told.
         fs::remove(variant / "bases/other"), fs::remove(variant / "bases/backup");
       },
       original},
      {"another one came to its place", [&] { SaveOther(variant / "bases/variant", original); }, original, kOther},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    test.work();
    HWxResultMessageParent messages;
    GZxSceneDoc* part = SVxUtil::GetDocManager()->OpenDocument((variant / "part.vqe").wstring());
    ASSERT_TRUE(part);
    EXPECT_EQ(fs::path(part->GetUFRxRep()->FindInstance(1)->PathLoc().DocPath()), test.expected);
    const std::vector<HWxResult> told = messages.Pending();
    // One message at most: a case must not report both the loss and the replacement.
    EXPECT_EQ(told.size(), test.told ? 1u : 0u);
    EXPECT_EQ(told.empty() ? 0 : told.front().Code(), test.told);
    messages.AbortMessages();
    SVxUtil::GetDocManager()->CloseDocument(part);
  }
}

TEST_F(ReferencedFiles, AreNotWhatAKilledSaveHasLeft) {
  // The same bytes under another name would be found, as the renamed base is in the cases above;
  // here the name has to rule the file out. Without the first folder there is no original to fall
  // back on.
  fs::rename(variant / "bases/base.vqe", variant / "bases/.kelvo-17");
  fs::remove_all(first);
  GZxSceneDoc* part = SVxUtil::GetDocManager()->OpenDocument((variant / "part.vqe").wstring());
  ASSERT_TRUE(part);
  EXPECT_TRUE(part->GetUFRxRep()->FindInstance(1)->Unresolved());
  SVxUtil::GetDocManager()->CloseDocument(part);
}

TEST_F(ReferencedFiles, AreToldOnceWhenTheyWereRenamed) {
  const fs::path base = first / "bases/base.vqe", renamed = first / "bases/renamed.vqe";
  GZxSceneDoc* part = SVxUtil::GetDocManager()->OpenDocument((first / "part.vqe").wstring());
  ASSERT_TRUE(part);
  fs::rename(base, renamed);
  HWxResultMessageParent messages;
  for (int i = 0; i < 2; ++i) {
    (void)part->GetUFRxRep()->ResolveFiles();
    // Messages add up over both turns, so 1 in the second turn means that nothing was told again,
    // although the renamed file has been saved in between.
    EXPECT_EQ(messages.Pending().size(), 1u);
    GZxSceneDoc* source = SVxUtil::GetDocManager()->OpenDocument(renamed.wstring());
    EXPECT_OK(source->Save(renamed.wstring(), GZxSceneDoc::E_Save));
    SVxUtil::GetDocManager()->CloseDocument(source);
  }
  messages.AbortMessages();
  SVxUtil::GetDocManager()->CloseDocument(part);
}

TEST_F(ReferencedFiles, StayThoseOfADocumentThatIsSavedElsewhere) {
  const fs::path copy = variant / "copies/part.vqe", taken = variant / "copies/text";
  fs::create_directory(variant / "copies");
  std::ofstream(taken) << "of another program";
  GZxSceneDoc* part = SVxUtil::GetDocManager()->OpenDocument((variant / "part.vqe").wstring());
  ASSERT_TRUE(part);
  // Takes the part by reference, so the last call checks the copy that is opened into the same
  // variable.
  const auto expectOwn = [&](const char* what) {
    part->GetUFRxRep()->ResolveFiles();
    EXPECT_EQ(fs::path(part->GetUFRxRep()->FindInstance(1)->PathLoc().DocPath()), variant / "bases/base.vqe") << what;
  };
  // Where the way from the copy leads when it is taken for that from the part
  fs::create_directory(folder.path / "bases");
  // From variant/copies the base is ../bases/base.vqe, and the same way from variant ends here. As
  // a true copy this file would pass for the base, so only the path shows the mistake.
  fs::copy(first / "bases/base.vqe", folder.path / "bases/base.vqe");
  EXPECT_OK(part->Save(copy.wstring(), GZxSceneDoc::E_SaveCopyAs));
  expectOwn("after a copy");
  // A file of another program is in the way, so the save must fail, and the references must not
  // move to the new place with it.
  EXPECT_FALSE(part->Save(taken.wstring(), GZxSceneDoc::E_SaveAs).IsOk());
  expectOwn("after a save that failed");
  SVxUtil::GetDocManager()->CloseDocument(part);
  part = SVxUtil::GetDocManager()->OpenDocument(copy.wstring());
  expectOwn("of the copy");
  SVxUtil::GetDocManager()->CloseDocument(part);
}

TEST_F(ReferencedFiles, AreToldWhenAnOldCopyLiesBesideAMovedDocument) {
  GZxSceneDoc* part = SVxUtil::GetDocManager()->OpenDocument((first / "part.vqe").wstring());
  ASSERT_TRUE(part);
  fs::create_directory(first / "inner");
  EXPECT_OK(part->Save((first / "inner/part.vqe").wstring(), GZxSceneDoc::E_SaveAs));
  SVxUtil::GetDocManager()->CloseDocument(part);
  // From first/inner the base was ../bases/base.vqe; from first that way leads out of the folder,
  // to where this test puts nothing.
  fs::rename(first / "inner/part.vqe", first / "part.vqe");
  fs::copy(first / "bases/base.vqe", first / "base.vqe");
  HWxResultMessageParent messages;
  part = SVxUtil::GetDocManager()->OpenDocument((first / "part.vqe").wstring());
  ASSERT_EQ(messages.Pending().size(), 1u);
  EXPECT_EQ(messages.Pending().front().Code(), kReplaced);
  messages.AbortMessages();
  SVxUtil::GetDocManager()->CloseDocument(part);
}

TEST_F(ReferencedFiles, AreTheSameFromWhereverTheDocumentIsOpened) {
  const fs::path before = fs::current_path();
  // A new part has no folder of its own yet, so the relative path is taken from the current one
  // and has to come out absolute.
  fs::current_path(first);
  {
    Part part;
    part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(L"bases/base.vqe")));
    EXPECT_EQ(fs::path(part->GetUFRxRep()->FindInstance(1)->PathLoc().DocPath()), first / "bases/base.vqe");
  }
  // The current folder belongs to the whole process, and later tests would otherwise start in a
  // folder of this one.
  fs::current_path(before);
}
