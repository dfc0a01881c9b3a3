/*
 * Answers from the object's own label and the document's entries; a null object has an empty name.
 */
#include "yl/browser/JUxIFxBrowserUtil.h"

#include "gz/GZxSceneDoc.h"
#include "lh/LHxEntry.h"
#include "qn/node/QNxObject.h"

std::wstring JUxIFxBrowserUtil::GetBrowserName(const UloRef<QNxObject>& object) {
  return object ? object->GetBrowserLabel() : std::wstring();
}

UloRef<LHxEntry> JUxIFxBrowserUtil::GetBrowserEntry(const UloRef<UloIDed>& object) {
  return document_ ? document_->GetEntryOf(object) : nullptr;
}
