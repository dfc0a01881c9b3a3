/*
 * Measures bodies: volume, area, centre and inertia, the areas of faces by name, boxes, and the
 * entities that the kernel finds faulty. Measure first looks for its answer among the results kept
 * for the same kernel shape; otherwise Integrate sums the moments of all faces and Describe
 * derives the centre and inertia from them. Work in the kernel that may fail runs inside
 * KernelCall, or inside Attempt where a failure just means an empty box.
 */
#include "zo/body/Measure.h"

#include <BRepCheck_Analyzer.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <map>
#include <mutex>
#include <optional>

#include "zo/body/ExactBox.h"
#include "zo/body/Kernel.h"
#include "zo/body/Moments.h"

namespace zox {

namespace {

// The mass, its centre and its inertia about that
void Describe(const Integrals& of, const gp_Pnt& about, Measures& measured) {
  const auto& [one, x, y, z, xx, yy, zz, xy, yz, zx] = of;
  const gp_XYZ centre = gp_XYZ(x, y, z) / one;
  const gp_XYZ at = about.XYZ() + centre;
  measured.centre = {at.X(), at.Y(), at.Z()};
  // Moves a second moment from the reference point to the centre. Masses of 1 at x = 1 and x = 3
  // give one = 2, x = 4 and xx = 10, so the centre is 2 and 10 - 2 * 2 * 2 = 2 remains.
  const auto about2 = [&](double all, int a, int b) { return all - one * centre.Coord(a) * centre.Coord(b); };
  const double ofXX = about2(xx, 1, 1), ofYY = about2(yy, 2, 2), ofZZ = about2(zz, 3, 3);
  const double ofXY = about2(xy, 1, 2), ofYZ = about2(yz, 2, 3), ofZX = about2(zx, 3, 1);
  measured.inertia = {{{ofYY + ofZZ, -ofXY, -ofZX}, {-ofXY, ofZZ + ofXX, -ofYZ}, {-ofZX, -ofYZ, ofXX + ofYY}}};
}

// Only what is closed has a volume.
Measures Integrate(const Topology& body) {
  const KernelBody& kernel = body.Kernel();
  const TopExp_Explorer corner(kernel.shape, TopAbs_VERTEX);
  // A corner of the body serves as the reference point, since far from the origin about2 would
  // subtract large, nearly equal numbers and lose digits.
  const gp_Pnt about = corner.More() ? BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())) : gp_Pnt();
  Moments solids, sheets;
  for (std::size_t face = 0; face < kernel.faces.size(); ++face) {
    const bool isClosed = body.Lumps()[body.Shells()[body.Faces()[face].shell].lump].closed;
    AddMoments(kernel.faces[face], about, isClosed ? solids : sheets);
  }
  Measures measured;
  measured.volume = solids.space[0];
  measured.area = solids.area[0] + sheets.area[0];
  // With a volume, centre and inertia are those of the solids, and sheets count in the area alone.
  // Otherwise they are those of the whole surface, including closed lumps that yielded no positive
  // volume.
  if (measured.volume > 0) {
    Describe(solids.space, about, measured);
  } else {
    for (std::size_t i = 0; i < sheets.area.size(); ++i) sheets.area[i] += solids.area[i];
    Describe(sheets.area, about, measured);
  }
  return measured;
}

// Keeps what was measured: shapes never change, but are measured again and again.
class KnownMeasures {
 public:
  using Shape = std::shared_ptr<const KernelBody>;

  std::optional<Measures> Find(const Shape& shape) {
    const std::lock_guard lock(mutex_);
    const auto found = known_.find(shape);
    return found == known_.end() ? std::nullopt : std::optional(found->second);
  }
  void Add(const Shape& shape, const Measures& measures) {
    const std::lock_guard lock(mutex_);
    std::erase_if(known_, [](const auto& entry) { return entry.first.expired(); });
    known_.emplace(shape, measures);
  }

 private:
  std::mutex mutex_;
  // Weak keys do not keep a body alive. They are ordered by owner, which stays the same after the
  // body is gone, so a new body at the same address is not mistaken for it.
  std::map<std::weak_ptr<const KernelBody>, Measures, std::owner_less<>> known_;
};
}  // namespace

HWxResult Measure(const Topology& body, Measures& measures) {
  static KnownMeasures known;
  if (body.Faces().empty()) {
    measures = {};
    return {};
  }
  if (const std::optional<Measures> found = known.Find(body.SharedKernel())) {
    measures = *found;
    return {};
  }
  // The lock is not held while integrating, so two threads may measure the same body; the later
  // Add then changes nothing.
  return KernelCall([&]() -> HWxResult {
    measures = Integrate(body);
    known.Add(body.SharedKernel(), measures);
    return {};
  });
}

std::unordered_map<EntityName, double> AreasOf(const Topology& body) {
  std::unordered_map<EntityName, double> areas;
  for (std::size_t i = 0; i < body.Faces().size(); ++i) {
    const double area = AreaOf(body.Kernel().faces[i]);
    // A face counts for itself and for each name that it descends from. If faces 7 and 8 with
    // areas 3 and 2 both come from 5, then 5 gets 5.
    for (EntityName face = body.Faces()[i].name; face; face = body.Origin(face)) areas[face] += area;
  }
  return areas;
}

BBox BoxOf(const Topology& body, EntityKind kind, std::uint32_t index) {
  BBox result;
  const bool computed = Attempt([&]() -> HWxResult {  // an entity without extent is no error to tell of
    result = BoxOf(ShapeOf(body, kind, index));
    return {};
  });
  return computed ? result : BBox();
}

// A result that is OK with an empty list means a valid body; faults found are no failure of the
// call.
HWxResult FindFaults(const Topology& body, std::vector<EntityPlace>& bad) {
  return KernelCall([&]() -> HWxResult {
    bad.clear();
    const KernelBody& kernel = body.Kernel();
    const BRepCheck_Analyzer analyzer(kernel.shape);
    if (analyzer.IsValid()) return {};
    const auto collect = [&](EntityKind kind, const auto& shapes) {
      for (std::uint32_t i = 0; i < shapes.size(); ++i) {
        // The edge of a one-point wire is null and can't be checked.
        if (!shapes[i].IsNull() && !analyzer.IsValid(shapes[i])) bad.push_back({kind, i});
      }
    };
    collect(EntityKind::Face, kernel.faces);
    collect(EntityKind::Edge, kernel.edges);
    collect(EntityKind::Vertex, kernel.vertices);
    if (bad.empty()) bad.push_back({EntityKind::Body, 0});  // the faces are sound, but not how they hang together
    return {};
  });
}

}  // namespace zox
