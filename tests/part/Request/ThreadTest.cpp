/*
 * Tests threads on cylindrical faces: the table of sizes, the span a thread covers, what is
 * refused, and how a thread is read, edited, stored and repeated. A test either replays text lines
 * that make a pin and thread it, or fills a ThreadData and hands it to a create or edit request. A
 * query request fills such an object from an existing feature, so an edit runs as query, change,
 * edit request. The outcome is mostly read from a mark on the face, which holds the designation,
 * both ends along the axis and the signed pitch, in centimetres.
 */
#include "Request/Thread/ThreadRequest.h"

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "support/RandomSteps.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/YLxThreadDataUtil.h"

namespace {
using Lines = std::vector<std::wstring>;

// A pin of radius 0.5 and height 3 that stands in the origin.
const Lines kPin = {
    LR"(RQxCircByCtrReq | Center = DoubleVect 0 0 | Radius = Double 0.5 |; 10)", L"NFxProfileCreateReq |; 11",
    LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "tall = 3 cm" | Operation = Int 1 |; 12)"};
const std::wstring kWhole = LR"(Full Length = Bool true | Length = String "1 cm" | Offset = String "0 cm")";
const std::wstring kBolt =
    LR"( | ThreadInfo Type = Bool true | Thread Designation = String "M10x1.25" | Thread Class = String "6g")";

// Makes the pin and threads it in one replay. The numbers at the ends of the lines run on: what
// the line ending in 11 makes is called 12.1 in the next one. By the same rule 13.1 is the
// extrusion and 14.1 the thread.
HWxResult Thread(KVxPartDoc* document, const std::wstring& inputs, const std::wstring& face = L"@0.5,0,1.4") {
  Lines lines = kPin;
  lines.push_back(L"Create Thread | Faces = ENTITYVect " + face + L" | Display in Model = Bool true | " + inputs +
                  kBolt + L" |; 13");
  return Replay(document, lines);
}

// From where to where the pin is threaded.
void ExpectThreaded(KVxPartDoc* document, double from, double to, double x = 0) {
  // The face is looked up at height 1.4, so the pin must be taller than that. A pin that stands
  // elsewhere is found through x.
  const ZOxFACE face = FaceAt(document->GetPart()->GetBodies().front(), {x + 0.5, 0, 1.4});
  const zox::MarkValue* mark = zox::get_mark(face, zox::Mark::Name, XTxThreadInfo::kMark);
  ASSERT_TRUE(mark);
  EXPECT_EQ(mark->text, L"M10x1.25");
  // The surface begins at the foot of the pin, its axis may point up or down.
  const auto [low, high] = std::minmax({std::abs(mark->numbers[0]), std::abs(mark->numbers[1])});
  // With an axis pointing down the ends may come as 0 and -3, hence the absolute values and the
  // sorting. The list form of minmax returns copies, so both names stay valid.
  EXPECT_NEAR(low, from, 1e-9);
  EXPECT_NEAR(high, to, 1e-9);
  EXPECT_NEAR(mark->numbers[2], 0.125, 1e-9);
}

// If several entries match, the first in the order of the table wins; null means that there is
// none. The result points to the entry itself, which lets a test compare addresses.
const XTxThreadInfo* Entry(const std::wstring& designation, bool internal = false) {
  for (const XTxThreadInfo& entry : YLxThreadDataUtil::GetThreadData()) {
    if (entry.designation == designation && entry.isInternal() == internal) return &entry;
  }
  return nullptr;
}
}  // namespace

