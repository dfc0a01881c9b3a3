/*
 * Makes new bodies out of faces, lumps or whole bodies that exist, and keeps names by giving each
 * face as its own image. KeepFaces does the splitting: Divide and UniteMeetingLumps call it with a
 * test that goes from a face to its shell and on to the lump. UniteMeetingLumps gives the lumps
 * whose boxes meet to Combine, and PutTogether then adds those that lie apart.
 */
#include "zo/cut/Pieces.h"

#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/body/Reach.h"
#include "zo/cut/Operations.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Pieces"};

bool Meet(const BBox& a, const BBox& b) {
  const auto overlap = [&](double WrgPoint3d::*at) { return a.Min().*at <= b.Max().*at && b.Min().*at <= a.Max().*at; };
  return overlap(&WrgPoint3d::x) && overlap(&WrgPoint3d::y) && overlap(&WrgPoint3d::z);
}
}  // namespace

HWxResult KeepFaces(const Topology& body, const FaceTest& test, TopologyPtr& kept) {
  std::vector<char> stays(body.Faces().size());
  for (std::uint32_t face = 0; face < stays.size(); ++face) stays[face] = test(face);
  return KernelCall([&]() -> HWxResult {
    BRep_Builder builder;
    TopoDS_Compound all, loose;
    builder.MakeCompound(all);
    builder.MakeCompound(loose);
    TopExp_Explorer solid(body.Kernel().shape, TopAbs_SOLID);  // in the order of the lumps
    for (const Lump& lump : body.Lumps()) {
      const std::uint32_t first = body.Shells()[lump.shells.first].faces.first;
      const std::uint32_t end = body.Shells()[lump.shells.End() - 1].faces.End();
      // The faces of a lump are one run over its shells: with shells of faces 0 to 5 and 6 to 11,
      // first is 0 and end is 12. If all stay, the solid is taken as it is, hollows included. A
      // sheet has no solid, so its faces always go to the loose ones.
      const bool whole = std::all_of(stays.begin() + first, stays.begin() + end, [](char stay) { return stay; });
      if (whole && solid.More()) builder.Add(all, solid.Current());
      for (std::uint32_t face = first; face < end && !(whole && solid.More()); ++face) {
        if (stays[face]) builder.Add(loose, body.Kernel().faces[face]);
      }
      if (solid.More()) solid.Next();
    }
    for (const TopoDS_Shell& shell : ShellsOf(loose)) builder.Add(all, shell);
    if (all.NbChildren() == 0) return Fail(E_NoEffect, 34);
    Naming naming(0);
    naming.FollowImages(body, [](const TopoDS_Shape& face) { return face; });
    return naming.Publish(all, kept);
  });
}

HWxResult Divide(const Topology& body, std::vector<TopologyPtr>& lumps) {
  for (std::uint32_t lump = 0; lump < body.Lumps().size(); ++lump) {
    const auto isIn = [&](std::uint32_t face) { return body.Shells()[body.Faces()[face].shell].lump == lump; };
    // Adds to what the list holds already and goes through all faces once for each lump.
    HWX_TRY(KeepFaces(body, isIn, lumps.emplace_back()));
  }
  return {};
}

HWxResult UniteMeetingLumps(FeatureName feature, TopologyPtr& body) {
  const std::size_t count = body->Lumps().size();
  if (count < 2 || !body->IsSolid()) return {};
  std::vector<BBox> boxes;
  // Grown so that boxes that just touch count as meeting; whether the solids do is left to
  // Combine.
  for (std::uint32_t i = 0; i < count; ++i) boxes.push_back(BoxOf(*body, EntityKind::Lump, i).GrownBy(kNearest));
  std::vector<char> mayMeet(count);
  for (std::size_t i = 0; i < count; ++i) {
    for (std::size_t k = 0; k < i; ++k) {
      if (Meet(boxes[i], boxes[k])) mayMeet[i] = mayMeet[k] = true;
    }
  }
  std::vector<TopologyPtr> near;
  const auto lumpOf = [&](std::uint32_t face) { return body->Shells()[body->Faces()[face].shell].lump; };
  for (std::uint32_t i = 0; i < count; ++i) {
    const auto isIn = [&](std::uint32_t face) { return lumpOf(face) == i; };
    if (mayMeet[i]) HWX_TRY(KeepFaces(*body, isIn, near.emplace_back()));
  }
  // Marks are set in pairs, so there are none here or at least two, and Combine gets at least one
  // tool.
  if (near.empty()) return {};
  TopologyPtr parts[2];
  HWX_TRY(Combine(feature, EBoolean::Unite, *near.front(), std::span(near).subspan(1), parts[0]));
  // As many solids as before means that none were joined, and the body stays as it was.
  if (parts[0]->Lumps().size() == near.size()) return {};
  if (near.size() == count) {
    body = parts[0];
    return {};
  }
  // Some lumps lie apart here, so KeepFaces has faces to keep. Of five lumps where two meet and
  // join, the parts are one solid and a body of three.
  const auto isApart = [&](std::uint32_t face) { return !mayMeet[lumpOf(face)]; };
  HWX_TRY(KeepFaces(*body, isApart, parts[1]));
  return PutTogether(feature, parts, body);
}

HWxResult PutTogether(FeatureName feature, std::span<const TopologyPtr> bodies, TopologyPtr& all) {
  if (bodies.empty() || std::ranges::any_of(bodies, [](const TopologyPtr& body) { return !body; }))
    return Fail(E_BadInput, 43);
  return KernelCall([&]() -> HWxResult {
    BRep_Builder builder;
    TopoDS_Compound together;
    builder.MakeCompound(together);
    Naming naming(feature);
    const auto add = [&](const Topology& body) {
      builder.Add(together, body.Kernel().shape);
      naming.FollowImages(body, [](const TopoDS_Shape& face) { return face; });
    };
    std::vector<TopologyPtr> others = WithDistinctNames(feature, *bodies.front(), bodies.subspan(1));
    // The first goes in as it was given, with its own names; the others are renamed and copied
    // before they are added, since names must follow the very faces that are in the compound.
    add(*bodies.front());
    for (TopologyPtr& body : others) {
      HWX_TRY(WritableCopy(*body, body));  // one that came from another shares edges with it
      add(*body);
    }
    return naming.Publish(together, all);
  });
}

}  // namespace zox
