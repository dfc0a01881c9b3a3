/*
 * Decides which faces can be drafted under the current type_ and subtype_, and keeps the pairs of
 * faces and edge picks that hold them in place. The ValidFace overload for a bare face serves
 * FacesOk, which sorts picks already made; the one for selections serves PopulateInValidFaces and
 * also looks at bodies and tangent neighbours. Both read subtype_, so DetermineFaceDraftType has
 * to run after the face picks change. InitSelectionMap rebuilds facePairs_, which the lookups by
 * face or by edge then use.
 */
#include <algorithm>

#include "Request/Taper/FaceDraftData.h"
#include "tq/KVxBodyNode.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/entities/Entities.h"
#include "zo/entities/Geometry.h"
#include "zo/entities/SmoothEdges.h"

namespace {
const WrgTol kResolution = [] {
  WrgTol tol;
  tol.equalPoint = tol.equalVector = zox::get_resabs();
  return tol;
}();

// Cylinders, too: their half angle is zero.
bool IsCone(const ZOxFACE& face) { return zox::is_ConicalFace(face) || zox::is_CylindricalFace(face); }

// A dynamic_cast of a null pointer gives null, so an empty pick and a pick of another kind look
// alike to callers. GetObjTypeForDir counts on this when the type gives it no pick at all.
template <class Pick>
const Pick* As(const SmartPtr<GZxSelection>& pick) {
  return dynamic_cast<const Pick*>(pick.Get());
}
}  // namespace

// Validity

bool FaceDraftData::IsSteep(const ZOxFACE& face) const {
  return !zox::plane_normal(face).isParallelTo(draftVector_, kResolution);
}

// Upright means that the axis runs along the draft vector. With a vertical draft vector and a
// fixed edge, a vertical cylinder passes for E_NoFacesYet and E_FacesPicked but not for E_Shadow;
// a horizontal one does the opposite. A parting line takes either.
bool FaceDraftData::ProcessCone(const ZOxFACE& face) const {
  WrgPoint3d point;
  WrgVector3d axis;
  if (!zox::get_face_axis(face, point, axis)) return false;
  const bool isUpright = axis.isParallelTo(draftVector_);
  if (type_ == E_FixedPlane) return isUpright;
  if (type_ == E_PartingLine) return true;
  if (subtype_ == E_NoFacesYet || subtype_ == E_FacesPicked) return isUpright;
  return subtype_ == E_Shadow && !isUpright;
}

bool FaceDraftData::ProcessPlane(const ZOxFACE& face, const ZOxEDGE&) const {
  return subtype_ == E_FacesPicked && IsSteep(face);
}

bool FaceDraftData::ProcessSphere(const ZOxFACE&) const { return subtype_ == E_Shadow; }

bool FaceDraftData::ValidFace(const ZOxFACE& face, const ZOxEDGE& edge) const {
  if (zox::is_PlanarFace(face)) return ProcessPlane(face, edge);
  if (IsCone(face)) return ProcessCone(face);
  return zox::is_SphericalFace(face) && ProcessSphere(face);
}

bool FaceDraftData::IsOfPickedBody(const KVxFaceSelection& candidate, const KVxFaceSelection* reference) const {
  // The first pick decides the body if it is a face. The reference counts only until then, and
  // with neither, a face of whatever body will do.
  const auto* first = As<KVxFaceSelection>(GetFaceSelectionSet()->First());
  if (first) {
    return candidate.GetBodyNode() == first->GetBodyNode() &&
           zox::get_body(candidate.Face()) == zox::get_body(first->Face());
  }
  return !reference || candidate.GetBodyNode() == reference->GetBodyNode();
}

bool FaceDraftData::ValidFace(const KVxFaceSelection* candidate, const KVxFaceSelection* reference,
                              const SelectionSet& set) const {
  if (!candidate || !IsOfPickedBody(*candidate, reference)) return false;
  const ZOxFACE face = candidate->Face();
  const bool isShadow = type_ == E_FixedEdge && subtype_ == E_Shadow;
  const bool isByEdge =
      type_ == E_PartingLine || (type_ == E_FixedEdge && (subtype_ == E_NoFacesYet || subtype_ == E_FacesPicked));
  if (!isShadow && !isByEdge && type_ != E_FixedPlane) return false;
  if (zox::is_SplineFace(face)) return true;
  if (zox::is_SphericalFace(face) || zox::is_ToroidalFace(face)) return isShadow;
  if (IsCone(face)) return ProcessCone(face);
  if (!zox::is_PlanarFace(face) || !IsSteep(face)) return false;
  if (type_ == E_FixedPlane) return true;

  // The chain starts with the face itself, which is why the shadow test begins at its second
  // member: a plane needs a tangent neighbour that is already in one of the two sets. With chain
  // {A, B} and B picked, A passes; with A alone it does not.
  std::vector<ZOxFACE> chain{face};
  const int count = zox::find_tangent_faces(face, chain, true);
  if (isByEdge) return IsOkToAddToFaceSelection(chain, set);
  return count > 1 && std::any_of(chain.begin() + 1, chain.end(), [&](const ZOxFACE& next) {
           return IsFaceInSelection(next, set) || IsFaceInSelection(next, GetFaceSelectionSet());
         });
}

