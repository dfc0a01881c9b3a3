/*
 * Tests states that are kept in rows, one for each entry of a list, by means of a made-up feature
 * whose sections pair a profile with a weight. Input comes from a replayed text line or an edited
 * data object, is turned into states, and is brought back by a read request. The fixture makes
 * three sections from three sketches. The tests reorder, share and drop them, and watch the
 * parameters and which sketches are in use. The last test gives bad list lengths to the line
 * parser alone.
 */
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxFeatureStates.h"
#include "qn/sketch/QNxProfile.h"
#include "qn/units/QNxReal.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"
#include "yl/feature/FeatureRequest.h"

namespace {
constexpr HWxSource Fail{"StateRowsTest"};
constexpr std::uint32_t kNothing = 0xE04BF274;

struct Section {
  UloRef<QNxProfile> profile;
  std::wstring weight, name;
};

// A family of which nothing is computed: several sections with a weight each.
class SectionsData : public InputModel {
 public:
  explicit SectionsData(const UloRef<QNxPart>& part) : InputModel(part) {}

  // The count stands under Sections, and the keys of an entry carry its index from 0, such as
  // Profile0 and Weight0.
  void Keys(YLxLine& line, bool) override {
    line.List(L"Sections", sections, [](Section& section, YLxLine& own) {
      own(L"Profile", section.profile);
      own.Later(L"Weight", section.weight);
    });
  }
  void States(FeatureStates& states) override {
    // A row belongs to the section with the same profile, wherever that stands in the list. This
    // is how a section keeps its row, and the parameter in it, when others are moved or dropped.
    const auto isOf = [](const Section& section, const QNxStateRow& row) {
      return QNxWireDriver::Of(row.State<QNxWireSet>(kProfile)) == section.profile;
    };
    states.Rows(kSections, sections, isOf, [](Section& section, FeatureStates& own) {
      own.Wires(kProfile, section.profile);
      // The name is filled in from the parameter, so the text "a = 1" reads back as the name a and
      // the weight 1.
      own.Parameter(kWeight, section.weight, QNxUnitConstant(), &section.name);
    });
    states.Dimensions(kDimensions, {kSections});
  }
  std::vector<std::size_t> GetFamilyParameters() const override { return {kSections}; }

