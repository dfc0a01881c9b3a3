#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxSketch.h"

class KVxIFxSketch final : public KVxDocumentQuery<IFxSketch> {
 public:
  explicit KVxIFxSketch(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxSketch(), document) {}

  YLxCommandCtx* GetCommandCtx(bool create) override;
  YLxCommandCtx* GetCommandCtx3d(bool create) override;
  YLxCommandCtx* GetSolidEditCtx(bool create) override;
  UloRef<QNxPlanarSketch> GetEditSketch() override;
  UloRef<QNxSketch3d> GetEditSketch3d() override;
  bool DetachEditSketch() override;
  bool IsFlatPatternSourceSketch(const UloRef<QNxNode>& node) override;
  bool IsCopiedSketch(const UloRef<QNxNode>& node) override;
  bool IsConstraintOn3dSketch(const UloRef<QNxNode>& node) override;
  bool IsDerived3dCurve(const UloRef<QNxNode>& node) override;
};
