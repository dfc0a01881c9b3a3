/*
 * Copies features out of a source part, pastes them into the same or another part and measures the
 * volumes that come out. The fixture builds the source from recorded lines. Selected features go
 * into the paste buffer server, which makes an item of them and fills a clipboard object, and a
 * paste request takes the item together with a map of inputs. These say which face, edge or
 * parameter value of the target stands for the one that the copied features had. The server is
 * reached statically and not owned by a test, so it is shut down after each one. A random step at
 * the end pastes arbitrary features.
 */
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"

#include <algorithm>
#include <cstring>
#include <numbers>

#include "Main/Document/KVxFeatureDoc.h"
#include "Request/FeaturePropRequest.h"
#include "Request/PartRequests.h"
#include "afx/System.h"
#include "gz/GZxClipboard.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxPreferences.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitManager.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "tq/KVxInstanceNodes.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/select/KVxPartSelection.h"
#include "zo/entities/Entities.h"

namespace {
using Lines = std::vector<std::wstring>;
using Server = KVxPasteBufferServer;

// A block of 8 × 6 × 4, a boss of 3 × 2 on it, which is a body of its own, and a shell of that.
const Lines kBoss = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 8 0 8 6 0 6 0 0 |; 10",
    L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "deep = 4 cm" | Operation = Int 1 |; 12)",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
    L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @4,3,4 |; 21",
    L"RQxPolylineReq | Points = DoubleVect 1 1 4 1 4 3 1 3 1 1 |; 22",
    L"NFxProfileCreateReq |; 23",
    LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "tall = deep / 2" | Operation = Int 1 |; 24)",
    LR"(Create Shell | Thickness = String "wall = 2 mm" | Type = Int 0 | Blank bodies = UloRefVect 25.2 | )"
    LR"(RemovedFaces = ENTITYVect @2,2,6 @4,2,5 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 40)"};

struct CopyPaste : testing::Test {
  CopyPaste() {
    // The format is set up ahead of the first Copy. The replay is checked with EXPECT because a
    // fatal googletest assertion can't be used in a constructor.
    KVxCopyPasteFeatureClipboard::InitClipboardFormat();
    EXPECT_OK(Replay(source, kBoss));
  }
  // The body of a destructor runs before the members are destroyed, so the server is shut down
  // while the source part and the clipboard object still exist. It also keeps the items of one
  // test from being counted in the next.
  ~CopyPaste() override { Server::Shutdown(); }

  // Selects up to count features from index first on and hands them to the server, which fills the
  // clipboard and returns the item. The end is clamped to the number of features, so the default
  // of 9 means the rest of this small part: Copy(1) takes the boss and the shell. The type says
  // how much goes along with the selection. The result can be null, as it is for an empty
  // selection.
  KVxPasteBufferItem* Copy(size_t first, int type = KVxPasteBufferItem::eSelected, size_t count = 9) {
    KVxPasteBufferItem::Selections selections;
    const auto features = source->GetPart()->GetAllFeatures();
    for (size_t i = first; i < std::min(features.size(), first + count); ++i) {
      selections.push_back(new KVxFeatureSelection(features[i], TQxScenePath(), {}));
    }
    return Server::PasteBufferServer()->PopulateClipboardFromPBS(&clipboard, selections, type);
  }
  // Goes the way back, from the bytes on the clipboard to an item. While the server still holds
  // the item that was copied, the same pointer comes back, which OutlivesItsSource checks.
  KVxPasteBufferItem* OnClipboard() {
    GZxDataObject data(clipboard);
    return Server::PasteBufferServer()->PopulatePBSFromClipboard(&data);
  }
  // Runs the paste as a change request on the target, so that it can be undone and recorded. The
  // type chooses what is taken from the item, such as the selected features alone or those with
  // their dependents.
  static HWxResult Paste(KVxPartDoc* document, KVxPasteBufferItem* item, TemplateInputs inputs = {}, int type = 1) {
    return document->ProcessChangeRequest(new KVxPasteFeatureRequest(item, type, std::move(inputs)));
  }
  // Answers what the copied boss asks of its new surroundings: a value for the parameter tall and
  // the face on which its sketch lies. The face is looked up on the first body, so the part must
  // have a body before this is called, and the point has to lie on that body.
  static TemplateInputs On(KVxPartDoc* document, const WrgPoint3d& face, const std::wstring& tall) {
    TemplateInputs inputs{{L"tall", {tall, {}}}};
    inputs[L"Face1"].entity = zox::NameOf(FaceAt(document->GetPart()->GetBodies().front(), face));
    return inputs;
  }

