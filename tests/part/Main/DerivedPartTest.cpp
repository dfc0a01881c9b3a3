/*
 * Tests for parts that KVxMakePartReq derives from a source part, and for how they keep up with
 * that source. The fixture builds and saves a plate. A test has the source process the request,
 * usually through Make, then changes the source and compares body volumes before and after Update
 * on the derived document. LinkOf and UpdateOf give the two views of staleness: the link's own
 * flag and the document's update interface. Source changes reach the derived part only through
 * that update. Tests close the documents they make, because the fixture ends by checking that none
 * is left open.
 */
#include "Main/Derived/MakePartReq.h"

#include <filesystem>
#include <fstream>
#include <functional>

#include "Main/Derived/DerivedPartReq.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/CombineRequest.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "Request/RebuildAllReq.h"
#include "Request/SolidEditOffsetReq.h"
#include "Request/SuppressReq.h"
#include "Request/Thicken/ThickenRequest.h"
#include "gz/GZxDocManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxText.h"
#include "lh/KVxEntryBase.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxContext.h"
#include "others/ifx/IFxUpdate.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/units/QNxReal.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// Gives a name without extension in the test folder; "derived" ends up as derived.vqe. The "x"
// serves only to get a path whose folder part can be taken.
FileInfo File(const TestFolder& folder, const std::wstring& name) {
  FileInfo file;
  file.SetCompName(name);
  file.SetFileLocation(HWxPath::Folder(folder.File("x")));
  return file;
}

// Nothing is saved here. A derived part closed this way without a Save leaves no file, so the
// loops below can use the same name again in the next round.
void Close(GZxSceneDoc* document) {
  document->SetQuiet(true);
  SVxUtil::GetDocManager()->CloseDocument(document);
}

// A plate of 4 x 4 cm whose thickness can be changed
const std::vector<std::wstring> kPlate = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
    L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"height = 1 cm\" | Operation = Int 1 |; 12"};

// Members are destroyed in reverse order of declaration: the folder first, then the source, and
// the check for open documents last. The constructor saves the source because its file is what
// KVxSrvRootDPNode is initialized from.
struct MakePart : testing::Test {
  MakePart() {
    EXPECT_OK(Replay(source, kPlate));
    source.Save();
  }
  // The thickness is in centimetres: the unit is 0.01 m, so 3 means 3 cm and a volume of 48. The
  // recomputation runs before the commit and so belongs to the same transaction, which lets one
  // Undo take back both. The source is not saved here.
  void SetThickness(double thickness) {
    source->StartTransacting();
    UloTransaction edit(L"edit");
    const UloRef<QNxReal> height(source->GetPart()->GetFragment()->FindVariable(L"height"));
    height->SetExpression({QNxUnitMeter(0.01), thickness});
    EXPECT_OK(source->GetPart()->UpdateComponent(false, nullptr));
    edit.Commit();
  }
  // The document that the request makes
  KVxPartDoc* Make(KVxSrvRootDPNode& root) {
    // The smart pointer keeps the request alive after processing, as the new document is read from
    // it. With no target document given, the request makes one under the name "derived". EXPECT is
    // used since ASSERT cannot return from a function with a value; callers check for null
    // instead.
    SmartPtr<KVxMakePartReq> request =
        new KVxMakePartReq(&root, File(folder, L"derived"), FileInfo(), nullptr, nullptr, false);
    EXPECT_OK(source->ProcessChangeRequest(request));
    return dynamic_cast<KVxPartDoc*>(request->GetTargetPartDoc());
  }
  // Uses the default choices of a freshly initialized root. Tests that need a scale, a mirror
  // plane or a selection set up their own root and call the other overload.
  KVxPartDoc* Make() {
    KVxSrvRootDPNode root;
    EXPECT_TRUE(root.Initialize(source.File(), nullptr));
    return Make(root);
  }
  // Returns the first link only, or null if the document derives from nothing. The assembly is an
  // output that the call demands and that is not used here.
  static UloRef<QNxDerivedPart> LinkOf(KVxPartDoc* document) {
    QNxDerivedPartVec links;
    UloRef<QNxDerivedAssembly> assembly;
    QNxDerivedPartUtil::GetDerivedComponentsIgnoreLink(document->GetPart(), links, assembly);
    return links.empty() ? nullptr : links.front();
  }
  // The result of Find is dereferenced unchecked, so the document must offer this interface. Tests
  // ask for it anew each time, which matters once a document has been closed and opened again.
  static IFxUpdate& UpdateOf(KVxPartDoc* document) {
    return *document->Interfaces()->Find<IFxUpdate>(HWxGuidForIFxUpdate());
  }

  // Must stay the first member: it is then destroyed after the source has closed its own document,
  // which would otherwise still be counted.
  struct AllClosed {  // also what a refused request has made
    ~AllClosed() {
      SVxDocUtil::CloseUnreferencedDocuments(nullptr);
      EXPECT_TRUE(SVxUtil::GetDocManager()->Documents().empty());
    }
  } allClosed;
  Part source;
  TestFolder folder;
};
}  // namespace

