#pragma once

#include "Main/Document/KVxPartDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "yl/feature/EditParameterRequest.h"

// Gives a parameter another expression, as the host's list of parameters does. Fails, too, when something can't be
// computed with it.
inline HWxResult Edit(KVxPartDoc* document, const wchar_t* name, const wchar_t* text) {
  HWxResultMessageParent messages;
  HWX_TRY(document->ProcessChangeRequest(new RQxEditParameterRequest(name, text)));
  const std::vector<HWxResult> warnings = messages.Pending();
  messages.AbortMessages();
  return warnings.empty() ? HWxResult() : HWxError(0xE0000000, "not computed", 0, warnings.front().Arguments());
}
