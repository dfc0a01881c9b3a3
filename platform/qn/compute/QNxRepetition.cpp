/*
 * Repeats what a pattern has picked by gathering tools from the originals, placing them at the
 * copies and applying them to the bodies. Run first finds the tools of all originals, then decides
 * which features are already contained in those tools and which one must be redone last, and only
 * then changes shapes. The bodies are worked on in shapes_, in the order in which the originals
 * were made, so later ones meet what earlier ones left. They are handed to step_ after everything
 * has succeeded. The lists of tools and originals run in parallel: an original without tools still
 * needs its empty entry.
 */
#include <algorithm>

#include "hwx/HWxProgress.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/Computations.h"
#include "qn/compute/QNxRepetition.h"
#include "qn/feature/QNxPattern.h"
#include "qn/units/QNxEnum.h"
#include "zo/body/Measure.h"
#include "zo/cut/Operations.h"
#include "zo/cut/WholeSurface.h"
#include "zo/names/Names.h"

namespace {
constexpr HWxSource Fail{"qn\\compute\\QNxRepetition"};
constexpr uint32_t E_NothingToRepeat = 0xE00D0132, E_TooMany = 0xE00D0135, E_CannotFollow = 0xE00D0138;

// Groups of tools that are apart from each other. Those that overlap would cut each other into ever more pieces if they
// went at once; one by one, each would meet the edges that all others left.
std::vector<std::vector<zox::TopologyPtr>> InGroups(const std::vector<zox::TopologyPtr>& tools) {
  std::vector<std::vector<zox::TopologyPtr>> groups;
  std::vector<std::vector<BBox>> boxes;
  for (const zox::TopologyPtr& tool : tools) {
    const BBox box = zox::BoxOf(*tool);
    // The first group in which nothing overlaps takes the tool. With boxes 0 to 10, 5 to 15 and 20
    // to 30 along a line, the groups are {first, third} and {second}. Boxes may overlap where the
    // shapes do not, which costs a further group but does no harm.
    const auto isApart = [&](const std::vector<BBox>& group) {
      return std::ranges::none_of(group, [&](const BBox& other) { return box.Overlaps(other); });
    };
    const auto free = static_cast<std::size_t>(std::ranges::find_if(boxes, isApart) - boxes.begin());
    if (free == groups.size()) groups.emplace_back(), boxes.emplace_back();
    groups[free].push_back(tool);
    boxes[free].push_back(box);
  }
  return groups;
}
}  // namespace

HWxResult QNxRepetition::Run() {
  const QNxOccurrences found(pattern_);
  if (found.AreTooMany()) return Fail(E_TooMany, 205);
  if (found.HasLoneMove()) return Fail(E_CannotFollow, 207);
  std::vector<std::vector<QNxTool>> tools;
  for (const Original& original : found.Originals()) {
    if (IsTakenIn(original.feature, found.Originals())) {
      finished_.insert(original.feature);
      tools.emplace_back();
    } else if (!FinishTools(found.Originals(), tools)) {
      HWX_TRY(FindTools(original, tools.emplace_back()));
    }
  }
  for (std::size_t i = 0; i < tools.size(); ++i) {
    const Original& original = found.Originals()[i];
    const bool isMark = original.feature && OnlyMarks(original.feature);
    if (isMark && CarryMarks(original.feature, tools)) finished_.insert(original.feature);
    // The first feature that qualifies is kept. It is chosen before any shape changes, because
    // ComesLast compares the bodies with what that feature left.
    if (!last_ && ComesLast(original, tools[i]) && !HasOwnBodies(original, found)) last_ = original.feature;
  }
  // Find stored these shapes before last_ was known. Before now answers with the shape ahead of
  // that feature, so that the others are repeated first and it is computed over the result.
  for (auto& [body, shape] : shapes_) shape = Before(body);
  const HWxProgress whole;
  for (std::size_t i = 0; i < tools.size(); ++i) {
    const HWxProgress progress = HWxProgress::Step(i, tools.size());
    HWX_TRY(Repeat(found.Originals()[i], tools[i], found));
  }
  for (const auto& [body, shape] : shapes_) step_.Leave(body, shape);
  return shapes_.empty() ? Fail(E_NothingToRepeat, 85) : HWxResult();
}

