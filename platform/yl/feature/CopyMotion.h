#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "qn/feature/QNxExtraction.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/handles/ZOxENTITY.h"

// Copied features move with the faces and planes on which their sketches lie: from where these were to where those are
// that take their place. What stands on a face that the copies make themselves moves with them.
class CopyMotion {
 public:
  // The entities take the place of the inputs among the names, in their order. The offset is one along the faces.
  CopyMotion(const QNxFeatureContent& content, const std::vector<ZOxENTITY>& entities, const WrgMatrix3d& offset);
  // A plane that takes the place of another one moves what lies on it, too.
  void AddPlane(const UloRef<QNxNode>& formal, const UloRef<QNxNode>& there);

  // How a sketch, or another object among the copied ones, moves; nothing when it hangs on no face or plane.
  std::optional<WrgMatrix3d> Of(const UloRef<UloIDed>& object) const;
  // How work geometry moves that nobody selected: as the features that use it. Fails when these move differently.
  HWxResult OfPlace(const UloRef<QNxNode>& place, std::optional<WrgMatrix3d>& motion) const;
  // Puts copied sketches in their places.
  void PlaceSketches(QNxNodeCopier& copier) const;

 private:
  WrgVector3d EdgeOnFace(size_t face, const std::vector<ZOxENTITY>* entities) const;

  const QNxFeatureContent& content_;
  WrgMatrix3d offset_;
  std::unordered_map<UloRef<UloIDed>, const std::vector<QNxNameStep>*> names_;  // of the records
  std::unordered_map<UloRef<UloIDed>, WrgMatrix3d> motions_;                    // of planes and records of faces
};
