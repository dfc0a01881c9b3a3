/*
 * Opens a saved part and puts its stored state in order. Resolve opens the segments and creates
 * some that may be absent; InitializeOnOpen then works on the opened data and settles units,
 * representation, mass, edit state and base sketch. The two share members: convertsFileReferences_
 * is set in Resolve and read in InitializeOnOpen, while FindBaseSketch leaves createBaseSketch_
 * and baseSketch_ for a later step there. OnOpenDocument deals with flat patterns and usage once
 * the base class has opened the file. Flags, delayed open options and the migration of two root
 * objects are handled here as well.
 */
#include "Main/Derived/KVxDerivedLink.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxForms.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Segments/KVxQuickLookupTables.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "gz/GZxChangeRequest.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxUtil.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/ifx/IFxKRVUtil.h"
#include "others/ow/OWxIFxAttribHost.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxBodyManager.h"
#include "qn/part/QNxIFxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitManager.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloInterface.h"
#include "yl/JUxIFxMassProp.h"
#include "yl/feature/RollUtil.h"
#include "zo/entities/ZOxMassProp.h"

namespace {

constexpr HWxGUID sheetMetalSubType{L"{9C464204-9BAE-11D3-8BAD-0060B0CE6BB4}"};

// What PreOpen may report to Resolve. For rv_, kAbsent ends the opening, while the other two
// merely have their messages dropped at that point.
enum SegmentError : uint32_t { kAbsent = 0xE04BA280, kIncomplete = 0xE04BA283, kUnreadable = 0xE04BA288 };
constexpr uint32_t kNoUnits = 0xA04BF03E;

// Records nothing unless the usage interface is there and enabled and the part is of the sheet
// metal subtype. A null subtype is allowed.
void RecordUsage(const GZxDocSubType* subType) {
  auto* usage = Ulo::StaticInterfaceSet()->Find<IFxKRVUtil>(HWxGuidForIFxKRVUtil());
  if (usage && usage->IsEnabled() && subType && subType->GetCLSID() == sheetMetalSubType) usage->Record();
}

// A part opens without them, too.
void LoadAttributeHosts(UloDatabase* database) {
  // Collects the messages of the load so that they can be dropped. The result of the load is not
  // looked at, so a failure does not stop Resolve.
  HWxResultMessageParent dropped;
  database->LoadSegment(OWxIFxAttribHost::GetSegmentName());
  dropped.AbortMessages();
}

// A member of a part family may come without the unit system that it was made with.
void RestoreUnitSystem(const UloRef<QNxUnitManager>& units, IFxComponent* component) {
  const UloRef<QNxUnitSystemManager> systems = units ? units->System() : UloRef<QNxUnitSystemManager>();
  if (!systems || systems->CurrentUnitSystem().IsLoaded()) return;
  const std::vector<UloRef<QNxUnitSystem>> custom = systems->CustomUnitSystems();
  // The first custom system becomes the current one. If there is none, the current one stays, but
  // the component is still marked as out of date.
  if (!custom.empty()) systems->SetCurrentUnitSystem(custom.front());
  if (component) component->SetOutOfDate(true);
}

// Shows others the mass that the part was saved with, unless it was out of date.
void PublishStoredMass(IFxInterfaceSet* interfaces) {
  auto* mass = interfaces->Find<IFxMassProp>(HWxGuidForIFxMassProp());
  const UloRef<ZOxMassProp> whole = mass ? mass->GetMassProp(HWxGUID(), 0) : nullptr;
  if (whole && !whole->RecalcRequired({}, whole->GetState().density)) {
    mass->UpdateOWxMassProperties(whole->GetState(), true, nullptr);
  }
}

// A part may have been saved in an edit mode, which is over. The mode had changed the order of its features.
void EndStoredEdit(const UloRef<QNxPart>& part) {
  // Read before the cleanup, which may take the roll point away; afterwards nothing might show
  // that the part needs an update.
  const bool isRolledBack = part && part->GetRollPoint();
  RollUtil::CleanAfterRollback(part, false);
  if (isRolledBack) (void)part->UpdateComponent(false, nullptr);
}

}  // namespace

int KVxPartDoc::OnOpenDocument(const wchar_t* path) {
  // A call of the programming interface may name a representation, but it is the part itself that is opened.
  HWxSwitched itself(HWxUtil::GetAPIRepresentation, HWxUtil::SetAPIRepresentation, 0);
  // The steps below need the opened document, so a failure in the base class ends here.
  if (YLxSceneDoc::OnOpenDocument(path) == 0) return 0;
  SwitchFlatPatternDeferral();
  RecordUsage(GetDocSubType());
  return 1;
}

