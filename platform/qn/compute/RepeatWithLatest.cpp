/*
 * Applies a feature's tools together with those of the features repeated before it, instead of one
 * after the other on ever more complex bodies. latest_ keeps the shapes to start from, the
 * features so far, and batches that each pair a list of tools with the copies it serves. Latest
 * unites new tools with these, and UseInstead replays the result from latest_.before in place of
 * the current shapes. Copies that don't come out whole are given back to RepeatFitted. Trials run
 * in shapes_ as well, so it has to be put back after them.
 */
#include <algorithm>
#include <ranges>

#include "qn/body/QNxBody.h"
#include "qn/compute/QNxRepetition.h"
#include "qn/feature/QNxPattern.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/KernelCall.h"
#include "zo/body/Patience.h"
#include "zo/cut/Operations.h"
#include "zo/names/NamedAs.h"

QNxRepetition::Copies QNxRepetition::RepeatWithLatest(const Original& original, const QNxChange& change,
                                                      const QNxFittedCopy::Features& repeated) {
  const bool isSame = latest_.original && latest_.original->feature && latest_.original->known == original.known;
  // To give back all copies means that nothing was gained; shapes_ is then as it was on entry.
  if (!isSame || change.Tools().empty()) return original.copies;
  const Shapes before = shapes_;
  Batches batches = Latest(original.copies, change.Tools());
  if (!UseInstead(batches, before)) return original.copies;
  Copies others = FindOthers(original, change, before);
  if (!others.empty()) {
    batches = Latest(Without(original.copies, others), change.Tools());
    AddKinds(original, change, repeated, others, batches);
    // The others are replayed with the earlier tools only, as the caller has yet to add this
    // feature to them. This comes after AddKinds, which may take some of them out and give them
    // batches of their own.
    Batches all = batches;
    std::ranges::copy(Latest(others), std::back_inserter(all));
    if (batches.empty() || !UseInstead(all, before)) {
      shapes_ = before;
      return original.copies;
    }
  }
  // These batches lack the others. RepeatFitted clears latest_ whenever copies are given back, so
  // they serve a later feature only if there were none.
  latest_.batches = std::move(batches);
  latest_.features.push_back(original.feature);
  return others;
}

// A copy that looks incomplete may just be covered by another one or by the original. Those that
// meet something are therefore tried again on bodies without these features, and drop out if they
// are whole there. One that meets nothing stays in the list without a second trial.
QNxRepetition::Copies QNxRepetition::FindOthers(const Original& original, const QNxChange& change,
                                                const Shapes& before) {
  const QNxChange::Areas old = change.See(before), now = change.See(shapes_);
  Copies others, hidden;
  for (const Copy& copy : original.copies) {
    if (change.IsWhole(old, now, copy.names)) continue;
    others.push_back(copy);
    if (MeetsOthers(copy, original, change)) hidden.push_back(copy);
  }
  return hidden.empty() ? others : Without(others, FindWholeAlone(hidden, change, WithoutLatest(change)));
}

void QNxRepetition::AddKinds(const Original& original, const QNxChange& change, const QNxFittedCopy::Features& repeated,
                             Copies& others, Batches& batches) {
  // To look for those takes as long as to compute some copies, so there must be more, and not each another one.
  constexpr std::size_t kFew = 12;
  constexpr int kMostAlone = 2;
  const QNxFeatureKind::EFollows follows = Follows(original.feature);
  if (follows != QNxFeatureKind::kEdges && follows != QNxFeatureKind::kFaces) return;
  const auto isApart = [&](const Copy& copy) { return change.IsApart(copy, original.copies); };
  Copies apart;
  std::ranges::copy_if(others, std::back_inserter(apart), isApart);
  const Shapes all = shapes_;
  QNxFittedCopy fitted(pattern_, original.feature, repeated);
  // Each round removes at least the first copy, so this ends. With 20 copies and a kind that suits
  // 9 of them, the first included, 11 are left, which is not more than kFew, and the search stops.
  // It also stops after two rounds that each found fewer than two copies.
  for (int alone = 0; apart.size() > kFew && alone < kMostAlone;) {
    const Copy first = apart.front();
    Copies same;
    if (const std::optional<QNxChange> kind = FindKind(original.feature, fitted, first)) {
      same = FindWholeAlone(apart, *kind, latest_.before);
      std::ranges::copy(Latest(same, kind->Tools()), std::back_inserter(batches));
    }
    if (same.size() < 2) ++alone;
    others = Without(others, same);
    apart = Without(Without(apart, same), {first});
  }
  shapes_ = all;
}

// Computes the feature at one copy, on bodies that have the earlier tools at that copy alone, and
// turns the difference into tools that others may share. Gives nothing if a step fails or no tools
// result. It leaves its trial in shapes_, which AddKinds puts back at its end.
std::optional<QNxChange> QNxRepetition::FindKind(const UloRef<QNxFeature>& feature, QNxFittedCopy& fitted,
                                                 const Copy& copy) {
  zox::Patience::Renew();
  shapes_ = latest_.before;
  std::vector<QNxFeatureStep::Use> changed;
  const auto look = [&](const UloRef<QNxBody>& body) { return LookAt(shapes_, body); };
  const auto see = [&]() -> HWxResult {
    HWX_TRY(Repeat(Latest({copy})));
    return fitted.SeeChange({copy.place, copy.names}, look, changed);
  };
  QNxToolSearch search(pattern_, BBox());
  Shapes before, after;
  const auto compare = [&]() -> HWxResult {
    for (const QNxFeatureStep::Use& use : changed) {
      HWX_TRY(search.AddChange(use.body, *use.before, use.shape));
      before.emplace_back(use.body, *use.before);
      after.emplace_back(use.body, use.shape);
    }
    return {};
  };
  if (!zox::Attempt(see) || !zox::Attempt(compare)) return {};
  QNxChange kind(feature, search.Found(), before, after, {}, LatestTools());
  return kind.Tools().empty() ? std::nullopt : std::optional(std::move(kind));
}

