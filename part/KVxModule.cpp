/*
 * Sets up the part library when it is loaded and takes it down when it is unloaded. The work is a
 * table of steps, each with a function for attaching and one for detaching, either of which may be
 * null. Some steps keep a single object alive, others put a function of this library into a slot
 * of a lower one and clear the slot again, so that no pointer into unloaded code stays behind. The
 * static object at the end drives the table through its constructor and destructor.
 */
#include "Interfaces/KVQNxIFxShrinkWrapUtil.h"
#include "Interfaces/KVxIFxBodyEntry.h"
#include "Interfaces/KVxIFxChamferDetectorUtil.h"
#include "Interfaces/KVxIFxObjectStyleSupport.h"
#include "Interfaces/KVxIFxPartDesignViewUtil.h"
#include "Interfaces/KVxIFxPartDocUtil.h"
#include "Interfaces/KVxIFxPartUtil.h"
#include "Interfaces/KVxIFxSheetMetalPartEntry.h"
#include "Interfaces/KVxPartDocInterfaces.h"
#include "Main/Derived/DerivedSource.h"
#include "Main/Document/KVxFeatureDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/Document/KVxSceneDocBuilders.h"
#include "Main/KVxApplet.h"
#include "Main/KVxSVxClientContext.h"
#include "Main/KVxUtil.h"
#include "Main/Migrators/KVxFeatureMigrateObserver.h"
#include "Main/Migrators/KVxMigrators.h"
#include "Main/Segments/KVxSegmentNotifier.h"
#include "Request/CopyPaste/CopyPasteFeatureData.h"
#include "afx/AfxModule.h"
#include "browser/KVxBrowserContext.h"
#include "browser/KVxBrowserEntries.h"
#include "gz/GZxDocTemplate.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxUtil.h"
#include "lh/KVxEntryBase.h"
#include "others/ufr/UFRx.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitManager.h"
#include "ulo/UloDatabase.h"

namespace {

// An object that lives as long as the module
template <class T>
constinit T* kept = nullptr;
// The variable template gives each type a pointer of its own, so there is one kept object per
// type. A second Make without End between them would lose the first object.
template <class T>
void Make() {
  kept<T> = new T;
}
// Deleting null does nothing, so this may run for an object that was not made. Setting the pointer
// back to null allows another Make later.
template <class T>
void End() {
  delete kept<T>;
  kept<T> = nullptr;
}
template <class T>
constexpr AfxModuleStep Keep{&Make<T>, &End<T>};

// A function that a lower library calls as long as the module lives.
template <auto* slot, auto function>
constexpr AfxModuleStep Lend{[] { *slot = function; }, [] { *slot = nullptr; }};

// A part is named after its file, or after its database as long as it has none.
std::wstring KVxComponentInstanceName(const UloRef<QNxComponent>& component) {
  // An object that belongs to no document gets an empty name.
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(component);
  if (!document) return {};
  const std::wstring name = UFRx::FileNameAndExt(document->GetPathName());
  // A document saved as Plate.ipt gives its file name here; one without a path falls through to
  // the display name of its database location.
  return name.empty() ? HWxPathLocation(HWxPath(document->GetUloDb()->Path())).DisplayName(1, -1) : name;
}

// An object outside a document gets an empty reference, not an error.
UloRef<QNxUnitManager> UnitManagerOf(const UloRefBase& object) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(object);
  return document ? document->GetUnitMgr() : UloRef<QNxUnitManager>();
}

// The cast gives null for an object without a document and for documents of other kinds. For part
// documents the primary part is returned, whichever form is current.
UloRef<QNxPart> FoldedPartOf(const UloRef<UloIDed>& object) {
  auto* document = dynamic_cast<KVxPartDoc*>(SVxDocUtil::DocumentOf(object));
  return document ? document->GetPrimaryPart() : nullptr;
}

// Part documents come from the factory that the applet gives to their template.
void SetFeatureDocClass(CRuntimeClass* documentClass) {
  // The template must be registered before this step runs, since the lookup result is used
  // directly. Detaching passes null, so that the template does not keep a pointer to a class of
  // the unloaded library.
  constexpr HWxGUID featureTemplate{L"{62FBB030-24C7-11D3-B78D-0060B0F159EF}"};
  SVxUtil::GetDocTemplate(featureTemplate)->SetDocClass(documentClass);
}

bool IsUnderSubstitute(const KVxEntryBase& entry) { return KVxUtil::IsEntryUnderSubstitute(entry); }

// Both the functions and the captureless lambdas here are plain addresses, which lets the table be
// a constant.
constexpr AfxModuleStep steps[] = {
    Keep<KVxIFxChamferDetectorUtil>,
    Keep<KVQNxIFxShrinkWrapUtil>,
    Keep<KVxIFxSheetMetalPartEntry>,
    Keep<KVxIFxBodyEntry>,
    Keep<KVxIFxObjectStyleMigrationSupportStatic>,
    Keep<KVxIFxPartCreateUtil>,
    Keep<KVxIFxPartDesignViewUtil>,
    Keep<KVxIFxPartDocUtil>,
    Keep<KVxIFxPartUtil>,
    {&KVx::MakeMigrators, &KVx::EndMigrators},
    Keep<KVxIFxSceneDocExBuilder_Feature>,
    Keep<KVxIFxSceneDocExBuilder_KV>,
    Keep<KVxIAppletEx>,
    Keep<KVxPartDocEx>,
    Keep<KVxFeatureDocEx>,
    {[] { SetFeatureDocClass(KVxFeatureDoc::GetThisClass()); }, [] { SetFeatureDocClass(nullptr); }},
    Keep<KVxSegmentNotifier>,
    Keep<KVxFeatureMigrateObserver>,
    {&KVx::InitializeBrowserEntries, nullptr},
    {nullptr, &KVxPasteBufferServer::Shutdown},
    {[] {
       // Made on a server only. The matching End runs in either case and then finds null.
       if (HWxUtil::IsServer()) Make<KVxDefaultServerClientContext>();
     },
     &End<KVxDefaultServerClientContext>},
    {[] { HWxUtil::AppletsLoaded("kelvo.dll", false); }, nullptr},
    Lend<&KVxPartDoc::s_pMakeInterfacesFn, &KVx::MakeInterfaces>,
    Lend<&QNxComponent::s_pInstanceNameFn, &KVxComponentInstanceName>,
    Lend<&QNxDerivedCollector::s_pSourceShapeFn, &DerivedSource::ShapeOf>,
    Lend<&QNxFaceOrigin::s_pFoldedPartFn, &FoldedPartOf>,
    Lend<&KVxEntryBase::s_pUnderSubstituteFn, &IsUnderSubstitute>,
    Lend<&KVxEntryBase::s_pDesignViewOverrideFn, &KVx::HasDesignViewOverride>,
    {[] { QNxPPMUtil::SetUnitMgrGetFcn(&UnitManagerOf); }, [] { QNxPPMUtil::SetUnitMgrGetFcn(nullptr); }},
};

// Loading the library attaches the module, unloading it detaches it.
struct Module : AfxModule {
  // Runs during static initialisation. That works because the steps are a compile-time constant
  // and the kept pointers start as constants, so neither depends on the order in which other
  // static objects are built.
  Module() : AfxModule(steps) { Attach(); }
  ~Module() { Detach(); }
} module;

}  // namespace

GZxIApplet* KVxAppletInterface() {
  // Made at the first call and shared by later ones. The caller gets a pointer to a static object
  // and must not delete it.
  static KVxIApplet applet;
  return &applet;
}
