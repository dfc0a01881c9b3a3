#include "qn/feature/UloTemplateMgr.h"

#include "qn/feature/QNxTemplate.h"
#include "ulo/Ulo.h"

UloTemplateMgr& UloTemplateMgr::Known() {
  static auto* manager = new UloTemplateMgr;
  return *manager;
}

UloTemplateMgr* UloTemplateMgr::Get(bool) {
  static const bool filled = [] {
    for (const QNxFeatureKind& kind : QNxFeatureKind::All()) Ulo::New<QNxTemplate>(Ulo::TemplateSegment(), kind);
    return true;
  }();
  return filled ? &Known() : nullptr;
}

UloRef<QNxTemplate> UloTemplateMgr::GetTemplate(const HWxGUID& guid, int) const {
  const auto found = templates_.find(guid);
  return found == templates_.end() ? UloRef<QNxTemplate>() : found->second;
}

void UloTemplateMgr::Remove(const HWxGUID& guid, const UloRef<QNxTemplate>& made) {
  const auto [first, last] = templates_.equal_range(guid);
  for (auto at = first; at != last; ++at) {
    if (at->second == made) return static_cast<void>(templates_.erase(at));
  }
}
