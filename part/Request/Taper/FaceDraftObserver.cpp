/*
 * Turns changes of the user's selection into changes of the draft's own face and edge sets. When
 * picks come in, edges to turn about are first looked up for each new face and put into the
 * preview as glyphs; then the faces and edges are taken over, and a face brings its glyphs' edges
 * with it. When picks go, a face takes along its edges and an edge takes along faces that have
 * none left. Both ways end by rebuilding the graphics from the sets.
 */
#include "Request/Taper/FaceDraftObserver.h"

#include "Request/Taper/FaceDraftData.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Geometry.h"

// The set that is watched changes meanwhile, and so do the records: all loops run over copies. An edge enters its own
// set first, by which the notification of the common set knows it.

namespace {
template <class Pick>
Pick* As(const SmartPtr<GZxSelection>& pick) {
  return dynamic_cast<Pick*>(pick.Get());
}
}  // namespace

void FDFaceObserver::OnAdded(const SmartPtr<GZxSelectionSet>& added) {
  const std::vector<Selection> picks = added->Selections();
  // Copied before any edge is added, so the lookup below sees the faces each edge had when the
  // notification came.
  const FaceDraftData::EdgeFaceMap known = data_->GetEdgeFaceMap();
  // Has to run for the picks before TakeFace does: it skips faces that are already in the face
  // set, and TakeFace reads the glyphs it makes.
  for (const Selection& pick : picks) FindFixingEdges(pick);
  for (const Selection& pick : picks) {
    if (As<KVxFaceSelection>(pick)) {
      TakeFace(pick);
    } else if (auto* edge = As<KVxEdgeSelection>(pick); edge && !data_->GetEdgeSelectionSet()->Contains(pick)) {
      data_->GetEdgeSelectionSet()->Add(pick);
      const auto face = known.find(edge->Edge());
      if (face != known.end()) data_->AddFaceSelections(face->second, edge);
    }
  }
  data_->RebuildGraphics();
}

// Finds the edges next to the pick, which stay when the face turns.
void FDFaceObserver::FindFixingEdges(const Selection& pick) {
  auto* face = As<KVxFaceSelection>(pick);
  const bool isByEdges =
      data_->GetDraftSubType() != FaceDraftData::E_Shadow && data_->GetDraftType() != FaceDraftData::E_PartingLine;
  // A face that has glyphs already is left alone, or it would get the same edges twice.
  if (!face || !isByEdges || data_->GetPreviewMap().contains(face->Face())) return;
  if (data_->GetFaceSelectionSet()->Contains(pick)) return;
  data_->SetCurrentFaceSelection1(face->Face());
  std::vector<ZOxFACE> faces;
  std::vector<ZOxEDGE> edges;
  data_->GetClosestEdges(face->Face(), {pick}, face->ClosestPoint(), data_->GetDraftVector(), faces, edges);
  // Both lists run in parallel: faces[i] is the face that edges[i] is recorded for.
  for (std::size_t i = 0; i < edges.size(); ++i) {
    data_->AddPreviewGraphics(faces[i], new KVxEdgeSelection(face->GetBodyNode(), edges[i], 0, face->GetPath(),
                                                             zox::edge_mid_position(edges[i]), {}));
  }
}

void FDFaceObserver::TakeFace(const Selection& pick) {
  const ZOxFACE face = As<KVxFaceSelection>(pick)->Face();
  if (!data_->GetFaceSelectionSet()->Contains(pick)) data_->GetFaceSelectionSet()->Add(pick);
  const int type = data_->GetDraftType();
  // These two types don't turn about picked edges, so the face alone is enough.
  if (type == FaceDraftData::E_FixedPlane || type == FaceDraftData::E_PartingLine) return;
  // The copy shares its records with the node's map, so glyphs and picks stay alive even if the
  // preview is cleared during the loop.
  const FDPreviewMap glyphs = data_->GetPreviewMap();
  const auto [first, last] = glyphs.equal_range(face);
  for (auto glyph = first; glyph != last; ++glyph) {
    const SmartPtr<TQxSelection> edge = glyph->second->pick;
    if (!edge) continue;
    if (!data_->GetEdgeSelectionSet()->Contains(edge)) data_->GetEdgeSelectionSet()->Add(edge);
    if (!data_->GetSelectionSet()->Contains(edge)) data_->GetSelectionSet()->Add(edge);
    data_->AddFaceSelections(face, edge);
  }
}

void FDFaceObserver::OnRemoved(const SmartPtr<GZxSelectionSet>& removed) {
  for (const Selection& pick : std::vector<Selection>(removed->Selections())) {
    if (As<KVxFaceSelection>(pick)) {
      DropFace(pick);
    } else if (As<KVxEdgeSelection>(pick)) {
      DropEdge(pick);
    }
  }
  data_->RebuildGraphics();
}

void FDFaceObserver::DropFace(const Selection& pick) {
  const ZOxFACE face = As<KVxFaceSelection>(pick)->Face();
  // Has to be read before ClearAllSelections empties the face's records.
  const std::list<FaceDraftData::EdgePick> edges = data_->GetFaceSelections(face);
  data_->GetFaceSelectionSet()->Remove(pick);
  data_->ClearAllSelections(face);
  for (const FaceDraftData::EdgePick& edge : edges) {
    // An edge that is still found once this face is cleared stays in both sets.
    if (data_->FindEdgeSelection(edge, face)) continue;
    data_->GetEdgeSelectionSet()->Remove(edge);
    data_->GetSelectionSet()->Remove(edge);
  }
}

void FDFaceObserver::DropEdge(const Selection& pick) {
  auto* edge = As<KVxEdgeSelection>(pick);
  data_->GetEdgeSelectionSet()->Remove(pick);
  std::vector<ZOxFACE> faces;
  data_->FindAllEdgeFaces(pick, faces);
  for (const ZOxFACE& face : faces) {
    data_->RemoveFaceSelection(face, edge);
    if (!data_->GetFaceSelections(face).empty()) continue;
    // Only the edge is at hand here, so a pick for its face is built from the edge's body node and
    // path to name it to both sets.
    const Selection held = new KVxFaceSelection(edge->GetBodyNode(), face, 0, edge->GetPath(), {}, {}, {0, 0, -1}, {});
    data_->GetSelectionSet()->Remove(held);
    data_->GetFaceSelectionSet()->Remove(held);
  }
}
