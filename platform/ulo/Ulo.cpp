#include "ulo/Ulo.h"

#include "ulo/UloDatabase.h"

void Ulo::NotifyOfDelete(const UloRefBase&) {}

void Ulo::Delete(const UloRefBase& ref) {
  UloIDed* object = ref.Target();
  if (!object) return;
  NotifyOfDelete(ref);
  object = ref.Target();  // an observer may have deleted it
  if (object) object->Segment()->Deleted(object);
}

UloDatabase* Ulo::DatabaseOf(const UloSegment* segment) { return segment ? segment->Database() : nullptr; }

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
