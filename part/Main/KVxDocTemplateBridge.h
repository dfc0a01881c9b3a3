#pragma once

#include "gz/GZxDocTemplate.h"

// What this module does for the template of part documents.
class KVxDocTemplateBridge final : public GZxDocTemplateAppletBridge {
 public:
  explicit KVxDocTemplateBridge(GZxDocTemplate* partTemplate) : GZxDocTemplateAppletBridge(partTemplate, false) {}

  HWxResult CreateOpenFileOptions(GZxTranscriptMgr* transcript, const std::wstring& key,
                                  GZxOpenFileOptions** options) override;
  void InitializeTemplate() override;
};
