/*
 * Checks the requests that make and change a client feature, on a part where it groups the first
 * two of three extrusions. Make keeps its result in gear, and Run puts gear in front of the
 * arguments of a request, so Run needs an earlier Make or a lookup through OwnerOf. Functions that
 * run under ExpectUndone or ExpectReplays get a document and find their nodes in it, instead of
 * holding nodes of another one. SharedSketch deletes a client feature whose sketch is needed
 * outside it, and RandomClientFeature supplies random steps.
 */
#include "Request/ClientFeature/ClientFeatureElementReq.h"
#include "Request/ClientFeature/ClientFeatureReq.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/SuppressReq.h"
#include "gz/GZxDocManager.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// A sketch, then three extrusions with sketches of their own; an add-in groups the first two.
struct AddIn : testing::Test {
  AddIn() {
    // No extrusion uses this sketch, so it is free for the client feature to consume.
    std::vector<std::wstring> lines{LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 5)"};
    // Extrusion i has its sketch at step 10i, the outline at 10i + 1, the profile at 10i + 2 and
    // itself at 10i + 3. For i = 2 the square runs from x = 6 to 7, the profile is 23.1 and the
    // parameter is size2. The squares lie 2 apart, so the part has three bodies of volume 1.
    for (int i = 1; i < 4; ++i) {
      const std::wstring ten = std::to_wstring(i * 10), x = std::to_wstring(i * 3), next = std::to_wstring(i * 3 + 1);
      lines.push_back(LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; )" + ten);
      lines.push_back(L"RQxPolylineReq | Points = DoubleVect " + x + L" 0 " + next + L" 0 " + next + L" 1 " + x +
                      L" 1 " + x + L" 0 |; " + std::to_wstring(i * 10 + 1));
      lines.push_back(L"NFxProfileCreateReq |; " + std::to_wstring(i * 10 + 2));
      lines.push_back(L"Create Extrusion | Profile = UloRef " + std::to_wstring(i * 10 + 3) +
                      L".1 | Distance = String \"size" + std::to_wstring(i) + L" = 1 cm\" | Operation = Int 1 |; " +
                      std::to_wstring(i * 10 + 3));
    }
    EXPECT_OK(Replay(part, lines));
  }
  // Counts from 0, while the parameters count from 1: Feature 0 is as high as size1.
  static UloRef<QNxFeature> Feature(KVxPartDoc* document, size_t which) {
    return document->GetPart()->GetAllFeatures()[which];
  }
  static UloRef<QNxNode> Size(KVxPartDoc* document, const wchar_t* name) {
    return document->GetPart()->GetFragment()->FindVariable(name);
  }
  // The conversion to a sketch reference gives null for a row of another type and so serves as the
  // type test. The found row is used straight away, so there must be a sketch at the top level.
  static UloRef<QNxNode> FirstSketch(KVxPartDoc* document) {
    QNxNodes nodes;
    QNxBrowserUtil::GetTopLevelBrowserNodes(document->GetPart()->GetFragment(), nodes);
    return *std::ranges::find_if(nodes, [](const auto& node) { return !UloRef<QNxSketch>(node).IsNull(); });
  }
  // The elements are neighbours, and size3 belongs to the extrusion that stays outside, so it is a
  // parameter to wait for. Each call replaces gear, also when the request fails; after runs on
  // several documents it belongs to the last of them.
  HWxResult Make(KVxPartDoc* document, const QNxNodes& consumed = {}) {
    ClientFeatureData data(document->GetPart());
    data.SetClientId(L"{Gears}");
    data.SetFeatureType(L"Gear");
    data.SetCustomSolved(true);
    data.SetConsumedNodes(consumed);
    data.SetDependencyObjects(QNxNodeSet{Size(document, L"size3")});
    data.InsertElementDef(Feature(document, 0), true, false);
    data.InsertElementDef(Feature(document, 1), true, true);
    const SmartPtr<RQxClientFeatureCreateRequest> request = new RQxClientFeatureCreateRequest(&data);
    const HWxResult made = document->ProcessChangeRequest(request);
    gear = request->GetClientFeature();
    return made;
  }
  // The types of the inputs are deduced, so a caller has to write QNxNodeSet() or QNxNodes() where
  // bare braces would not compile.
  template <class Request, class... Inputs>
  HWxResult Run(Inputs... inputs) {
    return part->ProcessChangeRequest(new Request(gear, inputs...));
  }

