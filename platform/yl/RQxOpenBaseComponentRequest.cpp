#include "yl/RQxOpenBaseComponentRequest.h"

#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/part/QNxComponent.h"

static constexpr HWxSource Fail{"yl\\RQxOpenBaseComponentRequest"};

RQxOpenBaseComponentRequest::RQxOpenBaseComponentRequest(const UloRef<QNxComponent>& component) {
  if (const GZxSceneDoc* document = SVxDocUtil::DocumentOf(component)) path_ = document->GetPathName();
}

HWxResult RQxOpenBaseComponentRequest::_Execute(GZxSceneDoc*) {
  GZxDocManager* documents = SVxUtil::GetDocManager();
  GZxSceneDoc* opened = documents->OpenDocument(path_);
  if (!opened) return Fail(0xE04BF028, 25, path_);
  documents->SetActiveDocument(opened);
  return {};
}
