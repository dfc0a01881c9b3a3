/*
 * Cuts solids only where tools come near, by keeping them as a list of faces that are exchanged
 * one by one. Find collects the faces that the tools reach and closes them into small solids, the
 * places; the result of cutting each goes back through Take, and Finish builds whole solids from
 * the faces that are left. In between, the maps from vertices to wires and from wires to faces
 * tell what hangs together, and the sources tell from which input faces each one comes. False from
 * Find or Take means that this way does not suit the case.
 */
#include "zo/cut/PlaceByPlace.h"

#include <BRepClass3d_SolidClassifier.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <functional>
#include <unordered_set>

#include "zo/body/Moments.h"
#include "zo/cut/Rims.h"

namespace zox {
namespace {

std::size_t CountIn(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind) {
  std::size_t count = 0;
  for (TopExp_Explorer at(shape, kind); at.More(); at.Next()) ++count;
  return count;
}

// Whether it consists of solids without hollows, and faces that hang together are of one solid: two may touch in an
// edge.
bool IsUsual(const TopoDS_Shape& shape) {
  // A hollow is a second shell in its solid, so one hollow solid gives 1 against 2 and is refused.
  if (CountIn(shape, TopAbs_SOLID) != CountIn(shape, TopAbs_SHELL)) return false;
  if (TopExp_Explorer(shape, TopAbs_FACE, TopAbs_SOLID).More()) return false;
  TopTools_DataMapOfShapeInteger owners;  // of edges
  int count = 0;
  for (TopExp_Explorer solid(shape, TopAbs_SOLID); solid.More(); solid.Next(), ++count) {
    for (TopExp_Explorer edge(solid.Current(), TopAbs_EDGE); edge.More(); edge.Next()) {
      if (!owners.IsBound(edge.Current())) owners.Bind(edge.Current(), count);
      // An edge comes up twice within one solid, which is fine. Under two solids it would tie
      // their faces together when they are later gathered into shells.
      if (owners.Find(edge.Current()) != count) return false;
    }
  }
  return true;
}

TopoDS_Shape Together(const std::vector<TopoDS_Shape>& shapes) {
  TopoDS_Compound all;
  BRep_Builder builder;
  builder.MakeCompound(all);
  for (const TopoDS_Shape& shape : shapes) builder.Add(all, shape);
  return all;
}

TopoDS_Shape SolidIn(TopoDS_Shell shell) {
  TopoDS_Solid solid;
  BRep_Builder builder;
  builder.MakeSolid(solid);
  // Closed is declared here, not tested: the faces handed in have to close by themselves.
  shell.Closed(true);
  builder.Add(solid, shell);
  return solid;
}

gp_Pnt PointOn(const TopoDS_Shape& shape) {
  return BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(shape, TopAbs_VERTEX).Current()));
}

}  // namespace

// Finds all that has to be there where tools come near a solid: only from a plane face can holes and bosses be left
// out.
class PlaceByPlace::Reach {
 public:
  Reach(const PlaceByPlace& solids, const std::vector<Bnd_Box>& spaces) : solids_(solids), spaces_(spaces) {}

  // Spreads from a face to all that must be there for a closed solid: from a wire to its vertices,
  // to the other wires there and to their faces. Calls for several faces add to the same set.
  void From(std::size_t face) {
    Visit(face);
    while (!next_.empty()) {
      const Wire& wire = *next_.back();
      next_.pop_back();
      for (TopExp_Explorer vertex(wire.shape, TopAbs_VERTEX); vertex.More(); vertex.Next()) {
        for (const Wire* other : solids_.at_.Find(vertex.Current())) Visit(*other);
      }
    }
  }

  const std::vector<std::size_t>& Faces() const { return faces_; }
  bool Has(const Wire& wire) const { return wires_.contains(&wire); }

