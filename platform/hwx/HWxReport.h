#pragma once

#include <string>

#include "hwx/HWxResult.h"

namespace HWxUserMessages {

// Report for an error that follows from one that was told before, or for another message. The advice of such an error
// is left out, as it is for one that has adopted its cause: it was written for all that may be wrong there.
std::string ReportNext(const std::string& where, const HWxResult& message);

}  // namespace HWxUserMessages
