/*
 * Repeats a feature at the copies of a pattern when one set of tools may not serve all of them.
 * RepeatFitted goes from cheap ways to dear ones: it tries the original's tools as they are, then
 * united with those in latest_, then sorts the copies by whether they came out whole, and has Fit
 * compute the feature anew only for the rest. The trials all write to shapes_, the bodies as they
 * have become so far, so each starts from a saved state and the caller decides which one stays.
 * RepeatToEnds makes no trials and fits every copy.
 */
#include <algorithm>

#include "hwx/HWxProgress.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxRepetition.h"
#include "qn/feature/QNxPattern.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/body/Patience.h"
#include "zo/cut/Operations.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\RepeatFitted"};
constexpr uint32_t E_CannotFollow = 0xE00D0138;
constexpr double kTouching = 1e-6;
}  // namespace

HWxResult QNxRepetition::RepeatToEnds(const Original& original, const std::vector<QNxTool>& tools,
                                      const QNxOccurrences& found) {
  constexpr double kFound = 0.6;  // done by then, about
  // UseInstead starts again from latest_.before and would lose the copies made here, so the next
  // feature must not find the old state.
  latest_ = {};
  QNxFittedCopy fitted(pattern_, original.feature, found.Features());
  const auto look = [&](const UloRef<QNxBody>& body) { return LookAt(shapes_, body); };
  std::vector<QNxTool> placed;
  for (std::size_t i = 0; i < original.copies.size(); ++i) {
    const HWxProgress progress = HWxProgress::Step(i, original.copies.size(), 0, kFound);
    const std::size_t known = placed.size();
    HWX_TRY(FitTools(fitted, original.copies[i], look, placed));
    // Pairs the tools of this copy with those of the original by position: with 2 placed before
    // it, its tool t is placed[2 + t]. The second bound holds when fitting finds fewer tools than
    // the original has.
    for (std::size_t t = 0; t < tools.size() && known + t < placed.size(); ++t) {
      const zox::TopologyPtr& above = tools[t].tool.above;
      if (above) HWX_TRY(Place(above, original.copies[i], placed[known + t].tool.above));
    }
  }
  // Brings the tools of one body together. The sort is stable, so within a body the order of the
  // copies stays.
  std::ranges::stable_sort(placed, {}, [](const QNxTool& tool) { return tool.body->GetNodeId(); });
  const HWxProgress progress(kFound, 1);
  // FitTools has already moved each shape to its place, so the whole list is applied once, with a
  // default copy.
  const Copy here;
  return Repeat(placed, {&here, 1});
}

HWxResult QNxRepetition::FitTools(QNxFittedCopy& fitted, const Copy& copy, const QNxFeatureStep::Look& look,
                                  std::vector<QNxTool>& placed) {
  std::vector<QNxTool> tools;
  HWX_TRY(fitted.FindTools({copy.place, copy.names}, look, tools));
  for (QNxTool& tool : tools) {
    HWX_TRY(Place(tool.tool.shape, copy, tool.tool.shape));
    placed.push_back(std::move(tool));
  }
  return {};
}

