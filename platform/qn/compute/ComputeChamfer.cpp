/*
 * Bevels the chosen edges, body by body. The sizes and, for an unequal chamfer, the reference face
 * are settled first; the edges are then grouped by body, and one form is refilled for each group
 * before zox::Chamfer runs and the new shape is left in the step.
 */
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "zo/body/Parts.h"
#include "zo/edges/Chamfer.h"

using namespace QNxChamferState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeChamfer"};
constexpr uint32_t E_NoEdges = 0xE00D0300, E_NoDistance = 0xE00D0302, E_NoFace = 0xE00D0303;
}  // namespace

HWxResult ComputeChamfer(QNxFeatureStep& step) {
  const int type = step.Choice(kType);
  const double other = step.Value(kOther);
  zox::ChamferEdges form;
  form.distance = step.Value(kDistance);
  // Written as a negation so that NaN is refused along with zero and negative values.
  if (!(form.distance > 0)) return Fail(E_NoDistance, 27);
  QNxFeatureStep::Place face;
  if (type != QNxChamferTypeEnum::E_EqualDistance) {
    if (!(other > 0)) return Fail(E_NoDistance, 30);
    (type == QNxChamferTypeEnum::E_TwoDistances ? form.other : form.angle) = other;
    if (!step.State<QNxFace>(kFace)) return Fail(E_NoFace, 32);
    HWX_TRY(step.Find(step.State<QNxFace>(kFace), face));
  }
  std::vector<QNxFeatureStep::Place> places;
  HWX_TRY(step.FindByBody(step.State<QNxEdgeSet>(kEdges), places));
  if (places.empty()) return Fail(E_NoEdges, 37);
  for (const QNxFeatureStep::Place& place : places) {
    // An unequal chamfer measures from one face, so its edges must lie on the body of that face.
    // With equal distances face.body stays empty and edges of several bodies may be mixed.
    if (face.body && face.body != place.body) return Fail(E_NoFace, 39);
    form.edges = place.entities;
    form.names = place.names;
    if (face.body) form.face = place.shape->Faces()[face.entities.front()].name;
    // Each piece of a parted face has its own share of the edges.
    if (face.entities.size() > 1) {
      form.face = zox::WholeOf(*place.shape, form.face);
    }
    zox::TopologyPtr bevelled;
    HWX_TRY(zox::Chamfer(step.Name(), *place.shape, {&form, 1}, bevelled));
    step.Leave(place.body, bevelled);
  }
  return {};
}
