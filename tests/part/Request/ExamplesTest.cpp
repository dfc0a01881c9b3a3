/*
 * Replays example transcripts into fresh parts, edits their named parameters and compares the
 * bodies with volumes worked out here on paper, by formula or by summing slices. The formulas
 * count in centimetres while the edits carry their own unit, so an edit to 20 mm shows up as 2 in
 * the next check. Edits within a test pile up on one part, so their order matters, and a refused
 * edit has to be put right before the next good check. Where an edit must fail, the tests look at
 * the reason given and then at the recovery.
 */
#include <cmath>
#include <filesystem>
#include <numbers>

#include "Request/SuppressReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/XTxThreadInfo.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Examples.h"
#include "support/InLine.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "yl/feature/FeatureVerbs.h"
#include "zo/details/Hole.h"
#include "zo/sweep/Coil.h"
#include "zo/sweep/Sweep.h"

namespace {
const std::filesystem::path kExamples = ExamplesFolder();

// The result goes back unchecked, so that each caller asserts it and a failure is reported at the
// caller's own line.
HWxResult Replay(const Part& part, const std::filesystem::path& transcript) {
  return SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.wstring(), part);
}
}  // namespace

// The trace names the transcript in a failure message. A transcript that doesn't replay ends the
// whole test, so those after it aren't tried.
TEST(Examples, MakeParts) {
  for (const std::filesystem::path& transcript : PartExamples()) {
    SCOPED_TRACE(transcript.filename());
    Part part;
    ASSERT_TRUE(Replay(part, transcript).IsOk());
    EXPECT_FALSE(part->GetPart()->GetAllFeatures().empty());
    ExpectStored(part);
  }
}

TEST(Examples, TheCoverShowsHowItIsMade) {
  Part part;
  ASSERT_TRUE(Replay(part, kExamples / "cover.txt").IsOk());
  // Both texts open with a line break, since what they are compared with starts at the break after
  // the first row.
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
    // The search starts at 1, so a break at the very front isn't taken for the end of the first
    // row.
    return rows.substr(rows.find('\n', 1));  // the first one has the name of the file
  };
  const std::string tree = shown();
  EXPECT_TRUE(tree.starts_with(bodies)) << tree;
  EXPECT_TRUE(tree.ends_with(features)) << tree;
  // Undo has to change the tree, or the match after Redo would prove nothing. The last comparison
  // shows that ExpectStored leaves the part as it found it.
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
  // The assertion in here leaves only the lambda, so the test goes on after it fails. The update
  // comes first because SetSuppressed further down is called straight on the pattern and not
  // through a request.
  const auto expectCover = [&](double thickness, double bores, double radius) {
    ASSERT_TRUE(part->GetPart()->UpdateComponent(false, nullptr).IsOk());
    const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
    EXPECT_NEAR(MeasuresOf(body).volume, thickness * (72 - bores * pi * radius * radius), 1e-6);
  };
  expectCover(1, 8, 0.4);
  // From here on the bore's diameter follows the thickness: 1 gives a radius of 0.5, and the next
  // edit to 20 mm gives 1 without touching the bore.
  ASSERT_OK(Edit(part, L"bore", L"thickness"));
  expectCover(1, 8, 0.5);
  ASSERT_OK(Edit(part, L"thickness", L"20 mm"));
  expectCover(2, 8, 1);
  ASSERT_OK(Edit(part, L"pitch", L"60 mm"));  // only the first two of a row still stand on it
  ASSERT_OK(Edit(part, L"thickness", L"10 mm"));
  expectCover(1, 2, 0.5);
  ASSERT_OK(Edit(part, L"pitch", L"30 mm"));
  // The index follows the order in the tree above: 0 is the extrusion, 1 the bore, 2 the pattern.
  // A feature added to the transcript before these would shift them.
  const UloRef<QNxPattern> pattern(part->GetPart()->GetAllFeatures()[2]);
  ASSERT_TRUE(pattern);
  pattern->SetSuppressed(3, true);
  expectCover(1, 7, 0.5);
  // With bore and pattern both suppressed the plate is whole, 2 * 72 = 144. The thickness changes
  // meanwhile, so their return must bring the new radius of 1 and still leave out occurrence 3,
  // which makes 7 bores.
  SuppressData bores({part->GetPart()->GetAllFeatures()[1], pattern});
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&bores)));
  ASSERT_OK(Edit(part, L"thickness", L"20 mm"));
  expectCover(2, 0, 0);
  ASSERT_OK(part->ProcessChangeRequest(new RQxUnsuppressRequest(&bores)));
  expectCover(2, 7, 1);
}

