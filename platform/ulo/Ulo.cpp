/*
 * Deletes stored objects so that observers can still act on them beforehand, and hands out
 * segments and interface sets. Delete marks the object, has NotifyOfDelete tell the observers, and
 * only then lets the segment remove it.
 */
#include "ulo/Ulo.h"

#include <algorithm>

#include "ulo/UloDatabase.h"
#include "ulo/UloInterface.h"
#include "ulo/UloLater.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloTransaction.h"

namespace {
// An object whose observers are being told that it will be deleted: it stays until all of them know.
class Leaving {
 public:
  explicit Leaving(const UloRefBase& object) { Objects().push_back(object); }
  ~Leaving() { Objects().pop_back(); }
  Leaving(const Leaving&) = delete;
  Leaving& operator=(const Leaving&) = delete;

  static bool Is(const UloRefBase& object) {
    return std::find(Objects().begin(), Objects().end(), object) != Objects().end();
  }

 private:
  static std::vector<UloRefBase>& Objects() {
    static auto* objects = new std::vector<UloRefBase>;
    return *objects;
  }
};
}  // namespace

void Ulo::NotifyOfDelete(const UloRefBase& object) {
  // Setting announced here keeps a Delete that follows a separate NotifyOfDelete from telling the
  // observers again.
  if (!object.IsLoaded() || std::exchange(object.Slot()->announced, true)) return;
  UloTransaction::Announced(object);
  // Must stand before leaving: locals end in reverse order, so the object is off the list when
  // later ends.
  UloLater later(UloLater::E_Event);
  Leaving leaving(object);
  UloNotifier::NotifyOf(UloEvent(object, UloEvent::kDeleted), UloNotifier::kPre);
}

void Ulo::Delete(const UloRefBase& ref) {
  UloIDed* object = ref.Target();
  if (!object || object->Slot()->deleting) return;
  // Happens when NotifyOfDelete was called by itself and an observer asks for the deletion; inside
  // Delete, the deleting flag has already turned such a call away.
  if (Leaving::Is(ref)) return DeleteASAP(ref);
  object->Slot()->deleting = true;
  NotifyOfDelete(ref);
  object->Segment()->Delete(object);
}

void Ulo::DeleteASAP(const UloRefBase& object, std::function<void(UloIDed*)> deleter) {
  UloLater::Do([object, deleter = std::move(deleter)] {
    // The object may be gone by the time this runs, so it is looked up again.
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
  // Kind 1 gives the tracked segment, other values the plain one.
  return kind == 1 ? tracked : final;
}

UloSegment* Ulo::TemplateSegment() {
  static auto* segment = new UloSegment(nullptr, L"", nullptr);
  return segment;
}
