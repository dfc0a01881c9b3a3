#pragma once

#include <cstddef>

// The positions at which the states of features stand, for those that several places read
namespace QNxExtrusionState {
enum EPosition : std::size_t {
  kOperation,
  kProfile,  // wires
  kNormal,   // of their sketch
  kReverse,
  kDistance,
  kTaper,
  kNewBody,  // for the operation "base"
  kBodies,   // those that it changes, with any other operation
  kDimensions = 15
};
}  // namespace QNxExtrusionState

// The states of a revolution stand where those of an extrusion do, but for these.
namespace QNxRevolutionState {
enum EPosition : std::size_t { kAxis = QNxExtrusionState::kNormal, kAngle = QNxExtrusionState::kDistance };
}  // namespace QNxRevolutionState

namespace QNxCombineState {
enum EPosition : std::size_t { kBlank, kTools, kOperation, kKeepsTools };
}  // namespace QNxCombineState

// The states of a feature that moves bodies
namespace QNxTransformationState {
enum EPosition : std::size_t { kBodies, kTransforms, kDimensions };
}  // namespace QNxTransformationState

// The states of a rectangular pattern. The second direction may be missing.
namespace QNxRectangularState {
enum EPosition : std::size_t { kDirection, kCount, kSpacing, kSecond };  // kSecond + kDirection and so on
}  // namespace QNxRectangularState
namespace QNxCircularState {
enum EPosition : std::size_t { kAxis, kCount, kAngle };
}  // namespace QNxCircularState
namespace QNxMirrorState {
enum EPosition : std::size_t { kPlane };
}  // namespace QNxMirrorState

namespace QNxFreeformState {
enum EPosition : std::size_t { kSource, kEdited, kOption, kInputFeatures };  // kEdited: the copy that is shaped
}  // namespace QNxFreeformState

namespace QNxShellState {
enum EPosition : std::size_t {
  kSide,  // the side of the faces on which the walls are
  kRemoved,
  kOwn,  // thicknesses of single faces
  kThickness,
  kDimensions = 5,
  kTolerance,
  kApproximation,
  kApproximationBy,
  kBodies
};
}  // namespace QNxShellState

namespace QNxDeleteFaceState {
enum EPosition : std::size_t { kFaces, kHeal, kWholeLumps, kBody };
}  // namespace QNxDeleteFaceState

namespace QNxThickenState {
enum EPosition : std::size_t {
  kFaces,  // with their offsets
  kOperation,
  kBackwards,
  kBothWays,
  kChain,
  kSurface,  // the surface that is thickened as a whole, or has the faces
  kOffset,   // of the surface
  kIsSurface,
  kSheet,  // whose faces are lifted
  kDimensions,
  kUpright,  // faces close the gaps round what is lifted
  kNewSheet,
  kTolerance,
  kApproximation,
  kApproximationBy,
  kBodies,
  kBlend,
  kBlendAgain,
  kValueType  // only of a step of a direct edit, which moves the faces of a solid
};
}  // namespace QNxThickenState

namespace QNxEmbossState {
enum EPosition : std::size_t {
  kOperation,
  kProfile,  // wires
  kNormal,   // of their sketch
  kReverse,
  kBothWays,
  kDepth,
  kTaper,
  kFromPlane,
  kWraps,
  kWrapFaces,  // may be null
  kBody,
  kDimensions,
  kDefaultColor,  // whether the colour is the default one, and not that of the name
  kColor
};
}  // namespace QNxEmbossState

namespace QNxCoilState {
enum EPosition : std::size_t {
  kOperation,
  kProfile,  // wires
  kAxis,
  kReverse,
  kRotation,  // right-handed
  kType,
  kPitch,
  kHeight,
  kRevolutions,
  kTaper,
  kStartCondition,  // whether the end lies flat
  kStartTransition,
  kStartFlat,
  kEndCondition,
  kEndTransition,
  kEndFlat,
  kSheet = 17,
  kDimensions,
  kBodies  // those that it changes, or the one that it begins
};
}  // namespace QNxCoilState

