/*
 * Checks the browser entries of mesh features and of the folder that holds them. The first three
 * tests put meshes below a visible folder node and read tooltips, display state and icons straight
 * from the entries, while filters, the print context and design views change around them. The last
 * two write the browser segment with older class revisions and open the part again. They look the
 * entry up by an object id noted beforehand, since the part is read anew in between.
 */
#include <cstring>

#include "EntryTestBase.h"
#include "browser/features/KVxMeshFeatureEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "others/ufr/UFRx.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "support/OlderForm.h"
#include "tq/TQxMeshNodes.h"
#include "ulo/UloDump.h"
#include "ulo/UloLoader.h"
#include "ulo/UloSegmentType.h"
#include "yl/YLxCommandCtx.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {
constexpr const wchar_t *kBrowser = L"KvBrowserSegment", *kCore = L"KvRVSegment";

// folderNode has to be declared before folder: members are initialised in this order, and folder
// is the entry asked for with that node. The constructor body runs after both.
struct Meshes : Entries {
  Meshes() { QNxBrowserUtil::MakeBrowserVisible(folderNode, nullptr, nullptr, QNxBrowserUtil::eAfter); }
  // Makes the node first, puts it below the folder and then has the manager find the entry that
  // belongs to it, so the entry returned already stands in the tree.
  UloRef<KVxMeshFeatureEntry> Add(uint32_t facets) const {
    const auto mesh = Make<QNxMeshFeature>(facets);
    folderNode->MakeChildBrowserVisible(mesh, L"Mesh");
    return UloRef<KVxMeshFeatureEntry>(Entry(manager->FindBrowserEntry(mesh)));
  }
  static uint32_t IconOf(const UloRef<KVxEntryBase>& entry, bool dimmed) {
    return KVxEntryIconMapper::GetIconIndex(entry->GetIconGuid(), dimmed);
  }

  UloRef<QNxMeshFolder> folderNode = Make<QNxMeshFolder>();
  Entry folder = Ask(folderNode);
};
}  // namespace

TEST_F(Meshes, TellHowManyFacetsTheyHave) {
  const UloRef<KVxMeshFeatureEntry> first = Add(3), second = Add(4);
  // A second folder without meshes goes below the first one, so the sum expected there remains 3 +
  // 4 = 7.
  Ask(Make<QNxMeshFolder>(), nullptr, folder);
  EXPECT_EQ(first->IconTooltip(anywhere), L"Facets: 3");
  EXPECT_EQ(folder->IconTooltip(anywhere), L"Facets: 7");
  EXPECT_TRUE(folder->CanRename(anywhere) && second->CanRename(anywhere));
}

TEST_F(Meshes, AreNotListedInADocumentForPrinting) {
  const UloRef<KVxMeshFeatureEntry> mesh = Add(1);
  EXPECT_TRUE(folder->ShouldDisplay(Below(root)) && mesh->ShouldDisplay(Below(folder)));
  // The joined conditions demand that both are shown before and that both are hidden now. The
  // filter is taken off again before the print context is asked for, so the second hiding cannot
  // come from the filter.
  part->GetDefaultArrangement()->SetFiltered(0x604B2BCB, true);
  EXPECT_FALSE(folder->ShouldDisplay(Below(root)) || mesh->ShouldDisplay(Below(folder)));
  part->GetDefaultArrangement()->SetFiltered(0x604B2BCB, false);
  part->Get3DPrintCtx(true);
  EXPECT_FALSE(folder->ShouldDisplay(Below(root)) || mesh->ShouldDisplay(Below(folder)));
}

TEST_F(Meshes, LookAsTheDesignViewOfTheirFolderSays) {
  const UloRef<KVxMeshFeatureEntry> mesh = Add(1);
  const UloRef<QNxMeshFeature> node = mesh->Node();
  EXPECT_EQ(mesh->Icon(anywhere), IconOf(mesh, false));
  // No design view has been activated yet, so the mesh's own flag decides and the icon is dimmed.
  node->SetVisible(false);
  EXPECT_EQ(mesh->Icon(anywhere), IconOf(mesh, true));
  const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  views->ActivateDesignView(views->CreateDesignView(L"a"));
  // The visibility is recorded for the folder node and not for the mesh. The mesh is still hidden
  // by its own flag, yet its icon becomes normal, because the active view's record for the folder
  // wins.
  YLxDVOccVisibilityModifier::Record(views->GetActiveDesignView(false), folderNode, true);
  EXPECT_EQ(mesh->Icon(anywhere), IconOf(mesh, false));
  folderNode->SetVisible(false);
  EXPECT_EQ(folder->Icon(anywhere), IconOf(folder, false));
  // An empty reference leaves no view active. The folder's own flag, switched off above, counts
  // again and the icon turns dimmed.
  views->ActivateDesignView({});
  EXPECT_EQ(folder->Icon(anywhere), IconOf(folder, true));
}