TEST_F(MakePart, FollowsItsSource) {
  KVxPartDoc* made = Make();
  ASSERT_TRUE(made);
  ExpectVolumes(made, {16});
  const UloRef<QNxDerivedPart> link = LinkOf(made);
  ASSERT_TRUE(link && made->GetEntryOf(link));
  EXPECT_EQ(UloRef<KVxEntryBase>(made->GetEntryOf(link))->Label(), L"part.vqe");
  EXPECT_FALSE(link->IsOutOfDate() || UpdateOf(made).NeedsUpdate());

  // The change alone must only mark the part as out of date; its body stays at 16 until Update is
  // called.
  SetThickness(3);
  ExpectVolumes(made, {16});
  EXPECT_TRUE(link->IsOutOfDate() && UpdateOf(made).NeedsUpdate());
  // Undo brings the source back to the state that the link was made from, so the link is current
  // again without any update. Redo makes it stale once more for the update that follows.
  EXPECT_TRUE(source->Undo());
  EXPECT_FALSE(link->IsOutOfDate());
  EXPECT_TRUE(source->Redo());
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {48});
  EXPECT_FALSE(link->IsOutOfDate() || UpdateOf(made).NeedsUpdate());
  // The update is one undoable step in the derived document. Taking it back restores the old body
  // and also the stale state, as the source still has 3 cm.
  EXPECT_TRUE(made->Undo());
  ExpectVolumes(made, {16});
  EXPECT_TRUE(link->IsOutOfDate());

  EXPECT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1, {9, 9, 9})));
  // A rebuild while a change is pending must not use up that change: the update after it still has
  // to bring the new block.
  EXPECT_OK(Replay(made, {L"Rebuild All | Component = UloRef null |; 90"}));
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {48, 1});
  Close(made);
}

TEST_F(MakePart, FollowsASourceThatHasLostABody) {
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1, {9, 9, 9})));
  source.Save();
  KVxPartDoc* made = Make();
  ExpectVolumes(made, {16, 1});
  SuppressData block({source->GetPart()->GetAllFeatures().back()});
  ASSERT_OK(source->ProcessChangeRequest(new RQxSuppressRequest(&block)));
  SetThickness(2);
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {32});
  // The feature for the lost body is kept and put to sleep instead of being deleted. It can
  // therefore wake up again when the source body returns, as the last checks show.
  EXPECT_TRUE(made->GetPart()->GetAllFeatures().back()->IsComatose());
  ASSERT_OK(source->ProcessChangeRequest(new RQxUnsuppressRequest(&block)));
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {32, 1});
  EXPECT_FALSE(made->GetPart()->GetAllFeatures().back()->IsComatose());
  Close(made);
}

// Here the only body goes, so the derived part is empty in between. A second copy on its return
// would show up as {16, 16}.
TEST_F(MakePart, ABodyThatGoesAndComesBackIsThereOnce) {
  KVxPartDoc* made = Make();
  SuppressData plate({source->GetPart()->GetAllFeatures().back()});
  ASSERT_OK(source->ProcessChangeRequest(new RQxSuppressRequest(&plate)));
  ASSERT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {});
  ASSERT_OK(source->ProcessChangeRequest(new RQxUnsuppressRequest(&plate)));
  ASSERT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {16});
  Close(made);
}

TEST_F(MakePart, WhatWasEditedInPlaceStays) {
  KVxPartDoc* made = Make();
  const UloRef<QNxFeature> plate = made->GetPart()->GetAllFeatures().front();
  // The rows are taken before the edit, to show that editing in place adds none to the tree.
  const std::string rows = ShownTree(made);
  ASSERT_OK(made->ProcessChangeRequest(new KVxSolidEditRequest(plate, {})));
  QNxThickenPreviewPacket packet;
  // Moves the top face at z = 1 outwards by 0.5, which gives 4 * 4 * 1.5 = 24.
  packet.SetFaceOffsetPairList({{{FaceAt(plate->GetOutputBody(), {2, 2, 1})}, 0.5}});
  ASSERT_OK(made->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));
  ASSERT_OK(made->ProcessChangeRequest(new KVxEndSolidEditRequest));
  EXPECT_EQ(ShownTree(made), rows);
  ExpectVolumes(made, {24});
  ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1, {9, 9, 9})));
  // The first round updates with only a new block in the source: it arrives and no warning is due.
  // The second also changes the plate, which stays at 24 because of its own edit, and this must be
  // told by a warning. The collected messages are dropped before the next round.
  for (const bool changes : {false, true}) {
    HWxResultMessageParent messages;
    if (changes) SetThickness(2);
    ASSERT_OK(UpdateOf(made).Update());
    ExpectVolumes(made, {24, 1});
    EXPECT_EQ(messages.HasPending(HWxResult::E_Warning, true), changes) << "that it does not follow";
    messages.AbortMessages();
  }
  Close(made);
}

