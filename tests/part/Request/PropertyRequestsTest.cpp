/*
 * Requests that make, change and remove properties and property sets are run on a part, and what
 * they leave is read back from its property manager or from the error code. The fixture supplies a
 * new part for each test and hands the manager to the requests that go through Run. Within a test
 * the steps build on each other, so their order matters. The last two tests go by way of text
 * lines.
 */
#include "Request/Properties/PropertyReq.h"
#include "Request/Properties/PropertySetReq.h"
#include "Request/Properties/PropertySetsReq.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RequestChecks.h"

namespace {
constexpr HWxGUID kCustom{L"{9929ADB8-6407-413E-B3DC-CB9AD2F564B7}"}, kOwn = HWxGUID::FromName("a set of the test");

struct Properties : testing::Test {
  OWxPropertyManager* Manager() const { return part->GetOWxPropertyManager({}); }
  OWxPropertySet* Set(const HWxGUID& format = kCustom) const { return Manager()->PropertySet(format); }

  template <class Request>
  HWxResult Run(Request* request) {
    const SmartPtr<Request> held = request;
    // A property request without a manager is refused with 0xE04B6919, as the end of the first
    // test shows.
    request->SetPropertyMgr(Manager());
    return part->ProcessChangeRequest(held);
  }
  HWxResult Create(const std::wstring& name, PROPVARIANT value, uint32_t id = 0) {
    // The request gets the address of the parameter, which is good until Run returns.
    return Run(new RQxCreatePropertyRequest(kCustom, name, &value, id));
  }
  HWxResult Edit(uint32_t id, PROPVARIANT value) { return Run(new RQxEditPropertyValueRequest(&value, id, kCustom)); }

  Part part;
};
}  // namespace

TEST_F(Properties, AreMadeChangedAndRemoved) {
  ASSERT_OK(Create(L"Weight", {2.5}, 7));
  ASSERT_OK(Create({}, {2.5}));  // without a name there is nothing to make
  EXPECT_EQ(Create(L"Weight", {1.0}).Code(), 0xE04B6915);
  // The last argument picks the name: false changes Name, true InternalName.
  ASSERT_OK(Run(new RQxEditPropertyNameRequest(L"Mass", 7, kCustom, false)));
  ASSERT_OK(Run(new RQxEditPropertyNameRequest(L"mass", 7, kCustom, true)));
  ASSERT_OK(Create(L"Place", {1.0}, 8));
  // The name of property 8 and an empty one fail alike, and Name stays Mass.
  for (const wchar_t* name : {L"Place", L""}) {
    EXPECT_EQ(Run(new RQxEditPropertyNameRequest(name, 7, kCustom, false)).Code(), 0xE04B6915);
  }
  EXPECT_EQ(Set()->Property(7)->Name(), L"Mass");
  EXPECT_EQ(Set()->Property(7)->InternalName(), L"mass");
  // A text given to a number is stored as a number, 4.5 here, while a bool takes the number's
  // place as it is.
  const struct {
    PROPVARIANT value, stored;
  } values[] = {{{3.5}, {3.5}}, {{std::wstring(L"4.5")}, {4.5}}, {{true}, {true}}};
  for (const auto& test : values) {
    ASSERT_OK(Edit(7, test.value));
    EXPECT_EQ(Set()->Property(7)->PropVariant(), test.stored);
  }
  // Undone here, the removal leaves property 7 in place for the lasting one in the next line.
  ExpectUndone(part, [&](KVxPartDoc*) { return Run(new RQxRemovePropertyRequest(kCustom, 7)); });
  ASSERT_OK(Run(new RQxRemovePropertyRequest(kCustom, 7)));
  // Three codes tell apart a missing property, a missing set and a missing manager.
  EXPECT_EQ(Edit(7, {1.0}).Code(), 0xE04B691A);
  EXPECT_EQ(Run(new RQxRemovePropertyRequest(kOwn, 7)).Code(), 0xE04B6918);
  EXPECT_EQ(part->ProcessChangeRequest(new RQxRemovePropertyRequest(kCustom, 7)).Code(), 0xE04B6919);
}

TEST_F(Properties, SetsComeAndGo) {
  ASSERT_OK(part->ProcessChangeRequest(new RQxCreatePropertySetRequest(L"Own", kOwn)));
  EXPECT_EQ(part->ProcessChangeRequest(new RQxCreatePropertySetRequest(L"Own", kOwn)).Code(), 0xE04B6914);
  // The set is found by its format id, so kOwn still leads to it after the rename.
  ASSERT_OK(Run(new RQxEditPropertySetRequest(kOwn, L"Renamed")));
  EXPECT_EQ(Set(kOwn)->DisplayName(), L"Renamed");
  ASSERT_OK(part->ProcessChangeRequest(new RQxRemovePropertySetRequest(kOwn)));
  EXPECT_FALSE(Set(kOwn));
  EXPECT_EQ(part->ProcessChangeRequest(new RQxRemovePropertySetRequest(kOwn)).Code(), 0xE04B6918);
}

TEST_F(Properties, AreReplayedAsTexts) {
  ExpectReplays(part, [&](KVxPartDoc* document) {
    HWX_TRY(document->ProcessChangeRequest(new RQxCreatePropertySetRequest(L"Own", kOwn)));
    HWX_TRY(Run(new RQxEditPropertySetRequest(kOwn, L"Renamed")));
    HWX_TRY(Create(L"Colour", {std::wstring(L"red")}));
    HWX_TRY(Create(L"Finish", {std::wstring()}, 9));
    HWX_TRY(Run(new RQxEditPropertyNameRequest(L"Paint", 9, kCustom, false)));
    HWX_TRY(Edit(9, {std::wstring(L"matt")}));
    // Made just to be removed, so that a removal is among the replayed lines.
    HWX_TRY(Create(L"Gone", {std::wstring()}, 10));
    return Run(new RQxRemovePropertyRequest(kCustom, 10));
  });
  EXPECT_EQ(Set()->Property(L"Paint")->Value(), L"matt");
}

TEST_F(Properties, LinesMayLeaveKeysOut) {
  // The third line names the set that the first one makes, so its error is about the manager and
  // not about a missing set, which would be 0xE04B6918. An error of 0 stands for success.
  const struct {
    const wchar_t* line;
    uint32_t error;
  } cases[] = {
      {L"Create PropertySet | PropertySetName = String \"A\" | PropertySetFMTID = String "
       L"\"{9929ADB8-6407-413E-B3DC-CB9AD2F564B8}\" |;",
       0},
      {L"Edit PropertySet Name | PropertySetName = String \"A\" |;", 0xE04B691C},
      {L"Remove PropertySet | PropertyManagerId = String \"none\" | PropertySetFMTID = String "
       L"\"{9929ADB8-6407-413E-B3DC-CB9AD2F564B8}\" |;",
       0xE04B6919},
  };
  for (const auto& test : cases) {
    const HWxResult result = Replay(part, {test.line});
    EXPECT_EQ(result.IsOk() ? 0 : result.Code(), test.error) << testing::PrintToString(std::wstring(test.line));
  }
}
