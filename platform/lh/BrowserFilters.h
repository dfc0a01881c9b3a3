#pragma once

#include <cstdint>

// The kinds of rows that an arrangement can leave out of the browser. Each is the id of the text that the user chooses
// it by.
namespace LHx {
enum EFilter : uint32_t {
  kHideWorkGeometry = 0x604B2BC8,
  kHideFeatures = 0x604B2BCB,
  kHideSketches3d = 0x604B2BDE,
  kHideOccurrences = 0x604B2BDF,
  kHideTables = 0x604B2BE0,
  kHideFaceLoops = 0x604B2BE1,
  kHideWorkFeatures = 0x604B2BE2,
  kHideIntersectionCurves = 0x604B2BE3,
  kHideSketchImages = 0x604B2BE4,
  kHideProjectedLoops = 0x604B2BE5,
  kHideFeatureSketches = 0x604B2BE6,
  kHideCurvesOnFaces = 0x604B2BFE,
  kHideProjectedCutEdges = 0x604B2BFF,
  kHideHelicalCurves = 0x604B2C00,
  kHideSilhouetteCurves = 0x604B2C02,
  kHideCoordinateSystems = 0x604B2C03,
  kHideEquationCurves = 0x604B2C06,
};
}
