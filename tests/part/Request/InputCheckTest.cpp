/*
 * Takes request lines that are known to replay well, spoils one input value at a time and expects
 * a refusal that leaves both documents unchanged. A line is cut into inputs with their offsets,
 * unusable values are chosen by input type, and the changed text is put back at those offsets and
 * replayed. Referenced objects are also deleted after a request has read its inputs but before it
 * runs. The remaining tests write numbers as "fresh = value" and look for the variable afterwards.
 * Tests share a part across many lines, so each round has to undo its own steps.
 */
#include <regex>
#include <set>

#include "gz/GZxChangeRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxText.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitManager.h"
#include "support/EditAgain.h"
#include "support/GoodLines.h"
#include "support/Lines.h"
#include "support/MadeKinds.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RecordedLine.h"
#include "support/StoredForm.h"
#include "ulo/UloTransaction.h"
#include "zo/entities/Geometry.h"

// Whatever stands in the place of an input and can't serve is refused, and leaves every document as it was.
namespace {
using Lines = std::vector<std::wstring>;

GZxTranscriptMgr& Transcript() { return *SVxUtil::GetTranscriptMgr(); }

// As a replay makes it
SmartPtr<GZxChangeRequest> MakeRequest(const std::wstring& name) {
  // An unknown name gives null, and so does a class that isn't a change request, because the cast
  // fails; callers must check.
  CRuntimeClass* const known = Transcript().GetRequestClass(name);
  return known ? dynamic_cast<GZxChangeRequest*>(known->CreateObject()) : nullptr;
}

struct Input {
  std::wstring key, type;
  // Quoted values keep their quotes, so they can be written back as they are.
  Lines values;
  std::size_t start, end;  // of the values in the line
};
std::vector<Input> InputsOf(const std::wstring& line) {
  // The closing bar is only looked at, not consumed, because it also opens the next input. A value
  // is either a whole quoted text, blanks included, or a run without blanks: "10 mm" in quotes is
  // one value, 1,2,3 4,5,6 are two.
  static const std::wregex input(L"\\| ([^|=]+) = (\\w+) ([^|]*) (?=\\|)"), value(L"\"[^\"]*\"|[^ ]+");
  std::vector<Input> inputs;
  for (std::wsregex_iterator at(line.begin(), line.end(), input), end; at != end; ++at) {
    const std::wstring values = (*at)[3];
    inputs.push_back({(*at)[1], (*at)[2], {}, static_cast<std::size_t>(at->position(3)), 0});
    inputs.back().end = inputs.back().start + values.size();
    for (std::wsregex_iterator one(values.begin(), values.end(), value); one != end; ++one) {
      inputs.back().values.push_back(one->str());
    }
  }
  return inputs;
}

std::wstring ValuesOf(const Input& input) {
  std::wstring values;
  for (const std::wstring& value : input.values) values += (values.empty() ? L"" : L" ") + value;
  return values;
}
// The line with other values of an input
std::wstring With(std::wstring line, const Input& input) {
  // The offsets fit only the line that the input was read from, so no prefix may be added to the
  // line before this replacement.
  return line.replace(input.start, input.end - input.start, ValuesOf(input));
}

UloRef<UloIDed> ObjectOf(const std::wstring& value) {
  UloRef<UloIDed> object;
  // The value is wrapped in a small line of its own, so the transcript's own reader resolves it.
  EXPECT_OK(Transcript().GetUloRef(L"[] Any | Object = UloRef " + value + L" |;", L"Object", object));
  return object;
}
template <class T>
std::wstring TextOf(const T& value) {
  std::wstring text;
  EXPECT_OK(Transcript().Put<T>(text, L"Any", value));
  // Skips the "= " and then the type word: from "Any = Double 5" only "5" remains.
  return text.substr(text.find(L' ', text.find(L"= ") + 2) + 1);
}

struct InputCheck : testing::Test {
  InputCheck() {
    EXPECT_OK(Replay(other, GoodLinesStart()));
    EXPECT_OK(Replay(part, GoodLinesStart()));
  }

  // The one that was made alike in the other part
  UloRef<UloIDed> TwinOf(const UloRef<UloIDed>& object) {
    // Both parts start from the same lines, so an equal segment and id should lead to the matching
    // object. Without such a segment in the other part the result is null.
    const UloAddress address = UloDatabase::AddressOf(object);
    UloSegment* segment = other->GetUloDb()->FindSegment(address.segment);
    return segment ? UloRef<UloIDed>::Trusted(segment->Find(address.id)) : UloRef<UloIDed>();
  }
  _GeomId EntityAt(KVxPartDoc* document, const std::wstring& value) {
    std::vector<ZOxBODY> bodies;
    document->GetPart()->GetModelerBodies(bodies);
    // Only the point of the parsed name is used for the search. Edges come first, so an edge wins
    // if both kinds are found there; an empty name comes back if neither is.
    for (const auto kind : {zox::EntityKind::Edge, zox::EntityKind::Face}) {
      _GeomId name;
      EXPECT_OK(Transcript().GetENTITY(L"[] Any | Entity = ENTITY " + value + L" |;", L"Entity", name));
      if (const ZOxENTITY found = zox::entity_at(bodies, kind, name.point)) return zox::NameOf(found);
    }
    return {};
  }

