/*
 * Shows a work plane, axis or point and derives its icon, help, label and visibility from one
 * stored kind. The kind indexes a table whose rows lead to one of three groups with the icons and
 * the hiding rule. A touch reads the subject's flags first, then finds the coordinate system it
 * belongs to and names the row after it, and at last refreshes the kind and the cached cross
 * references. Between touches, events on the subject and on the observed system's row keep the
 * references and the label up to date.
 */
#include "browser/geometry/KVxCGEntry.h"

#include "Main/Document/KVxBrowserSearch.h"
#include "browser/geometry/KVxUCSEntry.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxBrowserIcons.h"
#include "lh/YLxReferenceEntryBase.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloSegmentType.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxCGEntry)

namespace {
using Icons = KVxIconKeys<KVxCGEntry>;

struct Group {
  const UloMetaType* (*subject)();
  bool (*isHidden)(const LHxContext& context);
  const HWxGUID* icons[2][2];  // by fixed and shared; null: that of the subject's class
};
// The values index groups, and also plain and fixed in RefreshKind, so the order must be the same
// in all of them.
enum EGroup : uint8_t { kPlanes, kAxes, kPoints };
constexpr Group groups[] = {
    {&QNxPlane::Meta,
     &KVx::IsKindHidden<YLxWorkplaneNodeVisAttribute>,
     {{nullptr, &Icons::guidSharedPlane}, {&Icons::guidFixedPlane, &Icons::guidFixedSharedPlane}}},
    {&QNxLine3::Meta,
     &KVx::IsKindHidden<YLxWorkaxisNodeVisAttribute>,
     {{nullptr, &Icons::guidSharedAxis}, {&Icons::guidFixedAxis, &Icons::guidFixedSharedAxis}}},
    {&QNxPoint3::Meta,
     &KVx::IsKindHidden<YLxWorkpointNodeVisAttribute>,
     {{nullptr, &Icons::guidSharedPoint}, {&Icons::guidFixedPoint, &Icons::guidFixedSharedPoint}}},
};

struct Kind {
  EGroup group;
  const wchar_t* help;
  uint32_t prefix = 0;  // message; 0: that of the icon
};
// Indexed by EKind without a check: one row for each of its 13 values, in the same order. A new
// kind needs its row at the same place.
constexpr Kind kinds[] = {
    {kPlanes, L"KV_Work_Plane"},
    {kAxes, L"KV_Work_Axis"},
    {kPoints, L"KV_Work_Point"},
    {kPlanes, L""},
    {kAxes, L""},
    {kPoints, L"KV_Grounded_Work_Point"},
    {kPlanes, L"KV_XY_Plane", 0x604B2CEE},
    {kPlanes, L"KV_XZ_Plane", 0x604B2CF0},
    {kPlanes, L"KV_YZ_Plane", 0x604B2CEF},
    {kAxes, L"KV_X_Axis", 0x604B2CF1},
    {kAxes, L"KV_Y_Axis", 0x604B2CF2},
    {kAxes, L"KV_Z_Axis", 0x604B2CF3},
    {kPoints, L"KV_Center_Point", 0x604B2CF4},
};

const Kind& KindOf(const KVxCGEntry& entry) { return kinds[entry.GetKind()]; }
const Group& GroupOf(const KVxCGEntry& entry) { return groups[KindOf(entry).group]; }

bool IsOfOrigin(const UloRef<QNxGeometry3>& subject) { return subject && subject->IsGeomFlagOn(QNxGeometry::kBase); }
}  // namespace

KVxCGEntry::KVxCGEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxGeometry3>& subject)
    : KVxEntryFrame(arrangement, subject) {
  Begin();
}

KVxCGEntry::KVxCGEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxGeometry3>& subject,
                       const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, subject, anchor, before) {
  Begin();
}

void KVxCGEntry::Begin() {
  // The group must be settled before RefreshKind, which reads it from the current kind. Whatever
  // is neither plane nor line counts as a point, a null subject included.
  kind_ = UloRef<QNxPlane>(Node()) ? E_Plane : UloRef<QNxLine3>(Node()) ? E_Axis : E_Point;
  // Other elements keep the plain kind until the first touch finds out whether they are grounded.
  if (IsOfOrigin(Node())) RefreshKind();
}

