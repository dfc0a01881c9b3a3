/*
 * Mass properties are kept in a representation under a key for each body, with key 0 for the whole
 * part and one fixed key for the stored solid. The tests follow how entries come and go with the
 * bodies, and how a change of a body or its shape makes the values of the whole part invalid.
 * Others cover the references from bodies to the part files they come from, with their limit in
 * number. The last group checks the parameters that a flat pattern copies from the folded part.
 */
#include <gtest/gtest.h>

#include "others/ufr/UFRx.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/units/QNxReal.h"
#include "sheetmetal/FlatPattern.h"
#include "support/Bodies.h"
#include "support/PartFixture.h"
#include "ulo/UloStream.h"
#include "yl/JUxIFxMassProp.h"
#include "zo/entities/ZOxMassProp.h"

namespace {

// An entry under this key is there from the start. Neither RemoveMassProp nor matching with the
// bodies takes it away.
constexpr uint32_t kSolid = QNxPart::kStoredSolidId;

// Sets nothing but the mass and the flags of validity, so a comparison with Valid(x) also shows
// that no other value has crept in.
ZOxMassPropState Valid(double mass) {
  ZOxMassPropState state;
  state.mass = mass;
  state.valid = ZOxMassPropState::eAll;
  return state;
}

struct MassProps : testing::Test {
  // A representation without a part starts without any.
  UloRef<KVxPartRepresentation> Empty() {
    const auto manager = part->GetRepresentationManager();
    return UloRef<KVxPartRepresentation>(
        Ulo::New<KVxVQKFlatPatternPartRepresentation>(Ulo::SegmentOf(manager), HWxGUID::New(), nullptr, nullptr,
                                                      nullptr, nullptr, nullptr, HWxGUID(), HWxGUID(), manager));
  }
  // Asks with false, so no entry is requested. The result is used without a check, which relies on
  // key 0 having an entry whenever it is asked for.
  bool WholeIsValid() { return folded->GetMassProp(false, 0)->GetState().valid != 0; }

  Part part;
  UloRef<KVxPartRepresentation> folded = part->GetRepresentationManager()->GetPrimaryRepresentation();
};

}  // namespace

TEST_F(MassProps, AreKeptForTheWholePartAndItsBodies) {
  EXPECT_TRUE(folded->GetMassProp(false, kSolid));
  EXPECT_FALSE(folded->GetMassProp(false, 5));
  folded->SetMassPropState(Valid(3), 0);
  // With true a missing entry is made, and a new body makes the whole part invalid. That is why
  // its state is set again before the removals.
  const UloRef<ZOxMassProp> body = folded->GetMassProp(true, 5);
  EXPECT_EQ(folded->GetMassProp(false, 5), body);
  EXPECT_FALSE(WholeIsValid()) << "a body came";
  folded->SetMassPropState(Valid(3), 0);
  // None of these three keys changes anything: the whole part and the stored solid stay, and 77
  // has no entry. Only the removal of 5 makes the whole part invalid, and references to that entry
  // turn null.
  for (uint32_t kept : {0u, kSolid, 77u}) folded->RemoveMassProp(kept);
  EXPECT_TRUE(WholeIsValid());
  EXPECT_TRUE(folded->GetMassProp(false, kSolid));
  folded->RemoveMassProp(5);
  EXPECT_FALSE(WholeIsValid()) << "a body went";
  EXPECT_FALSE(body);
}

TEST_F(MassProps, OfTheWholePartStartAsThoseOfTheOnlyBody) {
  const UloRef<KVxPartRepresentation> none = Empty(), one = Empty();
  ASSERT_TRUE(none->GetMassProp(false, 0));
  EXPECT_EQ(none->GetMassProp(false, 0)->GetState(), ZOxMassPropState());

  ZOxMassPropState user = Valid(3);
  user.massOverride = ZOxMassPropState::eByUser;
  // The body gets its state before the whole part is first asked for, so the whole part starts as
  // a copy of it. The user's override moves along: the whole part has it afterwards and the body
  // no longer does.
  one->SetMassPropState(user, 5);
  EXPECT_EQ(one->GetMassProp(false, 0)->GetState(), user);
  EXPECT_EQ(one->GetMassProp(false, 5)->GetState().massOverride, ZOxMassPropState::eNotOverridden);
}