TEST_F(MakePart, LearnsOfChangesAndOfAMissingSourceWhenItOpens) {
  KVxPartDoc* made = Make();
  const std::wstring file = made->GetPathName();
  // Saves and reopens the derived part with the source closed, so that what the link knows must
  // come from files. It replaces the captured pointer, since the old document is gone. An ASSERT
  // in here leaves only the lambda and not the test.
  const auto reopen = [&] {
    ASSERT_OK(made->Save(file, GZxSceneDoc::E_Save));
    Close(made);
    source.Close();
    made = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
    ASSERT_TRUE(made && LinkOf(made));
  };
  // Saving the source again without a change must not make the link stale.
  source.Save();
  reopen();
  EXPECT_FALSE(LinkOf(made)->IsOutOfDate());

  source.Open();
  SetThickness(2);
  EXPECT_TRUE(LinkOf(made)->IsOutOfDate()) << "the source was opened after it";
  // After this save and the reopening, no open source can report the change; the link has to find
  // it out from the file.
  source.Save();
  reopen();
  EXPECT_TRUE(LinkOf(made)->IsOutOfDate()) << "the file tells it";
  ExpectVolumes(made, {16});
  // The source is closed at this point, so the update has to open it by itself and, as checked
  // below, close it again.
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {32});
  EXPECT_FALSE(LinkOf(made)->IsOutOfDate());
  EXPECT_FALSE(SVxUtil::GetDocManager()->FindDocument(source.File())) << "it was only opened for that";
  EXPECT_TRUE(made->Undo() && made->Redo());

  // This time the derived part stays open while the source file changes and is closed, so the
  // state cannot come from a check made on opening.
  source.Open();
  EXPECT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 1, 1, 1, {9, 9, 9})));
  source.Save();
  source.Close();
  EXPECT_TRUE(UpdateOf(made).NeedsUpdate()) << "the file has changed since";
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {32, 1});

  // Without its source the link is unresolved and its row says so, yet an update still succeeds
  // and keeps the last bodies.
  std::filesystem::remove(source.File());
  reopen();
  EXPECT_TRUE(LinkOf(made)->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));
  const LHxContext row(
      LHxAbsPath(made->GetDefaultArrangement(), {made->GetBrowserRoot(), made->GetEntryOf(LinkOf(made))}));
  EXPECT_EQ(UloRef<KVxEntryBase>(made->GetEntryOf(LinkOf(made)))->StateIconTooltip(row),
            L"The linked file cannot be found.");
  EXPECT_OK(UpdateOf(made).Update());
  ExpectVolumes(made, {32, 1});
  Close(made);
}

TEST_F(MakePart, DoesNotFollowASourceUnderAnotherName) {
  KVxPartDoc* made = Make();
  // Saving under another name moves the open document to variant.vqe, while the link still refers
  // to the old file with its 1 cm plate. Neither the changed thickness nor a full rebuild may
  // therefore reach the derived part.
  ASSERT_OK(source->Save(folder.File("variant.vqe"), GZxSceneDoc::E_SaveAs));
  SetThickness(3);
  EXPECT_FALSE(UpdateOf(made).NeedsUpdate());
  EXPECT_OK(made->ProcessChangeRequest(new KVxRebuildAllRequest(made->GetPart())));
  ExpectVolumes(made, {16});
  Close(made);
}

TEST_F(MakePart, TakesOverWhatIsSwitchedOn) {
  // The block is centred on a corner of the plate: x 3 to 5, y -1 to 1, z -0.5 to 1.5. It shares 1
  // * 1 * 1 with the plate, so joining gives 16 + 8 - 1 = 23.
  EXPECT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 2, 2, 2, {4, 0, 0.5})));
  // Volumes go with the cube of the scale: 2 turns 16 and 8 into 128 and 64, 1/2 turns them into 2
  // and 1. The number in omitted is the index of the solid to switch off, or -1 for none; leaving
  // out solid 0, the plate, leaves the block with 8.
  const struct {
    std::wstring scale;
    bool allSolids;
    int omitted;
    std::vector<double> volumes;
  } cases[] = {
      {L"1", true, -1, {16, 8}}, {L"2", true, -1, {128, 64}}, {L"1/2", true, -1, {2, 1}},
      {L"", true, 0, {8}},       {L"1", false, -1, {23}},  // joined
  };
  for (const auto& test : cases) {
    KVxSrvRootDPNode root;
    ASSERT_TRUE(root.Initialize(source.File(), nullptr));
    root.SetTrnScale(test.scale);
    root.SetAllSolids(test.allSolids);
    const JUxBaseDerivedNode* solids = root.GetFolder(KVxSrvRootDPNode::E_Solids);
    if (test.omitted >= 0)
      solids->Children().at(static_cast<size_t>(test.omitted))->SetState(JUxBaseDerivedNode::E_Off, 15);
    KVxPartDoc* made = Make(root);
    ASSERT_TRUE(made);
    ExpectVolumes(made, test.volumes);
    Close(made);
  }
}

