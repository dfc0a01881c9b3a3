#pragma once

#include <vector>

class GZxSceneDoc;

// The settings that a new document starts with. Lengths are in cm.
class YLxDefaults {
 public:
  static int GetDefaultMinorMultiples() { return 10; }
  static int GetDefaultMajorMultiples() { return 10; }
  static double GetDefaultXSnapDist(GZxSceneDoc*) { return 0.1; }
  static double GetDefaultYSnapDist(GZxSceneDoc*) { return 0.1; }
  static double GetDefault3DSnapDist(GZxSceneDoc*) { return 0.1; }
  static double GetDefaultBendRadius(GZxSceneDoc*) { return 0.25; }
  static std::vector<double> GetDefaultLineWeights(GZxSceneDoc*) { return {0.018, 0.025, 0.035, 0.05, 0.07, 0.1}; }
};
