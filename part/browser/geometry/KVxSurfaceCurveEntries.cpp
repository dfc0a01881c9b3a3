/*
 * Chooses icons for curves on surfaces and for projections onto surfaces. A curve entry takes its
 * kind from the curve when it is made. A projection entry asks its subject each time that is
 * loaded, and falls back on the kind it kept when it is not.
 */
#include "browser/geometry/KVxSurfaceCurveEntries.h"

#include "ulo/UloStream.h"

ULO_REGISTER(H4xCurveOnSurfaceEntry)
ULO_REGISTER(KVxProjectCurveEntry)
ULO_REGISTER(KVxProjectSketchEntry)

H4xCurveOnSurfaceEntry::H4xCurveOnSurfaceEntry(const UloRef<LHxArrangement>& arrangement,
                                               const UloRef<QNxCurveOnSurface>& curve)
    : KVxEntryFrame(arrangement, curve), kind_(curve->GetKind()) {}

H4xCurveOnSurfaceEntry::H4xCurveOnSurfaceEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxCurveOnSurface>& curve,
                                               const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, curve, anchor, before), kind_(curve->GetKind()) {}

const HWxGUID& H4xCurveOnSurfaceEntry::GetIconGuid() const {
  switch (kind_) {
    case QNxCurveOnSurface::kTwoPointGeodesic:
      return QNxCurveOnSurface::guidTwoPointGeodesic;
    case QNxCurveOnSurface::kPointVectorGeodesic:
      return QNxCurveOnSurface::guidPointVectorGeodesic;
    default:
      return QNxCurveOnSurface::guidSplineOnSurface;
  }
}

template <class Self, class Projection>
const HWxGUID& KVxProjectionEntry<Self, Projection>::GetIconGuid() const {
  using Icons = KVxIconKeys<KVxProjectCurveEntry>;
  // The subject is not loaded for the sake of an icon; null leads on to the kept kind.
  const UloRef<Projection> projection(this->Subject().IsLoaded() ? this->Subject() : nullptr);
  if (projection) {  // in a damaged file the subject may be anything
    switch (projection->GetProjectionType()) {
      case IToSurfaceProjection::kVector:
        kind_ = E_Vector;
        break;
      case IToSurfaceProjection::kNormal:
        kind_ = E_Normal;
        break;
      case IToSurfaceProjection::kWrap:
        kind_ = E_Wrap;
        break;
      default:
        // A type not known here leaves the kept kind untouched.
        return Projection::Meta()->GetID();
    }
  }
  // E_Unknown ends up with the vector icon, just like E_Vector.
  return kind_ == E_Normal ? Icons::guidProjectCurvesNormal
         : kind_ == E_Wrap ? Icons::guidProjectCurvesWrap
                           : Icons::guidProjectCurvesVector;
}

// GetIconGuid is defined only in this source file, so each projection entry needs its
// instantiation here, or it won't link.
template class KVxProjectionEntry<KVxProjectCurveEntry, QNxCurveToSurfaceProjection>;
template class KVxProjectionEntry<KVxProjectSketchEntry, QNxSketchToSurfaceProjection>;
