#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "ulo/UloGeometry.h"
#include "ulo/UloIDed.h"

// Index of the bodies of a part, read without loading their nodes: which there are, what they are and which features
// made or changed them. All ids are node ids; lists come in ascending order.
class XTxBodyManager : public UloIDed {
  ULO_PERSISTENT(XTxBodyManager, UloIDed, 0)

 public:
  using Ids = std::vector<std::uint32_t>;
  enum EFlag : std::uint32_t { kTellOnLoad = 0x4, kPasted = 0x8, kMeshesAdded = 0x40 };

  struct Body {
    bool surface = false;
    bool originallySolid = false;
    bool current = true;  // has a shape
    bool consumed = false;
    bool shrinkwrap = false;

    bool operator==(const Body&) const = default;
    template <class V>
    void Members(V visit) {
      visit(surface);
      visit(originallySolid);
      visit(current);
      visit(consumed);
      visit(shrinkwrap);
    }
  };

  std::uint32_t Flags() const { return state_; }
  void SetFlag(std::uint32_t bits) { state_ = state_ | bits; }

  bool IsEmptyBodyManager() const { return bodies_.empty(); }
  bool HasBody(std::uint32_t body) const { return bodies_->contains(body); }
  Body GetBody(std::uint32_t body) const;  // all false for an unknown one
  void SetBody(std::uint32_t body, const Body& facts);
  void RemoveBody(std::uint32_t body);

  Ids GetAllBodies() const;
  Ids GetConsumedBodies() const;
  void GetCurrentSolidBodies(Ids& ids) const;  // appends
  bool IsShrinkwrap(std::uint32_t body) const { return GetBody(body).shrinkwrap; }
  bool IsSurface(std::uint32_t body) const { return GetBody(body).surface; }
  bool WasOriginallySolid(std::uint32_t body) const { return GetBody(body).originallySolid; }

  void SetFeature(std::uint32_t feature, bool addsVolume, const Ids& bodies);
  void RemoveFeature(std::uint32_t feature);
  bool HasFeatures(std::uint32_t body) const;
  Ids GetFeatures(std::uint32_t body) const;
  // The bodies that the feature changes but did not make.
  Ids GetAffectedStaticBodies(std::uint32_t feature) const;
  bool IsAddsVolume(std::uint32_t feature) const;
  void SetComatose(std::uint32_t feature, bool comatose);
  void GetFeatureIds(std::set<std::uint32_t>& ids) const;

  void SetSketchVisible(std::uint32_t sketch, bool visible);
  void SetSketchConsumed(std::uint32_t sketch, bool consumed);

  void AddMeshFeature(std::uint32_t feature);
  void AddMeshBody(std::uint32_t feature, std::uint32_t body, const BBox& box);
  void SetMeshFeatureVisible(std::uint32_t feature, bool visible);
  void SetMeshFeatureSuppressed(std::uint32_t feature, bool suppressed);

  // Objects that stand for an import file, and the base features made from it.
  void AddIFO(std::uint32_t object) { importObjects_.Add(object); }
  void AddBaseFeature(std::uint32_t object, std::uint32_t feature) { baseFeatures_.Add({object, feature}); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(state_);
    a(bodies_);
    a(features_);
    a(featuresOfBodies_);
    a(bodiesOfFeatures_);
    a(sketches_);
    a(meshFeatures_);
    a(meshBodies_);
    a(importObjects_);
    a(baseFeatures_);
  }

 private:
  using Pair = std::pair<std::uint32_t, std::uint32_t>;

  struct Feature {
    bool addsVolume = false;
    bool comatose = false;

    bool operator==(const Feature&) const = default;
    template <class V>
    void Members(V visit) {
      visit(addsVolume);
      visit(comatose);
    }
  };
  struct Shown {  // of sketches and mesh features
    bool visible = true;
    bool off = false;  // a consumed sketch, a suppressed mesh feature

    bool operator==(const Shown&) const = default;
    template <class V>
    void Members(V visit) {
      visit(visible);
      visit(off);
    }
  };

  UloField<std::uint32_t> state_;
  UloField<std::unordered_map<std::uint32_t, Body>> bodies_;
  UloField<std::unordered_map<std::uint32_t, Feature>> features_;
  UloField<std::set<Pair>> featuresOfBodies_;
  UloField<std::set<Pair>> bodiesOfFeatures_;
  UloField<std::unordered_map<std::uint32_t, Shown>> sketches_;
  UloField<std::unordered_map<std::uint32_t, Shown>> meshFeatures_;
  UloField<std::map<Pair, BBox>> meshBodies_;
  UloField<std::set<std::uint32_t>> importObjects_;
  UloField<std::set<Pair>> baseFeatures_;
};
