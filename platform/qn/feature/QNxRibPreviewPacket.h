#pragma once

#include <string>
#include <vector>

#include "qn/feature/QNxFeaturePreviewPacket.h"
#include "qn/sketch/QNxOpenProfile.h"
#include "zo/body/Topology.h"

class QNxBody;

#define PACKET_VALUE(Type, Name, member)                  \
 public:                                                  \
  const Type& Get##Name() const { return member; }        \
  void Set##Name(const Type& value) { (member) = value; } \
                                                          \
 private:                                                 \
  Type member

// The values of which a rib is made. The packet of a preview holds them before there is a feature; a feature is
// computed by one, too, so both give the same body.
class QNxRibPreviewPacket : public QNxFeaturePreviewPacket {
  // Values for the profile, which a request makes
  PACKET_VALUE(UloRef<QNxBody>, SelectedBody, selectedBody_);
  PACKET_VALUE(std::wstring, ProfileDepth, depthText_);
  PACKET_VALUE(int, SideCode, sideCode_) = 0;
  PACKET_VALUE(bool, DirectionFlipped, directionFlipped_) = false;
  PACKET_VALUE(bool, ExtendProfile, extendProfile_) = false;
  PACKET_VALUE(bool, TwoWay, twoWay_) = false;
  PACKET_VALUE(int, ExtentCode, extent_) = 0;  // QNxTerminationEnum, of the profile or of the rib

  // Values for the rib
  PACKET_VALUE(UloRef<QNxOpenProfile>, Profile, profile_);
  PACKET_VALUE(UloRef<QNxPlanarSketch>, PlanarSketch, sketch_);
  PACKET_VALUE(WrgVector3d, SketchNormal, sketchNormal_);
  PACKET_VALUE(UloRef<QNxBody>, BlankBody, blankBody_);
  PACKET_VALUE(bool, SkipBoolean, skipBoolean_) = false;  // only what is added
  PACKET_VALUE(bool, NormalToSketch, normal_) = false;
  PACKET_VALUE(bool, Flip, flip_) = false;
  PACKET_VALUE(bool, RootThickness, rootThickness_) = false;
  PACKET_VALUE(double, Depth, depth_) = 0;                     // of the wall; in the plane of the sketch its thickness
  PACKET_VALUE(double, ProfileDepthValue, profileDepth_) = 0;  // the other one of the two
  PACKET_VALUE(double, Taper, taper_) = 0;
  PACKET_VALUE(double, PostDiameter, postDiameter_) = 0;
  PACKET_VALUE(double, PostOffset, postOffset_) = 0;
  PACKET_VALUE(double, PostDraft, postDraft_) = 0;

 public:
  void ClearPostCenters() { postCenters_.clear(); }
  void AddPostCenter(const UloRef<QNxPoint2>& point) { postCenters_.push_back(point); }
  const std::vector<UloRef<QNxPoint2>>& GetPostCenters() const { return postCenters_; }

  // Makes the blank body with the rib, as a preview shows it.
  HWxResult Compute(zox::TopologyPtr& made) const;
  // Adds the rib to a body as a feature finds it, which names what is new.
  HWxResult Compute(zox::FeatureName feature, const zox::TopologyPtr& body, zox::TopologyPtr& made) const;

 private:
  std::vector<UloRef<QNxPoint2>> postCenters_;
};
#undef PACKET_VALUE
