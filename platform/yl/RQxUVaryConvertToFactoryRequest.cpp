#include "yl/RQxUVaryConvertToFactoryRequest.h"

#include <filesystem>

#include "hwx/HWxPath.h"
#include "qn/part/QNxDeselTable.h"
#include "yl/YLxPartDeselUtil.h"

RQxUVaryConvertToFactoryRequest::~RQxUVaryConvertToFactoryRequest() {
  std::error_code ignored;
  if (!spreadsheet_.empty()) std::filesystem::remove(HWxPath::OnDisk(spreadsheet_), ignored);
}

HWxResult RQxUVaryConvertToFactoryRequest::_Execute(GZxSceneDoc* document) {
  QNxDeselTable* table = YLxPartDeselUtil::FindDeselTable(document);
  HWX_TRY(YLxDeselTableUtil::ImportTable(table));
  table->SetNeedImportExcel(false);
  YLxPartDeselUtil::UpdateUFRxFactoryRows(document, table);
  return {};
}
