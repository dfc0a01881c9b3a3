/*
 * Tests that entries for bodies, features, patterns and client features are still read when they
 * are stored at earlier revisions of their classes. A part is built once per test and then opened
 * again in a loop, with the revision going down. Each round checks which details the revision
 * still carries, and that the tree as a whole looks as it did at the start.
 */
#include "BodyViewTest.h"
#include "browser/features/KVxClientFeatureEntry.h"
#include "browser/features/KVxPatternEntry.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"

namespace {
constexpr uint32_t kVersion = 108;  // of the browser's segment
}  // namespace

TEST_F(BodyView, EntriesAreReadAtEveryRevision) {
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(AddBlock(part).IsOk());
  // The join uses up the second body, whose entry then has a dummy node, as is asserted below.
  ASSERT_TRUE(Join(part, 0, 1).IsOk());
  const uint32_t blank = Body(0)->GetNodeId(), tool = Body(1)->GetNodeId();
  Ulo::New<QNxInstanceKeyAttribute>(Ulo::SegmentOf(Feature(0)), Feature(0), L"M6");
  EntryOf(Feature(0))->Touch(manager.Get(), KVxEntryBase::E_All);
  ASSERT_TRUE(EntryOf(Body(1))->DummyNode());
  const std::string tree = Tree();
  // The part is not built anew between rounds, so the order runs from the revision that keeps the
  // most to the one that keeps the least.
  for (uint16_t revision : {3, 2, 1, 0}) {
    SCOPED_TRACE(revision);
    OpenOlder(part, {{L"KvBrowserSegment", {{"KVxBodyEntry", revision}, {"KVxFeatureEntry", revision}}, kVersion}});
    EXPECT_EQ(EntryOf(Body(0))->BodyKey(), blank);
    EXPECT_EQ(EntryOf(Body(1))->BodyKey(), revision ? tool : blank) << "there was one body";
    // The dummy node comes back at revisions 3 and 2 and is gone at 1 and 0.
    EXPECT_EQ(!EntryOf(Body(1))->DummyNode(), revision < 2);
    const UloRef<KVxFeatureEntry> feature = EntryOf(Feature(0));
    EXPECT_EQ(feature->GetIconGuid(), QNxBase::g_guid);
    EXPECT_EQ(feature->EntityNumber(), -1);
    EXPECT_EQ(Tree(), tree);
    ExpectStored(part);
  }
}

TEST_F(BodyView, PatternsAndClientFeaturesAreReadAtEveryRevision) {
  ASSERT_TRUE(AddBlock(part).IsOk());
  const auto add = [&](const UloRef<QNxNode>& node) {
    QNxBrowserUtil::MakeBrowserVisible(node, nullptr, nullptr, QNxBrowserUtil::eAfter);
    return node->GetNodeId();
  };
  const auto repeated =
      Make<QNxRectangularPattern>(UloTemplateMgr::Get()->GetTemplate(QNxRectangularArray::g_guid), -2);
  repeated->SetPatternOfPart({Body(0)});
  repeated->SetOccurrences(std::vector<WrgMatrix3d>(2), 2);
  const uint32_t pattern = add(repeated), element = Feature(0)->GetNodeId();
  const auto owner = Make<QNxClientFeature>(L"AddIn", L"Kind", false);
  const uint32_t feature = add(owner);
  owner->AddElement(Feature(0), false, true, true, true);
  const auto entryOf = [&](uint32_t id) { return part->GetEntryOf(part->GetPart()->GetFragment()->GetNode(id)); };
  part->GetPart()->SetBrowserLabel(L"Gear");  // not the name of the file
  const std::string tree = ShownTree(part);
  for (uint16_t revision : {3, 2, 1}) {
    SCOPED_TRACE(revision);
    // Gives 1 in the first round and 0 in the two after it, so the client feature is read at both
    // of its revisions.
    const uint16_t ofOwner = revision == 3;
    OpenOlder(part,
              {{L"KvBrowserSegment", {{"KVxPatternEntry", revision}, {"KVxClientFeatureEntry", ofOwner}}, kVersion}});
    const UloRef<KVxPatternEntry> entry(entryOf(pattern));
    // This is checked before the touch, so it is the key as it was read. At revision 1 it is still
    // that of the plain array, not of a pattern of the whole part.
    EXPECT_EQ(entry->GetIconGuid(), revision > 1 ? KVxPatternEntry::guidRectangularPOP : QNxRectangularArray::g_guid);
    entry->Touch(part->GetEntryManager().Get(), KVxEntryBase::E_All);
    EXPECT_EQ(ShownTree(part), tree) << "the body has one entry";
    const auto node = part->GetPart()->GetFragment()->GetNode(element);
    EXPECT_TRUE(UloRef<KVxClientFeatureEntry>(entryOf(feature))->FindElementDef(node));
    ExpectStored(part);
  }
}
