/*
 * Checks how assemblies find, place, save and replace the parts in their files. The fixture writes
 * a block, a group and a whole assembly to disk, each saved before the next one inserts it by file
 * name. The tests then close, edit, damage or rename those files and ask the assembly for its
 * parts again. A document that the test has closed may still be open on behalf of the assembly,
 * and several tests reach it through the document manager for that reason.
 */
#include <filesystem>

#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/oq/OQxRequests.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxPart.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/StoredForm.h"
#include "ulo/UloDatabase.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// The arc cosine of 0 is a quarter turn, so the second matrix rotates by 90 degrees about the z
// axis.
const WrgMatrix3d kRight = WrgMatrix3d::translation({5, 0, 0}),
                  kTurned = WrgMatrix3d::rotation(std::acos(0.0), WrgVector3d::kZAxis);

GZxDocManager& Documents() { return *SVxUtil::GetDocManager(); }

// A block in a file, a group with two of it, and an assembly with the group and the block.
struct Assemblies : testing::Test {
  // The order matters: a file has to be saved before it is inserted, and the group must have both
  // blocks before the whole takes it in. The block has a volume of 2 × 1 × 1 = 2.
  Assemblies() {
    EXPECT_OK(block->ProcessChangeRequest(RQxBaseCreateRequest::Block(block->GetPart(), 2, 1, 1)));
    block.Save();
    EXPECT_TRUE(group.Insert(block.File()) && group.Insert(block.File(), kRight));
    group.Save();
    EXPECT_TRUE(whole.Insert(group.File(), kTurned) && whole.Insert(block.File()));
    whole.Save();
  }
  // Asks anew on each call, because closing, reopening or saving a document elsewhere changes
  // which parts the assembly refers to.
  std::vector<QNxPlacedPart> Parts() const { return whole->GetAssembly()->GetParts(); }

  // Members are destroyed in reverse order, so the assemblies go before the block they contain.
  Part block;
  Assembly group, whole;
};
}  // namespace

TEST_F(Assemblies, KnowTheirPartsAndWhereTheyStand) {
  for (const bool isOpenedAgain : {false, true}) {
    if (isOpenedAgain) {
      // With all three closed, opening the whole has to load the group and the block by itself.
      whole.Close();
      group.Close();
      block.Close();
      whole.Open();
    }
    const std::vector<QNxPlacedPart> parts = Parts();
    ASSERT_EQ(parts.size(), 3u);
    // The group's two blocks come first, then the block inserted directly. The second stands at
    // (5, 0, 0) within the group, and the group's quarter turn takes it to (0, 5, 0).
    const WrgPoint3d places[] = {{0, 0, 0}, {0, 5, 0}, {0, 0, 0}};
    for (std::size_t i = 0; i < parts.size(); ++i) {
      EXPECT_NEAR((parts[i].place * WrgPoint3d() - places[i]).length(), 0, 1e-9);
      EXPECT_EQ(whole->GetAssembly()->FindPart(parts[i].path), parts[i].part);
      EXPECT_EQ(whole->GetAssembly()->GetPlace(parts[i].path), parts[i].place);
      EXPECT_NEAR(MeasuresOf(parts[i].part->GetBodies().front()).volume, 2, 1e-9);
    }
    EXPECT_FALSE(whole->GetAssembly()->FindPart(QNxPassiveOccPath({99})));
  }
  whole.Close();
  EXPECT_FALSE(Documents().FindDocument(group.File()) || Documents().FindDocument(block.File()))
      << "they were open only for the assembly";
}

TEST_F(Assemblies, KeepPartsThatTheUserClosesOrSavesElsewhere) {
  // The new body is not saved. The assembly sees it because it shares the open document, and loses
  // it once that document is closed and the file is read instead.
  EXPECT_OK(block->ProcessChangeRequest(RQxBaseCreateRequest::Block(block->GetPart(), 1, 1, 1, {9, 0, 0})));
  EXPECT_EQ(Parts().front().part->GetSolidBodies().size(), 2u);
  block.Close();
  ASSERT_EQ(Parts().size(), 3u);
  EXPECT_EQ(Parts().front().part->GetSolidBodies().size(), 1u) << "as it was saved";
  block.Open();
  EXPECT_EQ(Parts().front().part, block->GetPart());
  TestFolder folder;
  // After this the open document belongs to the new file, while the assembly still refers to the
  // old one and must load that separately.
  ASSERT_OK(block->Save(folder.File("variant.vqe"), GZxSceneDoc::E_SaveAs));
  ASSERT_EQ(Parts().size(), 3u);
  EXPECT_NE(Parts().front().part, block->GetPart()) << "it is another part now";
}

TEST_F(Assemblies, SaveWhatWasChangedInTheirParts) {
  block.Close();
  group.Close();
  const auto grow = [&] {
    // Finds the document that the assembly keeps open, since the test has closed its own.
    GZxSceneDoc* document = Documents().FindDocument(block.File());
    const UloRef<QNxPart> part(document->GetDesignUnit());
    EXPECT_OK(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 1, 1, 1, {9, 0, 0})));
  };
  grow();
  whole.Save();
  // This second change comes after the save and is dropped on closing, so the block ends up with
  // one extra body and not two.
  grow();
  whole.Close();
  block.Open();
  ExpectVolumes(block, {2, 1});
}