namespace {
// In centimetres and degrees
struct Housing {
  // The defaults have to agree with the transcript, because the volume of a plain Housing is
  // expected right after the replay. The field below tells whether the update should succeed with
  // these sizes.
  double height = 3, bottom = 0.4, draft = 2, rib = 0.15, post = 1, bore = 0.42, length = 8, width = 5;
  bool fits = true;

  // The boss stands on the bottom and ends at half the height: 3 / 2 - 0.4 = 1.1. The test expects
  // the thread to be just as long.
  double Boss() const { return height / 2 - bottom; }
  // The sides lean inwards from the ground on. Two ribs stand across, a boss with a thread in the middle.
  double Volume() const {
    // The walls are half as thick as the bottom, measured square to the leaning side. Dividing by
    // the cosine gives their horizontal width, 0.2 / cos 2° or about 0.2001 for the defaults.
    const double lean = draft * std::numbers::pi / 180, inwards = bottom / 2 / std::cos(lean);
    const auto volume = [&](double from, double to, double less) {
      const auto area = [&](double z) {
        // Both sides lose the lean up to this height and the wall, hence the 2. A negative draft
        // makes the section grow upwards.
        const double side = 2 * (z * std::tan(lean) + less);
        return (length - side) * (width - side);
      };
      // Simpson's rule. It is exact here and no approximation, as the area is a quadratic in z.
      return (to - from) / 6 * (area(from) + 4 * area((from + to) / 2) + area(to));
    };
    // The ribs end at two thirds of the height. Their length shrinks evenly upwards, so the one
    // halfway up serves for the whole rib: with the defaults they reach from 0.4 to 2, and at 1.2
    // they are about 4.516 long.
    const double top = height * 2 / 3, across = width - 2 * (inwards + std::tan(lean) * (top + bottom) / 2);
    // The outer body less the inside, which starts above the bottom and is open at the top, then
    // the two ribs and the ring of the boss around its bore.
    return volume(0, height, 0) - volume(bottom, height, inwards) + 2 * rib * across * (top - bottom) +
           std::numbers::pi / 4 * (post * post - bore * bore) * Boss();
  }

  // Sets the sizes on the part but doesn't update it; the caller does that. Setting a parameter
  // must succeed even for sizes that don't fit, as only the update is expected to fail on those.
  void Take(const Part& part) const {
    const auto edit = [&](const wchar_t* name, double value, const wchar_t* text, const QNxUnit& kind) {
      const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
      UloRef<QNxReal> parameter(fragment->FindVariable(name));
      ASSERT_OK(FeatureVerbs::SetParameter(part, fragment, InLine(value) + text, kind, parameter));
    };
    for (const auto& [name, value] :
         {std::pair(L"height", height), {L"bottom", bottom}, {L"rib", rib}, {L"post", post}, {L"bore", bore}}) {
      // The text carries the unit the value is meant in, centimetres here, whatever unit object
      // goes with it.
      edit(name, value, L" cm", QNxUnitMeter());
    }
    edit(L"draft", draft, L" deg", QNxUnitRadian());
    UloRef<QNxPlanarSketch> outline;
    for (const UloRef<QNxNode>& node : part->GetPart()->GetFragment()->GetNodes()) {
      const UloRef<QNxPoint2> corner(node);
      // The first point found decides which sketch is the outline, so the outline must come before
      // other sketches among the nodes. Points of those are skipped.
      if (corner && !outline) outline = corner->GetPlanarSketch();
      if (!corner || corner->GetPlanarSketch() != outline) continue;
      const WrgPoint2d at = corner->GetPosition();
      // Corners on an axis stay there and the others go to the new length or width. This relies on
      // a rectangle with one corner at the origin, and can be repeated since positive stays
      // positive.
      corner->SetPosition({at.x > 0 ? length : 0, at.y > 0 ? width : 0});
      corner->MarkEdited(true);
    }
  }
};
}  // namespace

