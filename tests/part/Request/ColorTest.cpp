/*
 * Colours a small block as a body, as a feature and by single faces, and compares a string of
 * counts that tells which colours its faces show. The colour of a face goes before that of its
 * feature, and that before the colour of the body. The fixture replays the block and adds the
 * styles; the tests send requests, mostly through ColorBody and ColorFeature, and read the outcome
 * with Shown. Many then undo, replay, reopen or rebuild the part, since a colour has to outlive
 * the geometry it was given to.
 */
#include "Request/Appearance/BodyColorReq.h"
#include "Request/CombineRequest.h"
#include "Request/RebuildAllReq.h"
#include "Request/Split/SplitRequest.h"
#include "Request/VarekFreeformRequest.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxDisplayList.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/WorkFeatureRequests.h"

namespace {
// An extruded block of 4 × 4 × 2 with a corner in the origin.
const std::vector<std::wstring> kBlock = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 20 mm" | Operation = Int 1 |; 12)",
};
// Given as the name of a colour, this takes the colour of a feature or of faces away, so that what
// lies beneath shows again.
const std::wstring kReset = HWxUtil::LoadHWxMessage(0x604BA910);

// The first feature is the extrusion of the block, whatever a test adds after it. There has to be
// one, as front() of an empty list is undefined.
UloRef<QNxFeature> FeatureOf(KVxPartDoc* document) { return document->GetPart()->GetAllFeatures().front(); }
// Goes through the feature, so it still finds the block when further bodies have been added.
UloRef<QNxBody> BodyOf(KVxPartDoc* document) { return FeatureOf(document)->GetOutputBody(); }
UloRef<QNxBody> LastBody(KVxPartDoc* document) { return document->GetPart()->GetBodies().back(); }

// The faces that lie in the plane z = height.
std::vector<ZOxFACE> FacesAt(KVxPartDoc* document, double height) {
  std::vector<ZOxFACE> faces = zox::get_all_faces(BodyOf(document)->GetModelerBody());
  std::erase_if(faces, [height](const ZOxFACE& face) {
    const BBox box = zox::get_entity_box(face);
    // Both ends of the box must lie at the height. A wall from 0 to 2 ends at 2 but begins at 0,
    // so it is left out.
    return std::abs(box.Min().z - height) > 1e-4 || std::abs(box.Max().z - height) > 1e-4;
  });
  return faces;
}

HWxResult ColorBody(KVxPartDoc* document, const wchar_t* name) {
  return document->ProcessChangeRequest(new RQxBodyColorRequest({BodyOf(document)}, Style(document, name)));
}
// Without faces the colour goes to the feature as a whole, with them to those faces alone.
HWxResult ColorFeature(KVxPartDoc* document, const std::wstring& name, const std::vector<ZOxFACE>& faces = {},
                       bool align = false) {
  return ColorFeature(document, FeatureOf(document), name, faces, align);
}

struct Colors : testing::Test {
  Colors() {
    // EXPECT is used because the ASSERT macros return from the function, which does not work in a
    // constructor.
    EXPECT_OK(Replay(part, kBlock));
    AddStyles(part);
  }
  // Lists the colours by name with the number of faces that show each, a dash standing for no
  // colour: "- 5, Blue 1" means five plain faces and a blue one. Without a view the active one
  // counts.
  std::string Shown(const UloRef<GZxDesignView>& view = {}) const { return ShownColors(part, BodyOf(part), view); }
  // Sends the part through its file. The tests ask the part for its features and bodies again
  // afterwards instead of using those fetched before.
  void Reopen() {
    part.Save();
    part.Close();
    part.Open();
  }

  Part part;
};
}  // namespace

