#pragma once

#include <functional>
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
using Sets = std::vector<FaceThickness*>;

// A line has the faces of all sets one after the other, and how many each set has. Reading adds the sets. When the two
// don't fit, `refuse` makes the error of the line, which gets the reason below it.
void PassFaces(YLxLine& line, const wchar_t* counts, const wchar_t* faces, Sets& sets,
               const std::function<FaceThickness*()>& add, const std::function<HWxResult()>& refuse);

// Sets the QNxThicknessOverrideSet at this position of a feature. An edit gives parameters that have a name their new
// expressions; `made` gets the others. False when an expression can't be used, or a named parameter is gone.
bool Set(FeatureStates& states, std::size_t position, Sets sets, std::vector<UloRef<UloIDed>>& made);
// The sets of a feature. A face that several have goes to the first.
std::vector<FaceThickness> Read(FeatureStates& states, std::size_t position);
// Takes out the faces at this position that the feature doesn't find any more: its dialog couldn't show them, and no
// edit could name them.
void LeaveOutLost(const FeatureStates& states, std::size_t position, PickList& faces);
}  // namespace FaceThicknesses
