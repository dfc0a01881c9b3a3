/*
 * Turns the form of a loft into bands, the sides between matching stretches of its sections. Match
 * checks the form, makes outlines of the wires, finds where rails pass and has all outlines
 * divided alike. Span then makes the bands and lays them through the sections: along the centre
 * line by a LineRun if there is a path, otherwise by interpolation, which rails may correct
 * afterwards. The steps share their results as members, so Match runs once and before Span, and a
 * step that fails ends the work.
 */
#include "zo/loft/Lofting.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <Geom_Circle.hxx>
#include <algorithm>

#include "zo/body/Kernel.h"
#include "zo/body/Reach.h"
#include "zo/loft/FollowRails.h"
#include "zo/loft/HoldToRail.h"
#include "zo/loft/MatchOutlines.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\loft\\Lofting"};
// The widest gap at which a rail still counts as passing a section.
constexpr double kMostMiss = 1e-4;

bool IsFree(const LoftCondition& condition) { return condition.way == LoftCondition::EWay::Free; }
bool IsWire(const TopologyPtr& wire) { return wire && wire->IsWire() && wire->Wires().size() == 1; }
gp_Pnt ToPnt(const WrgPoint3d& point) { return {point.x, point.y, point.z}; }

// Only the first and last section may be points, and at least one must be a wire. All wires are
// closed or all are open, as the first wire tells.
HWxResult CheckSections(const std::vector<LoftSection>& sections) {
  if (sections.size() < 2) return Fail(E_LoftSections, 19);
  const LoftSection* first = nullptr;
  for (const LoftSection& section : sections) {
    const bool isEnd = &section == &sections.front() || &section == &sections.back();
    if (!section.wire && !isEnd) return Fail(E_LoftSections, 23);
    if (!section.wire) continue;
    if (!IsWire(section.wire)) return Fail(E_BadInput, 25);
    if (!first) first = &section;
    if (section.wire->Wires()[0].closed != first->wire->Wires()[0].closed) return Fail(E_LoftSections, 27);
  }
  return first ? HWxResult() : Fail(E_LoftSections, 29);
}

HWxResult CheckForm(const LoftForm& form) {
  HWX_TRY(CheckSections(form.sections));
  for (const LoftRail& rail : form.rails) {
    // Counts on the order of EWay: Tangent and Smooth come after Angle. A rail can be free or go
    // on with faces, but has no plane to take an angle to.
    const bool isHeld = rail.condition.way >= LoftCondition::EWay::Tangent;
    if (!IsWire(rail.wire)) return Fail(E_BadInput, 41);
    if (!IsFree(rail.condition) && !isHeld) return Fail(E_LoftCondition, 42);
  }
  if (form.path && (!IsWire(form.path) || !form.rails.empty())) return Fail(E_BadInput, 44);
  if (!form.path && !form.areas.empty()) return Fail(E_LoftPath, 45);
  for (const LoftArea& area : form.areas) {  // a section that others hold to keeps its size
    // A place without a section has -1 here, which becomes 0 so that the range check lets it pass.
    // The check of the condition then leaves it out.
    const auto section = static_cast<std::size_t>(std::max(area.at.section, 0));
    if (section >= form.sections.size()) return Fail(E_LoftPath, 48);
    if (area.at.section >= 0 && !IsFree(form.sections[section].condition)) return Fail(E_LoftCondition, 49);
  }
  const auto isOpen = [](const LoftSection& section) { return section.wire && !section.wire->Wires()[0].closed; };
  if (!form.isSheet && std::ranges::any_of(form.sections, isOpen)) return Fail(E_LoftSections, 52);
  const bool hasPoint = !form.sections.front().wire || !form.sections.back().wire;
  // Closed, two sections would be joined there and back, and a point has no sides to go on from.
  return form.isClosed && (hasPoint || form.sections.size() < 3) ? Fail(E_LoftSections, 54) : HWxResult();
}

// The poles of a section that is a point: all are there, with the weights of the next section.
Row AtPoint(const gp_Pnt& point, const Row& beside) {
  // Four numbers make a pole: three coordinates already multiplied by the weight, then the weight.
  // At x = 10, a pole of weight 0.5 gets 5 for x and keeps 0.5.
  Row row = beside;
  for (std::size_t i = 0; i < row.size(); i += 4) {
    for (int axis = 0; axis < 3; ++axis) row[i + static_cast<std::size_t>(axis)] = point.Coord(axis + 1) * row[i + 3];
  }
  return row;
}

}  // namespace

