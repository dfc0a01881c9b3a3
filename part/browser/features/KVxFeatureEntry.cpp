#include "browser/features/KVxFeatureEntry.h"

#include <algorithm>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "Main/KVxSVxClientContext.h"
#include "browser/KVxBrowserContext.h"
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
#include "zo/Bodies.h"

ULO_REGISTER(KVxFeatureEntry)

namespace {
struct Pair {
  HWxGUID key, other;
};
constexpr Pair kSharedKeys[] = {
    {QNxExtrusion::g_guidSrf, KVxFeatureEntry::guidSharedExtrusionSrf},
    {QNxRevolution::g_guidSrf, KVxFeatureEntry::guidSharedRevolutionSrf},
    {QNxSweep::g_guidSrf, KVxFeatureEntry::guidSharedSweepSrf},
    {QNxBase::g_guidSrf, KVxFeatureEntry::guidSharedBaseSrf},
    {QNxLoft::g_guidSrf, KVxFeatureEntry::guidSharedLoftSrf},
    {QNxBoundaryPatch::g_guid, KVxFeatureEntry::guidSharedBoundaryPatch},
    {QNxBoundaryPatch3d::g_guid, KVxFeatureEntry::guidSharedBoundaryPatch},
    {QNxThicken::g_guidSrf, KVxFeatureEntry::guidSharedThickenSrf},
    {QNxKnit::g_guid, KVxFeatureEntry::guidSharedKnit},
    {QNxBase::g_guidComposite, KVxFeatureEntry::guidSharedCompositeBaseSrf},
    {QNxCoil::g_guidSrf, KVxFeatureEntry::guidSharedCoilSrf},
    {QNxWorkBodyInitializer::g_guid, KVxFeatureEntry::guidSharedDerivedSrf},
    {QNxSurfaceBodyInitializer::g_guid, KVxFeatureEntry::guidSharedDerivedSrf},
    {QNxBase::g_guidMetaSrf, KVxFeatureEntry::guidSharedMetaSrf},
};

constexpr HWxGUID kSurfaceFeatures[] = {QNxExtrusion::g_guidSrf, QNxRevolution::g_guidSrf, QNxSweep::g_guidSrf,
                                        QNxBase::g_guidSrf,      QNxBase::g_guidComposite, QNxBase::g_guidMetaSrf,
                                        QNxLoft::g_guidSrf,      QNxBoundaryPatch::g_guid, QNxBoundaryPatch3d::g_guid,
                                        QNxThicken::g_guidSrf,   QNxCoil::g_guidSrf,       QNxRuledSurface::g_guid};

constexpr HWxGUID kPartTypeFeatures[] = {
    QNxDeleteFace::g_guid,        QNxRevolution::g_guidSrf, QNxRevolution::g_guid,
    QNxSweep::g_guidSrf,          QNxSweep::g_guid,         QNxKnit::g_guid,
    QNxFillDrain::g_guid,         QNxLoft::g_guid,          QNxLoft::g_guidSrf,
    QNxExtrusion::g_guid,         QNxExtrusion::g_guidSrf,  QNxThicken::g_guid,
    QNxThicken::g_guidSrf,        QNxSplit::g_guid,         QNxCoil::g_guid,
    QNxCoil::g_guidSrf,           QNxCombine::g_guid,       QNxDerivedBodyCopier::g_guid,
    QNxDerivedOccBoolean::g_guid, QNxBase::g_guidSrf,       QNxBase::g_guidComposite,
    QNxBase::g_guidMetaSrf,       QNxBase::g_guid,          QNxRuledSurface::g_guid};

struct Help {
  HWxGUID key;
  const wchar_t* topic;
};
constexpr Help kHelp[] = {
    {QNxExtrusion::g_guid, L"KV_Extrude"},
    {QNxExtrusion::g_guidSrf, L"KV_ExtrudeSrf"},
    {QNxRevolution::g_guid, L"KV_Revolve"},
    {QNxRevolution::g_guidSrf, L"KV_RevolveSrf"},
    {QNxLoft::g_guid, L"KV_Loft"},
    {QNxLoft::g_guidSrf, L"KV_LoftSrf"},
    {QNxSweep::g_guid, L"KV_Sweep"},
    {QNxSweep::g_guidSrf, L"KV_SweepSrf"},
    {QNxHole::g_guid, L"KV_Hole"},
    {QNxShell::g_guid, L"KV_Shell"},
    {QNxRib::g_guid, L"KV_Rib"},
    {QNxCoil::g_guid, L"KV_Coil_Solid"},
    {QNxCoil::g_guidSrf, L"KV_Coil_Surface"},
    {QNxThread::g_guid, L"KV_Thread"},
    {QNxFillet::g_guid, L"KV_Fillet"},
    {QNxChamfer::g_guid, L"KV_Chamfer"},
    {QNxMoveFace::g_guid, L"KV_Move_Face"},
    {QNxSplit::g_guid, L"KV_Split"},
    {QNxBoundaryPatch::g_guid, L"KV_Boundary_Patch"},
    {QNxBoundaryPatch3d::g_guid, L"KV_Boundary_Patch"},
    {QNxDeleteFace::g_guid, L"KV_Delete_Face"},
    {QNxEmboss::g_guid, L"KV_Emboss"},
    {QNxReplaceFace::g_guid, L"KV_Replace_Face"},
    {QNxThicken::g_guid, L"KV_Thicken"},
    {QNxThicken::g_guidSrf, L"KV_Thicken"},
    {QNxTrim::g_guid, L"KV_Trim"},
    {QNxBend::g_guid, L"KV_Bend_Part"},
    {QNxRectangularArray::g_guid, L"KV_Rectangular_Pattern"},
    {QNxPolarArray::g_guid, L"KV_Circular_Pattern"},
    {QNxMirror::g_guid, L"KV_Mirror"},
    {QNxTaperEdge::g_guid, L"KV_Face_Draft"},
    {QNxBase::g_guidSrf, L"KV_Surface"},
    {QNxBase::g_guidComposite, L"KV_Composite"},
    {QNxBase::g_guidMetaSrf, L"KV_MetaSurface"},
    {QNxFillDrain::g_guid, L"KV_Sculpt"},
    {ExtendUtil::GetExtendGuid(), L"KV_Extend"},
    {QNxKnit::g_guid, L"KV_Stitch_Surface"},
    {DYxCut::g_guid, L"KV_Cut"},
    {DYxBend::g_guid, L"KV_Bend"},
    {DYxCorner::g_guid, L"KV_Corner"},
    {DYxHem::g_guid, L"KV_Hem"},
    {DYxFold::g_guid, L"KV_Fold"},
    {DYxChamfer::g_guid, L"KV_Chamfer"},
    {DYxFillet::g_guid, L"KV_Fillet"},
    {DYxLoftedFlange::g_guid, L"KV_Loftedflange"},
    {DYxContourRoll::g_guid, L"KV_ContourRoll"},
    {DYxRip::g_guid, L"KV_Rip"},
    {DYxCosmeticHitLines::g_guid, L"KV_CosmeticCenterline"},
    {QNxPartitionFeature::g_guid, L"KV_Partition"},
};

template <class Keys>
bool Contains(const Keys& keys, const HWxGUID& key) {
  return std::find(std::begin(keys), std::end(keys), key) != std::end(keys);
}

uint32_t IconOf(const HWxGUID& key, bool dimmed) { return KVxEntryIconMapper::GetIconIndex(key, dimmed); }

// Kept, for each row asks for them.
template <uint32_t id>
const std::wstring& Message() {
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
  auto* reference = Ulo::New<YLxReferenceFeatureEntry>(Ulo::SegmentOf(entry), entry, entry->Subject());
  reference->SetModified();
  entry->SetModified();
  return reference;
}

const HWxGUID& KVxFeatureEntry::GetIconGuid() const {
  const UloRef<QNxTemplate> made = iconKey_->IsNull() && Feature() ? Feature()->GetTemplate() : nullptr;
  if (!made) return iconKey_;
  iconKey_ = made->GetBrowserRep(Feature()).guid;
  if (HWxUtil::IsCorvantaX() && IconOf(iconKey_, false) == LHx::kNoIcon && !LoadUKestrelCustomIcon()) {
    iconKey_ = guidUnknownFeature;
  }
  return iconKey_;
}

HWxGUID KVxFeatureEntry::GetIconGuidForDisplay() const {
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
  const auto* shared =
      std::find_if(std::begin(kSharedKeys), std::end(kSharedKeys), [&](const Pair& pair) { return pair.key == key; });
  return shared == std::end(kSharedKeys) ? key : shared->other;
}

void KVxFeatureEntry::RefreshIcon() {
  const bool dimmed = StateFlagIsSet(uint32_t{kDimmed} | E_BodiesHidden);
  uint32_t icon = IconOf(GetIconGuidForDisplay(), dimmed);
  if (icon == LHx::kNoIcon) {
    LoadUKestrelCustomIcon();
    icon = IconOf(GetIconGuid(), dimmed);
  }
  SetIconIndex(icon);
}

bool KVxFeatureEntry::GetUKestrelCustomIconAttr(UloRef<QNxTemplateIconAttribute>& attribute) const {
  const UloRef<QNxTemplate> made = UloTemplateMgr::Get(0)->GetTemplate(iconKey_);
  if (made && made->IsTemplateFlagOn(QNxTemplate::kCatalogFeature)) {
    attribute = made->FindAttribute<QNxTemplateIconAttribute>();
  }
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
  KVxEntryIconMapper::RegisterIcon(iconKey_);
  return true;
}

bool KVxFeatureEntry::IsSurfaceFeature() const { return Contains(kSurfaceFeatures, GetIconGuid()); }
bool KVxFeatureEntry::IsPartTypeAffectFeature() const { return Contains(kPartTypeFeatures, GetIconGuid()); }

bool KVxFeatureEntry::IsDummyBodyNodeAffectFeature() const {
  const HWxGUID& key = GetIconGuid();
  if (key == QNxSplit::g_guid || key == QNxCombine::g_guid) return true;
  return key == DYxBend::g_guid && !(Feature() && Feature()->FindAttribute<QNxBrowserCollectorChildAttribute>());
}

bool KVxFeatureEntry::IsGloballyOff(const LHxContext& context) const {
  return KVx::IsKindHidden<YLxCnstrSurfaceVisAttribute>(context);
}

uint32_t KVxFeatureEntry::Icon(const LHxContext& context) const {
  if (IsSurfaceFeature() && IsGloballyOff(context)) return IconOf(GetIconGuid(), true);
  if (StateFlagIsSet(kGrey)) return KVxEntryBase::Icon(context);
  const KVx::Seen seen = KVx::SeenByBodies(*this, context);
  return seen == KVx::Seen::Unknown ? KVxEntryBase::Icon(context)
                                    : IconOf(GetIconGuidForDisplay(), seen == KVx::Seen::HiddenByView);
}

COLORREF KVxFeatureEntry::ForegroundColor(const LHxContext& context) const {
  return KVx::ColorOfMaker(*this, StateFlagIsSet(E_BodiesHidden), context);
}

uint32_t KVxFeatureEntry::StateIcon(const LHxContext& context) const {
  using namespace YLxBrowserUtil;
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
  if (!instanceKey_->empty() && preferences.GetCatalogPreferences().instanceKeyInNames) {
    text += L"(" + *instanceKey_ + L")";
  }
  text += KVx::SuppressionMark(*this);
  if (!preferences.GetPartPreferences().extendedNames) return text;
  return text + (extendedName_->empty() ? JUxFeatureAutonameUtil::Get()->GetExtendedName(Feature()) : *extendedName_);
}

std::wstring KVxFeatureEntry::IconTooltip(const LHxContext& context) const {
  std::wstring tooltip = KVxEntryBase::IconTooltip(context);
  const UloRef<QNxImportFileObjectCollector> collector(QNxBrowserUtil::GetBrowserParent(Feature()));
  if (!Feature() || !collector) return tooltip;
  if (!tooltip.empty()) tooltip += L"\n";
  return tooltip + GetIFOTooltip(Feature(), collector, UloRef<KVxEntryBase>(this));
}

std::wstring KVxFeatureEntry::GetIFOTooltip(const UloRef<QNxFeature>& feature,
                                            const UloRef<QNxImportFileObjectCollector>& collector,
                                            const UloRef<KVxEntryBase>& entry) {
  const UloRef<QNxBody> body = WVxDataAnalyst::BodyOf(feature);
  if (!entry->StateFlagIsSet(E_GoodBody) && body) {
    for (const ZOxBODY& member : body->GetModelerBodies()) {
      bool set = false, checked = false, sound = false;
      zox::is_entity_WVE_quality_attrib_set(member, set, checked, sound);
      if (!set || (!checked && !sound)) return Message<0x604B5F6B>();
    }
  }
  const UloRef<WVxDataAnalyst> analyst(collector->GetDataAnalyst());
  if (!analyst) return {};
  const UloRef<QNxMultiBody> composite(body);
  return WithNumber(Message<0x604B5F69>(), composite ? composite->GetWrappers().size() : 1) + L"\n" +
         WithNumber(Message<0x604B5F6A>(), analyst->TotalNumberOfActiveErrors(body));
}

std::wstring KVxFeatureEntry::GetHowToHelp() const {
  const HWxGUID& key = GetIconGuid();
  const auto* help = std::find_if(std::begin(kHelp), std::end(kHelp), [&](const Help& row) { return row.key == key; });
  if (help != std::end(kHelp)) return help->topic;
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
  if (!isReferred && arrangement && arrangement->Filtered(LHx::kHideFeatures)) return false;
  return KVxEntryBase::ShouldDisplay(context);
}

bool KVxFeatureEntry::CanRename(const LHxContext& context) const {
  if (!FunctionalInCurrentContext(context)) return false;
  auto* kinds = Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil());
  if (!Feature() || !kinds || !kinds->IsLibraryFeature(Feature())) return true;
  return Feature()->IsSurfaceFeature();
}

void KVxFeatureEntry::DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) {
  KVxEntryBase::DebugAccept(visitor, lines, context);
  const auto yesNo = [](bool yes) { return yes ? L"true" : L"false"; };
  lines.insert(lines.end(), {L"KVxFeatureEntry Data:", L" ", L"IsSurfaceFeature", yesNo(IsSurfaceFeature()),
                             L"Is_uKestrelWithCustomIcon", yesNo(Is_uKestrelWithCustomIcon()), L"IsGloballyOff?",
                             yesNo(IsGloballyOff(context)), L" ", L" "});
}
