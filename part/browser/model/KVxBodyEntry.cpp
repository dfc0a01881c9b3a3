#include "browser/model/KVxBodyEntry.h"

#include <algorithm>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDoc.h"
#include "browser/features/KVxFeatureEntry.h"
#include "browser/model/KVxBodyMakers.h"
#include "browser/model/KVxBodyView.h"
#include "browser/model/KVxPartEntry.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryManager.h"
#include "lh/KVxRowPlaces.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloStream.h"
#include "yl/browser/YLxBrowserHelper.h"

ULO_REGISTER(KVxDummyBodyNodeEntry)
ULO_REGISTER(KVxBodyEntry)

namespace {
// The kind is tested as a state flag of the folder, so folders and bodies must use the same bits
// for solid and surface.
UloRef<KVxBodyFolderEntry> FolderIn(const UloRef<LHxEntry>& container, uint32_t kind) {
  return KVx::FirstOf<KVxBodyFolderEntry>(KVx::GetEntryChildren(container), [kind](const KVxBodyFolderEntry& folder) {
    return folder.StateFlagIsSet(kind);
  });
}

UloRef<KVxBodyFolderEntry> FolderAbove(const KVxBodyEntry& entry) {
  return KVx::FirstOf<KVxBodyFolderEntry>(entry.Parents());
}

size_t CountListed(const UloRef<LHxEntry>& folder) {
  std::vector<UloRef<KVxBodyEntry>> listed;
  KVx::CollectBodyEntries(folder, listed, true);
  return listed.size();
}

bool IsInBodyFolder(const LHxContext& context) {
  return static_cast<bool>(KVx::FirstOf<KVxBodyFolderEntry>(context.Path().GetEntries()));
}

// The folder's node has its own list of bodies beside the tree of entries, so whoever moves a row
// has to change both.
void List(const UloRef<KVxBodyFolderEntry>& folder, const UloRef<QNxBody>& body, bool listed) {
  const UloRef<QNxBrowserFolder> node(folder->Subject());
  const auto info = node ? node->FindAttribute<QNxBrowserInfoAttribute>() : nullptr;
  if (!info) return;
  if (listed) {
    info->AddChild(body);
  } else {
    info->RemoveChild(body);
  }
}
}  // namespace

KVxBodyEntry::KVxBodyEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxBody>& body)
    : KVxEntryBase(arrangement, body) {}

KVxBodyEntry::KVxBodyEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxBody>& body, const UloRef<LHxEntry>& anchor,
                           bool before)
    : KVxEntryBase(parent, body, anchor, before), bodyKey_(body->GetNodeId()) {
  SetStateFlag(body->GetType() == OWx::eSurface ? E_Surface : E_Solid);
  // The base constructor has already put the row below its parent, so a count of 1 means that the
  // parent was empty before.
  if (KVx::GetEntryChildren(parent).size() == 1) KVx::RebuildBrowser(SVxDocUtil::DocumentOf(parent));
}

void KVxBodyEntry::OnDelete() {
  DeleteDummyNode();
  const UloRef<KVxBodyFolderEntry> folder = FolderAbove(*this);
  // Counted while the row still stands in the folder, so 1 and not 0 tells that the folder is
  // about to run empty.
  if (folder && CountListed(folder) == 1) KVx::RebuildBrowser(SVxDocUtil::DocumentOf(folder));
  KVxEntryBase::OnDelete();
}

UloRef<KVxBodyEntry> KVxBodyEntry::Make(const UloRef<QNxBody>& body) {
  KVxPartDoc* document = KVxPartDoc::Of(body);
  const int type = body->GetType();
  if (type != OWx::eSolid && type != OWx::eSurface) return {};
  const UloRef<KVxBodyFolderEntry> folder = FindBodyFolder(body, type == OWx::eSolid ? E_Solid : E_Surface);
  // A body without a document finds no folder either, so past this line document is not null.
  if (!folder) return {};

  KVxEntryCreateContext context;
  context.arrangement = document->GetDefaultArrangement();
  context.subject = body;
  context.subjectType = body->GetMeta();
  context.parent = folder;
  const UloRef<KVxBodyEntry> entry(UloRef<KVxEntryBase>(document->GetEntryManager()->MakeBrowserEntry(context)));
  List(folder, body, true);
  if (entry) KVxRowPlaces::KeepInOrder(folder, entry);
  return entry;
}

