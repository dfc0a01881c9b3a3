/*
 * Compares the mass, area, centre and inertia that a part document reports with values worked out
 * by hand. The tests make bodies, then change, undo or store the part and ask again; Ask computes
 * what is missing, while PublishedState shows what was last published for the whole part. Results
 * depend on the bodies, the material and the overrides set by the user, so much of the checking is
 * about which values must be dropped and which kept. Density is 1 until a test sets it, so mass
 * then equals volume.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "Interfaces/KVxIFxMassProp.h"
#include "Request/CombineRequest.h"
#include "gz/GZxMaterialStyle.h"
#include "others/ufr/UFRx.h"
#include "qn/feature/QNxFeature.h"
#include "sheetmetal/FlatPattern.h"
#include "support/Bodies.h"
#include "support/RequestChecks.h"
#include "ulo/UloObjectObserver.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/ZOxMassProp.h"

namespace {

using State = ZOxMassPropState;
using Requestor = ZOxMassPropRequestor;
// Body id 0 asks for the whole part, this one for its solid alone.
constexpr uint32_t kSolid = QNxPart::kStoredSolidId;

struct MassProp : testing::Test {
  static JUxIFxMassProp& Of(KVxPartDoc* document) {
    return *GZx::InterfaceSet(document)->Find<JUxIFxMassProp>(HWxGuidForIFxMassProp());
  }
  JUxIFxMassProp& Mass() { return Of(part); }
  // The call has to succeed each time, even when there is nothing to weigh and the state comes
  // back empty.
  State Ask(uint32_t body = 0, const Requestor& requestor = {}) {
    State state;
    EXPECT_TRUE(Mass().GetMassProperties(requestor, state, HWxGUID(), body));
    return state;
  }
  void Make(const SmartPtr<RQxBaseCreateRequest>& request) { ASSERT_TRUE(part->ProcessChangeRequest(request).IsOk()); }
  // The point is the block's centre. Inside these tests the name hides the free function that
  // builds a bare body, which has to be called as ::Block.
  void Block(double x, double y, double z, const WrgPoint3d& at = {}) {
    Make(RQxBaseCreateRequest::Block(part->GetPart(), x, y, z, at));
  }
  // As a request does it
  template <class Do>
  void InTransaction(Do run) {
    // The commit makes the changes one step, which a single Undo takes back.
    UloTransaction transaction(L"test");
    run();
    transaction.Commit();
  }

  Part part;
};

// Expects moments about the centre of mass and zeros off the diagonal, so it fits only bodies
// whose main axes lie along x, y and z.
void ExpectMoments(const State& state, double x, double y, double z) {
  const double expected[] = {x, y, z};
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      EXPECT_NEAR(state.inertia(row, column), row == column ? expected[row] : 0, 1e-9);
    }
  }
}

}  // namespace

TEST_F(MassProp, AreThoseOfTheFormulas) {
  EXPECT_EQ(Ask().mass, 0);
  EXPECT_EQ(Ask().volume, 0);
  part->GetMaterialStyle()->SetDensity(2);
  Block(2, 3, 4, {1, 2, 3});
  const State block = Ask();
  // Volume 2 * 3 * 4 = 24, area 2 * (6 + 8 + 12) = 52 and, at density 2, mass 48. The moments are
  // 48 / 12 times the squares of the two other sides, with nothing added for the distance to the
  // origin.
  EXPECT_NEAR(block.volume, 24, 1e-9);
  EXPECT_NEAR(block.area, 52, 1e-9);
  EXPECT_NEAR(block.mass, 48, 1e-9);
  EXPECT_LT(block.centre.distanceTo({1, 2, 3}), 1e-9);
  ExpectMoments(block, 4 * (9 + 16), 4 * (4 + 16), 4 * (4 + 9));

  ASSERT_TRUE(part->Undo());
  // The point is the centre of the base, so the centre of mass lies 2 above it. With r = 1.5 and h
  // = 4 the volume is 9π, the area 4.5π + 12π, and 3r² + h² = 22.75.
  Make(RQxBaseCreateRequest::Cylinder(part->GetPart(), 1.5, 4, {1, 0, 0}));
  const State cylinder = Ask();
  const double mass = 2 * 9 * std::numbers::pi;
  EXPECT_NEAR(cylinder.mass, mass, 1e-9);
  EXPECT_NEAR(cylinder.area, 16.5 * std::numbers::pi, 1e-9);
  EXPECT_LT(cylinder.centre.distanceTo({1, 0, 2}), 1e-9);
  ExpectMoments(cylinder, mass * 22.75 / 12, mass * 22.75 / 12, mass * 2.25 / 2);
  EXPECT_EQ(Ask(kSolid).mass, cylinder.mass);
}

TEST_F(MassProp, FollowEveryChange) {
  Block(2, 2, 2);
  Block(4, 1, 1);
  // Bodies are added up even where they overlap: 8 + 4. The cut then removes the shared 2 × 1 × 1
  // from the first, which leaves 6.
  EXPECT_NEAR(Ask().mass, 12, 1e-9);
  CombineData data(part->GetPart());
  data.SetBlankBody(part->GetPart()->GetBodies()[0]);
  data.SetToolBodies({part->GetPart()->GetBodies()[1]});
  data.SetOperation(CombineData::E_Cut);
  ASSERT_TRUE(part->ProcessChangeRequest(new RQxCombineCreateRequest(&data)).IsOk());
  EXPECT_NEAR(Ask().mass, 6, 1e-9);
  EXPECT_TRUE(Mass().IsMassPropertiesAvailable({}, HWxGUID(), 0));
  ASSERT_TRUE(part->Undo());
  EXPECT_NEAR(Ask().mass, 12, 1e-9);
  ASSERT_TRUE(part->Undo());
  EXPECT_NEAR(Ask().mass, 8, 1e-9) << "was never asked for at this step";
  ASSERT_TRUE(part->Redo());
  ASSERT_TRUE(part->Redo());
  EXPECT_NEAR(Ask().mass, 6, 1e-9);

  InTransaction([&] {
    const UloRef<GZxMaterialStyle> steel(GZxMaterialStyle::CreateStyle(part->GetAppSegment(), L"Steel"));
    steel->SetDensity(7.5);
    part->SetMaterialStyle(steel, false);
  });
  // A new material makes the published values invalid until the next Ask, which gives 6 * 7.5 =
  // 45.
  EXPECT_FALSE(Mass().AreOWxMassPropertiesValid(nullptr, 0));
  EXPECT_NEAR(Ask().mass, 45, 1e-9);
  EXPECT_NEAR(Ask(kSolid).mass, 45, 1e-9);
  ASSERT_TRUE(part->Undo());
  EXPECT_NEAR(Ask().mass, 6, 1e-9);
  Ask();
  ExpectStored(part);
  EXPECT_TRUE(Mass().IsMassPropertiesAvailable({}, HWxGUID(), 0)) << "nothing to compute in an opened part";
  EXPECT_TRUE(Mass().AreOWxMassPropertiesValid(nullptr, 0));
  EXPECT_NEAR(Mass().PublishedState().mass, 6, 1e-9);
  EXPECT_NEAR(Ask().mass, 6, 1e-9);
}

TEST_F(MassProp, ArePublishedAndTakenBack) {
  Block(1, 2, 3);
  EXPECT_FALSE(Mass().AreOWxMassPropertiesValid(nullptr, 0));
  Ask();
  EXPECT_TRUE(Mass().AreOWxMassPropertiesValid(nullptr, 0));
  EXPECT_NEAR(Mass().PublishedState().mass, 6, 1e-9);
  ASSERT_TRUE(part->Undo());
  // Nothing was asked of the empty part yet, so nothing valid is published for it. The Redo below
  // brings the block's values back without an Ask.
  EXPECT_FALSE(Mass().AreOWxMassPropertiesValid(nullptr, 0));
  Ask();
  EXPECT_EQ(Mass().PublishedState().mass, 0);
  ASSERT_TRUE(part->Redo());
  EXPECT_TRUE(Mass().AreOWxMassPropertiesValid(nullptr, 0));
  EXPECT_NEAR(Mass().PublishedState().mass, 6, 1e-9);
  Requestor other;
  other.hasDensity = true;
  other.density = 5;
  EXPECT_NEAR(Ask(0, other).mass, 30, 1e-9);
  EXPECT_NEAR(Mass().PublishedState().mass, 6, 1e-9) << "with a density that is not the document's";
}

TEST_F(MassProp, OfAFlatPatternAreItsOwn) {
  Block(1, 2, 3);
  const auto flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  // 6 * 2 * 1 gives 12 against the 6 of the primary part, so each answer tells which of the two
  // was weighed.
  flat->GetPart()->GetStoredSolidBody()->SetModelerBody(::Block(6, 2, 1));
  ASSERT_TRUE(flat->GetPart()->UpdateComponent(false, nullptr).IsOk());
  EXPECT_NEAR(Ask().mass, 6, 1e-9);
  ASSERT_TRUE(part->SwitchActiveRepresentation(flat->GetGUID()));
  EXPECT_NEAR(Ask().mass, 12, 1e-9);
  EXPECT_NEAR(Ask(kSolid).mass, 12, 1e-9);
  State state;
  EXPECT_TRUE(Mass().GetPartMassProperties({}, state, part->GetPrimaryPart(), 0));
  EXPECT_NEAR(state.mass, 6, 1e-9);
  // A default GUID stands for the active representation, which is now the flat one.
  EXPECT_EQ(Mass().GetMassProp(HWxGUID(), 0), flat->GetMassProp(false, 0));
  ASSERT_TRUE(part->SwitchToPrimaryRepresentation());
  EXPECT_NEAR(Ask().mass, 6, 1e-9);
}

TEST_F(MassProp, OfARolledBackPartDoNotStay) {
  Block(2, 2, 2);
  Block(1, 1, 1);
  const UloRef<QNxFeature> second = part->GetPart()->GetAllFeatures()[1];
  ASSERT_TRUE(part->GetPart()->Rollback(second, true).IsOk());
  EXPECT_FALSE(Mass().IsMassPropertiesAvailable({}, HWxGUID(), 0));
  // 8 is the first block alone. It must not outlive the rollback, after which both count: 8 + 1.
  EXPECT_NEAR(Ask().mass, 8, 1e-9);
  part->GetPart()->EndRollback();
  EXPECT_NEAR(Ask().mass, 9, 1e-9);
}

namespace {
class Counter final : public UloObjectObserver {
 public:
  bool OnEvent(const UloEvent* event) override {
    codes.push_back(event->Event());
    return false;
  }
  std::vector<uint32_t> codes;
};
}  // namespace

TEST_F(MassProp, KeepWhatTheUserHasSet) {
  Block(1, 2, 3);
  Counter heard;
  UloNotifier::NotifyOnEventTo(part.Get(), UloEventSet::Of({18, 19}, UloNotifier::kPost), &heard);
  const HWxGUID active;

  Mass().SetMass(30, active, kSolid, false, nullptr);
  Mass().SetMass(30, active, kSolid, false, nullptr);
  EXPECT_EQ(heard.codes, std::vector<uint32_t>{18}) << "the second time it is the same";
  const State one = Ask(kSolid), whole = Ask();
  EXPECT_EQ(one.mass, 30);
  EXPECT_EQ(one.massOverride, State::eByUser);
  // 30 over a volume of 6. The moments keep the shape and take the new mass: 30 / 12 times 13, 10
  // and 5.
  EXPECT_NEAR(one.density, 5, 1e-9);
  ExpectMoments(one, 32.5, 25, 12.5);
  EXPECT_EQ(whole.mass, 30);
  EXPECT_EQ(whole.massOverride, State::eFromOnlyBody);
  ExpectMoments(whole, 32.5, 25, 12.5);

  Block(1, 1, 1, {5, 0, 0});
  EXPECT_NEAR(Ask().mass, 31, 1e-9) << "of one body only";
  Mass().SetPartMass(62, part->GetPart());
  // Setting a mass for the part publishes it at once, without an Ask.
  EXPECT_EQ(Mass().PublishedState().mass, 62);
  EXPECT_EQ(Ask().mass, 62);
  EXPECT_NEAR(Ask().density, 62.0 / 7, 1e-9);
  Requestor computed;
  computed.massMode = MPFLAGS::eComputed;
  // Computed mode passes over the part's 62, yet keeps the 30 set on the body and adds 1 for the
  // second block.
  EXPECT_NEAR(Ask(0, computed).mass, 31, 1e-9);
  part->GetMaterialStyle()->SetDensity(2);
  EXPECT_EQ(Ask().mass, 62);

  // Both overrides have to go, the body's and the part's, before the density counts again: 7 * 2 =
  // 14.
  for (uint32_t body : {kSolid, 0u}) Mass().SetMass(IFxMassProp::kNoOverride, active, body, false, nullptr);
  EXPECT_NEAR(Ask().mass, 14, 1e-9);
  Mass().SetPartVolume(70, part->GetPart());
  EXPECT_EQ(Ask().volume, 70);
  EXPECT_NEAR(Ask().mass, 14, 1e-9);
  Mass().SetPartVolume(IFxMassProp::kNoOverride, part->GetPart());
  EXPECT_NEAR(Ask().volume, 7, 1e-9);
  // The changes of mass are heard as 18 (30, 62 and the two removals), setting and removing the
  // volume as 19. The repeated 30 made no event.
  EXPECT_EQ(heard.codes, (std::vector<uint32_t>{18, 18, 18, 18, 19, 19}));
  Mass().SetPartMass(5, UloRef<UloIDed>(part->GetAppSegment()->GetRoot(0)));
  EXPECT_NEAR(Ask().mass, 14, 1e-9) << "no part";
}

TEST_F(MassProp, FitAMassOfTheUsersOwn) {
  part->GetMaterialStyle()->SetDensity(2);
  Block(1, 2, 3);
  for (uint32_t body : {0u, kSolid}) {
    // Zero is a mass like another and not the absence of an override, so moments and density must
    // come out as 0 too.
    for (double mass : {0.0, 30.0}) {
      SCOPED_TRACE(testing::Message() << body << ": " << mass);
      Mass().SetMass(mass, HWxGUID(), body, false, nullptr);
      ExpectMoments(Ask(body), mass / 12 * 13, mass / 12 * 10, mass / 12 * 5);
      Ask();
      const State& shown = Mass().PublishedState();
      EXPECT_EQ(shown.mass, mass);
      EXPECT_NEAR(shown.density * shown.volume, mass, 1e-9);
    }
    // The part's override goes before it is the body's turn, whose mass it would hide. The body
    // keeps its 30, which is what gets stored below.
    Mass().SetMass(body ? 30 : IFxMassProp::kNoOverride, HWxGUID(), body, false, nullptr);
  }
  ExpectStored(part);
  const State& stored = Mass().GetMassProp(HWxGUID(), 0)->GetState();
  EXPECT_TRUE(stored.valid & State::eInertia);
  ExpectMoments(stored, 32.5, 25, 12.5);
}

TEST_F(MassProp, OfBodiesFromOtherDocumentsAreAskedThere) {
  Part other;
  ASSERT_TRUE(other->ProcessChangeRequest(RQxBaseCreateRequest::Block(other->GetPart(), 1, 2, 5)).IsOk());
  other.Save();
  UFRxRep* rep = part->GetUFRxRep();
  UFRxInstance* there = rep->AddInstance(HWxPathLocation(HWxPath(other.File())));
  Block(1, 1, 1);
  const UloRef<QNxPart> itself = part->GetPart();
  // Body 77 takes its values from the document behind the instance: 1 * 2 * 5 = 10. That document
  // had to be saved first, as the instance names it by its file.
  Mass().AddMassProp(itself, 77);
  Mass().SetBodyReference(itself, 77, there, 0);
  EXPECT_EQ(Mass().GetBodyReferenceCount(), 1u);
  EXPECT_NEAR(Ask(77).mass, 10, 1e-9);
  constexpr uint32_t ofEarlierReleases = 2;
  Mass().SetBodyReference(itself, 77, nullptr, 0);
  Mass().SetBodyReference(itself, 77, there, ofEarlierReleases);
  Mass().InvalidateInstanceMassProps(there);
  EXPECT_NEAR(Ask(77).mass, 10, 1e-9);
  EXPECT_NEAR(Ask().mass, 11, 1e-9);

  // Without the document there is nothing to add.
  there->SetSuppressed(true);
  Mass().InvalidateInstanceMassProps(there);
  EXPECT_FALSE(Mass().IsMassPropertiesAvailable({}, HWxGUID(), 77));
  EXPECT_EQ(Ask(77), State());
  EXPECT_NEAR(Ask().mass, 1, 1e-9);

  // A part that consists of itself is no endless one.
  part.Save();
  Mass().SetBodyReference(itself, 77, nullptr, 0);
  Mass().SetBodyReference(itself, 77, rep->AddInstance(HWxPathLocation(HWxPath(part.File()))), 0);
  // The mass computed above has to be dropped, or Ask could answer with it and never walk the
  // circle.
  Mass().GetMassProp(HWxGUID(), 0)->Invalidate();
  EXPECT_GT(Ask().mass, 0);
}

TEST_F(MassProp, TakesOnlySoundNumbers) {
  Block(1, 1, 1);
  for (const double mass : {std::nan(""), std::numeric_limits<double>::infinity(), -5.}) {
    Mass().SetMass(mass, HWxGUID(), 0, false, nullptr);
    // A refused number leaves the computed mass of 1 in place.
    EXPECT_NEAR(Ask().mass, 1, 1e-9);
  }
}
