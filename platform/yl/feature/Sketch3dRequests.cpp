/*
 * Makes 3D sketches and draws shapes in them from lists of positions. A curve request checks its
 * input against the table of shapes, turns positions into sketch points, builds the geometry on
 * them and tries each curve in the modeler before it registers anything. Curves are connected by
 * sharing a point, which PointAt takes care of. Both requests first compute what waits behind the
 * roll point and finally update the part to its end.
 */
#include "yl/feature/Sketch3dRequests.h"

#include <cmath>

#include "gz/GZxSceneDoc.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxSketch.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/RollUtil.h"
#include "yl/feature/SketchRequests.h"
#include "zo/body/Reach.h"

namespace {
constexpr HWxSource Fail{"yl\\Sketch3dRequests"};
constexpr std::uint32_t kNoPart = 0xE04BF202, kNoSketch = 0xE04BF271, kNothingToDraw = 0xE04BF272,
                        kNoChoice = 0xE04BF040;
// Stands for no upper limit.
constexpr std::size_t kAny = 1000000;

// How many points a shape takes.
struct Shape {
  const wchar_t* name;
  std::size_t least, most;
};
constexpr Shape kShapes[] = {{L"Points", 1, kAny}, {L"Lines", 2, kAny},  {L"Arc", 3, 3},
                             {L"Circle", 3, 3},    {L"Spline", 2, kAny}, {L"Helix", 3, 3}};
}  // namespace

HWxStringResource RQxNewSketch3dReq::GetRequestIdentity() const { return HWxStringResource(0x604BF232); }

HWxResult RQxNewSketch3dReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  part_ = UloRef<QNxPart>(document ? document->GetDesignUnit() : nullptr);
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult RQxNewSketch3dReq::_Execute(GZxSceneDoc*) {
  part_ = QNxFormInWork::Choose(part_);
  if (!part_) return Fail(kNoPart, 36);
  // Has to come before the sketch is made, or what the edit has spoilt behind the roll point would
  // count against this request in UpdateToEnd.
  RollUtil::ComputeWhatWaits(part_);
  sketch_ = QNx::Make<QNxSketch3d>(part_->GetFragment());
  part_->MakeBrowserVisible(sketch_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  YLxRequestUtil::RegisterRefs({sketch_});
  return RollUtil::UpdateToEnd(part_);
}

HWxStringResource RQxCurve3dReq::GetRequestIdentity() const { return HWxStringResource(0x604BF233); }

HWxResult RQxCurve3dReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // Set before the line is read, so that a sketch named there replaces it.
  sketch_ = LastFreeSketch<QNxSketch3d>(document);
  return YLxChildRequest::InitFromTranscript(document, line);
}

void RQxCurve3dReq::Inputs(YLxLine& line) {
  line.Later(L"Sketch", sketch_);
  line(L"Shape", shape_, "one of Points, Lines, Arc, Circle (3 points each), Spline, Helix (start, 2 on its axis)");
  line(L"Points", points_);
  line.Later(L"Pitch", pitch_);
  line.Later(L"Turns", turns_);
  line.CountsIf(shape_ == L"Helix", {L"Pitch", L"Turns"}, L"Shape Helix");
}

HWxResult RQxCurve3dReq::ValidateInputs(GZxSceneDoc*) {
  // Names must match exactly, including case; the refusal lists the possible ones.
  const auto shape = std::ranges::find(kShapes, shape_, &Shape::name);
  if (shape == std::end(kShapes)) {
    std::wstring names;
    for (const Shape& one : kShapes) names += (names.empty() ? L"" : L", ") + std::wstring(one.name);
    return Fail(kNoChoice, 61, L"Shape", shape_, names);
  }
  if (!sketch_) return Fail(kNoSketch, 60);
  // Only neighbours are compared, as two equal ones would give a line without length. A closed
  // outline such as 0,0,0 4,0,0 4,4,0 0,0,0 passes.
  const bool repeats = std::ranges::adjacent_find(points_) != points_.end();
  // The absolute value lets a negative pitch through, while 0 is refused.
  const bool isFlat = shape_ == L"Helix" && !zox::IsLength(std::abs(pitch_));
  const bool fits = shape->least <= points_.size() && points_.size() <= shape->most;
  return fits && !repeats && !isFlat ? HWxResult() : Fail(kNothingToDraw, 65);
}

// A new point joins the sketch at once, so the next call with an equal position finds it. In a
// closed outline the last line therefore ends at the very point where the first began.
UloRef<QNxPoint3> RQxCurve3dReq::PointAt(const WrgPoint3d& position) {
  for (const UloRef<QNxGeometry3>& geometry : sketch_->GetGeometries()) {
    if (const UloRef<QNxPoint3> point(geometry); point && point->GetPoint() == position) return point;
  }
  const auto made = QNx::Make<QNxPoint3>(sketch_->GetFragment(), position);
  sketch_->AddGeometry(made);
  return made;
}

// Adds the new geometry to the sketch and to drawn_, from which it is checked and registered
// later.
template <class Geometry, class... Args>
void RQxCurve3dReq::Draw(const Args&... args) {
  drawn_.push_back(QNx::Make<Geometry>(sketch_->GetFragment(), args...));
  sketch_->AddGeometry(drawn_.back());
}

HWxResult RQxCurve3dReq::_Execute(GZxSceneDoc* document) {
  // The code below uses the sketch and the first three positions unchecked, so it relies on this.
  HWX_TRY(ValidateInputs(document));
  const UloRef<QNxPart> part = QNxFormInWork::Of(sketch_);
  RollUtil::ComputeWhatWaits(part);
  if (shape_ == L"Helix") {
    // Only the start becomes a sketch point. The other two just give the axis: 0,0,0 and 0,0,1
    // make a line from the origin along z.
    Draw<QNxHelix3>(PointAt(points_[0]), WrgLine3d{points_[1], points_[2] - points_[1]}, pitch_, turns_);
  } else {
    QNxCurve3::Points points;
    for (const WrgPoint3d& position : points_) points.push_back(PointAt(position));
    // Here the points themselves are the result, including those the sketch already had.
    if (shape_ == L"Points") drawn_.assign(points.begin(), points.end());
    // Each point is joined to the one before it, so three points give two lines.
    for (std::size_t i = 1; shape_ == L"Lines" && i < points.size(); ++i) Draw<QNxLine3>(points[i - 1], points[i]);
    if (shape_ == L"Arc" || shape_ == L"Circle") Draw<QNxArc3>(points[0], points[1], points[2], shape_ == L"Circle");
    if (shape_ == L"Spline") Draw<QNxSpline3>(points);
  }
  for (const UloRef<QNxGeometry3>& geometry : drawn_) {
    const UloRef<QNxCurve3> curve(geometry);
    zox::TopologyPtr wire;
    // ValidateInputs does not look at the form of a curve: three points on one line pass it,
    // though no arc goes through them. Plain points are no curves and skip this test.
    if (curve && !zox::MakeWire(0, std::vector{curve->GetShape()}, wire).IsOk()) return Fail(kNothingToDraw, 98);
  }
  YLxRequestUtil::RegisterRefs({drawn_.begin(), drawn_.end()});
  sketch_->MarkEdited(true);
  return RollUtil::UpdateToEnd(part);
}
