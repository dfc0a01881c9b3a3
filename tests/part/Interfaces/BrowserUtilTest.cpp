/*
 * Asks a part with two blocks what its browser entries are, which objects another part could
 * derive from it, and what body, mesh and flat pattern entries say of themselves. The fixture
 * finds the browser interface on the part, and the body and sheet metal interfaces on the set of
 * the whole process. A node has to be listed in the browser, or its entry asked for, before a test
 * can question that entry. The tests then change nodes, state flags or parents one step at a time
 * and ask again, so the order of the steps decides the answers.
 */
#include "browser/features/KVxMeshFeatureEntry.h"
#include "browser/geometry/KVxCGEntry.h"
#include "browser/geometry/KVxSketchEntry.h"
#include "browser/model/KVxPartDocEntry.h"
#include "browser/model/KVxViewRepEntry.h"
#include "others/ifx/IFxBodyEntry.h"
#include "others/ifx/IFxSheetMetalPartEntry.h"
#include "part/browser/BodyViewTest.h"
#include "qn/body/QNxMesh.h"
#include "qn/body/QNxMultiBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxCrossReference.h"
#include "sheetmetal/FlatPattern.h"
#include "support/Bodies.h"
#include "yl/browser/JUxIFxBrowserUtil.h"

namespace {

using Util = IFxBrowserUtil;

struct BrowserUtil : BodyView {
  BrowserUtil() {
    // Googletest's fatal assertions can't be used in a constructor, so a failure is only reported
    // here and the test body still runs.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(AddBlock(part).IsOk());
  }
  // Makes the node and puts it into the browser as well, which gives it the entry that the tests
  // then get from GetEntryOf.
  template <class Node, class... Args>
  UloRef<Node> List(const Args&... args) const {
    const auto node = Make<Node>(args...);
    QNxBrowserUtil::MakeBrowserVisible(node, nullptr, nullptr, QNxBrowserUtil::eAfter);
    return node;
  }
  // Fills a new collection on each call, so results from different moments can be compared. With
  // all false, hidden sketches used up by one feature and bodies used up by a later one are left
  // out.
  Util::Derivables Derivables(bool all) const {
    Util::Derivables objects;
    EXPECT_TRUE(util.GetDerivableObjects(objects, all, L""));
    return objects;
  }
  template <class Interface>
  static Interface& OfProcess(const HWxGUID& guid) {
    return *Ulo::StaticInterfaceSet()->Find<Interface>(guid);
  }

  // The base class is built before this initialiser runs, so part already exists when its
  // interface set is searched.
  Util& util = *GZx::InterfaceSet(part.Get())->Find<Util>(HWxGuidForIFxBrowserUtil());
};

}  // namespace

TEST_F(BrowserUtil, TellsTheKindsOfEntriesApart) {
  const UloTemplateMgr& templates = *UloTemplateMgr::Get();
  const auto pattern = List<QNxRectangularPattern>(templates.GetTemplate(QNxRectangularArray::g_guid), -2);
  // The numbers are the expected results. The folder of design views and a null entry both give 0,
  // while the child of that folder has a type of its own.
  const std::pair<UloRef<LHxEntry>, uint32_t> cases[] = {
      {part->GetEntryOf(pattern), 18},
      {EntryOf(Feature(0)), 4},
      {part->GetEntryOf(part->GetBaseSketch()), 5},
      {root, 11},
      {EntryOf(Body(0)), 16},
      {EntryOf(Body(0))->Parents().front(), 19},
      {Ask(Make<QNxBrowserFolder>()), 17},
      {root->FindViewRepFolderEntry()->Children(anywhere).front(), 31},
      {root->FindViewRepFolderEntry(), 0},
      {nullptr, 0},
  };
  // The class of the entry is printed on failure, since the number alone wouldn't tell which row
  // was wrong.
  for (const auto& [entry, type] : cases) EXPECT_EQ(util.GetBrowserEntryType(entry), type) << ClassOf(Entry(entry));
}

