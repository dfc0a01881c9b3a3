/*
 * Translates objects of a part document into name keys and finds the objects again from such keys.
 * Building adds the index of the owning representation to the key, and the lookup uses that index
 * to choose the part to search. Keys for a document and for the flat pattern take paths of their
 * own before the index is looked at.
 */
#include "Interfaces/KVxIFxObjectNameKey.h"

#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "others/yr/YRx3DAnnotation.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/node/OWxObjectNameKey.h"
#include "qn/part/QNxFormInWork.h"

bool KVxIFxObjectNameKey::BuildObjectNameKey(const UloRef<UloIDed>& object, OWxObjectNameKey& key) {
  if (!key.Build(UloRef<QNxObject>(object))) return false;
  const UloRef<KVxPartRepresentationMgr> all = document_->GetRepresentationManager();
  const UloRef<QNxPart> part = QNxFormInWork::Of(object);
  if (key.GetType() == OWxObjectNameKey::E_InPart && all && all->GetRepresentation(part)) {
    // With part index 3, a key string "12" becomes "12@3". A part without a representation keeps
    // the plain string.
    key = OWxObjectNameKey(key.GetType(), key.GetString() + L"@" + std::to_wstring(all->GetPartIndexForUZQ(part)));
  }
  return true;
}

UloRef<QNxObject> KVxIFxObjectNameKey::GetObjectByObjectNameKey(const OWxObjectNameKey& key) {
  if (key.GetType() == OWxObjectNameKey::E_Document) {
    auto* named = dynamic_cast<KVxPartDoc*>(SVxUtil::GetTranscriptMgr()->GetDocumentFromUZQ(key.GetString()));
    return named ? named->GetPart() : nullptr;
  }
  if (key.GetType() == DYxFlatPatternBrowserRep::kUZQKey) return FindFlatPattern();
  // For "12@3" the mark is at 2, and the text from position 3 on gives index 3. FindIn gets the
  // key with its suffix still attached.
  const size_t mark = key.GetString().find(L'@');
  if (key.GetType() != OWxObjectNameKey::E_InPart || mark == std::wstring::npos)
    return key.FindIn(document_->GetPart());
  const UloRef<KVxPartRepresentationMgr> all = document_->GetRepresentationManager();
  const int index = HWxText::ToInt(key.GetString().substr(mark + 1));
  return all ? key.FindIn(all->GetPartFromUZQIndex(static_cast<uint32_t>(index))) : nullptr;
}

bool KVxIFxObjectNameKey::SupportsObjectNameKey(const UloRef<UloIDed>& object) {
  // BuildObjectNameKey does not ask this itself, so the check is up to the caller.
  return !UloRef<YRx3DAnnotation>(object);
}

// The flat pattern of the first flat part
UloRef<QNxObject> KVxIFxObjectNameKey::FindFlatPattern() const {
  const UloRef<KVxPartRepresentationMgr> all = document_->GetRepresentationManager();
  for (uint32_t i = 0; all && i < all->NumRepresentations(); ++i) {
    const UloRef<KVxPartRepresentation> one = all->GetRepresentation(i);
    const UloRef<QNxPart> part = one && one != all->GetPrimaryRepresentation() ? one->GetPart() : nullptr;
    const auto flat = part ? part->FindAttribute<DYxFlatPatternPartAttribute>() : nullptr;
    // The first part with the attribute decides. If it has neither of the two constraints the
    // answer is null, and later representations are not tried.
    if (!flat) continue;
    if (const auto pattern = flat->GetVQKFlatPatternConstraint()) return pattern->GetBrowserRep();
    const auto pattern = flat->GetdataMFlatPatternConstraint();
    return pattern ? pattern->GetBrowserRep() : nullptr;
  }
  return {};
}