void KVxCGEntry::UpdateBaseState() {
  const UloRef<QNxGeometry3> subject = Node();
  if (!IsOfOrigin(subject)) return;
  const auto take = [this](const WrgVector3d& direction, EKind x, EKind y, EKind z) {
    // A direction equal to none of the three axes leaves kind_ unchanged.
    if (direction == WrgVector3d::kXAxis) {
      kind_ = x;
    } else if (direction == WrgVector3d::kYAxis) {
      kind_ = y;
    } else if (direction == WrgVector3d::kZAxis) {
      kind_ = z;
    }
  };
  if (const UloRef<QNxPlane> plane(subject); plane) {
    // A plane is named by the two axes it spans, not by its normal: a normal along X gives
    // E_YZPlane.
    take(plane->GetPlane().normal(), E_YZPlane, E_XZPlane, E_XYPlane);
  } else if (const UloRef<QNxLine3> axis(subject); axis) {
    take(axis->GetDirection(), E_XAxis, E_YAxis, E_ZAxis);
  } else if (const UloRef<QNxPoint3> point(subject); point && point->GetPoint() == WrgPoint3d::kOrigin) {
    kind_ = E_CenterPoint;
  }
}

// The centre is known by its flag alone, wherever it lies.
void KVxCGEntry::RefreshKind() {
  constexpr EKind plain[] = {E_Plane, E_Axis, E_Point}, fixed[] = {E_FixedPlane, E_FixedAxis, E_FixedPoint};
  // The group comes from the current kind, so a refresh never turns a plane into an axis or a
  // point.
  const EGroup group = KindOf(*this).group;
  if (!IsOfOrigin(Node())) {
    // The subject must not be null here. A grounded point has group 2 and becomes fixed[2],
    // E_FixedPoint; once released it returns to E_Point.
    kind_ = (Node()->IsGrounded() ? fixed : plain)[group];
  } else if (group == kPoints) {
    kind_ = E_CenterPoint;
  } else {
    UpdateBaseState();
  }
}

void KVxCGEntry::RefreshCache() {
  // Filled from empty and then swapped in whole, so no reference from the earlier state survives.
  QNxCrossReference::Cache cache;
  YLxReferenceEntryBase::UpdateCacheFromAttribute(Subject(), cache);
  cache_ = std::move(cache);
}

// The coordinate system that the element stands below, or is computed from.
void KVxCGEntry::FollowSystem(KVxEntryManager* manager) {
  // A system among the parents wins; the inputs are searched only without one, and only with a
  // manager to find their rows.
  UloRef<LHxEntry> system = KVx::FirstOf<KVxUCSEntry>(Parents());
  for (const UloRef<QNxNode>& input : Node()->Inputs()) {
    if (!system && manager && UloRef<QNxUCS>(input)) system = UloRef<LHxEntry>(manager->FindBrowserEntry(input));
  }
  // Observing starts only when the system has changed, so repeated touches do not start it again.
  if (system && system != ObservedEntry()) StartObservingEntry(system);
}

void KVxCGEntry::OnTouch(KVxEntryManager* manager, ETouchHint) {
  const UloRef<QNxGeometry3> subject = Node();
  if (!subject) return;
  SetStateFlag(E_Adaptive, subject->IsAdaptive());
  // Elements of the origin are never marked as shared, so they keep the icon of their class.
  SetStateFlag(E_Shared, subject->IsShared() && !IsOfOrigin(subject));
  SetStateFlag(E_OfSystemX, subject->IsGeomFlagOn(QNxGeometry::kSystemX));
  SetStateFlag(E_OfSystemY, subject->IsGeomFlagOn(QNxGeometry::kSystemY));
  SetStateFlag(E_OfSystemZ, subject->IsGeomFlagOn(QNxGeometry::kSystemZ));
  if (StateFlagIsSet(E_OfSystem)) {
    // The system must be observed before the label is refreshed, because RefreshLabel takes the
    // name from ObservedEntry().
    FollowSystem(manager);
    RefreshLabel();
  }
  RefreshKind();
  RefreshCache();
}

// The elements of a coordinate system are called after it.
void KVxCGEntry::RefreshLabel() {
  const UloRef<KVxUCSEntry> system(StateFlagIsSet(E_OfSystem) ? ObservedEntry() : nullptr);
  const std::wstring name = system ? system->Text(LHxContext()) : std::wstring();
  // Without a system, or while it has no name, the row keeps the ordinary label.
  if (name.empty()) return KVxEntryFrame::RefreshLabel();
  constexpr EKind byAxes[] = {E_Plane, E_XAxis, E_YAxis, E_XYPlane, E_ZAxis, E_XZPlane, E_YZPlane, E_CenterPoint};
  // X counts 1, Y 2 and Z 4. An element with X and Z gets 5, which is E_XZPlane; all three give 7,
  // the centre point. For a system named S the label is "S: " and the message of that kind.
  const int axes = StateFlagIsSet(E_OfSystemX) + 2 * StateFlagIsSet(E_OfSystemY) + 4 * StateFlagIsSet(E_OfSystemZ);
  Text(name + L": " + HWxUtil::LoadHWxMessage(kinds[byAxes[axes]].prefix));
}