TEST(ThreadTable, HasTheSizesOfTheStandard) {
  const struct {
    const wchar_t* designation;
    double coreOfNut;  // as the standard has it, in millimetres
  } cases[] = {{L"M3x0.5", 2.459},   {L"M10x1.5", 8.376}, {L"M10x1.25", 8.647}, {L"M12x1.25", 10.647},
               {L"M20x2.5", 17.294}, {L"M36x3", 32.752},  {L"M64x6", 57.505}};
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.designation));
    const XTxThreadInfo* entry = Entry(test.designation, true);
    ASSERT_TRUE(entry);
    // A copy is changed, since the entry belongs to the table that other tests read too.
    XTxThreadInfo thread = *entry;
    thread.Set(XTxThreadInfo::kPostVintorRadialDepth, true);
    EXPECT_NEAR(10 * (thread.diameter - 2 * thread.calculateRadialDepth()), test.coreOfNut, 1e-3);
  }
}

TEST(ThreadTable, OffersWhatFitsAndFindsTheSameThread) {
  ThreadData data{UloRef<QNxPart>()};
  for (const bool internal : {false, true}) {
    data.SetInternal(internal);
    for (const XTxThreadInfo* entry : data.GetSpreadSheetData()) EXPECT_EQ(entry->isInternal(), internal);
  }
  XTxThreadInfo thread = *Entry(L"M2.5x0.45", true);
  // A comma for the decimal point and blanks around the designation don't prevent the match. The
  // class counts, however: with 6h in place of the entry's own, nothing is found.
  thread.size = L"2,5";
  thread.designation = L" M2.5x0.45 ";
  EXPECT_EQ(data.findEquivalentThreadInfo(thread), Entry(L"M2.5x0.45", true));
  thread.threadClass = L"6h";
  EXPECT_EQ(data.findEquivalentThreadInfo(thread), nullptr);
  data.SetThreadInfoNotInSpreadSheet(thread);
  data.SetEditingFeature(true);
  EXPECT_EQ(data.findEquivalentThreadInfo(thread), data.GetThreadInfoNotInSpreadSheet());
}

// A thread starts at the given edge, skips the offset, then runs for its length into the pin. From
// the top at 3 with an offset of 0.5 and a length of 3 / 2 = 1.5 it covers 2.5 down to 1.
TEST(Thread, CoversWhatItsInputsSay) {
  const std::wstring top = LR"(Full Length = Bool false | Reference Edges = ENTITYVect @0.5,0,3 | )";
  const struct {
    std::wstring inputs;
    double from, to;
    uint32_t error;
  } cases[] = {
      {kWhole + L" | Flip = Bool false", 0, 3, 0},
      {top + LR"(Length = String "1 cm" | Offset = String "0 cm" | Flip = Bool false)", 2, 3, 0},
      {top + LR"(Length = String "tall / 2" | Offset = String "5 mm" | Flip = Bool false)", 1, 2.5, 0},
      {top + LR"(Length = String "9 cm" | Offset = String "2 cm" | Flip = Bool false)", 0, 1, 0},
      {top + LR"(Length = String "1 cm" | Offset = String "0 cm" | Flip = Bool true)", 0, 0, 0xE04B6347},
      {top + LR"(Length = String "1 cm" | Offset = String "3 cm" | Flip = Bool false)", 0, 0, 0xE04B6347},
      {top + LR"(Length = String "rubbish" | Offset = String "0 cm" | Flip = Bool false)", 0, 0, 0xE04B6347},
  };
  // With an offset of 2 and a length of 9 the end would be at 1 - 9 = -8, so it is cut off at the
  // foot. An offset of 3 leaves nothing to thread, and neither does the flip, which sends the
  // thread up from the top edge, out of the pin.
  for (const auto& test : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(test.inputs));
    Part part;
    if (test.error) {
      EXPECT_EQ(Thread(part, test.inputs).Code(), test.error);
      EXPECT_EQ(part->GetPart()->GetAllFeatures().size(), 1u);
      continue;
    }
    ASSERT_OK(Thread(part, test.inputs));
    ExpectThreaded(part, test.from, test.to);
    ExpectStored(part);
  }
  Part part;
  EXPECT_EQ(Thread(part, kWhole + L" | Flip = Bool false", L"@0,0,3").Code(), 0xE04B6347u);  // a flat face
}

