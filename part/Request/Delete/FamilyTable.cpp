#include "Request/Delete/FamilyTable.h"

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/part/QNxDeselTable.h"
#include "yl/YLxPartDeselUtil.h"

namespace FamilyTable {
bool IsFactoryEdit(GZxSceneDoc* document) {
  return YLxPartDeselUtil::GetEditScope() == 1 && YLxPartDeselUtil::IsFactoryEdit(document);
}

void RemoveColumns(GZxSceneDoc* document, const std::vector<std::wstring>& features) {
  QNxDeselTable* table = YLxPartDeselUtil::GetEditScope() ? YLxPartDeselUtil::FindDeselTable(document) : nullptr;
  bool changed = false;
  for (const std::wstring& feature : features) changed |= YLxPartDeselUtil::VacuumColumn(feature, table);
  if (changed) (void)YLxDeselTableUtil::ExportTable(table);  // the part is changed already
}

HWxResult LeaveOut(GZxSceneDoc* document, const QNxNodeSet& nodes) {
  if (nodes.IsEmpty() || !YLxPartDeselUtil::FindDeselTable(document)) return {};
  return QNxFeatureUtil::SuppressFeatures(nodes);
}
}  // namespace FamilyTable