HWxResult QNxRepetition::RepeatFitted(const Original& original, const std::vector<QNxTool>& tools,
                                      const QNxOccurrences& found) {
  constexpr double kKnown = 0.1, kUsed = 0.2, kSorted = 0.4, kRepeated = 0.5, kFitted = 0.8;  // done by then, about
  const auto during = [](double from, double to, const auto& work) {
    const HWxProgress progress(from, to);
    return work();
  };
  const QNxChange change =
      during(0, kKnown, [&] { return QNxChange(original.feature, tools, original.present, LatestTools()); });
  // If the attempt fails, shapes_ is as it was and the copies go the longer way below.
  if (HasOwnBodies(original, found) && RepeatAsItIs(original, change)) return {};
  const Copies copies = RepeatWithLatest(original, change, found.Features());
  if (copies.empty()) return {};
  latest_ = {};
  const Shapes before = shapes_;
  Copies same, others, unlike;
  const bool areAllUsed = during(kKnown, kUsed, [&] { return Sort(change, before, copies, same, others); });
  // Kept here because the loop below overwrites shapes_ with its trials of single copies.
  const Shapes withAll = shapes_;
  for (std::size_t i = 0; i < others.size(); ++i) {  // they may only hide parts of each other, or of the original
    const HWxProgress progress = HWxProgress::Step(i, others.size(), kUsed, kSorted);
    const Copy& copy = others[i];
    // A copy that meets nothing can't have been hidden by another, so a trial alone would show
    // nothing new.
    if (MeetsOthers(copy, original, change)) {
      Sort(change, Around(copy, change, before), {&copy, 1}, same, unlike);
    } else {
      unlike.push_back(copy);
    }
  }
  const bool areAllAlike = areAllUsed && unlike.empty();
  // The shapes with all copies serve only if all went in together and each that looked incomplete
  // came out whole alone. If 3 of 10 looked incomplete and 1 of these still does alone, the work
  // goes back to the shapes before and repeats the other 9.
  shapes_ = areAllAlike ? withAll : before;
  if (!areAllAlike && !same.empty()) {
    HWX_TRY(during(kSorted, kRepeated, [&] { return Repeat(change.Tools(), same); }));
  }
  // Has to come before the fitting, while the repeated copies are all that tells shapes_ from the
  // shapes before.
  if (Follows(original.feature) == QNxFeatureKind::kFaces && pattern_->FitsAll()) {
    change.KeepNames(areAllAlike ? original.copies : same, before, shapes_);
  }
  if (areAllAlike) return {};
  QNxFittedCopy fitted(pattern_, original.feature, found.Features());
  std::vector<QNxTool> placed;
  for (std::size_t i = 0; i < unlike.size(); ++i) {
    const HWxProgress progress = HWxProgress::Step(i, unlike.size(), kRepeated, kFitted);
    if (pattern_->FitsFeatures()) zox::Patience::Renew();  // others go on without what can't be fitted
    HWX_TRY(Fit(fitted, change, before, unlike[i], placed));
  }
  // Holds the fitted tools of all copies, grouped by operation. It stays empty for features that
  // Fit applies to shapes_ directly.
  std::ranges::stable_sort(placed, {}, &QNxTool::operation);
  const Copy here;
  return during(kFitted, 1, [&] { return Repeat(placed, {&here, 1}); });
}

// Whether the bodies would stay clear of each other in all places, the original's included, both
// before and after the feature. A body without a shape at either time gives false. Four copies
// make 5 places and so 10 pairs for each shape, which is why boxes are compared before AreApart
// does its costly intersection.
bool QNxRepetition::HasOwnBodies(const Original& original, const QNxOccurrences& found) const {
  if (!pattern_->FitsAll() || !found.BringsBodies(original)) return false;
  std::vector<WrgMatrix3d> places{original.present};
  for (const Copy& copy : original.copies) places.push_back(copy.place);
  const auto areApart = [&](const zox::TopologyPtr& shape) {
    // Shrunk a little, so that boxes that merely touch don't count as meeting.
    const BBox box = zox::BoxOf(*shape).GrownBy(-kTouching);
    for (std::size_t i = 0; i < places.size(); ++i) {
      for (std::size_t j = 0; j < i; ++j) {
        const bool mayMeet = box.TransformedBy(places[i]).Overlaps(box.TransformedBy(places[j]));
        if (mayMeet && !AreApart(*shape, places[i], places[j])) return false;
      }
    }
    return true;
  };
  return std::ranges::all_of(original.feature->GetOutputBodies(), [&](const UloRef<QNxBody>& body) {
    const zox::TopologyPtr before = body->Before(original.feature), after = body->After(original.feature);
    return before && after && areApart(before) && areApart(after);
  });
}

bool QNxRepetition::AreApart(const zox::Topology& shape, const WrgMatrix3d& one, const WrgMatrix3d& other) {
  zox::TopologyPtr first, second, common;
  zox::Measures measures;
  const auto meet = [&]() -> HWxResult {
    HWX_TRY(zox::Transform(shape, one, first));
    HWX_TRY(zox::Transform(shape, other, second));
    HWX_TRY(zox::Combine(0, zox::EBoolean::Intersect, *first, {&second, 1}, common));
    return zox::Measure(*common, measures);
  };
  // Bodies that share just a face have no common volume and count as apart. If an operation fails
  // they count as meeting, which only rules out the short way.
  return zox::Attempt(meet) && measures.volume < kTouching;
}

