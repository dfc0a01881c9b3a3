#include "gz/GZxBorrowedDocument.h"

#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"

GZxBorrowedDocument::GZxBorrowedDocument(const std::wstring& path)
    : document_(SVxUtil::GetDocManager()->FindDocument(path)) {
  if (document_ || path.empty()) return;
  opened_.reset(SVxUtil::GetDocManager()->OpenDocument(path));
  document_ = opened_.get();
}

void GZxBorrowedDocument::Close::operator()(GZxSceneDoc* document) const {
  document->SetQuiet(true);  // nothing of it is to be kept
  SVxUtil::GetDocManager()->CloseDocument(document);
}