gp_Pnt Lofting::Section::At(std::size_t stretch, double share) const {
  if (!outline) return point;
  const Stretch& on = outline->Stretches()[stretch];
  // The share is one of the curve's parameter and not of its length: 0.25 of a stretch from 2 to 6
  // is at 3.
  return on.At(on.from + share * (on.to - on.from));
}

HWxResult Lofting::Match() {
  HWX_TRY(CheckForm(form_));
  // Whether an outline is round is noted now, because matching gives it corners later.
  for (const LoftSection& section : form_.sections) {
    sections_.push_back({section.wire.get(), ToPnt(section.point)});
    if (!section.wire) continue;
    outlines_.emplace_back(*section.wire);
    sections_.back().isRound = outlines_.back().IsRound();
  }
  std::vector<MappedPoints> mapping;
  for (const std::vector<WrgPoint3d>& points : form_.mapping) {
    if (points.size() != form_.sections.size()) return Fail(E_LoftMapping, 131);
    MappedPoints& mapped = mapping.emplace_back();
    for (std::size_t i = 0; i < points.size(); ++i) {
      // Points sections have no outline, so theirs are left out to keep the mapped points in step
      // with outlines_.
      if (sections_[i].wire) mapped.push_back(ToPnt(points[i]));
    }
  }
  // Rails count as mapped points too. That puts a corner on every wire where a rail passes, and
  // LeadByRails looks for the rail's border there.
  for (const LoftRail& rail : form_.rails) {
    std::vector<gp_Pnt>& points = met_.emplace_back();
    HWX_TRY(FindMeetings(rail, points));
    MappedPoints& mapped = mapping.emplace_back();
    for (std::size_t i = 0; i < points.size(); ++i) {
      if (sections_[i].wire) mapped.push_back(points[i]);
    }
  }
  // Pointers into outlines_ are taken only when it has stopped growing, since growth would move
  // the outlines. StandOnLine needs them, so it comes after.
  auto next = outlines_.begin();
  for (Section& section : sections_) section.outline = section.wire ? &*next++ : nullptr;
  std::vector<gp_Ax3> frames;
  if (form_.path) HWX_TRY(StandOnLine(frames));
  HWX_TRY(MatchOutlines(outlines_, frames, mapping, form_.isClosed));
  if (form_.mergesFaces) StartAtBend();
  return {};
}

// Has outlines start at a bend, so that no side to be merged reaches over the start.
void Lofting::StartAtBend() {
  const auto isSmooth = [](std::size_t corner) {
    return [corner](const Outline& outline) { return outline.IsSmoothAt(corner); };
  };
  std::size_t corner = 0;
  while (corner < outlines_[0].Stretches().size() && std::ranges::all_of(outlines_, isSmooth(corner))) ++corner;
  // No outline has a bend at any corner, so one start is as good as another.
  if (corner == outlines_[0].Stretches().size()) return;
  // All start at the corner of the same number, so what belongs together stays together.
  for (Outline& outline : outlines_) outline.StartAt(outline.PlaceOf(corner));
}

HWxResult Lofting::StandOnLine(std::vector<gp_Ax3>& frames) {
  const Outline path(*form_.path);
  std::vector<CentreLine::Stand> stands;
  for (const Section& section : sections_) {
    CentreLine::Stand& stand = stands.emplace_back(section.Centre());
    double gap;
    // The way of the path near the centre is handed to NormalTo. A point keeps the normal that a
    // new Stand has.
    if (section.outline) stand.normal = section.outline->NormalTo(path.WayAt(path.NearestTo(stand.centre, gap)));
  }
  line_.emplace(*form_.path);
  HWX_TRY(line_->StandOn(stands, form_.isClosed));
  for (std::size_t i = 0; i < sections_.size(); ++i) {
    // Frames go with outlines_, so points get none, though they do have a place on the line.
    if (sections_[i].outline) frames.push_back(line_->FrameAt(line_->Places()[i]));
  }
  return {};
}

// Finds where a rail passes the sections.
HWxResult Lofting::FindMeetings(const LoftRail& rail, std::vector<gp_Pnt>& points) const {
  for (const Section& section : sections_) {
    const TopoDS_Shape there =
        section.wire ? section.wire->Kernel().shape : BRepBuilderAPI_MakeVertex(section.point).Shape();
    const BRepExtrema_DistShapeShape meeting(rail.wire->Kernel().shape, there);
    if (!meeting.IsDone() || meeting.Value() > kMostMiss) return Fail(E_LoftRails, 175);
    // Taken on the section and not on the rail, as it is to divide the outline. If the rail comes
    // equally near at several places, the first one found counts.
    points.push_back(meeting.PointOnShape2(1));
  }
  return {};
}

