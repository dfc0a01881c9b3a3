/*
 * Checks what features stored in an older form gain or lose when they are loaded. Each test builds
 * features with the present code, has OpenOlder reopen the part as if older versions had written
 * it, and then inspects the result. The first test is about the state that lists a feature's
 * dimensions, the second about the outlines kept at the part node. Since the part is loaded anew
 * in between, features are remembered by node id and looked up again afterwards.
 */
#include <gtest/gtest.h>

#include "qn/body/QNxBody.h"
#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxValueState.h"
#include "support/OlderForm.h"
#include "tq/KVxPartNode.h"
#include "tq/KVxSingleFeatureOutline.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {

constexpr uint32_t kCoreVersion = 1000;
const std::wstring kCore = L"KvRVSegment";

struct OldFeatures {
  template <class T = QNxFeature>
  UloRef<T> Add(const HWxGUID& kind) {
    const auto feature = QNx::Make<T>(Fragment(), UloTemplateMgr::Get()->GetTemplate(kind), -2);
    part->GetPart()->MakeBrowserVisible(feature, nullptr, nullptr, QNxBrowserUtil::eAfter);
    return feature;
  }
  UloRef<QNxReal> Real(double value) { return QNx::Make<QNxReal>(Fragment(), value, true); }
  UloRef<QNxFragment> Fragment() { return part->GetPart()->GetFragment(); }
  // Node ids survive the reopening, unlike the references obtained while the features were built.
  template <class T = QNxFeature>
  UloRef<T> Find(uint32_t id) {
    return UloRef<T>(Fragment()->GetNode(id));
  }

  Part part;
};

}  // namespace

TEST(OldFeatures, GetTheDimensionsThatTheyShow) {
  OldFeatures old;
  // Sets only the states listed and leaves the others of the feature unset. It returns the id
  // because the reference is of no use after the part is reopened.
  auto add = [&old](const HWxGUID& kind, std::initializer_list<std::pair<size_t, UloRef<QNxState>>> states) {
    const UloRef<QNxFeature> feature = old.Add(kind);
    for (const auto& [position, state] : states) feature->SetState(position, state);
    return feature->GetNodeId();
  };
  const UloRef<QNxFragment> fragment = old.Fragment();
  const auto type = [&](int value) { return QNx::Make<QNxChamferTypeEnum>(fragment, value); };
  const auto flag = [&](bool value) { return QNx::Make<QNxBool>(fragment, value); };
  // A set holding the single radius 0.2, from which the fillet has to get one dimension.
  const auto radii = QNx::Make<QNxEdgeRadSet>(fragment);
  QNx::Make<QNxStateCollector>(fragment, radii)->Add(old.Real(0.2));
  // Already lists one dimension, to see that a filled state is left as it is.
  const auto shown = QNx::Make<QNxFeatureDimInfoState>(fragment);
  shown->AddDimInfo({0, old.Real(9)});

  struct Case {
    uint32_t feature;
    // Where the feature keeps the state that lists its dimensions. It differs from kind to kind.
    size_t position;
    int dimensions;  // -1: no state for them
  };
  // The chamfers show the rules best. With equal distances only one of the two values counts, with
  // two distances both do, and an empty list is filled. A list that already has one entry keeps
  // just that one, although two distances are set. For the threads the flag at position 1 decides
  // between two dimensions and none. The rectangular array has no such state at position 7; the
  // patterns below are asked for theirs by a method instead.
  const Case cases[] = {
      {add(QNxFillet::g_guid, {{0, radii}}), 7, 1},
      {add(DYxFillet::g_guid, {}), 7, 0},
      {add(QNxChamfer::g_guid, {{2, old.Real(1)}, {3, old.Real(2)}, {4, type(QNxChamferTypeEnum::E_EqualDistance)}}), 8,
       1},
      {add(QNxChamfer::g_guid, {{2, old.Real(1)},
                                {3, old.Real(2)},
                                {4, type(QNxChamferTypeEnum::E_TwoDistances)},
                                {8, QNx::Make<QNxFeatureDimInfoState>(fragment)}}),
       8, 2},
      {add(QNxChamfer::g_guid, {{2, old.Real(1)}, {3, old.Real(2)}, {8, shown}}), 8, 1},
      {add(QNxShell::g_guid, {{3, old.Real(1)}}), 5, 1},
      {add(QNxThread::g_guid, {{1, flag(false)}, {3, old.Real(1)}, {4, old.Real(2)}}), 8, 2},
      {add(QNxThread::g_guid, {{1, flag(true)}, {3, old.Real(1)}, {4, old.Real(2)}}), 8, 0},
      {add(QNxTaperEdge::g_guid, {{3, old.Real(1)}}), 5, 1},
      {add(QNxTaperShadow::g_guid, {{3, flag(true)}}), 5, 0},
      {add(QNxSweep::g_guid, {{3, old.Real(1)}}), 7, 1},
      {add(QNxSplit::g_guid, {{3, old.Real(1)}}), 9, -1},
      {add(QNxRectangularArray::g_guid, {{3, old.Real(1)}}), 7, -1},
  };
  std::vector<std::pair<uint32_t, int>> patterns;
  // The mirror gets the same value as the two arrays but must end up without a state for
  // dimensions.
  for (const HWxGUID& kind : {QNxRectangularArray::g_guid, QNxPolarArray::g_guid, QNxMirror::g_guid}) {
    const UloRef<QNxPattern> pattern = old.Add<QNxPattern>(kind);
    pattern->SetState(0, old.Real(1));
    patterns.emplace_back(pattern->GetNodeId(), kind == QNxMirror::g_guid ? -1 : 1);
  }

  OpenOlder(old.part, {{kCore, {{"QNxFeature", 160}}, kCoreVersion}});
  // Keeps a missing state, -1, apart from one that is there but empty, 0.
  auto count = [](const UloRef<QNxFeatureDimInfoState>& state) {
    return state ? static_cast<int>(state->GetDimInfos().size()) : -1;
  };
  // Bound by reference because the message works out the index from the address of the element,
  // which a copy would not have.
  for (const Case& one : cases) {
    const UloRef<QNxFeature> feature = old.Find(one.feature);
    EXPECT_EQ(count(feature->State<QNxFeatureDimInfoState>(one.position)), one.dimensions)
        << &one - cases << " " << feature->GetTemplate()->GetKind()->name;
  }
  for (const auto& [id, dimensions] : patterns) {
    EXPECT_EQ(count(old.Find<QNxPattern>(id)->GetDimInfoState()), dimensions) << id;
  }
}

