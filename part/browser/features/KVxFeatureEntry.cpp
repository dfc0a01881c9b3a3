/*
 * Works out how the row of a feature looks and behaves: icon, colour, state icon, text, tooltips,
 * renaming and display. Much of this starts from iconKey_, which GetIconGuid fills from the
 * feature's template when it is null and which KVxFeatureLook turns into flags, help and a shared
 * icon. GetIconGuidForDisplay refines that key by parents and state bits without storing the
 * result. Where no special case applies, the base class gives the answer.
 */
#include "browser/features/KVxFeatureEntry.h"

#include <algorithm>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "Main/KVxSVxClientContext.h"
#include "browser/KVxBrowserContext.h"
#include "browser/features/KVxFeatureLook.h"
#include "browser/imported/KVxDerivedPartEntry.h"
#include "browser/model/KVxBodyMakers.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxUtil.h"
#include "lh/KVxEntryIconMapper.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/YLxBrowserIcons.h"
#include "lh/YLxEntries.h"
#include "others/wv/WVxDataAnalyst.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "tq/TQxAttributes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloStream.h"
#include "yl/YLxUtil.h"
#include "zo/entities/Bodies.h"

ULO_REGISTER(KVxFeatureEntry)

namespace {
uint32_t IconOf(const HWxGUID& key, bool dimmed) { return KVxEntryIconMapper::GetIconIndex(key, dimmed); }

// Kept, for each row asks for them.
template <uint32_t id>
const std::wstring& Message() {
  // One static for each message id, loaded on first use, so the reference stays valid while the
  // program runs.
  static const std::wstring text = HWxUtil::LoadHWxMessage(id);
  return text;
}

std::wstring WithNumber(const std::wstring& text, size_t number) { return text + std::to_wstring(number); }
}  // namespace

// An entry that stands outside its part has no icon of a kind.
KVxFeatureEntry::KVxFeatureEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxFeature>& feature)
    : KVxEntryBase(arrangement, feature), iconKey_(HWxGUID(HWxGUID::E_New)) {
  StartObservingSubject();
}

KVxFeatureEntry::KVxFeatureEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxFeature>& feature,
                                 const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryBase(parent, feature, anchor, before) {
  StartObservingSubject();
}

UloRef<KVxFeatureEntry> KVxFeatureEntry::GetFeatureEntry(GZxSceneDoc* document, const UloRef<QNxNode>& node) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  return part ? UloRef<KVxFeatureEntry>(part->GetEntryOf(node)) : UloRef<KVxFeatureEntry>();
}

UloRef<YLxReferenceFeatureEntry> KVxFeatureEntry::CreateReferenceFeatureEntry(const UloRef<KVxFeatureEntry>& entry) {
  if (!entry) return {};
  // The reference goes into the segment of the entry that it refers to and has the same subject.
  auto* reference = Ulo::New<YLxReferenceFeatureEntry>(Ulo::SegmentOf(entry), entry, entry->Subject());
  reference->SetModified();
  entry->SetModified();
  return reference;
}

const HWxGUID& KVxFeatureEntry::GetIconGuid() const {
  // A key that is set is answered at once; without a feature or a template a null key stays null
  // and is tried again on the next call. The constructor that takes an arrangement sets a new key,
  // so the template is not asked there.
  const UloRef<QNxTemplate> made = iconKey_->IsNull() && Feature() ? Feature()->GetTemplate() : nullptr;
  if (!made) return iconKey_;
  iconKey_ = made->GetBrowserRep(Feature()).guid;
  // The key must be set before this step, because LoadUKestrelCustomIcon finds the template
  // through it. The key for unknown features is taken when no icon is mapped and none could be
  // loaded.
  if (HWxUtil::IsCorvantaX() && IconOf(iconKey_, false) == LHx::kNoIcon && !LoadUKestrelCustomIcon()) {
    iconKey_ = guidUnknownFeature;
  }
  return iconKey_;
}

