/*
 * Cuts a body with the kernel's splitter and sorts what comes out. Pieces of a solid are put in
 * front or behind by Sides; faces of a sheet are first joined into parts across the edges that
 * aren't cuts, and a part takes its side from a face next to a cut. The splitter has to run before
 * pieces, sides or names are asked for, as these read its shape and history. Split, SplitFaces and
 * DivideSheet build their results in local variables and hand them over last, so a failure on the
 * way leaves the caller's untouched.
 */
#include "zo/cut/Split.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepOffsetAPI_NormalProjection.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <IntTools_Context.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <array>
#include <numeric>
#include <vector>

#include "zo/body/EdgeFrame.h"
#include "zo/cut/Sides.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Split"};

HWxResult Build(BRepAlgoAPI_Splitter& splitter) {
  // The arguments are shapes that existing bodies still hold, so the kernel must not change them
  // in place.
  splitter.SetNonDestructive(true);
  splitter.SetCheckInverted(false);  // bodies never are
  splitter.Build();
  return splitter.IsDone() && !splitter.HasErrors() ? HWxResult() : Fail(E_KernelFailed, 45);
}

// The body is the argument and the tools only cut: the splitter's result has pieces of the body,
// none of the tools' own.
HWxResult Run(BRepAlgoAPI_Splitter& splitter, const Topology& body, const TopTools_ListOfShape& tools) {
  TopTools_ListOfShape arguments;
  arguments.Append(body.Kernel().shape);
  splitter.SetArguments(arguments);
  splitter.SetTools(tools);
  return Build(splitter);
}

TopTools_ListOfShape ListOf(const TopoDS_Shape& shape) {
  TopTools_ListOfShape list;
  list.Append(shape);
  return list;
}

// The parts into which a tool divides a sheet: pieces of faces that hang together otherwise than across the tool.
class SheetParts {
 public:
  // Starts with each face as a part of its own and joins two parts across an edge that is no cut.
  // The vectors must have their size before the loop, because IsCut also writes side_.
  SheetParts(const TopoDS_Shape& pieces, const Topology& tool) : tool_(tool) {
    TopExp::MapShapes(pieces, TopAbs_FACE, faces_);
    group_.resize(static_cast<std::size_t>(faces_.Extent()));
    side_.resize(group_.size());
    std::iota(group_.begin(), group_.end(), 0);
    TopTools_IndexedDataMapOfShapeListOfShape edges;
    TopExp::MapShapesAndAncestors(pieces, TopAbs_EDGE, TopAbs_FACE, edges);
    for (int i = 1; i <= edges.Extent(); ++i) {
      const TopTools_ListOfShape& beside = edges(i);
      // An edge with a single face is a border and joins nothing; a degenerated one has no course
      // along which the tool could be measured.
      if (beside.Extent() < 2 || BRep_Tool::Degenerated(TopoDS::Edge(edges.FindKey(i)))) continue;
      if (!IsCut(edges.FindKey(i), beside)) Join(IndexOf(beside.First()), IndexOf(beside.Last()));
    }
  }

