/*
 * Checks the conversion of geometry changes recorded on an assembly into a new part document
 * inserted in that assembly. A fake assembly module stands in for the real one: it hands the
 * converter the body being replaced, gives out instance numbers, and logs the inserted parts,
 * hidden bodies and styles. The fixture builds a block document, an assembly and its override data
 * in one segment, and Override() queues a change. A test then converts, and compares the log, the
 * reported results and what is left in the override data.
 */
#include "qn/part/QNxAssemblyOverrides.h"

#include <filesystem>
#include <set>

#include "gz/GZxDesignViewManager.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxUtil.h"
#include "others/ifx/IFxAssemblyUtil.h"
#include "others/ifx/IFxPartUtil.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "ulo/UloInterfaceOf.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/handles/UloKernelEntityWrapper.h"

namespace {
// An assembly module that keeps what it is told.
class Assemblies final : public UloStaticInterfaceOf<IFxAssemblyUtil> {
 public:
  Assemblies() : UloStaticInterfaceOf(HWxGuidForIFxAssemblyUtil()) {}
  bool GetInPlaceEditPath(GZxSceneDoc*, HWxHierPath&) override { return false; }
  bool GetOccurrencePath(GZxSceneDoc*, QNxPassiveOccPath&) override { return false; }
  // The part is pushed before its number is computed, so the first one gets 7 + 1 - 1 = 7 and the
  // next gets 8. Numbering goes on across assemblies, because the receiving assembly is ignored. A
  // refusal returns kNone and logs nothing.
  uint32_t InsertPart(GZxSceneDoc* part, GZxSceneDoc*, const UloRef<QNxComponent>&,
                      const UloRef<QNxAssembly>&) override {
    if (!accepts) return kNone;
    inserted.push_back(dynamic_cast<KVxPartDoc*>(part));
    return kFirst + static_cast<uint32_t>(inserted.size()) - 1;
  }
  // Gives the same body whatever assembly, number or path is asked for, so the tests tell replaced
  // bodies apart by path and assembly.
  UloRef<QNxBody> FindReplacedBody(const UloRef<QNxAssembly>&, uint32_t, const QNxPassiveOccPath&) override {
    return replaced;
  }
  // Keeps the path alone; a check on hidden therefore says which occurrence was hidden, not in
  // which assembly.
  void HideBody(const UloRef<QNxAssembly>&, const QNxPassiveOccPath& path, const UloRef<QNxBody>&) override {
    hidden.push_back(path);
  }
  void SetAppearance(GZxSceneDoc*, const QNxPassiveOccPath& path, const std::wstring& style,
                     const UloRef<QNxBody>&) override {
    looks.emplace_back(path, style);
  }