HWxGUID KVxFeatureEntry::GetIconGuidForDisplay() const {
  // A copy: the changes below are for display, while iconKey_ goes on telling the kind of the
  // feature.
  HWxGUID key = GetIconGuid();
  if (key == QNxDerivedBodyCopier::g_guid) {
    if (KVx::FirstOf<KVxDerivedBodyEntry>(Parents())) key = KVxIconKeys<KVxDerivedOccFeatureEntry>::guidDerivedOccJoin;
  }
  if (key == QNxFillet::g_guid && StateFlagIsSet(E_AllG2)) key = guidFilletAllG2;
  if (key == QNxMoveFace::g_guidDirectMove && StateFlagIsSet(E_MovesBody)) {
    key = QNxTransformation::g_guidDirectMoveBody;
  } else if (key == QNxMoveFace::g_guidDirectRotate && StateFlagIsSet(E_RotatesBody)) {
    key = QNxTransformation::g_guidDirectRotateBody;
  }
  if (!StateFlagIsSet(E_Shared)) return key;
  // Looked up for the key as refined above, so it is the shared form of the icon that would be
  // shown. A null key means that there is none.
  const HWxGUID& shared = KVxFeatureLook::Of(key).sharedKey;
  return shared.IsNull() ? key : shared;
}

void KVxFeatureEntry::RefreshIcon() {
  const bool dimmed = StateFlagIsSet(uint32_t{kDimmed} | E_BodiesHidden);
  uint32_t icon = IconOf(GetIconGuidForDisplay(), dimmed);
  if (icon == LHx::kNoIcon) {
    // A custom icon is registered under iconKey_, so the second lookup takes the plain key and not
    // the one for display. If loading fails, the index can still be kNoIcon and is set as it is.
    LoadUKestrelCustomIcon();
    icon = IconOf(GetIconGuid(), dimmed);
  }
  SetIconIndex(icon);
}

bool KVxFeatureEntry::GetUKestrelCustomIconAttr(UloRef<QNxTemplateIconAttribute>& attribute) const {
  // Reads iconKey_ without filling it, so GetIconGuid has to run first.
  const UloRef<QNxTemplate> made = UloTemplateMgr::Get(0)->GetTemplate(iconKey_);
  if (made && made->IsTemplateFlagOn(QNxTemplate::kCatalogFeature)) {
    attribute = made->FindAttribute<QNxTemplateIconAttribute>();
  }
  // The answer tests the out parameter itself, so callers must pass it in empty, as those here do.
  return static_cast<bool>(attribute);
}

bool KVxFeatureEntry::Is_uKestrelWithCustomIcon() const {
  UloRef<QNxTemplateIconAttribute> attribute;
  return GetUKestrelCustomIconAttr(attribute);
}

bool KVxFeatureEntry::LoadUKestrelCustomIcon() const {
  UloRef<QNxTemplateIconAttribute> attribute;
  KVxSVxClientContext* client = KVxSVxClientContext::Get();
  uint32_t icon = LHx::kNoIcon;
  if (!GetUKestrelCustomIconAttr(attribute) || !client || !client->LoadCustomIcon(this, icon)) return false;
  // Registered after a successful load, so that later lookups with this key find the icon.
  KVxEntryIconMapper::RegisterIcon(iconKey_);
  return true;
}

bool KVxFeatureEntry::IsSurfaceFeature() const {
  return KVxFeatureLook::Of(GetIconGuid()).flags & KVxFeatureLook::kSurface;
}
bool KVxFeatureEntry::IsPartTypeAffectFeature() const {
  return KVxFeatureLook::Of(GetIconGuid()).flags & KVxFeatureLook::kPartType;
}

bool KVxFeatureEntry::IsDummyBodyNodeAffectFeature() const {
  const HWxGUID& key = GetIconGuid();
  if (key == QNxSplit::g_guid || key == QNxCombine::g_guid) return true;
  // A bend counts unless it carries the attribute of a collector's child.
  return key == DYxBend::g_guid && !(Feature() && Feature()->FindAttribute<QNxBrowserCollectorChildAttribute>());
}

