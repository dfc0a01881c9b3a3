/*
 * Moves a solid's faces by letting the kernel cut space along the moved faces and then choosing
 * among the cells. Cells::Make has the volume maker build cells from what MakeMovedFaces gives and
 * puts sample points of each cell to Belongs, which weighs the swept space against the old solid.
 * Join merges the kept cells and traces their faces back to the body, and IsComplete tests the
 * result near the old faces. A large body for which this fails is tried once more as a shrunk
 * copy.
 */
#include "zo/offset/cells/MoveByCells.h"

#include <BOPAlgo_MakerVolume.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Builder.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Trsf.hxx>
#include <numeric>

#include "zo/body/Inside.h"
#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/names/Naming.h"
#include "zo/offset/FindPoint.h"
#include "zo/offset/cells/UnitePieces.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\MoveByCells"};

// Counts on the faces of a lump standing in one run, from the first face of its first shell to the
// last of its last one.
IndexRange FacesOf(const Topology& body, std::uint32_t lump) {
  const IndexRange shells = body.Lumps()[lump].shells;
  const std::uint32_t first = body.Shells()[shells.first].faces.first;
  return {first, body.Shells()[shells.End() - 1].faces.End() - first};
}

TopoDS_Shape SolidOf(const Topology& body, std::uint32_t lump) {
  TopExp_Explorer solid(body.Kernel().shape, TopAbs_SOLID);
  for (; lump > 0; --lump) solid.Next();
  return solid.Current();
}

double SizeOf(const TopoDS_Shape& shape) {
  Bnd_Box box;
  BRepBndLib::Add(shape, box);
  return box.SquareExtent();
}

// Half way from a face of a cell to the next one, or so far behind it
bool FindPointBehind(const TopoDS_Face& face, IntCurvesFace_ShapeIntersector& walls, gp_Pnt& point,
                     double most = 1e99) {
  gp_Vec out;
  if (!FindPoint(face, point, out)) return false;
  // Starting 1e-5 along the ray keeps it from hitting the face it leaves.
  walls.Perform(gp_Lin(point, -out), 1e-5, 1e10);
  double next = 1e100;
  for (int i = 1; i <= walls.NbPnt(); ++i) next = std::min(next, walls.WParameter(i));
  // With the next wall 6 behind, the point goes 3 back, or 2 if that is the most allowed. When
  // nothing was hit it is moved far away, so callers must drop it on false.
  point.Translate(out * -std::min(next / 2, most));
  return next < 1e99;
}

// The kernel takes the axes of two round faces for one only as long as they differ by no more than the last digits of
// small numbers. A power of two changes no digit.
double ScaleFor(const Topology& body) {
  constexpr double kSmall = 32;
  const BBox box = BoxOf(body);
  // A farthest coordinate of 100 gives 50, then 25, so the scale is 0.25. Within 32 it stays
  // exactly 1, which MoveByCells takes as no need to shrink.
  double farthest = 0, scale = 1;
  for (const WrgPoint3d& corner : {box.Min(), box.Max()}) {
    for (const double at : {corner.x, corner.y, corner.z}) farthest = std::max(farthest, std::abs(at));
  }
  while (farthest * scale > kSmall) scale /= 2;
  return scale;
}

// Good for one run of Make, as tools, kept cells and the maker's history pile up in the members.
// The body is held by reference and has to outlive it.
class Cells {
 public:
  Cells(const Topology& body, std::uint32_t lump, std::span<const double> distances)
      : body_(body), swept_(body, FacesOf(body, lump), distances), before_(SolidOf(body, lump)) {}

  HWxResult Make(MovedSolid& moved) {
    HWX_TRY(MakeMovedFaces(body_, swept_, tools_));
    TopTools_ListOfShape tools;
    for (const MovedFace& tool : tools_) tools.Append(tool.face);
    if (tools.IsEmpty()) return Fail(E_InvalidResult, 86);
    if (tools.Size() == 1) {  // a ball or a ring, which needs no other face
      moved = {SolidWithin(tools_), tools_};
      return IsComplete(moved.shape) ? HWxResult() : Fail(E_InvalidResult, 87);
    }
    maker_.SetArguments(tools);
    // Faces that end inside a cell without parting it would otherwise be added to that cell, and
    // Ask and Join would go through them too.
    maker_.SetAvoidInternalShapes(true);
    maker_.Perform();
    if (maker_.HasErrors()) return Fail(E_KernelFailed, 90);
    for (TopExp_Explorer cell(maker_.Shape(), TopAbs_SOLID); cell.More(); cell.Next()) {
      bool belongs = false;
      HWX_TRY(Ask(cell.Current(), belongs));
      if (belongs) kept_.push_back(cell.Current());
    }
    if (kept_.empty()) return Fail(E_InvalidResult, 96);
    HWX_TRY(Join(moved));
    return IsComplete(moved.shape) ? HWxResult() : Fail(E_InvalidResult, 98);
  }

 private:
  // A point that a face passed over has changed sides, so the old solid has no say there;
  // elsewhere it decides alone.
  bool Belongs(const gp_Pnt& point) {
    if (swept_.Holds(point)) return swept_.Grows();
    return before_(point);
  }

