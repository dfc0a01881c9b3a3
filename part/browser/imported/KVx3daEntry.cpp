/*
 * Shows 3D annotations, tolerance features and reference frames in the browser. Begin marks which
 * of them the subject is, and then the label suffix and type are taken over from it. Later,
 * annotation events update the sick, suppressed and rolled-out flags, while OnTouch updates
 * visibility from the scene. Colour and icon both go through IsGreyed, which also asks the
 * annotation entries above. Entries stored as version 0 lack type and suffix and are left to a
 * migrator.
 */
#include "browser/imported/KVx3daEntry.h"

#include <algorithm>

#include "browser/KVxBrowserContext.h"
#include "gz/SVxDocUtil.h"
#include "lh/YLxBrowserIcons.h"
#include "others/yr/YRx3daView.h"
#include "tq/TQxScenePath.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "tq/YLxSceneNodeUtil.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVx3daEntry)

namespace {
constexpr uint32_t kSuppressedFont = 8;

// Whether an annotation is seen, with all groups of annotations that it belongs to.
bool IsSeen(const UloRef<YLx3DAnnotationNode>& node, const UloRef<QNxObject>& annotation) {
  if (!YLxSceneNodeUtil::IsNodeUserVisible(node)) return false;
  const YLx3daFrameworkUtility util;
  TQxScenePath path;
  // If no path to the annotation is found, the visibility of the node itself decides.
  if (!util.Find3daSceneNode(util.Get3daViewNodeWithoutDC(node), annotation, path)) return true;
  // Drops the last node of the path, so that only those above it are tested. If none is left,
  // all_of gives true.
  path.Pop();
  return std::all_of(path.GetNodes().begin(), path.GetNodes().end(), &YLxSceneNodeUtil::IsNodeUserVisible);
}
}  // namespace

KVx3daEntry::KVx3daEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<YRx3daItem>& subject)
    : KVxEntryFrame(arrangement, subject) {
  Begin(subject);
}

KVx3daEntry::KVx3daEntry(const UloRef<LHxEntry>& parent, const UloRef<YRx3daItem>& subject,
                         const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, subject, anchor, before) {
  Begin(subject);
}

void KVx3daEntry::Begin(const UloRef<YRx3daItem>& subject) {
  // The flags are assigned whole, not added to, and this comes before the suffix and type because
  // those are worked out from this entry. A plain annotation passes neither cast.
  if (UloRef<YRx3daToleranceFeature>(subject)) flags_ = E_ToleranceFeature;
  if (UloRef<YRx3daDRF>(subject)) flags_ = E_ReferenceFrame;
  UpdateLabelSuffix();
  UpdateType();
}

void KVx3daEntry::UpdateLabelSuffix() {
  if (const UloRef<YRx3daItem> subject = Node(); subject) UpdateNodeName(subject);
  suffix_ = YLxAnnotationBrowserUtil::GetSuffixForBrowserEntry(this);
}

uint32_t KVx3daEntry::UpdateType() {
  type_ = YLxAnnotationBrowserUtil::GetTypeForEntry(this);
  return type_;
}

// An older entry learns its type when the annotation is read.
uint32_t KVx3daEntry::GetType() const {
  if (type_ == YLxAnnotationBrowserUtil::kUnknownType) Subject().LoadTarget();
  // Read again after the load, which may have set it; if not, the caller gets kUnknownType.
  return type_;
}

void KVx3daEntry::SetHidden(bool hidden) {
  SetFlag(E_Hidden, hidden);
  SetModified();
}

bool KVx3daEntry::IsGreyed(const LHxContext& context) const {
  bool shown = true;
  // An override from the design view wins over the entry's own hidden flag, which counts only when
  // there is none.
  if (!HasDesignViewOverride(context, shown)) shown = !IsFlagOn(E_Hidden);
  if (!shown || IsFlagOn(E_Suppressed | E_RolledOut) || IsHiddenInDocument(context)) return true;
  const UloRef<KVx3daEntry> above(context.Path().Entry());
  // The path gets shorter by one with each call, so the recursion ends at the first entry above
  // that is not of this class.
  return above && above->IsGreyed(LHxContext(context.Path().Shortened()));
}

bool KVx3daEntry::IsHiddenInDocument(const LHxContext& context) const {
  // Neither the active document nor the setting for annotations hides a tolerance feature.
  if (IsFlagOn(E_ToleranceFeature)) return false;
  const bool isElsewhere = SVxDocUtil::DocumentOf(this) != SVxDocUtil::GetActiveServerDocument();
  return (isElsewhere && GetType() == YRx3daItem::E_OfActiveDocument) ||
         KVx::IsKindHidden<YLx3dAnnoNodeVisAttribute>(context);
}

