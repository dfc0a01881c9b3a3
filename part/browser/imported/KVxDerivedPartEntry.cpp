/*
 * Draws the links to derived parts and assemblies, and the rows of the bodies they bring in. Link
 * rows go through one gate that yields the collector only when it is already loaded; without it
 * they fall back on the base class or a general icon. The states of a link are tested in a fixed
 * order, so the first that applies decides the state icon. Activating a part link opens its source
 * document, and a body row selects its feature or body and, on a full touch, moves below the entry
 * of that body.
 */
#include "browser/imported/KVxDerivedPartEntry.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "browser/model/KVxBodyView.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryManager.h"
#include "lh/YLxBrowserIcons.h"
#include "others/ifx/IFxDerivedPartUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/part/QNxAssembly.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloStream.h"
#include "yl/RQxOpenBaseComponentRequest.h"
#include "yl/select/KVxPartSelection.h"

ULO_REGISTER(KVxDerivedPartEntry)
ULO_REGISTER(KVxDerivedBodyEntry)

namespace {
// The forms that the bodies have taken
enum EResult { kAllBodies, kMergedFaces, kSeams, kComposite, kWorkBodies };

using Icons = KVxIconKeys<KVxDerivedPartEntry>;
// Indexed by EResult, then by shrink-wrap, then by disabled link, so the rows must stay in the
// order of the enum. The last row has no shrink-wrap pair, which leaves null pointers there.
// GetIconGuid does not reach them: kWorkBodies comes up only for a part, and the shrink-wrap index
// is 1 only for an assembly.
constexpr const HWxGUID* linkIcons[][2][2] = {
    // as it is and as a shrink-wrap, each with the link on and disabled
    {{&Icons::guidIncludeBodies, &Icons::guidIncludeBodiesDisabledLink},
     {&Icons::guidShrinkwrapIncludeBodies, &Icons::guidShrinkwrapIncludeBodiesDisabledLink}},
    {{&Icons::guidJoinBodiesMergeFaces, &Icons::guidJoinBodiesMergeFacesDisabledLink},
     {&Icons::guidShrinkwrapJoinBodiesMergeFaces, &Icons::guidShrinkwrapJoinBodiesMergeFacesDisabledLink}},
    {{&Icons::guidJoinBodiesKeepSeams, &Icons::guidJoinBodiesKeepSeamsDisabledLink},
     {&Icons::guidShrinkwrapJoinBodiesKeepSeams, &Icons::guidShrinkwrapJoinBodiesKeepSeamsDisabledLink}},
    {{&Icons::guidDerivedComposite, &Icons::guidDerivedCompositeDisabledLink},
     {&Icons::guidShrinkwrapComposite, &Icons::guidShrinkwrapCompositeDisabledLink}},
    {{&Icons::guidDerivedWorkBodies, &Icons::guidDerivedWorkBodiesDisabledLink}},
};

uint32_t HealthIcon(const QNxNode& node) {
  // Comatose is tested first, so a node that is both comatose and sick shows the error and not the
  // warning.
  if (node.IsComatose()) return YLxBrowserUtil::ErrorIcon();
  return node.IsSick() ? YLxBrowserUtil::WarningIcon() : LHx::kNoIcon;
}

// The place of the component that a link has lost; empty when it is there after all.
std::wstring LostComponent(const QNxDerivedCollector& link, bool isAssembly) {
  const UloRef<QNxComponentDef> definition = link.GetCompDef();
  const UloRef<QNxComponent> component = definition ? definition->GetComponent() : nullptr;
  const UloRef<UFRxInstance> file = definition ? definition->GetUFRxInstance() : nullptr;
  // For an assembly, a missing file together with a reference that has no target is not reported.
  // A part in the same position gets the message below.
  if (component || (isAssembly && !file && !component.HasTarget())) return {};
  // The path is added only when the file was resolved. Without a file, or with an unresolved one,
  // the message stands alone.
  if (!file || file->Unresolved()) return HWxUtil::LoadHWxMessage(0x604B5F5B);
  return HWxUtil::LoadHWxMessage(0x604B5F5D) + L": " + file->PathLoc().DocPath();
}

std::wstring ProblemOf(const QNxDerivedCollector& link, bool isAssembly) {
  // Returns even when the text is empty, so an unresolved link is not examined for the problems
  // below.
  if (link.IsDerivedFlagOn(QNxDerivedCollector::kUnresolved)) return LostComponent(link, isAssembly);
  if (link.IsDerivedFlagOn(QNxDerivedCollector::kCyclic)) return HWxUtil::LoadHWxMessage(0x604B2E1A);
  // Reported here for parts only. An assembly gets the same message from IconTooltip, on its main
  // icon.
  if (link.IsSick() && !isAssembly) return HWxUtil::LoadHWxMessage(0x604B5F66);
  return link.IsIncompatible() ? HWxUtil::LoadHWxMessage(0xE04B587A) : std::wstring();
}
}  // namespace

