#include "Request/CombineRequest.h"
#include "browser/KVxBodyEntry.h"
#include "browser/KVxBodyView.h"
#include "browser/KVxFeatureEntry.h"
#include "gz/GZxSceneDoc.h"
#include "lh/KVxEntryManager.h"
#include "qn/QNxBody.h"
#include "qn/QNxFeatureUtil.h"
#include "qn/QNxPart.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/UloTransaction.h"
#include "yl/RQxBaseCreateRequest.h"

namespace {
using Bodies = std::vector<UloRef<QNxBody>>;

HWxResult AddBlock(KVxPartDoc* document, double x = 1) {
  return document->ProcessChangeRequest(RQxBaseCreateRequest::Block(document->GetPart(), x, 1, 1));
}

HWxResult Combine(KVxPartDoc* document, size_t blank, size_t tool, bool keep = false) {
  const Bodies bodies = document->GetPart()->GetBodies();
  CombineData data(document->GetPart());
  data.SetFragment(document->GetPart()->GetFragment());
  data.SetBlankBody(bodies.at(blank));
  data.SetToolBodies({bodies.at(tool)});
  data.SetOperation(CombineData::E_Join);
  data.SetKeepToolBodies(keep);
  return document->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
}

// What the browser shows below the part, without what every part has.
std::string Tree(KVxPartDoc* document) {
  std::string rows;
  const UloRef<LHxArrangement> arrangement = document->GetDefaultArrangement();
  const UloRef<LHxEntry> root = arrangement->RootEntry();
  const LHxContext context(LHxAbsPath(arrangement, {root}));
  for (const UloRef<LHxEntry>& child : root->Children(context)) {
    if (UloRef<KVxBodyFolderEntry>(child) || UloRef<KVxFeatureEntry>(child)) rows += ShownBelow(context, child);
  }
  return rows;
}

struct BodyView : testing::Test {
  UloRef<QNxPart> ThePart() const { return part->GetPart(); }
  UloRef<QNxFeature> Feature(size_t at) const { return ThePart()->GetAllFeatures().at(at); }
  template <class Entry = KVxEntryBase>
  UloRef<Entry> EntryOf(const UloRef<UloIDed>& node) const {
    return UloRef<Entry>(part->GetEntryOf(node));
  }
  // Changes the model outside a request, as one step that can be undone.
  template <class Change>
  void Do(Change change) {
    UloTransaction transaction(L"change");
    change();
    transaction.Commit();
  }
  Part part;
};
}  // namespace

TEST_F(BodyView, BodiesListTheirFeaturesInOrder) {
  EXPECT_EQ(Tree(part), "") << "folders without bodies are hidden";
  ASSERT_TRUE(AddBlock(part).IsOk());
  const std::string one = R"(
Solid Bodies(1)
  Solid1
    Base1
Base1)";
  EXPECT_EQ(Tree(part), one);
  ASSERT_TRUE(AddBlock(part, 2).IsOk());
  ASSERT_TRUE(Combine(part, 0, 1).IsOk());
  const std::string combined = R"(
Solid Bodies(1)
  Solid1
    Base1
    Combine1
      [Solid2]
        [Base2]
Base1
[Base2]
Combine1
  Solid2)";
  EXPECT_EQ(Tree(part), combined);

  EXPECT_TRUE(part->Undo());
  EXPECT_TRUE(part->Undo());
  EXPECT_EQ(Tree(part), one);
  EXPECT_TRUE(part->Redo());
  EXPECT_TRUE(part->Redo());
  EXPECT_EQ(Tree(part), combined);
  ExpectStored(part);
  EXPECT_EQ(Tree(part), combined);
}
