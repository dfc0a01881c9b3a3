#pragma once

#include <numbers>
#include <optional>
#include <span>
#include <vector>

#include "hwx/HWxResult.h"
#include "wrg/WrgPoint3d.h"
#include "zo/body/Topology.h"

// Bodies whose sides run from section to section.
namespace zox {

enum ELoftError : std::uint32_t {
  E_LoftSections = 0xE00C0030,   // don't fit together, or lie in one plane
  E_LoftCondition = 0xE00C0031,  // has no faces to go on with, or a weight or an angle that can't be
  E_LoftRails = 0xE00C0032,      // miss a section, or cross
  E_LoftPath = 0xE00C0033,       // misses a section, or has a corner
  E_LoftMapping = 0xE00C0034,    // points in another order on some section
  E_LoftCrossesItself = 0xE00C0035,
  E_LoftArea = 0xE00C0037  // not above zero, or beyond the ends of the line
};

// The way in which the sides leave the first section and arrive at the last one, or run beside a rail
struct LoftCondition {
  enum class EWay { Free, Angle, Tangent, Smooth };
  struct FaceBeside {
    TopologyPtr body;
    std::uint32_t face = kNoIndex;
  };

  EWay way = EWay::Free;
  double weight = 1;  // how far the sides keep to it
  // The angle to the plane of the section, for EWay::Angle. Below a right angle the sides lean out.
  double angle = std::numbers::pi / 2;
  std::vector<FaceBeside> faces{};  // that Tangent and Smooth go on with: each edge of the wire is one of theirs
  WrgVector3d normal{};             // of the plane that the sides touch at a point; none: across the way there
  bool isFlipped = false;           // the sides turn back beside the faces
};

// A wire, or a point in its place, through which the loft passes. Points are for the ends.
struct LoftSection {
  TopologyPtr wire{};
  WrgPoint3d point{};
  LoftCondition condition{};         // of the first and the last section
  std::vector<TopologyPtr> holes{};  // within the wire
};

struct LoftRail {
  TopologyPtr wire{};
  LoftCondition condition{};  // of a rail at the ends of open sections
};

// A place on the centre line: at a section, next to a point, or so far from the first section
struct LoftPlace {
  int section = -1;
  std::optional<WrgPoint3d> point{};
  double distance = 0;
  bool isShare = false;  // of the way to the last section; of a closed loft, all the way round
};

// The area that the outline is to have at a place of the centre line
struct LoftArea {
  LoftPlace at{};
  double area = 0;
  bool isFactor = false;  // of the area that it has by itself
};

// The input of a loft
struct LoftForm {
  std::vector<LoftSection> sections{};
  std::vector<LoftRail> rails{};                   // through all sections
  TopologyPtr path{};                              // the centre line
  std::vector<LoftArea> areas{};                   // along it
  std::vector<std::vector<WrgPoint3d>> mapping{};  // points that belong together, one on each section
  bool isClosed = false;                           // goes on from the last section to the first
  bool mergesFaces = false;                        // where pieces of the sections go on smoothly
  bool isSheet = false;
};

// Makes a section of the wires of a profile, of which one lies round all others.
HWxResult MakeLoftSection(std::span<const TopologyPtr> wires, LoftSection& section);

// Makes the body or sheet. Sides are named after the edges of the first section, so they stay when sections move,
// change or are added behind it.
HWxResult Loft(FeatureName feature, const LoftForm& form, TopologyPtr& made);

}  // namespace zox
