/*
 * Drives the requests that promote, stitch, redefine and remove bodies and faces, and those that
 * group features under an imported file. Small helpers fill a PromoteData and hand it to a
 * request, and the tests compare volumes, areas, colours, result codes and the printed tree with
 * values worked out from simple blocks. Many tests first run a change through ExpectUndone, which
 * leaves the part as it was, and then through ExpectReplays, whose result the checks after it
 * measure. Points pick faces, so they depend on blocks being centred on their origin. The struct
 * near the end makes random requests of the same kinds.
 */
#include "Request/Promote/PromoteRequest.h"

#include <filesystem>
#include <fstream>

#include "Main/EditModes/SolidEditReq.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/Delete/DeleteFaceRequest.h"
#include "Request/Promote/ImportFileObjectReq.h"
#include "Request/Promote/RedefineBaseReq.h"
#include "Request/Promote/RemoveEntitiesReq.h"
#include "Request/SolidEditOffsetReq.h"
#include "Request/VarekFreeformRequest.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/ev/EVxNodes.h"
#include "others/wv/KVxSRERequestUtil.h"
#include "others/xt/XTxFFColorUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/Family.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "yl/YLxCommandCtx.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/cut/Operations.h"

namespace {
using enum PromoteData::EOption;
using Points = std::vector<WrgPoint3d>;

// Lengths are in centimetres and the block is centred: it reaches from -2 to 2, -1.5 to 1.5 and -1
// to 1. Its step number 10 leads to the body that kShell names as 11.3, so the two lines have to
// be replayed in this order.
const wchar_t kBlock[] = LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 3 2 |; 10)";
const wchar_t kShell[] =
    LR"(Create Shell | Thickness = String "1 mm" | Type = Int 0 | Blank bodies = UloRefVect 11.3)"
    LR"( | RemovedFaces = ENTITYVect @0,0,1 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 20)";

HWxResult AddBlock(KVxPartDoc* document, double x, double y, double z, const WrgPoint3d& at = {}) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), x, y, z, at));
}

HWxResult ShowFlatPattern(KVxPartDoc* document) {
  HWX_TRY(document->ProcessChangeRequest(new DYxFlatPatternCreateReq));
  return document->ProcessChangeRequest(new RQxSwitchRepresentationRequest);
}

// Both helpers take the end of a list, so the part must have a feature or a body already. What
// they return changes as soon as a request appends another one.
UloRef<QNxFeature> LastFeature(KVxPartDoc* document) { return document->GetPart()->GetAllFeatures().back(); }
UloRef<QNxBody> LastBody(KVxPartDoc* document) { return document->GetPart()->GetBodies().back(); }

HWxResult Promote(KVxPartDoc* document, PromoteData& data) {
  // The flag stays in the caller's data, so a PromoteData that is used for a second call still has
  // it.
  data.Set(E_Promote);
  // The request wants this choice as an argument of its own beside the data, so it is read back
  // from the options to keep the two in agreement.
  const bool alwaysComposite = data.Is(E_AlwaysComposite);
  return document->ProcessChangeRequest(
      new RQxPromoteOrStitchCmdRequest(&data, data.GetCollector(), false, alwaysComposite));
}

// Faces of the first body that there is, at these points
HWxResult PromoteFaces(KVxPartDoc* document, const Points& points, std::uint32_t options = 0,
                       std::uint32_t without = 0) {
  const std::vector<UloRef<QNxBody>> bodies = document->GetPart()->GetBodies();
  // The result is dereferenced without a check, so the part needs at least one body that is
  // present. Bodies that a later feature has used up are passed over.
  const UloRef<QNxBody> body = *std::ranges::find_if(bodies, [](const auto& one) { return !!one->Present(); });
  PromoteData data(document->GetPart());
  // Originals are kept unless the caller says otherwise. The options in without are cleared last,
  // so they win over this default too.
  data.Set(options | E_KeepOriginal);
  data.Set(without, false);
  data.AddQNxBodyTransf(body, {});
  // The points are in the coordinates of the untransformed body, and each has to lie on one of its
  // faces.
  for (const WrgPoint3d& point : points) data.AddFace(FaceAt(body, point));
  return Promote(document, data);
}

// Of a rectangle of 12 and a triangle of 6, which go
HWxResult MakeComposite(KVxPartDoc* document) {
  // The triangle lies 5 above the rectangle, so the two don't touch and only a composite can hold
  // them as one body.
  const Points rectangle{{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {0, 3, 0}}, triangle{{0, 0, 5}, {4, 0, 5}, {0, 3, 5}};
  for (const Points& corners : {rectangle, triangle}) {
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(document->GetPart(), corners)));
  }
  PromoteData data(document->GetPart());
  data.Set(E_AsComposite);
  // This takes every body of the part, so the part should be empty before the call. E_KeepOriginal
  // isn't set, and the polygons are used up.
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) data.AddQNxBodyTransf(body, {});
  return Promote(document, data);
}

// Areas of the surfaces that were made
std::vector<double> Areas(KVxPartDoc* document) {
  std::vector<double> areas;
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    // Solids and bodies that were used up don't count. The order is that of the part's bodies, and
    // ExpectAreas compares by position.
    if (body->GetType() == OWx::eSurface && body->Present()) areas.push_back(MeasuresOf(body).area);
  }
  return areas;
}
void ExpectAreas(KVxPartDoc* document, const std::vector<double>& expected) {
  const std::vector<double> areas = Areas(document);
  // The sizes must agree before the loop, since it uses one index for both lists.
  ASSERT_EQ(areas.size(), expected.size());
  for (std::size_t i = 0; i < areas.size(); ++i) EXPECT_NEAR(areas[i], expected[i], 1e-6);
}

// Gives the feature a free body, which carries no transform and so is taken where it lies. A
// redefinition with E_CrossPart needs a placed body instead, and the tests build that data
// themselves.
HWxResult Redefine(KVxPartDoc* document, const UloRef<QNxFeature>& feature, const ZOxBODY& body) {
  PromoteData data(document->GetPart());
  data.SetFeature(feature);
  data.AddBody(body);
  return document->ProcessChangeRequest(new RQxRedefineBaseRequest(&data, nullptr));
}
HWxResult Remove(KVxPartDoc* document, const UloRef<QNxFeature>& feature, const std::vector<ZOxFACE>& faces) {
  PromoteData data(document->GetPart());
  // Only faces go into the data. The feature that has to give them up is a separate argument, and
  // the request refuses a face that isn't one of its own.
  for (const ZOxFACE& face : faces) data.AddFace(face);
  return document->ProcessChangeRequest(new RQxRemoveEntitiesCmdRequest(&data, feature));
}
}  // namespace

