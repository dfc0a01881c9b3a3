#include "ulo/UloTxnBulletin.h"

#include <memory>

#include "ulo/Ulo.h"

namespace {
struct BulletinStep final : UloStep {
  explicit BulletinStep(UloTxnBulletin* bulletin) : bulletin(bulletin) {}
  void Swap() override {
    done = !done;
    done ? bulletin->Redo() : bulletin->Undo();
  }
  std::unique_ptr<UloTxnBulletin> bulletin;
  bool done = true;
};
}  // namespace

UloTxnBulletin::UloTxnBulletin(UloDatabase* database, UloSegment* segment, int, int, bool) {
  if (!segment) segment = Ulo::SegmentOf(database);
  if (UloJournal* journal = segment->IsTracked() ? UloJournal::Running() : nullptr) {
    journal->Push<BulletinStep>(segment, this);
  } else {
    Ulo::New<std::unique_ptr<UloTxnBulletin>>(Ulo::SegmentOf(database), this);
  }
}