  // What can't take the place of the value.
  Lines WrongFor(const Input& input, const std::wstring& value) {
    // An empty list means that the value isn't swapped at all, as for a null reference. Otherwise
    // the candidates include an existing object of another kind and the right kind of object from
    // the wrong document.
    if (input.type.starts_with(L"UloRef")) {
      if (value == L"null") return {};
      const UloRef<UloIDed> object = ObjectOf(value);
      Lines wrong = {L"99.1", TextOf(UloRef<UloIDed>(part->GetUnitMgr()))};
      if (const UloRef<UloIDed> twin = TwinOf(object)) wrong.push_back(TextOf(twin));
      return wrong;
    }
    if (input.type.starts_with(L"ENTITY")) {
      _GeomId unknown = EntityAt(part, value);
      // Name and point are both changed, so that neither still matches the real entity.
      unknown.SetName(4711);
      unknown.point = {50, 50, 50};
      return {TextOf(EntityAt(other, value)), TextOf(unknown), L"@50,50,50"};
    }
    // One value is no number at all, the other is finite but enormous, so a check for finite
    // values alone wouldn't refuse both.
    if (input.type.starts_with(L"Double")) return {L"nan", L"1e300"};
    if (input.type.starts_with(L"Point3")) return {L"0,nan,0", L"0,0,1e300"};
    if (input.type.starts_with(L"Int") || input.type.starts_with(L"Uint32")) return {L"99", L"-1"};
    if (input.key.starts_with(L"Origin ")) return {L"\"Nowhere\""};
    static const std::wregex number(L"[0-9.]+");
    // Texts without a number are left alone. In the others just the first number is replaced: "5
    // mm" becomes "1e300 mm".
    if (!input.type.starts_with(L"String") || !std::regex_search(value, number)) return {};
    return {std::regex_replace(value, number, L"1e300", std::regex_constants::format_first_only), L"\"height?\""};
  }

  void ExpectAsBefore(const StoredForm& here, const StoredForm& there) {
    EXPECT_TRUE(SameForm(here, StoredForm(*part->GetUloDb())));
    EXPECT_TRUE(SameForm(there, StoredForm(*other->GetUloDb())));
  }

  // Between the moment when the request got its inputs and its run
  void ExpectRefusedWithout(const std::wstring& line, const UloRef<UloIDed>& object) {
    const std::wstring text = L"[{}#1] " + line;
    const SmartPtr<GZxChangeRequest> request = MakeRequest(line.substr(0, line.find(L" |")));
    ASSERT_TRUE(request);
    // The inputs are read while the object still exists, so the refusal has to come from the run
    // itself.
    ASSERT_OK(request->InitFromTranscript(part, text));
    const std::size_t steps = part->GetUloDb()->UndoNames().size();
    {
      UloTransaction deletion(L"delete");
      Ulo::Delete(object);
      deletion.Commit();
    }
    // The deletion must have added an undo step, or the Undo at the end would take back something
    // else.
    ASSERT_GT(part->GetUloDb()->UndoNames().size(), steps);
    // Taken after the deletion, since the refused request is to be compared with the state it
    // found.
    const StoredForm here(*part->GetUloDb()), there(*other->GetUloDb());
    EXPECT_FALSE(part->ProcessChangeRequest(request).IsOk());
    ExpectAsBefore(here, there);
    EXPECT_TRUE(part->Undo());
  }

  Part other, part;
};
}  // namespace

TEST_F(InputCheck, RefusesWhatCannotServe) {
  for (const GoodLine& row : GoodLines()) {
    SCOPED_TRACE(HWxText::ToUtf8(row.line));
    const std::size_t steps = part->GetUloDb()->UndoNames().size();
    for (const std::wstring& line : row.before) ASSERT_OK(ReplayNext(line));
    const StoredForm here(*part->GetUloDb()), there(*other->GetUloDb());
    for (const Input& input : InputsOf(row.line)) {
      // The commas around both texts make whole keys match: a free "Depth2" doesn't excuse
      // "Depth".
      if ((L"," + row.free + L",").find(L"," + input.key + L",") != std::wstring::npos) continue;
      for (std::size_t i = 0; i < input.values.size(); ++i) {
        for (const std::wstring& wrong : WrongFor(input, input.values[i])) {
          Input bad = input;
          bad.values[i] = wrong;
          EXPECT_FALSE(ReplayNext(With(row.line, bad)).IsOk()) << HWxText::ToUtf8(input.key + L" = " + wrong);
        }
        if (!input.type.starts_with(L"UloRef") || input.values[i] == L"null") continue;
        SCOPED_TRACE("without " + HWxText::ToUtf8(input.key));
        ExpectRefusedWithout(row.line, ObjectOf(input.values[i]));
      }
    }
    ExpectAsBefore(here, there);
    // The unspoiled line must still work after all the refusals, which shows that they came from
    // the wrong values.
    EXPECT_OK(ReplayNext(row.line));
    EXPECT_FALSE(SameForm(here, StoredForm(*part->GetUloDb()))) << "a line that changes nothing proves nothing";
    // Also takes back the preparing lines, as the steps were counted before them. A failing Undo
    // ends the loop.
    while (part->GetUloDb()->UndoNames().size() > steps && part->Undo()) {
    }
  }
}

