#pragma once

#include <array>
#include <cstdint>

#include "hwx/HWxResult.h"
#include "ulo/UloGeometry.h"
#include "wrg/WrgMatrix3d.h"

class ZOxBODY;

namespace MPFLAGS {
enum RequestorFlags : std::uint32_t { eNone = 1, eGiven = 2, eComputed = 3 };
}

// A request for mass properties: which ones are wanted, and the values that replace the user's own ones
struct ZOxMassPropRequestor {
  std::uint32_t wanted = 0xFF;  // validity bits of the state; 0x40: cosmetic values zeroed, 0x80: quantities written
  double tolerances[2] = {0.01, 0.01};  // the results are exact
  bool hasDensity = false;
  double density = 1;
  std::uint32_t massMode = MPFLAGS::eNone;
  double mass = 0;
  std::uint32_t volumeMode = MPFLAGS::eNone;
  double volume = 0;
  bool store = true;
  bool activate = false;  // never passed on to another document

  ZOxMassPropRequestor() = default;
  ZOxMassPropRequestor(std::uint32_t wanted, double tolerance1, double tolerance2, bool hasDensity, double density,
                       std::uint32_t massMode, double mass, std::uint32_t volumeMode, double volume, bool store,
                       bool activate)
      : wanted(wanted),
        tolerances{tolerance1, tolerance2},
        hasDensity(hasDensity),
        density(density),
        massMode(massMode),
        mass(mass),
        volumeMode(volumeMode),
        volume(volume),
        store(store),
        activate(activate) {}
};

// The mass properties of a body or of several together.
struct ZOxMassPropState {
  enum EValid : std::uint8_t {
    eVolume = 1,
    eMass = 2,
    eCentre = 4,
    eInertia = 8,
    eDensity = 16,
    eArea = 0x20,
    ePrincipal = 0xC0,
    eAll = 0xFF,
  };
  enum EOverride : std::uint32_t { eNotOverridden = 1, eByUser = 2, eFromOnlyBody = 3 };

  double volume = 0;
  double mass = 0;
  double area = 0;
  std::array<std::uint64_t, 2> volumeTag{};  // travels with an overridden volume
  std::uint8_t valid = 0;
  double density = 1;
  std::uint32_t massOverride = eNotOverridden;
  std::uint32_t volumeOverride = eNotOverridden;
  WrgPoint3d centre;
  WrgMatrix3d inertia = WrgMatrix3d::scaling(0);  // about the centre
  bool hasQuantities = false;
  std::array<double, 3> quantities{};  // mass, volume and area as last published
  std::array<double, 3> cosmetic{};

  // Forgets all values but those that the user has set.
  void Invalidate();
  void ClearOverrides(bool ofMass, bool ofVolume);
  void SetQTYProperties(double ofMass, double ofVolume, double ofArea);
  void SetCosmeticProperties(double a, double b, double c) { cosmetic = {a, b, c}; }

  // Whether a value that is asked for is missing, or no longer right. A mass of the user's own gives the density,
  // whatever the material.
  bool RecalcRequired(const ZOxMassPropRequestor& requestor, double wantedDensity) const;
  // Computes what is asked for; an empty body gives zeros.
  HWxResult Calculate(const ZOxBODY& body, double ofDensity, const ZOxMassPropRequestor& requestor);
  void SetDensity(double ofDensity);  // the mass follows, unless it is the user's
  void TransformBy(const WrgMatrix3d& matrix);
  ZOxMassPropState& operator+=(const ZOxMassPropState& other);
  void Reset() { *this = {}; }

  bool operator==(const ZOxMassPropState&) const = default;
  template <class Visit>
  void Members(Visit visit) {
    visit(volume), visit(mass), visit(area);
    visit(volumeTag[0]), visit(volumeTag[1]);
    visit(valid), visit(density), visit(massOverride), visit(volumeOverride);
    visit(centre), visit(inertia);
    visit(hasQuantities);
    for (double& value : quantities) visit(value);
    for (double& value : cosmetic) visit(value);
  }
};
