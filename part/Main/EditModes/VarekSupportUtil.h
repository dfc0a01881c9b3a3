#pragma once

class QNxFeature;

// Freeform features are edited through their browser entry.
struct VarekSupportUtil {
  static bool ActivateEditingEntry(QNxFeature* feature);
  static bool DeactivateEditingEntry(QNxFeature* feature);
};
