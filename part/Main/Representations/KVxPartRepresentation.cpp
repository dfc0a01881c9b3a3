/*
 * Carries the representations of a part, folded or flat, through their life: building, observing,
 * cloning, restoring, activating and deleting. The base class does the common work, and the
 * derived classes add their steps for the edit context and the client around it. Appeared and
 * Vanished start and stop the observers, one of which removes suppressed or truncated features
 * from the B-rep component. Activation and deactivation share the design-view manager and a saved
 * camera.
 */
#include "Main/Representations/KVxPartRepresentation.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxFlatPatternEditCtx.h"
#include "Main/KVxSVxClientContext.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxDesignViewManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "lh/KVxEntryManager.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/ifx/IFxBody.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSVxClientContext.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloCloneCommander.h"
#include "ulo/UloSegmentMigrator.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "zo/entities/ZOxMassProp.h"
#include "zo/handles/UloKernelEntityContainer.h"
#include "zo/handles/ZOxBrepComponent.h"

ULO_REGISTER(KVxPartRepresentation)
ULO_REGISTER(KVxPartPartRepresentation)
ULO_REGISTER(KVxVQKFlatPatternPartRepresentation)
ULO_REGISTER(KVxDataMFlatPatternPartRepresentation)

namespace {

constexpr HWxGUID g_PPRBrowserGuid{L"{57947B35-9167-4311-B65D-F40C7343B83C}"};
constexpr HWxGUID g_VQKFPBrowserGuid{L"{AB08FA54-5F5F-45B9-B8B2-4DA327A237A0}"};
constexpr HWxGUID g_DataMFPBrowserGuid{L"{8E396FA6-C747-4BFF-896B-9C024DAA6C22}"};

KVxBrowserRep BrowserRep(const HWxGUID& guid, uint32_t label, uint32_t details) {
  return {{guid, HWxUtil::LoadHWxMessage(label)}, HWxUtil::LoadHWxMessage(details)};
}

// Null until the document has been displayed, and for a context of another type; callers take null
// to mean that there is nothing to do.
KVxFlatPatternEditCtx* EditCtxOf(KVxPartDoc* document) {
  if (!document || !document->HasBeenDisplayed()) return nullptr;
  return dynamic_cast<KVxFlatPatternEditCtx*>(document->GetFlatPatternEditCtx(true));
}

}  // namespace

const HWxGUID& KVxPartPartRepresentation::GetPPRBrowserGuid() { return g_PPRBrowserGuid; }
const HWxGUID& KVxVQKFlatPatternPartRepresentation::GetVQKFPBrowserGuid() { return g_VQKFPBrowserGuid; }
const HWxGUID& KVxDataMFlatPatternPartRepresentation::GetDataMFPBrowserGuid() { return g_DataMFPBrowserGuid; }

// Stop unregisters from the part kept here, so an observer that is to move to another part has to
// be stopped first.
void KVxBrepComponentObserver::Observe(const UloRef<KVxPartRepresentation>& representation,
                                       const UloRef<QNxPart>& part) {
  representation_ = representation;
  part_ = part;
  UloNotifier::NotifyOnEventTo(part, UloEventSet::Of({QNx::kNodeChanged, QNx::kStopNodePassed}, UloNotifier::kPost),
                               this);
}

void KVxBrepComponentObserver::Stop() { UloNotifier::EraseObserverOf(part_, this); }

// Only takes out: a feature whose suppression ends is not put back here.
bool KVxBrepComponentObserver::OnEvent(const UloEvent* event) {
  const UloRef<ZOxBrepComponent> component = representation_ ? representation_->GetBrepComponent() : nullptr;
  if (!component) return false;
  if (event->Event() == QNx::kNodeChanged) {
    auto* changed = dynamic_cast<const QNxNodeEvent*>(event);
    if (changed && changed->GetNode() && changed->GetNode()->IsDirectlySuppressed()) {
      component->Remove(changed->GetNode()->GetNodeId());
    }
  } else if (event->Event() == QNx::kStopNodePassed && part_) {
    // The event is not asked which features it concerns, so all are checked. With features A, B, C
    // and D and the end of part after B, C and D are removed.
    for (const UloRef<QNxFeature>& feature : part_->GetAllFeatures()) {
      if (part_->IsTruncated(feature)) component->Remove(feature->GetNodeId());
    }
  }
  return false;
}

