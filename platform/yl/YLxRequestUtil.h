#pragma once

#include <cstdint>
#include <vector>

#include "ulo/UloIDed.h"

class GZxSceneDoc;
class QNxBody;
class QNxFeature;
class QNxPart;

// Questions that many requests have before they run, and what they tell afterwards.
class YLxRequestUtil {
 public:
  // Sheet metal may lock features of its own; none of them can be edited here.
  static bool SheetMetalEditOK(GZxSceneDoc* document, const UloRef<QNxFeature>& feature) { return true; }
  static bool IsSheetMetalDocument(GZxSceneDoc* document);
  // Whether an earlier feature makes the body, even if it fails now, or has changed it.
  static bool BodyHasFeaturesBeforeThisFeature(const UloRef<QNxPart>& part, std::uint32_t body, std::uint32_t feature);
  // The bodies of the list that are solid bodies of the part with a shape at the present step.
  static std::vector<UloRef<QNxBody>> GetAvailableSolidBodies(const UloRef<QNxPart>& part,
                                                              const std::vector<UloRef<QNxBody>>& bodies);
  // Makes objects known to the transcript under one new request id, in their order, so that later lines can name them.
  static void RegisterRefs(const std::vector<UloRef<UloIDed>>& objects, int first = 1);
};