// Several gaps share the code 0xE04B6347, so the data is completed step by step: at each of these
// calls one thing is missing, which shows what the refusal is about. Data without a part and a
// query without a feature have codes of their own.
TEST(Thread, RefusesWhatIsIncomplete) {
  Part part;
  ASSERT_OK(Replay(part, kPin));
  const auto create = [&](ThreadData* data) {
    return part->ProcessChangeRequest(new RQxThreadCreateRequest(data)).Code();
  };
  EXPECT_EQ(create(nullptr), 0xE04B6347u);
  ThreadData nowhere{UloRef<QNxPart>()}, data(part->GetPart());
  EXPECT_EQ(create(&nowhere), 0xE04B6348u);
  data.AddFace(FaceAt(part->GetPart()->GetBodies().front(), {0.5, 0, 1.4}));
  EXPECT_EQ(create(&data), 0xE04B6347u) << "no thread";
  data.SetThreadInfo(Entry(L"M10x1.5"));
  data.SetFullLength(false);
  EXPECT_EQ(create(&data), 0xE04B6347u) << "no edge to start from";
  data.SetFullLength(true);
  EXPECT_EQ(create(&data), 0u);
  EXPECT_EQ(part->ProcessNoTxnRequest(new RQxThreadQueryRequest(nullptr, &data)).Code(), 0xE04B6349u);
}

// Each line is sound but for one thing: no face, a partial length without an edge, a pitch that is
// no number, or a designation that isn't in the table.
TEST(Thread, RefusesLinesThatSayNothingSound) {
  const std::wstring pin = L"Create Thread | Display in Model = Bool true | Flip = Bool false | ",
                     face = L"@0.5,0,1.4 | ";
  const std::wstring part = LR"(Full Length = Bool false | Length = String "1 cm" | Offset = String "0 cm" | )";
  ExpectRefused(
      kPin,
      {
          {pin + L"Faces = ENTITYVect  | " + kWhole + kBolt + L" |; 13", 0xE04B6347},
          {pin + L"Faces = ENTITYVect " + face + part + L"Reference Edges = ENTITYVect " + kBolt + L" |; 13",
           0xE04B6347},
          {pin + L"Faces = ENTITYVect " + face + kWhole + kBolt + L" | Thread Pitch = Double nan |; 13", 0xE04BF03C},
          {pin + L"Faces = ENTITYVect " + face + kWhole +
               LR"( | ThreadInfo Type = Bool true | Thread Designation = String "M?" | )"
               LR"(Thread Class = String "6g" |; 13)",
           0xE04B6347},
      });
}

TEST(Thread, FollowsThePart) {
  Part part;
  ASSERT_OK(Thread(part, kWhole + L" | Flip = Bool false"));
  ASSERT_OK(Edit(part, L"tall", L"40 mm"));
  ExpectThreaded(part, 0, 4);
}

TEST(Thread, IsSickWhereTheFaceEndsBeforeIt) {
  Part part;
  ASSERT_OK(
      Thread(part,
             LR"(Full Length = Bool false | Reference Edges = ENTITYVect @0.5,0,3 | Length = String "long = 1 cm" | )"
             LR"(Offset = String "past = 1 cm" | Flip = Bool false)"));
  const UloRef<QNxFeature> thread = part->GetPart()->GetAllFeatures().back();
  ExpectThreaded(part, 1, 2);
  const auto edit = [&](const wchar_t* name, const wchar_t* text) {
    return Edit(part, name, text).IsOk() && thread->IsHealthy();
  };
  EXPECT_TRUE(edit(L"tall", L"16 mm"));
  ExpectThreaded(part, 0, 0.6);
  EXPECT_FALSE(edit(L"tall", L"10 mm"));
  // A smaller offset is enough to have a healthy thread again. At the last height it starts at 2 -
  // 0.4 = 1.6 and ends at 1.6 - 0.1 = 1.5.
  EXPECT_TRUE(edit(L"past", L"4 mm"));
  EXPECT_TRUE(edit(L"long", L"1 mm"));
  EXPECT_TRUE(edit(L"tall", L"20 mm"));
  ExpectThreaded(part, 1.5, 1.6);
}