// The block's faces measure 12, 6 and 8 in pairs. Top and two sides meet at edges and make one
// surface of 12 + 6 + 8 = 26. Top and bottom don't touch and make two of 12, or one of 24 as a
// composite. All six give 52, and E_AsSurface makes them count as a surface although they close.
TEST(Promote, TakesFacesAsSurfacesThatHangTogether) {
  const struct {
    Points points;
    std::uint32_t options;
    std::vector<double> areas;
  } cases[] = {
      {{{0, 0, 1}, {2, 0, 0}, {0, 1.5, 0}}, 0, {26}},
      {{{0, 0, 1}, {0, 0, -1}}, 0, {12, 12}},
      {{{0, 0, 1}, {0, 0, -1}}, E_AsComposite, {24}},
      {{{0, 0, 1}, {0, 0, -1}, {2, 0, 0}, {-2, 0, 0}, {0, 1.5, 0}, {0, -1.5, 0}}, E_AsSurface, {52}},
  };
  for (const auto& test : cases) {
    Part part;
    ASSERT_OK(AddBlock(part, 4, 3, 2));
    const auto run = [&](KVxPartDoc* document) { return PromoteFaces(document, test.points, test.options); };
    ExpectUndone(part, run);
    ExpectReplays(part, run);
    ExpectAreas(part, test.areas);
    ExpectStored(part);
  }
}

// The tower reaches from z = 1 to 4 and stands on the top of the block. Joined they make one solid
// of 24 + 3 = 27, and with E_AsMultiSolids two of 24 and 3. The collector is empty afterwards
// either way, because E_KeepOriginal isn't set.
TEST(Promote, JoinsSolidsOfACollectorOrLeavesThemApart) {
  for (const bool apart : {false, true}) {
    Part part;
    const UloRef<OYxCollector> collector = part->AddConstructionGroup({});
    ASSERT_TRUE(collector);
    ZOxBODY tower;
    ASSERT_OK(zox::make_cuboid(1, 1, 3, tower, {0, 0, 2.5}));
    PromoteData data(part->GetPart());
    data.SetCollector(collector);
    data.Set(E_AsMultiSolids, apart);
    for (const ZOxBODY& body : {Block(4, 3, 2), tower}) {
      OYxRef added;
      ASSERT_OK(collector->AddGeometry(body, added));
      // The collector gives out a reference for each body, and the request finds the geometry
      // again through it, not through the ZOxBODY.
      data.AddOYRef(added);
    }
    ASSERT_OK(Promote(part, data));
    ExpectVolumes(part, apart ? std::vector<double>{24, 3} : std::vector<double>{27});
    EXPECT_TRUE(collector->IsCollectorEmpty());
  }
}

TEST(Promote, ABodyKeepsTheColoursThatItHasInItsCollector) {
  const auto color = [](const ZOxFACE& face, const wchar_t* name) {
    FFColorInfo* info = nullptr;
    FFColorInfo::make(E_FaceColor, name, info);
    // The temporary pointer owns the info and frees it at the end of this statement, after the
    // colour has been attached.
    XTxFFColorUtil::AttachFFColorAttrib(face, std::unique_ptr<FFColorInfo>(info).get(), {}, false);
  };
  Part part;
  AddStyles(part);
  const UloRef<OYxCollector> collector = part->AddConstructionGroup({});
  const ZOxBODY block = Block(4, 3, 2);
  // One face has a colour of its own, one asks for that of the group, one for that of the body,
  // and three say nothing.
  color(FaceAt(block, {0, 0, 1}), L"Green");
  color(FaceAt(block, {0, 0, -1}), L"As Group");
  color(FaceAt(block, {2, 0, 0}), L"As Body");
  OYxRef added;
  ASSERT_OK(collector->AddGeometry(block, added));
  const auto show = [&] {
    PromoteData data(part->GetPart());
    // The body must stay in the collector, since each call of show promotes the same reference
    // again and looks at the newest body.
    data.Set(E_KeepOriginal);
    data.AddOYRef(added);
    EXPECT_OK(Promote(part, data));
    return ShownColors(part, LastBody(part));
  };
  // Neither the group nor the solids have a colour yet, so only the green face shows one.
  EXPECT_EQ(show(), "- 5, Green 1");
  collector->SetColor(OYxCollector::kGroupColor, L"Red");
  // A body without a colour falls back to that of its group, so the face marked As Body and the
  // three unmarked ones turn red as well.
  EXPECT_EQ(show(), "Green 1, Red 5");
  collector->SetColor(OYxCollector::kSolidColor, L"Blue");
  // Now the solid colour covers the unmarked faces and the one marked As Body, 3 + 1 = 4, and only
  // the face marked As Group stays red.
  EXPECT_EQ(show(), "Blue 4, Green 1, Red 1");
  collector->SetColor(OYxCollector::kGroupColor, L"As Construction");
  // The group passes the question on and gets no colour from above, which leaves the one face that
  // asks it without any.
  EXPECT_EQ(show(), "- 1, Blue 4, Green 1");
}

TEST(Promote, ASurfaceNamesAndColoursItsNewCollector) {
  Part part;
  AddStyles(part);
  ASSERT_OK(
      part->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(part->GetPart(), {{0, 0, 0}, {4, 0, 0}, {0, 3, 0}})));
  ASSERT_OK(ColorFeature(part, LastFeature(part), L"Red"));
  const auto run = [](KVxPartDoc* document) {
    PromoteData data(document->GetPart());
    // The surface goes into a collector instead of a new feature. None is named in the data, so
    // the request has to make one.
    data.Set(E_ToCE);
    data.AddQNxBodyTransf(LastBody(document), {});
    return Promote(document, data);
  };
  ExpectUndone(part, run);
  ASSERT_OK(run(part));
  std::vector<UloRef<OYxCollector>> collectors;
  part->GetExplicitEnvrInstanceNode()->GetCollectors(collectors);
  ASSERT_EQ(collectors.size(), 1u) << "no empty one beside it";
  EXPECT_NE(ShownTree(part).find("Base Surface1"), std::string::npos);
  EXPECT_EQ(collectors.back()->GetBrowserLabel(), L"Base Surface1");
  EXPECT_EQ(collectors.back()->GetColor(OYxCollector::kGroupColor), L"Red");
  // The polygon was the only feature, and its surface has moved out, so the part has none left.
  EXPECT_TRUE(part->GetPart()->GetAllFeatures().empty());
  ExpectStored(part);
}

// The composite has 12 + 6 = 18 and is the only feature, because both polygons went into it.
// Taking the rectangle out again at (2, 1, 0) leaves the triangle of 6.
TEST(Promote, ACompositeTakesTheOriginalsAndCanLoseThemAgain) {
  Part part;
  ASSERT_OK(MakeComposite(part));
  ExpectAreas(part, {18});
  EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), 1u);
  ASSERT_OK(Remove(part, LastFeature(part), {FaceAt(LastBody(part), {2, 1, 0})}));
  ExpectAreas(part, {6});
}

TEST(Promote, AFaceLeavesTheCompositeThatHadIt) {
  Part part;
  ASSERT_OK(MakeComposite(part));
  // E_KeepOriginal is the option to leave out here, so the rectangle is moved and not copied. The
  // composite keeps 6, and the new surface of 12 comes after it in the list.
  const auto run = [](KVxPartDoc* document) { return PromoteFaces(document, {{2, 1, 0}}, 0, E_KeepOriginal); };
  ExpectUndone(part, run);
  ExpectReplays(part, run);
  ExpectAreas(part, {6, 12});
}

