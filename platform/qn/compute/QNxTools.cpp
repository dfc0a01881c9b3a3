/*
 * Finds the tools, bodies to be joined, cut or intersected, with which a pattern can repeat a
 * feature. The search first takes the tools that the feature's own step reports, then derives
 * others from the difference between a body before and after the feature. QNxFinish lets such a
 * tool take over what a later feature does to it, by running that feature on the tool alone.
 * Results are checked by volume, in the search only where the bodies are solids.
 */
#include "qn/compute/QNxTools.h"

#include <algorithm>
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/body/Parts.h"
#include "zo/cut/KeepDiffering.h"
#include "zo/cut/Operations.h"
#include "zo/names/AlsoKnownAs.h"
#include "zo/names/Names.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\QNxTools"};
constexpr uint32_t E_CannotRepeat = 0xE00D0134;
constexpr double kInexact = 1e-3, kNearlyExact = 1e-4, kNoise = 1e-8;  // of volumes

// Where a feature touched its body, the occurrences show faces that go by those of the body. What lies flush with one
// there does, too, and so does one that had to get another name: both depend on how much is touched.
zox::TopologyPtr KnownByContact(zox::FeatureName id, const zox::TopologyPtr& of, const zox::Topology& from,
                                const zox::Topology& difference) {
  const zox::NewNames distinct = zox::DistinctNames(id, from, {&of, 1}).front();
  // The cut may have renamed faces of the body that clash with others, so the names found in the
  // difference have to be led back to those in the body.
  std::unordered_map<zox::EntityName, zox::EntityName> touched;  // {name in the difference, that in the body}
  for (const zox::Face& face : of->Faces()) {
    const auto now = distinct.find(face.name);
    touched.emplace(now == distinct.end() ? face.name : now->second, face.name);
  }
  zox::Origins origins;
  for (std::uint32_t i = 0; i < difference.Faces().size(); ++i) {
    std::vector<zox::EntityName> names{difference.Faces()[i].name};
    for (const std::uint32_t part : zox::PartsOf(difference, i)) {
      names.push_back(difference.Links()->joined[part].first);
    }
    const auto one = std::ranges::find_if(names, [&](zox::EntityName name) { return touched.contains(name); });
    if (one == names.end()) continue;
    for (const zox::EntityName name : names) {
      // A face joined from names 7 and 9, of which the body has 7, gets 7 as the origin of 9. The
      // name 7 itself needs none, and an origin that is already there is kept.
      if (name != touched[*one] && !difference.Origin(name)) origins.emplace_back(name, touched[*one]);
    }
  }
  return zox::WithOrigins(difference, origins);
}

HWxResult Difference(zox::FeatureName id, const zox::TopologyPtr& of, const zox::TopologyPtr& from,
                     zox::TopologyPtr& difference) {
  // The result is left as it was here, so callers have to pass it in as null.
  if (!from) return {};
  if (!of) {
    difference = from;
    return {};
  }
  HWX_TRY(zox::Combine(id, zox::EBoolean::Subtract, *from, {&of, 1}, difference));
  // Callers test the pointer alone, so an empty rest has to become null.
  difference = difference->Faces().empty() ? nullptr : KnownByContact(id, of, *from, *difference);
  return {};
}

double VolumeOf(const zox::TopologyPtr& body) {
  zox::Measures measures;
  // A missing body and one that can't be measured both count as 0, which the checks by volume then
  // have to turn down.
  return body && zox::Measure(*body, measures).IsOk() ? measures.volume : 0;
}

zox::TopologyPtr Combined(zox::EBoolean operation, const zox::TopologyPtr& one, const zox::TopologyPtr& other) {
  zox::TopologyPtr combined;
  const bool isMade = one && zox::Attempt([&] { return zox::Combine(0, operation, *one, {&other, 1}, combined); });
  return isMade ? combined : nullptr;
}

bool AreSolids(const zox::TopologyPtr& before, const zox::TopologyPtr& after) {
  return before && before->IsSolid() && after && after->IsSolid();
}

// Whether a change is what a feature has done to a solid. The kernel often errs with two bodies that are nearly alike.
bool IsAll(const zox::TopologyPtr& before, const zox::TopologyPtr& after, const zox::TopologyPtr& added,
           const zox::TopologyPtr& removed, double inexact = kInexact) {
  const double old = VolumeOf(before), more = VolumeOf(added), less = VolumeOf(removed);
  // With 1000 before, 50 added and 1050.04 after, the error of 0.04 is below 0.05 + 0.00001 and
  // passes; with kNearlyExact the limit is about 0.005 and it doesn't. The share of the old volume
  // allows for noise when the change is tiny.
  return std::abs(old + more - less - VolumeOf(after)) < inexact * (more + less) + kNoise * old;
}
}  // namespace

zox::EntityName NameInCopy(std::span<const zox::FeatureName> names, zox::EntityName face) {
  // Names are mixed in from first to last, each into the result so far, so callers have to keep to
  // one order. Without names the face keeps its own.
  for (const zox::FeatureName name : names) face = zox::Mix(name, face);
  return face;
}

