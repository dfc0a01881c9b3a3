/*
 * Derives parts from other parts and checks how the links follow their sources through updates,
 * undo, replay, renamed files and broken neighbours. Add makes blocks whose volume equals their
 * length, so ExpectVolumes can tell from the numbers which bodies have arrived. Derive makes the
 * link by a request to the source, and UpdateOf reaches the interface that reports whether a part
 * is behind and brings it up to date. DerivedLinks works mostly on open parts, while DerivedFiles
 * needs documents that it can close, rename or damage on disk.
 */
#include "Main/Derived/KVxDerivedLink.h"

#include <filesystem>
#include <fstream>

#include "Main/Derived/DerivedPartReq.h"
#include "Main/Derived/MakePartReq.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/RebuildAllReq.h"
#include "Request/ShrinkWrapReq.h"
#include "Request/SuppressReq.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ifx/IFxUpdate.h"
#include "qn/feature/QNxFeature.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/ShownTree.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// The block measures x by 1 by 1, so a volume of 7 in a check means the block added with 7.
HWxResult Add(KVxPartDoc* part, double x, const WrgPoint3d& at = {}) {
  return part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), x, 1, 1, at));
}
// The result of Find is dereferenced unchecked, so this is for parts that offer the interface.
IFxUpdate& UpdateOf(KVxPartDoc* part) { return *part->Interfaces()->Find<IFxUpdate>(HWxGuidForIFxUpdate()); }
// The request runs on the source and names the target. The link goes by the source's path, so the
// tests save the source first.
HWxResult Derive(KVxPartDoc* source, KVxPartDoc* target) {
  KVxSrvRootDPNode root;
  EXPECT_TRUE(root.Initialize(source->GetPathName(), nullptr));
  FileInfo file;
  file.SetCompName(L"x");
  return source->ProcessChangeRequest(new KVxMakePartReq(&root, file, file, target, nullptr, false));
}
KVxPartDoc* Open(const std::wstring& file) {
  return dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
}
void Close(GZxSceneDoc* document) {
  document->SetQuiet(true);
  SVxUtil::GetDocManager()->CloseDocument(document);
}
struct DerivedLinks : testing::Test {
  Part source, made;
  HWxResultMessageParent messages;
  // Runs before the members are destroyed, so pending messages are dropped while their parent
  // still exists.
  ~DerivedLinks() override { messages.AbortMessages(); }
};
}  // namespace

TEST_F(DerivedLinks, ACircleDoesNotGrowWithEachUpdate) {
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_OK(Add(made, 2));
  made.Save();
  ASSERT_OK(Derive(source, made));
  // The first link is taken back while the second is made, then restored by Redo. In this way each
  // part ends up derived from the other.
  ASSERT_TRUE(made->Undo());
  ASSERT_OK(Derive(made, source));
  ASSERT_TRUE(made->Redo());
  // The results are ignored, since a circle may well be refused. What counts is that the bodies do
  // not multiply with each round.
  for (int i = 0; i < 4; ++i) {
    (void)UpdateOf(source).Update();
    (void)UpdateOf(made).Update();
  }
  EXPECT_LE(Volumes(made).size(), 4u);
}

TEST_F(DerivedLinks, TellThatASourceIsItselfBehind) {
  Part last;
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_OK(Derive(source, made));
  made.Save();
  ASSERT_OK(Derive(made, last));
  ASSERT_OK(UpdateOf(last).Update());
  EXPECT_FALSE(messages.HasPendingMessages());
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  // The link from last to made is current, because made itself has not changed. Only the update
  // finds that made is behind its own source.
  EXPECT_FALSE(UpdateOf(last).NeedsUpdate());
  ASSERT_OK(UpdateOf(last).Update());
  ASSERT_TRUE(messages.HasPendingMessages());
  // The update succeeds but leaves a message. DerivedFiles expects the same one for closed
  // sources.
  EXPECT_EQ(messages.Pending().front(), 0xA04BF296);
}