TEST_F(MassProps, FollowTheBodies) {
  const UloRef<QNxPart> itself = folded->GetPart();
  const auto body = QNx::Make<QNxBody>(itself->GetFragment(), ZOxBODY(), OWx::eSolid, true, true, false);
  XTxBodyManager* manager = XTxPartResultUtil::GetBodyManager(part->GetUloDb(), true);
  ASSERT_TRUE(manager);
  // The body manager has to know the node's id, even with an empty shape, for the body to count
  // when the entries are matched.
  manager->SetBody(body->GetNodeId(), {});
  folded->SetMassPropState(Valid(2), kSolid);
  folded->GetMassProp(true, 77);
  // Without a part nothing is matched, so the entry 77 survives although no body has that id. With
  // the part, 77 goes and the real body gets an entry.
  folded->SyncMassPropsWithBodies(nullptr);
  EXPECT_TRUE(folded->GetMassProp(false, 77));
  folded->SyncMassPropsWithBodies(itself);
  EXPECT_TRUE(folded->GetMassProp(false, body->GetNodeId()));
  EXPECT_FALSE(folded->GetMassProp(false, 77));
  EXPECT_EQ(folded->GetMassProp(false, kSolid)->GetState(), Valid(2)) << "the stored body stays";
}

TEST_F(MassProps, OfABodyGoWithItsShape) {
  const UloRef<QNxPart> itself = folded->GetPart();
  const UloRef<QNxFragment> fragment = itself->GetFragment();
  const auto body = [&](const ZOxBODY& shape, bool result) {
    return QNx::Make<QNxBody>(fragment, shape, OWx::eSolid, true, result, false);
  };
  const auto other = body({}, true), input = body(Block(1, 1, 1), false);
  const uint32_t changed = other->GetNodeId();
  const auto feature = QNx::Make<QNxFeature>(fragment, UloTemplateMgr::Get()->GetTemplate(QNxBase::g_guid), -2);
  // State 0 is what the feature takes in and state 1 what it puts out. A new shape for input
  // therefore reaches other only with the next update.
  feature->SetState(0, input);
  feature->SetState(1, other);
  EXPECT_FALSE(folded->GetMassProp(false, changed));
  EXPECT_TRUE(itself->UpdateComponent(false, nullptr).IsOk());
  EXPECT_TRUE(folded->GetMassProp(false, changed)) << "it came";

  auto* shown = GZx::InterfaceSet(part.Get())->Find<IFxMassProp>(HWxGuidForIFxMassProp());
  const auto calculate = [&] {
    // This works because an entry for the changed body exists by now. A new one would make the
    // whole part invalid again just after key 0 was set.
    for (uint32_t key : {0u, kSolid, changed}) folded->SetMassPropState(Valid(3), key);
    shown->UpdateOWxMassProperties(Valid(3), true, nullptr);
  };
  calculate();
  EXPECT_TRUE(itself->UpdateComponent(true, nullptr).IsOk());
  EXPECT_TRUE(WholeIsValid()) << "the shape is the same";
  // The block grows from 1 to 2 in volume. After the update the body, the whole part and the
  // values shown by the document are invalid, while the stored solid keeps its state.
  input->SetModelerBody(Block(2, 1, 1));
  EXPECT_TRUE(itself->UpdateComponent(false, nullptr).IsOk());
  EXPECT_EQ(folded->GetMassProp(false, changed)->GetState().valid, 0);
  EXPECT_EQ(folded->GetMassProp(false, kSolid)->GetState(), Valid(3));
  EXPECT_FALSE(WholeIsValid());
  EXPECT_FALSE(shown->AreOWxMassPropertiesValid(nullptr, 0));

  calculate();
  // Deleting the body is enough; its entry goes and the whole part becomes invalid without an
  // update.
  Ulo::Delete(other);
  EXPECT_FALSE(folded->GetMassProp(false, changed));
  EXPECT_FALSE(WholeIsValid());
}

