#pragma once

#include <memory>
#include <string>

class GZxSceneDoc;

// The document of a file that is needed for a while. When it was not open before, it closes at the end.
class GZxBorrowedDocument {
 public:
  explicit GZxBorrowedDocument(const std::wstring& path);  // empty: none

  GZxSceneDoc* Get() const { return document_; }  // null when there is none that can be read

 private:
  struct Close {
    void operator()(GZxSceneDoc* document) const;
  };

  GZxSceneDoc* document_;
  std::unique_ptr<GZxSceneDoc, Close> opened_;
};
