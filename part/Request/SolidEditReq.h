/*
 * Declares the pair of requests that begin and end the editing of a feature in place. The first
 * carries the feature to edit, the second has no inputs of its own. Both use kName as the name of
 * their line.
 */
#pragma once

#include "qn/QNxFeature.h"
#include "tq/TQxScenePath.h"
#include "yl/YLxChildRequest.h"

class QNxBaseSolidCollector;

// Edits a base feature in place. The part is rolled back to the collector that shows the feature meanwhile.
class KVxSolidEditRequest final : public YLxChildRequest {
  AFX_RUNTIME_CLASS(KVxSolidEditRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"Edit Solid";

  KVxSolidEditRequest() = default;
  KVxSolidEditRequest(const UloRef<QNxFeature>& feature, const TQxScenePath& path) : feature_(feature), path_(path) {}

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B5D4C); }
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  std::wstring LineName() const override { return kName; }
  // Only the feature goes through the line. The path comes from the constructor alone here, so a
  // request made by default starts with an empty one.
  void Inputs(YLxLine& line) override { line(L"Feature", feature_); }

 private:
  UloRef<QNxFeature> feature_;
  TQxScenePath path_;
};

class KVxEndSolidEditRequest final : public YLxChildRequest {
  AFX_RUNTIME_CLASS(KVxEndSolidEditRequest, GZxChangeRequest)
 public:
  static constexpr const wchar_t* kName = L"End Solid Edit";

  KVxEndSolidEditRequest() = default;

  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(0x604B5D4D); }
  // Takes no feature, so what is to be ended must be found from the document.
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  std::wstring LineName() const override { return kName; }
};
