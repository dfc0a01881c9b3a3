#include "gz/GZxBorrowedDocument.h"

#include <filesystem>

#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"

GZxLoan::~GZxLoan() {
  if (document && !isUsers) SVxUtil::GetDocManager()->CloseDocument(document);
}

GZxBorrowedDocument::GZxBorrowedDocument(const std::wstring& path)
    : loan_(path.empty() ? nullptr : SVxUtil::GetDocManager()->Borrow(path)) {}

GZxBorrowedDocument GZxBorrowedDocument::At(const std::wstring& file) {
  std::error_code ignored;
  const std::filesystem::path path = std::filesystem::absolute(HWxPath::OnDisk(file), ignored);
  return GZxBorrowedDocument(HWxPath::FromDisk(path.lexically_normal()));
}
