#pragma once

#include <cstddef>
#include <span>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "zo/body/Topology.h"

class QNxBody;
class QNxBodyStateSet;
class QNxFeature;
class QNxFeatureStep;
class WrgMatrix3d;

// The functions that compute each kind of feature, one file each
HWxResult ComputeBase(QNxFeatureStep& step);
HWxResult ComputeBend(QNxFeatureStep& step);
HWxResult ComputeBoundaryPatch(QNxFeatureStep& step);
HWxResult ComputeBoundaryPatch3d(QNxFeatureStep& step);
HWxResult ComputeChamfer(QNxFeatureStep& step);
HWxResult ComputeCircularPattern(QNxFeatureStep& step);
HWxResult ComputeCoil(QNxFeatureStep& step);
HWxResult ComputeCombine(QNxFeatureStep& step);
HWxResult ComputeDecal(QNxFeatureStep& step);
HWxResult ComputeDeleteFace(QNxFeatureStep& step);
HWxResult ComputeEmboss(QNxFeatureStep& step);
HWxResult ComputeExtend(QNxFeatureStep& step);
HWxResult ComputeExtrusion(QNxFeatureStep& step);
HWxResult ComputeFillDrain(QNxFeatureStep& step);
HWxResult ComputeFillet(QNxFeatureStep& step);
HWxResult ComputeFreeform(QNxFeatureStep& step);
HWxResult ComputeHole(QNxFeatureStep& step);
HWxResult ComputeLoft(QNxFeatureStep& step);
HWxResult ComputeMirrorPattern(QNxFeatureStep& step);
HWxResult ComputeMoveFace(QNxFeatureStep& step);
HWxResult ComputeRectangularPattern(QNxFeatureStep& step);
HWxResult ComputeReplaceFace(QNxFeatureStep& step);
HWxResult ComputeRevolution(QNxFeatureStep& step);
HWxResult ComputeRib(QNxFeatureStep& step);
HWxResult ComputeRuledSurface(QNxFeatureStep& step);
HWxResult ComputeShell(QNxFeatureStep& step);
HWxResult ComputeSketchPattern(QNxFeatureStep& step);
HWxResult ComputeSplit(QNxFeatureStep& step);
HWxResult ComputeStitch(QNxFeatureStep& step);
HWxResult ComputeSweep(QNxFeatureStep& step);
HWxResult ComputeTaper(QNxFeatureStep& step);
HWxResult ComputeThicken(QNxFeatureStep& step);
HWxResult ComputeThread(QNxFeatureStep& step);
HWxResult ComputeTransformation(QNxFeatureStep& step);
HWxResult ComputeTrim(QNxFeatureStep& step);

// Joins tools to a body, cuts them from it or leaves what they have in common. The operation is a QNxOperationEnum.
HWxResult ApplyTools(zox::FeatureName feature, int operation, const zox::Topology& blank,
                     std::span<const zox::TopologyPtr> tools, zox::TopologyPtr& result);

// How a feature that moves bodies moves them, all in all.
WrgMatrix3d MoveBy(const UloRef<QNxFeature>& transformation);

HWxResult CheckWhole(const zox::Topology& body);  // that the kernel finds no fault in it
// Whether an operation has left a shape as it was: edges are named after the faces around them.
bool IsSame(const zox::Topology& a, const zox::Topology& b);

// Ends features that make a solid. By the operation, a QNxOperationEnum, it becomes a new body, or is joined to, cut
// from or intersected with others. A feature that changes none of them fails. Where cuts with the solid go wrong
// without a word the results are checked.
HWxResult LeaveSolid(QNxFeatureStep& step, int operation, const UloRef<QNxBody>& newBody,
                     const UloRef<QNxBodyStateSet>& changed, const zox::TopologyPtr& made, bool needsCheck = false);

// Ends kinds that can make a sheet as well: by the operation at one position, the result becomes the body at the second
// one, or goes to the solids at the third one, of which the first is the new body.
HWxResult LeaveSolidOrSheet(QNxFeatureStep& step, size_t operation, size_t sheet, size_t solids,
                            const zox::TopologyPtr& made, bool needsCheck = false);