TEST_F(BrowserUtil, OffersSketchesThatNotOnlyAFeatureUses) {
  const auto sketch = List<QNxPlanarSketch>(Make<QNxTransform>());
  const UloRef<KVxSketchEntry> entry(part->GetEntryOf(sketch));
  const auto isOffered = [&](bool all) { return Derivables(all).sketches.Contains(sketch); };
  EXPECT_TRUE(isOffered(false));
  entry->SetStateFlag(KVxEntryBase::kInvisible);
  EXPECT_TRUE(isOffered(false)) << "no feature uses it";

  // Consuming takes two steps: the first marks the sketch as used by the feature, the second moves
  // its entry below that feature.
  sketch->SetConsumed(Feature(0), false);
  QNxFeatureUtil::ConsumeFeaturesInBrowser(Feature(0), QNxNodeSet{sketch}, nullptr);
  // Set again after the move, so that the checks below start from a hidden entry whatever the move
  // did to it.
  entry->SetStateFlag(KVxEntryBase::kInvisible);
  // Each field starts as the opposite of what the sketch query should give. The two queries for
  // other kinds must leave true, true, false alone, and the right one must turn all three round.
  Util::EntryState state{true, true, false};
  EXPECT_FALSE(util.GetSketch3dEntryState(sketch, state) || util.GetFeatureEntryState(sketch, state));
  EXPECT_TRUE(state.shared && state.visible && !state.underFeature) << "untouched";
  EXPECT_TRUE(util.GetSketchEntryState(sketch, state));
  EXPECT_TRUE(!state.shared && !state.visible && state.underFeature);
  EXPECT_FALSE(isOffered(false));
  EXPECT_TRUE(isOffered(true));
  // Sharing alone brings the sketch back with all false, although it is still consumed.
  entry->SetStateFlag(KVxSketchEntry::E_Shared);
  EXPECT_TRUE(isOffered(false));
}

TEST_F(BrowserUtil, OffersWorkFeaturesButNotTheOrigin) {
  const auto plane = List<QNxPlane>(WrgPlane(WrgPoint3d(), WrgVector3d::kZAxis));
  const auto axis = List<QNxLine3>(WrgLineSeg3d(WrgPoint3d(), WrgPoint3d(1, 0, 0)));
  const auto point = List<QNxPoint3>(WrgPoint3d(1, 2, 3));
  // The point is grounded after it was listed, so its entry is touched by hand before the objects
  // are collected.
  point->SetGrounded(true);
  UloRef<KVxCGEntry>(part->GetEntryOf(point))->Touch(manager.Get(), KVxEntryBase::E_All);
  const Util::Derivables objects = Derivables(true);
  // The lists are compared as a whole, so one plane, axis or point too many, such as one of the
  // origin, would fail here.
  EXPECT_EQ(objects.workPlanes.Nodes(), QNxNodes{plane});
  EXPECT_EQ(objects.workAxes.Nodes(), QNxNodes{axis});
  EXPECT_EQ(objects.workPoints.Nodes(), QNxNodes{point});

  const UloRef<LHxEntry> entry = part->GetEntryOf(plane);
  EXPECT_FALSE(util.HasValidCrossRefCache(entry) || util.HasValidCrossRefCache(root));
  // The cache hangs on the node as an attribute, but it is asked for through the entry. Without
  // the attribute the same entry has no valid cache.
  Ulo::New<QNxCrossReferenceAttr>(plane.Segment(), plane)->SetCache({L" (Frame:1)", {{0, {}, {L"Frame:1"}}}});
  EXPECT_TRUE(util.HasValidCrossRefCache(entry));
}

