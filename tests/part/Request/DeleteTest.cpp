/*
 * Deletes nodes of a part and checks what goes along, what stays, what is refused and what an undo
 * brings back. Many tests build a common part from kPart and delete either through a recorded
 * line, which Delete writes, or through a request with a set of nodes; flags decide about
 * dependents, consumed sketches and work features. The results are read as volumes and as the
 * labels at the top level of the browser. Other tests delete all that stands below the end of the
 * part, or remove faces, construction geometry and transposed sketches.
 */
#include "Request/Delete/DeleteRequest.h"

#include <map>
#include <numbers>

#include "Main/EditModes/SolidEditReq.h"
#include "Request/CombineRequest.h"
#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteFaceRequest.h"
#include "Request/Delete/OYDeleteCFReq.h"
#include "Request/Delete/TransposeSketchReq.h"
#include "Request/PartRequests.h"
#include "Request/Stitch/KnitRequest.h"
#include "gz/GZxPreferences.h"
#include "hwx/HWxResultMessageParent.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "others/dy/DYxTransposeSketch.h"
#include "others/ev/EVxNodes.h"
#include "others/ifx/IFxSketch.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxIFxPart.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/UloMetaType.h"
#include "ulo/UloTransaction.h"
#include "yl/YLxCommandCtx.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/SketchPlaceRequests.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;

// A block of 9 × 4 × 2, a bore that is repeated beside itself, and a plane 1 above the block with a post on it.
const Lines kPart = {
    LR"(NFxSketchDetachReq |;)",
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 9 0 9 4 0 4 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 20 mm" | Operation = Int 1 |; 12)",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
    LR"(RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 21)",
    LR"(RQxDiameterDimensionReq | Arc = UloRef 22.1 | Diameter = String "bore = 2 cm" |; 22)",
    LR"(NFxProfileCreateReq |; 23)",
    LR"(Create Extrusion | Profile = UloRef 24.1 | Distance = String "height" | Operation = Int 2 | )"
    LR"(Bodies = UloRefVect 13.2 |; 24)",
    LR"(Create Rectangular Pattern | Features = UloRefVect 25.1 | Origin Direction = String "X Axis" | )"
    LR"(Count = String "2" | Spacing = String "4 cm" |; 30)",
    LR"(PlanarFacePlaneReq | Face = ENTITY @1,0.2,2 | Offset = String "1 cm" |; 40)",
    LR"(RQxSketchOnWorkplaneReq | Plane = UloRef 41.1 |; 41)",
    LR"(RQxCircByCtrReq | Center = DoubleVect 8 3 | Radius = Double 0.5 |; 42)",
    LR"(NFxProfileCreateReq |; 43)",
    LR"(Create Extrusion | Profile = UloRef 44.1 | Distance = String "1 cm" | Operation = Int 1 |; 44)",
};
// The block is 9 × 4 × 2 = 72. The bore has radius 1 and goes 2 deep, which makes 2π, and it is
// there twice, at x = 2 and at x = 2 + 4 = 6. The post has radius 0.5 and height 1, which makes
// π/4, and is a body of its own.
constexpr double kBlock = 72, kBore = 2 * kPi, kPost = kPi / 4;
const std::wstring kFirst = L"13.1", kBoreSketch = L"21.1", kBoreFeature = L"25.1", kPattern = L"31.1",
                   kPlane = L"41.1", kPostFeature = L"45.1";

// Writes the line for a delete. The text in nodes may hold several ids with a space between them.
// When the flags are left out, dependents, consumed sketches and work features all go.
std::wstring Delete(const std::wstring& nodes, bool dependents = true, bool consumed = true, bool workFeatures = true) {
  const auto flag = [](bool on) { return on ? L"Bool true" : L"Bool false"; };
  return L"Delete Feature | Node Set = UloRefVect " + nodes + L" | Delete Dependent Features = " + flag(dependents) +
         L" | Delete Consumed Sketches = " + flag(consumed) + L" | Delete Dependent Work Features = " +
         flag(workFeatures) + L" |; 60";
}

// The top level of the part, without its origin; what can't be computed ends with an exclamation mark.
std::string Rows(KVxPartDoc* document) {
  // One text covers which rows are left, their order and their state: "Extrusion2!" is the bore
  // after it has lost its block. Folders and the end of the part are skipped.
  QNxNodes nodes;
  QNxBrowserUtil::GetTopLevelBrowserNodes(document->GetPart()->GetFragment(), nodes);
  std::string rows;
  for (const UloRef<QNxNode>& node : nodes) {
    if (UloRef<QNxBrowserFolder>(node) || UloRef<QNxStopNode>(node)) continue;
    rows += (rows.empty() ? "" : ", ") + HWxText::ToUtf8(node->GetBrowserLabel()) + (node->IsComatose() ? "!" : "");
  }
  return rows;
}

UloRef<QNxFeature> Feature(KVxPartDoc* document, size_t index) { return document->GetPart()->GetAllFeatures()[index]; }
}  // namespace

