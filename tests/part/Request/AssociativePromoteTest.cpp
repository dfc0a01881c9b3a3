/*
 * Links a plate in one part of an assembly to a copy in another part and checks that the copy
 * follows. Link fills a PromoteData with bodies, places and matrices and runs the request on the
 * receiving part; SetHeight then changes the source, and Update carries the change through the
 * assembly into the copy. Results are told by volume, area or centre in cm, while inputs bring
 * their own units: a plate of "10 mm" counts 4 * 4 * 1 = 16, one of "3 cm" 48. Several sources in
 * one feature give one body with their summed volume. A part has to be saved before it is
 * inserted, since the assembly takes it by its file.
 */
#include <filesystem>

#include "Main/EditModes/SolidEditReq.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/CombineRequest.h"
#include "Request/Promote/PromoteRequest.h"
#include "Request/Promote/RedefineBaseReq.h"
#include "Request/Promote/RemoveEntitiesReq.h"
#include "Request/Shell/ShellRequest.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxAssembly.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/OlderForm.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/cut/Operations.h"

namespace {
using enum PromoteData::EOption;

// A plate of 4 × 4 in one part at (10, 0, 0), and an empty part at (0, 5, 0)
struct LinkedParts : testing::Test {
  // The target is saved while still empty, because Insert needs its file. Both places get the same
  // owner, so their matrices can be set against each other in AddSource.
  LinkedParts() {
    MakePlate(source);
    target.Save();
    sourcePlace.owner = targetPlace.owner = assembly->GetAssembly();
    sourcePlace.path = Insert(source, {10, 0, 0});
    targetPlace.path = Insert(target, {0, 5, 0});
  }
  static void MakePlate(Part& part) {
    // The distance text also names the parameter "height", which SetHeight and Edit change later.
    // EXPECT_OK is used here because the constructor calls this, too, and a failure shouldn't end
    // only the helper.
    EXPECT_OK(Replay(
        part, {L"RQxPolylineReq | Points = DoubleVect -2 -2 2 -2 2 2 -2 2 -2 -2 |; 10", L"NFxProfileCreateReq |; 11",
               LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 10 mm")"
               LR"( | Operation = Int 1 |; 12)"}));
    part.Save();
  }
  // The path has one node, the new instance, and so holds from the assembly that it was inserted
  // into. From an outer assembly it needs the node of the inner one in front.
  QNxPassiveOccPath Insert(const Part& part, const WrgVector3d& at) {
    const auto instance = assembly.Insert(part.File(), WrgMatrix3d::translation(at));
    return QNxPassiveOccPath(std::vector{instance->GetNodeId()});
  }
  // Takes the first body. In a target that had a body before Link this is not the copy, so such
  // tests take the last one instead.
  static UloRef<QNxBody> BodyOf(const Part& part) { return part->GetPart()->GetBodies().front(); }
  static UloRef<QNxFeature> LastFeature(const Part& part) { return part->GetPart()->GetAllFeatures().back(); }