  static constexpr uint32_t kFirst = 7;
  bool accepts = true;
  std::vector<KVxPartDoc*> inserted;
  UloRef<QNxBody> replaced;
  std::vector<QNxPassiveOccPath> hidden;
  std::vector<std::pair<QNxPassiveOccPath, std::wstring>> looks;
};

struct AssemblyOverrides : testing::Test {
  // The block has to exist before GetBodies().front() is called, and the assembly before the
  // override data that refers to it.
  AssemblyOverrides() {
    HWxHost::Get().projectDir = folder.File("");
    document.Save();
    EXPECT_OK(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 1, 1)));
    module.replaced = document->GetPart()->GetBodies().front();
    assembly = Ulo::New<QNxAssembly>(document->GetRVSegment(), L"Assembly");
    data = Ulo::New<QNxAssemblyBaseFeatureOverrideData>(document->GetRVSegment(), assembly);
  }
  // Inserted parts are still open documents after a conversion, so they are closed here. A test
  // that closes one itself must take its pointer out of module.inserted first. The project folder
  // is reset because the host object is shared by the whole process.
  ~AssemblyOverrides() override {
    for (KVxPartDoc* made : module.inserted) {
      made->SetQuiet(true);
      SVxUtil::GetDocManager()->CloseDocument(made);
    }
    HWxHost::Get().projectDir.clear();
  }
  // Two halves of one body, at x = 10 in the assembly.
  void Override() { Override(data); }
  void Override(const UloRef<QNxAssemblyBaseFeatureOverrideData>& of) {
    UloSegment* segment = document->GetRVSegment();
    // The path {3} is where the replaced body sits, and comes back as replaced.path in the
    // results. The list {2, 5} matters to the wrapper numbers: both halves below carry 2.
    const UloRef<QNxBodyOverrider> overrider(
        Ulo::New<QNxBodyOverrider>(segment, QNxPassiveOccPath({3}), std::vector<uint32_t>{2, 5}));
    const UloRef<QNxAssemblyBaseFeatureOverride> changes(
        Ulo::New<QNxAssemblyBaseFeatureOverride>(segment, overrider, WrgMatrix3d::translation({10, 0, 0})));
    // The cuboids are centred on the given points, so they cover x from 9 to 11 and from 11 to 13.
    // They touch and join into one body of volume 8 + 8 = 16. The text of x serves as a distinct
    // key, which keeps two entries in the wrapper map.
    for (const double x : {10.0, 12.0}) {
      ZOxBODY half;
      EXPECT_OK(zox::make_cuboid(2, 2, 2, half, {x, 0, 0}));
      changes->SetEntityWrapper(std::to_wstring(x), Ulo::New<UloKernelEntityWrapper>(segment, 2u, half));
    }
    of->AddAssemblyBaseFeatureOverride(changes);
  }

  // Members are destroyed in reverse order, so the folder declared first outlives the module and
  // the document.
  TestFolder folder;
  Assemblies module;
  Part document;
  UloRef<QNxAssembly> assembly;
  UloRef<QNxAssemblyBaseFeatureOverrideData> data;
  // Bound before the constructor body runs, so the interface must be registered by then.
  IFxPartUtil& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  // Conversions append to this; a test that needs the outcome of its last call alone has to clear
  // it.
  IFxPartUtil::ReplacedBodies results;
};
}  // namespace

TEST_F(AssemblyOverrides, BecomeAPart) {
  // Without queued changes the call succeeds and makes no part, whereas a null assembly is an
  // error.
  EXPECT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  EXPECT_TRUE(module.inserted.empty()) << "nothing is changed";
  EXPECT_EQ(util.CreatePartFromAssemblyOverrides(nullptr, results).Code(), 0xE0380208);

  Override();
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  ASSERT_EQ(module.inserted.size(), 1u);
  EXPECT_EQ(std::filesystem::path(module.inserted[0]->GetPathName()).filename(), "part.vqe");
  const std::vector<UloRef<QNxBody>> bodies = module.inserted[0]->GetPart()->GetBodies();
  ExpectVolumes(module.inserted[0], {16});
  // The halves are centred at x = 11 in the assembly; taking off the translation of 10 leaves 1.
  EXPECT_NEAR(MeasuresOf(bodies.back()).centre.x, 1, 1e-6) << "in the part's own place";
  // A converted change is used up, so a second call would not convert it again.
  EXPECT_TRUE(data->GetAssemblyBaseFeatureOverride().empty());
  EXPECT_FALSE(data->IsRolledBack());

  ASSERT_EQ(results.replacements.size(), 1u);
  EXPECT_EQ(results.replacements[0].made.path, QNxPassiveOccPath({7}));
  EXPECT_EQ(results.replacements[0].replaced.path, QNxPassiveOccPath({3}));
  ASSERT_EQ(results.inAssembly.size(), 1u);
  util.HideReplacedBodies(results.inAssembly);
  EXPECT_EQ(module.hidden, std::vector{QNxPassiveOccPath({3})});
  // An empty list must be accepted.
  util.HideReplacedBodies({});
}

// The refusal comes when the part is to be inserted, after the change was read. The change must
// survive with both wrappers, and no replaced body may be reported.
TEST_F(AssemblyOverrides, StayWhenTheAssemblyRefusesThePart) {
  Override();
  module.accepts = false;
  EXPECT_EQ(util.CreatePartFromAssemblyOverrides(assembly, results).Code(), 0xE0380208);
  ASSERT_EQ(data->GetAssemblyBaseFeatureOverride().size(), 1u);
  EXPECT_EQ(data->GetAssemblyBaseFeatureOverride()[0]->GetEntityWrapperMap().size(), 2u);
  EXPECT_FALSE(data->IsRolledBack());
  EXPECT_TRUE(results.replaced.empty());
}

