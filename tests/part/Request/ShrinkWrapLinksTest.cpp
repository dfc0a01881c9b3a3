/*
 * Checks shrink wraps: parts that take their bodies over from an assembly and follow it through a
 * link. A test builds source parts, inserts them into an assembly, wraps that, then changes, moves
 * or removes something and asks the link whether it needs an update. What the update leaves is
 * compared by volume. The later tests simplify bodies directly, replay a request line, or drive
 * the command's shared utility while documents are closed or exchanged.
 */
#include "Request/ShrinkWrapReq.h"

#include <filesystem>

#include "Main/Derived/DerivedPartReq.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Main/ShrinkWrap/KVxRootDANode.h"
#include "Main/ShrinkWrap/Simplify.h"
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/SolidEditOffsetReq.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxSelectionSetMgr.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ifx/IFxShrinkWrapUtil.h"
#include "others/ifx/IFxUpdate.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"

namespace {
// Switched on with no size given, in contrast to a limit such as "Holes To" on a request line.
constexpr ShrinkWrapOptions::Limit kAny{.isOn = true};

// The block is x long, 1 wide and 1 high with its centre at "at", so its volume is x. That is why
// {1, 2} in a test names the blocks of length 1 and 2.
HWxResult Add(KVxPartDoc* part, double x, const WrgPoint3d& at = {}) {
  return part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), x, 1, 1, at));
}
IFxUpdate& UpdateOf(KVxPartDoc* part) { return *part->Interfaces()->Find<IFxUpdate>(HWxGuidForIFxUpdate()); }
// The list of parts is needed for the call only. The link stays null if the part follows no
// assembly, so the result also serves as a check that a link is there.
UloRef<QNxDerivedAssembly> LinkOf(KVxPartDoc* part) {
  QNxDerivedPartVec parts;
  UloRef<QNxDerivedAssembly> link;
  QNxDerivedPartUtil::GetDerivedComponentsIgnoreLink(part->GetPart(), parts, link);
  return link;
}
// Holds one source part, the assembly and the part that wraps it. Tests save the source before
// inserting it, because the assembly takes it by its file.
struct Wraps : testing::Test {
  Part source, wrap;
  Assembly assembly;
  HWxResultMessageParent messages;
  // Runs before the members are destroyed, so the messages are dropped while the documents are
  // still there.
  ~Wraps() override { messages.AbortMessages(); }

  // Names the assembly by file, but an open document counts with its unsaved changes: some tests
  // insert an instance, do not save, and still find it in the wrap.
  HWxResult Wrap() { return wrap->ProcessChangeRequest(new KVxShrinkWrapRequest(assembly.File())); }
  // Goes the way of the command: a node is set up from the existing link, its options are changed,
  // and both go into the edit request.
  HWxResult Edit(const std::function<void(ShrinkWrapOptions&)>& change) {
    KVxRootDANode node;
    EXPECT_TRUE(node.Initialize(LinkOf(wrap)));
    change(node.Options());
    return wrap->ProcessChangeRequest(new KVxEditShrinkWrapRequest(node.GetDA(), node.Options()));
  }
  // Needs an assembly with at least one part in it.
  QNxPassiveOccPath First() { return assembly->GetAssembly()->GetParts().front().path; }
  // 4 x 4 x 1, with a hole of radius 0.5 in its middle
  void InsertPlate() {
    zox::TopologyPtr plate, hole;
    ASSERT_OK(zox::MakeCuboid(1, 4, 4, 1, plate));
    // Reaches from z = -1 to 1 and so sticks out of the plate on both sides, which makes a clean
    // through hole.
    ASSERT_OK(zox::MakeCylinder(2, 0.5, 2, hole, {0, 0, -1}));
    ASSERT_OK(zox::Combine(3, zox::EBoolean::Subtract, *plate, {&hole, 1}, plate));
    ASSERT_OK(source->ProcessChangeRequest(new RQxBaseCreateRequest(zox::make_body(plate), source->GetPart(), true)));
    source.Save();
    ASSERT_TRUE(assembly.Insert(source.File()));
    assembly.Save();
  }
};
}  // namespace