QNxFeatureKind::EFollows FollowsIn(const UloRef<QNxPattern>& pattern, const UloRef<QNxFeature>& feature) {
  const QNxFeatureKind* kind = feature->GetKind();
  if (!kind) return QNxFeatureKind::kNothing;
  const bool isOld = kind->follows == QNxFeatureKind::kBody || kind->follows == QNxFeatureKind::kEdges ||
                     kind->compute == &ComputeTaper;
  // These kinds follow in every pattern, the others only where the pattern fits all.
  return isOld || pattern->FitsAll() ? kind->follows : QNxFeatureKind::kNothing;
}

HWxResult QNxToolSearch::Run(const UloRef<QNxFeature>& feature) {
  if (const QNxFeatureKind* kind = feature->GetKind(); kind && kind->hasTools) {
    QNxFeatureStep step(feature, nullptr);
    step.SearchTools(*this);
    HWX_TRY(step.Run());
  }
  const std::size_t known = found_.size();
  for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
    // A body for which the step gave a tool is not compared as well, or its change would be
    // repeated twice.
    const bool isKnown = std::ranges::find(found_, body, &QNxTool::body) != found_.end();
    if (body && !isKnown) HWX_TRY(AddChange(body, body->Before(feature), body->After(feature)));
  }
  // Tools from AddChange are cut out of the bodies and bear their names already, so only those
  // found before them are treated. The span is taken after the loop because adding tools can move
  // the vector.
  if (!pattern_->RepeatsTools()) KeepNames(feature, std::span(found_).first(known));
  return {};
}

void QNxToolSearch::Add(QNxTool tool) {
  // A body whose only tool is dropped here counts as unknown in Run, which then compares it before
  // and after and gets a join or a cut instead.
  if (tool.operation == QNxOperationEnum::E_Intersect && !pattern_->FitsFeatures()) return;
  found_.push_back(std::move(tool));
}

// Has tools be known by the names of what they have changed, too.
void QNxToolSearch::KeepNames(const UloRef<QNxFeature>& feature, std::span<QNxTool> tools) const {
  for (QNxTool& tool : tools) {
    const zox::TopologyPtr before = tool.body->Before(feature), after = tool.body->After(feature);
    const bool joins = tool.operation == QNxOperationEnum::E_Join;
    (void)zox::Attempt([&]() -> HWxResult {
      zox::TopologyPtr change;
      HWX_TRY(joins ? Difference(Name(), before, after, change) : Difference(Name(), after, before, change));
      // This only adds names: when the comparison fails, the tool stays as it is and the search
      // goes on.
      if (change) tool.tool.shape = zox::AlsoKnownAs(*tool.tool.shape, *change);
      return {};
    });
  }
}

HWxResult QNxToolSearch::AddChange(const UloRef<QNxBody>& body, const zox::TopologyPtr& before,
                                   const zox::TopologyPtr& after) {
  zox::TopologyPtr added, removed;
  const auto compare = [&](const zox::TopologyPtr& old, const zox::TopologyPtr& now) -> HWxResult {
    // A first attempt that failed may have left a result behind.
    added = removed = nullptr;
    const bool areSolids = AreSolids(before, after), hasGrown = VolumeOf(old) < VolumeOf(now);
    const auto findAdded = [&] { return Difference(Name(), old, now, added); };
    const auto findRemoved = [&] { return Difference(Name(), now, old, removed); };
    // The likelier difference comes first, so that the second cut can often be saved. The sizes
    // are those of the parts compared, whereas the checks below measure the whole bodies.
    HWX_TRY(hasGrown ? findAdded() : findRemoved());
    if (areSolids && IsAll(before, after, added, removed, kNearlyExact)) return {};  // most do only one of them
    HWX_TRY(hasGrown ? findRemoved() : findAdded());
    // For sheets and for bodies that are new or gone, volumes prove nothing, so both differences
    // are taken unchecked.
    return areSolids && !IsAll(before, after, added, removed) ? Fail(E_CannotRepeat, 95) : HWxResult();
  };
  const auto compareParts = [&]() -> HWxResult {
    zox::TopologyPtr old = before, now = after;
    HWX_TRY(zox::KeepDiffering(Name(), old, now));
    return compare(old, now);
  };
  // Comparing only the parts that differ is tried first; if that fails or its volumes don't add
  // up, the whole bodies are compared, and a failure there ends the search.
  if (!zox::Attempt(compareParts)) HWX_TRY(compare(before, after));
  for (zox::TopologyPtr* change : {&added, &removed}) {
    if (*change && pattern_->FitsAll()) *change = zox::WithOwnParts(**change);
  }
  if (added) Add({body, QNxOperationEnum::E_Join, {added}});
  if (removed) Add({body, QNxOperationEnum::E_Cut, {removed}});
  return {};
}