// The tower reaches from z = -1 to 2 and overlaps the block, so only its upper part of 1 adds to
// the volume: 24 + 1 = 25. Without its five visible faces the solid closes again to the plain
// block of 24 with an area of 52. Without the top face around it nothing closes: of 52 + 4 = 56
// the face of 12 - 1 = 11 goes, and an open surface of 45 is left.
TEST(Promote, AJoinedSolidLosesWhatItShowsOfAMember) {
  const struct {
    Points faces;
    double volume, area;
  } cases[] = {
      {{{0, 0, 2}, {0.5, 0, 1.5}, {-0.5, 0, 1.5}, {0, 0.5, 1.5}, {0, -0.5, 1.5}}, 24, 52},  // the tower
      {{{1.5, 1, 1}}, 0, 45},                                                               // the face around it
  };
  for (const auto& test : cases) {
    Part part;
    PromoteData data(part->GetPart());
    ZOxBODY tower;
    ASSERT_OK(zox::make_cuboid(1, 1, 3, tower, {0, 0, 0.5}));
    data.AddBody(Block(4, 3, 2));
    data.AddBody(tower);
    ASSERT_OK(Promote(part, data));
    ExpectVolumes(part, {25});
    const auto run = [&](KVxPartDoc* document) {
      std::vector<ZOxFACE> faces;
      // The faces are looked up in the document that is passed in, because a face of another run
      // means nothing to this one.
      for (const WrgPoint3d& point : test.faces) faces.push_back(FaceAt(LastBody(document), point));
      return Remove(document, LastFeature(document), faces);
    };
    ExpectReplays(part, run);
    ExpectVolumes(part, {test.volume});
    EXPECT_NEAR(MeasuresOf(LastBody(part)).area, test.area, 1e-6);
  }
}

TEST(Promote, AJoinedSolidIsEditedInPlaceAsOne) {
  ZOxBODY tower;
  ASSERT_OK(zox::make_cuboid(1, 1, 3, tower, {0, 0, 2.5}));
  // The first argument is the tool and the second the body that is changed. The tool is longer
  // than the tower, so the hole of 0.5 x 0.5 goes right through.
  ASSERT_OK(zox::subtract(Block(0.5, 0.5, 9), tower));
  for (const bool isComposite : {false, true}) {
    Part part;
    PromoteData data(part->GetPart());
    data.Set(E_AsComposite, isComposite);
    data.AddBody(Block(4, 3, 2));
    data.AddBody(tower);
    ASSERT_OK(Promote(part, data));
    const HWxResult entered = part->ProcessChangeRequest(new KVxSolidEditRequest(LastFeature(part)));
    // A composite can't be entered as a solid and gives this code. The joined solid gives 0 and
    // goes on to the edit below.
    EXPECT_EQ(entered.Code(), isComposite ? 0xE04B5DFF : 0);
    if (isComposite) continue;
    ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
      HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditRequest(LastFeature(document))));
      QNxThickenPreviewPacket packet;
      // Moves the side at x = 2 outwards by 1, so the block becomes 5 x 3 x 2 = 30.
      packet.SetFaceOffsetPairList({{{FaceAt(LastBody(document), {2, 0, 0})}, 1}});
      HWX_TRY(document->ProcessChangeRequest(new KVxSolidEditOffsetReq(&packet)));
      std::vector<ZOxENTITY> hole;
      // Four walls of the hole, and its bottom at z = 1, which is the part of the block's top that
      // shows through the tower. They are picked after the offset, from the body as it is by then.
      for (const WrgPoint3d& wall : Points{{0.25, 0, 3}, {-0.25, 0, 3}, {0, 0.25, 3}, {0, -0.25, 3}, {0, 0, 1}}) {
        hole.push_back(FaceAt(LastBody(document), wall));
      }
      HWX_TRY(document->ProcessChangeRequest(new KVxDeleteFaceRequest(hole)));
      return document->ProcessChangeRequest(new KVxEndSolidEditRequest);
    });
    // The block has 30 after the offset and the tower its full 3 without the hole.
    ExpectVolumes(part, {33});
  }
}

TEST(Promote, AFeatureIsNotUsedUpByItself) {
  Part part;
  PromoteData data(part->GetPart());
  data.Set(E_AsComposite | E_AlwaysComposite);
  data.AddBody(Block(4, 3, 2));
  ASSERT_OK(Promote(part, data));
  PromoteData again(part->GetPart());
  again.Set(E_AsComposite | E_Editing);
  again.SetFeature(LastFeature(part));
  // The feature is given its own body, moved by 10, while it is being edited. The body must not be
  // used up as an original would be: 24 stay in place and 24 come beside them, which makes one
  // body of 48.
  again.AddQNxBodyTransf(LastBody(part), WrgMatrix3d::translation({10, 0, 0}));
  ASSERT_OK(Promote(part, again));
  ExpectVolumes(part, {48});
}

// The polygon is made after the block, so the block can't take its body when it is edited. The
// refusal must not depend on E_KeepOriginal, and it leaves the shell with 3.784 and the surface
// without a volume.
TEST(Promote, LaterFeaturesRefuseABodyWhetherItsOriginalGoesOrNot) {
  for (const std::uint32_t option : {0u, std::uint32_t{E_KeepOriginal}}) {
    Part part;
    ASSERT_OK(Replay(part, {kBlock, kShell}));
    ASSERT_OK(
        part->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(part->GetPart(), {{0, 0, 9}, {4, 0, 9}, {0, 3, 9}})));
    PromoteData data(part->GetPart());
    data.Set(E_Editing | option);
    // The first feature is the block, and the shell and the polygon come after it.
    data.SetFeature(part->GetPart()->GetAllFeatures().front());
    data.AddQNxBodyTransf(LastBody(part), {});
    EXPECT_EQ(Promote(part, data).Code(), 0xE04B633Cu);
    ExpectVolumes(part, {3.784, 0});
  }
}

// A block of an imported file becomes a surface that can't be split any more: the half that it is made of is gone then.
TEST(Promote, AFeatureCannotTakeWhatIsBuiltOnIt) {
  Part part;
  ASSERT_OK(Replay(part, {kBlock,
                          LR"(Create Split Feature | Split Method = Int 3 | Split Tool = Int 1)"
                          LR"( | Origin Work Plane = String "YZ Plane" | Blank Body = UloRef 11.3 |; 20)"}));
  const UloRef<QNxFeature> block = part->GetPart()->GetAllFeatures().front();
  ASSERT_OK(part->ProcessChangeRequest(new SRExMakeIFORequest({block}, L"a.stp", nullptr, false)));
  ExpectUndone(part, [&](KVxPartDoc* document) {
    PromoteData data(document->GetPart());
    data.Set(E_Editing);
    data.SetFeature(block);
    data.AddQNxBodyTransf(LastBody(document), WrgMatrix3d::translation({9, 0, 0}));
    // The split runs along x = 0, and this point lies on top of the half with negative x.
    data.AddFace(FaceAt(LastBody(document), {-1, 0, 1}));
    const HWxResult done = Promote(document, data);
    EXPECT_EQ(done.Code(), 0xE04B633Cu);
    return done;
  });
}