TEST_F(Wraps, APartCanBecomeABoxAfterARowOfItWasDeleted) {
  ASSERT_OK(Add(source, 1));
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  source.Save();
  ASSERT_TRUE(assembly.Insert(source.File()));
  assembly.Save();
  ASSERT_OK(Wrap());
  ASSERT_OK(wrap->ProcessChangeRequest(new RQxDeleteRequest({LinkOf(wrap)->GetChildren().front()})));
  // The box spans both blocks, also the one whose row was deleted: x runs from -0.5 to 6, which
  // makes 6.5 x 1 x 1.
  ASSERT_OK(Edit([&](ShrinkWrapOptions& options) { options.boxes = {First()}; }));
  EXPECT_TRUE(LinkOf(wrap));
  ExpectVolumes(wrap, {6.5});
}

TEST_F(Wraps, ACopyOfABodyNoLongerFollowsTheAssembly) {
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_TRUE(assembly.Insert(source.File()));
  assembly.Save();
  ASSERT_OK(Wrap());
  // Fills the shared buffer and shuts it down on each call, so nothing copied is left for the next
  // paste or test. The result is kept first because the shutdown comes before the return.
  const auto paste = [&](KVxPartDoc* document) {
    KVxPasteBufferServer& buffer = *KVxPasteBufferServer::PasteBufferServer();
    const QNxNodes features{wrap->GetPart()->GetAllFeatures().front()};
    KVxPasteBufferItem* copied = buffer.AddItemAndObserver(KVxPasteBufferItem::BuildItem(features), false);
    const HWxResult pasted = document->ProcessChangeRequest(new KVxPasteFeatureRequest(copied, 1, {}));
    KVxPasteBufferServer::Shutdown();
    return pasted;
  };
  // Runs the paste and takes it back, so the paste that follows starts from the wrap as it was.
  ExpectUndone(wrap, paste);
  ASSERT_OK(paste(wrap));
  EXPECT_NE(ShownTree(wrap).find("    Solid1\n      Base1\n  View"), std::string::npos) << ShownTree(wrap);
  Part other;
  ASSERT_OK(paste(other));
  ExpectStored(other);
  ExpectVolumes(other, {1});
  ASSERT_OK(Add(source, 2, {5, 0, 0}));
  // Now the source has only the block of 2. The wrapped body follows it, while the pasted copy
  // keeps its volume of 1.
  ASSERT_OK(source->ProcessChangeRequest(new RQxDeleteRequest({source->GetPart()->GetAllFeatures().front()})));
  ASSERT_OK(UpdateOf(wrap).Update());
  ExpectVolumes(wrap, {1, 2});
}

TEST_F(Wraps, NoticesChangesAfterAllMovedTogether) {
  TestFolder folder;
  std::filesystem::create_directories(folder.path / "a");
  ASSERT_OK(Add(source, 1));
  ASSERT_OK(source->Save(folder.File("a/part.vqe"), GZxSceneDoc::E_Save));
  ASSERT_TRUE(assembly.Insert(folder.File("a/part.vqe")));
  ASSERT_OK(assembly->Save(folder.File("a/all.vqa"), GZxSceneDoc::E_Save));
  ASSERT_OK(wrap->ProcessChangeRequest(new KVxShrinkWrapRequest(folder.File("a/all.vqa"))));
  ASSERT_OK(wrap->Save(folder.File("a/wrap.vqe"), GZxSceneDoc::E_Save));
  // All three documents are closed before the folder is renamed, so that they are opened again
  // from the new place and no file is in use.
  wrap.Close();
  assembly.Close();
  source.Close();
  // The paths under which the files were saved no longer exist, so the wrap has to find the
  // assembly, and that its part, from where they are now.
  std::filesystem::rename(folder.path / "a", folder.path / "b");
  const auto open = [&](const char* file) {
    return dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(folder.File(file)));
  };
  KVxPartDoc *part = open("b/part.vqe"), *moved = open("b/wrap.vqe");
  // Changes the part in memory only; the link must notice it without a save.
  ASSERT_OK(Add(part, 2, {5, 0, 0}));
  EXPECT_TRUE(UpdateOf(moved).NeedsUpdate());
  EXPECT_OK(UpdateOf(moved).Update());
  ExpectVolumes(moved, {1, 2});
  // These documents were opened through the manager and not by the fixture, so the test has to
  // close them itself.
  for (KVxPartDoc* document : {part, moved}) {
    document->SetQuiet(true);
    SVxUtil::GetDocManager()->CloseDocument(document);
  }
}

