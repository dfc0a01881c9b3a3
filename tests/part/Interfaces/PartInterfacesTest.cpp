/*
 * Drives a part document through the interfaces it hands out by GUID, and through a second
 * interface set that belongs to no document and takes the document or node as an argument. A
 * typical test looks up an interface, changes the model with change requests, and compares the
 * interface's answers with what the document and its nodes report themselves. The tests share
 * nothing but the fixture, which brings a new part and two helpers. Where a test closes and
 * reopens the part, it looks the interfaces up again before going on.
 */
#include <gtest/gtest.h>

#include <set>

#include "Main/EditModes/SolidEditReq.h"
#include "Main/EditModes/SurfaceRepairReq.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/features/KVxFeatureEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "lh/YLxEntries.h"
#include "others/ev/EVxNodes.h"
#include "others/ifx/IFx3daUtils.h"
#include "others/ifx/IFxBody.h"
#include "others/ifx/IFxDirectFeature.h"
#include "others/ifx/IFxDocumentQueries.h"
#include "others/ifx/IFxExplicitEnvr.h"
#include "others/ifx/IFxFeatureUtils.h"
#include "others/ifx/IFxObjectNameKey.h"
#include "others/ifx/IFxPartDocUtil.h"
#include "others/ifx/IFxPartUtil.h"
#include "others/ifx/IFxSketch.h"
#include "others/ifx/IFxSurfaceRepairEnvr.h"
#include "others/ifx/IFxUpdate.h"
#include "others/oy/OYxCollector.h"
#include "others/wv/WVxDataAnalyst.h"
#include "others/xj/XJxBOM.h"
#include "others/xt/FFColorData.h"
#include "others/yr/YRx3DAnnotation.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/OWxObjectNameKey.h"
#include "qn/sketch/QNxCurves3.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "sheetmetal/FlatPattern.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "tq/KVxBodyNode.h"
#include "tq/KVxPartNode.h"
#include "tq/OWxPath.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloTransaction.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/DeleteData.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/select/TQxSelection.h"
#include "zo/cut/Sheets.h"
#include "zo/handles/UloKernelEntityContainer.h"
#include "zo/handles/XTxFeatureTag.h"

namespace {

// gtest builds a new fixture for each test, so features, representations and contexts made in one
// test do not reach the next.
struct PartInterfaces : testing::Test {
  // The result of the lookup is dereferenced at once, so the GUID has to be one that the
  // document's set contains, and the caller has to name the type that goes with it. The reference
  // belongs to the document that is open now; after Close and Open, call this again.
  template <class Interface>
  Interface& Get(const HWxGUID& guid) {
    return *GZx::InterfaceSet(part.Get())->Find<Interface>(guid);
  }
  // The request carries the new feature, so it is read from there after processing. The block goes
  // into the active part, which matters once a flat pattern exists. EXPECT is used because an
  // ASSERT returns without a value and would not compile in a function that returns one.
  UloRef<QNxFeature> MakeBlock() {
    const SmartPtr<RQxBaseCreateRequest> block = RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3);
    EXPECT_TRUE(part->ProcessChangeRequest(block).IsOk());
    return block->GetFeature();
  }

  Part part;
};

}  // namespace

// Checks the same list of GUIDs in three states of the document: new, reopened from its file, and
// with the flat pattern active. An interface that is only there in one of them is caught.
TEST_F(PartInterfaces, AreFoundByTheirGuids) {
  // The position in this array is the number printed on a failure, so a new entry in the middle
  // shifts the numbers of those after it.
  const HWxGUID guids[] = {
      HWxGuidForIFxSimpleSegments(),
      HWxGuidForIFxLevelsOfDetail(),
      HWxGuidForIFxDocument(),
      HWxGuidForIFxHospital(),
      HWxGuidForIFxPart(),
      HWxGuidForIFxUpdate(),
      HWxGuidForIFxBody(),
      HWxGuidForIFxMassProp(),
      HWxGuidForIFxProxyDocument(),
      HWxGuidForIFxSketch(),
      HWxGuidForIFxDeleteUtil(),
      HWxGuidForIFxQueryCompInterface(),
      HWxGuidForIFxManageCompInterface(),
      HWxGuidForIFxStyles(),
      HWxGuidForIFxExplicitEnvr(),
      HWxGuidForIFxUVaryUtil(),
      HWxGuidForIFxFlatPattern(),
      HWxGuidForIFxSelectionRoot(),
      HWxGuidForIFxDocSegment(),
      HWxGuidForIFxStandardUtil(),
      HWxGuidForIFxAnalysisUtil(),
      HWxGuidForIFxAnalysisKVUtil(),
      HWxGuidForIFxSceneAccessUtil(),
      HWxGuidForIFxClientFeature(),
      HWxGuidForIFxSurfaceRepairEnvr(),
      HWxGuidForIFxDirectFeature(),
      HWxGuidForIFxPartitionFeature(),
      HWxGuidForIFxDimensionUtil(),
      HWxGuidForIFxFeatureType(),
      HWxGuidForIFxPatternBrepCacheFactory(),
      HWxGuidForIFxRectPatternBrepCacheFactory(),
      HWxGuidForIFxPolarPatternBrepCacheFactory(),
      HWxGuidForIFxMirrorPatternBrepCacheFactory(),
      HWxGuidForIFxDerivedComponentBrepCacheFactory(),
      HWxGuidForIFxFeatureUtils(),
      HWxGuidForIFxObjectNameKey(),
      HWxGuidForIFxDocumentData(),
      HWxGuidForIFxBrowserUtil(),
      HWxGuidForIFxObjectStyleSupport(),
      HWxGuidForIFxStylesDocSupport(),
      HWxGuidForIFxBOM(),
      HWxGuidForIFxUFRxRoots(),
      HWxGuidForIFx3daUtils(),
      HWxGuidForIFxExtrudeCmd(),
      HWxGuidForIFxChamferCmd(),
      HWxGuidForIFxHoleCmd(),
      HWxGuidForIFxRevolveCmd(),
      HWxGuidForIFxFilletCmd(),
      HWxGuidForIFxSweepCmd(),
      HWxGuidForIFxPushFaceCmd(),
      HWxGuidForIFxFeature(),
      HWxGuidForIFxPatternCmd(),
      HWxGuidForIFxBendCmd(),
      HWxGuidForIFxBrowserCache(),
      HWxGuidForIFxClientGraphics(),
      HWxGuidForIFxMeshContext(),
  };
  // The set is fetched anew on each call, since the document is replaced between calls. A failing
  // ASSERT in here leaves only the lambda; the test itself goes on with the next state.
  const auto check = [&](const char* state) {
    IFxInterfaceSet* set = GZx::InterfaceSet(part.Get());
    for (const HWxGUID& guid : guids) {
      IFxInterface* found = set->Find(guid);
      ASSERT_TRUE(found) << state << ' ' << &guid - guids;
      // An interface has to lead back to where it came from: to the GUID it was asked for and to
      // the set that holds it. The loop variable is a reference into the array, so subtracting the
      // start of the array gives the index.
      EXPECT_EQ(found->VirtualGuid(), guid) << state << ' ' << &guid - guids;
      EXPECT_EQ(found->InterfaceSet(), set) << state << ' ' << &guid - guids;
    }
    EXPECT_FALSE(set->Find(HWxGuidForIFxExtractedFeature())) << "only a catalog feature has it";
  };
  check("new");
  part.Save();
  part.Close();
  part.Open();
  check("opened");
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  part->SwitchActiveRepresentation(flat->GetGUID());
  check("flat pattern");
  // Two documents must not share an interface object, or one would answer with the state of the
  // other.
  const Part other;
  for (const HWxGUID& guid : guids) {
    EXPECT_NE(GZx::InterfaceSet(other.Get())->Find(guid), GZx::InterfaceSet(part.Get())->Find(guid));
  }
}