uint32_t KVx3daEntry::FontStyle(const LHxContext& context) const {
  return IsFlagOn(E_Suppressed) ? kSuppressedFont : KVxEntryFrame::FontStyle(context);
}

COLORREF KVx3daEntry::ForegroundColor(const LHxContext& context) const {
  // A COLORREF is 0x00bbggrr, so 0xF000 is a green of 240 without red or blue.
  return IsGreyed(context) ? GetSysColor(COLOR_GRAYTEXT) : 0xF000;
}

uint32_t KVx3daEntry::StateIcon(const LHxContext&) const {
  // Suppression and rollback silence an error but not a warning: a suppressed entry with both
  // flags shows the warning icon.
  if (IsFlagOn(E_Error) && !IsFlagOn(E_Suppressed | E_RolledOut)) return YLxBrowserUtil::ErrorIcon();
  return IsFlagOn(E_Warning) ? YLxBrowserUtil::WarningIcon() : LHx::kNoIcon;
}

uint32_t KVx3daEntry::Icon(const LHxContext& context) const {
  using namespace YLxAnnotationBrowserUtil;
  const bool greyed = IsGreyed(context);
  const uint32_t icon = IsFlagOn(E_ToleranceFeature) ? GetToleranceFeatureIcon(GetType(), greyed)
                        : IsFlagOn(E_ReferenceFrame) ? GetDrfIcon(greyed)
                                                     : GetAnnotationIcon(GetType(), greyed);
  // An icon of 0 means that the utility has none, and the base class supplies it.
  return icon ? icon : KVxEntryFrame::Icon(context);
}

std::wstring KVx3daEntry::Text(const LHxContext& context) const {
  static const std::wstring suppressed = HWxUtil::LoadHWxMessage(0x604B5F62);
  const uint32_t type = GetType();  // first: an older entry learns its suffix, too
  std::wstring text = KVxEntryFrame::Text(context);
  // A tolerance feature is shown without its suffix, and an empty text stays empty instead of
  // becoming a bare suffix.
  if (!text.empty() && !suffix_->empty() && !IsFlagOn(E_ToleranceFeature)) {
    text = YLxAnnotationBrowserUtil::BuildFullAnnotationName(text, suffix_, type);
  }
  return IsFlagOn(E_Suppressed | E_RolledOut) ? text + suppressed : text;
}

void KVx3daEntry::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  set = UloEventSet::Of({YRx3DAnnotationEvent::E_StateChanged}, UloEventSet::kPost);
  timing = UloNotifier::E_Immediate;
}

bool KVx3daEntry::OnEvent(const UloEvent* event) {
  const UloRef<YRx3daItem> subject = Node();
  if (event->Event() != YRx3DAnnotationEvent::E_StateChanged || !subject) return false;
  const uint32_t before = flags_;
  SetFlag(E_Warning, subject->IsSick());
  SetFlag(E_Error, subject->IsComatose());
  SetFlag(E_Suppressed, subject->IsIndirectlySuppressed());
  SetFlag(E_RolledOut, subject->IsRolledOut());
  // The flags are stored, so the entry counts as modified only if one of them really changed.
  if (flags_ != before) SetModified();
  return false;
}

void KVx3daEntry::OnTouch(KVxEntryManager*, ETouchHint hint) {
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<YLx3DAnnotationNode>(Subject());
  const bool wasHidden = IsFlagOn(E_Hidden);
  // Without a scene node there is nothing to ask, and the hidden flag keeps its last value.
  if (node) SetFlag(E_Hidden, !IsSeen(node, Node()));
  if (hint & (E_All | E_Name)) UpdateLabelSuffix();
  if (hint & (E_All | E_Own)) UpdateType();
  // Entries below are greyed through this one, so they change with it.
  if (IsFlagOn(E_Hidden) != wasHidden) SetDescendentsModified();
}

HWxResult KVx3daEntry::PostRestore(uint16_t stored) {
  // Type and suffix came with version 1. Without a subject there is nothing to take them from, and
  // the entry is left as it is.
  if (stored == 0 && Subject()) {
    Ulo::LeaveToMigrator(L"KVx3daEntryMigrator", Ulo::SegmentOf(Subject()), UloRefBase(this));
  }
  return {};
}
