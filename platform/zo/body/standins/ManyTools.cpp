#include <BOPAlgo_Tools.hxx>
#include <BOPDS_DS.hxx>
#include <BRep_Tool.hxx>
#include <Message_ProgressScope.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <limits>
#include <vector>

#include "zo/body/standins/KernelsOwn.h"

// A cut with many tools costs the kernel the square of their number: for each of them it goes through all that lies on
// the large faces of the body. The two functions at the end of this file stand in for its own, since the dynamic linker
// finds them first, and leave out what is far from the tool. The answers are the same.
namespace {

constexpr int kFew = 32;  // tools, or edges on a face: with fewer the kernel is as quick by itself

// How far the corners of a face reach, at least. All of them are in the box of a solid in which the face lies.
struct Corners {
  double least[3], most[3];

  explicit Corners(const TopoDS_Shape& face) {
    std::ranges::fill(least, std::numeric_limits<double>::max());
    std::ranges::fill(most, std::numeric_limits<double>::lowest());
    for (TopExp_Explorer corner(face, TopAbs_VERTEX); corner.More(); corner.Next()) {
      const TopoDS_Vertex& vertex = TopoDS::Vertex(corner.Current());
      const gp_Pnt point = BRep_Tool::Pnt(vertex);
      const double vague = BRep_Tool::Tolerance(vertex) + 1e-9;  // leaves doubts to the kernel
      for (int axis = 0; axis < 3; ++axis) {
        least[axis] = std::min(least[axis], point.Coord(axis + 1) + vague);
        most[axis] = std::max(most[axis], point.Coord(axis + 1) - vague);
      }
    }
  }

  bool AreIn(const gp_Pnt& low, const gp_Pnt& high) const {
    for (int axis = 0; axis < 3; ++axis) {
      if (least[axis] < low.Coord(axis + 1) || most[axis] > high.Coord(axis + 1)) return false;
    }
    return true;
  }
};

class FacesNearSolids {
 public:
  explicit FacesNearSolids(const TopTools_ListOfShape& faces) : all_(faces) {
    for (const TopoDS_Shape& face : faces) {
      faces_.Add(face);
      corners_.emplace_back(face);
      TopExp::MapShapesAndAncestors(face, TopAbs_EDGE, TopAbs_FACE, beside_);
    }
  }

  // The faces that may lie in a solid, and those that go on from them: where one of these leaves the solid, none does.
  TopTools_ListOfShape Near(const TopoDS_Shape& solid, const Bnd_Box* box) const {
    TopTools_IndexedMapOfShape ownFaces, ownEdges;
    TopExp::MapShapes(solid, TopAbs_FACE, ownFaces);
    if (ownFaces.IsEmpty() || ownFaces.Extent() > faces_.Extent() / 4 || !box || box->IsVoid() || box->IsOpen())
      return all_;
    TopExp::MapShapes(solid, TopAbs_EDGE, ownEdges);
    const gp_Pnt low = box->CornerMin(), high = box->CornerMax();
    std::vector<int> near;
    for (int i = 1; i <= faces_.Extent(); ++i) {
      if (!corners_[i - 1].AreIn(low, high) || ownFaces.Contains(faces_(i))) continue;
      near.push_back(i);
      for (TopExp_Explorer edge(faces_(i), TopAbs_EDGE); edge.More(); edge.Next()) {
        if (ownEdges.Contains(edge.Current())) continue;
        for (const TopoDS_Shape& face : beside_.FindFromKey(edge.Current())) near.push_back(faces_.FindIndex(face));
      }
    }
    std::ranges::sort(near);
    near.erase(std::ranges::unique(near).begin(), near.end());
    TopTools_ListOfShape faces;
    for (const int face : near) faces.Append(faces_(face));
    return faces;
  }

 private:
  const TopTools_ListOfShape& all_;
  TopTools_IndexedMapOfShape faces_;
  std::vector<Corners> corners_;  // by face
  TopTools_IndexedDataMapOfShapeListOfShape beside_;
};

// The space that two faces have in common, and some around it
Bnd_Box Common(const Bnd_Box& a, const Bnd_Box& b) {
  if (a.IsVoid() || b.IsVoid() || a.IsOpen() || b.IsOpen()) return {};
  const gp_Pnt lowA = a.CornerMin(), lowB = b.CornerMin(), highA = a.CornerMax(), highB = b.CornerMax();
  Bnd_Box common;
  const auto bound = [](const gp_Pnt& one, const gp_Pnt& other, auto choose) {
    return gp_Pnt(choose(one.X(), other.X()), choose(one.Y(), other.Y()), choose(one.Z(), other.Z()));
  };
  common.Add(bound(lowA, lowB, [](double x, double y) { return std::max(x, y); }));
  common.Add(bound(highA, highB, [](double x, double y) { return std::min(x, y); }));
  common.Enlarge(std::sqrt(std::min(a.SquareExtent(), b.SquareExtent())) / 4);
  return common;
}

}  // namespace