  Part part;
  UloRef<QNxClientFeature> gear;
};
}  // namespace

TEST_F(AddIn, GroupsFeaturesAsItsOwn) {
  ExpectUndone(part, [this](KVxPartDoc* document) { return Make(document); });
  ExpectReplays(part, [this](KVxPartDoc* document) { return Make(document, {FirstSketch(document)}); });
  // The runs before may have left gear in another document or in an undone state, so the owner is
  // looked up again in this part.
  gear = QNxClientFeature::OwnerOf(Feature(part, 0));
  ASSERT_TRUE(gear);
  EXPECT_EQ(gear->GetClientId(), L"{Gears}");
  EXPECT_EQ(QNxClientFeature::OwnerOf(Feature(part, 1)), gear);
  EXPECT_EQ(gear->GetConsumedNodes().size(), 1u);
  EXPECT_TRUE(gear->IsInDependencySet(Size(part, L"size3")));
  ExpectStored(part);
}

TEST_F(AddIn, ChangesItsElements) {
  ASSERT_OK(Make(part));
  ExpectReplays(part, [&](KVxPartDoc* document) {
    const UloRef<QNxClientFeature> own = QNxClientFeature::OwnerOf(Feature(document, 0));
    HWX_TRY(document->ProcessChangeRequest(
        new RQxClientFeatureAddElementRequest(own, {Feature(document, 2), true, true, false})));
    HWX_TRY(
        document->ProcessChangeRequest(new RQxClientFeatureElementVisibilityRequest(own, Feature(document, 2), false)));
    return document->ProcessChangeRequest(
        new RQxClientFeatureElementHighlightingRequest(own, Feature(document, 2), true));
  });
  gear = QNxClientFeature::OwnerOf(Feature(part, 0));
  ASSERT_EQ(gear->GetChildren().size(), 3u);
  // These flags sit on the element. Visibility and highlighting were set by requests of their own,
  // and neither may touch whether it is editable.
  const auto flags = Feature(part, 2)->FindAttribute<QNxBrowserClientFeatureChildAttribute>();
  EXPECT_FALSE(flags->IsVisible());
  EXPECT_TRUE(flags->IsEditable() && flags->IsHighlightedWithFeature());
  EXPECT_EQ((Run<RQxClientFeatureRemoveElementRequest>(Feature(part, 1), QNxNodes()).Code()), 0xE04B63D4u);  // a gap
  // Taken before the releases, so 0 and 2 keep their meaning in the loop. Both are ends when their
  // turn comes: with 0 gone, the elements are 1 and 2. A release changes the owner of a feature
  // but not its place in the order.
  const auto before = part->GetPart()->GetAllFeatures();
  for (const size_t end : {0, 2}) {
    ASSERT_OK((Run<RQxClientFeatureRemoveElementRequest>(before[end], QNxNodes())));
    EXPECT_FALSE(QNxClientFeature::OwnerOf(before[end]));
    EXPECT_NE(QNxBrowserUtil::GetBrowserParent(before[end]), gear);
  }
  EXPECT_EQ(part->GetPart()->GetAllFeatures(), before);
  EXPECT_EQ((Run<RQxClientFeatureAddElementRequest>(ClientFeatureElementDef())).Code(), 0xE04B63D3u);
  ExpectStored(part);
}