bool QNxFinish::Is(const UloRef<QNxFeature>& feature, const UloRef<QNxPattern>& pattern) {
  const QNxFeatureKind::EFollows follows = FollowsIn(pattern, feature);
  // The kind can't be null here, as FollowsIn answers kNothing for a feature without one.
  return follows == QNxFeatureKind::kEdges || (follows == QNxFeatureKind::kFaces && !feature->GetKind()->hasTools);
}

bool QNxFinish::Change(QNxTool& tool, const UloRef<QNxFeature>& maker) const {
  const QNxFeatureKind* kind = maker->GetKind();
  if (tool.operation == QNxOperationEnum::E_Intersect || tool.end || !kind || !kind->hasTools) return false;
  zox::TopologyPtr finished = Finished(tool, tool.tool.shape);
  if (!IsAll(tool, maker, finished) && tool.operation == QNxOperationEnum::E_Cut) {
    // The faces of a hollow look the other way: it is one in a block.
    const BBox box = zox::BoxOf(*tool.tool.shape);
    // The block needs material all round the hollow: a box from 0 to 10 gives a length of 30,
    // placed by the middle at 5.
    const WrgVector3d size = (box.Max() - box.Min()) * 3;
    zox::TopologyPtr block;
    const auto make = [&] {
      return zox::MakeCuboid(0, size.x, size.y, size.z, block, box.Min() + (box.Max() - box.Min()) * 0.5);
    };
    if (!zox::Attempt(make)) return false;
    finished = Finished(tool, Combined(zox::EBoolean::Subtract, block, tool.tool.shape));
    // Taking the finished block from the whole one turns the hollow back into a tool.
    finished = finished ? Combined(zox::EBoolean::Subtract, block, finished) : nullptr;
  }
  // IsAll turns down a null shape, so it has to come before IsOfOthers. The tool is changed only
  // after both, and keeps its shape when the answer is false.
  if (!IsAll(tool, maker, finished) || IsOfOthers(tool, finished)) return false;
  tool.tool.shape = finished;
  return true;
}

zox::TopologyPtr QNxFinish::Finished(const QNxTool& tool, const zox::TopologyPtr& shape) const {
  QNxFeatureStep step(feature_, nullptr);
  // The feature finds the lone tool in the place of the body.
  step.LookIn([&](const UloRef<QNxBody>& body) { return body == tool.body ? shape : nullptr; });
  if (!shape || !zox::Attempt([&] { return step.Run(); })) return nullptr;
  const auto isChanged = [](const QNxFeatureStep::Use& use) { return use.changed; };
  const bool isOnly = std::ranges::count_if(step.Uses(), isChanged) == 1;
  const auto changed = std::ranges::find_if(step.Uses(), isChanged);
  // A feature that changes several bodies, or another than this one, can't be taken over by a
  // single tool.
  return isOnly && changed->body == tool.body ? changed->shape : nullptr;
}

bool QNxFinish::IsAll(const QNxTool& tool, const UloRef<QNxFeature>& maker, const zox::TopologyPtr& finished) const {
  const double all = VolumeOf(tool.body->After(feature_)) - VolumeOf(tool.body->Before(feature_));
  // Without a change in volume there is nothing to compare with, and the division below would
  // fail.
  if (!finished || all == 0) return false;
  const zox::TopologyPtr before = tool.body->Before(maker);
  const zox::EBoolean operation =
      tool.operation == QNxOperationEnum::E_Join ? zox::EBoolean::Unite : zox::EBoolean::Subtract;
  const double change =
      VolumeOf(Combined(operation, before, finished)) - VolumeOf(Combined(operation, before, tool.tool.shape));
  // In the first place it may do more, where an edge goes on along the body, but no less.
  const double least = feature_->GetKind()->follows == QNxFeatureKind::kEdges ? 0 : 1 - kInexact;
  // Both volumes have a sign, which the ratio cancels: a fillet that takes 2 off the body and 2
  // off the tool's result gives -2 / -2 = 1. If the tool loses only 1.5, the ratio of 0.75 passes
  // for edges but not for faces, which need more than 0.999.
  return change / all > least && change / all < 1 + kInexact;
}

// Whether another tool does what the finished one no longer does: where two bosses lie flush, the corner is of both.
bool QNxFinish::IsOfOthers(const QNxTool& tool, const zox::TopologyPtr& finished) const {
  const auto isMet = [&](const QNxTool& other) {
    // The tool is told from the others by its address, so it has to be the element of the list
    // itself, not a copy.
    if (&other == &tool || other.body != tool.body || other.operation != tool.operation) return false;
    const zox::TopologyPtr& shape = other.tool.shape;
    const double before = VolumeOf(Combined(zox::EBoolean::Intersect, tool.tool.shape, shape)),
                 after = VolumeOf(Combined(zox::EBoolean::Intersect, finished, shape));
    // If the tool shared 5 with another and shares 4 once finished, the other would fill that
    // corner again in each copy, so the finish can't be taken over.
    return std::abs(after - before) > kNoise * VolumeOf(shape);
  };
  return std::ranges::any_of(all_, [&](const auto& some) { return std::ranges::any_of(some, isMet); });
}
