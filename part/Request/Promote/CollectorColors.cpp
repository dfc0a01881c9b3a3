/*
 * Works out which colour each face shows in its collector and writes it onto a copy of the shape,
 * so that the look no longer depends on the body or the collector. `ShownColor` resolves one face,
 * and `WithCollectorColors` applies it to all of them.
 */
#include "Request/Promote/CollectorColors.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "others/xt/XTxFFColorUtil.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"

namespace {
// The words that stand in place of a colour and tell where it comes from
const wchar_t kAsBody[] = L"As Body", kAsSubGroup[] = L"As SubGroup", kAsGroup[] = L"As Group",
              kAsConstruction[] = L"As Construction";

std::optional<std::wstring> ColorOf(const ZOxENTITY& entity) {
  XTxFFColorData color;
  return XTxFFColorUtil::GetFFColorData(0, entity, color) ? std::optional(color.name) : std::nullopt;
}

// Empty for none
std::wstring ShownColor(const std::optional<std::wstring>& ofFace, const std::optional<std::wstring>& ofBody,
                        const OYxRef& reference) {
  // Goes from face to body to collector. A face "As Body" on a body without colour becomes "As
  // SubGroup"; if the collector has no colour for that kind, the group's colour is taken.
  const std::wstring color = (ofFace && ofFace != kAsBody ? ofFace : ofBody).value_or(kAsSubGroup);
  if (color != kAsSubGroup && color != kAsGroup) return color;
  const UloRef<OYxCollector>& collector = reference.GetCollectorObject();
  if (!collector) return {};
  const auto kind = reference.GetType() == OYxRef::E_Solid ? OYxCollector::kSolidColor : OYxCollector::kSurfaceColor;
  const std::wstring ofKind = color == kAsGroup ? color : collector->GetColor(kind);
  if (!ofKind.empty() && ofKind != kAsGroup) return ofKind;
  const std::wstring ofGroup = collector->GetColor(OYxCollector::kGroupColor);
  return ofGroup == kAsConstruction ? std::wstring() : ofGroup;
}
}  // namespace

zox::TopologyPtr WithCollectorColors(const zox::TopologyPtr& taken, const ZOxBODY& body, const OYxRef& reference) {
  const ZOxBODY copy = zox::make_body(taken);
  // Read from the source body, while the face colours come from the copy.
  const std::optional<std::wstring> ofBody = ColorOf(body);
  const std::vector<ZOxFACE> faces = zox::get_all_faces(copy);
  std::vector<std::wstring> shown;
  bool isSame = true;
  for (const ZOxFACE& face : faces) {
    const std::optional<std::wstring> own = ColorOf(face);
    shown.push_back(ShownColor(own, ofBody, reference));
    // No colour and an empty one count as equal. If no face differs, the shape goes back
    // untouched.
    isSame &= own.value_or(std::wstring()) == shown.back();
  }
  if (isSame) return taken;
  XTxFFColorUtil::StripFFColorAttrib(copy);
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (shown[i].empty()) continue;
    FFColorInfo* info = nullptr;
    FFColorInfo::make(E_FaceColor, shown[i], info);
    // The temporary owner frees `info` once the colour is attached.
    XTxFFColorUtil::AttachFFColorAttrib(faces[i], std::unique_ptr<FFColorInfo>(info).get(), {}, false);
  }
  return copy.Topology();
}