TEST(Examples, TheHousingFollowsItsSizes) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "housing.txt"));
  ExpectVolumes(part, {Housing().Volume()});
  // Sizes left out go back to their defaults, not to those of the step before. All steps run on
  // one part, so a step after one that doesn't fit also shows that the part recovers.
  const Housing steps[] = {
      {.height = 4.5, .bottom = 0.6},
      {.height = 4.5, .bottom = 0.6, .draft = 0, .rib = 0.6},
      {.height = 0.9, .bottom = 1.4, .fits = false},  // nothing is left of the inside
      {.height = 8, .bottom = 1.4, .draft = 0, .rib = 1},
      {.height = 8, .bottom = 0.2, .draft = 10, .rib = 1},
      {.height = 8, .bottom = 0.2, .draft = 20, .fits = false},  // the sides meet below the top
      {.height = 2, .bottom = 0.2, .draft = 20, .rib = 1},
      {.height = 2, .bottom = 0.2, .draft = -15, .rib = 0.02},
      {.post = 2.2, .bore = 0.45, .length = 12, .width = 9},
      {.post = 2.2, .bore = 1.9, .fits = false},  // too wide for its thread
      {.post = 0.5, .bore = 0.5, .fits = false},
      {.length = 7, .width = 3.6},
      {.height = 9, .bottom = 3},
      {.height = 12, .bottom = 5.2, .fits = false},  // walls that meet
      {.length = 30, .width = 40},
  };
  for (const Housing& housing : steps) {
    // The position in the array, which works only because the loop takes its elements by
    // reference.
    SCOPED_TRACE(&housing - steps);
    housing.Take(part);
    EXPECT_EQ(part->GetPart()->UpdateComponent(false, nullptr).IsOk(), housing.fits);
    const auto features = part->GetPart()->GetAllFeatures();
    const auto sick = std::ranges::find_if(features, [](const auto& feature) { return feature->IsComatose(); });
    EXPECT_EQ(sick == features.end(), housing.fits);
    // A part that doesn't fit must say why. No volume is compared then, as the formula means
    // nothing for such sizes.
    if (sick != features.end()) {
      EXPECT_NE(part->GetHospital()->GetTooltip(*sick), L"");
      continue;
    }
    ExpectVolumes(part, {housing.Volume()});
    // A point on the wall of the bore, 0.1 below the top of the boss: 4.21, 2.5, 1.4 for the
    // defaults. The boss keeps its place at 4, 2.5 when the outline changes.
    const WrgPoint3d inBore{4 + housing.bore / 2, 2.5, housing.height / 2 - 0.1};
    const ZOxFACE bore = FaceAt(part->GetPart()->GetStoredSolidBody(), inBore);
    const zox::MarkValue* thread = zox::get_mark(bore, zox::Mark::Name, XTxThreadInfo::kMark);
    ASSERT_TRUE(thread);
    // The mark holds both ends of the thread along its axis. Either may come first, hence the
    // outer absolute value.
    EXPECT_NEAR(std::abs(thread->numbers[1] - thread->numbers[0]), housing.Boss(), 1e-9);
  }
}

