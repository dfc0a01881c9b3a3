/*
 * Runs migrations over a part whose feature still waits for an update, and checks whether the part
 * is computed, what result comes back and which message boxes appear. The volume tells the
 * outcomes apart: 1 means the part was left as it was, 2 that it was updated.
 */
#include "Interfaces/KVxIFxMigrationImplementor.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "hwx/HWxUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/OlderForm.h"
#include "ulo/UloDatabase.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {

// A block that waits for an update, after which it has another volume.
struct OutdatedPart : testing::Test {
  OutdatedPart() {
    const SmartPtr<RQxBaseCreateRequest> block = RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1);
    EXPECT_TRUE(part->ProcessChangeRequest(block).IsOk());
    // Swapping the body in the feature's state leaves the part's solid alone, so Volume() gives 1
    // until an update brings it to 2.
    block->GetFeature()->State<QNxBody>(0)->SetModelerBody(Block(2, 1, 1));
  }
  double Volume() { return MeasuresOf(part->GetPart()->GetStoredSolidBody()).volume; }
  bool Waits() { return part->GetPart()->GetFragment()->GetFragmentState() == 3; }

  Part part;
};

}  // namespace

TEST_F(OutdatedPart, IsLeftAsItWasSaved) {
  ASSERT_TRUE(Waits());
  OpenOlder(part, {{L"KvRVSegment", {}, 236}});
  EXPECT_FALSE(Waits());
  EXPECT_NEAR(Volume(), 1, 1e-9);
}

TEST_F(OutdatedPart, IsComputedWhereTheMigrationAsksForIt) {
  auto* migration = Ulo::New<GZxIFxMigration>(part->GetUloDb()->OwnSegment(), part);
  const auto migrate = [&](int kind) {
    migration->SetKind(kind);
    HWxResult result;
    KVxIFxMigrationImplementor::Instance()->Migrate(result, *migration);
    return result;
  };
  // Set for this one call, as the environment belongs to the whole process. With it, a rebuild
  // that changes the volume returns a code, though the part is updated all the same.
  setenv("CorvantaDiagnostics", "1", 1);
  const HWxResult changed = migrate(IFxMigration::E_Rebuild);
  unsetenv("CorvantaDiagnostics");
  EXPECT_EQ(changed.Code(), 0xE04BA355);
  EXPECT_EQ(changed.Line(), 142);
  EXPECT_FALSE(Waits());
  EXPECT_NEAR(Volume(), 2, 1e-9);
  EXPECT_TRUE(migrate(IFxMigration::E_RebuildFully).IsOk()) << "nobody looks at the volume";

  // Makes the part wait again, so that leaving it alone can be told from having nothing to do.
  part->GetPart()->GetAllFeatures().front()->MarkEdited(true);
  EXPECT_TRUE(migrate(IFxMigration::E_LeaveAlone).IsOk());
  EXPECT_TRUE(Waits());
}

TEST_F(OutdatedPart, IsDubiousWhenALaterBuildWroteIt) {
  const auto boxes = [&](bool sanctioned) {
    auto* migration = Ulo::New<GZxIFxMigration>(part->GetUloDb()->OwnSegment(), part);
    migration->SetKind(IFxMigration::E_Rebuild);
    migration->SetSanctioned(sanctioned);
    // The list of boxes keeps those of earlier calls, so the ones from this call start at the old
    // size.
    const size_t before = HWx::ShownBoxes().size();
    HWxResult result;
    KVxIFxMigrationImplementor::Instance()->Migrate(result, *migration);
    return std::vector(HWx::ShownBoxes().begin() + static_cast<std::ptrdiff_t>(before), HWx::ShownBoxes().end());
  };
  using Texts = std::vector<std::wstring>;
  EXPECT_EQ(boxes(false), Texts()) << "earlier files don't tell";
  // The stored version can be judged only after the part was saved and opened again.
  part.Save();
  part.Close();
  part.Open();
  EXPECT_EQ(boxes(false), Texts{L"Dubious update of part during migration"});
  EXPECT_EQ(boxes(true), Texts{L"Sanctioned exceptional update of part during migration"});
  // Just the stored version changes here, and the same migration no longer shows a box.
  part->GetUloDb()->SetValue(HWxVersionInfo::kStoredVersion, {std::byte{0xCE}, std::byte{0x0F}, {}, {}});
  EXPECT_EQ(boxes(false), Texts());
}
