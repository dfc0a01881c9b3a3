#include "Request/RuledSurface/RuledSurfaceData.h"

#include <algorithm>
#include <cmath>

#include "gz/GZxDocManager.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/units/QNxUnitUtil.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/entities/Entities.h"

namespace {
constexpr const wchar_t* kHighlightName = L"HighlightFaceSelectionSet";
constexpr std::size_t kHighlightColor = 6;
}  // namespace

// An edge with its face

void RuledSurfaceEdgeFacePair::SetEdge(const ZOxEDGE& edge) {
  edge_ = edge;
  InitializeFace();
}

void RuledSurfaceEdgeFacePair::InitializeFace() {
  if (edge_ && !FindFace()) AlternateFace();
}

bool RuledSurfaceEdgeFacePair::FindFace() {
  QNxEdgeFaces known;
  for (const auto& pair : owner_->GetEdgeFacePairs()) known.emplace_back(pair->edge_, pair->face_);
  const ZOxFACE found = QNxRuledSurfaceUtil::FindFace(edge_, known);
  if (found) SetFace(found);
  return !!found;
}

void RuledSurfaceEdgeFacePair::AlternateFace() {
  std::vector<ZOxFACE> faces;
  if (!edge_ || !zox::get_ordered_faces_on_edge(edge_, faces) || faces.empty()) return;
  if (face_ != faces.front()) {
    SetFace(faces.front());
  } else if (faces.size() > 1) {
    SetFace(faces[1]);
  }
}

void RuledSurfaceEdgeFacePair::SetFace(const ZOxFACE& face) {
  RemoveHighlights();
  face_ = face;
  highlight_ = face ? Picks::Of(owner_->GetContainingPart(), face) : SmartPtr<GZxSelection>();
  if (highlight_) static_cast<KVxFaceSelection&>(*highlight_).SetFlag(true);
  Highlight();
}

// Highlights each face once.
void RuledSurfaceEdgeFacePair::Highlight() const {
  const SmartPtr<GZxSelectionSet> shown = owner_->GetHighlightSelSet();
  if (highlight_ && !shown->Contains(highlight_)) shown->Add(highlight_);
}

void RuledSurfaceEdgeFacePair::RemoveHighlights() {
  if (!highlight_) return;
  const auto shows = [this](const auto& pair) { return pair.get() != this && pair->face_ == face_; };
  if (std::ranges::none_of(owner_->GetEdgeFacePairs(), shows)) owner_->GetHighlightSelSet()->Remove(highlight_);
}

// The model

RuledSurfaceData::RuledSurfaceData(const UloRef<QNxPart>& part) : RuledSurfaceOptions(part) {
  if (GZxSceneDoc* document = GetDocument()) SetUnitManager(document->GetUnitMgr());
  const QNxUnitContext context(GetUnitManager());
  if (const QNxUnitSystem* system = context.System()) SetDefaultValues(context, *system);
}

void RuledSurfaceData::SetDefaultValues(const QNxUnitContext& context, const QNxUnitSystem& system) {
  distanceUnit_ = system.InstanceLength();
  angleUnit_ = system.InstanceAngle();
  if (system.Length().type == QNxUnit::E_Inch) {
    distance_ = QNxUnitUtil::Format(context, 0.5, 1.0, QNxUnitUtil::E_Inch, true, 3);
  } else if (system.Length().type == QNxUnit::E_Meter && std::abs(system.Length().factor * 1000) < 1.001) {
    distance_ = QNxUnitUtil::Format(context, 10.0, 0.001, QNxUnitUtil::E_Meter, true, 0);
  }
  if (system.Angle().type == QNxUnit::E_Radian) {
    angle_ = QNxUnitUtil::Format(context, 0.0, 1.0, QNxUnitUtil::E_Radian, true, 2);
  } else if (system.Angle().type == QNxUnit::E_Degree) {
    angle_ = QNxUnitUtil::Format(context, 0.0, 1.0, QNxUnitUtil::E_Degree, true, 0);
  }
}

