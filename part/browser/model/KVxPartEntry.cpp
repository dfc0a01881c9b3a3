/*
 * Presents a part, or one of its representations such as the folded model or a flat pattern, as a
 * browser row. The flag E_Representation splits several methods: with it, icon and text come from
 * the representation manager first; without it, from the document and its family. GetIconGuid
 * finds a key that RefreshIcon turns into an index together with iconSwitch_, while Icon can
 * choose another one when asked. Touch creates missing child rows through EnsureChildEntries, then
 * refreshes the state of a flat pattern and the end of part.
 */
#include "browser/model/KVxPartEntry.h"

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxSolidEditCtx.h"
#include "Main/KVxUtil.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/KVxEntryModifiers.h"
#include "browser/imported/KVxBaseSolidCollectorEntry.h"
#include "browser/model/KVxEndOfComputeEntry.h"
#include "browser/model/KVxViewRepEntry.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxFormat.h"
#include "lh/KVxEntryManager.h"
#include "lh/KVxRowPlaces.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/YLxEntries.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/part/QNxIFxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"
#include "yl/YLxCommandCtx.h"
#include "yl/browser/YLxBrowserUtil.h"

ULO_REGISTER(KVxPartEntry)

namespace {
template <class Interface>
Interface* Find(const GZxSceneDoc* document, const HWxGUID& id) {
  return FindInterface<Interface>(document ? document->Interfaces() : nullptr, id);
}

// The interface that tells whether the part heads a family or is a member of one; null for all other parts.
IFxDesel* FamilyOf(const GZxSceneDoc* document) {
  auto* component = Find<IFxComponent>(document, HWxGuidForIFxComponent());
  return component && component->IsTableDriven() ? Find<IFxDesel>(document, HWxGuidForIFxDesel()) : nullptr;
}

// The order matters where a family answers yes to several questions: a custom member gets the
// custom icon even if it is a member as well. The null id means that no icon of the family
// applies, and callers go on to other keys.
const HWxGUID& FamilyIcon(IFxDesel* family) {
  if (!family) return HWxGUID::c_nil;
  if (family->IsPartFactoryDesel()) return QNxIFxDesel::guidFactoryStandardIcon;
  if (family->IsCustomMember() || family->IsCustomUKestrelMember()) return QNxIFxDesel::guidCustomStandardIcon;
  return family->IsPartMemberDesel() ? QNxIFxDesel::guidMemberStandardIcon : HWxGUID::c_nil;
}

// Null for documents of other types, so callers can test one result.
UloRef<KVxPartRepresentationMgr> RepresentationsOf(GZxSceneDoc* document) {
  auto* partDocument = dynamic_cast<KVxPartDoc*>(document);
  return partDocument ? partDocument->GetRepresentationManager() : nullptr;
}

UloRef<QNxFeature> FirstFeature(const UloRef<QNxPart>& part) {
  QNxNodes nodes;
  // The sorted order decides which feature is first. A missing part, a failed listing and a part
  // without features all give null.
  if (!part || !part->GetFragment()->GetAllNodesSorted(nodes).IsOk()) return {};
  for (const UloRef<QNxNode>& node : nodes) {
    if (UloRef<QNxFeature> feature{node}) return feature;
  }
  return {};
}

std::wstring Ailment(const UloRef<QNxNode>& node) {
  // A null node, or one that is neither sick nor comatose, gives an empty string, which tells the
  // caller to look further.
  const bool ails = node && (node->IsSick() || node->IsComatose());
  return ails ? KVxEntryBase::GetTooltipFromHospital(node) : std::wstring();
}

bool AwaitsUpdate(GZxSceneDoc* document, const UloRef<QNxPart>& part) {
  auto* flatPattern = Find<IFxFlatPattern>(document, HWxGuidForIFxFlatPattern());
  return flatPattern && flatPattern->IsOutOfDate(part);
}
bool IsDeferred(const KVxEntryBase* entry) {
  auto* util = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil());
  return util && util->IsDeferred(Ulo::DatabaseOf(entry));
}
bool MissesFiles(const KVxEntryBase* entry) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(entry);
  UFRxRep* files = document ? document->GetUFRxRep() : nullptr;
  return files && !UFRxRep::RefdFilesResolved(files, 5);
}
}  // namespace

KVxPartEntry::KVxPartEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxPart>& part)
    : KVxEntryBase(arrangement, part) {
  StartObservingSubject();
}

KVxPartEntry::KVxPartEntry(const UloRef<LHxEntry>& parent, const UloRef<UloIDed>& part, const UloRef<LHxEntry>& anchor,
                           bool before)
    : KVxEntryBase(parent, part, anchor, before) {
  StartObservingSubject();
}