// The direction of a move goes with the body: nothing of that stays, and the tool that has cut it is a body again.
TEST(Delete, TakesAlsoWhatAStepMadeThatLacksItsDirection) {
  // The small block, 1 × 1 × 3, starts at z = 3 - 1.5 = 1.5 and cuts a pocket into the large one.
  // The floor of that pocket, at (2, 2, 1.5), gives the move its direction, so it vanishes with
  // the large block, node 7.2. The delete does not ask for dependents, yet neither the cut nor the
  // move may leave a body behind. The 3 that remains is the small block, whole again.
  Part part;
  ASSERT_OK(Replay(
      part,
      {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 1 1 3 | Position = Point3 2,2,3 |; 5)",
       LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 | Position = Point3 2,2,2 |; 6)",
       LR"(Create Combine | Blank Body = UloRef 7.3 | Tool Bodies = UloRefVect 6.3 | Operation = Int 2 | )"
       LR"(Keep Tool Bodies = Bool false |; 11)",
       LR"(Create Move Bodies | Moved bodies = UloRefVect 7.3 | Move Count = Uint32 1 | Move Type0 = Uint32 1 | )"
       LR"(TranslateDistance0 = String "2 cm" | IsEntity0 = Bool true | TranslateDirection0 = ENTITY @2,2,1.5 | )"
       L"IsFlip0 = Bool false |; 12",
       L"Delete Feature | Node Set = UloRefVect 7.2 | 3DSketch = UloRef null | "
       L"Delete Dependent Features = Bool false | Delete Consumed Sketches = Bool true | "
       L"Delete Dependent Work Features = Bool true |; 22"}));
  ExpectVolumes(part, {3});
}

TEST(Delete, WarnsOfWhatItSpoils) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  // Gathers the messages of the requests that follow, so it has to exist before the delete.
  HWxResultMessageParent messages;
  ASSERT_OK(ReplayNext(Delete(kFirst, false, true, false)));
  std::string told;
  for (const HWxResult& message : messages.Pending()) {
    EXPECT_EQ(message.Severity(), HWxResult::E_Warning);
    told += HWxText::ToUtf8(message.Arguments().front()) + ' ';
  }
  // Each warning names a spoilt feature in its first argument. The plane on the top of the block
  // and the post on that plane are not named: they stand without the block, as the case "only the
  // block" below shows.
  EXPECT_EQ(told, "Extrusion2 Rectangular Pattern1 ");
  // Clears the two warnings, so that anything pending later would have to come from the next
  // delete.
  messages.AbortMessages();
  ASSERT_OK(ReplayNext(Delete(kPostFeature)));
  EXPECT_FALSE(messages.HasPendingMessages()) << "they were spoilt before";
}

TEST(Delete, TakesWhatDependsOnANode) {
  // Each case gives the line, the volumes that are left and the rows of the browser. The pattern
  // needs the bore, so deleting the bore takes both and gives back the full 72. If a plane goes
  // without its dependents, the sketch on it gets a new one, Work Plane2, and the post stays.
  const struct {
    const char* name;
    std::wstring line;
    std::vector<double> volumes;
    const char* rows;
  } cases[] = {
      {"the last one",
       Delete(kPostFeature),
       {kBlock - 2 * kBore},
       "Extrusion1, Extrusion2, Rectangular Pattern1, Work Plane1"},
      {"without its sketch",
       Delete(kPostFeature, true, false),
       {kBlock - 2 * kBore},
       "Extrusion1, Extrusion2, Rectangular Pattern1, Work Plane1, Sketch3"},
      {"a pattern", Delete(kPattern), {kBlock - kBore, kPost}, "Extrusion1, Extrusion2, Work Plane1, Extrusion3"},
      {"what is repeated", Delete(kBoreFeature), {kBlock, kPost}, "Extrusion1, Work Plane1, Extrusion3"},
      {"all that stands on it", Delete(kFirst), {}, ""},
      {"a plane, with what it carries",
       Delete(kPlane),
       {kBlock - 2 * kBore},
       "Extrusion1, Extrusion2, Rectangular Pattern1"},
      {"a plane from below its sketch",
       Delete(kPlane, false),
       {kBlock - 2 * kBore, kPost},
       "Extrusion1, Extrusion2, Rectangular Pattern1, Work Plane2, Extrusion3"},
      {"only the block",
       Delete(kFirst, false, true, false),
       {kPost},
       "Extrusion2!, Rectangular Pattern1!, Work Plane1, Extrusion3"},
      {"two at once", Delete(kPattern + L" " + kPostFeature), {kBlock - kBore}, "Extrusion1, Extrusion2, Work Plane1"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, kPart));
    ExpectVolumes(part, {kBlock - 2 * kBore, kPost});
    // ExpectUndone leaves the delete undone but ready to be redone. So the volumes are those of
    // the whole part first, and those of the case after Redo.
    ExpectUndone(part, [&](KVxPartDoc*) { return ReplayNext(test.line); });
    ExpectVolumes(part, {kBlock - 2 * kBore, kPost});
    EXPECT_TRUE(part->Redo());
    ExpectVolumes(part, test.volumes);
    EXPECT_EQ(Rows(part), test.rows);
    if (!test.volumes.empty()) ExpectStored(part);  // a part without sketches gets one when it is opened
  }
}

