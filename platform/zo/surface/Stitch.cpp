/*
 * Sews sheets into shells, makes solids of the closed ones unless the result should stay a sheet,
 * and finds free edges that nearly meet. Stitch does the joining and hands over its result only
 * once each sheet is seen to have left something in it. CloseToSolid runs it as a trial and keeps
 * just the verdict. FindOpenPairs works on a body that is already stitched and suggests which of
 * its free edges belong together.
 */
#include "zo/surface/Stitch.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/Measure.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {
constexpr HWxSource Fail{"zo\\Stitch"};
constexpr std::uint32_t E_Crossing = 0xE00D01C6;

// Box and length are worked out once, since each free edge is compared with all the others.
struct FreeEdge {
  FreeEdge(const TopoDS_Edge& itsEdge, EntityName itsId) : edge(itsEdge), id(itsId) {
    BRepBndLib::Add(edge, box);
    length = GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge));
  }

  // How far the points of the edge are from another one, at most.
  double FarthestFrom(const TopoDS_Edge& other) const {
    const BRepAdaptor_Curve curve(edge);
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    double farthest = 0;
    for (int i = 0; i < 5; ++i) {
      const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(curve.Value(first + (last - first) * i / 4));
      const BRepExtrema_DistShapeShape nearest(point, other);
      // A distance that can't be found counts as the whole length. Pairs are allowed a quarter of
      // the shorter length at most, so this direction then can't make one.
      if (!nearest.IsDone()) return length;
      farthest = std::max(farthest, nearest.Value());
    }
    return farthest;
  }

  TopoDS_Edge edge;
  EntityName id;
  Bnd_Box box;
  double length = 0;
};

// Makes solids of closed shells. One that lies in another is the border of a void.
HWxResult Enclose(const std::vector<TopoDS_Shell>& shells, TopoDS_Compound& all) {
  struct Closed {
    explicit Closed(const TopoDS_Shell& itsShell) : shell(itsShell) {
      BRep_Builder().MakeSolid(solid);
      BRep_Builder().Add(solid, shell);
      BRepLib::OrientClosedSolid(solid);
      // Orienting the solid may have reversed the shell inside it, so the shell is read back to
      // get the side that faces outwards.
      shell = TopoDS::Shell(TopoDS_Iterator(solid).Value());
      BRepBndLib::Add(solid, box);
    }
    bool Holds(const Closed& other) const {
      // One corner stands for the whole shell. That is enough only because Enclose has already
      // refused shells that touch or cross, so this one lies wholly inside or wholly outside.
      const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(other.shell, TopAbs_VERTEX).Current()));
      return BRepClass3d_SolidClassifier(solid, point, 1e-7).State() == TopAbs_IN;
    }

    TopoDS_Shell shell;
    TopoDS_Solid solid;
    Bnd_Box box;
    std::vector<std::size_t> around;  // the others in which it lies
  };
  std::vector<Closed> closed(shells.begin(), shells.end());
  for (std::size_t i = 0; i < closed.size(); ++i) {
    for (std::size_t j = 0; j < i; ++j) {
      if (closed[i].box.IsOut(closed[j].box)) continue;
      // Measures between shells, not solids: one that lies inside another without touching it has
      // a distance above 0 and passes.
      if (BRepExtrema_DistShapeShape(closed[i].shell, closed[j].shell).Value() < 1e-7) return Fail(E_Crossing, 78);
      if (closed[i].Holds(closed[j])) closed[j].around.push_back(i);
      if (closed[j].Holds(closed[i])) closed[i].around.push_back(j);
    }
  }
  BRep_Builder builder;
  for (const Closed& outer : closed) {
    // An even depth means material, an odd one a void. Of three shells one inside the other, with
    // depths 0, 1 and 2, the first becomes a solid with the second as its void, and the third a
    // solid of its own.
    if (outer.around.size() % 2 != 0) continue;
    TopoDS_Solid solid;
    builder.MakeSolid(solid);
    builder.Add(solid, outer.shell);
    for (const Closed& inner : closed) {
      // Only shells exactly one level deeper border this solid; those further in belong to solids
      // of their own. They go in reversed, since the material lies outside them.
      const bool isNext = inner.around.size() == outer.around.size() + 1;
      const bool isWithin = std::ranges::find(inner.around, &outer - closed.data()) != inner.around.end();
      if (isNext && isWithin) builder.Add(solid, inner.shell.Reversed());
    }
    builder.Add(all, solid);
  }
  return {};
}
}  // namespace

