#pragma once

#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/node/QNxNodeSet.h"

class GZxSceneDoc;

// Keeps the table of a part family in step with what is deleted.
namespace FamilyTable {
// Whether the whole family is edited: nothing is deleted then that only one member may lack.
bool IsFactoryEdit(GZxSceneDoc* document);
void RemoveColumns(GZxSceneDoc* document, const std::vector<std::wstring>& features);
// The active member has the nodes no more: work features are excluded from it, all others are suppressed.
HWxResult LeaveOut(GZxSceneDoc* document, const QNxNodeSet& nodes);
}  // namespace FamilyTable
