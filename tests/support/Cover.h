#pragma once

#include <numbers>

#include "Bodies.h"
#include "Ok.h"
#include "PartFixture.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"

// The part of examples/cover.txt: a plate with a bore, a pattern of the bore, and a pin beside them.
struct Cover : testing::Test {
  static constexpr double kPlate = 72, kBore = 0.16 * std::numbers::pi, kPin = 0.48 * std::numbers::pi;

  Cover();

  UloRef<QNxFeature> Feature(size_t index) const { return part->GetPart()->GetAllFeatures().at(index); }
  UloRef<QNxFeature> Plate() const { return Feature(0); }
  UloRef<QNxFeature> Bore() const { return Feature(1); }
  UloRef<QNxFeature> Pattern() const { return Feature(2); }
  UloRef<QNxFeature> Pin() const { return Feature(3); }

  Part part;
};