  using Sources = std::vector<std::pair<const Part*, PromoteData::Occurrence>>;
  // Hands over the body twice: with the matrix that brings it into the target part, and with the
  // place where it stands. The matrix is inverse(target place) * source place: a source at (10, 0,
  // 0) and a target at (0, 5, 0) give a shift of (10, -5, 0). Both places must have the same
  // owner, or the two matrices are measured from different origins. The target occurrence has to
  // be set before the call.
  static void AddSource(PromoteData& data, const UloRef<QNxBody>& body, const PromoteData::Occurrence& place) {
    const PromoteData::Occurrence& into = data.GetTargetOccurrence();
    const WrgMatrix3d toAssembly = place.owner->GetPlace(place.path);
    data.AddQNxBodyTransf(body, into.owner->GetPlace(into.path).inverse() * toAssembly);
    data.AddBodyOccurrence(body, place);
  }
  static HWxResult Link(const Sources& sources, const Part& into, const PromoteData::Occurrence& intoPlace,
                        std::uint32_t options = 0, const UloRef<QNxFeature>& edited = {}) {
    // The target occurrence goes in before the sources, since AddSource reads it for its matrix.
    // The feature stays null for a new link; an edit names the feature it changes.
    PromoteData data(into->GetPart());
    data.SetFeature(edited);
    data.SetTargetOccurrence(intoPlace);
    data.Set(options);
    for (const auto& [part, place] : sources) AddSource(data, BodyOf(*part), place);
    return Link(into, data);
  }
  // The other overloads end here, and tests with faces or matrices of their own call it directly.
  // E_Healing and E_AlwaysComposite must be in the data by now, as they are read from it and
  // passed to the request as its last two arguments. With E_Editing, E_Healing decides whether the
  // new sources replace the old ones or join them.
  static HWxResult Link(const Part& into, PromoteData& data) {
    data.Set(E_Promote | E_CrossPart | E_KeepOriginal | E_Associative);
    const bool replaces = data.Is(E_Healing), alwaysComposite = data.Is(E_AlwaysComposite);
    return into->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, replaces, alwaysComposite));
  }
  static HWxResult Link(const Part& from, const PromoteData::Occurrence& fromPlace, const Part& into,
                        const PromoteData::Occurrence& intoPlace) {
    return Link({{&from, fromPlace}}, into, intoPlace);
  }
  HWxResult Link() { return Link(source, sourcePlace, target, targetPlace); }
  void Shell() {  // with an open top
    ShellUIData shell;
    // The shell is made in the target, on the copy. Its face is looked up in target coordinates:
    // (10, -5) is the middle of the copy, and z = 1 is its top only while the height is 10 mm.
    shell.SetComponentNode(TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(target->GetPart()));
    shell.SetDefaultThickness(L"1 mm");
    shell.AddFace(FaceAt(BodyOf(target), {10, -5, 1}));
    ASSERT_OK(target->ProcessChangeRequest(new RQxCreateShellRequest(&shell)));
  }
  HWxResult SetHeight(const wchar_t* height) { return Edit(source, L"height", height); }
  HWxResult Update() { return Update(assembly); }
  // Runs in a transaction of its own, so that a test can undo the update as one step. HWX_TRY
  // returns on failure, before the commit.
  static HWxResult Update(const Assembly& all) {
    UloTransaction transaction(L"Update");
    HWX_TRY(all->GetAssembly()->UpdateComponent(false, nullptr));
    transaction.Commit();
    return {};
  }

  Part source, target;
  Assembly assembly;
  PromoteData::Occurrence sourcePlace, targetPlace;
};
}  // namespace

