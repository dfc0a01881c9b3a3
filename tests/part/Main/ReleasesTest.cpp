#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "qn/node/QNxFragment.h"
#include "support/Examples.h"
#include "support/Ok.h"

// Parts as earlier releases have stored them, a folder for each. A release adds its own and never changes an old one.
// They open with the bodies that they had, and have them again when everything is computed anew.
TEST(PartsOfEarlierReleases, ShowWhatTheyHad) {
  struct {
    const char* file;
    std::vector<double> volumes;  // cm^3
    double tolerance = 1e-6;
  } const parts[] = {
      {"1/flange.vqe", {113.8695506}},               // holes in a circle, and what stands on one of them
      {"1/housing.vqe", {31.67128595}},              // a shell with ribs, bosses and rounds
      {"1/halves.vqe", {80.76805313, 135.2003644}},  // a split body, each half with features of its own
      {"1/spring.vqe", {3.108925386}},               // a coil
      {"1/angled.vqe", {0.0603466320}},              // a sketch on a plane at an angle
      {"2/perforated.vqe", {81.91408621}},           // bevelled holes over a groove, and a round on a copy
      {"2/pins.vqe", {111.8935361}},                 // a row with its mirror, and the round foot of a copy
  };
  const Part other;  // with one open, the program knows part files
  for (const auto& part : parts) {
    SCOPED_TRACE(part.file);
    const std::filesystem::path file = ReleasesFolder() / part.file;
    auto* document = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(HWxPath::FromDisk(file)));
    ASSERT_TRUE(document);
    ExpectVolumes(document, part.volumes, part.tolerance);
    QNxFragmentIterator nodes(document->GetPart()->GetFragment());
    while (const UloRef<QNxNode> node = nodes.Next()) node->MarkEdited(true);
    EXPECT_OK(document->GetPart()->UpdateComponent(false, nullptr));
    ExpectVolumes(document, part.volumes, part.tolerance);
    for (const UloRef<QNxFeature>& feature : document->GetPart()->GetAllFeatures()) {
      EXPECT_TRUE(feature->IsHealthy()) << HWxText::ToUtf8(feature->GetBrowserLabel());
    }
    SVxUtil::GetDocManager()->CloseDocument(document);
  }
}
