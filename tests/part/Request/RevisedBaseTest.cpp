/*
 * Replaces imported bodies under features that were built on them and checks that these stay on
 * the right face or edge. The solids are made directly with the modeler and taken into a part. A
 * push face or a chamfer is then replayed on them, picked by a point, and a request with new
 * bodies edits the first feature. The result is judged by its volume or by looking for an edge.
 */
#include "Request/Promote/PromoteRequest.h"
#include "Request/Promote/RedefineBaseReq.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/cut/Operations.h"
#include "zo/entities/Geometry.h"

// Bodies from outside that come again in another version: what stands on them stays where it is.
namespace {
struct Box {
  double x, y, z;
  WrgPoint3d middle;
};
// The block spans 0 to 10, 0 to 6 and 0 to 2, a volume of 120. Pockets may reach out of it; just
// what lies inside is lost.
ZOxBODY BlockWithout(const std::vector<Box>& pockets) {
  ZOxBODY body, tool;
  EXPECT_OK(zox::make_cuboid(10, 6, 2, body, {5, 3, 1}));
  for (const Box& pocket : pockets) {
    EXPECT_OK(zox::make_cuboid(pocket.x, pocket.y, pocket.z, tool, pocket.middle));
    EXPECT_OK(zox::subtract(tool, body));
  }
  return body;
}

struct Plate {
  double x, thick;
};
// Without edited this makes a new feature, with it the plates replace those of that feature. They
// stand on z = 0, so another thickness moves only their tops.
HWxResult Read(KVxPartDoc* part, const std::vector<Plate>& plates, const UloRef<QNxFeature>& edited = {}) {
  PromoteData data(part->GetPart());
  data.Set(PromoteData::E_Promote);
  for (const Plate& plate : plates) {
    ZOxBODY body;
    HWX_TRY(zox::make_cuboid(4, 4, plate.thick, body, {plate.x, 0, plate.thick / 2}));
    data.AddBody(body);
  }
  data.Set(PromoteData::E_Editing | PromoteData::E_Healing, !!edited);
  data.SetFeature(edited);
  return part->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, !!edited, false));
}
}  // namespace

TEST(RevisedBase, KeepsWhatStandsOnAFaceThroughAllVersions) {
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(new RQxBaseCreateRequest(BlockWithout({}), part->GetPart(), true)));
  ASSERT_OK(Replay(
      part, {LR"(Create Push Face | Faces = ENTITYVect @5,0,1 | Move Type = Int 0 | Distance = String "3 mm" |; 20)"}));
  // Just a quarter of corner is inside the block: it takes 1 * 1 * 2 = 2 and shortens the front
  // face to 9. wider takes 2 * 1 * 2 = 4 and leaves 8.
  const Box corner{2, 2, 4, {0, 0, 1}}, other{2, 2, 4, {10, 6, 1}}, slot{1, 2, 4, {4, 0, 1}}, wider{2, 2, 4, {6, 0, 1}};
  const struct {
    std::vector<Box> pockets;
    double volume, front;  // and how long the front face is
  } versions[] = {{{corner, other}, 116, 9}, {{slot}, 118, 9}, {{wider}, 116, 8}, {{}, 120, 10}};
  // One part goes through the versions in turn, so each starts from what the last one left.
  for (const auto& [pockets, volume, front] : versions) {
    PromoteData data(part->GetPart());
    data.SetFeature(part->GetPart()->GetAllFeatures().front());
    data.AddBody(BlockWithout(pockets));
    ASSERT_OK(part->ProcessChangeRequest(new RQxRedefineBaseRequest(&data, nullptr)));
    // The pushed layer is 2 high and 0.3 deep: 116 + 9 * 2 * 0.3 = 121.4 for the first version.
    ExpectVolumes(part, {volume + front * 2 * 0.3});
  }
}

// The chamfer takes away the corner of the plate at 20. No other one may get it.
TEST(RevisedBase, KeepsAChamferOnItsSolid) {
  const struct {
    std::vector<Plate> now;
    bool isThere;
  } cases[] = {{{{0, 1.2}, {20, 1.2}, {40, 1.2}}, true},
               {{{40, 1}, {20, 1.2}, {0, 1}}, true},
               {{{20, 1.2}, {40, 1.2}}, true},
               {{{-20, 1.2}, {0, 1.2}, {20, 1.2}, {40, 1}}, true},
               {{{0, 1}, {40, 1}}, false},
               {{{0, 1.2}, {40, 1.2}, {60, 1.2}}, false}};
  for (const auto& [now, isThere] : cases) {
    Part part;
    ASSERT_OK(Read(part, {{0, 1}, {20, 1}, {40, 1}}));
    ASSERT_OK(Replay(
        part, {LR"(Create Chamfer | Edges = ENTITYVect @22,2,0.5 | Type = Int 0 | Distance = String "10 mm" |; 20)"}));
    const HWxResultSuspendUserMessages quiet;
    // Without a plate at 20 the chamfer has no edge, and the whole edit has to be refused.
    EXPECT_EQ(Read(part, now, part->GetPart()->GetAllFeatures().front()).IsOk(), isThere) << now.size();
    if (!isThere) continue;
    const ZOxBODY body = part->GetPart()->GetBodies().front()->GetModelerBody();
    for (const Plate& plate : now) {
      // The plates are in one body. This upright edge is there unless the chamfer has cut it off.
      const bool hasCorner = !!zox::entity_at({body}, zox::EntityKind::Edge, {plate.x + 2, 2, 0.5});
      EXPECT_EQ(hasCorner, plate.x != 20) << now.size() << " plates, at " << plate.x;
    }
  }
}
