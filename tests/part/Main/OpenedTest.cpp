/*
 * Tests how an open part document behaves in four situations: entering repair of an imported body,
 * preparing a replay, starting from a template and hearing of stale links. For repair, the fixture
 * registers itself as the client context, so a question raised inside AutoEnterIFO arrives at
 * Answer, which counts it and returns the value a test has set. A test therefore sets answer
 * before the call and reads asked after it. Faults are simulated by attaching a QNxBodyInfoAttr to
 * the body.
 */
#include <gtest/gtest.h>

#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "others/ufr/UFRx.h"
#include "others/wv/WVxSVxClientContext.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxPart.h"
#include "support/PartFixture.h"
#include "tq/KVxPartNode.h"
#include "ulo/UloObjectObserver.h"
#include "yl/YLxCommandCtx.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {

// An imported object with one body, and a client that is asked about its repair.
struct ImportedBody : testing::Test, WVxSVxClientContext {
  ImportedBody() {
    WVxSVxClientContext::Set(this);
    const SmartPtr<RQxBaseCreateRequest> block = RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3);
    EXPECT_TRUE(part->ProcessChangeRequest(block).IsOk());
    body = block->GetFeature()->State<QNxBody>(1);
    imported = QNx::Make<QNxImportFileObjectCollector>(part->GetPart()->GetFragment(), L"bracket.sat");
    // The collector holds the block's feature, and the feature has the body. This chain is how a
    // fault noted on the body can be found from the collector.
    imported->InsertChildren(part->GetPart(), {}, {}, {block->GetFeature()});
  }
  // A destructor's body runs before the members go, so whatever the part does while it is
  // destroyed no longer reaches Answer on this object.
  ~ImportedBody() override { WVxSVxClientContext::Set(nullptr); }
  int Answer() override {
    ++asked;
    return answer;
  }

  Part part;
  UloRef<QNxBody> body;
  UloRef<QNxImportFileObjectCollector> imported;
  int asked = 0;
  int answer = E_EnterRepair;
};

}  // namespace

TEST_F(ImportedBody, IsRepairedWhenItHasFaultsAndTheUserWants) {
  EXPECT_FALSE(part->AutoEnterIFO(nullptr));
  // True does not mean that repair was entered. It also comes back for a sound body, where nothing
  // is asked, and after the answer E_Stay.
  EXPECT_TRUE(part->AutoEnterIFO(imported));
  EXPECT_EQ(asked, 0) << "the body is sound";

  // From here the same call on the same collector has something to ask about.
  Ulo::New<QNxBodyInfoAttr>(Ulo::SegmentOf(body), body)->SetSickBody(true);
  answer = E_Stay;
  EXPECT_TRUE(part->AutoEnterIFO(imported));
  EXPECT_EQ(asked, 1);
  EXPECT_TRUE(part->GetCommandCtx(true)->IsEnabled()) << "the sketch is still edited";
  EXPECT_FALSE(part->GetSurfaceRepairCtx(false));

  // The body is still sick, and declining once is not remembered, so the next call can enter
  // repair.
  answer = E_EnterRepair;
  EXPECT_TRUE(part->AutoEnterIFO(imported));
  EXPECT_FALSE(part->GetCommandCtx(true)->IsEnabled());
  const auto* repair = dynamic_cast<KVxSurfaceRepairCtx*>(part->GetSurfaceRepairCtx(false));
  ASSERT_TRUE(repair);
  EXPECT_EQ(repair->GetIFOCollector(), imported);
  EXPECT_TRUE(repair->IsNewIFOCreating());
}

