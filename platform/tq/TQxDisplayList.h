#pragma once

#include <array>
#include <vector>

#include "tq/TQxSceneNode.h"
#include "wrg/WrgLineSeg3d.h"

class TQxDisplayList;
class TQxGraphicsContext;
class TQxPrimAttrCtx;
class TQxPrimAttrStack;

struct TQxDLContext {};

// A pick, as the items of a display list are asked about it.
class TQxDLSelectionContext : public TQxDLContext {
 public:
  TQxDLSelectionContext(const WrgLineSeg3d& ray, double tolerance) : ray_(ray), tolerance_(tolerance) {}
  const WrgLineSeg3d& GetRay() const { return ray_; }
  double GetTolerance(const WrgPoint3d&) const { return tolerance_; }

 private:
  WrgLineSeg3d ray_;
  double tolerance_;
};

// Something that a display list draws. Stands in one list.
class TQxDisplayListItem : public UloIDed {
  ULO_PERSISTENT(TQxDisplayListItem, UloIDed, 0)

 public:
  virtual void OnDraw(TQxGraphicsContext*, TQxPrimAttrCtx*) {}
  virtual BBox BoundingBox(TQxDLContext* context) { return {}; }
  virtual BBox BoundingBoxInWorld(TQxDLContext* context) { return BoundingBox(context).TransformedBy(GetNetXform()); }
  // Whether a pick meets the item, and where.
  virtual bool OnQualify(TQxDLSelectionContext*, WrgPoint3d& hit) { return false; }
  virtual UloRef<TQxDisplayListItem> Clone(UloSegment* segment) { return {}; }
  // The transform from the item's coordinates to those of the outermost list
  WrgMatrix3d GetNetXform() const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(list_);
  }

 protected:
  TQxDisplayListItem() = default;
  void OnDelete() override;

 private:
  friend class TQxDisplayList;

  UloField<UloRef<TQxDisplayList>> list_;
};

class TQxDisplayList : public TQxDisplayListItem {
  ULO_PERSISTENT(TQxDisplayList, TQxDisplayListItem, 0)

 public:
  TQxDisplayList() = default;

  const std::vector<UloRef<TQxDisplayListItem>>& GetItems() const { return items_; }
  void Add(const UloRef<TQxDisplayListItem>& item);
  void RemoveAll();  // deletes the items
  const WrgMatrix3d& GetXform() const { return xform_; }
  void SetXform(const WrgMatrix3d& xform) { xform_ = xform; }
  // Made when it is first asked for.
  UloRef<TQxPrimAttrStack> GetAttributes();
  BBox BoundingBox(TQxDLContext* context) override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxDisplayListItem>(this);
    a(items_);
    a(xform_);
    a(attributes_);
  }

 protected:
  void OnDelete() override;

 private:
  friend class TQxDisplayListItem;

  UloField<std::vector<UloRef<TQxDisplayListItem>>> items_;
  UloField<WrgMatrix3d> xform_;
  UloField<UloRef<TQxPrimAttrStack>> attributes_;
};

// A scene node with a display list of its own.
class TQxDisplayListNode : public TQxGroupNode {
  ULO_PERSISTENT(TQxDisplayListNode, TQxGroupNode, 0)

 public:
  TQxDisplayListNode() = default;

  UloRef<TQxDisplayList> GetDisplayList();  // made when it is first asked for
  BBox GetBoundingBox() const override;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxGroupNode>(this);
    a(list_);
  }

 protected:
  void OnDelete() override;

 private:
  UloField<UloRef<TQxDisplayList>> list_;
};

// Attributes by which the faces and the edges of a body are drawn
class TQxBodyDisplayList final : public UloIDed {
  ULO_PERSISTENT(TQxBodyDisplayList, UloIDed, 0)

 public:
  // The attributes of the faces (1) or the edges (2); null when there are none and none are to be made.
  UloRef<TQxPrimAttrStack> GetAttributes(uint32_t of, bool make);

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(faces_);
    a(edges_);
  }

 protected:
  void OnDelete() override;

 private:
  UloField<UloRef<TQxPrimAttrStack>> faces_;
  UloField<UloRef<TQxPrimAttrStack>> edges_;
};
