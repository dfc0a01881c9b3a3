/*
 * Declares sketch queries bound to one part document, which is given at construction and handed to
 * the base class for later calls. Contexts are returned as plain pointers that can be null, so
 * callers must test them before use.
 */
#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxSketch.h"

class KVxIFxSketch final : public KVxDocumentQuery<IFxSketch> {
 public:
  explicit KVxIFxSketch(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxSketch(), document) {}

  YLxCommandCtx* GetCommandCtx(bool create) override;
  YLxCommandCtx* CreateCommandCtx(const UloRef<QNxOccurrence>& occurrence) override;
  YLxCommandCtx* GetCommandCtx3d(bool create) override;
  YLxCommandCtx* GetSolidEditCtx(bool create) override;
  UloRef<QNxPlanarSketch> GetEditSketch() override;
  UloRef<QNxSketch3d> GetEditSketch3d() override;
  bool DetachEditSketch() override;
  bool GetSketchCtxFlag1() override { return IsFlagOn(0); }
  bool GetSketchCtxFlag2() override { return IsFlagOn(1); }
  bool GetSketchCtxFlag3() override { return IsFlagOn(2); }
  bool GetSketchCtxFlag4() override { return IsFlagOn(3); }
  bool IsSketchFlagSet() override;
  bool IsFlatPatternSourceSketch(const UloRef<QNxNode>& node) override;
  bool IsCopiedSketch(const UloRef<QNxNode>& node) override;
  bool IsConstraintOn3dSketch(const UloRef<QNxNode>& node) override;
  bool IsDerived3dCurve(const UloRef<QNxNode>& node) override;

 private:
  /* `flag` counts from 0 while the getters count from 1, so GetSketchCtxFlag1 passes 0 and
     GetSketchCtxFlag4 passes 3. */
  bool IsFlagOn(size_t flag);
};