QNxRepetition::Copies QNxRepetition::Without(Copies copies, const Copies& some) {
  Known names;
  for (const Copy& copy : some) names.insert(copy.names);
  std::erase_if(copies, [&](const Copy& copy) { return names.contains(copy.names); });
  return copies;
}

// Accepts the replay only if it has as many bodies as before and each can take over the names of
// its predecessor. The comparison itself writes the named shapes into shapes_, so a refusal
// halfway leaves a mixture, and the reset below is needed.
bool QNxRepetition::UseInstead(const Batches& batches, const Shapes& before) {
  const auto bringBackNames = [](Shape& now, const Shape& known) {
    now.second = zox::NamedAs(*known.second, now.second);
    return now.second != nullptr;
  };
  shapes_ = latest_.before;
  const bool isUsed = !batches.empty() && zox::Attempt([&] { return Repeat(batches); }) &&
                      std::ranges::equal(shapes_, before, bringBackNames);
  if (!isUsed) shapes_ = before;
  return isUsed;
}

// Tries copies in groups whose members don't meet, so that none hides another, with fewer repeats
// than one by one. Each copy joins the first group that is free for it: of A, B and C in a row,
// where only neighbours meet, A and C share a group and B gets its own.
QNxRepetition::Copies QNxRepetition::FindWholeAlone(const Copies& copies, const QNxChange& change, const Shapes& bare) {
  std::vector<Copies> groups;
  for (const Copy& copy : copies) {
    const auto isApart = [&](const Copies& group) {
      return std::ranges::none_of(group, [&](const Copy& other) { return change.Meets(copy.place, other.place); });
    };
    const auto free = std::ranges::find_if(groups, isApart);
    (free == groups.end() ? groups.emplace_back() : *free).push_back(copy);
  }
  const Shapes all = shapes_;
  const auto see = [&](const Batches& batches) {
    shapes_ = bare;
    (void)zox::Attempt([&] { return Repeat(batches); });
    return change.See(shapes_);
  };
  Copies whole;
  for (const Copies& group : groups) {
    // Both start from the same bare bodies, once with the earlier tools and once with the new ones
    // united to them, so the difference is due to this change alone.
    const QNxChange::Areas old = see(Latest(group)), now = see(Latest(group, change.Tools()));
    for (const Copy& copy : group) {
      if (change.IsWhole(old, now, copy.names)) whole.push_back(copy);
    }
  }
  shapes_ = all;
  return whole;
}

QNxChange::Shapes QNxRepetition::WithoutLatest(const QNxChange& change) const {
  Shapes bare = change.Without(latest_.before);
  // Newest first, as each feature was applied to what those before it had left.
  for (const UloRef<QNxFeature>& feature : std::views::reverse(latest_.features)) {
    QNxToolSearch search(pattern_, BBox());
    for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
      (void)zox::Attempt([&] { return search.AddChange(body, body->Before(feature), body->After(feature)); });
    }
    bare = QNxChange(feature, search.Found(), {}).Without(bare);
  }
  return bare;
}

// Picks the batches that serve these copies, cut down to them, with the further tools united to
// each. If one batch can't take the tools the whole answer is empty, since a part of it would
// leave copies without the feature. UseInstead refuses an empty answer.
QNxRepetition::Batches QNxRepetition::Latest(const Copies& copies, const std::vector<QNxTool>& more) const {
  Known names;
  for (const Copy& copy : copies) names.insert(copy.names);
  Batches some;
  for (const Batch& batch : latest_.batches) {
    Batch part{batch.tools, {}};
    std::ranges::copy_if(batch.copies, std::back_inserter(part.copies),
                         [&](const Copy& copy) { return names.contains(copy.names); });
    if (part.copies.empty()) continue;
    if (!Unite(part.tools, more)) return {};
    some.push_back(std::move(part));
  }
  return some;
}

// Only the first shape grows, which gives the same result because all tools act on one body with
// one operation. To cut with X and then Y is to cut with both united, but to intersect with X and
// then Y keeps what lies in both, while their union would keep what lies in either. So
// intersections are refused.
bool QNxRepetition::Unite(std::vector<QNxTool>& all, const std::vector<QNxTool>& tools) const {
  for (const QNxTool& more : tools) {
    const auto isAlike = [&](const QNxTool& tool) {
      return tool.body == more.body && tool.operation == more.operation;
    };
    if (more.operation == QNxOperationEnum::E_Intersect || !std::ranges::all_of(all, isAlike)) return false;
    zox::TopologyPtr& shape = all.front().tool.shape;
    const auto unite = [&] {
      return zox::Combine(step_.Name(), zox::EBoolean::Unite, *shape, {&more.tool.shape, 1}, shape);
    };
    if (!zox::Attempt(unite)) return false;
  }
  return true;
}

std::vector<QNxTool> QNxRepetition::LatestTools() const {
  return latest_.batches.empty() ? std::vector<QNxTool>() : latest_.batches.front().tools;
}

// The names tell a copy from the others; without that test each copy in the list would be found to
// meet itself.
bool QNxRepetition::MeetsOthers(const Copy& copy, const Original& original, const QNxChange& change) {
  return change.MeetsFirst(copy.place) || std::ranges::any_of(original.copies, [&](const Copy& other) {
           return other.names != copy.names && change.Meets(copy.place, other.place);
         });
}
