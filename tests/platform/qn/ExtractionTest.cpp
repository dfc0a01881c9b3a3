/*
 * Copies chosen features of a part into a template and checks that the copy is complete in itself.
 * Each selection is extracted in turn, the new fragment is walked for links that lead out of it,
 * and the source must be unchanged in the end.
 */
#include "Parts.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/node/QNxAttributes.h"

// What uses a feature, or stands above it, stays where it is.
TEST(Extraction, TakesAlongOnlyWhatAFeatureConsistsOf) {
  TestPart source;
  // Both features work on the same solid, so each selection of one leaves out a neighbour that it
  // is connected to.
  const UloRef<QNxFeature> first = source.Cuboid(source.solid), second = source.Cuboid(source.solid, 0.5);
  Ulo::New<QNxInstanceKeyAttribute>(source.design, first, std::wstring(L"key"));
  ASSERT_TRUE(source.part->UpdateComponent(false, nullptr).IsOk());
  const auto before = UloLoader::Save(*source.design);
  for (const auto& features : {std::vector{first}, std::vector{second}, std::vector{first, second}}) {
    QNxFeatureExtractionContext context;
    for (const UloRef<QNxFeature>& feature : features) EXPECT_TRUE(context.AddFeature(feature));
    UloRef<QNxComplexTemplate> made;
    ASSERT_TRUE(context.ExtractFeaturesToTemplate(L"Made", Ulo::TemplateSegment(), made).IsOk());
    const UloRef<QNxFragment> fragment = made->GetFragment();
    std::vector<UloRef<QNxFeature>> copies;
    for (const UloRef<QNxNode>& node : fragment->GetNodes()) {
      EXPECT_EQ(node->GetFragment(), fragment);
      EXPECT_EQ(fragment->GetNode(node->GetNodeId()), node);
      // A null or foreign neighbour, in either direction, would mean a link was cut or followed
      // wrongly.
      for (const auto* others : {&node->Inputs(), &node->Users()}) {
        for (const UloRef<QNxNode>& other : *others) EXPECT_TRUE(other && other->GetFragment() == fragment);
      }
      if (const UloRef<QNxFeature> copy(node); copy) copies.push_back(copy);
    }
    ASSERT_EQ(copies.size(), features.size());
    const auto key = copies.front()->FindAttribute<QNxInstanceKeyAttribute>();
    // Only the first feature carries the key, so the copy has one exactly when that feature leads
    // the selection.
    EXPECT_EQ(static_cast<bool>(key), features.front() == first);
    Ulo::Delete(made);
  }
  EXPECT_EQ(UloLoader::Save(*source.design), before);
}