TEST_F(LinkedParts, FollowTheirSource) {
  // The link is made and undone here first. If something of it stayed, the single volume of 16
  // after the next Link would not come out.
  ExpectUndone(target, [&](KVxPartDoc*) { return Link(); });
  ASSERT_OK(Link());
  ExpectVolumes(target, {16});
  // The plate's own centre (0, 0, 0.5) shifted by (10, -5, 0).
  EXPECT_TRUE(MeasuresOf(BodyOf(target)).centre.isEqualTo({10, -5, 0.5}));
  const SmartPtr<GZxChangeRequest> edit = new KVxSolidEditRequest(target->GetPart()->GetAllFeatures().front());
  EXPECT_EQ(target->ProcessChangeRequest(edit).Code(), 0xE04B5DFF) << "the next update would take the edit back";
  ASSERT_OK(SetHeight(L"3 cm"));
  // Editing the source alone leaves the copy as it was; the update brings 4 * 4 * 3 = 48.
  ExpectVolumes(target, {16});
  ASSERT_OK(Update());
  ExpectVolumes(target, {48});
  // This takes back the update in the target, not the height in the source. The source still has 3
  // cm, so the next update leads to 48 again.
  ASSERT_TRUE(UloTransaction::Undo(target->GetUloDb()));
  ExpectVolumes(target, {16});
  AddStyles(source);
  ASSERT_OK(ColorFeature(source, source->GetPart()->GetAllFeatures().front(), L"Green"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {48});
  // The color was given to the feature in the source. The copy shows it on the six faces of the
  // box.
  EXPECT_EQ(ShownColors(target, BodyOf(target)), "Green 6");
}

// An assembly shows its parts folded.
TEST_F(LinkedParts, AreLinkedToTheFoldedPartWhileItsFlatPatternIsShown) {
  ASSERT_OK(target->ProcessChangeRequest(RQxBaseCreateRequest::Block(target->GetPart(), 8, 5, 0.2)));
  ASSERT_OK(target->ProcessChangeRequest(new DYxFlatPatternCreateReq));
  ASSERT_OK(target->ProcessChangeRequest(new RQxSwitchRepresentationRequest));
  ASSERT_OK(Link());
  // The shown part keeps its one body, while the copy joins the block in the primary part, which
  // makes two there.
  EXPECT_EQ(target->GetPart()->GetBodies().size(), 1u);
  const std::vector<UloRef<QNxBody>> folded = target->GetPrimaryPart()->GetBodies();
  ASSERT_EQ(folded.size(), 2u);
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  // The handles were taken before the update, so this also shows that the update changes the
  // linked body in place instead of making a new one.
  EXPECT_NEAR(MeasuresOf(folded.back()).volume, 48, 1e-6);
}

TEST_F(LinkedParts, FollowAfterTheyWereClosed) {
  ASSERT_OK(Link());
  target.Save();
  assembly.Save();
  assembly.Close();
  target.Close();
  // The source changes while neither the target nor the assembly is open, so no open document
  // could note it. Opening them again doesn't bring the change: the copy has 16 until Update makes
  // it 4 * 4 * 2 = 32.
  ASSERT_OK(SetHeight(L"2 cm"));
  target.Open();
  EXPECT_NE(ShownTree(target).find("  Base1\n    part.vqe\n"), std::string::npos) << "it doesn't tell whom it follows";
  assembly.Open();
  ExpectVolumes(target, {16});
  ASSERT_OK(Update());
  ExpectVolumes(target, {32});
}

TEST_F(LinkedParts, FollowAlsoWhenTheyWereStoredByAnEarlierRelease) {
  ASSERT_OK(Link());
  // The link has a part in both documents, an attribute in the target and a copy feature in the
  // assembly, so both go through OpenOlder before the source changes.
  OpenOlder(target, {{L"KvRVSegment", {{"QNxAssociativeFeatureAttr", 0}}}});
  OpenOlder(assembly, {{L"AssemblySegment", {{"QNxEntityCopyFeature", 0}}}});
  ASSERT_OK(SetHeight(L"2 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {32});
}

TEST_F(LinkedParts, StayAsTheyAreWhileTheSourceIsMissing) {
  Part other;
  MakePlate(other);
  const PromoteData::Occurrence otherPlace{assembly->GetAssembly(), Insert(other, {30, 0, 0})};
  // Two features in the target: the first follows the source alone, the second the source and the
  // other plate, so it has 16 + 16 at first.
  ASSERT_OK(Link());
  ASSERT_OK(Link({{&source, sourcePlace}, {&other, otherPlace}}, target, targetPlace));
  target.Save();
  assembly.Save();
  // The source and the assembly are closed before the file is moved. The assembly then has to look
  // for the file when it opens, and that is where its absence is reported.
  source.Close();
  assembly.Close();
  const std::filesystem::path file = HWxPath::OnDisk(source.File());
  const TestFolder elsewhere;
  const std::filesystem::path away = HWxPath::OnDisk(elsewhere.File("part.vqe"));
  std::filesystem::rename(file, away);
  {
    // Collects the messages while it lives, so the block holds just the opening. One message is
    // expected for the file, though two features follow it.
    HWxResultMessageParent told;
    assembly.Open();
    ASSERT_EQ(told.Count(), 1u);
    EXPECT_EQ(told.Pending().front().Arguments(), HWxResult::Texts{L"part.vqe"});
    told.AbortMessages();
  }
  ASSERT_OK(Edit(other, L"height", L"2 cm"));
  ASSERT_OK(Update());
  // The missing source counts with its last known shape: 16 in the first body, 16 + 32 in the
  // second. The other plate is followed all the same.
  ExpectVolumes(target, {16, 48});

  std::filesystem::rename(away, file);
  source.Open();
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  // With the file back in its old place both catch up: 48, and 48 + 32.
  ExpectVolumes(target, {48, 80});
}

TEST_F(LinkedParts, AreLinkedAgainWhenTheFeatureWasNotSaved) {
  ASSERT_OK(Link());
  assembly.Save();
  assembly.Close();
  // The assembly was saved with the link, the target is closed without saving. After opening, the
  // assembly knows of a feature that the target's file doesn't have.
  target.Close();
  target.Open();
  assembly.Open();
  // The assembly was closed and opened, so the owners are fetched anew before the places are used
  // again.
  sourcePlace.owner = targetPlace.owner = assembly->GetAssembly();
  ASSERT_OK(Link());
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {48});
}

TEST_F(LinkedParts, FollowEachPlaceOfAPart) {
  const PromoteData::Occurrence again{assembly->GetAssembly(), Insert(source, {20, 0, 0})};
  // One body from one part at two places. The matrices differ by 10 in x, so the two plates lie
  // apart and add up: 2 * 16, later 2 * 48.
  ASSERT_OK(Link({{&source, sourcePlace}, {&source, again}}, target, targetPlace));
  ExpectVolumes(target, {32});
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {96});

  PromoteData tops(target->GetPart());
  tops.SetTargetOccurrence(targetPlace);
  for (const PromoteData::Occurrence& place : {sourcePlace, again}) {
    AddSource(tops, BodyOf(source), place);
    // The same face is added for both places, at z = 3 because the source is 3 cm high by now.
    // What tells the two apart is the occurrence given with the body.
    tops.AddFace(FaceAt(BodyOf(source), {0, 0, 3}));
  }
  ASSERT_OK(Link(target, tops));
  ASSERT_OK(SetHeight(L"2 cm"));
  ASSERT_OK(Update());
  const std::vector<UloRef<QNxBody>> bodies = target->GetPart()->GetBodies();
  ASSERT_EQ(bodies.size(), 3u);
  // The first body is the solid from before, the next two are the copied tops. They went down with
  // the source from z = 3 to 2, at x = 10 and x = 20 as their places say.
  EXPECT_TRUE(MeasuresOf(bodies[1]).centre.isEqualTo({10, -5, 2}));
  EXPECT_TRUE(MeasuresOf(bodies[2]).centre.isEqualTo({20, -5, 2}));
}

TEST_F(LinkedParts, AreRecorded) {
  // Recording is checked with the link itself. The update afterwards shows that the feature left
  // in the target is a live link with one body and not a dead copy.
  ExpectReplays(target, [&](KVxPartDoc*) { return Link(); });
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {48});
}

