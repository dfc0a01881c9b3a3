/*
 * Fits a face to chosen facets of a mesh body and makes a base feature from the result.
 * FitMeshFaceData keeps the inputs, with the tolerance as text; Inputs passes them to or from a
 * line, and _Execute evaluates them, fits, copies the body and runs the base request. The request
 * works on its caller's data without owning it, or on data that InitFromTranscript makes. That has
 * to exist before the base class is called, since Inputs does nothing without data.
 */
#include "Request/Mesh/FitMeshFaceReq.h"

#include <algorithm>
#include <cmath>

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/units/QNxUnitUtil.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxMeshNodes.h"
#include "tq/TQxSceneTagMap.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Bodies.h"

namespace {
constexpr HWxSource Fail{"Request\\FitMeshFaceReq"};
constexpr std::uint32_t kCannotFit = 0xE04B6410;

// The scene has the triangles of a mesh. Its facets are counted through all their groups.
ZOxMeshUtil::Mesh TrianglesOf(const UloRef<QNxMeshBody>& body) {
  ZOxMeshUtil::Mesh all;
  const auto node = body ? TQxDataUtil::GetSceneTagMap()->GetScene<TQxMeshBodyNode>(body) : UloRef<TQxMeshBodyNode>();
  if (!node) return all;
  for (const TQxMeshBodyNode::Piece& piece : node->GetPieces()) {
    const auto& mesh = piece.mesh->GetMesh();
    // The corners of each piece count from its own first point, so they are shifted by the points
    // gathered so far. After a piece with 4 points, corner 0 of the next becomes 4. The count must
    // be taken before the new points are added.
    const auto first = static_cast<std::uint32_t>(all.points.size());
    for (const HQxPoint3f& point : mesh.positions) all.points.emplace_back(point.x, point.y, point.z);
    for (const std::uint32_t corner : mesh.indices) all.indices.push_back(first + corner);
  }
  return all;
}
}  // namespace

FitMeshFaceData::FitMeshFaceData(const UloRef<QNxPart>& part) : part_(part) {
  // Each step needs the one before: the document gives the unit manager, and that gives the unit
  // and the default tolerance.
  document_ = part ? SVxDocUtil::DocumentOf(part) : nullptr;
  if (document_) unitManager_ = document_->GetUnitMgr();
  if (const QNxUnitSystem* system = QNxUnitContext(unitManager_).System()) distanceUnit_ = system->InstanceLength();
  SetDefaultValues();
}

SmartPtr<GZxSelectionSet> FitMeshFaceData::GetFacetSelSet() {
  if (!picks_) picks_ = SmartPtr<GZxSelectionSet>(new GZxSelectionSet);
  return picks_;
}

void FitMeshFaceData::SetDefaultValues() {
  const QNxUnitContext context(unitManager_);
  if (!context.System()) return;
  const QNxUnit& length = context.System()->Length();
  // A factor of 0.001 gives 1 and passes, with a little room for rounding; 0.01 gives 10 and does
  // not. Units that match neither branch keep the text that tolerance_ starts with.
  if (length.type == QNxUnit::E_Meter && std::abs(length.factor * 1000) < 1.001) {
    tolerance_ = QNxUnitUtil::Format(context, 0.001, 0.001, QNxUnitUtil::E_Meter, true, 4);
  } else if (length.type == QNxUnit::E_Inch) {
    tolerance_ = QNxUnitUtil::Format(context, 3.9e-05, 1, QNxUnitUtil::E_Inch, true, 6);
  }
}

void KVxFitMeshFaceReq::Inputs(YLxLine& line) {
  if (!data_) return;
  UloRef<QNxMeshBody> body = data_->GetMeshBody();
  FitMeshFaceData::Facets facets = data_->GetSelectedIndexVec();
  std::wstring tolerance = data_->GetFittingTol();
  FitMeshFaceData::FitType type = data_->GetFitMeshFaceType();
  line(L"MeshBody", body);
  // A missing body is an error only when reading. The data is set further down, from the local
  // copies, and is left alone when writing.
  if (line.IsReading() && !body) line.Try(Fail(kCannotFit, 222));
  line(L"MeshFacets", facets);
  line(L"MeshFitTol", tolerance);
  line(L"MeshFitType", type);
  if (!line.IsReading()) return;
  data_->SetMeshBody(body);
  data_->SetSelectedIndexVec(facets);
  data_->SetFittingTol(tolerance);
  data_->SetFitMeshFaceType(type);
}

HWxResult KVxFitMeshFaceReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  const UloRef<QNxPart> part(document->GetDesignUnit());
  if (!part) return Fail(kCannotFit, 196);
  own_ = std::make_unique<FitMeshFaceData>(part);
  data_ = own_.get();
  data_->SetComponentPath(TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part)));
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult KVxFitMeshFaceReq::_Execute(GZxSceneDoc* document) {
  double tolerance = 0;
  const bool isLength = data_ && QNxUnitUtil::EqnIsDouble(data_->GetFittingTol(), tolerance,
                                                          QNxUnitContext(data_->GetDistanceUnitManager()),
                                                          data_->GetFragment(), data_->GetDistanceExpectedUnit());
  if (!isLength || !data_->GetContainingPart()) return Fail(kCannotFit, 103);
  FitMeshFaceData::Facets facets = data_->GetSelectedIndexVec();
  // std::unique drops only neighbours that are equal, hence the sort: 5, 2, 5 becomes 2, 5. The
  // data keeps its own order, as this is a copy.
  std::ranges::sort(facets);
  facets.erase(std::unique(facets.begin(), facets.end()), facets.end());
  const ZOxBODY fitted =
      ZOxMeshUtil::CreateZOxBODY(facets, TrianglesOf(data_->GetMeshBody()), data_->GetFitMeshFaceType(), tolerance);
  if (!fitted) return Fail(kCannotFit, 112);
  const UloRef<QNxPart>& part = data_->GetContainingPart();
  ZOxBODY body;
  // The copy puts the body into the partition of the part's segment before the base request gets
  // it. Failures in this method share one code, and the number beside it tells the step.
  if (!zox::copy_body(fitted, body, zox::PartitionOfUloSegmented(part.Segment()), true, true).IsOk()) {
    return Fail(kCannotFit, 118);
  }
  const SmartPtr<RQxBaseCreateRequest> base = new RQxBaseCreateRequest(body, part, false, true, true, nullptr, false,
                                                                       false, false, true, nullptr, false, false);
  if (!base->ValidateInputs(document).IsOk()) return Fail(kCannotFit, 129);
  return base->Execute(document).IsOk() ? HWxResult() : Fail(kCannotFit, 136);
}
