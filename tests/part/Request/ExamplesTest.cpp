#include <cmath>
#include <filesystem>
#include <numbers>

#include "Request/SuppressReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/XTxThreadInfo.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "yl/feature/FeatureVerbs.h"
#include "zo/Coil.h"

namespace {
const std::filesystem::path kExamples = KELVO_EXAMPLES;

HWxResult Replay(const Part& part, const std::filesystem::path& transcript) {
  return SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.wstring(), part);
}
}  // namespace

TEST(Examples, MakeParts) {
  for (const auto& transcript : std::filesystem::directory_iterator(kExamples)) {
    SCOPED_TRACE(transcript.path().filename());
    Part part;
    ASSERT_TRUE(Replay(part, transcript).IsOk());
    EXPECT_FALSE(part->GetPart()->GetAllFeatures().empty());
    ExpectStored(part);
  }
}

TEST(Examples, TheCoverShowsHowItIsMade) {
  Part part;
  ASSERT_TRUE(Replay(part, kExamples / "cover.txt").IsOk());
  const std::string bodies = R"(
  Solid Bodies(2)
    Solid1
      Extrusion1
        Sketch1
      Bore
        Sketch2
      Rectangular Pattern1
        Originals
          Bore
            Sketch2
        Occurrence
        Occurrence
        Occurrence
        Occurrence
        Occurrence
        Occurrence
        Occurrence
        Occurrence
    Solid2
      Extrusion3
        Sketch3)";
  const std::string features = R"(
  Extrusion1
    Sketch1
  Bore
    Sketch2
  Rectangular Pattern1
    Originals
      Bore
        Sketch2
    Occurrence
    Occurrence
    Occurrence
    Occurrence
    Occurrence
    Occurrence
    Occurrence
    Occurrence
  Extrusion3
    Sketch3
  End of Part)";
  const auto shown = [&] {
    const std::string rows = ShownTree(part);
    return rows.substr(rows.find('\n', 1));  // the first one has the name of the file
  };
  const std::string tree = shown();
  EXPECT_TRUE(tree.starts_with(bodies)) << tree;
  EXPECT_TRUE(tree.ends_with(features)) << tree;
  EXPECT_TRUE(part->Undo());
  EXPECT_NE(shown(), tree);
  EXPECT_TRUE(part->Redo());
  EXPECT_EQ(shown(), tree);
  ExpectStored(part);
  EXPECT_EQ(shown(), tree);
}

TEST(Examples, TheCoverFollowsItsParameters) {
  constexpr double pi = std::numbers::pi;
  Part part;
  ASSERT_TRUE(Replay(part, kExamples / "cover.txt").IsOk());
  const auto expectCover = [&](double thickness, double bores, double radius) {
    ASSERT_TRUE(part->GetPart()->UpdateComponent(false, nullptr).IsOk());
    const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
    EXPECT_NEAR(MeasuresOf(body).volume, thickness * (72 - bores * pi * radius * radius), 1e-6);
  };
  expectCover(1, 8, 0.4);
  Edit(part, L"bore", L"thickness");
  expectCover(1, 8, 0.5);
  Edit(part, L"thickness", L"20 mm");
  expectCover(2, 8, 1);
  Edit(part, L"pitch", L"60 mm");  // only the first two of a row still stand on it
  Edit(part, L"thickness", L"10 mm");
  expectCover(1, 2, 0.5);
  Edit(part, L"pitch", L"30 mm");
  const UloRef<QNxPattern> pattern(part->GetPart()->GetAllFeatures()[2]);
  ASSERT_TRUE(pattern);
  pattern->SetSuppressed(3, true);
  expectCover(1, 7, 0.5);
  SuppressData bores({part->GetPart()->GetAllFeatures()[1], pattern});
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&bores)));
  Edit(part, L"thickness", L"20 mm");
  expectCover(2, 0, 0);
  ASSERT_OK(part->ProcessChangeRequest(new RQxUnsuppressRequest(&bores)));
  expectCover(2, 7, 1);
}