// A single cone blocks the whole chain, but only if it is in the set and fails ProcessCone; one
// that is not picked does no harm.
bool FaceDraftData::IsOkToAddToFaceSelection(const std::vector<ZOxFACE>& faces, const SelectionSet& set) const {
  return std::ranges::none_of(
      faces, [&](const ZOxFACE& face) { return IsCone(face) && !ProcessCone(face) && IsFaceInSelection(face, set); });
}

bool FaceDraftData::IsFaceInSelection(const ZOxFACE& face, const SelectionSet& set) const {
  return set && std::ranges::any_of(set->Selections(), [&](const auto& pick) {
           const auto* picked = As<KVxFaceSelection>(pick);
           return picked && picked->Face().IsSame(face);
         });
}

bool FaceDraftData::FacesOk(SelectionSet& validFaces, SelectionSet& keptEdges) const {
  std::vector<ZOxFACE> invalid;
  for (const SmartPtr<GZxSelection>& pick : GetFaceSelectionSet()->Selections()) {
    const auto* face = As<KVxFaceSelection>(pick);
    if (!face) continue;
    if (ValidFace(face->Face(), ZOxEDGE())) {
      validFaces->Add(pick);
    } else {
      invalid.push_back(face->Face());
    }
  }
  if (GetFaceSelectionSet()->IsEmpty()) return true;
  // An edge stays if at least one neighbour exists and was not refused, even if that neighbour was
  // never picked. If A was refused and B was not, their common edge is kept. A pick that is no
  // edge is dropped, because both its faces stay empty.
  const auto isValid = [&](const ZOxFACE& face) { return face && std::ranges::find(invalid, face) == invalid.end(); };
  for (const SmartPtr<GZxSelection>& pick : GetEdgeSelectionSet()->Selections()) {
    const auto* edge = As<KVxEdgeSelection>(pick);
    ZOxFACE first, second;
    if (edge) zox::get_manifold_adjacent_faces(edge->Edge(), first, second);
    if (isValid(first) || isValid(second)) keptEdges->Add(pick);
  }
  return invalid.empty();
}

bool FaceDraftData::PopulateInValidFaces(const SelectionSet& candidates, const SelectionSet& invalid) const {
  const KVxFaceSelection* reference = nullptr;
  for (const SmartPtr<GZxSelection>& pick : candidates->Selections()) {
    const auto* candidate = As<KVxFaceSelection>(pick);
    if (!candidate) continue;
    // The first accepted candidate becomes the reference for the rest, so order counts: with no
    // faces picked yet and candidates from nodes P, Q and P, all otherwise fit, only the second
    // lands in invalid.
    if (!ValidFace(candidate, reference, candidates)) {
      invalid->Add(pick);
    } else if (!reference) {
      reference = candidate;
    }
  }
  return true;
}

bool FaceDraftData::DetermineFaceDraftType() {
  if (type_ != E_FixedEdge && type_ != E_PartingLine) return true;
  // An empty selection resets even E_Shadow, while picked faces change only E_NoFacesYet and leave
  // a chosen shadow alone.
  if (GetFaceSelectionSet()->IsEmpty()) {
    subtype_ = E_NoFacesYet;
  } else if (subtype_ == E_NoFacesYet) {
    subtype_ = E_FacesPicked;
  }
  return true;
}

void FaceDraftData::GetSelectedFaces(std::vector<ZOxFACE>& faces) const {
  for (const SmartPtr<GZxSelection>& pick : GetSelectionSet()->Selections()) {
    const auto* face = As<KVxFaceSelection>(pick);
    if (face && face->Face()) faces.push_back(face->Face());
  }
}