const QNxDerivedCollector* KVxDerivedLinkEntry::Link() const {
  // Testing for loaded first keeps drawing from reading the node in. The result is also null when
  // the subject is no derived collector, so callers have to test it.
  return Subject().IsLoaded() ? UloRef<QNxDerivedCollector>(Subject()).Get() : nullptr;
}

uint32_t KVxDerivedLinkEntry::FontStyle(const LHxContext& context) const {
  constexpr uint32_t kCyclicFont = 8;
  const QNxDerivedCollector* link = Link();
  return link && link->IsDerivedFlagOn(QNxDerivedCollector::kCyclic) ? kCyclicFont : KVxEntryBase::FontStyle(context);
}

uint32_t KVxDerivedLinkEntry::StateIcon(const LHxContext& context) const {
  const QNxDerivedCollector* link = Link();
  if (!link) return KVxEntryBase::StateIcon(context);
  // The order is the ranking: a link that is both unresolved and broken shows as unresolved. The
  // node's own health comes last, when nothing is wrong with the link as such.
  if (link->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved)) return YLxBrowserUtil::UnresolvedIcon();
  if (link->IsDerivedFlagOn(QNxDerivedCollector::kCyclic)) return YLxBrowserUtil::CyclicIcon();
  if (link->IsLinkBroken()) return YLxBrowserUtil::BreakLinkIcon();
  if (link->IsLinkSuppressed()) {
    // The icon for a disabled link appears only when the link counts as suppressed too.
    return link->IsLinkDisabled() ? YLxBrowserUtil::DisableLinkIcon() : YLxBrowserUtil::SuppressLinkIcon();
  }
  return link->IsIncompatible() ? YLxBrowserUtil::WarningIcon() : HealthIcon(*link);
}

uint32_t KVxDerivedLinkEntry::Icon(const LHxContext& context) const {
  return Link() ? KVxEntryIconMapper::GetIconIndex(GetIconGuid(), StateFlagIsSet(kDimmed))
                : KVxEntryBase::Icon(context);
}

std::wstring KVxDerivedLinkEntry::IconTooltip(const LHxContext& context) const {
  const QNxDerivedCollector* link = Link();
  // Being out of date takes precedence, so a disabled link that is out of date shows the first
  // message.
  if (link && link->IsOutOfDate()) return HWxUtil::LoadHWxMessage(0x604B5F5C);
  if (link && link->IsLinkDisabled()) return HWxUtil::LoadHWxMessage(0x604B5F60);
  // Left to assemblies, since a sick part is reported by the tooltip of its state icon.
  if (link && link->IsSick() && IsAssembly()) return HWxUtil::LoadHWxMessage(0x604B5F66);
  return KVxEntryBase::IconTooltip(context);
}

std::wstring KVxDerivedLinkEntry::StateIconTooltip(const LHxContext& context) const {
  const QNxDerivedCollector* link = Link();
  const std::wstring problem = link ? ProblemOf(*link, IsAssembly()) : std::wstring();
  return problem.empty() ? KVxEntryBase::StateIconTooltip(context) : problem;
}