TEST_F(AddIn, HidesParametersAndWaitsForOthers) {
  ASSERT_OK(Make(part));
  // size1 belongs to an element and size3 to the extrusion outside. Naming size1 in the first set
  // alone is refused, while naming it in both sets hides it.
  const UloRef<QNxNode> own = Size(part, L"size1"), other = Size(part, L"size3");
  EXPECT_EQ((Run<RQxClientFeatureHiddenParametersRequest>(QNxNodeSet{own}, QNxNodeSet()).Code()), 0xE04B63DFu);
  ASSERT_OK((Run<RQxClientFeatureHiddenParametersRequest>(QNxNodeSet{own}, QNxNodeSet{own})));
  EXPECT_EQ(gear->GetHiddenParameters(), QNxNodes{own});

  // size1 is not in the dependency set yet, so it cannot be taken out; size3 can, because Make put
  // it there.
  EXPECT_EQ((Run<RQxClientFeatureObjectDependencyRequest>(QNxNodeSet{own}, false).Code()), 0xE04B63DEu);
  ASSERT_OK((Run<RQxClientFeatureObjectDependencyRequest>(QNxNodeSet{other}, false)));
  EXPECT_FALSE(gear->IsInDependencySet(other));
  ASSERT_OK((Run<RQxClientFeatureObjectDependencyRequest>(QNxNodeSet{own, other}, true)));
  EXPECT_TRUE(gear->IsInDependencySet(own));

  ASSERT_OK((Run<RQxClientFeatureRequiresUpdateRequest>(true)));
  EXPECT_TRUE(gear->IsClientFlagOn(QNxClientFeature::kRequiresUpdate));
  // Requiring an update goes together with custom solving, which Make turned on. Once that is off,
  // the request accepted just before is refused.
  ASSERT_OK((Run<RQxClientFeatureCustomSolvedRequest>(false)));
  EXPECT_EQ((Run<RQxClientFeatureRequiresUpdateRequest>(true).Code()), 0xE04B63E0u);
  ASSERT_OK((Run<RQxClientFeatureClientGraphicsHighlightingRequest>(true)));
  EXPECT_TRUE(gear->IsClientFlagOn(QNxClientFeature::kHighlightGraphics));
}

TEST_F(AddIn, TakesSketchesAndGivesThemBack) {
  ASSERT_OK(Make(part));
  const UloRef<QNxNode> sketch = FirstSketch(part);
  // The first set is taken and the second is given back. One code refuses three cases: both sets
  // empty, giving back a sketch that is not held, and taking one that already is.
  EXPECT_EQ((Run<RQxClientFeatureConsumeRequest>(QNxNodeSet(), QNxNodeSet()).Code()), 0xE04B63D8u);
  EXPECT_EQ((Run<RQxClientFeatureConsumeRequest>(QNxNodeSet(), QNxNodeSet{sketch}).Code()), 0xE04B63D8u);
  ASSERT_OK((Run<RQxClientFeatureConsumeRequest>(QNxNodeSet{sketch}, QNxNodeSet())));
  EXPECT_EQ(gear->GetConsumedNodes(), QNxNodes{sketch});
  EXPECT_EQ((Run<RQxClientFeatureConsumeRequest>(QNxNodeSet{sketch}, QNxNodeSet()).Code()), 0xE04B63D8u);
  ASSERT_OK((Run<RQxClientFeatureConsumeRequest>(QNxNodeSet(), QNxNodeSet{sketch})));
  EXPECT_TRUE(gear->GetConsumedNodes().empty());
}

