/*
 * Tests helpers around a part document: which nodes are deleted along with a browser collector,
 * which feature a selection stands for, whether a document can be edited, and its edit context,
 * interfaces, node events and command extensions. The fixture opens one part and builds bare
 * features and sketches directly in its fragment, without change requests. Tests that must tell
 * one document from another open a second part.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxPartDocEx.h"
#include "Main/KVxUtil.h"
#include "gz/GZxEditContext.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "support/PartFixture.h"
#include "tq/KVxPartNode.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/select/KVxPartSelection.h"

namespace {

struct PartUtil : testing::Test {
  UloRef<QNxFeature> Feature(const HWxGUID& kind) {
    return QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(kind), -2);
  }
  UloRef<QNxPlanarSketch> Sketch() { return QNx::Make<QNxPlanarSketch>(fragment, QNx::Make<QNxTransform>(fragment)); }

  // Must stay ahead of fragment, which is initialized from it; members are constructed in the
  // order of their declaration.
  Part part;
  UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
};

}  // namespace

TEST_F(PartUtil, ACollectorIsDeletedWithWhatItHolds) {
  const auto outer = QNx::Make<QNxImportFileObjectCollector>(fragment, L"file");
  const auto inner = QNx::Make<QNxBaseSolidCollector>(fragment, L"solid");
  const auto sketch = Sketch(), copied = Sketch();
  const auto feature = Feature(QNxBase::g_guid);
  // The mark makes the deletion pass over this sketch, although it is the first child of the
  // collector.
  copied->SetFlag(QNxSketch::kUnfoldCopy);
  for (const UloRef<QNxNode>& child : QNxNodes{copied, inner, sketch}) outer->AddChild(child);
  inner->AddChild(feature);
  QNxNodeSet nodes;
  KVxUtil::ExtendDeleteNodeForBrowserCollector(outer, nodes);
  // A nested collector is followed directly by what it holds, before the next child of the outer
  // one. The outer collector itself is not added.
  EXPECT_EQ(nodes.Nodes(), (QNxNodes{inner, feature, sketch}));
  KVxUtil::ExtendDeleteNodeForBrowserCollector(nullptr, nodes);
  EXPECT_EQ(nodes.Count(), 3u);

  const auto copier =
      QNx::Make<QNxDerivedVarekCopier>(fragment, UloRef<QNxComponentDef>(), QNx::Make<QNxTransform>(fragment));
  const auto parameter = QNx::Make<QNxReal>(fragment, 1.0, false);
  // A copier's collector has no children here; what goes with it is found through the dependency
  // on the copier. Neither the copier nor the collector is put in the set.
  parameter->DependOn(copier);
  QNxNodeSet linked;
  KVxUtil::ExtendDeleteNodeForBrowserCollector(QNx::Make<QNxVarekCollector>(fragment, copier), linked);
  EXPECT_EQ(linked.Nodes(), (QNxNodes{parameter}));
}

TEST_F(PartUtil, ASelectionStandsForOneFeature) {
  const auto hole = Feature(QNxHole::g_guid), base = Feature(QNxBase::g_guid);
  const auto collector = QNx::Make<QNxImportFileObjectCollector>(fragment, L"file");
  const LHxAbsPath path;
  // Made while the collector is empty. The selection refers to the collector and takes no
  // snapshot, so children added later change the answer.
  const KVxBrowserCollectorSelection picked(collector, path, {});
  EXPECT_FALSE(KVxUtil::GetFeatureFromTQxSelection(&picked));
  collector->AddChild(hole);
  // A hole alone does not represent the collector. The base feature does, though it is the second
  // child.
  EXPECT_FALSE(KVxUtil::GetFeatureFromTQxSelection(&picked));
  collector->AddChild(base);
  EXPECT_EQ(KVxUtil::GetFeatureFromTQxSelection(&picked), base);
  const KVxFeatureSelection feature(hole, path, {});
  EXPECT_EQ(KVxUtil::GetFeatureFromTQxSelection(&feature), hole);
  EXPECT_FALSE(KVxUtil::GetFeatureFromTQxSelection(nullptr));
  // The selection outlives its collector and must then answer null instead of reaching for the
  // deleted node.
  Ulo::Delete(collector);
  EXPECT_FALSE(KVxUtil::GetFeatureFromTQxSelection(&picked));
}

TEST_F(PartUtil, OnlyAMemberThatIsLockedCannotBeEdited) {
  EXPECT_TRUE(part->IsEditable());
  // Being a factory member does not lock the document as long as there is no table.
  part->GetUFRxRep()->Document()->MakeFactoryMember(UFRxFactoryRow{L"M8"});
  EXPECT_TRUE(part->IsEditable()) << "without a table";
  Part other;
  other->SetProxyDocFlag();
  EXPECT_FALSE(other->IsEditable());
}

TEST_F(PartUtil, WhatIsEditedIsThePart) {
  GZxEditContext* edited = part->GetEditContext();
  TQxScenePath scene;
  LHxAbsPath browser;
  EXPECT_TRUE(edited->FillTargetPath(scene));
  EXPECT_EQ(scene, TQxScenePath({part->GetSceneRoot(), part->GetRootPartNode()}));
  EXPECT_FALSE(edited->FillTargetPath(browser));
  // Accepting is wider than filling: the browser path was left unfilled above and is accepted all
  // the same.
  EXPECT_TRUE(edited->AcceptsPath(scene) && edited->AcceptsPath(browser));
}

TEST_F(PartUtil, DocumentsHaveInterfacesOfTheirOwn) {
  Part other;
  const HWxGUID guids[] = {HWxGuidForIFxSimpleSegments(), HWxGuidForIFxDocument(),
                           HWxGuidForIFxHospital(),       HWxGuidForIFxPart(),
                           HWxGuidForIFxBody(),           HWxGuidForIFxDeleteUtil(),
                           HWxGuidForIFxStyles(),         HWxGuidForIFxFlatPattern(),
                           HWxGuidForIFxStandardUtil(),   HWxGuidForIFxSceneAccessUtil(),
                           HWxGuidForIFxMeshContext(),    HWxGuidForIFxAttribHost()};
  for (const HWxGUID& guid : guids) {
    IFxInterface* own = part->Interfaces()->Find(guid);
    ASSERT_TRUE(own) << testing::PrintToString(guid.Text());
    EXPECT_EQ(own->VirtualGuid(), guid);
    EXPECT_EQ(own->InterfaceSet(), part->Interfaces());
    // An interface belongs to one document, so the same guid leads to a different object in the
    // other part.
    EXPECT_NE(own, other->Interfaces()->Find(guid));
  }
  EXPECT_FALSE(part->Interfaces()->Find(HWxGuidForIFxExtractedFeature()));
}

TEST_F(PartUtil, NodeEventsAreEqualByWhatTheySay) {
  const auto first = Sketch(), second = Sketch();
  const UloRef<QNxPart> source = part->GetPart();
  const QNxNodeEvent event(source, first, 7, {first, second}, 3, true);
  // Each differs from event in a single argument: the number 7, the order of the nodes, the 3, the
  // flag, and the source.
  const QNxNodeEvent others[] = {{source, first, 8, {first, second}, 3, true},
                                 {source, first, 7, {second, first}, 3, true},
                                 {source, first, 7, {first, second}, 2, true},
                                 {source, first, 7, {first, second}, 3, false},
                                 {first, first, 7, {first, second}, 3, true}};
  EXPECT_TRUE(event.Equal(*event.Clone()));
  for (const QNxNodeEvent& other : others) EXPECT_FALSE(event.Equal(other));
  // The source and the 3 agree, but a plain UloEvent is not a node event, so the two are unequal.
  EXPECT_FALSE(event.Equal(UloEvent(source, 3)));
}

TEST_F(PartUtil, TheNewestExtensionIsAskedAndLeavesTheOthers) {
  // Constructing an extension is enough to put it in front, and destroying it takes it out again;
  // the test makes no other call for either.
  struct Extension final : KVxPartDocEx {
    void AddDocCommands(KVxPartDoc*) override { ++calls; }
    int calls = 0;
  };
  KVxPartDocEx* usual = KVxPartDoc::PartDocExtra();
  Extension newest;
  {
    Extension* older = new Extension;
    Extension* last = new Extension;
    part->AddDocCommands();
    EXPECT_EQ(last->calls, 1);
    // Removes one from the middle, which must leave the one in front in place.
    delete older;
    EXPECT_EQ(KVxPartDoc::PartDocExtra(), last);
    delete last;
  }
  // With both inner extensions gone, the call falls back to newest. Its count of 1 also shows that
  // it was not called while last was in front.
  part->AddDocCommands();
  EXPECT_EQ(newest.calls, 1);
  EXPECT_NE(KVxPartDoc::PartDocExtra(), usual);
}
