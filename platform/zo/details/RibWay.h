#pragma once

#include <TopoDS_Wire.hxx>
#include <vector>

#include "zo/body/Kernel.h"
#include "zo/details/Rib.h"

namespace zox {

// The wire of a rib as a row of edges, each of which begins where the one before it ends. Only for use inside a
// KernelCall.
class RibWay {
 public:
  struct Place {
    gp_Pnt point;
    gp_Vec along;  // of length 1
  };

  HWxResult Read(const RibWire& wire);

  bool IsClosed() const { return closed_; }
  EntityName Name() const { return pieces_.front().name; }
  Place End(bool last) const { return last ? At(pieces_.back().edge, 1) : At(pieces_.front().edge, 0); }
  // Lengthens the way at an end by a straight line.
  void GoOn(bool last, const gp_Vec& by);
  // Shortens the line at an end. A curve stays, and so does a line that is too short for it.
  void Shorten(bool last, double by);

  // The name of the edge next to the point, and how far that is away.
  EntityName NameAt(const gp_Pnt& point, double& distance) const;
  std::vector<TopoDS_Edge> Edges() const;
  // The way moved so far to its right, seen with the normal towards the viewer; null when an arc is too tight for it.
  TopoDS_Wire Parallel(const gp_Dir& normal, double right) const;

  static Place At(const TopoDS_Edge& edge, double share);

 private:
  struct Piece {
    TopoDS_Edge edge;
    EntityName name;
  };
  TopoDS_Wire Wire() const;

  std::vector<Piece> pieces_;
  bool closed_ = false;
};

}  // namespace zox
