/*
 * Finds out whether faces pass through each other by dividing them into triangles and looking for
 * a border of one that pierces another. Triangles are sorted by height, so that only those whose
 * heights overlap are compared. A crossing counts only if a coarse and a ten times finer division
 * both show it.
 */
#include "zo/offset/FacesCross.h"

#include <BRepBndLib.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <gp_Vec.hxx>
#include <vector>
#include "zo/body/Reach.h"

namespace zox {
namespace {

// The diagonal of the bounding box.
double SizeOf(const TopoDS_Shape& shape) {
  Bnd_Box box;
  BRepBndLib::Add(shape, box);
  return std::sqrt(box.SquareExtent());
}

// A piece of a face. Two that have a corner in common only touch.
struct Triangle {
  explicit Triangle(const std::array<gp_Pnt, 3>& points);
  bool IsBeside(const Triangle& other) const;
  bool IsCutBy(const Triangle& other) const;  // by one of its borders

  std::array<gp_Pnt, 3> corners;
  gp_XYZ least, most;
};

Triangle::Triangle(const std::array<gp_Pnt, 3>& points)
    : corners(points), least(points[0].XYZ()), most(points[0].XYZ()) {
  for (const gp_Pnt& corner : corners) {
    for (int axis = 1; axis <= 3; ++axis) {
      least.SetCoord(axis, std::min(least.Coord(axis), corner.Coord(axis)));
      most.SetCoord(axis, std::max(most.Coord(axis), corner.Coord(axis)));
    }
  }
}

// True for a pair worth a closer look: the boxes overlap along all three axes and no corner is
// shared. Boxes that merely touch do not count.
bool Triangle::IsBeside(const Triangle& other) const {
  for (int axis = 1; axis <= 3; ++axis) {
    if (most.Coord(axis) <= other.least.Coord(axis) || other.most.Coord(axis) <= least.Coord(axis)) return false;
  }
  const auto isCommon = [&](const gp_Pnt& corner) {
    return std::ranges::any_of(other.corners, [&](const gp_Pnt& its) { return its.IsEqual(corner, kNearest); });
  };
  return std::ranges::none_of(corners, isCommon);
}

bool Triangle::IsCutBy(const Triangle& other) const {
  const auto& [a, b, c] = corners;
  // Six times the signed volume of a tetrahedron; the sign tells on which side a point lies.
  const auto side = [](const gp_Pnt& from, const gp_Pnt& p, const gp_Pnt& q, const gp_Pnt& r) {
    return gp_Vec(from, p).Dot(gp_Vec(from, q).Crossed(gp_Vec(from, r)));
  };
  // The volumes compared with this are height times twice the triangle's area, so it stands for a
  // height of kNearest. With legs of 3 and 4 the factor is 12.
  const double near = kNearest * gp_Vec(a, b).Crossed(gp_Vec(a, c)).Magnitude();  // or those of a flat side cross
  for (std::size_t i = 0; i < 3; ++i) {
    const gp_Pnt &from = other.corners[i], &to = other.corners[(i + 1) % 3];
    const double before = side(a, from, b, c), after = side(a, to, b, c);
    // Goes on only if the ends lie clearly on opposite sides of the plane.
    if (std::min(before, after) > -near || std::max(before, after) < near) continue;
    // Equal signs mean that the line passes within all three sides; a zero, right on a side, is no
    // cut.
    const double ab = side(from, to, a, b), bc = side(from, to, b, c), ca = side(from, to, c, a);
    if ((ab > 0 && bc > 0 && ca > 0) || (ab < 0 && bc < 0 && ca < 0)) return true;
  }
  return false;
}

// Divides faces into triangles, as fine as this share of their size.
std::vector<Triangle> TrianglesOf(const TopoDS_Shape& faces, double fineness) {
  std::vector<Triangle> triangles;
  // The mesher may keep triangles that are already there, which would defeat the fineness asked
  // for.
  BRepTools::Clean(faces);
  // The deviation is a length: size 200 and fineness 1e-3 allow 0.2. The last number is the angle
  // in radians.
  BRepMesh_IncrementalMesh(faces, SizeOf(faces) * fineness, false, 0.3);
  for (TopExp_Explorer face(faces, TopAbs_FACE); face.More(); face.Next()) {
    TopLoc_Location place;
    const Handle(Poly_Triangulation) mesh = BRep_Tool::Triangulation(TopoDS::Face(face.Current()), place);
    for (int i = 1; !mesh.IsNull() && i <= mesh->NbTriangles(); ++i) {
      int a, b, c;
      mesh->Triangle(i).Get(a, b, c);
      const auto at = [&](int node) { return mesh->Node(node).Transformed(place.Transformation()); };
      triangles.emplace_back(std::array{at(a), at(b), at(c)});
    }
  }
  // Triangles the faces had before the call are gone as well.
  BRepTools::Clean(faces);
  return triangles;
}

bool CrossEachOther(std::vector<Triangle> all) {
  std::ranges::sort(all, {}, [](const Triangle& one) { return one.least.Z(); });
  for (auto one = all.begin(); one != all.end(); ++one) {
    // Sorted by lowest point, so the first one to start at or above this one's top ends the
    // search.
    for (auto other = one + 1; other != all.end() && other->least.Z() < one->most.Z(); ++other) {
      if (one->IsBeside(*other) && (one->IsCutBy(*other) || other->IsCutBy(*one))) return true;
    }
  }
  return false;
}

}  // namespace

bool FacesCross(const TopoDS_Shape& faces, double apart) {
  const auto crosses = [&](double share) { return CrossEachOther(TrianglesOf(faces, share)); };
  // At size 200, `apart` must exceed 0.2. The coarse pass goes first, so the costly one runs only
  // to confirm a crossing.
  return apart > 1e-3 * SizeOf(faces) && crosses(1e-3) && crosses(1e-4);
}

}  // namespace zox