// The open options may ask for another deferral of flat-pattern updates than the file has.
void KVxPartDoc::SwitchFlatPatternDeferral() {
  // With neither flag set, the file keeps its own setting. With both set, deferral wins, because
  // defer is then true.
  const bool defer = IsFlagOn(E_DeferFlatPatternUpdates);
  if (!defer && !IsFlagOn(E_UpdateFlatPatterns)) return;
  if (auto* util = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil())) {
    SmartPtr<GZxChangeRequest> request = util->MakeDeferRequest(defer);
    if (request) (void)request->Execute(this);
  }
  // Clears the flag that was acted on, even when no request could be made, so that the option is
  // not applied a second time.
  UnsetFlag(defer ? E_DeferFlatPatternUpdates : E_UpdateFlatPatterns);
}

// Looks at segments with PreOpen before it opens them, so that an absent result_ or designView_
// can be created in time. Returns false as soon as a segment that it needs cannot be had.
bool KVxPartDoc::Resolve() {
  HWxResultMessageParent messages;
  const UFRxRep* file = GetUFRxRep();
  // Kept for InitializeOnOpen, which then marks the derived components that are unresolved.
  convertsFileReferences_ = file && file->Document()->Persist_MigratingToUFRx();
  // Whatever else is wrong with the design core shows when it is opened.
  const HWxResult core = SVxDocUtil::PreOpen(GetUloDb(), rv_.GetName());
  if (core == kAbsent) return false;
  if (core == kUnreadable || core == kIncomplete) messages.AbortMessages();
  baseFileNameChanged_ = file && file->ResolveFiles();

  // Absence is the one failure that is made good here: the segment is created with its body
  // manager, as in CreateInitialData, and the messages are dropped. Other failures end the
  // opening.
  if (HWxResult result = SVxDocUtil::PreOpen(GetUloDb(), result_.GetName()); result == kAbsent) {
    if (!result_.Create(0).IsOk()) return false;
    bodyManager_.Make();
    messages.AbortMessages();
  } else if (!result.IsOk()) {
    return false;
  }
  // Errors other than absence are left to the Open call below.
  if (SVxDocUtil::PreOpen(GetUloDb(), designView_.GetName()) == kAbsent) {
    if (!designView_.Create(0).IsOk()) return false;
    messages.AbortMessages();
  }
  for (GZxSegWrapper* segment : {&graphics_, &result_, &brep_, &rv_, &browser_, &app_, &designView_}) {
    if (!segment->Open()) return false;
  }
  // This segment is optional. Its states are added before it is opened, so that they are in place
  // when its contents are needed.
  if (oyScene_.DoesSegmentExist()) {
    KVx::AddExplicitEnvrStates();
    if (!oyScene_.Open()) return false;
  }
  LoadAttributeHosts(GetUloDb());
  // Does for an opened part what CreateInitialData does for a new one, and needs brep_ to be open.
  Ulo::New<QuickLookupTablesInitializer>(brep_.Segment())->Attach(brep_.Segment());
  return true;
}

// Resolve must have run, since app_ and the part are used here. The order counts: the primary
// representation is made active before EndStoredEdit and FindBaseSketch work on GetPart, and
// FindBaseSketch runs before createBaseSketch_ is read.
bool KVxPartDoc::InitializeOnOpen(GZxOpenFileOptions* options) {
  HWxResultMessageParent messages;
  sketching_ = false;
  DropUnusedMemberTable();
  const UFRxRep* file = GetUFRxRep();
  IFxInterfaceSet* interfaces = Interfaces();
  if (file && file->Document()->IsFactoryMember()) {
    RestoreUnitSystem(GetUnitMgr(), interfaces->Find<IFxComponent>(HWxGuidForIFxComponent()));
  }
  // Stands after RestoreUnitSystem, which may just have chosen a current system. A manager that
  // still has none is replaced, with a warning.
  if (const UloRef<QNxUnitManager> units = GetUnitMgr(); !units || !units->CurrentSystem()) {
    unitMgr_.Set(QNxUnitManager::Make(app_.Segment()));
    (void)HWxWarning(kNoUnits);
  }
  const UloRef<KVxPartRepresentationMgr> manager = GetRepresentationManager();
  if (manager && manager->GetPrimaryRepresentationGUID() != manager->GetActiveRepresentationGUID()) {
    SwitchToPrimaryRepresentation();
    // The interface is told of its part through SetPart; without this call it could go on handing
    // out the part from before the switch.
    if (auto* part = interfaces->Find<IFxPart>(HWxGuidForIFxPart())) part->SetPart(GetPrimaryPart());
  }
  PublishStoredMass(interfaces);
  EndStoredEdit(GetPart());
  FindBaseSketch();
  KVxInit::ObserveContainerItems(this);
  KVxInit::CompleteDocument(this, dynamic_cast<GZxPartAssemblyFileOptions*>(options));
  KVxForms::ListAll(this);
  if (createBaseSketch_) KVxInit::CreateBaseSketch(this, baseSketch_);
  if (convertsFileReferences_) KVxInit::MarkUnresolvedDerivedComponents(GetPart());
  KVxDerivedLink::LookForSources(GetPrimaryPart());
  return true;
}