TEST(Promote, BringsBodiesOfOtherPartsToTheirPlace) {
  Part source, part;
  ASSERT_OK(AddBlock(source, 4, 3, 2));
  PromoteData data(part->GetPart());
  // E_CrossPart goes with a body of another document, which needs a transform to say where it lies
  // in this one. The block arrives with its centre at x = 10, and with E_KeepOriginal the source
  // still has its 24.
  data.Set(E_CrossPart | E_KeepOriginal);
  data.AddQNxBodyTransf(source->GetPart()->GetBodies().front(), WrgMatrix3d::translation({10, 0, 0}));
  ASSERT_OK(Promote(part, data));
  ExpectVolumes(part, {24});
  EXPECT_TRUE(MeasuresOf(LastBody(part)).centre.isEqualTo({10, 0, 0}));
  ExpectVolumes(source, {24});
}

TEST(Promote, TheMembersOfAPartFamilyHaveIt) {
  Part part;
  ASSERT_OK(MakeComposite(part));
  const UloRef<QNxDeselTable> table = MakeFamily(part, {L"Short", L"Long"});
  YLxPartDeselUtil::SetEditScope(1, false);
  // The scope is reset below for the tests that follow, so a failure here is only noted and
  // doesn't end the test.
  EXPECT_OK(Remove(part, LastFeature(part), {FaceAt(LastBody(part), {2, 1, 0})}));
  YLxPartDeselUtil::SetEditScope(0, false);
  // The removal was made with scope 1, and the table has got a column for it.
  EXPECT_EQ(table->GetColumnCount(), 1u);
}

TEST(Promote, BringsTheColoursOfOtherParts) {
  Part source, part;
  AddStyles(source);
  ASSERT_OK(AddBlock(source, 4, 3, 2));
  ASSERT_OK(ColorFeature(source, LastFeature(source), L"Green"));
  ASSERT_OK(ColorFeature(source, LastFeature(source), L"Red", {FaceAt(LastBody(source), {0, 0, 1})}));
  // The body is taken before the flat pattern exists and used in both rounds, so the second asks
  // for the folded body while the source shows something else.
  const UloRef<QNxBody> body = LastBody(source);
  for (const bool isFlat : {false, true}) {
    if (isFlat) {
      ASSERT_OK(ShowFlatPattern(source));
    }
    PromoteData data(part->GetPart());
    data.Set(E_CrossPart | E_KeepOriginal);
    data.AddQNxBodyTransf(body, {});
    ASSERT_OK(Promote(part, data));
    // The colour of the feature covers five faces, and the top keeps the one that it was given
    // itself.
    EXPECT_EQ(ShownColors(part, LastBody(part)), "Green 5, Red 1");
  }
}

TEST(Promote, StitchesSurfacesOfACollectorAndTellsWhatStaysOpen) {
  // Floor and wall share an edge of length 4 if the gap is 0, and nothing stays open. With a gap
  // of 0.01 they still become one body, but the edge on each side of the gap is reported, which
  // makes 2.
  for (const auto& [gap, open] : {std::pair(0., 0u), std::pair(0.01, 2u)}) {
    Part source, part;
    const UloRef<OYxCollector> collector = part->AddConstructionGroup({});
    const Points floor{{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}},
        wall{{0, -gap, 0}, {4, -gap, 0}, {4, -gap, 4}, {0, -gap, 4}};
    for (const Points& corners : {floor, wall}) {
      OYxRef added;
      ASSERT_OK(source->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(source->GetPart(), corners)));
      // The source part only serves to make the polygons. The collector of the other part gets
      // their geometry.
      ASSERT_OK(collector->AddGeometry(LastBody(source)->GetModelerBody(), added));
    }
    // Holds the request beyond the call that processes it, since the edges are asked for at the
    // end of the test.
    SmartPtr<RQxPromoteOrStitchCmdRequest> request;
    std::vector<OYxRef> all;
    ExpectUndone(part, [&](KVxPartDoc* document) {
      PromoteData data(document->GetPart());
      data.Set(E_Stitch);
      collector->GetAllGeometries(all);
      for (const OYxRef& surface : all) data.AddOYRef(surface);
      request = new RQxPromoteOrStitchCmdRequest(&data, collector, false, false);
      const HWxResult done = document->ProcessChangeRequest(request);
      // The list is read again inside the run, because afterwards the undo has put the two
      // separate surfaces back. It is emptied first, so that only the stitched result is counted.
      all.clear();
      collector->GetAllGeometries(all);
      return done;
    });
    ASSERT_EQ(all.size(), 1u);
    EXPECT_EQ(request->GetBadUnstitchableEdges().size(), open);
  }
}

// The same data is refused three times: while it is empty, when a solid is to be stitched, and
// when a reference leads to nothing. The solid from the second case is still in it in the third,
// so one dead reference is enough to refuse the whole request.
TEST(Promote, RefusesWhatGivesNothing) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  PromoteData data(part->GetPart());
  EXPECT_EQ(Promote(part, data).Code(), 0xE04B633Cu);
  data.Set(E_Stitch);
  data.AddQNxBodyTransf(LastBody(part), {});
  EXPECT_EQ(Promote(part, data).Code(), 0xE04B633Cu);
  data.Set(E_Stitch, false);
  data.AddOYRef(OYxRef(OYxRef::E_Solid, 1, part->AddConstructionGroup({})));  // gone since
  EXPECT_EQ(Promote(part, data).Code(), 0xE04B633Cu);
}

TEST(Promote, RefusesALineThatHasLessThanItSays) {
  const std::wstring head =
      L"Create Promote | IsConfirmed = Bool false | EditingFeat = Bool false | KeepOriginal = Bool true"
      L" | DoStitch = Bool false | DoPromote = Bool true | Feature = UloRef null | Collector = UloRef null";
  const std::wstring body =
      L" | SolidQNxBodies = UloRefVect 11.3 | SolidTransform0 = DoubleVect 1 0 0 0 0 1 0 0 0 0 1 5 0 0 0 1";
  const std::wstring one = head + L" | SolidTransformSize = Int 1" + body;
  // Each line breaks its word in one place. It announces two transforms and has one, counts a
  // solid whose references don't fit, promotes faces without naming any, or names a face at (9, 9,
  // 9), where the block has none.
  ExpectRefused({kBlock},
                {{head + L" | SolidTransformSize = Int 2" + body + L" |; 100", 0xE04B633C},
                 {one + L" | NumSolids = Int 1 | NumSurfs = Int 0 | ERefsAsIntVect = IntVect 0 |; 100", 0xE04B633C},
                 {one + L" | PromoteFaces = Bool true |; 100", 0xE04BF030},
                 {one + L" | PromoteFaces = Bool true | FaceIds = ENTITYVect @9,9,9 |; 100", 0xE00D0150}});
}

