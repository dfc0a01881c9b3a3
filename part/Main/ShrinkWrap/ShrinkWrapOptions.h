#pragma once

#include <compare>
#include <cstdint>
#include <vector>

#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxOccurrence.h"

class YLxLine;

// A body at one place of an assembly: the instances that lead to its part, then its own node id. In a part on its own
// only that.
using SourceKey = std::vector<std::uint32_t>;

// A face that the user wants to keep, with the detail that it belongs to.
struct KeptFace {
  SourceKey body;
  std::uint64_t face = 0;

  bool operator==(const KeptFace&) const = default;
  template <class V>
  void Members(V visit) {
    visit(body);
    visit(face);
  }
};

// Choice of what a shrink-wrap leaves out of an assembly. Sizes are in centimetres.
struct ShrinkWrapOptions {
  struct Limit {
    bool isOn = false;
    bool isAnySize = true;
    double least = 0, most = 0;

    bool operator==(const Limit&) const = default;
    template <class V>
    void Members(V visit) {
      visit(isOn);
      visit(isAnySize);
      visit(least);
      visit(most);
    }
  };
  enum EHidden : std::int32_t { kStays, kPartsGo, kFacesGo };

  Limit holes = {};     // by diameter; by the length of their rims when no features are removed
  Limit rounds = {};    // by radius
  Limit chamfers = {};  // by the longer distance
  Limit cutLoops = {};  // all other cuts, by the length of their rims
  bool removesFeatures = true;
  bool patches = false;  // closes what is left of holes and cuts
  EHidden hidden = kStays;
  double visibility = 0;  // of a face counts as hidden, too: from 0 to 1
  // Occurrences, also assemblies with all that is in them: they stay away, or one box stands for each.
  std::vector<QNxPassiveOccPath> excluded = {}, boxes = {};
  std::vector<KeptFace> kept = {};

  void Keys(YLxLine& line);
  bool Excludes(const QNxPassiveOccPath& part) const;
  // The outermost occurrence with the part in it that is a box; empty for none.
  QNxPassiveOccPath BoxOf(const QNxPassiveOccPath& part) const;

  bool operator==(const ShrinkWrapOptions&) const = default;
  template <class V>
  void Members(V visit) {
    visit(holes);
    visit(rounds);
    visit(chamfers);
    visit(cutLoops);
    visit(removesFeatures);
    visit(patches);
    visit(hidden);
    visit(visibility);
    visit(excluded);
    visit(boxes);
    visit(kept);
  }
};

// Attribute of the derived assembly: the options, and the bodies that it has taken over.
class KVxShrinkWrapAttribute : public QNxValueAttribute<ShrinkWrapOptions, std::vector<SourceKey>> {
  QNX_VALUES(KVxShrinkWrapAttribute)

  const ShrinkWrapOptions& GetOptions() const { return Get<0>(); }
  void SetOptions(const ShrinkWrapOptions& options) { Set<0>(options); }
  const std::vector<SourceKey>& GetTaken() const { return Get<1>(); }
  void SetTaken(std::vector<SourceKey> taken) { Set<1>(std::move(taken)); }
};