TEST(Examples, TheHalvesFit) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "halves.txt"));
  // Four cones that narrow by 5 degrees over their depth: a radius of 0.2 becomes about 0.156
  // after 0.5.
  const auto pegs = [](double radius, double depth) {
    const double top = radius - depth * std::tan(5 * std::numbers::pi / 180);
    return 4 * std::numbers::pi * depth / 3 * (radius * radius + radius * top + top * top);
  };
  const auto expectHalves = [&](double height, double length, double parting) {
    // The holes are a little wider and deeper than the pegs, but can't go deeper than the upper
    // half is thick. At a height of 2.8 that leaves 0.3, so they go right through.
    const double hole = std::min(0.525, height - parting);
    ExpectVolumes(part, {6 * length * (height - parting) - pegs(0.21, hole), 6 * length * parting + pegs(0.2, 0.5)});
  };
  expectHalves(4, 9, 2.5);
  for (const double height : {80., 4., 2.8, 2.51, 300., 4.}) {
    ASSERT_OK(Edit(part, L"height", (InLine(height) + L" cm").c_str()));
    expectHalves(height, 9, 2.5);
  }
  // At 2 the block ends below the parting at 2.5, so the split fails and the block stays in one
  // piece.
  EXPECT_FALSE(Edit(part, L"height", L"20 mm").IsOk());
  ExpectVolumes(part, {2 * 9 * 6});
  const UloRef<QNxFeature> split = part->GetPart()->GetAllFeatures()[2];
  EXPECT_NE(part->GetHospital()->GetTooltip(split).find(L"does not pass through the body"), std::wstring::npos);
  ASSERT_OK(Edit(part, L"height", L"40 mm"));
  expectHalves(4, 9, 2.5);
  ASSERT_OK(Edit(part, L"height", L"50 mm"));
  expectHalves(5, 9, 2.5);
  // The formula gives 5 / 2 + 0.3 = 2.8.
  ASSERT_OK(Edit(part, L"parting", L"height / 2 + 3 mm"));
  expectHalves(5, 9, 2.8);
  ASSERT_OK(Edit(part, L"length", L"85 mm"));
  expectHalves(5, 8.5, 2.8);
}

TEST(Examples, TheBracketHasAnArrow) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "bracket.txt"));
  // The body is fetched once and measured again after the edit, so it must remain the same body
  // through the update.
  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  const auto volume = [](double depth) { return 8 * 5 + 5 * 4 - std::numbers::pi - 2 * depth; };
  EXPECT_NEAR(MeasuresOf(body).volume, volume(0.1), 1e-6);
  ASSERT_OK(Edit(part, L"arrow", L"2 mm"));
  EXPECT_NEAR(MeasuresOf(body).volume, volume(0.2), 1e-6);
}

TEST(Examples, TheFootIsMadeOfSurfaces) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "foot.txt"));
  // A pyramid of 6 x 6 that narrows by 2 in 3, between two heights
  const auto expectFoot = [&](double sunk, double height) {
    // For the first check the sides are 5.333 and 3.333, which makes a volume of about 57.33.
    const double bottom = 6 - sunk * 2 / 3, top = 6 - height * 2 / 3;
    ExpectVolumes(part, {(height - sunk) / 3 * (bottom * bottom + bottom * top + top * top)});
  };
  expectFoot(1, 4);
  ASSERT_OK(Edit(part, L"height", L"60 mm"));
  expectFoot(1, 6);
  ASSERT_OK(Edit(part, L"sunk", L"5 mm"));
  expectFoot(0.5, 6);
}

