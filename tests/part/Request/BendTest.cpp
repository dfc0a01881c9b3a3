#include <numbers>

#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"

namespace {
// Each bend of a quarter turn adds width * thickness^2 / 2 * pi / 2 = pi / 4 to the plates here.
constexpr double kPi = std::numbers::pi;
const std::vector<std::wstring> kBent = {  // a plate of 10 x 4 x 0.5, what lies beyond x = 7 stands up
    L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 4 0 4 0 0 |; 10",
    L"NFxProfileCreateReq |; 11",
    L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"5 mm\" | Operation = Int 1 |; 12",
    L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"5 mm\" |; 20",
    L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21",
    L"RQxPolylineReq | Points = DoubleVect 7 4 7 0 |; 22",
    L"Create Bend | Line = UloRef 23.1 | Given = Int 0 | Radius = String \"5 mm\" | Angle = String \"90 deg\" |; 30"};
}  // namespace

TEST(Bend, BendsABentPlateAgain) {
  Part part;
  ASSERT_OK(Replay(part, kBent));
  ASSERT_OK(ReplayNext(L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 40"));
  ASSERT_OK(ReplayNext(L"RQxPolylineReq | Points = DoubleVect 3 0 3 4 |; 41"));
  EXPECT_OK(
      ReplayNext(L"Create Bend | Line = UloRef 42.1 | Given = Int 0 | Radius = String \"5 mm\" | "
                 L"Angle = String \"90 deg\" |; 50"));
  ExpectVolumes(part, {20 + 2 * kPi / 4});
}

TEST(Bend, LeavesSidesThatCanBePushed) {
  Part part;
  ASSERT_OK(Replay(part, kBent));
  EXPECT_OK(
      ReplayNext(L"Create Push Face | Faces = ENTITYVect @2,0,0.25 | Move Type = Int 0 | "
                 L"Distance = String \"10 mm\" |; 40"));
  ExpectVolumes(part, {(20 + kPi / 4) * 5 / 4});
}

// A plate 10 x 4 with a tab 4 wide, from y = 4 to 7: the tab is bent where it begins. At y = 4.001 it works.
TEST(Bend, BendsATabAtItsRoot) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 4 7 4 7 7 3 7 3 4 0 4 0 0 |; 10",
       L"NFxProfileCreateReq |; 11",
       L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"5 mm\" | Operation = Int 1 |; 12",
       L"PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"5 mm\" |; 20",
       L"RQxSketchOnWorkplaneReq | Plane = UloRef 21.1 |; 21", L"RQxPolylineReq | Points = DoubleVect 3 4 7 4 |; 22"}));
  EXPECT_OK(
      ReplayNext(L"Create Bend | Line = UloRef 23.1 | Given = Int 0 | Radius = String \"5 mm\" | "
                 L"Angle = String \"90 deg\" |; 30"));
  ExpectVolumes(part, {26 + kPi / 4});
}
