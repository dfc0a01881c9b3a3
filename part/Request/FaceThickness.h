#pragma once

#include <optional>
#include <string>
#include <vector>

#include "yl/feature/InputModel.h"

// Faces that share a thickness, or an offset, of their own.
struct FaceThickness {
  PickList faces{zox::EntityKind::Face};
  std::wstring text;  // expression
  std::wstring name;  // of the parameter, when a feature has one
};

namespace FaceThicknesses {
// A line has the faces of all sets one after the other, and how many each set has. False when the two don't fit.
using Names = std::vector<std::vector<_GeomId>>;
bool PassFaces(YLxLine& line, const wchar_t* counts, const wchar_t* faces, Names& names);

// They become the QNxThicknessOverrideSet at this position of a feature. An edit gives parameters that have a name
// their new expressions. Answers the parameters that were made; none when an expression can't be used, or a named
// parameter is gone.
using Made = std::vector<UloRef<UloIDed>>;
std::optional<Made> Set(FeatureStates& states, std::size_t position, const std::vector<FaceThickness*>& sets);
// The sets of a feature. A face that several have goes to the first.
std::vector<FaceThickness> Read(const FeatureStates& states, std::size_t position);
// Takes out the faces that the feature doesn't find any more: its dialog couldn't show them, and no edit could name
// them.
void LeaveOutLost(const FeatureStates& states, std::vector<ZOxENTITY>& faces);
}  // namespace FaceThicknesses