namespace QNxLoftState {
enum EPosition : std::size_t {
  kSections,
  kOperation,
  kClosed,
  kSheet = 6,
  kRails,  // or the centre line
  kMapPoints,
  kMergesFaces,
  kType,
  kAreas,
  kDimensions,
  kBodies  // those that it changes, or the one that it begins
};
}  // namespace QNxLoftState

// The states of each section and rail. A section has wires or a point.
namespace QNxLoftSectionState {
enum EPosition : std::size_t { kProfile, kPoint, kTangentPlane, kTangentType, kWeight, kAngle, kFlip };
}  // namespace QNxLoftSectionState

// The states of each mapped point. There is one on each section, then the next ones that belong together.
namespace QNxLoftMapPointState {
enum EPosition : std::size_t {
  kOn,    // a curve, an edge or a point
  kShare  // of the way along it
};
}  // namespace QNxLoftMapPointState

// The states of each place of the centre line at which an area is told
namespace QNxLoftAreaState {
enum EPosition : std::size_t {
  kSection,  // below zero: between sections
  kDistance,
  kShare,  // of the way from the first section to the last one
  kArea,
  kScale,    // of the area that the loft has by itself
  kDriving,  // false: the values only tell what there is
  kByShare,  // false: by the distance
  kByArea    // false: by the scale
};
}  // namespace QNxLoftAreaState

namespace QNxTaperState {
enum EPosition : std::size_t {
  kPull,
  kFaces,
  kEdges,  // that stay, or null
  kAngle,
  kBody,
  kDimensions,
  kType,
  kSplit,
  kSecondAngle,  // null unless the two sides have angles of their own
  kFixedObject,  // tells which of the next four there is
  kFixedFace,
  kFixedPlane,
  kSurface,
  kPartingLine,
  kBlendAgain,
  kSplitTool,
  kDirection,
  kReversed,
  kFaceChain,
  kAddMaterial,    // of a parting line only
  kAbsoluteAngle,  // missing in old features
};
}  // namespace QNxTaperState

namespace QNxThreadState {
enum EPosition : std::size_t {
  kFaces,
  kFullLength,
  kDisplay,  // in the model
  kLength,
  kOffset,  // from the reference edge
  kEdges,
  kFlip,
  kBody,
  kDimensions
};
}  // namespace QNxThreadState

namespace QNxDecalState {
enum EPosition : std::size_t { kPictures, kFace, kWrap, kBody };
}  // namespace QNxDecalState

namespace QNxExtendState {
enum EPosition : std::size_t {
  kEdges,
  kExtension,
  kTermination,
  kDistance,  // stays while the surface goes up to something
  kToFace,
  kToPlane,
  kExtendsTermination,  // the whole surface of the face counts
  kBody                 // the one that has all edges; null when there are several
};
}  // namespace QNxExtendState

namespace QNxTrimState {
enum EPosition : std::size_t { kTool, kToolBodies, kWires, kPlane, kFace, kBlank, kRegions };
}  // namespace QNxTrimState

namespace QNxSplitState {
enum EPosition : std::size_t {
  kMethod,
  kAllFaces,  // false: those of a set
  kFaces,
  kTool,
  kWires,
  kPlane,
  kRemoved,  // the front, when one side goes
  kBlank,
  kToolBody,
  kNewBodies  // the front one first
};
}  // namespace QNxSplitState

namespace QNxRuledSurfaceState {
enum EPosition : std::size_t {
  kEdgeFaces = 1,  // edges, each with its face
  kType,
  kDistance,
  kReverse,
  kTrim,
  kFillCorner,
  kVector,
  kBlanks,  // whose edges these are
  kChain,
  kNewBody,
  kPath,  // one wire
  kSweepType,
  kAngle
};
}  // namespace QNxRuledSurfaceState

namespace QNxReplaceFaceState {
enum EPosition : std::size_t { kNewFaces, kExistingFaces, kBlank, kNewPlanes, kAutoBlend };
}  // namespace QNxReplaceFaceState