// Which faces lie in which solids.
void BOPAlgo_Tools::ClassifyFaces(const TopTools_ListOfShape& faces, const TopTools_ListOfShape& solids, bool parallel,
                                  Handle(IntTools_Context) & context, TopTools_IndexedDataMapOfShapeListOfShape& inside,
                                  const TopTools_DataMapOfShapeBox& boxes,
                                  const TopTools_DataMapOfShapeListOfShape& ownFaces,
                                  const Message_ProgressRange& range) {
  const auto own = zox::KernelsOwn<
      "_ZN13BOPAlgo_Tools13ClassifyFacesERK16NCollection_ListI12TopoDS_ShapeES4_bRN11opencascade6handleI16IntTools_"
      "ContextEER26NCollection_IndexedDataMapIS1_S2_23TopTools_ShapeMapHasherERK19NCollection_DataMapIS1_7Bnd_BoxSB_"
      "ERKSE_IS1_S2_SB_ERK21Message_ProgressRange",
      std::remove_pointer_t<decltype(&BOPAlgo_Tools::ClassifyFaces)>>::Get();
  if (solids.Extent() < kFew) return own(faces, solids, parallel, context, inside, boxes, ownFaces, range);
  const FacesNearSolids all(faces);
  Message_ProgressScope progress(range, nullptr, solids.Extent());
  for (const TopoDS_Shape& solid : solids) {
    const TopTools_ListOfShape near = all.Near(solid, boxes.Seek(solid));
    TopTools_ListOfShape one;
    one.Append(solid);
    if (near.IsEmpty()) {
      inside.Add(solid, near);
    } else {
      own(near, one, parallel, context, inside, boxes, ownFaces, progress.Next());
    }
  }
}

// What lies on two faces: the ends of edges, the pieces of edges, and which of them lie on both.
void BOPDS_DS::SubShapesOnIn(int first, int second, TColStd_MapOfInteger& vertices, TColStd_MapOfInteger& onBoth,
                             BOPDS_IndexedMapOfPaveBlock& pieces, BOPDS_MapOfPaveBlock& piecesOnBoth) const {
  const BOPDS_FaceInfo &a = FaceInfo(first), &b = FaceInfo(second);
  const auto countOn = [](const BOPDS_FaceInfo& face) {
    return face.PaveBlocksOn().Extent() + face.PaveBlocksIn().Extent();
  };
  const bool areFew = countOn(a) + countOn(b) < kFew;
  const Bnd_Box common = areFew ? Bnd_Box() : Common(ShapeInfo(first).Box(), ShapeInfo(second).Box());
  const auto isFar = [&](const Handle(BOPDS_PaveBlock) & piece) {
    return !common.IsVoid() && piece->HasEdge() && common.IsOut(ShapeInfo(piece->Edge()).Box());
  };
  const auto addAll = [&](const BOPDS_IndexedMapOfPaveBlock& on, const BOPDS_FaceInfo* other) {
    for (int i = 1; i <= on.Extent(); ++i) {
      const Handle(BOPDS_PaveBlock)& piece = on(i);
      const bool isOnBoth = other && (other->PaveBlocksOn().Contains(piece) || other->PaveBlocksIn().Contains(piece));
      if (!isOnBoth && isFar(piece)) continue;
      int start, end;
      piece->Indices(start, end);
      pieces.Add(piece);
      vertices.Add(start);
      vertices.Add(end);
      if (!isOnBoth) continue;
      piecesOnBoth.Add(piece);
      onBoth.Add(start);
      onBoth.Add(end);
    }
  };
  addAll(a.PaveBlocksOn(), &b);
  addAll(a.PaveBlocksIn(), &b);
  addAll(b.PaveBlocksOn(), nullptr);
  addAll(b.PaveBlocksIn(), nullptr);
  for (const TColStd_MapOfInteger* on : {&a.VerticesOn(), &a.VerticesIn()}) {
    for (TColStd_MapIteratorOfMapOfInteger vertex(*on); vertex.More(); vertex.Next()) {
      if (!b.VerticesOn().Contains(vertex.Value()) && !b.VerticesIn().Contains(vertex.Value())) continue;
      vertices.Add(vertex.Value());
      onBoth.Add(vertex.Value());
    }
  }
}
