#pragma once

#include <cstdint>
#include <set>
#include <utility>
#include <vector>

#include "ulo/UloRef.h"
#include "zo/body/Topology.h"

class QNxBody;
class QNxFeature;
class QNxPart;
class QNxPattern;
class UloKernelEntityWrapper;
class ZOxBODY;
class ZOxENTITY;
class ZOxFACE;

// The step at which a face of a part was made, whichever bodies have taken it over since. The pieces of a face that was
// split come from where the whole does.
struct QNxFaceOrigin {
  // The folded part of the document that an object belongs to, also while the flat pattern is shown. Installed by the
  // library that knows both.
  static inline UloRef<QNxPart> (*s_pFoldedPartFn)(const UloRef<UloIDed>& object) = nullptr;

  static QNxFaceOrigin Of(const ZOxENTITY& face);          // nothing for a face outside parts
  static UloRef<QNxBody> BodyOf(const ZOxENTITY& entity);  // the body that has it now
  static UloRef<QNxBody> BodyOf(const UloRef<UloKernelEntityWrapper>& wrapper);

  // The step of a body, before that place in the order, at which a face or pieces of it appeared; null when the body
  // came with it, or never had it.
  static UloRef<QNxFeature> StepOf(const QNxBody& body, zox::EntityName face, std::uint32_t place);
  static bool IsIn(const zox::TopologyPtr& shape, zox::EntityName face);  // the face or pieces of it, also as a part
  // The body from which a step took a face over, and its id there; null for one that the step has made.
  static std::pair<UloRef<QNxBody>, zox::EntityName> SourceOf(const UloRef<QNxFeature>& step,
                                                              const UloRef<QNxBody>& body, zox::EntityName face);

  // The origin of the face that a pattern repeated to make this one; nothing for other faces.
  QNxFaceOrigin Repeated() const;
  ZOxFACE Present() const;  // the face as it is now; null when nothing is left of it

  UloRef<QNxBody> body;
  UloRef<QNxFeature> feature;  // null when the body came with the face
  zox::EntityName face = 0;    // its name in that body

 private:
  static QNxFaceOrigin Before(std::uint32_t place, UloRef<QNxBody> body, zox::EntityName face);
};

namespace QNxFeatureFaces {
// The feature that made a face; for the body that a feature starts from, that feature.
UloRef<QNxFeature> GetLatestFeatureFromFace(const ZOxENTITY& face);
// Appends the faces of a body that a feature made.
void GetFeatureFaces(const UloRef<QNxFeature>& feature, const ZOxBODY& body, std::vector<ZOxFACE>& faces);
// The number after which the entities of an occurrence are named: each has names of its own, whatever becomes of the
// others.
std::uint64_t NameOfOccurrence(const QNxPattern& pattern, std::uint32_t number);
// The bodies that now have what a body had: itself, and those that took it over or were split from it.
void GetActiveSuccessorBodies(const UloRef<QNxPart>& part, std::uint32_t body, std::set<std::uint32_t>& successors);
}  // namespace QNxFeatureFaces
