/*
 * Puts the kernel's offset between checks: two before it refuse what it is not asked to do, and
 * one after it is given the images and distances of the faces. On success the caller reads the
 * shape and its history from the same offset object.
 */
#include "zo/offset/RunOffset.h"

#include <BRepOffset_MakeOffset.hxx>

#include "zo/body/KernelCall.h"
#include "zo/body/Settle.h"
#include "zo/offset/AreInPlace.h"
#include "zo/offset/MayMoveSplines.h"

namespace zox {

static constexpr HWxSource Fail{"zo\\RunOffset"};

HWxResult RunOffset(const Topology& body, std::span<const std::uint32_t> faces, std::span<const double> distances,
                    BRepOffset_MakeOffset& offset) {
  if (!MayMoveSplines(body, faces, distances)) return Fail(E_InvalidResult, 1);
  if (MovesEdgeThatRunsOut(body, faces, distances)) return Fail(E_EdgeRunsOut, 2);
  // Without closing faces, as Thicken sets it up, the first branch runs.
  if (offset.ClosingFaces().IsEmpty()) {
    offset.MakeOffsetShape();
  } else {
    offset.MakeThickSolid();
  }
  if (!offset.IsDone() || offset.Shape().IsNull()) return Fail(E_KernelFailed, 3);
  Tighten(offset.Shape());
  const auto images = [&](const TopoDS_Shape& face) { return offset.Generated(face); };
  return AreInPlace(body, faces, distances, images) ? HWxResult() : Fail(E_InvalidResult, 4);
}

}  // namespace zox
