/*
 * Exercises the construction environment of a part document: making it inside a transaction,
 * undoing, storing and deleting it, completing one of which only half exists, and showing it in an
 * assembly. Each test starts from a new Part, creates the environment and reads it back through
 * the document's getters, the scene attributes and the browser entries. The bodies hang on a
 * collector in a data segment, and an instance node leads to the scene segment that displays them,
 * so the tests check that both sides refer to each other. The browser folder has a life of its
 * own: it can go and come back while the segments stay.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxPartEntry.h"
#include "gz/GZxDocumentStates.h"
#include "gz/GZxEditContext.h"
#include "hwx/HWxStringResource.h"
#include "lh/LHxContext.h"
#include "others/ev/EVxEntries.h"
#include "others/ev/EVxNodes.h"
#include "others/oq/OQxAssmNode.h"
#include "qn/part/QNxOccurrence.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxAttributes.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloTransaction.h"
#include "zo/entities/Bodies.h"

namespace {

// Shaped as a request so that ExpectUndone can run it too. The default result counts as OK, so a
// failed initialization shows up through the expectation inside, not through the return value.
HWxResult MakeEnvironment(KVxPartDoc* document) {
  UloTransaction transaction(L"Construction");
  EXPECT_TRUE(document->InitializeExplicitEnvr());
  transaction.Commit();
  return {};
}

UloRef<YLxConstructionFolderEntry> Folder(KVxPartDoc* document) {
  return KVx::FirstOf<YLxConstructionFolderEntry>(KVx::Children(document, KVx::RootEntry(document)));
}

// An assembly in which a part is edited in place.
struct Assembly final : GZxSceneDoc {
  // Supplies the path from the assembly to the part being edited, which here consists of the root
  // and one occurrence below it.
  struct Edited final : GZxEditContext {
    explicit Edited(const UloRef<TQxGroupNode>& root) : root(root) {}
    QNxOccurrencePtr GetOccurrence(const TQxScenePath&, int) override { return {}; }
    bool FillTargetPath(HWxHierPath& path) override {
      // The path arrives as its base type and the static cast does not check it, so a caller has
      // to pass a TQxScenePath.
      static_cast<TQxScenePath&>(path) = TQxScenePath({root, occurrence});
      return true;
    }
    bool AcceptsPath(const HWxHierPath&) override { return true; }
    UloRef<TQxGroupNode> root;
    UloRef<TQxGroupNode> occurrence{Ulo::New<TQxGroupNode>(Ulo::TransientSegment(1))};
  };
  GZxEditContext* GetEditContext() override { return &edited; }

  // Must stay declared before edited: members are initialized in order of declaration, and edited
  // copies this reference.
  UloRef<TQxGroupNode> root{Ulo::New<OQxAssmNode>(Ulo::TransientSegment(1))};
  Edited edited{root};
};

}  // namespace

TEST(ExplicitEnvr, HasItsSegmentsNodesAndFolders) {
  Part part;
  EXPECT_FALSE(part->IsExplicitEnvrInited() || part->IsCEDataAvailable() || part->GetExplicitEnvrInstanceNode());
  part->InitializeConstructionFolder();
  EXPECT_FALSE(part->IsCEDataAvailable()) << "there is nothing to show";
  // After the undo the document has to report no environment again, and the next call must be able
  // to create it a second time.
  ExpectUndone(part, MakeEnvironment);
  EXPECT_FALSE(part->IsExplicitEnvrInited());
  EXPECT_TRUE(MakeEnvironment(part).IsOk());

  const UloRef<OYxCollector> collector = part->GetExplicitEnvrDataSegRoot();
  const UloRef<EVxInstanceNode> instance = part->GetExplicitEnvrInstanceNode();
  ASSERT_TRUE(collector && instance && part->GetOYDataSegDataAnalystRoot());
  EXPECT_EQ(Ulo::SegmentOf(collector), part->GetExplicitEnvrDataSeg());
  EXPECT_EQ(instance->GetOYRootNode(), part->GetExplicitEnvrSceneSegRoot());
  EXPECT_EQ(Ulo::SegmentOf(instance->GetMultiBodyNode()), part->GetExplicitEnvrSceneSeg());
  EXPECT_EQ(instance->GetMultiBodyNode()->GetCollector(), collector);
  const UloRef<KVxPartNode> partNode = part->GetRootPartNode();
  const auto visible = part->GetSceneRoot()->GetAttributeStack()->Find<EVxVisibilityAttr>();
  // Two attributes name the same instance by different paths. The one at the scene root reaches it
  // through the part node, while the one on the part node itself starts right below that node.
  EXPECT_EQ(visible->GetOccurrencePath(), TQxScenePath({partNode, instance}));
  EXPECT_EQ(partNode->GetAttributeStack()->Find<KVxPartDrawAttr>()->GetExceptionPaths(),
            (std::vector<TQxScenePath>{TQxScenePath({instance})}));

  const KVx::Entries top = KVx::Children(part, KVx::RootEntry(part));
  const auto folder = std::find(top.begin(), top.end(), Folder(part));
  ASSERT_NE(folder, top.end());
  EXPECT_EQ(*(folder + 1), KVx::FirstOf<KVxFolderEntry>(top)) << "in front of the origin";
  const KVx::Entries buckets = KVx::Children(part, *folder);
  ASSERT_EQ(buckets.size(), 1u);
  // Row i describes the expected entry i, so the table fixes the order of the groups as well as
  // their types. The numbers are ids of the messages that give the labels.
  const std::pair<const UloMetaType*, uint32_t> groups[] = {{EVxSolidEntry::Meta(), 0x604B307F},
                                                            {EVxSurfaceEntry::Meta(), 0x604B3080},
                                                            {EVxWireEntry::Meta(), 0x604B3081},
                                                            {EVxDiagEntry::Meta(), 0x604B307D}};
  const KVx::Entries entries = KVx::Children(part, buckets.front());
  ASSERT_EQ(entries.size(), std::size(groups));
  for (size_t i = 0; i < entries.size(); ++i) {
    EXPECT_EQ(entries[i]->GetMeta(), groups[i].first);
    EXPECT_EQ(UloRef<KVxEntryBase>(entries[i])->Label(), HWxUtil::LoadHWxMessage(groups[i].second));
    // The four groups share one collector as their subject and differ only in type and label.
    EXPECT_EQ(entries[i]->Subject(), UloRef<UloIDed>(collector));
  }
  EXPECT_EQ(collector->GetBrowserLabel(), HWxUtil::LoadHWxMessage(0x604B3083));
}

TEST(ExplicitEnvr, IsStoredWithItsBodies) {
  Part part;
  ASSERT_TRUE(MakeEnvironment(part).IsOk());
  ZOxBODY body;
  ASSERT_TRUE(zox::make_cuboid(1, 2, 3, body).IsOk());
  OYxRef added;
  ASSERT_TRUE(part->GetExplicitEnvrDataSegRoot()->AddGeometry(body, added).IsOk());
  const UloRef<LHxEntry> bucket = KVx::Children(part, Folder(part)).front();
  // The text is the label plus the number of bodies in the group, so the single cuboid gives "
  // (1)".
  EXPECT_EQ(KVx::Children(part, bucket).front()->Text({}), HWxUtil::LoadHWxMessage(0x604B307F) + L" (1)");
  ExpectStored(part);
  EXPECT_TRUE(part->IsExplicitEnvrInited() && part->IsCEDataAvailable());
  EXPECT_EQ(part->GetExplicitEnvrDataSegRoot()->GetNumAllSolids(), 1u);
  // The cuboid is centred on the origin, so its sides of 1, 2 and 3 reach 0.5, 1 and 1.5 to either
  // side.
  EXPECT_EQ(part->GetExplicitEnvrInstanceNode()->GetBoundingBox(), BBox({-0.5, -1, -1.5}, {0.5, 1, 1.5}));
  const GZxDocumentStates* states = KVx::DocumentStates();
  // Counted after the first environment has added its state, so that a second document adding it
  // again would be noticed.
  const size_t count = states->States().size();
  EXPECT_EQ(states->LastState()->GetName(), L"ExplicitEnvrData");
  Part other;
  EXPECT_TRUE(MakeEnvironment(other).IsOk());
  EXPECT_EQ(states->States().size(), count) << "all documents share them";
}

TEST(ExplicitEnvr, FoldersComeAndGoByThemselves) {
  Part part;
  // Deleting succeeds even when there is no environment yet.
  EXPECT_TRUE(part->DeleteExplicitEnvr());
  ASSERT_TRUE(MakeEnvironment(part).IsOk());
  const UloRef<YLxConstructionFolderEntry> folder = Folder(part);
  const size_t entries = part->GetBrowserSegment()->CountObjects();
  part->InitializeConstructionFolder();
  EXPECT_EQ(part->GetBrowserSegment()->CountObjects(), entries);
  EXPECT_TRUE(part->DeleteExplicitEnvr());
  // Six entries go: the folder, the one bucket below it and the four groups in the bucket.
  EXPECT_EQ(part->GetBrowserSegment()->CountObjects(), entries - 6);
  // Only the browser entries are deleted. The segments and the instance node remain, which is why
  // the folder alone can be made again below.
  EXPECT_TRUE(part->IsExplicitEnvrInited() && part->GetExplicitEnvrInstanceNode());
  EXPECT_FALSE(folder || part->IsCEDataAvailable());
  part->InitializeConstructionFolder();
  EXPECT_TRUE(part->IsCEDataAvailable());
}

TEST(ExplicitEnvr, OneThatWasMadeInPartIsCompleted) {
  // Each pass creates one of the two segments by hand, and the initialization has to supply the
  // other and connect them.
  for (const wchar_t* half : {L"OySceneSegment", L"OyDataSegment"}) {
    Part part;
    // Both names begin with "Oy", so the third letter tells them apart: S for the scene, D for the
    // data.
    UloSegmentType* type = half[2] == L'S' ? KVx::OySceneSegType() : KVx::OyDataSegType();
    ASSERT_TRUE(part->GetUloDb()->CreateSegment(half, type));
    EXPECT_TRUE(part->InitializeExplicitEnvr());
    EXPECT_TRUE(part->GetExplicitEnvrDataSegRoot() && part->GetExplicitEnvrSceneSegRoot());
    const UloRef<EVxInstanceNode> instance = part->GetExplicitEnvrInstanceNode();
    // A repeated call has to keep what is there: the same instance, and a scene segment of two
    // objects.
    EXPECT_TRUE(part->InitializeExplicitEnvr());
    EXPECT_EQ(part->GetExplicitEnvrInstanceNode(), instance);
    EXPECT_EQ(part->GetExplicitEnvrSceneSeg()->CountObjects(), 2u);
  }
}

TEST(ExplicitEnvr, IsShownInTheAssemblyInWhichThePartIsEdited) {
  Part part;
  Assembly assembly;
  GZxInPlaceEditor editor(&assembly, part);
  part->GetInPlaceEditServer()->Connect(&editor);
  const UloRef<TQxAttributeStack> stack = assembly.root->MakeAttributeStack();
  ASSERT_TRUE(part->InitializeExplicitEnvr());
  const auto visible = stack->Find<EVxVisibilityAttr>();
  ASSERT_TRUE(visible);
  // The attribute sits on the assembly's root, so its path leaves the root out: of {root,
  // occurrence} only the occurrence remains, followed by the instance.
  EXPECT_EQ(visible->GetOccurrencePath(),
            TQxScenePath({assembly.edited.occurrence, part->GetExplicitEnvrInstanceNode()}));
  EXPECT_TRUE(visible->IsTransient());
  // The editor and the assembly are destroyed before the part, so they are disconnected while they
  // still exist.
  part->GetInPlaceEditServer()->Connect(nullptr);
}
