#pragma once

#include <array>
#include <optional>
#include <vector>

#include "gz/GZxSelection.h"
#include "tq/TQxScenePath.h"
#include "yl/feature/FeatureStates.h"
#include "zo/handles/ZOxENTITY.h"

class QNxStateRow;

// The points where a curve or edge begins and ends; nothing when it is closed, or no curve.
using CurveEnds = std::optional<std::array<WrgPoint3d, 2>>;

// A piece of the border of a patch, or one that guides it: an edge or vertex of a body, a curve or point of a sketch,
// or a work point. Each has a row of states.
struct BP3dPiece {
  ZOxENTITY entity{};
  ZOxENTITY face{};  // beside the edge, with which the patch may go on
  UloRef<QNxState> drawn{};

  static BP3dPiece Of(const QNxStateRow& row);
  static BP3dPiece Of(const UloRef<QNxState>& state);  // an edge, or something drawn
  static BP3dPiece Of(const SmartPtr<GZxSelection>& pick);

  void States(FeatureStates& own) const;  // of a feature that is made or edited
  bool IsThatOf(const QNxStateRow& row) const;
  CurveEnds Ends() const;
  SmartPtr<GZxSelection> Pick(const UloRef<QNxPart>& part, const TQxScenePath& path) const;
};

// The ends of curves, and how many meet at each
class MeetingEnds {
 public:
  void Add(const CurveEnds& ends);
  bool AreClosed() const;  // each curve goes on in just one other
  bool IsFree(const WrgPoint3d& end) const;

 private:
  struct PointCountPair {
    WrgPoint3d point;
    std::uint32_t count = 0;
  };
  std::vector<PointCountPair> ends_;
};
