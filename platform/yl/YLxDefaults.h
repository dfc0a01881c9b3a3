#pragma once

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
  static bool GetDefaultLineWeights(GZxSceneDoc*) { return false; }  // whether lines show their weight
};
