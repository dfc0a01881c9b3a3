#pragma once

#include <optional>

#include "gz/GZxSelection.h"
#include "yl/YLxLine.h"
#include "yl/feature/FeatureStates.h"
#include "zo/entities/GeomId.h"

class QNxGeometry2;

// The pick that places a direct edit or from which it is measured, as a dialog, a transcript line and a feature have
// it.
class DirectReference {
 public:
  const SmartPtr<GZxSelection>& GetSelection() const { return pick_; }
  void SetSelection(const SmartPtr<GZxSelection>& pick);
  bool IsSet() const { return pick_ || kind_ != E_Other; }

  // The slot is the number behind each key.
  void Keys(YLxLine& line, const UloRef<QNxPart>& part, int slot);

  // Geometry that follows the pick; none where the pick doesn't tell what is asked for.
  HWxResult MakeReferenceGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& geometry) const;
  HWxResult MakeTriadAxisGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& axis) const;
  // The axis is null when the origin tells the direction, too.
  HWxResult MakeTriadOriginGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& origin,
                                    UloRef<QNxGeometry3>& axis) const;
  // The way back
  void MakeSelectionFromGeometry(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& geometry);
  void MakeTriadSelection(const UloRef<QNxPart>& part, const UloRef<QNxGeometry3>& origin,
                          const UloRef<QNxGeometry3>& axis, bool isAlignment);

 private:
  // Kinds as lines have them. The direct ones know where the triad was put on them.
  enum EKind : int {
    E_Other,
    E_DirectFace,
    E_DirectEdge,
    E_DirectDrawn,
    E_Face,
    E_Edge,
    E_Midpoint,
    E_Vertex,
    E_Curve,
    E_Ellipse,
    E_SketchPoint,
    E_SketchMidpoint,
    E_Workpoint,
    E_Workaxis,
    E_AxisVector,
    E_Workplane,
    E_PlaneNormal
  };
  static EKind GetDirectSelectionKind(const GZxSelection& pick);
  bool IsDirect() const { return kind_ >= E_DirectFace && kind_ <= E_DirectDrawn; }
  bool IsEntity() const { return (IsDirect() && kind_ != E_DirectDrawn) || (kind_ >= E_Face && kind_ <= E_Vertex); }
  bool IsDrawn() const { return kind_ == E_DirectDrawn || (kind_ >= E_Curve && kind_ <= E_SketchMidpoint); }

  void EntityKeys(YLxLine& line);
  void DrawnKeys(YLxLine& line);
  void TriadKeys(YLxLine& line);
  HWxResult FindEntity(const UloRef<QNxPart>& part, ZOxENTITY& entity) const;
  HWxResult MakeGeometry(const FeatureStates& states, UloRef<QNxGeometry3>& geometry) const;

  SmartPtr<GZxSelection> pick_;
  EKind kind_ = E_Other;
  _GeomId entity_{};  // as it was when it was picked: the edit may change it
  int detail_ = 0;    // which point of a face, which end of an edge (1, 2), or the type of the geometry
  UloRef<QNxGeometry2> drawn_;
  UloRef<QNxGeometry3> geometry_;
  bool isFlipped_ = false, isAlignment_ = false;
  std::optional<WrgPoint3d> origin_, axis_;
};
