/*
 * Builds a flat pattern part beside the folded part of a document and registers it as a further
 * representation. The segments come first, as the body container, the part and the scene node are
 * created in them; the representation then ties these together and is handed to the manager last,
 * when it is complete.
 */
#pragma once

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "lh/KVxEntryManager.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxIFxPart.h"
#include "tq/KVxPartNode.h"
#include "ulo/UloDatabase.h"
#include "zo/handles/UloKernelEntityContainer.h"
#include "zo/handles/ZOxBrepComponent.h"

// Gives a part document a flat pattern: a part of its own, with the segments and the scene node that belong to it, and
// the constraint that leads to the folded part.
template <class Representation>
UloRef<Representation> AddFlatPattern(KVxPartDoc* document, const HWxGUID& guid = HWxGUID::New()) {
  UloDatabase* database = document->GetUloDb();
  auto segment = [database](const wchar_t* name, UloSegment* like) {
    // A segment that the database already has is used again; a new one takes its type from the
    // matching primary segment.
    UloSegment* known = database->FindSegment(name);
    return known ? known : database->CreateSegment(name, like->GetType());
  };
  UloSegment* brep = segment(L"DyBrepSegment", document->GetPrimaryBREPSegment());
  UloSegment* graphics = segment(L"DyGraphicsSegment", document->GetPrimaryGraphicsSegment());
  UloSegment* core = document->GetRVSegment();
  const UloRef<UloKernelEntityContainer> bodies(Ulo::New<UloKernelEntityContainer>(brep));
  brep->SetRoot(0, bodies);
  const UloRef<QNxPart> part(Ulo::New<QNxPart>(core, L"Flat Pattern", brep, ZOxBODY(), false, false));
  core->SetRoot(core->RootIndex(QNxIFxPart::flatPatternRoot, true), part);

  const UloRef<QNxFragment> folded = document->GetPrimaryPart()->GetFragment();
  // The constraint is made in the fragment of the folded part, while the attribute that holds it
  // sits on the flat part. This is how code that has only the flat part finds its way to the
  // constraint.
  const auto unfolds = QNx::Make<DYxVQKFlatPattern>(folded, UloRef<QNxFeature>());
  Ulo::New<DYxFlatPatternPartAttribute>(core, part, unfolds, UloRef<DYxFullFlatPatternProj>());

  const UloRef<KVxPartRepresentationMgr> manager = document->GetRepresentationManager();
  // The two names near the end must match those of the segments above.
  const UloRef<Representation> representation(Ulo::New<Representation>(
      Ulo::SegmentOf(manager), guid, part, UloRef<ZOxBrepComponent>(Ulo::New<ZOxBrepComponent>(brep)),
      UloRef<KVxPartNode>(Ulo::New<KVxPartNode>(graphics, part)), bodies,
      UloRef<KVxEntryManager>(Ulo::New<KVxEntryManager>(document->GetBrowserSegment(), part)),
      HWxGUID::FromName("DyBrepSegment"), HWxGUID::FromName("DyGraphicsSegment"), manager));
  manager->AddRepresentation(representation);
  return representation;
}