  Part source;
  GZxSourceObject clipboard;
};
}  // namespace

TEST_F(CopyPaste, BringsFeaturesToOtherPartsAndBack) {
  ASSERT_TRUE(Copy(1));
  KVxPasteBufferItem* copied = OnClipboard();
  ASSERT_TRUE(copied);
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 12, 14)));
  ASSERT_OK(Paste(part, copied, On(part, {5, 0, 0}, L"3 cm")));
  // The target block reaches 10 / 2 = 5 to each side in x, which is where the boss was put. With
  // tall at 3 cm the boss is 3 × 2 × 3 = 18 and its hollow 2.8 × 1.6 × 2.8 = 12.544, so 5.456 is
  // left beside the 10 × 12 × 14 = 1680 of the block.
  ExpectVolumes(part, {1680, 5.456});
  ExpectStored(part);

  // In its own part the copies can follow its parameters.
  TemplateInputs inputs = On(source, {4, 3, 0}, L"");
  // Without a value for tall the copy keeps its formula, deep / 2, and the input for deep names
  // the parameter of this part. So tall is 4 / 2 = 2 and the copy has 3.936; once deep is 6 cm,
  // tall is 3 and the copy has 5.456.
  inputs.erase(L"tall");
  inputs[L"deep"].text = L"deep";
  const size_t before = Volumes(source).size();
  ASSERT_OK(Paste(source, copied, inputs));
  ASSERT_EQ(Volumes(source).size(), before + 1);
  EXPECT_NEAR(Volumes(source).back(), 3.936, 1e-9);
  ASSERT_OK(Edit(source, L"deep", L"6 cm"));
  ASSERT_OK(source->GetPart()->UpdateComponent(false, nullptr));
  EXPECT_NEAR(Volumes(source).back(), 5.456, 1e-9);
}

// The boss is hollow only as long as it is low.
TEST_F(CopyPaste, KeepsTheConditionOfAFeature) {
  const UloRef<QNxReal> tall(source->GetPart()->GetFragment()->FindVariable(L"tall"));
  // Suppresses the shell, which is the last feature, while tall is greater than 25 mm.
  ASSERT_OK(source->ProcessChangeRequest(new KVxFeaturePropRequest(source->GetPart()->GetAllFeatures().back(),
                                                                   eConditionallySuppressed, {}, false, tall, L"25 mm",
                                                                   QNxConditionalSuppressInfo::E_Greater)));
  KVxPasteBufferItem* copied = Copy(1);
  ASSERT_TRUE(copied);
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 12, 14)));
  ASSERT_OK(Paste(part, copied, On(part, {5, 0, 0}, L"3 cm")));
  // 30 mm is more than 25 mm, so the pasted shell is suppressed and the boss is solid, 3 × 2 × 3 =
  // 18. At 20 mm the shell is computed and 3.936 is left. The condition has to watch the tall of
  // the new part: in the source it is 2 cm all the time, and the shell would not have been
  // suppressed at all.
  ExpectVolumes(part, {1680, 18});
  ASSERT_OK(Edit(part, L"tall", L"2 cm"));
  ExpectVolumes(part, {1680, 3.936});
  ExpectStored(part);
}

