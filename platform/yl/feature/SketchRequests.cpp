/*
 * Makes planar sketches on work planes and draws lines, circles, arcs, points and radius
 * constraints in them. A drawing request gets its sketch from the caller, from its line or arcs,
 * or as the last free sketch of the part. DrawRequest::_Execute is the frame: it calls the Draw of
 * the request, registers what that has made, tells the users of the sketch and updates the part.
 * Draw therefore checks its own values and fills the list, but doesn't update anything itself.
 */
#include "yl/feature/SketchRequests.h"

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxFormat.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxConstraint2.h"
#include "qn/sketch/QNxGeometry2.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/sketch/QNxWireDriver.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnit.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureVerbs.h"
#include "yl/feature/RollUtil.h"
#include "yl/feature/YLxWorkFeature.h"

namespace {
constexpr HWxSource Fail{"yl\\SketchRequests"};
constexpr std::uint32_t kNoPlane = 0xE04BF270, kNoSketch = 0xE04BF271, kNothingToDraw = 0xE04BF272,
                        kTwoRadii = 0xE04BF27C, kHasSize = 0xE04BF282;
constexpr std::uint32_t kSketch = 0x604BF220, kLines = 0x604BF221, kCircle = 0x604BF222, kDiameter = 0x604BF223,
                        kArc = 0x604BF234, kPoint = 0x604BF235, kEqualRadius = 0x604BF250;

UloRef<QNxPart> PartOf(GZxSceneDoc* document) {
  // Null without a document, and also when its design unit is no part.
  return UloRef<QNxPart>(document ? document->GetDesignUnit() : nullptr);
}

// Makes the geometry in the segment of the sketch and hands the sketch on as the first argument,
// so that callers give just the rest.
template <class Geometry, class... Args>
UloRef<Geometry> Add(const UloRef<QNxPlanarSketch>& sketch, Args&&... args) {
  return Ulo::New<Geometry>(Ulo::SegmentOf(sketch), sketch, std::forward<Args>(args)...);
}
}  // namespace

template <class Sketch>
UloRef<Sketch> LastFreeSketch(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = PartOf(document);
  std::vector<UloRef<QNxSketch>> sketches;
  if (part) part->GetAllSketches(sketches);
  UloRef<Sketch> last;
  for (const UloRef<QNxSketch>& one : sketches) {
    // Each match replaces the one before, so the last in the order of GetAllSketches remains. The
    // cast passes over sketches of the other kind.
    if (const UloRef<Sketch> sketch(one); sketch && !sketch->IsConsumed() && !part->IsTruncated(sketch)) last = sketch;
  }
  return last;
}
// The body of the template is in this file, so a kind of sketch that other files ask for has to be
// instantiated here.
template UloRef<QNxPlanarSketch> LastFreeSketch(GZxSceneDoc* document);
template UloRef<QNxSketch3d> LastFreeSketch(GZxSceneDoc* document);

HWxStringResource RQxSketchOnWorkplaneReq::GetRequestIdentity() const { return kSketch; }

HWxResult RQxSketchOnWorkplaneReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // Set before the line is read, because Inputs needs the part to pass the plane.
  part_ = PartOf(document);
  return YLxChildRequest::InitFromTranscript(document, line);
}

void RQxSketchOnWorkplaneReq::Inputs(YLxLine& line) { YLxWorkFeature::Pass(line, L"Plane", part_, plane_); }

HWxResult RQxSketchOnWorkplaneReq::ValidateInputs(GZxSceneDoc*) {
  return part_ && plane_ ? HWxResult() : Fail(kNoPlane, 44);
}

HWxResult RQxSketchOnWorkplaneReq::_Execute(GZxSceneDoc*) {
  // Choose may give another part than the one that was set. What follows goes into the chosen one.
  part_ = QNxFormInWork::Choose(part_);
  RollUtil::ComputeWhatWaits(part_);
  const UloRef<QNxFragment> fragment = part_->GetFragment();
  const auto transform = QNx::Make<QNxTransform>(fragment);
  sketch_ = QNx::Make<QNxPlanarSketch>(fragment, transform);
  // The sketch and the aligner share this transform: that is how the plane places the sketch.
  QNx::Make<QNxPlaneAligner>(fragment, plane_, transform);
  part_->MakeBrowserVisible(sketch_, nullptr, nullptr, QNxBrowserUtil::eAfter);
  YLxRequestUtil::RegisterRefs({sketch_, transform});
  return RollUtil::UpdateToEnd(part_);
}

