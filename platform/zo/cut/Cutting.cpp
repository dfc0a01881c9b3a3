/*
 * Runs a boolean with many tools, divided into smaller cuts where that is possible. Run tries
 * CutAlike first, which cuts with some of the tools through CutEach and copies the rest; CutEach
 * in turn tries CutByPlace and falls back on Build, the plain kernel operation with all tools.
 * Each fallback starts again from the untouched blank. The result is in shape_, its history in
 * now_ and boolean_, of which now_ is asked first.
 */
#include "zo/cut/Cutting.h"

#include <Message_ProgressIndicator.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>
#include <iterator>

#include "hwx/HWxProgress.h"
#include "zo/body/Measure.h"
#include "zo/cut/CutAll.h"
#include "zo/cut/PlaceByPlace.h"
#include "zo/cut/SideBySide.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Cutting"};

// Passes on how far the kernel is.
class Teller : public Message_ProgressIndicator {
 public:
  void Show(const Message_ProgressScope&, Standard_Boolean) override { HWxProgress::Reach(GetPosition()); }
};

using Tools = std::span<const TopologyPtr>;

// Every other one, then every other one of the rest, and so on
std::vector<Tools> InTurn(const std::vector<Tools>& groups) {
  // Each number is a power of two times an odd one, so each group comes exactly once. Seven groups
  // come as 1, 3, 5, 7, 2, 6, 4.
  std::vector<Tools> order;
  for (std::size_t step = 1; step <= groups.size(); step *= 2) {
    for (std::size_t number = step; number <= groups.size(); number += 2 * step) order.push_back(groups[number - 1]);
  }
  return order;
}

// Rows of neighbours, as patterns make them. Short ones stay together.
std::vector<Tools> RowsOf(Tools tools, std::size_t most) {
  std::vector<Tools> rows;
  std::vector<WrgPoint3d> places;
  for (const TopologyPtr& tool : tools) places.push_back(BoxOf(*tool).Min());
  std::size_t first = 0;
  for (std::size_t i = 1; i <= tools.size(); ++i) {
    constexpr double kEven = 1.5;
    // The second tool of a row always belongs to it, as there is no gap yet to compare with. After
    // that a gap must stay below 1.5 times the one before: with tools at 0, 10, 20 and 90, the gap
    // of 70 exceeds 15 and a new row begins at 90.
    const bool goesOn = i < tools.size() && (i < first + 2 || places[i].distanceTo(places[i - 1]) <
                                                                  kEven * places[i - 1].distanceTo(places[i - 2]));
    if (goesOn) continue;
    const std::size_t count = i - first;
    if (!rows.empty() && rows.back().size() + count <= most) {
      // Rows are adjacent stretches of the same span, so a larger count is enough to join them.
      rows.back() = {rows.back().data(), rows.back().size() + count};
    } else {
      rows.push_back(tools.subspan(first, count));
    }
    first = i;
  }
  return rows;
}

// Groups of neighbours in the order in which they are best cut. What overlaps grows into long slots and frames, and
// each of these has to be there whole for what comes near it.
std::vector<Tools> GroupsOf(Tools tools, std::size_t most) {
  std::vector<Tools> all;
  for (const Tools& row : InTurn(RowsOf(tools, most))) {
    std::vector<Tools> groups;
    // Rounded up, so that no group exceeds `most`, and then divided evenly: 45 tools with at most
    // 20 make three groups of 15, not 20, 20 and 5.
    const std::size_t count = (row.size() + most - 1) / most;
    for (std::size_t i = 0; i < count; ++i) {
      const std::size_t from = i * row.size() / count, to = (i + 1) * row.size() / count;
      groups.push_back(row.subspan(from, to - from));
    }
    std::ranges::copy(InTurn(groups), std::back_inserter(all));
  }
  return all;
}

}  // namespace

HWxResult Cutting::Run(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  const bool hasSheets = TopExp_Explorer(blank, TopAbs_FACE, TopAbs_SOLID).More();
  // An intersection can't be divided: one group after another would leave only what lies in all
  // groups, while the kernel keeps what lies in any of the tools.
  const bool isSimple = tools.size() == 1 || operation == EBoolean::Intersect || hasSheets || CutAll::Current();
  if (isSimple || divided_ == Divided::No) return Build(operation, blank, tools);
  if (Attempt([&] { return CutAlike(operation, blank, tools); })) return {};
  return CutEach(operation, blank, tools);
}