void KVxPartEntry::OnDelete() {
  // The folder leaves the child list before it is deleted, so the list does not hold a deleted
  // entry.
  if (const UloRef<KVxViewRepFolderEntry> designViews = FindViewRepFolderEntry()) {
    RemoveChild(designViews);
    Ulo::Delete(designViews);
  }
  KVxEntryBase::OnDelete();
}

UloRef<QNxPart> KVxPartEntry::Part() const { return UloRef<QNxPart>(Subject()); }

UloRef<KVxViewRepFolderEntry> KVxPartEntry::FindViewRepFolderEntry() const {
  return KVx::FirstOf<KVxViewRepFolderEntry>(Children({}));
}

void KVxPartEntry::SetIconSwitch() {
  // Representations keep the normal look even in a document with surfaces only. RefreshIcon uses
  // the result unless the row is dimmed.
  const bool surface =
      !StateFlagIsSet(E_Representation) &&
      YLxBrowserUtil::GetPartIconType(SVxDocUtil::DocumentOf(Part())) == YLxBrowserUtil::E_SurfacesOnly;
  iconSwitch_ = surface ? KVxEntryIconMapper::E_Surface : KVxEntryIconMapper::E_Normal;
}

const HWxGUID& KVxPartEntry::GetIconGuid() const {
  // The method returns a reference, so each result is kept in the member iconKey_; a caller that
  // needs the value after the next call must copy it. guidPart is the answer when nothing more
  // fitting is found.
  iconKey_ = guidPart;
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(Part());
  if (!document) return iconKey_;
  if (const auto representations = RepresentationsOf(document); StateFlagIsSet(E_Representation) && representations) {
    if (const auto representation = representations->GetRepresentation(Part())) {
      return iconKey_ = representation->GetBrowserRep().guid;
    }
    // When the manager holds no representations, the folded model still has its own icon. Any
    // other representation it does not know falls through to the family and document keys below.
    if (representations->NumRepresentations() == 0 && IsFolded()) {
      return iconKey_ = KVxPartPartRepresentation::GetPPRBrowserGuid();
    }
  }
  if (IFxDesel* family = FamilyOf(document)) {
    const HWxGUID& key = FamilyIcon(family);
    // Being in a family ends the search: a family without an icon keeps guidPart, unless it is a
    // uKestrel factory, and the document's subtype is not looked at.
    if (!key.IsNull()) {
      iconKey_ = key;
    } else if (family->IsUKestrelFactory()) {
      iconKey_ = QNxIFxDesel::guidFactoryStandardIcon;
    }
    return iconKey_;
  }
  const GZxDocSubType* subType = document->GetDocSubType();
  // The subtype's id counts only if the mapper has an icon for it.
  if (subType && KVxEntryIconMapper::GetIconIndex(subType->GetCLSID(), KVxEntryIconMapper::E_Normal) != LHx::kNoIcon) {
    iconKey_ = subType->GetCLSID();
  }
  return iconKey_;
}

uint32_t KVxPartEntry::Icon(const LHxContext& context) const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(Part());
  if (StateFlagIsSet(E_Representation) || !document) return KVxEntryBase::Icon(context);
  const int kind = YLxBrowserUtil::GetPartIconType(document);
  HWxGUID key;
  if (KVxUtil::IsSubstitute(document)) {
    key = kind == YLxBrowserUtil::E_SeveralSolids  ? guidMultiSolidSubstitutePart
          : kind == YLxBrowserUtil::E_SurfacesOnly ? guidSubstituteSurfacePart
                                                   : guidSubstitutePart;
  } else if (kind == YLxBrowserUtil::E_SurfacesOnly) {
    key = QNxIFxPart::guidSurfacePart;
  } else {
    // Substitute and surface parts have been dealt with, and the family comes before the number of
    // solids: a member with several solids gets the member icon, a part with several solids and no
    // family icon the multi-solid one, and a plain part that of the base class.
    key = FamilyIcon(FamilyOf(document));
    if (key.IsNull() && kind != YLxBrowserUtil::E_SeveralSolids) return KVxEntryBase::Icon(context);
    if (key.IsNull()) key = QNxIFxPart::guidMultiSolidPart;
  }
  return KVxEntryIconMapper::GetIconIndex(key, KVxEntryIconMapper::E_Normal);
}

void KVxPartEntry::RefreshIcon() {
  // These states take the alternate picture in place of the one that SetIconSwitch chose.
  constexpr uint32_t dims = kSuppressed | kInvisible | kBelowStopNode | kInactive;
  SetIconIndex(KVxEntryIconMapper::GetIconIndex(
      GetIconGuid(), StateFlagIsSet(dims) ? KVxEntryIconMapper::E_Alternate : iconSwitch_.Get()));
}