TEST_F(AssemblyOverrides, LookLikeWhatTheyReplace) {
  const UloRef<GZxDesignViewManager> views = document->GetDesignViewMgr();
  const UloRef<GZxDesignView> view = views->CreateDesignView(L"Mine");
  views->ActivateDesignView(view);
  UloRef<GZxDesignViewModifier> modifier;
  // The style is set in the active view, and the body is then hidden. The new part should take
  // over both, so its own path {7} appears in looks and in hidden without a call to
  // HideReplacedBodies.
  EXPECT_TRUE(YLxDesignViewUtil::SetBodyColor(document, module.replaced, L"Blue", view, modifier));
  EXPECT_OK(document->ProcessChangeRequest(new RQxShowHideRequest({module.replaced}, false)));
  Override();
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  const QNxPassiveOccPath made({Assemblies::kFirst});
  EXPECT_EQ(module.looks, (std::vector{std::pair(made, std::wstring(L"Blue"))})) << "as the design view shows it";
  EXPECT_EQ(module.hidden, std::vector{made});
}

TEST_F(AssemblyOverrides, IncludeThoseOfAssembliesInIt) {
  const UloRef<QNxAssembly> below(Ulo::New<QNxAssembly>(document->GetRVSegment(), L"Below"));
  const UloRef<QNxComponentDef> definition(Ulo::New<QNxComponentDef>(document->GetRVSegment(), below, nullptr));
  const uint32_t id = assembly->AddInstance(definition, {})->GetNodeId();
  const UloRef<QNxAssemblyBaseFeatureOverrideData> its(
      Ulo::New<QNxAssemblyBaseFeatureOverrideData>(document->GetRVSegment(), below));
  Override(its);
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  ASSERT_EQ(module.inserted.size(), 1u) << "the outer assembly changes nothing itself";
  ASSERT_EQ(results.replacements.size(), 1u);
  // The part is inserted in the inner assembly as 7, so seen from the outer one its path starts
  // with the instance's id.
  EXPECT_EQ(results.replacements[0].made.path, QNxPassiveOccPath({id, Assemblies::kFirst}));
  ASSERT_EQ(results.replaced.size(), 1u);
  EXPECT_EQ(results.replaced[0].path, QNxPassiveOccPath({id, 3}));
  // The same replaced body is listed once for the assembly that holds it, with path {3}, and once
  // for the outer assembly.
  ASSERT_EQ(results.inAssembly.size(), 2u);
  EXPECT_EQ(results.inAssembly[0].assembly, below);
  EXPECT_EQ(results.inAssembly[0].body.path, QNxPassiveOccPath({3}));
  EXPECT_EQ(results.inAssembly[1].assembly, assembly);

  // Both again: neither part may take the file of another one, also when none of them was saved yet.
  Override(its);
  Override();
  // A null entry among the changes must not stop the conversion.
  data->AddAssemblyBaseFeatureOverride(nullptr);
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  std::set<std::wstring> files;
  for (KVxPartDoc* made : module.inserted) files.insert(made->GetPathName());
  // One part from the first call and two from the second, none saved so far, so looking for
  // existing files on disk would not keep the names apart.
  EXPECT_EQ(files.size(), 3u);
  for (KVxPartDoc* made : module.inserted) EXPECT_OK(made->Save(made->GetPathName(), GZxSceneDoc::E_Save));

  // Cleared because the earlier calls filled it, and the check below expects a failed call to
  // leave it empty.
  results = {};
  Override(its);
  Override();
  module.accepts = false;
  EXPECT_EQ(util.CreatePartFromAssemblyOverrides(assembly, results).Line(), 985);
  EXPECT_TRUE(results.replaced.empty() && results.replacements.empty() && results.inAssembly.empty());
}