  // Some points near its largest faces tell. When they disagree, a face is missing between them.
  HWxResult Ask(const TopoDS_Shape& cell, bool& belongs) {
    std::vector<std::pair<double, TopoDS_Face>> faces;
    for (TopExp_Explorer face(cell, TopAbs_FACE); face.More(); face.Next()) {
      faces.emplace_back(-SizeOf(face.Current()), TopoDS::Face(face.Current()));
    }
    std::ranges::stable_sort(faces, {}, &std::pair<double, TopoDS_Face>::first);
    IntCurvesFace_ShapeIntersector walls;
    walls.Load(cell, 1e-7);
    constexpr int kEnough = 4;
    int asked = 0, in = 0;
    for (const auto& [size, face] : faces) {
      gp_Pnt point;
      if (asked == kEnough || !FindPointBehind(face, walls, point)) continue;
      ++asked;
      in += Belongs(point);
    }
    // Three of four in means that the cell spans both sides of a missing face. A cell that gave no
    // point has none in, and is left out.
    if (in != 0 && in != asked) return Fail(E_InvalidResult, 126);
    belongs = in > 0;
    // A kept cell when growing, or a dropped one when shrinking, is done. The others are expected
    // to hold no swept space, and are looked at more closely.
    if (belongs == swept_.Grows()) return {};
    constexpr std::size_t kMost = 48;  // close to other faces, a part of the cell may be meant to stand apart
    // Steps so that no more than 48 faces are asked: 95 go by twos, which makes 48, and 96 by
    // threes, which makes 32.
    for (std::size_t i = 0; i < faces.size(); i += 1 + faces.size() / kMost) {
      gp_Pnt point;
      if (!FindPointBehind(faces[i].second, walls, point, swept_.Farthest() / 2)) continue;
      if (Belongs(point) != belongs && IsPassed(point)) return Fail(E_InvalidResult, 127);
    }
    return {};
  }

  // Whether a point is surely passed over: it is nearer to a face than that moves.
  bool IsPassed(const gp_Pnt& point) const {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
    for (std::uint32_t face = swept_.Faces().first; face < swept_.Faces().End(); ++face) {
      // Short of the full way by 2 percent, so that points at the very border of the swept space
      // do not count. A face that stays gives 0 and passes nothing.
      const double way = 0.98 * std::abs(swept_.DistanceOf(face));
      // Cheap, and enough to rule a face out: it is no nearer than the endless surface it lies in.
      if (std::abs(swept_.SurfaceOf(face).HeightOf(point)) > way) continue;
      if (BRepExtrema_DistShapeShape(vertex, body_.Kernel().faces[face]).Value() < way) return true;
    }
    return false;
  }

  // Cells with a common face are one lump, and that face goes.
  HWxResult Join(MovedSolid& moved) {
    NCollection_DataMap<TopoDS_Shape, std::size_t, TopTools_ShapeMapHasher> cells;
    TopTools_MapOfShape between;
    std::vector<std::size_t> lumps(kept_.size());
    std::iota(lumps.begin(), lumps.end(), 0);
    for (std::size_t i = 0; i < kept_.size(); ++i) {
      for (TopExp_Explorer face(kept_[i], TopAbs_FACE); face.More(); face.Next()) {
        if (const std::size_t* other = cells.Seek(face.Current())) {
          between.Add(face.Current());
          // Copies, since replace writes over the very elements they come from. With cells 0, 1
          // and 2 in a row, the lumps go from 0 1 2 to 1 1 2 and then to 2 2 2.
          const std::size_t before = lumps[*other], now = lumps[i];
          std::ranges::replace(lumps, before, now);
        } else {
          cells.Bind(face.Current(), i);
        }
      }
    }
    const Sources sources = FindSources();
    BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    for (std::size_t lump = 0; lump < kept_.size(); ++lump) {
      std::vector<MovedFace> border;
      for (std::size_t i = 0; i < kept_.size(); ++i) {
        for (TopExp_Explorer face(kept_[i], TopAbs_FACE); lumps[i] == lump && face.More(); face.Next()) {
          if (!between.Contains(face.Current())) border.push_back(Trace(TopoDS::Face(face.Current()), sources));
        }
      }
      if (border.empty()) continue;
      HWX_TRY(UnitePieces(border));
      builder.Add(all, SolidWithin(border));
      std::ranges::copy_if(border, std::back_inserter(moved.faces),
                           [](const MovedFace& face) { return face.source != kNoIndex; });
    }
    moved.shape = all;
    return {};
  }

  using Sources = NCollection_DataMap<TopoDS_Shape, std::vector<const MovedFace*>, TopTools_ShapeMapHasher>;

