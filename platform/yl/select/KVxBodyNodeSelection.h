#pragma once

#include "wrg/BBox.h"
#include "yl/select/KVxPartSelection.h"
#include "zo/entities/Entities.h"
#include "zo/entities/PartAt.h"

class KVxBodyNode;

// An entity of a body: a face, an edge, a vertex or a loop.
class KVxBodyNodeSelection : public KVxPartSelectionBase {
  AFX_RUNTIME_CLASS(KVxBodyNodeSelection, KVxPartSelectionBase)

 public:
  const UloRef<KVxBodyNode>& GetBodyNode() const { return bodyNode_; }
  const ZOxENTITY& GetEntity() const { return entity_; }
  ZOxFACE Face() const { return ZOxFACE(entity_); }  // null when another kind was picked
  ZOxEDGE Edge() const { return ZOxEDGE(entity_); }
  int GetGeomType(bool = true) const { return geomType_; }  // 0: not told
  const BBox& GetBox() const { return box_; }

  Pick GetPick() const override { return {bodyNode_, entity_, 0}; }
  // The point tells which of several flush faces is meant.
  void SetClosestPoint(const WrgPoint3d& point) override {
    KVxPartSelectionBase::SetClosestPoint(point);
    entity_ = At(entity_, point);
  }

 protected:
  KVxBodyNodeSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxENTITY& entity, int geomType,
                       const TQxScenePath& path, const WrgPoint3d& point, const BBox& box = {})
      : KVxPartSelectionBase(path, point),
        bodyNode_(bodyNode),
        entity_(At(entity, point)),
        geomType_(geomType),
        box_(box) {}

 private:
  KVxBodyNodeSelection() = delete;
  static ZOxENTITY At(const ZOxENTITY& entity, const WrgPoint3d& point) {
    return point == WrgPoint3d() ? entity : zox::part_at(entity, point);
  }

  UloRef<KVxBodyNode> bodyNode_;
  ZOxENTITY entity_;
  int geomType_;
  BBox box_;
};

class KVxFaceSelectionBase : public KVxBodyNodeSelection {
  AFX_RUNTIME_CLASS(KVxFaceSelectionBase, KVxBodyNodeSelection)

 protected:
  using KVxBodyNodeSelection::KVxBodyNodeSelection;
};

class KVxFaceSelection : public KVxFaceSelectionBase {
  AFX_RUNTIME_CLASS(KVxFaceSelection, KVxFaceSelectionBase)

 public:
  KVxFaceSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxFACE& face, int geomType, const TQxScenePath& path,
                   const WrgPoint3d& point, const WrgPoint3d& secondPoint, const WrgVector3d& direction,
                   const BBox& box)
      : KVxFaceSelectionBase(bodyNode, face, geomType, path, point, box),
        secondPoint_(secondPoint),
        direction_(direction) {}

  const WrgPoint3d& GetSecondPoint() const { return secondPoint_; }
  const WrgVector3d& GetDirection() const { return direction_; }  // in which it was looked at
  // Kept for the commands.
  bool IsFlagOn() const { return flag_; }
  void SetFlag(bool on) { flag_ = on; }

 private:
  WrgPoint3d secondPoint_;
  WrgVector3d direction_;
  bool flag_ = false;
};

class KVxEdgeSelection : public KVxBodyNodeSelection {
  AFX_RUNTIME_CLASS(KVxEdgeSelection, KVxBodyNodeSelection)

 public:
  KVxEdgeSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxEDGE& edge, int geomType, const TQxScenePath& path,
                   const WrgPoint3d& point, const BBox& box)
      : KVxBodyNodeSelection(bodyNode, edge, geomType, path, point, box) {}
};

// A point anywhere on an edge
class KVxEdgePointSelection : public KVxBodyNodeSelection {
  AFX_RUNTIME_CLASS(KVxEdgePointSelection, KVxBodyNodeSelection)

 public:
  KVxEdgePointSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxEDGE& edge, const TQxScenePath& path,
                        const WrgPoint3d& point, int markerStyle, const BBox& box)
      : KVxBodyNodeSelection(bodyNode, edge, 0, path, point, box), markerStyle_(markerStyle) {}
  int GetMarkerStyle() const { return markerStyle_; }

 private:
  int markerStyle_;
};

class KVxLoopSelection : public KVxBodyNodeSelection {
  AFX_RUNTIME_CLASS(KVxLoopSelection, KVxBodyNodeSelection)

 public:
  KVxLoopSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxLOOP& loop, const TQxScenePath& path,
                   const WrgPoint3d& point, const BBox& box)
      : KVxBodyNodeSelection(bodyNode, loop, 0, path, point, box) {}
  ZOxLOOP GetLoop() const { return ZOxLOOP(GetEntity()); }
};

class KVxVertexSelection : public KVxBodyNodeSelection {
  AFX_RUNTIME_CLASS(KVxVertexSelection, KVxBodyNodeSelection)

 public:
  KVxVertexSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxVERTEX& vertex, const TQxScenePath& path)
      : KVxBodyNodeSelection(bodyNode, vertex, 0, path, zox::get_position(vertex)) {}
  ZOxVERTEX Vertex() const { return ZOxVERTEX(GetEntity()); }
};

class KVxEdgeMidpointSelection : public KVxBodyNodeSelection {
  AFX_RUNTIME_CLASS(KVxEdgeMidpointSelection, KVxBodyNodeSelection)

 public:
  KVxEdgeMidpointSelection(const UloRef<KVxBodyNode>& bodyNode, const ZOxEDGE& edge, const TQxScenePath& path,
                           const WrgPoint3d& point, const BBox& box)
      : KVxBodyNodeSelection(bodyNode, edge, 0, path, point, box) {}
};
