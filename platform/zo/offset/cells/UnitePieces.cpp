/*
 * Joins neighbouring pieces of a moved face into groups and rebuilds each group as one face from
 * its outer edges. The constructor of Uniting forms the groups and notes the edges between their
 * pieces; Make then walks the groups and MakeOne builds the faces. The results gather in a list of
 * their own, since Uniting only refers to the border, which is replaced once all groups have
 * succeeded.
 */
#include "zo/offset/cells/UnitePieces.h"

#include <BOPAlgo_BuilderFace.hxx>
#include <BRep_Tool.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <numeric>

#include "zo/body/Kernel.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\UnitePieces"};

class Uniting {
 public:
  explicit Uniting(const std::vector<MovedFace>& pieces) : pieces_(pieces), groups_(pieces.size()) {
    std::iota(groups_.begin(), groups_.end(), 0);
    TopTools_IndexedDataMapOfShapeListOfShape beside;
    NCollection_DataMap<TopoDS_Shape, std::size_t, TopTools_ShapeMapHasher> places;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      places.Bind(pieces[i].face, i);
      TopExp::MapShapesAndAncestors(pieces[i].face, TopAbs_EDGE, TopAbs_FACE, beside);
    }
    for (int i = 1; i <= beside.Extent(); ++i) {
      // Only an edge with two faces beside it can vanish; at a free edge, or where three faces
      // meet, the border stays. A seam lists its face twice and drops out below as a == b.
      if (beside(i).Extent() != 2) continue;
      const std::size_t a = places(beside(i).First()), b = places(beside(i).Last());
      if (a == b || !AreOne(a, b, TopoDS::Edge(beside.FindKey(i)))) continue;
      between_.Add(beside.FindKey(i));
      // Both numbers are copied first, for replace takes them by reference and would change them
      // on its way. With groups 0 1 2, joining the first two pieces gives 0 0 2, and then the last
      // two 0 0 0.
      const std::size_t before = groups_[b], now = groups_[a];
      std::ranges::replace(groups_, before, now);
    }
  }

  HWxResult Make(std::vector<MovedFace>& united) const {
    for (std::size_t group = 0; group < pieces_.size(); ++group) {
      const auto first = std::ranges::find(groups_, group);
      // A number that was merged into another one is no longer found and is skipped.
      if (first != groups_.end())
        HWX_TRY(MakeOne(group, pieces_[static_cast<std::size_t>(first - groups_.begin())], united));
    }
    return {};
  }

 private:
  // Not over its seam
  bool AreOne(std::size_t a, std::size_t b, const TopoDS_Edge& edge) const {
    return pieces_[a] == pieces_[b] && pieces_[a].source != kNoIndex &&
           BRep_Tool::Surface(pieces_[a].face) == BRep_Tool::Surface(pieces_[b].face) &&
           !BRep_Tool::IsClosed(edge, pieces_[a].face);
  }

  HWxResult MakeOne(std::size_t group, const MovedFace& first, std::vector<MovedFace>& united) const {
    TopTools_ListOfShape edges;
    bool isWhole = true;
    for (std::size_t i = 0; i < pieces_.size(); ++i) {
      if (groups_[i] != group) continue;
      // Edges are taken as a forward face has them, which is also how the builder gets the face;
      // the piece's own orientation comes back at the end.
      for (TopExp_Explorer edge(pieces_[i].face.Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More(); edge.Next()) {
        // Internal and external edges come after TopAbs_REVERSED in the enumeration, so this drops
        // them, too. One dropped edge is enough to have even a lone piece rebuilt.
        const bool isBorder = edge.Current().Orientation() <= TopAbs_REVERSED && !between_.Contains(edge.Current());
        if (isBorder) edges.Append(edge.Current());
        isWhole &= isBorder;
      }
    }
    if (isWhole) {
      united.push_back(first);
      return {};
    }
    BOPAlgo_BuilderFace builder;
    builder.SetFace(TopoDS::Face(first.face.Oriented(TopAbs_FORWARD)));
    builder.SetShapes(edges);
    builder.Perform();
    if (builder.HasErrors() || builder.Areas().IsEmpty()) return Fail(E_KernelFailed, 80);
    // The edges may enclose more than one area; each becomes a face with the data of the first
    // piece.
    for (const TopoDS_Shape& area : builder.Areas()) {
      united.push_back(first);
      united.back().face = TopoDS::Face(area.Oriented(first.face.Orientation()));
    }
    return {};
  }

  const std::vector<MovedFace>& pieces_;
  std::vector<std::size_t> groups_;
  TopTools_MapOfShape between_;
};

}  // namespace

HWxResult UnitePieces(std::vector<MovedFace>& border) {
  std::vector<MovedFace> united;
  HWX_TRY(Uniting(border).Make(united));
  border = std::move(united);
  return {};
}

}  // namespace zox
