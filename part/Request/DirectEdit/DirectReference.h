#pragma once

#include "gz/GZxSelection.h"
#include "yl/YLxLine.h"
#include "yl/feature/FeatureStates.h"
#include "zo/GeomId.h"

class QNxPoint2;

// What was picked to place a direct edit or to measure it from, as a dialog, a transcript line and a feature have it.
class DirectReference {
 public:
  const SmartPtr<GZxSelection>& GetSelection() const { return pick_; }
  void SetSelection(const SmartPtr<GZxSelection>& pick);
  bool IsSet() const { return pick_ || kind_ != E_Other; }

  // The slot is the number behind each key.
  void Keys(YLxLine& line, const UloRef<QNxPart>& part, int slot);
  // Geometry that follows it; none for what tells neither a place nor a direction.
  HWxResult Make(const FeatureStates& states, UloRef<QNxGeometry3>& geometry) const;
  void Read(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry);

 private:
  // As lines have them.
  enum EKind : int {
    E_Other,
    E_Face = 4,
    E_Edge,
    E_Midpoint,
    E_Vertex,
    E_SketchPoint = 10,
    E_Workpoint = 12,
    E_Workaxis,
    E_Workplane = 15
  };
  bool IsEntity() const { return kind_ >= E_Face && kind_ <= E_Vertex; }
  zox::EntityKind GetEntityKind() const;

  SmartPtr<GZxSelection> pick_;
  EKind kind_ = E_Other;
  _GeomId entity_{};  // as it was when it was picked: the edit may change it
  UloRef<QNxPoint2> drawn_;
  UloRef<QNxGeometry3> geometry_;
};
