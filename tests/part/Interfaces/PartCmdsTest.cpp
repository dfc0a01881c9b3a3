/*
 * Checks that command interfaces turn input models into requests, and that they know which
 * feature, body or part a selection belongs to. Pattern data goes full circle: one model makes the
 * feature, a second is filled by a read request and then changes that feature through edit
 * requests. Other tests cover extra inputs of a feature and the start values of holes. Null models
 * and selections are passed in along the way, and have to be met with an empty answer or no
 * effect.
 */
#include "others/ifx/IFxFeatureCmds.h"

#include "Request/FeatureData.h"
#include "Request/Hole/HoleData.h"
#include "gz/GZxSelectionSet.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "qn/feature/QNxAuxState.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxPattern.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/RectPatternRequest.h"
#include "yl/select/KVxBodyNodeSelection.h"

namespace {
// A block of 4 × 4 × 2 with a corner in the origin.
struct PartCmds : testing::Test {
  PartCmds() {
    // 4 * 4 * 2 gives the volume of 32 that the patterns below multiply.
    EXPECT_OK(Replay(
        part, {LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)", LR"(NFxProfileCreateReq |; 11)",
               LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)"}));
    block = part->GetPart()->GetAllFeatures().front();
    body = block->GetOutputBody();
    // The scene node is looked up by the body, so the replay has to come first.
    bodyNode = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  }
  template <class Interface>
  Interface& Get(const HWxGUID& guid) {
    return *GZx::InterfaceSet(part.Get())->Find<Interface>(guid);
  }
  // The point is the middle of the top, as the block reaches from z = 0 to 2. Each call makes a
  // new selection.
  SmartPtr<KVxFaceSelection> TopFace() const {
    return new KVxFaceSelection(bodyNode, FaceAt(body, {2, 2, 2}), 0, TQxScenePath::To(bodyNode), {2, 2, 2}, {}, {},
                                {});
  }

  Part part;
  UloRef<QNxFeature> block;
  UloRef<QNxBody> body;
  UloRef<KVxBodyNode> bodyNode;
};
}  // namespace

TEST_F(PartCmds, MakeTheRequestsOfTheirInputModels) {
  auto& extrude = Get<IFxExtrudeCmd>(HWxGuidForIFxExtrudeCmd());
  auto& pattern = Get<IFxPatternCmd>(HWxGuidForIFxPatternCmd());
  FeatureDataOf<KVxRectPatternData> rows(part->GetPart());
  rows.SetFeaturesToPattern({block});
  // Steps of 5 along an edge of 4 leave a gap, so three blocks make 3 * 32 without overlap.
  rows.SetRow(0, {QNx::Make<QNxLine3>(block->GetFragment(), WrgLineSeg3d({0, 0, 0}, {1, 0, 0})), L"3", L"5 cm"});
  ASSERT_OK(part->ProcessChangeRequest(pattern.GetRequestObject(&rows)));
  ExpectVolumes(part, {3 * 32.0});

  FeatureDataOf<KVxRectPatternData> read(part->GetPart());
  // The feature goes in first: the read request fills the model from it, rows and patterned
  // features included.
  read.SetFeature(part->GetPart()->GetAllFeatures().back());
  ASSERT_OK(pattern.GetReadRequestObject(&read)->Execute(part));
  EXPECT_EQ(read.GetFeaturesToPattern(), QNxNodes{block});
  EXPECT_EQ(read.GetRows()[0].direction, rows.GetRows()[0].direction);
  EXPECT_FALSE(read.GetRows()[1].direction);
  // A second row of two turns the three blocks into six, and an empty row takes it away again.
  read.SetRow(1, {QNx::Make<QNxLine3>(block->GetFragment(), WrgLineSeg3d({0, 0, 0}, {0, 1, 0})), L"2", L"5 cm"});
  ASSERT_OK(part->ProcessChangeRequest(pattern.GetEditRequestObject(&read)));
  ExpectVolumes(part, {6 * 32.0});
  read.SetRow(1, {});
  ASSERT_OK(part->ProcessChangeRequest(pattern.GetEditRequestObject(&read)));
  ExpectVolumes(part, {3 * 32.0});

  FeatureDataOf<ExtrudeData> data(part->GetPart());
  EXPECT_TRUE(extrude.GetRequestObject(&data));
  EXPECT_FALSE(extrude.GetRequestObject(&rows) || pattern.GetRequestObject(&data)) << "the model of another command";
  EXPECT_FALSE(extrude.GetRequestObject(nullptr) || pattern.GetReadRequestObject(nullptr));
  EXPECT_EQ(extrude.DefaultOperation(), 3);
  EXPECT_EQ(Get<IFxHoleCmd>(HWxGuidForIFxHoleCmd()).DefaultOperation(), 2);
  EXPECT_TRUE(Get<IFxFilletCmd>(HWxGuidForIFxFilletCmd()).AllowSelectionOnMultipleBodies());
  EXPECT_FALSE(Get<IFxBendCmd>(HWxGuidForIFxBendCmd()).AllowSelectionOnMultipleBodies());

  const UloRef<QNxNode> made = part->GetPart()->GetAllFeatures().back();
  // The pattern and the index handed in here are the ones read back; a face of the block leads to
  // no pattern.
  const SmartPtr<GZxSelection> second = new KVxPatternOccuranceSelection(made, 2, TQxScenePath::To(bodyNode));
  EXPECT_EQ(pattern.GetSelectedPattern(second), made);
  EXPECT_EQ(pattern.GetSelectedOccurrenceIndex(second), 2u);
  EXPECT_FALSE(pattern.GetSelectedPattern(TopFace()) || pattern.GetSelectedPattern(nullptr));
}

TEST_F(PartCmds, KnowWhatWasPicked) {
  auto& extrude = Get<IFxExtrudeCmd>(HWxGuidForIFxExtrudeCmd());
  auto& features = Get<IFxFeature>(HWxGuidForIFxFeature());
  const SmartPtr<KVxFaceSelection> face = TopFace();
  Part other;
  // The same face is accepted for its own part and refused for another document.
  EXPECT_TRUE(extrude.IsInsideComponent(part, face.Get()) && extrude.IsTerminationSelectionValid(face.Get(), part));
  EXPECT_FALSE(extrude.IsInsideComponent(other, face.Get()) || extrude.IsTerminationSelectionValid(face.Get(), other));
  EXPECT_FALSE(extrude.IsInsideComponent(part, nullptr) || extrude.IsTerminationSelectionValid(nullptr, part));

  UloRef<QNxBody> picked;
  QNxOccurrencePtr occurrence;
  EXPECT_TRUE(extrude.GetDataForBrepId(part->GetPart(), face.Get(), picked, occurrence));
  EXPECT_EQ(picked, body);
  // The cast gives the null its type, which a bare nullptr would leave open.
  EXPECT_FALSE(extrude.GetDataForBrepId(part->GetPart(), static_cast<KVxFaceSelection*>(nullptr), picked, occurrence));

  const SmartPtr<GZxSelectionSet> selected = new GZxSelectionSet;
  // Holds the set by reference, so each call sees what has been added or removed since.
  const auto find = [&](const HWxGUID& kind) { return features.GetSelectedFeatureNode(selected, kind); };
  EXPECT_FALSE(find(QNxExtrusion::g_guid));
  selected->Add(face);
  EXPECT_EQ(find(QNxExtrusion::g_guid), block) << "by a face that it made";
  EXPECT_FALSE(find(QNxCombine::g_guid));
  const SmartPtr<GZxSelection> whole = new KVxFeatureSelection(block, TQxScenePath::To(bodyNode), {});
  selected->Add(whole);
  // Both picks lead to the same block, yet with more than one item in the set the method gives no
  // answer.
  EXPECT_FALSE(find(QNxExtrusion::g_guid)) << "two are selected";
  selected->Remove(face);
  EXPECT_EQ(find(QNxExtrusion::g_guid), block);
  EXPECT_FALSE(features.GetSelectedFeatureNode(nullptr, QNxExtrusion::g_guid));
}

TEST_F(PartCmds, GiveFeaturesMoreInputs) {
  auto& features = Get<IFxFeature>(HWxGuidForIFxFeature());
  const auto value = [&](double number) { return QNx::Make<QNxReal>(block->GetFragment(), number, false); };
  const auto first = value(1), second = value(2);
  UloTransaction transaction(L"inputs");
  // The second value under one name takes the place of the first, which also leaves the inputs;
  // otherwise the block would still depend on it.
  for (const auto& state : {first, second}) features.SetAuxState(block, "tolerance", state);
  transaction.Commit();
  EXPECT_EQ(QNxAuxState::Of(block, "tolerance"), second);
  EXPECT_FALSE(std::ranges::count(block->Inputs(), UloRef<QNxNode>(first)));
  EXPECT_TRUE(std::ranges::count(block->Inputs(), UloRef<QNxNode>(second)));
  features.SetAuxState(nullptr, "tolerance", first);
  features.SetState(nullptr, 1, first);
  EXPECT_FALSE(QNxAuxState::Of(block, "other") || QNxAuxState::Of(nullptr, "tolerance"));

  FeatureDataOf<ExtrudeData> data(part->GetPart());
  std::vector<UloRef<QNxPlanarSketch>> sketches;
  features.GetEditingFeaturePlanarSketches(&data, sketches);
  features.GetEditingFeaturePlanarSketches(nullptr, sketches);
  EXPECT_TRUE(sketches.empty());
  // Until the model has a feature there are no sketches to report. With the block set, the sketch
  // of its profile comes back.
  data.SetFeature(block);
  features.GetEditingFeaturePlanarSketches(&data, sketches);
  EXPECT_EQ(sketches, std::vector{part->GetBaseSketch()});
  features.SetRolledComponentNode(&data, nullptr, bodyNode);
  // The one node given answers for both values of the flag.
  EXPECT_EQ(data.GetComponentNode(false), bodyNode);
  EXPECT_EQ(data.GetComponentNode(true), bodyNode);
}

TEST_F(PartCmds, StartHolesInTheUnitsOfThePart) {
  auto& holes = Get<IFxHoleCmd>(HWxGuidForIFxHoleCmd());
  FeatureDataOf<HoleData> hole(part->GetPart());
  holes.InitData(nullptr, 1);
  // The size comes in centimetres and is written in the part's millimetres: 1 becomes 10.000 mm.
  holes.InitData(&hole, 1);
  EXPECT_EQ(hole.GetHoleDepth(), L"10.000 mm");
  const auto thickness = QNx::Make<QNxReal>(block->GetFragment(), L"Thickness", 0.2, false, false);
  // This attribute alone changes nothing. Once the document has the flat pattern subtype, the
  // depth becomes the name of the thickness parameter, while the diameter still comes from the
  // size of 2.
  Ulo::New<DYxUserSettingsAttribute>(Ulo::SegmentOf(block), part->GetPart(), thickness);
  holes.InitData(&hole, 2);
  EXPECT_EQ(hole.GetHoleDepth(), L"20.000 mm") << "a part without a flat pattern is no sheet";
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  holes.InitData(&hole, 2);
  EXPECT_EQ(hole.GetHoleDepth(), L"Thickness");
  EXPECT_EQ(hole.GetHoleDiameter(), L"20.000 mm");
}

// The face keeps its name, and belongs to the feature that moved it.
TEST(PickedFace, BelongsToTheFeatureThatMovedIt) {
  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
             L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"2 cm\" | Operation = Int 1 |; 12",
             L"Create Push Face | Faces = ENTITYVect @2,2,2 | Move Type = Int 0 | Distance = String \"1 cm\" |; 20"}));
  const UloRef<QNxFeature> push = part->GetPart()->GetAllFeatures().back();
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxBodyNode>(body);
  const SmartPtr<GZxSelectionSet> selected = new GZxSelectionSet;
  // The push moved the top up by 1 cm, from z = 2 to 3, so that is where the face is looked for.
  const SmartPtr<KVxFaceSelection> face =
      new KVxFaceSelection(node, FaceAt(body, {2, 2, 3}), 0, TQxScenePath::To(node), {2, 2, 3}, {}, {}, {});
  selected->Add(face);
  auto& features = *GZx::InterfaceSet(part.Get())->Find<IFxFeature>(HWxGuidForIFxFeature());
  // Extrusion and push both had a part in this face; asked for the push's kind, the method finds
  // the push.
  EXPECT_EQ(features.GetSelectedFeatureNode(selected, push->GetTemplateGUID()), push);
}