bool KVxFeatureEntry::IsGloballyOff(const LHxContext& context) const {
  return KVx::IsKindHidden<YLxCnstrSurfaceVisAttribute>(context);
}

uint32_t KVxFeatureEntry::Icon(const LHxContext& context) const {
  // The first match wins: surfaces switched off as a kind, then the grey state, then what the
  // bodies tell. This first case takes the plain key, without the refinements for display.
  if (IsSurfaceFeature() && IsGloballyOff(context)) return IconOf(GetIconGuid(), true);
  if (StateFlagIsSet(kGrey)) return KVxEntryBase::Icon(context);
  const KVx::Seen seen = KVx::SeenByBodies(*this, context);
  // HiddenByView dims the icon, and another known answer shows it undimmed.
  return seen == KVx::Seen::Unknown ? KVxEntryBase::Icon(context)
                                    : IconOf(GetIconGuidForDisplay(), seen == KVx::Seen::HiddenByView);
}

COLORREF KVxFeatureEntry::ForegroundColor(const LHxContext& context) const {
  return KVx::ColorOfMaker(*this, StateFlagIsSet(E_BodiesHidden), context);
}

uint32_t KVxFeatureEntry::StateIcon(const LHxContext& context) const {
  using namespace YLxBrowserUtil;
  // The order is the precedence: an entry with both E_GoodBody and E_BadBody shows the green
  // check. E_Adaptive changes the form of the base icon, while the other cases replace it.
  if (KVxSurfaceRepairCtx::IsMarked(*this)) return ViewRepActiveIcon();
  const uint32_t icon = KVxEntryBase::StateIcon(context);
  if (StateFlagIsSet(E_Adaptive)) return StretchyForm(icon);
  if (StateFlagIsSet(E_GoodBody)) return GreenCheckIcon();
  if (StateFlagIsSet(E_BrokenLink)) return BreakLinkIcon();
  return StateFlagIsSet(E_BadBody) ? SanityErrorIcon() : icon;
}

LHx::_LHxIconContext KVxFeatureEntry::GetIconContext(const LHxContext& context) const {
  return IsGloballyOff(context) || StateFlagIsSet(kDimmed) ? LHx::E_Off : LHx::E_Normal;
}

std::wstring KVxFeatureEntry::Text(const LHxContext& context) const {
  std::wstring text = KVxEntryBase::Text(context);
  GZxPreferences& preferences = *SVxUtil::GetPreferences();
  // The parts follow in a fixed order: name, instance key, suppression mark, extended name. With
  // the name Slot1, the key K2, an empty mark and extended names off, the row reads Slot1(K2).
  if (!instanceKey_->empty() && preferences.GetCatalogPreferences().instanceKeyInNames) {
    text += L"(" + *instanceKey_ + L")";
  }
  text += KVx::SuppressionMark(*this);
  if (!preferences.GetPartPreferences().extendedNames) return text;
  // A stored extended name goes first; the utility is asked when there is none.
  return text + (extendedName_->empty() ? JUxFeatureAutonameUtil::Get()->GetExtendedName(Feature()) : *extendedName_);
}

std::wstring KVxFeatureEntry::IconTooltip(const LHxContext& context) const {
  std::wstring tooltip = KVxEntryBase::IconTooltip(context);
  const UloRef<QNxImportFileObjectCollector> collector(QNxBrowserUtil::GetBrowserParent(Feature()));
  // The extra lines are for features whose browser parent is an import collector.
  if (!Feature() || !collector) return tooltip;
  if (!tooltip.empty()) tooltip += L"\n";
  return tooltip + GetIFOTooltip(Feature(), collector, UloRef<KVxEntryBase>(this));
}

