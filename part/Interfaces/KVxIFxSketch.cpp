/*
 * Finds the sketch being edited in a part document and tells what kind of sketch object a node is.
 * Command contexts come from document_; the methods here pass them on or read the sketch and flags
 * from them. The node tests convert the reference to the wanted type and take a null result as no.
 */
#include "Interfaces/KVxIFxSketch.h"

#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "others/dy/DYxTransposeSketch.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/YLxCommandCtx.h"

namespace {
// Tries the kinds from left to right and stops at the first that fits; a null node fits none.
template <class... Kinds>
bool IsAnyOf(const UloRef<QNxNode>& node) {
  return (!!UloRef<Kinds>(node) || ...);
}
}  // namespace

YLxCommandCtx* KVxIFxSketch::GetCommandCtx(bool create) { return document_->GetCommandCtx(create); }
YLxCommandCtx* KVxIFxSketch::CreateCommandCtx(const UloRef<QNxOccurrence>& occurrence) {
  return document_->CreateCommandCtx(occurrence);
}
YLxCommandCtx* KVxIFxSketch::GetCommandCtx3d(bool create) { return document_->GetCommandCtx3d(create); }
YLxCommandCtx* KVxIFxSketch::GetSolidEditCtx(bool create) { return document_->GetSolidEditCtx(create); }

UloRef<QNxPlanarSketch> KVxIFxSketch::GetEditSketch() {
  // Passing false keeps a mere question about the edited sketch from creating a command context.
  const YLxCommandCtx* mode = GetCommandCtx(false);
  return mode ? mode->GetSketch() : nullptr;
}
UloRef<QNxSketch3d> KVxIFxSketch::GetEditSketch3d() {
  const YLxCommandCtx* mode = GetCommandCtx3d(false);
  return mode ? mode->GetSketch3d() : nullptr;
}
// True also covers the case with nothing to detach. Otherwise the result is that of the executed
// request.
bool KVxIFxSketch::DetachEditSketch() {
  if (!GetEditSketch()) return true;
  const SmartPtr<NFxSketchDetachReq> leave = new NFxSketchDetachReq(document_->GetPart());
  return leave->Execute(document_).IsOk();
}

bool KVxIFxSketch::IsFlagOn(size_t flag) {
  const NFxCommandCtx* mode = document_->CreateCommandCtx(nullptr);
  return mode && mode->flags[flag];
}
// Asks with true, so this query can create the command context. If flag 1 is on, the preference
// alone decides.
bool KVxIFxSketch::IsSketchFlagSet() {
  return (GetCommandCtx(true) && !GetSketchCtxFlag1()) ||
         SVxUtil::GetPreferences()->GetSketchPreferences().autoProjectEdges;
}

bool KVxIFxSketch::IsFlatPatternSourceSketch(const UloRef<QNxNode>& node) {
  return !!DYxTransposeSketchUtil::GetCopiedSketch(UloRef<QNxPlanarSketch>(node));  // one off the sheet has none
}
bool KVxIFxSketch::IsCopiedSketch(const UloRef<QNxNode>& node) {
  const UloRef<QNxPlanarSketch> sketch(node);
  return sketch && sketch->IsCopiedURSketch();
}
bool KVxIFxSketch::IsConstraintOn3dSketch(const UloRef<QNxNode>& node) {
  const UloRef<QNxConstraint3> constraint(node);
  return constraint && constraint->GetSketch3d();
}
// The projection interface is tested by dynamic_cast on the node itself, after a null check, and
// not through a UloRef like the other kinds.
bool KVxIFxSketch::IsDerived3dCurve(const UloRef<QNxNode>& node) {
  return IsAnyOf<QNxIntersectionCurve, QNxProjectCutEdges, QNxReferenceEdgeLoopId, QNxSilhouette3DCurves,
                 QNxEquationCurve, QNxCurveOnSurface, QNxOffsetCurve3>(node) ||
         (node && dynamic_cast<const IToSurfaceProjection*>(node.Get()));
}
