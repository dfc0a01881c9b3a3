/*
 * Copies a document's material name, the name of its rendering style and a composed material
 * identifier into its properties during migration. Each step finds the document from the context,
 * gathers its text and hands it to one shared writer; without a document nothing is written.
 */
#include "Main/Document/KVxPartDoc.h"
#include "Main/Migrators/KVxMigrators.h"
#include "gz/GZxMaterialStyle.h"
#include "others/ow/OWxPropertyManager.h"

namespace {

constexpr HWxGUID designTracking{L"{32853F0F-3444-11D1-9E93-0060B03C1CA6}"};
constexpr uint32_t materialId = 71, appearance = 72;
constexpr int materialName = 20;  // its index among the design-tracking properties

// Writes a property silently: neither its revision nor the state of the document changes.
void Write(KVxPartDoc* document, const HWxGUID& set, uint32_t id, const std::wstring& text) {
  OWxPropertyManager* manager = document->GetOWxPropertyManager({});
  OWxProperty* property = manager ? manager->Property(set, id) : nullptr;
  // An equal value returns before the guards are made, so a repeated run writes nothing.
  if (!property || property->Value() == text) return;
  // Both guards have to outlive the assignment below; they end with the function.
  const OWxPropertySuspendReving reving(property);
  const OWxPropertySuspendDirty dirty(manager);
  property->Value(text);
}

KVxPartDoc* PartOf(const UloSegmentMigrationContext* context) {
  KVxPartDoc* document = KVx::DocumentOf(context);
  // UpdateMaterialName asks DocumentOf directly and so is not held to this type.
  return document && document->GetDocumentType() == 1 ? document : nullptr;
}

}  // namespace

void KVx::UpdateMaterialName(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  HWxGUID set;
  uint32_t id;
  VARTYPE type;
  if (!document || !OWxPropertyUtil::GetDTPropInfo(materialName, set, id, type)) return;
  Write(document, set, id, document->GetMaterialStyleName({}));
}

void KVx::AddAppearance(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = PartOf(context);
  const UloRef<GZxRenderingStyle> style = document ? document->GetRenderingStyle() : nullptr;
  if (style) Write(document, designTracking, appearance, style->GetStyleName());
}

void KVx::AddMaterialId(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = PartOf(context);
  const UloRef<GZxMaterialStyle> style = document ? document->GetMaterialStyle() : nullptr;
  if (!style) return;
  // With library path A, identifier B and instance C the text is A#B#C.
  Write(document, designTracking, materialId,
        style->GetAssetLibraryPath() + L"#" + style->GetIdentifier() + L"#" + style->GetAssetInstanceId());
}
