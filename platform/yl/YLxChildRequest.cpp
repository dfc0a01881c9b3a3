#include "yl/YLxChildRequest.h"

std::wstring YLxChildRequest::LineName() const {
  if (name_) return name_;
  const std::string name = GetRuntimeClass()->name;
  return {name.begin(), name.end()};
}

HWxResult YLxChildRequest::Script(GZxSceneDoc* document) {
  GZxTranscriptMgr& manager = *SVxUtil::GetTranscriptMgr();
  YLxLine line;
  HWX_TRY(manager.BeginDocRequest(line.Text(), document));
  HWX_TRY(manager.PutDocRequestName(line.Text(), LineName()));
  if (GetCachedInputString().empty()) Inputs(line);
  HWX_TRY(line.Result());
  line.Text() += GetCachedInputString();
  HWX_TRY(manager.EndDocRequest(line.Text()));
  return manager.WriteLine(line.Text());
}

HWxResult YLxChildRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& text) {
  YLxLine line(text);
  Inputs(line);
  return line.Result();
}

HWxResult YLxChildRequest::CheckInputs(GZxSceneDoc* document) {
  return YLxLine::Check(document, [this](YLxLine& line) { Inputs(line); });
}

HWxResult YLxChildRequest::KeepInputs() {
  YLxLine line;
  Inputs(line);
  ClearCachedInputString();
  AddToCachedInputString(line.Text());
  return line.Result();
}
