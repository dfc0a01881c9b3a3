/*
 * Completes a part document after it is created or opened, and sets it up for display.
 * OnFinalInitialize runs the hooks, applies the locks, builds the browser, observers and managers
 * of a new part, and then fills in style defaults that depend on the units. OnPostFinalInitialize
 * serves opened documents only: it brings part family links and tables up to date and may switch
 * on the construction environment. Many steps end in a call to PartDocExtra, where other code can
 * add its own.
 */
#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxComponentUpdateObserver.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxInitData.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/Segments/KVxAppData.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "gz/GZxPreferences.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxRegistry.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxArrangement.h"
#include "others/ifx/IFxPartUtil.h"
#include "others/ow/OWxPropertyManager.h"
#include "others/ufr/UFRx.h"
#include "others/xj/XJxBOM.h"
#include "others/yr/YRxStandards.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitManager.h"
#include "yl/YLxObservers.h"
#include "yl/YLxPartDeselUtil.h"

namespace {

constexpr HWxGUID contentLibrary{L"{9C88D3AF-C3EB-11D3-B79E-0060B0F159EF}"};
constexpr HWxGUID contentLibraryProperties{L"{B9600981-DEE8-4547-8D7C-E525B3A1727A}"};
constexpr uint32_t entryChanged = 2;  // event of a browser entry
constexpr uint32_t familyMemberLock = 0xFFFFFDBE;

// Missing units count as not inches, so the metric defaults are then used.
bool MeasuresInInches(const UloRef<QNxUnitManager>& units) {
  const QNxUnitSystem* system = units ? units->CurrentSystem() : nullptr;
  return system && system->Length().type == QNxUnit::E_Inch;
}

// Catalog features show the icons of their templates, which may be others by now.
void ResetCustomFeatureIcons(KVxPartDoc* document) {
  auto* parts = Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  KVx::Entries entries;
  UloRefVect features;
  if (!parts || !parts->GetFeatureEntries(document, entries, features)) return;
  for (const UloRef<LHxEntry>& entry : entries) {
    const UloRef<KVxFeatureEntry> feature(entry);
    // Entries that are not features, or that have no custom icon, are passed over.
    if (!feature || !feature->Is_uKestrelWithCustomIcon()) continue;
    feature->SetIconGuid(HWxGUID());
    UloNotifier::NotifyOf(UloEvent(feature, entryChanged), UloNotifier::kPost);
  }
}

// Switches the preference on for the next start as well.
void KeepConstructionEnvironment() {
  if (HWxRegister::Unregistered() || HWxRegister::DidReregisterFail()) return;
  HKEY user, preferences, part;
  if (!HWxUtil::GetSystemKey(HKEY_CURRENT_USER, user)) return;
  if (!HWxPref_Reg::OpenKey(user, HWxUtil::GetSystemPreferencesKeyString(), preferences)) return;
  // The key is created only if it cannot be opened. If both fail nothing is written, but the
  // parent key is still closed below.
  if (HWxPref_Reg::OpenKey(preferences, L"Part", part) || HWxPref_Reg::CreateKey(preferences, L"Part", part)) {
    HWxPref_Reg::Write(part, L"EnableConstructionEnvironment", true);
    HWxPref_Reg::CloseKey(part);
  }
  HWxPref_Reg::CloseKey(preferences);
}

}  // namespace

void KVxPartDoc::OnFinalInitialize(bool isNew) {
  PartDocExtra()->OnFinalInitialize(this, isNew);
  LockFamilyMember();
  LockContentLibraryPart();
  if (isNew) FinishNewPart();

  const bool inches = MeasuresInInches(GetUnitMgr());
  if (YRxStandardMigrateUtil::CheckQuibStyleMigrationFlag(GetStandardManager(), 2, false)) {
    YRxStyleUtil::SetSketchTextDefaultStyle(this, inches);
  }
  UloRef<OWxLocalStylesManager> styles = GetLocalStylesManager();
  // A negative value means that none has been set. For example, -1 becomes 2.54, the centimetres
  // in an inch, when the part measures in inches, and 2.0 otherwise. The result is positive, so
  // the next opening leaves it alone, as it does any value chosen since.
  if (styles && styles->GetSceneOptions().GetGroundPlaneMinor() < 0) {
    OWxSceneOptions options = styles->GetSceneOptions();
    options.SetGroundPlaneMinor(inches ? 2.54 : 2.0);
    options.SetGroundPlaneMajor(10);
    styles->SetSceneOptions(options);
  }
}

void KVxPartDoc::LockFamilyMember() {
  const UFRxRep* file = GetUFRxRep();
  // A document without a file representation, or whose file is not a family member, is left
  // unlocked here.
  if (!file || !file->Document()->IsFactoryMember()) return;
  auto* member = Interfaces()->Find<IFxDesel>(HWxGuidForIFxDesel());
  if (member && member->IsLocked()) SetLockInfo(familyMemberLock);
}

void KVxPartDoc::LockContentLibraryPart() {
  if (!GetDocSubType() || GetDocSubType()->GetCLSID() != contentLibrary) return;
  OWxPropertyManager* properties = GetOWxPropertyManager({});
  // The property set doubles as a mark that this has been done: where it exists already, neither
  // the set nor the lock is made again.
  if (!properties || properties->PropertySet(contentLibraryProperties)) return;
  properties->CreateExternalPropertySet(L"Content Library Component Properties", contentLibraryProperties, false);
  SetLockInfo(familyMemberLock);
}

