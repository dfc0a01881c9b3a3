/*
 * Builds the constraint nodes that record a flat pattern and its placement. Each constructor hands
 * the nodes that the constraint depends on to the QNxDirectedConstraint base, and some also keep
 * them in fields for their getters. The matrices of the aligners are not set here but come in
 * later through SetMatrix.
 */
#include "qn/body/DYxFlatPattern.h"

#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateChooser.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloSegmentMigrator.h"

ULO_REGISTER(DYxFlatPatternBrowserRep)
ULO_REGISTER(DYxFlatPatternConstraint)
ULO_REGISTER(DYxVQKFlatPattern)
ULO_REGISTER(DYxFullFlatPatternProj)
ULO_REGISTER(DYxFlatPatternPartAttribute)
ULO_REGISTER(DYxOppositeFace)
ULO_REGISTER(DYxVQKFlatPatternAligner)
ULO_REGISTER(DYxVQKFlatPatternAlignerData)
ULO_REGISTER(DYxVQKFlatPatternAlignerDataCollector)
ULO_REGISTER(DYxVQKFlatPatternNamedAligner)
ULO_REGISTER(DYxExtentsObserver)

DYxFlatPatternConstraint::DYxFlatPatternConstraint(const UloRef<QNxFragment>& fragment,
                                                   const UloRef<QNxFeature>& feature)
    : QNxDirectedConstraint(fragment, {feature}),
      feature_(feature),
      rep_(QNx::Make<DYxFlatPatternBrowserRep>(fragment)) {}

// The old face must be released while startFace_ still names it; once the field is overwritten,
// its dependency could no longer be found. Setting the same face again releases it and then ties
// it anew.
void DYxFlatPatternConstraint::SetStartFace(const UloRef<QNxMatchedFace>& face) {
  StopDependingOn(startFace_.Get());
  DependOn(face);
  startFace_ = face;
}

HWxResult DYxVQKFlatPattern::PostRestore(uint16_t stored) {
  HWX_TRY(PostRestoreBase<DYxFlatPatternConstraint>());
  // Only a record stored as 0 is queued for the segment's migration, after its base has been
  // restored. Without a context it stays as it is, and the restore still succeeds.
  auto* context = stored == 0 ? Ulo::SegmentMigrationContextUloRef(Segment(), Meta(), 0) : nullptr;
  if (context) context->Add(UloRefBase(this));
  return {};
}

DYxOppositeFace::DYxOppositeFace(const UloRef<QNxFragment>& fragment, const UloRef<QNxMatchedFace>& face,
                                 const UloRef<QNxMatchedFace>& chosen, const UloRef<QNxBool>& opposite)
    : QNxDirectedConstraint(fragment, {face, opposite}, {chosen}) {}

DYxVQKFlatPatternAligner::DYxVQKFlatPatternAligner(const UloRef<QNxFragment>& fragment,
                                                   const UloRef<QNxBool>& horizontal, const UloRef<QNxBool>& flip,
                                                   const UloRef<QNxEdgeId>& edge, const UloRef<QNxMatchedVertex>& start,
                                                   const UloRef<QNxMatchedVertex>& end)
    : QNxDirectedConstraint(fragment, {horizontal, flip, edge, start, end}),
      horizontal_(horizontal),
      flip_(flip),
      edge_(edge),
      start_(start),
      end_(end) {}

// Neither node is kept in a field, so both are reachable only through the base. The last argument
// is ignored.
DYxVQKFlatPatternNamedAligner::DYxVQKFlatPatternNamedAligner(const UloRef<QNxFragment>& fragment,
                                                             const UloRef<QNxFeature>& feature,
                                                             const UloRef<QNxChosenState>& orientation, int)
    : QNxDirectedConstraint(fragment, {feature, orientation}) {}