// The user edits, suppresses and deletes elements as any other feature, and the whole, also when the part was opened
// without the add-in.
TEST_F(AddIn, LeavesItsElementsToTheUser) {
  ASSERT_OK(Make(part));
  const auto element = [](KVxPartDoc* document) { return UloRef<QNxNode>(Feature(document, 1)); };
  const auto whole = [](KVxPartDoc* document) {
    return UloRef<QNxNode>(QNxClientFeature::OwnerOf(Feature(document, 0)));
  };
  // Here true means suppressed. The inner lambda copies which and on, because it runs after this
  // call has returned, and it looks the node up in the document of each run.
  const auto suppress = [](auto which, bool on) -> RunRequest {
    return [=](KVxPartDoc* document) {
      SuppressData data({which(document)});
      SmartPtr<GZxChangeRequest> request = new RQxSuppressRequest(&data);
      if (!on) request = new RQxUnsuppressRequest(&data);
      return document->ProcessChangeRequest(request);
    };
  };
  const auto remove = [](auto which) -> RunRequest {
    return [=](KVxPartDoc* document) {
      DeleteData data(QNxNodeSet{which(document)});
      return document->ProcessChangeRequest(new RQxDeleteRequest(&data));
    };
  };
  // The steps build on each other in one part, so their order counts: the 2 cm of the first step
  // stay for those below. Suppressing the element takes away one body of 1, suppressing the whole
  // takes 2 and 1 and leaves the third extrusion.
  const struct {
    RunRequest run;
    std::vector<double> volumes;
  } steps[] = {{[](KVxPartDoc* document) { return Edit(document, L"size1", L"2 cm"); }, {2, 1, 1}},
               {suppress(element, true), {2, 1}},
               {suppress(element, false), {2, 1, 1}},
               {suppress(whole, true), {1}},
               {suppress(whole, false), {2, 1, 1}},
               {remove(element), {1}}};  // the others of the add-in go with it
  for (const auto& step : steps) {
    SCOPED_TRACE(&step - steps);
    ExpectUndone(part, step.run);
    ExpectReplays(part, step.run);
    ExpectVolumes(part, step.volumes);
  }
}

// Of two posts with one sketch the add-in owns the first, and takes or holds the sketch.
TEST(SharedSketch, StaysForTheFeaturesOutsideAClientFeature) {
  for (const bool isElement : {false, true}) {
    for (const bool dependents : {false, true}) {
      SCOPED_TRACE(testing::Message() << "element " << isElement << ", dependents " << dependents);
      Part part;
      // Both posts use the profile 4.1, with heights of 1 and 2 cm, so a remaining volume of 2
      // tells that the second one was kept.
      ASSERT_OK(Replay(
          part, {LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 1)",
                 L"RQxPolylineReq | Points = DoubleVect 0 0 1 0 1 1 0 1 0 0 |; 2", L"NFxProfileCreateReq |; 3",
                 LR"(Create Extrusion | Profile = UloRef 4.1 | Distance = String "1 cm" | Operation = Int 1 |; 4)",
                 LR"(Create Extrusion | Profile = UloRef 4.1 | Distance = String "2 cm" | Operation = Int 1 |; 5)"}));
      const UloRef<QNxFeature> first = part->GetPart()->GetAllFeatures().front();
      std::vector<UloRef<QNxSketch>> sketches;
      first->GetSketches(sketches);
      ASSERT_EQ(sketches.size(), 1u);
      ClientFeatureData data(part->GetPart());
      data.SetClientId(L"{Gears}");
      data.SetFeatureType(L"Gear");
      if (isElement) {
        data.InsertElementDef(sketches[0], true, false);
      } else {
        data.SetConsumedNodes({sketches[0]});
      }
      data.InsertElementDef(first, true, false);
      ASSERT_OK(part->ProcessChangeRequest(new RQxClientFeatureCreateRequest(&data)));

      // Deleting dependents must not reach the second post. It depends on the sketch, and the
      // sketch has to outlive the client feature whether it was an element or consumed.
      const RunRequest remove = [&](KVxPartDoc* document) {
        DeleteData deletes({QNxClientFeature::OwnerOf(document->GetPart()->GetAllFeatures().front())});
        deletes.deleteDependents = dependents;
        return document->ProcessChangeRequest(new RQxDeleteRequest(&deletes));
      };
      ExpectUndone(part, remove);
      ExpectReplays(part, remove);
      ExpectVolumes(part, {2});
      // The list still holds the sketch from before the deletion, and the front feature is now the
      // second post.
      sketches.clear();
      part->GetPart()->GetAllFeatures().front()->GetSketches(sketches);
      ASSERT_EQ(sketches.size(), 1u);
      QNxNodes rows;
      QNxBrowserUtil::GetTopLevelBrowserNodes(part->GetPart()->GetFragment(), rows);
      EXPECT_EQ(std::ranges::count(rows, UloRef<QNxNode>(sketches[0])), 1);
      ExpectStored(part);
    }
  }
}