// A slot has parted the edge that a fillet rounds.
TEST_F(CopyPaste, TakesAFeatureWhoseEdgeIsInPieces) {
  // The count before the replay is the index of the first feature that the replay adds, so
  // Copy(first) leaves out the block, the boss and the shell.
  const size_t first = source->GetPart()->GetAllFeatures().size();
  ASSERT_OK(
      Replay(source,
             {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 50)",
              L"RQxPolylineReq | Points = DoubleVect 20 0 30 0 30 6 20 6 20 0 |; 51", L"NFxProfileCreateReq |; 52",
              LR"(Create Extrusion | Profile = UloRef 53.1 | Distance = String "4 cm" | Operation = Int 1 |; 53)",
              LR"(PlaneOffsetPlaneReq | Origin Plane = String "XZ Plane" | Offset = String "6 cm" |; 60)",
              L"RQxSketchOnWorkplaneReq | Plane = UloRef 61.1 |; 61",
              L"RQxPolylineReq | Points = DoubleVect -24 3 -25 3 -25 5 -24 5 -24 3 |; 62", L"NFxProfileCreateReq |; 63",
              LR"(Create Extrusion | Profile = UloRef 64.1 | Reverse = Bool true | Distance = String "slot = 3 cm" | )"
              LR"(Operation = Int 2 | Bodies = UloRefVect 54.2 |; 64)",
              LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @28,0,4 | Radius0 = String "1 cm" |; 70)"}));
  // At 3 cm the slot starts at the side y = 6 and ends at y = 3, short of the edge at y = 0 that
  // the fillet rounds. At 7 cm it runs through, so the fillet has two pieces of its one edge when
  // it is copied.
  ASSERT_OK(Edit(source, L"slot", L"7 cm"));
  const double volume = Volumes(source).back();
  // The block is 10 × 6 × 4 = 240 and the slot takes 1 × 1 × 6 from its top, which leaves 234. As
  // the slot is 1 wide, 9 of the 10 cm of the edge are rounded, and a radius of 1 takes 1 - π/4
  // from each of them.
  EXPECT_NEAR(volume, 234 - 9 * (1 - std::numbers::pi / 4), 1e-6);
  KVxPasteBufferItem* copied = Copy(first);
  ASSERT_TRUE(copied);
  Part part;
  // No inputs are given, since the copied features rest on origin planes and on each other.
  ASSERT_OK(Paste(part, copied));
  ExpectVolumes(part, {volume});
}

// Of an edge that both have, the part that was picked is one input, whatever is beside it.
TEST_F(CopyPaste, PutsAFeatureOnOneOfTwoFlushBlocks) {
  // Writes the four lines that draw a rectangle on the XY plane and extrude it, numbered from
  // first on. The inputs give the distance and say whether the result is a body of its own or
  // joins another. The profile comes from line first + 2, hence its name (first + 3).1.
  const auto block = [](const std::wstring& points, const std::wstring& inputs, int first) -> Lines {
    const auto number = [first](int step) { return std::to_wstring(first + step); };
    return {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; )" + number(0),
            L"RQxPolylineReq | Points = DoubleVect " + points + L" |; " + number(1),
            L"NFxProfileCreateReq |; " + number(2),
            L"Create Extrusion | Profile = UloRef " + number(3) + L".1 | " + inputs + L" |; " + number(3)};
  };
  Lines blocks = block(L"20 0 26 0 26 6 20 6 20 0", LR"(Distance = String "4 cm" | Operation = Int 1)", 50);
  std::ranges::copy(block(L"26 0 30 0 30 6 26 6 26 0",
                          LR"(Distance = String "second = 4 cm" | Operation = Int 3 | Bodies = UloRefVect 54.2)", 60),
                    std::back_inserter(blocks));
  Part part;
  ASSERT_OK(Replay(part, blocks));
  // The source has to be replayed after the other part: ReplayNext goes on with the part that was
  // replayed last, and the fillet must be in the source to be copied from it.
  ASSERT_OK(Replay(source, blocks));
  const size_t first = source->GetPart()->GetAllFeatures().size();
  ASSERT_OK(
      ReplayNext(LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @28,0,4 | Radius0 = String "1 cm" |; 70)"));
  TemplateInputs inputs;
  // The blocks are flush, so one edge runs from x = 20 to x = 30. The point at 28 lies on the
  // piece that the second block brought, from 26 to 30.
  inputs[L"Edge1"].entity = zox::NameOf(EdgeAt(part->GetPart()->GetBodies().front()->GetModelerBody(), {28, 0, 4}));
  ASSERT_OK(Paste(part, Copy(first), inputs));
  const double corner = 1 - std::numbers::pi / 4;
  // 6 × 6 × 4 + 4 × 6 × 4 = 240, less the rounding along all 10 cm. With second at 6 cm the blocks
  // are no longer flush: 144 + 4 × 6 × 6 = 288, and the rounding stays on the 4 cm of the block
  // that was picked.
  ExpectVolumes(part, {240 - 10 * corner});
  ASSERT_OK(Edit(part, L"second", L"6 cm"));
  ExpectVolumes(part, {288 - 4 * corner});
}

// The rounded edge of the copy ends at other faces: at those of the first post, or at the side of the block.
TEST_F(CopyPaste, PutsAPostFlushWithWhatIsThere) {
  const size_t first = source->GetPart()->GetAllFeatures().size();
  ASSERT_OK(Replay(
      source, {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 50)",
               L"RQxPolylineReq | Points = DoubleVect 20 0 30 0 30 6 20 6 20 0 |; 51", L"NFxProfileCreateReq |; 52",
               LR"(Create Extrusion | Profile = UloRef 53.1 | Distance = String "4 cm" | Operation = Int 1 |; 53)",
               LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 60)",
               L"RQxReattachPartSketchRequest | Sketch = UloRef 61.1 | Face = ENTITY @25,3,4 |; 61",
               L"RQxPolylineReq | Points = DoubleVect 21 1 22 1 22 5 21 5 21 1 |; 62", L"NFxProfileCreateReq |; 63",
               LR"(Create Extrusion | Profile = UloRef 64.1 | Distance = String "1 cm" | Operation = Int 3 | )"
               LR"(Bodies = UloRefVect 54.2 |; 64)",
               LR"(Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @21.5,1,5 | Radius0 = String "2 mm" |; 70)"}));
  // The feature at first is the block, so the copy begins with the post and takes its fillet
  // along.
  KVxPasteBufferItem* copied = Copy(first + 1);
  ASSERT_TRUE(copied);
  // This is what the post adds to the block: 1 × 4 × 1 less the small rounding of its upper edge.
  // A second post has to add the same again.
  const double post = Volumes(source).back() - 240;
  // Moved by 1, the copy stands from x = 22 to 23 and touches the first post, which ends at 22.
  // Moved by 8, it stands from 29 to 30 and is flush with the side of the block at x = 30.
  for (const double along : {1., 8.}) {
    TemplateInputs inputs;
    inputs[L"Face1"].entity = zox::NameOf(FaceAt(source->GetPart()->GetBodies().back(), {25, 3, 4}));
    ASSERT_OK(source->ProcessChangeRequest(new KVxPasteFeatureRequest(copied, 1, inputs, {along, 0, 0})));
    EXPECT_NEAR(Volumes(source).back(), 240 + 2 * post, 1e-6);
    // The next round must find one post again, otherwise it would end with three.
    ASSERT_TRUE(source->Undo());
  }
}

