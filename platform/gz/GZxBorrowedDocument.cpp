#include "gz/GZxBorrowedDocument.h"

#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"

// What a request has changed is for the user to save.
GZxLoan::~GZxLoan() {
  if (document && !isUsers && !document->IsModified()) SVxUtil::GetDocManager()->CloseDocument(document);
}

GZxBorrowedDocument::GZxBorrowedDocument(const std::wstring& path)
    : loan_(path.empty() ? nullptr : SVxUtil::GetDocManager()->Borrow(path)) {}
