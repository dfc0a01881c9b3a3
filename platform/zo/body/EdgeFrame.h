#pragma once

#include <TopoDS_Edge.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include "zo/body/Topology.h"

class TopoDS_Face;

namespace zox {

// The directions in which an edge and its face run at one point, for whatever is built on the edge: bands, patches,
// ruled surfaces. All vectors have length 1.
struct EdgeFrame {
  // Takes the edge as it is found in the face. The share of the way counts from its start.
  EdgeFrame(const TopoDS_Edge& edge, const TopoDS_Face& face, double share);

  gp_Pnt point;
  gp_Vec along;
  gp_Vec normal;  // of the face
  gp_Vec out;     // leaves the face, and goes on with it smoothly
};

// An edge of the body as its face runs along it; null when the face has no such edge.
TopoDS_Edge EdgeInFace(const Topology& body, std::uint32_t edge, std::uint32_t face);

}  // namespace zox