TEST_F(Colors, OfFacesStayWhateverBecomesOfThem) {
  EXPECT_EQ(Shown(), "- 6");
  ASSERT_OK(ColorBody(part, L"Red"));
  EXPECT_EQ(Shown(), "Red 6");
  ASSERT_OK(ColorFeature(part, L"Green"));
  EXPECT_EQ(Shown(), "Green 6");
  ASSERT_OK(ColorFeature(part, L"Blue", FacesAt(part, 2)));
  EXPECT_EQ(Shown(), "Blue 1, Green 5");

  const UloRef<QNxReal> height(part->GetPart()->GetFragment()->FindVariable(L"height"));
  // Three times 0.01 m is 3 cm, and plain numbers count in cm here, so the top moves from 2 to 3.
  height->SetExpression({QNxUnitMeter(0.01), 3});
  // The update carries the new height into the geometry, where the next line looks for the top.
  ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  ASSERT_EQ(FacesAt(part, 3).size(), 1u);
  EXPECT_EQ(Shown(), "Blue 1, Green 5");

  // A slot through the block, cut with another body: its walls are no faces of the feature.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 10, 10, {2, 2, 1})));
  // The tool is 1 wide about x = 2 and longer than the block in y and z, so the cut leaves two
  // pieces with six faces each.
  CombineData slot(part->GetPart());
  slot.SetBlankBody(BodyOf(part));
  slot.SetToolBodies({LastBody(part)});
  slot.SetOperation(CombineData::E_Cut);
  ASSERT_OK(part->ProcessChangeRequest(new RQxCombineCreateRequest(&slot)));
  ASSERT_EQ(FacesAt(part, 3).size(), 2u);
  // Top, bottom and the two sides that the slot crosses are halved, which makes ten faces of the
  // old six, two of them blue. The two walls of the slot come from the other feature and show the
  // red of the body.
  EXPECT_EQ(Shown(), "Blue 2, Green 8, Red 2");
  ASSERT_OK(part->ProcessChangeRequest(new KVxRebuildAllRequest(part->GetPart())));
  EXPECT_EQ(Shown(), "Blue 2, Green 8, Red 2");
  Reopen();
  EXPECT_EQ(Shown(), "Blue 2, Green 8, Red 2");

  // What is taken away shows what was there before.
  ASSERT_OK(ColorFeature(part, kReset, {FacesAt(part, 3).front()}));
  // One half of the top loses its blue and shows the green of the feature, 8 + 1 = 9.
  EXPECT_EQ(Shown(), "Blue 1, Green 9, Red 2");
  ASSERT_OK(ColorFeature(part, kReset));
  // The nine green faces fall back to the red of the body and join the two walls, 9 + 2 = 11.
  EXPECT_EQ(Shown(), "Blue 1, Red 11");
  ASSERT_OK(ColorBody(part, L""));
  EXPECT_EQ(Shown(), "- 11, Blue 1");
  // Each undo takes back one of the three removals, the last one first.
  for (const char* before : {"Blue 1, Red 11", "Blue 1, Green 9, Red 2", "Blue 2, Green 8, Red 2"}) {
    ASSERT_TRUE(part->Undo());
    EXPECT_EQ(Shown(), before);
  }
}

TEST_F(Colors, OfFacesGoWithThemIntoAnotherBody) {
  ASSERT_OK(ColorFeature(part, L"Green"));
  ASSERT_OK(ColorFeature(part, L"Blue", FacesAt(part, 0)));
  const UloRef<QNxBody> block = BodyOf(part);
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1, {2, 2, 2})));
  const UloRef<QNxBody> stud = LastBody(part);
  CombineData both(part->GetPart());
  // The coloured block is the tool, so its faces end up in a body that never had a colour.
  both.SetBlankBody(stud);
  both.SetToolBodies({block});
  both.SetOperation(CombineData::E_Join);
  ASSERT_OK(part->ProcessChangeRequest(new RQxCombineCreateRequest(&both)));
  // The stud stands out of the top by 0.5 and adds five plain faces, its own top and four walls.
  // The block still has six, as its top remains one face around the stud.
  EXPECT_EQ(ShownColors(part, stud), "- 5, Blue 1, Green 5");
}

TEST_F(Colors, GoToTheSameOfTwoEqualBlocksInAReplay) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  for (int i = 0; i < 2; ++i) {
    // Both blocks have the same size and place, so the transcript must tell their faces apart by
    // more than shape and position.
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1, {9, 9, 9})));
  }
  const ZOxFACE face = zox::get_all_faces(LastBody(part)->GetModelerBody()).front();
  ASSERT_OK(ColorFeature(part, part->GetPart()->GetAllFeatures().back(), L"Blue", {face}));
  transcript->StopRecording();
  ASSERT_EQ(ShownColors(part, LastBody(part)), "- 5, Blue 1");
  part.Close();

  Part other;  // its features have other ids
  AddStyles(other);
  ASSERT_OK(transcript->ReplayLines(transcript->RecordedLines(), other));
  // The other part starts without the block of the fixture, so its first body is the first of the
  // twins and has to stay plain.
  EXPECT_EQ(ShownColors(other, other->GetPart()->GetBodies().front()), "- 6");
  EXPECT_EQ(ShownColors(other, LastBody(other)), "- 5, Blue 1");
}

