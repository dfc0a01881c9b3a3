#include "zo/body/standins/ShapeOrder.h"

#include <BRep_TVertex.hxx>
#include <Standard_Version.hxx>
#include <TopLoc_Datum3D.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shape.hxx>
#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>

#include "zo/body/Entity.h"

// Mixes a point by its rounded coordinates, for bodies that were stored differ in their last digits. Few points lie
// near the limits between two rounded values.
static std::uint64_t MixPoint(std::uint64_t hash, const gp_XYZ& point) {
  const auto rounded = [](double x) { return std::hash<double>()(std::round(x * 1e5 + 0.3)); };
  for (int i = 1; i <= 3; ++i) hash = zox::MixSilently(hash, rounded(point.Coord(i)));
  return hash;
}

std::uint64_t zox::HashOf(const TopLoc_Location& place) {
  std::uint64_t hash = 0;
  for (const TopLoc_Location* at = &place; !at->IsIdentity(); at = &at->NextLocation()) {
    const gp_Trsf& datum = at->FirstDatum()->Trsf();
    hash = MixPoint(MixSilently(hash, static_cast<std::uint64_t>(at->FirstPower())), datum.TranslationPart());
    for (int row = 1; row <= 3; ++row) hash = MixPoint(hash, datum.HVectorialPart().Row(row));
  }
  return hash;
}

// The kernel keeps shapes in maps by their hash codes, and walks many maps in that order. It makes the codes of
// addresses: a shell could succeed in one run and be refused in the next. The two functions at the end of this file
// stand in for the kernel's own, since the dynamic linker finds them first. They go by where a shape lies, so that the
// same input gives the same result in every run. From version 7.8 on the kernel has no such function for shapes.
#if OCC_VERSION_HEX < 0x070800
namespace {

using Flags = std::int32_t TopoDS_TShape::*;
constexpr int kFlags = 8;  // bits that the kernel uses of them

// Leads to the kernel's private flags: only an explicit instantiation may name a private member.
Flags FlagsOfShapes();
template <Flags flags>
struct Reach {
  friend Flags FlagsOfShapes() { return flags; }
};
template struct Reach<&TopoDS_TShape::myFlags>;

// The hash code of a shape: a vertex has that of its point, an edge that of its vertices, and all others that of the
// first part. A shape keeps it beside its flags, for maps must find it when its vertices have been moved.
std::uint32_t HashOf(const TopoDS_Shape& shape) {
  if (shape.IsNull()) return 0;
  const std::atomic_ref flags((*shape.TShape()).*FlagsOfShapes());
  std::int32_t now = flags.load(std::memory_order_relaxed);
  const auto kept = [&] { return static_cast<std::uint32_t>(now) >> kFlags; };
  if (kept()) return kept();
  std::uint64_t hash = zox::MixSilently(0, shape.ShapeType());
  if (shape.ShapeType() == TopAbs_VERTEX) {
    hash = MixPoint(hash, static_cast<const BRep_TVertex&>(*shape.TShape()).Pnt().XYZ());
  } else {
    for (TopoDS_Iterator part(shape, false, false); part.More(); part.Next()) {
      hash = zox::MixSilently(hash, HashOf(part.Value()));
      if (shape.ShapeType() != TopAbs_EDGE) break;
    }
  }
  const std::uint32_t made = std::max(1u, static_cast<std::uint32_t>(hash) >> kFlags);
  const auto with = static_cast<std::int32_t>(made << kFlags);
  while (!kept() && !flags.compare_exchange_weak(now, now | with, std::memory_order_relaxed)) {
  }
  return kept() ? kept() : made;  // another thread may have been first
}

}  // namespace

Standard_Integer TopLoc_Location::HashCode(Standard_Integer upperBound) const {
  return static_cast<Standard_Integer>(zox::HashOf(*this) % static_cast<std::uint32_t>(upperBound)) + 1;
}

Standard_Integer TopoDS_Shape::HashCode(Standard_Integer upperBound) const {
  std::uint64_t hash = HashOf(*this);
  if (!Location().IsIdentity()) hash ^= static_cast<std::uint64_t>(Location().HashCode(IntegerLast()));
  return static_cast<Standard_Integer>(hash % static_cast<std::uint32_t>(upperBound)) + 1;
}
#endif