// The kept icon stands for the link while that is not read.
void KVxDerivedLinkEntry::RefreshIcon() {
  const QNxDerivedCollector* link = Link();
  // Only a loaded cyclic link gets the alternate form of its icon; the rest is left to the base
  // class.
  if (!link || !link->IsDerivedFlagOn(QNxDerivedCollector::kCyclic)) return KVxEntryBase::RefreshIcon();
  SetIconIndex(KVxEntryIconMapper::GetIconIndex(GetIconGuid(), KVxEntryIconMapper::E_Alternate));
}

const HWxGUID& KVxDerivedLinkEntry::GetIconGuid() const {
  const QNxDerivedCollector* link = Link();
  if (!link) return QNxDerivedPart::Meta()->GetID();
  // A suppressed or broken link that is out of date skips this icon and shows the form of its
  // bodies.
  if (link->IsOutOfDate() && !link->IsLinkSuppressed() && !link->IsLinkBroken()) return Icons::guidUpdateRequired;
  const UloRef<QNxDerivedCopier> copier = link->GetDerivedCopier();
  const bool isComposite = link->IsDerivedFlagOn(QNxDerivedCollector::kComposite);
  EResult result;
  // Tested before the copier, so a composite assembly gets its icon even without one.
  if (isComposite && IsAssembly()) {
    result = kComposite;
  } else if (!copier) {
    return QNxDerivedPart::Meta()->GetID();
  } else if (copier->IncludesBodies()) {
    // A composite that arrives here is a part, because composite assemblies were dealt with above.
    result = isComposite ? kWorkBodies : kAllBodies;
  } else {
    result = link->IsDerivedFlagOn(QNxDerivedCollector::kMergedFaces) ? kMergedFaces : kSeams;
  }
  // The two conditions serve as indexes 0 and 1. For a shrink-wrapped assembly with merged faces
  // and an enabled link this reads [1][1][0], which is guidShrinkwrapJoinBodiesMergeFaces.
  return *linkIcons[result][IsAssembly() && link->IsShrinkwrap()][link->IsLinkDisabled()];
}

HWxResult KVxDerivedPartEntry::Activate(const LHxContext& context) {
  using Link = QNxDerivedCollector;
  const UloRef<QNxDerivedPart> part = Node();
  GZxSceneDoc* active = SVxDocUtil::GetActiveDocument();
  // The result is the same whether the document is opened or one of these tests ends the method,
  // so a caller cannot tell from it what happened.
  if (!FunctionalInCurrentContext(context) || !part || !active || active->Is3DPrintDoc()) return {};
  if (part->IsDerivedFlagOn(Link::kBroken | Link::kUpdatePending | Link::kUnresolved | Link::kSuppressed)) return {};
  const UloRef<QNxComponentDef> definition = part->GetCompDef();
  const UloRef<UFRxInstance> file = definition ? definition->GetUFRxInstance() : nullptr;
  if (!file || file->Unresolved()) return {};
  // The request goes to the active document and not to the one that holds the link. Its outcome is
  // dropped.
  const std::wstring path = file->PathLoc().DocPath();
  (void)active->ProcessChangeRequest(new RQxOpenBaseComponentRequest(path), false, true);
  return {};
}

std::wstring KVxDerivedPartEntry::GetHowToHelp() const {
  const UloRef<QNxDerivedPart> part = Node();
  return part && part->IsFuture() ? L"KV_Future_Reference" : L"KV_Derived_Part";
}

uint32_t KVxDerivedBodyEntry::StateIcon(const LHxContext& context) const {
  const UloRef<QNxDerivedBodyCollector> collector = Node();
  if (!collector.IsLoaded()) return KVxEntryFrame::StateIcon(context);
  // Only a collector shown as a feature, with at least one child, can have a broken link to
  // report. The others show just their own health.
  if (collector->GetStyleType() != QNxDerivedBodyCollector::kAsFeature || collector->GetChildren().empty()) {
    return HealthIcon(*collector);
  }
  auto* derived = FindInterface<IFxDerivedPartUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxDerivedPartUtil());
  // The first child stands for the whole collector. If the interface is not available, the link
  // counts as intact and the health icon is used.
  const bool isBroken = derived && derived->HasBrokenLink(collector->GetChildren().front());
  return isBroken ? YLxBrowserUtil::BreakLinkIcon() : HealthIcon(*collector);
}

