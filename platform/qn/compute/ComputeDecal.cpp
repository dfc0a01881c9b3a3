/*
 * Leaves the geometry as it is and records a decal on the faces found for the matched face. The
 * body's existing marks are taken, one is set per face, and the shape is left again with the
 * extended marks. The decal feature and a first picture must be present; further pictures in the
 * set are not used.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/sketch/QNxSketch.h"

using namespace QNxDecalState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeDecal"};
constexpr uint32_t E_NoPicture = 0xE00D0228;
}  // namespace

// Marks the face, so that a host finds the picture to draw on it: which one, and how.
HWxResult ComputeDecal(QNxFeatureStep& step) {
  const UloRef<QNxDecalFeature> decal(step.Feature());
  const UloRef<QNxPictureSet> set = step.State<QNxPictureSet>(kPictures);
  const std::vector<UloRef<QNxPicture>> pictures = set ? set->GetPictures() : std::vector<UloRef<QNxPicture>>();
  if (!decal || pictures.empty() || !pictures.front()) return Fail(E_NoPicture, 24);
  QNxFeatureStep::Place place;
  HWX_TRY(step.Find(step.State<QNxMatchedFace>(kFace), place));
  zox::Marks marks = place.shape->GetMarks();
  for (const uint32_t face : place.entities) {
    // The decal's node id, as text, identifies the mark. The numbers are the picture's id and
    // three flags as 0 or 1: picture 12, wrapped but neither masked nor extended, gives 12, 1, 0,
    // 0.
    marks.Set({zox::EntityKind::Face,
               face,
               zox::Mark::Decal,
               std::to_wstring(decal->GetNodeId()),
               {pictures.front()->GetName(),
                {static_cast<double>(pictures.front()->GetNodeId()), double(decal->IsDecalWrappedToFace()),
                 double(decal->IsMaskApplied()), double(decal->IsExtendedToAdjacentFaces())}}});
  }
  step.Leave(place.body, place.shape->WithMarks(std::move(marks)));
  return {};
}
