/*
 * Keeps the active material and the active rendering style of a part document, both held in its
 * application data, and gives empty style collections their first style. A given style first goes
 * through the local styles manager, then is announced, stored and carried on to what depends on
 * it: a material sets density, mass and colour, a rendering style repaints the part nodes. The
 * getters pick a style on first use by calling the setters, so a mere read can change the
 * document. Without application data the active styles stay null and the setters leave them alone.
 */
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxTextStyleManager.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Segments/KVxAppData.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/yr/YRxStandards.h"
#include "qn/part/QNxPart.h"
#include "qn/part/QNxUsePrimaryPart.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloNotifier.h"
#include "yl/JUxIFxMassProp.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "zo/entities/ZOxMassProp.h"

namespace {

// Go on with the returned style, not with the one passed in: the setters compare, store and count
// the result of CopyStyle.
template <class Style>
UloRef<Style> InDocument(KVxPartDoc* document, const UloRef<Style>& style) {
  return UloRef<Style>(document->GetLocalStylesManager()->CopyStyle(style));
}

// Goes out as kPre, and both setters call it before they change their field, so a listener that
// asks the document still finds the old style.
void AnnounceActive(const UloRef<GZxStyle>& style) {
  UloNotifier::NotifyOf(OWxStyleEvent(style, OWxStyleEvent::kActiveChanges), UloNotifier::kPre);
}

// Has the mass computed again, for it was computed with the density of another material.
void OutdateMass(const UloRef<QNxPart>& part) {
  auto* mass = FindInterface<IFxMassProp>(Ulo::InterfaceSet(part), HWxGuidForIFxMassProp());
  const UloRef<ZOxMassProp> whole = mass ? mass->GetPartMassProp(part, 0) : nullptr;
  if (whole) mass->InvalidateMassProperties(*whole, false, part);
}

// The part node is either a child of the root or the root itself. The result can be null, which
// the caller has to test.
UloRef<KVxPartNode> FindPartNode(const UloRef<TQxGroupNode>& root) {
  UloRef<KVxPartNode> child = root->FindChild<KVxPartNode>();
  return child ? child : UloRef<KVxPartNode>(root);
}

// The node is invalidated even when it has no draw attribute to take the style.
void Colour(const UloRef<KVxPartNode>& node, const UloRef<GZxRenderingStyle>& style) {
  const UloRef<TQxAttributeStack> attributes = node->GetAttributeStack();
  if (const auto look = attributes ? attributes->Find<KVxPartDrawAttr>() : nullptr) look->SetStyle(style);
  node->Invalidate(true, 6);
}

// Gives an empty collection its first style, which is its default. Null when it was not empty.
template <class Style, class Dress>
UloRef<Style> Populate(const UloRef<GZxStylesCollection>& collection, uint32_t name, Dress dress) {
  // Makes a second run harmless: a collection that has styles gets no other, and the null result
  // tells the caller that nothing is new.
  if (collection->GetStylesCount() > 0) return {};
  UloSegment* segment = Ulo::SegmentOf(collection);
  UloRef<Style> style(Style::CreateDefaultStyle(segment, 0));
  // Only a style made here by name is dressed; one that CreateDefaultStyle supplies keeps its own
  // look.
  if (!style) {
    style = Style::CreateStyle(segment, HWxUtil::LoadHWxMessage(name), 0);
    dress(*style);
  }
  collection->SetDefaultStyle(collection->AddStyle(style));
  return style;
}

}  // namespace

UloRef<OWxLocalStylesManager> KVxPartDoc::GetLocalStylesManager() { return localStyles_.Get(); }

// The raw pointer carries no ownership: the reference stays in the application data. The same
// holds for the two managers below.
TQxTextStyleManager* KVxPartDoc::GetTextStyleManager() {
  UloRef<KVxAppData> data = GetAppData();
  return data ? data->textStyleManager.Get().Get() : nullptr;
}
YRxLineStyleManager* KVxPartDoc::GetLineStyleManager() {
  UloRef<KVxAppData> data = GetAppData();
  return data ? data->lineStyleManager.Get().Get() : nullptr;
}
YRxStandardManager* KVxPartDoc::GetStandardManager() {
  UloRef<KVxAppData> data = GetAppData();
  return data ? data->standardManager.Get().Get() : nullptr;
}

void KVxPartDoc::SetRenderAsMaterial(bool on) {
  if (UloRef<KVxAppData> data = GetAppData()) data->renderAsMaterial = on;
}
bool KVxPartDoc::ShouldRenderAsMaterial() {
  UloRef<KVxAppData> data = GetAppData();
  // Without application data the answer is true, so the part then renders as its material.
  return !data || data->renderAsMaterial;
}

UloRef<GZxMaterialStyle> KVxPartDoc::GetMaterialStyle() {
  UloRef<KVxAppData> data = GetAppData();
  if (!data) return {};
  // On first use a style is looked up by internal name and set through SetMaterialStyle, so that
  // density, colour and use count follow as for a chosen one. If none is found the field stays
  // null and the next call searches again.
  if (!data->materialStyle.Get()) {
    auto materials = GetLocalStylesManager()->GetStylesCollection(OWxStylesManager::c_MaterialCollection);
    UloRef<GZxStyle> style = materials->GetStyleByInternalName(L"Default");
    if (!style) style = materials->GetStyleByInternalName(L"");
    if (style) SetMaterialStyle(UloRef<GZxMaterialStyle>(style), false);
  }
  return data->materialStyle;
}