KVxPartRepresentation::KVxPartRepresentation(
    const HWxGUID& guid, const UloRef<QNxPart>& part, const UloRef<ZOxBrepComponent>& brepComponent,
    const UloRef<KVxPartNode>& partNode, const UloRef<UloKernelEntityContainer>& entityContainer,
    const UloRef<KVxEntryManager>& entryManager, const UloRef<GZxDesignViewManager>& designViewMgr,
    const HWxGUID& brepSegment, const HWxGUID& graphicsSegment, const UloRef<KVxPartRepresentationMgr>& owner)
    : guid_(guid),
      part_(part),
      brepComponent_(brepComponent),
      entityContainer_(entityContainer),
      entryManager_(entryManager),
      brepSegment_(brepSegment),
      graphicsSegment_(graphicsSegment),
      owner_(owner),
      designViewMgr_(designViewMgr) {
  if (partNode) SetPartNode(partNode);
  if (part) {
    std::vector<UloRef<QNxBody>> bodies = part->GetSolidBodies();
    // A part without solid bodies falls back on its stored one, which is skipped when null. Bodies
    // with node ids 12 and 15 lead to MakeMassProp calls for 12, 15 and, for the whole part, 0.
    if (bodies.empty()) bodies.push_back(part->GetStoredSolidBody());
    for (const UloRef<QNxBody>& body : bodies) {
      if (body) MakeMassProp(body->GetNodeId());
    }
    MakeMassProp(0);
  }
  if (!designViewMgr) GiveDesignViews();
}

// Needs owner_, which leads to the document. Without a document or a segment for design views the
// manager stays as it was, so its users have to allow for null.
void KVxPartRepresentation::GiveDesignViews() {
  KVxPartDoc* document = GetDocument();
  UloSegment* segment = document ? document->GetDesignViewSegment() : nullptr;
  if (segment) designViewMgr_ = UloRef<GZxDesignViewManager>(Ulo::New<GZxDesignViewManager>(segment));
}

void KVxPartRepresentation::SetPartNode(const UloRef<KVxPartNode>& node) {
  partNode_ = node;
  // The scene root is made only once, in the segment of the node that it is made for. A null node
  // clears partNode_ but leaves the root alone.
  if (*sceneRoot_ || !node) return;
  sceneRoot_ = UloRef<TQxGroupNode>(Ulo::New<TQxGroupNode>(Ulo::SegmentOf(node)));
  sceneRoot_->AddChild(node);
}

KVxPartDoc* KVxPartRepresentation::GetDocument() const { return KVxPartDoc::Of(owner_.Get()); }

void KVxPartRepresentation::Appeared() {
  observer_.Observe(UloRef<KVxPartRepresentation>(this), part_);
  bodyObserver_.Observe(part_);
}

void KVxPartRepresentation::Vanished() {
  observer_.Stop();
  bodyObserver_.Stop();
}

// All that only shows or describes the part goes with it.
void KVxPartRepresentation::OnDelete() {
  Ulo::Delete(part_.Get());
  for (const UloRefBase& own :
       {UloRefBase(sceneRoot_.Get()), UloRefBase(partNode_.Get()), UloRefBase(brepComponent_.Get()),
        UloRefBase(entityContainer_.Get()), UloRefBase(entryManager_.Get()), UloRefBase(designViewMgr_.Get())}) {
    Ulo::Delete(own);
  }
  for (const auto& [body, properties] : massProps_) Ulo::Delete(properties);
}

void KVxPartRepresentation::CloneParts(UloCloneCommander& commander) {
  // The mass properties have to be handed over one by one to be cloned along with the
  // representation.
  for (const auto& [body, properties] : massProps_) commander.Add(properties);
}

HWxResult KVxPartRepresentation::PostClone(const UloIDed& source, UloCloneCommander& commander) {
  HWX_TRY(UloIDed::PostClone(source, commander));
  // The cloned values were worked out for the source, so the clone starts with them marked
  // invalid.
  for (const auto& [body, properties] : massProps_) {
    if (properties) properties->Invalidate();
  }
  return {};
}

// The argument is ignored: a derived class passes on its own revision, while the steps here go by
// that of KVxPartRepresentation, found through Meta().
HWxResult KVxPartRepresentation::PostRestore(uint16_t) {
  const uint16_t stored = StoredRevision(Meta());
  HWX_TRY(UloIDed::PostRestore(stored));
  // The steps add up. An object stored at revision 6 has its mass properties, so this is false,
  // but it still goes to the migration context and gets design views and renewed quantities; one
  // stored at 10 only gets the last.
  unmigrated_ = stored < 6;
  if (stored < 7) {
    if (auto* context = Ulo::SegmentMigrationContextUloRef(Ulo::SegmentOf(part_.Get()), Meta(), 6)) {
      context->Add(UloRefBase(this));
    }
  }
  if (stored < 10) GiveDesignViews();
  if (stored < 11) RenewQuantities();
  return {};
}

