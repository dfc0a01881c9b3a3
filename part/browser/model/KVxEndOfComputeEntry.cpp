/*
 * Gives the end-of-part row its text: the details of the representation above it when the part
 * document can supply one, otherwise a fixed message.
 */
#include "browser/model/KVxEndOfComputeEntry.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "browser/model/KVxPartEntry.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxEndOfComputeEntry)

std::wstring KVxEndOfComputeEntry::Text(const LHxContext& context) const {
  const UloRef<KVxPartEntry> above(context.Path().Entry());
  KVxPartDoc* document = KVxPartDoc::Of(StopNode());
  if (above && above->StateFlagIsSet(KVxPartEntry::E_Representation) && document) {
    const UloRef<KVxPartRepresentationMgr> representations = document->GetRepresentationManager();
    const auto representation = representations ? representations->GetRepresentation(above->Part()) : nullptr;
    if (representation) return representation->GetBrowserRep().details;
  }
  // Loaded by the first call that gets here and shared by all entries from then on.
  static const std::wstring ordinary = HWxUtil::LoadHWxMessage(0x604B5F50);
  return ordinary;
}
