#include "yl/YLxChildRequest.h"

HWxResult YLxChildRequest::Script(GZxSceneDoc* document) {
  GZxTranscriptMgr& manager = *SVxUtil::GetTranscriptMgr();
  const std::string name = GetRuntimeClass()->name;
  YLxLine line;
  HWX_TRY(manager.BeginDocRequest(line.Text(), document));
  HWX_TRY(manager.PutDocRequestName(line.Text(), std::wstring(name.begin(), name.end())));
  Inputs(line);
  HWX_TRY(line.Result());
  HWX_TRY(manager.EndDocRequest(line.Text()));
  return manager.WriteLine(line.Text());
}

HWxResult YLxChildRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& text) {
  YLxLine line(text);
  Inputs(line);
  return line.Result();
}
