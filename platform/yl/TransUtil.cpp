#include "yl/TransUtil.h"

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxDerived.h"

bool TransUtil::IsAssociativeImported(const UloRef<QNxFeature>& feature) {
  const auto child = feature ? feature->FindAttribute<QNxBrowserCollectorChildAttribute>() : nullptr;
  return child && UloRef<QNxAssociativeImportedCollector>(child->GetParent());
}