TEST(Delete, LeavesNothingBehind) {
  Part part;
  // Counts the nodes of the part by type, so that leftovers without a row in the browser, such as
  // profiles and parameters, are noticed too.
  const auto kinds = [&] {
    std::map<std::string, int> count;
    for (const UloRef<QNxNode>& node : part->GetPart()->GetFragment()->GetNodes())
      ++count[std::string(node.TypeOf()->Name())];
    return count;
  };
  ASSERT_OK(Replay(part, {kPart[0]}));
  // The sketch that the part begins with is deleted first, so that it is not in the count.
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({part->GetBaseSketch()})));
  const auto before = kinds();
  Lines lines = kPart;
  // As that sketch is gone, the first line has to make another one for the outline of the block.
  lines[0] = LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 5)";
  ASSERT_OK(Replay(part, lines));
  // Everything in kPart stands on the block or serves what does, so each type has to be back at
  // its old count. A single leftover, such as the parameter height, would show.
  ASSERT_OK(ReplayNext(Delete(kFirst)));
  EXPECT_EQ(kinds(), before);
}

TEST(Delete, RefusesWhatOthersKeep) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  const UloRef<QNxFeature> post = Feature(part, 3);
  std::vector<UloRef<QNxSketch>> sketches;
  post->GetSketches(sketches);
  // Runs the delete for real and compares its code. False means just that this code did not come,
  // and the nodes may then be gone, as the post is after the check below.
  const auto refuses = [&](const QNxNodeSet& nodes) {
    const HWxResult result = part->ProcessChangeRequest(new RQxDeleteRequest(nodes));
    return result.Code() == 0xE04B6339;
  };
  EXPECT_TRUE(refuses({part.Origin<QNxPlane>(L"XY Plane")}));
  EXPECT_TRUE(refuses({sketches.front()})) << "the post needs it";
  for (const UloRef<QNxBody>& body : part->GetPart()->GetBodies()) EXPECT_TRUE(refuses({body})) << "a feature makes it";
  EXPECT_FALSE(refuses({})) << "there is nothing to refuse";
  const SmartPtr<RQxSketchOnWorkplaneReq> sketch =
      new RQxSketchOnWorkplaneReq(part->GetPart(), part.Origin<QNxPlane>(L"XY Plane"));
  ASSERT_OK(part->ProcessChangeRequest(sketch));
  // Puts the new sketch into editing. While that lasts the sketch itself can't be deleted, but
  // other features can.
  auto* editing = dynamic_cast<YLxTargetCtx*>(part->GetCommandCtx(true));
  editing->Attach(part->GetPart(), sketch->GetSketch());
  EXPECT_TRUE(refuses({sketch->GetSketch()}));
  EXPECT_FALSE(refuses({post})) << "features can go meanwhile";
  editing->Detach(false);
  // A single node that has to stay, here the end of the part or an origin plane, makes the whole
  // set refused. The sketch alone is accepted in the last line, so it was not the reason.
  EXPECT_TRUE(refuses({sketch->GetSketch(), part->GetPart()->GetStopNode()})) << "whatever stands before it";
  EXPECT_TRUE(refuses({sketch->GetSketch(), part.Origin<QNxPlane>(L"XY Plane")}));
  EXPECT_FALSE(refuses({sketch->GetSketch()}));
}

TEST(Delete, ShowsBodiesThatTheFeatureHadHidden) {
  Part part;
  for (double x : {0., 1.}) {
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2, {x, 0, 0})));
  }
  const UloRef<QNxBody> blank = part->GetPart()->GetSolidBodies()[0], tool = part->GetPart()->GetSolidBodies()[1];
  // Two combines share one tool, which both keep and hide. As true counts as 1, E_Cut + twice
  // gives the first the cut and the second the operation with the next number.
  for (const bool twice : {false, true}) {
    CombineData data(part->GetPart());
    data.SetBlankBody(blank);
    data.SetToolBodies({tool});
    data.SetOperation(CombineData::E_Cut + twice);
    data.SetKeepToolBodies(true);
    ASSERT_OK(part->ProcessChangeRequest(new RQxCombineCreateRequest(&data)));
  }
  EXPECT_FALSE(tool->IsVisible());
  // The blocks are features 0 and 1 and the combines 2 and 3. After this delete the second combine
  // moves up to index 2, so the same call below deletes that one.
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({Feature(part, 2)})));
  EXPECT_FALSE(tool->IsVisible()) << "the other one still uses it";
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({Feature(part, 2)})));
  // The tool is shown again once the last feature that hid it is gone, and the undo has to hide it
  // again.
  EXPECT_TRUE(tool->IsVisible());
  EXPECT_TRUE(part->Undo());
  EXPECT_FALSE(tool->IsVisible());
}

TEST(Delete, GivesBackWhatStoodBelowTheFeature) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  const std::vector<WrgPoint3d> corners = {{0, 0, 0}, {3, 0, 0}, {0, 3, 0}, {0, 0, 3}};
  // Each side leaves out one of the four corners, which makes the four triangles of a tetrahedron.
  // Stitched, they enclose 3 × 3 × 3 / 6 = 4.5.
  for (size_t left = 0; left < corners.size(); ++left) {
    std::vector<WrgPoint3d> side = corners;
    side.erase(side.begin() + static_cast<std::ptrdiff_t>(left));
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Polygon(model, side)));
  }
  const std::string apart = Rows(part);
  KnitData knit(model);
  std::vector<UloRef<QNxBody>> sides = model->GetBodies();
  // Null bodies are dropped, so that only the sides are stitched.
  std::erase_if(sides, [](const auto& body) { return body->IsNull(); });
  knit.SetInputBodies(sides);
  ASSERT_OK(part->ProcessChangeRequest(new RQxCreateKnitRequest(&knit)));
  ExpectVolumes(part, {4.5});
  EXPECT_EQ(Rows(part), "Sketch1, Stitch Surface1");
  // Index 0 is the stitch here and not the first side: after this delete the rows are those from
  // before the stitch.
  DeleteData data({Feature(part, 0)});
  data.deleteConsumedSketches = false;
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&data)));
  EXPECT_EQ(Rows(part), apart);
  // The sides must not just be listed again but be visible too.
  for (const UloRef<QNxFeature>& side : model->GetAllFeatures()) EXPECT_TRUE(side->GetOutputBody()->IsVisible());
}