TEST_F(Wraps, NoticesChangesWhileAnotherFileIsMissing) {
  Part other;
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_OK(Add(other, 2));
  other.Save();
  ASSERT_TRUE(assembly.Insert(source.File()) && assembly.Insert(other.File(), WrgMatrix3d::translation({9, 0, 0})));
  assembly.Save();
  ASSERT_OK(Wrap());
  assembly.Close();
  other.Close();
  // The file goes only after its document and the assembly are closed. The body of 2 must outlive
  // the update, although its source can't be read, and the change in the other part must still
  // arrive.
  std::filesystem::remove(HWxPath::OnDisk(other.File()));
  ASSERT_OK(Add(source, 3, {5, 0, 0}));
  EXPECT_TRUE(UpdateOf(wrap).NeedsUpdate());
  EXPECT_OK(UpdateOf(wrap).Update());
  ExpectVolumes(wrap, {1, 2, 3});
}

TEST_F(Wraps, KnowsAnAssemblyInItAgainThatWasMissing) {
  Assembly inner;
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_TRUE(inner.Insert(source.File()));
  inner.Save();
  ASSERT_TRUE(assembly.Insert(inner.File()));
  assembly.Save();
  // Both assemblies are closed, so the wrap has to read them from their files.
  assembly.Close(), inner.Close();
  ASSERT_OK(Wrap());
  inner.Open();
  ASSERT_TRUE(inner.Insert(source.File(), WrgMatrix3d::translation({5, 0, 0})));
  inner.Save();
  inner.Close();
  ASSERT_OK(UpdateOf(wrap).Update());
  const TestFolder elsewhere;
  const std::filesystem::path file = HWxPath::OnDisk(inner.File());
  std::filesystem::copy_file(file, elsewhere.path / "kept");
  std::filesystem::remove(file);
  // Updating without the inner assembly must succeed and must not throw away what is known of it.
  // When the same file returns, both instances are expected once each, and healthy.
  ASSERT_OK(UpdateOf(wrap).Update());
  std::filesystem::copy_file(elsewhere.path / "kept", file);
  ASSERT_OK(UpdateOf(wrap).Update());
  ExpectVolumes(wrap, {1, 1});
  for (const UloRef<QNxFeature>& feature : wrap->GetPart()->GetAllFeatures()) EXPECT_TRUE(feature->IsHealthy());
}

// Its number is that of the one before.
TEST_F(Wraps, NoticesAnInstanceThatLooksLikeOneThatWasUndone) {
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_TRUE(assembly.Insert(source.File()));
  assembly.Save();
  // Not saved: the wrap takes this instance from the open document, and the undo below takes it
  // away again.
  ASSERT_TRUE(assembly.Insert(source.File(), WrgMatrix3d::translation({5, 0, 0})));
  ASSERT_OK(Wrap());
  ASSERT_TRUE(assembly->Undo());
  EXPECT_TRUE(UpdateOf(wrap).NeedsUpdate());
  // Redo brings back the very instance that was wrapped, so nothing is out of date.
  ASSERT_TRUE(assembly->Redo());
  EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());
  ASSERT_TRUE(assembly->Undo());
  // Same part, same place, same number, and yet another instance. A comparison by number or
  // position alone would miss it.
  ASSERT_TRUE(assembly.Insert(source.File(), WrgMatrix3d::translation({5, 0, 0})));
  EXPECT_TRUE(UpdateOf(wrap).NeedsUpdate());
  ASSERT_OK(UpdateOf(wrap).Update());
  ExpectVolumes(wrap, {1, 1});
  assembly.Save();
  assembly.Close();
  // The link was updated from the open document, and the saved file has to count as the same
  // state.
  EXPECT_FALSE(UpdateOf(wrap).NeedsUpdate());
}

