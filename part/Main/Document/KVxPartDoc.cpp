/*
 * Finds the data of a part document: its part, segments, scene and browser nodes, managers and
 * settings. The getters read roots that lie in the document's segments, and several fall back to
 * the document's own root when no representation supplies an answer. What depends on the
 * representation is decided in Choose, which GetPart and RepresentationSegment share; the scene
 * root and the design views have rules of their own. A few getters also write: they migrate a
 * missing root, make the hospital or keep the arrangement they found.
 */
#include "Main/Document/KVxPartDoc.h"

#include "Main/Document/KVxInitData.h"
#include "Main/Document/KVxPartDocAggregate.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/Document/KVxSceneDocBuilders.h"
#include "Main/EditModes/KVxEditContext.h"
#include "Main/Representations/KVxFlatPatternMgrs.h"
#include "Main/Representations/KVxForms.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Segments/KVxAppData.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSelectionSet.h"
#include "gz/OWxStylesManager.h"
#include "hwx/HWxUtil.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxArrangement.h"
#include "others/oy/OYxCollector.h"
#include "others/xj/XJxBOM.h"
#include "qn/compute/HWxHospital.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxSettings.h"
#include "qn/part/QNxUsePrimaryPart.h"
#include "qn/units/QNxUnitManager.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxScenePath.h"
#include "ulo/UloDatabase.h"
#include "zo/handles/UloKernelEntityContainer.h"

static constexpr HWxGUID typeInfo{L"{4D29B490-49B2-11D0-93C3-7E0706000000}"};

// Each wrapper ties a segment name to its type. The roots in the header are built from these
// wrappers, so a wrapper has to stay declared before its roots there.
KVxPartDoc::KVxPartDoc(GZxIFxDocProvider* provider)
    : YLxSceneDoc(provider),
      app_(this, L"KvAppSegment", KVx::AppSegType(), 4),
      brep_(this, L"KvBRepSegment", KVx::BrepSegType(), 2),
      browser_(this, L"KvBrowserSegment", KVx::LHxSegType(), 3),
      rv_(this, L"KvRVSegment", KVx::RvSegType(), 1),
      graphics_(this, L"KvGraphicsSegment", KVx::HQxSegType(), 1),
      result_(this, L"KvResultSegment", KVx::ResultSegType(), 1),
      oyData_(this, L"OyDataSegment", KVx::OyDataSegType(), 2),
      oyScene_(this, L"OySceneSegment", KVx::OySceneSegType(), 1),
      designView_(this, L"DesignViewSegment", GZx::DesignViewManagerSegType(), 1),
      editContext_(std::make_unique<KVxEditContext>(this)),
      aggregate_(std::make_unique<COMAggre>(this)) {
  SetDocumentType(1);
  GetPreviewSelectionSet()->SetAlwaysVisible(true);
  SetExtensionBuilder(KVxIFxSceneDocExBuilder_KV::Get());
}

KVxPartDoc::~KVxPartDoc() = default;

