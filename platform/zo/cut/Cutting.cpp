#include "zo/cut/Cutting.h"

#include <Message_ProgressIndicator.hxx>
#include <TopExp_Explorer.hxx>

#include "hwx/HWxProgress.h"
#include "zo/cut/CutAll.h"
#include "zo/cut/SideBySide.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\Cutting"};

// Passes on how far the kernel is.
class Teller : public Message_ProgressIndicator {
 public:
  void Show(const Message_ProgressScope&, Standard_Boolean) override { HWxProgress::Reach(GetPosition()); }
};

}  // namespace

HWxResult Cutting::Run(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  const bool hasSheets = TopExp_Explorer(blank, TopAbs_FACE, TopAbs_SOLID).More();
  const bool mayCopy = tools.size() > 1 && operation != EBoolean::Intersect && !hasSheets && !CutAll::Current();
  if (mayCopy && Attempt([&] { return CutAlike(operation, blank, tools); })) return {};
  copies_.Clear();
  return Build(operation, blank, tools);
}

HWxResult Cutting::CutAlike(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  const AlikeTools alike(blank, tools);
  if (alike.AreNone()) return Fail(E_NoEffect, 102);
  HWX_TRY(Build(operation, blank, alike.ToCut()));
  const auto made = [&](const TopoDS_Shape& face) { return Images(face); };
  return alike.Complete(made, shape_, copies_) ? HWxResult() : Fail(E_InvalidResult, 103);
}

HWxResult Cutting::Build(EBoolean operation, const TopoDS_Shape& blank, std::span<const TopologyPtr> tools) {
  TopTools_ListOfShape arguments, cutters;
  arguments.Append(blank);
  for (const TopologyPtr& tool : tools) cutters.Append(tool->Kernel().shape);
  constexpr BOPAlgo_Operation kernelOperations[] = {BOPAlgo_FUSE, BOPAlgo_CUT, BOPAlgo_COMMON};
  boolean_.emplace();
  boolean_->SetOperation(kernelOperations[static_cast<int>(operation)]);
  boolean_->SetArguments(arguments);
  boolean_->SetTools(cutters);
  boolean_->SetNonDestructive(true);
  boolean_->SetCheckInverted(false);  // bodies never are
  const Handle(Teller) teller = new Teller;
  boolean_->Build(teller->Start());
  if (!boolean_->IsDone() || boolean_->HasErrors()) return Fail(E_KernelFailed, 101);
  if (operation != EBoolean::Unite || !PutSideBySide(*boolean_, shape_)) shape_ = boolean_->Shape();
  return {};
}

bool Cutting::IsDeleted(const TopoDS_Shape& shape) {
  const TopTools_ListOfShape* copies = copies_.Seek(shape);
  return copies ? copies->IsEmpty() : boolean_->IsDeleted(shape);
}

TopTools_ListOfShape Cutting::Modified(const TopoDS_Shape& shape) {
  const TopTools_ListOfShape* copies = copies_.Seek(shape);
  return copies ? *copies : boolean_->Modified(shape);
}

TopTools_ListOfShape Cutting::Images(const TopoDS_Shape& face) {
  TopTools_ListOfShape left = Modified(face);
  if (left.IsEmpty() && !IsDeleted(face)) left.Append(face);
  return left;
}

}  // namespace zox
