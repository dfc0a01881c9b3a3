/*
 * Adds to a picked face, edge or piece of sketch geometry where the triad goes and what the pick
 * is for. Each selection class joins a node selection with the same small interface, so a command
 * can read the points without knowing which of the three was picked.
 */
#pragma once

#include <optional>

#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"

// The place of a direct edit's triad on what was picked for it.
class YLxOriginSelectionInterface {
 public:
  using Point = std::optional<WrgPoint3d>;

  bool IsAlignment() const { return isAlignment_; }  // else it is the origin
  bool HasPickPoint() const { return pickPoint_.has_value(); }
  // Gives a default point when none was set, so ask HasPickPoint first where the difference
  // matters.
  WrgPoint3d PickPoint() const { return pickPoint_.value_or(WrgPoint3d()); }
  void SetPickPoint(const WrgPoint3d& point) { pickPoint_ = point; }
  bool HasAxisPoint() const { return axisPoint_.has_value(); }
  WrgPoint3d AxisPoint() const { return axisPoint_.value_or(WrgPoint3d()); }  // to which an axis runs
  void SetAxisPoint(const WrgPoint3d& point) { axisPoint_ = point; }
  // The argument has no effect on the result.
  int FacePickPointSubType(bool = true) const { return subType_; }  // which point of a face; kept for the commands
  void SetFacePickPointSubType(int subType) { subType_ = subType; }

 protected:
  // Protected, since this is only ever a part of a selection. Either point may be left empty.
  YLxOriginSelectionInterface(bool isAlignment, const Point& origin, const Point& axis)
      : isAlignment_(isAlignment), pickPoint_(origin), axisPoint_(axis) {}

 private:
  bool isAlignment_;
  // Empty is not the same as a point at the origin, hence optional.
  Point pickPoint_, axisPoint_;
  int subType_ = 0;
};

class YLxDirectFaceSelection : public KVxFaceSelectionBase, public YLxOriginSelectionInterface {
  AFX_RUNTIME_CLASS(YLxDirectFaceSelection, KVxFaceSelectionBase)

 public:
  // The two points go separate ways: point to the selection, as the place of the pick, and origin
  // to the interface, as the pick point of the triad.
  YLxDirectFaceSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxFACE& face, const TQxScenePath& path,
                         const WrgPoint3d& point, bool isAlignment, const Point& origin = {}, const Point& axis = {})
      : KVxFaceSelectionBase(bodyNode, face, 0, path, point), YLxOriginSelectionInterface(isAlignment, origin, axis) {}
};

class YLxDirectEdgeSelection : public KVxBodyNodeSelection, public YLxOriginSelectionInterface {
  AFX_RUNTIME_CLASS(YLxDirectEdgeSelection, KVxBodyNodeSelection)

 public:
  YLxDirectEdgeSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxEDGE& edge, const TQxScenePath& path,
                         const WrgPoint3d& point, bool isAlignment, const Point& origin = {}, const Point& axis = {})
      : KVxBodyNodeSelection(bodyNode, edge, 0, path, point), YLxOriginSelectionInterface(isAlignment, origin, axis) {}
};

class NFxDirectSelection : public KVxNodeSelection, public YLxOriginSelectionInterface {
  AFX_RUNTIME_CLASS(NFxDirectSelection, KVxNodeSelection)

 public:
  NFxDirectSelection(const UloRef<QNxGeometry2>& geometry, const TQxScenePath& path, const WrgPoint3d& point,
                     bool isAlignment, const Point& origin = {}, const Point& axis = {})
      : KVxNodeSelection(geometry, path, point), YLxOriginSelectionInterface(isAlignment, origin, axis) {}
  // Holds because the constructor takes only sketch geometry as the node.
  UloRef<QNxGeometry2> GetGeometry() const { return UloRef<QNxGeometry2>::Trusted(Node()); }
};
