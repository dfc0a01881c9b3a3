/*
 * Builds loft features from rows of states and checks the solids they produce by volume, against
 * values worked out by hand. The fixture's helpers stack up: a circle becomes a sketch, a loop, a
 * profile and then a wire set in a section row; rows are collected into a set; the set becomes one
 * state of the feature. Nothing is computed until Update runs, so each test wires up its states
 * first, updates, and then measures the body given to the loft.
 */
#include <gtest/gtest.h>

#include <functional>
#include <numbers>

#include "Parts.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxNumber.h"
#include "qn/units/QNxReal.h"
#include "zo/body/Measure.h"
#include "zo/entities/Entities.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Row = UloRef<QNxStateRow>;

struct LoftFeatures : testing::Test, TestPart {
  // Fills only the positions named; a row may leave the others unset, as the sections without a
  // tangent type or weight do.
  Row MakeRow(const std::vector<std::pair<std::size_t, UloRef<QNxState>>>& states) {
    const auto row = QNx::Make<QNxStateRow>(fragment);
    for (const auto& [position, state] : states) row->SetState(position, state);
    return row;
  }
  UloRef<QNxReal> Number(double value) { return QNx::Make<QNxReal>(fragment, value, false); }
  // A circle round the z axis
  Row Circle(double radius, const UloRef<QNxTransform>& place) {
    const auto sketch = QNx::Make<QNxPlanarSketch>(fragment, place);
    const auto centre = UloRef(Ulo::New<QNxPoint2>(design, sketch, WrgPoint2d{0, 0}));
    const UloRef<QNxCurve2> circle(Ulo::New<QNxArc2>(design, sketch, centre, radius));
    const auto loops = QNxRxUtil::CreateTransientLoopFromSelectedCurves({circle});
    return MakeRow({{QNxLoftSectionState::kProfile, QNx::Make<QNxProfile>(fragment, sketch, loops)->GetWireSet()}});
  }
  UloRef<QNxTransform> At(double height) {
    return QNx::Make<QNxTransform>(fragment, WrgMatrix3d::translation({0, 0, height}));
  }
  UloRef<QNxStateRowSet> Rows(const std::vector<Row>& rows) {
    const auto set = QNx::Make<QNxStateRowSet>(fragment);
    set->Collect({rows.begin(), rows.end()});
    return set;
  }
  // Sets just the states that the lofts here have in common. The feature is returned so that a
  // test can add rails, a type or areas before it updates.
  UloRef<QNxFeature> Loft(const std::vector<Row>& sections, int operation, const UloRef<QNxBody>& body) {
    const auto loft = NewFeature(QNxLoft::g_guid);
    loft->SetState(QNxLoftState::kSections, Rows(sections));
    loft->SetState(QNxLoftState::kOperation, QNx::Make<QNxOperationEnum>(fragment, operation));
    const auto bodies = QNx::Make<QNxBodyStateSet>(fragment);
    bodies->SetBodies({body});
    loft->SetState(QNxLoftState::kBodies, bodies);
    return loft;
  }
  static zox::TopologyPtr ShapeOf(const UloRef<QNxBody>& body) { return body->GetModelerBody().Topology(); }
  // The && keeps Measure from being reached with a null shape; a body without one fails the
  // expectation.
  static double Volume(const UloRef<QNxBody>& body) {
    zox::Measures measures;
    EXPECT_TRUE(ShapeOf(body) && zox::Measure(*ShapeOf(body), measures).IsOk());
    return measures.volume;
  }
};
}  // namespace