// Drops the table of members when the part heads no family: nobody is to ask for one.
void KVxPartDoc::DropUnusedMemberTable() {
  auto* component = Interfaces()->Find<IFxComponent>(HWxGuidForIFxComponent());
  // IsEditable looks for this interface too and takes a part without it as editable.
  if (component && !component->IsTableDriven()) GetUloDb()->Interfaces()->Erase(HWxGuidForIFxDesel());
}

// A part that is no more than one sketch opens with that sketch being edited; an empty one gets its first.
void KVxPartDoc::FindBaseSketch() {
  // CreateNewDocument sets this value for parts that are to open without a sketch.
  if (GetUloDb()->Values().contains(KVxInit::kWithoutSketch)) return;
  int count = 0;
  UloRef<QNxPlanarSketch> unused;
  for (QNxFragmentIterator at(QNxFragment::Of(GetPart())); UloRef<QNxNode> node = at.Next();) {
    const UloRef<QNxPlanarSketch> sketch(node);
    // Block definitions do not count, but consumed sketches do: one consumed and one free sketch
    // make a count of 2, and neither is opened for editing.
    if (!sketch || sketch->IsBlockDefinition()) continue;
    ++count;
    if (!sketch->IsConsumed()) unused = sketch;
  }
  // A part with features but no sketch meets neither condition, so sketching_ stays false as
  // InitializeOnOpen set it.
  if (count == 0 && GetPart()->GetAllFeatures().empty()) {
    sketching_ = createBaseSketch_ = WantsBaseSketch();
  } else if (count == 1 && unused) {
    baseSketch_ = unused;
    sketching_ = true;
  }
}

// The stored field is made when a word first differs from the current one, so a document whose
// flags never change needs no field.
void KVxPartDoc::SetFlagWord(uint32_t bits) {
  if (bits == FlagWord()) return;
  if (!flags_.Get()) {
    flags_.DbPointee(GetUloDb());
    flags_.Set(Ulo::New<UloField<uint32_t>>(Ulo::SegmentOf(GetUloDb())));
  }
  *flags_ = bits;
}

// An empty name leaves the stored one alone: after a call with "A" and another with an empty
// string, "A" is still applied.
void KVxPartDoc::StoreDelayedOpenOptions(const std::wstring& designView) {
  SetFlag(E_DelayedOpenOptions);
  if (!designView.empty()) delayedDesignView_ = designView;
}

// The flag decides, not the name, so an empty name is passed on too. Clearing both at the end
// makes a second call do nothing.
void KVxPartDoc::HandleDelayedOpenOptions() {
  if (!IsFlagOn(E_DelayedOpenOptions)) return;
  KVxInit::ApplyDelayedDesignView(this, delayedDesignView_);
  ClearDelayedOpenOptions();
}

void KVxPartDoc::ClearDelayedOpenOptions() {
  UnsetFlag(E_DelayedOpenOptions);
  delayedDesignView_.clear();
}

// Declares a null root entry when there is no default arrangement.
void KVxPartDoc::MigrateBrowserRoot() {
  UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
  rootPartEntry_.Declare(arrangement ? arrangement->RootEntry() : UloRef<LHxEntry>());
}

// Finds the node through the part, so part_ has to be available before this is called.
void KVxPartDoc::MigrateRootPartNode() {
  rootPartNode_.Declare(TQxDataUtil::GetSceneTagMap()->GetScene<YLxComponentNode>(part_.Get()));
}