TEST(Thread, IsReadEditedAndReplayed) {
  Part part;
  ExpectReplays(part, [](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(model, 0.5, 3)));
    const UloRef<QNxBody> pin = model->GetBodies().front();
    ThreadData data(model);
    for (int twice = 0; twice < 2; ++twice) data.AddFace(FaceAt(pin, {0.5, 0, 1.4}));
    EXPECT_EQ(data.GetFaceSelSet()->Count(), 1u);
    data.SetThreadInfo(Entry(L"M10x1.5"));
    SmartPtr<RQxThreadCreateRequest> create = new RQxThreadCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    const UloRef<QNxFeature> thread = create->GetFeature();
    // The length isn't used while the whole face is threaded, so its parameter is internal. The
    // edit to a partial length makes it an ordinary one.
    EXPECT_TRUE(thread->State<QNxReal>(QNxThreadState::kLength)->IsInternalParameter());

    ThreadData read(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxThreadQueryRequest(thread, &read)));
    EXPECT_TRUE(read.GetIsFullLength());
    EXPECT_FALSE(read.PreVintorThread());
    EXPECT_EQ(*read.GetThreadInfo(), *data.GetThreadInfo());
    read.SetFullLength(false);
    // A thread has one starting edge, and a later choice replaces the earlier. The top edge comes
    // last, which is why the direction points down.
    for (const double height : {0.0, 3.0}) read.AddEdge(EdgeAt(pin, {0.5, 0, height}));
    EXPECT_EQ(read.GetEdgeSelSet()->Count(), 1u);
    EXPECT_EQ(read.GetDirectionToThread(), -WrgVector3d::kZAxis);
    // The number is taken in millimetres and its sign doesn't matter: -20 gives a length of 2 cm,
    // from 3 down to 1.
    read.SetThreadDepthValue(-20.0);
    read.SetThreadInfo(Entry(L"M10x1.25"));
    HWX_TRY(document->ProcessChangeRequest(new RQxThreadEditRequest(&read)));
    EXPECT_FALSE(thread->State<QNxReal>(QNxThreadState::kLength)->IsInternalParameter());
    ThreadData again(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxThreadQueryRequest(thread, &again)));
    EXPECT_EQ(again.GetDirectionToThread(), -WrgVector3d::kZAxis);
    return {};
  });
  ExpectThreaded(part, 1, 3);
  ASSERT_TRUE(part->Undo());
  EXPECT_FALSE(part->GetPart()->GetAllFeatures().back()->IsSick());
}

// The table has a header row and the members Short and Long. An edit in the scope of Short adds a
// column for what changed, with the new designation for Short and the old one for Long, which
// stays an M10x1.25.
TEST(Thread, AnEditWritesItsKindIntoTheTableOfAPartFamily) {
  Part part;
  ASSERT_OK(Thread(part, kWhole + L" | Flip = Bool false"));
  const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(part->GetRVSegment()));
  for (const wchar_t* row : {L"Member", L"Short", L"Long"}) table->AppendRow({row});
  table->SetDefaultRow(1);
  QNx::Make<QNxDeselTableNode>(part->GetPart()->GetFragment(), nullptr, QNxDeselTableNode::kTable)->SetTable(table);

  const UloRef<QNxFeature> thread = part->GetPart()->GetAllFeatures().back();
  ThreadData data(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxThreadQueryRequest(thread, &data)));
  data.SetThreadInfo(Entry(L"M10x1"));
  // The scope isn't held by the part, so it is set back right after the edit. The edit is checked
  // with EXPECT, since the early return of an ASSERT would leave the scope set for later tests.
  YLxPartDeselUtil::SetEditScope(1, false);
  EXPECT_OK(part->ProcessChangeRequest(new RQxThreadEditRequest(&data)));
  YLxPartDeselUtil::SetEditScope(0, false);
  ASSERT_EQ(table->GetColumnCount(), 2u);  // of all that the table could hold only this has changed
  EXPECT_EQ(table->GetField(0, 1), thread->GetName() + L":Designation");
  EXPECT_EQ(table->GetField(1, 1), L"M10x1");
  EXPECT_EQ(table->GetField(2, 1), L"M10x1.25");
}

