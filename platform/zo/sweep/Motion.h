#pragma once

#include <NCollection_DataMap.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopoDS_Compound.hxx>
#include <functional>
#include <gp_GTrsf.hxx>
#include <gp_Trsf.hxx>
#include <span>

#include "zo/body/Kernel.h"
#include "zo/names/Names.h"
#include "zo/names/Naming.h"

// Bodies that a moving profile sweeps over: coils, and sweeps that twist or grow.
namespace zox {

// A stretch of the way as a spline whose poles are affine maps. It is so near to the true motion that cuts which end
// flush with another surface leave no slivers.
class Motion {
 public:
  using At = std::function<gp_Trsf(double)>;
  // Fits a motion that is smooth between `from` and `to`.
  Motion(double from, double to, int spans, const At& at);
  // Fits a motion with a bend in its higher derivatives at each inner one of these places.
  Motion(const std::vector<double>& places, const At& at);

  TopoDS_Face Sweep(const TopoDS_Edge& edge) const;  // what the edge sweeps over

 private:
  void Fit(const At& at);

  TColStd_Array1OfReal knots_{1, 1};
  TColStd_Array1OfInteger multiplicities_{1, 1};
  std::vector<gp_GTrsf> maps_;
};

// The body that a profile leaves on its way: areas give solids, and wires sheets.
class Moved {
 public:
  struct Stretch {
    Motion motion;
    std::uint64_t name;       // for its faces, beside that of their edge
    std::uint64_t piece = 0;  // of the faces with this name; 0: they are whole
  };
  // `wires` are those of the profile, `first` and `last` its places at both ends. A ring comes back to where it started
  // and has no ends.
  Moved(FeatureName feature, std::span<const TopologyPtr> wires, std::vector<Stretch> stretches, const gp_Trsf& first,
        const gp_Trsf& last, bool isRing = false);

  // Moves a wire, or an area that gives a solid. Its ends are named by the number and the next one.
  HWxResult Add(const TopoDS_Shape& edges, std::size_t number);
  HWxResult Publish(TopologyPtr& body) const;

 private:
  FeatureName feature_;
  std::vector<Stretch> stretches_;
  gp_Trsf ends_[2];
  bool isRing_;
  NCollection_DataMap<TopoDS_Shape, EntityName, TopTools_ShapeMapHasher> names_;  // of the edges
  Naming naming_;
  Origins pieces_;
  TopoDS_Compound parts_;
};

}  // namespace zox