// The inputs of a line that have numbers, once for each number: it is called "fresh" there.
static std::vector<Input> NamedNumbersIn(const std::wstring& line) {
  static const std::wregex number(L"\"-?[0-9.]+( (mm|cm|deg|ul))?\"");
  std::vector<Input> named;
  for (const Input& input : InputsOf(line)) {
    for (std::size_t i = 0; i < input.values.size(); ++i) {
      // The whole value must be a quoted number with at most a unit, so expressions are passed
      // over. The name goes in behind the opening quote: "10 mm" becomes "fresh = 10 mm".
      if (!std::regex_match(input.values[i], number)) continue;
      named.push_back(input);
      named.back().values[i].insert(1, L"fresh = ");
    }
  }
  return named;
}

static void ExpectNamed(KVxPartDoc* document, const std::wstring& line) {
  const std::size_t steps = document->GetUloDb()->UndoNames().size();
  EXPECT_OK(Transcript().ReplayLine(line)) << HWxText::ToUtf8(line);
  EXPECT_TRUE(document->GetPart()->GetFragment()->FindVariable(L"fresh")) << HWxText::ToUtf8(line);
  // Undoing removes the variable too, so the next line can't pass because of an earlier "fresh".
  while (document->GetUloDb()->UndoNames().size() > steps && document->Undo()) {
  }
}

// "name = value" makes a parameter of that name, wherever a line has a number.
TEST_F(InputCheck, KeepsTheNamesOfNumbers) {
  for (const GoodLine& row : GoodLines()) {
    const std::size_t steps = part->GetUloDb()->UndoNames().size();
    for (const std::wstring& line : row.before) ASSERT_OK(ReplayNext(line));
    for (const Input& named : NamedNumbersIn(row.line)) {
      const bool isFree = (L"," + row.free + L",").find(L"," + named.key + L",") != std::wstring::npos;
      if (!isFree) ExpectNamed(part, L"[{}#1] " + With(row.line, named));
    }
    while (part->GetUloDb()->UndoNames().size() > steps && part->Undo()) {
    }
  }
}

class MadeKindInputs : public testing::TestWithParam<MadeKind> {};
TEST_P(MadeKindInputs, KeepTheNamesOfNumbersInAnEdit) {
  Part part;
  ASSERT_OK(Replay(part, GetParam().All()));
  const UloRef<QNxFeature> feature = part->GetPart()->GetAllFeatures().back();
  if (!HasDialog(feature)) return;
  const std::wstring line =
      RecordedLines(part, [&](KVxPartDoc* document) { return EditAgain(document, feature); }).back();
  const std::size_t request = line.find(L"] ") + 2;
  // Keeps the request name and the key of its first input, but points that input at the feature by
  // its place. One number is appended later, so each edit changes a single input.
  const std::wstring edit = L"[{}] " + line.substr(request, line.find(L'=') - request) + L"= UloRef " +
                            GZxTranscriptMgr::GetPlace(feature) + L" | ";
  // Cuts trailing digits, so "Offset12" gives "Offset"; a key of digits alone gives an empty text.
  const auto base = [](const std::wstring& key) { return key.substr(0, key.find_last_not_of(L"0123456789") + 1); };
  // A text, a plain per cent, and a weight that an edge doesn't need
  std::set<std::wstring> others{L"Thread Size", L"Thicken Approx Off Tol Val", L"Segment Weight_0_1"};
  for (const auto& key : Transcript().GetKeys(line.substr(request, line.find(L" |") - request), part)) {
    // Stored without its digits, the key excuses all its numbered siblings, whereas "Segment
    // Weight_0_1" above excuses only itself.
    if (!key.other.empty()) others.insert(base(key.name));  // which may have no effect here
  }
  for (const Input& named : NamedNumbersIn(line)) {
    if (others.contains(named.key) || others.contains(base(named.key))) continue;
    ExpectNamed(part, edit + named.key + L" = " + named.type + L' ' + ValuesOf(named) + L" |;");
  }
}
// GoogleTest needs these names to be unique and made of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(All, MadeKindInputs, testing::ValuesIn(MadeKinds()),
                         [](const auto& test) { return test.param.name; });