// A feature may have sources in both.
TEST_F(LinkedParts, FollowAlsoInAnAssemblyWithinAnother) {
  assembly.Save();
  Assembly outer;
  const auto inner = outer.Insert(assembly.File(), WrgMatrix3d::translation({0, 0, 50}));
  ASSERT_TRUE(inner);
  PromoteData::Occurrence fromOutside{outer->GetAssembly(), targetPlace.path};
  // Seen from the outer assembly, the target lies at inner node, then target node; the node of the
  // inner assembly therefore goes in front.
  fromOutside.path.PushFront(inner->GetNodeId());
  Part beside;
  MakePlate(beside);
  const auto instance = outer.Insert(beside.File());
  PromoteData data(target->GetPart());
  data.SetTargetOccurrence(fromOutside);
  // The matrix is given by hand because the source's place is measured from the inner assembly and
  // the target's from the outer one. AddSource would mix the two and get (10, -5, -50) instead of
  // (10, -5, 0).
  data.AddQNxBodyTransf(BodyOf(source), WrgMatrix3d::translation({10, -5, 0}));
  data.AddBodyOccurrence(BodyOf(source), sourcePlace);
  AddSource(data, BodyOf(beside), {outer->GetAssembly(), QNxPassiveOccPath(std::vector{instance->GetNodeId()})});
  ASSERT_OK(Link(target, data));
  ExpectVolumes(target, {32});
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Edit(beside, L"height", L"2 cm"));
  ASSERT_OK(Update());
  // The inner assembly knows of the source but not of the plate beside it: 48 + 16. Updating the
  // outer one brings in the second source as well: 48 + 32 = 80.
  ExpectVolumes(target, {64});
  ASSERT_OK(Update(outer));
  ExpectVolumes(target, {80});
  EXPECT_TRUE(LastFeature(target)->IsHealthy());
}

TEST_F(LinkedParts, HaveTheNewFacesOfACompositeToo) {
  // Makes one composite of the bodies in the given part and returns it as the last body there.
  const auto compose = [](const Part& part, const std::vector<ZOxBODY>& bodies) {
    PromoteData data(part->GetPart());
    data.Set(E_Promote | E_AsComposite);
    for (const ZOxBODY& body : bodies) data.AddBody(body);
    EXPECT_OK(part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, true)));
    return part->GetPart()->GetBodies().back();
  };
  ZOxBODY beside, tower;
  ASSERT_OK(zox::make_cuboid(1, 1, 1, beside, {5, 0, 0}));
  // The tower is centred at z = 0.5 and reaches from -0.5 to 1.5, the block from -0.5 to 0.5.
  // United, the tower adds what stands out: 0.5 * 0.5 * 1 = 0.25.
  ASSERT_OK(zox::make_cuboid(0.5, 0.5, 2, tower, {0, 0, 0.5}));
  const zox::TopologyPtr block = Block(1, 1, 1).Topology(), top = tower.Topology();
  zox::TopologyPtr stepped;
  ASSERT_OK(zox::Combine(1, zox::EBoolean::Unite, *block, {&top, 1}, stepped));
  Part composite, other;
  const UloRef<QNxBody> body = compose(composite, {zox::make_body(block), beside});
  composite.Save();

  PromoteData data(target->GetPart());
  data.Set(E_AsComposite);
  data.SetTargetOccurrence(targetPlace);
  AddSource(data, body, {assembly->GetAssembly(), Insert(composite, {30, 0, 0})});
  ASSERT_OK(Link(target, data));
  ExpectVolumes(target, {2});
  PromoteData exchanged(composite->GetPart());
  exchanged.Set(E_CrossPart);
  exchanged.SetFeature(LastFeature(composite));
  // The new composite comes from a different part, hence E_CrossPart. It takes the place of the
  // old one in the same feature, which the target follows.
  exchanged.AddQNxBodyTransf(compose(other, {zox::make_body(stepped), beside}), {});
  ASSERT_OK(composite->ProcessChangeRequest(new RQxRedefineBaseRequest(&exchanged, nullptr)));
  ASSERT_OK(Update());
  // 1.25 for the stepped block and 1 for the one beside it. Without the faces that the tower
  // brought, the copy would miss the 0.25.
  ExpectVolumes(target, {2.25});
}

