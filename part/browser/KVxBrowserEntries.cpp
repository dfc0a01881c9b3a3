#include "browser/KVxBrowserEntries.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentation.h"
#include "browser/KVxEntryClasses.h"
#include "browser/KVxIconKeys.h"
#include "browser/features/KVxFeatureLook.h"
#include "lh/KVxEntryIconMapper.h"
#include "lh/LHxExternalEntry.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/part/QNxIFxPart.h"

static void RegisterIconKeys() {
#define ICON_KEYS(Entry, ...) __VA_ARGS__
#define KEY(Name, value) KVxEntryIconMapper::RegisterIcon(HWxGUID(value));
#include "browser/KVxIconKeys.def"
#undef ICON_KEYS
#undef KEY
  // Kinds of parts whose icons are not named by an entry
  for (const HWxGUID& key :
       {QNxIFxPart::guidMultiSolidPart, QNxIFxPart::guidSurfacePart, QNxIFxDesel::guidFactoryStandardIcon,
        QNxIFxDesel::guidMemberStandardIcon, QNxIFxDesel::guidCustomStandardIcon, KVxFlatPatternSubTypeCLSID,
        KVxPartPartRepresentation::GetPPRBrowserGuid(), KVxVQKFlatPatternPartRepresentation::GetVQKFPBrowserGuid(),
        KVxDataMFlatPatternPartRepresentation::GetDataMFPBrowserGuid()}) {
    KVxEntryIconMapper::RegisterIcon(key);
  }
}

void KVx::InitializeBrowserEntries() {
  RegisterIconKeys();
  MakeEntryBuilders();
  RegisterEntryPrefixes();
  GetExternalBrowserEntryType();
}

LHxExternalEntryType* KVx::GetExternalBrowserEntryType() {
  static LHxExternalEntryType type(L"ExternalBrowserEntryType");
  return &type;
}

namespace {
template <class Class>
const HWxGUID& ClassId() {
  return Class::Meta()->GetID();
}

struct Prefix {
  uint32_t message;
  std::initializer_list<HWxGUID> keys;
};
}  // namespace

void KVx::RegisterEntryPrefixes() {
  const Prefix prefixes[] = {
      {0x604B5F50, {ClassId<QNxStopNode>()}},
      {0x6004003A,
       {ClassId<QNxPlanarSketch>(), KVxIconKeys<KVxSketchEntry>::guidSharedSketch,
        KVxIconKeys<KVxSketchEntry>::guidCopiedToFlatPattern}},
      {0x60040070,
       {ClassId<QNxSketchFragment>(), KVxIconKeys<KVxSketchFragmentEntry>::guidSketchFragment,
        YLxReferenceFeatureEntry::guidReferenceFeature}},
      {0x6004007F, {ClassId<QNxPicture>()}},
      {0x60040083, {ClassId<QNxReferenceEdgeLoopId>()}},
      {0x60040081, {ClassId<QNxDecalFeature>()}},
      {0x6004003B, {ClassId<QNxSketch3d>(), KVxIconKeys<KVxSketch3dEntry>::guidSharedSketch3d}},
      {0x600400E6, {ClassId<QNxSketchRigidSetDef>()}},
      {0x600400E7, {ClassId<QNxRigidSetInstance2>()}},
      {0x6004007D, {ClassId<QNxIntersectionCurve>()}},
      {0x600400D3, {ClassId<QNxProjectCutEdges>()}},
      {0x600400CA,
       {ClassId<QNxCurveToSurfaceProjection>(), KVxIconKeys<KVxProjectCurveEntry>::guidProjectCurvesVector,
        KVxIconKeys<KVxProjectCurveEntry>::guidProjectCurvesNormal,
        KVxIconKeys<KVxProjectCurveEntry>::guidProjectCurvesWrap}},
      {0x600400F3, {ClassId<QNxSketchToSurfaceProjection>()}},
      {0x600400C5, {ClassId<QNxCurveOnSurface>(), QNxCurveOnSurface::guidSplineOnSurface}},
      {0x600400C6, {QNxCurveOnSurface::guidTwoPointGeodesic}},
      {0x600400C7, {QNxCurveOnSurface::guidPointVectorGeodesic}},
      {0x600400EF, {ClassId<QNxSilhouette3DCurves>()}},
      {0x6004008A, {ClassId<QNxHelixConstraint3>()}},
      {0x600400C8, {ClassId<QNxOffsetCurve3>()}},
      {0x60040038,
       {ClassId<QNxPlane>(), KVxIconKeys<KVxCGEntry>::guidFixedPlane, KVxIconKeys<KVxCGEntry>::guidSharedPlane,
        KVxIconKeys<KVxCGEntry>::guidFixedSharedPlane}},
      {0x60040037,
       {ClassId<QNxLine3>(), KVxIconKeys<KVxCGEntry>::guidFixedAxis, KVxIconKeys<KVxCGEntry>::guidSharedAxis,
        KVxIconKeys<KVxCGEntry>::guidFixedSharedAxis}},
      {0x60040039,
       {ClassId<QNxPoint3>(), KVxIconKeys<KVxCGEntry>::guidFixedPoint, KVxIconKeys<KVxCGEntry>::guidSharedPoint,
        KVxIconKeys<KVxCGEntry>::guidFixedSharedPoint}},
      {0x604B5F53, {ClassId<KVxPatternOccuranceEntry>()}},
      {0x604B5F5E, {ClassId<KVxPatternPartEntry>()}},
      {0x60040338, {ClassId<QNxUCS>(), KVxIconKeys<KVxUCSEntry>::guidActiveUCS}},
      {0x604B2D9D, {ClassId<KVxFolderEntry>()}},
      {0x604B2E2F, {ClassId<QNxSketchRigidSetDefsFolder>()}},
      {0x60040025, {ClassId<QNxBaseSolidCollector>()}},
      {0x604BF3E0, {ClassId<QNxImportFileObjectCollector>()}},
      {0x60040080, {ClassId<QNxMatchedLoop>(), ClassId<QNxMatchedEdge>()}},
      {0x600400E1, {KVxIconKeys<KVxBodyEntry>::guidSurfaceBody}},
      {0x600400E0, {KVxIconKeys<KVxBodyEntry>::guidSolidBody}},
      {0x600400F8, {ClassId<QNxEquationCurve2>()}},
      {0x600400F9, {ClassId<QNxEquationCurve3>()}},
      {0x6004010D, {ClassId<QNxTSplineMatchEdgeConstraint>()}},
      {0x6004010E, {ClassId<QNxTSplineMatchEdgeFolder>()}},
      {0x6004010F, {ClassId<QNxTSplineMiniDistanceConstraint>()}},
      {0x60040110, {ClassId<QNxTSplineMiniDistanceFolder>()}},
      {0x60040345, {ClassId<QNx3DPrinterDevice>()}},
      {0x600400F1, {ClassId<QNxMeshFeature>()}},
      {0x600400F0, {ClassId<QNxMeshFolder>()}},
  };
  for (const Prefix& prefix : prefixes) {
    for (const HWxGUID& key : prefix.keys) EntryPrefixMapper::RegisterPrefixId(key, prefix.message);
  }
  for (const KVxFeatureLook& look : KVxFeatureLook::All()) {
    if (look.name) EntryPrefixMapper::RegisterPrefixId(look.key, look.name);
    // Of several kinds with one key the first one counts.
    if (look.name && !look.sharedKey.IsNull() && !EntryPrefixMapper::IsKnown(look.sharedKey)) {
      EntryPrefixMapper::RegisterPrefixId(look.sharedKey, look.name);
    }
  }
}