TEST_F(AssemblyOverrides, EndInAssembliesThatContainEachOther) {
  UloSegment* segment = document->GetRVSegment();
  const UloRef<QNxAssembly> below(Ulo::New<QNxAssembly>(segment, L"Below"));
  Override(UloRef<QNxAssemblyBaseFeatureOverrideData>(Ulo::New<QNxAssemblyBaseFeatureOverrideData>(segment, below)));
  const auto contain = [&](const UloRef<QNxAssembly>& outer, const UloRef<QNxAssembly>& inner) {
    outer->AddInstance(UloRef<QNxComponentDef>(Ulo::New<QNxComponentDef>(segment, inner, nullptr)), {});
  };
  // The inner assembly is reachable from the outer one and from itself, and leads back to the
  // outer one. The walk must end with an error, yet the one part already made stays inserted and
  // reported.
  contain(assembly, below);
  contain(below, assembly);
  contain(below, below);
  EXPECT_EQ(util.CreatePartFromAssemblyOverrides(assembly, results).Code(), 0xE0380208);
  EXPECT_EQ(module.inserted.size(), 1u) << "each is converted once";
  EXPECT_EQ(results.replacements.size(), 1u);
}

TEST_F(AssemblyOverrides, OfSeveralFeaturesStandSideBySide) {
  Override();
  Override();
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  ASSERT_EQ(module.inserted.size(), 1u);
  KVxPartDoc* made = module.inserted[0];
  // Both changes lie in the same place, but become two bodies of 16 in one part instead of being
  // merged. They replace the same body {3}, hence one replaced entry and two replacements.
  ExpectVolumes(made, {16, 16});
  EXPECT_EQ(results.replaced.size(), 1u) << "one body of the assembly";
  ASSERT_EQ(results.replacements.size(), 2u);
  EXPECT_NE(results.replacements[0].made.body, results.replacements[1].made.body);
  ASSERT_OK(made->Save(made->GetPathName(), GZxSceneDoc::E_Save));
  // The name is copied before closing, since made must not be used afterwards. The reopened
  // document takes its place in module.inserted, so that the destructor closes a live one.
  const std::wstring file = made->GetPathName();
  SVxUtil::GetDocManager()->CloseDocument(made);
  module.inserted = {dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(file))};
  ASSERT_TRUE(module.inserted[0]);
  ExpectVolumes(module.inserted[0], {16, 16});
  // A full update must give the same bodies as those read from the file.
  EXPECT_OK(module.inserted[0]->GetPart()->UpdateComponent(true, nullptr));
  ExpectVolumes(module.inserted[0], {16, 16});
}

TEST_F(AssemblyOverrides, OfSeveralAssembliesAreKeptApart) {
  Override();
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  const UloRef<QNxAssembly> other(Ulo::New<QNxAssembly>(document->GetRVSegment(), L"Other"));
  Override(UloRef<QNxAssemblyBaseFeatureOverrideData>(
      Ulo::New<QNxAssemblyBaseFeatureOverrideData>(document->GetRVSegment(), other)));
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(other, results));
  // Both calls share results, and both bodies have path {3}; the differing assembly keeps the
  // entries separate.
  ASSERT_EQ(results.inAssembly.size(), 2u);
  EXPECT_EQ(results.inAssembly[0].assembly, assembly);
  EXPECT_EQ(results.inAssembly[1].assembly, other);
}

TEST_F(AssemblyOverrides, KeepBodiesThatThePartDoesNotName) {
  Override();
  const auto changes = data->GetAssemblyBaseFeatureOverride()[0];
  // The number 9 is not in the overrider's list {2, 5}. The conversion must then fail and keep the
  // change with its three wrappers, the two halves and this block.
  changes->SetEntityWrapper(L"9", Ulo::New<UloKernelEntityWrapper>(document->GetRVSegment(), 9u, Block(1, 1, 1)));
  EXPECT_EQ(util.CreatePartFromAssemblyOverrides(assembly, results).Code(), 0xE0380208);
  ASSERT_EQ(data->GetAssemblyBaseFeatureOverride().size(), 1u);
  EXPECT_EQ(changes->GetEntityWrapperMap().size(), 3u);
}