KVxBrowserRep KVxPartRepresentation::GetBrowserRep() const {
  return BrowserRep(g_VQKFPBrowserGuid, 0x602605B3, 0x604B5F50);
}

void KVxPartRepresentation::DefaultView() { TellClient(&KVxSVxClientContext::ShowPartDefaultView); }

// A default design view that can be found settles what is shown, and nothing else is done.
// Otherwise the system visibility view is activated, the camera kept by OnDeactivate is brought
// back, or the default view is shown if none was kept, and the entry of the part is expanded.
void KVxPartRepresentation::OnActivate() {
  const UloRef<GZxDesignViewManager> views = designViewMgr_;
  KVxPartDoc* document = GetDocument();
  if (!views || !document) return;
  const std::wstring& usual = views->GetDefaultDesignViewName();
  if (const UloRef<GZxDesignView> view = usual.empty() ? nullptr : views->GetViewRep(usual)) {
    views->ActivateDesignView(view);
    return;
  }
  views->ActivateDesignView(YLxDesignViewUtil::CreateSystemVisibilityDV(document, nullptr, true));
  if (const std::optional<HQxWorldCamera>& camera = camera_) {
    TellClient(&KVxSVxClientContext::RepresentationActivated, *camera);
  } else {
    // Virtual, so a flat pattern shows its own default view here.
    DefaultView();
  }
  document->ExpandPartRepEntry(part_);
}

void KVxPartRepresentation::OnDeactivate() {
  const UloRef<GZxDesignViewManager> views = designViewMgr_;
  if (!views) return;
  const UloRef<GZxDesignView> view = views->GetActiveDesignView(false);
  TQxSVxClientContext* client = TQxSVxClientContext::Get();
  // Only the camera of a system view is kept, because OnActivate uses it only together with such a
  // view. Leaving another view does not touch the camera kept before.
  if (view && view->IsSystem() && client) {
    if (TQxGraphicsContext* graphics = client->GetGraphicsContext(GetDocument())) camera_ = *graphics->GetCamera();
  }
  views->ActivateDesignView(nullptr);
}

UloSegment* KVxPartPartRepresentation::GetBrepSegment() const {
  KVxPartDoc* document = GetDocument();
  return document ? document->GetPrimaryBREPSegment() : nullptr;
}
UloSegment* KVxPartPartRepresentation::GetGraphicsSegment() const {
  KVxPartDoc* document = GetDocument();
  return document ? document->GetPrimaryGraphicsSegment() : nullptr;
}

KVxBrowserRep KVxPartPartRepresentation::GetBrowserRep() const {
  return BrowserRep(g_PPRBrowserGuid, 0x602605BD, 0x602605BE);
}

void KVxPartPartRepresentation::OnActivate() {
  KVxPartRepresentation::OnActivate();
  KVxPartDoc* document = GetDocument();
  KVxFlatPatternEditCtx* context = EditCtxOf(document);
  // The client is told of the folded environment only when there was an enabled flat pattern
  // context to leave.
  if (!context || !context->IsEnabled()) return;
  context->Detach(false);
  TellClient(&KVxSVxClientContext::EnvironmentChanged, document, KVxSVxClientContext::E_FoldedPart, true);
}

// The member pointer chooses the segment, so both getters share one interface lookup; an object
// without IFxBody gives null.
static UloSegment* SegmentOfBodies(const UloIDed* object, UloSegment* (IFxBody::*get)()) {
  auto* bodies = FindInterface<IFxBody>(Ulo::InterfaceSet(object), HWxGuidForIFxBody());
  return bodies ? (bodies->*get)() : nullptr;
}
UloSegment* KVxFlatPatternPartRepresentation::GetBrepSegment() const {
  return SegmentOfBodies(this, &IFxBody::GetFlatPatternBrepSegment);
}
UloSegment* KVxFlatPatternPartRepresentation::GetGraphicsSegment() const {
  return SegmentOfBodies(this, &IFxBody::GetFlatPatternGraphicsSegment);
}