HWxResult QNxRepetition::Repeat(const Original& original, const std::vector<QNxTool>& tools,
                                const QNxOccurrences& found) {
  if (finished_.contains(original.feature)) return {};
  if (last_ && original.feature == last_) return ChangeWhole(original, found);
  if (!tools.empty() && tools.front().end) return RepeatToEnds(original, tools, found);
  if (IsFitted(original.feature)) return RepeatFitted(original, tools, found);
  // The shapes are noted as they are before this original is repeated, together with its tools and
  // copies.
  if (pattern_->FitsAll()) latest_ = {&original, {original.feature}, shapes_, {{tools, original.copies}}};
  return Repeat(tools, original.copies);
}

HWxResult QNxRepetition::Repeat(const Batches& batches) {
  for (const Batch& batch : batches) HWX_TRY(Repeat(batch.tools, batch.copies));
  return {};
}

HWxResult QNxRepetition::Repeat(const std::vector<QNxTool>& tools, std::span<const Copy> copies) {
  for (auto first = tools.begin(); first != tools.end();) {
    const auto isOther = [&](const QNxTool& tool) {
      return tool.body != first->body || tool.operation != first->operation;
    };
    // Only neighbours with the same body and operation go together, so the order of the tools is
    // kept. Join, join, cut, join on one body makes three calls.
    const auto end = std::find_if(first, tools.end(), isOther);
    HWX_TRY(Use({first, end}, copies));
    first = end;
  }
  return {};
}

bool QNxRepetition::ComesLast(const Original& original, const std::vector<QNxTool>& tools) {
  if (Follows(original.feature) != QNxFeatureKind::kWhole || original.copies.empty()) return false;
  const auto isAsItWas = [&](const UloRef<QNxBody>& body) {
    // Compares the shapes by identity: if anything has changed the body after the feature, the
    // feature cannot be taken out and redone at the end.
    return step_.Before(body) == body->After(original.feature);
  };
  const QNxChange change(original.feature, tools, original.present);
  const auto meets = [&](const Copy& copy) { return change.MeetsFirst(copy.place); };
  return std::ranges::all_of(original.feature->GetOutputBodies(), isAsItWas) &&
         (change.Tools().empty() || std::ranges::any_of(original.copies, meets));
}

zox::TopologyPtr QNxRepetition::Before(const UloRef<QNxBody>& body) {
  // The step is asked even when its answer is not used, since that has the pattern computed again
  // when the body changes.
  const zox::TopologyPtr before = step_.Before(body);
  return last_ && body->IsChangedBy(last_) ? body->Before(last_) : before;
}

HWxResult QNxRepetition::ChangeWhole(const Original& original, const QNxOccurrences& found) {
  std::vector<QNxFittedCopy::At> places;
  // An At only points to the names, so the copies of the original must outlive places.
  for (const Copy& copy : original.copies) places.push_back({copy.place, copy.names});
  std::vector<QNxFeatureStep::Use> changed;
  QNxFittedCopy fitted(pattern_, original.feature, found.Features());
  HWX_TRY(fitted.ChangeWhole(
      places, [&](const UloRef<QNxBody>& body) { return LookAt(shapes_, body); }, changed));
  bool isOther = false;
  for (const QNxFeatureStep::Use& use : changed) {
    // At least one body must come out different from what the feature had made of it. Otherwise
    // the further places added nothing, and the pattern fails.
    isOther = isOther || !IsSame(*use.shape, *use.body->After(original.feature));
    QNxChange::ShapeOf(use.body, shapes_) = use.shape;
  }
  return isOther ? HWxResult() : Fail(E_CannotFollow, 210);
}