bool KVxDerivedBodyEntry::CanRename(const LHxContext& context) const {
  const UloRef<QNxDerivedBodyCollector> collector = Node();
  // The name of a body with the style kNamedBySource cannot be edited, even where the base class
  // would allow it.
  return KVxEntryFrame::CanRename(context) && collector &&
         collector->GetStyleType() != QNxDerivedBodyCollector::kNamedBySource;
}

SmartPtr<HWxSelection> KVxDerivedBodyEntry::BuildSelection(const LHxContext& context) const {
  const UloRef<QNxDerivedBodyCollector> collector = Node();
  if (!FunctionalInCurrentContext(context) || !collector) return {};
  const LHxAbsPath path = context.Path().Extended(this);
  // In this style the feature is selected and the output body is not tried, so a collector without
  // children, or whose first child is no feature, gives no selection.
  if (collector->GetStyleType() == QNxDerivedBodyCollector::kAsFeature) {
    const QNxNodes& children = collector->GetChildren();
    const UloRef<QNxFeature> feature(children.empty() ? nullptr : children.front());
    return feature ? new KVxFeatureSelection(feature, path, WrgPoint3d::kOrigin) : nullptr;
  }
  const UloRef<QNxBody> body = collector->GetOutputBody();
  return body ? new KVxBodySelection(body, path, WrgPoint3d::kOrigin) : nullptr;
}

void KVxDerivedBodyEntry::OnTouch(KVxEntryManager* manager, ETouchHint hint) {
  KVxPartDoc* document = KVxPartDoc::Of(Subject());
  const bool isFlatPattern = document && document->IsFlatPatternDocument();
  // PlaceUnderBodyEntry uses the node and the manager without testing them, so both are tested
  // here.
  if ((hint & E_All) && manager && Node() && !isFlatPattern) PlaceUnderBodyEntry(manager);
}

// Places the entry below that of its body. What belongs to a client feature or to a composite is placed with that.
void KVxDerivedBodyEntry::PlaceUnderBodyEntry(KVxEntryManager* manager) {
  const UloRef<QNxDerivedBodyCollector> collector = Node();
  if (QNxClientFeature::OwnerOf(QNxBrowserUtil::GetBrowserParent(collector))) return;
  const auto isOfComposite = [](const UloRef<QNxNode>& input) {
    // The cast gives null for an input that is no occurrence feature, and such an input does not
    // count. A single input from a composite is enough to leave the entry where it is.
    const UloRef<QNxDerivedOccFeature> feature(input);
    const UloRef<QNxDerivedAssembly> assembly = feature ? feature->GetDA() : nullptr;
    return assembly && assembly->IsDerivedFlagOn(QNxDerivedCollector::kComposite);
  };
  if (std::ranges::any_of(collector->Inputs(), isOfComposite)) return;
  // Runs over a copy of the list, so that the loop holds even if the collector's children change
  // on the way. Children without an entry are skipped.
  for (const UloRef<QNxNode>& child : QNxNodes(collector->GetChildren())) {  // for which this entry stands
    if (const UloRef<LHxEntry> entry(manager->FindBrowserEntry(child)); entry) KVx::LeaveBodies(manager, entry);
  }
  std::vector<UloRef<QNxBody>> bodies{collector->GetOutputBody()};
  // The list starts with exactly one element, possibly null, so front() can be used. A body
  // without modeler bodies is treated like none, and the entry is then placed with an empty list.
  if (!bodies.front() || bodies.front()->GetModelerBodies().empty()) bodies.clear();
  KVx::PlaceUnderBodies(manager, this, collector, bodies);
}