TEST_F(Assemblies, AreSavedWithoutPartsThatCannotBe) {
  block.Close();
  const std::filesystem::path file = HWxPath::OnDisk(block.File());
  GZxSceneDoc* document = Documents().FindDocument(block.File());
  const UloRef<QNxPart> part(document->GetDesignUnit());
  ASSERT_OK(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 1, 1, 1, {9, 0, 0})));
  // Read-only, so the changed block cannot be written while the assembly itself can.
  std::filesystem::permissions(file, std::filesystem::perms(0444));
  const TestFolder folder;
  HWxResultMessageParent messages;
  // The copy goes first because pending messages add up: it must leave none, so the one message
  // after the second save belongs to that save.
  for (const auto& [name, type] :
       {std::pair("copy.vqa", GZxSceneDoc::E_SaveCopyAs), {"other.vqa", GZxSceneDoc::E_SaveAs}}) {
    ASSERT_OK(whole->Save(folder.File(name), type));
    const std::vector<HWxResult> told = messages.Pending();
    ASSERT_EQ(told.size(), type == GZxSceneDoc::E_SaveAs ? 1u : 0u) << "a copy leaves the parts alone";
    EXPECT_TRUE(told.empty() || told.front() == 0xA04BF297);
  }
  messages.AbortMessages();
  // Once the file can be written again, an ordinary save must still store the change that was held
  // back, as the volumes at the end show.
  std::filesystem::permissions(file, std::filesystem::perms(0644));
  ASSERT_OK(whole->Save(folder.File("other.vqa"), GZxSceneDoc::E_Save));
  whole.Close();
  block.Open();
  ExpectVolumes(block, {2, 1});
}

TEST_F(Assemblies, OpenWithoutWhatIsMissingOrDamaged) {
  whole.Close();
  group.Close();
  block.Close();
  const std::filesystem::path file = HWxPath::OnDisk(block.File());
  // The file is cut to half, then emptied, then removed. The last value stands for removal: adding
  // 1 to the largest unsigned number wraps to 0, which the test below reads as false.
  for (const auto size : {std::filesystem::file_size(file) / 2, std::uintmax_t{0}, std::uintmax_t(-1)}) {
    if (size + 1) std::filesystem::resize_file(file, size);
    else std::filesystem::remove(file);
    HWxResultMessageParent messages;
    whole.Open();
    ASSERT_TRUE(whole.Get());
    EXPECT_TRUE(std::ranges::any_of(messages.Pending(), [](const HWxResult& one) { return one.Code() == 0xA04BF291; }));
    messages.AbortMessages();
    // The group's file is intact, but its parts come from the missing block, so no part is left.
    // The two instances of the whole remain all the same.
    EXPECT_TRUE(Parts().empty());
    EXPECT_EQ(whole->GetAssembly()->GetInstances().size(), 2u) << "their places stay";
    whole.Close();
  }
}

TEST_F(Assemblies, RefuseWhatCannotBePlaced) {
  // The form before any request. Each refused file, and finally an insertion that is undone, must
  // leave the database equal to it.
  const StoredForm before(*group->GetUloDb());
  const struct {
    std::wstring file;
    std::uint32_t code;
  } cases[] = {{group.File(), 0xE04BF226}, {whole.File(), 0xE04BF226}, {L"missing.vqe", 0xE04BF225}};
  for (const auto& test : cases) {
    EXPECT_EQ(group->ProcessChangeRequest(new OQxInsertComponentRequest(test.file)).Code(), test.code);
    EXPECT_TRUE(SameForm(before, StoredForm(*group->GetUloDb())));
  }
  WrgMatrix3d squeezed;
  // Shrinks one axis to half, so the matrix no longer just moves and turns, and the placement is
  // refused.
  squeezed(0, 0) = 0.5;
  EXPECT_EQ(group->ProcessChangeRequest(new OQxInsertComponentRequest(block.File(), squeezed)).Code(), 0xE04BF22A);
  // The target is a part and not an assembly, so it cannot take components.
  EXPECT_EQ(block->ProcessChangeRequest(new OQxInsertComponentRequest(group.File())).Code(), 0xE04BF228);
  EXPECT_TRUE(group.Insert(block.File()) && group->Undo());
  EXPECT_TRUE(SameForm(before, StoredForm(*group->GetUloDb())));
}

TEST_F(Assemblies, AreMadeByTranscripts) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  transcript.StartRecording();
  std::vector<std::wstring> lines;
  {
    Assembly recorded;
    EXPECT_TRUE(recorded.Insert(group.File(), kTurned) && recorded.Insert(block.File()));
    // Stopped before the scope ends, so that closing the recorded assembly does not become a line
    // of the transcript.
    transcript.StopRecording();
    lines = transcript.RecordedLines();
  }
  ASSERT_EQ(lines.size(), 3u);
  ASSERT_OK(transcript.ReplayLines(lines));
  // The recorded assembly is gone by now, so the active document is the one the replay made. It is
  // built like the fixture's whole and has to give the same places.
  GZxSceneDoc* made = Documents().GetActiveDocument();
  const UloRef<QNxAssembly> assembly(made->GetDesignUnit());
  ASSERT_TRUE(assembly);
  const std::vector<QNxPlacedPart> parts = assembly->GetParts(), wanted = Parts();
  ASSERT_EQ(parts.size(), wanted.size());
  for (std::size_t i = 0; i < parts.size(); ++i) EXPECT_EQ(parts[i].place, wanted[i].place);
  made->SetQuiet(true);
  // No fixture object holds the replayed document, so the test has to close it itself.
  Documents().CloseDocument(made);
}