TEST(Delete, TakesAClientFeatureWithItsElements) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const UloRef<QNxFeature> post = Feature(part, 3), bore = Feature(part, 1);
  // The client feature shown as Gear holds the post as its element, while the one shown as Note
  // merely depends on the bore. The two relations are treated differently below.
  const auto own = QNx::Make<QNxClientFeature>(fragment, L"AddIn", L"Kind", false);
  QNxBrowserUtil::MakeBrowserVisible(own, nullptr, L"Gear", nullptr, QNxBrowserUtil::eAfter);
  ASSERT_TRUE(own->AddElement(post, false, true, true, true));
  const auto needs = QNx::Make<QNxClientFeature>(fragment, L"AddIn", L"Kind", false);
  QNxBrowserUtil::MakeBrowserVisible(needs, nullptr, L"Note", nullptr, QNxBrowserUtil::eAfter);
  needs->AddDependencyObject(bore);
  const auto run = [&](const UloRef<QNxNode>& node, bool dependents) {
    DeleteData data({node});
    data.deleteDependents = dependents;
    return part->ProcessChangeRequest(new RQxDeleteRequest(&data));
  };
  // Whether the client feature or its element is deleted, both go. Note has nothing to do with the
  // post and stays. The undo gives the second round both nodes back.
  for (const UloRef<QNxNode>& node : QNxNodes{own, post}) {
    ASSERT_OK(run(node, true));
    EXPECT_EQ(Rows(part), "Extrusion1, Extrusion2, Rectangular Pattern1, Work Plane1, Note");
    EXPECT_TRUE(part->Undo());
  }
  ASSERT_OK(run(bore, true));
  // The pattern and Note go with the bore. The post has no row at the top level, since it belongs
  // to Gear.
  EXPECT_EQ(Rows(part), "Extrusion1, Work Plane1, Gear");
  EXPECT_TRUE(part->Undo());
  // Without its dependents the bore goes alone. Note stays, but it has to know that what it
  // depended on is gone.
  ASSERT_OK(run(bore, false));
  EXPECT_TRUE(needs && needs->IsDependencyDeleted());
}

// Occurrences of a work plane, which only files have.
TEST(Delete, TakesTheOccurrencesOfAWorkFeature) {
  Part part;
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  // Makes a plane at height z through a request, which the smart pointer keeps alive until its
  // plane has been fetched. The planes at 1, 2 and 3 serve as the original, a bystander and the
  // occurrence.
  const auto plane = [&](double z) {
    const SmartPtr<FixedPlaneReq> made = new FixedPlaneReq(part->GetPart(), {0, 0, z}, {1, 0, 0}, {0, 1, 0});
    EXPECT_OK(part->ProcessChangeRequest(made));
    made->GetPlane()->SetGrounded(false);
    return made->GetPlane();
  };
  const UloRef<QNxPlane> original = plane(1), other = plane(2), occurrence = plane(3);
  const auto pattern =
      QNx::Make<QNxRectangularPattern>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxRectangularArray::g_guid), -2);
  QNxBrowserUtil::MakeBrowserVisible(pattern, nullptr, nullptr, QNxBrowserUtil::eAfter);
  pattern->SetParticipants({original});
  // Two places, numbered from 1 below: the original itself takes the first and the occurrence the
  // second.
  pattern->SetOccurrences({WrgMatrix3d(), WrgMatrix3d()}, 2);
  // The flag and the dependency on the pattern turn the third plane, made like the others, into an
  // occurrence.
  occurrence->SetGeomFlag(QNxGeometry::kPatterned);
  occurrence->DependOn(pattern);
  pattern->GetOccurrenceCollection()->SetOccurrenceNodes(1, {original});
  pattern->GetOccurrenceCollection()->SetOccurrenceNodes(2, {occurrence});
  // The occurrence goes with its original whether or not dependents are asked for. A reference
  // turns false when its node is deleted and true again when the undo brings the node back, so the
  // same three references serve both rounds.
  for (const bool dependents : {true, false}) {
    DeleteData data({original});
    data.deleteDependents = dependents;
    ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest(&data)));
    EXPECT_FALSE(original || occurrence);
    EXPECT_TRUE(other);
    EXPECT_TRUE(part->Undo());
  }
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({other})));
  EXPECT_TRUE(original && occurrence);
  // Seen from the pattern it is different: its occurrence goes, but the original was there before
  // it and stays.
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({pattern})));
  EXPECT_TRUE(original);
  EXPECT_FALSE(occurrence);
}