static std::vector<UloRef<QNxBody>> Solids(KVxPartDoc* document) {
  std::vector<UloRef<QNxBody>> solids = document->GetPart()->GetSolidBodies();
  // Present() gives no shape for a body that is used up. Such bodies are dropped and the rest keep
  // their order, on which the indices in the next test depend.
  std::erase_if(solids, [](const UloRef<QNxBody>& body) { return !body->Present(); });
  return solids;
}

// The faces on both sides of a cut have one name and lie in one place.
TEST(ColorsOfASplit, GoToTheSameHalfInAReplay) {
  // Each half gets its turn, as a replay that took the first match would be right for one of them
  // by chance.
  for (const size_t half : {0, 1}) {
    SCOPED_TRACE(half);
    Part recorded, other;
    AddStyles(recorded);
    AddStyles(other);
    // The extra block keeps the objects of the two parts from having the same ids, and it comes
    // before the halves in the list of solids.
    ASSERT_OK(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 1, 1, 1, {9, 9, 9})));
    GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
    transcript->StartRecording();
    const UloRef<QNxPart> part = recorded->GetPart();
    ASSERT_OK(recorded->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 2, 2, 2)));
    PartingLineData data(part);
    data.SetSplitMethod(PartingLineData::E_TwoBodies);
    data.SetSplitTool(PartingLineData::E_WorkPlane);
    // This plane cuts the cube at x = 0, so both halves have a face through the origin. That is
    // why the face is looked up below on one half and not by its place alone.
    data.SetWorkplane(recorded.Origin<QNxPlane>(L"YZ Plane"));
    data.SetBlankBody(part->GetBodies().front());
    ASSERT_OK(recorded->ProcessChangeRequest(new KVxPartingLineCreateRequest(&data)));
    const std::vector<UloRef<QNxBody>> halves = Solids(recorded);
    ASSERT_EQ(halves.size(), 2u);
    ASSERT_OK(ColorFeature(recorded, part->GetAllFeatures().back(), L"Blue", {FaceAt(halves[half], {0, 0, 0})}));
    transcript->StopRecording();
    ASSERT_EQ(ShownColors(recorded, halves[half]), "- 5, Blue 1");
    ASSERT_EQ(ShownColors(recorded, halves[1 - half]), "- 6");

    ASSERT_OK(transcript->ReplayLines(transcript->RecordedLines(), other));
    const std::vector<UloRef<QNxBody>> replayed = Solids(other);
    ASSERT_EQ(replayed.size(), 3u);
    // Index 0 is the extra block. With half = 0 the blue solid is 1 and the plain one 2, with half
    // = 1 it is the other way round.
    EXPECT_EQ(ShownColors(other, replayed[1 + half]), "- 5, Blue 1");
    EXPECT_EQ(ShownColors(other, replayed[2 - half]), "- 6");
  }
}

