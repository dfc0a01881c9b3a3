#pragma once

#include <map>
#include <memory>

#include "tq/TQxDisplayList.h"
#include "yl/select/TQxSelection.h"
#include "zo/handles/ZOxENTITY.h"

class FaceDraftData;

// A glyph that shows how a face will turn. It goes with its record.
struct FDPreviewInfo {
  FDPreviewInfo(const SmartPtr<TQxSelection>& of, const UloRef<TQxDisplayListItem>& drawn) : pick(of), glyph(drawn) {}
  FDPreviewInfo(const FDPreviewInfo&) = delete;
  FDPreviewInfo& operator=(const FDPreviewInfo&) = delete;
  ~FDPreviewInfo();

  SmartPtr<TQxSelection> pick;  // the edge that stays; null for a glyph that belongs to the face alone
  UloRef<TQxDisplayListItem> glyph;
};
using FDPreviewMap = std::multimap<ZOxFACE, std::shared_ptr<FDPreviewInfo>>;

// A cone at the end of a glyph's arc, as large on the screen at any distance.
class FaceDraftArrowHead final : public TQxDisplayListItem {
  ULO_PERSISTENT(FaceDraftArrowHead, TQxDisplayListItem, 0)

 public:
  FaceDraftArrowHead(const WrgPoint3d& apex, const WrgVector3d& direction) : apex_(apex), direction_(direction) {}

  const WrgVector3d& GetDirection() const { return direction_; }

  void OnDraw(TQxGraphicsContext* context, TQxPrimAttrCtx* attributes) override;
  BBox BoundingBox(TQxDLContext* context) override { return {apex_, baseCentre_}; }
  BBox BoundingBoxInWorld(TQxDLContext* context) override;
  bool OnQualify(TQxDLSelectionContext* context, WrgPoint3d& hit) override;
  UloRef<TQxDisplayListItem> Clone(UloSegment* segment) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxDisplayListItem>(this);
    a(apex_);
    a(direction_);
    a(baseCentre_);
  }

 private:
  FaceDraftArrowHead() = default;

  UloField<WrgPoint3d> apex_;
  UloField<WrgVector3d> direction_;
  UloField<WrgPoint3d> baseCentre_;  // where it was drawn last
};

// Holds the glyphs of all drafted faces while the dialog is open.
class FaceDraftPreviewNode final : public TQxDisplayListNode {
  ULO_PERSISTENT(FaceDraftPreviewNode, TQxDisplayListNode, 0)

 public:
  explicit FaceDraftPreviewNode(FaceDraftData* data);

  void UpdatePreviewGraphics();
  void AddFaceGlyph(const ZOxFACE& face, const SmartPtr<TQxSelection>& pick);
  void ClearPreview();
  const FDPreviewMap& GetGlyphs() const { return glyphs_; }

 private:
  FaceDraftPreviewNode() = default;

  FDPreviewMap glyphs_;
  FaceDraftData* data_ = nullptr;
};

namespace FaceDraftGlyphs {
void PushAttributes(const UloRef<TQxDisplayList>& list);

// Both add the glyph to the list. Null when the pick is no edge between two faces.
UloRef<TQxDisplayList> MakeFixedEdgeGlyph(const ZOxFACE& face, const SmartPtr<TQxSelection>& pick,
                                          const WrgVector3d& pull, const UloRef<TQxDisplayList>& parent);
// The plane goes through the position, at right angles to the pull.
UloRef<TQxDisplayList> MakeFixedPlaneGlyph(const ZOxFACE& face, const WrgPoint3d& position, const WrgVector3d& pull,
                                           const UloRef<TQxDisplayList>& parent);
// Adds the glyph for the draft as it stands: by its type and with the sense of its angle.
UloRef<TQxDisplayList> Make(const FaceDraftData& data, const ZOxFACE& face, const SmartPtr<TQxSelection>& pick,
                            const UloRef<TQxDisplayList>& parent);
}  // namespace FaceDraftGlyphs