// Mid-surfaces stand apart from the order of the part.
TEST(Delete, KeepsBelowTheEndWhatASimulationNeeds) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  const UloRef<QNxPart> model = part->GetPart();
  const auto surface =
      QNx::Make<QNxFeature>(model->GetFragment(), UloTemplateMgr::Get()->GetTemplate(QNxMidSurface::g_guidSrf), -2);
  model->MakeBrowserVisible(surface, nullptr, nullptr, QNxBrowserUtil::eAfter);
  // The surface is given the body of the post as what it is made from, so it needs the post, and
  // through it the plane.
  surface->SetState(0, FeatureVerbs::NameBodies(surface, {Feature(part, 3)->GetOutputBody()}));
  const UloRef<QNxNode> stop = model->GetStopNode();
  // Puts the end right behind the block, so that the bore, the pattern, the plane and the post all
  // stand below it.
  ASSERT_OK(QNxBrowserUtil::DoReorderSurgery(model, stop, stop, Feature(part, 0), QNxBrowserUtil::eAfter));
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteBelowStopNodeRequest(model->GetStopNode(), false)));
  // The bore and the pattern go. The post stays because the surface needs it, and the plane
  // because the post does.
  EXPECT_EQ(Rows(part), "Extrusion1, Work Plane1, Extrusion3, QNxMidSurface1");
  ASSERT_OK(QNxBrowserUtil::DoReorderSurgery(model, stop, stop, surface, QNxBrowserUtil::eAfter));
  // The end was moved without a request, so the part is updated here before it is measured. The
  // block is full again, 72, as its bores have been deleted.
  ASSERT_OK(model->UpdateComponent(false, nullptr));
  ExpectVolumes(part, {kBlock, kPost});
}

TEST(Delete, KeepsTheThicknessOfASheet) {
  Part part;
  const UloRef<QNxPart> model = part->GetPart();
  // The settings attribute points to this parameter as the thickness of the sheet.
  // LeavesNothingBehind wants parameters to go with the features that used them, but this one has
  // to stay even when its last user, the block, is deleted.
  const auto thickness = QNx::Make<QNxReal>(model->GetFragment(), L"Thickness", 0.2, false, false);
  thickness->SetUnitType(QNxUnitMeter());
  Ulo::New<DYxUserSettingsAttribute>(Ulo::SegmentOf(model), model, thickness);
  // Takes the first three lines of kPart and adds an extrusion that keeps the number 12, so the
  // block is still 13.1 and kFirst fits.
  Lines lines(kPart.begin(), kPart.begin() + 3);
  lines.push_back(
      L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"Thickness\" | Operation = Int 1 |; 12");
  ASSERT_OK(Replay(part, lines));
  ASSERT_OK(ReplayNext(Delete(kFirst)));
  EXPECT_TRUE(thickness);
  EXPECT_TRUE(part->Undo());
  // Now the other way to delete: with the end in front of the block, the whole part stands below
  // it.
  ASSERT_OK(QNxBrowserUtil::DoReorderSurgery(model, model->GetStopNode(), model->GetStopNode(), Feature(part, 0),
                                             QNxBrowserUtil::eBefore));
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteBelowStopNodeRequest(model->GetStopNode(), true)));
  EXPECT_EQ(Rows(part), "");
  EXPECT_TRUE(thickness);
}

TEST(Delete, TakesAllBelowTheEndOfThePart) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  // Moves the end behind the bore, feature 1, and deletes what then stands below it. If the move
  // fails, its result is returned and nothing is deleted.
  const auto run = [](KVxPartDoc* document) {
    const UloRef<QNxPart> model = document->GetPart();
    const UloRef<QNxNode> stop = model->GetStopNode();
    HWX_TRY(QNxBrowserUtil::DoReorderSurgery(model, stop, stop, Feature(document, 1), QNxBrowserUtil::eAfter));
    return document->ProcessChangeRequest(new RQxDeleteBelowStopNodeRequest(model->GetStopNode(), false));
  };
  ASSERT_OK(run(part));
  EXPECT_EQ(Rows(part), "Extrusion1, Extrusion2");
  ExpectVolumes(part, {kBlock - kBore});
  // A single undo has to bring back the pattern, the plane and the post together.
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(Rows(part), "Extrusion1, Extrusion2, Rectangular Pattern1, Work Plane1, Extrusion3");
  EXPECT_OK(part->ProcessChangeRequest(new RQxDeleteBelowStopNodeRequest)) << "there is nothing";
}

TEST(Delete, KeepsTheTableOfAFamilyInStep) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(Ulo::SegmentOf(fragment)));
  // The first row is the head, so Extrusion3 is column 1 and Extrusion2 column 2. The second row,
  // Small, computes both and is made the active one.
  table->AppendRow({L"Member", L"Extrusion3", L"Extrusion2"});
  table->AppendRow({L"Small", L"Compute", L"Compute"});
  table->SetDefaultRow(1);
  QNx::Make<QNxDeselTableNode>(fragment, UloRef<QNxNode>(), QNxDeselTableNode::kTable)->SetTable(table);
  // With the scope off, the delete counts for the whole family: the post goes, and its column with
  // it, so Extrusion2 moves from column 2 to column 1.
  YLxPartDeselUtil::SetEditScope(1, false);
  EXPECT_OK(ReplayNext(Delete(kPostFeature)));
  EXPECT_EQ(table->FindColumn(L"Extrusion3"), -1);
  EXPECT_EQ(table->FindColumn(L"Extrusion2"), 1);
  // With the scope on, the delete is meant for the active member. The bore stays in the part but
  // is suppressed, and the volume is the full 72, so the pattern cuts nothing either.
  YLxPartDeselUtil::SetEditScope(1, true);
  EXPECT_OK(ReplayNext(Delete(kBoreFeature)));
  // The scope is static and would reach into later tests, so it is switched off before the results
  // are checked. The deletes above use EXPECT because a failing ASSERT would leave the test with
  // the scope still on.
  YLxPartDeselUtil::SetEditScope(0, false);
  EXPECT_TRUE(Feature(part, 1)->IsDirectlySuppressed()) << "only the active member lacks it";
  ExpectVolumes(part, {kBlock});
}