UloRef<KVxBodyFolderEntry> KVxBodyEntry::FindBodyFolder(const UloRef<QNxNode>& node, uint32_t kind) {
  KVxPartDoc* document = KVxPartDoc::Of(node);
  if (!document) return {};
  // Each form of a part has its own entry, whichever is shown.
  const UloRef<UloIDed> part = QNxFormInWork::Of(node);
  return FolderIn(UloRef<LHxEntry>(document->GetEntryManager()->FindBrowserEntry(part, KVxPartEntry::Meta())), kind);
}

UloRef<QNxBody> KVxBodyEntry::Body() const { return UloRef<QNxBody>(Subject()); }

void KVxBodyEntry::SetDummyNode(const UloRef<KVxDummyBodyNodeEntry>& node) {
  // Null is ignored and does not clear the field; DeleteDummyNode does that.
  if (node) dummyNode_ = node;
}

void KVxBodyEntry::DeleteDummyNode() {
  if (dummyNode_.Get()) Ulo::Delete(dummyNode_.Get());
  dummyNode_ = nullptr;
}

UloRef<KVxDummyBodyNodeEntry> KVxBodyEntry::GetDummyNode(const UloRef<KVxBodyEntry>& bodyEntry,
                                                         const UloRef<LHxEntry>& parent) {
  if (!bodyEntry || !parent) return {};
  if (const UloRef<KVxDummyBodyNodeEntry> known = bodyEntry->DummyNode()) {
    parent->AddChild(known);
    return known;
  }
  bodyEntry->SetDummyNode(Ulo::New<KVxDummyBodyNodeEntry>(Ulo::SegmentOf(bodyEntry), parent, bodyEntry));
  return bodyEntry->DummyNode();
}

bool KVxBodyEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  // FollowBody can end in the deletion of this entry. The handle turns null then, so it has to be
  // asked before any member is used again.
  const UloRef<KVxBodyEntry> self(this);
  if (const UloRef<QNxBody> body = Body(); body && (hint & (E_All | E_State))) FollowBody(manager, body);
  if (!self) return true;                                                  // a folder has dropped it
  for (const UloRef<LHxEntry>& parent : Parents()) parent->SetModified();  // a folder counts those that are listed
  const UloRef<QNxPart> part = Body() ? QNxFormInWork::Of(Body()) : nullptr;
  if (KVxEntryBase* above = manager && part ? manager->FindBrowserEntry(part) : nullptr)
    above->SetModified();  // its icon
  return KVxEntryBase::Touch(manager, hint, data);
}