// Pastes an L before the text to make it a wide literal. The GUID is a constexpr local, so the
// reference stays valid and is ready even while the members that use it as a key are being
// initialised.
#define ROOT_GUID(Name, text)               \
  const HWxGUID& KVxPartDoc::Name() {       \
    static constexpr HWxGUID guid{L##text}; \
    return guid;                            \
  }
ROOT_GUID(GetGlobalBOMGuid, "{97140912-0FF4-41B4-8DFB-5DDF7ADCDFCF}")
ROOT_GUID(GetRepresentationManagerGuid, "{1A2D4860-89F1-43C9-B4C7-72F90A8888D4}")
ROOT_GUID(GetFlatPatternOrientationManagerGuid, "{7DAFAD7C-378E-40FB-A615-5AD32EFE9E33}")
ROOT_GUID(GetFlatPatternBendOrderManagerGuid, "{0D332351-A6B9-491F-AC33-8A493F26AB1E}")
ROOT_GUID(RootPartEntryGuid, "{58DEB11B-269D-4B62-BF16-21467CACB33C}")
ROOT_GUID(RootPartNodeGuid, "{140C70C3-68D4-409E-92D6-C90F32B321D4}")
ROOT_GUID(FlatPartNodeGuid, "{CCFFFF47-49C4-4F4C-A4CC-FFF4C800A327}")
ROOT_GUID(RootFlatPatternPartGuid, "{43335EEA-A627-49A8-9EE1-3447E1A2CBDA}")
#undef ROOT_GUID

KVxPartDocEx* KVxPartDoc::PartDocExtra() { return KVxPartDocEx::Head(); }

HWxGUID KVxPartDoc::GetTypeInfoGuid() const { return typeInfo; }
// The added reference belongs to the caller, who has to release it, as COM asks for an interface
// pointer that is handed out.
IUnknown* KVxPartDoc::QueryControllingUnknown() {
  aggregate_->AddRef();
  return aggregate_.get();
}

// Null with fewer than two representations, as there is nothing to choose between; callers then
// use the document's own data.
UloRef<KVxPartRepresentation> KVxPartDoc::ApiRepresentation() {
  UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  if (!manager || manager->NumRepresentations() < 2) return {};
  return manager->GetRepresentation(HWxUtil::GetAPIRepresentation());
}

// Tries the sources by rank: the override to the primary part, the form in work in this database,
// the representation named by a running API call, then the document's own. An empty answer from a
// form or representation falls through to own(). For example, a call that names representation 2
// gets the value of 2, but own() if that value is null.
template <class R, class Own, class Primary, class OfRepresentation>
R KVxPartDoc::Choose(Own own, Primary primary, OfRepresentation ofRepresentation) {
  if (QNxUsePrimaryPart::UsePrimaryPart()) return primary();
  // A form in work outranks the API call: once there is one, the representation named by the call
  // isn't looked at, even if the form yields nothing.
  if (const UloRef<QNxPart> part = QNxFormInWork::In(GetUloDb())) {
    if (part == GetPrimaryPart()) return primary();
    const UloRef<KVxPartRepresentation> form = KVxForms::Of(this, part);
    if (R found = form ? ofRepresentation(*form) : R()) return found;
  } else if (HWxUtil::GetInAPICall()) {
    // Index 0 stands for the primary part, so no representation has to be looked up.
    if (HWxUtil::GetAPIRepresentation() == 0) return primary();
    if (UloRef<KVxPartRepresentation> representation = ApiRepresentation()) {
      if (R found = ofRepresentation(*representation)) return found;
    }
  }
  return own();
}

UloRef<QNxPart> KVxPartDoc::GetPart() {
  return Choose<UloRef<QNxPart>>([&] { return part_.Get(); }, [&] { return GetPrimaryPart(); },
                                 [](KVxPartRepresentation& r) { return r.GetPart(); });
}

// Doesn't go through Choose, which calls it for its primary answer; doing so would recurse.
// Without any representation the part in the document's own segment is the primary one.
UloRef<QNxPart> KVxPartDoc::GetPrimaryPart() {
  UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  return manager && manager->NumRepresentations() > 0 ? manager->GetPrimaryPart() : part_.Get();
}

UloRef<QNxDesignUnit> KVxPartDoc::GetDesignUnit() { return GetPart(); }
UloRef<QNxDesignUnit> KVxPartDoc::GetPrimaryDesignUnit() { return GetPrimaryPart(); }

void KVxPartDoc::GetSketches(std::vector<UloRef<QNxSketch>>& sketches) {
  if (UloRef<QNxPart> part = part_.Get()) part->GetAllSketches(sketches);
}

UloSegment* KVxPartDoc::GetPrimaryGraphicsSegment() { return graphics_.Segment(); }
UloSegment* KVxPartDoc::GetPrimaryBREPSegment() { return brep_.Segment(); }
UloSegment* KVxPartDoc::GetBrowserSegment() { return browser_.Segment(); }

UloSegment* KVxPartDoc::GetGraphicsSegment() {
  return RepresentationSegment(graphics_, &KVxPartRepresentation::GetGraphicsSegment);
}
UloSegment* KVxPartDoc::GetBREPSegment() {
  return RepresentationSegment(brep_, &KVxPartRepresentation::GetBrepSegment);
}

// Here the document's own answer is the segment of the active representation, while the primary
// answer is the wrapper's segment. With one representation or none, both are the wrapper's.
UloSegment* KVxPartDoc::RepresentationSegment(const GZxSegWrapper& own,
                                              UloSegment* (KVxPartRepresentation::*get)() const) {
  auto itself = [&] { return own.Segment(); };
  auto active = [&]() -> UloSegment* {
    UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
    UloRef<KVxPartRepresentation> representation;
    if (manager && manager->NumRepresentations() > 1) representation = manager->GetActiveRepresentation();
    UloSegment* segment = representation ? (representation.Get()->*get)() : nullptr;
    // A representation without such a segment falls back to the document's, so null means that
    // this one is missing too.
    return segment ? segment : own.Segment();
  };
  return Choose<UloSegment*>(active, itself, [&](KVxPartRepresentation& r) { return (r.*get)(); });
}

UloSegment* KVxPartDoc::GetNotebookSegment() {
  return GetUloDb() ? GetUloDb()->LoadSegment(L"NBNotebookSegment") : nullptr;
}

// Follows the override and the API call but, unlike Choose, not a form in work. A named
// representation without a scene root gives way to the document's root.
UloRef<TQxGroupNode> KVxPartDoc::GetSceneRoot() {
  if (QNxUsePrimaryPart::UsePrimaryPart()) return GetPrimarySceneRoot();
  const bool isNamed = HWxUtil::GetInAPICall() && HWxUtil::GetAPIRepresentation() != 0;
  const UloRef<KVxPartRepresentation> named = isNamed ? ApiRepresentation() : nullptr;
  return named && named->GetSceneRoot() ? named->GetSceneRoot() : sceneRoot_.Get();
}

// The part node of the primary representation serves as its scene root; the stored root stands in
// while there is no such node.
UloRef<TQxGroupNode> KVxPartDoc::GetPrimarySceneRoot() {
  UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  if (manager && manager->NumRepresentations() > 0) {
    if (UloRef<KVxPartNode> node = manager->GetPrimaryPartNode()) return node;
  }
  return sceneRoot_.Get();
}

UloRef<KVxPartNode> KVxPartDoc::GetRootPartNode() {
  if (!GetUloDb()) return {};
  // Migration runs on the first request that finds no root. The root is read again afterwards, as
  // the migration returns nothing.
  if (!rootPartNode_.Get()) MigrateRootPartNode();
  return rootPartNode_.Get();
}

// The node is the last one on the path to the target of the edit context, so the answer changes
// with what is being edited.
void KVxPartDoc::GetComponentNode(UloRef<TQxGroupNode>& node) {
  TQxScenePath path;
  editContext_->FillTargetPath(path);
  node = UloRef<TQxGroupNode>(path.Last());
}

UloRef<LHxDocManager> KVxPartDoc::GetBrowserMgr() { return browserMgr_.Get(); }
UloRef<KVxEntryManager> KVxPartDoc::GetEntryManager() { return entryManager_.Get(); }

UloRef<LHxEntry> KVxPartDoc::GetBrowserRoot() {
  if (!rootPartEntry_.Get()) MigrateBrowserRoot();
  return rootPartEntry_.Get();
}

UloRef<LHxArrangement> KVxPartDoc::GetDefaultArrangement() {
  // Kept once found. While there is no browser manager the member stays null, and the next call
  // tries again.
  if (!defaultArrangement_) {
    if (UloRef<LHxDocManager> manager = GetBrowserMgr()) defaultArrangement_ = manager->GetArrangement(L"KvDefault");
  }
  return defaultArrangement_;
}

UloRef<HWxHospital> KVxPartDoc::GetHospital() { return hospital_.Get(); }
// Makes the hospital in the browser segment, where its root lies, on the first call; later calls
// return that one. GetHospital only looks and may return null.
UloRef<HWxHospital> KVxPartDoc::MakeHospital() {
  if (!hospital_.Get()) hospital_.Set(UloRef<HWxHospital>(Ulo::New<QNxHospital>(GetBrowserSegment(), true)));
  return hospital_.Get();
}

UloRef<KVxAppData> KVxPartDoc::GetAppData() { return appData_.Get(); }
UloRef<QNxUnitManager> KVxPartDoc::GetUnitMgr() { return unitMgr_.Get(); }
UloRef<UloKernelEntityContainer> KVxPartDoc::GetBodyContainer() { return bodyContainer_.Get(); }
UloRef<XJxBOM> KVxPartDoc::GetBOM() { return bom_.Get(); }
UloRef<KVxPartRepresentationMgr> KVxPartDoc::GetRepresentationManager() { return representations_.Get(); }
UloRef<KVxFlatPatternOrientationMgr> KVxPartDoc::GetFlatPatternOrientationManager() { return orientations_.Get(); }
UloRef<KVxFlatPatternBendOrderMgr> KVxPartDoc::GetFlatPatternBendOrderManager() { return bendOrders_.Get(); }

// Has no fallback, unlike GetPrimaryPart: without representations the result is null, though the
// segment has a component root.
UloRef<ZOxBrepComponent> KVxPartDoc::GetPrimaryBrepComponent() {
  UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  if (!manager || manager->NumRepresentations() == 0) return {};
  return manager->GetPrimaryBrepComponent();
}

// Prefers the form in work, then the active representation, then the document's own manager. A
// running API call has no influence here. A form that has been found decides alone, even if its
// manager is null.
UloRef<GZxDesignViewManager> KVxPartDoc::GetDesignViewMgr() {
  const UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  UloRef<KVxPartRepresentation> form = KVxForms::Of(this, QNxFormInWork::In(GetUloDb()));
  if (!form && manager) form = manager->GetActiveRepresentation();
  return form ? form->GetDesignViewMgr() : designViewMgr_.Get();
}

// The form that the node belongs to comes first; a node outside the forms gets the manager that is
// current for the document.
UloRef<GZxDesignViewManager> KVxPartDoc::GetDesignViewMgrOf(const UloRef<QNxNode>& node) {
  const UloRef<KVxPartRepresentation> form = KVxForms::Of(this, node);
  return form ? form->GetDesignViewMgr() : GetDesignViewMgr();
}

// The reverse of the lookup above: searches the representations for the one that holds this
// manager. The test of manager in the loop condition skips the search when there is none, and a
// manager not found there, such as the document's own, leads to the current design unit.
UloRef<QNxDesignUnit> KVxPartDoc::GetDesignUnitOf(const GZxDesignViewManager* views) {
  const UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  for (uint32_t i = 0; manager && i < manager->NumRepresentations(); ++i) {
    const UloRef<KVxPartRepresentation> form = manager->GetRepresentation(i);
    if (form && form->GetDesignViewMgr() == UloRef<GZxDesignViewManager>(views)) return form->GetPart();
  }
  return GetDesignUnit();
}

// The settings are members of the application data; without it there are none.
template <class T>
static UloRef<T> Setting(const UloRef<KVxAppData>& data, UloField<UloRef<T>> KVxAppData::*member) {
  return data ? ((*data).*member).Get() : UloRef<T>();
}

// This getter and those below differ only in the member they name; Setting deduces the type from
// it and gives null without application data.
UloRef<QNxSketchGridSettings> KVxPartDoc::GetSketchGridSettings() {
  return Setting(GetAppData(), &KVxAppData::sketchGridSettings);
}
UloRef<QNxSketch3dSettings> KVxPartDoc::GetSketch3dSettings() {
  return Setting(GetAppData(), &KVxAppData::sketch3dSettings);
}
UloRef<QNxModelingSettings> KVxPartDoc::GetModelingSettings() {
  return Setting(GetAppData(), &KVxAppData::modelingSettings);
}
UloRef<QNxDocumentSettings> KVxPartDoc::GetDocumentSettings() {
  return Setting(GetAppData(), &KVxAppData::documentSettings);
}
UloRef<QNxSTLMeshSettings> KVxPartDoc::GetSTLMeshSettings() {
  return Setting(GetAppData(), &KVxAppData::stlMeshSettings);
}
UloRef<QNxDocDisplaySettings> KVxPartDoc::GetDocDisplaySettings() {
  return Setting(GetAppData(), &KVxAppData::displaySettings);
}

// Puts new settings in place of present ones, so a caller who wants to keep those has to ask
// GetSTLMeshSettings first. Without application data there is nowhere to store them, and nothing
// is made.
void KVxPartDoc::CreateSTLMeshSettings() {
  UloRef<KVxAppData> data = GetAppData();
  if (data) data->stlMeshSettings = UloRef<QNxSTLMeshSettings>(Ulo::New<QNxSTLMeshSettings>(GetAppSegment()));
}