// The states of a rib, which takes from its profile what that has
namespace QNxRibState {
enum EPosition : std::size_t {
  kClosedWires,
  kOpenWires,
  kFlip,
  kDepth,
  kExtent,
  kNormalToSketch,
  kProfileDepth,
  kSketchNormal,
  kBody,
  kDimensions,
  kExtendProfile,
  kTaper,  // null in old features
  kRootThickness,
  kPostDraft,
  kPostOffset,
  kPostDiameter,
  kPosts,
  kTransform
};
}  // namespace QNxRibState

// The states of a stitch
namespace QNxKnitState {
enum EPosition : std::size_t {
  kBodies,
  kReused,   // the solid that takes the surfaces in
  kNewBody,  // the body that is made of them, when there is no such solid
  kMakesBody,
  kTolerance,
  kStaysSurface
};
}  // namespace QNxKnitState

namespace QNxFillDrainState {
enum EPosition : std::size_t { kLimits, kFills, kTarget, kMakesBody };
}  // namespace QNxFillDrainState

// The states of a hole. Several positions of this and the next kinds are read by migrators and by other modules.
namespace QNxHoleState {
enum EPosition : std::size_t {
  kPoints,  // of a sketch
  kDiameter,
  kDepth,  // as far as it has the full diameter
  kMouthDiameter,
  kMouthDepth,
  kMouthAngle,
  kTipAngle,
  kForm,
  kExtent,
  kEndFace,
  kFlip,
  kBodies,
  kDimensions
};
}  // namespace QNxHoleState

namespace QNxFilletState {
enum EPosition : std::size_t { kRadii, kChanging, kDimensions = 7, kBodies };
enum ERadius : std::size_t { kEdges, kRadius, kSmooth };         // in a row of kRadii
enum EChanging : std::size_t { kEdge, kStart, kEnd, kBetween };  // in a row of kChanging
enum EBetween : std::size_t { kPlace, kRadiusThere };            // in a row of those between the ends
}  // namespace QNxFilletState

namespace QNxChamferState {
enum EPosition : std::size_t {
  kEdges,
  kFace,  // from which the distance counts when the sides differ
  kDistance,
  kOther,  // distance or angle
  kType,
  kBodies,
  kDimensions = 8
};
}  // namespace QNxChamferState

namespace QNxSweepState {
enum EPosition : std::size_t {
  kOperation,
  kProfile,  // wires
  kPath,     // one wire
  kTaper,
  kTwist,
  kParallel,
  kRail,  // may be null
  kDimensions,
  kSheet,
  kBodies  // those that it changes, or the one that it begins
};
}  // namespace QNxSweepState

// The states of a pushed face
namespace QNxMoveFaceState {
enum EPosition : std::size_t { kFaces, kBodies, kType, kDistance, kDimensions, kTransform = 12 };
}  // namespace QNxMoveFaceState

// The states of a bend. Two of radius, angle and arc length are given.
namespace QNxBendState {
enum EPosition : std::size_t {
  kLine,  // of a sketch on the body
  kGiven,
  kRadius,
  kAngle,
  kArc,
  kFlip,   // away from the sketch
  kSide,   // where the arc lies
  kMoved,  // the part that turns
  kBody,
  kDimensions
};
}  // namespace QNxBendState

// The states of a patch. One over a single profile has only its wires and the body.
namespace QNxBoundaryPatchState {
enum EPosition : std::size_t { kWires, kLoops, kTension = 3, kNewBody, kRails, kNewBodyOfProfile = 1 };
}  // namespace QNxBoundaryPatchState

// The states of each boundary, of each set of edges or curves that share a condition, and of the pieces of these sets
// and of each rail
namespace QNxPatchLoopState {
enum EPosition : std::size_t { kSets };
}  // namespace QNxPatchLoopState
namespace QNxPatchSetState {
enum EPosition : std::size_t { kCondition, kWeight, kPieces };
}  // namespace QNxPatchSetState
namespace QNxPatchPieceState {
enum EPosition : std::size_t {
  kOn,   // wires of one curve, an edge, a vertex or a point
  kFace  // beside the edge
};
}  // namespace QNxPatchPieceState
