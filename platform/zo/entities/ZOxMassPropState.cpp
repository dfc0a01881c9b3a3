/*
 * Keeps the mass properties of a body in step with each other: computes them from the measured
 * shape, adapts them to a new density or a transformation, and adds up several bodies. The bits in
 * valid tell which values may be used. Overridden values outlast Invalidate and Calculate until
 * ClearOverrides lets them go.
 */
#include "zo/entities/ZOxMassPropState.h"

#include <cmath>

#include "zo/body/Measure.h"
#include "zo/handles/ZOxENTITY.h"

namespace {

// Touches only the 3 by 3 part; the translation column stays as it is.
WrgMatrix3d Scaled(const WrgMatrix3d& inertia, double factor) {
  WrgMatrix3d scaled = inertia;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) scaled(row, column) *= factor;
  }
  return scaled;
}

// The inertia that a point mass adds about an axis system this far away
WrgMatrix3d OfPoint(double mass, const WrgVector3d& away) {
  const double at[] = {away.x, away.y, away.z};
  WrgMatrix3d inertia;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      // The parallel axis theorem: a mass of 2 at (3, 0, 0) gives 0, 18 and 18 on the diagonal.
      inertia(row, column) = mass * ((row == column ? away.dot(away) : 0) - at[row] * at[column]);
    }
  }
  return inertia;
}

void AddTo(WrgMatrix3d& inertia, const WrgMatrix3d& other) {
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) inertia(row, column) += other(row, column);
  }
}

}  // namespace

void ZOxMassPropState::Invalidate() {
  // Masking can't set a bit that was clear. With only the mass overridden, 0xFF becomes 2.
  valid &= (massOverride != eNotOverridden ? eMass : 0) | (volumeOverride != eNotOverridden ? eVolume : 0);
}

void ZOxMassPropState::ClearOverrides(bool ofMass, bool ofVolume) {
  if (ofMass && massOverride != eNotOverridden) {
    massOverride = eNotOverridden;
    valid &= ~eMass;
  }
  if (ofVolume && volumeOverride != eNotOverridden) {
    volumeOverride = eNotOverridden;
    volumeTag = {};
    valid &= ~eVolume;
  }
}

void ZOxMassPropState::SetQTYProperties(double ofMass, double ofVolume, double ofArea) {
  hasQuantities = true;
  quantities = {ofMass, ofVolume, ofArea};
}

bool ZOxMassPropState::RecalcRequired(const ZOxMassPropRequestor& requestor, double wantedDensity) const {
  constexpr std::uint32_t values = eAll & ~ePrincipal;  // the others say what to do with the answer
  // The tolerance is relative: at a density of 7850, a difference of up to 7.85e-9 counts as none.
  const bool isOther = std::abs(wantedDensity - density) > 1e-12 * std::abs(density);
  return (requestor.wanted & values & ~valid) != 0 || (isOther && massOverride == eNotOverridden);
}

HWxResult ZOxMassPropState::Calculate(const ZOxBODY& body, double ofDensity, const ZOxMassPropRequestor&) {
  zox::Measures measures;
  if (const zox::TopologyPtr& shape = body.Topology()) HWX_TRY(zox::Measure(*shape, measures));
  if (volumeOverride == eNotOverridden) volume = measures.volume;
  if (massOverride == eNotOverridden) mass = measures.volume * ofDensity;
  area = measures.area;
  // Needs the volume and mass set above. A user's mass of 10 in a volume of 2 gives 5; without
  // volume there is nothing to divide by, so the given density stands.
  density = massOverride != eNotOverridden && volume != 0 ? mass / volume : ofDensity;
  centre = measures.centre;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) inertia(row, column) = measures.inertia[row][column] * density;
  }
  valid = eAll;
  return {};
}

void ZOxMassPropState::SetDensity(double ofDensity) {
  if (density != 0) {
    inertia = Scaled(inertia, ofDensity / density);
  } else if (ofDensity != 0) {
    valid &= ~(eInertia | ePrincipal);  // that of a body without mass says nothing of it
  }
  density = ofDensity;
  if (massOverride == eNotOverridden) mass = volume * density;
  valid |= eDensity;
}

void ZOxMassPropState::TransformBy(const WrgMatrix3d& matrix) {
  // The X axis stands for all three, so the matrix must scale evenly.
  const double scale = (matrix * WrgVector3d::kXAxis).length();
  centre = matrix * centre;
  volume *= std::pow(scale, 3);
  mass *= std::pow(scale, 3);
  area *= scale * scale;
  // The matrix brings the scale in twice, the mass thrice.
  WrgMatrix3d turn = matrix, back;
  for (int row = 0; row < 3; ++row) {
    turn(row, 3) = 0;
    for (int column = 0; column < 3; ++column) back(row, column) = matrix(column, row);
  }
  // At a scale of 2 the product brings 4 and the mass 8, so the inertia grows 32 times.
  inertia = Scaled(turn * inertia * back, std::pow(scale, 3));
}

ZOxMassPropState& ZOxMassPropState::operator+=(const ZOxMassPropState& other) {
  // A sum without valid values counts as empty and takes over the other state whole, overrides
  // included.
  if (valid == 0) return *this = other;
  const double whole = mass + other.mass;
  if (whole != 0) {
    const WrgPoint3d common = centre + (other.centre - centre) * (other.mass / whole);
    AddTo(inertia, OfPoint(mass, centre - common));
    AddTo(inertia, other.inertia);
    AddTo(inertia, OfPoint(other.mass, other.centre - common));
    // Moved only now, because the shifts above need the old centre. Masses of 1 and 3 at x = 0 and
    // 4 meet at 3.
    centre = common;
  }
  volume += other.volume;
  mass = whole;
  area += other.area;
  // A value of the sum is valid only if it was so in both.
  valid &= other.valid;
  if (volume != 0) density = mass / volume;
  massOverride = volumeOverride = eNotOverridden;  // of one body only
  volumeTag = {};
  return *this;
}