// The assembly was closed without saving what the part had taken over; its next instance gets the same number.
TEST_F(Wraps, AnotherPartDoesNotTakeARowOver) {
  Part other;
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_OK(Add(other, 2));
  // Saved under a fixed name, because the test looks for "other:1" in the tree.
  ASSERT_OK(
      other->Save(std::filesystem::path(other.File()).replace_filename("other.vqe").wstring(), GZxSceneDoc::E_Save));
  ASSERT_TRUE(assembly.Insert(source.File()));
  assembly.Save();
  // Left unsaved on purpose: the wrap takes it over, and closing the assembly loses it. The part
  // inserted afterwards must come in as a row of its own with volume 2, not as the lost block of
  // 1.
  ASSERT_TRUE(assembly.Insert(source.File(), WrgMatrix3d::translation({5, 0, 0})));
  ASSERT_OK(Wrap());
  assembly.Close();
  assembly.Open();
  ASSERT_TRUE(assembly.Insert(other->GetPathName(), WrgMatrix3d::translation({50, 0, 0})));
  ASSERT_OK(UpdateOf(wrap).Update());
  ExpectVolumes(wrap, {1, 2});
  EXPECT_NE(ShownTree(wrap).find("other:1"), std::string::npos) << ShownTree(wrap);
}

// "A body that was edited here stays as the user left it" (KVxDerivedLink.h)
TEST_F(Wraps, WhatWasEditedComesBackAsItWas) {
  ASSERT_OK(Add(source, 1));
  source.Save();
  ASSERT_TRUE(assembly.Insert(source.File()) && assembly.Insert(source.File(), WrgMatrix3d::translation({5, 0, 0})));
  assembly.Save();
  ASSERT_OK(Wrap());
  const UloRef<QNxFeature> block = wrap->GetPart()->GetAllFeatures().front();
  ASSERT_OK(wrap->ProcessChangeRequest(new KVxSolidEditRequest(block, {})));
  QNxThickenPreviewPacket packet;
  // Moves the top face at z = 0.5 out by 1, which doubles the height of the block and makes its
  // volume 2.
  packet.SetFaceOffsetPairList({{{FaceAt(block->GetOutputBody(), {0, 0, 0.5})}, 1}});
  ASSERT_OK(wrap->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));
  ASSERT_OK(wrap->ProcessChangeRequest(new KVxEndSolidEditRequest));
  ExpectVolumes(wrap, {2, 1});
  ASSERT_OK(Edit([&](ShrinkWrapOptions& options) { options.excluded = {First()}; }));
  // Read before the second edit, so only a message from the exclusion counts. Either the user was
  // told then, or the edited body has to come back with its volume of 2.
  const bool isTold = messages.Count() > 0;
  ASSERT_OK(Edit([&](ShrinkWrapOptions& options) { options.excluded = {}; }));
  EXPECT_TRUE(isTold || Volumes(wrap) == (std::vector<double>{2, 1}));
}

