#pragma once

#include "qn/node/QNxAttributes.h"

// Tells whether a patch closes an open border.
class QNxOpenLoopPatchAttribute : public QNxValueAttribute<bool> {
  QNX_VALUES(QNxOpenLoopPatchAttribute)
  bool IsOpen() const { return Get(); }  // the border is closed with straight lines
  void SetOpen(bool open) { Set(open); }
};
// Keeps the node id of the sketch for a patch that had a profile in an earlier release.
class QNxBoundaryPatchPreR11SketchIdAttribute : public QNxValueAttribute<std::uint32_t> {
  QNX_VALUES(QNxBoundaryPatchPreR11SketchIdAttribute)
};
