/*
 * Adds material to a body, or takes it away, in the volume that a set of planes and bodies
 * encloses. GetLimits turns the chosen entities into limits, FillVolume finds what they enclose,
 * and FillOrDrain unites that volume with the target's earlier shape or subtracts it. When a body
 * grows, FillBeside may use the body itself to close the volume. ComputeFillDrain runs all this
 * and turns one kernel result into an error of its own.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFillDrain.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxGeometry3.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/cut/FillVolume.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Sheets.h"

using namespace QNxFillDrainState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeFillDrain"};
constexpr uint32_t E_NoBody = 0xE00D0110, E_NoLimit = 0xE00D01C3, E_Open = 0xE00D01C4;

struct PlaneLimit {
  UloRef<QNxPlane> node;
  WrgPlane plane;
  zox::ELimitSide side;
};
using Planes = std::vector<PlaneLimit>;

// Adds the points where three planes meet, for a corner of the volume may lie there.
void AddCorners(const Planes& planes, BBox& box) {
  for (size_t i = 0; i < planes.size(); ++i) {
    for (size_t j = i + 1; j < planes.size(); ++j) {
      for (size_t k = j + 1; k < planes.size(); ++k) {
        const WrgVector3d a = planes[i].plane.normal(), b = planes[j].plane.normal(), c = planes[k].plane.normal();
        const double volume = a.dot(b.cross(c));
        // The triple product nears zero when two normals are parallel or all three lie in one
        // plane. Dividing by it would then give a useless point and blow up the box.
        if (std::abs(volume) < 1e-6) continue;  // too far away to be one
        const auto along = [](const WrgPlane& plane) {
          return (plane.pointOnPlane() - WrgPoint3d()).dot(plane.normal());
        };
        // This solves the three plane equations at once. For the planes x=1, y=2 and z=3 with
        // normals along the axes, volume is 1 and the cross products are the axes themselves,
        // which gives the point (1, 2, 3).
        box.AddPoint(WrgPoint3d() + (b.cross(c) * along(planes[i].plane) + c.cross(a) * along(planes[j].plane) +
                                     a.cross(b) * along(planes[k].plane)) *
                                        (1 / volume));
      }
    }
  }
}

zox::ELimitSide SideOf(const UloRef<QNxFillDrainTypeEnum>& direction) {
  switch (direction ? direction->GetValue() : 0) {
    case QNxFillDrainTypeEnum::E_NormalSide:
      return zox::ELimitSide::Front;
    case QNxFillDrainTypeEnum::E_OppositeSide:
      return zox::ELimitSide::Back;
    default:
      return zox::ELimitSide::Any;
  }
}

// Appends to limits, which may already hold the drained body. The box comes by value, so it can
// grow here without changing the caller's. Bodies are added as they are met, but planes wait until
// the end, because their sheets are cut to a box that must first take in every body and corner.
HWxResult GetLimits(QNxFeatureStep& step, BBox box, std::vector<zox::VolumeLimit>& limits) {
  const UloRef<QNxFillDrainLimitEntitySet> set = step.State<QNxFillDrainLimitEntitySet>(kLimits);
  if (!set || set->GetSize() == 0) return Fail(E_NoLimit, 45);
  Planes planes;
  for (const UloRef<QNxFillDrainLimitEntity>& limit : set->GetLimitEntities()) {
    const zox::ELimitSide side = SideOf(limit->GetDirectionEnum());
    if (const UloRef<QNxPlane> plane(limit->GetEntity()); plane) {
      planes.push_back({plane, plane->GetPlane(), side});
      continue;
    }
    const zox::TopologyPtr shape = step.Before(UloRef<QNxBody>(limit->GetEntity()));
    if (!shape) return Fail(E_NoLimit, 60);
    // The first entry for a shape wins. When draining, the target is already in the list with its
    // Back side, so choosing it again as a limit doesn't change that side.
    if (std::ranges::find(limits, shape, &zox::VolumeLimit::body) != limits.end()) continue;
    limits.push_back({shape, side});
    box.AddBox(zox::BoxOf(*shape));
  }
  AddCorners(planes, box);
  for (size_t i = 0; i < planes.size(); ++i) {
    const auto& [node, plane, side] = planes[i];
    // The entry goes in first with an empty body, and PlaneSheet then writes the sheet straight
    // into it.
    limits.push_back({nullptr, side});
    const zox::FeatureName name = step.NameFor(node, zox::Mix(step.Name(), i));
    HWX_TRY(zox::PlaneSheet(name, plane.pointOnPlane(), plane.normal(), box, limits.back().body));
  }
  return {};
}

// Finds the volume beside a body that grows. It closes what the limits leave open, but its own voids stay.
HWxResult FillBeside(zox::FeatureName feature, const zox::TopologyPtr& body, std::vector<zox::VolumeLimit> limits,
                     zox::TopologyPtr& volume) {
  // The limits are tried alone first. Only if they don't enclose a volume does the body join them
  // as one more wall.
  if (zox::Attempt([&] { return zox::FillVolume(feature, limits, volume); })) return {};
  // With the body already among the limits, adding it again would close nothing more.
  if (std::ranges::find(limits, body, &zox::VolumeLimit::body) != limits.end()) return Fail(E_Open, 90);
  limits.push_back({body, zox::ELimitSide::Any});
  HWX_TRY(zox::FillVolume(feature, limits, volume));
  const zox::VolumeLimit inside{body, zox::ELimitSide::Any};
  zox::TopologyPtr voids;
  // Filling with the body as the only limit finds the voids inside it, which the call above may
  // have filled too. If this attempt fails, there is nothing to subtract and the volume stands as
  // it is.
  if (!zox::Attempt([&] { return zox::FillVolume(feature, {&inside, 1}, voids); })) return {};
  HWX_TRY(zox::Combine(feature, zox::EBoolean::Subtract, *volume, {&voids, 1}, volume));
  // Nothing remains if the volume consisted of the body's own voids, so the limits beside it were
  // open.
  return volume->Faces().empty() ? Fail(E_Open, 97) : HWxResult();
}

// Adds the volume between the limits to the target, or takes it away.
HWxResult FillOrDrain(QNxFeatureStep& step) {
  const UloRef<QNxBody> target = step.Body(kTarget);
  if (!target) return Fail(E_NoBody, 79);
  const zox::TopologyPtr before = step.Before(target);
  const bool fills = step.IsTrue(kFills, true);
  if (!fills && !before) return Fail(E_NoBody, 83);

  // The body itself is a limit for what is taken away, which lies within it.
  std::vector<zox::VolumeLimit> limits;
  // This has to come before GetLimits, whose search for duplicates relies on finding the body
  // here.
  if (!fills) limits.push_back({before, zox::ELimitSide::Back});
  HWX_TRY(GetLimits(step, before ? zox::BoxOf(*before) : BBox(), limits));
  zox::TopologyPtr volume;
  HWX_TRY(fills && before ? FillBeside(step.Name(), before, limits, volume)
                          : zox::FillVolume(step.Name(), limits, volume));
  // Without an earlier shape, which only filling allows, the volume itself becomes the body.
  if (before) {
    const zox::EBoolean operation = fills ? zox::EBoolean::Unite : zox::EBoolean::Subtract;
    HWX_TRY(zox::Combine(step.Name(), operation, *before, {&volume, 1}, volume));
    // Draining away the whole body is an error, so an empty shape is never left on the target.
    if (volume->Faces().empty()) return Fail(E_NoBody, 95);
  }
  step.Leave(target, volume);
  return {};
}
}  // namespace

HWxResult ComputeFillDrain(QNxFeatureStep& step) {
  const HWxResult done = FillOrDrain(step);
  // An operation without effect is reported as limits that don't close. Other results, success
  // included, pass through unchanged.
  return done.Code() == zox::E_NoEffect ? Fail(E_Open, 124) : done;
}