// The build that wrote a line decides how its depth is counted. The two numbers stand on either
// side of the limit: lines from 150112000 get the flag, those from 150111999 don't.
TEST(Thread, LinesOfOldProgramsCountTheDepthDifferently) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  for (const std::uint32_t build : {150111999u, 150112000u}) {
    Part part;
    transcript->SetReplayTranscriptBuildNumber(build);
    EXPECT_OK(Thread(part, kWhole + L" | Flip = Bool false"));
    transcript->SetReplayTranscriptBuildNumber(GZxTranscriptMgr::kBuildNumber);
    const auto attribute = part->GetPart()->GetAllFeatures().back()->FindAttribute<QNxThreadAttribute>();
    ASSERT_TRUE(attribute);
    EXPECT_EQ(attribute->GetThreadInfo().Has(XTxThreadInfo::kPostVintorRadialDepth), build == 150112000);
  }
}

// A lookup by name alone would find the twin of the face in this part and thread that. The refusal
// shows that it matters where the face comes from.
TEST(Thread, IsNotLaidOnAFaceOfAnotherPart) {
  Part part, other;
  for (KVxPartDoc* document : {part.Get(), other.Get()}) {
    ASSERT_OK(document->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(document->GetPart(), 0.5, 3)));
  }
  ThreadData data(part->GetPart());  // both parts have a face of that name
  data.AddFace(FaceAt(other->GetPart()->GetBodies().front(), {0.5, 0, 1.4}));
  data.SetThreadInfo(Entry(L"M10x1.5"));
  EXPECT_EQ(part->ProcessChangeRequest(new RQxThreadCreateRequest(&data)).Code(), 0xE04B6347u);
}

// The starting edge is set in both runs, yet the line names it just for a partial thread. Length
// and offset are written in both, although nothing has set them.
TEST(Thread, ItsLineLeavesOutWhatAWholeFaceDoesWithout) {
  const auto keys = [&](bool isWhole) {
    Part part;
    EXPECT_OK(Replay(part, kPin));
    const ZOxBODY pin = part->GetPart()->GetBodies().front()->GetModelerBody();
    ThreadData data(part->GetPart());
    data.AddFace(FaceAt(pin, {0.5, 0, 1.4}));
    data.SetThreadInfo(Entry(L"M10x1.5"));
    data.SetFullLength(isWhole);
    data.AddEdge(EdgeAt(pin, {0.5, 0, 3}));
    const std::wstring line = RecordedLines(part, [&](KVxPartDoc* document) {
                                return document->ProcessChangeRequest(new RQxThreadCreateRequest(&data));
                              }).back();
    EXPECT_NE(line.find(L"Length = String \"1.00\" | Offset = String \"0.00\""), line.npos) << HWxText::ToUtf8(line);
    return KeysOf(line);
  };
  // The beginning of the line is compared in order and its last key by itself. The keys between
  // them are left open, but there must be at least one.
  Lines expected{L"Create Thread", L"Faces",  L"Full Length", L"Display in Model",
                 L"Length",        L"Offset", L"Flip",        L"ThreadInfo Type"};
  const auto expect = [&](const Lines& found) {
    ASSERT_GT(found.size(), expected.size() + 1);
    EXPECT_EQ(Lines(found.begin(), found.begin() + static_cast<std::ptrdiff_t>(expected.size())), expected);
    EXPECT_EQ(found.back(), L"Blank Body");
  };
  expect(keys(true));
  expected.insert(expected.begin() + 6, L"Reference Edges");
  expect(keys(false));
}

