#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <algorithm>
#include <map>

#include "zo/body/Kernel.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"

namespace zox {
namespace {

// Whether an edge runs along the first parameter of a face or along the second one.
enum class Way { None, First, Second };

Way WayAt(const BRepAdaptor_Surface& surface, const BRepAdaptor_Curve2d& curve, double share) {
  gp_Pnt2d at;
  gp_Vec2d along;
  curve.D1(curve.FirstParameter() + (curve.LastParameter() - curve.FirstParameter()) * share, at, along);
  gp_Pnt point;
  gp_Vec first, second;
  surface.D1(at.X(), at.Y(), point, first, second);
  const double one = std::abs(along.X()) * first.Magnitude(), other = std::abs(along.Y()) * second.Magnitude();
  return one > 2 * other ? Way::First : other > 2 * one ? Way::Second : Way::None;
}

Way WayOf(const ZOxEDGE& edge, const ZOxFACE& face) {
  Way way = Way::None;
  (void)Attempt([&]() -> HWxResult {
    const KernelBody& kernel = face.Topology()->Kernel();
    const TopoDS_Face& shape = kernel.faces[face.Index()];
    const BRepAdaptor_Surface surface(shape, false);
    const BRepAdaptor_Curve2d curve(kernel.edges[edge.Index()], shape);
    const Way ways[] = {WayAt(surface, curve, 0.1), WayAt(surface, curve, 0.5), WayAt(surface, curve, 0.9)};
    if (ways[0] == ways[1] && ways[1] == ways[2]) way = ways[0];
    return {};
  });
  return way;
}

struct Border {
  double length;
  std::size_t one, other;  // places of the faces beside it
  bool crosses;            // their surfaces run across each other there
};

std::vector<Border> BordersAmong(const std::vector<ZOxFACE>& faces) {
  std::map<EntityName, std::size_t> places;
  for (std::size_t i = 0; i < faces.size(); ++i) places.emplace(faces[i].Name(), i);
  std::vector<Border> borders;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    for (const ZOxEDGE& edge : get_all_edges(faces[i])) {
      for (const ZOxFACE& next : get_all_faces(edge)) {
        const auto place = places.find(next.Name());
        if (place == places.end() || place->second <= i) continue;
        const Way own = WayOf(edge, faces[i]), its = WayOf(edge, next);
        if (own != Way::None && its != Way::None) borders.push_back({edge_length(edge), i, place->second, own != its});
      }
    }
  }
  return borders;
}

// Sorts faces into groups that hang together; in each, some agree with the first one and the others are turned.
class Groups {
 public:
  explicit Groups(std::size_t faces) : groupOf_(faces), members_(faces), turned_(faces) {
    for (std::size_t i = 0; i < faces; ++i) members_[groupOf_[i] = i] = {i};
  }

  void Join(const Border& border) {
    std::size_t large = groupOf_[border.one], small = groupOf_[border.other];
    if (large == small) return;
    if (members_[large].size() < members_[small].size()) std::swap(large, small);
    const bool turns = border.crosses == (turned_[border.one] == turned_[border.other]);
    for (const std::size_t face : members_[small]) {
      turned_[face] = turned_[face] != turns;
      groupOf_[face] = large;
      members_[large].push_back(face);
    }
    members_[small].clear();
  }

  // Whether a face belongs to the fewer ones of its group.
  bool IsOneOfFew(std::size_t face) const {
    const std::vector<std::size_t>& group = members_[groupOf_[face]];
    const auto turned = std::ranges::count_if(group, [this](std::size_t other) { return turned_[other]; });
    return turned_[face] == (2 * static_cast<std::size_t>(turned) <= group.size());
  }

 private:
  std::vector<std::size_t> groupOf_;
  std::vector<std::vector<std::size_t>> members_;
  std::vector<bool> turned_;
};

}  // namespace

// Lets the longest borders decide first, for round a corner not all faces can agree.
void get_uv_inconsistent_faces(const std::vector<ZOxFACE>& faces, std::vector<ZOxFACE>& inconsistent) {
  std::vector<Border> borders = BordersAmong(faces);
  std::ranges::stable_sort(borders, std::greater(), &Border::length);
  Groups groups(faces.size());
  for (const Border& border : borders) groups.Join(border);
  inconsistent.clear();
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (groups.IsOneOfFew(i)) inconsistent.push_back(faces[i]);
  }
}

}  // namespace zox
