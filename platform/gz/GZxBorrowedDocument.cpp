#include "gz/GZxBorrowedDocument.h"

#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"

GZxLoan::~GZxLoan() {
  if (document && !isUsers) SVxUtil::GetDocManager()->CloseDocument(document);
}

GZxBorrowedDocument::GZxBorrowedDocument(const std::wstring& path)
    : loan_(path.empty() ? nullptr : SVxUtil::GetDocManager()->Borrow(path)) {}
