/*
 * Makes a solid from the skins of two bodies, the outer one as it is and the inner one turned
 * round, so that the walls between them remain. Without open faces the skins stay separate shells,
 * and the inner one bounds a cavity. With them, each open face of the outer body becomes a rim
 * from which the flush faces of the inner body are cut out, and these rims join both skins into
 * one shell.
 */
#include "zo/offset/WallsBetween.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <ElSLib.hxx>
#include <ShapeFix_Face.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <cmath>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\WallsBetween"};

// Whether a face is flat, with one border.
bool IsFlat(const Topology& body, std::uint32_t face) {
  return body.Faces()[face].kind == SurfaceKind::Plane && body.Faces()[face].loops.count == 1;
}

// Whether flat faces lie in one plane, and look the same way.
bool AreFlush(const TopoDS_Face& one, const TopoDS_Face& other) {
  const auto [at, normal] = MiddleOf(one);
  const auto [its, way] = MiddleOf(other);
  return way.Dot(normal) > 1 - kNearest && std::abs(gp_Vec(at, its).Dot(normal)) < kNearest;
}

// Whether a face flush with another one lies in it, and touches none of its edges.
bool LiesWithin(const TopoDS_Face& hole, const TopoDS_Face& face) {
  const gp_Pln plane = BRepAdaptor_Surface(face, false).Plane();
  const BRepTopAdaptor_FClass2d place(face, kNearest);
  for (TopExp_Explorer edge(hole, TopAbs_EDGE); edge.More(); edge.Next()) {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
    // An edge from 0 to 8 is tried at 0, 2, 4 and 6. A point on the border does not count as
    // inside, so a hole that touches it is refused.
    for (const double share : {0.0, 0.25, 0.5, 0.75}) {
      const double from = curve.FirstParameter(), to = curve.LastParameter();
      double u, v;
      ElSLib::Parameters(plane, curve.Value(from + share * (to - from)), u, v);
      if (place.Perform({u, v}) != TopAbs_IN) return false;
    }
  }
  return true;
}

TopoDS_Face WithHoles(const TopoDS_Face& face, std::span<const TopoDS_Face> holes) {
  // The wires are added to the face turned forward, so that setting their directions does not
  // depend on which way it looks; its own orientation is put back at the end.
  BRepBuilderAPI_MakeFace rim(TopoDS::Face(face.Oriented(TopAbs_FORWARD)));
  for (const TopoDS_Face& hole : holes) rim.Add(BRepTools::OuterWire(hole));
  ShapeFix_Face fix(rim.Face());
  fix.FixOrientation();
  return TopoDS::Face(fix.Face().Oriented(face.Orientation()));
}

}  // namespace

HWxResult WallsBetween(FeatureName feature, const Topology& outer, const Topology& inner,
                       std::span<const EntityName> open, TopologyPtr& walls) {
  return KernelCall([&]() -> HWxResult {
    Naming naming(feature);
    const BRep_Builder builder;
    TopoDS_Shell outside, inside;
    builder.MakeShell(outside);
    builder.MakeShell(inside);
    TopoDS_Shell& alsoInside = open.empty() ? inside : outside;
    std::vector<TopoDS_Shape> gone;
    for (const EntityName name : open) {
      const std::uint32_t index = outer.Find(EntityKind::Face, name);
      const std::vector<TopoDS_Face>& faces = inner.Kernel().faces;
      if (index == kNoIndex || !IsFlat(outer, index)) return Fail(E_BadInput, 57);
      const TopoDS_Face& face = outer.Kernel().faces[index];
      std::vector<TopoDS_Face> holes;  // several where a wall parts the opening
      for (std::uint32_t i = 0; i < faces.size(); ++i) {
        if (inner.Faces()[i].kind != SurfaceKind::Plane || !AreFlush(faces[i], face)) continue;
        // A flush face that is not inside the opening, or has holes of its own, fails the whole
        // call; faces in other planes were just passed over.
        if (!IsFlat(inner, i) || !LiesWithin(faces[i], face)) return Fail(E_BadInput, 63);
        holes.push_back(faces[i]);
      }
      if (holes.empty()) return Fail(E_BadInput, 62);
      const TopoDS_Face rim = WithHoles(face, holes);
      builder.Add(outside, rim);
      naming.Keep(rim, name);
      // What opens must not come back with the skins: add leaves these faces out, whatever their
      // orientation.
      gone.push_back(face);
      gone.insert(gone.end(), holes.begin(), holes.end());
    }
    const auto add = [&](const Topology& body, TopoDS_Shell& shell, bool isInner) {
      naming.FollowImages(body, [&](const TopoDS_Shape& face) {
        if (std::ranges::any_of(gone, [&](const TopoDS_Shape& one) { return one.IsSame(face); })) return TopoDS_Shape();
        // The faces of the inner body look out of it, and so into the wall; as a border of the
        // wall they must look the other way.
        builder.Add(shell, isInner ? face.Reversed() : face);
        return face;
      });
    };
    add(outer, outside, false);
    add(inner, alsoInside, true);
    // The builder does not work out this mark by itself.
    outside.Closed(true);
    inside.Closed(true);
    BRepBuilderAPI_MakeSolid solid(outside);
    if (open.empty()) solid.Add(inside);
    return naming.Publish(solid.Solid(), walls);
  });
}

}  // namespace zox
