/*
 * Drives the request behind a feature's properties: its name, its suppression, and a condition
 * that compares the thickness parameter with a value. The fixture's helpers build one request each
 * and run it on the shared part; the tests then read labels, suppression flags and the volume of
 * the plate. The volume tells the state of the bores, since a suppressed bore gives the plate its
 * full volume back. Steps within a test build on the thickness and the condition that earlier
 * steps left.
 */
#include "Request/FeaturePropRequest.h"

#include "Request/SuppressReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/units/QNxReal.h"
#include "support/Cover.h"
#include "support/Lines.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"

namespace {
using Info = QNxConditionalSuppressInfo;

struct FeatureProp : Cover {
  // Sends status 0 and no parameter beside the name. With validate false the request succeeds but
  // leaves the label as it was, whatever the name.
  HWxResult Rename(const UloRef<QNxNode>& node, const std::wstring& name, bool validate = true) {
    return part->ProcessChangeRequest(
        new KVxFeaturePropRequest(node, SuppressStatus{0}, name, validate, nullptr, {}, Info::E_Equal));
  }
  HWxResult Set(int status, Info::Condition condition = Info::E_Equal, const std::wstring& value = {}) {
    return Set(Bore(), status, condition, value);
  }
  // The parameter goes along only with a value, so Set(2) alone asks for a condition with neither
  // side. The empty name passes because it isn't validated.
  HWxResult Set(const UloRef<QNxNode>& node, int status, Info::Condition condition, const std::wstring& value) {
    const UloRef<QNxReal> thickness(part->GetPart()->GetFragment()->FindVariable(L"thickness"));
    return part->ProcessChangeRequest(new KVxFeaturePropRequest(node, static_cast<SuppressStatus>(status), {}, false,
                                                                value.empty() ? nullptr : thickness, value, condition));
  }
  void SetThickness(const wchar_t* text) { ASSERT_OK(Edit(part, L"thickness", text)); }
  double PlateVolume() const { return Volumes(part).at(0); }
};
}  // namespace

TEST_F(FeatureProp, RenamesToANameThatIsFree) {
  // Run in order on one part, so the second row gives the feature the name it already has, which
  // is allowed. An empty name and a taken one are refused with different codes.
  const struct {
    const wchar_t* name;
    bool validate;
    uint32_t error;
    const wchar_t* label;
  } cases[] = {
      {L"Bore", true, 0, L"Bore"},      {L"Bore", true, 0, L"Bore"},
      {L"", true, 0xE04B29B2, L"Bore"}, {L"Sketch1", true, 0xE04B29B7, L"Bore"},
      {L"Other", false, 0, L"Bore"},    {L"", false, 0, L"Bore"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::PrintToString(std::wstring(test.name)));
    const HWxResult renamed = Rename(Bore(), test.name, test.validate);
    EXPECT_EQ(renamed.IsOk() ? 0 : renamed.Code(), test.error);
    EXPECT_EQ(Bore()->GetBrowserLabel(), test.label);
  }
  ExpectUndone(part, [&](KVxPartDoc*) { return Rename(Pin(), L"Pin"); });
}

TEST_F(FeatureProp, AConditionSuppressesAndReleases) {
  // The plate starts at 10 mm, where 10 > 15 fails and the bores stay. They go through the plate,
  // so their share grows with the thickness as well.
  const double bored = kPlate - 8 * kBore;
  ASSERT_OK(Set(2, Info::E_Greater, L"15 mm"));
  EXPECT_NEAR(PlateVolume(), bored, 1e-6);
  SetThickness(L"20 mm");
  EXPECT_NEAR(PlateVolume(), 2 * kPlate, 1e-6);
  const UloRef<QNxReal> value = Info::Of(Bore())->GetRHS();
  ASSERT_OK(Set(2, Info::E_LessOrEqual, L"15 mm"));  // the same parameter, compared in another way
  EXPECT_EQ(Info::Of(Bore())->GetRHS(), value);
  // 20 <= 15 fails, so the request releases the bores by itself, without a change of the
  // thickness.
  EXPECT_NEAR(PlateVolume(), 2 * bored, 1e-6);
  SetThickness(L"10 mm");
  EXPECT_NEAR(PlateVolume(), kPlate, 1e-6);
  ExpectStored(part);
  ASSERT_OK(Set(0));
  EXPECT_FALSE(Info::Of(Bore()));
  // With the condition gone the bores are back at 10 mm, where it would have suppressed them.
  EXPECT_NEAR(PlateVolume(), bored, 1e-6);
}

TEST_F(FeatureProp, ADirectSuppressionEndsTheCondition) {
  const double bored = kPlate - 8 * kBore;
  SuppressData data({Bore()});
  ASSERT_OK(Set(2, Info::E_Greater, L"15 mm"));
  ASSERT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&data)));
  // 12 > 15 fails, so a condition still in force would bring the bores back here.
  SetThickness(L"12 mm");
  EXPECT_NEAR(PlateVolume(), 1.2 * kPlate, 1e-6) << "still suppressed";
  ASSERT_OK(Set(2, Info::E_Greater, L"11 mm"));
  ASSERT_OK(part->ProcessChangeRequest(new RQxUnsuppressRequest(&data)));
  // 20 > 11 would suppress the bores if the condition had outlived the direct release.
  SetThickness(L"20 mm");
  EXPECT_NEAR(PlateVolume(), 2 * bored, 1e-6);
}