std::wstring KVxFeatureEntry::GetIFOTooltip(const UloRef<QNxFeature>& feature,
                                            const UloRef<QNxImportFileObjectCollector>& collector,
                                            const UloRef<KVxEntryBase>& entry) {
  const UloRef<QNxBody> body = WVxDataAnalyst::BodyOf(feature);
  // E_GoodBody spares the look at the modeler bodies.
  if (!entry->StateFlagIsSet(E_GoodBody) && body) {
    for (const ZOxBODY& member : body->GetModelerBodies()) {
      bool set = false, checked = false, sound = false;
      zox::is_entity_WVE_quality_attrib_set(member, set, checked, sound);
      // One such body is enough to give this message in place of the counts. With the attribute
      // set, either checked or sound lets a body pass; with both false it does not.
      if (!set || (!checked && !sound)) return Message<0x604B5F6B>();
    }
  }
  const UloRef<WVxDataAnalyst> analyst(collector->GetDataAnalyst());
  if (!analyst) return {};
  const UloRef<QNxMultiBody> composite(body);
  // A multi-body counts its wrappers, so three wrappers give 3; anything else counts as 1.
  return WithNumber(Message<0x604B5F69>(), composite ? composite->GetWrappers().size() : 1) + L"\n" +
         WithNumber(Message<0x604B5F6A>(), analyst->TotalNumberOfActiveErrors(body));
}

std::wstring KVxFeatureEntry::GetHowToHelp() const {
  const HWxGUID& key = GetIconGuid();
  // The help of the kind goes first. The catalog help is for features whose key GetIconGuid has
  // turned into guidUnknownFeature.
  if (const std::wstring help = KVxFeatureLook::Of(key).help; !help.empty()) return help;
  const UloRef<QNxTemplate> made = Feature() ? Feature()->GetTemplate() : nullptr;
  const bool catalog = key == guidUnknownFeature && made && made->IsTemplateFlagOn(QNxTemplate::kCatalogFeature);
  return catalog ? L"KV_uKestrel" : L"";
}

bool KVxFeatureEntry::ShouldDisplay(const LHxContext& context) const {
  if (*iconKey_ == DYxFlatPattern::g_guid || *iconKey_ == DYxExtrusion::g_guid) return false;
  const Entries& children = Children(context);
  const bool isReferred = std::any_of(children.begin(), children.end(), [](const UloRef<LHxEntry>& child) {
    return static_cast<bool>(UloRef<YLxReferenceFeatureEntry>(child));
  });
  const UloRef<LHxArrangement>& arrangement = context.Path().Arrangement();
  // A feature with a reference entry among its children passes this filter, as hiding its row
  // would take the reference below it away too. The base class can still hide it.
  if (!isReferred && arrangement && arrangement->Filtered(LHx::kHideFeatures)) return false;
  return KVxEntryBase::ShouldDisplay(context);
}

bool KVxFeatureEntry::CanRename(const LHxContext& context) const {
  if (!FunctionalInCurrentContext(context)) return false;
  auto* kinds = Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil());
  // Without a feature or the interface nothing speaks against renaming. A library feature can be
  // renamed if it is a surface feature.
  if (!Feature() || !kinds || !kinds->IsLibraryFeature(Feature())) return true;
  return Feature()->IsSurfaceFeature();
}

void KVxFeatureEntry::DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) {
  KVxEntryBase::DebugAccept(visitor, lines, context);
  const auto yesNo = [](bool yes) { return yes ? L"true" : L"false"; };
  // A braced list is evaluated from left to right, so IsSurfaceFeature has filled iconKey_ before
  // Is_uKestrelWithCustomIcon reads it. Keep that order.
  lines.insert(lines.end(), {L"KVxFeatureEntry Data:", L" ", L"IsSurfaceFeature", yesNo(IsSurfaceFeature()),
                             L"Is_uKestrelWithCustomIcon", yesNo(Is_uKestrelWithCustomIcon()), L"IsGloballyOff?",
                             yesNo(IsGloballyOff(context)), L" ", L" "});
}