  // Positions of the feature's states, and below them those within one row. States are fetched
  // again by these numbers, so they must agree with what States declares.
  enum EPosition : std::size_t { kSections, kDimensions };
  enum EOwn : std::size_t { kProfile, kWeight };
  std::vector<Section> sections;
};

KVX_FEATURE_REQUEST(CreateSections, FeatureCreateRequest<SectionsData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(EditSections, FeatureEditRequest<SectionsData>, GZxChangeRequest);
KVX_FEATURE_REQUEST(ReadSections, FeatureReadRequest<SectionsData>, GZxNoTxnRequest);
constexpr RequestFamily kFamily{Fail, DYxLoftedFlange::g_guid};
const RequestFacts CreateSections::facts{kFamily, L"Create Sections", 0x604BF225, kNothing};
const RequestFacts EditSections::facts{kFamily, L"Edit Sections", 0x604BF225, kNothing};
const RequestFacts ReadSections::facts{kFamily, L"Read Sections", 0x604BF225, kNothing};

// Three triangles, 13.1, 16.1 and 19.1, in sketches of their own, and the feature that is made of them.
class Sections : public testing::Test {
 protected:
  void SetUp() override {
    std::vector<std::wstring> lines;
    // The counter rises by three because a triangle takes three requests: 12 + 0 yields profile
    // 13.1, and 12 + 3 yields 16.1.
    for (int i = 0; i < 9; i += 3) {
      lines.push_back(LR"(RQxSketchOnWorkplaneReq | Origin Plane = String "XY Plane" |; )" + std::to_wstring(10 + i));
      lines.push_back(L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 0 |; " + std::to_wstring(11 + i));
      lines.push_back(L"NFxProfileCreateReq |; " + std::to_wstring(12 + i));
    }
    lines.push_back(
        LR"(Create Sections | Sections = Int 3 | Profile0 = UloRef 13.1 | Weight0 = String "a = 1" | )"
        LR"(Profile1 = UloRef 16.1 | Weight1 = String "b = 2" | Profile2 = UloRef 19.1 | Weight2 = String "c = 3" |; 19)");
    ASSERT_OK(Replay(part, lines));
  }
  // SetUp makes the sections last and the tests add no feature after them, so the last one is
  // theirs.
  UloRef<QNxFeature> Feature() const { return part->GetPart()->GetAllFeatures().back(); }
  SectionsData Read() const {
    SectionsData data(part->GetPart());
    EXPECT_OK(part->ProcessNoTxnRequest(new ReadSections(&data, Feature())));
    return data;
  }
  HWxResult Edit(SectionsData& data) const { return part->ProcessChangeRequest(new EditSections(&data, Feature())); }
  // The parameters of the weights, in their order, and whether the sketches are taken
  std::wstring Weights() const {
    std::wstring all;
    for (const Section& section : Read().sections) all += section.name + L'=' + section.weight + L' ';
    return all;
  }
  std::wstring Taken() const {
    std::wstring all;
    for (const UloRef<QNxNode>& node : part->GetPart()->GetFragment()->GetNodes()) {
      const UloRef<QNxSketch> sketch(node);
      if (sketch) all += sketch->IsConsumed() ? L'x' : L'-';
    }
    return all.substr(1);  // without the one that every part has
  }

  Part part;
};
}  // namespace

TEST_F(Sections, KeepTheirParametersWhenOthersComeAndGo) {
  EXPECT_EQ(Weights(), L"a=1 b=2 c=3 ");
  EXPECT_EQ(Taken(), L"xxx");
  EXPECT_EQ(Feature()->State<QNxFeatureDimInfoState>(SectionsData::kDimensions)->GetDimInfos().size(), 3u);

  ExpectReplays(part, [&](KVxPartDoc*) {
    SectionsData data = Read();
    // The third section moves to the front, the first follows and the second is dropped. Matched
    // by position, parameter a would take the 5; matched by profile, c does, and b goes away with
    // its sketch released.
    data.sections = {data.sections[2], data.sections[0]};
    data.sections[0].weight = L"5";
    return Edit(data);
  });
  EXPECT_EQ(Weights(), L"c=5 a=1 ");
  EXPECT_EQ(Taken(), L"x-x");
  EXPECT_FALSE(part->GetPart()->GetFragment()->FindVariable(L"b"));
  ExpectStored(part);
}

TEST_F(Sections, StayAsTheyAreWhenNothingChanges) {
  const QNxNodes before = part->GetPart()->GetFragment()->GetNodes();
  SectionsData data = Read();
  EXPECT_OK(Edit(data));
  // An edit without changes neither makes nor removes a node.
  EXPECT_EQ(part->GetPart()->GetFragment()->GetNodes(), before);
}

TEST_F(Sections, ReleaseASketchWithTheLastOfItsUses) {
  SectionsData data = Read();
  // Two sections now share the first profile, so nothing uses the second sketch any more.
  data.sections[1].profile = data.sections[0].profile;
  EXPECT_OK(Edit(data));
  EXPECT_EQ(Taken(), L"x-x");
  data = Read();
  // One of the two users goes, and the other still holds the first sketch. Dropping that one as
  // well, further down, releases it.
  data.sections.erase(data.sections.begin());
  ExpectUndone(part, [&](KVxPartDoc*) { return Edit(data); });
  EXPECT_OK(Edit(data));
  EXPECT_EQ(Taken(), L"x-x");
  data.sections.erase(data.sections.begin());
  EXPECT_OK(Edit(data));
  EXPECT_EQ(Taken(), L"--x");
}

TEST(YLxLine, BoundsTheLengthOfLists) {
  for (const wchar_t* count : {L"-1", L"2000000000"}) {
    const std::wstring text = L" | Sections = Int " + std::wstring(count) + L" |;";
    YLxLine line(text);
    // One entry is there beforehand, to show that a refused count leaves the list as it was.
    std::vector<Section> sections(1);
    line.List(L"Sections", sections, [](Section&, YLxLine&) {});
    EXPECT_EQ(line.Result().Code(), 0xE04BF031);
    EXPECT_EQ(sections.size(), 1u);
  }
}
