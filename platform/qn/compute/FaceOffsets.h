#pragma once

#include <unordered_map>
#include <vector>

#include "qn/compute/QNxFeatureStep.h"
#include "zo/offset/OffsetBody.h"

class QNxThicknessOverrideSet;

// Faces of several bodies with their distances, as a feature finds them.
using FaceOffsets = std::unordered_map<UloRef<QNxBody>, std::vector<zox::FaceDistance>>;

HWxResult FindFaces(QNxFeatureStep& step, const UloRef<QNxSet>& faces, double distance, FaceOffsets& found);
HWxResult FindFaces(QNxFeatureStep& step, const UloRef<QNxThicknessOverrideSet>& own, FaceOffsets& found);
