/*
 * A part is written in the form of an older revision and opened again, to see what each revision
 * brings back and what is filled in for fields it did not have. Sample supplies a flat pattern
 * with values that differ from the defaults, so that a lost field shows. Further tests load
 * segments from bytes, of a revision that is too new or with damaged fields, and expect them to be
 * refused. The last ones check what opening adds or converts for old segments.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "Main/Representations/KVxFlatPatternMgrs.h"
#include "gz/GZxDesignViewManager.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "sheetmetal/FlatPattern.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "ulo/UloDump.h"
#include "ulo/UloLoader.h"
#include "ulo/UloStream.h"
#include "yl/JUxIFxMassProp.h"
#include "zo/entities/ZOxMassProp.h"

namespace {

// Passed along with the revisions of single classes, so that the version of the segment stays the
// same while the class goes through its revisions.
constexpr uint32_t kAppVersion = 21, kCoreVersion = 1000;
const std::wstring kApp = L"KvAppSegment", kCore = L"KvRVSegment";

// A part whose flat pattern has something in every field.
struct Sample {
  Sample() {
    const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
    flatId = flat->GetGUID();
    ZOxMassPropState state;
    state.mass = 3;
    state.massOverride = ZOxMassPropState::eByUser;
    flat->SetMassPropState(state, QNxPart::kStoredSolidId);
    // The 7 is what the test of all revisions looks for at the end of the stored reference.
    flat->SetBodyReference(5, part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(L"other.vqe"))), 7);
  }
  // Looked up by GUID at each call, so a test gets the representation that the part has after it
  // was opened again.
  UloRef<KVxPartRepresentation> Flat() { return part->GetRepresentationManager()->GetRepresentation(flatId); }
  uint32_t IdOfDesignViews() { return UloDatabase::AddressOf(Flat()->GetDesignViewMgr()).id; }
  // Takes the last described field of KVxPartRepresentation, as bytes in hex. This holds only
  // while the body references are the last field of that class; one added behind them would be
  // returned instead.
  std::wstring BodyReferences() {
    std::wstring last;
    for (const auto& [field, value] : ulo::Describe(*Flat())) {
      if (field.starts_with(L"KVxPartRepresentation")) last = value;
    }
    return last;
  }

  Part part;
  HWxGUID flatId;
};

}  // namespace

TEST(StoredRepresentations, AreReadAtEveryRevision) {
  for (uint16_t revision = 0; revision <= 11; ++revision) {
    SCOPED_TRACE(revision);
    Sample sample;
    // Both are read before the part is reopened, as they are compared with what comes back.
    const uint32_t views = sample.IdOfDesignViews();
    const std::wstring references = sample.BodyReferences();
    // The 7 is stored in four bytes with the lowest first. Those are the last 12 characters, which
    // the comparison below cuts off and replaces.
    ASSERT_TRUE(references.ends_with(L" 07 00 00 00 "));
    OpenOlder(sample.part, {{kApp, {{"KVxPartRepresentation", revision}}, kAppVersion}});

    const UloRef<KVxPartRepresentation> flat = sample.Flat();
    ASSERT_TRUE(flat);
    EXPECT_EQ(flat->GetDocument(), sample.part.Get());
    EXPECT_TRUE(flat->GetBrepComponent());
    ASSERT_TRUE(flat->GetPart() && flat->GetPartNode());
    EXPECT_EQ(flat->GetPartNode()->GetPart(), flat->GetPart());
    // Scene roots are stored from revision 5 on and mass properties from 6. A manager of design
    // views is there at all revisions, but only from 10 on is it the stored one with the same id.
    EXPECT_EQ(flat->GetSceneRoot().IsNull(), revision < 5);
    EXPECT_EQ(flat->GetMassProp(false, QNxPart::kStoredSolidId).IsNull(), revision < 6);
    ASSERT_TRUE(flat->GetDesignViewMgr());
    EXPECT_EQ(sample.IdOfDesignViews() == views, revision >= 10);
    // Before revision 8 there are no references, which leaves a count of zero in two bytes.
    // Revision 8 has them without the last number, so 2 is read in place of 7.
    if (revision < 8) {
      EXPECT_EQ(sample.BodyReferences(), L"00 00 ");
    } else {
      const std::wstring key = revision == 8 ? L"02" : L"07";
      EXPECT_EQ(sample.BodyReferences(), references.substr(0, references.size() - 12) + key + L" 00 00 00 ");
    }
    ExpectStored(sample.part);  // in the present form
  }
}

TEST(StoredRepresentations, OfNewerRevisionsAndWithDamageAreRefused) {
  Sample sample;
  UloSegment* stored = sample.part->GetAppSegment();
  // Loads into a new database each time, so nothing is left from the load before. The returned
  // result is for the segment, while partial takes the failure of objects within it.
  auto load = [](const std::vector<std::byte>& bytes, HWxResult& partial) {
    UloDatabase fresh;
    return UloLoader::Load(*fresh.CreateSegment(kApp, nullptr), bytes, partial);
  };
  HWxResult partial;
  // The highest revision that is read is 11. With 12 the load as a whole fails, unlike with a
  // damaged field.
  const HWxResult newer = load(UloLoader::SaveAs(*stored, {{"KVxPartRepresentation", 12}}), partial);
  EXPECT_EQ(newer.Code(), 0xE04BF002);
  EXPECT_STREQ(newer.Source(), "ulo\\UloLoader");

  // References and counts stand at the start of a field, those of lists and maps behind a mark. GUIDs can be anything.
  UloOutline outline;
  const std::vector<std::byte> whole = UloLoader::Save(*stored, &outline);
  size_t damaged = 0;
  auto expectRefused = [&](size_t at) {
    std::vector<std::byte> bytes = whole;
    std::memset(bytes.data() + at, 0xFF, 2);
    // Sealed again after the change, so that the segment is accepted and the damage is met when
    // the field itself is read.
    UloLoader::Seal(bytes);
    HWxResult failed;
    EXPECT_TRUE(load(bytes, failed).IsOk());
    EXPECT_EQ(failed.Code(), 0xE04BF001);
    ++damaged;
  };
  for (const UloOutline::Object& object : outline.objects) {
    const std::string_view name = object.type->Name();
    if (name.find("Representation") == name.npos && !name.starts_with("KVxFlatPattern")) continue;
    for (size_t i = object.firstField; i < object.endOfFields; ++i) {
      SCOPED_TRACE(testing::Message() << name << " " << i - object.firstField);
      const UloFieldMark& field = outline.fields[i];
      if (*field.type == typeid(HWxGUID) || field.part == UloIDed::Meta()) continue;
      expectRefused(field.from);
      uint32_t mark;
      // Copied out because a field can start at any offset. For a list or map the mark takes 4
      // bytes and the count is hit 2 bytes further: with a field at 100, bytes 106 and 107.
      std::memcpy(&mark, whole.data() + field.from, sizeof mark);
      if (mark == ulo::kListMark || mark == ulo::kMapMark) expectRefused(field.from + sizeof mark + 2);
    }
  }
  // Without this the test would also pass if the filters above let no field through.
  EXPECT_GT(damaged, 20u);
}

TEST(StoredRepresentations, MassPropertiesAreMigrated) {
  Sample sample;
  sample.part->GetRepresentationManager();
  OpenOlder(sample.part, {{kApp, {{"KVxPartRepresentation", 6}}, kAppVersion}, {kCore, {}, 236}});
  const UloRef<KVxPartRepresentation> flat = sample.Flat();
  // Sample had set the override by the user, and it must not survive from this older form. Nor
  // does its mass of 3 reach the whole part.
  EXPECT_EQ(flat->GetMassProp(false, QNxPart::kStoredSolidId)->GetState().massOverride,
            ZOxMassPropState::eNotOverridden);
  EXPECT_EQ(flat->GetMassProp(false, 0)->GetState().mass, 0) << "the part had its own";
}

TEST(StoredRepresentations, QuantitiesFollowTheValues) {
  Sample sample;
  ZOxMassPropState state;
  state.mass = 3;
  state.SetQTYProperties(1, 2, 3);
  sample.Flat()->SetMassPropState(state, QNxPart::kStoredSolidId);
  OpenOlder(sample.part, {{kApp, {{"KVxPartRepresentation", 10}}, kAppVersion}});
  const ZOxMassPropState& read = sample.Flat()->GetMassProp(false, QNxPart::kStoredSolidId)->GetState();
  // The quantities 1, 2 and 3 do not come back at revision 10. They are taken from the values
  // instead: the mass is 3, and the others were left at 0.
  EXPECT_EQ(read.quantities, (std::array<double, 3>{3, 0, 0}));
}

TEST(StoredRepresentations, FlatPatternsOfTheFirstRevisionGetAnExtentsObserver) {
  for (uint16_t revision : {0, 1}) {
    Sample sample;
    // The core segment has the same version in both runs, so the revision of the class alone
    // decides whether an observer is added.
    OpenOlder(sample.part,
              {{kApp, {{"KVxVQKFlatPatternPartRepresentation", revision}}, kAppVersion}, {kCore, {}, 226}});
    const QNxNodes nodes = sample.Flat()->GetPart()->GetFragment()->GetNodes();
    const auto found = std::count_if(nodes.begin(), nodes.end(),
                                     [](const UloRef<QNxNode>& node) { return !!UloRef<DYxExtentsObserver>(node); });
    EXPECT_EQ(found, revision == 0 ? 1 : 0);
  }
}

TEST(StoredRepresentations, PartsFromBeforeThemGetTheFoldedOne) {
  Part part;
  UloSegment* app = part->GetAppSegment();
  for (const HWxGUID& root :
       {KVxPartDoc::GetRepresentationManagerGuid(), KVxPartDoc::GetFlatPatternOrientationManagerGuid()}) {
    // With both roots set to null the part looks like one from before there were representations.
    // Until it is reopened, the calls below have to return false without a manager.
    app->SetRoot(app->RootIndex(root, false), UloRefBase());
  }
  ASSERT_FALSE(part->GetRepresentationManager());
  EXPECT_FALSE(part->SwitchToPrimaryRepresentation());
  EXPECT_FALSE(part->InitializeFlatPatternOrientationMgr(nullptr));
  OpenOlder(part, {{kApp, {}, 4}, {kCore, {}, 191}});
  const UloRef<KVxPartRepresentationMgr> manager = part->GetRepresentationManager();
  ASSERT_TRUE(manager);
  // Opening makes one representation, which is both the primary and the active one and leads to
  // the part that the document already works on.
  EXPECT_EQ(manager->NumRepresentations(), 1u);
  EXPECT_EQ(manager->GetActivePart(), part->GetPart());
  EXPECT_EQ(manager->GetPrimaryRepresentation(), manager->GetActiveRepresentation());
  EXPECT_TRUE(part->GetFlatPatternOrientationManager());
}
