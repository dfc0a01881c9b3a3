/*
 * Checks that a new text for a named parameter is evaluated, that the part is rebuilt from it, and
 * that unusable texts are refused with a code of their own. A part made from request lines with
 * named parameters is edited and its volumes compared. A value that can be read but not built is
 * accepted: the feature turns sick and recovers with a better value. A random step edits
 * parameters of whatever part it is given.
 */
#include "yl/feature/EditParameterRequest.h"

#include <gtest/gtest.h>

#include <numbers>

#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"

namespace {
constexpr uint32_t kUnknown = 0xE04BF2D0, kNoValue = 0xE04BF2D1, kCircular = 0xE04BF2D2;

using Lines = std::vector<std::wstring>;

// 4 x 4 and twice as high as its parameter "half"
const Lines kBlock = {
    L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
    LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "half = 1 cm" |; 12)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 2 * half" | Operation = Int 1 |; 15)"};

std::wstring Set(const std::wstring& name, const std::wstring& text) {
  return L"Edit Parameter | Name = String \"" + name + L"\" | Text = String \"" + text + L"\" |; 40";
}
}  // namespace

TEST(EditParameter, ThePartFollows) {
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  ExpectReplays(part, [](KVxPartDoc* document) { return Edit(document, L"half", L"15 mm"); });
  // With half at 15 mm the height is 2 * 1.5 = 3, so the volume is 4 * 4 * 3 = 48.
  ExpectVolumes(part, {48});
  ExpectUndone(part, [](KVxPartDoc* document) { return Edit(document, L"height", L"half + 1 cm"); });

  // What can't be computed any more waits for a better value.
  HWxResultMessageParent messages;
  // The height becomes 0 and nothing can be extruded. The request still succeeds, and the failure
  // is left as a pending warning, which has to be dropped before the next edit.
  EXPECT_OK(part->ProcessChangeRequest(new RQxEditParameterRequest(L"half", L"0 mm")));
  EXPECT_TRUE(messages.HasPending(HWxResult::E_Warning, false));
  messages.AbortMessages();
  EXPECT_FALSE(part->GetPart()->GetAllFeatures().front()->IsHealthy());
  EXPECT_OK(Edit(part, L"half", L"1 cm"));
  ExpectVolumes(part, {32});
}

TEST(EditParameter, RefusesWhatIsNoValue) {
  // Three kinds of refusal: a name that no parameter has, a text that gives no length, and a text
  // that leads back to the parameter. The last case is circular in two steps, as height is itself
  // 2 * half.
  ExpectRefused(kBlock, {
                            {Set(L"width", L"1 cm"), kUnknown},
                            {Set(L"", L"1 cm"), kUnknown},
                            {Set(L"half", L""), kNoValue},
                            {Set(L"half", L"5 deg"), kNoValue},
                            {Set(L"half", L"width / 2"), kNoValue},
                            {Set(L"half", L"1 cm / 0"), kNoValue},
                            {Set(L"half", L"height = 1 cm"), kNoValue},
                            {Set(L"half", L"half"), kCircular},
                            {Set(L"half", L"height / 2"), kCircular},
                        });
  Part sheet;
  ASSERT_OK(Replay(sheet, kBlock));
  ASSERT_OK(ReplayNext(L"DYxFlatPatternCreateReq |; 50"));
  // From here on the flat pattern is shown, and the same edit that works on the folded part is
  // refused.
  ASSERT_OK(ReplayNext(L"Switch Part Representation |; 51"));
  ExpectUndone(sheet, [](KVxPartDoc* document) {
    const HWxResult edited = Edit(document, L"half", L"2 cm");
    EXPECT_EQ(edited.Code(), 0xE04BF2D4) << "it follows that of the folded part";
    return edited;
  });
}

// A circle that can't follow its diameter keeps its size, so what is made from it would look sound.
TEST(EditParameter, WhatStandsOnABadDiameterIsSick) {
  Part part;
  ASSERT_OK(Replay(part, {L"RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 3 |; 10",
                          LR"(RQxDiameterDimensionReq | Arc = UloRef 11.1 | Diameter = String "disc = 60 mm" |; 20)",
                          L"NFxProfileCreateReq |; 30",
                          LR"(Create Extrusion | Profile = UloRef 31.1 | Distance = String "thick = 1 cm" | )"
                          L"Operation = Int 1 |; 40"}));
  const UloRef<QNxFeature> disc = part->GetPart()->GetAllFeatures().front();
  HWxResultMessageParent messages;
  // The circle was drawn with radius 3, which fits the 60 mm. A negative diameter leaves it at
  // that size, so only the state of the feature tells that something is wrong.
  EXPECT_OK(part->ProcessChangeRequest(new RQxEditParameterRequest(L"disc", L"-5 mm")));
  EXPECT_TRUE(disc->IsComatose());
  // A change of the thickness rebuilds the extrusion but must not make it look healthy, as the
  // diameter is still bad.
  EXPECT_OK(part->ProcessChangeRequest(new RQxEditParameterRequest(L"thick", L"2 cm")));
  EXPECT_TRUE(disc->IsComatose());
  messages.AbortMessages();
  EXPECT_OK(Edit(part, L"disc", L"2 cm"));
  EXPECT_TRUE(disc->IsHealthy());
  // Radius 1 and thickness 2 give π * 1 * 2.
  ExpectVolumes(part, {2 * std::numbers::pi});
}

TEST(EditParameter, PatternsCountInWholeNumbers) {
  Part part;
  ASSERT_OK(Replay(part, kBlock));
  ASSERT_OK(
      ReplayNext(L"Create Rectangular Pattern | Features = UloRefVect 16.1 | Origin Direction = String \"X Axis\" "
                 L"| Count = String \"rows = 2\" | Spacing = String \"5 cm\" |; 20"));
  EXPECT_FALSE(Edit(part, L"rows", L"2.5").IsOk());
  EXPECT_OK(Edit(part, L"rows", L"3"));
  // Three blocks of 32. They are 4 wide and 5 apart, so they don't overlap and the volumes simply
  // add up.
  ExpectVolumes(part, {96});
}

namespace {
struct RandomParameter : RandomSteps {
  using RandomSteps::RandomSteps;

  void EditParameter() {
    std::vector<std::wstring> names;
    for (const auto& parameter : QNxParamUtil::GetNamedParameters(part_->GetPart()->GetFragment())) {
      names.push_back(parameter->GetName());
    }
    if (names.empty()) return;
    // Both may be the same name, so texts that refer to themselves are tried too.
    const std::wstring name = Any(names), other = Any(names);
    Do(new RQxEditParameterRequest(name, Any<std::wstring>({L"1", L"7 mm", other, other + L" / 2", L"2 cm"})));
  }
};
const RandomStep kRandom[] = {{"edit parameter", 3, &RandomParameter::EditParameter}};
}  // namespace