 private:
  void Visit(std::size_t number) {
    if (!visited_.insert(number).second) return;
    faces_.push_back(number);
    const MetFace& face = solids_.faces_[number].met;
    for (const auto& wire : face.AllWires()) {
      const auto isNear = [&](const Bnd_Box& space) { return !space.IsOut(wire->box); };
      // Of a plane face the first wire is always needed, others only near a tool. With 100 holes
      // in a plate and a tool at one of them, two wires are taken and the walls of 99 holes are
      // not followed from here.
      if (!face.Plane() || wire == face.AllWires().front() || std::ranges::any_of(spaces_, isNear)) Visit(*wire);
    }
  }
  void Visit(const Wire& wire) {
    if (!wires_.insert(&wire).second) return;
    next_.push_back(&wire);
    Visit(solids_.faceOf_.at(&wire));
  }

  const PlaceByPlace& solids_;
  const std::vector<Bnd_Box>& spaces_;
  std::vector<std::size_t> faces_;
  std::unordered_set<std::size_t> visited_;
  std::unordered_set<const Wire*> wires_;
  std::vector<const Wire*> next_;
};

PlaceByPlace::PlaceByPlace(EBoolean operation, const TopoDS_Shape& solids) : operation_(operation), solids_(solids) {
  // Leaves the count at zero, by which Find knows that it has to refuse.
  if (!IsUsual(solids)) return;
  for (TopExp_Explorer face(solids, TopAbs_FACE); face.More(); face.Next()) {
    Add(MetFace(TopoDS::Face(face.Current())), {sources_.Add(face.Current())});
  }
}

// Numbers are places in the list and stay valid, since entries are never erased. A wire that is
// known already passes to the new face and needs no second entry at its vertices.
void PlaceByPlace::Add(const MetFace& face, std::vector<int> sources) {
  const std::size_t number = faces_.size();
  faces_.push_back({face, std::move(sources)});
  ++count_;
  for (const auto& wire : face.AllWires()) {
    const bool isNew = faceOf_.insert_or_assign(wire.get(), number).second;
    if (!isNew) continue;
    for (TopExp_Explorer vertex(wire->shape, TopAbs_VERTEX); vertex.More(); vertex.Next()) {
      if (!at_.IsBound(vertex.Current())) at_.Bind(vertex.Current(), {});
      std::vector<const Wire*>& there = at_.ChangeFind(vertex.Current());
      // Two edges of a wire share a vertex, so it comes up again; as one wire is entered at a
      // time, looking at the last is enough.
      if (there.empty() || there.back() != wire.get()) there.push_back(wire.get());
    }
  }
}

void PlaceByPlace::Remove(std::size_t face) {
  faces_[face].isGone = true;
  --count_;
  for (const auto& wire : faces_[face].met.AllWires()) {
    // Replace adds the new faces before it removes the old one, so wires that were passed on must
    // keep their entries.
    if (faceOf_.at(wire.get()) != face) continue;  // another one has it now
    faceOf_.erase(wire.get());
    for (TopExp_Explorer vertex(wire->shape, TopAbs_VERTEX); vertex.More(); vertex.Next())
      std::erase(at_.ChangeFind(vertex.Current()), wire.get());
  }
}

bool PlaceByPlace::IsOutside(const TopologyPtr& tool) const {
  // Used for a tool that meets no face: as it does not cross the surface, one of its points tells
  // on which side it is. A point on the surface does not count as outside.
  for (TopExp_Explorer solid(solids_, TopAbs_SOLID); solid.More(); solid.Next()) {
    BRepClass3d_SolidClassifier place(solid.Current(), PointOn(tool->Kernel().shape), 1e-6);
    if (place.State() != TopAbs_OUT) return false;
  }
  return true;
}