TEST_F(Colors, AreRepeatedByPatterns) {
  ASSERT_OK(ColorFeature(part, L"Green"));
  const std::vector<std::wstring> lines = {
      LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
      LR"(RQxCircByCtrReq | Center = DoubleVect 1 1 | Radius = Double 0.5 |; 21)",
      LR"(NFxProfileCreateReq |; 22)",
      LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "1 cm" | Operation = Int 2 | )"
      LR"(Bodies = UloRefVect 13.2 |; 23)",
      LR"(Create Rectangular Pattern | Features = UloRefVect 24.1 | Origin Direction = String "X Axis" | )"
      LR"(Count = String "2" | Spacing = String "2 cm" |; 30)",
      LR"(Create Rectangular Pattern | Features = UloRefVect 13.1 24.1 31.1 | Origin Direction = String "Y Axis" | )"
      LR"(Count = String "3" | Spacing = String "5 cm" |; 40)",
  };
  for (const std::wstring& line : lines) ASSERT_OK(ReplayNext(line));
  const auto features = part->GetPart()->GetAllFeatures();
  ASSERT_EQ(features.size(), 4u);
  // One block has six green faces and two holes, each with a plain wall and a plain floor. Three
  // such blocks show 3 × 6 = 18 green and 3 × 4 = 12 plain faces.
  EXPECT_EQ(Shown(), "- 12, Green 18");
  ASSERT_OK(ColorFeature(part, features[1], L"Blue"));
  EXPECT_EQ(Shown(), "Blue 12, Green 18");
  // The point lies on one side of the first block. The same side of both copies turns red with it,
  // so 18 - 3 = 15 stay green.
  ASSERT_OK(ColorFeature(part, FeatureOf(part), L"Red", {FaceAt(BodyOf(part), {2, 0, 1})}));
  EXPECT_EQ(Shown(), "Blue 12, Green 15, Red 3");
  Reopen();
  EXPECT_EQ(Shown(), "Blue 12, Green 15, Red 3");

  // A colour of its own comes first.
  ASSERT_OK(ColorFeature(part, part->GetPart()->GetAllFeatures()[3], L"Red"));
  // The pattern colours the two copies it made, with ten faces each. The first block keeps four
  // blue and five green faces and its red side, which makes 2 × 10 + 1 = 21 red ones.
  EXPECT_EQ(Shown(), "Blue 4, Green 5, Red 21");
  ASSERT_OK(ColorFeature(part, part->GetPart()->GetAllFeatures()[3], kReset));
  EXPECT_EQ(Shown(), "Blue 12, Green 15, Red 3");
}

TEST_F(Colors, OfRepeatedFacesThatLieFlushAreFound) {
  for (const wchar_t* spacing : {L"4 cm", L"-4 cm", L"2 cm"}) {
    SCOPED_TRACE(spacing);
    ASSERT_OK(
        ReplayNext(LR"(Create Rectangular Pattern | Features = UloRefVect 13.1 | Origin Direction = )"
                   LR"(String "Y Axis" | Count = String "3" | Spacing = String ")" +
                   std::wstring(spacing) + LR"(" |; 40)"));
    // The copies grow together with the block into one bar of six faces: 4 × 12 × 2 when they lie
    // flush at 4 cm either way, 4 × 8 × 2 when they overlap at 2 cm.
    EXPECT_EQ(Shown(), "- 6");
    ASSERT_OK(ColorFeature(part, L"Green"));
    EXPECT_EQ(Shown(), "Green 6");
    // The first undo takes back the colour and the second the pattern, so the next spacing starts
    // from the single block.
    ASSERT_TRUE(part->Undo() && part->Undo());
  }
}

TEST_F(Colors, OfBodiesFollowTheDesignViews) {
  ASSERT_OK(ColorFeature(part, L"Blue", FacesAt(part, 2)));
  const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  // Making a view does not activate it, so the red that follows goes to the master.
  const UloRef<GZxDesignView> master = views->GetActiveDesignView(false), own = views->CreateDesignView(L"own");
  ASSERT_OK(ColorBody(part, L"Red"));
  views->ActivateDesignView(own);
  ASSERT_OK(ColorBody(part, L"Green"));
  EXPECT_EQ(Shown(), "Blue 1, Green 5");
  EXPECT_EQ(Shown(master), "Blue 1, Red 5");
  ASSERT_OK(ColorBody(part, L""));
  // Once its own green is gone, the view shows the red of the master.
  EXPECT_EQ(Shown(), "Blue 1, Red 5");
  ASSERT_TRUE(part->Undo());
  EXPECT_EQ(Shown(), "Blue 1, Green 5");
  views->ActivateDesignView(master);
  EXPECT_EQ(Shown(), "Blue 1, Red 5");
  EXPECT_EQ(Shown(own), "Blue 1, Green 5");
  views->ActivateDesignView(nullptr);
  // The request succeeds without an active view, but it must not reach the master.
  ASSERT_OK(ColorBody(part, L"Green"));
  EXPECT_EQ(Shown(master), "Blue 1, Red 5") << "nothing changes without a view";
}