// The surface was taken from the block's top with the original kept, so it depends on the block.
// When the block grows to 4 x 3 x 5 = 60, the surface has to be found again on the new top, and it
// still has no volume.
TEST(RedefineBase, KeepsWhatIsBuiltOnTheFeature) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  const auto run = [&](KVxPartDoc* document) {
    return Redefine(document, document->GetPart()->GetAllFeatures().front(), Block(4, 3, 5));
  };
  ASSERT_OK(PromoteFaces(part, {{0, 0, 1}}));
  ExpectUndone(part, run);
  ExpectReplays(part, run);
  ExpectVolumes(part, {60, 0});
  const UloRef<QNxFeature> base = part->GetPart()->GetAllFeatures().front();
  // A feature can be redefined by just one body, so two are refused.
  PromoteData two(part->GetPart());
  two.SetFeature(base);
  two.AddBody(Block(1, 1, 1));
  two.AddBody(Block(2, 1, 1));
  EXPECT_EQ(part->ProcessChangeRequest(new RQxRedefineBaseRequest(&two, nullptr)).Code(), 0xE04B63A4u);
  PromoteData unplaced(part->GetPart());
  // A free body has no transform, and across parts that is refused, because its place isn't known.
  unplaced.Set(E_CrossPart);
  unplaced.SetFeature(base);
  unplaced.AddBody(Block(1, 1, 1));
  EXPECT_EQ(part->ProcessChangeRequest(new RQxRedefineBaseRequest(&unplaced, nullptr)).Code(), 0x204BA0F5u);
  PromoteData flat(part->GetPart());
  flat.Set(E_CrossPart);
  flat.SetFeature(base);
  // Scaling by 0 flattens the body to a point, and such a transform is refused with the same code
  // as a missing one.
  flat.AddQNxBodyTransf(part->GetPart()->GetBodies().front(), WrgMatrix3d::scaling(0));
  EXPECT_EQ(part->ProcessChangeRequest(new RQxRedefineBaseRequest(&flat, nullptr)).Code(), 0x204BA0F5u);
}

TEST(RedefineBase, ARowForgetsThatItsBodyIsGoodWithTheStep) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  // The solid edit is entered and ended with nothing changed in between, so the redefinition meets
  // a feature that has been through one.
  ASSERT_OK(part->ProcessChangeRequest(new KVxSolidEditRequest(LastFeature(part))));
  ASSERT_OK(part->ProcessChangeRequest(new KVxEndSolidEditRequest));
  ExpectUndone(part, [](KVxPartDoc* document) { return Redefine(document, LastFeature(document), Block(4, 3, 5)); });
}

// The freeform shape takes the new body of 60 if the request says E_FromTandel or the body itself
// has the mark. Either is enough, and without both the request is refused and the block of 24
// stays.
TEST(RedefineBase, AFreeformShapeTakesOnlyBodiesOfTheOtherProgram) {
  const std::tuple<std::uint32_t, bool, double> cases[] = {{0, false, 24}, {E_FromTandel, false, 60}, {0, true, 60}};
  for (const auto& [option, isMarked, volume] : cases) {
    Part part;
    ASSERT_OK(AddBlock(part, 4, 3, 2));
    ASSERT_OK(part->ProcessChangeRequest(new RQxVarekFreeformRequest(part->GetPart(), LastBody(part), false)));
    PromoteData data(part->GetPart());
    data.Set(option);
    data.SetFeature(LastFeature(part));
    data.AddBody(Block(4, 3, 5));
    // The mark has to be on the body in the data, because that is the one that the request looks
    // at.
    if (isMarked) zox::set_mark(data.GetFreeBodies().front(), zox::Mark::TandelShare);
    const HWxResult done = part->ProcessChangeRequest(new RQxRedefineBaseRequest(&data, nullptr));
    EXPECT_EQ(done.Code(), volume == 24 ? 0xE04B63A4u : 0u);
    ExpectVolumes(part, {volume});
  }
}

// The shell's open face is known from the block's top at z = 1, but the new top is at z = 2.5. The
// shell still finds it: 60 - 3.8 x 2.8 x 4.9 = 7.864.
TEST(RedefineBase, LaterFeaturesFindTheirFaces) {
  Part part;
  ASSERT_OK(Replay(part, {kBlock, kShell}));
  ExpectVolumes(part, {3.784});
  ASSERT_OK(Redefine(part, part->GetPart()->GetAllFeatures().front(), Block(4, 3, 5)));
  ExpectVolumes(part, {7.864});
  // It must exist before the request that fails, so that the messages of the failure are gathered
  // here.
  HWxResultMessageParent messages;
  // A block of 0.1 is no higher than the shell's walls are thick, so no inside is left and the
  // shell fails. The whole change is then taken back, and the volume of 7.864 stays.
  EXPECT_FALSE(Redefine(part, part->GetPart()->GetAllFeatures().front(), Block(4, 3, 0.1)).IsOk());
  ExpectVolumes(part, {7.864});
  const auto namesShell = [](const HWxResult& message) { return message.Text().find(L"Shell1") != std::wstring::npos; };
  EXPECT_TRUE(std::ranges::any_of(messages.Pending(), namesShell)) << "nobody knows who refuses it";
  // The messages are dropped after the check, since nobody is there to answer them.
  messages.AbortMessages();
}

TEST(RedefineBase, ChangesTheFoldedPartBehindItsFlatPattern) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  // Feature and body are taken before the flat pattern is made, because the last ones in the part
  // may belong to the pattern afterwards.
  const UloRef<QNxFeature> block = LastFeature(part);
  const UloRef<QNxBody> body = LastBody(part);
  ASSERT_OK(ShowFlatPattern(part));
  ASSERT_OK(Redefine(part, block, Block(4, 3, 5)));
  EXPECT_NEAR(MeasuresOf(body).volume, 60, 1e-9);
  ASSERT_OK(Remove(part, block, {FaceAt(body, {0, 0, 2.5})}));
  // The block of 4 x 3 x 5 has an area of 2 x (12 + 20 + 15) = 94, and without its top of 12 it
  // has 82.
  EXPECT_NEAR(MeasuresOf(body).area, 82, 1e-9);
  ExpectStored(part);
}

TEST(RedefineBase, SharesTheShapeOfAnotherBodyAlsoInAReplay) {
  Part part;
  for (const double height : {1, 2}) ASSERT_OK(AddBlock(part, 1, 1, height));
  ExpectReplays(part, [](KVxPartDoc* document) {
    // The first block gets the very shape that the second one has, not a new one of the same size.
    // Both measure 2 then, so the second must not lose its shape by this.
    return Redefine(document, document->GetPart()->GetAllFeatures().front(), LastBody(document)->GetModelerBody());
  });
  ExpectVolumes(part, {2, 2});
}

