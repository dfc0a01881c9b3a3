#include <algorithm>
#include <optional>
#include <regex>
#include <set>

#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxText.h"
#include "qn/part/QNxPart.h"
#include "support/Bodies.h"
#include "support/GoodLines.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RecordedLine.h"
#include "ulo/UloDatabase.h"

// Lines that people write: what one says has an effect, or the line is refused.
namespace {
using Lines = std::vector<std::wstring>;
using Shapes = std::vector<std::array<double, 5>>;

GZxTranscriptMgr& Transcript() { return *SVxUtil::GetTranscriptMgr(); }

// Whose effect these lines or the shape of their bodies don't show: that of all keys of a request, or of one.
const std::set<std::string> kUnseen = {
    "Create Promote", "Create Thread", "RQxBaseCreateRequest",
    // Ways to go on at fillets and corners, which the bodies lack
    "Create Thicken Data: Automatic Blending", "Create Thicken Data: Thicken Reblend",
    "Create Taper Edge: Draft Reblend", "Create Replace Face: Replace Face Auto Blend",
    "Create RuledSurface: RuledSurfaceTrim", "Create RuledSurface: RuledSurfaceFill",
    // Faces that are upright, plane and alone; profiles that are round, on straight paths
    "Create Taper Edge: Absolute Angle", "Create Taper Edge: Automatic Face Chain", "Create Taper Edge: Split",
    "Create Taper Edge: Draft Direction", "Create BoundaryPatch3D Request: Segment Weight_0_0",
    "Create BoundaryPatch3D Request: Tension", "Create Sweep: Parallel", "Create Sweep: Twist",
    "Create Loft: Guide_Tangent_Type0", "Create Loft: LoftType",
    // Others
    "Create Coil Feature: Rotation", "Create Coil Feature: Start Condition", "Create Coil Feature: End Condition",
    "Create Knit Data: Maintain As Surface Body", "Create DelFace Data: DelFace InputBody",
    "Create Emboss: IsFaceDefaultColor", "Create Rib: RootThickness", "Create Rib: RibPostCenters"};

std::wstring ByHand(const std::wstring& line) {
  return L"[{}] " + line.substr(line.starts_with(L'[') ? line.find(L' ') + 1 : 0);
}

// The line with another value, or without the key.
std::wstring With(const std::wstring& line, const std::wstring& key, const std::wstring& value) {
  std::wstring text = line;
  if (const std::size_t at = text.find(L"| " + key + L" = "); at != text.npos)
    text.erase(at, text.find(L'|', at + 1) - at);
  if (!value.empty()) text.insert(text.rfind(L"|;"), L"| " + key + L" = " + value + L' ');
  return text;
}

// What the line leaves in the part; nothing when it is refused. The part stays as it was.
std::optional<Shapes> Try(KVxPartDoc* part, const std::wstring& line) {
  const HWxResultSuspendUserMessages quiet;
  const std::size_t steps = part->GetUloDb()->UndoNames().size();
  std::optional<Shapes> shapes;
  if (Transcript().ReplayLine(line).IsOk()) shapes = ShapesOf(part);
  while (part->GetUloDb()->UndoNames().size() > steps && part->Undo()) {
  }
  return shapes;
}

// Values of which at most one is what holds without the key.
Lines ValuesOf(KVxPartDoc* part, const GZxTranscriptHelp::Key& key) {
  Lines values;
  if (key.type == L"Bool") values = {L"true", L"false"};
  if (key.type == L"String") values = {L"\"3.1 mm\"", L"\"2.3 mm\"", L"\"3\"", L"\"5\"", L"\"8 deg\"", L"\"13 deg\""};
  if (key.type == L"Int") {
    static const std::regex choice("(^|, )([0-9]) ");
    for (std::sregex_iterator at(key.kind.begin(), key.kind.end(), choice), end; at != end; ++at) {
      values.push_back(HWxText::FromUtf8((*at)[2].str()));
    }
  }
  for (const auto& [id, node] : part->GetPart()->GetFragment()->NodesById()) {
    const bool fits = key.type.starts_with(L"UloRef") && node && node->GetMeta()->Name() == key.kind;
    if (fits && values.size() < 4) values.push_back(GZxTranscriptMgr::GetPlace(node));
  }
  for (std::wstring& value : values) value = key.type + L' ' + value;
  return values;
}

void ExpectEachKeyCounts(KVxPartDoc* part, const std::wstring& text) {
  const std::wstring line = ByHand(text), request = text.substr(0, text.find(L" |"));
  if (kUnseen.contains(HWxText::ToUtf8(request))) return;
  const std::optional<Shapes> made = Try(part, line);
  ASSERT_TRUE(made) << HWxText::ToUtf8(text);
  for (const GZxTranscriptHelp::Key& key : Transcript().GetKeys(request, part)) {
    const std::string name = HWxText::ToUtf8(request + L": " + key.name);
    if (key.isNeeded || kUnseen.contains(name)) continue;
    const std::optional<Shapes> without = Try(part, With(line, key.name, L""));
    std::string ignored;
    int count = 0;
    for (const std::wstring& value : ValuesOf(part, key)) {
      const std::optional<Shapes> with = Try(part, With(line, key.name, value));
      if (with && with != (without ? without : made)) break;
      if (with) ignored += ' ' + HWxText::ToUtf8(value), ++count;
    }
    EXPECT_LE(count, 1) << name << " =" << ignored;
  }
}
}  // namespace

