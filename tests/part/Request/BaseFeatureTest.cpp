/*
 * Makes base bodies from transcript lines and checks what they leave in a part. Lines go through
 * the transcript manager's ReplayLines, either on a given document or on a new part that the lines
 * open themselves. The tests compare volume and centre with worked values, look at the feature and
 * its browser entry, and check that a failing line leaves the part unchanged. A body can be given
 * by shape and size or as a text that was recorded earlier.
 */
#include "Request/CombineRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "lh/LHxEntry.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {

// Adds the head and the end of the line, so the inputs must come without them. The result is
// passed on untouched, as some tests want its error code.
HWxResult Replay(KVxPartDoc* document, const std::wstring& inputs) {
  const std::wstring line = L"[{}#1] RQxBaseCreateRequest | " + inputs + L" |;";
  return SVxUtil::GetTranscriptMgr()->ReplayLines({line}, document);
}

// A line that holds the whole body
std::wstring LineOfBody(const ZOxBODY& body) {
  Part part;
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  transcript->StartRecording();
  EXPECT_TRUE(part->ProcessChangeRequest(new RQxBaseCreateRequest(body, part->GetPart(), true)).IsOk());
  transcript->StopRecording();
  const std::wstring line = transcript->RecordedLines().back();
  // Cuts out the input from its key up to the last " |;", which is the form that Replay expects.
  // The part it was recorded in is gone on return, so the text has to carry the whole body.
  const size_t key = line.find(L"Body = String");
  return line.substr(key, line.rfind(L" |;") - key);
}

}  // namespace

TEST(BaseFeature, LinesStartAPartWithBodies) {
  const double pi = 3.14159265358979;
  // A block is centred on its position, a cylinder stands on it: radius 2 and height 3 from z = 1
  // give 4 * pi * 3 and a centre at 1 + 1.5 = 2.5.
  const struct {
    std::wstring inputs;
    double volume;
    WrgPoint3d centre;
  } lines[] = {
      {LR"(Shape = String "Block" | Size = DoubleVect 4 2 1)", 8, {}},
      {LR"(Shape = String "Block" | Size = DoubleVect 1 2 3 | Position = Point3 10,0,-5)", 6, {10, 0, -5}},
      {LR"(Shape = String "Cylinder" | Size = DoubleVect 2 3 | Position = Point3 0,0,1)", 12 * pi, {0, 0, 2.5}},
      {LineOfBody(Block(2, 2, 5)), 20, {}},
  };
  Part part;
  size_t count = 0;
  for (const auto& line : lines) {
    ASSERT_TRUE(Replay(part, line.inputs).IsOk());
    const std::vector<UloRef<QNxBody>> bodies = part->GetPart()->GetSolidBodies();
    // The lines share one part, so a line must add exactly one body and one feature and leave the
    // earlier ones in place.
    ASSERT_EQ(bodies.size(), ++count);
    const zox::Measures measures = MeasuresOf(bodies.back());
    EXPECT_NEAR(measures.volume, line.volume, 1e-6);
    EXPECT_TRUE(measures.centre.isEqualTo(line.centre));

    const std::vector<UloRef<QNxFeature>> features = part->GetPart()->GetAllFeatures();
    ASSERT_EQ(features.size(), count);
    // The feature must own the body it made, and its entry must hang directly under the root of
    // the browser.
    EXPECT_EQ(features.back()->State<QNxBody>(1), bodies.back());
    const UloRef<LHxEntry> entry = part->GetEntryOf(features.back());
    ASSERT_TRUE(entry);
    EXPECT_TRUE(std::ranges::count(entry->Parents(), part->GetBrowserRoot()));
  }
  ExpectStored(part);
}

TEST(BaseFeature, LinesThatMakeNoBodyLeaveNothing) {
  Part part;
  // The codes tell the cases apart: a wrong count of sizes, an unknown shape or points on one
  // line, a size that is zero, negative or too big, a position too far out, a missing size, and a
  // body text that can't be read.
  const struct {
    const wchar_t* inputs;
    uint32_t error;
  } lines[] = {
      {LR"(Shape = String "Block" | Size = DoubleVect 4 2)", 0xE04BF224},
      {LR"(Shape = String "Block" | Size = DoubleVect 4 2 0)", 0xE04BF222},
      {LR"(Shape = String "Cylinder" | Size = DoubleVect -1 2)", 0xE04BF222},
      {LR"(Shape = String "Cylinder" | Size = DoubleVect 1 1e9)", 0xE04BF222},
      {LR"(Shape = String "Block" | Size = DoubleVect 1 1 1 | Position = Point3 1e9,0,0)", 0xE04BF223},
      {LR"(Shape = String "Ball" | Size = DoubleVect 1)", 0xE04BF224},
      {LR"(Shape = String "Polygon" | Size = DoubleVect 0 0 0 1 0 0)", 0xE04BF224},
      {LR"(Shape = String "Polygon" | Size = DoubleVect 0 0 0 1 0 0 2 0 0)", 0xE04BF224},
      {LR"(Shape = String "Cylinder")", 0xE04BF030},
      {LR"(Body = String "0102")", 0xE04BF210},
      {LR"(Body = String "")", 0xE04BF210},
  };
  for (const auto& line : lines) {
    // The same part serves for the whole list, so anything left by one line would show in the
    // next.
    ExpectUndone(part, [&](KVxPartDoc* document) {
      HWxResult result = Replay(document, line.inputs);
      EXPECT_EQ(result.Code(), line.error) << HWxText::ToUtf8(line.inputs);
      return result;
    });
  }
}

