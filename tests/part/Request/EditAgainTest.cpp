/*
 * Checks that editing a feature again with unchanged inputs leaves the shapes alone, even after a
 * later combine has used up the body it worked on. Each kind of part is replayed twice, its solids
 * are cut from or joined to a new block, and then the features with a dialog are edited one after
 * the other.
 */
#include "support/EditAgain.h"

#include "Request/CombineRequest.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// Has all solids go into a new block.
HWxResult UseUp(KVxPartDoc* document, const SmartPtr<GZxChangeRequest>& block, int operation) {
  // The solids must be listed before the block is made, or the block would be among its own tools.
  std::vector<UloRef<QNxBody>> solids = document->GetPart()->GetBodies();
  std::erase_if(solids, [](const auto& body) { return body->IsNull() || !body->Present()->IsSolid(); });
  HWX_TRY(document->ProcessChangeRequest(block));
  CombineData data(document->GetPart());
  // The block was added just now, so it is taken to be the last body of the part.
  data.SetBlankBody(document->GetPart()->GetBodies().back());
  data.SetToolBodies(solids);
  data.SetOperation(operation);
  return document->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
}

// What MadeKinds has only with plain faces
const MadeKind kMore[] = {
    {"ShellOpenAtARoundedEdge",
     {L"RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 4 2 |; 10"},
     {L"Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @2,0,1 | Radius0 = String \"5 mm\" |; 11",
      L"Create Shell | Thickness = String \"2 mm\" | Type = Int 0 | Blank bodies = UloRefVect 11.3 | RemovedFaces = "
      L"ENTITYVect @0,0,1 @1.8535533906,0,0.8535533906 | OverrideFaceCounts = IntVect  | OverrideFaces = ENTITYVect  "
      L"|; 12"}},
};
}  // namespace

// Then no dialog finds in its body any more what was picked there.
TEST(EditAgain, ChangesNothingOnceTheBodiesHaveGoneIntoAnother) {
  std::vector<MadeKind> kinds = MadeKinds();
  kinds.insert(kinds.end(), std::begin(kMore), std::end(kMore));
  for (const MadeKind& kind : kinds) {
    SCOPED_TRACE(kind.name);
    for (const bool isCut : {false, true}) {
      SCOPED_TRACE(isCut ? "cut from a block around it" : "joined to a block far away");
      Part part;
      std::vector<std::wstring> lines = kind.All();
      ASSERT_OK(Replay(part, lines));
      // Taken before the combine, so that neither the block nor the combine itself is edited
      // again.
      const std::vector<UloRef<QNxFeature>> features = part->GetPart()->GetAllFeatures();
      ASSERT_OK(UseUp(part,
                      isCut ? RQxBaseCreateRequest::Block(part->GetPart(), 50, 50, 50)
                            : RQxBaseCreateRequest::Block(part->GetPart(), 1, 1, 1, {99, 0, 0}),
                      isCut ? CombineData::E_Cut : CombineData::E_Join));
      // The shapes are compared with those after the combine, not with those of the replayed part.
      // The comparison follows every single edit, so the trace names the feature that changed
      // something.
      const auto before = ShapesOf(part);
      for (const UloRef<QNxFeature>& feature : features) {
        if (!HasDialog(feature)) continue;
        SCOPED_TRACE(feature->GetBrowserLabel().c_str());
        EXPECT_OK(EditAgain(part, feature));
        EXPECT_EQ(ShapesOf(part), before);
      }
    }
  }
}
