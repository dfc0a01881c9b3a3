/*
 * Exercises small node kinds that features are built from: state sets and choosers, browser
 * folders, client features, pattern occurrences and the member table. Nodes are made in the part's
 * fragment by QNx::Make, while attributes and tables go straight into the design segment by
 * Ulo::New. Where a result has to be computed, the test runs UpdateComponent first; lists, flags
 * and table cells are read back at once. The last test saves the whole design segment and loads it
 * into a second database.
 */
#include <gtest/gtest.h>

#include "Parts.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/body/QNxMesh.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/feature/QNxPattern.h"
#include "qn/feature/QNxStateChooser.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxSettings.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxEnum.h"
#include "qn/units/QNxReal.h"
#include "qn/units/QNxUnitManager.h"
#include "ulo/UloLoader.h"

namespace {
struct Kinds : testing::Test, TestPart {
  // Unlike NewFeature in TestPart, this leaves the feature out of the browser, so a test can hang
  // it under a parent of its own and check that link.
  UloRef<QNxFeature> Feature(const HWxGUID& kind) {
    return QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(kind), -2);
  }
};

using Nodes = QNxNodes;
}  // namespace

TEST_F(Kinds, SetsHaveTheMembersOfTheirCollector) {
  const auto set = QNx::Make<QNxPlaneSet>(fragment);
  const auto collector = QNx::Make<QNxStateCollector>(fragment, set);
  const auto a = QNx::Make<QNxPlane>(fragment, WrgPlane()), b = QNx::Make<QNxPlane>(fragment, WrgPlane());
  // Adds b, a, b and a null reference. The set ends as b, a: the repeat and the null are dropped,
  // and the order is that of first adding, not of creation.
  for (const auto& plane : {b, a, b, UloRef<QNxPlane>()}) collector->Add(plane);
  EXPECT_EQ(set->GetPlanes(), (std::vector{b, a}));
  collector->Remove(b);
  EXPECT_EQ(set->GetPlanes(), std::vector{a});
  // Deleting a member, without a call to Remove, has to take it out of the set as well.
  Ulo::Delete(a);
  EXPECT_TRUE(set->GetPlanes().empty());

  const auto bodies = QNx::Make<QNxBodyStateSet>(fragment);
  // The same body given twice counts once.
  bodies->SetBodies({part->GetStoredSolidBody(), part->GetStoredSolidBody()});
  EXPECT_EQ(bodies->GetBodies(), std::vector{part->GetStoredSolidBody()});
}

TEST_F(Kinds, ChoosersPassOnTheStateOfTheirKey) {
  const HWxGUID first = HWxGUID::FromName("1"), second = HWxGUID::FromName("2");
  // The chosen state starts as false, so the true expected after the first update can only have
  // come through the chooser.
  const auto chosen = QNx::Make<QNxBool>(fragment, false), on = QNx::Make<QNxBool>(fragment, true),
             off = QNx::Make<QNxBool>(fragment, false);
  const auto key = QNx::Make<QNxGUID>(fragment, first);
  const auto chooser = QNx::Make<QNxBoolChooser>(fragment, chosen, key);
  for (const auto& [state, guid] : {std::pair{on, first}, std::pair{off, second}}) {
    // The GUID hangs on the state as an attribute. The chooser is handed the state alone and
    // matches this attribute against the value of its key.
    Ulo::New<QNxGUIDKeyAttribute>(design, state, guid);
    chooser->Add(state);
  }
  ASSERT_TRUE(part->UpdateComponent(false, nullptr).IsOk());
  EXPECT_TRUE(chosen->GetValue());
  // With the key at the second GUID the chooser has to switch from on to off, which shows after
  // the next update.
  key->EditValue(second);
  ASSERT_TRUE(part->UpdateComponent(false, nullptr).IsOk());
  EXPECT_FALSE(chosen->GetValue());
}

TEST_F(Kinds, ImportFileObjectsKeepSurfacesFirst) {
  const auto object = QNx::Make<QNxImportFileObjectCollector>(fragment, L"file");
  // Surface and solid features are of the same kind here; the attribute is all that sets a surface
  // apart.
  const auto surface = [&] {
    const auto feature = Feature(QNxBase::g_guid);
    Ulo::New<QNxSurfaceFeatureAttr>(design, feature, 1u);
    return feature;
  };
  const auto solid = Feature(QNxBase::g_guid), one = surface(), two = surface();
  const auto collector = QNx::Make<QNxBaseSolidCollector>(fragment, L"solid");
  collector->AddChild(solid);
  // Surfaces and other children go in as separate lists. The second call brings surface two after
  // the collector is already there, yet two must land ahead of it: one, two, collector.
  object->InsertChildren(part, {}, Nodes{one}, Nodes{collector});
  object->InsertChildren(part, {}, Nodes{two}, {});
  EXPECT_EQ(object->GetChildren(), (Nodes{one, two, collector}));
  // The children hold the collector itself, while the base features hold what is inside it, so the
  // third entry changes from collector to solid.
  EXPECT_EQ(object->GetBaseFeatures(), (std::vector{one, two, solid}));
  EXPECT_EQ(solid->FindAttribute<QNxBrowserCollectorChildAttribute>()->GetParent(),
            UloRef<QNxBrowserCollector>(collector));

  object->RemoveChild(one);
  EXPECT_FALSE(one->FindAttribute<QNxBrowserCollectorChildAttribute>());
  // The child attribute is the link to the parent. Deleting it directly has the same effect on the
  // list as RemoveChild, which in turn deletes the attribute.
  two->DeleteAttribute(two->FindAttribute<QNxBrowserCollectorChildAttribute>());
  EXPECT_EQ(object->GetChildren(), Nodes{collector});
  // Deleting the collector must not leave its own child with an attribute that points to a parent
  // that is gone.
  Ulo::Delete(collector);
  EXPECT_TRUE(object->GetChildren().empty());
  EXPECT_FALSE(solid->FindAttribute<QNxBrowserCollectorChildAttribute>());
}

