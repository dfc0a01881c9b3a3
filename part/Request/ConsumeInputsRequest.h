#pragma once

#include "qn/part/QNxPart.h"
#include "yl/YLxChildRequest.h"

// Lists what a feature is made from below it in the browser, or at its own place again.
class RQxConsumeInputsReq final : public YLxChildRequest {
  GZX_REQUEST(RQxConsumeInputsReq, GZxChangeRequest, L"Consume Inputs")

 public:
  RQxConsumeInputsReq() : YLxChildRequest(kName, 0x604B628C) {}
  RQxConsumeInputsReq(const UloRef<QNxNode>& parent, bool consume)
      : YLxChildRequest(kName, 0x604B628C, 64), consume_(consume), parent_(parent) {}

  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override {
    line(L"Consume Inputs", consume_);
    line.Later(L"Parent Feature", parent_);
  }

 private:
  bool consume_ = false;
  UloRef<QNxNode> parent_;
};

// Switches between saving all of a part and only what has changed. It goes to the other way, whatever its flags say:
// they are for those who read the transcript.
class RQxDeltaPersistenceRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxDeltaPersistenceRequest, GZxChangeRequest, L"DeltaPersistence")

 public:
  RQxDeltaPersistenceRequest() : YLxChildRequest(kName, 0x604B624C) {}
  RQxDeltaPersistenceRequest(const UloRef<QNxPart>& part, bool deltaPersist, bool nextSaveOnly)
      : RQxDeltaPersistenceRequest() {
    part_ = part;
    deltaPersist_ = deltaPersist;
    nextSaveOnly_ = nextSaveOnly;
  }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override {
    line.Later(L"DeltaPersist", deltaPersist_);
    line.Later(L"NextSaveOnly", nextSaveOnly_);
  }

 private:
  UloRef<QNxPart> part_;
  bool deltaPersist_ = false;
  bool nextSaveOnly_ = false;
};