// Follows the body queries from an empty part, through two separate bodies, to the bodies of a
// flat pattern.
TEST_F(PartInterfaces, AnswerTheBodies) {
  auto& bodies = Get<IFxBody>(HWxGuidForIFxBody());
  const uint32_t solid = QNxPart::kStoredSolidId;
  // With no feature there is no body to hand out, neither the solid one, nor one by an id that is
  // not in use, nor a flat one.
  EXPECT_FALSE(bodies.GetCurrentSolidBody() || bodies.GetCurrentBody(99) || bodies.GetFlatPatternSolidBody());
  EXPECT_TRUE(bodies.IsBodyEmpty({}, false));
  // The first block fills the stored solid body of the part, the second gets a body node of its
  // own. The lists below are expected in that order.
  MakeBlock();
  const UloRef<QNxBody> second = MakeBlock()->GetOutputBody();
  const ZOxBODY first = bodies.GetCurrentSolidBody();
  EXPECT_EQ(first, part->GetPart()->GetStoredSolidBody()->GetModelerBody());
  EXPECT_EQ(bodies.GetCurrentBody(second->GetNodeId()), second->GetModelerBody());
  EXPECT_EQ(bodies.GetEntityWrapper(solid)->BodyId(), solid);
  IFxBody::Bodies all, solids, loaded;
  bodies.GetCurrentBodies(all);
  bodies.GetSolidBodies(solids);
  bodies.GetSolidBodiesIfLoaded(loaded);
  // The extra parentheses keep the preprocessor from splitting the braced list at its comma.
  EXPECT_EQ(all, (IFxBody::Bodies{first, second->GetModelerBody()}));
  EXPECT_EQ(solids, all);
  EXPECT_EQ(loaded, all);
  IFxBody::Ids ids, shown;
  bodies.GetSolidBodyIds(ids);
  bodies.GetBodyNodeIds(shown);
  EXPECT_EQ(ids, (IFxBody::Ids{solid, second->GetNodeId()}));
  EXPECT_EQ(shown, ids);
  EXPECT_EQ(bodies.FindBodyNodeId(second->GetNodeId(), false), second->GetNodeId());
  // Zero stands for not found. Adding two unsigned results checks both in one line: the unknown id
  // gives 0, and so does the stored solid when the second argument is true, although
  // GetSolidBodyIds lists it.
  EXPECT_EQ(bodies.FindBodyNodeId(99999, false) + bodies.FindBodyNodeId(solid, true), 0u);

  IFxBody::Wrappers wrappers;
  bodies.GetPartBodyWrappers(part->GetPart(), wrappers);
  EXPECT_TRUE(std::ranges::count(wrappers, second->GetWrapper()));
  // The assignment empties the list and passes it on in the same expression. A body instead of a
  // part must add nothing, and neither must the T-spline query after it, so one check at the end
  // covers both calls.
  bodies.GetPartBodyWrappers(second, wrappers = {});
  bodies.GetTSplineInputBodyWrappers(part->GetPart(), wrappers);
  EXPECT_TRUE(wrappers.empty());
  // No expectation follows these calls; the test only needs them to return, for a body that has
  // become a surface as well as for null.
  second->SetType(OWx::eSurface);
  bodies.SyncBodyNode(second);
  bodies.SyncBodyNode(nullptr);

  AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const auto flat = bodies.GetFlatPatternContainer();
  // Puts a block into the flat pattern container under the given id. The body is read back from
  // the wrapper, so later comparisons are with the entity that the container really holds.
  const auto add = [&](uint32_t id) {
    UloRef<UloKernelEntityWrapper> wrapper(
        Ulo::New<UloKernelEntityWrapper>(bodies.GetFlatPatternBrepSegment(), id, Block(1, 1, 1)));
    flat->AddWrapper(wrapper);
    return ZOxBODY(wrapper->GetEntity());
  };
  const ZOxBODY sheet = add(5), hidden = add(6);
  // Id 5 stays unmarked and id 6 gets the visibility mark. With true as second argument a marked
  // body is left out, so 6 is found with false but not with true, while 5 is found with true. No
  // wrapper has id 7.
  zox::set_mark(hidden, zox::Mark::FlatPatternVisibility);
  EXPECT_EQ(bodies.GetFlatPatternBody(5, true), sheet);
  EXPECT_EQ(bodies.GetFlatPatternBody(6, false), hidden);
  EXPECT_FALSE(bodies.GetFlatPatternBody(6, true) || bodies.GetFlatPatternBody(7, false));
  EXPECT_EQ(bodies.GetFlatPatternSolidBody(), sheet);
  // The list still holds the two folded bodies from above, and the comparison should see only what
  // this call puts in.
  all.clear();
  bodies.GetFlatPatternBodiesIfLoaded(all);
  EXPECT_EQ(all, IFxBody::Bodies{sheet});
  EXPECT_EQ(bodies.GetFlatPatternFirstBodyNodeId(), 0u) << "nothing shows it";
}

