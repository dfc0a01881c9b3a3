#pragma once

#include <functional>

#include "hwx/HWxResult.h"
#include "qn/feature/QNxTemplate.h"

class KVxFeatureDoc;
class QNxFeature;

// The feature of a catalog-feature document gets a template of its own for a change: others who have the old one keep
// it as it was. Fails for any other document, also for none.
HWxResult ChangeOwnTemplate(KVxFeatureDoc* document, UloRef<QNxFeature>& feature,
                            const std::function<void(const UloRef<QNxComplexTemplate>& own)>& change);