  Sources FindSources() {
    Sources sources;
    for (const MovedFace& tool : tools_) {
      // The maker reports nothing for a face it left as it was; that one then stands for itself.
      // The pointers stored below go into tools_, which must not change while they are in use.
      TopTools_ListOfShape pieces = maker_.Modified(tool.face);
      if (pieces.IsEmpty()) pieces.Append(tool.face);
      for (const TopoDS_Shape& piece : pieces) {
        if (!sources.IsBound(piece)) sources.Bind(piece, {});
        sources(piece).push_back(&tool);
      }
    }
    return sources;
  }

  // Faces that came to lie in one surface share their pieces. The nearest one that looks the same way counts.
  MovedFace Trace(const TopoDS_Face& piece, const Sources& sources) const {
    MovedFace traced{piece};
    gp_Pnt point;
    gp_Vec out;
    const std::vector<const MovedFace*>* all = sources.Seek(piece);
    if (!all || !FindPoint(piece, point, out)) return traced;
    double least = 1e100;
    for (const MovedFace* source : *all) {
      const bool isFace = source->kind == EntityKind::Face;
      const bool isTurned = isFace && swept_.SurfaceOf(source->source).UpAt(point).Dot(out) < 0;
      // Faces that look the same way rank by distance, then come the closings of edges at 1e10,
      // then turned faces from 1e20 on. So a turned face 0.1 away loses to an unturned one 5 away.
      double distance = isFace ? 0 : 1e10;
      if (isFace && all->size() > 1) {
        const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(point);
        distance = BRepExtrema_DistShapeShape(vertex, body_.Kernel().faces[source->source]).Value();
      }
      if (isTurned) distance += 1e20;
      if (distance < least) least = distance, traced = {piece, source->kind, source->source, isTurned};
    }
    return traced;
  }

  static TopoDS_Solid SolidWithin(const std::vector<MovedFace>& border) {
    BRep_Builder builder;
    TopoDS_Compound faces;
    builder.MakeCompound(faces);
    for (const MovedFace& piece : border) builder.Add(faces, piece.face);
    std::vector<TopoDS_Shell> shells = ShellsOf(faces);
    std::ranges::sort(shells, std::greater(), SizeOf);  // the others are voids
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    for (TopoDS_Shell& shell : shells) {
      shell.Closed(true);
      builder.Add(solid, shell);
    }
    return solid;
  }

  // Whether the moved faces are where they are due. Those of a large cell may have been far from all points asked.
  bool IsComplete(const TopoDS_Shape& made) {
    Inside after(made);
    // With a farthest move of 10, a face moved by 3 is tested at 2.9 and 3.1.
    const double near = 1e-2 * swept_.Farthest();
    for (std::uint32_t face = swept_.Faces().first; face < swept_.Faces().End(); ++face) {
      gp_Pnt point;
      gp_Vec out;
      if (!FindPoint(body_.Kernel().faces[face], point, out)) continue;
      for (const double off : {-near, near}) {
        const gp_Pnt beside = point.Translated(out * (swept_.DistanceOf(face) + off));
        // Asks for agreement with Belongs rather than for one point in and one out, since the face
        // may have vanished or been run over by others.
        if (after(beside) != Belongs(beside)) return false;
      }
    }
    return true;
  }

  const Topology& body_;
  SweptSpace swept_;
  Inside before_;
  std::vector<MovedFace> tools_;
  BOPAlgo_MakerVolume maker_;
  std::vector<TopoDS_Shape> kept_;
};

}  // namespace

bool HasOnlyPlainFaces(const Topology& body, std::uint32_t lump) {
  const IndexRange faces = FacesOf(body, lump);
  const std::span all(body.Kernel().faces);
  return std::ranges::all_of(all.subspan(faces.first, faces.count),
                             [](const TopoDS_Face& face) { return PlainSurface::Of(face).has_value(); });
}

HWxResult MoveByCells(const Topology& body, std::uint32_t lump, std::span<const double> distances, MovedSolid& moved) {
  const auto move = [&] { return Cells(body, lump, distances).Make(moved); };
  const double scale = ScaleFor(body);
  if (scale == 1) return KernelCall(move);
  if (Attempt(move)) return {};
  return KernelCall([&]() -> HWxResult {
    gp_Trsf shrink;
    shrink.SetScaleFactor(scale);
    TopologyPtr small;
    // Lump number, distances and sources are used for both bodies alike, so this counts on the
    // copy keeping the order of lumps and faces.
    HWX_TRY(Reshaped(
        body, [&](const TopoDS_Shape& shape) { return BRepBuilderAPI_Transform(shape, shrink, true).Shape(); }, small));
    std::vector<double> ways(distances.begin(), distances.end());
    // Distances are lengths: at a scale of 0.25, a move of 8 becomes 2.
    for (double& way : ways) way *= scale;
    // The failed run may have left faces behind, and Join appends.
    moved = {};
    HWX_TRY(Cells(*small, lump, ways).Make(moved));
    BRepBuilderAPI_Transform grow(moved.shape, shrink.Inverted(), true);
    // Taken from the same transform as the shape, so that the listed faces stay faces of it.
    for (MovedFace& face : moved.faces) face.face = TopoDS::Face(grow.ModifiedShape(face.face));
    moved.shape = grow.Shape();
    return {};
  });
}

}  // namespace zox