// The id of the one that was undone has gone to the new one.
TEST_F(DerivedLinks, ANewBodyIsNotTakenForOneThatWasUndone) {
  ASSERT_OK(Add(source, 1));
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  source.Save();
  ASSERT_OK(Derive(source, made));
  // Puts a chamfer on the second body: with length 2 around x = 5 it ends at 5 + 2 / 2 = 6. If the
  // new body were mistaken for the old one, the chamfer would carry over and its volume would fall
  // below the full x expected below.
  ASSERT_OK(Replay(
      made, {LR"(Create Chamfer | Edges = ENTITYVect @6,0.5,0 | Type = Int 0 | Distance = String "1 mm" |; 30)"}));
  for (const double x : {2, 3}) {  // the first one looks just like it
    ASSERT_TRUE(source->Undo());
    ASSERT_OK(Add(source, x, {5, 0, 0}));
    EXPECT_TRUE(UpdateOf(made).NeedsUpdate());
    ASSERT_OK(UpdateOf(made).Update());
    ExpectVolumes(made, {1, x});
  }
}

TEST_F(DerivedLinks, AreOfTheFoldedPartWhileItsFlatPatternIsShown) {
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_OK(Add(made, 4));
  ASSERT_OK(made->ProcessChangeRequest(new DYxFlatPatternCreateReq));
  // The link has to be made while the flat pattern is active, so a switch is requested if creating
  // it has not already done that.
  if (made->GetPart() == made->GetPrimaryPart()) {
    ASSERT_OK(made->ProcessChangeRequest(new RQxSwitchRepresentationRequest));
  }
  ASSERT_OK(Derive(source, made));
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  EXPECT_TRUE(UpdateOf(made).NeedsUpdate());
  ASSERT_OK(UpdateOf(made).Update());
  EXPECT_FALSE(UpdateOf(made).NeedsUpdate());
  // Takes the update back, so that the replayed command has the same work to do.
  ASSERT_TRUE(made->Undo());
  ASSERT_OK(Replay(made, {L"Update Derived Parts |; 50"}));
  ASSERT_OK(made->ProcessChangeRequest(new RQxSwitchRepresentationRequest));
  // In the folded part: its own block of 4 and the two from the source.
  ExpectVolumes(made, {4, 1, 2});
}

TEST_F(DerivedLinks, ABadLinkDoesNotStopTheOthers) {
  Assembly assembly;
  Part inside;
  ASSERT_OK(Add(inside, 7));
  inside.Save();
  ASSERT_TRUE(assembly.Insert(inside.File()));
  assembly.Save();
  // The first link, a shrink-wrap of the assembly, brings in the body of 7. The second, to source,
  // is made below.
  ASSERT_OK(made->ProcessChangeRequest(new KVxShrinkWrapRequest(assembly.File())));
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_OK(Derive(source, made));
  made.Save();
  ASSERT_TRUE(assembly.Insert(made.File()));  // which the shrink-wrap refuses to follow from now on
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  (void)UpdateOf(made).Update();
  // The shrink-wrap keeps its 7 although it cannot be updated, and the other link still brings the
  // new body of 2. The result of the update is not checked, because one link fails.
  ExpectVolumes(made, {7, 1, 2});
  EXPECT_OK(made->ProcessChangeRequest(new KVxRebuildAllRequest(made->GetPart())));
}

// A body in edit is shown as it was brought in; what the part makes of it is not gone.
TEST_F(DerivedLinks, TakesTheWholeSourceWhileThatIsEdited) {
  ASSERT_OK(Add(source, 1));
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  source.Save();
  ASSERT_OK(Derive(source, made));
  ASSERT_OK(source->ProcessChangeRequest(new KVxSolidEditRequest(source->GetPart()->GetAllFeatures().front(), {})));
  // Starting the edit must not count as a change, and an update during it must still bring both
  // bodies.
  EXPECT_FALSE(UpdateOf(made).NeedsUpdate());
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {1, 2});
}

