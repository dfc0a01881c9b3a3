/*
 * Checks that the browser edits, which are rename, suppress, unsuppress, delete and reorder, work
 * on the rows of a part and can be undone. One test builds a small part for each feature kind that
 * has no compute set, the other replays the example transcripts and goes through their rows. Both
 * send a row through ExpectEdits first, which puts the document back as it was, so the moves that
 * follow start from an unchanged part.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "Request/Delete/DeleteRequest.h"
#include "Request/FeaturePropRequest.h"
#include "Request/PartRequests.h"
#include "Request/SuppressReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/sketch/QNxGeometry3.h"
#include "support/Examples.h"
#include "support/FeatureOfKind.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/StoredForm.h"
#include "ulo/UloDatabase.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
SmartPtr<GZxChangeRequest> Delete(const UloRef<QNxNode>& node, bool all) {
  DeleteData data({node});
  data.deleteDependents = data.deleteConsumedSketches = data.deleteWorkFeatures = all;
  return new RQxDeleteRequest(&data);
}

SmartPtr<GZxChangeRequest> Rename(const UloRef<QNxNode>& node) {
  return new KVxFeaturePropRequest(node, SuppressStatus{0}, L"New", true, nullptr, {},
                                   QNxConditionalSuppressInfo::E_Equal);
}

SmartPtr<GZxChangeRequest> MoveBehind(const UloRef<QNxNode>& node, const UloRef<QNxNode>& anchor) {
  const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
  move->SetRequestData(node->GetFragment()->GetContainer(), node, node, anchor, QNxBrowserUtil::eAfter);
  return move;
}

// Each request succeeds, and one undo brings all back.
void ExpectEdits(KVxPartDoc* document, const UloRef<QNxNode>& node) {
  // The trace names the edit that failed, and the returned result lets ExpectUndone see it as
  // well.
  const auto run = [&](const char* what, const SmartPtr<GZxChangeRequest>& request) {
    SCOPED_TRACE(what);
    ExpectUndone(document, [&](KVxPartDoc*) {
      HWxResult result = document->ProcessChangeRequest(request);
      EXPECT_OK(result);
      return result;
    });
  };
  run("rename", Rename(node));
  SuppressData data({node});
  run("suppress", new RQxSuppressRequest(&data));
  // The suppress above was undone, so the row is suppressed again here to give unsuppress
  // something to do. The Undo further down takes this one back, so that the deletes meet the row
  // as it was.
  ASSERT_OK(document->ProcessChangeRequest(new RQxSuppressRequest(&data)));
  run("unsuppress", new RQxUnsuppressRequest(&data));
  ASSERT_TRUE(document->Undo());
  // Sketches that features need stay with them.
  if (UloRef<QNxSketch>(node)) return;
  run("delete alone", Delete(node, false));
  run("delete with all", Delete(node, true));
}
}  // namespace

// Also of those that are only stored and shown.
TEST(RowEdits, FeaturesOfEveryKind) {
  for (const QNxFeatureKind& kind : QNxFeatureKind::All()) {
    const bool isGroup = kind.guid == QNxClientFeature::g_guid || kind.guid == QNxDirectFeature::g_guid ||
                         kind.guid == QNxPartitionFeature::g_guid;
    if (kind.compute || isGroup) continue;
    SCOPED_TRACE(kind.name);
    Part part;
    const UloRef<QNxPart> model = part->GetPart();
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 4, 4, 2)));
    const SmartPtr<FeatureOfKindReq> make = new FeatureOfKindReq(kind, model->GetSolidBodies().front());
    ASSERT_OK(part->ProcessChangeRequest(make));
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 1, 1, 1, {0, 0, 5})));
    // Taken only now that the second block stands behind the feature: the order is first block,
    // feature, second block. Before that, last would have been the feature itself.
    const UloRef<QNxNode> feature = make->GetFeature(), first = model->GetAllFeatures().front(),
                          last = model->GetAllFeatures().back(), end = model->GetStopNode();
    ExpectEdits(part, feature);
    EXPECT_OK(part->ProcessChangeRequest(MoveBehind(feature, last)));
    // The feature now stands last. The stop node goes up behind the first block, which leaves the
    // second block and the feature below it, and then returns to the end behind the feature.
    EXPECT_OK(part->ProcessChangeRequest(MoveBehind(end, first)));
    EXPECT_OK(part->ProcessChangeRequest(MoveBehind(end, feature)));
    ExpectStored(part);
  }
}

// Among others that need them.
TEST(RowEdits, RowsOfTheExamples) {
  for (const std::filesystem::path& transcript : PartExamples()) {
    SCOPED_TRACE(transcript.filename());
    Part part;
    ASSERT_OK(SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.wstring(), part));
    QNxNodes rows;
    QNxBrowserUtil::GetAllBrowserNodesInOrderNoDups(part->GetPart()->GetFragment(), rows);
    std::erase_if(rows, [](const UloRef<QNxNode>& node) {
      const UloRef<QNxGeometry3> place(node);
      return UloRef<QNxBody>(node) || UloRef<QNxBrowserFolder>(node) || UloRef<QNxStopNode>(node) ||
             (place && place->IsBaseOrUCSGeometry());
    });
    for (const UloRef<QNxNode>& node : rows) {
      SCOPED_TRACE(HWxText::ToUtf8(node->GetBrowserLabel()));
      ExpectEdits(part, node);
      const StoredForm before(*part->GetUloDb());
      for (const UloRef<QNxNode>& anchor : rows) {
        // A refused move records no step. Undoing it anyway would take back something earlier, so
        // Undo runs only when the step number has changed.
        const uint64_t step = part->GetUloDb()->LastUndoStep();
        (void)part->ProcessChangeRequest(MoveBehind(node, anchor));  // not above what it needs
        EXPECT_TRUE(part->GetUloDb()->LastUndoStep() == step || part->Undo());
      }
      EXPECT_TRUE(SameForm(before, StoredForm(*part->GetUloDb())));
    }
  }
}
