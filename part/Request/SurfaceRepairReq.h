/*
 * Declares the requests that begin and end a surface repair. The first gets its collector from the
 * caller or from its transcript line; the second has no inputs and relies on the collector that
 * the first left in the repair context.
 */
#pragma once

#include "qn/QNxImportFileObject.h"
#include "tq/TQxScenePath.h"
#include "yl/YLxChildRequest.h"

// Repairs what came from one file. The part is rolled back to the object that stands for the file meanwhile.
class KVxSurfaceRepairRequest final : public YLxChildRequest {
  AFX_RUNTIME_CLASS(KVxSurfaceRepairRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"Repair Surface";

  KVxSurfaceRepairRequest() = default;
  KVxSurfaceRepairRequest(const UloRef<QNxImportFileObjectCollector>& collector, const TQxScenePath& path)
      : collector_(collector), path_(path) {}

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B7A13); }
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  std::wstring LineName() const override { return kName; }
  // The path isn't passed here, so a request that is replayed from a line gets it in
  // InitFromTranscript.
  void Inputs(YLxLine& line) override { line(L"IFOCollector", collector_); }

 private:
  UloRef<QNxImportFileObjectCollector> collector_;
  TQxScenePath path_;
};

// Has to follow a KVxSurfaceRepairRequest: without a collector in the context, _Execute returns a
// failure and computes nothing again.
class KVxEndSurfaceRepairRequest final : public YLxChildRequest {
  AFX_RUNTIME_CLASS(KVxEndSurfaceRepairRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"End Repair Surface";

  KVxEndSurfaceRepairRequest() = default;

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B7A14); }
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  std::wstring LineName() const override { return kName; }
};