TEST_F(MakePart, TheScaleIsAParameter) {
  EXPECT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 2, 2, 2, {4, 0, 0.5})));
  KVxSrvRootDPNode root;
  ASSERT_TRUE(root.Initialize(source.File(), nullptr));
  // An expression with a name makes the scale a parameter of the derived part, which can be edited
  // there later.
  root.SetTrnScale(L"shrink = 2");
  root.SetMirrorPlane(KVxSrvRootDPNode::E_YZ);
  root.SetTransformation(WrgMatrix3d::translation({0, 0, 5}), true, false);
  KVxPartDoc* made = Make(root);
  ASSERT_TRUE(made);
  // Compares all volumes but only the centre of the first body, the plate.
  const auto expect = [&](const std::vector<double>& volumes, const WrgPoint3d& centre) {
    ExpectVolumes(made, volumes);
    const WrgPoint3d found = MeasuresOf(made->GetPart()->GetBodies().front()).centre;
    EXPECT_TRUE(found.isEqualTo(centre, {1e-6, 1e-6})) << found.x << ' ' << found.y << ' ' << found.z;
  };
  // The order is scale, mirror, move. The plate's centre (2, 2, 0.5) becomes (4, 4, 1), then (-4,
  // 4, 1), then (-4, 4, 6). The move of 5 is not scaled, so at 1/2 the height is 0.25 + 5 = 5.25.
  expect({128, 64}, {-4, 4, 6});
  ExpectUndone(made, [](KVxPartDoc* document) { return Edit(document, L"shrink", L"3"); });
  EXPECT_OK(Edit(made, L"shrink", L"1/2"));
  expect({2, 1}, {-1, 1, 5.25});
  EXPECT_FALSE(UpdateOf(made).NeedsUpdate());

  // Changing the scale recomputes from the bodies taken over last. The thicker plate and the third
  // body must not slip in until Update is called.
  SetThickness(2);
  EXPECT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 2, 2, 2, {9, 9, 9})));
  EXPECT_OK(Edit(made, L"shrink", L"1"));
  expect({16, 8}, {-2, 2, 5.5});
  EXPECT_OK(UpdateOf(made).Update());
  expect({32, 8, 8}, {-2, 2, 6});

  // What is edited in place gets the size that it has there, and follows the scale from then on.
  EXPECT_OK(Edit(made, L"shrink", L"2"));
  const UloRef<QNxFeature> plate = made->GetPart()->GetAllFeatures().front();
  ASSERT_OK(made->ProcessChangeRequest(new KVxSolidEditRequest(plate, {})));
  QNxThickenPreviewPacket packet;
  // At scale 2 the plate is 8 * 8 * 4 and reaches from z = 5 to 9. Moving its top by 1 gives 8 * 8
  // * 5 = 320, with the centre at 7.5.
  packet.SetFaceOffsetPairList({{{FaceAt(plate->GetOutputBody(), {-4, 4, 9})}, 1}});
  ASSERT_OK(made->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));
  ASSERT_OK(made->ProcessChangeRequest(new KVxEndSolidEditRequest));
  expect({320, 64, 64}, {-4, 4, 7.5});
  const std::wstring file = made->GetPathName();
  const std::string rows = ShownTree(made);
  ASSERT_OK(made->Save(file, GZxSceneDoc::E_Save));
  Close(made);
  made = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(file));
  ASSERT_TRUE(made);
  EXPECT_EQ(ShownTree(made), rows) << "without a sketch to begin with";
  // The edit shrinks along with the body: 320 / 8 = 40. The height is now 2.5, so the centre lies
  // at 5 + 1.25 = 6.25. This is done after reopening, so the edit must have survived saving.
  EXPECT_OK(Edit(made, L"shrink", L"1"));
  expect({40, 8, 8}, {-2, 2, 6.25});
  Close(made);
}

TEST_F(MakePart, TheScaleFollowsParametersOfTheSource) {
  // Runs one change to the source's parameters in a transaction of its own. Unlike SetThickness it
  // does not recompute the part.
  const auto change = [&](const std::function<void(const UloRef<QNxFragment>&)>& run) {
    source->StartTransacting();
    UloTransaction edit(L"edit");
    run(source->GetPart()->GetFragment());
    edit.Commit();
  };
  change([](const UloRef<QNxFragment>& fragment) {
    QNx::Make<QNxReal>(fragment, L"ratio", 1, false, false)->SetUserParameter(true);
  });
  source.Save();
  KVxSrvRootDPNode root;
  ASSERT_TRUE(root.Initialize(source.File(), nullptr));
  // The scale uses a parameter that lives in the source. With ratio = 1 it is 2 and the volume 16
  // * 8 = 128.
  root.SetTrnScale(L"double = ratio * 2");
  KVxPartDoc* made = Make(root);
  ASSERT_TRUE(made);
  ExpectVolumes(made, {128});
  // While the link supplies ratio, editing it in the derived part is refused with this code.
  ExpectUndone(made, [](KVxPartDoc* document) {
    const HWxResult edited = Edit(document, L"ratio", L"3");
    EXPECT_EQ(edited.Code(), 0xE04BF2D5) << "it is the source's";
    return edited;
  });
  EXPECT_FALSE(UpdateOf(made).NeedsUpdate());

  const auto expectAfterUpdate = [&](double volume) {
    EXPECT_TRUE(UpdateOf(made).NeedsUpdate());
    ASSERT_OK(UpdateOf(made).Update());
    EXPECT_FALSE(UpdateOf(made).NeedsUpdate());
    ExpectVolumes(made, {volume});
  };
  // Ratio 1/2 makes the scale 1 and the volume 16. Ratio 1/4 makes it 1/2 and the volume 2, this
  // time read from the closed source.
  ASSERT_OK(Edit(source, L"ratio", L"1/2"));
  expectAfterUpdate(16);
  ASSERT_OK(Edit(source, L"ratio", L"1/4"));
  source.Save();
  source.Close();
  expectAfterUpdate(2);

  source.Open();
  // Deleting the parameter counts as a change, but the derived part keeps the last value, 1/4, and
  // so its volume. From then on ratio is its own and can be edited: 1 gives 128 again.
  change([](const UloRef<QNxFragment>& fragment) { Ulo::Delete(fragment->FindVariable(L"ratio")); });
  expectAfterUpdate(2);
  ASSERT_OK(Edit(made, L"ratio", L"1")) << "it has no source any more";
  ExpectVolumes(made, {128});
  Close(made);
}