// A body with a missing face no longer encloses a volume. It is still expected among the solids
// while it is the only body, and no longer once a block has joined it.
TEST_F(PartInterfaces, CountASolidThatLostItsFacesAsSolid) {
  const ZOxBODY whole = Block(4, 4, 4);
  zox::TopologyPtr left;
  // The point picks the top face: a block of height 4 that has a face at z = 2 reaches from -2 to
  // 2.
  ASSERT_OK(zox::FaceSheet(1, *whole.Topology(), FaceAt(whole, {0, 0, 2}).Index(), left));
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  ASSERT_TRUE(util.InitializeBaseBody(part, zox::make_body(left), QNxBase::g_guid, false, nullptr, false, false));
  ASSERT_OK(part->GetPart()->UpdateComponent(false, nullptr));
  auto& bodies = Get<IFxBody>(HWxGuidForIFxBody());
  const ZOxBODY open = part->GetPart()->GetStoredSolidBody()->GetModelerBody();
  // Without this stop, a missing body would compare equal to a missing answer in the next line,
  // and the test would pass with nothing in the part.
  ASSERT_TRUE(open);
  EXPECT_EQ(bodies.GetCurrentSolidBody(), open);
  IFxBody::Bodies solids;
  bodies.GetSolidBodies(solids);
  EXPECT_EQ(solids, IFxBody::Bodies{open});
  MakeBlock();
  // The count is one before and after the block is added, so the count alone proves little. The
  // comparison with the open body shows that the entry is a different one.
  solids.clear();
  bodies.GetSolidBodies(solids);
  EXPECT_EQ(solids.size(), 1u);
  EXPECT_NE(solids, IFxBody::Bodies{open}) << "only as long as there is no other";
}

// Segments and roots are asked for by plain numbers, so the test pins which number leads to which
// object and what the numbers outside the range give.
TEST_F(PartInterfaces, LeadToSegmentsAndRoots) {
  auto& segments = Get<IFxDocSegment>(HWxGuidForIFxDocSegment());
  // Each of the four kinds has to survive the way there and back, from number to segment to
  // number. The neighbours 0, 5 and 6 have no segment.
  for (uint32_t kind : {1, 2, 3, 4}) {
    ASSERT_TRUE(segments.GetSegment(kind));
    EXPECT_EQ(segments.GetSegmentKind(segments.GetSegment(kind)), kind);
  }
  for (uint32_t kind : {0, 5, 6}) EXPECT_FALSE(segments.GetSegment(kind));
  // A segment of the document that is not one of the four kinds gets the same answer as null, so
  // E_Other does not tell the two apart.
  EXPECT_EQ(segments.GetSegmentKind(part->GetPrimaryBREPSegment()), IFxDocSegment::E_Other);
  EXPECT_EQ(segments.GetSegmentKind(nullptr), IFxDocSegment::E_Other);

  auto& roots = Get<IFxUFRxRoots>(HWxGuidForIFxUFRxRoots());
  // The index in this array is the kind asked for. The empty references at both ends make kinds 0
  // and 6 part of the check: valid kinds run from 1 to 5.
  const UloRefBase expected[] = {{},
                                 part->GetRootPartNode(),
                                 part->GetBrowserRoot(),
                                 part->GetPrimaryPart(),
                                 part->GetBodyContainer(),
                                 part->GetBOM(),
                                 {}};
  for (uint32_t kind = 0; kind < std::size(expected); ++kind) EXPECT_EQ(roots.GetRoot(kind), expected[kind]) << kind;
}

// Two things make a part need an update here: a body changed behind its back, and an open solid
// edit. Update has to settle both.
TEST_F(PartInterfaces, BringThePartUpToDate) {
  auto& update = Get<IFxUpdate>(HWxGuidForIFxUpdate());
  EXPECT_FALSE(update.NeedsUpdate()) << "a new part";
  const UloRef<QNxFeature> block = MakeBlock();
  EXPECT_FALSE(update.NeedsUpdate());
  // The body is replaced directly in the state of the feature, not by a request, so nothing
  // recomputes the part by itself. It stays out of date until Update carries the change to the
  // stored solid body, whose volume is then 2 * 2 * 2 = 8.
  block->State<QNxBody>(0)->SetModelerBody(Block(2, 2, 2));
  EXPECT_TRUE(update.NeedsUpdate());
  EXPECT_TRUE(update.Update().IsOk());
  EXPECT_FALSE(update.NeedsUpdate());
  EXPECT_NEAR(MeasuresOf(part->GetPart()->GetStoredSolidBody()).volume, 8, 1e-9);

  ASSERT_TRUE(part->ProcessChangeRequest(new KVxSolidEditRequest(block)).IsOk());
  // The context has to be enabled first, or finding it disabled after Update would say nothing
  // about Update having ended the edit.
  ASSERT_TRUE(part->GetSolidEditCtx(false)->IsEnabled());
  EXPECT_TRUE(update.NeedsUpdate());
  EXPECT_TRUE(update.Update().IsOk());
  EXPECT_FALSE(part->GetSolidEditCtx(false)->IsEnabled());
  EXPECT_FALSE(update.NeedsUpdate());
}

