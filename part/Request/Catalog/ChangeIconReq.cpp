/*
 * Stores a bitmap as the icon of a catalog feature, in its template and, where the document has
 * the property, as a property icon too. The template comes first, since that step yields the
 * feature whose browser entry is then reset and for which the event is raised. The part is updated
 * last.
 */
#include "Request/Catalog/ChangeIconReq.h"

#include <algorithm>
#include <cstring>

#include "Main/Document/KVxFeatureDoc.h"
#include "browser/features/KVxFeatureEntry.h"
#include "others/ow/OWxPropertyManager.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/OwnTemplate.h"

namespace {
constexpr HWxSource Fail{"Request\\ChangeIconReq"};
constexpr uint32_t kCannotChange = 0xE04B5E12;
constexpr HWxGUID designProperties{L"{32853F0F-3444-11D1-9E93-0060B03C1CA6}"};
constexpr uint32_t iconProperty = 28;
// Red 255, green 0, blue 255; the value reads the same in the blue-green-red order of a COLORREF
// as in red-green-blue.
constexpr COLORREF magenta = 0xFF00FF;

std::vector<uint8_t> BufferOf(const AfxBitmap& bitmap) {
  // The header goes first and the bits follow without a gap: 1024 bytes of bits give sizeof head +
  // 1024 bytes.
  const HWx::_BITMAP64 head = HWx::_BITMAP64::Copy(bitmap.Shape());
  std::vector<uint8_t> buffer(sizeof head + bitmap.Bits().size());
  std::memcpy(buffer.data(), &head, sizeof head);
  std::ranges::copy(bitmap.Bits(), buffer.begin() + sizeof head);
  return buffer;
}
}  // namespace

HWxResult KVxChangeIconRequest::_Execute(GZxSceneDoc* document) {
  auto* catalog = dynamic_cast<KVxFeatureDoc*>(document);
  if (!bitmap_ || !bitmap_->IsReadable()) return Fail(kCannotChange, 41);
  UloRef<QNxFeature> feature;
  HWX_TRY(
      ChangeOwnTemplate(catalog ? catalog->GetPart() : nullptr, feature, [this](const UloRef<QNxComplexTemplate>& own) {
        // An icon that is there gets a new buffer, so no second attribute is added to the
        // template.
        if (const auto icon = own->FindAttribute<QNxTemplateIconAttribute>(); icon) {
          icon->SetBuffer(BufferOf(*bitmap_));
        } else {
          Ulo::New<QNxTemplateIconAttribute>(Ulo::SegmentOf(own), own, BufferOf(*bitmap_));
        }
      }));

  OWxPropertyManager* properties = catalog->GetOWxPropertyManager({});
  OWxProperty* property = properties ? properties->Property(designProperties, iconProperty) : nullptr;
  if (property) property->StoreIcon(MakeIcon(bitmap_, magenta).Get());
  if (const UloRef<KVxFeatureEntry> entry(catalog->GetEntryOf(feature)); entry) entry->SetIconGuid(HWxGUID());
  QNxNodeEvent::Raise(feature);
  return catalog->GetPart()->UpdateComponent(false, nullptr);
}
