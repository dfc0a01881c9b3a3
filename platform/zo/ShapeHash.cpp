#include <BRep_TVertex.hxx>
#include <TopLoc_Datum3D.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Shape.hxx>
#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>

#include "zo/Entity.h"

// The kernel keeps shapes in maps by their hash codes, and walks many maps in that order. It makes the codes of
// addresses: an offset could succeed in one run and be refused in the next. The two functions at the end of this file
// stand in for the kernel's own, since the dynamic linker finds them first. They go by where a shape lies, so that the
// same input gives the same result everywhere.
namespace {

using Flags = std::int32_t TopoDS_TShape::*;
constexpr int kFlags = 8;  // bits that the kernel uses of them

// Only an explicit instantiation may name a private member.
Flags FlagsOfShapes();
template <Flags flags>
struct Reach {
  friend Flags FlagsOfShapes() { return flags; }
};
template struct Reach<&TopoDS_TShape::myFlags>;

std::uint64_t Add(std::uint64_t hash, const gp_XYZ& point) {
  // Far from the limits of rounding, as places in a drawing seldom are thirds of 0.1 µm
  const auto rounded = [](double x) { return std::hash<double>()(std::round(x * 1e5 + 0.3)); };
  for (int i = 1; i <= 3; ++i) hash = zox::MixSilently(hash, rounded(point.Coord(i)));
  return hash;
}

// A vertex has that of its point, an edge that of its vertices, and all others that of the first part. A shape keeps it
// beside its flags, for maps must find it when its vertices have been moved.
std::uint32_t HashOf(const TopoDS_Shape& shape) {
  if (shape.IsNull()) return 0;
  const std::atomic_ref flags((*shape.TShape()).*FlagsOfShapes());
  const std::uint32_t known = static_cast<std::uint32_t>(flags.load(std::memory_order_relaxed)) >> kFlags;
  if (known) return known;
  std::uint64_t hash = shape.ShapeType();
  if (shape.ShapeType() == TopAbs_VERTEX) {
    hash = Add(hash, static_cast<const BRep_TVertex&>(*shape.TShape()).Pnt().XYZ());
  } else {
    for (TopoDS_Iterator part(shape, false, false); part.More(); part.Next()) {
      hash = zox::MixSilently(hash, HashOf(part.Value()));
      if (shape.ShapeType() != TopAbs_EDGE) break;
    }
  }
  const std::uint32_t made = std::max(1u, static_cast<std::uint32_t>(hash) >> kFlags);
  flags.fetch_or(static_cast<std::int32_t>(made << kFlags), std::memory_order_relaxed);
  return made;
}

}  // namespace

Standard_Integer TopLoc_Location::HashCode(Standard_Integer upperBound) const {
  std::uint64_t hash = 0;
  for (const TopLoc_Location* at = this; !at->IsIdentity(); at = &at->NextLocation()) {
    const gp_Trsf& datum = at->FirstDatum()->Trsf();
    hash = Add(zox::MixSilently(hash, static_cast<std::uint64_t>(at->FirstPower())), datum.TranslationPart());
    for (int row = 1; row <= 3; ++row) hash = Add(hash, datum.HVectorialPart().Row(row));
  }
  return static_cast<Standard_Integer>(hash % static_cast<std::uint32_t>(upperBound)) + 1;
}

Standard_Integer TopoDS_Shape::HashCode(Standard_Integer upperBound) const {
  std::uint64_t hash = HashOf(*this);
  if (!Location().IsIdentity()) hash ^= static_cast<std::uint64_t>(Location().HashCode(IntegerLast()));
  return static_cast<Standard_Integer>(hash % static_cast<std::uint32_t>(upperBound)) + 1;
}
