#include "ulo/Ulo.h"

#include "ulo/UloDatabase.h"
#include "ulo/UloInterface.h"
#include "ulo/UloLater.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloTransaction.h"

void Ulo::NotifyOfDelete(const UloRefBase& object) {
  if (!object.IsLoaded() || std::exchange(object.Slot()->announced, true)) return;
  UloTransaction::Announced(object);
  UloNotifier::NotifyOf(UloEvent(object, UloEvent::kDeleted), UloNotifier::kPre);
}

void Ulo::Delete(const UloRefBase& ref) {
  UloIDed* object = ref.Target();
  if (!object || std::exchange(object->Slot()->deleting, true)) return;
  NotifyOfDelete(ref);
  object->Segment()->Delete(object);
}

void Ulo::DeleteASAP(const UloRefBase& object, std::function<void(UloIDed*)> deleter) {
  UloLater::Do([object, deleter = std::move(deleter)] {
    if (UloIDed* target = object.Target()) deleter(target);
  });
}

UloSegment* Ulo::SegmentOf(const UloDatabase* database) { return database ? database->OwnSegment() : nullptr; }
UloDatabase* Ulo::DatabaseOf(const UloSegment* segment) { return segment ? segment->Database() : nullptr; }

IFxInterfaceSet* Ulo::InterfaceSetOf(const UloDatabase* database) {
  return database ? database->Interfaces() : nullptr;
}
IFxInterfaceSet* Ulo::StaticInterfaceSet() { return &UloStaticInterface::Static(); }

UloSegment* Ulo::TransientSegment(int kind) {
  static auto* final = new UloSegment(nullptr, L"", nullptr);
  static auto* tracked = [] {
    auto* segment = new UloSegment(nullptr, L"", nullptr);
    segment->SetTracked(true);
    return segment;
  }();
  return kind == 1 ? tracked : final;
}

UloSegment* Ulo::TemplateSegment() {
  static auto* segment = new UloSegment(nullptr, L"", nullptr);
  return segment;
}