TEST_F(CopyPaste, OutlivesItsSource) {
  // Both items come from the same source. The clipboard holds the one that was copied last, so
  // OnClipboard has to return copied below.
  KVxPasteBufferItem *whole = Copy(1, KVxPasteBufferItem::eComplete), *copied = Copy(1);
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 12, 14)));
  const TemplateInputs inputs = On(part, {5, 0, 0}, L"3 cm");
  // The paste is tried and undone while the source is still open. After the source is closed, the
  // same item has to serve two more pastes with an undo in between, so a paste must not use it up.
  ExpectUndone(part, [&](KVxPartDoc* document) { return Paste(document, copied, inputs); });
  source.Close();
  ASSERT_EQ(OnClipboard(), copied);
  // Items must let go of a document that closes, whichever type they were made with, or they would
  // keep a dangling pointer.
  EXPECT_FALSE(copied->GetDocCopiedFrom() || whole->GetDocCopiedFrom());
  EXPECT_FALSE(copied->GetDependentTemplate());  // it was not made in time
  ASSERT_OK(Paste(part, copied, inputs));
  ExpectVolumes(part, {1680, 5.456});
  ASSERT_TRUE(part->Undo());
  ASSERT_OK(Paste(part, copied, inputs));
  ExpectVolumes(part, {1680, 5.456});
}

