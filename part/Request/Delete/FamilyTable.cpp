/*
 * Reads and edits the table of a part family through YLxPartDeselUtil and writes it back with
 * ExportTable. IsFactoryEdit and RemoveColumns depend on the edit scope, while LeaveOut works on
 * the default row that comes with the table. LeaveOut splits its nodes in two: those it can
 * exclude in that row are handled at once, and the others are gathered for a single suppress
 * request at the end.
 */
#include "Request/Delete/FamilyTable.h"

#include "Request/SuppressReq.h"
#include "gz/GZxSceneDoc.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/sketch/QNxGeometry3.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace FamilyTable {
bool IsFactoryEdit(GZxSceneDoc* document) {
  return YLxPartDeselUtil::GetEditScope() == 1 && YLxPartDeselUtil::IsFactoryEdit(document);
}

void RemoveColumns(GZxSceneDoc* document, const std::vector<std::wstring>& features) {
  QNxDeselTable* table = YLxPartDeselUtil::GetEditScope() ? YLxPartDeselUtil::FindDeselTable(document) : nullptr;
  bool changed = false;
  // The |= does not short-circuit, so VacuumColumn runs for each name even after one has reported
  // a change.
  for (const std::wstring& feature : features) changed |= YLxPartDeselUtil::VacuumColumn(feature, table);
  if (changed) (void)YLxDeselTableUtil::ExportTable(table);  // the part is changed already
}

HWxResult LeaveOut(GZxSceneDoc* document, const QNxNodeSet& nodes) {
  int row = -1;
  QNxDeselTable* table = nodes.IsEmpty() ? nullptr : YLxPartDeselUtil::GetTableAndDefaultRow(document, &row);
  // An empty set or a document without a table ends here with a default result, and nothing is
  // touched.
  if (!table) return {};
  QNxNodeSet suppressed;
  HWxResult exported;
  for (const UloRef<QNxNode>& node : nodes) {
    // The conversion gives null for a node that is no geometry. Such a node is suppressed, as is
    // work geometry that the browser does not show.
    const UloRef<QNxGeometry3> geometry(node);
    if (!geometry || !geometry->IsWorkGeometry() || !geometry->IsBrowserVisible()) {
      suppressed.Add(node);
      continue;
    }
    YLxPartDeselUtil::AutoCaptureValue(table, row, node->GetBrowserLabel(), QNxPartDeselUtil::GetExcludeStr(),
                                       QNxPartDeselUtil::GetIncludeStr());
    YLxDesignViewUtil::SetEntityVisible(node, false, YLxDesignViewUtil::E_AllViews);
    exported = YLxDeselTableUtil::ExportTable(table);
  }
  if (suppressed.IsEmpty()) return exported;
  SuppressData data(suppressed);
  const SmartPtr<RQxSuppressRequest> suppresses = new RQxSuppressRequest(&data);
  return suppresses->Execute(document);
}
}  // namespace FamilyTable
