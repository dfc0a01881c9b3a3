#pragma once

#include "gz/GZxSelection.h"
#include "tq/TQxScenePath.h"
#include "wrg/WrgMatrix3d.h"
#include "yl/select/OWxPathedObject.h"
#include "zo/handles/ZOxENTITY.h"

// Selection of something that was picked in the scene or the browser
class TQxSelection : public GZxSelection {
  AFX_RUNTIME_CLASS(TQxSelection, GZxSelection)

 public:
  const TQxScenePath& GetPath() const { return path_; }
  void SetPath(const TQxScenePath& path) { path_ = path; }
  // The point where it was picked; the origin means that there is no such point.
  const WrgPoint3d& ClosestPoint() const { return point_; }
  virtual void SetClosestPoint(const WrgPoint3d& point) { point_ = point; }
  WrgMatrix3d NetXform() const;

  // Equal are selections of the same class, of the same object or entity, and along the same path when both have one.
  bool IsEqual(const GZxSelection& other) const override;
  const HWxHierPath* GetHierPath(const std::type_info& type) const override;
  virtual OWxPathedObject OnTarget() const { return {}; }
  OWxPathedObject Target() const { return OnTarget(); }

  // What was picked, for comparing.
  struct Pick {
    UloRefBase object;
    ZOxENTITY entity;
    std::uint32_t part = 0;  // of the object, such as an end of an edge
  };
  virtual Pick GetPick() const { return {}; }

 protected:
  TQxSelection() = default;
  explicit TQxSelection(TQxScenePath path, const WrgPoint3d& point = {}) : path_(std::move(path)), point_(point) {}

 private:
  TQxScenePath path_;
  WrgPoint3d point_;
};
