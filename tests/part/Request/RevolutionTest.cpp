/*
 * Turns a square about an axis, through replayed lines and through the request classes, and checks
 * volumes, error codes and what is read back. The square has an area of 4, and its middle is 2
 * from the Y axis and 1 from the X axis. The volume is the area times the way of the middle: 4 * 2
 * * pi * 2 = 16 * pi for a full turn about Y.
 */
#include "yl/feature/RevolveRequest.h"

#include <numbers>

#include "hwx/HWxText.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "yl/feature/SketchRequests.h"

namespace {
constexpr double kPi = std::numbers::pi;

// A square beside the Y axis, 2 wide.
const std::vector<std::wstring> kProfile = {L"RQxPolylineReq | Points = DoubleVect 1 0 3 0 3 2 1 2 1 0 |; 10",
                                            L"NFxProfileCreateReq |; 11"};

// The profile is 12.1 because the line that makes it ends in 11: what a line makes is named by the
// number after its own.
HWxResult Revolve(KVxPartDoc* document, const std::wstring& inputs) {
  std::vector<std::wstring> lines = kProfile;
  lines.push_back(L"Create Revolution | Profile = UloRef 12.1 | " + inputs + L" |; 12");
  return Replay(document, lines);
}
}  // namespace

TEST(Revolution, TurnsAProfile) {
  const struct {
    std::wstring inputs;
    // A quarter turn about X gives 4 * 2 * pi * 1 / 4 = 2 * pi. For refused cases the volume is
    // not looked at.
    double volume;
    uint32_t error;
  } cases[] = {
      {LR"(Origin Axis = String "Y Axis" | Operation = Int 1)", 16 * kPi, 0},
      {LR"(Origin Axis = String "Y Axis" | Angle = String "part = 90 deg" | Operation = Int 1)", 4 * kPi, 0},
      {LR"(Origin Axis = String "X Axis" | Angle = String "90 deg" | Reverse = Bool true | Operation = Int 1)", 2 * kPi,
       0},
      {LR"(Origin Axis = String "Z Axis" | Operation = Int 1)", 0, 0xE00C0007},
      {LR"(Origin Axis = String "Y Axis" | Angle = String "0 deg" | Operation = Int 1)", 0, 0xE00D0126},
      {LR"(Origin Axis = String "Y Axis" | Angle = String "400 deg" | Operation = Int 1)", 0, 0xE00D0126},
      {LR"(Origin Axis = String "None" | Operation = Int 1)", 0, 0xE04BF040},
      {LR"(Origin Axis = String "Y Axis" | Operation = Int 2)", 0, 0xE00D0110},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    if (test.error) {
      EXPECT_EQ(Revolve(part, test.inputs).Code(), test.error);
      continue;
    }
    EXPECT_OK(Revolve(part, test.inputs));
    ExpectVolumes(part, {test.volume});
    ExpectStored(part);
  }
}

TEST(Revolution, IsReadEditedAndReplayed) {
  Part part;
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPlanarSketch> sketch = document->GetBaseSketch();
    HWX_TRY(document->ProcessChangeRequest(new RQxPolylineReq(sketch, {{1, 0}, {3, 0}, {3, 2}, {1, 2}, {1, 0}})));
    RevolveData data(document->GetPart());
    data.SetProfileReq(new NFxProfileCreateReq);
    data.GetProfileReq()->SetSketch(sketch);
    data.SetAxis(part.Origin<QNxLine3>(L"Y Axis"));
    // Held in a variable, as the reading and the edit below need the feature that it makes.
    SmartPtr<RQxRevolveCreateRequest> create = new RQxRevolveCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    ExpectVolumes(document, {16 * kPi});

    RevolveData read(document->GetPart());
    HWX_TRY(document->ProcessNoTxnRequest(new KVxRevolveReadDataRequest(&read, create->GetFeature())));
    EXPECT_EQ(read.GetAxis(), data.GetAxis());
    EXPECT_EQ(read.GetProfile(), data.GetProfile());
    // No angle was set above, so this is the full turn that new data stands for.
    EXPECT_EQ(read.GetAngle(), L"360 deg");
    read.SetAngle(L"180 deg");
    return document->ProcessChangeRequest(new KVxRevolveEditRequest(&read, create->GetFeature()));
  });
  // The edit to 180 degrees comes last, which leaves half of 16 * pi.
  ExpectVolumes(part, {8 * kPi});
}