bool PlaceByPlace::Find(std::span<const TopologyPtr> tools, std::vector<Place>& places) {
  if (count_ == 0) return false;  // unusual solids, or nothing is left of them
  std::vector<Bnd_Box> spaces;
  for (const TopologyPtr& tool : tools) {
    spaces.push_back(SpaceOf(tool->Kernel().shape));
    // Tool faces come after those of the solids in the sources. Take looks them up there, so Find
    // has to run first with the same tools.
    for (const TopoDS_Face& face : tool->Kernel().faces) sources_.Add(face);
  }
  Reach reach(*this, spaces);
  std::vector<std::vector<std::size_t>> met(tools.size());  // faces
  for (std::size_t i = 0; i < tools.size(); ++i) {
    for (std::size_t f = 0; f < faces_.size(); ++f) {
      if (faces_[f].isGone || faces_[f].met.With(spaces[i]) == MetFace::Meeting::None) continue;
      met[i].push_back(f);
      reach.From(f);
    }
    // It does nothing, or makes a hollow or a solid of its own.
    if (met[i].empty() && (operation_ == EBoolean::Unite || !IsOutside(tools[i]))) return false;
  }
  constexpr double kMost = 0.5;  // of the faces, or it takes longer than all at once
  // Of 100 faces, 50 reached are still accepted and 51 are not.
  if (static_cast<double>(reach.Faces().size()) > kMost * static_cast<double>(count_)) return false;

  std::unordered_map<std::size_t, std::size_t> placeOf;  // by face
  places = Places(reach);
  for (std::size_t i = 0; i < places.size(); ++i) {
    // A shell that is inside out or encloses nothing is no solid to cut; written this way the test
    // also refuses a volume that is not a number.
    if (!(VolumeIn(places[i].solid) > 0)) return false;
    for (const auto& [face, there] : places[i].faces) placeOf[face] = i;
  }
  // A tool goes to each place where it meets a face, once only, so one that is subtracted may cut
  // in several.
  for (std::size_t i = 0; i < tools.size(); ++i) {
    for (const std::size_t face : met[i]) {
      std::vector<TopologyPtr>& there = places[placeOf.at(face)].tools;
      if (there.empty() || there.back() != tools[i]) there.push_back(tools[i]);
    }
  }
  return operation_ != EBoolean::Unite || places.size() == 1;  // a tool may join several
}

std::vector<PlaceByPlace::Place> PlaceByPlace::Places(const Reach& reach) const {
  std::vector<std::size_t> faces = reach.Faces();
  // Makes the order independent of the way in which the faces were reached.
  std::ranges::sort(faces);
  std::vector<TopoDS_Shape> shapes;
  TopTools_DataMapOfShapeInteger numbers;
  for (const std::size_t number : faces) {
    const MetFace& face = faces_[number].met;
    std::vector<TopoDS_Shape> wires;
    for (const auto& wire : face.AllWires()) {
      if (reach.Has(*wire)) wires.push_back(wire->shape);
    }
    // A face with all its wires is used itself. One with four wires of which two were reached is
    // replaced by a face with these two, and its number leads back to the full one.
    const bool isWhole = wires.size() == face.AllWires().size();
    shapes.push_back(isWhole ? TopoDS_Shape(face.Face()) : WithWires(face.Face(), wires));
    numbers.Bind(shapes.back(), static_cast<int>(number));
  }
  std::vector<Place> places;
  for (const TopoDS_Shell& shell : ShellsOf(Together(shapes))) {
    Place& place = places.emplace_back(Place{SolidIn(shell)});
    for (TopoDS_Iterator face(shell); face.More(); face.Next())
      place.faces.emplace_back(numbers.Find(face.Value()), face.Value());
  }
  return places;
}