HWxResult Lofting::LeadByRails(const std::vector<double>& places) {
  if (met_.empty()) return {};
  // The search for the first section with an outline needs no bound, because CheckForm refuses
  // forms without a wire.
  Unled unled{.places = places, .isRing = outlines_.front().IsClosed(), .isClosed = form_.isClosed};
  while (!sections_[unled.known].outline) ++unled.known;
  const auto isHeld = [](const LoftSection& section) { return section.condition.way >= LoftCondition::EWay::Tangent; };
  unled.isHeld = {isHeld(form_.sections.front()), isHeld(form_.sections.back())};
  std::vector<Rail> rails;
  for (std::size_t i = 0; i < met_.size(); ++i) {
    const std::vector<Stretch>& stretches = sections_[unled.known].outline->Stretches();
    const gp_Pnt& met = met_[i][unled.known];
    const auto startsThere = [&](const Stretch& stretch) { return stretch.Start().Distance(met) < 2 * kMostMiss; };
    // If no stretch starts there, this is the number of stretches, which stands for the end of an
    // open outline. With three stretches, a rail at the end gets 3.
    const auto corner = std::ranges::find_if(stretches, startsThere) - stretches.begin();
    Rail& rail = rails.emplace_back(RailWay(*form_.rails[i].wire), corner, i);
    HWX_TRY(rail.way.PassThrough(met_[i], places, form_.isClosed));
  }
  // Sorting brings rails at the same corner next to each other, where they are found and refused.
  // Each keeps its index, by which its condition is looked up in the form.
  std::ranges::sort(rails, {}, &Rail::corner);
  const bool meet = std::ranges::adjacent_find(rails, {}, &Rail::corner) != rails.end();
  if (meet) return Fail(E_LoftRails, 199);
  HWX_TRY(FollowRails(rails, unled, bands_));
  // All directions first, for they tell on the bends at the other border of a side.
  for (const bool bends : {false, true}) {
    for (const Rail& rail : rails) {
      const LoftCondition& condition = form_.rails[rail.index].condition;
      // The second round is for Smooth alone; Tangent is done after the directions.
      if (IsFree(condition) || (bends && condition.way != LoftCondition::EWay::Smooth)) continue;
      // Only the border of a sheet has a face beside it.
      const bool isFirst = rail.corner == 0, isLast = rail.corner == bands_.size();
      if (IsRing() || !(isFirst || isLast)) return Fail(E_LoftCondition, 204);
      HWX_TRY(HoldToRail({condition, places, isLast, bends}, isLast ? bands_.back() : bands_.front()));
    }
  }
  return {};
}

// How far along the loft the sections are; of a closed one the first once more. With more than two, the mean distance
// between what belongs together tells.
std::vector<double> Lofting::Places() const {
  if (line_) return line_->Places();
  std::vector<double> places{0};
  // The flag adds one step when closed: three sections then give four places, the last one for the
  // way back to the first.
  for (std::size_t i = 1; i < sections_.size() + form_.isClosed; ++i) {
    const Section &before = sections_[i - 1], &here = sections_[i % sections_.size()];
    const double centres = before.Centre().Distance(here.Centre());
    double sum = 0, count = 0;
    for (std::size_t k = 0; k < outlines_.front().Stretches().size(); ++k) {
      // A share of 1 is left out, as it is where the next stretch starts.
      for (const double share : {0.0, 0.25, 0.5, 0.75}) {
        sum += before.At(k, share).Distance(here.At(k, share)), ++count;
      }
    }
    // Two sections are as far apart as their centres, unless these coincide, as with one ring
    // inside another in the same plane. Then the mean distance tells here too.
    places.push_back(places.back() + (sections_.size() == 2 && centres > kNearest ? centres : sum / count));
  }
  return places;
}

// The direction of the loft at its first or last section
gp_Vec Lofting::WayAt(std::size_t section) const {
  if (line_) return line_->WayAt(line_->Places()[section]);
  // The first section looks to the second, the last one back to the section before it: of three,
  // the last takes the way from 1 to 2.
  const std::size_t before = section ? section - 1 : 0;
  return {sections_[before].Centre(), sections_[before + 1].Centre()};
}

