#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRepTools_History.hxx>
#include <BRep_Tool.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <unordered_set>

#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"
#include "zo/body/Reach.h"
#include "zo/body/Settle.h"
#include "zo/cut/AlikeCopy.h"
#include "zo/cut/FarParts.h"
#include "zo/names/Naming.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\PublishCut"};

bool RunAlike(const gp_Ax3& a, const gp_Ax3& b) {
  return a.Direct() == b.Direct() && a.Direction().Dot(b.Direction()) > 0;
}

// Whether the kernel may unite two faces of a shape, or will in its AlikeCopy. It never comes back, or tears the body
// open, when it unites pieces of a sphere, a torus or a closed spline.
bool CanUnite(const TopoDS_Face& a, const TopoDS_Face& b, bool areCopies = false) {
  const BRepAdaptor_Surface first(a, false), second(b, false);
  if (first.GetType() != second.GetType()) return false;
  switch (first.GetType()) {
    case GeomAbs_Plane:
      return true;
    case GeomAbs_Cylinder:
      return !areCopies || RunAlike(first.Cylinder().Position(), second.Cylinder().Position());
    case GeomAbs_Cone:
      return !areCopies || RunAlike(first.Cone().Position(), second.Cone().Position());
    case GeomAbs_Sphere:
    case GeomAbs_Torus:
      return false;
    default:
      return !first.IsUClosed() && !first.IsVClosed();
  }
}

// Whether a face is a strip that winds round a cylinder, such as the flanks and the root of a thread: the kernel does
// not come back from these either.
bool IsWinding(const TopoDS_Face& face) {
  if (!BRepAdaptor_Surface(face, false).IsUPeriodic()) return false;
  const BRepAdaptor_Surface surface(face);
  if (surface.LastUParameter() - surface.FirstUParameter() < surface.UPeriod() - 1e-6) return false;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
    if (BRepTools::IsReallyClosed(TopoDS::Edge(edge.Current()), face)) return false;  // a whole ring has a seam
  }
  return true;
}

// Whether two faces that have an edge in common seem to lie in one surface.
bool LooksSame(const TopoDS_Face& a, const TopoDS_Face& b) {
  const BRepAdaptor_Surface first(a, false), second(b, false);
  if (first.GetType() == GeomAbs_Plane) return first.Plane().Axis().IsParallel(second.Plane().Axis(), kSmoothFaces);
  if (first.GetType() == GeomAbs_Cylinder)
    return first.Cylinder().Axis().IsParallel(second.Cylinder().Axis(), kSmoothFaces);
  return true;
}

// Whether there may be anything to unite. Most cuts leave nothing, and finding that out is a tenth of the work of the
// kernel's own way.
bool MayUnite(const TopoDS_Shape& shape) {
  TopTools_IndexedDataMapOfShapeListOfShape faces, edges;
  TopExp::MapShapesAndAncestors(shape, TopAbs_EDGE, TopAbs_FACE, faces);
  for (int i = 1; i <= faces.Extent(); ++i) {
    const TopTools_ListOfShape& beside = faces(i);
    if (beside.Extent() < 2 || beside.First().IsSame(beside.Last())) continue;
    const TopoDS_Face &a = TopoDS::Face(beside.First()), &b = TopoDS::Face(beside.Last());
    if (beside.Extent() > 2 || (CanUnite(a, b) && LooksSame(a, b))) return true;
  }
  const auto isClosed = [](const TopoDS_Shape& edge) {
    return TopExp::FirstVertex(TopoDS::Edge(edge)).IsSame(TopExp::LastVertex(TopoDS::Edge(edge)));
  };
  TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_VERTEX, TopAbs_EDGE, edges);
  for (int i = 1; i <= edges.Extent(); ++i) {
    const TopTools_ListOfShape& ending = edges(i);
    if (ending.Extent() == 2 && !isClosed(ending.First()) && !isClosed(ending.Last())) return true;
  }
  return false;
}

