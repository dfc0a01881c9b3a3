#include "support/MadeKinds.h"

#include <set>

#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxTemplate.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"

// The tests of what holds for all features go through this table, so a kind that lacks there is not tested by them.
TEST(MadeKinds, HaveEachKindThatLinesCanMake) {
  std::set<std::string> made;
  for (const MadeKind& kind : MadeKinds()) {
    Part part;
    std::vector<std::wstring> lines = kind.All();
    ASSERT_OK(Replay(part, lines)) << kind.name;
    for (const UloRef<QNxFeature>& feature : part->GetPart()->GetAllFeatures()) {
      made.insert(QNxFeatureKind::Find(feature->GetTemplateGUID())->name);
    }
  }
  // Freeform features, decals and stitches need files or have no inputs that others change; the rest stands in
  // HalvesTest, RemovedInputsTest, PlacesOfFeaturesTest or RepeatedFeaturesTest.
  const std::set<std::string> elsewhere{"QNxVarekFreeform", "QNxDecal",       "QNxKnit",      "QNxSplit",
                                        "QNxTrim",          "QNxReplaceFace", "QNxTaperEdge", "QNxTaperShadow",
                                        "QNxFillDrain",     "QNxPolarArray",  "QNxMirror"};
  std::string missing;
  for (const QNxFeatureKind& kind : QNxFeatureKind::All()) {
    if (kind.compute && !made.contains(kind.name) && !elsewhere.contains(kind.name))
      missing += std::string(missing.empty() ? "" : " ") + kind.name;
  }
  EXPECT_EQ(missing, "") << "support/MadeKinds.cpp has no row that makes these kinds.";
}
