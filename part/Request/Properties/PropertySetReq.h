#pragma once

#include "Request/Properties/PropertyRequest.h"

// Creates a property; without a name there is nothing to create. A replayed line makes a text property.
class RQxCreatePropertyRequest final : public InPropertySetRequest {
  KVX_REQUEST(RQxCreatePropertyRequest, GZxChangeRequest)
 public:
  explicit RQxCreatePropertyRequest(const HWxGUID& format = {}, const std::wstring& name = {},
                                    const PROPVARIANT* value = nullptr, uint32_t id = 0)
      : InPropertySetRequest(format), name_(name), value_(value ? *value : PROPVARIANT()), id_(id) {}
  HWxResult _Execute(GZxSceneDoc* document) override;
  OWxProperty* GetProperty() const { return property_; }  // null before it is made

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::wstring name_;
  PROPVARIANT value_;
  uint32_t id_;  // 0: the next free one
  OWxProperty* property_ = nullptr;
};

class RQxRemovePropertyRequest final : public InPropertySetRequest {
  KVX_REQUEST(RQxRemovePropertyRequest, GZxChangeRequest)
 public:
  explicit RQxRemovePropertyRequest(const HWxGUID& format = {}, uint32_t id = 0)
      : InPropertySetRequest(format), id_(id) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  uint32_t id_;
};

// Renames a set.
class RQxEditPropertySetRequest final : public InPropertySetRequest {
  KVX_REQUEST(RQxEditPropertySetRequest, GZxChangeRequest)
 public:
  explicit RQxEditPropertySetRequest(const HWxGUID& format = {}, const std::wstring& name = {})
      : InPropertySetRequest(format), name_(name) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::wstring name_;
};