TEST_F(LinkedParts, KeepWhatIsBuiltOnTheCopy) {
  ASSERT_OK(Link());
  Shell();
  // Walls and floor of 0.1 leave a hollow of 3.8 * 3.8 * 0.9 = 12.996 in the 16. At 3 cm the
  // hollow is 3.8 * 3.8 * 2.9 = 41.876, and 48 - 41.876 = 6.124.
  ExpectVolumes(target, {3.004});
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {6.124});
}

TEST_F(LinkedParts, KeepWhatIsBuiltOnThemWhenTheyGetAnotherSource) {
  ASSERT_OK(Link());
  Shell();
  const UloRef<QNxFeature> copy = target->GetPart()->GetAllFeatures().front();
  // Puts the other part where the source stands, so that its faces lie where the shell expects
  // them, and edits the existing feature instead of making a new one.
  const auto exchange = [&](const Part& other) {
    const PromoteData::Occurrence place{assembly->GetAssembly(), Insert(other, {10, 0, 0})};
    return Link({{&other, place}}, target, targetPlace, E_Editing | E_Healing, copy);
  };
  Part thin, other;
  ASSERT_OK(thin->ProcessChangeRequest(RQxBaseCreateRequest::Block(thin->GetPart(), 4, 4, 0.1)));
  thin.Save();
  // The block is 0.1 thick, as much as the shell's floor. The exchange fails as a whole, and the
  // target keeps its old source and its shell.
  EXPECT_EQ(exchange(thin).Code(), 0xE04B633Cu) << "there is no room for the shell";
  ExpectVolumes(target, {3.004});

  for (int i = 0; i < 7; ++i) other->GetPart()->GetFragment()->TakeNodeId();  // so its faces have other names
  MakePlate(other);
  ASSERT_OK(exchange(other));
  ExpectVolumes(target, {3.004});
  // Cuts the top of the new source in two along the YZ plane. The point (1, 1, 1) is on the top
  // only at 10 mm, so this comes before the height changes.
  ASSERT_OK(Replay(other, {L"Create Split Feature | Split Method = Int 1 | Split Faces = ENTITYVect @1,1,1 | All Faces "
                           L"Index = Bool false | Split Tool = Int 1 | Origin Work Plane = String \"YZ Plane\" |; 60"}));
  ASSERT_OK(Edit(other, L"height", L"3 cm"));
  ASSERT_OK(Update());
  // The same 6.124 as with an uncut top, so both halves are open. Had one half stayed closed, its
  // wall would add to the volume.
  ExpectVolumes(target, {6.124});
  EXPECT_TRUE(LastFeature(target)->IsHealthy());
}

// Two blocks with one top. The other source has them, too, but begins with the other one.
TEST_F(LinkedParts, KeepWhatStandsOnOneOfTwoFlushBlocksWhenTheyGetAnotherSource) {
  const std::wstring left = L"0 0 6 0 6 6 0 6 0 0", right = L"6 0 10 0 10 6 6 6 6 0";
  // Just the first block's height has a name. In blocks "first" is the left one of 6 * 6, in
  // others the right one of 4 * 6.
  const auto makeBlocks = [&](Part& part, const std::wstring& first, const std::wstring& second) {
    ASSERT_OK(
        Replay(part, {L"RQxPolylineReq | Points = DoubleVect " + first + L" |; 10", L"NFxProfileCreateReq |; 11",
                      LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "first = 4 cm" | )"
                      LR"(Operation = Int 1 |; 12)",
                      LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
                      L"RQxPolylineReq | Points = DoubleVect " + second + L" |; 21", L"NFxProfileCreateReq |; 22",
                      LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "4 cm" | Operation = Int 3 | )"
                      LR"(Bodies = UloRefVect 13.2 |; 23)"}));
    part.Save();
  };
  Part blocks, others;
  makeBlocks(blocks, left, right);
  makeBlocks(others, right, left);
  const auto placeOf = [&](const Part& part) {
    return PromoteData::Occurrence{assembly->GetAssembly(), Insert(part, {0, 5, 0})};
  };
  ASSERT_OK(Link({{&blocks, placeOf(blocks)}}, target, targetPlace));
  const UloRef<QNxFeature> copy = LastFeature(target);
  // The point (8, 2, 4) lies over the right block, on the top that both share. The part stands at
  // the target's own place, so the coordinates are the same in both.
  ASSERT_OK(Replay(target, {LR"(Create Thicken Data | Thicken Face Count = IntVect 1 | Thicken Faces = ENTITYVect )"
                            LR"(@8,2,4 | Thicken Offset_1 = String "1 mm" | Thicken Operation = Int 1 | Thicken )"
                            LR"(Reverse = Bool false | Thicken Side = Int 0 | Thicken Auto Face Chain = Bool false | )"
                            LR"(Thicken Is Surf Body = Bool false |; 50)"}));
  ASSERT_OK(Link({{&others, placeOf(others)}}, target, targetPlace, E_Editing | E_Healing, copy));
  // 144 + 96 for the blocks, and 10 * 6 * 0.1 for the thickened top, which is one face while the
  // blocks are flush.
  ExpectVolumes(target, {240, 6});
  ASSERT_OK(Edit(others, L"first", L"6 cm"));
  ASSERT_OK(Update());
  // The right block rises to 4 * 6 * 6 = 144, the left one keeps 144. The top is now two faces,
  // and the thickening stays on the right one where it was picked: 4 * 6 * 0.1 = 2.4.
  ExpectVolumes(target, {288, 2.4});
}

