/*
 * Holds the representations of a part and remembers two of them, the primary and the active one,
 * by GUID and not by reference. Each request for one of these two searches the list again, so the
 * list and the two GUIDs change independently of each other. The switch request takes the primary
 * representation for the folded part and compares its target with the active GUID.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "Main/Representations/KVxPartRepresentation.h"

// The representations of a part document. One of them is active.
class KVxPartRepresentationMgr final : public UloIDed {
  ULO_PERSISTENT(KVxPartRepresentationMgr, UloIDed, 0, L"{345EB9B1-B62A-4861-9AF2-087BEFAEF171}")

 public:
  using Representation = UloRef<KVxPartRepresentation>;

  KVxPartRepresentationMgr() = default;

  bool AddRepresentation(const Representation& representation);
  // The active and the primary one stay named though they are gone.
  void RemoveRepresentation(const Representation& representation) { representations_.Remove(representation); }
  uint32_t NumRepresentations() const { return static_cast<uint32_t>(representations_.size()); }

  Representation GetRepresentation(uint32_t index) const;
  Representation GetRepresentation(const UloRef<QNxPart>& part) const;
  Representation GetRepresentation(const HWxGUID& guid) const;
  Representation GetActiveRepresentation() const { return GetRepresentation(active_.Get()); }
  Representation GetPrimaryRepresentation() const { return GetRepresentation(primary_.Get()); }
  const HWxGUID& GetActiveRepresentationGUID() const { return active_; }
  const HWxGUID& GetPrimaryRepresentationGUID() const { return primary_; }
  // Stores the GUID and nothing more: it does not check that the list has such a representation.
  // The switch request goes through KVxPartDoc::SwitchActiveRepresentation.
  void SetActiveRepresentationGUID(const HWxGUID& guid) { active_ = guid; }
  void SetPrimaryRepresentationGUID(const HWxGUID& guid) { primary_ = guid; }

  UloRef<QNxPart> GetActivePart() const;
  UloRef<QNxPart> GetPrimaryPart() const;
  UloRef<ZOxBrepComponent> GetPrimaryBrepComponent() const;
  UloRef<KVxPartNode> GetPrimaryPartNode() const;
  KVxPartRepresentation::RepresentationType GetActiveRepresentationType() const;
  HWxGUID GetNonActiveRepGUID() const;
  // The short ids by which other modules name the part of a representation
  UloRef<QNxPart> GetPartFromUZQIndex(uint32_t index) const;
  uint32_t GetPartIndexForUZQ(const UloRef<QNxPart>& part) const;

  // The order of these calls is the order in the stored data, for reading as well as writing, so
  // the fields can't be rearranged without breaking stored documents.
  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(representations_);
    a(primary_);
    a(active_);
  }

 private:
  template <class Matches>
  Representation Find(Matches matches) const;

  UloField<std::vector<Representation>> representations_;
  UloField<HWxGUID> primary_;
  UloField<HWxGUID> active_;
};
