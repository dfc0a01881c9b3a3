#pragma once

#include <memory>
#include <string>

class GZxSceneDoc;

// A document that somebody needs, whether the user has it open or not.
struct GZxLoan {
  GZxLoan(GZxSceneDoc* document, bool isUsers) : document(document), isUsers(isUsers) {}
  GZxLoan(const GZxLoan&) = delete;
  GZxLoan& operator=(const GZxLoan&) = delete;
  ~GZxLoan();

  GZxSceneDoc* document;  // null when its file can't be read any more
  bool isUsers;           // it stays open when nobody else needs it
};

// The document of a file for as long as this lives. When it was not open it is opened without a view.
class GZxBorrowedDocument {
 public:
  explicit GZxBorrowedDocument(const std::wstring& path);  // empty: none
  // Opens a document by a path as people write it, which may begin in the present folder.
  static GZxBorrowedDocument At(const std::wstring& file);

  GZxSceneDoc* Get() const { return loan_ ? loan_->document : nullptr; }  // null when it can't be read
  bool IsUsers() const { return loan_ && loan_->isUsers; }                // who has it open as well

 private:
  std::shared_ptr<GZxLoan> loan_;
};