TEST_F(BrowserUtil, OffersBodiesByTheirKind) {
  ASSERT_TRUE(AddBlock(part).IsOk());
  // The three blocks are features 0 to 2, so this join is feature 3. It keeps body 0 and uses up
  // body 1.
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  Body(2)->SetType(OWx::eSurface);
  // The composite is offered only once it has a body in it, even when everything is asked for.
  const auto composite = Make<QNxMultiBody>(ZOxBODY(), OWx::eSolid, false, true, false);
  EXPECT_TRUE(Derivables(true).multiBodies.IsEmpty()) << "nothing is in it";
  composite->Add(Block(1, 1, 1));

  // Before the joining all three have a shape, though the second will be used up.
  ASSERT_TRUE(part->GetPart()->Rollback(Feature(3), true).IsOk());
  // Both are collected during the rollback, while body 1 still has its shape. So it is missing
  // from the first because of its later use, not because it is empty: one solid body against two.
  const Util::Derivables some = Derivables(false), all = Derivables(true);
  part->GetPart()->EndRollback();
  EXPECT_EQ(some.solidBodies.Nodes(), QNxNodes{Body(0)});
  EXPECT_EQ(all.solidBodies.Nodes(), (QNxNodes{Body(0), Body(1)}));
  // The surface body and the composite don't depend on the flag, as nothing uses them up.
  for (const Util::Derivables& objects : {some, all}) {
    EXPECT_EQ(objects.surfaceBodies.Nodes(), QNxNodes{Body(2)});
    EXPECT_EQ(objects.multiBodies.Nodes(), QNxNodes{composite});
  }
}

TEST_F(BrowserUtil, LeavesTheFlatPatternOut) {
  const UloRef<LHxEntry> designViews = root->FindViewRepFolderEntry();
  EXPECT_EQ(util.GetDesignViewFolderEntry(nullptr), designViews);
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  // Afterwards the browser has a new topmost entry, and root stands for the folded part below it.
  ASSERT_TRUE(part->DemotePartEntry());
  const UloRef<LHxEntry> top = part->GetBrowserRoot();
  auto& entries = OfProcess<IFxSheetMetalPartEntry>(HWxGuidForIFxSheetMetalPartEntry());
  EXPECT_FALSE(entries.HasRepresentationEntries(top.Get()));
  // The entry of the flat pattern is made below the new top. The folded part alone didn't count as
  // a representation there, so this second part entry makes the difference.
  const UloRef<KVxPartEntry> ofFlat(Ulo::New<KVxPartEntry>(Ulo::SegmentOf(root), top, flat->GetPart()));
  EXPECT_TRUE(entries.HasRepresentationEntries(top.Get()));
  EXPECT_FALSE(entries.HasRepresentationEntries(root.Get()) || entries.HasRepresentationEntries(nullptr));
  // Of the three part entries only the former root is the folded one.
  for (const UloRef<LHxEntry>& entry : {top, UloRef<LHxEntry>(root), UloRef<LHxEntry>(ofFlat)}) {
    EXPECT_EQ(entries.IsFoldedPartEntry(entry.Get()), entry == root);
    EXPECT_EQ(entries.IsFoldedRepresentationEntry(entry.Get()), entry == root);
  }

  const auto sketch = Make<QNxPlanarSketch>(Make<QNxTransform>());
  // Asks for the entry of the sketch below the flat pattern, which keeps the sketch out even when
  // all objects are wanted.
  Ask(sketch, nullptr, ofFlat);
  EXPECT_FALSE(Derivables(true).sketches.Contains(sketch));
  // Null means the folded part, also with a flat pattern present. The flat pattern's own part has
  // no such folder.
  EXPECT_EQ(util.GetDesignViewFolderEntry(nullptr), designViews);
  EXPECT_FALSE(util.GetDesignViewFolderEntry(flat->GetPart()));
}

TEST_F(BrowserUtil, GivesAFeatureItsUsualIconBack) {
  const UloRef<KVxFeatureEntry> entry = EntryOf(Feature(0));
  const HWxGUID usual = entry->GetIconGuid();
  // The ID of a class serves as an icon that is surely not the usual one.
  entry->SetIconGuid(KVxFeatureEntry::Meta()->GetID());
  entry->RefreshIcon();
  // Cleared so that the last check sees a change made by the reset itself. The call with null
  // comes first and has to be harmless.
  entry->ClearModified();
  util.ResetFeatureEntryIcon(nullptr);
  util.ResetFeatureEntryIcon(Feature(0));
  EXPECT_EQ(entry->GetIconGuid(), usual);
  EXPECT_TRUE(entry->IsModified()) << "is to be drawn again";
}

