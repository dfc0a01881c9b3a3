/*
 * Checks how feature tags are turned into type numbers, features, the component that holds them,
 * and the tear-offs that describe derived parts and patterns. A tag is a list of levels: the first
 * names a feature of the part at hand, a further one a feature inside the part it derives from.
 * The fixture replays an extrusion and a pattern of it into a fresh part, whose document supplies
 * most of the interfaces under test. Failed lookups are tested next to those that work.
 */
#include "others/ifx/IFxFeatureType.h"

#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "others/ifx/IFxBrepCacheFactories.h"
#include "others/ifx/IFxChamferDetectorUtil.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "ulo/IFxInterfaceSet.h"
#include "zo/handles/XTxFeatureTag.h"

namespace {
// A block, and two rows of three of it.
struct FeatureTypes : testing::Test {
  FeatureTypes() {
    // The replay runs in order, since the extrusion needs the profile and the pattern needs the
    // extrusion made before it. Gtest's fatal assertions can't be used in a constructor, hence
    // EXPECT.
    EXPECT_OK(Replay(
        part, {LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)", LR"(NFxProfileCreateReq |; 11)",
               LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)",
               LR"(Create Rectangular Pattern | Features = UloRefVect 13.1 | Origin Direction = String "X Axis" | )"
               LR"(Count = String "3" | Spacing = String "5 cm" | Origin Second Direction = String "Y Axis" | )"
               LR"(Second Count = String "2" | Second Spacing = String "6 cm" |; 13)"}));
    // Relies on the extrusion being first in the feature list and the pattern last.
    block = part->GetPart()->GetAllFeatures().front();
    pattern = UloRef<QNxPattern>(part->GetPart()->GetAllFeatures().back());
  }
  template <class Interface>
  Interface& Get(const HWxGUID& guid) {
    return *GZx::InterfaceSet(part.Get())->Find<Interface>(guid);
  }
  static XTxFeatureTag TagOf(const UloRef<QNxNode>& node) { return XTxFeatureTag(node->GetNodeId()); }

  IFxFeatExtLibUtil& kinds = *Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil());
  Part part;
  UloRef<QNxFeature> block;
  UloRef<QNxPattern> pattern;
};
}  // namespace

TEST_F(FeatureTypes, TellWhatTagsStandFor) {
  auto& types = Get<IFxFeatureType>(HWxGuidForIFxFeatureType());
  std::vector<uint16_t> found;
  EXPECT_TRUE(types.GetFeatureTypes(TagOf(pattern), found));
  EXPECT_EQ(found, std::vector{kinds.TypeNumber(L"Rectangular Pattern")});
  // The list still holds the pattern's number from the call before; a failed lookup has to empty
  // it.
  EXPECT_FALSE(types.GetFeatureTypes(XTxFeatureTag(99999), found));
  EXPECT_TRUE(found.empty());
  EXPECT_EQ(types.GetFeatureFromTag(TagOf(block), kinds.AnyType()), block);
  EXPECT_EQ(types.GetFeatureFromTag(TagOf(block), kinds.TypeNumberOf(block)), block);
  // The type works as a filter: the tag of an extrusion gives nothing when a pattern is wanted.
  EXPECT_FALSE(types.GetFeatureFromTag(TagOf(block), kinds.TypeNumberOf(pattern)));
  EXPECT_FALSE(types.GetBrepFeature({}) || types.GetBrepFeature(TagOf(part->GetPart()->GetStopNode())));
  EXPECT_TRUE(types.IsSameFeatureTag({}, {}));
  XTxFeatureTag piece = TagOf(block);
  // The same node id is not enough for equal tags, a different sub in the level parts them.
  piece.levels[0].sub = 1;
  EXPECT_FALSE(types.IsSameFeatureTag(TagOf(block), piece));

  UloRef<QNxComponent> holder;
  XTxFeatureTag inside;
  // A one-level tag resolves to the part itself without a look at whether the feature exists, so
  // 99999 comes back unchanged.
  EXPECT_TRUE(types.ResolveFeatureTag(part->GetPart(), XTxFeatureTag(99999), holder, inside));
  EXPECT_EQ(holder, part->GetPart());
  EXPECT_EQ(inside, XTxFeatureTag(99999));
  EXPECT_FALSE(types.ResolveFeatureTag(nullptr, {}, holder, inside));
}