TEST(Examples, TheSpringHasTheVolumeOfItsWire) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "spring.txt"));
  const auto expectSpring = [&](double wire, double turns, double length) {
    // The section of the wire times its way round the axis at a radius of 1. The climb doesn't
    // enter into it.
    const double volume = std::numbers::pi * wire * wire / 4 * 2 * std::numbers::pi * turns;
    const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
    EXPECT_NEAR(MeasuresOf(body).volume, volume, 1e-3 * volume);
    const BBox box = zox::BoxOf(*body->Present());
    // The length runs between the centres of the wire, so half a wire stands out at either end: 4
    // + 0.3 in the first check.
    EXPECT_NEAR(box.Max().y - box.Min().y, length + wire, 1e-6);
  };
  expectSpring(0.3, 7, 4);
  ASSERT_OK(Edit(part, L"length", L"50 mm"));
  ASSERT_OK(Edit(part, L"wire", L"length / 20"));
  expectSpring(0.25, 7, 5);
  // At its flat ends the turns are 0.625 pitches apart.
  EXPECT_EQ(Edit(part, L"wire", L"5.1 mm").Arguments().back(), HWxResult::GetStringFromId(zox::E_CoilMeetsItself));
  // The limit lies between 5.1 mm, which fails, and 4.9 mm below, which builds again. Both replace
  // the formula, so the wire no longer follows the length afterwards.
  EXPECT_TRUE(part->GetPart()->GetAllFeatures().front()->IsComatose());
  ASSERT_OK(Edit(part, L"wire", L"4.9 mm"));
  expectSpring(0.49, 7, 5);
  ASSERT_OK(Edit(part, L"length", L"200 mm"));
  ASSERT_OK(Edit(part, L"wire", L"0.1 mm"));
  expectSpring(0.01, 7, 20);
}

TEST(Examples, TheTentIsFilled) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "tent.txt"));
  // Two slopes of 45 degrees, 8 apart on the ground
  const auto expectTent = [&](double ground, double length) {
    // The section is a triangle as high as half its base: 3.5 * 3.5 * 4 = 49 at first. The 0
    // stands for a second body without volume. The length of the slopes isn't in the formula, so
    // it mustn't matter as long as they reach.
    ExpectVolumes(part, {(4 - ground) * (4 - ground) * length, 0});
  };
  expectTent(0.5, 4);
  for (const wchar_t* slope : {L"43 mm", L"300 mm", L"1 m", L"50 mm", L"70 mm"}) {
    ASSERT_OK(Edit(part, L"slope", slope));
    expectTent(0.5, 4);
  }
  EXPECT_FALSE(Edit(part, L"slope", L"30 mm").IsOk());
  std::vector<std::wstring> reasons;
  for (const UloRef<QNxFeature>& feature : part->GetPart()->GetAllFeatures()) {
    if (!feature->IsHealthy()) reasons.push_back(part->GetHospital()->GetTooltip(feature));
  }
  // Slopes that are too short also fail what is built on them. The count must be asserted before
  // the reasons are indexed.
  ASSERT_EQ(reasons.size(), 3u);
  EXPECT_NE(reasons[0].find(L"does not reach the plane or face"), std::wstring::npos);
  EXPECT_NE(reasons[2].find(L"leave the volume open"), std::wstring::npos);
  ASSERT_OK(Edit(part, L"slope", L"70 mm"));
  expectTent(0.5, 4);
  ASSERT_OK(Edit(part, L"slope", L"90 mm"));
  ASSERT_OK(Edit(part, L"ground", L"10 mm"));
  expectTent(1, 4);
  ASSERT_OK(Edit(part, L"back", L"55 mm"));
  expectTent(1, 4.5);
}

namespace {
// All walls of the bottle go inwards from its outline, along which this runs in small steps.
double BottleVolume(double body, double shoulder, double wall) {
  // Across the shoulder the radius is body + turn * (3s² - 2s³). The integral of its square gives
  // the factors 1 for body * turn and 13 / 35 for turn * turn. Pi is left out until the end.
  const double neck = 1.2, turn = neck - body, height = 8, mouth = 2, pi = std::numbers::pi;
  double volume =
      height * body * body + mouth * neck * neck + shoulder * (body * body + body * turn + turn * turn * 13 / 35);
  // The inside of the straight parts. The body loses a wall at its floor, the mouth is open.
  volume -= (height - wall) * (body - wall) * (body - wall) + mouth * (neck - wall) * (neck - wall);
  double up = height, radius = body - wall;
  for (int i = 1; i <= 2000; ++i) {
    // The inner line is the outline moved by the wall square to itself, so it shifts in height as
    // well as in radius. The slope is 0 at both ends of the shoulder, where it therefore meets the
    // straight parts without a step.
    const double s = i / 2000., slope = turn * 6 * s * (1 - s) / shoulder, steep = std::hypot(1, slope);
    const double nextUp = height + shoulder * s + wall * slope / steep;
    const double next = body + turn * s * s * (3 - 2 * s) - wall / steep;
    // A slice of a cone between the last two points.
    volume -= (nextUp - up) * (next * next + next * radius + radius * radius) / 3;
    up = nextUp;
    radius = next;
  }
  return pi * volume;
}
}  // namespace