// With holes off and cut loops on, holes are preserved.
TEST_F(Wraps, AHoleStaysWhenThePocketAroundItGoes) {
  zox::TopologyPtr plate, pocket, hole;
  ASSERT_OK(zox::MakeCuboid(1, 10, 10, 2, plate));
  // The pocket is cut 1 deep into the plate of 2, so the hole goes through the remaining 1 at its
  // bottom.
  ASSERT_OK(zox::MakeCuboid(2, 4, 4, 2, pocket, {0, 0, 1}));
  ASSERT_OK(zox::MakeCylinder(3, 0.5, 4, hole, {0, 0, -2}));
  const zox::TopologyPtr tools[] = {pocket, hole};
  ASSERT_OK(zox::Combine(4, zox::EBoolean::Subtract, *plate, tools, plate));
  std::vector<SourceBody> bodies{{{}, {1}, OWx::eSolid, {}, plate, {}}};
  ASSERT_OK(Simplify(bodies, {.cutLoops = kAny}));
  zox::Measures measures;
  ASSERT_OK(zox::Measure(*bodies[0].shape, measures));
  // A hole of radius 0.5 takes at least 0.785 out of the plate, even at a depth of 1. If it had
  // been filled along with the pocket, the volume would be 200 and the check would fail.
  EXPECT_LT(measures.volume, 200 - 0.7);
}

TEST_F(Wraps, ALimitCountsWhenItIsGiven) {
  InsertPlate();
  // The hole has a radius of 0.5 and so a diameter of 1. With a limit of 0.5 it stays, and the
  // plate keeps 16 less 0.785398, the area of the hole times the thickness of 1.
  ASSERT_OK(Replay(wrap, {L"ShrinkWrapReq | Assembly = String \"" + assembly.File() +
                          L"\" | Holes = Bool true | Holes To = Double 0.5 |; 10"}));
  ExpectVolumes(wrap, {16 - 0.785398});
}

namespace {
// Sets up the command as if its dialog were open. The utility comes from a static set and outlives
// the fixture, so both tests end with Reset to leave nothing behind for the next one.
struct WrapsCommand : Wraps {
  IFxShrinkWrapUtil& util = *Ulo::StaticInterfaceSet()->Find<IFxShrinkWrapUtil>(HWxGuidForIFxShrinkWrapUtil());
  KVxRootDANode node;

  void Start() {
    InsertPlate();
    ASSERT_TRUE(node.Initialize(assembly.File(), wrap->GetPart()));
    node.Options().holes = kAny;
    // The options are set before this call, so the utility meets a node that already asks for
    // holes.
    ASSERT_TRUE(util.Rebind(&node));
  }
};
}  // namespace

// The assembly reads the part again; what the command knew of its bodies is gone.
TEST_F(WrapsCommand, OutlivesAPartThatTheUserCloses) {
  Start();
  {
    // The extra block lets go of this body before the part is closed. The point picked lies on the
    // wall of the hole, whose radius is 0.5.
    const UloRef<QNxBody> body = source->GetPart()->GetSolidBodies().front();
    util.CollectFeatureFaces(&node, {FaceAt(body, {0.5, 0, 0})}, body, {QNxOccurrencePath(First().Instances())}, true);
  }
  source.Close();
  EXPECT_NO_THROW(util.Rebind(&node));
  // Called after the part is gone, when faces and bodies collected from it must no longer be used.
  EXPECT_NO_THROW(util.ClearSelectionSets(&node, true, true));
  util.FreeRecognizers();
  util.Reset(false);
}

TEST_F(WrapsCommand, LeavesNothingSelectedInAnAssemblyThatItLeaves) {
  Start();
  Assembly other;
  ASSERT_TRUE(other.Insert(source.File()));
  other.Save();
  // Belongs to another assembly with the same part, so a selection can't be told apart by the part
  // alone.
  KVxRootDANode next;
  ASSERT_TRUE(next.Initialize(other.File(), wrap->GetPart()));
  ASSERT_TRUE(util.Rebind(&next));
  // Called while the second node still exists, since the utility was bound to it last.
  util.Reset(false);
  // Asks for the set without creating it; no set at all counts as nothing selected.
  const auto picked = assembly->GetSelectionSetMgr()->Get(L"OQxShrinkwrapDetectFeatureSelectionSet", false);
  EXPECT_EQ(picked ? picked->Count() : 0, 0u);
}