HWxResult SketchRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  // The default comes before the line is read, so that a sketch named in the line replaces it.
  sketch_ = LastFreeSketch<QNxPlanarSketch>(document);
  return YLxChildRequest::InitFromTranscript(document, line);
}

void SketchRequest::Inputs(YLxLine& line) { line.Later(L"Sketch", sketch_); }

HWxResult SketchRequest::ValidateInputs(GZxSceneDoc*) { return sketch_ ? HWxResult() : Fail(kNoSketch, 70); }

// The order matters: Draw comes first, and if it fails, nothing is registered and no event is
// raised. The part is updated last, when the users of the sketch are marked.
HWxResult DrawRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxPart> part = QNxFormInWork::Of(sketch_);
  RollUtil::ComputeWhatWaits(part);
  std::vector<UloRef<UloIDed>> made;
  HWX_TRY(Draw(document, made));
  YLxRequestUtil::RegisterRefs(made);
  QNxWireDriver::MarkUsersOf(sketch_);
  QNxNodeEvent::Raise(sketch_);
  return RollUtil::UpdateToEnd(part);
}

RQxPolylineReq::RQxPolylineReq() : DrawRequest(kLines) {}

RQxPolylineReq::RQxPolylineReq(const UloRef<QNxPlanarSketch>& sketch, const std::vector<WrgPoint2d>& points)
    : DrawRequest(kLines, sketch) {
  for (const WrgPoint2d& point : points) coordinates_.insert(coordinates_.end(), {point.x, point.y});
}

void RQxPolylineReq::Inputs(YLxLine& line) {
  SketchRequest::Inputs(line);
  line(L"Points", coordinates_);
}

HWxResult RQxPolylineReq::Draw(GZxSceneDoc*, std::vector<UloRef<UloIDed>>& made) {
  // The numbers are pairs of x and y, and a line needs two points, so four numbers are the least:
  // 0 0 4 0 gives one line.
  if (coordinates_.size() < 4 || coordinates_.size() % 2 == 1) return Fail(kNothingToDraw, 97);
  std::vector<UloRef<QNxPoint2>> points;
  for (std::size_t i = 0; i < coordinates_.size(); i += 2) {
    const WrgPoint2d at{coordinates_[i], coordinates_[i + 1]};
    // A pair that was there before reuses its point. With 0 0 4 0 4 3 0 3 0 0 the fifth pair finds
    // the first point, so four points and four lines are made and the outline closes.
    const auto same = std::ranges::find_if(points, [&](const auto& point) { return point->GetPosition() == at; });
    // The same pair twice in a row would make a line from a point to itself.
    if (!points.empty() && points.back()->GetPosition() == at) return Fail(kNothingToDraw, 102);
    points.push_back(same == points.end() ? Add<QNxPoint2>(sketch_, at) : *same);
    // The lines are handed on for later requests to name, the points are not.
    if (i > 0) made.push_back(Add<QNxLine2>(sketch_, points[points.size() - 2], points.back()));
  }
  return {};
}

RQxCircByCtrReq::RQxCircByCtrReq() : DrawRequest(kCircle) {}

RQxCircByCtrReq::RQxCircByCtrReq(const UloRef<QNxPlanarSketch>& sketch, std::nullptr_t, const WrgPoint2d& centre,
                                 const WrgPoint2d& rim, bool, bool)
    : DrawRequest(kCircle, sketch), centre_{centre.x, centre.y}, radius_((rim - centre).length()) {}

RQxCircByCtrReq::RQxCircByCtrReq(const UloRef<QNxPlanarSketch>& sketch, std::nullptr_t, const UloRef<QNxPoint2>& centre,
                                 const WrgPoint2d& rim, bool, bool)
    : RQxCircByCtrReq(sketch, nullptr, centre->GetPosition(), rim) {
  // The coordinates were set by the other constructor, and the size check in Draw looks at them.
  // The circle itself is made about this point.
  centrePoint_ = centre;
}