zox::TopologyPtr QNxRepetition::LookAt(const Shapes& shapes, const UloRef<QNxBody>& body) {
  const auto known = std::ranges::find(shapes, body, &Shape::first);
  return known == shapes.end() ? Before(body) : known->second;
}

bool QNxRepetition::IsTakenIn(const UloRef<QNxFeature>& feature, const std::vector<Original>& originals) {
  const std::vector<UloRef<QNxBody>> bodies = feature ? feature->GetOutputBodies() : std::vector<UloRef<QNxBody>>();
  // Holds when each output body was there before some other original and gone after it. What the
  // feature made is then part of that other one, and repeating both would do it twice. A feature
  // without output bodies must be excluded, as all_of holds for an empty list.
  return !bodies.empty() && std::ranges::all_of(bodies, [&](const UloRef<QNxBody>& body) {
    return std::ranges::any_of(originals, [&](const Original& other) {
      return other.feature && body->Before(other.feature) && !body->After(other.feature);
    });
  });
}

bool QNxRepetition::FinishTools(const std::vector<Original>& originals, std::vector<std::vector<QNxTool>>& tools) {
  // The original in question is the one whose tools come next, so this must be called before its
  // entry is added.
  const Original& next = originals[tools.size()];
  if (!pattern_->RepeatsTools() || !next.feature || !QNxFinish::Is(next.feature, pattern_)) return false;
  const QNxFinish finish(next.feature, tools);
  // What has changed the sides of a tool comes before.
  const auto changesSides = [&](const Original& original) {
    return Follows(original.feature) == QNxFeatureKind::kFaces && !finished_.contains(original.feature) &&
           !OnlyMarks(original.feature);
  };
  const auto changed = std::find_if(originals.begin(), originals.begin() + std::ssize(tools), changesSides);
  // If an earlier feature still has to change faces at the copies, this one cannot be put into the
  // tools, as it would then come before that change.
  if (changed != originals.begin() + std::ssize(tools)) return false;
  for (std::size_t i = 0; i < tools.size(); ++i) {
    // Both must go to exactly the same places, or the finish would turn up at copies that are not
    // meant to have it.
    if (!originals[i].feature || originals[i].known != next.known) continue;
    for (QNxTool& tool : tools[i]) {
      if (!finish.Change(tool, originals[i].feature)) continue;
      // Adding the empty entry may move the lists, after which tool and the loops over them are no
      // longer valid. Hence the return right after it.
      tools.emplace_back();
      finished_.insert(next.feature);
      return true;
    }
  }
  return false;
}

HWxResult QNxRepetition::FindTools(const Original& original, std::vector<QNxTool>& tools) {
  if (original.body) {
    // A whole body is repeated as a tool that joins its own shape to it.
    tools = {{original.body, QNxOperationEnum::E_Join, {original.shape}}};
    return Find(original.body);
  }
  const auto isUsedUp = [&](const UloRef<QNxBody>& body) { return body && body->IsConsumedBy(original.feature); };
  const bool isParted = Follows(original.feature) && !original.feature->GetKind()->hasTools &&
                        std::ranges::any_of(original.feature->GetUsedBodies(), isUsedUp);
  if (isParted) return Fail(E_NothingToRepeat, 208);
  for (const UloRef<QNxBody>& body : original.feature->GetOutputBodies()) HWX_TRY(Find(body));
  if (original.copies.empty()) return {};  // to look for its tools may take as long as the feature itself
  QNxToolSearch search(pattern_, SpaceOf(original));
  HWxResultMessageParent messages;
  const HWxResult asked = search.Run(original.feature);
  if (asked.IsOk()) tools = search.Found();
  for (QNxTool& tool : tools) {
    if (!tool.end) continue;
    const auto stays = [&](const Copy& copy) {
      // Brings the step of the pattern into the place where the tool was made. If the body has
      // since been moved by M and the pattern steps by P, the copy is at P times M, and the
      // product here is the inverse of M times P times M. An end surface that all copies stay in
      // needs no further care and is dropped.
      return zox::StaysInSurface(*tool.end, original.present.inverse() * copy.place);
    };
    if (!pattern_->FitsAll()) tool.tool.above = nullptr;
    if (!pattern_->FitsAll() || std::ranges::all_of(original.copies, stays)) tool.end = nullptr;
  }
  if (asked.IsOk() || !Follows(original.feature)) return asked;
  // A search that fails is no failure for a feature that follows its body: it goes on with no
  // tools.
  messages.AbortMessages();  // it is computed anew in all places
  return {};
}

