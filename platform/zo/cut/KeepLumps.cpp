/*
 * Sorts the lumps of a solid body by two tests on their faces and publishes the wanted ones as a
 * new body. Both tests are asked for every face, and one face that out accepts drops its lump,
 * however many in accepts.
 */
#include "zo/cut/KeepLumps.h"

#include <BRep_Builder.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Compound.hxx>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\KeepLumps"};
}

HWxResult KeepLumps(FeatureName feature, const Topology& body, const FaceTest& in, const FaceTest& out,
                    TopologyPtr& kept) {
  if (!body.IsSolid()) return Fail(E_BadInput, 18);
  std::vector<char> wanted(body.Lumps().size()), barred(wanted);
  for (std::uint32_t face = 0; face < body.Faces().size(); ++face) {
    const std::uint32_t lump = body.Shells()[body.Faces()[face].shell].lump;
    wanted[lump] |= in(face);
    barred[lump] |= out(face);
  }
  return KernelCall([&]() -> HWxResult {
    BRep_Builder builder;
    TopoDS_Compound solids;
    builder.MakeCompound(solids);
    std::size_t lump = 0;  // the solids stand in the order of the lumps
    // The counter moves on over dropped solids too, or the flags would be read for the wrong lump.
    for (TopExp_Explorer solid(body.Kernel().shape, TopAbs_SOLID); solid.More(); solid.Next(), ++lump) {
      if (wanted[lump] && !barred[lump]) builder.Add(solids, solid.Current());
    }
    if (solids.NbChildren() == 0) return Fail(E_NoEffect, 34);
    Naming naming(feature);
    // The solids are taken over uncut, so each face is its own image.
    naming.FollowImages(body, [](const TopoDS_Shape& face) { return face; });
    return naming.Publish(solids, kept);
  });
}

}  // namespace zox