  // The map counts from 1 and the vectors from 0. A face that isn't in the map gives index 0,
  // which would wrap around here, so only faces of these pieces may be asked for.
  std::size_t IndexOf(const TopoDS_Shape& face) const { return static_cast<std::size_t>(faces_.FindIndex(face)) - 1; }
  std::size_t Count() {
    std::size_t count = 0;
    // Each part has exactly one face that is its own root: group_ {1, 1, 2} has the roots 1 and 2,
    // so two parts.
    for (std::size_t i = 0; i < group_.size(); ++i) count += Root(i) == i;
    return count;
  }
  // The part next to the point, on its side of the tool
  std::size_t At(const SheetRegion& region) {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(gp_Pnt(region.point.x, region.point.y, region.point.z));
    std::size_t nearest = kNoIndex;
    double least = 1e100;
    for (std::size_t i = 0; i < group_.size(); ++i) {
      // A region with a side skips the parts on the other one and also those without a side. With
      // ESide::Any the distance alone decides.
      if (region.side != ESide::Any && SideOf(i) != region.side) continue;
      const double distance = BRepExtrema_DistShapeShape(vertex, faces_(static_cast<int>(i) + 1)).Value();
      if (distance < least) nearest = i, least = distance;
    }
    // Stays kNoIndex when no part is on the wanted side; callers have to check for that. Otherwise
    // the root stands for the part, as it does in Of and Without.
    return nearest == kNoIndex ? nearest : Root(nearest);
  }
  std::size_t Of(std::size_t face) { return Root(face); }
  ESide SideOf(std::size_t face) {
    // Only faces next to a cut have a side of their own, so the whole part is searched for one.
    // With side_ {Any, Any, Front} and all three faces in one part, face 0 is in front. A part
    // that no cut borders gives Any.
    for (std::size_t i = 0; i < group_.size(); ++i) {
      if (side_[i] != ESide::Any && Root(i) == Root(face)) return side_[i];
    }
    return ESide::Any;
  }
  // The faces of all parts but these
  TopoDS_Compound Without(const std::vector<std::size_t>& removed) {
    BRep_Builder builder;
    TopoDS_Compound rest;
    builder.MakeCompound(rest);
    for (std::size_t i = 0; i < group_.size(); ++i) {
      // Compares roots, so the list must come from At or Of; the index of just some face of a part
      // would remove nothing. A root given twice does no harm.
      if (std::ranges::find(removed, Root(i)) == removed.end()) builder.Add(rest, faces_(static_cast<int>(i) + 1));
    }
    return rest;
  }

 private:
  // Follows the links up to the face that points to itself, and shortens the way for the next call
  // by letting each visited face skip one link. With group_ {1, 2, 3, 3}, face 0 goes to 2 and
  // then to 3, and its link is 2 afterwards.
  std::size_t Root(std::size_t i) {
    while (group_[i] != i) i = group_[i] = group_[group_[i]];
    return i;
  }
  // The root of b stands for both parts from now on, so a root is lasting only once the
  // constructor is through. Joining a part with itself changes nothing.
  void Join(std::size_t a, std::size_t b) { group_[Root(a)] = Root(b); }