TEST_F(LoftFeatures, FollowTheirSections) {
  // Kept in a variable because the test moves the upper circle through it.
  const auto place = At(3);
  const auto solid = NewBody();
  const Row low = Circle(2, At(0)), high = Circle(1, place);
  const auto loft = Loft({low, high}, QNxOperationEnum::E_Base, solid);
  ASSERT_TRUE(Update().IsOk());
  // A cone frustum has the volume pi * h / 3 * (R² + R * r + r²). With h = 3, R = 2 and r = 1 that
  // is pi * (4 + 2 + 1) = 7 pi.
  EXPECT_NEAR(Volume(solid), 7 * kPi, 1e-6);

  // Twice the height, 6 instead of 3, gives twice the volume.
  place->EditValue(WrgMatrix3d::translation({0, 0, 6}));
  ASSERT_TRUE(Update().IsOk());
  EXPECT_NEAR(Volume(solid), 14 * kPi, 1e-6);

  const zox::TopologyPtr before = ShapeOf(solid);
  // The new middle section lies on the cone already there: halfway between radius 2 and radius 1
  // it is 1.5. The volume must therefore stay at 14 pi although the loft now has three sections.
  loft->State<QNxStateRowSet>(QNxLoftState::kSections)->Collect({low, Circle(1.5, At(3)), high});
  ASSERT_TRUE(Update().IsOk());
  EXPECT_NEAR(Volume(solid), 14 * kPi, 1e-6);
  // Faces are looked up by name, since an index may change when the shape is computed anew. Each
  // name from before the extra section must still be found, or whatever refers to those faces
  // would lose them.
  for (const zox::Face& face : before->Faces()) {
    EXPECT_NE(ShapeOf(solid)->Find(zox::EntityKind::Face, face.name), zox::kNoIndex);
  }
}

// The loft goes from the top of a cuboid to a point above it, without a bend between the walls. Its section is the
// border of the top, or the same drawn on it.
TEST_F(LoftFeatures, GoOnWithTheFacesOfABody) {
  // Takes the section from the body itself: the loop id fills the matched loop from the first loop
  // of the face, and the profile is built on that loop.
  const auto border = [&](const UloRef<QNxBody>& solid, const ZOxFACE& top) -> UloRef<QNxWireSet> {
    const auto loop = QNx::Make<QNxMatchedLoop>(fragment);
    QNx::Make<QNxLoopId>(fragment, solid, zox::get_all_loops(top).front(), loop, 0u, nullptr, NamingVersion_LATEST());
    return QNx::Make<QNxProfile3d>(fragment, loop)->GetWireSet();
  };
  // Draws the section instead. The face sets the plane, the aligner carries the transform to the
  // plane, and the sketch follows the transform, so the square ends up on the top once the part is
  // updated.
  const auto drawn = [&](const UloRef<QNxBody>& solid, const ZOxFACE& top) -> UloRef<QNxWireSet> {
    const auto plane = QNx::Make<QNxPlane>(fragment, WrgPlane());
    QNx::Make<QNxFacePlaneId>(fragment, solid, top, false, plane, NamingVersion_LATEST());
    const auto place = QNx::Make<QNxTransform>(fragment);
    QNx::Make<QNxFaceAligner>(fragment, plane, place);
    const auto sketch = QNx::Make<QNxPlanarSketch>(fragment, place);
    std::vector<UloRef<QNxPoint2>> points;
    for (const WrgPoint2d& at : {WrgPoint2d{-0.5, -0.5}, {0.5, -0.5}, {0.5, 0.5}, {-0.5, 0.5}}) {
      points.emplace_back(Ulo::New<QNxPoint2>(design, sketch, at));
    }
    std::vector<UloRef<QNxCurve2>> lines;
    // Neighbouring lines share their end points, and the remainder takes the last line back to
    // point 0, which closes the loop.
    for (size_t i = 0; i < 4; ++i)
      lines.emplace_back(Ulo::New<QNxLine2>(design, sketch, points[i], points[(i + 1) % 4]));
    const auto loops = QNxRxUtil::CreateTransientLoopFromSelectedCurves(lines);
    return QNx::Make<QNxProfile>(fragment, sketch, loops)->GetWireSet();
  };
  // The two lambdas have different types; std::function lets them stand in one array.
  const std::function<UloRef<QNxWireSet>(const UloRef<QNxBody>&, const ZOxFACE&)> ways[] = {border, drawn};
  for (const auto& way : ways) {
    const auto solid = NewBody();
    // Starting at -0.5 with length 1, the cuboid is centred on the z axis, under the tip and round
    // the square drawn from -0.5 to 0.5.
    Cuboid(solid, -0.5);
    // The body is empty until the cuboid is computed, so this must come before its faces are read.
    ASSERT_TRUE(Update().IsOk());
    const ZOxBODY shape = solid->GetModelerBody();
    const auto isTop = [&](const ZOxFACE& face) {
      // The top lies at z = 0.5. The walls and the bottom reach down to -0.5, so their lowest z
      // fails the test.
      return zox::BoxOf(*shape.Topology(), zox::EntityKind::Face, face.Index()).Min().z > 0.4;
    };
    const std::vector<ZOxFACE> faces = zox::get_all_faces(shape);
    const auto tangent = QNx::Make<QNxLoftTangentTypeEnum>(fragment, QNxLoftTangentTypeEnum::E_Tangent);
    const Row walls = MakeRow({{QNxLoftSectionState::kProfile, way(solid, *std::ranges::find_if(faces, isTop))},
                               {QNxLoftSectionState::kTangentType, tangent},
                               {QNxLoftSectionState::kWeight, Number(1)}});
    const auto tip = QNx::Make<QNxPoint3>(fragment, WrgPoint3d(0, 0, 3.5));
    Loft({walls, MakeRow({{QNxLoftSectionState::kPoint, tip}})}, QNxOperationEnum::E_Join, solid);
    ASSERT_TRUE(Update().IsOk());
    // The cuboid gives 1. Over a height of 3.5 - 0.5 = 3 the expected width is 1 - 2t² + t³, which
    // starts with slope 0, level with the walls, and ends at 0. The integral of its square from 0
    // to 1 is 31 / 70.
    EXPECT_NEAR(Volume(solid), 1 + 3 * 31. / 70, 1e-6);
  }
}

