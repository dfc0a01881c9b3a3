#pragma once

#include "qn/node/QNxAttributes.h"

// On patches
class QNxOpenLoopPatchAttribute : public QNxValueAttribute<bool> {
  QNX_VALUES(QNxOpenLoopPatchAttribute)
  bool IsOpen() const { return Get(); }  // the border is closed with straight lines
  void SetOpen(bool open) { Set(open); }
};
// Of a feature that had a profile in an earlier release: the node id of its sketch
class QNxBoundaryPatchPreR11SketchIdAttribute : public QNxValueAttribute<std::uint32_t> {
  QNX_VALUES(QNxBoundaryPatchPreR11SketchIdAttribute)
};