TEST(Delete, RemovesFacesOfASolid) {
  Part part;
  // The cylinder is 4 high and the block just 2, so the hole goes right through. The finished body
  // enters the part as one feature, without a history of the hole.
  ZOxBODY body = Block(4, 4, 2);
  ZOxBODY hole;
  ASSERT_OK(zox::make_cylinder(1, 4, hole));
  ASSERT_OK(zox::subtract(hole, body));
  // Looks up the solid and its faces anew at each call, since the body changes between the calls.
  // The point (1, 0, 0.5) lies on the wall of the hole, whose radius is 1.
  const auto removeHole = [](KVxPartDoc* document) {
    const UloRef<QNxBody> solid = document->GetPart()->GetSolidBodies().front();
    return document->ProcessChangeRequest(
        new KVxDeleteFaceRequest({FaceAt(solid, {1, 0, 0.5}), FaceAt(solid, {0, 0, 0})}));
  };
  ASSERT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(body, part->GetPart(), true)));
  // Outside of solid editing the request is refused. The same call succeeds once the editing has
  // begun.
  EXPECT_EQ(removeHole(part).Code(), 0xE04B5DFE) << "no solid is edited";
  ASSERT_OK(part->ProcessChangeRequest(new KVxSolidEditRequest(Feature(part, 0))));
  ASSERT_OK(removeHole(part));
  // The first run is taken back because ExpectUndone needs the hole to be there. Its own run is
  // then redone, and 4 × 4 × 2 = 32 is the block without a hole.
  EXPECT_TRUE(part->Undo());
  ExpectUndone(part, removeHole);
  EXPECT_TRUE(part->Redo());
  ExpectVolumes(part, {32});
  ASSERT_OK(part->ProcessChangeRequest(new KVxEndSolidEditRequest));
  ExpectVolumes(part, {32});
  ExpectStored(part);
  ExpectVolumes(part, {32});
}

TEST(Delete, TakesTheConstructionEnvironmentDown) {
  Part part;
  // Builds the environment and a block in it directly, not through a request, so it opens a
  // transaction itself and has to commit it.
  const auto make = [](KVxPartDoc* document) {
    UloTransaction transaction(L"Construction");
    EXPECT_TRUE(document->InitializeExplicitEnvr());
    OYxRef added;
    EXPECT_OK(document->GetExplicitEnvrDataSegRoot()->AddGeometry(Block(1, 1, 1), added));
    transaction.Commit();
  };
  const auto run = [](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new OYDeleteCFReq(document->GetExplicitEnvrDataSegRoot()));
  };
  // There is no environment yet, and the request has to answer that with a code of its own.
  EXPECT_EQ(run(part).Code(), 0xE04B6352);
  make(part);
  ExpectUndone(part, run);
  // The undo has to bring back the geometry too, not just an empty environment.
  EXPECT_FALSE(part->GetExplicitEnvrDataSegRoot()->IsCollectorEmpty());
  EXPECT_TRUE(part->Redo());
  EXPECT_FALSE(part->IsCEDataAvailable() || part->GetExplicitEnvrDataSegRoot());
  make(part);
  EXPECT_TRUE(part->IsCEDataAvailable()) << "it can be made again";
  EXPECT_TRUE(part->GetExplicitEnvrInstanceNode());
}