TEST_F(LinkedParts, AreOfTheFoldedPartWhileItsFlatPatternIsShown) {
  ASSERT_OK(target->ProcessChangeRequest(RQxBaseCreateRequest::Block(target->GetPart(), 6, 4, 0.2)));
  ASSERT_OK(target->ProcessChangeRequest(new DYxFlatPatternCreateReq));
  // From here on the shown part must be another than the primary one, or the checks below would
  // look at the same bodies twice.
  if (target->GetPart() == target->GetPrimaryPart()) {
    ASSERT_OK(target->ProcessChangeRequest(new RQxSwitchRepresentationRequest));
  }
  // The shown part must keep its one plate of 6 * 4 * 0.2 = 4.8. The copy is looked for in the
  // primary part, as its last body.
  const auto expect = [&](double linked) {
    ExpectVolumes(target, {4.8});
    EXPECT_NEAR(MeasuresOf(target->GetPrimaryPart()->GetBodies().back()).volume, linked, 1e-6);
  };
  ExpectUndone(target, [&](KVxPartDoc*) { return Link(); });
  ASSERT_OK(Link());
  expect(16);
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  expect(48);
  ASSERT_TRUE(target->Undo());
  expect(16);
  ASSERT_OK(Update());
  expect(48);

  const UloRef<QNxFeature> copy = target->GetPrimaryPart()->GetAllFeatures().back();
  Part cube;
  ASSERT_OK(cube->ProcessChangeRequest(RQxBaseCreateRequest::Block(cube->GetPart(), 1, 1, 1)));
  cube.Save();
  const PromoteData::Occurrence cubePlace{assembly->GetAssembly(), Insert(cube, {30, 0, 0})};
  ASSERT_OK(Link({{&cube, cubePlace}}, target, targetPlace, E_Editing | E_Healing, copy));
  expect(1);
  // Undoing the exchange gives back both the old body and the old source.
  ASSERT_TRUE(target->Undo());
  expect(48);
  PromoteData block(target->GetPart());
  block.SetFeature(copy);
  block.AddBody(Block(2, 1, 1));
  // Giving the feature a block of its own ends the link: the source changes to 2 cm, and the
  // volume remains 2 * 1 * 1.
  ASSERT_OK(target->ProcessChangeRequest(new RQxRedefineBaseRequest(&block, nullptr)));
  ASSERT_OK(SetHeight(L"2 cm"));
  ASSERT_OK(Update());
  expect(2);
  // The update changed nothing in the target, so this takes back the new block, and the link is
  // there again. The 32 at the end depends on it.
  ASSERT_TRUE(target->Undo());

  target.Save();
  assembly.Save();
  assembly.Close();
  target.Close();
  target.Open();
  assembly.Open();
  ASSERT_OK(Update());
  // After opening, the folded part is the shown one, so both bodies are seen at once: the plate
  // and the copy of 4 * 4 * 2.
  ASSERT_EQ(target->GetPart(), target->GetPrimaryPart());
  ExpectVolumes(target, {4.8, 32});
}