  // Whether an edge lies on the tool, and its two faces on different sides of that. An edge that the tool only touches
  // divides nothing.
  bool IsCut(const TopoDS_Shape& edge, const TopTools_ListOfShape& beside) {
    std::array<double, 2> heights{};
    // All three points have to be near some face of the tool, not necessarily the same one, so
    // that an edge may run across several. The middle comes last, since heights are only worth
    // measuring when the others are on the tool.
    for (const double share : {0.2, 0.9, 0.5}) {
      bool isOn = false;
      for (const TopoDS_Face& face : tool_.Kernel().faces) {
        const gp_Pnt point = EdgeFrame(TopoDS::Edge(edge), TopoDS::Face(beside.First()), share).point;
        if (BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point), face).Value() > 1e-5) continue;
        isOn = true;
        if (share == 0.5) heights = {Height(edge, beside.First(), face), Height(edge, beside.Last(), face)};
        break;
      }
      if (!isOn) return false;
    }
    const bool isSeam = beside.First().IsSame(beside.Last());
    // One face must set out to the front and the other to the back. Heights 0.7 and -0.7 are a
    // cut; 0.7 and 0.3 only touch from the front; with 0.7 and 0 one face lies in the tool. A seam
    // has the same face on both sides and divides nothing.
    if (isSeam || std::min(heights[0], heights[1]) > -1e-6 || std::max(heights[0], heights[1]) < 1e-6) return false;
    side_[IndexOf(beside.First())] = heights[0] > 0 ? ESide::Front : ESide::Back;
    side_[IndexOf(beside.Last())] = heights[1] > 0 ? ESide::Front : ESide::Back;
    return true;
  }
  // How steeply a face sets out from its edge to the front of the tool; 0 for a face that lies in the tool.
  static double Height(const TopoDS_Shape& edge, const TopoDS_Shape& face, const TopoDS_Face& tool) {
    for (TopExp_Explorer own(face, TopAbs_EDGE); own.More(); own.Next()) {
      // An edge may run the other way in each of its faces. The one found in the face itself has
      // the orientation that belongs to it, which the one from the map may not.
      if (!own.Current().IsSame(edge)) continue;
      const EdgeFrame frame(TopoDS::Edge(own.Current()), TopoDS::Face(face), 0.5);
      double u, v;
      GeomAPI_ProjectPointOnSurf(frame.point, BRep_Tool::Surface(tool)).LowerDistanceParameters(u, v);
      gp_Pnt same;
      gp_Vec normal;
      BRepGProp_Face(tool).Normal(u, v, same, normal);
      // The normal follows the orientation of the tool's face, so turning the tool over swaps
      // front and back.
      return -frame.out.Dot(normal.Normalized());
    }
    // Without the edge there is no direction; IsCut takes 0 as neither side.
    return 0;
  }

  const Topology& tool_;
  // Has the same indices as group_. It is Any for faces that no cut borders; SideOf finds the side
  // of their part.
  std::vector<ESide> side_;  // of the faces next to a cut
  TopTools_IndexedMapOfShape faces_;
  // The link of each face towards the root of its part; a root links to itself.
  std::vector<std::size_t> group_;
};

TopoDS_Compound Sheets(const TopoDS_Shape& faces) {
  BRep_Builder builder;
  TopoDS_Compound shells;
  builder.MakeCompound(shells);
  for (const TopoDS_Shell& shell : ShellsOf(faces)) builder.Add(shells, shell);
  return shells;
}

// Sorts the pieces of a sheet into those in front of a tool and those behind it.
void SortFaces(const TopoDS_Shape& pieces, const Topology& tool, const Sides& sides,
               std::array<TopoDS_Compound, 2>& parts) {
  BRep_Builder builder;
  SheetParts sheets(pieces, tool);
  for (TopExp_Explorer face(pieces, TopAbs_FACE); face.More(); face.Next()) {
    const ESide side = sheets.SideOf(sheets.IndexOf(face.Current()));
    // A part without any cut edge, such as one that lies apart from the tool, can't know its side
    // from its neighbours. Only then is it measured by Sides, which accepts a single face as well.
    const bool isFront = side == ESide::Any ? sides.IsInFront(face.Current()) : side == ESide::Front;
    builder.Add(parts[isFront ? 0 : 1], face.Current());
  }
  // Until here the parts hold loose faces; now each gets shells made of them.
  for (TopoDS_Compound& part : parts) part = Sheets(part);
}