// `rings`: also walls of one cylinder that lie one behind the other
void KeepApart(const TopoDS_Shape& shape, bool rings, ShapeUpgrade_UnifySameDomain& unify) {
  TopTools_IndexedDataMapOfShapeListOfShape faces;
  TopExp::MapShapesAndAncestors(shape, TopAbs_EDGE, TopAbs_FACE, faces);
  for (int i = 1; i <= faces.Extent(); ++i) {
    const TopTools_ListOfShape& beside = faces(i);
    if (beside.Extent() != 2 || beside.First().IsSame(beside.Last())) continue;
    const TopoDS_Face &a = TopoDS::Face(beside.First()), &b = TopoDS::Face(beside.Last());
    const bool isAcross = rings && BRepAdaptor_Surface(a, false).GetType() != GeomAbs_Plane &&
                          BRepAdaptor_Curve(TopoDS::Edge(faces.FindKey(i))).GetType() != GeomAbs_Line;
    if (isAcross || !CanUnite(a, b, true)) unify.KeepShape(faces.FindKey(i));
  }
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    if (!IsWinding(TopoDS::Face(face.Current()))) continue;
    for (TopExp_Explorer edge(face.Current(), TopAbs_EDGE); edge.More(); edge.Next()) unify.KeepShape(edge.Current());
  }
}

}  // namespace

std::vector<std::uint32_t> Naming::HeldEdges(const Topology& source) {
  std::vector<std::uint32_t> edges;
  for (const MarkRecord& record : source.GetMarks().Records()) {
    if (record.mark != Mark::NoMerge) continue;
    if (record.kind == EntityKind::Edge) edges.push_back(record.index);
    if (record.kind != EntityKind::Face) continue;
    const IndexRange loops = source.Faces()[record.index].loops;
    for (std::uint32_t l = loops.first; l < loops.End(); ++l) {
      const IndexRange coedges = source.Loops()[l].coedges;
      for (std::uint32_t c = coedges.first; c < coedges.End(); ++c) edges.push_back(source.Coedges()[c].edge);
    }
  }
  return edges;
}

// The name of two faces that became one: the first stays, but pieces of one face that come together again are that
// face.
EntityName Naming::NameTogether(EntityName first, EntityName second) {
  const auto originOf = [&](EntityName piece) {
    EntityName origin = 0;
    for (const Topology* source : sources_) origin = origin ? origin : source->Origin(piece);
    return origin;
  };
  for (EntityName a = first; a; a = originOf(a)) {
    for (EntityName b = second; b; b = originOf(b)) {
      if (a == b) return a;
    }
  }
  return first;
}

// The faces of the cut that have become one, and other pieces of those: what lies on one is not the neighbour.
void Naming::AddParts(const Names& names, const BRepTools_History& history) {
  std::vector<Part> all;  // with faces that stay alone
  std::unordered_set<EntityName> wholes;
  for (int i = 1; i <= names.Extent(); ++i) {
    const TopoDS_Shape& before = names.FindKey(i);
    if (before.ShapeType() != TopAbs_FACE) continue;
    for (const TopoDS_Shape& now : history.Modified(before)) {
      const EntityName whole = *names_.Seek(now);
      const auto hasPiece = [&](const Topology* source) { return source->ComesFrom(names(i), whole); };
      const auto hasWhole = [&](const Topology* source) {
        return FindOwn(*source, EntityKind::Face, whole) != kNoIndex;
      };
      // Beside the whole, it is a face that goes on from it.
      const bool isPiece =
          names(i) == whole || (std::ranges::any_of(sources_, hasPiece) && std::ranges::none_of(sources_, hasWhole));
      if (!isPiece) wholes.insert(whole);
      all.push_back({names(i), isPiece ? whole : names(i), whole, TopoDS::Face(before)});
    }
  }
  std::ranges::copy_if(all, std::back_inserter(parts_), [&](const Part& part) { return wholes.contains(part.whole); });
}

