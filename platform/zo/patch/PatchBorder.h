#pragma once

#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>
#include <vector>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/patch/Patch.h"

namespace zox {

constexpr double kPatchGap = 1e-4;  // ends no farther apart are one corner

// A piece of the border of a patch, as a copy that the kernel may write into.
struct PatchPiece {
  TopoDS_Edge edge;
  TopoDS_Face face;  // null where the patch only touches the edge
  PatchEdge::EWay way = PatchEdge::EWay::Contact;
  double weight = 0;
  EntityName name = 0;
  bool isReversed = false;  // the ring runs against it
  gp_Vec out{};             // at its middle, out of the only face beside it; none when there isn't just one

  double Length() const;
  bool GoesOn() const { return way != PatchEdge::EWay::Contact; }
  gp_Pnt At(double share) const;  // along the ring
  gp_Vec Along(double share) const;
  EdgeFrame Beside(double share) const;  // the face, whose `out` points into the patch
  PatchPiece Moved(const gp_Trsf& by) const;
  gp_Pnt Start() const { return At(0); }
  gp_Pnt End() const { return At(1); }
};
using PatchRing = std::vector<PatchPiece>;
TopoDS_Wire WireOf(const PatchRing& ring);
// Whether all faces with which the ring goes on lie in the plane.
bool GoesOnIn(const gp_Pln& plane, const PatchRing& ring);

// Puts the edges of a boundary into rings, each as it goes round. Where it is open, straight lines close it, or it is
// refused.
HWxResult FindRings(const PatchBoundary& boundary, bool closesGaps, std::vector<PatchRing>& rings);

}  // namespace zox
