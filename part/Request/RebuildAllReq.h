#pragma once

#include "qn/part/QNxComponent.h"
#include "yl/YLxChildRequest.h"

// Computes a whole component anew, after leaving the sketch that is edited.
class KVxRebuildAllRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxRebuildAllRequest, GZxChangeRequest, L"Rebuild All")

 public:
  explicit KVxRebuildAllRequest(const UloRef<QNxComponent>& component = {})
      : YLxChildRequest(kName, 0x604B2872, 16), component_(component) {}

  HWxResult BuildResult() const { return result_; }  // of the last run

  void GetOtherChangedDocuments(GZxSceneDoc* document, std::vector<GZxSceneDoc*>& documents) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line(L"Component", component_); }

 private:
  HWxResult Rebuild(GZxSceneDoc* document);

  UloRef<QNxComponent> component_;
  HWxResult result_;
};

// Makes the folders of the construction environment anew.
class CERepaintBrowserRequest final : public YLxChildRequest {
  GZX_REQUEST(CERepaintBrowserRequest, GZxChangeRequest, L"RepaintBrowser")

 public:
  CERepaintBrowserRequest() : YLxChildRequest(kName, 0x604B5D6B) {}
  HWxResult _Execute(GZxSceneDoc* document) override;
};
