/*
 * Creates the standard collections of a manager on first access, finds styles in them and copies
 * library styles into a document. Lookups go through GetAllCollections, so even a search may fill
 * an empty manager.
 */
#include "gz/OWxStylesManager.h"

#include "gz/GZxMaterialStyle.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxStylesCollection.h"
#include "ulo/Ulo.h"

ULO_REGISTER(OWxStylesManager)
ULO_REGISTER(OWxLocalStylesManager)

const std::vector<OWxStylesManager::Collection>& OWxStylesManager::GetAllCollections() {
  // All at once, so that asking a document that has been filled never changes it.
  if (collections_.empty()) {
    for (const wchar_t* name : {c_MaterialCollection, c_RenderingCollection, c_LightingCollection,
                                c_SheetMetalRulesCollection, c_SheetMetalCollection, c_TextStyleCollection}) {
      collections_.Append(Collection(Ulo::New<GZxStylesCollection>(Segment(), name)));
    }
  }
  return collections_;
}

OWxStylesManager::Collection OWxStylesManager::GetStylesCollection(const std::wstring& name, const std::wstring&) {
  for (const Collection& collection : GetAllCollections()) {
    if (collection->GetName() == name) return collection;
  }
  return {};
}

OWxStylesManager::Style OWxLocalStylesManager::CopyStyle(const Style& style) {
  // A cached style that already lives in this database needs no copy, whatever its kind.
  if (style && style->IsCached() && Ulo::DatabaseOf(style) == Segment()->Database()) return style;
  const UloRef<GZxMaterialStyle> material(style);
  const UloRef<GZxRenderingStyle> rendering(style);
  // Only materials and rendering styles are copied; null and other kinds end here.
  if (!material && !rendering) return {};
  const Collection collection = GetStylesCollection(material ? c_MaterialCollection : c_RenderingCollection);
  // The name alone decides: a style already here is returned with its own values, even if they
  // differ from the library's.
  if (Style known = collection->GetStyleByName(style->GetStyleName())) return known;
  if (rendering) {
    return collection->AddStyle(Style(GZxRenderingStyle::CreateStyle(Segment(), style->GetStyleName(), 0, rendering)));
  }
  GZxMaterialStyle* copy = GZxMaterialStyle::CreateStyle(Segment(), style->GetStyleName());
  copy->CopyValues(*style);
  // The material must refer to a rendering style of this document, so that one is copied too. The
  // call goes one level deep, as a rendering style returns above.
  copy->SetRenderingStyle(UloRef<GZxRenderingStyle>(CopyStyle(material->GetRenderingStyle())), false);
  return collection->AddStyle(Style(copy));
}

OWxStylesManager::Style OWxLocalStylesManager::GetStyleByReference(const std::wstring& reference) {
  for (const Collection& collection : GetAllCollections()) {
    if (Style style = collection->GetStyleByReference(reference)) return style;
  }
  return {};
}