// A part that nobody has given a label is called after its document.
void KVxPartEntry::RefreshLabel() {
  const UloRef<QNxPart> part = Part();
  if (!part) return;
  const std::wstring label = part->GetBrowserLabel();
  // Text shows the document's title for an empty label. A label "Bracket" on a part named
  // "Bracket" is therefore stored as empty, while "Cover" is kept.
  KVxEntryBase::Text(label == part->GetName() ? std::wstring() : label);
}

std::wstring KVxPartEntry::IconTooltip(const LHxContext& context) const {
  KVxPartDoc* document = KVxPartDoc::Of(Part());
  return document && KVxUtil::IsSubstitute(document) ? HWxUtil::LoadHWxMessage(0x604B5F5F)
                                                     : KVxEntryBase::IconTooltip(context);
}

uint32_t KVxPartEntry::StateIcon(const LHxContext& context) const {
  // Missing files come before the states of a flat pattern. StateIconTooltip begins with the same
  // question, so icon and tooltip agree.
  if (MissesFiles(this)) return YLxBrowserUtil::UnresolvedIcon();
  if (IsFlatPattern()) {
    if (AwaitsUpdate(SVxDocUtil::DocumentOf(this), Part())) return YLxBrowserUtil::UpdateRequiredIcon();
    if (IsDeferred(this)) return YLxBrowserUtil::DocumentDeferredIcon();
  }
  return KVxEntryBase::StateIcon(context);
}

std::wstring KVxPartEntry::StateIconTooltip(const LHxContext& context) const {
  if (MissesFiles(this)) return HWxUtil::LoadHWxMessage(0x604B2DB2);
  if (!Subject().IsLoaded() || !IsFlatPattern()) return KVxEntryBase::StateIconTooltip(context);
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(Part());
  if (StateFlagIsSet(kWarning | kError)) {
    // The first feature is asked, then the flat pattern node, and the first text found wins. If
    // neither has one, the update message below can still apply.
    std::wstring text = Ailment(FirstFeature(Part()));
    auto* flatPattern = Find<IFxFlatPattern>(document, HWxGuidForIFxFlatPattern());
    if (text.empty() && flatPattern) text = Ailment(flatPattern->GetFlatPatternNode(Part()));
    if (!text.empty()) return text;
  }
  if (AwaitsUpdate(document, Part()) || IsDeferred(this)) return HWxUtil::LoadHWxMessage(0x602605E5);
  return KVxEntryBase::StateIconTooltip(context);
}

std::wstring KVxPartEntry::Text(const LHxContext& context) const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(Part());
  if (!document) return Label();
  // Follows the same cases as GetIconGuid, so that name and icon tell of the same thing: a known
  // representation, then the folded model without representations, then the document.
  if (const auto representations = RepresentationsOf(document); StateFlagIsSet(E_Representation) && representations) {
    if (const auto representation = representations->GetRepresentation(Part())) {
      return representation->GetBrowserRep().label;
    }
    if (representations->NumRepresentations() == 0 && IsFolded()) {
      return HWxUtil::LoadHWxMessage(0x602605BD);
    }
  }
  return Label().empty() ? document->GetTitle() : Label();
}

std::wstring KVxPartEntry::GetHowToHelp() const {
  if (!StateFlagIsSet(E_Representation)) return L"KV_Part";
  return IsFolded() ? L"KV_Folded_Model" : L"KV_Flat_Pattern";
}

bool KVxPartEntry::ShouldDisplay(const LHxContext& context) const {
  const UloRef<LHxArrangement>& arrangement = context.Path().Arrangement();
  // A flat pattern is hidden along with the features when the arrangement filters these.
  if (IsUnderSubstitute() || (IsFlatPattern() && arrangement && arrangement->Filtered(LHx::kHideFeatures)))
    return false;
  return KVxEntryBase::ShouldDisplay(context);
}

bool KVxPartEntry::CanRename(const LHxContext& context) const {
  return !StateFlagIsSet(E_Representation) && FunctionalInCurrentContext(context);
}

COLORREF KVxPartEntry::BackgroundColor(const LHxContext& context) const {
  if (GZxSceneDoc* document = SVxDocUtil::DocumentOf(Part())) {
    for (const YLxCommandCtx* mode :
         {document->GetCommandCtx(false), document->GetCommandCtx3d(false), document->GetSolidEditCtx(false),
          document->GetConstructionEnvCtx(false), document->GetSurfaceRepairCtx(false)}) {
      // One mode being on is enough for the shade, whichever of the five it is.
      if (IsOn(mode)) return KVxEnvironmentModifier::kShade;
    }
  }
  return KVxEntryBase::BackgroundColor(context);
}

