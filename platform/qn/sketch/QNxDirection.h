#pragma once

#include "qn/sketch/QNxGeometry3.h"
#include "zo/handles/ZOxENTITY.h"

// A direction that was picked: along an edge or an axis, or at right angles to a face or plane. A round face gives its
// axis.
class QNxDirection {
 public:
  enum EDirectionType { E_None = 0, E_Edge = 1, E_Axis = 2, E_Face = 3, E_WorkPlane = 7 };

  EDirectionType GetType() const { return type_; }
  bool IsEmpty() const { return type_ == E_None; }
  void Clear() { *this = QNxDirection(); }
  void SetEdge(const ZOxEDGE& edge) { Set(edge ? E_Edge : E_None, edge, nullptr); }
  void SetFace(const ZOxFACE& face) { Set(face ? E_Face : E_None, face, nullptr); }
  void SetAxis(const UloRef<QNxLine3>& axis) { Set(axis ? E_Axis : E_None, {}, axis); }
  void SetPlane(const UloRef<QNxPlane>& plane) { Set(plane ? E_WorkPlane : E_None, {}, plane); }

  const ZOxENTITY& GetEntity() const { return entity_; }                 // null for work geometry
  const UloRef<QNxGeometry3>& GetGeometry() const { return geometry_; }  // null for an entity
  WrgVector3d GetDirection(bool flip) const;                             // of length 1; zero when there is none

 private:
  void Set(EDirectionType type, const ZOxENTITY& entity, const UloRef<QNxGeometry3>& geometry) {
    type_ = type;
    entity_ = entity;
    geometry_ = geometry;
  }

  EDirectionType type_ = E_None;
  ZOxENTITY entity_;
  UloRef<QNxGeometry3> geometry_;
};
