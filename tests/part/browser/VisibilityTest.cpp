/*
 * Checks that the question whether a node of a part is shown gets the same answer wherever it is
 * asked. Show changes the state through a change request on the document, and ExpectShown then
 * compares the node, its scene node, its browser icon and the design view utility, with two more
 * sources for planar sketches. The tests go through this with and without an active design view,
 * after undo, after a change to the scene node alone, and between a feature and its body.
 */
#include "BodyViewTest.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxFeatureUtils.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/sketch/QNxSketch.h"
#include "support/RequestChecks.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/browser/JUxIFxBrowserUtil.h"
#include "yl/browser/RQxShowHideRequest.h"

namespace {
struct Visibility : BodyView {
  static HWxResult Show(KVxPartDoc* document, const UloRef<QNxNode>& node, bool show) {
    return document->ProcessChangeRequest(new RQxShowHideRequest({node}, show));
  }
  template <class Interface>
  Interface& Get(const HWxGUID& id) const {
    // The result of Find is dereferenced at once, so the interface has to be registered on the
    // part.
    return *part->Interfaces()->Find<Interface>(id);
  }
  bool IsBright(const UloRef<QNxNode>& node) const {
    const UloRef<KVxEntryBase> entry(part->GetEntryOf(node));
    // The entry supplies the GUID of its own icon, so the comparison holds for whatever kind of
    // node the entry stands for.
    return entry->Icon(anywhere) == KVxEntryIconMapper::GetIconIndex(entry->GetIconGuid(), false);
  }
  // Whoever can be asked says the same.
  void ExpectShown(const UloRef<QNxNode>& node, bool shown) const {
    const LHxAbsPath path(part->GetDefaultArrangement(), {root, part->GetEntryOf(node)});
    EXPECT_EQ(node->IsVisible(), shown);
    EXPECT_EQ(TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(node)->IsVisible(), shown);
    EXPECT_EQ(IsBright(node), shown);
    EXPECT_EQ(views.IsEntryVisible(path), shown);
    EXPECT_EQ(views.IsEntityVisibleInView(node, {}, node, L""), shown);
    // The conversion comes out empty for a node that is not a planar sketch, so bodies end here.
    const UloRef<QNxPlanarSketch> sketch(node);
    if (!sketch) return;
    std::vector<UloRef<QNxPlanarSketch>> visible;
    Get<IFxFeatureUtils>(HWxGuidForIFxFeatureUtils()).GetVisibleSketches(visible);
    // The whole list is compared, so a part with a second visible sketch would fail here.
    EXPECT_EQ(visible, shown ? std::vector{sketch} : std::vector<UloRef<QNxPlanarSketch>>());
    IFxBrowserUtil::Derivables objects;
    Get<IFxBrowserUtil>(HWxGuidForIFxBrowserUtil()).GetDerivableObjects(objects, false, L"");
    EXPECT_EQ(objects.sketches.Contains(sketch), shown);
  }

  IFxPartDesignViewUtil& views =
      *Ulo::StaticInterfaceSet()->Find<IFxPartDesignViewUtil>(HWxGuidForIFxPartDesignViewUtil());
};
}  // namespace

TEST_F(Visibility, HasOneAnswer) {
  // The points go round a square of side 4 and end on the first one, which closes the profile for
  // the extrusion.
  std::vector<std::wstring> lines = {
      LR"([{}#1] RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)",
      LR"([{}#1] NFxProfileCreateReq |; 11)",
      LR"([{}#1] Create Extrusion | Profile = UloRef 12.1 | Distance = String "20 mm" | Operation = Int 1 |; 12)"};
  ASSERT_TRUE(SVxUtil::GetTranscriptMgr()->ReplayLines(lines, part).IsOk());
  const UloRef<QNxNode> sketch = part->GetBaseSketch(), body = Body(0);
  ASSERT_TRUE(sketch);
  // Each change is undone within its round, so the round with the design view starts from the same
  // visibility as the one without.
  for (const bool withView : {false, true}) {
    SCOPED_TRACE(withView);
    if (withView) part->GetDesignViewMgr()->ActivateDesignView(part->GetDesignViewMgr()->CreateDesignView(L"front"));
    ExpectShown(sketch, false);  // the extrusion has used it up
    ExpectShown(body, true);
    // The sketch starts hidden and the body shown, so the two nodes cover both directions of the
    // request.
    for (const UloRef<QNxNode>& node : {sketch, body}) {
      const bool shown = node->IsVisible();
      ASSERT_TRUE(Show(part, node, !shown).IsOk());
      ExpectShown(node, !shown);
      EXPECT_TRUE(part->Undo());
      ExpectShown(node, shown);
    }
  }
  // No request is involved here: only the scene node is changed, and the other sources have to
  // follow it.
  TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(body)->SetVisible(false);
  ExpectShown(body, false);
}

TEST_F(Visibility, OfAFeatureIsThatOfItsBodies) {
  ASSERT_TRUE(AddBlock(part).IsOk());
  ASSERT_TRUE(Show(part, Feature(0), false).IsOk());
  ExpectShown(Body(0), false);
  EXPECT_FALSE(IsBright(Feature(0)));
  // The feature was hidden by its own request, yet showing its body is enough to brighten its icon
  // again.
  ASSERT_TRUE(Show(part, Body(0), true).IsOk());
  EXPECT_TRUE(IsBright(Feature(0)));
}
