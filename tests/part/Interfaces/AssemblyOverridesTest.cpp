#include "qn/part/QNxAssemblyOverrides.h"

#include <filesystem>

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
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/UloKernelEntityWrapper.h"

namespace {
// An assembly module that keeps what it is told.
class Assemblies final : public UloStaticInterfaceOf<IFxAssemblyUtil> {
 public:
  Assemblies() : UloStaticInterfaceOf(HWxGuidForIFxAssemblyUtil()) {}
  bool GetInPlaceEditPath(GZxSceneDoc*, HWxHierPath&) override { return false; }
  bool GetOccurrencePath(GZxSceneDoc*, QNxPassiveOccPath&) override { return false; }
  uint32_t InsertPart(GZxSceneDoc* part, GZxSceneDoc*, const UloRef<QNxComponent>&,
                      const UloRef<QNxAssembly>&) override {
    if (!accepts) return kNone;
    inserted = dynamic_cast<KVxPartDoc*>(part);
    return 7;
  }
  UloRef<QNxBody> FindReplacedBody(const UloRef<QNxAssembly>&, uint32_t, const QNxPassiveOccPath&) override {
    return replaced;
  }
  void HideBody(const UloRef<QNxAssembly>&, const QNxPassiveOccPath& path, const UloRef<QNxBody>&) override {
    hidden.push_back(path);
  }

  bool accepts = true;
  KVxPartDoc* inserted = nullptr;
  UloRef<QNxBody> replaced;
  std::vector<QNxPassiveOccPath> hidden;
};

struct AssemblyOverrides : testing::Test {
  AssemblyOverrides() {
    HWxHost::Get().projectDir = folder.File("");
    document.Save();
    EXPECT_OK(document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), 1, 1, 1)));
    module.replaced = document->GetPart()->GetBodies().front();
    assembly = Ulo::New<QNxAssembly>(document->GetRVSegment(), L"Assembly");
    data = Ulo::New<QNxAssemblyBaseFeatureOverrideData>(document->GetRVSegment(), assembly);
  }
  ~AssemblyOverrides() override {
    if (module.inserted) {
      module.inserted->SetQuiet(true);
      SVxUtil::GetDocManager()->CloseDocument(module.inserted);
    }
    HWxHost::Get().projectDir.clear();
  }
  // Two halves of one body, at x = 10 in the assembly.
  void Override() {
    UloSegment* segment = document->GetRVSegment();
    const UloRef<QNxBodyOverrider> overrider(
        Ulo::New<QNxBodyOverrider>(segment, QNxPassiveOccPath({3}), std::vector<uint32_t>{2, 5}));
    const UloRef<QNxAssemblyBaseFeatureOverride> changes(
        Ulo::New<QNxAssemblyBaseFeatureOverride>(segment, overrider, WrgMatrix3d::translation({10, 0, 0})));
    for (const double x : {10.0, 12.0}) {
      ZOxBODY half;
      EXPECT_OK(zox::make_cuboid(2, 2, 2, half, {x, 0, 0}));
      changes->SetEntityWrapper(std::to_wstring(x), Ulo::New<UloKernelEntityWrapper>(segment, 2u, half));
    }
    data->AddAssemblyBaseFeatureOverride(changes);
  }

  TestFolder folder;
  Assemblies module;
  Part document;
  UloRef<QNxAssembly> assembly;
  UloRef<QNxAssemblyBaseFeatureOverrideData> data;
  IFxPartUtil& util = *Ulo::StaticInterfaceSet()->Find<IFxPartUtil>(HWxGuidForIFxPartUtil());
  IFxPartUtil::ReplacedBodies results;
};
}  // namespace

TEST_F(AssemblyOverrides, BecomeAPart) {
  EXPECT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  EXPECT_FALSE(module.inserted) << "nothing is changed";
  EXPECT_EQ(util.CreatePartFromAssemblyOverrides(nullptr, results).Code(), 0xE0380208);

  Override();
  ASSERT_OK(util.CreatePartFromAssemblyOverrides(assembly, results));
  ASSERT_TRUE(module.inserted);
  EXPECT_EQ(std::filesystem::path(module.inserted->GetPathName()).filename(), "part.vqe");
  const std::vector<UloRef<QNxBody>> bodies = module.inserted->GetPart()->GetBodies();
  ExpectVolumes(module.inserted, {16});
  EXPECT_NEAR(MeasuresOf(bodies.back()).centre.x, 1, 1e-6) << "in the part's own place";
  EXPECT_TRUE(data->GetAssemblyBaseFeatureOverride().empty());
  EXPECT_FALSE(data->IsRolledBack());

  ASSERT_EQ(results.replacements.size(), 1u);
  EXPECT_EQ(results.replacements[0].made.path, QNxPassiveOccPath({7}));
  EXPECT_EQ(results.replacements[0].replaced.path, QNxPassiveOccPath({3}));
  ASSERT_EQ(results.inAssembly.size(), 1u);
  util.HideReplacedBodies(results.inAssembly);
  EXPECT_EQ(module.hidden, std::vector{QNxPassiveOccPath({3})});
  util.HideReplacedBodies({});
}

TEST_F(AssemblyOverrides, StayWhenTheAssemblyRefusesThePart) {
  Override();
  module.accepts = false;
  EXPECT_EQ(util.CreatePartFromAssemblyOverrides(assembly, results).Code(), 0xE0380208);
  ASSERT_EQ(data->GetAssemblyBaseFeatureOverride().size(), 1u);
  EXPECT_EQ(data->GetAssemblyBaseFeatureOverride()[0]->GetEntityWrapperMap().size(), 2u);
  EXPECT_FALSE(data->IsRolledBack());
  EXPECT_TRUE(results.replaced.empty());
}