namespace {
struct RandomClientFeature : RandomSteps {
  using RandomSteps::RandomSteps;

  // Of rows that follow each other, or of none
  void Group() {
    QNxNodes rows;
    QNxBrowserUtil::GetTopLevelBrowserNodes(part_->GetPart()->GetFragment(), rows);
    std::erase_if(rows, [](const UloRef<QNxNode>& row) { return !QNxClientFeature::CanHold(row); });
    lacksFeature_ = rows.empty();
    ClientFeatureData data(part_->GetPart());
    data.SetClientId(L"{Gears}");
    data.SetFeatureType(L"Gear");
    data.SetCustomSolved(Below(2));
    // A count of 0 or a start just behind the last row gives an empty group, which is still
    // requested. A run past the end is cut off: with 5 rows, a start of 4 and a count of 3, row 4
    // goes in and the next two are skipped.
    for (size_t first = Below(static_cast<int>(rows.size()) + 1), count = Below(4); count > 0; --count, ++first) {
      if (first < rows.size()) data.InsertElementDef(rows[first], Below(2), Below(2));
    }
    if (Below(3) == 0) data.SetDependencyObjects(QNxNodeSet{AnyFeature()});
    Do(new RQxClientFeatureCreateRequest(&data));
  }

  void Change() {
    std::vector<UloRef<QNxClientFeature>> all;
    for (const UloRef<QNxNode>& node : part_->GetPart()->GetFragment()->GetNodes()) {
      if (const UloRef<QNxClientFeature> one(node); one) all.push_back(one);
    }
    lacksFeature_ = all.empty();
    if (lacksFeature_) return;
    const UloRef<QNxClientFeature> feature = Any(all);
    const QNxNodes elements = feature->GetChildren();
    // Half of the draws ask for the last element, which can be released without leaving a gap; one
    // from the middle is refused. An empty list goes to Any, so back() is not called on it.
    const UloRef<QNxNode> end = Below(2) || elements.empty() ? Any(elements) : elements.back(), row = AnyRow();
    const bool on = Below(2);
    switch (Below(6)) {
      case 0:
        return Do(new RQxClientFeatureAddElementRequest(feature, {row, on, true, true}));
      case 1:
        return Do(new RQxClientFeatureRemoveElementRequest(feature, end, {}));
      case 2:
        return Do(new RQxClientFeatureElementVisibilityRequest(feature, end, on));
      case 3:
        return Do(new RQxClientFeatureObjectDependencyRequest(feature, QNxNodeSet{row}, on));
      case 4:
        return Do(new RQxClientFeatureCustomSolvedRequest(feature, on));
      default:
        // On takes the drawn row, and off gives back what the client feature holds. If it holds
        // nothing, both sets are empty and the request is one of the refused kind.
        const QNxNodeSet sketches(on ? QNxNodes{row} : feature->GetConsumedNodes());
        return Do(
            new RQxClientFeatureConsumeRequest(feature, on ? sketches : QNxNodeSet(), on ? QNxNodeSet() : sketches));
    }
  }
};
// The two steps meet only in the part: Change sends nothing until there is a client feature to
// work on.
const RandomStep kRandom[] = {{"client feature", 2, &RandomClientFeature::Group},
                              {"change client feature", 3, &RandomClientFeature::Change}};
}  // namespace
