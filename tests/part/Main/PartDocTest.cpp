/*
 * Tests what a part document answers about itself: its part, segments, browser entries, hospital,
 * units, emptiness and saved tolerances. Most checks compare a getter with another route to the
 * same object, or look at the answer when the data is absent. Some tests change settings outside
 * the document, such as the API call state, and put them back before they end.
 */
#include <gtest/gtest.h>

#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxUtil.h"
#include "lh/LHxEntry.h"
#include "others/oy/OYxCollector.h"
#include "qn/compute/HWxHospital.h"
#include "qn/part/QNxPart.h"
#include "qn/part/QNxUsePrimaryPart.h"
#include "support/Bodies.h"
#include "support/PartFixture.h"
#include "tq/KVxPartNode.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegment.h"

TEST(PartDoc, AnswersItsPartWhateverRepresentationIsAskedFor) {
  Part part;
  const UloRef<QNxPart> folded = part->GetPart();
  ASSERT_TRUE(folded);
  ASSERT_EQ(part->GetRepresentationManager()->NumRepresentations(), 1u);
  // Run again under each setting below, so that all five getters are compared with the part
  // fetched at the start.
  auto answersTheFoldedPart = [&] {
    EXPECT_EQ(part->GetPart(), folded);
    EXPECT_EQ(part->GetPrimaryPart(), folded);
    EXPECT_EQ(part->GetDesignUnit(), folded);
    EXPECT_EQ(part->GetBREPSegment(), part->GetPrimaryBREPSegment());
    EXPECT_EQ(part->GetGraphicsSegment(), part->GetPrimaryGraphicsSegment());
  };
  answersTheFoldedPart();
  {
    // In force until the end of this block; the answers must be the same with it and without it.
    QNxUsePrimaryPart usePrimaryPart;
    answersTheFoldedPart();
  }
  HWxUtil::SetInAPICall(true);
  // The document has a single representation, so 7 names none, and the folded part is still the
  // answer.
  for (uint32_t representation : {0u, 1u, 7u}) {
    HWxUtil::SetAPIRepresentation(representation);
    answersTheFoldedPart();
  }
  HWxUtil::SetAPIRepresentation(0);
  HWxUtil::SetInAPICall(false);
}

TEST(PartDoc, FindsItsEntriesNodesAndHospital) {
  Part part, other;
  UloRef<LHxEntry> entry = part->GetEntryOf(part->GetPart());
  EXPECT_TRUE(entry);
  EXPECT_EQ(entry, part->GetBrowserRoot());
  // A part of another document has no entry here, and null is accepted as well; both give an empty
  // reference.
  EXPECT_FALSE(part->GetEntryOf(other->GetPart()));
  EXPECT_FALSE(part->GetEntryOf(nullptr));
  EXPECT_EQ(part->GetRootPartNode()->GetPart(), part->GetPart());
  UloRef<TQxGroupNode> node;
  part->GetComponentNode(node);
  EXPECT_EQ(node, part->GetRootPartNode());

  // GetHospital does not create one. MakeHospital does so on its first call and returns the same
  // object on the next.
  EXPECT_FALSE(part->GetHospital());
  UloRef<HWxHospital> hospital = part->MakeHospital();
  EXPECT_TRUE(hospital);
  EXPECT_EQ(part->MakeHospital(), hospital);
  EXPECT_FALSE(part->GetNotebookSegment());
}

TEST(PartDoc, HasNoErrorWhereItHasNoData) {
  Part part;
  HWxResultMessageParent messages;
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  // Without a root in the browser segment there is no browser manager, which the assertion below
  // confirms before the lookups rely on it.
  part->GetBrowserSegment()->SetRoot(0, UloRefBase());
  ASSERT_FALSE(part->GetBrowserMgr());
  EXPECT_FALSE(part->GetEntryOf(part->GetPart()->GetStoredSolidBody()));
  EXPECT_FALSE(part->GetExplicitEnvrDataSegRoot() || part->GetExplicitEnvrSceneSegRoot());
  // The parent was set up before the lookups, so an error reported by one of them would be pending
  // here. Absent data is answered with an empty result instead.
  EXPECT_FALSE(messages.HasPendingMessages());
}

TEST(PartDoc, TellsItsUnitsAndWhetherItIsEmpty) {
  Part part;
  // The 7 is a marker. With one output pointer null the call fails and leaves the others
  // unwritten, so length is still 7 afterwards.
  long length = 7, angle, time, mass, lengthPrecision, anglePrecision;
  EXPECT_FALSE(part->GetUnitsandPrecision(&length, nullptr, &time, &mass, &lengthPrecision, &anglePrecision));
  EXPECT_EQ(length, 7);
  EXPECT_TRUE(part->GetUnitsandPrecision(&length, &angle, &time, &mass, &lengthPrecision, &anglePrecision));
  EXPECT_NE(length, 7);
  EXPECT_TRUE(part->IsEmpty());
  QNx::Make<QNxBody>(part->GetPart()->GetFragment(), Block(1, 1, 1), OWx::eSurface, true, true, false);
  EXPECT_FALSE(part->IsEmpty());
  EXPECT_TRUE(part->IsActiveDVMaster());

  // Each set bit n stands for the tolerance 1 / 2^n, lowest bit first. Here bits 0 and 31 are set,
  // which gives 1 / 1 and 1 / 2147483648.
  part->SetSavedLODs(0x80000001);
  const TQxToleranceList list = part->GetListOfTolerancesToBeSaved();
  ASSERT_EQ(list.Count(), 2u);
  EXPECT_EQ(list[0], 1.0);
  EXPECT_EQ(list[1], 1.0 / 2147483648.0);
  EXPECT_EQ(part->GetRootPartNode()->GetMustBeSavedTolerances(), list);
}
