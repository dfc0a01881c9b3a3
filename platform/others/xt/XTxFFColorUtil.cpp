#include "others/xt/XTxFFColorUtil.h"

#include "zo/Bodies.h"

namespace {
constexpr std::uint16_t kTypes[] = {E_FeatureColor, E_FaceColor};
std::wstring KeyOf(std::uint16_t type) { return std::to_wstring(type); }
}  // namespace

void XTxFFColorUtil::AttachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info, const XTxFeatureIdentifier&,
                                         bool) {
  if (info) zox::set_mark(face, zox::Mark::Colour, {info->GetColorName(), {}}, KeyOf(info->GetType()));
}

void XTxFFColorUtil::DetachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info) {
  if (info) zox::remove_mark(face, zox::Mark::Colour, KeyOf(info->GetType()));
}

bool XTxFFColorUtil::GetFFColorData(std::uint16_t type, const ZOxENTITY& entity, XTxFFColorData& data) {
  for (std::uint16_t candidate : kTypes) {
    if (type != 0 && type != candidate) continue;
    const zox::MarkValue* color = zox::get_mark(entity, zox::Mark::Colour, KeyOf(candidate));
    if (!color) continue;
    data = {candidate, color->text};
    return true;
  }
  return false;
}

void XTxFFColorUtil::StripFFColorAttrib(const ZOxENTITY& body) {
  zox::change_marks(body, [](zox::Marks& marks) { return marks.RemoveAll(zox::Mark::Colour); });
}
