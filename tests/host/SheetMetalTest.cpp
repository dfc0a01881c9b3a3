#include "sheetmetal/DYxFlatPatternCreateReq.h"

#include <gtest/gtest.h>

#include "Main/Document/KVxPartDoc.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxIFxPart.h"
#include "support/Bodies.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
HWxResult AddBlock(KVxPartDoc* document, double x, double y, double z) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPrimaryPart(), x, y, z));
}
HWxResult Flatten(KVxPartDoc* document) { return document->ProcessChangeRequest(new DYxFlatPatternCreateReq); }

UloRef<QNxPart> FlatPart(KVxPartDoc* document) {
  return GZx::InterfaceSet(document)->Find<IFxPart>(HWxGuidForIFxPart())->GetFlatPatternPart();
}
UloRef<QNxBody> FlatBody(KVxPartDoc* document) { return FlatPart(document)->GetStoredSolidBody(); }
}  // namespace

TEST(SheetMetal, LaysAStandingSheetOnItsSide) {
  Part part;
  ASSERT_TRUE(AddBlock(part, 8, 0.5, 5).IsOk());
  ExpectUndone(part, Flatten);
  ExpectReplays(part, Flatten);
  const BBox box = zox::get_entity_box(FlatBody(part)->GetModelerBody());
  EXPECT_NEAR(box.Min().z, 0, 1e-9);
  EXPECT_NEAR(box.Max().z, 0.5, 1e-9);
  ExpectStored(part);
}

TEST(SheetMetal, TheFlatPatternFollowsThePart) {
  Part part;
  ASSERT_TRUE(AddBlock(part, 8, 0.5, 5).IsOk());
  ASSERT_TRUE(Flatten(part).IsOk());
  const UloRef<QNxPart> folded = part->GetPrimaryPart();
  const auto become = [&](const ZOxBODY& sheet) {
    UloTransaction transaction(L"change");
    folded->GetAllFeatures().front()->State<QNxBody>(0)->SetModelerBody(sheet);
    EXPECT_TRUE(folded->UpdateComponent(false, nullptr).IsOk());
    transaction.Commit();
    return MeasuresOf(FlatBody(part)).volume;
  };
  EXPECT_NEAR(become(Block(8, 0.5, 4)), 16, 1e-9);
  ZOxBODY bent = Block(8, 0.5, 4);
  ASSERT_TRUE(zox::unite(Block(2, 2, 2), bent).IsOk());
  EXPECT_NEAR(become(bent), 16, 1e-9) << "as it was";
  const UloRef<QNxNode> pattern =
      FlatPart(part)->FindAttribute<DYxFlatPatternPartAttribute>()->GetVQKFlatPatternConstraint();
  EXPECT_TRUE(pattern->IsEdited()) << "out of date";
  EXPECT_NEAR(become(Block(8, 0.5, 6)), 24, 1e-9);
  EXPECT_FALSE(pattern->IsEdited());
}

TEST(SheetMetal, RefusesWhatIsNoPlaneSheet) {
  Part part;
  EXPECT_EQ(Flatten(part).Code(), 0xE04BF261u);
  ASSERT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(part->GetPart(), 1, 4)).IsOk());
  EXPECT_TRUE(Flatten(part).IsOk()) << "a round sheet, though a thick one";
  EXPECT_EQ(Flatten(part).Code(), 0xE04BF262u);
}