TEST_F(MassProps, BodiesKeepWhereTheyComeFrom) {
  UFRxRep* rep = part->GetUFRxRep();
  Part other;
  // Saved so that there is a file for the instance to point to. The part also stays open, and its
  // rep is what the lookups below have to return.
  other.Save();
  UFRxInstance* there = rep->AddInstance(HWxPathLocation(HWxPath(other.File())));
  UFRxInstance* missing = rep->AddInstance(HWxPathLocation(HWxPath(L"missing.vqe")), 4);
  // A null instance for a body without a reference leaves nothing behind, as the next line can
  // still set one. A second instance for the same body is ignored.
  folded->SetBodyReference(5, nullptr);
  folded->SetBodyReference(5, there);
  folded->SetBodyReference(5, missing, 7);
  folded->SetBodyReference(3, missing);
  EXPECT_EQ(folded->GetBodyKeyForInstance(there), 5u) << "the first one stays";
  EXPECT_EQ(folded->GetBodyKeyForInstance(missing), 3u);
  EXPECT_EQ(folded->GetBodyKeyForInstance(nullptr), 0u);
  // The keys are appended in ascending order behind what the vector already holds, here the 9.
  std::vector<uint32_t> bodies{9};
  folded->GetBodyReferenceKeys(bodies);
  EXPECT_EQ(bodies, (std::vector<uint32_t>{9, 3, 5}));

  // The flag tells whether the body has a reference at all, the result whether a rep can be had
  // for it. A suppressed instance gives true with a null rep, a removed reference false.
  bool found = false;
  EXPECT_EQ(folded->GetBodyReferenceRep(5, &found), other->GetUFRxRep());
  EXPECT_TRUE(found);
  folded->SetBodyReference(7, there, 2);
  EXPECT_EQ(folded->GetBodyReferenceRep(7), other->GetUFRxRep()) << "as earlier releases call it";
  // A null instance removes the reference. Setting another one over it would be ignored.
  folded->SetBodyReference(7, nullptr);
  there->SetSuppressed(true);
  EXPECT_FALSE(folded->GetBodyReferenceRep(5, &found));
  EXPECT_TRUE(found);
  EXPECT_FALSE(folded->GetBodyReferenceRep(3));
  folded->SetBodyReference(5, nullptr);
  EXPECT_FALSE(folded->GetBodyReferenceRep(5, &found));
  EXPECT_FALSE(found);

  // These are 65536 bodies, and body 3 still has its reference, which makes 65537. Only 65535 are
  // kept, the most that a count of 16 bits can hold, so the last two are dropped.
  for (uint32_t body = 100; body < 100 + 0x10000; ++body) folded->SetBodyReference(body, there);
  bodies.clear();
  folded->GetBodyReferenceKeys(bodies);
  EXPECT_EQ(bodies.size(), 0xFFFFu) << "as many as can be stored";
}

TEST_F(MassProps, OfAPartThatIsOneOfItsBodiesHaveAnEnd) {
  // Key 0 also stands for the whole part, so a search for its values through this reference could
  // lead back to where it began. The call has to return all the same.
  folded->SetBodyReference(0, part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(L"missing.vqe"))));
  ZOxMassPropState whole;
  auto* shown = GZx::InterfaceSet(part.Get())->Find<IFxMassProp>(HWxGuidForIFxMassProp());
  EXPECT_TRUE(shown->GetMassProperties({}, whole, HWxGUID(), 0));
}

