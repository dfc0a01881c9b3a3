#include <IntTools_BeanFaceIntersector.hxx>
#include <IntTools_CurveRangeLocalizeData.hxx>
#include <IntTools_SurfaceRangeLocalizeData.hxx>

#include "zo/body/standins/KernelsOwn.h"

// Stands in for the kernel's own function, since the dynamic linker finds it first. That finds the pieces of an edge
// and of a free-form face which may meet, and the kernel then compares all of them with each other. Beside an edge that
// is only known by and large there are too many for that: false sends the kernel another way, which Patience watches.
Standard_Boolean IntTools_BeanFaceIntersector::LocalizeSolutions(
    const IntTools_CurveRangeSample& curve, const Bnd_Box& aroundCurve, const IntTools_SurfaceRangeSample& surface,
    const Bnd_Box& aroundSurface, IntTools_CurveRangeLocalizeData& curveData,
    IntTools_SurfaceRangeLocalizeData& surfaceData, IntTools_ListOfCurveRangeSample& curvePieces,
    IntTools_ListOfSurfaceRangeSample& surfacePieces) {
  using Function =
      bool(IntTools_BeanFaceIntersector*, const IntTools_CurveRangeSample&, const Bnd_Box&,
           const IntTools_SurfaceRangeSample&, const Bnd_Box&, IntTools_CurveRangeLocalizeData&,
           IntTools_SurfaceRangeLocalizeData&, IntTools_ListOfCurveRangeSample&, IntTools_ListOfSurfaceRangeSample&);
  const auto own = zox::KernelsOwn<
      "_ZN28IntTools_BeanFaceIntersector17LocalizeSolutionsERK25IntTools_CurveRangeSampleRK7Bnd_BoxRK27IntTools_"
      "SurfaceRangeSampleS5_R31IntTools_CurveRangeLocalizeDataR33IntTools_SurfaceRangeLocalizeDataR16NCollection_"
      "ListIS0_ERSD_IS6_E",
      Function>::Get();
  constexpr int kMostPieces = 5000;  // usually there are less than 500
  return own(this, curve, aroundCurve, surface, aroundSurface, curveData, surfaceData, curvePieces, surfacePieces) &&
         surfacePieces.Extent() <= kMostPieces;
}