TEST_F(BrowserUtil, TellsWhatEntriesOfBodiesAndMeshesShow) {
  auto& bodies = OfProcess<IFxBodyEntry>(HWxGuidForIFxBodyEntry());
  EXPECT_FALSE(bodies.HasMeshFeatureEntries(root));
  EXPECT_FALSE(bodies.HasMeshFeatureEntries(nullptr));
  // An empty mesh folder doesn't count. The answer changes when a mesh is listed below it.
  const auto meshFolder = List<QNxMeshFolder>();
  EXPECT_FALSE(bodies.HasMeshFeatureEntries(root));
  const auto mesh = Make<QNxMeshFeature>(12u);
  meshFolder->MakeChildBrowserVisible(mesh, L"Mesh");
  EXPECT_TRUE(bodies.HasMeshFeatureEntries(root));

  Body(1)->SetType(OWx::eSurface);
  const UloRef<KVxBodyEntry> solid = EntryOf(Body(0)), surface = EntryOf(Body(1));
  surface->Touch(manager.Get(), KVxEntryBase::E_State);
  // Only the solid body gets this flag, and only the surface is expected to lack a check mark.
  solid->SetStateFlag(KVxBodyEntry::E_GoodBody);
  // Single bits, so that one row can expect several answers: the surface has 1 + 2 + 4 = 7, the
  // folder of surfaces 8 + 16 = 24.
  enum : uint32_t { kBody = 1, kSurface = 2, kUnchecked = 4, kFolder = 8, kSurfaces = 16, kMesh = 32, kMeshes = 64 };
  const struct {
    UloRef<LHxEntry> entry;
    uint32_t is, body;
    // An entry without a mesh gives -1, whereas one without a body gives 0.
    int32_t mesh;
  } cases[] = {
      {solid, kBody, Body(0)->GetNodeId(), -1},
      {surface, kBody | kSurface | kUnchecked, Body(1)->GetNodeId(), -1},
      {solid->Parents().front(), kFolder, 0, -1},
      {surface->Parents().front(), kFolder | kSurfaces, 0, -1},
      {part->GetEntryOf(mesh), kMesh, 0, static_cast<int32_t>(mesh->GetNodeId())},
      {part->GetEntryOf(meshFolder), kMeshes, 0, -1},
      {root, 0, 0, -1},
      {nullptr, 0, 0, -1},
  };
  for (const auto& test : cases) {
    // The row number comes from the address of test, which works because the loop takes the rows
    // by reference.
    SCOPED_TRACE(&test - cases);
    const LHxEntry* entry = test.entry.Get();
    EXPECT_EQ(bodies.IsBodyEntry(entry), (test.is & kBody) != 0);
    EXPECT_EQ(bodies.IsSurfaceBodyEntry(entry), (test.is & kSurface) != 0);
    EXPECT_EQ(bodies.HasNoCheckMark(entry), (test.is & kUnchecked) != 0);
    EXPECT_EQ(bodies.IsBodyFolderEntry(entry), (test.is & kFolder) != 0);
    EXPECT_EQ(bodies.IsSurfaceBodyFolder(entry), (test.is & kSurfaces) != 0);
    EXPECT_EQ(bodies.IsMeshFeatureEntry(entry), (test.is & kMesh) != 0);
    EXPECT_EQ(bodies.IsMeshFolderEntry(entry), (test.is & kMeshes) != 0);
    EXPECT_EQ(bodies.GetBodyId(entry), test.body);
    EXPECT_EQ(bodies.GetMeshFeatureId(entry), test.mesh);
  }
}
