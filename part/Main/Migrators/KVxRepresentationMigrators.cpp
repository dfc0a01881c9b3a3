/*
 * Brings the representations and flat pattern orientations of stored parts up to date, mostly by
 * handing the work to the KVxPartDoc of the segment. For each of the two managers there is one
 * migration that creates it uninitialized and another that initializes it. The functions do
 * nothing if the document is missing or no fitting object was collected.
 */
#include "Main/Document/KVxPartDoc.h"
#include "Main/Migrators/KVxMigrators.h"
#include "Main/Representations/KVxPartRepresentation.h"
#include "others/ufr/UFRx.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/part/QNxPart.h"

void KVx::AddRepresentationMgr(UloSegmentMigrationContext* context) {
  if (KVxPartDoc* document = DocumentOf(context)) document->CreateUnInitializedPartRepresentationMgr();
}

void KVx::AddOrientationMgr(UloSegmentMigrationContext* context) {
  if (KVxPartDoc* document = DocumentOf(context)) document->CreateUnInitializedFlatPatternOrientationMgr();
}

// Only a flat pattern document is changed; the test for null has to come first.
void KVx::DemotePartEntry(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  if (document && document->IsFlatPatternDocument()) document->DemotePartEntry();
}

void KVx::PromoteMemberTable(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  if (document && document->IsFlatPatternDocument()) document->PromoteDeselTableEntry();
}

void KVx::AddFoldedRepresentation(UloSegmentMigrationContext* context) {
  // Held in a variable so that it lasts until the initialization below has ended; as a mere
  // temporary it would be gone before that.
  const UFRxNotificationPreventer quiet(true);
  if (KVxPartDoc* document = DocumentOf(context)) document->InitializePartRepresentationMgr();
}

void KVx::InitOrientations(UloSegmentMigrationContext* context) {
  KVxPartDoc* document = DocumentOf(context);
  if (!document) return;
  // The document is asked once per collected flat pattern, and that object is the source for the
  // orientations.
  ForEachCollected<DYxVQKFlatPattern>(context, [document](const UloRef<DYxVQKFlatPattern>& flatPattern) {
    document->InitializeFlatPatternOrientationMgr(flatPattern);
  });
}

void KVx::ObserveExtents(UloSegmentMigrationContext* context) {
  ForEachCollected<KVxPartRepresentation>(context, [](const UloRef<KVxPartRepresentation>& flatPattern) {
    const UloRef<QNxPart> part = flatPattern->GetPart();
    // The observer is made in the fragment of the part it watches; a representation without a part
    // gets none.
    if (part) QNx::Make<DYxExtentsObserver>(part->GetFragment(), part);
  });
}

void KVx::MigrateMassProps(UloSegmentMigrationContext* context) {
  ForEachCollected<KVxPartRepresentation>(
      context, [](const UloRef<KVxPartRepresentation>& representation) { representation->MigrateMassProps(); });
}
