#include "zo/simplify/Soundness.h"

#include <BOPAlgo_ArgumentAnalyzer.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Moments.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Soundness"};

// Whether a face gets into a space, and doesn't only border on it.
bool Reaches(const BBox& face, const BBox& space) {
  constexpr double kInside = 1e-5;
  const auto reach = [&](double WrgPoint3d::*at) {
    return face.Max().*at > space.Min().*at + kInside && face.Min().*at < space.Max().*at - kInside;
  };
  return reach(&WrgPoint3d::x) && reach(&WrgPoint3d::y) && reach(&WrgPoint3d::z);
}

// Whether a face lies within a solid that it is no part of.
bool LiesInOther(const Topology& body, const TopoDS_Face& face) {
  for (TopExp_Explorer solid(body.Kernel().shape, TopAbs_SOLID); solid.More(); solid.Next()) {
    bool isPart = false;
    for (TopExp_Explorer own(solid.Current(), TopAbs_FACE); own.More(); own.Next())
      isPart |= own.Current().IsSame(face);
    if (!isPart && BRepClass3d_SolidClassifier(solid.Current(), MiddleOf(face).point, 1e-7).State() == TopAbs_IN)
      return true;
  }
  return false;
}

// Examines a body at one detail after the other.
class Soundness {
 public:
  explicit Soundness(const Topology& after) : after_(after) {
    for (std::uint32_t face = 0; face < after.Faces().size(); ++face)
      boxes_.push_back(BoxOf(after, EntityKind::Face, face));
  }

  // Whether it is sound in the space where a detail was: no face but those beside that reaches into it, or the faces
  // around it are examined.
  bool IsGiven(const BBox& space, const std::vector<bool>& beside) const;

 private:
  const Topology& after_;
  std::vector<BBox> boxes_;
};

bool Soundness::IsGiven(const BBox& space, const std::vector<bool>& beside) const {
  BRep_Builder builder;
  TopoDS_Compound around;
  builder.MakeCompound(around);
  bool isClear = true, hasSpline = false;
  for (std::uint32_t face = 0; face < boxes_.size(); ++face) {
    const bool reaches = Reaches(boxes_[face], space);
    if (reaches && !beside[face]) isClear = false;
    if (!reaches && !beside[face]) continue;
    if (after_.Lumps().size() > 1 && LiesInOther(after_, after_.Kernel().faces[face])) return false;
    builder.Add(around, after_.Kernel().faces[face]);
    hasSpline |= after_.Faces()[face].kind == SurfaceKind::Spline;
  }
  if (isClear) return true;
  if (hasSpline || !BRepCheck_Analyzer(around).IsValid()) return false;
  BOPAlgo_ArgumentAnalyzer crossings;
  crossings.SetShape1(around);
  crossings.SelfInterMode() = true;
  crossings.Perform();
  return !crossings.HasFaulty();
}

}  // namespace

// Looks where blends were: their space is that of the new edges between their sides, too.
bool IsSound(const Topology& before, const Topology& after, const SmallBlends& blends) {
  const Soundness soundness(after);
  return std::ranges::all_of(blends, [&](const SmallBlend& blend) {
    BBox space = BoxOf(before, EntityKind::Face, before.Find(EntityKind::Face, blend.face));
    const std::uint32_t sides[] = {after.Find(EntityKind::Face, blend.sides[0]),
                                   after.Find(EntityKind::Face, blend.sides[1])};
    std::vector<bool> beside(after.Faces().size());
    for (const Coedge& coedge : after.Coedges()) {
      if (coedge.partner == kNoIndex) continue;
      const std::uint32_t face = after.Links()->FaceOf(coedge),
                          other = after.Links()->FaceOf(after.Coedges()[coedge.partner]);
      if (face == sides[0] && other == sides[1]) space.AddBox(BoxOf(after, EntityKind::Edge, coedge.edge));
      if (face == sides[0] || face == sides[1]) beside[face] = beside[other] = true;
    }
    return soundness.IsGiven(space, beside);
  });
}

// Looks where cuts were. Beside one lie the faces that have its rims. What hangs in it comes in through a rim, or is
// another solid.
bool IsSound(const Topology& before, const Topology& after, std::span<const SmallFeature* const> cuts) {
  const Soundness soundness(after);
  return std::ranges::all_of(cuts, [&](const SmallFeature* cut) {
    std::vector<BBox> spaces;
    std::vector<bool> beside(after.Faces().size());
    for (const std::uint32_t rim : cut->rims) {
      spaces.push_back(BoxOf(before, EntityKind::Loop, rim));
      const std::uint32_t face = after.Find(EntityKind::Face, before.Faces()[before.Loops()[rim].face].name);
      if (face != kNoIndex) beside[face] = true;
    }
    if (after.Lumps().size() > 1) spaces.push_back(SpaceOf(before, *cut));
    return std::ranges::all_of(spaces, [&](const BBox& space) { return soundness.IsGiven(space, beside); });
  });
}

BBox SpaceOf(const Topology& body, const SmallFeature& cut) {
  BBox space;
  for (const std::uint32_t face : cut.faces) space.AddBox(BoxOf(body, EntityKind::Face, face));
  return space;
}

std::vector<bool> FacesAround(const Topology& body, const std::vector<EntityName>& faces) {
  std::vector<bool> around(body.Faces().size());
  for (const Coedge& coedge : body.Coedges()) {
    if (coedge.partner == kNoIndex) continue;
    const std::uint32_t face = body.Links()->FaceOf(coedge),
                        other = body.Links()->FaceOf(body.Coedges()[coedge.partner]);
    if (std::ranges::find(faces, body.Faces()[face].name) != faces.end()) around[face] = around[other] = true;
  }
  return around;
}

// The most that can lie between blends and the edges that they round. It is half of that at the usual angles.
double MostVolumeBehind(const Topology& body, const std::vector<EntityName>& faces, const SmallBlends& blends) {
  double area = 0;
  for (const EntityName face : faces) {
    area += AreaOf(body.Kernel().faces[body.Find(EntityKind::Face, face)]);
  }
  return 2 * area * std::ranges::max(blends, {}, &SmallBlend::size).size;
}

bool KeepsTheRest(const Topology& body, const Topology& made, const std::vector<EntityName>& removed) {
  const auto countEdges = [](const Topology& of, const Face& face) {
    std::uint32_t edges = 0;
    for (std::uint32_t l = face.loops.first; l < face.loops.End(); ++l) edges += of.Loops()[l].coedges.count;
    return edges;
  };
  const std::vector<bool> around = FacesAround(body, removed);
  for (std::uint32_t i = 0; i < around.size(); ++i) {
    if (around[i]) continue;
    const Face& face = body.Faces()[i];
    const std::uint32_t now = made.Find(EntityKind::Face, face.name);
    if (now == kNoIndex || made.Faces()[now].loops.count != face.loops.count ||
        countEdges(made, made.Faces()[now]) != countEdges(body, face)) {
      return false;
    }
  }
  return std::ranges::none_of(removed, [&](EntityName face) { return made.Find(EntityKind::Face, face) != kNoIndex; });
}

// Refuses a filling that takes more than the space of the cut.
HWxResult CheckFilling(const Topology& before, const Topology& after, const BBox& space) {
  Measures was, is;
  HWX_TRY(Measure(before, was));
  HWX_TRY(Measure(after, is));
  const WrgVector3d size = space.Max() - space.Min();
  const double filled = is.volume - was.volume;
  return filled >= 0 && filled <= size.x * size.y * size.z ? HWxResult() : Fail(E_InvalidResult, 617);
}

}  // namespace zox