TEST(BaseFeature, BodiesCanBeCombined) {
  Part part;
  ASSERT_TRUE(Replay(part, LR"(Shape = String "Block" | Size = DoubleVect 4 4 2)").IsOk());
  ASSERT_TRUE(Replay(part, LR"(Shape = String "Block" | Size = DoubleVect 1 1 9)").IsOk());
  // Takes the bodies from the document it is given, since the helpers decide where it runs. It
  // needs both blocks, so the undone run has to bring them back before the next.
  const RunRequest cut = [](KVxPartDoc* document) {
    const std::vector<UloRef<QNxBody>> bodies = document->GetPart()->GetSolidBodies();
    CombineData data(document->GetPart());
    data.SetBlankBody(bodies[0]);
    data.SetToolBodies({bodies[1]});
    data.SetOperation(CombineData::E_Cut);
    return document->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
  };
  ExpectUndone(part, cut);
  ExpectReplays(part, cut);
  // The tall block goes right through the plate and takes 1 * 1 * 2 out of 32.
  EXPECT_NEAR(MeasuresOf(part->GetPart()->GetSolidBodies()[0]).volume, 30, 1e-6);
  ExpectStored(part);
}

TEST(BaseFeature, ATranscriptBeginsWithANewPart) {
  Part other;  // sees to the applet
  const std::vector<std::wstring> lines = {
      L"Set ActiveDocument = [application] NewPart |; 0",
      LR"([{}#1] RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 4 2 |; 10)",
      LR"([{}#1] RQxBaseCreateRequest | Shape = String "Cylinder" | Size = DoubleVect 1 9 | Position = Point3 0,0,-4 |; 20)",
      L"[{}#1] Create Combine | Blank Body = UloRef 11.3 | Tool Bodies = UloRefVect 21.3 | Operation = Int 2 | Keep "
      L"Tool Bodies = Bool false |; 30"};
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // No document is passed: the first line opens the part that the others work on.
  const HWxResult replayed = transcript->ReplayLines(lines);
  ASSERT_TRUE(replayed.IsOk()) << transcript->FailedLine() << replayed.Source() << replayed.Line();
  auto* made = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->GetActiveDocument());
  ASSERT_TRUE(made && made != other);
  // The cylinder reaches from z = -4 to 5 and the block from -1 to 1, so a hole of pi * 1 * 2 is
  // cut from 4 * 4 * 2.
  EXPECT_NEAR(MeasuresOf(made->GetPart()->GetStoredSolidBody()).volume, 32 - 2 * 3.14159265358979, 1e-6);
  // The replay made this document and no Part object holds it, so it is closed by hand.
  made->SetQuiet(true);
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(made));
}

TEST(BaseFeature, TheLinesBehindANewPartAreItsOwn) {
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // Recording starts before the part is made, so that the lines include its creation.
  transcript->StartRecording();
  Part recorded;
  ASSERT_TRUE(recorded->ProcessChangeRequest(RQxBaseCreateRequest::Block(recorded->GetPart(), 4, 4, 2)).IsOk());
  transcript->StopRecording();
  const std::vector<std::wstring> lines = transcript->RecordedLines();
  recorded.Save();
  Part atHand;
  // It was made of nothing, so it is again.
  GZxDocTemplate* parts = documents.Templates().front().get();
  // New parts would now start from the recorded file, which has a block already. With the replayed
  // block that would make two features, but one is expected.
  documents.SetDefaultTemplatePath(parts, recorded.File());
  const HWxResult replayed = transcript->ReplayLines(lines, atHand);
  // The path is reset before the checks, so a failed one can't leave the template to later tests.
  documents.SetDefaultTemplatePath(parts, {});
  EXPECT_TRUE(replayed.IsOk()) << transcript->FailedLine() << replayed.Source() << replayed.Line();
  auto* made = dynamic_cast<KVxPartDoc*>(documents.GetActiveDocument());
  ASSERT_TRUE(made && made != atHand && made != recorded);
  EXPECT_EQ(made->GetPart()->GetAllFeatures().size(), 1u);
  EXPECT_EQ(recorded->GetPart()->GetAllFeatures().size(), 1u);
  // The part at hand was passed to the replay, but the lines open their own, so it must stay
  // empty.
  EXPECT_TRUE(atHand->GetPart()->GetAllFeatures().empty());
  made->SetQuiet(true);
  EXPECT_TRUE(documents.CloseDocument(made));
}