// Divides all faces of a body by the faces of a tool. Of a solid only the skin is cut.
HWxResult DivideAll(const Topology& body, const Topology& tool, BRepAlgoAPI_Splitter& splitter, TopoDS_Shape& divided) {
  BRep_Builder builder;
  TopoDS_Compound skin, whole;
  builder.MakeCompound(skin);
  // The faces go in loose, without their solid, so that the tool can't divide the volume and no
  // walls come up inside. The solids are put together again below from the pieces.
  for (const TopoDS_Face& face : body.Kernel().faces) builder.Add(skin, face);
  splitter.SetArguments(ListOf(skin));
  splitter.SetTools(ListOf(tool.Kernel().shape));
  HWX_TRY(Build(splitter));

  const Handle(IntTools_Context) context = new IntTools_Context;
  const auto addPieces = [&](const TopoDS_Shape& face, TopoDS_Shell& shell) {
    TopTools_ListOfShape pieces = splitter.Modified(face);
    // Modified is empty for a face that wasn't cut, and that face still belongs to the shell.
    if (pieces.IsEmpty()) builder.Add(shell, face);
    for (const TopoDS_Shape& piece : pieces) {
      // The splitter may give a piece the opposite orientation of its face. Left so, the shell
      // would have faces that look inwards among others that look outwards.
      const bool isTurned = BOPTools_AlgoTools::IsSplitToReverse(piece, face, context);
      builder.Add(shell, isTurned ? piece.Reversed() : piece);
    }
  };
  // The target is passed by value, but a copied shape refers to the same content, so what is added
  // here reaches the caller's solid or compound.
  const auto addShells = [&](const TopoDS_Shape& from, TopAbs_ShapeEnum outside, TopoDS_Shape to) {
    for (TopExp_Explorer shell(from, TopAbs_SHELL, outside); shell.More(); shell.Next()) {
      TopoDS_Shell made;
      builder.MakeShell(made);
      for (TopExp_Explorer face(shell.Current(), TopAbs_FACE); face.More(); face.Next())
        addPieces(face.Current(), made);
      // Can only be told when all faces are in, as it depends on how they share their edges.
      made.Closed(BRep_Tool::IsClosed(made));
      builder.Add(to, made);
    }
  };
  builder.MakeCompound(whole);
  for (TopExp_Explorer solid(body.Kernel().shape, TopAbs_SOLID); solid.More(); solid.Next()) {
    TopoDS_Solid made;
    builder.MakeSolid(made);
    addShells(solid.Current(), TopAbs_SHAPE, made);
    builder.Add(whole, made);
  }
  // Shells in solids are done already. Avoiding solids leaves the free ones, which are all there
  // is in a sheet.
  addShells(body.Kernel().shape, TopAbs_SOLID, whole);
  divided = whole;
  return {};
}

// Finds the edges along which a tool divides faces. Those of a wire are moved onto the faces that they lie next to.
TopoDS_Shape CutsInto(const TopoDS_Shape& faces, const Topology& tool) {
  if (tool.IsWire()) {
    BRepOffsetAPI_NormalProjection projection(faces);
    for (const TopoDS_Edge& edge : tool.Kernel().edges) projection.Add(edge);
    // Leaves out what lies farther than this from the wire, such as its projection on the opposite
    // side of a body. So the wire has to lie on the faces already.
    projection.SetMaxDistance(1e-3);
    projection.SetLimit(true);
    projection.Build();
    return projection.Projection();
  }
  // The last argument puts off the computation, since the options below only count when set before
  // Build.
  BRepAlgoAPI_Section section(faces, tool.Kernel().shape, false);
  section.SetNonDestructive(true);
  section.Approximation(true);
  section.ComputePCurveOn1(true);
  section.Build();
  return section.Shape();
}

}  // namespace

