#include "Request/Delete/DeleteRequest.h"

#include <numbers>

#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteFaceRequest.h"
#include "Request/Delete/OYDeleteCFReq.h"
#include "Request/SolidEditReq.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "yl/YLxPartDeselUtil.h"

namespace {
constexpr double kPi = std::numbers::pi;
using Lines = std::vector<std::wstring>;

// A block of 4 × 4 × 2, a bore through its middle that is repeated beside it, and a plane 1 above the block with a post
// on it, which is joined to the block.
const Lines kPart = {
    LR"(RQxPolylineReq | Points = DoubleVect 0 0 9 0 9 4 0 4 0 0 |; 10)",
    LR"(NFxProfileCreateReq |; 11)",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "height = 20 mm" | Operation = Int 1 |; 12)",
    LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; 20)",
    LR"(RQxCircByCtrReq | Center = DoubleVect 2 2 | Radius = Double 1 |; 21)",
    LR"(NFxProfileCreateReq |; 22)",
    LR"(Create Extrusion | Profile = UloRef 23.1 | Distance = String "height" | Operation = Int 2 | Bodies = UloRefVect 13.2 |; 23)",
    LR"(Create Rectangular Pattern | Features = UloRefVect 24.1 | Origin Direction = String "X Axis" | Count = String "2" | Spacing = String "4 cm" |; 30)",
    LR"(PlanarFacePlaneReq | Face = ENTITY @1,0.2,2 | Offset = String "1 cm" |; 40)",
    LR"(RQxSketchOnWorkplaneReq | Plane = UloRef 41.1 |; 41)",
    LR"(RQxCircByCtrReq | Center = DoubleVect 8 3 | Radius = Double 0.5 |; 42)",
    LR"(NFxProfileCreateReq |; 43)",
    LR"(Create Extrusion | Profile = UloRef 44.1 | Distance = String "1 cm" | Operation = Int 1 |; 44)",
};
constexpr double kBlock = 72, kBore = 2 * kPi, kPost = kPi / 4;
const wchar_t kExtrusion[] = L"13.1", kBoreFeature[] = L"24.1", kPattern[] = L"31.1", kPlane[] = L"41.1",
              kPostSketch[] = L"42.1", kPostFeature[] = L"45.1";

std::wstring Delete(const std::wstring& nodes, bool dependents = true, bool consumed = true, bool workFeatures = true) {
  const auto flag = [](bool on) { return on ? L"Bool true" : L"Bool false"; };
  return L"Delete Feature | Node Set = UloRefVect " + nodes + L" | Delete Dependent Features = " + flag(dependents) +
         L" | Delete Consumed Sketches = " + flag(consumed) + L" | Delete Dependent Work Features = " +
         flag(workFeatures) + L" |; 60";
}

std::string Features(KVxPartDoc* document) {
  const std::string tree = ShownTree(document);
  const size_t origin = tree.find("\n  Origin");
  const size_t features = tree.find("\n  ", tree.find("\n  ", origin + 1));
  return tree.substr(features == tree.npos ? 0 : features);
}
}  // namespace

TEST(Delete, TakesWhatDependsOnTheFeature) {
  const struct {
    const char* name;
    std::wstring line;
    std::vector<double> volumes;
    const char* sick;  // what can't be computed any more
  } cases[] = {
      {"the last one", Delete(kPostFeature), {kBlock - 2 * kBore}, ""},
      {"the pattern", Delete(kPattern), {kBlock - kBore, kPost}, ""},
      {"what is repeated", Delete(kBoreFeature), {kBlock, kPost}, ""},
      {"all that stands on it", Delete(kExtrusion), {}, ""},
      {"the plane of a sketch, with what it carries", Delete(kPlane), {kBlock - 2 * kBore}, ""},
      {"the plane alone", Delete(kPlane, false), {kBlock - 2 * kBore, kPost}, ""},
      {"only the block", Delete(kExtrusion, false, true, false), {kPost}, "Extrusion2"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Part part;
    ASSERT_OK(Replay(part, kPart));
    ExpectVolumes(part, {kBlock - 2 * kBore, kPost});
    ExpectUndone(part, [&](KVxPartDoc*) { return ReplayNext(test.line); });
    EXPECT_TRUE(part->Redo());
    ExpectVolumes(part, test.volumes);
    ExpectStored(part);
    std::string sick;
    for (const UloRef<QNxFeature>& feature : part->GetPart()->GetAllFeatures()) {
      if (!feature->IsHealthy()) sick += (sick.empty() ? "" : " ") + HWxText::ToUtf8(feature->GetBrowserLabel());
    }
    EXPECT_EQ(sick, test.sick);
    std::cerr << test.name << Features(part) << "\n nodes " << part->GetPart()->GetFragment()->NodesById().size()
              << "\n";
  }
}
