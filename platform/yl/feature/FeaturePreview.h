#pragma once

#include <vector>

#include "gz/GZxChangeRequest.h"
#include "qn/part/QNxPart.h"
#include "zo/handles/ZOxENTITY.h"

// The bodies of the part that a request would make or change, as it would leave them. The request runs, so they are
// those that it makes later; then all of it is taken back.
HWxResult PreviewBodies(const UloRef<QNxPart>& part, const SmartPtr<GZxChangeRequest>& request,
                        std::vector<ZOxBODY>& bodies);