TEST_F(FeatureTypes, FollowTagsIntoDerivedParts) {
  Part user;
  const UloRef<QNxFragment> fragment = user->GetPart()->GetFragment();
  const UloRef<QNxComponentDef> definition(
      Ulo::New<QNxComponentDef>(user->GetRVSegment(), UloRef<QNxComponent>(part->GetPart()), nullptr));
  // Takes x to 6 - 2x and doubles y and z. The determinant is -8, so the scale is 2 with a
  // mirroring, and the plane that stays put solves x = 6 - 2x, which is x = 2.
  const auto mirror = QNx::Make<QNxTransform>(fragment, WrgMatrix3d({6, 0, 0}, {-2, 0, 0}, {0, 2, 0}, {0, 0, 2}));
  const auto copier = QNx::Make<QNxDerivedPartCopier>(fragment, definition, mirror);
  const auto derived =
      QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxBodyInitializer::g_guid), -2);
  derived->DependOn(copier);

  auto* set = GZx::InterfaceSet(user.Get());
  auto& types = *set->Find<IFxFeatureType>(HWxGuidForIFxFeatureType());
  XTxFeatureTag tag = TagOf(derived), inside;
  // Two levels now: the derived feature in user, then the pattern in part. Resolving takes off the
  // first and leaves the pattern's own tag for the part that holds it.
  tag.levels.push_back(TagOf(pattern).levels[0]);
  UloRef<QNxComponent> holder;
  EXPECT_TRUE(types.ResolveFeatureTag(user->GetPart(), tag, holder, inside));
  EXPECT_EQ(holder, part->GetPart());
  EXPECT_EQ(inside, TagOf(pattern));
  std::vector<uint16_t> found;
  EXPECT_TRUE(types.GetFeatureTypes(tag, found));
  // One number for each level, outermost first.
  EXPECT_EQ(found, (std::vector{kinds.TypeNumber(L"Derived Part"), kinds.TypeNumberOf(pattern)}));

  auto& factory = *set->Find<IFxBrepCacheFactory>(HWxGuidForIFxDerivedComponentBrepCacheFactory());
  const auto made = factory.CreateTearOff(TagOf(derived));
  const auto* place = dynamic_cast<const IFxDerivedComponentBrepCacheTearOff*>(made.get());
  ASSERT_TRUE(place);
  EXPECT_NEAR(place->ScaleFactor(), 2, 1e-12);
  EXPECT_TRUE(place->Mirrored());
  EXPECT_NEAR(std::abs(place->MirrorPlane().normal().x), 1, 1e-12);
  EXPECT_NEAR(place->MirrorPlane().pointOnPlane().x, 2, 1e-12) << "which stays where it is";
  auto& patterns = *set->Find<IFxPatternBrepCacheFactory>(HWxGuidForIFxPatternBrepCacheFactory());
  EXPECT_EQ(patterns.GetPatternCount(tag, IFxPatternBrepCacheFactory::E_All), 1u);
}