void KVxBodyEntry::FollowBody(KVxEntryManager* manager, const UloRef<QNxBody>& body) {
  const auto has = [this](uint32_t bits) { return StateFlagIsSet(bits); };
  // Taken before UpdateNodeState, which may already change flags. The steps below act on the
  // difference, so a touch that changes nothing causes no rebuild or move.
  const bool wasSurface = has(E_Surface), wasSolid = has(E_Solid), wasConsumed = has(E_Consumed),
             wasInvisible = has(kInvisible), wasUnlisted = has(kUnlisted);
  UpdateNodeState(body);
  SetStateFlag(kSuppressed | kWarning | kError, false);  // these the features show
  bodyKey_ = body->GetNodeId();
  SetStateFlag(E_Solid, body->GetType() == OWx::eSolid);
  SetStateFlag(E_Surface, body->GetType() != OWx::eSolid);
  FollowFirstFeature(body);

  SetStateFlag(E_Consumed, KVx::IsConsumed(QNxFormInWork::Of(body), body));
  // A row needs a feature below it. A body that is used up must be kept as well, while for one
  // that is not, IsKept is not even asked.
  SetStateFlag(kUnlisted, !KVx::GetFirstFeatureChild(this) || (has(E_Consumed) && !IsKept(manager, body)));
  if (has(E_Consumed) != wasConsumed || has(kInvisible) != wasInvisible) KVx::TouchMakers(manager, this);
  if (has(E_Consumed)) ListBelowConsumer(manager, body);
  if (wasConsumed && !has(E_Consumed)) {
    // A copy, because RemoveChild changes the list of parents during the walk. Only features let
    // go of the body here; its folder keeps it.
    const Entries parents = Parents();
    for (const UloRef<LHxEntry>& parent : parents) {
      if (UloRef<KVxFeatureEntry>(parent)) parent->RemoveChild(this);
    }
  }
  if (has(kUnlisted) != wasUnlisted) KVx::RebuildBrowser(SVxDocUtil::DocumentOf(this));
  UpdateNodeName(body);
  if (dummyNode_.Get()) dummyNode_->Touch(manager, E_Name);
  // Comes last, as ChangeFolder chooses by the flags set above and touches both folders, which can
  // drop this entry.
  if (has(E_Surface) != wasSurface || has(E_Solid) != wasSolid) ChangeFolder(manager, body);
}

// A later feature that repeats the consumer may still have stood below the body when the consumer was touched.
void KVxBodyEntry::ListBelowConsumer(KVxEntryManager* manager, const UloRef<QNxBody>& body) {
  // The last changer is taken as the consumer. There has to be one, which is why this is called
  // only for a body that is used up.
  const UloRef<LHxEntry> consumer(manager->FindBrowserEntry(body->GetChangers().back())), standIn(dummyNode_.Get());
  if (consumer && standIn && consumer->AlreadyChild(standIn) && !consumer->AlreadyChild(this)) {
    consumer->AddChild(this, standIn);
  }
}

// The body stands where the first feature stands that works on it.
void KVxBodyEntry::FollowFirstFeature(const UloRef<QNxBody>& body) {
  const UloRef<KVxEntryBase> first = KVx::GetFirstFeatureChild(this);
  if (!first) return;
  const UloRef<QNxNode> feature(first->Subject());
  const UloRef<QNxPart> part = QNxFormInWork::Of(body);
  // The part itself is asked where possible. Failing that, the flag of the first feature's row is
  // copied, which is only as fresh as that row.
  SetStateFlag(kBelowStopNode, feature && part ? part->IsTruncated(feature) : first->StateFlagIsSet(kBelowStopNode));
  QNxBrowserUtil::SyncBodyChronoId(feature, body);
  if (const auto folder = FolderAbove(*this)) KVxRowPlaces::KeepInOrder(folder, this);
}

// Whether the body has a row though a feature has used it up.
bool KVxBodyEntry::IsKept(const KVxEntryManager* manager, const UloRef<QNxBody>& body) const {
  const UloRef<QNxPart> part = QNxFormInWork::Of(body);
  if (!part) return false;
  // The manager's list counts only if it watches this very part and is not empty. In other cases
  // the body manager utility decides, and where that is not registered the body is not kept.
  if (manager && manager->GetObservingPart() == part && !manager->GetBodies().empty()) {
    const std::vector<UloRef<QNxBody>>& kept = manager->GetBodies();
    return std::find(kept.begin(), kept.end(), body) != kept.end();
  }
  auto* bodies = Ulo::StaticInterfaceSet()->Find<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil());
  return bodies && bodies->IsDisplayed(body);
}