std::wstring KVxCGEntry::Text(const LHxContext& context) const {
  // The reference text is added on each call and is not part of the stored label, so a change to
  // the cache shows without relabelling.
  return KVxEntryFrame::Text(context) + YLxReferenceEntryBase::BuildReferenceText(cache_);
}

std::wstring KVxCGEntry::IconTooltip(const LHxContext& context) const {
  const std::wstring references = YLxReferenceEntryBase::BuildReferenceTooltip(cache_);
  return references.empty() ? KVxEntryFrame::IconTooltip(context) : references;
}

bool KVxCGEntry::CanRename(const LHxContext& context) const {
  // The label of such an element is rebuilt from its system's name, so a name typed by the user
  // would be lost.
  return KVxEntryFrame::CanRename(context) && !StateFlagIsSet(E_OfSystem);
}

bool KVxCGEntry::OnEvent(const UloEvent* event) {
  if (event->Event() == QNxCrossReferenceAttr::kChanged && event->SubjectRef() == Subject()) RefreshCache();
  // GetEventSet asks for events before and after a change; the label waits for the later one, when
  // the system's row has its new text.
  if (event->Event() == 2 && event->IsPost() && event->SubjectRef() == ObservedEntry()) {
    RefreshLabel();
    SetModified();
  }
  return false;
}

void KVxCGEntry::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  set = UloEventSet::kPre | UloEventSet::kPost;
  timing = UloNotifier::E_Immediate;
}

uint32_t KVxCGEntry::StateIcon(const LHxContext& context) const {
  const uint32_t icon = KVxEntryFrame::StateIcon(context);
  return StateFlagIsSet(E_Adaptive) ? YLxBrowserUtil::StretchyForm(icon) : icon;
}

bool KVxCGEntry::IsHiddenByDocument(const LHxContext& context) const { return GroupOf(*this).isHidden(context); }

const HWxGUID& KVxCGEntry::GetIconGuid() const {
  const bool fixed = kind_ == E_FixedPlane || kind_ == E_FixedAxis || kind_ == E_FixedPoint;
  // The two flags serve as indexes: a shared axis that is not fixed takes icons[0][1],
  // guidSharedAxis. Neither flag gives null, and with it the icon of the subject's class.
  const HWxGUID* icon = GroupOf(*this).icons[fixed][StateFlagIsSet(E_Shared)];
  return icon ? *icon : GroupOf(*this).subject()->GetID();
}

std::wstring KVxCGEntry::GetHowToHelp() const { return KindOf(*this).help; }

std::wstring KVxCGEntry::DefaultPrefix() const {
  const uint32_t prefix = KindOf(*this).prefix;
  return prefix ? HWxUtil::LoadHWxMessage(prefix) : KVxEntryFrame::DefaultPrefix();
}

// A simplified assembly shows the work features of the part alone that is edited in it.
bool KVxCGEntry::HasDesignViewOverride(const LHxContext& context, bool& shown) const {
  // Relies on the order of EKind: the elements of the origin start at E_XYPlane, and a kind added
  // after it would be exempt, too.
  if (kind_ >= E_XYPlane) return false;
  const GZxSceneDoc* document = KVx::DocumentAtTop(context);
  if (document && document->IsLWResolvedState() && !KVx::IsEditedAbove(SVxDocUtil::DocumentOf(this), context)) {
    // Returning true makes the answer in shown count, so the row is hidden without asking the base
    // class.
    shown = false;
    return true;
  }
  return KVxEntryFrame::HasDesignViewOverride(context, shown);
}

bool KVxCGEntry::IsWorkPlaneType() const { return KindOf(*this).group == kPlanes; }
bool KVxCGEntry::IsWorkAxisType() const { return KindOf(*this).group == kAxes; }
bool KVxCGEntry::IsWorkPointType() const { return KindOf(*this).group == kPoints; }

HWxResult KVxCGEntry::PostRestore(uint16_t stored) {
  // Must come before any use of the kind, since KindOf takes it as a table index unchecked.
  if (kind_ > E_CenterPoint) kind_ = E_Plane;  // a damaged file
  // Only rows stored under version 0 or 1 look up their segment for migration.
  UloSegment* core = stored < 2 ? UloSegmentType::FindRVSegment(this) : nullptr;
  if (auto* context = Ulo::SegmentMigrationContextUloRef(core, Meta(), stored)) context->Add(UloRefBase(this));
  return {};
}