// A circle on a face of the flat pattern of a plate, which stands upright in the folded part.
TEST(Delete, FreesAndEndsTransposedSketches) {
  Part part;
  ASSERT_OK(Replay(part, {kPart[0]}));
  const UloRef<QNxPart> folded = part->GetPart();
  // The plate is 0.5 thick and stands around x = 5, so its sides lie at 4.75 and 5.25. That is the
  // 0.25 which is checked on the copy later.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(folded, 0.5, 6, 4, {5, 0, 0})));
  ASSERT_OK(part->ProcessChangeRequest(new DYxFlatPatternCreateReq));
  auto* parts = Ulo::InterfaceSet(folded)->Find<IFxPart>(HWxGuidForIFxPart());
  const UloRef<QNxPart> flat = parts->GetFlatPatternPart();
  const UloRef<QNxBody> sheet = flat->GetStoredSolidBody();
  const std::vector<ZOxFACE> sides = DYxTransposeSketchUtil::GetSides(sheet->GetModelerBody());
  ASSERT_EQ(sides.size(), 2u);

  const SmartPtr<FixedPlaneReq> plane = new FixedPlaneReq(flat, {0, 0, 0}, WrgVector3d::kXAxis, WrgVector3d::kYAxis);
  ASSERT_OK(part->ProcessChangeRequest(plane));
  const SmartPtr<RQxSketchOnWorkplaneReq> made = new RQxSketchOnWorkplaneReq(flat, plane->GetPlane());
  ASSERT_OK(part->ProcessChangeRequest(made));
  const UloRef<QNxPlanarSketch> source = made->GetSketch();
  ASSERT_OK(part->ProcessChangeRequest(new RQxCircByCtrReq(source, nullptr, {1, 0.5}, {2, 0.5})));
  // The sketch is drawn on a plane and then moved to a side of the sheet. The one called beside
  // stays on the plane, and transposing it succeeds but makes no copy.
  ASSERT_OK(part->ProcessChangeRequest(
      new RQxReattachPartSketchRequest(flat, sheet, source, nullptr, sides[0], false, nullptr, true, false, false)));
  // Relies on the first geometry of the sketch being the centre point of the circle.
  const auto centre = [](const UloRef<QNxPlanarSketch>& sketch) {
    return UloRef<QNxPoint2>(sketch->GetGeometries().front())->GetPosition3d();
  };
  // The request works as a switch: it makes a copy in the folded part, and if the sketch has one
  // already, it takes the copy away and ends the link.
  const auto transpose = [&](KVxPartDoc* document) {
    return document->ProcessChangeRequest(new RQxTransposeSketchRequest({source}));
  };
  ExpectUndone(part, transpose);
  EXPECT_TRUE(part->Redo());
  UloRef<QNxPlanarSketch> copy = DYxTransposeSketchUtil::GetCopiedSketch(source);
  ASSERT_TRUE(copy && copy->GetFragment() == folded->GetFragment());
  EXPECT_NEAR(std::abs(centre(copy).x - 5), 0.25, 1e-9) << "on a side of the plate";
  const SmartPtr<RQxSketchOnWorkplaneReq> beside = new RQxSketchOnWorkplaneReq(flat, plane->GetPlane());
  ASSERT_OK(part->ProcessChangeRequest(beside));
  ASSERT_OK(part->ProcessChangeRequest(new RQxTransposeSketchRequest({beside->GetSketch()})));
  auto* sketches = FindInterface<IFxSketch>(GZx::InterfaceSet(part.Get()), HWxGuidForIFxSketch());
  EXPECT_TRUE(sketches->IsFlatPatternSourceSketch(source));
  EXPECT_FALSE(sketches->IsFlatPatternSourceSketch(beside->GetSketch())) << "it has no copy";
  ASSERT_OK(transpose(part));
  EXPECT_FALSE(copy || source->IsFPTransSourceSketch());

  ASSERT_OK(transpose(part));
  copy = DYxTransposeSketchUtil::GetCopiedSketch(source);
  // When the copy has been deleted by itself, the next run of the switch ends the link and does
  // not make a new copy.
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({copy})));
  ASSERT_OK(transpose(part));
  EXPECT_FALSE(source->IsFPTransSourceSketch()) << "its copy was deleted";
  // Takes back that run and the delete, so that the copy and its link are there again for the next
  // steps.
  ASSERT_TRUE(part->Undo() && part->Undo());

  // The place is noted before the source goes. The copy has to survive as a plain sketch in the
  // same place, without its mark and without the constraint that tied it to the source.
  const WrgPoint3d place = centre(copy);
  ASSERT_OK(part->ProcessChangeRequest(new RQxDeleteRequest({source})));
  ASSERT_TRUE(copy);
  EXPECT_FALSE(copy->IsFPTransCopiedSketch() || DYxTransposeSketchUtil::FindConstraint(copy));
  EXPECT_TRUE(centre(copy).isEqualTo(place));

  // What a feature has taken stays as it is.
  ASSERT_TRUE(part->Undo());
  ExtrudeData data(folded);
  // The copy becomes the profile of an extrusion and is thereby consumed.
  data.SetProfileReq(new NFxProfileCreateReq);
  data.GetProfileReq()->SetSketch(copy);
  data.SetDistance(L"1 cm");
  data.SetOperation(QNxOperationEnum::E_Base);
  ASSERT_OK(part->ProcessChangeRequest(new RQxExtrudeCreateRequest(&data)));
  const std::vector<double> volumes = Volumes(part);
  // Three ways to end the link: break it, transpose again and delete the source. Transposing again
  // took a free copy away above, but a consumed one has to stay, or the extrusion would lose its
  // profile. The undo at the end gives each of them the same start.
  const SmartPtr<GZxChangeRequest> ends[] = {new RQxTransposeBreakLinkRequest({copy}),
                                             new RQxTransposeSketchRequest({source}), new RQxDeleteRequest({source})};
  for (const auto& request : ends) {
    SCOPED_TRACE(&request - ends);
    ASSERT_OK(part->ProcessChangeRequest(request));
    ASSERT_TRUE(copy && copy->IsConsumed());
    EXPECT_FALSE(copy->IsFPTransCopiedSketch());
    EXPECT_TRUE(centre(copy).isEqualTo(place));
    ExpectVolumes(part, volumes);
    ASSERT_TRUE(part->Undo());
  }
}