TEST(RedefineBase, EachBodyOfACompositeKeepsItsFaces) {
  const auto compose = [](KVxPartDoc* document, const std::vector<ZOxBODY>& bodies) {
    PromoteData data(document->GetPart());
    data.Set(E_AsComposite | E_AlwaysComposite);
    for (const ZOxBODY& body : bodies) data.AddBody(body);
    return Promote(document, data);
  };
  const auto redefine = [&](KVxPartDoc* document, double height) {
    ZOxBODY tower;
    // The centre moves with the height, so the bottom stays at z = 9 and only the top moves: to 10
    // for a height of 1, and to 11 for 2.
    EXPECT_OK(zox::make_cuboid(1, 1, height, tower, {0, 0, 9 + height / 2}));
    // This part lives only as long as the call, so nothing that the redefined feature keeps may
    // depend on it.
    Part source;
    EXPECT_OK(compose(source, {Block(4, 3, 2), tower}));
    PromoteData data(document->GetPart());
    data.Set(E_CrossPart);
    data.SetFeature(LastFeature(document));
    data.AddQNxBodyTransf(LastBody(source), {});
    return document->ProcessChangeRequest(new RQxRedefineBaseRequest(&data, nullptr));
  };
  Part part;
  // The composite starts with the block alone, so the first redefinition also has to take in a
  // body that had no counterpart before.
  ASSERT_OK(compose(part, {Block(4, 3, 2)}));
  ExpectUndone(part, [&](KVxPartDoc* document) { return redefine(document, 1); });
  ASSERT_OK(redefine(part, 1));
  ExpectVolumes(part, {25});
  const zox::EntityName blockTop = FaceAt(LastBody(part), {0, 0, 1}).Name(),
                        top = FaceAt(LastBody(part), {0, 0, 10}).Name();
  ASSERT_OK(redefine(part, 2));
  ExpectVolumes(part, {26});
  // Both names were noted before the tower grew. The faces keep them, although the tower's top has
  // moved from z = 10 to 11, so each body was matched with its own predecessor.
  EXPECT_EQ(FaceAt(LastBody(part), {0, 0, 1}).Name(), blockTop);
  EXPECT_EQ(FaceAt(LastBody(part), {0, 0, 11}).Name(), top);
}

// A body of the other program lies in a folder beside the recording, and is a file that anybody may have written.
TEST(RedefineBase, TakesABodyFromTheFolderBesideTheRecording) {
  const TestFolder folder;
  const std::filesystem::path file = folder.path / "FileDepot" / "edit.sat", recording = folder.path / "edit.txt";
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  {
    Part part;
    ASSERT_OK(AddBlock(part, 4, 3, 2));
    ASSERT_OK(transcript.StartRecording(recording.wstring()));
    PromoteData data(part->GetPart());
    data.Set(E_FromTandel);
    data.SetFeature(LastFeature(part));
    data.AddBody(Block(4, 3, 5));
    // A failure is only noted here, so that the recording is stopped in any case.
    EXPECT_OK(part->ProcessChangeRequest(new RQxRedefineBaseRequest(&data, nullptr)));
    EXPECT_TRUE(transcript.StopRecording());
  }
  // The recorded text is replaced by one line for the feature of the part that is built below. The
  // body's file beside it stays as the recording left it.
  std::ofstream(recording)
      << "Build 180039000\n[{}] Redefine Base feature | IsConfirmed = Bool false | EditingFeat = Bool "
         "false | KeepOriginal = Bool false | DoStitch = Bool false | DoPromote = Bool false | "
         "Feature = UloRef \"KvRVSegment\":31 | Collector = UloRef null | RedefineFromTandel = Bool "
         "true |; 50\n";
  // The null entry has to come first, because it uses the recorded body, and the other two
  // overwrite the file.
  for (const char* content : std::initializer_list<const char*>{nullptr, "", "no body"}) {
    Part part;
    ASSERT_OK(Replay(part, {kBlock, kShell}));
    if (content) std::ofstream(file) << content;
    const HWxResult done = transcript.ReplayFile(recording.wstring(), part);
    EXPECT_EQ(done.Code(), content ? 0xE04B63A4u : 0u);
    ExpectVolumes(part, {content ? 3.784 : 7.864});
  }
}

// The block loses its top, and 52 - 12 = 40 stay as an open surface without a volume.
TEST(RemovePromoted, ASolidWithoutAFaceIsASurface) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  const auto run = [](KVxPartDoc* document) {
    return Remove(document, LastFeature(document), {FaceAt(document->GetPart()->GetBodies().front(), {0, 0, 1})});
  };
  ExpectUndone(part, run);
  ExpectReplays(part, run);
  ExpectAreas(part, {40});
  EXPECT_NE(ShownTree(part).find("Surface Bodies"), std::string::npos);
  ASSERT_OK(AddBlock(part, 1, 1, 1));  // the part can have solids again
  ExpectVolumes(part, {0, 1});
}

// The plane at x = 1 divides the top into pieces of 9 and 3, and the point lies on the small one.
// The block only knows its undivided top, so all 12 go and 40 are left, not 49.
TEST(RemovePromoted, KnowsAFaceThatWasDividedLater) {
  Part part;
  ASSERT_OK(
      Replay(part, {kBlock, LR"(PlaneOffsetPlaneReq | Origin Plane = String "YZ Plane" | Offset = String "1 cm" |; 20)",
                    L"Create Split Feature | Split Method = Int 1 | Split Tool = Int 1 | Work Plane = UloRef 21.1"
                    L" | All Faces Index = Bool true |; 30"}));
  ASSERT_OK(Remove(part, part->GetPart()->GetAllFeatures().front(), {FaceAt(LastBody(part), {1.5, 0, 1})}));
  ExpectAreas(part, {40});
}

// The point is on the floor inside the shell, 0.1 above the bottom at z = -1. The shell made that
// face and the block never had it, so the block can't give it up.
TEST(RemovePromoted, RefusesAFaceThatAnotherFeatureMade) {
  Part part;
  ASSERT_OK(Replay(part, {kBlock, kShell}));
  const auto run = [](KVxPartDoc* document) {  // the floor inside
    return Remove(document, document->GetPart()->GetAllFeatures().front(), {FaceAt(LastBody(document), {0, 0, -0.9})});
  };
  EXPECT_FALSE(run(part).IsOk());
  ExpectUndone(part, run);
}

// Base2 loses its top and becomes a surface, and by that it moves in front of Base1 within the
// file. The indentation in the expected text shows that both are still inside it.
TEST(ImportedFile, KeepsSurfacesInFrontWhateverBecomesOne) {
  Part part;
  for (const double x : {0, 10}) ASSERT_OK(AddBlock(part, 4, 3, 2, {x, 0, 0}));
  ASSERT_OK(
      part->ProcessChangeRequest(new SRExMakeIFORequest(part->GetPart()->GetAllFeatures(), L"a.stp", nullptr, false)));
  EXPECT_NE(ShownTree(part).find("    Base1\n    Base2\n  End of Part"), std::string::npos);
  ASSERT_OK(Remove(part, LastFeature(part), {FaceAt(LastBody(part), {10, 0, 1})}));
  EXPECT_NE(ShownTree(part).find("  a.stp\n    Base2\n    Base1\n  End of Part"), std::string::npos);
}

