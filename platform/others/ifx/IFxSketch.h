#pragma once

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class QNxNode;
class QNxOccurrence;
class QNxPlanarSketch;
class QNxSketch3d;
class YLxCommandCtx;

// The edit modes of a part document, and questions about what sketches consist of.
class IFxSketch : public IFxInterface {
 public:
  virtual YLxCommandCtx* GetCommandCtx(bool create) = 0;
  virtual YLxCommandCtx* CreateCommandCtx(const UloRef<QNxOccurrence>& occurrence) = 0;
  virtual YLxCommandCtx* GetCommandCtx3d(bool create) = 0;
  virtual YLxCommandCtx* GetSolidEditCtx(bool create) = 0;
  virtual UloRef<QNxPlanarSketch> GetEditSketch() = 0;  // null when none is edited
  virtual UloRef<QNxSketch3d> GetEditSketch3d() = 0;
  virtual bool DetachEditSketch() = 0;  // true also when none was edited

  // Flags that the client's sketch commands note on the context of the 2D sketch, which is made for it.
  virtual bool GetSketchCtxFlag1() = 0;
  virtual bool GetSketchCtxFlag2() = 0;
  virtual bool GetSketchCtxFlag3() = 0;
  virtual bool GetSketchCtxFlag4() = 0;
  virtual bool IsSketchFlagSet() = 0;  // the first is off, or the user projects edges in any case

  virtual bool IsFlatPatternSourceSketch(const UloRef<QNxNode>& node) = 0;  // a copy on the flat pattern follows it
  virtual bool IsCopiedSketch(const UloRef<QNxNode>& node) = 0;
  virtual bool IsConstraintOn3dSketch(const UloRef<QNxNode>& node) = 0;
  virtual bool IsDerived3dCurve(const UloRef<QNxNode>& node) = 0;
};