TEST(OldFeatures, ShowTheirStoredOutlines) {
  OldFeatures old;
  ASSERT_TRUE(old.part->ProcessChangeRequest(RQxBaseCreateRequest::Block(old.part->GetPart(), 1, 2, 3)).IsOk());
  // Taken before the patterns are added, while the block is the only feature that was asked for.
  const UloRef<QNxFeature> block = old.part->GetPart()->GetAllFeatures().front();
  const auto inner = old.Add<QNxPattern>(QNxRectangularArray::g_guid);
  const auto outer = old.Add<QNxPattern>(QNxPolarArray::g_guid);
  const auto endless = old.Add<QNxPattern>(QNxMirror::g_guid);
  inner->SetParticipants({block});
  // A pattern of a pattern, with a number among the participants that is not a feature at all.
  outer->SetParticipants({inner, old.Real(1)});
  // Contains itself, so following the participants without a check for loops would not end.
  endless->SetParticipants({endless});
  const UloRef<KVxPartNode> node = old.part->GetRootPartNode();
  for (const UloRef<QNxFeature>& pattern :
       {UloRef<QNxFeature>(inner), UloRef<QNxFeature>(outer), UloRef<QNxFeature>(endless)}) {
    // The patterns are stored with an empty box and no lines. After loading none of them may still
    // have an outline.
    node->AddFeatureOutline(pattern, UloRef<KVxSingleFeatureOutline>(Ulo::New<KVxSingleFeatureOutline>(
                                         Ulo::SegmentOf(node), pattern, BBox(), KVxSingleFeatureOutline::Lines(),
                                         KVxSingleFeatureOutline::Lines())));
  }
  // The block comes first and the patterns after it, which the checks by index below rely on.
  const uint32_t ids[] = {block->GetNodeId(), inner->GetNodeId(), outer->GetNodeId(), endless->GetNodeId()};

  OpenOlder(old.part, {{kCore, {{"QNxFeature", 4}}, 99}});
  const UloRef<KVxPartNode> now = old.part->GetRootPartNode();
  const UloRef<KVxSingleFeatureOutline> outline = now->GetFeatureOutline(old.Find(ids[0]));
  ASSERT_TRUE(outline);
  // Compares the extent of the box and not its position: a block of 1, 2 and 3 has to measure just
  // that.
  EXPECT_TRUE((outline->GetBox().Max() - outline->GetBox().Min()).isEqualTo(WrgVector3d(1, 2, 3)));
  for (size_t i = 1; i < 4; ++i) EXPECT_FALSE(now->GetFeatureOutline(old.Find(ids[i]))) << i;
}
