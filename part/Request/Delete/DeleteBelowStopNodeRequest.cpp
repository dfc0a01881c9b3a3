#include "Request/Delete/DeleteBelowStopNodeRequest.h"

#include <algorithm>

#include "Request/Delete/FamilyTable.h"
#include "gz/GZxSceneDoc.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/FeatureRequest.h"
#include "yl/feature/FeatureVerbs.h"

namespace {
// Whether the end of the part stands above all places where the browser lists the node.
bool IsBelow(const UloRef<QNxPart>& part, const UloRef<QNxNode>& node) {
  QNxNodeSet parents;
  QNxBrowserUtil::GetBrowserParents(node, parents);
  return std::ranges::all_of(parents, [&](const UloRef<QNxNode>& parent) {
    return part->IsTruncated(UloRef<QNxPart>(parent) ? node : QNxBrowserUtil::GetTopLevelBrowserParent(parent));
  });
}

// The part's own body stays, and so does what lies outside of the fragment.
bool CanGo(const UloRef<QNxPart>& part, const UloRef<QNxNode>& node) {
  const UloRef<QNxDirectedConstraint> constraint(node);
  if (constraint && constraint->IsSinker()) return !!UloRef<QNxCompInterfaceConstraint>(node);
  return node != part->GetStoredSolidBody() && !UloRef<QNxStopNode>(node);
}

QNxNodeSet NodesBelow(const UloRef<QNxStopNode>& stopNode) {
  QNxNodeSet below;
  const UloRef<QNxPart> part(stopNode ? stopNode->GetFragment()->GetContainer() : nullptr);
  if (!part) return below;
  QNxNodes top;
  QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetFragment(), top);
  for (const UloRef<QNxNode>& node : top) {
    if (part->IsTruncated(node) && IsBelow(part, node) && CanGo(part, node)) below.Add(node);
  }
  for (size_t i = 0; i < below.Count(); ++i) {
    const UloRef<QNxNode> node = below.Nodes()[i];
    QNxNodes children;
    QNxBrowserUtil::GetBrowserChildren(node, children);
    for (const UloRef<QNxNode>& child : children) {
      if (child && IsBelow(part, child) && CanGo(part, child)) below.Add(child);
    }
  }
  return below;
}
}  // namespace

HWxResult RQxDeleteBelowStopNodeRequest::Script(GZxSceneDoc* document) {
  YLxLine line;
  line(L"Stop Node", stopNode_);
  line(L"SheetMetalPart", sheetMetalPart_);
  HWX_TRY(line.Result());
  return FeatureFrame::WriteLine(document, kName, line.Text());
}

HWxResult RQxDeleteBelowStopNodeRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& text) {
  YLxLine line(text);
  line(L"Stop Node", stopNode_);
  line.Later(L"SheetMetalPart", sheetMetalPart_);
  return line.Result();
}

HWxResult RQxDeleteBelowStopNodeRequest::_Execute(GZxSceneDoc* document) {
  const QNxNodeSet below = NodesBelow(stopNode_);
  QNxNodeSet features;
  for (const UloRef<QNxNode>& node : below) features.Add(UloRef<QNxFeature>(node));
  if (FamilyTable::IsFactoryEdit(document)) {
    leftOut_ = features;
    return {};
  }
  for (const UloRef<QNxNode>& feature : features) deletedNames_.push_back(feature->GetBrowserLabel());
  QNxFeatureUtil::DeleteNodes(below, false);
  const UloRef<QNxPart> part(stopNode_ ? stopNode_->GetFragment()->GetContainer() : nullptr);
  if (part) (void)part->UpdateComponent(false, nullptr);
  return {};
}

HWxResult RQxDeleteBelowStopNodeRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(GZxChangeRequest::_PostExecute(document));
  FamilyTable::RemoveColumns(document, deletedNames_);
  return FamilyTable::LeaveOut(document, leftOut_);
}