void KVxPartDoc::FinishNewPart() {
  DropUnusedMemberTable();
  UloRef<KVxEntryManager> entries = GetEntryManager();
  const UloRef<QNxPart> part = part_.Get();
  KVxEntryCreateContext context;
  context.subject = part;
  context.subjectType = part->GetMeta();
  context.arrangement = GetDefaultArrangement();
  KVxEntryBase* root = entries->MakeBrowserEntry(context);
  if (root) root->Touch(entries.Get(), KVxEntryBase::E_All, nullptr);
  // Filled before DemotePartEntry runs below, because SetBrowserTop updates this pointer only when
  // it already holds an entry.
  rootPartEntry_.Declare(UloRef<LHxEntry>(root));

  GetAppData()->CreateSettings(this);
  KVxInit::RegisterDocumentRefs(this);
  entries->Start();
  // The data is moved out of the member, so it is used once and freed at the end of this block.
  if (std::unique_ptr<KVxInitData> origin = std::move(initData_)) {
    KVxInit::FinishOriginFolder(this, origin->folder, origin->nodes);
  }
  EstablishObservers();  // from here on the scene follows the part
  if (createBaseSketch_) KVxInit::CreateBaseSketch(this, baseSketch_);
  KVxInit::ObserveContainerItems(this);
  KVxInit::CompleteDocument(this, nullptr);
  KVxInit::InitializeBodyFolders(this, true);
  KVxInit::AddDesignViewFolders(this);
  InitializePartRepresentationMgr();
  InitializeFlatPatternOrientationMgr(nullptr);
  InitializeFlatPatternBendOrderMgr(nullptr);
  (void)part->UpdateComponent(false, nullptr);  // nothing of a new part waits for one
  // Other parts are finished here. In a flat pattern document the part entry still has to go below
  // a document entry.
  if (!IsFlatPatternDocument()) return;
  DemotePartEntry();
  KVxInit::AddDesignViewFolders(this);  // which look for the part below its document there
}

void KVxPartDoc::OnPostFinalInitialize(bool isNew) {
  // A new part has been completed by FinishNewPart and has no earlier state to bring up to date.
  if (isNew) return;
  if (UFRxRep* rep = GetUFRxRep()) {
    if (rep->IsMemberDeleting()) YLxPartDeselUtil::BreakLinkOnOpen(this);
    if (rep->Document()->IsFactory() && rep->Document()->IsFactoryModified()) YLxPartDeselUtil::SyncTableOnOpen(this);
  }
  GZxPartPreferences& preferences = SVxUtil::GetPreferences()->GetPartPreferences();
  // Construction data in the document switches the preference on, for this session and in the
  // registry. If it is on already, or there is no such data, nothing is written.
  if (preferences.GetEnableConstructionEnvironment() || !IsCEDataAvailable()) return;
  preferences.SetEnableConstructionEnvironment(true);
  KeepConstructionEnvironment();
}

void KVxPartDoc::EstablishObservers() {
  // Each slot is checked first, so a repeated call adds no second observer. The bill of materials,
  // by contrast, gets InitializeEvents on every call.
  if (!updateObserver_.Get()) {
    updateObserver_.DbPointee(GetUloDb());
    updateObserver_.Set(Ulo::New<KVxComponentUpdateObserver>(Ulo::TransientSegment(1), this));
    updateObserver_.Get()->Observe(GetPrimaryPart());
    // This observer also watches the flat pattern when the database has one; the interface
    // observer below watches the part alone.
    if (const UloRef<QNxPart> flat = QNxFormInWork::FlatIn(GetUloDb())) updateObserver_.Get()->Observe(flat);
  }
  if (!interfaceObserver_.Get()) {
    interfaceObserver_.DbPointee(GetUloDb());
    interfaceObserver_.Set(Ulo::New<YLxComponentInterfaceObserver>(Ulo::TransientSegment(0), this));
    interfaceObserver_.Get()->Observe(GetPart());
  }
  if (UloRef<XJxBOM> bom = GetBOM()) bom->InitializeEvents();
}

HWxResult KVxPartDoc::OnActivateSubType() {
  // Where the root is not a part entry, nothing is touched and only the hook runs.
  if (UloRef<KVxPartEntry> entry{KVx::RootEntry(this)}) {
    entry->Touch(GetEntryManager().Get(), KVxEntryBase::E_Own, nullptr);
  }
  (void)PartDocExtra()->OnActivateSubType(this);
  // The hook's result is dropped: callers get a default result whatever it reports.
  return {};
}

void KVxPartDoc::AddInterfaces() {
  // The function pointer is optional; the hooks run after it, so they can count on what it has
  // added.
  if (s_pMakeInterfacesFn) s_pMakeInterfacesFn(this);
  PartDocExtra()->AddInterfaces(this);
}

void KVxPartDoc::AddDocCommands() { PartDocExtra()->AddDocCommands(this); }

void KVxPartDoc::OnPreDisplay(bool) {
  AddDocCommands();
  // Makes the sketch context if there is none yet. When sketching is enabled and a base sketch
  // exists, this also begins editing that sketch.
  GetCommandCtx(true);
  ResetCustomFeatureIcons(this);
}