bool QNxRepetition::OnlyMarks(const UloRef<QNxFeature>& feature) {
  return std::ranges::all_of(feature->GetOutputBodies(), [&](const UloRef<QNxBody>& body) {
    const zox::TopologyPtr before = body->Before(feature), after = body->After(feature);
    // Both shapes sharing the same links is taken as the sign that the feature left the faces and
    // edges alone. CarryMarks relies on the test for null here.
    return before && after && before->Links() == after->Links();
  });
}

bool QNxRepetition::CarryMarks(const UloRef<QNxFeature>& feature, std::vector<std::vector<QNxTool>>& all) {
  bool areCarried = true;
  for (const UloRef<QNxBody>& body : feature->GetOutputBodies()) {
    const zox::TopologyPtr before = body->Before(feature), after = body->After(feature);
    for (const zox::MarkRecord& record : after->GetMarks().Records()) {
      const bool isNew = !before->GetMarks().Find(record.kind, record.index, record.mark, record.key);
      if (!isNew || record.kind != zox::EntityKind::Face) continue;
      bool isCarried = false;
      for (std::vector<QNxTool>& tools : all) {
        // No tool is skipped once one has taken the mark, as several may have made the face. If
        // any mark finds no tool, the feature stays unfinished and is repeated by itself.
        for (QNxTool& tool : tools) isCarried |= Mark(tool, body, *after, record);
      }
      areCarried &= isCarried;
    }
  }
  return areCarried;
}

bool QNxRepetition::Mark(QNxTool& tool, const UloRef<QNxBody>& body, const zox::Topology& from,
                         zox::MarkRecord record) {
  const zox::EntityName face = from.Faces()[record.index].name;
  // The face in the body may be only a piece of what the tool made, so it is matched by descent
  // and not by equal names.
  const auto isIt = [&](const zox::Face& one) { return from.ComesFrom(face, one.name); };
  const auto marked = std::ranges::find_if(tool.tool.shape->Faces(), isIt);
  if (tool.body != body || tool.end || marked == tool.tool.shape->Faces().end()) return false;
  zox::Marks marks = tool.tool.shape->GetMarks();
  // The index of the record counts in the faces of the body and has to be changed to that in the
  // tool before the mark is set.
  record.index = static_cast<uint32_t>(marked - tool.tool.shape->Faces().begin());
  if (marks.Set(std::move(record))) tool.tool.shape = tool.tool.shape->WithMarks(std::move(marks));
  return true;
}

QNxFeatureKind::EFollows QNxRepetition::Follows(const UloRef<QNxFeature>& feature) const {
  return feature ? FollowsIn(pattern_, feature) : QNxFeatureKind::kNothing;
}

bool QNxRepetition::IsFitted(const UloRef<QNxFeature>& feature) const {
  const QNxFeatureKind* kind = feature ? feature->GetKind() : nullptr;
  const auto isChanged = [&](const UloRef<QNxBody>& body) { return body && body->Before(feature); };
  // A feature without any body that existed before it only makes new ones. There is nothing for it
  // to follow, so it is repeated by its tools.
  return kind && (Follows(feature) || (!kind->hasTools && pattern_->FitsAll())) &&
         std::ranges::any_of(feature->GetOutputBodies(), isChanged);
}