TEST_F(MakePart, JoinsSolidsWithOrWithoutSeamsAndLeavesSurfacesAlone) {
  // The block spans x 4 to 6 and just touches the plate's side at x = 4, with the same depth and
  // height. Joined they form a box of 6 * 4 * 1.
  EXPECT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 2, 4, 1, {5, 2, 0.5})));
  EXPECT_OK(source->ProcessChangeRequest(new RQxBaseCreateRequest(::Block(2, 2, 2), source->GetPart(), false)));
  for (const bool merges : {true, false}) {
    KVxSrvRootDPNode root;
    ASSERT_TRUE(root.Initialize(source.File(), nullptr));
    root.SetAllSolids(false);
    root.SetMergeFaces(merges);
    KVxPartDoc* made = Make(root);
    ASSERT_TRUE(made);
    const auto solids = made->GetPart()->GetSolidBodies();
    ASSERT_EQ(solids.size(), 1u);
    EXPECT_EQ(made->GetPart()->GetAllFeatures().back()->GetOutputBody()->GetType(), OWx::eSurface) << "though closed";
    // Merged, the box has 6 faces. With seams kept, the four long sides are split in two, which
    // gives 2 + 4 * 2 = 10.
    EXPECT_EQ(solids.front()->Present()->Faces().size(), merges ? 6u : 10u);
    Close(made);
  }
}

TEST_F(MakePart, BringsTheColorsOfFacesAlong) {
  AddStyles(source);
  const UloRef<QNxFeature> block = source->GetPart()->GetAllFeatures().front();
  // Three layers of colour: Green on the feature, Blue on its top face, Red on the body. The face
  // wins over the feature and the feature over the body, so Red does not show at first.
  ASSERT_OK(ColorFeature(source, block, L"Green"));
  ASSERT_OK(ColorFeature(source, block, L"Blue", {FaceAt(block->GetOutputBody(), {2, 2, 1})}));
  ASSERT_OK(source->ProcessChangeRequest(new RQxBodyColorRequest({block->GetOutputBody()}, Style(source, L"Red"))));
  KVxPartDoc* made = Make();
  ASSERT_TRUE(made);
  const auto shown = [&] { return ShownColors(made, made->GetPart()->GetBodies().back()); };
  const UloRef<QNxFeature> derived = made->GetPart()->GetAllFeatures().back();
  EXPECT_EQ(shown(), "Blue 1, Green 5");

  ASSERT_OK(ColorFeature(source, block, L"Red"));
  SetThickness(2);
  ASSERT_OK(UpdateOf(made).Update());
  EXPECT_EQ(shown(), "Blue 1, Red 5");
  // A colour set on the derived feature replaces the one from the source, but not that of the
  // single face. The next call takes it back, and the source's Red shows again.
  ASSERT_OK(ColorFeature(made, derived, L"Green"));
  EXPECT_EQ(shown(), "Blue 1, Green 5");
  ASSERT_OK(ColorFeature(made, derived, HWxUtil::LoadHWxMessage(0x604BA910)));
  EXPECT_EQ(shown(), "Blue 1, Red 5") << "as the body";
  ASSERT_OK(made->ProcessChangeRequest(new KVxRebuildAllRequest(made->GetPart())));
  EXPECT_EQ(shown(), "Blue 1, Red 5");
  Close(made);
}

TEST_F(MakePart, ABodyFollowsTheColourOfItsSourceUntilItGetsItsOwn) {
  // Paints the last body; an empty name passes a null style, which takes the body's colour away.
  const auto paint = [](KVxPartDoc* document, const wchar_t* name) {
    const UloRef<GZxRenderingStyle> style = *name ? Style(document, name) : nullptr;
    return document->ProcessChangeRequest(new RQxBodyColorRequest({document->GetPart()->GetBodies().back()}, style));
  };
  AddStyles(source);
  ASSERT_OK(paint(source, L"Red"));
  KVxPartDoc* made = Make();
  ASSERT_TRUE(made);
  const auto expectAfter = [&](const wchar_t* name, const char* shown) {
    ASSERT_OK(paint(source, name));
    EXPECT_TRUE(UpdateOf(made).NeedsUpdate());
    ASSERT_OK(UpdateOf(made).Update());
    EXPECT_FALSE(UpdateOf(made).NeedsUpdate());
    EXPECT_EQ(ShownColors(made, made->GetPart()->GetBodies().back()), shown);
  };
  expectAfter(L"", "- 6");
  expectAfter(L"Blue", "Blue 6");
  // AddStyles was called on the source only, so the style has to be found in the derived part
  // before it can be used there.
  ASSERT_TRUE(Style(made, L"Red"));
  ASSERT_OK(paint(made, L"Red"));
  // Update is still wanted and still clears the stale state, but the body keeps the Red that it
  // was given here.
  expectAfter(L"Green", "Red 6");
  Close(made);
}

