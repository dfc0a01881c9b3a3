#pragma once

#include "qn/part/QNxPart.h"
#include "yl/YLxChildRequest.h"

class KVxSrvRootDPNode;

// Derives what is switched on into the target part. A step of other requests.
class RQxDerivedPartRequest final : public GZxChangeRequest {
  AFX_RUNTIME_CLASS(RQxDerivedPartRequest, GZxChangeRequest)

 public:
  explicit RQxDerivedPartRequest(const KVxSrvRootDPNode* root) : root_(root) {}
  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  const KVxSrvRootDPNode* root_;
};

// Brings the changes of its sources into a part.
class KVxUpdateDerivedRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxUpdateDerivedRequest, GZxChangeRequest, L"Update Derived Parts")

 public:
  explicit KVxUpdateDerivedRequest(const UloRef<QNxPart>& part = {})
      : YLxChildRequest(kName, 0x604B2872, 16), part_(part) {}
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override { line.Later(L"Part", part_); }

 private:
  UloRef<QNxPart> part_;
};
