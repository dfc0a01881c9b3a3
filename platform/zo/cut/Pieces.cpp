#include "zo/cut/Pieces.h"

#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Pieces"};
}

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
    HWX_TRY(KeepFaces(body, isIn, lumps.emplace_back()));
  }
  return {};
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
    add(*bodies.front());
    for (TopologyPtr& body : others) {
      HWX_TRY(WritableCopy(*body, body));  // one that came from another shares edges with it
      add(*body);
    }
    return naming.Publish(together, all);
  });
}

}  // namespace zox
