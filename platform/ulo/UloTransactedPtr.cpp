#include "ulo/UloTransactedPtr.h"

#include "ulo/UloDatabase.h"
#include "ulo/UloStream.h"

class UloCell final : public UloIDed {
  ULO_PERSISTENT(UloCell, UloIDed, 0)
 public:
  struct Pointee {
    UloRefBase life;
    void* address = nullptr;
    bool operator==(const Pointee&) const = default;
  };
  UloField<Pointee> pointee;
};

ULO_REGISTER(UloCell)

void UloTransactedPtrBase::DbPointee(UloDatabase* database) {
  if (cell_) return;
  UloJournal::Pause pause;  // only what it holds comes and goes
  cell_ = Ulo::New<UloCell>(Ulo::SegmentOf(database));
}

void* UloTransactedPtrBase::Address() const {
  const UloCell* cell = cell_.Get();
  return cell && cell->pointee->life.HasTarget() ? cell->pointee->address : nullptr;
}

void UloTransactedPtrBase::Store(void* address, const UloRefBase& life) {
  if (UloCell* cell = cell_.Get()) cell->pointee = UloCell::Pointee{life, address};
}
