#include "yl/feature/YLxWorkFeature.h"

#include "qn/part/QNxPart.h"

UloRef<QNxGeometry3> YLxWorkFeature::FindInOrigin(const UloRef<QNxPart>& part, const std::wstring& label) {
  for (QNxFragmentIterator at(part ? part->GetFragment() : nullptr); const UloRef<QNxNode> node = at.Next();) {
    const UloRef<QNxGeometry3> geometry(node);
    if (geometry && geometry->IsGeomFlagOn(QNxGeometry::kBase) && geometry->GetBrowserLabel() == label) return geometry;
  }
  return {};
}