// A left-handed thread has a negative pitch on the face, -0.15 for M10x1.5. The hand is chosen
// before the table entry, and the right-handed entry must not overwrite it.
TEST(Thread, StaysLeftHanded) {
  Part part;
  const auto pitch = [](KVxPartDoc* document) {
    const ZOxFACE face = FaceAt(document->GetPart()->GetBodies().front(), {0.5, 0, 1.4});
    return zox::get_mark(face, zox::Mark::Name, XTxThreadInfo::kMark)->numbers[2];
  };
  ExpectReplays(part, [&](KVxPartDoc* document) -> HWxResult {
    const UloRef<QNxPart> model = document->GetPart();
    HWX_TRY(document->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(model, 0.5, 3)));
    ThreadData data(model);
    data.AddFace(FaceAt(model->GetBodies().front(), {0.5, 0, 1.4}));
    data.SetThreadHandedness(false);
    data.SetThreadInfo(Entry(L"M10x1.5"));  // the table has right-handed threads
    const SmartPtr<RQxThreadCreateRequest> create = new RQxThreadCreateRequest(&data);
    HWX_TRY(document->ProcessChangeRequest(create));
    EXPECT_NEAR(pitch(document), -0.15, 1e-9);
    ThreadData read(model);
    HWX_TRY(document->ProcessNoTxnRequest(new RQxThreadQueryRequest(create->GetFeature(), &read)));
    EXPECT_FALSE(read.GetIsRightHanded());
    read.SetThreadHandedness(true);
    HWX_TRY(document->ProcessChangeRequest(new RQxThreadEditRequest(&read)));
    EXPECT_NEAR(pitch(document), 0.15, 1e-9);
    read.SetThreadHandedness(false);
    read.SetThreadInfo(Entry(L"M10x1"));
    return document->ProcessChangeRequest(new RQxThreadEditRequest(&read));
  });
  EXPECT_NEAR(pitch(part), -0.1, 1e-9);
}

// A thread lies on one body, that of its first face: the others can't be found there.
TEST(Thread, IsNotLaidOnFacesOfTwoBodies) {
  // Both faces would do on their own. The request is refused as a whole, and the first pin isn't
  // threaded alone.
  Part part;
  for (const double x : {0.0, 5.0}) {
    ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(part->GetPart(), 0.5, 3, {x, 0, 0})));
  }
  ThreadData data(part->GetPart());
  data.SetThreadInfo(Entry(L"M10x1.5"));
  const std::vector<UloRef<QNxBody>> pins = part->GetPart()->GetBodies();
  data.AddFace(FaceAt(pins[0], {0.5, 0, 1.4}));
  data.AddFace(FaceAt(pins[1], {5.5, 0, 1.4}));
  ExpectUndone(part, [&](KVxPartDoc* document) {
    const HWxResult result = document->ProcessChangeRequest(new RQxThreadCreateRequest(&data));
    EXPECT_EQ(result.Code(), 0xE04B6347u);
    return result;
  });
}

// A thread over whole faces may lack its length and offset. The dialog then shows its own, and an edit makes them.
TEST(Thread, AnEditMakesTheParametersThatItLacks) {
  Part part;
  ASSERT_OK(
      Thread(part, LR"(Full Length = Bool true | Length = String "?" | Offset = String "?" | Flip = Bool false)"));
  const UloRef<QNxFeature> thread = part->GetPart()->GetAllFeatures().back();
  EXPECT_FALSE(thread->State<QNxReal>(QNxThreadState::kLength));
  ExpectStored(part);
  const UloRef<QNxFeature> stored = part->GetPart()->GetAllFeatures().back();
  ThreadData read(part->GetPart());
  ASSERT_OK(part->ProcessNoTxnRequest(new RQxThreadQueryRequest(stored, &read)));
  // The parameter is missing, so 1.00 is the default of the data and not a value of the model.
  EXPECT_EQ(read.GetThreadDepthValue(), L"1.00");
  read.SetFullLength(false);
  read.AddEdge(EdgeAt(part->GetPart()->GetBodies().front(), {0.5, 0, 3}));
  read.SetThreadDepthValue(L"2 cm");
  ASSERT_OK(part->ProcessChangeRequest(new RQxThreadEditRequest(&read)));
  EXPECT_TRUE(stored->State<QNxReal>(QNxThreadState::kLength));
  ExpectThreaded(part, 1, 3);
}