// The block without its top is a surface, and a plain redefinition by a closed block leaves it
// one. Only E_FromTandel makes it a solid and gives it a solid collector. The plain round comes
// first, as it needs the feature to be a surface still.
TEST(ImportedFile, OnlyAnExchangeMakesASolidOfItsSurface) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  ASSERT_OK(part->ProcessChangeRequest(new SRExMakeIFORequest({LastFeature(part)}, L"a.stp", nullptr, false)));
  ASSERT_OK(Remove(part, LastFeature(part), {FaceAt(LastBody(part), {0, 0, 1})}));
  for (const bool isExchange : {false, true}) {
    PromoteData data(part->GetPart());
    data.Set(E_FromTandel, isExchange);
    data.SetFeature(LastFeature(part));
    data.AddBody(Block(4, 3, 5));
    ASSERT_OK(part->ProcessChangeRequest(new RQxRedefineBaseRequest(&data, nullptr)));
    EXPECT_EQ(LastBody(part)->GetType(), isExchange ? OWx::eSolid : OWx::eSurface);
    EXPECT_EQ(!!QNxBaseSolidCollector::Of(LastFeature(part)), isExchange);
    EXPECT_TRUE(KVxSRERequestUtil::GetParentIFO(LastFeature(part)));
  }
}

TEST(ImportedFile, ShowsItsBodiesWhileTheyAreRepaired) {
  Part part;
  for (const double x : {0, 10}) ASSERT_OK(AddBlock(part, 4, 3, 2, {x, 0, 0}));
  // The last argument is true here, and the repair is on directly afterwards. The bodies have to
  // be present both during the repair and after its end.
  ASSERT_OK(
      part->ProcessChangeRequest(new SRExMakeIFORequest(part->GetPart()->GetAllFeatures(), L"a.stp", nullptr, true)));
  EXPECT_TRUE(part->GetSurfaceRepairCtx(false)->IsEnabled());
  ExpectVolumes(part, {24, 24});
  ASSERT_OK(part->ProcessChangeRequest(new KVxEndSurfaceRepairRequest));
  ExpectVolumes(part, {24, 24});
}

// Top and bottom don't touch and would become two surfaces, but with E_ToIFO they come as one
// composite inside the group. In the second case the edited feature itself moves into a new group.
TEST(ImportedFile, TakesInWhatIsPromotedToOne) {
  const struct {
    // A plain function pointer is enough, because neither of the lambdas captures anything.
    HWxResult (*run)(KVxPartDoc* document);
    const char* rows;
  } cases[] = {
      {[](KVxPartDoc* document) {
         return PromoteFaces(document, {{0, 0, 1}, {0, 0, -1}}, E_ToIFO);
       },
       "  Imported Group1\n    Base Composite1\n  Base1\n"},  // what was picked together stays together
      {[](KVxPartDoc* document) {
         PromoteData data(document->GetPart());
         data.Set(E_ToIFO | E_Editing);
         data.SetFeature(LastFeature(document));
         data.AddBody(Block(1, 1, 1));
         return Promote(document, data);
       },
       "  [Imported Group1]\n    Base1\n  End of Part"},
  };
  for (const auto& test : cases) {
    Part part;
    ASSERT_OK(AddBlock(part, 4, 3, 2));
    ExpectUndone(part, test.run);
    ExpectReplays(part, test.run);
    EXPECT_NE(ShownTree(part).find(test.rows), std::string::npos) << ShownTree(part);
  }
}

// A single body stays a solid in a sheet metal part. With two, both become features, but the last
// of them is only a surface.
TEST(ImportedFile, GivesASheetMetalPartJustOneSolid) {
  for (const int count : {1, 2}) {
    Part part;
    part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
    PromoteData data(part->GetPart());
    data.Set(E_ToIFO);
    for (int i = 0; i < count; ++i) data.AddBody(Block(1, 1, 1 + i));
    ASSERT_OK(Promote(part, data));
    EXPECT_EQ(LastBody(part)->GetType(), count == 1 ? OWx::eSolid : OWx::eSurface);
    EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), static_cast<std::size_t>(count));
  }
}

TEST(ImportedFile, StaysInTheFoldedPartWhileTheFlatPatternIsShown) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 0.1));
  // The block is noted before the flat pattern is made, so that the request gets the folded
  // feature and not one of the pattern.
  const UloRef<QNxFeature> sheet = LastFeature(part);
  ASSERT_OK(ShowFlatPattern(part));
  ASSERT_OK(part->ProcessChangeRequest(new SRExMakeIFORequest({sheet}, L"a.stp", nullptr, false)));
  // The deeper indentation and the end row show that the file stands among the folded features.
  EXPECT_NE(ShownTree(part).find("    [a.stp]\n      Base1\n    End of Folded\n"), std::string::npos)
      << ShownTree(part);
  ExpectStored(part);
}

// The second file takes Base1 away from the first. The first stays in the tree without content,
// and the feature names the second as its parent.
TEST(ImportedFile, GivesAFeatureToTheNext) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  for (const wchar_t* name : {L"a.stp", L"b.stp"}) {
    ASSERT_OK(part->ProcessChangeRequest(new SRExMakeIFORequest({LastFeature(part)}, name, nullptr, false)));
  }
  EXPECT_NE(ShownTree(part).find("  [a.stp]\n  [b.stp]\n    Base1\n"), std::string::npos) << ShownTree(part);
  EXPECT_EQ(KVxSRERequestUtil::GetParentIFO(LastFeature(part))->GetName(), L"b.stp");
}

// The surface goes through a solid edit before it is grouped, and it must have one row in the file
// and not a second one for the edit.
TEST(ImportedFile, ListsASurfaceOnceThatWasEditedAsASolid) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  ASSERT_OK(PromoteFaces(part, {{0, 0, 1}}));
  ASSERT_OK(part->ProcessChangeRequest(new KVxSolidEditRequest(LastFeature(part))));
  ASSERT_OK(part->ProcessChangeRequest(new KVxEndSolidEditRequest));
  ASSERT_OK(
      part->ProcessChangeRequest(new SRExMakeIFORequest(part->GetPart()->GetAllFeatures(), L"a.stp", nullptr, false)));
  EXPECT_NE(ShownTree(part).find("  a.stp\n    Base Surface1\n    Base1\n  End of Part"), std::string::npos)
      << ShownTree(part);
}

// The same steps in the other order: the surface is already in the file when it is edited, and it
// must neither leave it nor change its row.
TEST(ImportedFile, KeepsASurfaceThatIsEditedAsASolid) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  ASSERT_OK(PromoteFaces(part, {{0, 0, 1}}));
  ASSERT_OK(
      part->ProcessChangeRequest(new SRExMakeIFORequest(part->GetPart()->GetAllFeatures(), L"a.stp", nullptr, false)));
  ASSERT_OK(part->ProcessChangeRequest(new KVxSolidEditRequest(LastFeature(part))));
  ASSERT_OK(part->ProcessChangeRequest(new KVxEndSolidEditRequest));
  EXPECT_NE(ShownTree(part).find("  a.stp\n    Base Surface1\n    Base1\n  End of Part"), std::string::npos)
      << ShownTree(part);
}