HWxResult Stitch(FeatureName feature, std::span<const TopologyPtr> sheets, double tolerance, bool staysSheet,
                 TopologyPtr& stitched) {
  // Solids side by side would become one shell with a volume below zero.
  const auto isSheet = [](const TopologyPtr& sheet) {
    return sheet && !sheet->Faces().empty() && !TopExp_Explorer(sheet->Kernel().shape, TopAbs_SOLID).More();
  };
  // Written as a negation so that a tolerance that is not a number is refused as well.
  if (sheets.empty() || !std::ranges::all_of(sheets, isSheet) || !(tolerance > 0)) return Fail(E_BadInput, 27);
  return KernelCall([&]() -> HWxResult {
    const std::vector<TopologyPtr> bodies = WithDistinctNames(feature, *sheets.front(), sheets.subspan(1));
    BRepBuilderAPI_Sewing sewing(tolerance);
    sewing.Add(sheets.front()->Kernel().shape);
    for (const TopologyPtr& sheet : bodies) sewing.Add(sheet->Kernel().shape);
    sewing.Perform();
    if (sewing.SewedShape().IsNull()) return Fail(E_KernelFailed, 34);

    BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    std::vector<TopoDS_Shell> closed;
    for (const TopoDS_Shell& shell : ShellsOf(sewing.SewedShape())) {
      const bool isClosed = BRep_Tool::IsClosed(shell);
      if (isClosed) closed.push_back(shell);
      // A closed shell goes in as it is only if the result stays a sheet. Otherwise it comes in
      // below as part of a solid, and adding it here too would double it.
      if (!isClosed || staysSheet) builder.Add(all, shell);
    }
    TopoDS_Compound solids;
    builder.MakeCompound(solids);
    HWX_TRY(Enclose(closed, solids));  // also those of a surface must not cross
    for (TopoDS_Iterator solid(solids); solid.More() && !staysSheet; solid.Next()) builder.Add(all, solid.Value());
    Naming naming(feature);
    const auto image = [&](const TopoDS_Shape& face) {
      return sewing.IsModifiedSubShape(face) ? sewing.ModifiedSubShape(face) : face;
    };
    naming.FollowImages(*sheets.front(), image);
    for (const TopologyPtr& sheet : bodies) naming.FollowImages(*sheet, image);
    TopologyPtr made;
    HWX_TRY(naming.Publish(all, made));
    // Sewing drops what is smaller than its tolerance.
    const auto isThere = [&](const Face& face) { return made->Find(EntityKind::Face, face.name) != kNoIndex; };
    // A sheet is lost only when none of its faces is left under its name; losing some of them is
    // accepted.
    const auto isLost = [&](const TopologyPtr& sheet) { return std::ranges::none_of(sheet->Faces(), isThere); };
    if (isLost(sheets.front()) || std::ranges::any_of(bodies, isLost)) return Fail(E_InvalidResult, 88);
    stitched = std::move(made);
    return {};
  });
}

// Any error counts as a no, and so does a result that isn't a solid or has no volume above 0.
bool CloseToSolid(std::span<const TopologyPtr> sheets, double tolerance) {
  TopologyPtr stitched;
  Measures measures;
  return Attempt([&] { return Stitch(1, sheets, tolerance, false, stitched); }) && stitched->IsSolid() &&
         Attempt([&] { return Measure(*stitched, measures); }) && measures.volume > 0;
}

HWxResult FindOpenPairs(const Topology& stitched, std::vector<OpenPair>& pairs) {
  return KernelCall([&]() -> HWxResult {
    std::vector<FreeEdge> free;
    for (std::size_t i = 0; i < stitched.Edges().size(); ++i) {
      const Edge& edge = stitched.Edges()[i];
      const bool isFree = edge.coedge != kNoIndex && stitched.Coedges()[edge.coedge].partner == kNoIndex;
      if (isFree) free.emplace_back(stitched.Kernel().edges[i], edge.name);
    }
    std::vector<OpenPair> found;
    for (std::size_t i = 0; i < free.size(); ++i) {
      for (std::size_t j = i + 1; j < free.size(); ++j) {
        // Edges are compared within a part of their length, or the rim of an open box would make pairs.
        const double limit = std::min(free[i].length, free[j].length) / 4;
        // The boxes rule out most distant pairs before the costly distances are computed. Lengths
        // of 10 and 8 give a limit of 2.
        if (free[i].box.Distance(free[j].box) > limit) continue;
        // The smaller of both directions counts, so a short edge beside part of a longer one is
        // judged by its own points and not by the far end of the other.
        const double gap = std::min(free[i].FarthestFrom(free[j].edge), free[j].FarthestFrom(free[i].edge));
        if (gap <= limit) found.push_back({free[i].id, free[j].id, gap});
      }
    }
    std::ranges::stable_sort(found, {}, &OpenPair::gap);
    std::vector<OpenPair> chosen;
    const auto isTaken = [&](EntityName name) {
      return std::ranges::any_of(chosen,
                                 [name](const OpenPair& pair) { return pair.first == name || pair.second == name; });
    };
    for (const OpenPair& pair : found) {
      // Takes the smallest gaps first and uses each edge once. Gaps of 0.1 for A and B, 0.2 for B
      // and C, and 0.3 for C and D give the first and the last pair, as B is taken by then.
      if (!isTaken(pair.first) && !isTaken(pair.second)) chosen.push_back(pair);
    }
    pairs = std::move(chosen);
    return {};
  });
}

}  // namespace zox