HWxResult Lofting::FindTakeoffs(std::array<Takeoff, 2>& takeoffs) const {
  for (const bool isLast : {false, true}) {
    const std::size_t at = isLast ? sections_.size() - 1 : 0;
    const LoftCondition& condition = form_.sections[at].condition;
    // The takeoff stays empty, by which Span knows that this end is free.
    if (IsFree(condition)) continue;
    const gp_Vec way = WayAt(at);
    gp_Vec normal(condition.normal.x, condition.normal.y, condition.normal.z);
    if (normal.Magnitude() < kNearest) normal = sections_[at].outline ? sections_[at].outline->NormalTo(way) : way;
    // At both ends the normal points onwards along the loft, whichever way the form gave it.
    normal = normal.Normalized() * (normal.Dot(way) < 0 ? -1 : 1);
    HWX_TRY(FindTakeoff({condition, bands_, at, isLast, sections_[at].outline, normal}, takeoffs[isLast]));
  }
  return {};
}

HWxResult Lofting::Span() {
  const std::vector<double> places = Places();
  const auto isNone = [](double before, double after) { return after - before < kNearest; };
  // Places must grow by at least kNearest from one to the next, or there would be no length to run
  // the sides over.
  if (std::ranges::adjacent_find(places, isNone) != places.end()) return Fail(E_LoftSections, 161);
  std::vector<const Outline*> outlines;
  for (const Section& section : sections_) outlines.push_back(section.outline);
  // Conditions at the ends of a closed loft don't count, since no takeoffs are looked for there.
  const bool isFree = IsFree(form_.sections.front().condition) && IsFree(form_.sections.back().condition);
  const bool isFine = !form_.rails.empty() || (!isFree && !form_.isClosed);
  bands_ = MakeBands(outlines, {isFine, form_.mergesFaces, !isFine && !form_.path});
  for (Band& band : bands_) {
    for (std::size_t i = 0; i < sections_.size(); ++i) {
      // A point borrows the row of its neighbour: the first section that of section 1, the last
      // that of the one before. CheckSections makes sure that the neighbour is a wire. This comes
      // before FindTakeoffs, which gets the bands with all rows filled.
      if (!sections_[i].outline) band.rows[i] = AtPoint(sections_[i].point, band.rows[i ? i - 1 : 1]);
    }
  }
  if (!form_.isClosed) HWX_TRY(FindTakeoffs(takeoffs_));
  for (std::size_t k = 0; k < bands_.size(); ++k) {
    Band& band = bands_[k];
    // Places names the first section once more at the end, so its row is repeated to give as many
    // rows as places.
    if (form_.isClosed) band.rows.push_back(band.rows.front());
    if (line_) continue;
    RowEnds ends;
    for (const std::size_t end : {0, 1}) {
      if (!takeoffs_[end].empty()) ends[end] = takeoffs_[end][k];
    }
    band.along = form_.isClosed ? RoundThrough(places, band.rows) : Through(places, band.rows, ends);
  }
  return line_ ? SpanAlongLine() : LeadByRails(places);
}

std::optional<gp_Circ> Lofting::Bend() const {
  if (!form_.path) return {};
  const Outline line(*form_.path);
  const Handle(Geom_Circle) arc = Handle(Geom_Circle)::DownCast(line.Stretches().front().curve);
  // Only a path of a single stretch on a circle counts; for other curves the cast gives a null
  // handle. This reads the form alone, so it works before Match.
  return line.Stretches().size() == 1 && !arc.IsNull() ? std::optional(arc->Circ()) : std::nullopt;
}

// Needs a path and a finished Match. A section goes before a point, and a point before a distance.
// A section number past the end gives the last place. As a share, 0.25 on a line of 80 is at 20.
double Lofting::DistanceOf(const LoftPlace& place) const {
  const std::vector<double>& places = line_->Places();
  if (place.section >= 0) return places[std::min(static_cast<std::size_t>(place.section), places.size() - 1)];
  if (place.point) return line_->NearestTo(ToPnt(*place.point));
  return place.distance * (place.isShare ? places.back() : 1);
}

HWxResult Lofting::SpanAlongLine() {
  run_.emplace(*line_, bands_, takeoffs_, form_.isClosed);
  std::vector<LineRun::Area> areas;
  for (const LoftArea& area : form_.areas) {
    areas.push_back({DistanceOf(area.at), area.area, area.isFactor});
  }
  // Areas are set before the run spans the bands, so that the sides are made with them.
  if (!areas.empty()) HWX_TRY(run_->SetAreas(areas));
  run_->Span(bands_);
  return {};
}

}  // namespace zox
