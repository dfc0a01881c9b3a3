#include <BVH_BoxSet.hxx>
#include <BVH_LinearBuilder.hxx>
#include <Bnd_Tools.hxx>
#include <IntPolyh_MaillageAffinage.hxx>
#include <IntPolyh_Point.hxx>
#include <IntPolyh_Triangle.hxx>
#include <algorithm>

#include "zo/body/Patience.h"
#include "zo/body/standins/KernelsOwn.h"

// To find where two free-form faces meet, the kernel sorts their triangles into two trees and goes down both at once.
// What it has yet to look at stands in an array of fixed length. Where many triangles of either crowd in one spot, as
// at the tip of a face that reaches far out, the trees are so deep that it writes past the end, and the program ends.
// The functions below stand in for the kernel's own, since the dynamic linker finds them first, and look before.
namespace {

constexpr int kMostWaiting = 3 * BVH_Constants_MaxTreeDepth;  // the length of the array

int DepthOf(const IntPolyh_MaillageAffinage& meshes, int surface) {
  constexpr int kInLeaf = 10;  // as the kernel has it
  const IntPolyh_ArrayOfTriangles& triangles = meshes.GetArrayOfTriangles(surface);
  BVH_BoxSet<double, 3> tree(new BVH_LinearBuilder<double, 3>(kInLeaf));
  for (int i = 0; i < triangles.NbItems(); ++i) {
    IntPolyh_Triangle triangle = triangles[i];
    if (!triangle.IsIntersectionPossible() || triangle.IsDegenerated()) continue;
    tree.Add(i, Bnd_Tools::Bnd2BVH(triangle.BoundingBox(meshes.GetArrayOfPoints(surface))));
  }
  if (tree.Size() == 0) return 0;
  tree.Build();
  return tree.BVH()->Depth();
}

// A step down both trees leaves three pairs to look at later, and one down a single tree leaves one.
void CheckDepth(const IntPolyh_MaillageAffinage& meshes) {
  const int first = DepthOf(meshes, 1), second = DepthOf(meshes, 2);
  if (2 * std::min(first, second) + std::max(first, second) > kMostWaiting) zox::Patience::GiveUp();
}

}  // namespace

void IntPolyh_MaillageAffinage::TrianglesDeflectionsRefinementBSB() {
  const auto own = zox::KernelsOwn<"_ZN25IntPolyh_MaillageAffinage33TrianglesDeflectionsRefinementBSBEv",
                                   void(IntPolyh_MaillageAffinage*)>::Get();
  CheckDepth(*this);
  own(this);
}

Standard_Integer IntPolyh_MaillageAffinage::TriangleCompare() {
  const auto own =
      zox::KernelsOwn<"_ZN25IntPolyh_MaillageAffinage15TriangleCompareEv", int(IntPolyh_MaillageAffinage*)>::Get();
  CheckDepth(*this);
  return own(this);
}