std::wstring KVxPartDoc::GetMaterialStyleName(const std::wstring& name) {
  UloRef<GZxMaterialStyle> style = name.empty() ? GetMaterialStyle() : UloRef<GZxMaterialStyle>();
  return style ? style->GetStyleName() : std::wstring();
}

void KVxPartDoc::SetMaterialStyle(const UloRef<GZxMaterialStyle>& given, bool flag) {
  UloRef<KVxAppData> data = GetAppData();
  const UloRef<GZxMaterialStyle> style = InDocument(this, given);
  if (!data || !style) return;
  QNxUsePrimaryPart usePrimaryPart;
  // Only a change of style moves the use counts. The same style given again still passes on to the
  // density and colour below.
  if (data->materialStyle.Get() != style) {
    AnnounceActive(style);
    if (data->materialStyle.Get()) data->materialStyle->DecrementUseCount(this, 1);
    data->materialStyle = style;
    style->IncrementUseCount(this);
  }
  const UloRef<QNxPart> part = GetPart();
  // The comparison must come before SetDensity, after which both values agree and the old mass
  // would be kept. Going from 2.7 to 7.85 outdates the mass, 2.7 to 2.7 does not.
  if (part->GetDensity() != style->GetDensity()) OutdateMass(part);
  part->SetDensity(style->GetDensity(), flag);
  // A rendering style that is already set is not simply replaced by that of the material; only a
  // part without one takes it directly.
  if (data->renderingStyle.Get()) {
    YLxDesignViewUtil::UpdatePartColorIfAsMaterial(this, style->GetRenderingStyle());
  } else {
    SetRenderingStyle(style->GetRenderingStyle());
  }
}

UloRef<GZxRenderingStyle> KVxPartDoc::GetRenderingStyle() {
  UloRef<KVxAppData> data = GetAppData();
  if (!data) return {};
  if (!data->renderingStyle.Get()) {
    // GetMaterialStyle may already set the rendering style on its way, through SetMaterialStyle.
    // The call here serves a material that was active before.
    if (UloRef<GZxMaterialStyle> material = GetMaterialStyle()) SetRenderingStyle(material->GetRenderingStyle());
  }
  return data->renderingStyle;
}

void KVxPartDoc::SetRenderingStyle(const UloRef<GZxRenderingStyle>& given) {
  UloRef<KVxAppData> data = GetAppData();
  const UloRef<GZxRenderingStyle> style = InDocument(this, given);
  if (!data || !style || data->renderingStyle.Get() == style) return;
  AnnounceActive(style);
  data->renderingStyle = style;

  UloRef<TQxGroupNode> root = GetSceneRoot();
  UloRef<KVxPartNode> node = root.IsLoaded() ? FindPartNode(root) : UloRef<KVxPartNode>();
  // The style is stored by now, so with a scene that is not loaded the call ends with the new
  // style active but no node painted.
  if (!node) return;
  const UloRef<KVxPartRepresentationMgr> forms = GetRepresentationManager();
  // The nodes of the other representations are painted too, or they would show the old colour
  // after a switch. The node in the scene is left out here because it is painted below.
  for (uint32_t i = 0; forms && i < forms->NumRepresentations(); ++i) {
    const UloRef<KVxPartNode> hidden = forms->GetRepresentation(i)->GetPartNode();
    if (hidden && hidden != node) Colour(hidden, style);
  }
  if (node->GetAttributeStack()) {
    Colour(node, style);
    if (auto* util = Ulo::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(HWxGuidForIFxFlatPatternUtil())) {
      util->PartChanged(GetPart());
    }
    YLxDesignViewUtil::UpdateBodyColorIfAsPart(this, style->GetStyleName(), true, nullptr);
  }
  GetPrimaryPart()->RevDesignIntent(true);
}

void KVxPartDoc::PopulateStyles() {
  YLxSceneDoc::PopulateStyles();
  UloRef<OWxLocalStylesManager> styles = GetLocalStylesManager();
  auto looks = styles->GetStylesCollection(OWxStylesManager::c_RenderingCollection);
  auto materials = styles->GetStylesCollection(OWxStylesManager::c_MaterialCollection);
  const auto look = Populate<GZxRenderingStyle>(looks, 0x604BA910, [](GZxRenderingStyle& style) {
    style.SetRenderAttributes(SVxUtil::GetPreferences()->GetColorSchemePreferences().GetPartColor());
  });
  const auto material = Populate<GZxMaterialStyle>(materials, 0x604BA8F7, [](GZxMaterialStyle&) {});
  // The rendering collection is filled first because a new material refers to its style. Materials
  // that were there already keep their own, as the result is then null.
  if (material) material->SetRenderingStyle(look, false);
  // Runs even when nothing was created, so the default material becomes the active one after each
  // call.
  SetMaterialStyle(UloRef<GZxMaterialStyle>(materials->GetDefaultStyle()), false);
}
