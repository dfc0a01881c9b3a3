/*
 * Sorts the input into sheets and solids, stitches the sheets, and unites the outcome with the
 * solids. The result goes to a new body or into one that is used again, whose earlier shape then
 * takes part as well. The other bodies are used up and left without a shape. Open edges are noted
 * on the feature before the checks for a closed result, so the dialog can show them even if the
 * step fails.
 */
#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxKnitBadEdgesAttrib.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/units/QNxValueState.h"
#include "zo/cut/Operations.h"
#include "zo/surface/Stitch.h"

using namespace QNxKnitState;

namespace {
constexpr HWxSource Fail{"qn\\compute\\ComputeStitch"};
constexpr uint32_t E_NoSurface = 0xE00D01C1, E_Open = 0xE00D01C2, E_NoLongerClosed = 0xE00D01C5;

// Notes the open edges for the dialog, which shows where the surfaces don't meet.
HWxResult NoteOpenEdges(const UloRef<QNxFeature>& feature, const zox::Topology& stitched) {
  std::vector<zox::OpenPair> pairs;
  HWX_TRY(zox::FindOpenPairs(stitched, pairs));
  std::vector<uint64_t> edges;
  std::vector<double> gaps;
  for (const zox::OpenPair& pair : pairs) {
    // Two edges go with each gap: gap k belongs to the edges at 2k and 2k + 1.
    edges.insert(edges.end(), {pair.first, pair.second});
    gaps.push_back(pair.gap);
  }
  UloRef<QNxKnitBadEdgesAttrib> noted = feature->FindAttribute<QNxKnitBadEdgesAttrib>();
  // Without open edges no attribute is created, but an existing one is still overwritten below
  // with empty lists, so that old marks disappear.
  if (!noted && pairs.empty()) return {};
  if (!noted) noted = QNxKnitBadEdgesAttrib::CreateQNxKnitBadEdgesAttrib(feature);
  noted->SetPairs(std::move(edges), std::move(gaps));
  return {};
}
}  // namespace

// Joins surfaces along their edges. Solids among them are united with what the surfaces enclose.
HWxResult ComputeStitch(QNxFeatureStep& step) {
  const UloRef<QNxBodyStateSet> set = step.State<QNxBodyStateSet>(kBodies);
  const bool makesBody = step.IsTrue(kMakesBody);
  const UloRef<QNxBody> result = makesBody ? step.State<QNxBody>(kNewBody) : step.Body(kReused);
  if (!set || !result) return Fail(E_NoSurface, 50);

  std::vector<zox::TopologyPtr> sheets, solids;
  // Counts as a solid only if both the body's type and its shape say so; everything else is
  // stitched.
  const auto take = [&](const UloRef<QNxBody>& body, const zox::TopologyPtr& shape) {
    (body->GetType() == OWx::eSolid && shape->IsSolid() ? solids : sheets).push_back(shape);
  };
  const zox::TopologyPtr before = step.Before(result);
  // Taken first, so that a solid result body is at the front and the others are united with it.
  if (before) take(result, before);
  for (const UloRef<QNxBody>& body : set->GetBodies()) {
    const zox::TopologyPtr shape = step.Before(body);
    if (!shape) return Fail(E_NoSurface, 59);
    take(body, shape);
    step.Leave(body, nullptr);
  }

  const bool staysSurface = step.IsTrue(kStaysSurface) || result->GetType() == OWx::eSurface;
  zox::TopologyPtr stitched;
  // Without sheets, at least two solids are needed for anything to be joined.
  if (sheets.empty() && solids.size() < 2) return Fail(E_NoSurface, 67);
  if (!sheets.empty()) {
    HWX_TRY(zox::Stitch(step.Name(), sheets, step.Value(kTolerance), staysSurface, stitched));
    HWX_TRY(NoteOpenEdges(step.Feature(), *stitched));
    // Solids can be united only with a closed shape, not with an open surface or one that is to
    // stay a surface.
    if (!solids.empty() && (staysSurface || !stitched->IsSolid())) return Fail(E_Open, 71);
    if (!before && !staysSurface && !stitched->IsSolid()) return Fail(E_NoLongerClosed, 74);
    // From here on solids has at least one entry.
    solids.push_back(stitched);
  }
  if (solids.size() > 1) {
    // The first solid is the target and the rest are tools: two solids and a closed stitched shape
    // make one target and two tools.
    const std::span tools = std::span(solids).subspan(1);
    HWX_TRY(zox::Combine(step.Name(), zox::EBoolean::Unite, *solids.front(), tools, stitched));
  }
  step.Leave(result, stitched ? stitched : solids.front());
  return {};
}