TEST_F(Kinds, ClientFeaturesKnowTheirElements) {
  const auto client = QNx::Make<QNxClientFeature>(fragment, L"addin", L"type", true);
  const auto a = Cuboid(NewBody()), b = Cuboid(NewBody()), c = Cuboid(NewBody());
  // Elements are added as b, then a, then c next to b, and must read a, c, b. So a goes to the
  // front although it came second, and c goes before b.
  EXPECT_TRUE(client->AddElement(b, false, true, false, true));
  EXPECT_TRUE(client->AddElement(a, true, false, true, false));
  EXPECT_TRUE(client->InsertElement(c, b, true, true, true));
  EXPECT_EQ(client->GetChildren(), (Nodes{a, c, b}));
  const auto attribute = b->FindAttribute<QNxBrowserClientFeatureChildAttribute>();
  // The last three flags given when b was added, true, false, true, must come back from its
  // attribute. Comparing GetFlags avoids relying on how they are packed.
  EXPECT_EQ(ClientFeatureElementDef(b, attribute).GetFlags(), ClientFeatureElementDef(b, true, false, true).GetFlags());
  EXPECT_TRUE(client->RemoveElement(c));
  // A second removal finds nothing and reports false.
  EXPECT_FALSE(client->RemoveElement(c));
  EXPECT_EQ(QNxBrowserUtil::GetBrowserParent(b), UloRef<QNxNode>(client));

  // Dependencies are kept apart from elements: c was just removed as an element and can still be
  // an input. Setting an empty list clears them.
  client->SetDependencyObjects(QNxNodeSet{c});
  EXPECT_EQ(client->GetClientFeatureCopier()->Inputs(), Nodes{c});
  client->SetDependencyObjects({});
  EXPECT_FALSE(client->IsInDependencySet(c));
}

TEST_F(Kinds, PatternsNumberTheirOccurrences) {
  const auto pattern =
      QNx::Make<QNxRectangularPattern>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxRectangularArray::g_guid), -2);
  const auto move = [](double x) { return WrgMatrix3d::translation({x, 0, 0}); };
  // Four places, in rows of two. Occurrences are numbered from 1, so they run from 1 to 4.
  pattern->SetOccurrences({move(0), move(1), move(2), move(3)}, 2, 2);
  const auto original = QNx::Make<QNxPoint3>(fragment, WrgPoint3d()),
             copy = QNx::Make<QNxPoint3>(fragment, WrgPoint3d());
  copy->MarkAsWorkPoint(true, nullptr);
  pattern->GetOccurrenceCollection()->SetOccurrenceNodes(1, {original});
  pattern->GetOccurrenceCollection()->SetOccurrenceNodes(4, {copy});
  // The key node is the counterpart in the first occurrence: copy in number 4 leads back to
  // original in number 1.
  EXPECT_EQ(pattern->GetOccurrenceCollection()->FindKeyNodeForOccurrence(copy), UloRef<QNxNode>(original));
  // A number past the last occurrence gives an empty list rather than an error.
  EXPECT_TRUE(pattern->GetOccurrenceCollection()->GetOccurrenceNodes(5).empty());
  // Only the copies are hidden; the work point of occurrence 1 stays visible.
  pattern->SetAllOccurrenceWorkFeaturesInvisible();
  EXPECT_TRUE(original->IsVisible() && !copy->IsVisible());
  pattern->SetSuppressed(3, true);
  EXPECT_TRUE(pattern->IsSuppressed(3) && !pattern->IsSuppressed(2));
  // Suppression belongs to the place in the grid, not to the number. Row 2, column 1 is (2 - 1) *
  // 2 + 1 = 3 with rows of two, and (2 - 1) * 3 + 1 = 4 with rows of three.
  pattern->SetOccurrences(std::vector<WrgMatrix3d>(6), 3, 2);  // the first of the second row is the fourth now
  EXPECT_TRUE(pattern->IsSuppressed(4) && !pattern->IsSuppressed(3));
}

