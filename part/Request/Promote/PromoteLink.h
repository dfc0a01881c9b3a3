#pragma once

#include "Request/Promote/PromoteSources.h"
#include "zo/names/Names.h"

// The feature follows its newest bodies from now on, also when their parts change. They are its input at once; faces
// that took the places of others go by the names of those.
HWxResult LinkToSources(GZxSceneDoc* document, const PromoteData& data, const UloRef<QNxFeature>& feature,
                        const std::vector<PromoteSource>& sources, const zox::NewNames& exchanged = {});