// Direct features and partition features both own child features but are asked about through
// different interfaces. Each interface must deny the features of the other.
TEST_F(PartInterfaces, TellWhichFeaturesConsistOfOthers) {
  const UloRef<QNxFeature> first = MakeBlock(), second = MakeBlock();
  const UloRef<QNxPart> model = part->GetPart();
  const auto direct = QNx::Make<QNxDirectFeature>(model->GetFragment());
  model->MakeBrowserVisible(direct, nullptr, nullptr, QNxBrowserUtil::eAfter);
  for (const auto& child : {first, second}) direct->AddChild(child, 0);

  auto& directs = Get<IFxDirectFeature>(HWxGuidForIFxDirectFeature());
  auto& partitions = Get<IFxPartitionFeature>(HWxGuidForIFxPartitionFeature());
  std::vector<UloRef<QNxDirectFeature>> found;
  directs.GetDirectFeatures(model->GetFragment(), found);
  EXPECT_EQ(found, std::vector{direct});
  EXPECT_TRUE(directs.IsDirectFeature(direct));
  EXPECT_FALSE(directs.IsDirectFeature(first));
  EXPECT_FALSE(partitions.IsPartitionFeature(direct));
  // The two node sets count together: first is in one and second in the other, so all children are
  // covered. With the second set empty, one child is in neither and the answer turns to false.
  EXPECT_TRUE(directs.AreChildrenIn(direct, {first}, {second}));
  EXPECT_FALSE(directs.AreChildrenIn(direct, {first}, {}));
  EXPECT_TRUE(partitions.ChildrenInNodeSets(direct, {}, {})) << "of another kind";

  // The values of the partition are left as empty references, since these queries look only at its
  // children and its place in the browser. A null parent puts it at the top level.
  const auto partition = [&](const UloRef<QNxNode>& parent, const UloRef<QNxNode>& child) {
    const auto made = QNx::Make<QNxPartitionFeature>(
        model->GetFragment(), UloRef<QNxReal>(), UloRef<QNxBool>(), UloRef<QNxReal>(), UloRef<QNxReal>(),
        UloRef<QNxReal>(), UloRef<QNxReal>(), QNxPartitionFeature::Circles(), QNxPartitionFeature::Circles());
    model->MakeBrowserVisible(made, parent, nullptr, QNxBrowserUtil::eAfter);
    made->AddChild(child);
    return made;
  };
  // One partition goes into a folder, so the listing has to look below folders as well as at the
  // top level.
  const auto folder = QNx::Make<QNxBrowserFolder>(model->GetFragment());
  model->MakeBrowserVisible(folder, nullptr, nullptr, QNxBrowserUtil::eAfter);
  const auto outer = partition(nullptr, first), inner = partition(folder, second);
  // The list starts with the inner partition already in it. The expected result keeps that entry
  // in front, adds the outer one and does not repeat the inner, so the call appends only what is
  // not there yet.
  std::vector<UloRef<QNxPartitionFeature>> listed{inner};
  partitions.GetPartitionFeatures(model->GetFragment(), listed);
  EXPECT_EQ(listed, (std::vector{inner, outer}));
  EXPECT_TRUE(partitions.IsPartitionFeature(outer));
  EXPECT_FALSE(partitions.IsPartitionFeature(nullptr) || directs.IsDirectFeature(outer));
  EXPECT_TRUE(partitions.ChildrenInNodeSets(outer, {}, {first}));
  EXPECT_FALSE(partitions.ChildrenInNodeSets(outer, {second}, {}));
}

// This interface comes from the static set, so it gets the document, the database or a node with
// each call, and has to cope with null for them.
TEST_F(PartInterfaces, AnswerForEveryDocument) {
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartDocUtil>(HWxGuidForIFxPartDocUtil());
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const UloRef<QNxPart> folded = part->GetPrimaryPart();
  UloDatabase* database = part->GetUloDb();
  std::vector<UloRef<QNxPart>> parts;
  util.GetRepresentationParts(part, parts);
  // The folded part comes first and the flat one second. The same order serves as the part index
  // below, so index 0 is the folded part and 1 the flat one.
  ASSERT_EQ(parts, (std::vector{folded, flat->GetPart()}));
  for (uint32_t i = 0; i < 2; ++i) {
    EXPECT_EQ(util.GetPartIndexForObjectNameKey(database, parts[i]), i);
    EXPECT_EQ(util.GetPartFromObjectNameKeyIndex(database, i), parts[i]);
  }
  EXPECT_TRUE(util.SwitchActiveRepresentationToPart(part, flat->GetPart()));
  EXPECT_EQ(util.GetPart(part), flat->GetPart());
  EXPECT_EQ(util.GetPrimaryPart(part), folded);
  EXPECT_FALSE(util.SwitchActiveRepresentationToPart(part, nullptr));
  // No representation has this new GUID and the result is still true. A caller cannot take true as
  // proof that another representation is active now.
  EXPECT_TRUE(util.SwitchActiveRepresentation(part, HWxGUID::New())) << "it was asked to";
  // Going back to the folded part is needed for the block further down, which is made in whichever
  // part is active.
  EXPECT_TRUE(util.SwitchActiveRepresentationToPart(part, folded));
  EXPECT_TRUE(util.IsPartDocSubType(database));
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  // The question is about the folded part, yet the answer is yes: the subtype of the document
  // decides, not which representation the part belongs to.
  EXPECT_TRUE(util.IsFlatPatternObject(folded.Get()));
  EXPECT_FALSE(util.IsPartDocSubType(database));

  MakeBlock();
  const UloRef<QNxBody> body = folded->GetStoredSolidBody();
  EXPECT_EQ(util.GetBodyNodeId(folded, body->GetModelerBody()), body->GetNodeId());
  // This block was made on the spot and is in no part, so it has no node id and gives 0.
  EXPECT_EQ(util.GetBodyNodeId(folded, Block(1, 1, 1)), 0u);
  EXPECT_TRUE(util.IsPartEntry(dynamic_cast<KVxEntryBase*>(util.GetPrimaryPartEntry(part).Get())));

  // With null for the document, each query falls back to an empty answer or false. The density is
  // the exception: it is 1, not 0.
  HWxGUID other;
  EXPECT_FALSE(util.GetNonActiveRepGUID(nullptr, other));
  EXPECT_FALSE(util.SwitchActiveRepresentation(nullptr, other));
  EXPECT_EQ(util.GetRepresentationCount(nullptr), 0u);
  EXPECT_EQ(util.GetMaterialDensity(nullptr), 1);
  EXPECT_FALSE(util.GetPrimaryPartEntry(nullptr));
  EXPECT_FALSE(util.GetRootPartNode(nullptr));
  EXPECT_FALSE(util.IsFlatPatternObject(nullptr));
}

