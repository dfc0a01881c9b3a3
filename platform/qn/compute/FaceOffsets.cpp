#include "qn/compute/FaceOffsets.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxReal.h"

HWxResult FindFaces(QNxFeatureStep& step, const UloRef<QNxSet>& faces, double distance, FaceOffsets& found) {
  if (!faces) return {};
  for (const UloRef<QNxMatchedEntity>& face : faces->MembersOf<QNxMatchedEntity>()) {
    QNxFeatureStep::Place place;
    HWX_TRY(step.Find(face, place));
    for (const uint32_t entity : place.entities) {
      found[place.body].push_back({place.shape->Faces()[entity].name, distance});
    }
  }
  return {};
}

HWxResult FindFaces(QNxFeatureStep& step, const UloRef<QNxThicknessOverrideSet>& own, FaceOffsets& found) {
  if (!own) return {};
  for (const UloRef<QNxThicknessOverride>& one : own->GetOverrides()) {
    const UloRef<QNxReal> distance = one->GetThickness();
    HWX_TRY(FindFaces(step, one->GetFaceSet(), distance ? distance->GetValue() : 0, found));
  }
  return {};
}
