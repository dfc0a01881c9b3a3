/*
 * Gathers the faces that a feature names, sorted by the body they lie on, each with its distance.
 * The version for override sets calls the one for a single set and distance once per override, and
 * all add to the same map. Where two entries mean the same face, the first distance stays.
 */
#include "qn/compute/FaceOffsets.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxReal.h"

HWxResult FindFaces(QNxFeatureStep& step, const UloRef<QNxSet>& faces, double distance, FaceOffsets& found) {
  if (!faces) return {};
  for (const UloRef<QNxMatchedEntity>& face : faces->MembersOf<QNxMatchedEntity>()) {
    QNxFeatureStep::Place place;
    HWX_TRY(step.Find(face, place, true));
    // A face that is found without a shape is skipped, not treated as an error, and makes no entry
    // in the map.
    if (!place.shape) continue;
    std::vector<zox::FaceDistance>& all = found[place.body];
    for (size_t i = 0; i < place.names.size(); ++i) {
      // Two that were picked may lie flush now.
      const auto isSame = [&](const zox::FaceDistance& face) {
        // Compares positions in the present shape, as two different names can lead to the same
        // face.
        return place.shape->Find(place.kind, face.face) == place.entities[i];
      };
      if (std::ranges::none_of(all, isSame)) all.push_back({place.names[i], distance});
    }
  }
  return {};
}

std::vector<zox::FaceDistance> InBody(const zox::Topology& body, std::vector<zox::FaceDistance> faces) {
  for (zox::FaceDistance& face : faces) {
    // Looks up the face by the name it was picked under, then takes the name that the shape itself
    // has for it.
    face.face = body.Name(zox::EntityKind::Face, body.Find(zox::EntityKind::Face, face.face));
  }
  return faces;
}

HWxResult FindFaces(QNxFeatureStep& step, const UloRef<QNxThicknessOverrideSet>& own, FaceOffsets& found) {
  if (!own) return {};
  for (const UloRef<QNxThicknessOverride>& one : own->GetOverrides()) {
    const UloRef<QNxReal> distance = one->GetThickness();
    // An override without a thickness counts as distance 0.
    HWX_TRY(FindFaces(step, one->GetFaceSet(), distance ? distance->GetValue() : 0, found));
  }
  return {};
}
