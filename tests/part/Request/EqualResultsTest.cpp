#include "Request/RebuildAllReq.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/PartFixture.h"

// A feature that leaves its body as it was before an edit is where the update may end.
namespace {
std::vector<std::wstring> Cut(const wchar_t* outline, const wchar_t* depth, int number) {
  const auto at = [&](int step) { return std::to_wstring(number + step); };
  return {L"RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; " + at(0), outline + (L" |; " + at(1)),
          L"NFxProfileCreateReq |; " + at(2),
          L"Create Extrusion | Profile = UloRef " + at(3) + L".1 | Distance = String \"" + depth +
              L"\" | Operation = Int 2 | Bodies = UloRefVect 11.3 |; " + at(3)};
}
// A block with a hole, and a pocket that comes later
std::vector<std::wstring> Block(const wchar_t* hole, const wchar_t* pocket) {
  std::vector<std::wstring> lines = {
      L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 10 6 4 | Position = Point3 5,3,2 |; 10"};
  for (const auto& more : {Cut(L"RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 0.3", hole, 20),
                           Cut(L"RQxPolylineReq | Points = DoubleVect 1 1 3 1 3 3 1 3 1 1", pocket, 30)}) {
    lines.insert(lines.end(), more.begin(), more.end());
  }
  return lines;
}
}  // namespace

TEST(EqualResults, EndTheUpdate) {
  Part part;
  ASSERT_OK(Replay(part, Block(L"deep = 50 mm", L"5 mm")));
  const UloRef<QNxBody> body = part->GetPart()->GetBodies().front();
  const zox::TopologyPtr before = body->Present();
  ASSERT_OK(Edit(part, L"deep", L"5 cm"));
  EXPECT_EQ(body->Present(), before) << "the pocket was cut again";
  ASSERT_OK(Edit(part, L"deep", L"30 mm"));
  EXPECT_NE(body->Present(), before);
}

// What is left of the block hasn't had the hole, so its body stays the same. What was taken away had it, and leaves a
// pin where a pattern of an earlier release takes that away again.
TEST(EqualResults, DontKeepThoseBackWhoLookBehindThem) {
  const XTxNamingVersionCtrl version(4);
  Part part;
  std::vector<std::wstring> lines = Block(L"deep = 10 mm", L"40 mm");
  lines.resize(lines.size() - 4);
  lines.push_back(L"PlaneOffsetPlaneReq | Origin Plane = String \"YZ Plane\" | Offset = String \"40 mm\" |; 30");
  lines.push_back(
      L"Create Split Feature | Split Method = Int 2 | Split Tool = Int 1 | Work Plane = UloRef 31.1 | "
      L"Remove Direction Index = Bool false |; 33");
  lines.push_back(
      L"Create Rectangular Pattern | Features = UloRefVect 34.1 | Origin Direction = String \"X Axis\" | Count = "
      L"String "
      L"\"2\" | Spacing = String \"40 mm\" |; 40");
  ASSERT_OK(Replay(part, lines));
  const double before = MeasuresOf(part->GetPart()->GetBodies().front()).volume;
  ASSERT_OK(Edit(part, L"deep", L"15 mm"));
  const double after = MeasuresOf(part->GetPart()->GetBodies().front()).volume;
  EXPECT_GT(after, before + 0.1);
  ASSERT_OK(part->ProcessChangeRequest(new KVxRebuildAllRequest(part->GetPart())));
  ExpectVolumes(part, {after});
}