TEST_F(MakePart, PlacesAMirroredPartInAnAssembly) {
  Assembly given;
  // The first round places the part into an open assembly, the second passes null and lets the
  // request make one named "both". The part is named "left" in both rounds.
  for (GZxSceneDoc* target : {static_cast<GZxSceneDoc*>(given.Get()), static_cast<GZxSceneDoc*>(nullptr)}) {
    KVxSrvRootDPNode root;
    ASSERT_TRUE(root.Initialize(source.File(), nullptr));
    root.SetMirrorPlane(KVxSrvRootDPNode::E_YZ);
    SmartPtr<KVxMakePartReq> request =
        new KVxMakePartReq(&root, File(folder, L"left"), File(folder, L"both"), nullptr, target, true);
    ASSERT_OK(source->ProcessChangeRequest(request));
    auto* made = dynamic_cast<KVxPartDoc*>(request->GetTargetPartDoc());
    ASSERT_TRUE(made);
    ExpectVolumes(made, {16});
    EXPECT_NEAR(MeasuresOf(made->GetPart()->GetBodies().front()).centre.x, -2, 1e-6);
    auto* assembly = dynamic_cast<OQxAssmDoc*>(request->GetTargetAssmDoc());
    ASSERT_TRUE(assembly && (!target || target == assembly));
    const std::vector<UloRef<QNxComponentInstance>> placed = assembly->GetAssembly()->GetInstances();
    ASSERT_EQ(placed.size(), 1u);
    EXPECT_EQ(placed[0]->GetComponent(), made->GetPart());
    EXPECT_TRUE(placed[0]->IsGrounded());
    // The mirroring is in the part's geometry, where the centre moved from x = 2 to -2. The
    // instance itself sits at the identity.
    EXPECT_EQ(placed[0]->GetPlace(), WrgMatrix3d());
    if (!target) {
      // Only the assembly is saved; the new part has to be written along with it.
      ASSERT_OK(assembly->Save(assembly->GetPathName(), GZxSceneDoc::E_Save));
      EXPECT_TRUE(std::filesystem::exists(HWxPath::OnDisk(made->GetPathName()))) << "or it would be missing there";
      Close(assembly);
    }
    Close(made);
  }
}

// Two of them come into a third one: all have the same ids throughout.
TEST_F(MakePart, FacesOfPartsMadeAlikeAreToldApart) {
  Part twin, target;
  for (const Part* part : {&twin, &target}) ASSERT_OK(Replay(*part, kPlate));
  twin.Save();
  for (const Part* part : {&source, &twin}) {
    KVxSrvRootDPNode root;
    ASSERT_TRUE(root.Initialize(part->File(), nullptr));
    const FileInfo file = File(folder, L"derived");
    // Passing a target document adds the bodies to it instead of making a new part. The target
    // then holds its own plate, the one from the source and the one from the twin, in this order.
    ASSERT_OK((*part)->ProcessChangeRequest(new KVxMakePartReq(&root, file, file, target, nullptr, false)));
  }
  const UloRef<QNxPart> model = target->GetPart();
  const std::vector<UloRef<QNxBody>> plates = model->GetSolidBodies();
  ASSERT_EQ(plates.size(), 3u);
  // The plates are moved 60 mm apart, so the tops lie at x = 2, 8 and 14, each at z = 1.
  const auto topOf = [](size_t plate) { return WrgPoint3d(6. * static_cast<double>(plate) + 2, 2, 1); };
  std::vector<UloRef<QNxFeature>> thickened;
  for (size_t i = 0; i < plates.size(); ++i) {
    TransformData move(model);
    move.SetBodies({plates[i]});
    TransformMove* drag = move.InsertMove(0, TransformMove::kFreeDrag);
    drag->SetDeltaX(std::to_wstring(60 * i) + L" mm");
    drag->SetDeltaY(L"0 mm");
    drag->SetDeltaZ(L"0 mm");
    ASSERT_OK(target->ProcessChangeRequest(new RQxCreateTransformRequest(&move)));
    ThickenData thicken(model);
    auto* top = new ThickenFacesOffset(model);
    top->SetFaces({FaceAt(plates[i], topOf(i))});
    top->SetOffset(std::to_wstring(i + 1) + L" mm");
    thicken.AddFacesSet(top);
    thicken.SetBoolOp(QNxOperationEnum::E_Base);
    const SmartPtr<RQxCreateThickenRequest> made = new RQxCreateThickenRequest(&thicken);
    ASSERT_OK(target->ProcessChangeRequest(made));
    thickened.push_back(made->GetFeature());
  }
  // The ground reaches from z = -1 to 0, so its top touches the undersides of all three plates.
  // After the join their top faces belong to one body.
  ASSERT_OK(target->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 20, 6, 1, {8, 2, -0.5})));
  CombineData join(model);
  const UloRef<QNxBody> ground = model->GetSolidBodies().back();
  join.SetBlankBody(ground);
  join.SetToolBodies(plates);
  ASSERT_OK(target->ProcessChangeRequest(new RQxCombineCreateRequest(&join)));

  // Reads each thickening back, picks the plate's top anew on the joined body and applies it. The
  // offsets are 0.1, 0.2 and 0.3 cm, so each centre must lie half of that, 0.05 * (i + 1), above
  // its face. A face taken for that of another plate would put it elsewhere.
  const auto pickAgain = [&](const std::vector<double>& heights) {
    for (size_t i = 0; i < thickened.size(); ++i) {
      SCOPED_TRACE(i);
      ThickenData data(model);
      data.SetFeature(thickened[i]);
      ASSERT_OK(target->ProcessNoTxnRequest(new RQxThickenReadDataRequest(&data, thickened[i])));
      WrgPoint3d top = topOf(i);
      top.z = heights[i];
      data.GetThickenFacesOffsetSets().front()->SetFaces({FaceAt(ground, top)});
      EXPECT_OK(target->ProcessChangeRequest(new RQxThickenEditDataRequest(&data, thickened[i])));
      top.z += 0.05 * static_cast<double>(i + 1);
      EXPECT_TRUE(MeasuresOf(thickened[i]->GetOutputBody()).centre.isEqualTo(top, {1e-6, 1e-6}));
    }
  };
  pickAgain({1, 1, 1});
  SetThickness(2);
  ASSERT_OK(UpdateOf(target).Update());
  // Only the plate at index 1 comes from the changed source, so only its top has risen to 2.
  pickAgain({1, 2, 1});
}