TEST_F(Colors, OfAnotherDocumentBecomeThoseOfThisOne) {
  {
    // The other document is gone when this block ends. The style must therefore have been taken
    // over into the part, and not just referred to, before the colours are looked at.
    Part other;
    const UloRef<GZxStyle> amber(GZxRenderingStyle::CreateStyle(Looks(other).Segment(), L"Amber"));
    Looks(other)->AddStyle(amber);
    ASSERT_OK(part->ProcessChangeRequest(new RQxBodyColorRequest({BodyOf(part)}, Style(other, L"Amber"))));
  }
  EXPECT_EQ(Shown(), "Amber 6");
  Reopen();
  EXPECT_EQ(Shown(), "Amber 6");
}

TEST_F(Colors, AreUndoneReplayedAndStored) {
  // Colours are laid on from the body to the feature to a face and taken off in the reverse order,
  // so each removal has something to take away.
  const RunRequest changes[] = {
      [](KVxPartDoc* document) { return ColorBody(document, L"Red"); },
      [](KVxPartDoc* document) { return ColorFeature(document, L"Green"); },
      [](KVxPartDoc* document) { return ColorFeature(document, L"Blue", FacesAt(document, 2)); },
      [](KVxPartDoc* document) { return ColorFeature(document, kReset, FacesAt(document, 2)); },
      [](KVxPartDoc* document) { return ColorFeature(document, kReset); },
      [](KVxPartDoc* document) { return ColorBody(document, L""); },
  };
  for (const RunRequest& change : changes) {
    SCOPED_TRACE(&change - changes);
    ExpectUndone(part, change);
    // The change is made once more outside the check, so that the next one starts from the state
    // it needs.
    ASSERT_OK(change(part));
  }
  // All six changes end without a colour. The run with the first three comes last because it
  // leaves red, green and blue in place for the checks below.
  for (size_t count : {std::size(changes), size_t{3}}) {
    ExpectReplays(part, [&](KVxPartDoc* document) {
      for (size_t i = 0; i < count; ++i) HWX_TRY(changes[i](document));
      return HWxResult();
    });
  }
  EXPECT_EQ(Shown(), "Blue 1, Green 5");
  ExpectStored(part);
}

TEST_F(Colors, OfAFeatureStandInOneNode) {
  // Looks the node up afresh each time, so that a changed node can be told from a new one.
  const auto find = [&] {
    const auto node = part->GetPart()->GetFragment()->GetImmediateTypeSuccessor(FeatureOf(part), QNxFFColor::Meta());
    return UloRef<QNxFFColor>(node);
  };
  ASSERT_OK(ColorFeature(part, L"Green"));
  const UloRef<QNxFFColor> node = find();
  ASSERT_OK(ColorFeature(part, L"Red"));
  EXPECT_EQ(find(), node);
  EXPECT_EQ(node->GetColorName(), L"Red");
  // A colour for the feature sets the lowest bit of the type and a removal clears it: 2 becomes 3,
  // and 3 becomes 2 without a name. Where the bit was not set, a removal leaves type and name
  // alone.
  const struct {
    uint16_t before;
    const wchar_t* color;  // null takes it away
    uint16_t after;        // 0: the node goes
    std::wstring name;
  } cases[] = {{2, L"Blue", 3, L"Blue"}, {3, nullptr, 2, L""}, {2, nullptr, 2, L"Red"}, {1, nullptr, 0, L""}};
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // The state is written straight into the node, so a row does not depend on the one before. The
    // row that removes the node has to be the last, as there is nothing to write to after it.
    node->SetFFColorType(test.before);
    node->SetColorName(L"Red");
    ASSERT_OK(ColorFeature(part, test.color ? test.color : kReset));
    ASSERT_EQ(!node, !test.after);
    if (!node) continue;
    EXPECT_EQ(node->GetFFColorType(), test.after);
    EXPECT_EQ(node->GetColorName(), test.name);
  }
}

TEST_F(Colors, AreTurnedOnFacesThatRunTheOtherWay) {
  const auto align = [](KVxPartDoc* document) { return ColorFeature(document, L"Green", {}, true); };
  ExpectUndone(part, align);
  ExpectReplays(part, align);
  // Two of the six faces run the other way and get a variant of the style whose texture is turned
  // by 90 degrees.
  EXPECT_EQ(Shown(), "Green 4, Green (rotated) 2");
  EXPECT_EQ(Style(part, L"Green (rotated)")->GetTextureRotation(), 90);
  // Without the alignment the turned faces get the same style as the others again.
  ASSERT_OK(ColorFeature(part, L"Red"));
  EXPECT_EQ(Shown(), "Red 6");
  ASSERT_OK(ColorFeature(part, L"Red", {}, true));
  ASSERT_OK(ColorFeature(part, kReset));
  EXPECT_EQ(Shown(), "- 6");
}

