// Makes a part with one feature and prints its volume.
#include <iostream>

#include "Main/KVxApplet.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/body/Measure.h"

int main() {
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  documents.AttachApplet(KVxAppletInterface());
  GZxSceneDoc* document = documents.NewDocument(documents.Templates().front().get());
  const UloRef<QNxPart> part(document->GetDesignUnit());

  const HWxResult made = document->ProcessChangeRequest(RQxBaseCreateRequest::Block(part, 4, 2, 1));
  if (!made.IsOk()) return 1;
  zox::Measures measures;
  const HWxResult measured = zox::Measure(*part->GetBodies().front()->GetModelerBody().Topology(), measures);
  if (measured.IsOk()) std::cout << measures.volume << " cm^3\n";

  documents.CloseDocument(document);
}