// Copies of what neither the cut nor the uniting changed need no second check.
void Naming::AddCopies(const Topology& source, BRepTools_History& copies, BRepTools_History& united) {
  const auto add = [&](const TopoDS_Shape& shape) {
    if (shape.IsNull()) return;
    for (const TopoDS_Shape& copy : copies.Modified(shape)) {
      if (united.Modified(copy).IsEmpty() && !united.IsRemoved(copy)) checked_.Append(copy);
    }
  };
  for (const TopoDS_Face& face : source.Kernel().faces) add(face);
  for (const TopoDS_Edge& edge : source.Kernel().edges) add(edge);
}

HWxResult Naming::PublishUnited(const TopoDS_Shape& cut, const TopTools_ListOfShape& keep, bool withRings,
                                TopologyPtr& made) const {
  // A copy is united: that writes on edges, which the cut shares with its sources.
  AlikeCopy copy(cut);
  TopTools_ListOfShape copied;
  copied.Append(cut);
  BRepTools_History history(copied, copy);
  ShapeUpgrade_UnifySameDomain unify(copy.Shape());
  for (const TopTools_ListOfShape* edges : {&held_, &keep}) {
    for (const TopoDS_Shape& edge : *edges) {
      for (const TopoDS_Shape& same : history.Modified(edge)) unify.KeepShape(same);
    }
  }
  KeepApart(copy.Shape(), !withRings, unify);
  unify.Build();
  if (!unify.History()->HasModified() && !unify.History()->HasRemoved()) return {};

  Naming united(feature_);
  united.sources_ = sources_;
  united.mayLeaveNothing_ = mayLeaveNothing_;
  for (const Topology* source : sources_) united.AddCopies(*source, history, *unify.History());
  history.Merge(unify.History());
  for (int i = 1; i <= names_.Extent(); ++i) {
    for (const TopoDS_Shape& now : history.Modified(names_.FindKey(i))) {
      EntityName* known = united.names_.ChangeSeek(now);
      if (known) {
        *known = united.NameTogether(*known, names_(i));
      } else {
        united.Keep(now, names_(i));
      }
    }
  }
  united.AddParts(names_, history);
  TopoDS_Shape whole = unify.Shape();
  const auto images = [&](const TopoDS_Shape& face) {
    TopTools_ListOfShape now;
    for (const TopoDS_Shape& left : images_(face)) {
      for (const TopoDS_Shape& one : history.Modified(left)) {
        if (!now.Contains(one)) now.Append(one);
      }
    }
    return now;
  };
  if (far_ && !far_->PutBack(images, whole, united)) return Fail(E_KernelFailed, 170);
  return united.Publish(whole, made);
}

HWxResult Naming::PublishApart(const TopoDS_Shape& cut, TopologyPtr& made) const {
  if (!far_) return Publish(cut, made);
  Naming complete = *this;
  TopoDS_Shape whole = cut;
  if (!far_->PutBack(images_, whole, complete)) return Fail(E_KernelFailed, 181);
  return complete.Publish(whole, made);
}

HWxResult Naming::PublishCut(const TopoDS_Shape& cut, TopologyPtr& body, const TopTools_ListOfShape& keep) const {
  TopologyPtr made;
  if (MayUnite(cut) && Vagueness(cut) < kVague) {  // it is sound as it is, too
    // The kernel gives up on some rings whose seam goes on in an edge, and on all other faces with them.
    for (const bool withRings : {true, false}) {
      if (Attempt([&] { return PublishUnited(cut, keep, withRings, made); })) break;
    }
  }
  if (!made) HWX_TRY(PublishApart(cut, made));
  const bool wasSolid = !sources_.empty() && sources_.front()->IsSolid();
  if (wasSolid && !made->Faces().empty() && !made->IsSolid()) return Fail(E_InvalidResult, 112);
  body = std::move(made);
  return {};
}

}  // namespace zox
