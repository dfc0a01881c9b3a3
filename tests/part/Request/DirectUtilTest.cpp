/*
 * Checks how KVxDirectUtil classifies a picked face or edge, and which picks it lets share one
 * radius. The first test replays request lines into a part, turns points on its faces into
 * selections and compares the answers of the single-pick queries as one set of bits, together with
 * a radius. It then tries the forms that take two selections or a list of faces. The second test
 * asks the hole query about the walls of a hole and of its patterned copy.
 */
#include "Request/DirectEdit/KVxDirectUtil.h"

#include <algorithm>

#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "yl/feature/PickList.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

// An angle of 10 × 6 × 4 with a threaded hole. Its inner edge is rounded by 1, the outer one by 0.5, and two others by
// a radius that changes and on a curve.
TEST(DirectUtil, TellsWhatAFaceIs) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {L"RQxPolylineReq | Points = DoubleVect 0 0 10 0 10 2 2 2 2 6 0 6 0 0 |; 10", L"NFxProfileCreateReq |; 11",
       LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "40 mm" | Operation = Int 1 |; 12)",
       LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
       L"RQxReattachPartSketchRequest | Sketch = UloRef 21.1 | Face = ENTITY @5,1,4 |; 21",
       L"RQxPointReq | Position = DoubleVect 7 1 |; 22",
       LR"(Create Hole | Points = UloRefVect 23.1 | Diameter = String "8.5 mm" | Extent = Int 3 |; 23)",
       LR"(Create Thread | Faces = ENTITYVect @6.575,1,2 | Display in Model = Bool true | Flip = Bool false | )"
       LR"(Full Length = Bool true | Reference Edges = ENTITYVect  | Length = String "1 cm" | )"
       LR"(Offset = String "0 cm" | ThreadInfo Type = Bool true | Thread Designation = String "M10x1.25" | )"
       LR"(Thread Class = String "6H" |; 30)",
       LR"(Create Fillet | Radii = Int 2 | Edges0 = ENTITYVect @2,2,2 | Radius0 = String "10 mm" | )"
       LR"(Edges1 = ENTITYVect @0,0,2 | Radius1 = String "5 mm" | Changing = Int 1 | )"
       LR"(Edge0 = ENTITYVect @0,6,2 | Start0 = String "3 mm" | End0 = String "8 mm" | Between0 = Int 0 |; 40)"}));
  const UloRef<QNxBody> body = part->GetPart()->GetStoredSolidBody();
  const auto face = [&](const WrgPoint3d& at) { return FaceAt(body, at); };
  const auto pick = [&](const WrgPoint3d& at) { return Picks::Of(part->GetPart(), face(at)); };
  // FaceAt needs points that lie on the faces. The hole of 8.5 mm is centred at x 7, so its wall
  // is at 7 - 0.425 = 6.575. The rounding of the corner (2, 2) by 1 has its axis at (3, 3), and
  // the middle of its arc is at 3 - 0.7071 = 2.2929. For the outer corner that gives 0.5 - 0.35355
  // = 0.14645.
  const WrgPoint3d hole(6.575, 1, 2), inner(2.2929, 2.2929, 2), outer(0.14645, 0.14645, 2), flat(10, 1, 1);

  const std::vector<ZOxFACE> faces = zox::get_all_faces(body->GetModelerBody());
  // The rounding whose radius changes is found by its spline surface instead of by a computed
  // point. The part must have such a face, as the result of the search is dereferenced.
  const WrgPoint3d changing = zox::average_point(*std::ranges::find_if(faces, &zox::is_SplineFace));

  // One bit for each answer, so a single comparison also catches a query that says yes where no is
  // expected.
  enum {
    E_Cylinder = 1,
    E_Circle = 2,
    E_Inner = 4,
    E_Hole = 8,
    E_Thread = 16,
    E_Blend = 32,
    E_OneRadius = 64,
    E_Changing = 128,
    E_Sizes = 256,
    E_Concave = 512
  };
  const struct {
    const char* name;
    WrgPoint3d at;
    int is;
    double radius;
  } cases[] = {
      {"hole", hole, E_Cylinder | E_Circle | E_Inner | E_Hole | E_Thread | E_Sizes | E_Concave, 0.425},
      {"fillet of an inner edge", inner, E_Cylinder | E_Inner | E_Blend | E_OneRadius | E_Sizes | E_Concave, 1},
      {"fillet of an outer edge", outer, E_Cylinder | E_Blend | E_OneRadius | E_Sizes, 0.5},
      {"changing radius", changing, E_Blend | E_Changing, 0},
      {"flat", flat, 0, 0},
  };
  for (const auto& test : cases) {
    const SmartPtr<GZxSelection> one = pick(test.at);
    // These start afresh for each face, so that no answer about the face before it carries over.
    bool hasCircle = false, isInner = false, isConcave = false;
    double radius = 0, blendRadius = 0;
    zox::EReblend_Convexity convexity{};
    int is = 0;
    if (KVxDirectUtil::IsCylindricalFaceSel(one, hasCircle, isInner)) is |= E_Cylinder;
    if (hasCircle) is |= E_Circle;
    if (isInner) is |= E_Inner;
    if (KVxDirectUtil::IsHoleFaceSel(one)) is |= E_Hole;
    if (KVxDirectUtil::IsThreadFaceSel(one)) is |= E_Thread;
    if (KVxDirectUtil::IsReblendFaceSel(one)) is |= E_Blend;
    if (KVxDirectUtil::IsReblendFaceSelForRadius(one, blendRadius, convexity)) is |= E_OneRadius;
    if (KVxDirectUtil::IsVariableRadiusFilletFace(one)) is |= E_Changing;
    if (KVxDirectUtil::IsValidSizeSelForRadius(one, radius, isConcave)) is |= E_Sizes;
    if (isConcave) is |= E_Concave;
    EXPECT_EQ(is, test.is) << test.name;
    EXPECT_NEAR(radius, test.radius, 1e-6) << test.name;
  }

  // Two picks go together if both faces curve the same way. A missing second pick sets no
  // condition, while a missing first one is refused.
  EXPECT_TRUE(KVxDirectUtil::IsValidSizeSelForRadius(pick(inner), pick(hole)));
  EXPECT_TRUE(KVxDirectUtil::IsValidSizeSelForRadius(pick(inner), nullptr));
  EXPECT_FALSE(KVxDirectUtil::IsValidSizeSelForRadius(pick(inner), pick(outer)));
  EXPECT_TRUE(KVxDirectUtil::IsValidSizeSelForRadius(pick(outer), pick(flat))) << "one that has none looks outwards";
  EXPECT_FALSE(KVxDirectUtil::IsValidSizeSelForRadius(nullptr, pick(inner)));
  // The list form does not mind which way the faces curve: inner and outer pass together here but
  // not as a pair above. A face without a radius spoils the list, and an empty list passes.
  EXPECT_TRUE(KVxDirectUtil::IsValidSizeFacesForRadius({}, 0));
  EXPECT_TRUE(KVxDirectUtil::IsValidSizeFacesForRadius({face(inner), face(outer)}, 0));
  EXPECT_FALSE(KVxDirectUtil::IsValidSizeFacesForRadius({face(inner), face(flat)}, 0));
  const SmartPtr<GZxSelection> edge = Picks::Of(part->GetPart(), EdgeAt(body, {10, 0, 2}));
  EXPECT_FALSE(KVxDirectUtil::IsReblendFaceSel(edge) || KVxDirectUtil::IsHoleFaceSel(edge));
}

TEST(DirectUtil, TellsHolesThatAPatternMade) {
  Part part;
  ASSERT_OK(Replay(
      part,
      {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 10 6 4 | Position = Point3 5,3,2 |; 1)",
       LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
       L"RQxPointReq | Position = DoubleVect 2 2 |; 22",
       LR"(Create Hole | Points = UloRefVect 23.1 | Diameter = String "4 mm" | Extent = Int 3 | Flip = Bool true | )"
       LR"(Bodies = UloRefVect 2.3 |; 30)",
       LR"(Create Rectangular Pattern | Features = UloRefVect 31.1 | Origin Direction = String "X Axis" | )"
       LR"(Count = String "2" | Spacing = String "30 mm" |; 40)"}));
  // The hole of 4 mm at x 2 has its wall at 2 - 0.2 = 1.8, and the copy 30 mm further along has it
  // at 4.8.
  for (const double x : {1.8, 4.8}) {
    const ZOxFACE wall = FaceAt(part->GetPart()->GetSolidBodies().front(), {x, 2, 2});
    EXPECT_TRUE(KVxDirectUtil::IsHoleFaceSel(Picks::Of(part->GetPart(), wall))) << "at " << x;
  }
}