TEST_F(ImportedBody, KeepsItsFaultsInTheFile) {
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const auto solid = QNx::Make<QNxBaseSolidCollector>(fragment, L"Solid1");
  // The feature now hangs below the solid, and the solid below the second collector, so the same
  // body is reached from there one level deeper.
  solid->AddChild(imported->GetBaseFeatures().front());
  const auto second = QNx::Make<QNxImportFileObjectCollector>(fragment, L"plate.sat");
  second->InsertChildren(part->GetPart(), {}, {}, {solid});
  Ulo::New<QNxBodyInfoAttr>(Ulo::SegmentOf(body), body)->SetSickBody(true);
  // Nodes of the closed document cannot be used after the reopening, so their ids are noted now
  // and looked up in the new fragment.
  const uint32_t collectors[] = {imported->GetNodeId(), second->GetNodeId()};
  part.Save();
  part.Close();
  part.Open();
  // Staying keeps the first question from entering repair, so the second collector is tried in the
  // same state.
  answer = E_Stay;
  for (uint32_t id : collectors) {
    const UloRef<QNxImportFileObjectCollector> stored(part->GetPart()->GetFragment()->GetNode(id));
    EXPECT_TRUE(part->AutoEnterIFO(stored));
  }
  EXPECT_EQ(asked, 2) << "also about a body that a solid of its own holds";
}

TEST(Opened, ActivatesItsPartNodeBeforeAReplay) {
  Part part;
  const UloRef<KVxPartNode> node = part->GetRootPartNode();
  EXPECT_FALSE(node->IsActive());
  part->PrepareForReplay();
  EXPECT_TRUE(node->IsActive());
  // The second call must cope with a part node that is no longer in the scene; the test passes
  // here if it returns.
  part->GetSceneRoot()->RemoveChild(node);
  part->PrepareForReplay();
}

TEST(Opened, ShowsAPartFromATemplateAnew) {
  Part original;
  original.Save();
  GZxDocManager* manager = SVxUtil::GetDocManager();
  GZxDocTemplate* parts = original->GetDocTemplate();
  // The default path belongs to the shared manager. It is set just for the construction of the
  // next part and emptied again, or parts made later would start from this file too.
  manager->SetDefaultTemplatePath(parts, original.File());
  const Part made;
  manager->SetDefaultTemplatePath(parts, {});
  EXPECT_TRUE(made->GetDefaultArrangement()->RootEntry()->IsModified());
  EXPECT_GT(made->ViewUpdates(), 0u);
}

TEST(Opened, FollowsTheFilesThatItIsLinkedTo) {
  struct Observer final : UloOneObjectObserver {
    bool OnEvent(const UloEvent* event) override {
      if (const auto* update = dynamic_cast<const QNxLinkFileUpdateEvent*>(event)) items.push_back(update->GetItem());
      return false;
    }
    std::vector<int> items;
  } observer;

  Part part;
  observer.Subject(part->GetPrimaryPart(), UloEventSet::Of({0x1D}, UloEventSet::kPost));
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(Ulo::SegmentOf(fragment)));
  // The first row names the columns, the second describes the member short, whose d0 is 10 mm.
  table->AppendRow({L"Member", L"d0"});
  table->AppendRow({L"short", L"10 mm"});
  QNx::Make<QNxDeselTableNode>(fragment, UloRef<QNxNode>(), QNxDeselTableNode::kTable)->SetTable(table);
  // Stands in for the real link test: item 5 counts as the table's spreadsheet and item 4 does
  // not. The pointer is static, so it is reset at the end lest it reach other tests.
  YLxDeselTableUtil::s_isLinkedTo = [](GZxSceneDoc*, int item) { return item == 5; };

  GZxLinkInfo picture(4), spreadsheet(5);
  std::vector<GZxLinkInfo*> links{&picture};
  const UFRxDocument* file = part->GetUFRxRep()->Document();
  part->OnHandleStaleLinks(&links);
  EXPECT_FALSE(file->GetFactoryRow(L"short"));
  links = {&spreadsheet, &picture};
  part->OnHandleStaleLinks(&links);
  EXPECT_TRUE(file->GetFactoryRow(L"short"));
  EXPECT_FALSE(table->IsNeedImportExcel());
  // Every stale link is announced in the order of its list, whether or not the table uses it: 4
  // from the first call, then 5 and 4 from the second.
  EXPECT_EQ(observer.items, (std::vector<int>{4, 5, 4}));
  YLxDeselTableUtil::s_isLinkedTo = nullptr;
}
