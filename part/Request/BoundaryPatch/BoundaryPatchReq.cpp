/*
 * Builds a patch body straight from picked edges and adds it to a collector. GetBP3dCEData sorts
 * picks into edges with faces and bare wires; _Execute joins the wires, lets PatchedEdges fill the
 * boundary and hands the body to the collector. A replayed request owns its data and reads edges
 * by name from the line, so the bodies in which names are looked up have to be gathered first.
 */
#include "Request/BoundaryPatch/BoundaryPatchReq.h"

#include "gz/GZxIFxDocument.h"
#include "gz/GZxSceneDoc.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ev/EVxEdgeSelection.h"
#include "others/ev/EVxNodes.h"
#include "others/ifx/IFxExplicitEnvr.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/FeatureRequest.h"
#include "zo/entities/Entities.h"
#include "zo/wires/Wires.h"

namespace {
constexpr HWxSource Fail{"Request/BoundaryPatchReq"};
constexpr std::uint32_t kNoPart = 0xE04B4FF7, kCannotPatch = 0xE04B4FF8;

// The list is empty when the document has no such environment or instance node.
std::vector<ZOxBODY> BodiesIn(GZxSceneDoc* document) {
  std::vector<ZOxBODY> bodies;
  auto* environment = FindInterface<IFxExplicitEnvr>(GZx::InterfaceSet(document), HWxGuidForIFxExplicitEnvr());
  const UloRef<EVxInstanceNode> instance = environment ? environment->GetExplicitEnvrInstanceNode() : nullptr;
  std::vector<UloRef<OYxCollector>> collectors;
  if (instance) instance->GetCollectors(collectors);
  for (const UloRef<OYxCollector>& collector : collectors) {
    std::vector<OYxRef> all;
    collector->GetAllGeometries(all);
    for (const OYxRef& one : all) bodies.push_back(one.GetTarget());
  }
  return bodies;
}
}  // namespace

void BP3dCEData::GetBP3dCEData(const BP3dData* source) {
  ForEachPick<EVxEdgeSelection>(*source, [&](const BP3dBoundarySelectionSet& set, const EVxEdgeSelection& pick) {
    if (set.IsDrawn()) return;
    // The first pick settles the collector; later picks leave it as it is.
    if (!collector_) collector_ = pick.GetEERef().GetCollectorObject();
    if (zox::is_WireBody(zox::get_body(pick.Edge()))) wires.push_back(pick.Edge());
    else edges.Add(*source, set, pick.Edge());
  });
}

HWxResult OYxBoundaryPatchRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  const UloRef<QNxPart> part = FeatureFrame::PartOf(document);
  if (!part) return Fail(kNoPart, 52);
  own_ = std::make_unique<BP3dCEData>(part);
  // A replay has no caller to supply data, so the request owns it and data_ points into own_.
  data_ = own_.get();
  bodies_ = BodiesIn(document);
  return YLxChildRequest::InitFromTranscript(document, line);
}

void OYxBoundaryPatchRequest::Inputs(YLxLine& line) {
  if (!data_) return;
  UloRef<QNxPart> part = data_->GetContainingPart();
  UloRef<OYxCollector> collector = data_->GetCollector();
  // Locals stand in for the fields so that a line being read can overwrite them; when writing, the
  // same values are stored back.
  line(L"Containing Part", part);
  line(L"Collector", collector);
  data_->SetContainingPart(part);
  data_->SetCollector(collector);
  // Known by their edges
  const auto pass = [&](const wchar_t* count, const wchar_t* key, auto& entities, auto edgeOf, auto ofEdge) {
    std::vector<_GeomId> names;
    for (const auto& entity : entities) names.push_back(zox::NameOf(edgeOf(entity)));
    line.List(
        count, names, [key](_GeomId& name, YLxLine& own) { own(key, name); }, L"_");
    if (!line.IsReading()) return;
    // When reading, the list is rebuilt in the order of the names, which keeps entry i matched
    // with condition i and weight i.
    entities.clear();
    for (const _GeomId& name : names) {
      ZOxENTITY edge;
      line.Try(zox::FromGeomId(name, bodies_, edge));
      entities.push_back(ofEdge(ZOxEDGE(edge)));
    }
  };
  const auto same = [](const ZOxEDGE& edge) { return edge; };
  const auto value = [](const wchar_t* key) { return [key](auto& one, YLxLine& own) { own(key, one); }; };
  PatchedEdges& edges = data_->edges;
  // Written as edge names. Which coedge of the edge comes back doesn't matter, as Fill goes from
  // the coedge to its edge again.
  pass(L"Coedge Number", L"Coedge Vector", edges.coedges, zox::get_edge, zox::get_coedge);
  line.List(L"Coedge Condition Number", edges.conditions, value(L"Coedge Condition Vector"), L"_");
  line.List(L"Coedge Weight Number", edges.weights, value(L"Coedge Weight Vector"), L"_");
  pass(L"Wire Number", L"Wire Vector", data_->wires, same, same);
}

HWxResult OYxBoundaryPatchRequest::ValidateInputs(GZxSceneDoc*) {
  // Equal list lengths matter since Fill indexes conditions and weights by the place of the edge.
  const bool isWhole = data_ && data_->GetContainingPart() && data_->GetCollector() && data_->edges.FitTogether();
  return isWhole ? HWxResult() : Fail(kCannotPatch, 88);
}

// Closes what is open, also when the line is replayed, which doesn't tell.
HWxResult OYxBoundaryPatchRequest::_Execute(GZxSceneDoc* document) {
  HWX_TRY(ValidateInputs(document));
  std::vector<zox::EdgeOf> pieces;
  for (const ZOxEDGE& edge : data_->wires) pieces.push_back({edge.Topology(), edge.Index()});
  std::vector<zox::TopologyPtr> wires;
  // Joining is skipped when there are no bare wires; a failure ends the request before the
  // collector is touched.
  if (!pieces.empty()) HWX_TRY(zox::JoinEdges(0, pieces, wires));
  ZOxBODY patch;
  HWX_TRY(data_->edges.Fill(wires, true, patch));
  OYxRef added;
  return data_->GetCollector()->AddGeometry(patch, added);
}
