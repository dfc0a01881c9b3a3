#pragma once

#include "gz/GZxDocTemplate.h"

// This module's hooks in the template of part documents
class KVxDocTemplateBridge final : public GZxDocTemplateAppletBridge {
 public:
  explicit KVxDocTemplateBridge(GZxDocTemplate* partTemplate) : GZxDocTemplateAppletBridge(partTemplate, false) {}

  HWxResult CreateOpenFileOptions(GZxTranscriptMgr* transcript, const std::wstring& key,
                                  GZxOpenFileOptions** options) override;
  void InitializeTemplate() override;
};
