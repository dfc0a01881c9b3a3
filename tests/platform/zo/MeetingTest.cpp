/*
 * Asks two questions about a slightly bent edge, whether it is smooth and which faces run on
 * tangentially, and expects both answers to change between the same two angles.
 */
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <cmath>

#include "Made.h"
#include "zo/body/Meeting.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/SmoothEdges.h"

using namespace zox;

// A block whose front bends by a small angle half way.
TEST(Meeting, IsOneAnswerForAllWhoAsk) {
  for (const double bend : {5e-5, 5e-4, 9e-4, 2e-3}) {
    // The second half of the front climbs by y over a length of 10, so it leaves the first half at
    // exactly the angle bend.
    const double y = 10 * std::tan(bend);
    BRepBuilderAPI_MakePolygon outline;
    for (const gp_Pnt& point : {gp_Pnt(0, 0, 0), gp_Pnt(10, 0, 0), gp_Pnt(20, y, 0), gp_Pnt(20, 9, 0), gp_Pnt(0, 9, 0)})
      outline.Add(point);
    outline.Close();
    const TopoDS_Face area = BRepBuilderAPI_MakeFace(outline.Wire());
    const ZOxBODY block = make_body(Published(1, BRepPrimAPI_MakePrism(area, gp_Vec(0, 0, 5)).Shape()));
    for (const ZOxEDGE& edge : get_all_edges(block)) {
      // The bend is the upright edge at x = 10, with its middle halfway up the height of 5.
      if (edge_mid_position(edge).distanceTo({10, 0, 2.5}) > 1e-3) continue;
      EXPECT_EQ(is_blend_smooth(edge), bend < 1e-3) << bend;
      std::vector<ZOxFACE> around;
      EXPECT_EQ(find_tangent_faces(get_all_faces(edge).front(), around), bend < 1e-3 ? 2 : 1) << bend;
    }
  }
}
