#include <BRep_Builder.hxx>
#include <Standard_Version.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>

#include "Made.h"

using namespace zox;

#if OCC_VERSION_HEX < 0x070800  // later ones can't be given an order
// Maps of the kernel are walked in the order of the codes that shapes have.
TEST(ShapeOrder, IsTheSameAnywhereInMemory) {
  const auto partsOf = [](const TopoDS_Shape& shape) {
    gp_Trsf move;
    move.SetTranslation({1, 2, 3});
    TopTools_IndexedMapOfShape parts;
    TopExp::MapShapes(shape.Moved(move), parts);
    return parts;
  };
  const TopoDS_Shape block = Block(3, 2, 1), same = Block(3, 2, 1);
  const TopTools_IndexedMapOfShape parts = partsOf(block), others = partsOf(same);
  ASSERT_EQ(parts.Extent(), others.Extent());
  std::set<int> codes;
  for (int i = 1; i <= parts.Extent(); ++i) {
    EXPECT_EQ(parts(i).HashCode(IntegerLast()), others(i).HashCode(IntegerLast())) << i;
    codes.insert(parts(i).HashCode(IntegerLast()));
  }
  EXPECT_GT(codes.size(), 25u) << "of 34";
  // The kernel itself filled the map, and it finds a vertex that has moved.
  for (int i = 1; i <= parts.Extent(); ++i) {
    if (parts(i).ShapeType() == TopAbs_VERTEX) BRep_Builder().UpdateVertex(TopoDS::Vertex(parts(i)), {9, 9, 9}, 1e-7);
    EXPECT_EQ(parts.FindIndex(parts(i)), i);
  }
}
#endif
