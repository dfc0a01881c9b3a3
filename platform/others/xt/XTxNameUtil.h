#pragma once

#include <cstdint>
#include <vector>

class ZOxBODY;
class ZOxFACE;

// Finds the features from which the entities of a document's bodies come. Features are named by their node ids; what
// belongs to no document has none.
namespace XTxNameUtil {
using FeatureIds = std::vector<std::uint32_t>;

FeatureIds GetOwnerFeature(const ZOxFACE& face);             // that made the face, however it was cut since
FeatureIds GetLastFeatureActingOnFace(const ZOxFACE& face);  // that left it as it is

bool IsVertexChamferFace(const ZOxFACE& face);  // where several chamfers meet
// A solid that was left open when faces were deleted.
bool IsDeleteFaceOpenSolid(const ZOxBODY& body);
}  // namespace XTxNameUtil