TEST_F(FeatureTypes, HandOutThePlacesOfPatterns) {
  using Patterns = IFxPatternBrepCacheFactory;
  auto& patterns = Get<Patterns>(HWxGuidForIFxPatternBrepCacheFactory());
  const XTxFeatureTag tag = TagOf(pattern);
  // Numbers here start at 1 and run along the first row, while the tear-off's indices start at 0:
  // (1, 1) is 1 + 1 * 3 + 1 = 5. The suppressed one still counts among the 6 occurrences.
  pattern->SetSuppressed(5, true);
  EXPECT_EQ(patterns.GetPatternCount(tag, Patterns::E_All), 1u);
  EXPECT_EQ(patterns.GetPatternKind(tag, 0, Patterns::E_All), Patterns::E_Rectangular);
  const auto made = patterns.CreatePatternTearOff(tag, 0, Patterns::E_Rectangular);
  const auto* rows = dynamic_cast<const IFxRectPatternBrepCacheTearOff*>(made.get());
  ASSERT_TRUE(rows);
  EXPECT_EQ(rows->NumOccurrences(), 6u);
  EXPECT_EQ(rows->Count(0), 3u);
  EXPECT_EQ(rows->Spacing(1), 6);
  // Two steps of 5 along X and one of 6 along Y.
  EXPECT_EQ(rows->OccurrenceTransform(2, 1) * WrgPoint3d(), WrgPoint3d(10, 6, 0));
  EXPECT_TRUE(rows->IsSuppressed(1, 1)) << "the fifth, counted along the first row";
  EXPECT_EQ(rows->OccurrenceSuppressions().size(), 1u);

  // The last argument is a set of allowed kinds, and neither of these includes a rectangular
  // pattern. The loop variable hides the fixture's kinds.
  for (const uint32_t kinds : {uint32_t{0}, uint32_t{Patterns::E_Mirror}}) {
    EXPECT_EQ(patterns.GetPatternCount(tag, kinds), 0u);
    EXPECT_FALSE(patterns.CreatePatternTearOff(tag, 0, kinds));
  }
  EXPECT_EQ(patterns.GetPatternKind(tag, 1, Patterns::E_All), 0u);
  EXPECT_FALSE(patterns.CreatePatternTearOff(tag, 1, Patterns::E_All));
  EXPECT_EQ(patterns.GetPatternCount({}, Patterns::E_All), 0u);
  EXPECT_FALSE(Get<IFxBrepCacheFactory>(HWxGuidForIFxMirrorPatternBrepCacheFactory()).CreateTearOff(tag));
  EXPECT_TRUE(patterns.IsSamePatternTag(tag, tag));
  // Unlike in IsSameFeatureTag, two empty tags do not count as the same.
  EXPECT_FALSE(patterns.IsSamePatternTag(tag, TagOf(block)) || patterns.IsSamePatternTag({}, {}));
}

TEST_F(FeatureTypes, RecogniseChamfersByTheirFaces) {
  auto& chamfers = *Ulo::StaticInterfaceSet()->Find<IFxChamferDetectorUtil>(HWxGuidForIFxChamferDetectorUtil());
  const ZOxFACE face = FaceAt(block->GetOutputBody(), {2, 2, 2});
  // Start values that differ from the expected ones, so the checks show that a failed detection
  // resets distance and isVertex.
  uint32_t type = 9;
  double distance = 9;
  bool isVertex = true;
  const auto detect = [&](const ZOxFACE& one) { return chamfers.DetectChamfer(one, type, distance, isVertex); };
  EXPECT_FALSE(detect(face)) << "of an extrusion";
  EXPECT_EQ(distance, 0);
  EXPECT_FALSE(isVertex);
  const UloRef<QNxFragment> fragment = block->GetFragment();
  const auto kind = QNx::Make<QNxChamferTypeEnum>(fragment, QNxChamferTypeEnum::E_TwoDistances);
  // The feature stays an extrusion; its faces pass for a chamfer through the distance in state 2
  // and the type among its inputs.
  block->SetState(2, QNx::Make<QNxReal>(fragment, 0.3, false));
  block->DependOn(kind);
  EXPECT_FALSE(detect(face)) << "it has two distances";
  block->DependOn(QNx::Make<QNxChamferTypeEnum>(fragment, QNxChamferTypeEnum::E_EqualDistance));
  EXPECT_TRUE(detect(face));
  EXPECT_EQ(distance, 0.3);
  EXPECT_FALSE(detect({}) || detect(FaceAt(Block(1, 1, 1), {0, 0, 0.5})));
}