bool QNxRepetition::RepeatAsItIs(const Original& original, const QNxChange& change) {
  const Shapes before = shapes_;
  if (change.Tools().empty() || !zox::Attempt([&] { return Repeat(change.Tools(), original.copies); })) {
    shapes_ = before;
    return false;
  }
  latest_ = {};
  if (Follows(original.feature) == QNxFeatureKind::kFaces) change.KeepNames(original.copies, before, shapes_);
  return true;
}

// Where a copy meets the first place, what the original did there could hide a part of it, so the
// copy is judged on bodies without that.
QNxChange::Shapes QNxRepetition::Around(const Copy& copy, const QNxChange& change, const Shapes& before) {
  return change.MeetsFirst(copy.place) ? change.Without(before) : before;
}

// Repeats the tools at all these copies at once and sorts the copies by the outcome. If that
// fails, each half is tried from the same start: of 5 copies first 2, then 3, down to the single
// ones that fail and go to the others. Without tools all go there directly. Only after true does
// shapes_ hold all the copies; after false the caller must set it anew.
bool QNxRepetition::Sort(const QNxChange& change, const Shapes& before, std::span<const Copy> copies, Copies& same,
                         Copies& others) {
  shapes_ = before;
  const bool isKnown = !change.Tools().empty();
  const bool areUsed = isKnown && zox::Attempt([&] { return Repeat(change.Tools(), copies); });
  if (isKnown && !areUsed && copies.size() > 1) {
    Sort(change, before, copies.first(copies.size() / 2), same, others);
    Sort(change, before, copies.subspan(copies.size() / 2), same, others);
    return false;
  }
  const QNxChange::Areas old = change.See(before), now = change.See(shapes_);
  for (const Copy& copy : copies) (areUsed && change.IsWhole(old, now, copy.names) ? same : others).push_back(copy);
  return areUsed;
}

// Computes the feature for one copy. Tools are looked for on the bodies as they were before the
// copies and are left in `placed` for the caller, while other changes go into shapes_ at once, so
// that the next copy builds on them. If this fails, the original's tools are used as they are.
HWxResult QNxRepetition::Fit(QNxFittedCopy& fitted, const QNxChange& change, const Shapes& before, const Copy& copy,
                             std::vector<QNxTool>& placed) {
  const QNxFeatureKind::EFollows follows = Follows(change.Feature());
  const bool hasTools = follows == QNxFeatureKind::kBody;
  const Shapes found = hasTools ? Around(copy, change, before) : shapes_;
  const auto look = [&](const UloRef<QNxBody>& body) { return LookAt(found, body); };
  HWxResultMessageParent messages;
  HWxResult made;
  if (!follows || follows == QNxFeatureKind::kWhole) {
    made = Fail(E_CannotFollow, 209);
  } else if (hasTools) {
    made = FitTools(fitted, copy, look, placed);
  } else {
    std::vector<QNxFeatureStep::Use> changed;
    made = fitted.ChangeBodies({copy.place, copy.names}, look, changed);
    for (const QNxFeatureStep::Use& use : changed) QNxChange::ShapeOf(use.body, shapes_) = use.shape;
  }
  // Without tools of the original there is nothing to fall back on, and the failure stands.
  if (made.IsOk() || change.Tools().empty()) return made;
  const Shapes old = shapes_;
  HWX_TRY(Repeat(change.Tools(), {&copy, 1}));
  // A label that is engraved beside the body is none, as a hole.
  const auto isSame = [](const Shape& one, const Shape& other) { return IsSame(*one.second, *other.second); };
  const bool isBeside = hasTools && std::ranges::equal(old, shapes_, isSame);
  // The copy now has the original's tools. A pattern that fits features still reports the failure,
  // unless those tools changed nothing; in the other cases its messages are dropped and the copy
  // counts as done.
  if (pattern_->FitsFeatures() && !isBeside) return made;
  messages.AbortMessages();
  return {};
}