TEST_F(MakePart, IsReplayed) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  KVxSrvRootDPNode root;
  ASSERT_TRUE(root.Initialize(source.File(), nullptr));
  root.SetTrnScale(L"shrink = 1/2");
  transcript->StartRecording();
  KVxPartDoc* made = Make(root);
  EXPECT_OK(Edit(made, L"shrink", L"2"));
  EXPECT_OK(made->ProcessChangeRequest(RQxBaseCreateRequest::Block(made->GetPart(), 1, 1, 1)));
  transcript->StopRecording();
  const std::vector<std::wstring> lines = transcript->RecordedLines();
  EXPECT_EQ(lines.size(), 3u);
  // The line must do without the document, because the replay has to make it again after it was
  // closed.
  EXPECT_EQ(lines[0].find(L"TargetPartDoc"), std::wstring::npos);
  Close(made);
  EXPECT_OK(transcript->ReplayLines(lines));
  made = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->FindDocument(folder.File("derived.vqe")));
  ASSERT_TRUE(made);
  // The replay repeats the edit of the scale from 1/2 to 2 as well, hence 16 * 8 = 128.
  ExpectVolumes(made, {128, 1});
  Close(made);
}

TEST_F(MakePart, FillsAGivenDocumentAndRefusesBadInputs) {
  Part target;
  KVxSrvRootDPNode root;
  ASSERT_TRUE(root.Initialize(source.File(), nullptr));
  const FileInfo good = File(folder, L"derived"), bad = File(folder, L"a/b");
  const auto run = [&](const FileInfo& part, const FileInfo& assembly, GZxSceneDoc* into, bool place) {
    return source->ProcessChangeRequest(new KVxMakePartReq(&root, part, assembly, into, nullptr, place));
  };
  // The part's name is checked even when a target is given, but the assembly's only when the part
  // is to be placed: the same bad assembly name is accepted further down with place set to false.
  EXPECT_EQ(run(bad, good, target, false).Code(), 0xE04B5857);
  EXPECT_EQ(run(good, bad, target, true).Code(), 0xE04B5857);
  EXPECT_EQ(run(good, good, source, false).Code(), 0xE04B5E19) << "from itself";
  EXPECT_EQ(run(good, good, target, true).Code(), 0xE04BF229) << "an assembly refers to files";
  const struct {
    const wchar_t* scale;
    uint32_t why;
  } scales[] = {{L"0", 0xE04BF21E},
                {L"shrink = -1", 0xE04BF21E},
                {L"2 mm", 0xE04BF276},
                {L"shrink", 0xE04BF276},
                {L"2x = 1", 0xE04BF27A}};
  // The returned result is the same for each bad scale; what tells them apart is the code among
  // the pending messages. These are collected afresh and dropped in each round.
  for (const auto& [scale, why] : scales) {
    HWxResultMessageParent messages;
    root.SetTrnScale(scale);
    EXPECT_EQ(run(good, good, nullptr, false).Line(), 197);
    EXPECT_TRUE(std::ranges::any_of(messages.Pending(), [&](const HWxResult& told) { return told == why; })) << scale;
    messages.AbortMessages();
  }
  // The root is shared by all runs and still holds the last bad scale, which would hide the
  // refusals tested next.
  root.SetTrnScale(L"1");
  std::ofstream(HWxPath::OnDisk(folder.File("taken.vqa"))) << "an assembly that is not open";
  EXPECT_EQ(run(good, File(folder, L"taken"), nullptr, true).Line(), 211);
  EXPECT_EQ(SVxUtil::GetDocManager()->GetActiveDocument(), source.Get()) << "users stay where they were";
  EXPECT_FALSE(SVxUtil::GetDocManager()->FindDocument(folder.File("derived.vqe"))) << "the name is free again";
  FileInfo itself = File(folder, L"part");
  // The source lives in a folder of its own, so the location is replaced to make name and folder
  // match its file.
  itself.SetFileLocation(HWxPath::Folder(source.File()));
  EXPECT_EQ(run(itself, good, nullptr, false).Line(), 153) << "the file of the source";
  std::ofstream(HWxPath::OnDisk(folder.File("closed.vqe"))) << "a part that is not open";
  EXPECT_EQ(run(File(folder, L"closed"), good, nullptr, false).Line(), 153);
  // None of the refused requests may have left anything in the target.
  ExpectVolumes(target, {});
  EXPECT_OK(run(good, bad, target, false));
  ExpectVolumes(target, {16});
  target.Save();
  KVxSrvRootDPNode back;
  ASSERT_TRUE(back.Initialize(target.File(), nullptr));
  // The target now derives from the source, so deriving the source from the target must be refused
  // and leave the source as it was.
  EXPECT_EQ(target->ProcessChangeRequest(new KVxMakePartReq(&back, good, bad, source, nullptr, false)).Line(), 197)
      << "in a circle";
  ExpectVolumes(source, {16});
  EXPECT_TRUE(target->Undo());
  ExpectVolumes(target, {});
}

