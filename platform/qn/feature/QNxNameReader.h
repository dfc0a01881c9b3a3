#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "qn/feature/QNxNameTable.h"
#include "zo/Topology.h"

class QNxFeature;

// Finds out how the entities that features name came to their names. A name can't be read backwards: it is compared
// with those that the feature could have given which made the entity.
class QNxNameReader {
 public:
  using Steps = std::vector<QNxNameStep>;

  explicit QNxNameReader(const QNxFeatureContent& content);
  bool Read(const UloRef<QNxBrepId>& record, Steps& steps);
  const std::vector<QNxEntityInput>& GetInputs() const { return inputs_; }

 private:
  // What a name can be mixed from
  struct Atom {
    enum EKind { eNumber, eCap, eLimit, ePlane, ePoint, eDrawn, eEntity, eAlongEdge, eBetween } kind;
    zox::EntityId id;  // as the feature mixes it
    uint64_t number = 0;
    UloRef<QNxNode> node = {};  // the plane, point or curve, or the body that has the entity
    zox::EntityKind entity = zox::EntityKind::None;
  };
  struct Form {
    Atom atom;
    uint64_t occurrence = 0;            // 0: the feature itself
    std::optional<uint64_t> part = {};  // of what the atom made
    std::optional<uint64_t> role = {};  // the kind of entity that it was made from, or its place in a wall
    std::optional<uint64_t> end = {};   // of a profile, which has the form of the atom
    std::optional<Atom> way = {};       // the piece of a path along which the atom went
    UloRef<QNxNode> owner = {};         // that got it while another body has it, too
  };
  using Forms = std::unordered_map<zox::EntityId, Form>;

  size_t PlaceOfUser(const UloRef<QNxBrepId>& record) const;
  // The feature that a face came with, before that place; none when it was there before them all.
  std::optional<size_t> FindMaker(const UloRef<QNxBody>& body, zox::EntityId face, size_t before) const;
  bool IsBrought(const UloRef<QNxNode>& body) const;
  zox::TopologyPtr ShapeBefore(const UloRef<QNxBody>& body, size_t place) const;

  bool ReadEntity(const UloRef<QNxBody>& body, zox::EntityKind kind, zox::EntityId id, size_t before, Steps& steps);
  bool ReadFace(const UloRef<QNxBody>& body, zox::EntityId id, size_t before, Steps& steps);
  bool ReadFaces(const UloRef<QNxBody>& body, const std::vector<zox::EntityId>& ids, size_t before, Steps& steps);
  bool ReadLoop(const UloRef<QNxBody>& body, const zox::Topology& shape, uint32_t loop, size_t before, Steps& steps);
  bool ReadPiece(const UloRef<QNxBody>& body, const zox::Topology& shape, zox::EntityId id, size_t maker, Steps& steps);
  bool ReadForm(const Form& form, size_t maker, Steps& steps);
  bool ReadAtom(const Atom& atom, size_t maker, Steps& steps);
  bool AddInput(const UloRef<QNxBody>& body, zox::EntityKind kind, zox::EntityId id, size_t before, Steps& steps);

  const Forms& FormsOf(size_t maker);
  void FindForms(const UloRef<QNxFeature>& feature, Forms& forms) const;
  void FindForms(const UloRef<QNxFeature>& feature, const std::vector<Atom>& atoms, const UloRef<QNxNode>& owner,
                 std::unordered_set<zox::EntityId>& wanted, Forms& forms) const;
  std::vector<Atom> AtomsOf(const UloRef<QNxFeature>& feature) const;

  const QNxFeatureContent& content_;
  std::unordered_map<size_t, Forms> forms_;
  std::vector<QNxEntityInput> inputs_;
  std::vector<zox::EntityId> inputIds_;
};
