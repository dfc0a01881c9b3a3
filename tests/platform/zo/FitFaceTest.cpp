/*
 * Tests FitFace, which makes a face with an exact surface from triangles. Known solids are turned
 * and meshed, and the triangles of each face are gathered by AddFacets with coordinates rounded to
 * float. The fitted face is then compared with the one the mesh came from, by area and by distance
 * from the mesh points. A second test checks what must be refused.
 */
#include "zo/mesh/FitFace.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRep_Tool.hxx>
#include <Poly_Triangulation.hxx>
#include <TopLoc_Location.hxx>
#include <map>

#include "Made.h"
#include "zo/mesh/FitSurface.h"
#include "zo/mesh/ZOxMeshUtil.h"

using namespace zox;

namespace {
// Adds the triangles of a face, with the precision of a scan.
void AddFacets(const TopoDS_Face& face, Facets& facets) {
  // Starts from the points that are there already, so a second face added to the same facets
  // shares the points on a common edge. The stored points were rounded to float themselves, so
  // they are found again exactly.
  std::map<std::array<float, 3>, std::uint32_t> places;
  for (std::uint32_t i = 0; i < facets.points.size(); ++i) {
    const gp_Pnt& p = facets.points[i];
    places[{static_cast<float>(p.X()), static_cast<float>(p.Y()), static_cast<float>(p.Z())}] = i;
  }
  TopLoc_Location location;
  const Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(face, location);
  // The triangulation counts its triangles and nodes from 1.
  for (int i = 1; i <= mesh->NbTriangles(); ++i) {
    int corners[3];
    mesh->Triangle(i).Get(corners[0], corners[1], corners[2]);
    // The mesh follows the surface, not the face. On a reversed face two corners change places, so
    // that the triangles turn the same way as the face.
    if (face.Orientation() == TopAbs_REVERSED) std::swap(corners[0], corners[1]);
    auto& facet = facets.corners.emplace_back();
    for (std::size_t c = 0; c < 3; ++c) {
      // Nodes are kept without the location of the face; skipping this step would undo the turn
      // made by Turned.
      const gp_Pnt p = mesh->Node(corners[c]).Transformed(location);
      const std::array<float, 3> at{static_cast<float>(p.X()), static_cast<float>(p.Y()), static_cast<float>(p.Z())};
      // The number of points is the index that a new point will get; when the place is known, its
      // old index stays.
      const auto [place, isNew] = places.try_emplace(at, static_cast<std::uint32_t>(facets.points.size()));
      if (isNew) facets.points.emplace_back(at[0], at[1], at[2]);
      facet[c] = place->second;
    }
  }
}

TopoDS_Shape Turned(const TopoDS_Shape& shape) {
  gp_Trsf turn;
  // A slanted axis that misses the origin, so that no axis or plane of the body lines up with the
  // coordinates and makes the fit easier than it is.
  turn.SetRotation(gp_Ax1({1, 2, 3}, gp_Dir(1, 2, 2)), 0.7);
  return shape.Moved(TopLoc_Location(turn));
}
}  // namespace

