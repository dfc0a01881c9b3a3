/*
 * Spares the kernel work by cutting with one of several equal tools and copying its result to the
 * others. The constructor compares, in each tool's own coordinates, the plane faces around it, and
 * sorts the tools into those to cut and followers of an earlier one. Once the caller has cut with
 * the former, Complete takes a Sample of each first tool that has followers, moves a copy to each
 * follower, and sets the copied rims into the faces which that one meets. Lists of faces keep one
 * order throughout, so an index for the first tool also fits its follower.
 */
#include "zo/cut/AlikeTools.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepLib.hxx>
#include <BRepTools_Modifier.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <ElSLib.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <gp_Pln.hxx>
#include <memory>
#include <optional>
#include <unordered_map>

#include "zo/cut/MetFace.h"
#include "zo/cut/PlainCopy.h"

namespace zox {
namespace {

constexpr double kExact = 1e-10;  // between planes that count as one

struct Meeting {
  TopoDS_Face face;
  int shell;    // its number in the body
  gp_Ax1 axis;  // of its plane, out of the body, as the tool sees it
};

// Finds which faces of a body go through a space.
class Around {
 public:
  explicit Around(const TopoDS_Shape& solids) {
    int shells = 0;
    for (TopExp_Explorer shell(solids, TopAbs_SHELL); shell.More(); shell.Next(), ++shells) {
      for (TopoDS_Iterator face(shell.Current()); face.More(); face.Next())
        faces_.emplace_back(MetFace(TopoDS::Face(face.Value())), shells);
    }
  }

  // Nothing when there is more than plane faces
  std::optional<std::vector<Meeting>> Of(const Bnd_Box& space, const TopLoc_Location& tool) const {
    // An empty list means that no face comes into the space, no list that there is something which
    // can't be compared. The constructor leaves both to the kernel.
    std::vector<Meeting> met;
    for (const auto& [face, shell] : faces_) {
      const MetFace::Meeting meeting = face.With(space);
      if (meeting == MetFace::Meeting::Any) return {};
      if (meeting == MetFace::Meeting::None) continue;
      gp_Ax1 axis = face.Plane()->Axis();
      // The axis of a right-handed plane is the normal of a forward face; on a left-handed plane
      // it is that of a reversed one. Without turning the others, faces with the body on opposite
      // sides could count as alike.
      const bool isInward = (face.Face().Orientation() == TopAbs_REVERSED) == face.Plane()->Direct();
      if (isInward) axis.Reverse();
      // For tools moved to (10, 0, 5) and (30, 0, 5), a top face at height 5 lies at height 0 in
      // their own coordinates, so it matches. A tool moved to (50, 0, 4) sees it at height 1.
      met.push_back({face.Face(), shell, axis.Transformed(tool.Transformation().Inverted())});
    }
    return met;
  }

 private:
  std::vector<std::pair<MetFace, int>> faces_;  // with the numbers of their shells
};

// Only the distance along the normal counts, not where in its plane an axis starts: with the
// normal (0, 0, 1), starts at (-10, 0, 0) and (-30, 0, 0) are 0 apart.
bool AreAlike(const Meeting& a, const Meeting& b) {
  return a.shell == b.shell && a.axis.Direction().XYZ().IsEqual(b.axis.Direction().XYZ(), kExact) &&
         std::abs(gp_Vec(a.axis.Location(), b.axis.Location()).Dot(a.axis.Direction())) < kExact;
}

// The faces that one tool meets, in the order in which another one meets its own; nothing when these are others
std::optional<std::vector<TopoDS_Face>> MatchMet(const std::vector<Meeting>& of, const std::vector<Meeting>& to) {
  if (of.size() != to.size()) return {};
  std::vector<TopoDS_Face> matched;
  for (const Meeting& one : to) {
    const auto same = std::ranges::find_if(of, [&](const Meeting& other) { return AreAlike(one, other); });
    if (same == of.end()) return {};
    matched.push_back(same->face);
  }
  return matched;
}

// Partners share what they are made of and may differ in place. Faces are compared pair by pair
// because Complete gives the images of face i of the first tool to face i of the follower.
bool AreCopies(const Topology& a, const Topology& b) {
  const auto arePartners = [](const TopoDS_Face& one, const TopoDS_Face& other) { return one.IsPartner(other); };
  return a.Kernel().shape.IsPartner(b.Kernel().shape) &&
         std::ranges::equal(a.Kernel().faces, b.Kernel().faces, arePartners);
}

// What a tool has made: faces, and the rims that they have in those which it met
class Sample {
 public:
  // False when it is more than holes and bosses.
  bool Take(const Topology& tool, const std::vector<TopoDS_Face>& met, const CutResult& result) {
    builder_.MakeCompound(all_);
    for (const TopoDS_Face& face : tool.Kernel().faces) {
      faces_.push_back(result.LeftOf(face));
      for (const TopoDS_Shape& made : faces_.back()) AddFace(made);
    }
    for (const TopoDS_Face& face : met) {
      rims_.emplace_back();
      islands_.emplace_back();
      for (const TopoDS_Shape& left : result.LeftOf(face)) {
        if (!TakeLeft(left)) return false;
      }
    }
    // Each edge of a rim must close one that the made faces left open, and none may remain. The
    // wall of a drilled through hole leaves two circles open, which the rims in the top and bottom
    // faces close.
    for (const std::vector<TopoDS_Shape>& rims : rims_) {
      for (const TopoDS_Shape& rim : rims) {
        builder_.Add(all_, rim);
        for (TopoDS_Iterator edge(rim); edge.More(); edge.Next()) {
          if (!open_.Remove(edge.Value())) return false;
        }
      }
    }
    return open_.IsEmpty();
  }