TEST_F(Kinds, MemberTables) {
  auto* table = Ulo::New<QNxDeselTable>(design);
  table->InsertColumn(0);
  table->SetField(0, 0, L"Member");
  // The table has one column at this point, so the second text is dropped and the row does not
  // widen the table.
  table->AppendRow({L"a \"b\", c", L"too many"});
  // An index beyond the end appends the column. One column plus this one gives the count of 2
  // checked below.
  table->InsertColumn(99);
  table->SetField(1, 1, L"x");
  // Writing outside the table is ignored, and reading there gives an empty text.
  table->SetField(7, 7, L"outside");
  EXPECT_EQ(table->GetColumnCount(), 2u);
  EXPECT_EQ(table->FindColumn(L"Member"), 0);
  EXPECT_EQ(table->GetField(1, 1), L"x");
  EXPECT_EQ(table->GetField(7, 7), L"");
  EXPECT_FALSE(table->WriteExcelFile(L"/no/such/folder/table"));
}

// Makes one of each, so that every description of a class is used.
TEST_F(Kinds, AreStoredAsTheyAre) {
  const auto real = QNx::Make<QNxReal>(fragment, L"r", 1.5, false, false);
  real->SetUnitType(QNxUnitComplex({QNxUnitMeter()}, {QNxUnitInch()}));
  const auto sketch = QNx::Make<QNxPlanarSketch>(fragment, QNx::Make<QNxTransform>(fragment));
  QNxSketchUtil::ProjectPoint(sketch, QNx::Make<QNxPoint3>(fragment, WrgPoint3d(1, 2, 3)));
  const auto sketch3d = QNx::Make<QNxSketch3d>(fragment);
  QNx::Make<QNxLine3>(fragment, WrgLineSeg3d({}, {1, 0, 0}))->MarkAsWorkAxis(true, sketch3d);
  QNx::Make<QNxString>(fragment, L"täxt", WrgPoint3d(1, 2, 3));
  QNx::Make<QNxOperationEnum>(fragment, QNxOperationEnum::E_Join);
  QNx::Make<QNxRotateDirection>(fragment, true);
  QNx::Make<QNxFeatureDimInfoState>(fragment)->AddDimInfo({3, real});
  QNx::Make<QNxMeshFeature>(fragment, 12u)->CreateMeshBody();
  QNx::Make<QNxClientFeature>(fragment, L"addin", L"type", true)
      ->AddElement(Cuboid(NewBody()), false, true, true, true);
  QNx::Make<QNxDirectFeature>(fragment)->AddChild(Feature(QNxMoveFace::g_guid),
                                                  QNxDirectFeatureChildAttr::kRotateFaces);
  QNx::Make<QNxHelixConstraint3>(fragment, sketch3d);
  QNx::Make<QNxSketchToSurfaceProjection>(fragment, sketch3d, IToSurfaceProjection::kWrap);
  QNx::Make<QNx3DPrinterDevice>(fragment, 1.0, 2.0, 3.0);
  const auto copier = QNx::Make<QNxDerivedPartCopier>(fragment, nullptr, QNx::Make<QNxTransform>(fragment));
  QNx::Make<QNxDerivedPart>(fragment, copier)->SetOutOfDate();
  QNx::Make<DYxVQKFlatPattern>(fragment, Feature(DYxPlate::g_guid));
  QNx::Make<DYxVQKFlatPatternNamedAligner>(fragment, nullptr, QNx::Make<QNxChosenState>(fragment));
  Ulo::New<QNxModelingSettings>(design, L"1 mm", L"5 deg", QNxUnitManager::Make(design), 4);
  Ulo::New<QNxDocDisplaySettings>(design, std::vector{0.1, 0.2}, true, false);
  Ulo::New<QNxSTLMeshSettings>(design);
  Ulo::New<QNxDeselTable>(design)->AppendRow({L"a", L"b"});

  // Just the design segment is saved, so the comparison below covers what was made in it.
  const auto stored = UloLoader::Save(*design);
  UloDatabase other;
  UloSegment* loaded = other.CreateSegment(L"design", nullptr);
  HWxResult partial;
  ASSERT_TRUE(UloLoader::Load(*loaded, stored, partial).IsOk());
  // Load can succeed as a whole while partial holds a failure, so both are checked; the message
  // names where the failure arose.
  EXPECT_TRUE(partial.IsOk()) << partial.Source() << " " << partial.Line();
  EXPECT_EQ(loaded->CountObjects(), design->CountObjects());
  // Ids survive the round trip, which lets the number be found again in the other database by its
  // old id.
  const UloRef<QNxReal> again(loaded->Find(real.Id()));
  ASSERT_TRUE(again);
  EXPECT_EQ(again->GetUnitType(), real->GetUnitType());
  // The name lookup of the loaded fragment must lead to the loaded object, not just hold the name.
  EXPECT_EQ(again->GetFragment()->FindVariable(L"r"), UloRef<QNxScalar>(again));
}
