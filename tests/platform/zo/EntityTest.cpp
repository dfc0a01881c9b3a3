/*
 * Tests the handles to bodies, faces, edges, loops and coedges: walking between neighbours,
 * measuring, marking, naming and storing. Small blocks with known sizes are built, cut or copied,
 * and the results are compared with figures worked out by hand. Handles fetched before an
 * operation are used again after it, so the order of steps inside a test matters. The last test
 * takes bodies through a document database with undo, redo, saving and opening.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <numbers>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloLoader.h"
#include "ulo/UloTransaction.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/GeomId.h"
#include "zo/entities/Geometry.h"
#include "zo/handles/UloKernelEntityContainer.h"

using namespace zox;

namespace {

// The block has its middle at the given point, not a corner: Cuboid(10, 10, 10) reaches from -5 to
// 5 along each axis. The numbers in the tests below rest on this.
ZOxBODY Cuboid(double x, double y, double z, const WrgVector3d& at = {}) {
  ZOxBODY made;
  EXPECT_TRUE(make_cuboid(x, y, z, made).IsOk());
  EXPECT_TRUE(translate_body(made, at).IsOk());
  return made;
}

// A block of 10 with a hole of radius 2 along z
ZOxBODY Holed() {
  ZOxBODY block = Cuboid(10, 10, 10), rod;
  EXPECT_TRUE(make_cylinder(2, 20, rod).IsOk());
  // The cylinder starts at z = 0 and is 20 high, so after the shift it runs from -10 to 10 and
  // sticks out of both ends of the block.
  EXPECT_TRUE(translate_body(rod, {0, 0, -10}).IsOk());
  // The tool comes first and the body that is cut second. The tool is used up, so its handle is
  // null afterwards.
  EXPECT_TRUE(subtract(rod, block).IsOk());
  EXPECT_TRUE(rod.IsNull());
  return block;
}

// Returns a null face when no plane looks that way; callers that go on to use the result check it
// first or expect the null. With several matches the first one wins.
ZOxFACE FaceAt(const ZOxBODY& body, const WrgVector3d& normal) {
  for (const ZOxFACE& face : get_all_faces(body)) {
    if (is_PlanarFace(face) && plane_normal(face) == normal) return face;
  }
  return {};
}

}  // namespace

TEST(Entity, Neighbourhood) {
  const ZOxBODY body = Holed();
  EXPECT_TRUE(is_solid_body_comprehensive_test(body));
  // The block has 12 edges and the hole adds one circle at each end.
  EXPECT_EQ(get_all_edges(body).size(), 14u);
  const ZOxFACE top = FaceAt(body, {0, 0, 1});
  ASSERT_TRUE(top);
  const std::vector<ZOxLOOP> loops = get_all_loops(top);
  ASSERT_EQ(loops.size(), 2u);
  // The order of the two loops is left open, so the inner one is picked by asking whether the
  // first is the outer one.
  const ZOxLOOP rim = loops[is_loop_external(loops[0]) ? 1 : 0];
  EXPECT_FALSE(is_loop_external(rim));
  const std::vector<ZOxEDGE> edges = get_all_edges(rim);
  ASSERT_EQ(edges.size(), 1u);
  EXPECT_TRUE(is_CircularEdge(edges[0]) && is_ClosedCurveEdge(edges[0]));
  ZOxFACE first, second;
  get_manifold_adjacent_faces(edges[0], first, second);
  // Which of the two faces comes first is left open as well, so the wall is whichever is not the
  // top.
  const ZOxFACE wall = first == top ? second : first;
  EXPECT_TRUE(first == top || second == top);
  EXPECT_TRUE(is_CylindricalFace(wall));
  EXPECT_EQ(get_all_loops(wall).size(), 2u);
  EXPECT_EQ(face_normal(wall, {1, 0, 0}), WrgVector3d(-1, 0, 0)) << "out of the material, into the hole";
  const ZOxCOEDGE coedge = find_coedge(edges[0], wall);
  EXPECT_EQ(get_face(coedge), wall);
  EXPECT_EQ(get_face(get_partner_coedge(coedge)), top);
  // Two faces that meet in an edge run along it in opposite directions, so exactly one of the two
  // coedges is reversed.
  EXPECT_NE(is_ReverseCoedge(coedge), is_ReverseCoedge(get_partner_coedge(coedge)));
  EXPECT_EQ(get_body(coedge), body);
  EXPECT_EQ(get_lump(coedge), get_lump(body));
  // Four corners, and one vertex on the closed circle.
  EXPECT_EQ(get_all_vertices(top).size(), 5u);
  EXPECT_FALSE(is_boundary_edge(edges[0]));
}

TEST(Entity, Geometry) {
  const ZOxBODY body = Holed();
  const ZOxFACE top = FaceAt(body, {0, 0, 1});
  EXPECT_NEAR(face_area(top), 100 - 4 * std::numbers::pi, 1e-9);
  EXPECT_EQ(get_centroid_box(top), WrgPoint3d(0, 0, 5));
  const WrgPoint3d inside = average_point(top);
  EXPECT_NEAR(inside.z, 5, 1e-9);
  EXPECT_GT(inside.distanceTo({0, 0, 5}), 2) << "not in the hole";
  double round = 0, straight = 0;
  for (const ZOxEDGE& edge : get_all_edges(top)) (is_LinearEdge(edge) ? straight : round) += edge_length(edge);
  EXPECT_NEAR(straight, 40, 1e-9);
  // One circle of radius 2 has the length 2π · 2 = 4π; the four sides of 10 make up the 40 above.
  EXPECT_NEAR(round, 4 * std::numbers::pi, 1e-9);
  const ZOxBODY hollow = Cuboid(4, 4, 4), core = Cuboid(1, 1, 1);
  // The core lies wholly inside, so the cut leaves a closed void: one shell outside, one around
  // the void.
  ASSERT_TRUE(subtract(core, hollow).IsOk());
  const std::vector<ZOxSHELL> shells = get_all_shells(hollow);
  ASSERT_EQ(shells.size(), 2u);
  EXPECT_NE(is_shell_external(shells[0]), is_shell_external(shells[1]));
}

TEST(Entity, HandlesSurviveOperations) {
  const ZOxBODY body = Cuboid(10, 10, 10);
  const ZOxFACE top = FaceAt(body, {0, 0, 1}), side = FaceAt(body, {1, 0, 0});
  ZOxBODY copy;
  EXPECT_TRUE(set_mark(top, Mark::Colour, {L"red"}) && set_mark(top, Mark::Analysis));
  EXPECT_FALSE(set_mark(top, Mark::Render)) << "for bodies only";
  // The copy takes the colour of the face along but not its analysis mark, as the next two checks
  // show.
  ASSERT_TRUE(copy_body(body, copy, ZOxScratchPartition::GetScratchPartition(), true, true).IsOk());
  EXPECT_TRUE(get_mark(FaceAt(copy, {0, 0, 1}), Mark::Colour));
  EXPECT_FALSE(get_mark(FaceAt(copy, {0, 0, 1}), Mark::Analysis));
  EXPECT_NE(copy, body);
  EXPECT_LT(body, copy);
  EXPECT_LT(top, ZOxFACE(copy, 0));
  // Centred at x = 5, the slab covers x from 0 to 10 and takes off half of the body. The top
  // shrinks from 10 × 10 to 5 × 10 = 50 and stays the same face, with its mark. The side at x = 5
  // vanishes, and its handle becomes null rather than moving to the new side at x = 0.
  const ZOxBODY slab = Cuboid(10, 20, 20, {5, 0, 0});
  ASSERT_TRUE(subtract(slab, body).IsOk());
  EXPECT_TRUE(top);
  EXPECT_NEAR(face_area(top), 50, 1e-9);
  EXPECT_EQ(get_mark(top, Mark::Colour)->text, L"red");
  EXPECT_TRUE(side.IsNull());
  EXPECT_TRUE(get_all_edges(side).empty());
  EXPECT_EQ(get_all_faces(copy).size(), 6u);
  EXPECT_NEAR(face_area(FaceAt(copy, {0, 0, 1})), 100, 1e-9);
  ASSERT_TRUE(delete_entity(body).IsOk());
  EXPECT_TRUE(top.IsNull() && body.IsNull());
  // The handle is null by now, and deleting through it is an error, not a silent success.
  EXPECT_FALSE(delete_entity(body).IsOk());
}

TEST(Entity, IdsInTranscripts) {
  const ZOxBODY body = Cuboid(10, 10, 10);
  ZOxBODY twin;
  ASSERT_TRUE(copy_body(body, twin, {}).IsOk());
  ASSERT_TRUE(translate_body(twin, {20, 0, 0}).IsOk());
  // The twin stands first on purpose: a search that took the first body with a matching name would
  // find the wrong entity.
  const std::vector<ZOxBODY> both{twin, body};
  for (const ZOxENTITY& entity :
       {ZOxENTITY(FaceAt(body, {0, 0, 1})), ZOxENTITY(get_all_edges(body)[7]), ZOxENTITY(get_all_vertices(body)[3]),
        ZOxENTITY(get_all_loops(body)[2]), ZOxENTITY(body)}) {
    _GeomId id;
    ZOxENTITY found;
    ASSERT_TRUE(ToGeomId(entity, id).IsOk());
    ASSERT_TRUE(FromGeomId(id, both, found).IsOk());
    EXPECT_EQ(found, entity) << "the copy has the same names, but lies elsewhere";
  }
  _GeomId top;
  ASSERT_TRUE(ToGeomId(FaceAt(body, {0, 0, 1}), top).IsOk());
  // The groove below splits the top in two, and the point in the id decides which piece is meant.
  // The groove takes x from -0.5 to 0.5, so (4, 4, 5) lies on the piece from 0.5 to 5, whose
  // middle is x = 2.75.
  top.point = {4, 4, 5};
  const ZOxBODY groove = Cuboid(1, 20, 20, {0, 0, 10});
  ASSERT_TRUE(subtract(groove, body).IsOk());
  ZOxENTITY piece;
  ASSERT_TRUE(FromGeomId(top, {body}, piece).IsOk());
  EXPECT_EQ(get_centroid_box(piece), WrgPoint3d(2.75, 0, 5));
  EXPECT_FALSE(FromGeomId(top, {}, piece).IsOk());
  // An empty id is a valid way to say "nothing": it succeeds and gives a null entity, while a
  // filled id without bodies to search fails.
  EXPECT_TRUE(FromGeomId({}, {body}, piece).IsOk());
  EXPECT_TRUE(piece.IsNull());
  EXPECT_FALSE(ToGeomId(piece, top).IsOk());
  // A failed ToGeomId leaves an empty id behind, not the old contents.
  EXPECT_TRUE(top.IsEmpty());
}

TEST(Entity, BodiesOfDocuments) {
  // The process number keeps test runs at the same time from writing to one file.
  const std::filesystem::path file = std::filesystem::temp_directory_path() / ("zo-" + std::to_string(getpid()));
  UloDatabase database;
  UloSegment* segment = database.CreateSegment(L"bodies", nullptr);
  auto* container = Ulo::New<UloKernelEntityContainer>(segment);
  segment->SetRoot(0, UloRef<UloKernelEntityContainer>(container));
  const ZOxBODY source = Holed();
  // Each wrapper gets a body of its own, though both are made from one source; a cut in wrapper 7
  // must not show in wrapper 2.
  for (const std::uint32_t id : {2u, 7u}) container->AddWrapper(Ulo::New<UloKernelEntityWrapper>(segment, id, source));
  const ZOxBODY body(container->FindWrapper(7)->GetEntity());
  EXPECT_NE(body, source);
  EXPECT_EQ(find_node_id(FaceAt(body, {0, 0, 1})), 7u);
  EXPECT_EQ(PartitionOf(body).Segment(), segment);
  database.StartTransacting();

  // Taken before the cut, to compare with what is stored once the cut is undone.
  const auto stored = UloLoader::Save(*segment);
  const ZOxFACE top = FaceAt(body, {0, 0, 1});
  {
    UloTransaction transaction(L"cut");
    // The tool covers z from 0 to 10, so the upper half of the body goes, and the top face with
    // it.
    ASSERT_TRUE(subtract(Cuboid(20, 20, 10, {0, 0, 5}), body).IsOk());
    set_mark(body, Mark::Render);
    EXPECT_TRUE(top.IsNull());
    transaction.Commit();
  }
  EXPECT_TRUE(top.IsNull());
  EXPECT_TRUE(UloTransaction::Undo(&database));
  // The handle was fetched before the cut and was null after it; undo brings the face back under
  // the same handle.
  EXPECT_NEAR(face_area(top), 100 - 4 * std::numbers::pi, 1e-9);
  EXPECT_EQ(UloLoader::Save(*segment), stored);
  EXPECT_TRUE(UloTransaction::Redo(&database));
  // Saved after the redo, so the file must hold the cut body under 7 and the whole one under 2.
  ASSERT_TRUE(database.Save(file.wstring()).IsOk());

  UloDatabase opened;
  ASSERT_TRUE(opened.Open(file.wstring()).IsOk());
  UloSegment* read = opened.LoadSegment(L"bodies");
  const UloRef<UloKernelEntityContainer> bodies(read->GetRoot(0));
  ASSERT_EQ(bodies->GetSolidWrappers().size(), 2u);
  const ZOxBODY whole(bodies->FindWrapper(2)->GetEntity()), cut(bodies->FindWrapper(7)->GetEntity());
  EXPECT_LT(whole, cut);
  EXPECT_EQ(get_entity_box(whole).Max(), WrgPoint3d(5, 5, 5));
  EXPECT_EQ(get_entity_box(cut).Max(), WrgPoint3d(5, 5, 0));
  EXPECT_TRUE(get_mark(cut, Mark::Render));
  EXPECT_EQ(UloLoader::Save(*read), UloLoader::Save(*segment));
  std::filesystem::remove(file);
}