TEST_F(Colors, RefuseWhatTheyCannotDo) {
  const auto fails = [&](uint32_t code, const RunRequest& run) {
    // The failing run goes through ExpectUndone, as a refusal may leave no trace in the part
    // either.
    ExpectUndone(part, [&](KVxPartDoc* document) {
      const HWxResult result = run(document);
      EXPECT_EQ(result.Code(), code);
      return result;
    });
  };
  fails(0xE04B29C9, [](KVxPartDoc* document) { return ColorFeature(document, L"Mauve"); });
  Part other;
  ASSERT_OK(Replay(other, kBlock));
  // This feature exists, but in another document than the one that runs the request.
  fails(0xE04BF03B, [&](KVxPartDoc* document) { return ColorFeature(document, FeatureOf(other), L"Red"); });
  fails(0xE04B5E0A, [](KVxPartDoc* d) { return d->ProcessChangeRequest(new KVxFFColorChangeReq(new FFColorData)); });
  fails(0xE04B5E0A, [](KVxPartDoc* d) { return d->ProcessChangeRequest(new KVxFFColorChangeReq); });
  // With a component but neither a feature nor a colour, the request gets further and fails with
  // another code.
  fails(0xE04B29C7, [](KVxPartDoc* document) {
    auto* data = new FFColorData;
    data->SetComponent(document->GetPart());
    return document->ProcessChangeRequest(new KVxFFColorChangeReq(data));
  });
}

TEST_F(Colors, AreReadAsNamesFromEarlierTranscripts) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  transcript.StartRecording();
  ASSERT_OK(ColorFeature(part, L"Green"));
  transcript.StopRecording();
  std::wstring line = transcript.RecordedLines().back();
  // The recorded line holds a reference to the green style. A plain name in its place makes it a
  // line of the earlier kind, and as green was recorded, only reading that name can give red.
  const std::wstring reference = GZxStyle::GetStyleReference(Style(part, L"Green"));
  const size_t at = line.find(reference);
  ASSERT_NE(at, std::wstring::npos);
  line.replace(at, reference.size(), L"Red");
  // The manager is shared, so the number is set back after the replay. The replay is checked with
  // EXPECT because an ASSERT that fails would return before that.
  transcript.SetReplayTranscriptBuildNumber(170030000);
  EXPECT_OK(transcript.ReplayLine(line));
  transcript.SetReplayTranscriptBuildNumber(GZxTranscriptMgr::kBuildNumber);
  EXPECT_EQ(Shown(), "Red 6");
}

TEST_F(Colors, ThatCameWithABodyAreStripped) {
  const ZOxBODY block = Block(2, 2, 2);
  FFColorInfo* info = nullptr;
  FFColorInfo::make(E_FaceColor, L"Red", info);
  // make() hands out a raw pointer, which the test owns from here on.
  const std::unique_ptr<FFColorInfo> own(info);
  const ZOxFACE face = zox::get_all_faces(block).front();
  XTxFFColorUtil::AttachFFColorAttrib(face, info, {}, true);
  XTxFFColorData data;
  // Type 0 also finds this face colour, while a search for the colour of a feature passes over it.
  EXPECT_TRUE(XTxFFColorUtil::GetFFColorData(0, face, data) && data.name == L"Red" && data.type == E_FaceColor);
  EXPECT_FALSE(XTxFFColorUtil::GetFFColorData(E_FeatureColor, face, data));
  ASSERT_OK(
      part->ProcessChangeRequest(new RQxBaseCreateRequest(block, part->GetPart(), true, false, true, {}, false, true)));
  EXPECT_EQ(ShownColors(part, LastBody(part)), "- 5, Red 1");
  const auto strip = [](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new RQxStripBodyColorRequest(LastBody(document)));
  };
  ExpectUndone(part, strip);
  ExpectReplays(part, strip);
  EXPECT_EQ(ShownColors(part, LastBody(part)), "- 6");
  // The feature makes its body again here, and the stripped colour must not come back with it.
  ASSERT_OK(part->ProcessChangeRequest(new KVxRebuildAllRequest(part->GetPart())));
  EXPECT_EQ(ShownColors(part, LastBody(part)), "- 6");
}

