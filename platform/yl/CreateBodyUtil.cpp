#include "yl/CreateBodyUtil.h"

#include "qn/QNxBody.h"
#include "qn/QNxPart.h"
#include "zo/ZOxENTITY.h"

bool CreateBodyUtil::IsBody2AvaliableToReuse(const UloRef<QNxPart>& part) {
  const UloRef<QNxBody> stored = part ? part->GetStoredSolidBody() : UloRef<QNxBody>();
  return stored && stored->IsNull() && stored->Inputs().empty() && stored->Users().empty();
}

UloRef<QNxBody> CreateBodyUtil::GetNewSolidBody(const UloRef<QNxPart>& part, bool& made, bool, bool) {
  made = !IsBody2AvaliableToReuse(part);
  if (!made) return part->GetStoredSolidBody();
  return QNx::Make<QNxBody>(part->GetFragment(), ZOxBODY(), OWx::eSolid, true, true, false);
}
