/*
 * Gives the faces of a body the names they have in another one, going by names and their origins
 * first and by geometry only where a name leads to several faces. NamedAs lists the other faces
 * under each name that they have or come from, then climbs from each face of the body to the first
 * name listed there. Boxes keeps the extents that these comparisons need.
 */
#include "zo/names/NamedAs.h"

#include <BRepBndLib.hxx>
#include <Bnd_Box.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/body/Touch.h"
#include "zo/names/Names.h"

namespace zox {
namespace {

// How far the faces of a body reach
class Boxes {
 public:
  explicit Boxes(const Topology& body) : faces_(body.Kernel().faces), boxes_(faces_.size()) {}

  const Bnd_Box& Of(std::uint32_t face) {
    Bnd_Box& box = boxes_[face];
    // A void box is one not asked for yet. The two flags leave out triangulation and tolerances,
    // so the box follows the geometry itself.
    if (box.IsVoid()) BRepBndLib::AddOptimal(faces_[face], box, false, false);
    return box;
  }

 private:
  const std::vector<TopoDS_Face>& faces_;
  std::vector<Bnd_Box> boxes_;
};

bool IsWithin(const Bnd_Box& box, const Bnd_Box& other) {
  const gp_Pnt low = box.CornerMin(), high = box.CornerMax(), from = other.CornerMin(), to = other.CornerMax();
  const auto isIt = [&](int axis) {
    return low.Coord(axis) > from.Coord(axis) - kNearest && high.Coord(axis) < to.Coord(axis) + kNearest;
  };
  return isIt(1) && isIt(2) && isIt(3);
}

}  // namespace

TopologyPtr NamedAs(const Topology& other, const TopologyPtr& body) {
  std::unordered_map<EntityName, std::vector<std::uint32_t>> pieces;  // the faces there that have a name, or once had
  for (std::uint32_t i = 0; i < other.Faces().size(); ++i) {
    for (EntityName name = other.Faces()[i].name; name; name = other.Origin(name)) pieces[name].push_back(i);
  }
  Boxes boxes(*body), otherBoxes(other);
  std::vector<std::vector<EntityName>> now(other.Faces().size());  // what each is here
  for (std::uint32_t i = 0; i < body->Faces().size(); ++i) {
    EntityName known = body->Faces()[i].name;
    while (known && !pieces.contains(known)) known = body->Origin(known);
    if (!known) continue;
    std::vector<std::uint32_t> same = pieces[known];
    if (same.size() > 1) {
      std::vector<std::uint32_t> around;
      std::ranges::copy_if(same, std::back_inserter(around),
                           [&](std::uint32_t face) { return IsWithin(boxes.Of(i), otherBoxes.Of(face)); });
      // An island lies within the box of the face around it, too, and a wall may be higher now.
      const auto isElsewhere = [&](std::uint32_t face) {
        return otherBoxes.Of(face).IsOut(boxes.Of(i)) ||
               !Common(body->Kernel().faces[i], other.Kernel().faces[face]).More();
      };
      // A single box around the face decides. With none or several, those faces remain that have
      // some area in common with it.
      if (around.size() == 1) {
        same = std::move(around);
      } else {
        std::erase_if(same, isElsewhere);
      }
    }
    if (same.size() != 1) return nullptr;
    now[same.front()].push_back(body->Faces()[i].name);
  }
  NewNames names;
  for (std::uint32_t i = 0; i < now.size(); ++i) {
    const EntityName before = other.Faces()[i].name;
    // If P and Q here are both pieces of T there, the list of T has two entries and neither is
    // renamed; P alone would become T.
    if (now[i].size() == 1 && now[i].front() != before) names.emplace(now[i].front(), before);
  }
  return names.empty() ? body : WithNames(*body, names);
}

}  // namespace zox
