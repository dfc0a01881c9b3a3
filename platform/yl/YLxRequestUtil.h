#pragma once

#include <cstdint>
#include <vector>

#include "ulo/UloRef.h"

class GZxSceneDoc;
class QNxBody;
class QNxFeature;
class QNxPart;

// Questions that many requests ask before they run.
class YLxRequestUtil {
 public:
  static bool SheetMetalEditOK(GZxSceneDoc* document, const UloRef<QNxFeature>& feature) { return true; }
  static bool IsSheetMetalDocument(GZxSceneDoc* document);
  // Whether an earlier computed feature made or changed the body.
  static bool BodyHasFeaturesBeforeThisFeature(const UloRef<QNxPart>& part, std::uint32_t body, std::uint32_t feature);
  // Those of the bodies that are solid bodies of the part with a shape at the present step.
  static std::vector<UloRef<QNxBody>> GetAvailableSolidBodies(const UloRef<QNxPart>& part,
                                                              const std::vector<UloRef<QNxBody>>& bodies);
};