void RQxCircByCtrReq::Inputs(YLxLine& line) {
  SketchRequest::Inputs(line);
  line(L"Center", centre_);
  if (!line.IsWriting() || centrePoint_) line.OrOther(L"Center Point", centrePoint_);
  line(L"Radius", radius_);
}

HWxResult RQxCircByCtrReq::Draw(GZxSceneDoc*, std::vector<UloRef<UloIDed>>& made) {
  // Put as a negation so that a radius that is not a number fails, too.
  if (centre_.size() != 2 || !(radius_ > 0)) return Fail(kNothingToDraw, 123);
  const auto centre = centrePoint_ ? centrePoint_ : Add<QNxPoint2>(sketch_, WrgPoint2d{centre_[0], centre_[1]});
  arc_ = Add<QNxArc2>(sketch_, centre, radius_);
  made.push_back(arc_);
  return {};
}

RQxArcByCtrReq::RQxArcByCtrReq() : DrawRequest(kArc) {}

RQxArcByCtrReq::RQxArcByCtrReq(const UloRef<QNxPlanarSketch>& sketch, const WrgPoint2d& centre, const WrgPoint2d& start,
                               const WrgPoint2d& end)
    : DrawRequest(kArc, sketch), centre_{centre.x, centre.y}, start_{start.x, start.y}, end_{end.x, end.y} {}

void RQxArcByCtrReq::Inputs(YLxLine& line) {
  SketchRequest::Inputs(line);
  line(L"Center", centre_);
  line(L"Start", start_);
  line(L"End", end_, "counterclockwise from the start");
}

HWxResult RQxArcByCtrReq::Draw(GZxSceneDoc*, std::vector<UloRef<UloIDed>>& made) {
  if (centre_.size() != 2 || start_.size() != 2 || end_.size() != 2) return Fail(kNothingToDraw, 146);
  const WrgPoint2d given{centre_[0], centre_[1]}, start{start_[0], start_[1]}, end{end_[0], end_[1]};
  const double fromStart = (start - given).length(), fromEnd = (end - given).length();
  // A start on the centre gives no radius. Equal ends would give a chord of length zero, by which
  // the next steps divide.
  if (!(fromStart > 0) || start == end) return Fail(kNothingToDraw, 150);
  constexpr double kFewDigits = 1e-3;  // cm
  // People write points with a few digits: 0.707 for half the root of two. What else they draw ends there, too, so it
  // is the centre that gives way, along the line from end to end.
  const WrgVector2d chord = end - start;
  // Moving the centre by this much along the chord makes it equally far from both ends: the
  // difference of the squared distances over twice the chord. For centre 0 0, start 1 0 and end
  // 0.707 0.707 it is about -0.0002, which passes. For start 2 0 and end 0 2.1 it is 0.41 / 5.8,
  // about 0.07, and the request fails with both radii in the message.
  const double off = (fromEnd - fromStart) * (fromEnd + fromStart) / (2 * chord.length());
  if (!(std::abs(off) < kFewDigits)) {
    return Fail(kTwoRadii, 151, HWx::FormatString16(L"%.9g", fromStart), HWx::FormatString16(L"%.9g", fromEnd));
  }
  const double share = off / chord.length();
  const WrgPoint2d centre = given + WrgVector2d{share * chord.x, share * chord.y};
  // Measured anew, since the moved centre has another distance to the ends than the given one.
  const double radius = (start - centre).length();
  const auto first = Add<QNxPoint2>(sketch_, start), last = Add<QNxPoint2>(sketch_, end);
  // The arc comes before its ends in the list. The centre point is made as well but isn't handed
  // on.
  made = {Add<QNxArc2>(sketch_, Add<QNxPoint2>(sketch_, centre), radius, first, last), first, last};
  return {};
}

RQxPointReq::RQxPointReq() : DrawRequest(kPoint) {}

