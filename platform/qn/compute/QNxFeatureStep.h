#pragma once

#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "qn/feature/QNxFeature.h"
#include "zo/body/NameLog.h"
#include "zo/wires/Outlines.h"

class QNxBody;
class QNxBrepId;
class QNxComputeContext;
class QNxMatchedEntity;
class QNxSet;
class QNxStateRow;
class QNxToolSearch;
class QNxWireSet;

// A computation of a feature. What it makes of bodies takes effect when it succeeds, and not at all when it fails:
//   before = step.Before(body);  zox::Transform(*before, matrix, after);  step.Leave(body, after);
class QNxFeatureStep {
 public:
  QNxFeatureStep(const UloRef<QNxFeature>& feature, QNxComputeContext* context)
      : feature_(feature), context_(context) {}

  // Computes the feature. All its calls of the kernel share one patience, or a pattern of intricate cuts would have as
  // many as it has members.
  HWxResult Run();

  const UloRef<QNxFeature>& Feature() const { return feature_; }
  QNxComputeContext* Context() const { return context_; }
  template <class T>
  UloRef<T> State(size_t index) const {
    return feature_->State<T>(index);
  }
  // The states of the feature, read as it reads them
  bool IsTrue(size_t index, bool otherwise = false) const { return feature_->IsTrue(index, otherwise); }
  int Choice(size_t index) const { return feature_->Choice(index); }
  double Value(size_t index) const { return feature_->Value(index); }
  UloRef<QNxBody> Body(size_t index) const { return feature_->Body(index); }
  std::vector<UloRef<QNxBody>> Bodies(size_t index) const { return feature_->Bodies(index); }
  std::vector<UloRef<QNxStateRow>> Rows(size_t index) const { return feature_->Rows(index); }
  // The numbers after which new entities are named: NameFor that of one input when there may be several, so that they
  // stay when another one goes. A feature of an earlier release has the place of the input in its stead.
  zox::FeatureName Name() const { return zox::NameOfNode(feature_->GetNodeId()); }
  zox::FeatureName NameFor(const UloRef<QNxNode>& input, zox::FeatureName place) const {
    return feature_->CountsInputs() ? place : feature_->NameFor(input);
  }
  // The shape for a body that gets it while another one has it, too: no two bodies of a part have an entity with the
  // same name.
  zox::TopologyPtr Renamed(const zox::TopologyPtr& shape, const UloRef<QNxBody>& body) const;

  // The shape of a body as the feature finds it. The feature is computed again when it changes.
  zox::TopologyPtr Before(const UloRef<QNxBody>& body);
  // The places of entities of one body in the shape that the feature finds
  struct Place {
    UloRef<QNxBody> body;
    zox::TopologyPtr shape;
    zox::EntityKind kind = zox::EntityKind::None;
    std::vector<uint32_t> entities;  // places in the shape's list of that kind, each once
    // Names by which they were picked: what one becomes is named after it. Of a face that lies flush with others it is
    // the name of its part, and stays when they part.
    std::vector<zox::EntityName> names;
  };
  // Adds the entity that a state names: all pieces of a face that was split. Fails when nothing is left of it, or when
  // the place is in another body.
  HWxResult Find(const UloRef<QNxMatchedEntity>& named, Place& place, bool isOneOfMany = false);
  HWxResult Find(const UloRef<QNxBrepId>& id, Place& place, bool isOneOfMany = false);
  // Adds all members of a set of faces or edges, which must be of one body: step.Find(step.State<QNxFaceSet>(1), place)
  HWxResult Find(const UloRef<QNxSet>& set, Place& place);
  // Finds the members of a set that may be of several bodies: a place for each body.
  HWxResult FindByBody(const UloRef<QNxSet>& set, std::vector<Place>& places);
  // The wires of a set, one after the other.
  HWxResult GetWires(const UloRef<QNxWireSet>& set, std::vector<zox::TopologyPtr>& wires);
  // The wires of a profile, with the numbers by which the feature knows them
  struct Outlines {
    std::vector<zox::TopologyPtr> wires;
    std::vector<uint32_t> numbers;

    operator zox::Outlines() const { return zox::Outlines(wires, numbers); }
  };
  HWxResult GetOutlines(size_t position, Outlines& outlines);

  // Gives the body the shape that the feature makes of it; null: the body is used up.
  void Leave(const UloRef<QNxBody>& body, zox::TopologyPtr shape);

  // A body that the feature has dealt with, and what it did to it
  struct Use {
    UloRef<QNxBody> body;
    std::optional<zox::TopologyPtr> before;  // when it has looked
    bool changed = false;
    zox::TopologyPtr shape;
  };
  const std::vector<Use>& Uses() const { return uses_; }

  // Has the step look for bodies elsewhere than in the part; null: in the part again.
  using Look = std::function<zox::TopologyPtr(const UloRef<QNxBody>& body)>;
  void LookIn(Look look) { look_ = std::move(look); }
  // Has it take other edges and faces of a shape for those that it was given. Edges for which there is none are left
  // out, and so are faces that are one of many.
  using Seek = std::function<std::vector<zox::EntityName>(const QNxBrepId& given, const zox::Topology& shape)>;
  void SeekBy(Seek seek) { seek_ = std::move(seek); }
  bool FindsTheSame() const;  // whether the bodies in the part are now as it found them

  // Has the step tell which tools it uses, and change no body with them.
  void SearchTools(QNxToolSearch& search) { search_ = &search; }
  QNxToolSearch* Search() const { return search_; }

 private:
  friend class QNxFeature;

  Use& UseOf(const UloRef<QNxBody>& body);

  UloRef<QNxFeature> feature_;
  QNxComputeContext* context_;
  Look look_;
  Seek seek_;
  QNxToolSearch* search_ = nullptr;
  std::vector<Use> uses_;
  std::unordered_map<UloRef<QNxBody>, size_t> places_;
};