void FaceDraftData::GetClosestEdges(const ZOxFACE& face, const std::list<SmartPtr<GZxSelection>>& picks,
                                    const WrgPoint3d& point, const WrgVector3d& direction, std::vector<ZOxFACE>& faces,
                                    std::vector<ZOxEDGE>& edges) const {
  ZOxEDGE closest;
  double nearest = INFINITY;
  for (const ZOxEDGE& edge : zox::get_all_edges(face)) {
    // A smooth edge drops out unless is_no_merge_entity holds for it. The same exception lets it
    // stand as a chain of its own below when no sequence is found.
    if (zox::is_blend_smooth(edge) && !zox::is_no_merge_entity(edge)) continue;
    if (zox::is_LinearEdge(edge) && zox::edge_start_direction(edge).isParallelTo(direction)) continue;
    const double distance = zox::curve_point_distance(edge, point);
    if (distance >= nearest) continue;
    nearest = distance;
    closest = edge;
  }
  if (!closest) return;
  std::vector<ZOxEDGE> chain = zox::find_face_taper_smooth_edge_seq(closest);
  if (chain.empty() && zox::is_no_merge_entity(closest)) chain.push_back(closest);
  for (const SmartPtr<GZxSelection>& pick : picks) {
    const auto* picked = As<KVxFaceSelection>(pick);
    if (!picked) continue;
    // Both lists grow in step, so the entries added at one position belong together. An edge
    // between two picked faces is added twice, once with each face.
    for (const ZOxEDGE& edge : zox::get_all_edges(picked->Face())) {
      if (std::ranges::find(chain, edge) == chain.end()) continue;
      edges.push_back(edge);
      faces.push_back(picked->Face());
    }
  }
}

QNxDirection::EDirectionType FaceDraftData::GetObjTypeForDir() const {
  SmartPtr<GZxSelection> pick;
  if (type_ == E_FixedEdge) pick = GetVectorSelectionSet()->First();
  if (type_ == E_FixedPlane) pick = GetFixedObjectSelSet()->First();
  if (As<KVxFaceSelectionBase>(pick)) return QNxDirection::E_Face;
  if (As<YLxWorkplaneSelection>(pick)) return QNxDirection::E_WorkPlane;
  // A fixed plane takes its direction from a face or a work plane only; edges and axes count just
  // for a fixed edge.
  if (type_ == E_FixedPlane) return QNxDirection::E_None;
  if (As<KVxEdgeSelection>(pick)) return QNxDirection::E_Edge;
  return As<YLxWorkaxisSelection>(pick) ? QNxDirection::E_Axis : QNxDirection::E_None;
}

// Which edges keep which faces in place

std::list<FaceDraftData::EdgePick> FaceDraftData::GetFaceSelections(const ZOxFACE& face) const {
  std::list<EdgePick> edges;
  const auto [first, last] = facePairs_.equal_range(face);
  for (auto pair = first; pair != last; ++pair) edges.push_back(pair->second);
  return edges;
}

void FaceDraftData::RemoveFaceSelection(const ZOxFACE& face, const EdgePick& edge) {
  const auto [first, last] = facePairs_.equal_range(face);
  const auto pair = std::find_if(first, last, [&](const auto& one) { return one.second->IsEqual(*edge); });
  if (pair != last) facePairs_.erase(pair);
}

bool FaceDraftData::FindEdgeSelection(const SmartPtr<GZxSelection>& edge, const ZOxFACE& otherThan) const {
  return std::ranges::any_of(facePairs_,
                             [&](const auto& pair) { return pair.first != otherThan && pair.second->IsEqual(*edge); });
}

void FaceDraftData::FindAllEdgeFaces(const SmartPtr<GZxSelection>& edge, std::vector<ZOxFACE>& faces) const {
  for (const auto& [face, pick] : facePairs_) {
    if (pick->IsEqual(*edge)) faces.push_back(face);
  }
}

void FaceDraftData::InitSelectionMap(const SelectionSet& faces, const SelectionSet& edges) {
  ClearAllSelections();
  for (const SmartPtr<GZxSelection>& pick : edges->Selections()) {
    auto* edge = dynamic_cast<KVxEdgeSelection*>(pick.Get());
    if (!edge) continue;
    ZOxFACE beside[2];
    zox::get_manifold_adjacent_faces(edge->Edge(), beside[0], beside[1]);
    for (const ZOxFACE& face : beside) {
      // An edge between two faces of the set gets two pairs, which is how FindEdgeSelection can
      // find it at a face other than the given one.
      if (face && IsFaceInSelection(face, faces)) AddFaceSelections(face, edge);
    }
  }
}
