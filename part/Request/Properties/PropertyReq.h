#pragma once

#include "Request/Properties/PropertyRequest.h"

class RQxEditPropertyNameRequest final : public InPropertySetRequest {
  KVX_REQUEST(RQxEditPropertyNameRequest, GZxChangeRequest)
 public:
  explicit RQxEditPropertyNameRequest(const std::wstring& name = {}, uint32_t id = 0, const HWxGUID& format = {},
                                      bool internalName = false)
      : InPropertySetRequest(format), name_(name), id_(id), internalName_(internalName) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::wstring name_;
  uint32_t id_;
  bool internalName_;
};

// A replayed line has the value as text, which the property reads in its own type.
class RQxEditPropertyValueRequest final : public InPropertySetRequest {
  KVX_REQUEST(RQxEditPropertyValueRequest, GZxChangeRequest)
 public:
  explicit RQxEditPropertyValueRequest(const PROPVARIANT* value = nullptr, uint32_t id = 0, const HWxGUID& format = {})
      : InPropertySetRequest(format), value_(value ? *value : PROPVARIANT()), id_(id) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  PROPVARIANT value_;
  uint32_t id_;
};
