#include "Interfaces/KVxIFxMigrationImplementor.h"

#include <gtest/gtest.h>

#include <cstdlib>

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
  setenv("CorvantaDiagnostics", "1", 1);
  const HWxResult changed = migrate(IFxMigration::E_Rebuild);
  unsetenv("CorvantaDiagnostics");
  EXPECT_EQ(changed.Code(), 0xE04BA355);
  EXPECT_EQ(changed.Line(), 142);
  EXPECT_FALSE(Waits());
  EXPECT_NEAR(Volume(), 2, 1e-9);
  EXPECT_TRUE(migrate(IFxMigration::E_RebuildFully).IsOk()) << "nobody looks at the volume";

  part->GetPart()->GetAllFeatures().front()->MarkEdited(true);
  EXPECT_TRUE(migrate(IFxMigration::E_LeaveAlone).IsOk());
  EXPECT_TRUE(Waits());
}