// Entries and features are filled as parallel lists, the entry at one index showing the feature at
// the same index.
TEST_F(PartInterfaces, FindTheEntriesOfFeaturesAndBodies) {
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  const UloRef<QNxFeature> first = MakeBlock(), second = MakeBlock();
  // The browser root is put in beforehand to see what a call does to a list in use: a refused call
  // leaves it alone, a successful one replaces the content.
  IFxPartUtil::Entries entries{part->GetBrowserRoot()}, bodies;
  UloRefVect features;
  EXPECT_FALSE(util.GetFeatureEntries(nullptr, entries, features));
  EXPECT_EQ(entries.size(), 1u);
  EXPECT_TRUE(util.GetFeatureEntries(part, entries, features));
  const UloRef<LHxEntry> one = part->GetEntryOf(first), other = part->GetEntryOf(second);
  // Each of the two features turns up twice, which makes four pairs.
  EXPECT_EQ(features, (UloRefVect{first, second, first, second}));
  EXPECT_EQ(entries, (IFxPartUtil::Entries{one, other, one, other})) << "below the bodies, and by themselves";
  util.GetBodyEntries(part, bodies);
  EXPECT_EQ(bodies.size(), 2u);

  const auto reference = KVxFeatureEntry::CreateReferenceFeatureEntry(UloRef<KVxFeatureEntry>(one));
  // Removing the children of the other feature must leave this entry alone. The reference turns
  // false once the entry it points to has been deleted, which is how the removal is seen after the
  // next call.
  EXPECT_TRUE(util.RemoveReferenceFeatureChildren(second));
  EXPECT_TRUE(reference);
  EXPECT_TRUE(util.RemoveReferenceFeatureChildren(first));
  EXPECT_FALSE(reference);
  // The stop node ends the list of features and is not a feature itself, so there is nothing to
  // remove and the answer is false.
  EXPECT_FALSE(util.RemoveReferenceFeatureChildren(part->GetPart()->GetStopNode()));
}

TEST_F(PartInterfaces, CollectWhatTheBrowserShows) {
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  const UloRef<QNxFeature> block = MakeBlock();
  const auto plane = QNx::Make<QNxPlane>(block->GetFragment(), WrgPlane());
  plane->MarkAsWorkPlane(true, nullptr);
  part->GetPart()->MakeBrowserVisible(plane, nullptr, nullptr, QNxBrowserUtil::eAfter);
  // This entry is a plain selection that points at nothing. It shows that a refused call does not
  // touch the list.
  IFxPartUtil::Selections selections{new HWxSelection};
  // The cast is to a reference and throws std::bad_cast for a selection of another type. Using
  // this therefore also checks that the plain selection from the start is gone.
  const auto picked = [&] {
    std::set<UloRefBase> objects;
    for (const auto& one : selections) objects.insert(dynamic_cast<TQxSelection&>(*one).GetPick().object);
    return objects;
  };
  EXPECT_FALSE(util.CollectFeatureSelections(nullptr, selections));
  EXPECT_EQ(selections.size(), 1u);
  EXPECT_TRUE(util.CollectFeatureSelections(part, selections));
  const auto features = picked();
  EXPECT_TRUE(features.contains(block) && features.contains(plane));
  EXPECT_FALSE(features.contains(part->GetBaseSketch()));
  EXPECT_TRUE(util.CollectSketchSelections(part, selections));
  // The whole set is compared, not just searched, so this also shows that the features collected
  // before have been replaced rather than added to.
  EXPECT_EQ(picked(), std::set<UloRefBase>{part->GetBaseSketch()});
  EXPECT_FALSE(util.CollectBodySelections(selections, nullptr));
  // Bodies are collected below a given path, here the browser root under the default arrangement.
  // Without a path the call is refused.
  const LHxAbsPath root(part->GetDefaultArrangement(), {part->GetBrowserRoot()});
  EXPECT_TRUE(util.CollectBodySelections(selections, &root));
  EXPECT_EQ(picked(), std::set<UloRefBase>{block->GetOutputBody()});

  EXPECT_TRUE(util.IsPartColorAsMaterial(part));
  part->SetRenderAsMaterial(false);
  EXPECT_FALSE(util.IsPartColorAsMaterial(part) || util.IsPartColorAsMaterial(nullptr));
  EXPECT_FALSE(util.GetPreselectedInstance(block) || util.GetPreselectedInstance({}));
}

// The interface makes requests and reads results out of them, so callers need not know the request
// classes. The order is to create, fill in if needed, process, and only then ask for the result.
TEST_F(PartInterfaces, HandOutRequests) {
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  const UloRef<QNxFeature> first = MakeBlock(), second = MakeBlock();
  const SmartPtr<GZxChangeRequest> draw = util.CreateNewSketch3dRequest(part->GetPart());
  ASSERT_OK(part->ProcessChangeRequest(draw));
  const UloRef<QNxSketch3d> sketch = util.GetNewSketch3d(draw.Get());
  ASSERT_TRUE(sketch);
  ASSERT_OK(part->ProcessChangeRequest(util.CreateAddSketchDataToBodyManagerRequest(part->GetPart(), sketch)));

  const SmartPtr<GZxChangeRequest> reorder = util.CreateBrowserReorderSurgeryRequest();
  // The first call hands in a request of another kind, which must be put up with and change
  // nothing. The second fills the real one, which moves the second feature in front of the first.
  util.SetBrowserReorderSurgeryData(draw.Get(), part->GetPart(), second, second, first, QNxBrowserUtil::eBefore);
  util.SetBrowserReorderSurgeryData(reorder.Get(), part->GetPart(), second, second, first, QNxBrowserUtil::eBefore);
  ASSERT_OK(part->ProcessChangeRequest(reorder));
  EXPECT_EQ(part->GetPart()->GetAllFeatures(), (std::vector{second, first}));
  EXPECT_FALSE(util.GetNewSketch3d(reorder.Get()) || util.GetNewSketch3d(nullptr));
  // A null argument comes to light as a failed result of processing, so that result has to be
  // checked even though asking for the request went through.
  EXPECT_FALSE(part->ProcessChangeRequest(util.CreateNewSketch3dRequest(nullptr)).IsOk());
  EXPECT_FALSE(part->ProcessChangeRequest(util.CreateUpdateActiveMatStyleRequest(nullptr)).IsOk());
}

