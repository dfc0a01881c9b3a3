#pragma once

#include "qn/sketch/QNxGeometry3.h"
#include "yl/select/KVxPartSelection.h"

// A work feature and the component in which it is seen: its own part when none is given.
template <class Geometry>
struct YLxWorkGeometryProxy {
  YLxWorkGeometryProxy(const UloRef<Geometry>& seen) : geometry(seen) {}
  YLxWorkGeometryProxy(const UloRef<QNxPart>& in, const UloRef<Geometry>& seen) : component(in), geometry(seen) {}

  UloRef<QNxPart> component;
  UloRef<Geometry> geometry;
};
using YLxWorkplaneProxy = YLxWorkGeometryProxy<QNxPlane>;
using YLxWorkaxisProxy = YLxWorkGeometryProxy<QNxLine3>;

class YLxWorkaxisSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(YLxWorkaxisSelection, KVxNodeSelection)

 public:
  YLxWorkaxisSelection(const YLxWorkaxisProxy& proxy, const TQxScenePath& path, const WrgPoint3d& point = {})
      : KVxNodeSelection(proxy.geometry, path, point) {}
  UloRef<QNxLine3> GetWorkaxis() const { return UloRef<QNxLine3>::Trusted(Node()); }
};

class YLxWorkplaneSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(YLxWorkplaneSelection, KVxNodeSelection)

 public:
  YLxWorkplaneSelection(const YLxWorkplaneProxy& proxy, const TQxScenePath& path, const WrgPoint3d& point = {})
      : KVxNodeSelection(proxy.geometry, path, point) {}
  UloRef<QNxPlane> GetWorkplane() const { return UloRef<QNxPlane>::Trusted(Node()); }
};
