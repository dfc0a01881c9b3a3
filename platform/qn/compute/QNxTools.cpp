#include "qn/compute/QNxTools.h"

#include <algorithm>
#include <cmath>

#include "qn/body/QNxBody.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Measure.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/names/AlsoKnownAs.h"
#include "zo/names/Names.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\QNxTools"};
constexpr uint32_t E_CannotRepeat = 0xE00D0134;

// Where a feature touched its body, the occurrences show faces that go by those of the body. What lies flush with one
// there does, too, and so does one that had to get another name: both depend on how much is touched.
zox::TopologyPtr KnownByContact(zox::FeatureName id, const zox::TopologyPtr& of, const zox::Topology& from,
                                const zox::Topology& difference) {
  const zox::NewNames distinct = zox::DistinctNames(id, from, {&of, 1}).front();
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
      if (name != touched[*one] && !difference.Origin(name)) origins.emplace_back(name, touched[*one]);
    }
  }
  return zox::WithOrigins(difference, origins);
}

HWxResult Difference(zox::FeatureName id, const zox::TopologyPtr& of, const zox::TopologyPtr& from,
                     zox::TopologyPtr& difference) {
  if (!from) return {};
  if (!of) {
    difference = from;
    return {};
  }
  HWX_TRY(zox::Combine(id, zox::EBoolean::Subtract, *from, {&of, 1}, difference));
  difference = difference->Faces().empty() ? nullptr : KnownByContact(id, of, *from, *difference);
  return {};
}

double VolumeOf(const zox::TopologyPtr& body) {
  zox::Measures measures;
  return body && zox::Measure(*body, measures).IsOk() ? measures.volume : 0;
}

// Whether a change is what a feature has done to a solid. The kernel often errs with two bodies that are nearly alike.
bool IsAll(const zox::TopologyPtr& before, const zox::TopologyPtr& after, const zox::TopologyPtr& added,
           const zox::TopologyPtr& removed) {
  if (!before->IsSolid() || !after || !after->IsSolid()) return true;
  const double old = VolumeOf(before), more = VolumeOf(added), less = VolumeOf(removed);
  constexpr double kInexact = 1e-3, kNoise = 1e-8;
  return std::abs(old + more - less - VolumeOf(after)) < kInexact * (more + less) + kNoise * old;
}
}  // namespace

HWxResult QNxToolSearch::Run(const UloRef<QNxFeature>& feature) {
  if (const QNxFeatureKind* kind = feature->GetKind(); kind && kind->hasTools) {
    QNxFeatureStep step(feature, nullptr);
    step.SearchTools(*this);
    HWX_TRY(step.Run());
  }
  const std::size_t known = found_.size();
  for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
    const bool isKnown = std::ranges::find(found_, body, &QNxTool::body) != found_.end();
    if (body && !isKnown) HWX_TRY(AddChange(feature, body));
  }
  if (!pattern_->RepeatsTools()) KeepNames(feature, std::span(found_).first(known));
  return {};
}

// Has tools be known by the names of what they have changed, too.
void QNxToolSearch::KeepNames(const UloRef<QNxFeature>& feature, std::span<QNxTool> tools) const {
  for (QNxTool& tool : tools) {
    const zox::TopologyPtr before = tool.body->Before(feature), after = tool.body->After(feature);
    const bool joins = tool.operation == QNxOperationEnum::E_Join;
    (void)zox::Attempt([&]() -> HWxResult {
      zox::TopologyPtr change;
      HWX_TRY(joins ? Difference(Name(), before, after, change) : Difference(Name(), after, before, change));
      if (change) tool.tool.shape = zox::AlsoKnownAs(*tool.tool.shape, *change);
      return {};
    });
  }
}

HWxResult QNxToolSearch::AddChange(const UloRef<QNxFeature>& feature, const UloRef<QNxBody>& body) {
  const zox::TopologyPtr before = body->Before(feature), after = body->After(feature);
  zox::TopologyPtr added, removed;
  HWX_TRY(Difference(Name(), before, after, added));
  HWX_TRY(Difference(Name(), after, before, removed));
  if (before && !IsAll(before, after, added, removed)) return Fail(E_CannotRepeat, 95);
  if (added) Add({body, QNxOperationEnum::E_Join, {added}});
  if (removed) Add({body, QNxOperationEnum::E_Cut, {removed}});
  return {};
}