// Includes the edges of two bodies in a 3D sketch and counts the curves that come out.
TEST_F(PartInterfaces, HandOutRequestsThatDrawEdges) {
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  // Replays recorded commands: a circle of radius 2 around (3, 0), a profile from it, and an
  // extrusion by 2 cm. That gives the cylinder, the source of the round edges.
  ASSERT_OK(Replay(
      part, {L"RQxCircByCtrReq | Center = DoubleVect 3 0 | Radius = Double 2 |; 10", L"NFxProfileCreateReq |; 11",
             LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)"}));
  const UloRef<QNxBody> cylinder = part->GetPart()->GetAllFeatures().back()->GetOutputBody();
  const SmartPtr<GZxChangeRequest> draw = util.CreateNewSketch3dRequest(part->GetPart());
  ASSERT_OK(part->ProcessChangeRequest(draw));
  const UloRef<QNxSketch3d> sketch = util.GetNewSketch3d(draw.Get());
  const std::vector<ZOxENTITY> all{cylinder->GetModelerBody(), MakeBlock()->GetOutputBody()->GetModelerBody()};
  ASSERT_OK(part->ProcessChangeRequest(util.CreateIncludeWireBodiesRequest(sketch, all, true)));
  size_t circles = 0, lines = 0;
  for (const UloRef<QNxGeometry3>& geometry : sketch->GetGeometries()) {
    // Converting a reference to another node type gives an empty one if the object is of a
    // different type. That skips the points here and sorts the curves into circles and lines
    // below.
    if (UloRef<QNxPoint3>(geometry)) continue;
    EXPECT_TRUE(geometry->IsGrounded());
    const UloRef<QNxArc3> circle(geometry);
    circles += circle && circle->IsCircle();
    lines += !!UloRef<QNxLine3>(geometry);
  }
  // The two circles are the rims of the cylinder and the twelve lines the edges of the block, so
  // each body contributes its own kind of curve and neither can stand in for the other.
  EXPECT_EQ(circles, 2u);
  EXPECT_EQ(lines, 12u);
  EXPECT_FALSE(part->ProcessChangeRequest(util.CreateIncludeWireBodiesRequest(nullptr, all, true)).IsOk());
  EXPECT_FALSE(part->ProcessChangeRequest(util.CreateIncludeWireBodiesRequest(sketch, {}, true)).IsOk());
}

// Covers both ways to say what to delete, a set of nodes and a DeleteData object. After the first
// request one feature has to be left, after the second none.
TEST_F(PartInterfaces, HandOutRequestsThatDelete) {
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  const UloRef<QNxFeature> first = MakeBlock(), second = MakeBlock();
  ASSERT_OK(part->ProcessChangeRequest(util.CreateDeleteRequest(QNxNodeSet{first}, true)));
  EXPECT_EQ(part->GetPart()->GetAllFeatures(), std::vector{second});
  const DeleteData data(QNxNodeSet{second});
  ASSERT_OK(part->ProcessChangeRequest(util.CreateDeleteRequest(&data, false)));
  EXPECT_TRUE(part->GetPart()->GetAllFeatures().empty());
  // The cast selects the overload that takes DeleteData, so it is the null case of that one that
  // is tested.
  EXPECT_FALSE(part->ProcessChangeRequest(util.CreateDeleteRequest(static_cast<DeleteData*>(nullptr), true)).IsOk());
}

// Requests for bodies accept an empty color and an empty texture, while the two others fail when
// they are given nothing to work on.
TEST_F(PartInterfaces, HandOutRequestsThatColor) {
  auto& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  const std::vector<UloRef<QNxBody>> bodies{MakeBlock()->GetOutputBody()};
  EXPECT_OK(part->ProcessChangeRequest(util.CreateBodyColorRequest(bodies, nullptr)));
  EXPECT_OK(part->ProcessChangeRequest(util.CreateBodyTextureRequest(bodies, {})));
  EXPECT_FALSE(part->ProcessChangeRequest(util.CreateFFColorChangeRequest(new FFColorData)).IsOk());
  EXPECT_FALSE(part->ProcessChangeRequest(util.CreateMeshColorChangeRequest({}, L"As Part")).IsOk());
}

// Goes through the state that the sketch and feature interfaces report about editing. The command
// context has to exist first, as the base sketch is being edited in it at the start.
TEST_F(PartInterfaces, TellWhatIsEditedAndShown) {
  auto& sketches = Get<IFxSketch>(HWxGuidForIFxSketch());
  auto& features = Get<IFxFeatureUtils>(HWxGuidForIFxFeatureUtils());
  const UloRef<QNxPart> model = part->GetPart();
  ASSERT_TRUE(part->GetCommandCtx(true)->IsEnabled());
  EXPECT_EQ(sketches.GetEditSketch(), part->GetBaseSketch());
  EXPECT_FALSE(sketches.GetEditSketch3d());
  EXPECT_TRUE(sketches.DetachEditSketch());
  EXPECT_FALSE(sketches.GetEditSketch());
  EXPECT_TRUE(sketches.DetachEditSketch()) << "none is edited";
  EXPECT_FALSE(sketches.IsConstraintOn3dSketch(part->GetBaseSketch()));
  EXPECT_TRUE(sketches.IsSketchFlagSet()) << "the first flag is off";
  // The flag is set on the context that CreateCommandCtx returns and then read through the
  // interface, so both have to mean the same context. IsSketchFlagSet answers the other way round
  // from its name: true while flag 0 is off, false once it is on.
  dynamic_cast<NFxCommandCtx&>(*sketches.CreateCommandCtx(nullptr)).flags[0] = true;
  EXPECT_TRUE(sketches.GetSketchCtxFlag1());
  EXPECT_FALSE(sketches.GetSketchCtxFlag2() || sketches.GetSketchCtxFlag3() || sketches.GetSketchCtxFlag4());
  EXPECT_FALSE(sketches.IsSketchFlagSet());
  EXPECT_FALSE(sketches.IsDerived3dCurve(nullptr));

  std::vector<UloRef<QNxPlanarSketch>> visible;
  features.GetVisibleSketches(visible);
  EXPECT_TRUE(visible.empty()) << "there is nothing in it";
  // A sketch without geometry does not count as visible; a single point is enough to have it
  // listed.
  Ulo::New<QNxPoint2>(part->GetRVSegment(), part->GetBaseSketch(), WrgPoint2d(1, 2));
  features.GetVisibleSketches(visible);
  EXPECT_EQ(visible, std::vector{part->GetBaseSketch()});

  EXPECT_EQ(features.GetFeatureCount(), 0u);
  const UloRef<QNxFeature> block = MakeBlock();
  EXPECT_EQ(features.GetFeatureCount(), 1u);
  EXPECT_EQ(features.GetFeatureByTag(model->GetFragment(), XTxFeatureTag(block->GetNodeId())), block);
  // Null is accepted and leaves the block as it was. Passing the block itself marks it as edited.
  features.ReinitCache(nullptr);
  EXPECT_FALSE(block->IsEdited());
  features.ReinitCache(block);
  EXPECT_TRUE(block->IsEdited());
  EXPECT_FALSE(features.IsTruncated(block) || features.IsSuppressed(block) || features.IsTruncated(nullptr));
}

// The data segment exists only after the environment has been initialized, and the calls for the
// multi-body node need the root of that segment.
TEST_F(PartInterfaces, LeadToTheConstructionEnvironment) {
  auto& environment = Get<IFxExplicitEnvr>(HWxGuidForIFxExplicitEnvr());
  EXPECT_FALSE(environment.IsExplicitEnvrInited() || environment.GetExplicitEnvrDataSeg());
  EXPECT_TRUE(environment.InitializeExplicitEnvr());
  EXPECT_TRUE(environment.IsExplicitEnvrInited());
  EXPECT_EQ(environment.GetExplicitEnvrDataSegRoot().Segment(), environment.GetExplicitEnvrDataSeg());
  EVxMultiBodyNode* node = nullptr;
  // The results depend on the order. The first call is refused, but the same call succeeds after a
  // terminate, so the node is already set up along with the environment and has to be taken down
  // before it can be set up again.
  EXPECT_FALSE(environment.InitializeMultiBodyNode(environment.GetExplicitEnvrDataSegRoot(), node));
  EXPECT_TRUE(environment.TerminateMultiBodyNode(environment.GetExplicitEnvrDataSegRoot(), node));
  EXPECT_TRUE(environment.InitializeMultiBodyNode(environment.GetExplicitEnvrDataSegRoot(), node));
  EXPECT_FALSE(environment.TerminateMultiBodyNode(nullptr, node));
}

TEST_F(PartInterfaces, LeadToThePartInTheScene) {
  OWxPath path;
  EXPECT_TRUE(Get<IFxSelectionRoot>(HWxGuidForIFxSelectionRoot()).GetSelectionRoot(path));
  EXPECT_EQ(path.GetType(), OWxPath::E_Scene);
  // The path has two steps, from the root of the scene to the root node of the part.
  EXPECT_EQ(path.GetReferences(), (UloRefVect{part->GetSceneRoot(), part->GetRootPartNode()}));

  auto& analysis = Get<IFxAnalysisKVUtil>(HWxGuidForIFxAnalysisKVUtil());
  EXPECT_FALSE(analysis.GetAnalysisStylesSwitch());
  analysis.SetAnalysisStylesSwitch(true);
  EXPECT_TRUE(analysis.GetAnalysisStylesSwitch());
}

// Tells apart the value in memory and the value in the file. It goes from 0 to 3, is saved, is
// undone to 0 in memory, and comes back as 3 when the file is read again.
TEST_F(PartInterfaces, KeepHowThePartIsListedWhereItIsUsed) {
  // Looks the interface up on each use, because the document is closed and opened on the way and a
  // kept reference would belong to the old one.
  const auto listed = [&]() -> IFxBOM& { return Get<IFxBOM>(HWxGuidForIFxBOM()); };
  EXPECT_EQ(listed().GetBOM(), part->GetBOM());
  EXPECT_EQ(listed().GetDefaultBOMStructure(), 0u);
  // The change has to be committed in a transaction for Undo to have a step to take back.
  UloTransaction transaction(L"structure");
  listed().SetDefaultBOMStructure(3);
  transaction.Commit();
  part.Save();
  // Undo comes after Save and nothing is saved afterwards, so the file keeps 3. Swapping the two
  // would store 0 and break the last check.
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(listed().GetDefaultBOMStructure(), 0u);
  part.Close();
  part.Open();
  EXPECT_EQ(listed().GetDefaultBOMStructure(), 3u);
}

TEST_F(PartInterfaces, FindTheRepresentationOfADesignView) {
  auto& util = Get<IFx3daUtils>(HWxGuidForIFx3daUtils());
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const UloRef<KVxPartRepresentation> folded = part->GetRepresentationManager()->GetPrimaryRepresentation();
  const auto ofFolded = folded->GetDesignViewMgr()->CreateDesignView(L"a");
  const auto ofFlat = flat->GetDesignViewMgr()->CreateDesignView(L"b");
  EXPECT_EQ(util.GetRepresentationIndex(part, ofFolded), 0u);
  EXPECT_EQ(util.GetRepresentationIndex(part, ofFlat), 1u);
  // Null for the view or the document gives 0, which is also the index of the folded
  // representation. The index alone does not say that a view was found.
  EXPECT_EQ(util.GetRepresentationIndex(part, nullptr), 0u);
  EXPECT_EQ(util.GetRepresentationIndex(nullptr, ofFlat), 0u);
  EXPECT_EQ(util.GetRepresentationPart(part, 1), flat->GetPart());
  // Two representations give the indices 0 and 1, so 2 is the first one past the end.
  EXPECT_FALSE(util.GetRepresentationPart(part, 2) || util.GetRepresentationPart(nullptr, 0));
}

// A key is a type and a text that stand for an object. It has to lead to the same object whichever
// representation is active, and still do so after the document has been reopened.
TEST_F(PartInterfaces, NameObjectsAndFindThemAgain) {
  const UloRef<QNxFeature> block = MakeBlock();
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  const UloRef<QNxPart> folded = part->GetPrimaryPart(), unfolded = flat->GetPart();
  const auto pattern = unfolded->FindAttribute<DYxFlatPatternPartAttribute>()->GetVQKFlatPatternConstraint();
  const UloRefVect named{folded, block, unfolded, unfolded->GetStopNode(), pattern->GetBrowserRep()};
  // A pointer, not a reference, because it is set again after the part has been reopened; the find
  // lambda captures it by reference and sees the new value.
  auto* names = &Get<IFxObjectNameKey>(HWxGuidForIFxObjectNameKey());
  std::vector<OWxObjectNameKey> keys(named.size());
  for (size_t i = 0; i < named.size(); ++i) EXPECT_TRUE(names->BuildObjectNameKey(named[i], keys[i])) << i;
  const auto find = [&](int type, const std::wstring& text) {
    return names->GetObjectByObjectNameKey(OWxObjectNameKey(type, text));
  };
  for (const UloRef<QNxPart>& shown : {folded, unfolded}) {
    part->SwitchActiveRepresentation(part->GetRepresentationManager()->GetRepresentation(shown)->GetGUID());
    for (size_t i = 0; i < named.size(); ++i) EXPECT_EQ(names->GetObjectByObjectNameKey(keys[i]), named[i]) << i;
    // A document key follows the active representation. So does the bare text "1", also under type
    // 7, while "1@" stays with the folded part whichever is active.
    EXPECT_EQ(find(OWxObjectNameKey::E_Document, part->GetUloDb()->GetGuid().Text()), shown);
    for (const int type : {int{OWxObjectNameKey::E_InPart}, 7}) EXPECT_EQ(find(type, L"1"), shown->GetStopNode());
    EXPECT_EQ(find(OWxObjectNameKey::E_InPart, L"1@"), folded->GetStopNode());
  }
  // Texts that must lead nowhere: empty, not a number, negative, a number not in use, a part that
  // does not exist after the @, and no number in front of it.
  for (const wchar_t* unknown : {L"", L"x", L"-1", L"99999", L"1@2", L"1@-1", L"@0"}) {
    EXPECT_FALSE(find(OWxObjectNameKey::E_InPart, unknown)) << unknown;
  }
  EXPECT_FALSE(find(OWxObjectNameKey::E_Document, L"x"));

  // Both calls are refused and must leave the key as it is, because keys[0] is still used after
  // reopening to find the primary part. Null counts as supported below, although no key can be
  // built for it.
  EXPECT_FALSE(names->BuildObjectNameKey(nullptr, keys[0]) || names->BuildObjectNameKey(part->GetBOM(), keys[0]));
  EXPECT_TRUE(names->SupportsObjectNameKey(nullptr) && names->SupportsObjectNameKey(block));
  EXPECT_FALSE(names->SupportsObjectNameKey(QNx::Make<YRx3DAnnotation>(folded->GetFragment())));

  // The number is kept instead of the reference, since the block is loaded anew with the document.
  // The keys are plain values and outlive the closing.
  const uint32_t id = block.Id();
  part.Save();
  part.Close();
  part.Open();
  names = &Get<IFxObjectNameKey>(HWxGuidForIFxObjectNameKey());
  EXPECT_EQ(names->GetObjectByObjectNameKey(keys[0]), part->GetPrimaryPart());
  EXPECT_EQ(names->GetObjectByObjectNameKey(keys[1]).Id(), id);
}

// Records a fault for an imported body and follows it through a repair. The same two calls are
// made without and with a repair running, and only the latter may change anything.
TEST_F(PartInterfaces, KeepTheFaultsOfRepairedBodies) {
  auto& repair = Get<IFxSurfaceRepairEnvr>(HWxGuidForIFxSurfaceRepairEnvr());
  // Only the part without features is reusable; one block is enough to change that, and null is
  // not reusable either.
  EXPECT_TRUE(repair.IsBodyReusable(part->GetPart()));
  const UloRef<QNxFeature> feature = MakeBlock();
  EXPECT_FALSE(repair.IsBodyReusable(part->GetPart()) || repair.IsBodyReusable(nullptr));
  const auto file = QNx::Make<QNxImportFileObjectCollector>(feature->GetFragment(), L"a.step");
  part->GetPart()->MakeBrowserVisible(file, nullptr, nullptr, QNxBrowserUtil::eAfter);
  // The feature has to be a child of the file object, which is where the analyst with the recorded
  // faults is attached.
  file->AddChild(feature);
  const UloRef<WVxDataAnalyst> analyst(Ulo::New<WVxDataAnalyst>(Ulo::SegmentOf(file), file));
  file->SetDataAnalyst(analyst);
  const UloRef<QNxBody> body = WVxDataAnalyst::BodyOf(feature);
  const UloRef<WVxErrorRecord> fault = analyst->AddError(body, 0);
  // The attribute call fills the three flags and has to come first in the condition, since the
  // flags are read after it. They start as false, so a body without the attribute counts as
  // unchecked.
  const auto isChecked = [&] {
    bool set = false, checked = false, sound = false;
    return zox::is_entity_WVE_quality_attrib_set(body->GetModelerBody(), set, checked, sound) && checked && sound;
  };

  repair.InvalidAnalystData(feature, {});
  repair.UpdateAnalystData(feature, {}, false);
  EXPECT_FALSE(repair.IsActive() || repair.GetSurfaceRepairCtx(false) || isChecked());
  EXPECT_EQ(analyst->TotalNumberOfActiveErrors(body), 1u) << "nothing is repaired";

  // Starting a repair on the file makes the calls take effect. The update then clears the fault,
  // which also deletes its record and empties the reference, and marks the body as checked and
  // sound. Invalidating takes that mark away again.
  ASSERT_TRUE(part->ProcessChangeRequest(new KVxSurfaceRepairRequest(file)).IsOk());
  EXPECT_TRUE(repair.IsActive());
  repair.UpdateAnalystData(feature, {}, false);
  EXPECT_EQ(analyst->TotalNumberOfActiveErrors(body), 0u);
  EXPECT_FALSE(fault);
  EXPECT_TRUE(isChecked());
  repair.InvalidAnalystData(feature, {});
  EXPECT_FALSE(isChecked());
}