namespace {
struct ExtentParameters : testing::Test {
  UloRef<QNxReal> Named(const UloRef<QNxPart>& owner, const wchar_t* name, double value) {
    return QNx::Make<QNxReal>(owner->GetFragment(), name, value, false, false);
  }
  // Gives null if the flat pattern has no variable of that name or if it is not a QNxReal.
  UloRef<QNxReal> Copy(const wchar_t* name) {
    return UloRef<QNxReal>(flat->GetPart()->GetFragment()->FindVariable(name));
  }

  Part part;
  UloRef<KVxVQKFlatPatternPartRepresentation> flat = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part);
  UloRef<QNxPart> folded = part->GetPrimaryPart();
};
}  // namespace

TEST_F(ExtentParameters, AreCopiesOfTheNamedOnes) {
  // These names are taken in the flat pattern before the copies come. So "width" becomes
  // "width_1", and "depth" first tries "depth_1" and then adds to that, giving "depth_1_2".
  // "height" is free and stays.
  Named(flat->GetPart(), L"width", 1);
  Named(flat->GetPart(), L"depth", 1);
  Named(flat->GetPart(), L"depth_1", 1);
  const UloRef<QNxReal> height = Named(folded, L"height", 2);
  Named(folded, L"width", 3);
  Named(folded, L"depth", 4);
  Ulo::New<QNxRealCommentAttribute>(Ulo::SegmentOf(height), height, L"how high");
  EXPECT_TRUE(flat->GetPart()->UpdateComponent(false, nullptr).IsOk()) << "brings them up to date first";

  for (const auto& [name, value] : {std::pair(L"height", 2), {L"width_1", 3}, {L"depth_1_2", 4}}) {
    ASSERT_TRUE(Copy(name));
    EXPECT_EQ(Copy(name)->GetValue(), value);
    EXPECT_TRUE(Copy(name)->FindAttribute<QNxNoDeleteAttribute>());
    EXPECT_TRUE(Copy(name)->IsFlagOn(0x1010000));
  }
  EXPECT_EQ(Copy(L"height")->FindAttribute<QNxRealCommentAttribute>()->GetComment(), L"how high");
  // A changed source goes into the copy that exists. The same number of variables before and after
  // shows that no second copy was made.
  height->SetValue(5);
  const size_t count = flat->GetPart()->GetFragment()->Variables().size();
  flat->UpdateExtentParameters();
  EXPECT_EQ(Copy(L"height")->GetValue(), 5);
  EXPECT_EQ(flat->GetPart()->GetFragment()->Variables().size(), count);
}

TEST_F(ExtentParameters, GoWithTheirSourcesUnlessTheyAreUsed) {
  const auto unused = Named(folded, L"unused", 2), used = Named(folded, L"used", 3);
  flat->UpdateExtentParameters();
  const UloRef<QNxReal> copy = Copy(L"used"), twice = Named(flat->GetPart(), L"twice", 0);
  // The result of the parser is filled in by hand, and the copy is named as what the expression
  // depends on. This makes "used" count as used.
  QNxUnitEquationParser::Result read;
  read.valid = true;
  read.text = L"used * 2";
  twice->SetExpression(read, L"used * 2", {copy}, copy->GetUnitType());

  Ulo::Delete(unused);
  Ulo::Delete(used);
  // The update notices that the sources are gone. An unused copy is deleted with its source, but
  // one that an expression needs stays the same node and becomes a user parameter, without the
  // flags and the attribute against deletion.
  EXPECT_TRUE(flat->GetPart()->UpdateComponent(false, nullptr).IsOk());
  EXPECT_FALSE(Copy(L"unused"));
  ASSERT_EQ(Copy(L"used"), copy);
  EXPECT_TRUE(copy->IsUserParameter());
  EXPECT_FALSE(copy->IsFlagOn(0x1010000));
  EXPECT_FALSE(copy->FindAttribute<QNxNoDeleteAttribute>());
}