HWxResult Split(FeatureName feature, const Topology& body, const Topology& tool, TopologyPtr* front,
                TopologyPtr* back) {
  if (body.Faces().empty() || tool.Faces().empty()) return Fail(E_BadInput, 152);
  return KernelCall([&]() -> HWxResult {
    BRepAlgoAPI_Splitter splitter;
    HWX_TRY(Run(splitter, body, ListOf(tool.Kernel().shape)));
    // Reads the pieces of the tool's faces from the splitter, so it has to come after the run.
    const Sides sides(tool, splitter);
    BRep_Builder builder;
    std::array<TopoDS_Compound, 2> parts;
    for (TopoDS_Compound& part : parts) builder.MakeCompound(part);
    const bool isSolid = TopExp_Explorer(body.Kernel().shape, TopAbs_SOLID).More();
    // The front and the back solid share the pieces of the tool with opposite orientations; from
    // that Sides tells them apart.
    for (TopExp_Explorer solid(splitter.Shape(), TopAbs_SOLID); isSolid && solid.More(); solid.Next()) {
      builder.Add(parts[sides.IsInFront(solid.Current()) ? 0 : 1], solid.Current());
    }
    if (!isSolid) SortFaces(splitter.Shape(), tool, sides, parts);
    // Both parts must exist even if only one is asked for: a body that lies wholly on one side
    // wasn't cut.
    if (parts[0].NbChildren() == 0 || parts[1].NbChildren() == 0) return Fail(E_NoEffect, 166);
    const std::array<TopologyPtr*, 2> asked{front, back};
    // Both parts are finished before either is handed over, so that a failure in the second
    // doesn't leave the caller with the first alone.
    std::array<TopologyPtr, 2> made;
    for (std::size_t i = 0; i < 2; ++i) {
      if (!asked[i]) continue;
      Naming naming(feature);
      naming.Follow(body, splitter, false);
      NameCutFaces(tool, splitter, naming);
      HWX_TRY(naming.PublishCut(parts[i], made[i]));
    }
    for (std::size_t i = 0; i < 2; ++i) {
      if (asked[i]) *asked[i] = std::move(made[i]);
    }
    return {};
  });
}

HWxResult SplitFaces(FeatureName feature, const Topology& body, std::span<const EntityName> faces, const Topology& tool,
                     TopologyPtr& divided) {
  if (body.Faces().empty() || (tool.Faces().empty() && !tool.IsWire())) return Fail(E_BadInput, 181);
  return KernelCall([&]() -> HWxResult {
    TopTools_ListOfShape edges, keep;
    BRepAlgoAPI_Splitter splitter;
    TopoDS_Shape result;
    // To divide everything, the faces of the tool cut directly. For chosen faces or a wire, the
    // edges of the cut are found first and serve as tools themselves, so that other faces are
    // spared.
    if (faces.empty() && !tool.IsWire()) {
      HWX_TRY(DivideAll(body, tool, splitter, result));
      edges = splitter.SectionEdges();
      // The tool's own edges cut where it only stands on a face.
      for (TopExp_Explorer edge(tool.Kernel().shape, TopAbs_EDGE); edge.More(); edge.Next())
        edges.Append(edge.Current());
    } else {
      BRep_Builder builder;
      TopoDS_Compound chosen;
      builder.MakeCompound(chosen);
      for (const EntityName name : faces) {
        const std::uint32_t face = body.Find(EntityKind::Face, name);
        if (face == kNoIndex) return Fail(E_BadInput, 188);
        builder.Add(chosen, body.Kernel().faces[face]);
      }
      // A wire without chosen faces is laid on the whole body.
      const TopoDS_Shape cuts = CutsInto(faces.empty() ? body.Kernel().shape : chosen, tool);
      for (TopExp_Explorer edge(cuts, TopAbs_EDGE); edge.More(); edge.Next()) edges.Append(edge.Current());
      if (edges.IsEmpty()) return Fail(E_NoEffect, 196);
      HWX_TRY(Run(splitter, body, edges));
      result = splitter.Shape();
    }

    // Edges of the cuts stay; only those at seams heal.
    const auto hold = [&](const TopoDS_Shape& edge) {
      keep.Append(edge);
      // The splitter may have cut the edge itself, and then its pieces are in the result in its
      // place.
      for (const TopoDS_Shape& piece : splitter.Modified(edge)) keep.Append(piece);
    };
    for (const TopoDS_Edge& edge : body.Kernel().edges) hold(edge);
    for (const TopoDS_Shape& edge : edges) hold(edge);
    Naming naming(feature);
    naming.Follow(body, splitter, false);
    TopologyPtr made;
    HWX_TRY(naming.PublishCut(result, made, keep));
    // A cut that ends inside a face divides nothing. A cube with one face divided has 7 faces
    // instead of 6; with 6 it fails here.
    if (made->Faces().size() <= body.Faces().size()) return Fail(E_NoEffect, 211);

    Marks marks = made->GetMarks();
    for (std::uint32_t i = 0; i < made->Faces().size(); ++i) {
      // A face whose name the body had before isn't marked; the names that came with this cut are.
      const bool isNew = body.Find(EntityKind::Face, made->Faces()[i].name) == kNoIndex;
      if (isNew) marks.Set({EntityKind::Face, i, Mark::NoMerge, {}, {}});  // or the next cut would unite them
    }
    divided = made->WithMarks(std::move(marks));
    return {};
  });
}

