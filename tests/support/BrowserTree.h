#pragma once

#include <string>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxText.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/LHxEntry.h"
#include "lh/LHxVisitor.h"

// What the browser shows of a document, a line for each row, indented by its depth.
class BrowserTree final : private LHxVisitor {
 public:
  static std::string Of(GZxSceneDoc* document) {
    BrowserTree tree;
    LHxContext(LHxAbsPath(document->GetDefaultArrangement())).Traverse(&tree);
    return tree.lines_;
  }

 private:
  void VisitEntry(const LHxContext& context, UloRef<LHxEntry> entry) override {
    lines_ += std::string(2 * context.Path().GetEntries().size(), ' ') + HWxText::ToUtf8(entry->Text(context)) + "\n";
  }
  bool ShouldVisitChildren(const LHxContext& context, UloRef<LHxEntry> entry) override { return true; }

  std::string lines_;
};
