#pragma once

#include <NCollection_DataMap.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <TopoDS_Shell.hxx>
#include <vector>

// Sets in order what the kernel leaves untidy in a new shape.
namespace zox {

// Takes off a new face what storing or a later operation would lose: some notes of the kernel, and the signs of zeros
// in its axes. Equal bodies must have equal bytes.
void Settle(const TopoDS_Face& face);

// The shape with its shells reversed, in place of a solid that is reversed as a whole, as offsets leave it. Beside
// another solid, cuts would make such a one inside out.
TopoDS_Shape Upright(const TopoDS_Shape& shape);

// The solid with its faces looking outwards: those made of profiles may come out inside out.
TopoDS_Shape Outward(const TopoDS_Shape& shape);

// The solids within closed shells. One that looks inwards is a void in the solid round it.
TopoDS_Compound SolidsWithin(std::vector<TopoDS_Shell> shells);

// Offsets leave wide tolerances, on which later cuts fail; this brings them back to what the geometry needs.
void Tighten(const TopoDS_Shape& shape);

// The tolerances that a shape had before. Some faces need them, as those beside a revolved arc.
class Tolerances {
 public:
  explicit Tolerances(const TopoDS_Shape& shape);
  void BringBack(const TopoDS_Shape& shape) const;  // for the faces that are no longer valid

 private:
  NCollection_DataMap<TopoDS_Shape, double, TopTools_ShapeMapHasher> edges_, vertices_;
};

// How far an edge or its end may be from where it is drawn, at worst. Where surfaces nearly touch the kernel knows
// edges only by and large. From kVague on volumes are wrong, and united faces beside such an edge spoil the next cut.
double Vagueness(const TopoDS_Shape& shape);
constexpr double kVague = 1e-3;

}  // namespace zox
