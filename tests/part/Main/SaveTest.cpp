/*
 * Tests what saving a part does to the file, the document and its undo steps. The fixture saves a
 * part with a flat pattern, switches to that pattern and answers the prompter, so a test picks the
 * reply first and then looks at the question, the result code and which part is shown. Other tests
 * start from a plain part and compare it before and after a save, or after it was closed and
 * opened again. The last two make the write fail or end the process during it, and expect the old
 * file to open as it was.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>
#include <fstream>

#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxPrompterMgr.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/SVxUtil.h"
#include "others/ow/OWxPropertyManager.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "sheetmetal/FlatPattern.h"
#include "support/PartFixture.h"
#include "support/StoredForm.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegment.h"
#include "ulo/UloTransaction.h"
#include "yl/JUxIFxMassProp.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {

// The code a save returns when the user answers 2.
constexpr uint32_t declined = 0x204BA0F4;

// A saved part whose flat pattern is edited, and a user who answers.
struct EditedFlatPattern : testing::Test {
  EditedFlatPattern() {
    AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
    // Saved before editing begins, so that there is a file on disk to compare with later.
    part.Save();
    EditFlatPattern();
    // The function captures this fixture, while the prompter comes from a manager shared by the
    // whole process. The destructor therefore has to take the function away, or a later question
    // would reach a destroyed object.
    prompter->SetAnswer([this](const std::wstring& text) {
      asked = text;
      return answer;
    });
  }
  ~EditedFlatPattern() override { prompter->SetAnswer({}); }

  void EditFlatPattern() {
    const UloRef<KVxPartRepresentationMgr> manager = part->GetRepresentationManager();
    EXPECT_TRUE(part->SwitchActiveRepresentation(manager->GetRepresentation(1)->GetGUID()));
    EXPECT_TRUE(part->GetFlatPatternEditCtx(false)->IsEnabled());
  }
  // The active part differs from the primary one just while the flat pattern is shown.
  bool IsFlat() { return part->GetPart() != part->GetPrimaryPart(); }
  // Reading the question also clears it, so the next call tells whether something was asked since.
  std::wstring Asked() { return std::exchange(asked, {}); }

  Part part;
  GZxPrompter* prompter = GZxPrompterMgr::Get()->GetPrompter(GZxPrompterMgr::E_LeaveFlatPattern);
  // 1 agrees to leave the flat pattern and 2 declines.
  int answer = 1;
  std::wstring asked;
};

// Reads in binary mode, so that the comparison is byte for byte. A file that cannot be opened
// gives an empty string.
std::string Bytes(const std::wstring& path) {
  std::ifstream file(std::filesystem::path(path), std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

HWxResult MakeBlock(KVxPartDoc* document, double height) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 2, height));
}

// No file of this process can grow beyond the limit meanwhile.
class FullDisk {
 public:
  explicit FullDisk(rlim_t limit) {
    getrlimit(RLIMIT_FSIZE, &before_);
    // Just the soft limit is lowered. The hard limit stays, because a process without privileges
    // could not raise it again in the destructor.
    const rlimit now{limit, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &now);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

 private:
  rlimit before_;
};

}  // namespace

TEST_F(EditedFlatPattern, IsLeftForAPartFileWhenTheUserAgrees) {
  EXPECT_TRUE(part->Save(part.File(), GZxSceneDoc::E_Save).IsOk());
  EXPECT_EQ(Asked(), HWxUtil::LoadHWxMessage(0xE04B5ED1, {L"part.vqe"}));
  EXPECT_FALSE(IsFlat());
  EXPECT_TRUE(part->Save(part.File(), GZxSceneDoc::E_Save).IsOk());
  EXPECT_EQ(Asked(), L"") << "the folded part";
}

TEST_F(EditedFlatPattern, StaysAsItIsWhenTheUserDeclines) {
  answer = 2;
  // Gives the declined save a flag that it could wrongly clear.
  part->SetModifiedFlag();
  const StoredForm before(*part->GetUloDb());
  const std::string file = Bytes(part.File());
  EXPECT_EQ(part->Save(part.File(), GZxSceneDoc::E_Save).Code(), declined);
  EXPECT_EQ(part->Save(part.File(), GZxSceneDoc::E_SaveCopyAs).Code(), declined);
  EXPECT_TRUE(IsFlat());
  EXPECT_TRUE(part->IsModified());
  EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
  EXPECT_EQ(Bytes(part.File()), file);
}

TEST_F(EditedFlatPattern, IsKeptWhenNobodyIsAsked) {
  // Declining is the reply that would make these calls fail, so their success shows that the reply
  // was not used.
  answer = 2;
  EXPECT_TRUE(part->OnPreSave(L"C:\\parts\\a.VQE").IsOk()) << "no part file";
  part->SetQuiet(true);
  EXPECT_TRUE(part->OnPreSave(part.File()).IsOk());
  EXPECT_EQ(part->OnPreTranslate(L"a.step"), 1);
  EXPECT_EQ(Asked(), L"");
  EXPECT_TRUE(IsFlat());
}

TEST_F(EditedFlatPattern, IsStillShownAfterAQuietSave) {
  part->SetQuiet(true);
  // Saving must not add a step of its own on top of the steps of the user.
  const uint64_t step = part->GetUloDb()->LastUndoStep();
  part.Save();
  EXPECT_TRUE(IsFlat());
  EXPECT_EQ(part->GetUloDb()->LastUndoStep(), step) << "the next undo takes back what the user has done";

  // A second context is attached to the part of the flat pattern. The save ends that one but
  // leaves the flat pattern shown.
  auto* other = dynamic_cast<YLxTargetCtx*>(part->GetTSplineCtx(true));
  EXPECT_TRUE(other->Attach(part->GetPart(), nullptr));
  part.Save();
  EXPECT_FALSE(other->IsEnabled());
  EXPECT_TRUE(IsFlat());
}

TEST_F(EditedFlatPattern, IsExportedItselfToTheFormatsThatTakeIt) {
  answer = 2;
  for (const wchar_t* extension :
       {L"mzt", L"mztx", L"pdf", L"bmp", L"gif", L"jpg", L"jpeg", L"png", L"sat", L"tiff", L"tif"}) {
    // The dots in the folder and in the name are there on purpose: the text after the last dot
    // decides. The user would decline, yet the result is 1 because nothing is asked.
    EXPECT_EQ(part->OnPreTranslate(std::wstring(L"C:\\v1.2\\a.b.") + extension), 1);
    EXPECT_EQ(Asked(), L"");
  }
  // None of these count as a format that takes a flat pattern: case matters, the extension must
  // match as a whole, "a.pdf.stl" ends in stl, and "pdf" has no dot. Declining gives 0 and keeps
  // the flat pattern, agreeing gives 1 and leaves it.
  for (const wchar_t* path : {L"a.PDF", L"a.step", L"a.pdfx", L"a.pdf.stl", L"pdf", L""}) {
    answer = 2;
    EXPECT_EQ(part->OnPreTranslate(path), 0);
    EXPECT_EQ(Asked(), HWxUtil::LoadHWxMessage(0xE04B5ED7, {L"part.vqe"}));
    EXPECT_TRUE(IsFlat());
    answer = 1;
    EXPECT_EQ(part->OnPreTranslate(path), 1);
    EXPECT_FALSE(IsFlat());
    // Agreeing has folded the part, so the next path needs the flat pattern activated again.
    EditFlatPattern();
  }
}

TEST(Save, RecordsTheAppearance) {
  Part part;
  const UloRef<GZxRenderingStyle> style = part->GetRenderingStyle();
  // The name has to come out as written. The percent sign would show if it were ever used as a
  // format string.
  style->SetStyleName(L"100% <red>");
  style->SetCategory(L"Paint");
  style->SetVelmorMaterialId(L"M-7");
  style->SetVelmorScale(2.5f);
  style->SetVelmorRotation(-90);
  part.Save();
  constexpr HWxGUID appearance{L"{BB586990-AF3E-11D3-95A9-00A0C9B6E37A}"};
  OWxPropertySet* properties = part->GetOWxPropertyManager({})->PropertySet(appearance);
  const OWxProperty* property = properties->Property(16);
  EXPECT_EQ(property->Value(),
            L"<PartActiveColorStyle><Category>Paint</Category><StyleName>100% <red></StyleName><Velmor>"
            L"<MaterialId>M-7</MaterialId><Scale>2.500000</Scale><Rotation>-90.000000</Rotation></Velmor>"
            L"</PartActiveColorStyle>");
  const uint32_t revision = property->Revision();
  // Nothing about the appearance has changed, so the property is not written again and keeps its
  // revision.
  part.Save();
  EXPECT_EQ(property->Revision(), revision);
  // A save with an unchanged appearance does not bring the property back either, even though it is
  // missing.
  properties->Remove(properties->Property(16));
  part.Save();
  EXPECT_FALSE(properties->Property(16));
}

TEST(Save, MakesACopyThatFollowsNoAssembly) {
  Part part;
  for (bool adaptive : {true, false}) {
    part.Save();
    part->GetPart()->EnableAdaptive(adaptive);
    // The copy goes to the file of the part itself, so opening the part again below reads the
    // copy. The copy is not adaptive, while the document in memory keeps its own setting.
    EXPECT_TRUE(part->Save(part.File(), GZxSceneDoc::E_SaveCopyAs).IsOk());
    EXPECT_EQ(part->GetPart()->IsAdaptive(), adaptive);
    // The folder does not exist, so this save fails, and the setting must be restored on that way
    // out too.
    EXPECT_FALSE(part->Save(L"/nowhere/copy.vqe", GZxSceneDoc::E_SaveCopyAs).IsOk());
    EXPECT_EQ(part->GetPart()->IsAdaptive(), adaptive);
    part.Close();
    part.Open();
    EXPECT_FALSE(part->GetPart()->IsAdaptive());
  }
  // The last copies were made with the setting off. A cancel without a save under way must not
  // bring that old value back.
  part->GetPart()->EnableAdaptive(true);
  part->OnCancelSaveDocument(part.File());  // of a save that went nowhere
  EXPECT_TRUE(part->GetPart()->IsAdaptive());
}

TEST(Save, ComputesMassPropertiesWhenThePreferencesSaySo) {
  Part part;
  const auto* shown = GZx::InterfaceSet(part.Get())->Find<JUxIFxMassProp>(HWxGuidForIFxMassProp());
  ASSERT_TRUE(MakeBlock(part, 3).IsOk());
  part->GetMaterialStyle()->SetDensity(2);
  part.Save();
  // The block has a volume and a density by now, but a save does not compute the mass unless the
  // preference is set.
  EXPECT_EQ(shown->PublishedState().mass, 0);
  GZxFilePreferences& preferences = SVxUtil::GetPreferences()->GetFilePreferences();
  preferences.updateMassOnSave = true;
  part.Save();
  // The preferences are shared by all documents of the process, so the setting is taken back at
  // once for the tests that follow.
  preferences.updateMassOnSave = false;
  // The block measures 1 by 2 by 3, which gives 6, and with a density of 2 the mass is 12.
  EXPECT_NEAR(shown->PublishedState().volume, 6, 1e-9);
  EXPECT_NEAR(shown->PublishedState().mass, 12, 1e-9);
}

TEST(Save, ChangesNothingThatCanBeUndone) {
  Part part;
  ASSERT_TRUE(part->GetCommandCtx(true)->IsEnabled()) << "saving leaves the base sketch";
  ASSERT_TRUE(MakeBlock(part, 3).IsOk());
  EXPECT_TRUE(part->Undo());
  // Saved between an undo and a redo: a recorded change here would drop the step that the redo
  // needs.
  part.Save();
  EXPECT_TRUE(part->Redo());
  part.Save();
  // The undo must meet the block and not something the save has done, so no feature is left
  // afterwards.
  EXPECT_TRUE(part->Undo());
  EXPECT_TRUE(part->GetPart()->GetAllFeatures().empty());
}

// Each save brings the copies of parameters in the flat pattern up to date.
TEST(Save, LeavesTheFlatPatternToUndoAndRedo) {
  Part part;
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part)->GetPart()->GetFragment();
  const auto make = [](const UloRef<QNxFragment>& fragment, const wchar_t* name) {
    return QNx::Make<QNxReal>(fragment, name, 2, false, false);
  };
  const auto run = [](const auto& change) {
    UloTransaction transaction(L"change");
    change();
    transaction.Commit();
  };
  // Saves, then checks that the flat pattern has one copy of the parameter, as a second one would
  // be called width_1, and that its index of nodes matches the nodes really stored.
  const auto expectSound = [&] {
    part.Save();
    EXPECT_TRUE(flat->FindVariable(L"width"));
    EXPECT_FALSE(flat->FindVariable(L"width_1"));
    size_t count = 0;
    Ulo::SegmentOf(flat)->ForEach([&](UloIDed& object) {
      const UloRef<QNxNode> node{UloRefBase(&object)};
      // Skips objects that are no nodes, nodes without an id and nodes of another fragment in the
      // same segment.
      if (!node || node->GetNodeId() == 0 || node->GetFragment() != flat) return;
      ++count;
      EXPECT_EQ(flat->GetNode(node->GetNodeId()), node);
    });
    // The loop proves that the stored nodes are in the index. Equal counts add that the index
    // holds no entries for nodes that are gone.
    EXPECT_EQ(count, flat->NodesById().size());
  };
  const UloRef<QNxReal> width = make(part->GetPrimaryPart()->GetFragment(), L"width");
  expectSound();
  // The copy in the flat pattern outlives its source, since the check below still expects to find
  // it.
  run([&] { Ulo::Delete(width); });
  expectSound();
  run([&] { make(flat, L"own"); });
  for (int time = 0; time < 2; ++time) {
    // Takes back the new parameter and then the deletion, with a save before the two redos. The
    // second round repeats this on what the saves of the first one have left.
    EXPECT_TRUE(part->Undo() && part->Undo());
    expectSound();
    EXPECT_TRUE(part->Redo() && part->Redo());
    expectSound();
  }
}

TEST(Save, GivesThePartNodesTheTolerancesToSave) {
  Part part;
  TQxToleranceList standard;
  standard.SetToStandardTols();
  // Bits 0 and 5 are set. Entry 1 belongs to the higher one: 0.03125 is 1/32, or two to the power
  // of minus five.
  part->SetSavedLODs(0b100001);
  EXPECT_EQ(part->GetListOfTolerancesToBeSaved()[1], 0.03125);
  // With no bit set the standard tolerances are used, and the part node has them without a
  // separate announcement.
  part->SetSavedLODs(0);
  EXPECT_EQ(part->GetRootPartNode()->GetMustBeSavedTolerances(), standard);
  TQxToleranceList one;
  one.Append(0.5);
  part->SetListOfTolerancesToBeSaved(one);
  EXPECT_EQ(part->GetRootPartNode()->GetMustBeSavedTolerances(), standard) << "not announced yet";
  part->AnnounceToleranceList();
  EXPECT_EQ(part->GetRootPartNode()->GetMustBeSavedTolerances(), one);
}

TEST(Save, LeavesTheOldFileWhenTheDiskIsFull) {
  Part part;
  part.Save();
  const StoredForm saved(*part->GetUloDb());
  ASSERT_TRUE(MakeBlock(part, 3).IsOk());
  const StoredForm changed(*part->GetUloDb());
  // The system sends this signal when a file would pass the limit, and by default it ends the
  // process. Ignored, it lets the write fail with an error that the save can report.
  const auto before = std::signal(SIGXFSZ, SIG_IGN);
  // A limit of 0 stops the first byte; the larger ones let some of the data through before the
  // write fails.
  for (rlim_t limit : {0, 5000, 40000}) {
    FullDisk disk(limit);
    EXPECT_FALSE(part->Save(part.File(), GZxSceneDoc::E_Save).IsOk());
    EXPECT_TRUE(part->IsModified());
  }
  std::signal(SIGXFSZ, before);
  // The failed saves must not alter the document in memory, which still has the block.
  EXPECT_TRUE(SameForm(changed, StoredForm(*part->GetUloDb())));
  part.Close();
  part.Open();
  ASSERT_TRUE(part.Get());
  EXPECT_TRUE(SameForm(saved, StoredForm(*part->GetUloDb())));
}

TEST(Save, LeavesTheOldFileWhenItIsCutOff) {
  Part part;
  part.Save();
  const StoredForm saved(*part->GetUloDb());
  ASSERT_TRUE(MakeBlock(part, 3).IsOk());
  for (rlim_t limit : {0, 5000, 40000}) {
    // The child works on its own copy of the document, so its end leaves the memory of the parent
    // alone. The signal keeps its default action here, unlike in the test above.
    const pid_t child = fork();
    if (child == 0) {
      FullDisk disk(limit);  // the system ends a process that writes on
      HWxResult result = part->Save(part.File(), GZxSceneDoc::E_Save);
      // Leaves without running destructors or the rest of the tests in the child. It is reached
      // just when the save was not cut off, and then the check for a signal fails.
      _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status));
  }
  part.Close();
  part.Open();
  ASSERT_TRUE(part.Get());
  EXPECT_TRUE(SameForm(saved, StoredForm(*part->GetUloDb())));
}