TEST(Thread, LinesNameItsParametersByNumber) {
  Part part;
  ASSERT_OK(Thread(part, kWhole + L" | Flip = Bool false"));
  const UloRef<QNxFeature> thread = part->GetPart()->GetAllFeatures().back();
  for (const auto& [position, number] :
       {std::pair(QNxThreadState::kLength, L".6 "), {QNxThreadState::kOffset, L".7 "}}) {
    std::wstring text;
    ASSERT_OK(SVxUtil::GetTranscriptMgr()->PutUloRef(text, L"Depth", thread->GetStates()[position]));
    // The blank is added so that the number is also found at the end of the text, and .6 isn't
    // mistaken for .60.
    EXPECT_NE((text + L' ').find(number), text.npos) << HWxText::ToUtf8(text);
  }
}

// Each end of a stud has its own.
TEST(Thread, StaysWhereAnotherOneIsLaid) {
  // The first thread covers 2 to 3 and the second 0 to 1, so they share the face without meeting.
  // The third would start at the foot, where M10x1 lies already.
  Part part;
  ASSERT_OK(Replay(part, kPin));
  const UloRef<QNxBody> pin = part->GetPart()->GetBodies().front();
  const auto lay = [&](const wchar_t* designation, double height) {
    ThreadData data(part->GetPart());
    data.AddFace(FaceAt(pin, {0.5, 0, 1.4}));
    data.SetThreadInfo(Entry(designation));
    data.SetFullLength(false);
    data.AddEdge(EdgeAt(pin, {0.5, 0, height}));
    data.SetThreadDepthValue(L"1 cm");
    return part->ProcessChangeRequest(new RQxThreadCreateRequest(&data));
  };
  ASSERT_OK(lay(L"M10x1.5", 3));
  ASSERT_OK(lay(L"M10x1", 0));
  EXPECT_FALSE(lay(L"M10x1.25", 0).IsOk());  // there is one already
  const ZOxFACE face = FaceAt(pin, {0.5, 0, 1.4});
  // Each thread has a mark of its own: the first under the plain name, the second with a 2 added.
  // The refused one has changed neither.
  EXPECT_EQ(zox::get_mark(face, zox::Mark::Name, XTxThreadInfo::kMark)->text, L"M10x1.5");
  EXPECT_EQ(zox::get_mark(face, zox::Mark::Name, XTxThreadInfo::kMark + std::wstring(L"2"))->text, L"M10x1");
}

// The pin has a diameter of 10 mm, so M64 is too wide and M3 too narrow. M10x1.5 has the right
// size but is a thread for holes.
TEST(Thread, FitsItsFace) {
  for (const auto& [name, isInternal] : {std::pair(L"M64x6", false), {L"M3x0.5", false}, {L"M10x1.5", true}}) {
    Part part;
    ASSERT_OK(Replay(part, kPin));
    ThreadData data(part->GetPart());
    data.AddFace(FaceAt(part->GetPart()->GetBodies().front(), {0.5, 0, 1.4}));
    data.SetThreadInfo(Entry(name, isInternal));
    EXPECT_FALSE(part->ProcessChangeRequest(new RQxThreadCreateRequest(&data)).IsOk()) << isInternal;
  }
}

namespace {
struct RandomThread : RandomSteps {
  using RandomSteps::RandomSteps;

  void Thread() {
    ThreadData data(part_->GetPart());
    Choose(data);
    Do(new RQxThreadCreateRequest(&data));
  }

