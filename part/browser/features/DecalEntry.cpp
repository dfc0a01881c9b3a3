/*
 * Refreshes a decal's row and finds its place. With a full hint, a decal that a client feature
 * owns gets state and name updated here and is placed with that feature. Otherwise the frame's
 * Touch takes over, and OnTouch places the row under the decal's output bodies.
 */
#include "browser/features/DecalEntry.h"

#include "browser/model/KVxBodyView.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxClientFeature.h"
#include "ulo/UloStream.h"

ULO_REGISTER(DecalEntry)

bool DecalEntry::Touch(KVxEntryManager* manager, ETouchHint hint, void* data) {
  const UloRef<QNxDecalFeature> decal = GetDecalFeature();
  const UloRef<QNxClientFeature> owner = QNxClientFeature::OwnerOf(decal);
  if (!(hint & E_All) || !owner) return KVxEntryFrame::Touch(manager, hint, data);
  UpdateNodeState(decal);
  UpdateNodeName(decal);
  if (manager) KVx::PlaceWithClientFeature(manager, this, owner);
  return false;  // the client feature sees to the rest
}

void DecalEntry::OnTouch(KVxEntryManager* manager, ETouchHint hint) {
  const UloRef<QNxDecalFeature> decal = GetDecalFeature();
  if (manager && decal && (hint & E_All)) KVx::PlaceUnderBodies(manager, this, decal, decal->GetOutputBodies());
}