TEST_F(CopyPaste, MakesFeaturesAdaptiveForThoseWhoWantIt) {
  KVxPasteBufferItem* copied = Copy(0, KVxPasteBufferItem::eSelected, 1);
  // This is a reference into the shared preferences, so a write changes the setting for whatever
  // runs later; the loop ends with false and leaves it off. The item is copied before the setting
  // is touched, so the value at the time of the paste is what counts.
  bool& isWanted = SVxUtil::GetPreferences()->GetAssemblyPreferences().adaptivePastedFeatures;
  for (const bool wanted : {true, false}) {
    isWanted = wanted;
    Part part;
    ASSERT_OK(Paste(part, copied));
    const UloRef<QNxFeature> pasted = part->GetPart()->GetAllFeatures().back();
    EXPECT_EQ(pasted->IsAdaptive(), wanted);
    EXPECT_EQ(pasted->IsSketchAdaptive(), wanted);
  }
}

// For a dialog, in which they can be looked at.
TEST_F(CopyPaste, ShowsACopyInADocumentOfItsOwn) {
  // Only the boss is selected; the shell belongs to the item as its dependent.
  KVxPasteBufferItem* copied = Copy(1, KVxPasteBufferItem::eDependent, 1);
  GZxSceneDoc* active = SVxUtil::GetDocManager()->GetActiveDocument();
  auto* shown = dynamic_cast<KVxFeatureDoc*>(copied->BuildSelectedDoc());
  ASSERT_TRUE(shown);
  EXPECT_EQ(copied->SelectedDoc(), shown);
  // Building the document for show must not make it the active one.
  EXPECT_EQ(SVxUtil::GetDocManager()->GetActiveDocument(), active);
  EXPECT_EQ(shown->GetPart()->GetSolidBodies().size(), 2u) << "the boss on a base";
  EXPECT_FALSE(shown->FeatureNode()->HasPlacementFailed());
  copied->DeleteSelectedDoc();
  EXPECT_FALSE(copied->SelectedDoc());
  // The document can also end without DeleteSelectedDoc, when the document manager closes it. The
  // item has to forget it then too, or SelectedDoc would return a pointer to something that is
  // gone.
  GZxSceneDoc* closed = copied->BuildSelectedDoc();  // by the host, with all others
  ASSERT_TRUE(closed);
  closed->SetQuiet(true);
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(closed));
  EXPECT_FALSE(copied->SelectedDoc());
  // Without its template the item has nothing to build a document from and returns null.
  copied->InvalidateSelectedTemplate();
  EXPECT_FALSE(copied->BuildSelectedDoc());
}

// Also beside a solid
TEST_F(CopyPaste, TakesTheOnlySurface) {
  const std::wstring sheet =
      LR"(RQxBaseCreateRequest | Shape = String "Polygon" | Size = DoubleVect 0 0 0 6 0 0 6 4 0 0 4 0 |; 10)";
  for (const bool besideASolid : {false, true}) {
    SCOPED_TRACE(besideASolid);
    Part from, target;
    ASSERT_OK(Replay(from, {sheet,
                            LR"(Create Extend | Edges = ENTITYVect @6,2,0 | ExtendType = Int 0 | )"
                            LR"(TerminationType = Int 1 | Distance = String "1 cm" |; 14)"}));
    ASSERT_OK(Replay(target, {sheet}));
    // Taken before the solid is added, the reference means the sheet in both rounds; afterwards
    // the last body need no longer be the sheet.
    const UloRef<QNxBody> surface = target->GetPart()->GetBodies().back();
    if (besideASolid) {
      ASSERT_OK(target->ProcessChangeRequest(RQxBaseCreateRequest::Block(target->GetPart(), 1, 1, 1, {20, 0, 0})));
    }
    // The item is built from nodes and added to the server directly, without selections or a
    // clipboard.
    KVxPasteBufferItem* copied = Server::PasteBufferServer()->AddItemAndObserver(
        KVxPasteBufferItem::BuildItem(QNxNodes{from->GetPart()->GetAllFeatures().back()}), false);
    ASSERT_OK(Paste(target, copied));
    // The sheet is 6 × 4 = 24, and its edge at x = 6, which is 4 long, moves out by 1 and adds 4.
    // The paste was told no edge, so it had to find the surface by itself, and the solid must not
    // confuse it.
    EXPECT_NEAR(MeasuresOf(surface).area, 28, 1e-6);
  }
}