HWxResult KVxFlatPatternPartRepresentation::PostRestore(uint16_t stored) {
  HWX_TRY(KVxPartRepresentation::PostRestore(stored));
  // This is the revision of the concrete flat pattern class, not the one that the base has just
  // looked up for itself. Only objects stored at 0 go to the migration context.
  if (stored > 0) return {};
  if (auto* context = Ulo::SegmentMigrationContextUloRef(Ulo::SegmentOf(GetPart()), GetMeta(), 1)) {
    context->Add(UloRefBase(this));
  }
  return {};
}

// The node comes from the flat pattern interface of the part, not from partNode_. One that is
// active already is left as it is.
void KVxFlatPatternPartRepresentation::ShowPartNode() {
  auto* flatPattern = FindInterface<IFxFlatPattern>(Ulo::InterfaceSet(GetPart()), HWxGuidForIFxFlatPattern());
  const UloRef<KVxPartNode> node = flatPattern ? flatPattern->GetPartNode(GetPart()) : nullptr;
  if (node && !node->IsActive()) node->Activate();
}

// The kernel flag is true for the VQK form and false for the DataM form. Nothing happens while the
// document has not been displayed.
void KVxFlatPatternPartRepresentation::EnterEditMode(bool kernel) {
  if (KVxFlatPatternEditCtx* context = EditCtxOf(GetDocument())) context->Activate(kernel);
}

KVxBrowserRep KVxVQKFlatPatternPartRepresentation::GetBrowserRep() const {
  return BrowserRep(g_VQKFPBrowserGuid, 0x6026059A, 0x602605BF);
}

void KVxVQKFlatPatternPartRepresentation::OnActivate() {
  ShowPartNode();
  KVxPartRepresentation::OnActivate();
  TellClient(&KVxSVxClientContext::FlatPatternActivated, true);
  EnterEditMode(true);
  UpdateExtentParameters();
}

void KVxVQKFlatPatternPartRepresentation::OnDeactivate() {
  KVxPartRepresentation::OnDeactivate();
  TellClient(&KVxSVxClientContext::FlatPatternActivated, false);
}

void KVxVQKFlatPatternPartRepresentation::DefaultView() {
  TellClient(&KVxSVxClientContext::ShowFlatPatternDefaultView, true);
}

void KVxVQKFlatPatternPartRepresentation::Appeared() {
  KVxPartRepresentation::Appeared();
  // With kPre the event arrives before the part is updated, so the update already finds the new
  // parameter values.
  updateObserver_.Subject(GetPart(), UloEventSet::Of({QNx::kComponentUpdate}, UloNotifier::kPre));
}

void KVxVQKFlatPatternPartRepresentation::Vanished() {
  UloNotifier::EraseObserverOf(GetPart(), &updateObserver_);
  KVxPartRepresentation::Vanished();
}

bool KVxVQKFlatPatternComponentUpdateObserver::OnEvent(const UloEvent* event) {
  if (event->Event() == QNx::kComponentUpdate) {
    if (event->SubjectRef() == owner_.GetPart() && !event->IsPost()) owner_.UpdateExtentParameters();
    return false;
  }
  return event->Event() == UloEvent::kDatabaseGoes;
}

KVxBrowserRep KVxDataMFlatPatternPartRepresentation::GetBrowserRep() const {
  return BrowserRep(g_DataMFPBrowserGuid, 0x6026059A, 0x604B5F50);
}

void KVxDataMFlatPatternPartRepresentation::OnActivate() {
  ShowPartNode();
  KVxPartRepresentation::OnActivate();
  EnterEditMode(false);
}

void KVxDataMFlatPatternPartRepresentation::DefaultView() {
  TellClient(&KVxSVxClientContext::ShowFlatPatternDefaultView, false);
}

// Bodies of the folded part that the flat pattern has computed are to be computed again.
void KVxDataMFlatPatternPartRepresentation::OnDelete() {
  const UloRef<QNxPart> folded = Owner() ? Owner()->GetPrimaryPart() : nullptr;
  if (UloSegment* segment = GetBrepSegment(); segment && folded) {
    for (const UloRef<QNxBody>& body : folded->GetBodies()) {
      // Only bodies whose wrapper lies in the B-rep segment of this representation lose their
      // modeler body; the others keep theirs.
      if (Ulo::SegmentOf(body->GetWrapper()) == segment) body->SetModelerBody(ZOxBODY());
    }
  }
  // Comes last because the base deletes the part and other objects of this representation, whose
  // segment is still looked up above.
  KVxFlatPatternPartRepresentation::OnDelete();
}