TEST(Examples, TheBottleHasWallsOfOneThickness) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "bottle.txt"));
  const auto expectBottle = [&](double body, double shoulder, double wall) {
    ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    ExpectVolumes(part, {BottleVolume(body, shoulder, wall)}, 1e-3);
  };
  expectBottle(3, 4, 0.15);
  ASSERT_OK(Edit(part, L"body", L"80 mm"));
  expectBottle(4, 4, 0.15);
  ASSERT_OK(Edit(part, L"shoulder", L"60 mm"));
  ASSERT_OK(Edit(part, L"wall", L"2 mm"));
  expectBottle(4, 6, 0.2);
}

TEST(Examples, TheHopperIsHollowFromEndToEnd) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "hopper.txt"));
  const auto expectHopper = [&](double collar, double spout) {
    // The funnel is a constant, so edits to collar and spout mustn't change it. Both of those have
    // walls of 0.15: the spout has radii of 1.2 and 1.05.
    constexpr double kFunnel = 10.28501;  // computed point by point
    ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
    ExpectVolumes(part, {kFunnel + collar * (24 - 5.7 * 3.7) + spout * std::numbers::pi * (1.44 - 1.1025)}, 1e-4);
  };
  expectHopper(2, 2);
  ASSERT_OK(Edit(part, L"collar", L"40 mm"));
  ASSERT_OK(Edit(part, L"spout", L"30 mm"));
  expectHopper(4, 3);
}

TEST(Examples, TheFlangeFollowsItsSize) {
  constexpr double kPi = std::numbers::pi;
  Part part;
  ASSERT_OK(Replay(part, kExamples / "flange.txt"));
  // A ring with a bevelled bore, rounded rims and counterbored holes
  const auto expectFlange = [&](double outer, double rim) {
    // Thickness and bore follow the outer diameter, 1.5 and 6 at 12, while bolts and bevel keep
    // their size.
    const double bevel = 0.2, bolt = 0.9, head = 1.5, sunk = 0.8, thickness = outer / 8, bore = outer / 2;
    const double ring = kPi / 4 * (outer * outer - bore * bore) * thickness;
    // The heads add only the ring around the bolt hole, as the hole itself is already counted
    // through the full thickness.
    const double holes = 6 * kPi / 4 * (bolt * bolt * thickness + (head * head - bolt * bolt) * sunk);
    // What rounding takes away is a square less a quarter circle. Turned about the axis, its
    // volume is the area times the way of its centroid, which lies about 0.223 rims inside the
    // edge. The bevel's triangle works the same way, with its centroid a third in.
    const double rounded = (1 - kPi / 4) * rim * rim, middle = outer / 2 - rim * (10 - 3 * kPi) / (12 - 3 * kPi);
    const double bevelled = bevel * bevel / 2 * 2 * kPi * (bore / 2 + bevel / 3);
    ExpectVolumes(part, {ring - holes - 2 * (rounded * 2 * kPi * middle + bevelled)});
  };
  expectFlange(12, 0.3);
  ASSERT_OK(Edit(part, L"outer", L"160 mm"));
  expectFlange(16, 0.3);
  ASSERT_OK(Edit(part, L"rim", L"outer / 20"));
  expectFlange(16, 0.8);
  // Empty on success, so that an edit which wrongly passes fails the comparison.
  const auto reason = [](const HWxResult& result) { return result.IsOk() ? L"" : result.Arguments().back(); };
  EXPECT_NE(reason(Edit(part, L"rim", L"30 mm")).find(L"no room for this radius"), std::wstring::npos);
  ASSERT_OK(Edit(part, L"rim", L"3 mm"));
  expectFlange(16, 0.3);
  EXPECT_EQ(reason(Edit(part, L"bolt", L"15 mm")), HWxResult::GetStringFromId(zox::E_BadMouth));  // as wide as its head
  ASSERT_OK(Edit(part, L"bolt", L"9 mm"));
  expectFlange(16, 0.3);
}

