/*
 * Checks that a request closes the open rim of a tube with a surface, once for geometry in the
 * construction environment and once for a feature that belongs to an imported file. Both tests
 * build the same open tube, pick its upper edge as the boundary and run the request while its
 * lines are recorded. They then undo it and replay the lines, so the counts at the end rest on the
 * recorded text and not on the live request.
 */
#include "Main/EditModes/SurfaceRepairReq.h"
#include "Request/BoundaryPatch/BoundaryPatchReq.h"
#include "Request/BoundaryPatch/WVxBP3dReq.h"
#include "gz/GZxSelectionSet.h"
#include "others/ev/EVxEdgeSelection.h"
#include "qn/feature/QNxImportFileObject.h"
#include "support/Bodies.h"
#include "support/Ok.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/cut/Sheets.h"

// Gaps of imported geometry are closed by bodies without a patch feature.
namespace {
// Open at both ends, with a radius of 2 and a height of 4
ZOxBODY Tube() {
  ZOxBODY rod;
  EXPECT_OK(zox::make_cylinder(2, 4, rod));
  zox::TopologyPtr tube;
  // The point (2, 0, 2) lies on the side wall, so the sheet takes that face alone and leaves both
  // discs out.
  EXPECT_OK(zox::FaceSheet(1, *rod.Topology(), FaceAt(rod, {2, 0, 2}).Index(), tube));
  return zox::make_body(tube);
}

void Pick(BP3dData& data, const SmartPtr<GZxSelection>& edge) {
  // The boundary and its edge set are made current first, as the edge goes in through the current
  // boundary.
  data.SetCurrentBoundary(data.AddBP3dBoundary());
  data.SetCurBP3dSet(data.AddBP3dEdgeBoundarySet());
  data.GetCurrentBoundary()->Add(edge);
}
}  // namespace

TEST(PatchedGaps, OfTheConstructionEnvironment) {
  Part part;
  OYxRef tube;
  {
    UloTransaction transaction(L"Construction");
    ASSERT_TRUE(part->InitializeExplicitEnvr());
    ASSERT_OK(part->GetExplicitEnvrDataSegRoot()->AddGeometry(Tube(), tube));
    transaction.Commit();
  }
  const UloRef<OYxCollector> collector = part->GetExplicitEnvrDataSegRoot();
  BP3dData data(part->GetPart());
  Pick(data, new EVxEdgeSelection(tube, EdgeAt(tube.GetTarget(), {2, 0, 4}), {}));
  // The second one is never filled and serves as the request without an edge at the end.
  BP3dCEData border(part->GetPart()), none(part->GetPart());
  border.GetBP3dCEData(&data);
  const std::vector<std::wstring> lines = RecordedLines(
      part, [&](KVxPartDoc* document) { return document->ProcessChangeRequest(new OYxBoundaryPatchRequest(&border)); });
  EXPECT_EQ(collector->GetNumAllSurfs(), 2u);
  ASSERT_TRUE(part->Undo());
  EXPECT_EQ(collector->GetNumAllSurfs(), 1u);
  ASSERT_OK(SVxUtil::GetTranscriptMgr()->ReplayLines(lines));
  EXPECT_EQ(collector->GetNumAllSurfs(), 2u);
  EXPECT_EQ(part->ProcessChangeRequest(new OYxBoundaryPatchRequest(&none)).Code(), 0xE04B4FF8);
}

TEST(PatchedGaps, OfAFileWhileItIsRepaired) {
  Part part;
  const SmartPtr<RQxBaseCreateRequest> create = new RQxBaseCreateRequest(Tube(), part->GetPart(), false);
  ASSERT_OK(part->ProcessChangeRequest(create));
  UloRef<QNxImportFileObjectCollector> file;
  {
    UloTransaction transaction(L"Import");
    file = QNx::Make<QNxImportFileObjectCollector>(part->GetPart()->GetFragment(), L"a.step");
    part->GetPart()->MakeBrowserVisible(file, nullptr, nullptr, QNxBrowserUtil::eAfter);
    file->AddChild(create->GetFeature());
    transaction.Commit();
  }
  BP3dData data(part->GetPart());
  Pick(data, Picks::Of(part->GetPart(), EdgeAt(create->GetFeature()->GetOutputBody(), {2, 0, 4})));
  // A new request is made on each call, so the same data can be refused here and accepted once the
  // repair has begun.
  const auto patch = [&] { return part->ProcessChangeRequest(new WVxBP3dRequest(&data)); };
  EXPECT_EQ(patch().Code(), 0xE04B7D3E) << "nothing is repaired";
  ASSERT_OK(part->ProcessChangeRequest(new KVxSurfaceRepairRequest(file, {})));
  const std::vector<std::wstring> lines = RecordedLines(part, [&](KVxPartDoc*) { return patch(); });
  ASSERT_TRUE(part->Undo());
  ASSERT_OK(SVxUtil::GetTranscriptMgr()->ReplayLines(lines));
  EXPECT_EQ(file->GetBaseFeatures().size(), 2u);
  ASSERT_OK(part->ProcessChangeRequest(new KVxEndSurfaceRepairRequest));
  // The patch is a disc of radius 2, so its area is π · 2² = 4π, about 12.566.
  EXPECT_NEAR(MeasuresOf(file->GetBaseFeatures().back()->GetOutputBody()).area, 4 * 3.14159265, 1e-6);
}
