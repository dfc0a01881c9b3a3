/*
 * Keeps the representations of a part document in one list and finds them by index, part or GUID.
 * Lookups by part and GUID go through Find, while the shortcuts for the active and the primary
 * representation pass on one of its properties, or an empty value when there is no such
 * representation. Order matters, since an index is a position in the list and the first match
 * wins.
 */
#include "Main/Representations/KVxPartRepresentationMgr.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxMaterialStyle.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxPartNode.h"
#include "zo/handles/ZOxBrepComponent.h"

ULO_REGISTER(KVxPartRepresentationMgr)

bool KVxPartRepresentationMgr::AddRepresentation(const Representation& representation) {
  // Appended before any check, so even a null one takes up an index; Find passes over it.
  representations_.Append(representation);
  KVxPartDoc* document = KVxPartDoc::Of(this);
  UloRef<GZxMaterialStyle> material = document ? document->GetMaterialStyle() : UloRef<GZxMaterialStyle>();
  if (material && representation && representation->GetPart()) {
    // The density is held by the part, so a part that joins later has to be given that of the
    // document's material.
    representation->GetPart()->SetDensity(material->GetDensity(), false);
  }
  return true;
}

template <class Matches>
KVxPartRepresentationMgr::Representation KVxPartRepresentationMgr::Find(Matches matches) const {
  auto found =
      std::find_if(representations_.begin(), representations_.end(),
                   [&](const Representation& representation) { return representation && matches(*representation); });
  return found == representations_.end() ? Representation() : *found;
}

KVxPartRepresentationMgr::Representation KVxPartRepresentationMgr::GetRepresentation(uint32_t index) const {
  return index < representations_.size() ? (*representations_)[index] : Representation();
}
KVxPartRepresentationMgr::Representation KVxPartRepresentationMgr::GetRepresentation(
    const UloRef<QNxPart>& part) const {
  return Find([&](const KVxPartRepresentation& representation) { return representation.GetPart() == part; });
}
KVxPartRepresentationMgr::Representation KVxPartRepresentationMgr::GetRepresentation(const HWxGUID& guid) const {
  return Find([&](const KVxPartRepresentation& representation) { return representation.GetGUID() == guid; });
}

UloRef<QNxPart> KVxPartRepresentationMgr::GetActivePart() const {
  Representation active = GetActiveRepresentation();
  return active ? active->GetPart() : UloRef<QNxPart>();
}
UloRef<QNxPart> KVxPartRepresentationMgr::GetPrimaryPart() const {
  Representation primary = GetPrimaryRepresentation();
  return primary ? primary->GetPart() : UloRef<QNxPart>();
}
UloRef<ZOxBrepComponent> KVxPartRepresentationMgr::GetPrimaryBrepComponent() const {
  Representation primary = GetPrimaryRepresentation();
  return primary ? primary->GetBrepComponent() : UloRef<ZOxBrepComponent>();
}
UloRef<KVxPartNode> KVxPartRepresentationMgr::GetPrimaryPartNode() const {
  Representation primary = GetPrimaryRepresentation();
  return primary ? primary->GetPartNode() : UloRef<KVxPartNode>();
}

KVxPartRepresentation::RepresentationType KVxPartRepresentationMgr::GetActiveRepresentationType() const {
  Representation active = GetActiveRepresentation();
  return active ? active->GetRepresentationType() : KVxPartRepresentation::E_None;
}

HWxGUID KVxPartRepresentationMgr::GetNonActiveRepGUID() const {
  // With A, B and C in the list and B active this finds A; with the active one alone the result is
  // an empty GUID.
  Representation other = Find([&](const KVxPartRepresentation& r) { return r.GetGUID() != *active_; });
  return other ? other->GetGUID() : HWxGUID();
}

UloRef<QNxPart> KVxPartRepresentationMgr::GetPartFromUZQIndex(uint32_t index) const {
  Representation representation = GetRepresentation(index);
  return representation ? representation->GetPart() : UloRef<QNxPart>();
}
// The inverse of GetPartFromUZQIndex: the part of the third representation gives 2, and 2 leads
// back to that part. A part of no representation gives 0, which is also the index of the first, so
// 0 alone does not tell the two cases apart.
uint32_t KVxPartRepresentationMgr::GetPartIndexForUZQ(const UloRef<QNxPart>& part) const {
  const Representation representation = GetRepresentation(part);
  if (!representation) return 0;
  return static_cast<uint32_t>(std::find(representations_.begin(), representations_.end(), representation) -
                               representations_.begin());
}