// The line says which bodies are off, not which kinds.
TEST_F(DerivedLinks, AReplayTakesNoMoreNewBodiesThanTheFirstRun) {
  TestFolder folder;
  ASSERT_OK(Add(source, 1));
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  source.Save();
  KVxSrvRootDPNode root;
  ASSERT_TRUE(root.Initialize(source.File(), nullptr));
  // Everything is switched off first and one solid on again afterwards; the other way round, that
  // solid would be off too.
  root.SetState(JUxBaseDerivedNode::E_Off, 15);
  root.GetFolder(KVxSrvRootDPNode::E_Solids)->Children()[0]->SetState(JUxBaseDerivedNode::E_On, 15);
  FileInfo file;
  file.SetCompName(L"made");
  // Only the folder of this path is used; no file named x is needed.
  file.SetFileLocation(HWxPath::Folder(folder.File("x")));
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  // The pointer is held here because the target document is asked for after the request has run.
  const SmartPtr<KVxMakePartReq> request = new KVxMakePartReq(&root, file, file, nullptr, nullptr, false);
  ASSERT_OK(source->ProcessChangeRequest(request));
  transcript->StopRecording();
  // Closed before the replay, which makes the part of the same name again.
  Close(request->GetTargetPartDoc());
  ASSERT_OK(transcript->ReplayLines(transcript->RecordedLines()));
  KVxPartDoc* again = Open(folder.File("made.vqe"));
  // The second body was off and the third did not exist at the first run. Neither may come in with
  // the update, so only the volume 1 remains.
  ASSERT_OK(Add(source, 3, {9, 0, 0}));
  ASSERT_OK(UpdateOf(again).Update());
  ExpectVolumes(again, {1});
  Close(again);
}

namespace {
struct DerivedFiles : testing::Test {
  TestFolder folder;
  // Returns an open, saved document that the test has to close itself.
  KVxPartDoc* Make(const char* name) {
    KVxPartDoc* part = dynamic_cast<KVxPartDoc*>(
        SVxUtil::GetDocManager()->NewDocument(SVxUtil::GetDocManager()->GetDocTemplate(GZxDocManager::kPartTemplate)));
    EXPECT_OK(Add(part, 1));
    EXPECT_OK(part->Save(folder.File(name), GZxSceneDoc::E_Save));
    return part;
  }
  Part attached;  // for the applet
};
}  // namespace

TEST_F(DerivedFiles, AnUpdateLooksForARenamedSource) {
  KVxPartDoc* plate = Make("plate.vqe");
  Part made;
  ASSERT_OK(Derive(plate, made));
  // Saved after the link was made, so the file holds a body that the derived part does not have
  // yet.
  ASSERT_OK(Add(plate, 7, {9, 0, 0}));
  ASSERT_OK(plate->Save(folder.File("plate.vqe"), GZxSceneDoc::E_Save));
  Close(plate);
  // The document is closed by now, so the update has only the folder to find the source in.
  std::filesystem::rename(folder.path / "plate.vqe", folder.path / "renamed.vqe");
  made.Save();
  EXPECT_OK(made->ProcessChangeRequest(new KVxUpdateDerivedRequest(made->GetPart())));
  ExpectVolumes(made, {1, 7});
}