HWxResult QNxRepetition::Find(const UloRef<QNxBody>& body) {
  if (std::ranges::find(shapes_, body, &Shape::first) != shapes_.end()) return {};
  const zox::TopologyPtr before = Before(body);
  // From here on a body in shapes_ had a shape to start from. SpaceOf and Use read Before without
  // a test and rely on Find having been called.
  if (!before) return Fail(E_NothingToRepeat, 112);
  shapes_.emplace_back(body, before);
  return {};
}

BBox QNxRepetition::SpaceOf(const Original& original) {
  BBox all, space;
  for (const UloRef<QNxBody>& body : original.feature->GetOutputBodies()) {
    all.AddBox(zox::BoxOf(*Before(body)));
  }
  // Tells where tools can lie and still reach a body from some copy. For a body from 0 to 100 and
  // copies moved by 30 and 60, that is -30 to 70 and -60 to 40, together -60 to 70.
  for (const Copy& copy : original.copies) space.AddBox(all.TransformedBy(copy.place.inverse()));
  return space;
}

HWxResult QNxRepetition::Use(std::span<const QNxTool> tools, std::span<const Copy> copies) {
  // The tools must not be empty and must share body and operation, as the first one speaks for
  // all. The overload above cuts the list up accordingly.
  const UloRef<QNxBody>& body = tools.front().body;
  HWX_TRY(Find(body));
  std::vector<zox::HoleTool> placed;
  for (const Copy& copy : copies) {
    for (const QNxTool& tool : tools) {
      zox::HoleTool& there = placed.emplace_back();
      HWX_TRY(Place(tool.tool.shape, copy, there.shape));
      if (tool.tool.above) HWX_TRY(Place(tool.tool.above, copy, there.above));
    }
  }
  std::vector<zox::TopologyPtr> moved;
  // All copies are handed over at once with the body as it was before the pattern, not as earlier
  // originals have left it in shapes_.
  HWX_TRY(zox::OpenMouths(step_.Name(), placed, Before(body), moved));
  zox::TopologyPtr& shape = std::ranges::find(shapes_, body, &Shape::first)->second;
  double done = 0;
  for (const std::vector<zox::TopologyPtr>& group : InGroups(moved)) {
    // Each group takes a part of the progress by its number of tools: groups of 6 and 2 run from 0
    // to 0.75 and from there to 1.
    const double share = static_cast<double>(group.size()) / static_cast<double>(moved.size());
    const HWxProgress progress(done, done + share);
    done += share;
    HWX_TRY(UseGroup(tools.front().operation, group, shape));
  }
  return tools.front().needsCheck ? CheckWhole(*shape) : HWxResult();
}

HWxResult QNxRepetition::UseGroup(int operation, std::span<const zox::TopologyPtr> group,
                                  zox::TopologyPtr& shape) const {
  // Several tools that intersect must go one by one, each narrowing what the last one left. Other
  // operations take the group at once, and only if that fails start again from the shape before it
  // with single tools. A single tool always ends in this branch, so the recursion stops, and its
  // error is the one reported.
  if (operation != QNxOperationEnum::E_Intersect || group.size() == 1) {
    const zox::TopologyPtr before = shape;
    HWxResultMessageParent messages;
    const HWxResult result = ApplyTools(step_.Name(), operation, *before, group, shape);
    if (result.IsOk() || group.size() == 1) return result;
    messages.AbortMessages();
    shape = before;
  }
  for (std::size_t i = 0; i < group.size(); ++i) HWX_TRY(UseGroup(operation, group.subspan(i, 1), shape));
  return {};
}

HWxResult QNxRepetition::Place(const zox::TopologyPtr& shape, const Copy& copy, zox::TopologyPtr& placed) {
  HWX_TRY(zox::Transform(*shape, copy.place, placed));
  // The names are applied from the innermost occurrence outwards, in the order in which
  // QNxOccurrences lists them. Another order would give the faces other names.
  for (const zox::FeatureName name : copy.names) placed = zox::Renamed(*placed, name);
  return {};
}
