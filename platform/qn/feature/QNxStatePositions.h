#pragma once

#include <cstddef>

// Where the states of features stand that several places read.
namespace QNxExtrusionState {
enum EPosition : std::size_t {
  kOperation,
  kProfile,  // wires
  kNormal,   // of their sketch
  kReverse,
  kDistance,
  kTaper,
  kNewBody,  // with the operation "base"
  kBodies,   // that it changes, with any other
  kDimensions = 15
};
}  // namespace QNxExtrusionState

// As those of an extrusion, but for these
namespace QNxRevolutionState {
enum EPosition : std::size_t { kAxis = QNxExtrusionState::kNormal, kAngle = QNxExtrusionState::kDistance };
}  // namespace QNxRevolutionState

// Of a feature that moves bodies
namespace QNxTransformationState {
enum EPosition : std::size_t { kBodies, kTransforms, kDimensions };
}  // namespace QNxTransformationState

// The second direction may be missing.
namespace QNxRectangularState {
enum EPosition : std::size_t { kDirection, kCount, kSpacing, kSecond };  // kSecond + kDirection and so on
}  // namespace QNxRectangularState

namespace QNxFreeformState {
enum EPosition : std::size_t { kSource, kEdited, kOption, kInputFeatures };  // kEdited: the copy that is shaped
}  // namespace QNxFreeformState