TEST(FitFace, FindsTheFacesOfBodies) {
  const gp_Ax2 across({0, -9, 2}, gp::DY());
  const struct {
    const char* name;
    TopoDS_Shape body;
    // Looser for the rod with a hole across, where two cylinders meet in a curve that is neither a
    // line nor a circle, and a little looser for the rounded block.
    double tolerance;  // of the area, in parts of it
  } cases[] = {
      {"a block", Block(4, 3, 2), 1e-5},
      {"a rod", Rod(2, 5), 1e-5},
      {"half a rod", Without(Rod(2, 5), Block(9, 9, 9, {0, -4.5, -1})), 1e-5},
      {"a plate with holes", Without(Without(Block(6, 4, 1), Rod(1, 3, {2, 2, -1})), Rod(0.4, 3, {4.5, 2, -1})), 1e-5},
      {"a slot",
       Without(Without(Without(Block(8, 4, 1), Rod(1, 3, {3, 2, -1})), Rod(1, 3, {5, 2, -1})),
               Block(2, 2, 3, {3, 1, -1})),
       1e-5},
      {"a rod with a hole across", Without(Rod(2, 5), BRepPrimAPI_MakeCylinder(across, 0.8, 20)), 2e-3},
      {"a cone", BRepPrimAPI_MakeCone(3, 1, 4).Solid(), 1e-5},
      {"a cone with its tip", BRepPrimAPI_MakeCone(3, 0, 4).Solid(), 1e-5},
      {"a ball", BRepPrimAPI_MakeSphere(2).Solid(), 1e-5},
      {"a ball without its cap", Without(BRepPrimAPI_MakeSphere(2), Block(9, 9, 9, {-4.5, -4.5, 1})), 1e-5},
      {"a cap", Without(BRepPrimAPI_MakeSphere(2), Block(9, 9, 9, {-4.5, -4.5, -8})), 1e-5},
      {"a ring", BRepPrimAPI_MakeTorus(4, 1).Solid(), 1e-5},
      {"rounded edges", Rounded(Block(6, 5, 4), 0.8), 1e-4},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const TopoDS_Shape body = Turned(test.body);
    // The mesh may be 0.01 off the surface, as a length and not in proportion to the edges, and
    // turns by up to 0.3 radians between neighbouring facets.
    BRepMesh_IncrementalMesh(body, 0.01, false, 0.3);
    for (TopExp_Explorer at(body, TopAbs_FACE); at.More(); at.Next()) {
      const TopoDS_Face& face = TopoDS::Face(at.Current());
      // Shows the kind of surface in the message of a failure, since one body has several faces.
      SCOPED_TRACE(BRepAdaptor_Surface(face).GetType());
      Facets facets;
      AddFacets(face, facets);
      TopologyPtr fitted;
      const HWxResult done = FitFace(3, facets, ZOxSurfaceFromMesh::E_AnySurface, 1e-5, fitted);
      EXPECT_TRUE(done.IsOk()) << done.Source() << ' ' << done.Line();
      if (!fitted) continue;
      // Measured on the exact face. The triangles of a round face cut its curve short, so their
      // own area would be no fair measure.
      const double area = Measured(Published(1, face)).area;
      EXPECT_EQ(fitted->Faces().size(), 1u);
      EXPECT_NEAR(Measured(fitted).area, area, test.tolerance * area);
      // Every seventh point is enough and keeps the slow distance search short.
      for (std::size_t i = 0; i < facets.points.size(); i += 7) {
        const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(facets.points[i]);
        EXPECT_LT(BRepExtrema_DistShapeShape(point, fitted->Kernel().shape).Value(), 1e-4);
      }
    }
  }
}

TEST(FitFace, RefusesWhatIsNoPlainFace) {
  const TopoDS_Shape body = Block(4, 3, 2);
  BRepMesh_IncrementalMesh(body, 0.01);
  Facets bent, flat;
  TopExp_Explorer face(body, TopAbs_FACE);
  AddFacets(TopoDS::Face(face.Current()), flat);
  AddFacets(TopoDS::Face(face.Current()), bent);
  // Goes on from the first face to the third; its triangles join those of the first in bent.
  face.Next(), face.Next();
  AddFacets(TopoDS::Face(face.Current()), bent);
  const TopoDS_Shape rod = Rod(2, 5);
  BRepMesh_IncrementalMesh(rod, 0.01);
  Facets closed;
  // All faces go into one set of facets, which share points along the rims and so form a closed
  // mesh.
  for (TopExp_Explorer all(rod, TopAbs_FACE); all.More(); all.Next()) AddFacets(TopoDS::Face(all.Current()), closed);
  TopologyPtr fitted;
  EXPECT_FALSE(FitFace(3, closed, ZOxSurfaceFromMesh::E_AnySurface, 1e-5, fitted).IsOk()) << "a rod with its ends";
  EXPECT_FALSE(FitFace(3, bent, ZOxSurfaceFromMesh::E_AnySurface, 1e-5, fitted).IsOk()) << "two sides of a block";
  EXPECT_FALSE(FitFace(3, flat, ZOxSurfaceFromMesh::E_Cylinder, 1e-5, fitted).IsOk()) << "another kind is wanted";
  EXPECT_FALSE(FitFace(3, {}, ZOxSurfaceFromMesh::E_AnySurface, 1e-5, fitted).IsOk());
  // The same flat facets were refused as a cylinder above, so that refusal came from the kind
  // asked for and not from the facets.
  EXPECT_TRUE(FitFace(3, flat, ZOxSurfaceFromMesh::E_AnySurface, 1e-5, fitted).IsOk());
}
