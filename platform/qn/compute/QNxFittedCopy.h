#pragma once

#include <set>
#include <span>
#include <vector>

#include "qn/compute/QNxFeatureStep.h"
#include "qn/compute/QNxTools.h"
#include "zo/names/Names.h"

class QNxBrepId;

// Computes a feature that follows its body anew in another place, to which a pattern repeats it with others. There, the
// copies of what it stands on have the names of the originals.
class QNxFittedCopy {
 public:
  using Features = std::set<UloRef<QNxFeature>>;
  QNxFittedCopy(const UloRef<QNxPattern>& pattern, const UloRef<QNxFeature>& feature, const Features& repeated)
      : pattern_(pattern), feature_(feature), repeated_(repeated) {}

  // Where it is, and what stands for that in names
  struct At {
    WrgMatrix3d place;
    std::span<const zox::FeatureName> names;
  };
  // Finds what a feature with a profile does there, or a hole that ends at a face, as tools in its own place. It sees
  // the bodies from there.
  HWxResult FindTools(const At& at, const QNxFeatureStep::Look& look, std::vector<QNxTool>& tools);
  // Does to the edges or faces that are there what it does to its own, if there are any.
  HWxResult ChangeBodies(const At& at, const QNxFeatureStep::Look& look, std::vector<QNxFeatureStep::Use>& changed);
  // Tells what that is as it would be in its own place, with the bodies around it.
  HWxResult SeeChange(const At& at, const QNxFeatureStep::Look& look, std::vector<QNxFeatureStep::Use>& changed);
  // Does to whole bodies what it did to them once more, as if it had been given the same in all these places, too.
  HWxResult ChangeWhole(std::span<const At> all, const QNxFeatureStep::Look& look,
                        std::vector<QNxFeatureStep::Use>& changed);

 private:
  // Broken edges are alike everywhere; all else goes by something that stands at the first place.
  bool StaysThere() const;
  // Computes it there. The bodies are as it sees them.
  HWxResult Change(const At& at, const QNxFeatureStep::Look& look, std::vector<QNxFeatureStep::Use>& changed);
  // Whether the feature changes the body. All others go with it to its other places, such as a surface that cuts.
  bool IsChanged(const UloRef<QNxBody>& body) const;
  // Shows the bodies as they are seen from a place, with the copies under the names of the originals.
  QNxFeatureStep::Look SeenFrom(const WrgMatrix3d& place, const At& at, const QNxFeatureStep::Look& look);
  // The names that originals and copies exchange in a body
  zox::NewNames Exchanged(const At& at, const UloRef<QNxBody>& body);
  using Names = std::vector<zox::EntityName>;
  // The faces that lie there where a given one does here
  Names FindOver(const QNxBrepId& given, const zox::Topology& shape) const;
  // The edges or faces that are there in the stead of a given one. An edge of the body itself may be lost; one that the
  // repeated features had may be hidden.
  Names Find(const QNxBrepId& given, const WrgMatrix3d& place, const zox::Topology& shape, bool& isLost);
  // The faces that the repeated features have in the body, this one among them
  const Names& OwnFaces(const UloRef<QNxBody>& body);

  UloRef<QNxPattern> pattern_;
  UloRef<QNxFeature> feature_;
  const Features& repeated_;
  zox::NewNames first_;  // {name of a new face there, name of that in the feature's own place}
  std::vector<std::pair<UloRef<QNxBody>, Names>> own_;
};