// A bare number counts in the units of the part that takes the features, and these stand in front of its end.
TEST_F(CopyPaste, GoesByThePartThatTakesTheFeatures) {
  KVxPasteBufferItem* copied = Copy(1, KVxPasteBufferItem::eSelected, 1);
  Part part;
  for (const double x : {0., 20.}) {
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 12, 14, {x, 0, 0})));
  }
  // From here on a bare 1 is an inch, so the boss becomes 2.54 cm high. Its section stays 3 × 2 =
  // 6 cm².
  part->GetUnitMgr()->System()->CurrentUnitSystem()->SetUnit(QNxUnitInch());
  // Moves the end of the part before or behind the last feature. GetAllFeatures also lists what
  // stands below the end, so the last feature is the second block both times.
  const auto moveEnd = [&](QNxBrowserUtil::EInsertionLocationType where) {
    const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
    const UloRef<QNxNode> end = part->GetPart()->GetStopNode();
    move->SetRequestData(part->GetPart(), end, end, part->GetPart()->GetAllFeatures().back(), where);
    return part->ProcessChangeRequest(move);
  };
  ASSERT_OK(moveEnd(QNxBrowserUtil::eBefore));
  ASSERT_OK(Paste(part, copied, On(part, {5, 0, 0}, L"1")));
  ExpectVolumes(part, {1680, 6 * 2.54});
  ASSERT_OK(moveEnd(QNxBrowserUtil::eAfter));
  // With the end behind it again, the second block is computed too. It is still the last feature,
  // which shows that the copy was put in front of the end and not behind everything.
  ExpectVolumes(part, {1680, 1680, 6 * 2.54});
  EXPECT_EQ(part->GetPart()->GetAllFeatures().back()->GetTemplateGUID(), QNxBase::g_guid);
}

TEST_F(CopyPaste, TakesDependentFeaturesAlongWhenAskedTo) {
  // One feature is selected, but the item is made complete, so it can give the selection alone as
  // well as the selection with its dependents. The type in the paste request decides: the boss
  // alone is solid, 3 × 2 × 3 = 18, and with the shell 5.456 is left.
  ASSERT_TRUE(Copy(1, KVxPasteBufferItem::eComplete, 1));
  KVxPasteBufferItem* copied = OnClipboard();
  for (const auto& [type, volume] :
       {std::pair(KVxPasteBufferItem::eSelected, 18.), {KVxPasteBufferItem::eDependent, 5.456}}) {
    Part part;
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 10, 12, 14)));
    ASSERT_OK(Paste(part, copied, On(part, {5, 0, 0}, L"3 cm"), type));
    ExpectVolumes(part, {1680, volume});
  }
}

TEST_F(CopyPaste, KeepsTheLastCopies) {
  Server& buffer = *Server::PasteBufferServer();
  KVxPasteBufferItem* first = Copy(1);
  // Copy fills the same clipboard object each time, so the first content is kept in an object of
  // its own.
  const GZxSourceObject oldest = clipboard;
  for (int i = 0; i < 2; ++i) Copy(0);
  // The newest item has index 0, so two more copies have moved the first to index 2. The buffer
  // holds three, and the fourth copy below pushes it out.
  EXPECT_EQ(buffer[2], first);
  EXPECT_EQ(GlobalSize(oldest.GetHGlobal()), 32u + 8 * 4);
  Copy(0);
  EXPECT_EQ(buffer.Size(), 3u);
  GZxDataObject data(oldest);
  // The bytes are still there, but the item that they refer to is gone. Nothing can be pasted, and
  // the data object must not be marked as accepted.
  EXPECT_FALSE(buffer.QualifyPaste(&data));
  EXPECT_FALSE(data.IsAccepted());
  // Even a depth of 0 leaves one item.
  buffer.SetPasteBufferDepth(0);
  EXPECT_EQ(buffer.Size(), 1u);
}

// Nothing of a copy is left out without a word.
TEST_F(CopyPaste, FailsWhenASourceIsGone) {
  const auto features = source->GetPart()->GetAllFeatures();
  KVxPasteBufferItem* item = Server::PasteBufferServer()->AddItemAndObserver(
      KVxPasteBufferItem::BuildItem(QNxNodes{features[1], features[2]}), false);
  // The item was built from the boss and the shell. With the shell undone it would hold just a
  // part of what was copied, so the server must not find it any more, rather than offer the boss
  // alone.
  ASSERT_TRUE(source->Undo());  // the shell
  EXPECT_FALSE(Server::PasteBufferServer()->FindBuffer(item->BufferGuid()));
  KVxPasteBufferItem::Selections none;
  EXPECT_FALSE(Server::PasteBufferServer()->QualifySelection(&clipboard, none));
  EXPECT_FALSE(Server::PasteBufferServer()->PopulateClipboardFromPBS(&clipboard, none, 1));
}

