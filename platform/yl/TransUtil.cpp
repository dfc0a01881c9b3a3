#include "yl/TransUtil.h"

#include "qn/QNxBrowserCollector.h"
#include "qn/QNxDerived.h"
#include "qn/QNxFeature.h"

bool TransUtil::IsAssociativeImported(const UloRef<QNxFeature>& feature) {
  const auto child = feature ? feature->FindAttribute<QNxBrowserCollectorChildAttribute>() : nullptr;
  return child && UloRef<QNxAssociativeImportedCollector>(child->GetParent());
}