  const TopTools_IndexedMapOfShape& Made() const { return made_; }                    // all faces
  const std::vector<std::vector<TopoDS_Shape>>& Faces() const { return faces_; }      // by those of the tool
  const std::vector<std::vector<TopoDS_Shape>>& Rims() const { return rims_; }        // by the faces that it met
  const std::vector<std::vector<TopoDS_Shape>>& Islands() const { return islands_; }  // what it left of them inside
  const TopoDS_Shape& All() const { return all_; }

 private:
  // An edge that comes a second time leaves open_, since two faces then meet there; the seam of a
  // cylinder cancels itself in this way. Degenerated edges, as at the tip of a cone, join no
  // second face and would stay open. A known face is skipped, or its edges would be counted twice.
  void AddFace(const TopoDS_Shape& face) {
    const int known = made_.Extent();
    if (made_.Add(face) <= known) return;
    builder_.Add(all_, face);
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
      if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())) && !open_.Add(edge.Current()))
        open_.Remove(edge.Current());
    }
  }

  // Takes what a face that the tool met has of it. False when the tool only touches the face.
  bool TakeLeft(const TopoDS_Shape& face) {
    std::vector<TopoDS_Shape> rims;
    const std::vector<TopoDS_Shape> wires = WiresOf(face);
    for (const TopoDS_Shape& wire : wires) {
      const TopoDS_Shape first = wire.ShapeType() == TopAbs_WIRE ? TopoDS_Iterator(wire).Value() : wire;
      if (first.Orientation() == TopAbs_INTERNAL) return false;
      if (open_.Contains(first)) rims.push_back(wire);
    }
    // Other wires beside the rims show that this piece lies around the tool; with rims alone it
    // was cut off inside. A tube through a plate leaves an outer piece with two wires, one of them
    // a rim, and a disc whose only wire is a rim. The disc becomes an island, to be copied whole.
    if (rims.size() < wires.size() && !made_.Contains(face)) {  // a side of the tool may lie in the face
      rims_.back().insert(rims_.back().end(), rims.begin(), rims.end());
    } else {
      islands_.back().push_back(face);
      AddFace(face);
    }
    return true;
  }

  std::vector<std::vector<TopoDS_Shape>> faces_, rims_, islands_;
  TopTools_IndexedMapOfShape made_;
  TopTools_MapOfShape open_;  // edges of these that still lack a face
  TopoDS_Compound all_;
  BRep_Builder builder_;
};

// What is left of a face, to be filled with rims
class Pieces {
 public:
  explicit Pieces(std::vector<TopoDS_Shape> pieces) {
    for (const TopoDS_Shape& piece : pieces) pieces_.push_back({MetFace(TopoDS::Face(piece)), WiresOf(piece)});
  }

  // The piece in which the rim lies; null for none
  TopoDS_Shape Add(const TopoDS_Shape& rim) {
    const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(rim, TopAbs_VERTEX).Current()));
    // A single piece gets the rim untested. Among several, the first that contains one vertex of
    // the rim gets it.
    const auto isAround = [&](const Piece& piece) { return pieces_.size() == 1 || piece.face.Contains(point); };
    const auto piece = std::ranges::find_if(pieces_, isAround);
    if (piece == pieces_.end()) return {};
    piece->wires.push_back(rim);
    return piece->face.Face();
  }

  void AddIsland(const TopoDS_Shape& face) { islands_.Append(face); }

  TopTools_ListOfShape Fill(PartsOnRims::Faces& filled) const {
    TopTools_ListOfShape now = islands_;
    for (const Piece& piece : pieces_) {
      // Add puts rims behind the wires that the piece had, so only those from this index on are
      // new and need curves on the plane.
      const std::size_t before = static_cast<std::size_t>(piece.face.Face().NbChildren());
      if (piece.wires.size() > before) {
        const TopoDS_Face whole = TopoDS::Face(WithWires(piece.face.Face(), piece.wires));
        for (std::size_t i = before; i < piece.wires.size(); ++i) {
          for (TopoDS_Iterator edge(piece.wires[i]); edge.More(); edge.Next())
            BRepLib::BuildPCurveForEdgeOnPlane(TopoDS::Edge(edge.Value()), whole);
        }
        filled.Add(piece.face.Face(), whole);
        now.Append(whole);
      } else {
        now.Append(piece.face.Face());
      }
    }
    return now;
  }

 private:
  struct Piece {
    MetFace face;
    std::vector<TopoDS_Shape> wires;
  };
  std::vector<Piece> pieces_;
  TopTools_ListOfShape islands_;
};

}  // namespace

