/*
 * Registers the node classes of the header and builds those that need more than their fields set.
 * A printer device creates its planes, depends on them and announces itself once they are there.
 */
#include "qn/node/QNxNamedNodes.h"

#include "qn/node/QNxEvents.h"
#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"

// Takes just the class name from an entry of the list; base and revision matter in the header.
#define NODE(Class, ...) ULO_REGISTER(Class)
#include "qn/node/QNxNamedNodes.def"
#undef NODE

ULO_REGISTER(QNxConstraint3)
ULO_REGISTER(QNxFreeformFolder)
ULO_REGISTER(QNxCurveOnSurface)
ULO_REGISTER(QNxSurfaceProjection)
ULO_REGISTER(QNxCurveToSurfaceProjection)
ULO_REGISTER(QNxSketchToSurfaceProjection)
ULO_REGISTER(QNxForeignNode)
ULO_REGISTER(QNxSketchFragment)
ULO_REGISTER(QNxPointCloudHolder)
ULO_REGISTER(QNx3DPrinterDevice)

QNxConstraint3::QNxConstraint3(const UloRef<QNxFragment>& fragment, const UloRef<QNxSketch3d>& sketch)
    : QNxConstraint(fragment), sketch_(sketch) {
  DependOn(sketch);
}

QNxFreeformFolder::QNxFreeformFolder(const UloRef<QNxFragment>& fragment, const UloRef<QNxFeature>& feature)
    : QNxNode(fragment), feature_(feature) {}

QNx3DPrinterDevice::QNx3DPrinterDevice(const UloRef<QNxFragment>& fragment, double width, double depth, double height)
    : QNxNode(fragment) {
  // In the order of ESide, by which GetPlane() picks. The box is centred in x and y and stands on
  // z = 0: a width of 200 puts left and right at -100 and 100.
  const WrgPlane sides[] = {
      {{0, 0, 0}, WrgVector3d::kZAxis},         {{0, -depth / 2, 0}, WrgVector3d::kYAxis},
      {{0, depth / 2, 0}, WrgVector3d::kYAxis}, {{-width / 2, 0, 0}, WrgVector3d::kXAxis},
      {{width / 2, 0, 0}, WrgVector3d::kXAxis}, {{0, 0, height}, WrgVector3d::kZAxis},
  };
  for (const WrgPlane& side : sides) {
    planes_.Append(QNx::Make<QNxPlane>(fragment, side));
    DependOn(planes_->back());
  }
  QNxNodeEvent::Raise(this, QNx::kPrinterMade);
}

UloRef<QNx3DPrinterDevice> QNx3DPrinterDevice::FindPrinterDevice(const UloRef<QNxFragment>& fragment) {
  QNxNodes found;
  if (fragment) {
    // The result is null without a fragment or a device, and the first one of several.
    fragment->SearchForNodes([](const UloRef<QNxNode>& node) { return !!UloRef<QNx3DPrinterDevice>(node); }, found);
  }
  return found.empty() ? UloRef<QNx3DPrinterDevice>() : UloRef<QNx3DPrinterDevice>(found.front());
}
