#include "yl/feature/YLxWorkFeature.h"

#include "qn/part/QNxPart.h"

namespace {
constexpr HWxSource Fail{"yl\\YLxWorkFeature"};
constexpr std::uint32_t kNoChoice = 0xE04BF040;

std::vector<UloRef<QNxGeometry3>> InOrigin(const UloRef<QNxPart>& part) {
  std::vector<UloRef<QNxGeometry3>> found;
  for (QNxFragmentIterator at(part ? part->GetFragment() : nullptr); const UloRef<QNxNode> node = at.Next();) {
    const UloRef<QNxGeometry3> geometry(node);
    if (geometry && geometry->IsGeomFlagOn(QNxGeometry::kBase)) found.push_back(geometry);
  }
  return found;
}
}  // namespace

UloRef<QNxGeometry3> YLxWorkFeature::FindInOrigin(const UloRef<QNxPart>& part, const std::wstring& label) {
  const std::vector<UloRef<QNxGeometry3>> all = InOrigin(part);
  const auto found = std::ranges::find(all, label, [](const auto& geometry) { return geometry->GetBrowserLabel(); });
  return found == all.end() ? UloRef<QNxGeometry3>() : *found;
}

void YLxWorkFeature::Refuse(YLxLine& line, const std::wstring& key, const std::wstring& label,
                            const UloRef<QNxPart>& part, const UloMetaType* kind) {
  std::wstring labels;
  for (const UloRef<QNxGeometry3>& geometry : InOrigin(part)) {
    if (kind->IsAMetaOf(geometry.Get())) labels += (labels.empty() ? L"" : L", ") + geometry->GetBrowserLabel();
  }
  line.Try(Fail(kNoChoice, 41, key, label, labels));
}