TEST_F(Meshes, OfOlderPartsAreMadeKnownToTheStoreOfBodies) {
  // A row pairs class revisions for the browser segment with a version for the core segment.
  // hasBodies tells whether the revision of the mesh bodies field must be the same after opening:
  // it changes with 295 and stays with 312.
  const struct {
    UloRevisions classes;
    uint32_t version;
    bool hasBodies;  // the store knew the meshes, but not how they are shown
  } cases[] = {
      {{{"KVxLinkedEntry", 1}, {"KVxMeshFeatureEntry", 0}, {"KVxMeshFolderEntry", 0}}, 295, false},
      {{{"KVxMeshFeatureEntry", 1}}, 295, false},
      {{{"KVxMeshFeatureEntry", 2}}, 312, true},
  };
  const auto fieldsOf = [](const XTxBodyManager& bodies) {
    std::vector<std::pair<std::wstring, std::wstring>> fields;
    bodies.Dump_Attributes(fields);
    return fields;
  };
  const UloRef<KVxMeshFeatureEntry> entry = Add(12);
  const uint32_t id = entry->GetObjectId(), mesh = entry->Node()->GetNodeId();
  // The scene nodes are nested as group, feature and body. The shape's corners (0, 0, 0) and (1,
  // 2, 3) are those of the box handed to AddMeshBody in the loop.
  const auto group = TQx::MakeChild<TQxMeshGroupNode>(part->GetSceneRoot(), folderNode);
  const auto node = TQxMeshFeatureNode::BuildSceneNode(group, entry->Node());
  const auto piece = TQxMeshBodyNode::BuildSceneNode(node, entry->Node()->CreateMeshBody());
  const UloRef<TQxDisplayListIndexedMesh> shape(Ulo::New<TQxDisplayListIndexedMesh>(node.Segment()));
  TQxDisplayListIndexedMesh::Mesh corners;
  corners.positions = {{0, 0, 0}, {1, 2, 3}};
  shape->SetMesh(corners);
  piece->Add(shape, -1);
  const uint32_t body = piece->GetMeshBody()->GetNodeId();
  entry->Node()->SetVisible(false);
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // The segment itself keeps its highest version, so what is older in the browser is just the
    // classes named in the row.
    const uint32_t browserVersion = part->GetBrowserSegment()->GetType()->HighestVersion();
    // Has to be read before the part is opened again, as it is compared with the revision found
    // afterwards.
    const HWxGUID told = UFRx::ComponentOf(part->GetUloDb())->Field(UFRxNotificationField::kMeshBodies).revision;
    OpenOlder(part, {{kBrowser, test.classes, browserVersion}, {kCore, {}, test.version}});
    const UloRef<KVxMeshFeatureEntry> read(part->GetBrowserSegment()->Find(id));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetFacetCount(), 12u);
    EXPECT_EQ(read->GetMeshFeatureId(), mesh);
    XTxBodyManager* bodies = XTxPartResultUtil::GetBodyManager(part->GetUloDb(), true);
    ASSERT_TRUE(bodies);
    EXPECT_TRUE(bodies->Flags() & XTxBodyManager::kMeshesAdded);
    const auto fields = fieldsOf(*bodies);
    // Tells the store once more what it should have learnt while the part was opened. The fields
    // were copied before these calls, so a difference means that something was missing.
    bodies->AddMeshBody(mesh, body, BBox(WrgPoint3d(0, 0, 0), WrgPoint3d(1, 2, 3)));
    bodies->SetMeshFeatureVisible(mesh, false);
    bodies->SetMeshFeatureSuppressed(mesh, false);
    EXPECT_EQ(fieldsOf(*bodies), fields) << "it knew all of this";
    EXPECT_EQ(UFRx::ComponentOf(bodies)->Field(UFRxNotificationField::kMeshBodies).revision == told, test.hasBodies);
    bodies->SetMeshFeatureVisible(mesh, true);  // for the next one to find out
  }
}

// The links that the first revision kept are counted in the file.
TEST_F(Meshes, AreLeftOutWhenTheirLinksAreDamaged) {
  // Writes the browser segment with one link per mesh entry, spoils the count of links in the
  // bytes, puts the segment into the closed file and opens the part again.
  const uint32_t id = Add(12)->GetObjectId();
  const UloSegment& browser = *part->GetBrowserSegment();
  const UloFile::Segment row{browser.GetName(), browser.TypeName(), browser.GetType()->HighestVersion()};
  UloOutline outline;
  std::vector<std::byte> bytes =
      UloLoader::SaveAs(*part->GetBrowserSegment(),
                        {{"KVxLinkedEntry", 1}, {"KVxMeshFeatureEntry", 0}, {"KVxMeshFolderEntry", 0}}, &outline);
  const auto entry = std::find_if(outline.objects.begin(), outline.objects.end(), [](const UloOutline::Object& object) {
    return object.type == KVxMeshFeatureEntry::Meta();
  });
  ASSERT_NE(entry, outline.objects.end());
  constexpr size_t oneLink = 12;
  uint32_t count;
  // The count and the one link stand directly before the entry's first field. With that field at
  // 100, the link starts at 88 and the count at 84. The check for 1 proves the place before it is
  // overwritten.
  std::byte* stored = bytes.data() + outline.fields[entry->firstField].from - oneLink - sizeof count;
  std::memcpy(&count, stored, sizeof count);
  ASSERT_EQ(count, 1u);
  // Claims 2147483647 links where one is stored, far more than the segment can hold.
  count = 0x7FFFFFFF;
  std::memcpy(stored, &count, sizeof count);
  UloLoader::Seal(bytes);
  part.Save();
  part.Close();
  ReplaceSegments(part, {{row, bytes}});
  part.Open();
  ASSERT_TRUE(part.Get());
  // The damaged entry is missing, but the part still opens and its browser keeps a root.
  EXPECT_FALSE(UloRef<KVxMeshFeatureEntry>(part->GetBrowserSegment()->Find(id)));
  EXPECT_TRUE(part->GetBrowserRoot());
}
