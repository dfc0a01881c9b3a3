/*
 * Finds in one body the counterparts of an edge or a face of another, by geometry and by the way
 * in which faces meet. Each of the three functions goes through all faces or edges of the second
 * body, puts cheap tests before costly ones where it can, and collects the indices that pass. The
 * work runs inside Attempt, and a search that fails gives nothing instead of half a list.
 */
#include "zo/entities/SameMeeting.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "zo/body/EdgeFrame.h"
#include "zo/body/Kernel.h"
#include "zo/body/Parts.h"
#include "zo/body/Reach.h"
#include "zo/body/Touch.h"

namespace zox {

std::vector<Border> FindSameMeeting(const Topology& from, std::uint32_t edge, const Topology& body,
                                    const IsOwnFace& isOwn) {
  std::vector<Border> found;
  const auto search = [&]() -> HWxResult {
    const std::vector<std::uint32_t> beside = FacesAround(from, EntityKind::Edge, edge);
    const auto own = std::ranges::find_if(beside, [&](std::uint32_t face) { return isOwn(from, face); });
    // An edge without an own face beside it is no meeting of the two, so there is nothing to look
    // for.
    if (own == beside.end()) return {};
    const EMeeting kind = MeetingAt(from, edge).kind;
    const auto outOf = [](const Topology& shape, std::uint32_t at, std::uint32_t face) {
      // The direction is taken halfway along the edge, within the given face.
      return EdgeFrame(EdgeInFace(shape, at, face), shape.Kernel().faces[face], 0.5).out;
    };
    const gp_Vec out = outOf(from, edge, *own);
    // Faces are compared by the name of the whole, so that any part of the own face in the other
    // body counts.
    const EntityName whole = WholeOf(from, from.Faces()[*own].name);
    for (std::uint32_t face = 0; face < body.Faces().size(); ++face) {
      if (!IsFrom(body, face, whole)) continue;
      for (const Border& border : BordersOf(body, face)) {
        const bool isSame = !isOwn(body, border.face) && MeetingAt(body, border.edge).kind == kind &&
                            outOf(body, border.edge, face).Dot(out) > 0.5;
        if (isSame) found.push_back(border);
      }
    }
    return {};
  };
  return Attempt(search) ? found : std::vector<Border>();
}

std::vector<std::uint32_t> FindAlong(const Topology& from, std::uint32_t edge, const Topology& body) {
  std::vector<std::uint32_t> found;
  const auto search = [&]() -> HWxResult {
    const EMeeting kind = MeetingAt(from, edge).kind;
    for (std::uint32_t one = 0; one < body.Edges().size(); ++one) {
      const BRepAdaptor_Curve curve(body.Kernel().edges[one]);
      const auto isOn = [&](double share) {
        const double at = curve.FirstParameter() + share * (curve.LastParameter() - curve.FirstParameter());
        // The points are taken on the edge of the other body, which may therefore be shorter than
        // the given one. Two are needed, as an edge that merely crosses could touch in one. With
        // parameters from 2 to 12 they are at 7 and 5.
        return Touch(BRepBuilderAPI_MakeVertex(curve.Value(at)).Vertex(), from.Kernel().edges[edge], kNearest);
      };
      if (isOn(0.5) && isOn(0.3) && MeetingAt(body, one).kind == kind) found.push_back(one);
    }
    return {};
  };
  return Attempt(search) ? found : std::vector<std::uint32_t>();
}

std::vector<std::uint32_t> FindOver(const Topology& from, std::uint32_t face, const Topology& body) {
  std::vector<std::uint32_t> found;
  const auto search = [&]() -> HWxResult {
    const TopoDS_Face& own = from.Kernel().faces[face];
    Bnd_Box box;
    AddAround(from, face, box);
    box.Enlarge(kNearest);
    for (std::uint32_t one = 0; one < body.Faces().size(); ++one) {
      // Faces of different kinds are passed over, and then those whose boxes are apart, as
      // computing a common part is costly.
      if (body.Faces()[one].kind != from.Faces()[face].kind) continue;
      Bnd_Box around;
      AddAround(body, one, around);
      if (box.IsOut(around)) continue;
      const TopoDS_Face& other = body.Kernel().faces[one];
      const TopExp_Explorer common = Common(own, other);
      if (!common.More()) continue;
      // A point in the common part lies on both faces, so their normals can be compared there. The
      // first piece decides for the whole face.
      const gp_Pnt point = MiddleOf(TopoDS::Face(common.Current())).point;
      const auto normalOf = [&](const TopoDS_Face& shape) {
        double u, v;
        // Each surface has its own parameters, so the point is projected on each to get them.
        GeomAPI_ProjectPointOnSurf(point, BRep_Tool::Surface(shape)).LowerDistanceParameters(u, v);
        return NormalAt(shape, u, v).normal;
      };
      // Faces that touch back to back have opposite normals and a negative product.
      if (normalOf(own).Dot(normalOf(other)) > 0) found.push_back(one);
    }
    return {};
  };
  return Attempt(search) ? found : std::vector<std::uint32_t>();
}

}  // namespace zox
