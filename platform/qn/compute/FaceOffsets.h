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
// The distances with the names that the faces have in the body, for a step that changes the faces themselves
std::vector<zox::FaceDistance> InBody(const zox::Topology& body, std::vector<zox::FaceDistance> faces);
