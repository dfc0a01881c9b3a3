#include "Main/KVxPartDoc.h"
#include "Main/KVxPartDocEx.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "tq/KVxPartNode.h"

namespace {

// Calls a function for every part node of a scene.
template <class Function>
class PartNodeVisitor final : public TQxVisitor {
 public:
  explicit PartNodeVisitor(Function function) : function_(std::move(function)) {}
  void VisitGroup(TQxGroupNode& node) override {
    if (auto* part = dynamic_cast<KVxPartNode*>(&node)) function_(*part);
  }

 private:
  Function function_;
};

template <class Function>
void ForEachPartNode(const UloRef<TQxGroupNode>& root, Function function) {
  PartNodeVisitor<Function> visitor(std::move(function));
  if (root) root->Accept(&visitor);
}

}  // namespace

HWxResult KVxPartDoc::OnCanSave(uint32_t flags) {
  return PartDocExtra()->AskAndExitEditModes(this, true, IsModified(), IsQuiet(), flags);
}

void KVxPartDoc::OnStartingSave() {
  ForEachPartNode(sceneRoot_.Get(), [](KVxPartNode& node) { node.ReFacetBeforeSaving(); });
}

void KVxPartDoc::OnPostSave() {
  UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
  if (arrangement && arrangement->RootEntry()) arrangement->RootEntry()->SetModified();
  UpdateViews();
}

TQxToleranceList KVxPartDoc::GetListOfTolerancesToBeSaved() {
  if (savedTolerances_.Count() == 0) savedTolerances_.SetToStandardTols();
  return savedTolerances_;
}

void KVxPartDoc::SetListOfTolerancesToBeSaved(const TQxToleranceList& list) { savedTolerances_ = list; }

void KVxPartDoc::SetSavedLODs(uint32_t mask) {
  savedTolerances_.Clear();
  for (int bit = 0; bit < 32; ++bit) {
    if (mask >> bit & 1) savedTolerances_.Append(std::ldexp(1.0, -bit));
  }
  AnnounceToleranceList();
}

void KVxPartDoc::AnnounceToleranceList() {
  ForEachPartNode(sceneRoot_.Get(),
                  [this](KVxPartNode& node) { node.SetMustBeSavedTolerances(GetListOfTolerancesToBeSaved()); });
}