TEST_F(LoftFeatures, RunAlongALineWithAnAreaOnIt) {
  const auto solid = NewBody();
  const auto loft = Loft({Circle(1, At(0)), Circle(1, At(6))}, QNxOperationEnum::E_Base, solid);
  const auto sketch = QNx::Make<QNxSketch3d>(fragment);
  const auto point = [&](double height) { return QNx::Make<QNxPoint3>(fragment, WrgPoint3d(0, 0, height)); };
  const UloRef<QNxCurve3> line = QNx::Make<QNxLine3>(fragment, point(0), point(6));
  sketch->AddGeometry(line);
  const auto path = QNx::Make<QNxProfile3d>(fragment, QNxRxUtil::CreateTransientLoopFromSelectedCurves({line}), true);
  // The rail is itself a row, with its wire set at the same profile position as in a section.
  loft->SetState(QNxLoftState::kRails, Rows({MakeRow({{QNxLoftSectionState::kProfile, path->GetWireSet()}})}));
  loft->SetState(QNxLoftState::kType, QNx::Make<QNxLoftTypeEnum>(fragment, QNxLoftTypeEnum::E_Area));
  // Makes a new state at each call, so that the two flags of the area do not share one node.
  const auto yes = [&] { return QNx::Make<QNxBool>(fragment, true); };
  // Scales the area, not the radius: four times the area at the middle means radius 2.
  const auto scale = Number(4);
  loft->SetState(QNxLoftState::kAreas, Rows({MakeRow({{QNxLoftAreaState::kShare, Number(0.5)},
                                                      {QNxLoftAreaState::kScale, scale},
                                                      {QNxLoftAreaState::kDriving, yes()},
                                                      {QNxLoftAreaState::kByShare, yes()}})}));
  ASSERT_TRUE(Update().IsOk());
  // The radius grows from 1 to 2 and back along a parabola.
  EXPECT_NEAR(Volume(solid), 6 * kPi * 43. / 15, 1e-5);
}
