#pragma once

#include <cstdint>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "zo/names/Names.h"

class GZxSceneDoc;
class QNxBody;
class QNxFeature;
class QNxNode;
class QNxPart;

// The bodies that a base feature was made from. Whoever exchanges them does it here.
namespace BaseBodies {
struct Member {
  std::uint32_t id = 0;  // 0 for a new one
  zox::TopologyPtr shape;
};

// The body that was brought in, and the one that the feature makes of it; null for a feature that is not made from
// bodies.
UloRef<QNxBody> InputOf(const UloRef<QNxFeature>& feature);
UloRef<QNxBody> ResultOf(const UloRef<QNxFeature>& feature);
bool HoldsSeveral(const UloRef<QNxFeature>& feature);
std::vector<Member> Get(const UloRef<QNxFeature>& feature);

// New bodies in the places of the old ones, and with their names where faces stand for theirs: for `Put`. `exchanged`
// says which names these faces had before that.
HWxResult TakeOver(const UloRef<QNxFeature>& feature, const std::vector<zox::TopologyPtr>& shapes,
                   std::vector<Member>& members, zox::NewNames* exchanged = nullptr);

// Gives the feature these members from the next update on; null shapes wait for theirs. New members get names of their
// own, the others keep those that they have.
HWxResult Put(GZxSceneDoc* document, const UloRef<QNxFeature>& feature, const std::vector<Member>& members,
              bool fromTandel = false);

// A member that loses all of its faces goes. Fails when none of them has any of these.
HWxResult RemoveFaces(const std::vector<zox::EntityName>& faces, std::vector<Member>& members);

// Brings the bodies up to the end of the part. Fails also when a later feature made a solid of what is open now.
HWxResult Update(const UloRef<QNxPart>& part);

// The feature keeps what it has, and follows bodies of other parts no more.
void EndLink(const UloRef<QNxFeature>& feature);

// The feature counts as a solid or as a surface, with its bodies, its row and its place below an imported file. What
// was a surface becomes a solid only by an exchange with the other program.
HWxResult HandleRedefineBodyTypeChange(GZxSceneDoc* document, const UloRef<QNxFeature>& feature, bool fromTandel);
}  // namespace BaseBodies
