/*
 * Creates the rows of a derived assembly for the bodies that occurrences bring in, and finds names
 * for them. The constructor collects the labels of the rows that stay, and the names that their
 * occurrences have. Add then asks NameOf for a name, makes the feature with its result body, and
 * hangs it below a new row in both the node tree and the browser. Names given out are remembered,
 * so one object should serve all the rows of a run.
 */
#include "Main/ShrinkWrap/OccurrenceRows.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxPath.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxOccurrence.h"
#include "tq/KVxBodyNode.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/BaseFeature.h"

static std::wstring FileOf(const SourceBody& body) {
  const UloRefBase named = body.component ? UloRefBase(body.component) : UloRefBase(body.source);
  return HWxPath::FileNameNoExt(SVxDocUtil::DocumentOf(named)->GetPathName());
}

OccurrenceRows::OccurrenceRows(const UloRef<QNxDerivedAssembly>& assembly, const QNxNodes& leaving)
    : assembly_(assembly) {
  for (const UloRef<QNxNode>& child : assembly->GetChildren()) {
    if (std::ranges::find(leaving, child) != leaving.end()) continue;
    // This comes before the check of the source, for a row whose source is lost still occupies its
    // label.
    known_.insert(child->GetBrowserLabel());
    const UloRef<QNxDerivedOccDataCollector> row(child);
    const auto from = row ? row->GetDerivedOccFeature()->FindAttribute<QNxDerivedFromAttribute>() : nullptr;
    if (!from || from->IsSourceLost()) continue;
    // If an occurrence has several rows, the first one gives the name.
    names_.try_emplace(row->GetDerivedOccFeature()->GetOcc()->GetPath().Instances(), row->GetBrowserLabel());
  }
}

// The first body of an occurrence has its name alone.
std::wstring OccurrenceRows::NameOf(const SourceBody& body) {
  // The last number of the key is the body's own node id; those before it lead to the occurrence.
  // The key must not be empty.
  const auto [name, isFirst] = names_.try_emplace({body.key.begin(), body.key.end() - 1});
  // A second body adds its own label: after "Bolt:1" comes "Bolt:1 Solid2".
  if (!isFirst) return name->second + L' ' + body.source->GetBrowserLabel();
  const std::wstring file = FileOf(body);
  do {
    // The count goes on until a label is free: if "Bolt:1" is taken by a row that stays, the next
    // is "Bolt:2".
    name->second = file + L':' + std::to_wstring(++counts_[file]);
  } while (!known_.insert(name->second).second);
  return name->second;
}

UloRef<QNxDerivedOccFeature> OccurrenceRows::Add(const SourceBody& body) {
  const UloRef<QNxPart> part(assembly_->GetFragment()->GetContainer());
  const std::wstring name = NameOf(body), file = FileOf(body);
  const bool isSolid = body.type == OWx::eSolid;
  const auto feature = MakeBaseFeature<QNxDerivedOccFeature>(part, isSolid, false);
  const UloRef<QNxBody> result = feature->State<QNxBody>(QNxBase::kResult);
  result->SetBrowserLabel(name);
  // The constructor reads this path back to find the name of the occurrence, so it has to be the
  // same part of the key that NameOf uses.
  feature->SetOcc(
      Ulo::New<QNxOccurrence>(Ulo::SegmentOf(feature), QNxOccurrencePath({body.key.begin(), body.key.end() - 1})));
  if (XTxBodyManager* bodies = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(part), true)) {
    bodies->SetBody(result->GetNodeId(), {.surface = !isSolid, .originallySolid = isSolid, .shrinkwrap = true});
  }
  CreateBodyUtil::GetBodyNode(part, result)->SetShrinkWrapFlag(true);

  const UloRef<QNxDerivedOccDataCollector> row(
      Ulo::New<QNxDerivedOccDataCollector>(Ulo::SegmentOf(assembly_), assembly_, feature));
  row->AddChild(feature);
  assembly_->AddChild(row);
  QNxBrowserUtil::MakeBrowserVisible(row, assembly_, name, nullptr, QNxBrowserUtil::eLastChild);
  QNxBrowserUtil::MakeBrowserVisible(feature, row, file, nullptr, QNxBrowserUtil::eLastChild);
  YLxRequestUtil::RegisterRefs({feature->State<QNxBody>(QNxBase::kInput), feature, result, row});
  return feature;
}
