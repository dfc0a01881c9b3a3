#pragma once

#include "Request/Promote/PromoteSources.h"

// The feature follows its newest bodies from now on, also when their parts change. They come in at once.
HWxResult LinkToSources(GZxSceneDoc* document, const PromoteData& data, const UloRef<QNxFeature>& feature,
                        const std::vector<PromoteSource>& sources);
