#include "Interfaces/KVxIFxBody.h"

#include "ulo/UloDatabase.h"
#include "zo/UloKernelEntityContainer.h"

static UloSegment* SegmentBeside(const UloRefBase& bodies, const wchar_t* name) {
  UloDatabase* database = Ulo::DatabaseOf(bodies);
  return database ? database->LoadSegment(name) : nullptr;
}

UloSegment* KVxIFxBody::GetFlatPatternBrepSegment() { return SegmentBeside(bodies_, L"DyBrepSegment"); }
UloSegment* KVxIFxBody::GetFlatPatternGraphicsSegment() { return SegmentBeside(bodies_, L"DyGraphicsSegment"); }