RQxPointReq::RQxPointReq(const UloRef<QNxPlanarSketch>& sketch, const WrgPoint2d& position)
    : DrawRequest(kPoint, sketch), position_{position.x, position.y} {}

void RQxPointReq::Inputs(YLxLine& line) {
  SketchRequest::Inputs(line);
  line(L"Position", position_);
}

HWxResult RQxPointReq::Draw(GZxSceneDoc*, std::vector<UloRef<UloIDed>>& made) {
  if (position_.size() != 2) return Fail(kNothingToDraw, 168);
  made.push_back(Add<QNxPoint2>(sketch_, WrgPoint2d{position_[0], position_[1]}));
  return {};
}

RQxDiameterDimensionReq::RQxDiameterDimensionReq() : DrawRequest(kDiameter) {}

RQxDiameterDimensionReq::RQxDiameterDimensionReq(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxArc2>& arc,
                                                 const WrgPoint2d&, bool, std::wstring text)
    : DrawRequest(kDiameter, sketch), arc_(arc), text_(std::move(text)) {}

void RQxDiameterDimensionReq::Inputs(YLxLine& line) {
  line(L"Arc", arc_);
  line(L"Diameter", text_);
  // The sketch follows from the arc, so the line doesn't name one. This replaces the default, and
  // the arc may thus be in a sketch that a feature has taken.
  if (line.IsReading() && arc_) sketch_ = arc_->GetPlanarSketch();
}

HWxResult RQxDiameterDimensionReq::Draw(GZxSceneDoc* document, std::vector<UloRef<UloIDed>>& made) {
  if (!arc_ || arc_->GetPlanarSketch() != sketch_) return Fail(kNothingToDraw, 142);
  const auto givesSize = [](const UloRef<QNxNode>& input) {
    return UloRef<QNxDiameter2>(input) || UloRef<QNxEqualRadius2>(input);
  };
  // Asked before the parameter is made, so a refused request leaves no parameter behind.
  if (std::ranges::any_of(arc_->Inputs(), givesSize)) return Fail(kHasSize, 144);
  const UloRef<QNxFragment> fragment = sketch_->GetFragment();
  UloRef<QNxReal> diameter;
  HWX_TRY(FeatureVerbs::SetParameter(document, fragment, text_, QNxUnitMeter(), diameter));
  constraint_ = QNx::Make<QNxDiameter2>(fragment, arc_, diameter);
  made.push_back(constraint_);
  return {};
}

RQxEqualRadiusConstraintReq::RQxEqualRadiusConstraintReq() : DrawRequest(kEqualRadius) {}

RQxEqualRadiusConstraintReq::RQxEqualRadiusConstraintReq(const UloRef<QNxPlanarSketch>& sketch,
                                                         const std::vector<UloRef<QNxArc2>>& arcs)
    : DrawRequest(kEqualRadius, sketch), arcs_(arcs) {}

void RQxEqualRadiusConstraintReq::Inputs(YLxLine& line) {
  line(L"Arcs", arcs_);
  // As with the diameter, the sketch is that of the first arc. Draw then checks that the others
  // are in it, too.
  if (line.IsReading() && !arcs_.empty() && arcs_.front()) sketch_ = arcs_.front()->GetPlanarSketch();
}

HWxResult RQxEqualRadiusConstraintReq::Draw(GZxSceneDoc*, std::vector<UloRef<UloIDed>>& made) {
  const bool areOfSketch =
      std::ranges::all_of(arcs_, [&](const auto& arc) { return arc && arc->GetPlanarSketch() == sketch_; });
  if (arcs_.size() < 2 || !areOfSketch) return Fail(kNothingToDraw, 214);
  for (std::size_t i = 1; i < arcs_.size(); ++i) {
    // The first arc is the one that the others are tied to, so three arcs give two constraints.
    // Were it in the list again, it would be tied to itself.
    if (arcs_[i] == arcs_.front()) return Fail(kNothingToDraw, 216);
    constraints_.push_back(QNx::Make<QNxEqualRadius2>(sketch_->GetFragment(), arcs_.front(), arcs_[i]));
    made.push_back(constraints_.back());
  }
  return {};
}