AlikeTools::AlikeTools(const TopoDS_Shape& solids, std::span<const TopologyPtr> tools) {
  std::vector<Bnd_Box> spaces;
  for (const TopologyPtr& tool : tools) spaces.push_back(SpaceOf(tool->Kernel().shape));
  // Tools whose spaces overlap would change what the other finds, so both are ruled out. If only
  // the first two of three overlap, the third alone stays.
  std::vector<char> isAlone(tools.size(), true);
  for (std::size_t i = 0; i < spaces.size(); ++i) {
    for (std::size_t j = 0; j < i; ++j) {
      if (!spaces[i].IsOut(spaces[j])) isAlone[i] = isAlone[j] = false;
    }
  }
  struct First {
    TopologyPtr tool;
    std::vector<Meeting> met;
  };
  std::vector<First> firsts;
  const Around around(solids);
  for (std::size_t i = 0; i < tools.size(); ++i) {
    const TopologyPtr& tool = tools[i];
    std::optional<std::vector<Meeting>> met;
    if (isAlone[i] && tool->IsSolid() && !tool->GetMarks().Has(Mark::NoMerge))
      met = around.Of(spaces[i], tool->Kernel().shape.Location());
    std::optional<std::vector<TopoDS_Face>> matched;
    const auto isAlike = [&](const First& first) {
      // Equal tools can have several firsts with different faces around them, so the search goes
      // on until these match too.
      if (AreCopies(*first.tool, *tool)) matched = MatchMet(*met, first.met);
      return matched.has_value();
    };
    const bool isUsual = met && !met->empty();
    const auto first = isUsual ? std::ranges::find_if(firsts, isAlike) : firsts.end();
    if (matched) {
      Follower& follower = followers_.emplace_back(Follower{tool, first->tool, {}, std::move(*matched), {}});
      for (const Meeting& one : first->met) follower.firstMet.push_back(one.face);
      // Takes back the place of the first, then applies that of this tool: from (10, 0, 5) to (30,
      // 0, 5) it moves by (20, 0, 0).
      follower.move = tool->Kernel().shape.Location() * first->tool->Kernel().shape.Location().Inverted();
    } else {
      // A first has to be cut as well, since its result is the sample for its followers. A tool
      // that meets no face never becomes one.
      toCut_.push_back(tool);
      if (isUsual) firsts.push_back({tool, std::move(*met)});
    }
  }
}

// Needs the finished cut with the tools of ToCut(). When it returns false, `now` may already have
// entries for some followers, so the caller has to start again with an empty one.
bool AlikeTools::Complete(const CutResult::Made& made, TopoDS_Shape& result, Now& now) const {
  const CutResult cut(made, result);
  std::unordered_map<const Topology*, Sample> samples;
  // Many followers may meet the same face. It is kept here under its state before the cut, and
  // gathers the rims of all before Fill builds it once.
  NCollection_IndexedDataMap<TopoDS_Shape, Pieces, TopTools_ShapeMapHasher> met;
  PartsOnRims parts;
  for (PartsOnRims::Part part = 0; part < followers_.size(); ++part) {
    const Follower& follower = followers_[part];
    const auto [found, isNew] = samples.try_emplace(follower.first.get());
    const Sample& sample = found->second;
    if (isNew && !found->second.Take(*follower.first, follower.firstMet, cut)) return false;
    // One modifier copies the whole sample, so that an edge shared by a wall and its rim is shared
    // in the copy too. Separate copies would come apart there.
    BRepTools_Modifier copies(sample.All(), new PlainCopy(follower.move));
    const auto copyOf = [&](const TopoDS_Shape& shape) {
      return copies.ModifiedShape(shape).Oriented(shape.Orientation());
    };
    for (std::size_t i = 0; i < sample.Faces().size(); ++i) {
      TopTools_ListOfShape there;
      for (const TopoDS_Shape& face : sample.Faces()[i]) there.Append(copyOf(face));
      now.Bind(follower.tool->Kernel().faces[i], there);
    }
    for (int i = 1; i <= sample.Made().Extent(); ++i) parts.faces.emplace_back(copyOf(sample.Made()(i)), part);
    for (std::size_t i = 0; i < follower.met.size(); ++i) {
      if (!met.Contains(follower.met[i])) met.Add(follower.met[i], Pieces(cut.LeftOf(follower.met[i])));
      Pieces& pieces = met.ChangeFromKey(follower.met[i]);
      for (const TopoDS_Shape& island : sample.Islands()[i]) pieces.AddIsland(copyOf(island));
      for (const TopoDS_Shape& rim : sample.Rims()[i]) {
        const TopoDS_Shape face = pieces.Add(copyOf(rim));
        if (face.IsNull()) return false;
        parts.rims.emplace_back(face, part);
      }
    }
  }
  // Bound only after the last question to `cut`: Cutting answers `made` from this same map and
  // would otherwise return faces that are already filled.
  for (int i = 1; i <= met.Extent(); ++i) now.Bind(met.FindKey(i), met(i).Fill(parts.filled));
  return parts.PutInto(result, true);
}

}  // namespace zox