// The plate, a part made of it, and one that is made of that, directly or by way of an assembly
TEST_F(DerivedFiles, TellsThatItsSourceIsItselfBehind) {
  KVxPartDoc* plate = Make("plate.vqe");
  Part half, third, wrap;
  Assembly assembly;
  // Two chains start at the plate: plate, half, third and plate, half, assembly, wrap.
  ASSERT_OK(Derive(plate, half));
  half.Save();
  ASSERT_TRUE(assembly.Insert(half.File()));
  assembly.Save();
  ASSERT_OK(Derive(half, third));
  ASSERT_OK(wrap->ProcessChangeRequest(new KVxShrinkWrapRequest(assembly.File())));
  ASSERT_OK(Add(plate, 7, {9, 0, 0}));
  ASSERT_OK(plate->Save(folder.File("plate.vqe"), GZxSceneDoc::E_Save));
  Close(plate);
  // The order matters: half stays behind in the first round and is brought up to date only in the
  // second.
  for (const bool isBehind : {true, false}) {
    if (!isBehind) {
      ASSERT_OK(UpdateOf(half).Update());
    }
    for (KVxPartDoc* made : {third.Get(), wrap.Get()}) {
      // A parent for each part, so that the count below holds only the messages of this one
      // update.
      HWxResultMessageParent messages;
      EXPECT_OK(made->ProcessChangeRequest(new KVxUpdateDerivedRequest(made->GetPart())));
      ASSERT_EQ(messages.Pending().size(), isBehind ? 1u : 0u);
      EXPECT_TRUE(!isBehind || messages.Pending().front() == 0xA04BF296);
      messages.AbortMessages();
      // While half is behind, the parts take what it has, a body of 1. Once it is updated, the 7
      // comes through both chains.
      ExpectVolumes(made, isBehind ? std::vector{1.} : std::vector{1., 7.});
    }
  }
}

TEST_F(DerivedFiles, TellsThatItsSourceCannotBeRead) {
  KVxPartDoc* plate = Make("plate.vqe");
  Part made;
  ASSERT_OK(Derive(plate, made));
  Close(plate);
  // Replaces the whole file by a word that is no part.
  std::ofstream(folder.path / "plate.vqe") << "damaged";
  HWxResultMessageParent messages;
  const HWxResult result = made->ProcessChangeRequest(new KVxUpdateDerivedRequest(made->GetPart()));
  // Either a failed result or a message will do, but the failure may not pass in silence.
  EXPECT_TRUE(!result.IsOk() || messages.Count() > 0);
  messages.AbortMessages();
}

// A combine of the source that is switched off and on again leaves nothing in the part made of it.
TEST_F(DerivedLinks, FollowsASourceAwayAndBack) {
  const TestFolder folder;
  ASSERT_OK(
      Replay(source, {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 |; 10)",
                      LR"(RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 1 3 |; 11)",
                      L"Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 12.3 | Operation = Int 2"
                      L" | Keep Tool Bodies = Bool false |; 12"}));
  source.Save();
  KVxSrvRootDPNode root;
  ASSERT_TRUE(root.Initialize(source.File(), nullptr));
  FileInfo file;
  file.SetCompName(L"made");
  file.SetFileLocation(HWxPath::Folder(folder.File("x")));
  const SmartPtr<KVxMakePartReq> request = new KVxMakePartReq(&root, file, FileInfo(), nullptr, nullptr, false);
  ASSERT_OK(source->ProcessChangeRequest(request));
  auto* part = dynamic_cast<KVxPartDoc*>(request->GetTargetPartDoc());
  IFxUpdate& update = UpdateOf(part);
  // The picture of the part before the combine is switched off, to be met again at the end.
  const std::string tree = ShownTree(part);
  // The combine was replayed last, so it is the last feature.
  SuppressData combine(QNxNodeSet{source->GetPart()->GetAllFeatures().back()});
  ASSERT_OK(source->ProcessChangeRequest(new RQxSuppressRequest(&combine)));
  // Updating between the two switches is the point: the part really has to follow the source
  // without the combine before it follows it back.
  ASSERT_OK(update.Update());
  ASSERT_OK(source->ProcessChangeRequest(new RQxUnsuppressRequest(&combine)));
  ASSERT_OK(update.Update());
  // A feature left comatose would mean that something from the state in between has stayed.
  for (const auto& feature : part->GetPart()->GetAllFeatures()) EXPECT_FALSE(feature->IsComatose());
  EXPECT_EQ(ShownTree(part), tree);
  Close(part);
}