TEST_F(Colors, OfAFeatureBelowAFreeformBodyAreStripped) {
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2)));
  const UloRef<QNxBody> body = LastBody(part);
  ASSERT_OK(ColorFeature(part, part->GetPart()->GetAllFeatures().back(), L"Blue",
                         {zox::get_all_faces(body->GetModelerBody()).front()}));
  ASSERT_OK(part->ProcessChangeRequest(new RQxVarekFreeformRequest(part->GetPart(), body, false)));
  EXPECT_EQ(ShownColors(part, body), "- 5, Blue 1");
  // The blue was given to the feature below the freeform one. Stripping has to reach down to it,
  // or the rebuild would bring the colour back.
  ASSERT_OK(part->ProcessChangeRequest(new RQxStripBodyColorRequest(body)));
  ASSERT_OK(part->ProcessChangeRequest(new KVxRebuildAllRequest(part->GetPart())));
  EXPECT_EQ(ShownColors(part, body), "- 6");
}

TEST_F(Colors, TakeTheTextureTypeOfABodyAway) {
  // Reads what the scene displays, not what the part stores. A body without a display list or
  // attributes yields default parameters, and more than one attribute is an error, as a new type
  // has to replace the old one.
  const auto texture = [&] {
    const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(BodyOf(part));
    const auto attributes = node->HasDisplayList() ? node->GetDisplayList()->GetAttributes(1, false) : nullptr;
    const size_t count = attributes ? attributes->GetAttributes().size() : 0;
    EXPECT_LE(count, 1u);
    return count ? UloRef<TQxTextureTypePrimAttr>(attributes->Find(TQxTextureTypePrimAttr::kType))->GetParameters()
                 : TQxTextureTypePrimAttr::TextureParameters{};
  };
  const auto set = [&](KVxPartDoc* document, uint32_t type) {
    return document->ProcessChangeRequest(
        new RQxBodyTextureRequest({BodyOf(document)}, {MeshTextureData::TextureMapType(type), 7}));
  };
  ASSERT_OK(set(part, 0));
  EXPECT_EQ(texture().type, 0u);
  ExpectReplays(part, [&](KVxPartDoc* document) {
    HWX_TRY(set(document, 2));
    return set(document, 3);
  });
  EXPECT_EQ(texture().type, 3u);
  EXPECT_EQ(texture().alignment, 7u);
  ASSERT_OK(ColorBody(part, L"Red"));
  EXPECT_EQ(texture().type, 0u);
  // The undo brings the texture back, so that type 0 has something to take away.
  ASSERT_TRUE(part->Undo());
  ASSERT_OK(set(part, 0));
  EXPECT_EQ(texture().type, 0u);
}

TEST_F(Colors, StayInALockedDesignView) {
  const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  const UloRef<GZxDesignView> own = views->CreateDesignView(L"own");
  views->ActivateDesignView(own);
  views->SetLocked(own, true);
  // Colour and visibility of a body are both set in the active view, so the lock refuses both with
  // the same code.
  EXPECT_EQ(ColorBody(part, L"Red").Code(), 0xE04BF277);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxShowHideRequest({BodyOf(part)}, false)).Code(), 0xE04BF277);
  EXPECT_EQ(Shown(own), "- 6");
  EXPECT_TRUE(YLxDesignViewUtil::IsEntityVisible(part, {}, BodyOf(part), own));
}

TEST_F(Colors, LeaveNothingBehindThatNoFaceHad) {
  ASSERT_OK(ColorFeature(part, L"Green"));
  // The top had no colour of its own. Taking it away there must not leave an entry that would keep
  // the node alive once the green has gone.
  ASSERT_OK(ColorFeature(part, kReset, FacesAt(part, 2)));
  ASSERT_OK(ColorFeature(part, kReset));
  EXPECT_FALSE(part->GetPart()->GetFragment()->GetImmediateTypeSuccessor(FeatureOf(part), QNxFFColor::Meta()));
}
