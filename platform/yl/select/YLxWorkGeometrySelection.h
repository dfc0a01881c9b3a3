#pragma once

#include "qn/sketch/QNxGeometry3.h"
#include "yl/select/KVxPartSelection.h"

class YLxWorkaxisSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(YLxWorkaxisSelection, KVxNodeSelection)

 public:
  YLxWorkaxisSelection(const UloRef<QNxLine3>& axis, const TQxScenePath& path, const WrgPoint3d& point = {})
      : KVxNodeSelection(axis, path, point) {}
  UloRef<QNxLine3> GetWorkaxis() const { return UloRef<QNxLine3>::Trusted(Node()); }
};

class YLxWorkplaneSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(YLxWorkplaneSelection, KVxNodeSelection)

 public:
  YLxWorkplaneSelection(const UloRef<QNxPlane>& plane, const TQxScenePath& path, const WrgPoint3d& point = {})
      : KVxNodeSelection(plane, path, point) {}
  UloRef<QNxPlane> GetWorkplane() const { return UloRef<QNxPlane>::Trusted(Node()); }
};
