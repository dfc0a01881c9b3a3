#include "yl/select/KVxPartSelection.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "lh/LHxEntry.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxPartNode.h"

UloRef<YLxComponentNode> KVxPartSelectionBase::GetComponent() const { return GetPath().LastComponent(); }

UloRef<QNxPart> KVxPartSelectionBase::Part() const {
  const UloRef<YLxComponentNode> component = GetComponent();
  return component ? UloRef<QNxPart>(component->GetLogicalComponent()) : UloRef<QNxPart>();
}

LHxAbsPath KVxPartSelectionBase::BrowserPathFromScenePath() const {
  const UloRef<QNxPart> part = Part();
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(part);
  const UloRef<LHxEntry> entry = document ? document->GetEntryOf(part) : nullptr;
  const std::vector<LHxAbsPath> paths = entry ? entry->BuildPaths() : std::vector<LHxAbsPath>();
  return paths.empty() ? LHxAbsPath() : paths.front();
}

const HWxHierPath* KVxPartSelectionBase::GetHierPath(const std::type_info& type) const {
  if (type != typeid(LHxAbsPath)) return TQxSelection::GetHierPath(type);
  if (browserPath_.IsEmpty()) browserPath_ = BrowserPathFromScenePath();
  return browserPath_.IsEmpty() ? nullptr : &browserPath_;
}

KVxPartSelection::KVxPartSelection(const UloRef<KVxPartNode>& node, const TQxScenePath& path)
    : KVxPartSelectionBase(path), part_(node ? node->GetPart() : UloRef<QNxPart>()) {}

KVxPartSelection::KVxPartSelection(const UloRef<QNxPart>& part, const LHxAbsPath& path)
    : KVxPartSelectionBase(path), part_(part) {}
