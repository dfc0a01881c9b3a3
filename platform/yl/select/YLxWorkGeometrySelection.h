/*
 * Makes selections of work axes, planes and points. A proxy carries the feature into the
 * constructor, where the base class takes it as its node, and a getter returns it with its own
 * type. The two vector classes build on those for the axis and the plane and add whether the
 * direction is reversed, so code that handles the plain selection also accepts them, while
 * IsEqual, if inherited from TQxSelection, still tells them apart by class.
 */
#pragma once

#include "qn/sketch/QNxGeometry3.h"
#include "yl/select/KVxPartSelection.h"

// A work feature and the component in which it is seen: its own part when none is given.
template <class Geometry>
struct YLxWorkGeometryProxy {
  // Not explicit on purpose of use: a bare reference to a feature can be passed wherever a proxy
  // is expected, and component then stays null.
  YLxWorkGeometryProxy(const UloRef<Geometry>& seen) : geometry(seen) {}
  YLxWorkGeometryProxy(const UloRef<QNxPart>& in, const UloRef<Geometry>& seen) : component(in), geometry(seen) {}

  // Null stands for the feature's own part, so test it before use.
  UloRef<QNxPart> component;
  UloRef<Geometry> geometry;
};
using YLxWorkplaneProxy = YLxWorkGeometryProxy<QNxPlane>;
using YLxWorkaxisProxy = YLxWorkGeometryProxy<QNxLine3>;
using YLxWorkpointProxy = YLxWorkGeometryProxy<QNxPoint3>;

// Defines one selection class for a type of work feature. The proxy's geometry becomes the node,
// and since the constructor takes no other type, the getter can turn the node back into Geometry.
// The point may be left out here, but not in the vector classes below.
#define YLX_WORK_SELECTION(Class, Geometry, Getter)                                                            \
  class Class : public KVxNodeSelection {                                                                      \
    AFX_RUNTIME_CLASS(Class, KVxNodeSelection)                                                                 \
                                                                                                               \
   public:                                                                                                     \
    Class(const YLxWorkGeometryProxy<Geometry>& proxy, const TQxScenePath& path, const WrgPoint3d& point = {}) \
        : KVxNodeSelection(proxy.geometry, path, point) {}                                                     \
    UloRef<Geometry> Getter() const { return UloRef<Geometry>::Trusted(Node()); }                              \
  };
YLX_WORK_SELECTION(YLxWorkaxisSelection, QNxLine3, GetWorkaxis)
YLX_WORK_SELECTION(YLxWorkplaneSelection, QNxPlane, GetWorkplane)
YLX_WORK_SELECTION(YLxWorkpointSelection, QNxPoint3, GetWorkpoint)
#undef YLX_WORK_SELECTION

// The direction of a work feature is meant, not its place.
#define YLX_VECTOR_SELECTION(Class, Base, Geometry)                                                                  \
  class Class : public Base {                                                                                        \
    AFX_RUNTIME_CLASS(Class, Base)                                                                                   \
                                                                                                                     \
   public:                                                                                                           \
    Class(const YLxWorkGeometryProxy<Geometry>& proxy, const TQxScenePath& path, const WrgPoint3d& point, bool flip) \
        : Base(proxy, path, point), flipped_(flip) {}                                                                \
    bool IsFlipped() const { return flipped_; }                                                                      \
                                                                                                                     \
   private:                                                                                                          \
    bool flipped_;                                                                                                   \
  };
YLX_VECTOR_SELECTION(YLxWorkAxisVectorSelection, YLxWorkaxisSelection, QNxLine3)
YLX_VECTOR_SELECTION(YLxWorkPlaneNormalSelection, YLxWorkplaneSelection, QNxPlane)
#undef YLX_VECTOR_SELECTION