// Puts pieces of a face in its stead. The wires that were left out go into the one around them.
bool PlaceByPlace::Replace(std::size_t old, const TopoDS_Shape& there, const std::vector<TopoDS_Shape>& pieces) {
  TopTools_MapOfShape cut;
  for (const TopoDS_Shape& wire : WiresOf(there)) cut.Add(wire);
  MetFace::Wires far = faces_[old].met.AllWires();
  // What remains are the wires that the cut has not seen.
  std::erase_if(far, [&](const auto& wire) { return cut.Contains(wire->shape); });
  for (const TopoDS_Shape& piece : pieces) {
    MetFace face(TopoDS::Face(piece));
    // Such a wire was not cut, so one of its points tells in which piece it lies. A single piece
    // takes them all without a test.
    const auto isWithin = [&](const auto& wire) { return pieces.size() == 1 || face.Contains(PointOn(wire->shape)); };
    const auto within = std::stable_partition(far.begin(), far.end(), std::not_fn(isWithin));
    if (within != far.end()) {
      MetFace::Wires wires = face.AllWires();
      // The piece's own wires stay in front, since Reach treats the first one differently. The far
      // ones are the same objects as before, so that Add hands them over.
      wires.insert(wires.end(), within, far.end());
      far.erase(within, far.end());
      std::vector<TopoDS_Shape> shapes;
      for (const auto& wire : wires) shapes.push_back(wire->shape);
      face = MetFace(TopoDS::Face(WithWires(piece, shapes)), std::move(wires));
    }
    Add(face, faces_[old].sources);
  }
  Remove(old);
  // A wire that is left over lies in no piece, and the face cannot be put together. Without pieces
  // the face just vanishes, if it had no such wires.
  return far.empty();
}

// Brings the faces up to date with the cut of one place. Nothing is undone on false, so faces may
// have been exchanged already.
bool PlaceByPlace::Take(const Place& place, const CutResult::Made& made, const TopoDS_Shape& result) {
  if (!IsUsual(result)) return false;
  const CutResult cut(made, result);
  NCollection_DataMap<TopoDS_Shape, std::size_t, TopTools_ShapeMapHasher> numbers;
  for (const auto& [old, there] : place.faces) {
    const std::vector<TopoDS_Shape> left = cut.LeftOf(there);
    const bool isAsBefore = left.size() == 1 && left.front().IsSame(there);
    for (std::size_t i = 0; i < left.size(); ++i) {
      // Foretells the numbers that Replace will give, so it must come first: with 40 entries, two
      // pieces get 40 and 41. A face that is unchanged keeps its number, and with it the wires
      // left out of the place.
      if (!numbers.Bind(left[i], isAsBefore ? old : faces_.size() + i)) return false;  // two became one
    }
    if (!isAsBefore && !Replace(old, there, left)) return false;
  }
  for (const TopologyPtr& tool : place.tools) {
    for (const TopoDS_Face& face : tool->Kernel().faces) {
      for (const TopoDS_Shape& piece : cut.LeftOf(face)) {
        // A piece that is bound already is also part of a face of the solid: it gets the tool's
        // face as one more source, not a second entry.
        if (!numbers.IsBound(piece)) {
          numbers.Bind(piece, faces_.size());
          Add(MetFace(TopoDS::Face(piece)), {});
        }
        faces_[numbers.Find(piece)].sources.push_back(sources_.FindIndex(face));
      }
    }
  }
  // Each face of the result must have come from a known one, or the list would lack it.
  return static_cast<std::size_t>(numbers.Extent()) == cut.Count();
}

TopoDS_Shape PlaceByPlace::Finish(AlikeTools::Now& now) const {
  std::vector<const Face*> faces;
  for (const Face& face : faces_) {
    if (!face.isGone) faces.push_back(&face);
  }
  // By the lowest source, so faces of the solids come first in their old order, then those of the
  // tools alone: {3}, {1, 9}, {7} become {1, 9}, {3}, {7}. Pieces of one face keep their order.
  std::ranges::stable_sort(faces, {}, [](const Face* face) { return std::ranges::min(face->sources); });
  // Every source gets a list, and one that stays empty marks a face that is gone. A face with the
  // sources 1 and 9 is entered under both.
  for (int i = 1; i <= sources_.Extent(); ++i) now.Bind(sources_(i), {});
  std::vector<TopoDS_Shape> shapes, solids;
  for (const Face* face : faces) {
    shapes.push_back(face->met.Face());
    for (const int source : face->sources) now.ChangeFind(sources_(source)).Append(shapes.back());
  }
  for (const TopoDS_Shell& shell : ShellsOf(Together(shapes))) solids.push_back(SolidIn(shell));
  return solids.size() == 1 ? solids.front() : Together(solids);
}

}  // namespace zox