TEST(LinesByHand, HaveNoKeyWithoutEffect) {
  for (const GoodLine& row : GoodLines()) {
    if (!row.line.starts_with(L"Create")) continue;
    Part part;
    Lines lines = GoodLinesStart();
    lines.insert(lines.end(), row.before.begin(), row.before.end());
    ASSERT_OK(Replay(part, lines));
    ExpectEachKeyCounts(part, row.line);
  }
}

TEST(LinesByHand, HaveNoKeyWithoutEffectInAnyKind) {
  std::set<std::wstring> known;
  for (const MadeKind& kind : MadeKinds()) {
    Part part;
    const Lines lines = kind.All();
    ASSERT_OK(Replay(part, {}));
    if (lines.back().ends_with(L"; child")) continue;
    for (const std::wstring& line : lines) {
      if (line.starts_with(L"Create") && known.insert(line).second) ExpectEachKeyCounts(part, line);
      ASSERT_OK(ReplayNext(line));
    }
  }
}

// A recorded line has all keys, also those without effect. People copy it.
TEST(LinesByHand, MayHaveWhatARecordedOneHas) {
  std::vector<Lines> all;
  for (const MadeKind& kind : MadeKinds()) all.push_back(kind.All());
  for (const GoodLine& row : GoodLines()) {
    all.push_back(GoodLinesStart());
    all.back().insert(all.back().end(), row.before.begin(), row.before.end());
    all.back().push_back(row.line);
  }
  for (const Lines& lines : all) {
    Part part;
    Lines recorded = RecordedLines(part, [&](KVxPartDoc*) { return Replay(part, lines); });
    std::ranges::transform(recorded, recorded.begin(), ByHand);
    const Shapes made = ShapesOf(part);
    while (part->Undo()) {
    }
    EXPECT_OK(Transcript().ReplayLines(recorded, part)) << HWxText::ToUtf8(lines.back());
    EXPECT_EQ(ShapesOf(part), made);
  }
}

// An edit takes what its line leaves out from the feature: without that, nothing else in the line can be judged.
TEST(LinesByHand, TellFirstWhichFeatureIsMissing) {
  for (const wchar_t* edit : {LR"(Edit Fillet | Feature = UloRef 99.1 | Radius0 = String "3 mm" |; 40)",
                              LR"(Edit Mirror | Feature = UloRef 99.1 | Origin Plane = String "None" |; 40)",
                              LR"(Edit  Split Feature | Feature = UloRef 99.1 | Split Method = Int 2 |; 40)"}) {
    Part part;
    EXPECT_EQ(Transcript().ReplayLine(ByHand(edit)).Code(), 0xE04BF03A) << HWxText::ToUtf8(edit);
  }
}