TEST(Examples, TheHousingFollowsItsParameters) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "housing.txt"));
  const auto expectHousing = [&](double height, double bottom, double draft, double rib) {
    // The sides lean inwards from the bottom on. Two ribs stand across, a boss with a thread in the middle.
    const double lean = draft * std::numbers::pi / 180, inwards = bottom / 2 / std::cos(lean);
    const auto volume = [&](double from, double to, double less) {
      const auto area = [&](double z) {
        const double side = 2 * (z * std::tan(lean) + less);
        return (8 - side) * (5 - side);
      };
      return (to - from) / 6 * (area(from) + 4 * area((from + to) / 2) + area(to));
    };
    const double top = height * 2 / 3, width = 5 - 2 * (inwards + std::tan(lean) * (top + bottom) / 2);
    const double boss = height / 2 - bottom;
    ExpectVolumes(part, {volume(0, height, 0) - volume(bottom, height, inwards) + 2 * rib * width * (top - bottom) +
                         std::numbers::pi * (0.25 - 0.21 * 0.21) * boss});
    const ZOxFACE bore = FaceAt(part->GetPart()->GetStoredSolidBody(), {4.21, 2.5, height / 2 - 0.1});
    const zox::MarkValue* thread = zox::get_mark(bore, zox::Mark::Name, XTxThreadInfo::kMark);
    ASSERT_TRUE(thread);
    EXPECT_NEAR(std::abs(thread->numbers[1] - thread->numbers[0]), boss, 1e-9);
  };
  const struct {
    const wchar_t *height, *bottom, *draft, *rib;
    double values[4];
    bool fits = true;
  } steps[] = {
      {L"30 mm", L"4 mm", L"2 deg", L"1.5 mm", {3, 0.4, 2, 0.15}},
      {L"45 mm", L"6 mm", L"2 deg", L"1.5 mm", {4.5, 0.6, 2, 0.15}},
      {L"45 mm", L"6 mm", L"0 deg", L"bottom", {4.5, 0.6, 0, 0.6}},
      {L"9 mm", L"14 mm", L"0 deg", L"bottom", {}, false},  // nothing is left of the inside
      {L"80 mm", L"14 mm", L"0 deg", L"10 mm", {8, 1.4, 0, 1}},
      {L"80 mm", L"2 mm", L"10 deg", L"10 mm", {8, 0.2, 10, 1}},
      {L"80 mm", L"2 mm", L"20 deg", L"10 mm", {}, false},  // the sides meet below the top
      {L"20 mm", L"2 mm", L"20 deg", L"10 mm", {2, 0.2, 20, 1}},
      {L"20 mm", L"2 mm", L"-15 deg", L"0.2 mm", {2, 0.2, -15, 0.02}},
  };
  for (const auto& step : steps) {
    SCOPED_TRACE(&step - steps);
    Edit(part, L"height", step.height);
    Edit(part, L"bottom", step.bottom);
    Edit(part, L"rib", step.rib);
    const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
    UloRef<QNxReal> draft(fragment->FindVariable(L"draft"));
    ASSERT_OK(FeatureVerbs::SetParameter(part, fragment, step.draft, QNxUnitRadian(), draft));
    const HWxResult updated = part->GetPart()->UpdateComponent(false, nullptr);
    EXPECT_EQ(updated.IsOk(), step.fits);
    const auto isSick = [](const UloRef<QNxFeature>& feature) { return feature->IsComatose(); };
    EXPECT_NE(std::ranges::any_of(part->GetPart()->GetAllFeatures(), isSick), step.fits);
    if (step.fits) expectHousing(step.values[0], step.values[1], step.values[2], step.values[3]);
  }
}

TEST(Examples, TheHalvesFit) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "halves.txt"));
  const auto pegs = [](double radius, double depth) {
    const double top = radius - depth * std::tan(5 * std::numbers::pi / 180);
    return 4 * std::numbers::pi * depth / 3 * (radius * radius + radius * top + top * top);
  };
  const auto expectHalves = [&](double height, double length, double parting) {
    ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    ExpectVolumes(part, {6 * length * (height - parting) - pegs(0.21, 0.525), 6 * length * parting + pegs(0.2, 0.5)});
  };
  expectHalves(4, 9, 2.5);
  Edit(part, L"height", L"50 mm");
  expectHalves(5, 9, 2.5);
  Edit(part, L"parting", L"height / 2 + 3 mm");
  expectHalves(5, 9, 2.8);
  Edit(part, L"length", L"85 mm");
  expectHalves(5, 8.5, 2.8);
}

TEST(Examples, TheBracketHasAnArrow) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "bracket.txt"));
  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  const auto volume = [](double depth) { return 8 * 5 + 5 * 4 - std::numbers::pi - 2 * depth; };
  EXPECT_NEAR(MeasuresOf(body).volume, volume(0.1), 1e-6);
  Edit(part, L"arrow", L"2 mm");
  ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  EXPECT_NEAR(MeasuresOf(body).volume, volume(0.2), 1e-6);
}

TEST(Examples, TheFootIsMadeOfSurfaces) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "foot.txt"));
  // A pyramid of 6 x 6 that narrows by 2 in 3, between two heights
  const auto expectFoot = [&](double sunk, double height) {
    const double bottom = 6 - sunk * 2 / 3, top = 6 - height * 2 / 3;
    ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    ExpectVolumes(part, {(height - sunk) / 3 * (bottom * bottom + bottom * top + top * top)});
  };
  expectFoot(1, 4);
  Edit(part, L"height", L"60 mm");
  expectFoot(1, 6);
  Edit(part, L"sunk", L"5 mm");
  expectFoot(0.5, 6);
}

TEST(Examples, TheSpringHasTheVolumeOfItsWire) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "spring.txt"));
  const auto expectSpring = [&](double wire, double turns, double length) {
    ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    const double volume = std::numbers::pi * wire * wire / 4 * 2 * std::numbers::pi * turns;
    const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
    EXPECT_NEAR(MeasuresOf(body).volume, volume, 1e-3 * volume);
    const BBox box = zox::BoxOf(*body->Present());
    EXPECT_NEAR(box.Max().y - box.Min().y, length + wire, 1e-6);
  };
  expectSpring(0.3, 7, 4);
  Edit(part, L"length", L"50 mm");
  Edit(part, L"wire", L"length / 20");
  expectSpring(0.25, 7, 5);
  // At its flat ends the turns are 0.625 pitches apart.
  Edit(part, L"wire", L"5.1 mm");
  EXPECT_EQ(part->GetPart()->UpdateComponent(false, nullptr).Code(), zox::E_CoilMeetsItself);
  EXPECT_TRUE(part->GetPart()->GetAllFeatures().front()->IsComatose());
  Edit(part, L"wire", L"4.9 mm");
  expectSpring(0.49, 7, 5);
  Edit(part, L"length", L"200 mm");
  Edit(part, L"wire", L"0.1 mm");
  expectSpring(0.01, 7, 20);
}

TEST(Examples, TheTentIsFilled) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "tent.txt"));
  // Two slopes of 45 degrees, 8 apart on the ground
  const auto expectTent = [&](double ground, double length) {
    ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    ExpectVolumes(part, {(4 - ground) * (4 - ground) * length, 0});
  };
  expectTent(0.5, 4);
  Edit(part, L"slope", L"90 mm");
  Edit(part, L"ground", L"10 mm");
  expectTent(1, 4);
  Edit(part, L"back", L"55 mm");
  expectTent(1, 4.5);
}
