#include "Request/RuledSurface/RuledSurfacePicks.h"

#include <algorithm>

#include "Request/RuledSurface/RuledSurfaceData.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/YLxObjectNodes.h"
#include "yl/select/H4xCurveSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/PathTo.h"

namespace {
// The request for one loop of all curves in the set, or for several when they don't hang together: no path is made of
// these.
template <class Request, class Selection, class Curve>
SmartPtr<Request> RequestOf(const SmartPtr<GZxSelectionSet>& picks) {
  std::vector<UloRef<Curve>> curves;
  for (const SmartPtr<GZxSelection>& pick : picks->Selections()) {
    const auto* picked = dynamic_cast<const Selection*>(pick.Get());
    if (const UloRef<Curve> curve(picked ? picked->GetCurve() : nullptr); curve) curves.push_back(curve);
  }
  SmartPtr<Request> request = new Request;
  for (const auto& loop : QNxRxUtil::CreateTransientLoopFromSelectedCurves(curves)) request->AddLoop(loop);
  return request;
}

template <class Selection, class Node, class Sketch, class Curve>
void Pick(const RuledSurfaceData& data, const UloRef<Sketch>& sketch, const UloRef<Curve>& curve) {
  if (!curve) return;
  const TQxScenePath path = PathTo<Node>(data.GetComponentPath(), sketch);
  data.GetSketchSelSet()->Add(SmartPtr<GZxSelection>(new Selection(sketch, curve, path, {})));
}
}  // namespace

namespace RuledSurfaceRequestUtil {

SmartPtr<RQxPathCreateReq> AddToPath(const SmartPtr<GZxSelectionSet>& picks) {
  const SmartPtr<GZxSelection> first = picks ? picks->First() : nullptr;
  if (dynamic_cast<const NFxCurveSelection*>(first.Get())) return AddToPath2d(picks);
  if (dynamic_cast<const H4xCurveSelection*>(first.Get())) return AddToPath3d(picks);
  return {};
}

SmartPtr<RQx2dPathCreateReq> AddToPath2d(const SmartPtr<GZxSelectionSet>& picks) {
  if (!picks || !dynamic_cast<const NFxCurveSelection*>(picks->First().Get())) return {};
  return RequestOf<RQx2dPathCreateReq, NFxCurveSelection, QNxCurve2>(picks);
}

SmartPtr<RQx3dPathCreateReq> AddToPath3d(const SmartPtr<GZxSelectionSet>& picks) {
  if (!picks || picks->IsEmpty()) return {};
  return RequestOf<RQx3dPathCreateReq, H4xCurveSelection, QNxCurve3>(picks);
}

UloRef<QNxWire> CreateWirePath(RuledSurfaceData* data, bool onlyLooks) {
  GZxSceneDoc* document = data->GetDocument();
  if (!document) return {};
  UloRef<QNxWireDriver> path(data->GetPath());
  if (!path) path = data->GetPath3();
  if (const SmartPtr<RQxPathCreateReq>& request = data->GetSketchPathReq()) {
    if (!request->GetMade() && !request->Execute(document).IsOk()) return {};
    path = request->GetMade();
  }
  if (!path || !path->Compute(nullptr).IsOk()) return {};
  if (!onlyLooks && !data->GetSketchPathReq()) {
    data->SetPath(UloRef<QNxPath>(path));
    data->SetPath3(UloRef<QNxPath3>(path));
  }
  return path->GetWires().front();
}

void InitEdgeFaceSets(RuledSurfaceData* data, const QNxEdgeFaces& edgeFaces) {
  std::vector<ZOxEDGE> edges;
  for (const auto& [edge, face] : edgeFaces) {
    RuledSurfaceEdgeFacePair* pair = data->AddEdgeFacePair();
    pair->SetEdge(edge);
    pair->SetFace(face);
    if (std::ranges::find(edges, edge) == edges.end()) edges.push_back(edge);
  }
  InitEdgeSelSet(data, edges);
}

void InitEdgeSelSet(RuledSurfaceData* data, const std::vector<ZOxEDGE>& edges) {
  for (const ZOxEDGE& edge : edges) data->GetEdgeSelSet()->Add(Picks::Of(data->GetContainingPart(), edge));
}

void InitSketchSelSet(RuledSurfaceData* data, const UloRef<QNxLoop3>& loop) {
  for (const UloRef<QNxCurve3>& curve : loop->GetCurves()) {
    if (curve) Pick<H4xCurveSelection, H4xSketch3dNode>(*data, curve->GetSketch3d(), curve);
  }
}

void InitSketchSelSet(RuledSurfaceData* data, const UloRef<QNxWire>& wire) {
  if (const UloRef<QNxWire3d> inSpace(wire); inSpace) return InitSketchSelSet(data, inSpace->GetLoop());
  const UloRef<QNxWire2d> flat(wire);
  if (!flat || !flat->GetLoop()->IsValid()) return;
  const QNxLoop::Traversals& pieces = flat->GetLoop()->GetTraversals();
  std::vector<UloRef<QNxCurve2>> curves = flat->GetLoop()->GetCurves();
  // So that the path that is made of the picks runs the same way.
  const bool turns = !flat->GetLoop()->IsClosed() && !pieces.front().IsReversed() && pieces.back().IsReversed();
  if (turns) std::ranges::reverse(curves);
  for (const UloRef<QNxCurve2>& curve : curves) {
    Pick<NFxCurveSelection, NFxSketchNode>(*data, flat->GetLoop()->GetSketch(), curve);
  }
}

}  // namespace RuledSurfaceRequestUtil