TEST_F(MakePart, ReadsLinesOfEarlierReleases) {
  EXPECT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Block(source->GetPart(), 2, 2, 2, {4, 0, 0.5})));
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  const std::wstring body = [&] {
    std::wstring text;
    EXPECT_OK(
        transcript->PutUloRef(text, L"Derivable Entity Node1", UloRef<UloIDed>(source->GetPart()->GetBodies().at(0))));
    return text;
  }();
  const struct {
    std::wstring entities;
    std::vector<double> volumes;  // none: the line is refused
  } cases[] = {
      {L"Derivable Entity Type1 = Int 10 | Derivable Entity Status1 = Int 0 | Derivable Entity Node1 = UloRef null",
       {16, 8}},
      {L"Derivable Entity Type1 = Int 1 | Derivable Entity Status1 = Int 0 | Derivable Entity Node1 = UloRef null",
       {23}},
      {L"Derivable Entity Type1 = Int 21 | Derivable Entity Status1 = Int 5 | Derivable Entity Node1 = UloRef null",
       {16, 8}},
      {L"Derivable Entity Type1 = Int 1 | Derivable Entity Status1 = Int 1", {}},
      {L"Derivable Entity Type1 = Int 99 | Derivable Entity Status1 = Int 0 | Derivable Entity Node1 = UloRef null",
       {}},
  };
  // Makes the replay read the lines as those of an earlier build. The manager is shared, so the
  // number is put back at the end. Only EXPECT is used in between, as an ASSERT would leave the
  // test before that.
  transcript->SetReplayTranscriptBuildNumber(170040000);
  std::wstring sourcePart;
  EXPECT_OK(transcript->PutUloRef(sourcePart, L"Source Part", UloRef<UloIDed>(source->GetPart())));
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // The index from the pointer difference gives each case its own file name, old0 to old4, so
    // that no case finds the document of another.
    const std::wstring name = L"old" + std::to_wstring(&test - cases);
    const std::wstring path = HWxPath::Folder(folder.File("x"));
    const HWxResult result = Replay(
        source,
        {L"Make Part" + sourcePart +
         L" | Scale = String \"1\" | Mirror Plane = Int 0 | If MergeFaces = Bool false | BooleanType = Int 0 | All "
         L"Solids Derive Type = Int 10 | Transform Type = Int 0 | Derivable Vector Size = Int 1 | " +
         test.entities + L" | TargetPartFileName = String \"" + name + L"\" | TargetPartFilePath = String \"" + path +
         L"\" | TargetPartTemplate = String \"\" | TargetPartBOM = Uint32 0 | PlaceIntoTargetAssm = Bool false | "
         L"TargetAssmFileName = String \"\" | TargetAssmFilePath = String \"\" | TargetAssmTemplate = String "
         L"\"\" | TargetAssmBOM = Uint32 0 |; 50"});
    EXPECT_EQ(result.IsOk(), !test.volumes.empty()) << result.Line() << HWxText::ToUtf8(result.Text());
    // Null after a refused line, hence the check before closing.
    auto* made = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->FindDocument(path + L"/" + name + L".vqe"));
    if (result.IsOk()) ExpectVolumes(made, test.volumes);
    if (made) Close(made);
  }
  transcript->SetReplayTranscriptBuildNumber(GZxTranscriptMgr::kBuildNumber);
}