TEST_F(LinkedParts, AnEditCanTakeAnotherSource) {
  Part cube;
  ASSERT_OK(cube->ProcessChangeRequest(RQxBaseCreateRequest::Block(cube->GetPart(), 1, 1, 1)));
  cube.Save();
  const PromoteData::Occurrence cubePlace{assembly->GetAssembly(), Insert(cube, {30, 0, 0})};
  ASSERT_OK(Link({{&source, sourcePlace}}, target, targetPlace, E_AsComposite | E_AlwaysComposite));
  const UloRef<QNxFeature> copy = LastFeature(target);
  // Without E_Healing the edit adds the cube to the plate, 16 + 1. With it, the next edit replaces
  // both by the cube alone, and the height of the plate no longer matters.
  ASSERT_OK(Link({{&cube, cubePlace}}, target, targetPlace, E_Editing, copy));
  ExpectVolumes(target, {17});
  ASSERT_OK(Link({{&cube, cubePlace}}, target, targetPlace, E_Editing | E_Healing, copy));
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {1});
  ASSERT_TRUE(target->Undo());  // the update had nothing to do
  ASSERT_OK(Update());
  // The undone edit leaves both sources linked, and the plate has 3 cm by now: 48 + 1.
  ExpectVolumes(target, {49});
}