HWxResult DivideSheet(FeatureName feature, const Topology& sheet, const Topology& tool,
                      std::span<const SheetRegion> regions, DividedSheet& divided) {
  if (sheet.Faces().empty() || sheet.IsSolid() || tool.Faces().empty()) return Fail(E_BadInput, 238);
  return KernelCall([&]() -> HWxResult {
    BRepAlgoAPI_Splitter splitter;
    HWX_TRY(Run(splitter, sheet, ListOf(tool.Kernel().shape)));
    SheetParts parts(splitter.Shape(), tool);
    // The splitter may have added edges even so, but with a single part there is nothing to choose
    // from.
    if (parts.Count() < 2) return Fail(E_NoEffect, 243);
    DividedSheet made;
    Naming naming(feature);
    naming.Follow(sheet, splitter, false);
    // The published faces are looked up in parts below, so they must be the very pieces that the
    // splitter made.
    HWX_TRY(naming.Publish(splitter.Shape(), made.body));
    std::vector<std::size_t> order;  // of the parts
    // Turns roots, which are scattered indices of faces, into numbers from 0 in the order in which
    // they first come up: the roots 4, 4, 1 become 0, 0, 1.
    const auto number = [&](std::size_t part) {
      const auto known = std::ranges::find(order, part);
      if (known == order.end()) return order.push_back(part), order.size() - 1;
      return static_cast<std::size_t>(known - order.begin());
    };
    // The entries follow the order of the faces in the body, so the same index serves for both.
    for (const TopoDS_Face& face : made.body->Kernel().faces) {
      const std::size_t index = parts.IndexOf(face);
      made.faces.push_back({number(parts.Of(index)), parts.SideOf(index)});
    }
    for (const SheetRegion& region : regions) {
      const std::size_t part = parts.At(region);
      // A region that finds no part is left out, and two regions may give the same part. So chosen
      // doesn't match regions one by one.
      if (part != kNoIndex) made.chosen.push_back(number(part));
    }
    divided = std::move(made);
    return {};
  });
}

HWxResult Trim(FeatureName feature, const Topology& sheet, const Topology& tool, std::span<const SheetRegion> removed,
               TopologyPtr& trimmed) {
  if (sheet.Faces().empty() || sheet.IsSolid() || tool.Faces().empty()) return Fail(E_BadInput, 225);
  return KernelCall([&]() -> HWxResult {
    BRepAlgoAPI_Splitter splitter;
    HWX_TRY(Run(splitter, sheet, ListOf(tool.Kernel().shape)));
    SheetParts parts(splitter.Shape(), tool);
    if (parts.Count() < 2) return Fail(E_NoEffect, 230);
    std::vector<std::size_t> gone;
    for (const SheetRegion& region : removed) gone.push_back(parts.At(region));
    // Unlike in DivideSheet, a single region that finds no part makes the whole trim fail, rather
    // than take away less than was asked for.
    if (std::ranges::find(gone, kNoIndex) != gone.end()) return Fail(E_NoEffect, 287);
    const TopoDS_Compound rest = parts.Without(gone);
    // Taking nothing away or everything is no trim.
    if (gone.empty() || rest.NbChildren() == 0) return Fail(E_NoEffect, 234);
    Naming naming(feature);
    naming.Follow(sheet, splitter, false);
    return naming.PublishCut(Sheets(rest), trimmed);
  });
}

}  // namespace zox
