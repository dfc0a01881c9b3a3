#pragma once

#include <cstddef>
#include <set>
#include <vector>

#include "qn/compute/QNxFittedCopy.h"

// What a pattern repeats, and all places to which that goes. Of a pattern in it, that is what this one repeats, with
// the first occurrence. What was made first comes first, however it was picked: a hole goes through its boss.
class QNxOccurrences {
 public:
  explicit QNxOccurrences(const UloRef<QNxPattern>& pattern);

  struct Copy {
    WrgMatrix3d place;
    std::vector<zox::FeatureName> names;  // after the occurrences that lead to it, the innermost first
  };
  using Known = std::set<std::vector<zox::FeatureName>>;  // copies by their names
  struct Original {
    UloRef<QNxFeature> feature;  // or a body, as a pattern of bodies finds it
    UloRef<QNxBody> body;
    zox::TopologyPtr shape;
    WrgMatrix3d present{};  // to where it is now from where it was made: its body may have been moved since
    std::vector<Copy> copies{};
    Known known{};
  };
  const std::vector<Original>& Originals() const { return originals_; }
  const QNxFittedCopy::Features& Features() const { return features_; }  // that are repeated, with patterns among them
  bool AreTooMany() const { return areTooMany_; }
  // Whether one of the features moves bodies with none of the others. Else those are repeated where they are now.
  bool HasLoneMove() const;
  // Whether all that its bodies were when a feature changed them goes to the same places, as when one half is mirrored.
  bool BringsBodies(const Original& original) const;

 private:
  void Add(const UloRef<QNxPattern>& pattern, const std::vector<Copy>& outer, bool withFirst,
           const WrgMatrix3d& present);
  void Put(Original original, const std::vector<Copy>& copies, const WrgMatrix3d& moved);

  std::vector<Original> originals_;
  std::vector<UloRef<QNxFeature>> moves_;
  QNxFittedCopy::Features features_;
  bool areTooMany_ = false;
};