void KVxBodyEntry::ChangeFolder(KVxEntryManager* manager, const UloRef<QNxBody>& body) {
  const UloRef<KVxBodyFolderEntry> from = FolderAbove(*this);
  const UloRef<KVxBodyFolderEntry> to =
      FindBodyFolder(QNxFormInWork::Of(body), StateFlagIsSet(E_Solid) ? E_Solid : E_Surface);
  // If either folder is missing the row stays where it is, rather than being taken out with
  // nowhere to go.
  if (!from || !to || from == to) return;
  from->RemoveChild(this);
  to->AddChild(this, to->FindInsertAnchor(this, true));
  List(from, body, false);
  List(to, body, true);
  // Counted after the move: 0 means the old folder has just run empty, 1 that the new one has just
  // got its first row.
  if (CountListed(from) == 0 || CountListed(to) == 1) KVx::RebuildBrowser(SVxDocUtil::DocumentOf(this));
  from->Touch(manager, E_All);
  to->Touch(manager, E_All);
}

const HWxGUID& KVxBodyEntry::GetIconGuid() const {
  // Being used up goes before the kind: such a surface has the icon of a consumed body, not of a
  // surface.
  if (StateFlagIsSet(E_Consumed)) return guidConsumedBody;
  return StateFlagIsSet(E_Surface) ? guidSurfaceBody : guidSolidBody;
}

void KVxBodyEntry::RefreshIcon() {
  if (!StateFlagIsSet(E_Consumed)) return KVxEntryBase::RefreshIcon();
  // A body that is used up keeps the alternate icon whether or not it is shown.
  SetIconIndex(KVxEntryIconMapper::GetIconIndex(GetIconGuid(), KVxEntryIconMapper::E_Alternate));
}

void KVxBodyEntry::RefreshLabel() {
  // While refreshesLabel_ is off, the label stays as it is.
  if (refreshesLabel_) KVxEntryBase::RefreshLabel();
}

uint32_t KVxBodyEntry::Icon(const LHxContext& context) const {
  if (StateFlagIsSet(uint32_t{kGrey} | E_Consumed)) return KVxEntryBase::Icon(context);
  // Asks the context at each call, so one body can look shown in one view and hidden in another.
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), !IsShown(context));
}

COLORREF KVxBodyEntry::ForegroundColor(const LHxContext& context) const {
  return StateFlagIsSet(E_Consumed) ? GetSysColor(COLOR_GRAYTEXT) : KVxEntryBase::ForegroundColor(context);
}

// Below a feature stand only the bodies that it has used up, and only where bodies are browsed; elsewhere the
// stand-ins show.
bool KVxBodyEntry::ShouldDisplay(const LHxContext& context) const {
  const bool shown = UloRef<KVxFeatureEntry>(context.Path().Entry())
                         ? StateFlagIsSet(E_Consumed) && IsInBodyFolder(context)
                         : KVxEntryBase::ShouldDisplay(context);
  // Holds in both cases above: a body with nothing to expand has no row.
  return shown && CanExpand(context);
}

std::wstring KVxDummyBodyNodeEntry::Text(const LHxContext& context) const {
  // The fixed text serves only while no body entry is known.
  return bodyEntry_.Get() ? bodyEntry_->Text(context) : L"Dummy Node";
}

bool KVxDummyBodyNodeEntry::ShouldDisplay(const LHxContext& context) const {
  const UloRef<KVxFeatureEntry> feature(context.Path().Entry());
  if (!feature || !bodyEntry_.Get()) return KVxEntryBase::ShouldDisplay(context);
  const bool showsItself = feature->AlreadyChild(bodyEntry_) && bodyEntry_->CanExpand(context);
  return !(IsInBodyFolder(context) && showsItself);
}

SmartPtr<HWxSelection> KVxDummyBodyNodeEntry::BuildSelection(const LHxContext& context) const {
  YLxBrowserHelper* helper = YLxBrowserHelper::GetBrowserHelper(Meta());
  // Without a helper for this type the selection is null, so callers have to reckon with that.
  return helper ? helper->BuildSelection(UloRef<LHxEntry>(this), context) : SmartPtr<HWxSelection>();
}