TEST_F(FeatureProp, ComesBackWhenItsGroupsMayToo) {
  const auto group = QNx::Make<QNxBaseSolidCollector>(part->GetPart()->GetFragment(), L"Solid");
  const auto outer = QNx::Make<QNxBaseSolidCollector>(part->GetPart()->GetFragment(), L"Solids");
  group->AddChild(Bore());
  outer->AddChild(group);
  ASSERT_OK(Set(outer, 2, Info::E_Less, L"15 mm"));
  ASSERT_OK(Set(2, Info::E_Greater, L"25 mm"));
  // At 12 mm the condition of the outer group holds, at 30 mm that of the bore itself. At 20 mm
  // neither does, and only then is the bore back, though its group is nested in the other.
  const std::pair<const wchar_t*, bool> cases[] = {{L"12 mm", true}, {L"20 mm", false}, {L"30 mm", true}};
  for (const auto& [thickness, isOff] : cases) {
    SetThickness(thickness);
    EXPECT_EQ(Bore()->IsDirectlySuppressed(), isOff) << HWxText::ToUtf8(thickness);
  }
}

TEST_F(FeatureProp, SuppressesAtOnce) {
  ASSERT_OK(Set(1));
  EXPECT_NEAR(PlateVolume(), kPlate, 1e-6);
  // Taken after the first request, so that the same request again can be shown to store nothing
  // new.
  const StoredForm off(*part->GetUloDb());
  ASSERT_OK(Set(1));
  EXPECT_TRUE(SameForm(off, StoredForm(*part->GetUloDb())));
  ASSERT_OK(Set(0));
  EXPECT_NEAR(PlateVolume(), kPlate - 8 * kBore, 1e-6);
}

TEST_F(FeatureProp, RefusesAConditionThatSaysNothing) {
  ExpectUndone(part, [&](KVxPartDoc*) { return Set(2); });
  // The second text is an angle, which can't be compared with a length.
  for (const wchar_t* value : {L"nothing", L"5 deg"}) EXPECT_EQ(Set(2, Info::E_Equal, value).Code(), 0xE04B633D);
}

TEST_F(FeatureProp, IsReplayed) {
  ExpectReplays(part, [&](KVxPartDoc*) {
    HWX_TRY(Rename(Pin(), L"Pin"));
    // Compares the thickness with itself, so the right side of the condition is an expression and
    // not a plain number.
    HWX_TRY(Set(2, Info::E_Equal, L"thickness"));
    return part->ProcessChangeRequest(new KVxExtrudeFeaturePropRequest(Pin(), 1, 0, 1));
  });
  EXPECT_TRUE(Pin()->IsSketchAdaptive());
  EXPECT_FALSE(Pin()->IsAdaptive());
}

// As earlier releases wrote them.
TEST_F(FeatureProp, LinesMayEndAfterTheName) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  ASSERT_OK(part->ProcessChangeRequest(
      new KVxFeaturePropRequest(Bore(), SuppressStatus{1}, L"Other", true, nullptr, L"1 mm", Info::E_Greater)));
  std::wstring line = transcript->RecordedLines().back();
  EXPECT_TRUE(part->Undo());
  const size_t rest = line.find(L"| FP_ValidateFeatureName");
  ASSERT_NE(rest, line.npos);
  // Takes out all that follows the name but keeps the closing mark and its number.
  line.erase(rest, line.rfind(L"|;") - rest);
  const std::wstring label = Bore()->GetBrowserLabel();
  transcript->StartRecording();
  ASSERT_OK(transcript->ReplayLines({line}, part));
  transcript->StopRecording();
  // Validation that isn't in the line counts as false, so the name Other is not applied, while the
  // status before it still suppresses.
  EXPECT_EQ(Bore()->GetBrowserLabel(), label);
  EXPECT_TRUE(Bore()->IsDirectlySuppressed());
  EXPECT_NE(transcript->RecordedLines().back().find(
                L"FP_ValidateFeatureName = Bool false | FP_ConditionalSuppressParameter = UloRef null | "
                L"FP_ConditionalSuppressCondition = Int 2 | FP_ConditionalSuppressRHS = String \"\""),
            std::wstring::npos);
}

namespace {
struct RandomCondition : RandomSteps {
  using RandomSteps::RandomSteps;

  void SuppressWhile() {
    // Null in a part without named parameters, which is noted before the request runs.
    const UloRef<QNxReal> parameter(Any(QNxParamUtil::GetNamedParameters(part_->GetPart()->GetFragment())));
    lacksFeature_ = !parameter;
    const std::wstring value = Any<std::wstring>({L"1 cm", L"7 mm", L"2 cm"});
    Do(new KVxFeaturePropRequest(AnyRow(), eConditionallySuppressed, {}, false, parameter, value,
                                 Any<Info::Condition>({Info::E_Equal, Info::E_Greater, Info::E_LessOrEqual})));
  }
};
const RandomStep kRandom[] = {{"suppress while", 2, &RandomCondition::SuppressWhile}};
}  // namespace