  void EditThread() {
    ThreadData data(part_->GetPart());
    // Without a thread in the part the data stays unread, and the edit is tried all the same. The
    // result of the query is dropped, as Choose sets new inputs anyway.
    const UloRef<QNxFeature> feature = AnyFeature(QNxThread::g_guid);
    if (feature) (void)part_->ProcessQueryRequest(new RQxThreadQueryRequest(feature, &data));
    Choose(data);
    Do(new RQxThreadEditRequest(&data));
  }

 private:
  static double WidthOf(const ZOxFACE& face) {
    const BBox box = face ? zox::get_entity_box(face) : BBox();
    return box.IsEmpty() ? 0 : box.Max().x - box.Min().x;
  }
  // Few threads fit a given face.
  const XTxThreadInfo* AnyFitting(double diameter) {
    std::vector<const XTxThreadInfo*> fitting;
    for (const XTxThreadInfo& thread : YLxThreadDataUtil::GetThreadData()) {
      // An entry fits if the diameters differ by less than half a pitch. For 1.0, M10x1.5 passes
      // with 0 < 0.075, and M12x1.25 fails with 0.2 > 0.0625.
      if (std::abs(thread.diameter - diameter) < thread.pitch / 2) fitting.push_back(&thread);
    }
    // If nothing fits, one of the first 50 entries is taken, so the table must have that many.
    return fitting.empty() ? &YLxThreadDataUtil::GetThreadData()[Below(50)] : Any(fitting);
  }

  void Choose(ThreadData& data) {
    const UloRef<QNxBody> body = AnyBody();
    std::vector<ZOxFACE> round = zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY());
    std::erase_if(round, [](const ZOxFACE& face) { return !zox::is_CylindricalFace(face); });
    // Clears what a query has read; otherwise the new face would join the old ones.
    data.RemoveSelectionSets();
    const ZOxFACE face = Any(round);
    if (face) data.AddFace(face);
    data.SetFullLength(Below(2));
    // The edges come from the first cylindrical face, whichever was chosen above. As one starting
    // edge is kept, the last of them stays.
    for (const ZOxEDGE& edge : zox::get_all_edges(round.empty() ? ZOxFACE() : round.front())) data.AddEdge(edge);
    data.SetThreadDepthValue(std::to_wstring(1 + Below(4)) + L" cm");
    data.SetThreadInfo(AnyFitting(WidthOf(face)));
  }
};
const RandomStep kRandom[] = {{"thread", 2, &RandomThread::Thread}, {"edit thread", 1, &RandomThread::EditThread}};
}  // namespace

// The pattern takes the extrusion, 13.1, and its thread, 14.1, together. The pins stand 2 cm
// apart, at 0, 2 and 4, each threaded over its whole height.
TEST(Thread, IsRepeatedWithWhatHasIt) {
  Part part;
  ASSERT_OK(Thread(part, kWhole + L" | Flip = Bool false"));
  ASSERT_OK(
      ReplayNext(LR"(Create Rectangular Pattern | Features = UloRefVect 13.1 14.1 | Origin Direction = String )"
                 LR"("X Axis" | Count = String "3" | Spacing = String "2 cm" |; 20)"));
  for (const double x : {0., 2., 4.}) ExpectThreaded(part, 0, 3, x);
}

// Here the pin is repeated first and the thread in a pattern of its own. The order matters: the
// copies of the thread need the pins at 2 and 4 to lie on.
TEST(Thread, IsRepeatedWhereItsFaceHasCopies) {
  Part part;
  ASSERT_OK(Thread(part, kWhole + L" | Flip = Bool false"));
  for (const wchar_t* feature : {L"13.1", L"14.1"}) {
    ASSERT_OK(
        ReplayNext(L"Create Rectangular Pattern | Features = UloRefVect " + std::wstring(feature) +
                   L" | Origin Direction = String \"X Axis\" | Count = String \"3\" | Spacing = String \"2 cm\" |; " +
                   (feature[1] == L'3' ? L"20" : L"30")));
  }
  for (const double x : {0., 2., 4.}) ExpectThreaded(part, 0, 3, x);
}