TEST_F(LinkedParts, EndWhenTheFeatureGetsAnotherBody) {
  ASSERT_OK(Link());
  const UloRef<QNxFeature> copy = LastFeature(target);
  PromoteData top(target->GetPart());
  top.AddFace(FaceAt(BodyOf(target), {10, -5, 1}));
  // A face can't be taken from a linked copy; the request is refused with this code.
  EXPECT_EQ(target->ProcessChangeRequest(new RQxRemoveEntitiesCmdRequest(&top, copy)).Code(), 0xE04B63D7u);
  // Gives the feature a body without a source. The data are built from the document passed in, as
  // ExpectUndone calls this with its own argument.
  const auto redefine = [&](KVxPartDoc* document) {
    PromoteData data(document->GetPart());
    data.SetFeature(copy);
    data.AddBody(Block(1, 1, 1));
    return document->ProcessChangeRequest(new RQxRedefineBaseRequest(&data, nullptr));
  };
  // Undone, the redefinition must leave the link working, which the 48 shows. Done for good, it
  // ends the link, and the block keeps its volume of 1 when the source changes.
  ExpectUndone(target, redefine);
  ASSERT_OK(SetHeight(L"3 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {48});
  ASSERT_OK(redefine(target));
  ASSERT_OK(SetHeight(L"2 cm"));
  ASSERT_OK(Update());
  ExpectVolumes(target, {1});
}

TEST_F(LinkedParts, TellThatOneOfTheirFacesIsGone) {
  Part cube;
  ASSERT_OK(cube->ProcessChangeRequest(RQxBaseCreateRequest::Block(cube->GetPart(), 1, 1, 1)));
  cube.Save();
  const PromoteData::Occurrence cubePlace{assembly->GetAssembly(), Insert(cube, {30, 0, 0})};
  PromoteData data(target->GetPart());
  data.SetTargetOccurrence(targetPlace);
  AddSource(data, BodyOf(cube), cubePlace);
  // The cube is centred on the origin, so its top is at z = 0.5 and its side at x = 0.5. The top
  // is kept to be removed from the cube below.
  const ZOxFACE top = FaceAt(BodyOf(cube), {0, 0, 0.5});
  data.AddFace(top);
  data.AddFace(FaceAt(BodyOf(cube), {0.5, 0, 0}));
  ASSERT_OK(Link(target, data));
  const UloRef<QNxBody> copy = target->GetPart()->GetBodies().back();

  PromoteData gone(cube->GetPart());
  gone.AddFace(top);
  ASSERT_OK(cube->ProcessChangeRequest(new RQxRemoveEntitiesCmdRequest(&gone, LastFeature(cube))));
  ASSERT_OK(Update());
  // Of the two copied faces of 1 * 1 one is left. The feature still gives a result but is marked
  // as not healthy, until the face is back and an update has run.
  EXPECT_NEAR(MeasuresOf(copy).area, 1, 1e-6);
  EXPECT_FALSE(LastFeature(target)->IsHealthy());
  ASSERT_TRUE(cube->Undo());
  ASSERT_OK(Update());
  EXPECT_NEAR(MeasuresOf(copy).area, 2, 1e-6);
  EXPECT_TRUE(LastFeature(target)->IsHealthy());
}

TEST_F(LinkedParts, ForgetASourceThatIsGone) {
  using Lose = HWxResult (*)(const Part& cube, const UloRef<QNxComponentInstance>& instance);
  // Three ways to lose the cube: its feature is suppressed, its instance is deleted from the
  // assembly, or it loses a face. The first two need a transaction here; the third is a request.
  const Lose ways[] = {[](const Part& cube, const UloRef<QNxComponentInstance>&) {
                         UloTransaction suppress(L"Suppress");
                         HWX_TRY(QNxFeatureUtil::SuppressFeatures({LastFeature(cube)}));
                         (void)cube->GetPart()->UpdateComponent(false, nullptr);
                         suppress.Commit();
                         return HWxResult();
                       },
                       [](const Part&, const UloRef<QNxComponentInstance>& instance) {
                         UloTransaction takeOut(L"Take out");
                         Ulo::Delete(instance);
                         takeOut.Commit();
                         return HWxResult();
                       },
                       [](const Part& cube, const UloRef<QNxComponentInstance>&) {  // it is no solid any more
                         PromoteData top(cube->GetPart());
                         top.AddFace(FaceAt(BodyOf(cube), {0, 0, 0.5}));
                         return cube->ProcessChangeRequest(new RQxRemoveEntitiesCmdRequest(&top, LastFeature(cube)));
                       }};
  for (const Lose lose : ways) {
    Part cube;
    ASSERT_OK(cube->ProcessChangeRequest(RQxBaseCreateRequest::Block(cube->GetPart(), 1, 1, 1)));
    cube.Save();
    const PromoteData::Occurrence cubePlace{assembly->GetAssembly(), Insert(cube, {30, 0, 0})};
    // Sets back the 3 cm that the round before left behind, so that the sum is 1 + 16 again.
    ASSERT_OK(SetHeight(L"1 cm"));
    ASSERT_OK(Link({{&cube, cubePlace}, {&source, sourcePlace}}, target, targetPlace));
    const UloRef<QNxFeature> copy = LastFeature(target);
    // The target gathers a feature with each round, so the body is taken from this feature and not
    // from the part's list.
    const UloRef<QNxBody> body = copy->State<QNxBody>(QNxBase::kResult);
    EXPECT_NEAR(MeasuresOf(body).volume, 17, 1e-6);
    ASSERT_OK(lose(cube, assembly->GetAssembly()->FindInstance(cubePlace.path)));
    ASSERT_OK(Update());
    EXPECT_FALSE(copy->IsHealthy());
    // Drops the lost cube from the feature. It is healthy again and still follows the plate, whose
    // 48 is then the whole volume.
    ASSERT_OK(target->ProcessChangeRequest(new RQxRemoveSickReferencesRequest(copy)));
    EXPECT_TRUE(copy->IsHealthy());
    ASSERT_OK(SetHeight(L"3 cm"));
    ASSERT_OK(Update());
    EXPECT_NEAR(MeasuresOf(body).volume, 48, 1e-6);
  }
}

TEST_F(LinkedParts, ComeToRestWhenEachFollowsTheOther) {
  ASSERT_OK(Link());
  // The plate is there a second time, 3 further on. Joined with the copy of its copy it would grow with each update.
  const PromoteData::Occurrence again{assembly->GetAssembly(), Insert(source, {13, 0, 0})};
  // The target's copy at x = 10 goes back into the source as seen from x = 13, so it lands 3 to
  // the left of the plate.
  ASSERT_OK(Link(target, targetPlace, source, again));
  const UloRef<QNxPart> part = source->GetPart();
  CombineData joined(part);
  joined.SetBlankBody(part->GetBodies()[0]);
  joined.SetToolBodies({part->GetBodies()[1]});
  ASSERT_OK(source->ProcessChangeRequest(new RQxCombineCreateRequest(&joined)));
  for (int i = 0; i < 2; ++i) {
    ASSERT_OK(Update());
    // Joined, they reach from x = -5 to 2: 7 * 4 * 1 = 28. The target stays at 16, so it follows
    // the plate as it was before the joining, and a second update changes nothing.
    EXPECT_NEAR(MeasuresOf(BodyOf(source)).volume, 28, 1e-6);
    EXPECT_NEAR(MeasuresOf(BodyOf(target)).volume, 16, 1e-6);
  }
}

TEST_F(LinkedParts, RefuseToFollowThemselves) {
  // The source part is giver and receiver at once. The two places differ, so it is not equal
  // places that cause the refusal.
  EXPECT_EQ(Link(source, targetPlace, source, sourcePlace).Code(), 0xE04B63DCu);
}

TEST_F(LinkedParts, RefuseABodyThatIsInNoPart) {
  PromoteData data(target->GetPart());
  data.SetTargetOccurrence(targetPlace);
  data.AddBody(Block(1, 1, 1));
  // The block was never put in a part, so there is a place but no body to follow. The request
  // fails instead of making a copy without a link.
  data.AddBodyOccurrence(nullptr, sourcePlace);
  EXPECT_EQ(Link(target, data).Code(), 0xE04B633Cu);
}
