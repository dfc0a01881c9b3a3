#pragma once

#include "Request/Properties/PropertyRequest.h"

// Adds or removes a whole set. Without a manager they take the default one of the document.
class PropertySetsRequest : public PropertyRequest {
 public:
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;

 protected:
  using PropertyRequest::PropertyRequest;
  void PassManager(YLxLine& line);
  HWxResult TakeManager(GZxSceneDoc* document);
};

class RQxCreatePropertySetRequest final : public PropertySetsRequest {
  KVX_REQUEST(RQxCreatePropertySetRequest, GZxChangeRequest)
 public:
  explicit RQxCreatePropertySetRequest(const std::wstring& name = {}, const HWxGUID& format = {})
      : PropertySetsRequest(format), name_(name) {}
  HWxResult _Execute(GZxSceneDoc* document) override;
  OWxPropertySet* GetPropertySet() const { return set_; }  // null before it is made

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::wstring name_;
  OWxPropertySet* set_ = nullptr;
};

class RQxRemovePropertySetRequest final : public PropertySetsRequest {
  KVX_REQUEST(RQxRemovePropertySetRequest, GZxChangeRequest)
 public:
  explicit RQxRemovePropertySetRequest(const HWxGUID& format = {}) : PropertySetsRequest(format) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;
};
