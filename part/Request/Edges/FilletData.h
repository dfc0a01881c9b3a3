#pragma once

#include <string>
#include <vector>

#include "yl/feature/InputModel.h"

// Edges that are rounded alike. The name is that of the parameter that a feature has already.
struct FilletSet {
  PickList edges{zox::EntityKind::Edge};
  std::wstring radius, name;
  bool isSmooth = false;  // also in its curvature
};

// An edge along which the radius changes
struct ChangingFillet {
  struct Between {
    std::wstring place, radius, name;  // a share of the way from the start of the edge; the name is that of the radius
  };

  PickList edge{zox::EntityKind::Edge};
  std::wstring start, end, name;  // that of the radius at the start
  std::vector<Between> between;
};

// Inputs of a fillet: edges, of one or several bodies, with their radii. Those in which they go on smoothly are rounded
// with them.
//   [{…}#1] Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect … | Radius0 = String "rim = 2 mm" |;
class FilletData : public InputModel {
 public:
  explicit FilletData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  YLX_INPUT(std::vector<FilletSet>, Radii, radii_);
  YLX_INPUT(std::vector<ChangingFillet>, ChangingRadii, changing_);
};