TEST(Delete, LeavesThePartItsFolders) {
  // Folders are nodes with a row like any other, so they can get into the set of a delete. They
  // are refused with the same code as origin planes.
  for (const wchar_t* label : {L"Origin", L"Solid Bodies", L"Surface Bodies"}) {
    Part part;
    ASSERT_OK(Replay(part, kPart));
    QNxNodes rows;
    QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetPart()->GetFragment(), rows);
    const auto row = std::ranges::find_if(rows, [&](const auto& node) { return node->GetBrowserLabel() == label; });
    ASSERT_NE(row, rows.end());
    DeleteData data(QNxNodeSet{*row});
    EXPECT_EQ(part->ProcessChangeRequest(new RQxDeleteRequest(&data)).Code(), 0xE04B6339);
  }
}

TEST(Delete, EndsTheEditingOfASketchThatGoesAlong) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  std::vector<UloRef<QNxSketch>> sketches;
  // Takes the sketch of the bore, which is then put into editing.
  Feature(part, 1)->GetSketches(sketches);
  auto* editing = dynamic_cast<YLxTargetCtx*>(part->GetCommandCtx(true));
  editing->Attach(part->GetPart(), sketches.front());
  // A sketch in editing can't be deleted itself, as RefusesWhatOthersKeep shows, but it may go
  // along with its feature. The editing has to end then, or it would hold on to a sketch that is
  // gone.
  ASSERT_OK(ReplayNext(Delete(kBoreFeature)));
  EXPECT_FALSE(sketches.front() || editing->IsEnabled());
}

TEST(Delete, GivesEachSketchOnAPlaneOneOfItsOwn) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  // The plane already carries the sketch of the post. This adds a second one with a circle, and
  // the detach ends its editing before the plane is deleted.
  ASSERT_OK(ReplayNext(L"RQxSketchOnWorkplaneReq | Plane = UloRef 41.1 |; 50"));
  ASSERT_OK(ReplayNext(L"RQxCircByCtrReq | Center = DoubleVect 3 3 | Radius = Double 0.5 |; 51"));
  ASSERT_OK(ReplayNext(L"NFxSketchDetachReq |; 52"));
  ASSERT_OK(ReplayNext(Delete(kPlane, false)));
  QNxNodes rows;
  QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetPart()->GetFragment(), rows);
  // One plane was deleted and two have come in its place, one for each sketch. All rows have to be
  // healthy, so neither sketch has lost its support.
  EXPECT_EQ(std::ranges::count_if(rows, [](const auto& row) { return !!UloRef<QNxPlane>(row); }), 2);
  for (const UloRef<QNxNode>& row : rows) EXPECT_TRUE(row->IsHealthy()) << HWxText::ToUtf8(row->GetBrowserLabel());
}

TEST(Delete, LeavesWhatStandsBelowTheEndOfThePart) {
  Part part;
  ASSERT_OK(Replay(part, kPart));
  const UloRef<QNxFeature> bore = Feature(part, 1);
  const UloRef<QNxPart> model = part->GetPart();
  const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
  // Puts the end right behind the block, so the bore stands below it.
  move->SetRequestData(model, model->GetStopNode(), model->GetStopNode(), Feature(part, 0), QNxBrowserUtil::eAfter);
  ASSERT_OK(part->ProcessChangeRequest(move));
  // The line asks for dependents and the bore cuts this block, yet the bore has to stay because it
  // is below the end.
  ASSERT_OK(ReplayNext(Delete(kFirst)));
  EXPECT_TRUE(bore);
}

TEST(Delete, RefusesWhatAFeatureIsMadeOf) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 1 |; 10", L"NFxProfileCreateReq |; 20",
       LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "30 mm" |; 30)",
       L"RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 31",
       L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 2 |; 32", L"NFxProfileCreateReq |; 33",
       LR"(Create Loft Feature | Operation = Int 1 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 21.1 | )"
       LR"(TangentType0 = Int 0 | Weight0 = String "0" | Angle0 = String "90 deg" | Profile1 = UloRef 34.1 | )"
       LR"(TangentType1 = Int 0 | Weight1 = String "0" | Angle1 = String "90 deg" |; 50)"}));
  // The map is a copy, so the deletes in the loop can't disturb the iteration.
  const std::map<uint32_t, UloRef<QNxNode>> nodes = part->GetPart()->GetFragment()->NodesById();
  for (const auto& [id, node] : nodes) {
    // Picks the nodes by the name of their type. Dependents are switched off below, so the request
    // can't settle the matter by taking the whole loft along; it has to fail.
    if (!node || node.TypeOf()->Name() != "QNxStateRowSet") continue;
    DeleteData data({node});
    data.deleteDependents = false;
    EXPECT_FALSE(part->ProcessChangeRequest(new RQxDeleteRequest(&data)).IsOk());
  }
}

TEST(Delete, TakesADimensionWithoutTheFeaturesOfItsSketch) {
  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 1 |; 10",
             LR"(RQxDiameterDimensionReq | Arc = UloRef 11.1 | Diameter = String "20 mm" |; 12)",
             L"NFxProfileCreateReq |; 20",
             LR"(Create Extrusion | Profile = UloRef 21.1 | Distance = String "1 cm" | Operation = Int 1 |; 30)"}));
  ASSERT_OK(
      ReplayNext(L"Delete Feature | Node Set = UloRefVect 13.1 | Delete Dependent Features = Bool true | "
                 L"Delete Consumed Sketches = Bool true |; 40"));
  ExpectVolumes(part, {3.14159265358979});
}