// The features are passed as the block and then the surface, but the surface is listed first. The
// block's 24 show that grouping changes no geometry.
TEST(ImportedFile, GroupsWhatCameFromIt) {
  Part part;
  ASSERT_OK(AddBlock(part, 4, 3, 2));
  ASSERT_OK(PromoteFaces(part, {{0, 0, 1}}));
  const auto run = [](KVxPartDoc* document) {
    return document->ProcessChangeRequest(
        new SRExMakeIFORequest(document->GetPart()->GetAllFeatures(), L"a.stp", nullptr, false));
  };
  ExpectUndone(part, run);
  ExpectReplays(part, run);
  EXPECT_NE(ShownTree(part).find("  a.stp\n    Base Surface1\n    Base1\n  End of Part"), std::string::npos);
  ExpectVolumes(part, {24, 0});
  EXPECT_EQ(part->ProcessChangeRequest(new SRExMakeIFORequest({}, L"", nullptr, false)).Code(), 0xE04B63FEu);
}

namespace {
struct RandomPromote : RandomSteps {
  using RandomSteps::RandomSteps;

  void AddAnyCollected(PromoteData& data) {
    std::vector<UloRef<OYxCollector>> collectors;
    std::vector<OYxRef> bodies;
    // There may be no such node or no collector, and then the data stays as it was. Callers can't
    // count on a reference having been added.
    if (const auto environment = part_->GetExplicitEnvrInstanceNode()) environment->GetCollectors(collectors);
    if (const auto collector = Any(collectors)) collector->GetAllGeometries(bodies);
    if (!bodies.empty()) data.AddOYRef(Any(bodies));
  }

  void Promote() {
    PromoteData data(part_->GetPart());
    if (Below(2)) AddAnyCollected(data);
    const UloRef<QNxBody> first = AnyBody();
    // Often the same body comes twice, each time with its own shift. This tries what happens when
    // one original is asked for more than once.
    for (const UloRef<QNxBody>& body : {first, Below(2) ? AnyBody() : first}) {
      // A null body is handed on as well, so that the request has to deal with it. Only the pick
      // of a face needs a real one.
      data.AddQNxBodyTransf(body, WrgMatrix3d::translation({double(Below(3)), 0, 0}));
      if (body && Below(2)) data.AddFace(AnyFace(body));
    }
    // E_Promote isn't among the random options below, so it stays set in each request.
    data.Set(E_Promote);
    const std::uint32_t options[] = {E_KeepOriginal, E_AsSurface, E_AsComposite, E_AsMultiSolids, E_ToIFO, E_Editing};
    for (const std::uint32_t option : options) data.Set(option, Below(3) == 0);
    data.Set(E_ToCE, Below(5) == 0);
    // The feature is only given when E_Editing came up, so this has to follow the options.
    if (data.EditingFeature()) data.SetFeature(AnyFeature(QNxBase::g_guid));
    Do(new RQxPromoteOrStitchCmdRequest(&data, nullptr, Below(2), Below(2)));
  }

  void Redefine() {
    PromoteData data(part_->GetPart());
    data.SetFeature(AnyFeature(QNxBase::g_guid));
    if (Below(2)) AddAnyCollected(data);
    // A block is added only if no reference was, so the request has something to take in either
    // case. The 1 + keeps its edges above zero.
    if (data.GetAllOYRefs().empty()) data.AddBody(Block(1 + Below(4), 1 + Below(4), 1 + Below(4)));
    Do(new RQxRedefineBaseRequest(&data, nullptr));
  }

  void Remove() {
    PromoteData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxBase::g_guid);
    // Without a feature there is no body and no face, but the request is still made, so a removal
    // of nothing is tried too.
    const UloRef<QNxBody> body = feature ? feature->State<QNxBody>(QNxBase::kResult) : nullptr;
    if (body && body->Present()) data.AddFace(AnyFace(body));
    Do(new RQxRemoveEntitiesCmdRequest(&data, feature));
  }

  void Group() {
    // The two picks may be the same feature, or one of a kind that can't be grouped, and both go
    // to the request unchecked.
    const std::vector<UloRef<QNxFeature>> features{AnyFeature(QNxBase::g_guid), AnyFeature()};
    const auto file = KVxSRERequestUtil::GetParentIFO(AnyFeature(QNxBase::g_guid));
    // Goes on filling a file that is there already, and makes a new one only if the feature picked
    // for it has none.
    if (file) Do(new SRExInsertToIFORequest(features, file));
    else Do(new SRExMakeIFORequest(features, L"file", nullptr, false));
  }
};
const RandomStep kRandom[] = {{"promote", 3, &RandomPromote::Promote},
                              {"redefine", 1, &RandomPromote::Redefine},
                              {"remove promoted", 1, &RandomPromote::Remove},
                              {"group imported", 1, &RandomPromote::Group}};
}  // namespace

// Two plates came in as one solid, and the top of the second is open. Then they are picked in another order.
TEST(EditedPromote, KeepsWhatIsBuiltOnEachBodyWhateverTheirOrder) {
  Part part;
  ZOxBODY first, second;
  ASSERT_OK(zox::make_cuboid(4, 4, 1, first));
  ASSERT_OK(zox::make_cuboid(4, 4, 1, second, {20, 0, 0}));
  // The first call passes no feature and creates one, and the second edits that one. Both set the
  // flags by themselves, because the request's third argument differs from the one that Promote
  // passes.
  const auto promote = [&](const ZOxBODY& a, const ZOxBODY& b, const UloRef<QNxFeature>& edited) {
    PromoteData data(part->GetPart());
    data.AddBody(a);
    data.AddBody(b);
    data.SetFeature(edited);
    data.Set(PromoteData::E_Promote);
    data.Set(PromoteData::E_Editing, !!edited);
    return part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, true, false));
  };
  ASSERT_OK(promote(first, second, nullptr));
  ASSERT_OK(Replay(part, {LR"(Create Shell | Thickness = String "1 mm" | Type = Int 0 | Blank bodies = UloRefVect "KvRVSegment":5)"
                          LR"( | RemovedFaces = ENTITYVect @20,0,0.5 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  |; 20)"}));
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().back();
  // Opening the second plate made it lighter than the first, so the centre lies nearer to the
  // first. If the opening went over to the other plate, the centre would move along x, and this
  // shows it without looking for faces.
  const double centre = MeasuresOf(body).centre.x;
  ASSERT_OK(promote(second, first, part->GetPart()->GetAllFeatures().front()));
  EXPECT_NEAR(MeasuresOf(body).centre.x, centre, 1e-6) << "the other plate is open now";
}