TEST(Examples, ThePipeKeepsItsWall) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "pipe.txt"));
  const auto expectPipe = [&](double outside) {
    // The wall stays 0.2 whatever the outside. The length is that of the centre line, with 24 for
    // the straights and about 12.57 for the bends.
    const double inside = outside - 0.4, length = 24 + 2 * std::numbers::pi * 2;
    ExpectVolumes(part, {std::numbers::pi / 4 * (outside * outside - inside * inside) * length});
  };
  expectPipe(2);
  ASSERT_OK(Edit(part, L"outside", L"35 mm"));
  expectPipe(3.5);
  const HWxResult folds = Edit(part, L"outside", L"81 mm");  // wider than its bends allow
  ASSERT_FALSE(folds.IsOk());
  EXPECT_EQ(folds.Arguments().back(), HWxResult::GetStringFromId(zox::E_SweepFolds));
  ASSERT_OK(Edit(part, L"outside", L"20 mm"));
  expectPipe(2);
}

TEST(Examples, AForeignPlateIsEdited) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "edited.txt"));
  const auto expectPlate = [&](double length, double larger) {  // a hole of radius 1 goes through it
    // Scaling acts on the hole too, so the whole volume grows with the cube: 1.5 gives 3.375.
    ExpectVolumes(part, {(length * 8 - std::numbers::pi) * 1.5 * std::pow(larger, 3)});
  };
  expectPlate(14, 1.5);
  ASSERT_OK(Edit(part, L"longer", L"-15 mm"));
  ASSERT_OK(Edit(part, L"larger", L"2"));
  // Moving something aside isn't in the formula and must leave the volume alone.
  ASSERT_OK(Edit(part, L"aside", L"-10 mm"));
  expectPlate(10.5, 2);
}

// An arc of radius 12.75 turned about the axis, planked on the outside. The hole in its bottom is patched so that the
// hull goes on: the volume is that of the hull without a hole.
TEST(Examples, TheHullIsClosedByPatches) {
  Part part;
  ASSERT_OK(Replay(part, kExamples / "hull.txt"));
  const auto expectHull = [&](double plank) {
    // The planks are laid square to the arc, so its ends move out in proportion: 6 becomes 6.12
    // for a plank of 0.255.
    const double radius = 12.75 + plank, end = 6 * radius / 12.75;
    constexpr int kSlices = 2000;
    double volume = 0;
    for (int i = 0; i < kSlices; ++i) {
      // Taken at the middle of each slice. The arc's centre lies 10.25 beyond the axis, so without
      // planks the hull measures 2.5 from the axis amidships and 1 at its ends.
      const double x = end * (2 * (i + 0.5) / kSlices - 1), height = std::sqrt(radius * radius - x * x) - 10.25;
      // Pi / 2, because the arc is turned only half way round.
      volume += std::numbers::pi / 2 * height * height * 2 * end / kSlices;
    }
    // Only the last body is the closed hull that counts here.
    EXPECT_NEAR(Volumes(part).back(), volume, 1e-4 * volume);
  };
  expectHull(0.255);
  ASSERT_OK(Edit(part, L"plank", L"4 mm"));
  expectHull(0.4);
  ASSERT_OK(Edit(part, L"plank", L"1 mm"));
  expectHull(0.1);
}
