/*
 * Represents the document at the top of the browser and keeps the rows of the part's
 * representations in step with it. OnEvent handles three events: an added representation is
 * flagged and listed, a removed one loses its entry, and a renamed file gives a new label. Icon
 * and CreateModifiers deal with their sheet metal cases first and leave the rest to KVxPartEntry.
 */
#include "browser/model/KVxPartDocEntry.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxFlatPatternEditCtx.h"
#include "Main/KVxUtil.h"
#include "Main/Representations/KVxForms.h"
#include "browser/KVxEntryModifiers.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxPath.h"
#include "lh/KVxEntryManager.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxPartDocEntry)

KVxPartDocEntry::KVxPartDocEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxPart>& part)
    : KVxPartEntry(arrangement, part) {}

uint32_t KVxPartDocEntry::Icon(const LHxContext& context) const {
  return KVxUtil::IsSubstitute(SVxDocUtil::DocumentOf(Subject()))
             ? KVxEntryIconMapper::GetIconIndex(guidSubstituteSheetMetalPart, KVxEntryIconMapper::E_Normal)
             : KVxPartEntry::Icon(context);
}

std::wstring KVxPartDocEntry::Text(const LHxContext&) const {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(Subject());
  // A label wins over the title; with neither label nor document the text is empty.
  return Label().empty() && document ? document->GetTitle() : Label();
}

void KVxPartDocEntry::CreateModifiers(const LHxContext& context) const {
  if (!FunctionalInCurrentContext(context)) return;
  KVxPartDoc* document = KVxPartDoc::Of(Subject());
  if (auto* mode = dynamic_cast<KVxFlatPatternEditCtx*>(document ? document->GetFlatPatternEditCtx(true) : nullptr)) {
    // Made before those of the base class; the context takes ownership.
    new FlatPatternModifier(context, mode);
  }
  KVxPartEntry::CreateModifiers(context);
}

void KVxPartDocEntry::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const {
  set =
      UloEventSet::Of({QNx::kFileRenamed, QNx::kRepresentationAdded, QNx::kRepresentationRemoved}, UloNotifier::kPost);
  timing = UloNotifier::E_Immediate;
}

bool KVxPartDocEntry::OnEvent(const UloEvent* event) {
  if (auto* ofPart = dynamic_cast<const QNxPartEvent*>(event)) {
    const UloRef<UloIDed> object = ofPart->GetObjectW();
    // An added object that is no part entry is ignored: the second test asks for another event.
    if (const UloRef<KVxPartEntry> entry(object); event->Event() == QNx::kRepresentationAdded && entry) {
      entry->SetStateFlag(E_Representation);
      KVxPartDoc* document = KVxPartDoc::Of(Subject());
      if (document) KVxForms::List(document, entry);
    } else if (event->Event() == QNx::kRepresentationRemoved) {
      RemoveEntryOf(object);
    }
  } else if (auto* ofComponent = dynamic_cast<const QNxComponentEvent*>(event);
             ofComponent && event->Event() == QNx::kFileRenamed) {
    if (UloDatabase* database = Ulo::DatabaseOf(ofComponent->GetObjectW())) {
      // The name comes from the path of the database that holds the renamed object.
      KVxEntryBase::Text(HWxPathLocation(HWxPath(database->Path())).DisplayName(1, -1));
      SetModified();
    }
  }
  return false;
}

void KVxPartDocEntry::RemoveEntryOf(const UloRef<UloIDed>& part) {
  if (!KVxPartDoc::Of(Subject())) return;
  // Kept as a separate list, since RemoveChild changes the children during the loop. The loop has
  // no early end, so each entry with this subject is removed and deleted.
  const LHxEntry::Entries children = Children({});
  for (const UloRef<LHxEntry>& child : children) {
    const UloRef<KVxPartEntry> entry(child);
    if (!entry || entry->Subject() != part) continue;
    RemoveChild(entry);
    Ulo::Delete(entry);
  }
}
