/*
 * Replays recorded request lines into a fresh part, then releases and consumes a feature's inputs
 * and checks how the browser tree changes. The consume tests judge a request by its result code
 * and by the rows shown below the feature, or by a text dump of the whole tree compared before and
 * after. One further test drives the delta persistence request and reads the setting back through
 * the part's interface.
 */
#include "Request/ConsumeInputsRequest.h"

#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxIFxPart.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// Needs a part with at least one feature, since front() on an empty list is undefined.
UloRef<QNxFeature> FeatureOf(KVxPartDoc* document) { return document->GetPart()->GetAllFeatures().front(); }
HWxResult Consume(KVxPartDoc* document, bool consume) {
  return document->ProcessChangeRequest(new RQxConsumeInputsReq(FeatureOf(document), consume));
}
// Without the bodies that it made.
size_t CountChildren(KVxPartDoc* document) {
  QNxNodes children;
  QNxBrowserUtil::GetBrowserChildren(FeatureOf(document), children);
  // The cast gives an empty reference for a node that isn't a body, so the sketch is counted and
  // bodies are not.
  return static_cast<size_t>(std::ranges::count_if(children, [](const auto& one) { return !UloRef<QNxBody>(one); }));
}
}  // namespace

TEST(ConsumeInputs, ListsTheSketchBelowTheFeatureOrNot) {
  Part part;
  ASSERT_OK(Replay(
      part, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
             L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"1 cm\" | Operation = Int 1 |; 12"}));
  ASSERT_EQ(CountChildren(part), 1u);
  ASSERT_OK(Consume(part, false));
  EXPECT_EQ(CountChildren(part), 0u);
  ExpectUndone(part, [](KVxPartDoc* document) {
    // The result is kept so that its code can be checked here and the same result still goes back
    // to the helper.
    const HWxResult result = Consume(document, false);
    EXPECT_EQ(result.Code(), 0xE04B63CB) << "nothing is there to be released";
    return result;
  });
  ExpectReplays(part, [](KVxPartDoc* document) { return Consume(document, true); });
  EXPECT_EQ(CountChildren(part), 1u);
  ExpectUndone(part, [](KVxPartDoc* document) { return Consume(document, false); });
  EXPECT_FALSE(Replay(part, {L"Consume Inputs | Consume Inputs = Bool true |; 20"}).IsOk());
}

TEST(ConsumeInputs, NeedsInputs) {
  Part part;
  // The block is made straight from its sizes, without a sketch, so there is nothing to consume.
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1)));
  EXPECT_EQ(Consume(part, true).Code(), 0xE04B63CB);
}

// Bodies, values and profiles depend on sketches and features, too, but these don't stand below them.
TEST(ConsumeInputs, IsForRowsThatHaveTheirInputsBelowThem) {
  Part part;
  const auto extended = std::ranges::find(MadeKinds(), std::string("Extension"), &MadeKind::name);
  std::vector<std::wstring> lines = extended->start;
  lines.insert(lines.end(), extended->lines.begin(), extended->lines.end());
  ASSERT_OK(Replay(part, lines));
  const std::string shown = ShownTree(part);
  // A copy of the node table, so the loop doesn't walk the part's own table while requests are
  // processed.
  const auto nodes = part->GetPart()->GetFragment()->NodesById();
  for (const auto& [id, node] : nodes) {
    if (UloRef<QNxFeature>(node)) continue;
    EXPECT_EQ(part->ProcessChangeRequest(new RQxConsumeInputsReq(node, true)).Code(), 0xE04B63CB) << id;
  }
  EXPECT_EQ(ShownTree(part), shown);
}

TEST(DeltaPersistence, IsSwitchedWhateverTheFlagsSay) {
  Part part;
  auto& saved = *FindInterface<IFxPart>(GZx::InterfaceSet(part), HWxGuidForIFxPart());
  const auto run = [&](bool on) {
    return part->ProcessChangeRequest(new RQxDeltaPersistenceRequest(part->GetPart(), on, false));
  };
  ASSERT_OK(run(false));
  // The value left is the opposite of the flag passed: false leaves true here, and true leaves
  // false below.
  EXPECT_TRUE(saved.GetDeltaPersistence());
  ASSERT_OK(run(true));
  EXPECT_FALSE(saved.GetDeltaPersistence());
  ASSERT_TRUE(part->Undo());
  EXPECT_TRUE(saved.GetDeltaPersistence());
  ASSERT_OK(Replay(part, {L"DeltaPersistence |; 1"}));
  EXPECT_FALSE(saved.GetDeltaPersistence());
  EXPECT_EQ(part->ProcessChangeRequest(new RQxDeltaPersistenceRequest).Code(), 0xE04B63CB);
}

// The inputs of a stitch that were released are consumed again.
TEST(ConsumeInputs, TakesTheSheetsOfAStitchBack) {
  const std::wstring polygon = LR"(RQxBaseCreateRequest | Shape = String "Polygon" | Size = DoubleVect )";
  Part part;
  // The two squares share the edge from 2 0 0 to 2 2 0, where the sheets meet.
  ASSERT_OK(Replay(part, {polygon + L"0 0 0 2 0 0 2 2 0 0 2 0 |; 10", polygon + L"2 0 0 4 0 0 4 2 0 2 2 0 |; 11",
                          L"Create Knit Data | Knit Knits = UloRefVect 11.3 12.3 | Knit Stitch To Result Body = Bool "
                          L"false |; 20"}));
  const std::vector<UloRef<QNxFeature>> features = part->GetPart()->GetAllFeatures();
  // Looked up by template because the sheets are made before the stitch, so the first feature need
  // not be it.
  const UloRef<QNxFeature> stitch = *std::ranges::find(features, QNxKnit::g_guid, &QNxFeature::GetTemplateGUID);
  const std::string consumed = ShownTree(part);
  ASSERT_OK(part->ProcessChangeRequest(new RQxConsumeInputsReq(stitch, false)));
  // Without this check, two requests that did nothing would also pass the final comparison.
  EXPECT_NE(ShownTree(part), consumed);
  ASSERT_OK(part->ProcessChangeRequest(new RQxConsumeInputsReq(stitch, true)));
  EXPECT_EQ(ShownTree(part), consumed);
}
