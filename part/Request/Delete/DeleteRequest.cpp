/*
 * Checks a choice of nodes, splits off what the edit of a part family leaves out, and hands the
 * rest to Deletion, which does the work. The constructors or the reading of the inputs fill data_;
 * ValidateInputs refuses a request without it, and _Execute relies on that and uses it unchecked.
 * The labels and left out nodes that _Execute gathers are what _PostExecute applies to the family
 * table, so the steps must run in that order.
 */
#include "Request/Delete/DeleteRequest.h"

#include <algorithm>

#include "Request/Delete/Deletion.h"
#include "Request/Delete/FamilyTable.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxClientFeature.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxConstraint2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxCommandCtx.h"

namespace {
constexpr HWxSource Fail{"Request\\DeleteReq"};
constexpr uint32_t kKept = 0xE04B6339;

// The client feature goes with its elements.
bool IsHeldByOneOf(const UloRef<QNxNode>& node, const QNxNodeSet& nodes) {
  auto* clients = FindInterface<IFxClientFeature>(Ulo::InterfaceSet(node), HWxGuidForIFxClientFeature());
  const UloRef<QNxNode> holder = clients ? clients->GetParentClientFeature(node) : nullptr;
  return holder && nodes.Contains(holder);
}

// Such a body goes with the features that make it, and the first solid of a part never does.
bool IsMade(const UloRef<QNxBody>& body) {
  if (!body) return false;
  return body->GetNodeId() == QNxPart::kStoredSolidId ||
         std::ranges::any_of(body->Inputs(), [](const auto& input) { return !!UloRef<QNxFeature>(input); });
}

// Whether other nodes are made of a node: it goes with the last of them, for without it they could not be computed.
// Only the body that a base feature brings in stands for the feature.
bool ServesOthers(const UloRef<QNxNode>& node) {
  if (node->Users().empty() || UloRef<QNxBody>(node) || node->IsBrowserVisible() || DrivesSketchOnly(node))
    return false;
  return node->EndsWithUsers() || UloRef<QNxSet>(node);
}

bool FeedsDerivedPart(const UloRef<QNxSketch>& sketch) {
  return !sketch->IsFlagOn(QNxSketch::kFlatPatternCopy) &&
         std::ranges::any_of(sketch->Users(), [](const auto& user) { return !!UloRef<QNxDerivedPart>(user); });
}

// Refuses a planar sketch whose collector stays, unless it feeds a derived part, and a consumed
// one unless holderGoes. Even a sketch that passes both is refused while a command context is on.
HWxResult ValidateSketch(const UloRef<QNxSketch>& sketch, const QNxNodeSet& nodes, bool holderGoes) {
  const auto collected = sketch->FindAttribute<QNxBrowserCollectorChildAttribute>();
  if (UloRef<QNxPlanarSketch>(sketch) && collected && !nodes.Contains(collected->GetParent()) &&
      !FeedsDerivedPart(sketch)) {
    return Fail(kKept, 171);
  }
  if (sketch->IsConsumed() && !holderGoes) return Fail(kKept, 178);
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(sketch);
  if (!document) return Fail(kKept, 184);
  if (IsOn(document->GetCommandCtx(false)) || IsOn(document->GetCommandCtx3d(false))) return Fail(kKept, 190);
  return {};
}
}  // namespace

// Serves reading and writing alike: the locals carry the present values out or receive the stored
// ones. On reading, data_ is built before the flags are passed, as these are read straight into
// it.
void RQxDeleteRequest::Inputs(YLxLine& line) {
  QNxNodes nodes = data_ ? data_->GetNodes().Nodes() : QNxNodes();
  UloRef<QNxSketch3d> sketch = data_ ? data_->GetSketch3dBeingEdited() : UloRef<QNxSketch3d>();
  line(L"Node Set", nodes);
  line.Later(L"3DSketch", sketch);
  if (line.IsReading()) data_ = std::make_unique<DeleteData>(QNxNodeSet(nodes), sketch);
  if (!data_) return;
  line(L"Delete Dependent Features", data_->deleteDependents);
  line(L"Delete Consumed Sketches", data_->deleteConsumedSketches);
  line.Later(L"Delete Dependent Work Features", data_->deleteWorkFeatures);
}

HWxResult RQxDeleteRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  fromTranscript_ = true;
  return YLxChildRequest::InitFromTranscript(document, line);
}

// The first sketch decides for all that follow it.
HWxResult RQxDeleteRequest::ValidateInputs(GZxSceneDoc*) {
  if (!data_) return Fail(kKept, 139);
  const QNxNodeSet& nodes = data_->GetNodes();
  for (const UloRef<QNxNode>& node : nodes) {
    const bool isFixed = UloRef<QNxStopNode>(node) || UloRef<QNxBrowserFolder>(node);  // every part has them
    if (!node || isFixed || IsMade(UloRef<QNxBody>(node))) return Fail(kKept, 146);
    if (ServesOthers(node)) return Fail(kKept, 147);
    const UloRef<QNxGeometry3> geometry(node);
    if (geometry && (geometry->IsBaseOrUCSGeometry() || geometry->IsZekGeometry())) return Fail(kKept, 158);
  }
  // The flag gathers over the nodes in their order, so a held node ahead of the first sketch
  // counts for it as well as the sketch itself.
  bool holderGoes = false;
  for (const UloRef<QNxNode>& node : nodes) {
    holderGoes |= IsHeldByOneOf(node, nodes);
    if (const UloRef<QNxSketch> sketch(node); sketch) return ValidateSketch(sketch, nodes, holderGoes);
  }
  return {};
}

// Transcripts of earlier releases were made by a program that left these alone.
bool RQxDeleteRequest::DeletesConsumedFeatures() const {
  // A transcript of build 110144999 leaves consumed features alone, one of 110145000 takes them; a
  // request that was not read from a transcript always does.
  constexpr std::uint32_t kFirstBuild = 110145000;
  return !fromTranscript_ || SVxUtil::GetTranscriptMgr()->GetReplayTranscriptBuildNumber() >= kFirstBuild;
}

HWxResult RQxDeleteRequest::_Execute(GZxSceneDoc* document) {
  // In a factory edit a feature goes to leftOut_ and a sketch to nodes; otherwise leftOut_ stays
  // empty.
  QNxNodeSet nodes;
  const bool isFactoryEdit = FamilyTable::IsFactoryEdit(document);
  for (const UloRef<QNxNode>& node : data_->GetNodes()) {
    (isFactoryEdit && !UloRef<QNxSketch>(node) ? leftOut_ : nodes).Add(node);
  }
  // Labels are read now, for the nodes are gone when _PostExecute needs them.
  for (const UloRef<QNxNode>& node : nodes) deletedNames_.push_back(node->GetBrowserLabel());
  // Deletion finds its part through the first node, so an empty set must not reach it.
  if (nodes.IsEmpty()) return {};

  Deletion deletion(document, *data_, nodes);
  // Consumed features must join first, as Extend looks for the dependents of what is in the set by
  // then.
  if (DeletesConsumedFeatures()) deletion.TakeConsumedFeatures();
  deletion.Extend(tryToDeleteDependents_);
  deletion.Run();
  return {};
}

HWxResult RQxDeleteRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PostExecute(document));
  FamilyTable::RemoveColumns(document, deletedNames_);
  return FamilyTable::LeaveOut(document, leftOut_);
}