// The context owns its modifiers.
void KVxPartEntry::CreateModifiers(const LHxContext& context) const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(Part());
  if (!document || !FunctionalInCurrentContext(context)) return;
  if (const YLxCommandCtx* sketch = document->GetCommandCtx(false); IsOn(sketch)) new SketchModifier(context, sketch);
  if (const YLxCommandCtx* sketch = document->GetCommandCtx3d(false); IsOn(sketch)) {
    new Sketch3Modifier(context, sketch);
  }
  if (const YLxCommandCtx* solid = document->GetSolidEditCtx(false); IsOn(solid)) {
    const auto* ofPart = dynamic_cast<const KVxSolidEditCtx*>(solid);
    const UloRef<QNxBaseSolidCollector> collector = solid->GetBaseSolidCollector();
    // The solid modifier needs a collector and no base surface editing. For an edit context of
    // another class ofPart is null, and the collector alone decides. In the other cases the
    // modifier is made for the feature being edited.
    if (collector && !(ofPart && ofPart->IsBaseSurfEdit())) {
      new SolidEditModifier(context, collector);
    } else {
      new BaseSurfModifier(context, solid->GetFeature());
    }
  }
  if (IsOn(document->GetConstructionEnvCtx(false))) new ConstructionEnvModifier(context);
  if (const YLxCommandCtx* repair = document->GetSurfaceRepairCtx(false); IsOn(repair)) {
    // Split like the solid edit: with a collector the repair modifier, without one that of the
    // feature.
    if (const UloRef<QNxImportFileObjectCollector> collector = repair->GetIFOCollector()) {
      new SurfaceRepairModifier(context, collector);
    } else {
      new BaseSurfModifier(context, repair->GetFeature());
    }
  }
  new YLxEntryIconModifier(context);
}

void KVxPartEntry::DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context) {
  KVxEntryBase::DebugAccept(visitor, lines, context);
  auto yesNo = [](bool yes) { return yes ? L"true" : L"false"; };
  lines.insert(lines.end(), {L"KVxPartEntry Data:", L" "});
  if (const UloRef<QNxPart> part = Part()) {
    // Type names are cut to 63 characters and widened char by char, which suits ASCII names.
    const std::string_view name = part->GetMeta()->Name().substr(0, 63);
    lines.insert(lines.end(), {L"Part Type", std::wstring(name.begin(), name.end()), L"Part Address",
                               HWx::FormatString16(L"%x", reinterpret_cast<uintptr_t>(part.Get()))});
  }
  lines.insert(lines.end(), {L"IsPartRep", yesNo(StateFlagIsSet(E_Representation)), L"IsFoldedRep", yesNo(IsFolded()),
                             L"IsNonFoldedRep", yesNo(IsFlatPattern()), L" ", L" "});
}

bool KVxPartEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  // Comes first, so that an end of part made here is touched below in the same call.
  if ((hint & E_All) && manager) EnsureChildEntries(manager);
  if ((hint & E_State) && IsFlatPattern()) {
    // A flat pattern takes its node state from its first feature; without one, UpdateNodeState is
    // not called here.
    if (const UloRef<QNxFeature> feature = FirstFeature(Part())) UpdateNodeState(feature);
  }
  if (const UloRef<KVxEndOfComputeEntry> end = endOfPart_) end->Touch(manager, hint, data);
  return KVxEntryBase::Touch(manager, hint, data);
}

void KVxPartEntry::EnsureChildEntries(KVxEntryManager* manager) {
  const UloRef<QNxPart> part = Part();
  if (!part) return;
  auto make = [&](const UloRef<QNxNode>& node, const UloMetaType* type) {
    KVxEntryCreateContext context;
    context.subject = node;
    context.subjectType = node.TypeOf();
    context.entryType = type;
    context.parent = this;
    return UloRef<UloIDed>(manager->MakeBrowserEntry(context));
  };
  // The end of part is made once and held in endOfPart_. A part whose icon key is that of
  // KVxDataMFlatPatternPartRepresentation gets none; asking for the key also refreshes iconKey_.
  if (!endOfPart_.Get() && GetIconGuid() != KVxDataMFlatPatternPartRepresentation::GetDataMFPBrowserGuid()) {
    endOfPart_ = UloRef<KVxEndOfComputeEntry>(make(part->GetStopNode(), KVxEndOfComputeEntry::Meta()));
  }
  // Representations may have an end of part but get no feature rows here.
  if (StateFlagIsSet(E_Representation)) return;
  for (const UloRef<QNxFeature>& feature : part->GetAllFeatures()) {
    // Features that already have a row are skipped, so repeated touches add no second one. Those
    // that a base solid collector entry stands for are left out as well.
    if (manager->FindBrowserEntry(feature) || KVxBaseSolidCollectorEntry::StandsFor(feature)) continue;
    KVxRowPlaces(*manager).Follow(UloRef<KVxEntryBase>(make(feature, nullptr)), feature);
  }
}
