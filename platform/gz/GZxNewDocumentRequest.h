#pragma once

#include <optional>

#include "gz/GZxChangeRequest.h"
#include "hwx/HWxGUID.h"

// Records that a document was made of nothing; replayed, it makes one, whose database gets the recorded GUID.
class GZxNewDocumentRequest : public GZxNoTxnRequest {
  AFX_RUNTIME_CLASS(GZxNewDocumentRequest, GZxNoTxnRequest)
 public:
  HWxStringResource GetRequestIdentity() const override { return HWxStringResource(facts_.identity); }
  HWxResult Script(GZxSceneDoc* document) override;
  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  struct Facts {
    const wchar_t* name;
    HWxGUID docTemplate;
    std::uint32_t identity;
    std::uint32_t notMade;  // the error when there is no document
    HWxSource source;
    int line;
  };
  explicit GZxNewDocumentRequest(const Facts& facts);

 private:
  const Facts& facts_;
  bool replayed_ = false;
  std::optional<HWxGUID> databaseGuid_;
};
