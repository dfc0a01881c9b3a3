/*
 * Checks that a feature leaves no trace in a part once it is suppressed or deleted, and that lines
 * which edit a feature neither change what they don't mention nor pass over what they do. Lines
 * are replayed in order, and a snapshot taken before each one is compared with the part after the
 * new feature was switched off or deleted. The same check runs on the made kinds and on the
 * example transcripts. ReplayLine is given no part, so a new part is first handed over through
 * ReplayLines.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <optional>
#include <set>
#include <sstream>

#include "Request/Delete/DeleteRequest.h"
#include "Request/SuppressReq.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "gz/transcript/GZxTranscriptText.h"
#include "hwx/HWxText.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "support/Bodies.h"
#include "support/EditAgain.h"
#include "support/Examples.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "support/RecordedLine.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "yl/browser/YLxDesignViewUtil.h"

namespace {
using Lines = std::vector<std::wstring>;

// The bodies of a part; those that are shown only, if need be.
std::string Bodies(KVxPartDoc* document, bool shownOnly = false) {
  // Two of these texts are compared as they are, so the order of the bodies counts too. Rounding
  // to six decimals keeps noise from a new computation out: 59.99999996 and 60 both give 60. The
  // stream then prints six significant digits, so 1234.5678 is shown as 1234.57.
  std::ostringstream shown;
  for (const UloRef<QNxBody>& body : document->GetPart()->GetBodies()) {
    if (body->IsNull() || (shownOnly && !body->IsVisible())) continue;
    const zox::Measures measures = MeasuresOf(body);
    shown << std::round(measures.volume * 1e6) / 1e6 << ' ' << std::round(measures.area * 1e6) / 1e6 << '\n';
  }
  return shown.str();
}

std::set<std::wstring> Parameters(KVxPartDoc* document) {
  std::set<std::wstring> names;
  for (const UloRef<QNxScalar>& one : QNxParamUtil::GetNamedParameters(document->GetPart()->GetFragment()))
    names.insert(one->GetName());
  return names;
}

// A snapshot to compare with later. It holds texts, names and a count rather than references into
// the part, so it stays as it was when the part changes or is replaced.
struct Seen {
  explicit Seen(KVxPartDoc* document)
      : bodies(Bodies(document)),
        shownBodies(Bodies(document, true)),
        tree(ShownTree(document)),
        parameters(Parameters(document)),
        nodes(document->GetPart()->GetFragment()->NodesById().size()) {
    // The search starts at 1 to pass a line break at the very front. The break that is found
    // stays, and a tree without one becomes empty.
    tree.erase(0, tree.find('\n', 1));  // the name of the part
  }

  std::string bodies, shownBodies, tree;
  std::set<std::wstring> parameters;
  size_t nodes;
};

// The failure is recorded here, and the result is handed on so that the caller can still stop at
// it.
HWxResult Run(KVxPartDoc* document, const SmartPtr<GZxChangeRequest>& request) {
  const HWxResult result = document->ProcessChangeRequest(request);
  EXPECT_OK(result);
  return result;
}

// Needs the part as it is just after the feature was made, with before taken ahead of that.
// Suppressing has to give the old bodies and unsuppressing the new ones. Two undos then take both
// steps back, so that the deletion starts from the part with the feature in it.
void ExpectTakenBack(KVxPartDoc* document, const UloRef<QNxNode>& feature, const Seen& before) {
  const std::string made = Bodies(document);
  SuppressData data({feature});
  ASSERT_OK(Run(document, new RQxSuppressRequest(&data)));
  EXPECT_EQ(Bodies(document), before.bodies) << "suppressed";
  ASSERT_OK(Run(document, new RQxUnsuppressRequest(&data)));
  EXPECT_EQ(Bodies(document), made) << "unsuppressed";
  EXPECT_TRUE(document->Undo() && document->Undo());
  DeleteData deletion({feature});
  // Sketches that the feature used were there before it, so they have to outlive it for the tree
  // to match.
  deletion.deleteConsumedSketches = false;
  ExpectUndone(document, [&](KVxPartDoc*) {
    const HWxResult result = Run(document, new RQxDeleteRequest(&deletion));
    const Seen now(document);
    // Only visible bodies are compared here, while suppressing is held to the hidden ones as well.
    EXPECT_EQ(now.shownBodies, before.shownBodies) << "deleted";
    EXPECT_EQ(now.tree, before.tree) << "deleted";
    // Parameters and nodes may become fewer than before, but nothing new may be left behind.
    EXPECT_TRUE(std::ranges::includes(before.parameters, now.parameters)) << "deleted";
    EXPECT_LE(now.nodes, before.nodes) << "deleted";
    return result;
  });
}

// Each feature, just after it was made: switched off or deleted, it leaves the part as it found it.
void ExpectEachTakenBack(const Lines& lines) {
  std::optional<Part> part(std::in_place);
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  std::set<uint32_t> known;  // features, and the rows that they stand in
  for (size_t i = 0; i < lines.size(); ++i) {
    SCOPED_TRACE(HWxText::ToUtf8(lines[i]));
    // Taken before the part is replaced below, so for a step it still shows what all earlier lines
    // made.
    const Seen before(*part);
    const bool isStep = i + 1 < lines.size() && lines[i + 1].ends_with(L"; child");
    if (isStep) {  // it is only read together with the next line
      part.emplace();
      ++i;
    }
    const Lines fromStart(lines.begin(), lines.begin() + static_cast<std::ptrdiff_t>(i) + 1);
    ASSERT_OK(i && !isStep ? transcript->ReplayLine(lines[i]) : transcript->ReplayLines(fromStart, *part));
    UloRef<QNxNode> made;
    for (const UloRef<QNxFeature>& feature : (*part)->GetPart()->GetAllFeatures()) {
      // The insertion stands first so that each feature becomes known, even once made is set. Ids
      // stay known when the part is rebuilt, which relies on a replay giving the earlier features
      // the same ids again.
      if (!known.insert(feature->GetNodeId()).second || made) continue;
      const UloRef<QNxNode> row = QNxBrowserUtil::GetTopLevelBrowserParent(feature);
      // The feature's own id was inserted just above, so a row that is the feature itself must be
      // recognised before the insertion is tried. In a row that was there already, only the
      // feature is taken back, not the whole row.
      const bool isNewRow = row && (row == feature || known.insert(row->GetNodeId()).second);
      made = isNewRow ? row : UloRef<QNxNode>(feature);
    }
    if (made) ExpectTakenBack(*part, made, before);
  }
}
}  // namespace

class MadeKindTest : public testing::TestWithParam<MadeKind> {};
TEST_P(MadeKindTest, IsTakenBack) {
  Lines lines = GetParam().All();
  // These lines go straight to the transcript manager and get a bracketed head for it; the tests
  // below hand them to Replay without one.
  for (std::wstring& line : lines) line = L"[{}#1] " + line;
  ExpectEachTakenBack(lines);
}

// A replay may store a parameter elsewhere.
TEST_P(MadeKindTest, HasParametersThatLinesCanName) {
  Lines lines = GetParam().All();
  Part part;
  ASSERT_OK(Replay(part, lines));
  const uint32_t feature = part->GetPart()->GetAllFeatures().back()->GetNodeId();
  for (const UloRef<QNxScalar>& parameter : QNxParamUtil::GetNamedParameters(part->GetPart()->GetFragment())) {
    const bool isNamed = !SVxUtil::GetTranscriptMgr()->GetNumber(parameter).empty();
    // A parameter without a number passes only if its id is lower than that of the last feature.
    EXPECT_TRUE(isNamed || parameter->GetNodeId() < feature) << HWxText::ToUtf8(parameter->GetName());
  }
}

// An edit by hand that names nothing but the feature finds all else in it.
TEST_P(MadeKindTest, StaysAsItIsWhenAnEditSaysNothing) {
  Lines lines = GetParam().All();
  Part part;
  ASSERT_OK(Replay(part, lines));
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
  const std::wstring named = L" = UloRef " + GZxTranscriptMgr::GetPlace(feature) + L" |;";
  const std::string made = Bodies(part);
  bool isEdited = false;
  for (const std::wstring& request : transcript->GetRequestNames()) {
    if (!request.starts_with(L"Edit ") || request == L"Edit Solid") continue;
    const HWxResultSuspendUserMessages quiet;  // the others are for features of other kinds
    // The first key of a request is taken to be the one that names the feature.
    const std::wstring key = transcript->GetKeys(request, part).front().name;
    // The replay stands left of the "or", so each request is tried even after one has succeeded.
    isEdited = transcript->ReplayLine(L"[{}] " + request + L" | " + key + named).IsOk() || isEdited;
  }
  // Some edit request must accept the feature, unless its template is that of QNxBase, for which
  // none may.
  EXPECT_EQ(isEdited, feature->GetTemplateGUID() != QNxBase::g_guid);
  EXPECT_EQ(Bodies(part), made);
}
// Values that a line can give a key. The feature can have one of them at most.
static std::vector<std::wstring> ValuesOf(const GZxTranscriptHelp::Key& key) {
  if (key.type == L"Bool") return {L"Bool true", L"Bool false"};
  if (key.type == L"String")
    return {L"String \"3.1 mm\"", L"String \"2.3 mm\"", L"String \"21 deg\"", L"String \"13 deg\""};
  std::vector<std::wstring> choices;
  // Reads the first digit of each entry: "0 a, 1 b" gives Int 0 at position 0 and Int 1 at
  // position 5. An entry that starts with "12" gives Int 1.
  for (std::size_t at = 0; key.type == L"Int" && at < key.kind.size(); at = key.kind.find(", ", at) + 2) {
    if (std::isdigit(static_cast<unsigned char>(key.kind[at])))
      choices.push_back(L"Int " + std::to_wstring(key.kind[at] - '0'));
    // Without this stop, npos + 2 would wrap round to 1 and the scan would start over without end.
    if (key.kind.find(", ", at) == key.kind.npos) break;
  }
  return choices;
}

// What an edit line says is done or refused, never passed over.
TEST_P(MadeKindTest, TakesWhatEachKeyOfAnEditSays) {
  Lines lines = GetParam().All();
  Part part;
  ASSERT_OK(Replay(part, lines));
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
  if (!HasDialog(feature)) return;
  const std::wstring named = L" = UloRef " + GZxTranscriptMgr::GetPlace(feature) + L" | ";
  const auto edit = [&](KVxPartDoc* document) { return EditAgain(document, feature); };
  const std::wstring whole = RecordedLines(part, edit).back();
  const std::wstring request = GZxTranscriptText::ReadHead(whole)->name;
  const std::vector<GZxTranscriptHelp::Key> keys = transcript->GetKeys(request, part);
  for (const GZxTranscriptHelp::Key& key : keys) {
    // Records a fresh edit at each call, so the value is what the feature holds now and not what
    // the line asked for. The shapes are added because a value may act without being recorded
    // under its key.
    const auto now = [&] {
      const std::wstring line = RecordedLines(part, edit).back();
      return std::pair(std::wstring(GZxTranscriptText::FindValue(line, key.name).value_or(L"")), ShapesOf(part));
    };
    if (key.name.starts_with(L"Segment Weight")) continue;  // all lines have it, also where an edge needs none
    std::wstring ignored;
    int count = 0;
    for (const std::wstring& value : ValuesOf(key)) {
      const auto before = now();
      const HWxResultSuspendUserMessages quiet;
      const std::wstring line =
          L"[{}] " + request + L" | " + keys.front().name + named + key.name + L" = " + value + L" |;";
      // Counts a value only if its line was accepted and yet neither the recorded value nor a
      // shape changed. A refusal is a fair answer.
      if (!transcript->ReplayLine(line).IsOk() || now() != before) continue;
      ignored += L' ' + value, ++count;
    }
    // One value may change nothing because the feature has it already. With two, at least one was
    // passed over.
    EXPECT_LE(count, 1) << HWxText::ToUtf8(request + L": " + key.name + L" =" + ignored);
  }
}

INSTANTIATE_TEST_SUITE_P(All, MadeKindTest, testing::ValuesIn(MadeKinds()),
                         [](const auto& test) { return test.param.name; });

TEST(TakenBack, EachFeatureOfTheExamples) {
  for (const std::filesystem::path& transcript : PartExamples()) {
    SCOPED_TRACE(transcript.filename());
    // For a transcript x/a.txt this looks for x/FileDepot/a.sat.
    if (std::filesystem::exists(transcript.parent_path() / "FileDepot" / transcript.stem().concat(".sat"))) {
      Part part;  // lines that take a body from there mean the one of the latest file
      ASSERT_OK(SVxUtil::GetTranscriptMgr()->ReplayFile(transcript.wstring(), part));
    }
    Lines lines;
    std::ifstream file(transcript);
    for (std::string line; std::getline(file, line);) {
      if (line.starts_with('[')) lines.push_back(HWxText::FromUtf8(line));
    }
    ExpectEachTakenBack(lines);
  }
}
