/*
 * Rebuilds the body container of a part document once that document's primary BREP segment has
 * loaded; the loading of other segments has no effect here.
 */
#include "Main/KVxSegmentNotifier.h"

#include "Main/KVxInit.h"
#include "Main/KVxPartDoc.h"
#include "Main/KVxSegmentTypes.h"
#include "gz/SVxDocUtil.h"

KVxSegmentNotifier::KVxSegmentNotifier() : GZxSegmentNotifier(KVx::DocumentStates()->Connector()) {}

void KVxSegmentNotifier::OnSegmentLoaded(UloSegment* segment) {
  auto* document = dynamic_cast<KVxPartDoc*>(SVxDocUtil::DocumentOf(segment));
  if (document && segment == document->GetPrimaryBREPSegment()) KVxInit::RebuildBodyContainer(document);
}