HWxResult Cutting::CutAlike(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  const AlikeTools alike(blank, tools);
  if (alike.AreNone()) return Fail(E_NoEffect, 102);
  HWX_TRY(CutEach(operation, blank, alike.ToCut()));
  // Answers from the cut just made, whether that was by place or in one go, since Images looks
  // into both now_ and boolean_.
  const auto made = [&](const TopoDS_Shape& face) { return Images(face); };
  return alike.Complete(made, shape_, now_) ? HWxResult() : Fail(E_InvalidResult, 103);
}

HWxResult Cutting::CutEach(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  const bool isByPlace = divided_ == Divided::ByPlace && Attempt([&] { return CutByPlace(operation, blank, tools); });
  return isByPlace ? HWxResult() : Build(operation, blank, tools);
}

HWxResult Cutting::CutByPlace(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  constexpr std::size_t kAtOnce = 20;
  const auto holdsEdges = [](const TopologyPtr& tool) { return tool->GetMarks().Has(Mark::NoMerge); };
  if (tools.size() < 2 * kAtOnce || std::ranges::any_of(tools, holdsEdges)) return Fail(E_NoEffect, 104);
  const std::vector<Tools> groups = GroupsOf(tools, kAtOnce);
  PlaceByPlace solids(operation, blank);
  std::vector<PlaceByPlace::Place> places;
  for (std::size_t done = 0; const Tools& group : groups) {
    const HWxProgress part = HWxProgress::Step(done++, groups.size());
    if (!solids.Find(group, places)) return Fail(E_NoEffect, 105);
    for (std::size_t i = 0; i < places.size(); ++i) {
      const HWxProgress one = HWxProgress::Step(i, places.size());
      Cutting cutting;
      // Build is called directly, so the cut at one place isn't divided again, and its own object
      // keeps its history apart from this one.
      HWX_TRY(cutting.Build(operation, places[i].solid, places[i].tools));
      const auto made = [&](const TopoDS_Shape& face) { return cutting.Images(face); };
      if (!solids.Take(places[i], made, cutting.Shape())) return Fail(E_InvalidResult, 106);
    }
  }
  // From here on now_ alone tells the history. A boolean left from an earlier cut would answer for
  // faces that now_ doesn't have.
  boolean_.reset();
  now_.Clear();
  shape_ = solids.Finish(now_);
  return {};
}

HWxResult Cutting::Build(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  TopTools_ListOfShape arguments, cutters;
  arguments.Append(blank);
  for (const TopologyPtr& tool : tools) cutters.Append(tool->Kernel().shape);
  // The number of the operation is the index, so the order here has to follow that of EBoolean.
  constexpr BOPAlgo_Operation kernelOperations[] = {BOPAlgo_FUSE, BOPAlgo_CUT, BOPAlgo_COMMON};
  now_.Clear();
  boolean_.emplace();
  boolean_->SetOperation(kernelOperations[static_cast<int>(operation)]);
  boolean_->SetArguments(arguments);
  boolean_->SetTools(cutters);
  // The blank and the tools must stay as they are, because they are used again when a divided cut
  // fails and all is cut at once.
  boolean_->SetNonDestructive(true);
  boolean_->SetCheckInverted(false);  // bodies never are
  const Handle(Teller) teller = new Teller;
  boolean_->Build(teller->Start());
  if (!boolean_->IsDone() || boolean_->HasErrors()) return Fail(E_KernelFailed, 101);
  if (operation != EBoolean::Unite || !PutSideBySide(*boolean_, shape_)) shape_ = boolean_->Shape();
  return {};
}

bool Cutting::IsDeleted(const TopoDS_Shape& shape) {
  // An entry with an empty list stands for a face of which nothing is left; no entry means that
  // the boolean, if there is one, has to answer.
  const TopTools_ListOfShape* now = now_.Seek(shape);
  return now ? now->IsEmpty() : boolean_ && boolean_->IsDeleted(shape);
}

TopTools_ListOfShape Cutting::Modified(const TopoDS_Shape& shape) {
  if (const TopTools_ListOfShape* now = now_.Seek(shape)) return *now;
  return boolean_ ? boolean_->Modified(shape) : TopTools_ListOfShape();
}

TopTools_ListOfShape Cutting::Images(const TopoDS_Shape& face) {
  // Modified gives an empty list both for a deleted face and for one that hasn't changed.
  // IsDeleted tells them apart, and the unchanged face becomes its own image.
  TopTools_ListOfShape left = Modified(face);
  if (left.IsEmpty() && !IsDeleted(face)) left.Append(face);
  return left;
}

}  // namespace zox