TEST_F(CopyPaste, IsRepeatedByItsLines) {
  ExpectReplays(source, [&](KVxPartDoc* document) {
    KVxPasteBufferItem::Selections selections{
        new KVxFeatureSelection(document->GetPart()->GetAllFeatures()[1], TQxScenePath(), {})};
    KVxPasteBufferItem* copied = Server::PasteBufferServer()->PopulateClipboardFromPBS(&clipboard, selections, 1);
    const HWxResult pasted = Paste(document, copied, On(document, {8, 3, 2}, L"1 cm"));
    Server::Shutdown();  // the lines bring all that they need
    return pasted;
  });
}

// Rows that are dragged in the browser: a document, a count and ids. Damaged blocks are refused.
TEST_F(CopyPaste, ReadsWhatIsDraggedInTheBrowser) {
  const uint32_t format = RegisterClipboardFormatW(L"qdlvCF_Reorder");
  // Lays out 16 bytes: the address of the document in the first 8, the count in the next 4 and a
  // single id in the last 4. The address itself is copied, not the document, so the block has a
  // meaning only within this process.
  const auto block = [&](const void* document, uint32_t count, uint32_t id) {
    COleDataObject data;
    const HGLOBAL bytes = GlobalAlloc(GHND, 16);
    std::memcpy(GlobalLock(bytes), &document, 8);
    std::memcpy(GlobalLock(bytes) + 8, &count, 4);
    std::memcpy(GlobalLock(bytes) + 12, &id, 4);
    data.SetGlobalData(static_cast<uint16_t>(format), bytes);
    return GZxDataObject(data);
  };
  const GZxSceneDoc* document = source.Get();
  const uint32_t boss = source->GetPart()->GetAllFeatures()[1]->GetNodeId();
  Server& buffer = *Server::PasteBufferServer();
  const auto size = buffer.Size();
  // Each block has one bad field: no document, a count far beyond the one id that is there, or an
  // id that finds no node. All have to be refused before an item is made, so the size of the
  // buffer stays as it was.
  for (GZxDataObject damaged :
       {block(nullptr, 1, boss), block(document, 0xFFFFFFFF, boss), block(document, 1, 0xFFFFFF)}) {
    EXPECT_FALSE(buffer.QualifyPaste(&damaged));
  }
  EXPECT_EQ(buffer.Size(), size);
  GZxDataObject dragged = block(document, 1, boss);
  KVxPasteBufferItem* copied = buffer.PopulatePBSFromClipboard(&dragged);
  ASSERT_TRUE(copied);
  EXPECT_TRUE(copied->GetSelectedTemplate());
}

namespace {
struct RandomPaste : RandomSteps {
  using RandomSteps::RandomSteps;

  // Copies a random feature and pastes it into the same part, at times moved by 0.5 in one or both
  // directions. A face is given in some of the runs; if the body has none to offer, the paste goes
  // without that input.
  void Paste() {
    const UloRef<QNxNode> feature(AnyFeature());
    if (lacksFeature_) return;
    KVxPasteBufferItem* copied =
        Server::PasteBufferServer()->AddItemAndObserver(KVxPasteBufferItem::BuildItem(QNxNodes{feature}), false);
    const ZOxFACE face = AnyFace(AnyBody());
    TemplateInputs inputs;
    if (face && Below(2)) inputs[L"Face1"].entity = zox::NameOf(face);
    Do(new KVxPasteFeatureRequest(copied, Below(2) ? KVxPasteBufferItem::eSelected : KVxPasteBufferItem::eDependent,
                                  inputs, {0.5 * Below(2), 0.5 * Below(2)}));
    Server::Shutdown();  // the lines bring all that they need
  }
};
const RandomStep kRandom[] = {{"paste", 2, &RandomPaste::Paste}};
}  // namespace
