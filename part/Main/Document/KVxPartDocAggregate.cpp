/*
 * Hands out the modeler body of the part's stored solid; without a part or solid, a default
 * ZOxBODY with S_OK.
 */
#include "Main/Document/KVxPartDocAggregate.h"

#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "zo/handles/ZOxENTITY.h"

HRESULT KVxPartDoc::COMAggre::XKVxKernelBodyObject::GetBody(ZOxBODY& body) {
  UloRef<QNxPart> part = document_->GetPart();
  UloRef<QNxBody> solid = part ? part->GetStoredSolidBody() : UloRef<QNxBody>();
  body = solid ? solid->GetModelerBody() : ZOxBODY();
  return S_OK;
}