RuledSurfaceData::RuledSurfaceData(const RuledSurfaceData& other) : RuledSurfaceOptions(other), blanks_(other.blanks_) {
  CopyPairs(other);
}

RuledSurfaceData& RuledSurfaceData::operator=(const RuledSurfaceData& other) {
  if (this == &other) return *this;
  RuledSurfaceOptions::operator=(other);
  blanks_ = other.blanks_;
  RemoveEdgeFacePairs();
  CopyPairs(other);
  return *this;
}

void RuledSurfaceData::CopyPairs(const RuledSurfaceData& other) {
  for (const auto& pair : other.pairs_) {
    pairs_.push_back(std::make_unique<RuledSurfaceEdgeFacePair>(*pair));
    pairs_.back()->owner_ = this;
    pairs_.back()->Highlight();
  }
}

RuledSurfaceData::~RuledSurfaceData() {
  RemoveEdgeFacePairs();
  TurnOffHighlight();
}

GZxSceneDoc* RuledSurfaceData::GetDocument() const { return SVxDocUtil::DocumentOf(GetContainingPart()); }

RuledSurfaceEdgeFacePair* RuledSurfaceData::AddEdgeFacePair() {
  std::uint32_t last = 0;
  for (const auto& pair : pairs_) last = std::max(last, pair->GetNameIndex());
  pairs_.push_back(std::make_unique<RuledSurfaceEdgeFacePair>(this));
  pairs_.back()->SetNameIndex(last + 1);
  return pairs_.back().get();
}

RuledSurfaceEdgeFacePair* RuledSurfaceData::GetEdgeFacePair(std::size_t index) const {
  return index < pairs_.size() ? pairs_[index].get() : nullptr;
}

// A pair that goes looks at the others.
void RuledSurfaceData::RemoveEdgeFacePair(std::size_t index) {
  if (index >= pairs_.size()) return;
  const auto removed = std::move(pairs_[index]);
  pairs_.erase(pairs_.begin() + static_cast<std::ptrdiff_t>(index));
}

void RuledSurfaceData::RemoveEdgeFacePairs() {
  while (!pairs_.empty()) RemoveEdgeFacePair(pairs_.size() - 1);
}

bool RuledSurfaceData::IsNewEdgeSelection(const ZOxEDGE& edge) const {
  return static_cast<std::uint32_t>(type_) > QNxRuledSurfaceTypeEnum::E_Sweep ||
         std::ranges::none_of(pairs_, [&](const auto& pair) { return pair->GetEdge() == edge; });
}

YLxLine::Requests RuledSurfaceData::GetRequestsBefore() {
  std::vector<SmartPtr<GZxChangeRequest>> requests;
  if (IsSweep() && vectorRequest_) requests.emplace_back(vectorRequest_);
  if (IsSweepWire() && pathRequest_) requests.emplace_back(pathRequest_);
  return requests;
}

void RuledSurfaceData::TurnOnHighlight() {
  GZxSceneDoc* active = SVxDocUtil::GetActiveDocument();
  if (!GetDocument() || !active || active->GetSelectionSetMgr()->Get(kHighlightName, false)) return;
  HQxColor color = SVxUtil::GetPreferences()->GetColorSchemePreferences().GetCurrentScheme().at(kHighlightColor);
  color.alpha = 0.01f;
  GetHighlightSelSet()->SetColor(color);
  active->GetSelectionSetMgr()->Add(GetHighlightSelSet(), kHighlightName);
}

// The document that was active then may be another one than the part's own.
void RuledSurfaceData::TurnOffHighlight() {
  if (!GetDocument()) return;
  for (const auto& [database, document] : SVxUtil::GetDocManager()->Documents()) {
    GZxSelectionSetMgr& sets = *document->GetSelectionSetMgr();
    if (sets.Get(kHighlightName, false) == GetHighlightSelSet()) sets.Remove(kHighlightName);
  }
  GetHighlightSelSet()->RemoveAll();
}
