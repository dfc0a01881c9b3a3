#pragma once

#include "gz/GZxNewDocumentRequest.h"
#include "wrg/WrgMatrix3d.h"
#include "yl/YLxChildRequest.h"

class QNxComponentInstance;

class OQxNewAssemblyRequest final : public GZxNewDocumentRequest {
  GZX_REQUEST(OQxNewAssemblyRequest, GZxNoTxnRequest, L"New Assembly")
 public:
  OQxNewAssemblyRequest() : GZxNewDocumentRequest(facts) {}

 private:
  static const Facts facts;
};

// Puts the part or assembly of a file into an assembly; without a place into its origin. Registers the instance.
class OQxInsertComponentRequest final : public YLxChildRequest {
  GZX_REQUEST(OQxInsertComponentRequest, YLxChildRequest, L"Insert Component")
 public:
  explicit OQxInsertComponentRequest(std::wstring file = {}, const WrgMatrix3d& place = {});
  const UloRef<QNxComponentInstance>& GetInstance() const { return instance_; }

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  std::wstring file_;
  WrgMatrix3d place_;
  UloRef<QNxComponentInstance> instance_;
};
