/*
 * Looks at the module as a whole: the applet and its binding to a document template, the chains of
 * extensions and client contexts, and the tables that describe segment types and loading states.
 * Much of this is shared by the whole process, such as the template server, the host and the heads
 * of the chains. The tests therefore compare with values taken beforehand, reset the flags they
 * set, and expect each chain to end as it began. The numbers for the schemas record the contents
 * of the migration tables and have to be updated along with them.
 */
#include <gtest/gtest.h>

#include "Main/Document/KVxFeatureDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/KVxApplet.h"
#include "Main/KVxDocTemplateBridge.h"
#include "Main/KVxSVxClientContext.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxDocumentStates.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxUtil.h"
#include "qn/part/QNxPart.h"
#include "support/PartFixture.h"
#include "ulo/UloSegmentType.h"

TEST(Module, ReportsItselfAndHandsOutOneApplet) {
  EXPECT_EQ(HWxUtil::LoadedApplets(), std::vector<std::string>{"kelvo.dll"});
  EXPECT_EQ(KVxAppletInterface(), KVxAppletInterface());
  EXPECT_EQ(KVxSVxClientContext::Get(), nullptr);
}

TEST(Module, GivesTheTemplateItsSegmentTypesInOrder) {
  Part part;
  std::vector<std::wstring> names;
  for (UloSegmentType* type : part->GetDocTemplate()->GetSegmentTypes()) names.push_back(type->GetName());
  // Asserted because an element is removed next, and the names are then compared as a list of
  // eight.
  ASSERT_EQ(names.size(), 9u);
  names.pop_back();  // that of the attributes belongs to the styles
  EXPECT_EQ(names, (std::vector<std::wstring>{L"KvAppSegmentType", L"KvLHxSegmentType", L"KvResultSegmentType",
                                              L"KvHQxSegmentType", L"KvRvSegmentType", L"KvBrepSegmentType",
                                              L"OySceneSegmentType", L"OyDataSegmentType"}));
}

TEST(Module, ReadsOpenOptionsFromATranscript) {
  GZxDocTemplate docTemplate(HWxGUID::New(), L"Part", L".vqe");
  KVxDocTemplateBridge bridge(&docTemplate);
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  // A marker that is not null and must not be dereferenced. It shows that the bridge clears the
  // pointer even when the call fails.
  GZxOpenFileOptions* options = reinterpret_cast<GZxOpenFileOptions*>(1);

  // Without a transcript the call fails, and the code, position and source name of the error are
  // expected to stay exactly these.
  HWxResult result = bridge.CreateOpenFileOptions(nullptr, L"key", &options);
  EXPECT_EQ(result.Code(), 0xE04BA1D2u);
  EXPECT_EQ(result.Line(), 55);
  EXPECT_STREQ(result.Source(), "Main\\KVxDocTemplateBridge");
  EXPECT_EQ(options, nullptr);

  // Success does not mean that there are options: the result is OK and the pointer still null, so
  // a caller has to check both.
  EXPECT_TRUE(bridge.CreateOpenFileOptions(transcript, L"key", &options).IsOk());
  EXPECT_EQ(options, nullptr);
}

TEST(Module, NamesAPartAfterItsFile) {
  Part part;
  // A part that has not been saved has no file yet, which gives an empty name and not an error.
  EXPECT_EQ(QNxComponent::s_pInstanceNameFn(part->GetPart()), L"");
  part.Save();
  EXPECT_EQ(QNxComponent::s_pInstanceNameFn(part->GetPart()), L"part.vqe");
  part->ClearDocumentName();
  EXPECT_EQ(QNxComponent::s_pInstanceNameFn(part->GetPart()), L"part.vqe") << "that of its database";
}

TEST(Module, AsksTheProgramOfTheNewestClient) {
  {
    KVxDefaultServerClientContext server;
    EXPECT_EQ(KVxSVxClientContext::Get(), &server);
    WrgMatrix3d matrix = WrgMatrix3d::scaling(2);
    // The scaling that is passed in must not come through: the answer equals a default matrix.
    EXPECT_EQ(server.GetOccurrenceTransform(matrix), WrgMatrix3d());
    // Held by pointer so that it can go before the third, which was created later. Removing a
    // context from the middle must leave the newest one in charge.
    auto second = std::make_unique<KVxDefaultServerClientContext>();
    KVxDefaultServerClientContext third;
    second.reset();
    EXPECT_EQ(KVxSVxClientContext::Get(), &third);
  }
  EXPECT_EQ(KVxSVxClientContext::Get(), nullptr);
}

namespace {
// Writes down each call in order. The list is held by reference and so has to outlive the hooks.
struct Hooks final : KVxIAppletEx {
  explicit Hooks(std::vector<std::string>& called) : called(called) {}
  void OnAppletCreated(KVxIApplet*) override { called.push_back("created"); }
  void OnAppletDestroyed(KVxIApplet*) override { called.push_back("destroyed"); }
  bool OnBindTemplate(KVxIApplet*) override {
    called.push_back("binds");
    return false;  // nobody asks
  }
  // The answer depends on both pointers, which lets the test see that they arrive and that the
  // result is passed back.
  bool OnRelay(KVxIApplet*, void* a, void* b) override { return a == b; }
  void OnReleaseTemplate(KVxIApplet*) override { called.push_back("released"); }
  void OnTemplateBound(KVxIApplet*) override { called.push_back("bound"); }
  void OnBridgeCreated(KVxIApplet*) override { called.push_back("bridge"); }
  std::vector<std::string>& called;
};

// Runs one and the same test for the three kinds of extension, each of which has its own chain.
template <class Extension>
struct Extensions : testing::Test {};
using AllExtensions = testing::Types<KVxIAppletEx, KVxPartDocEx, KVxFeatureDocEx>;
}  // namespace

TEST(Applet, PutsPartDocumentsIntoTheTemplateAndTellsItsExtension) {
  GZxDocTemplate docTemplate(HWxGUID::New(), L"Part", L".vqe");
  std::vector<std::string> called;
  Hooks hooks(called);
  {
    // Lives in a block of its own, so that its destruction is recorded before the list is compared
    // and while the hooks still exist.
    KVxIApplet applet;
    EXPECT_TRUE(applet.BindDocTemplate(&docTemplate));
    EXPECT_TRUE(docTemplate.GetBridge());
    EXPECT_TRUE(dynamic_cast<KVxPartDoc*>(docTemplate.CreateNewDocument()));
    EXPECT_TRUE(applet.RelayToExtensions(&applet, &applet));
    EXPECT_FALSE(applet.RelayToExtensions(&applet, nullptr));
    applet.ReleaseDocTemplate();
    EXPECT_FALSE(docTemplate.GetBridge());
  }
  // The order is part of the contract: the extension is asked before the bridge exists and told
  // that the template is bound only after the bridge has been made.
  EXPECT_EQ(called, (std::vector<std::string>{"created", "binds", "bridge", "bound", "released", "destroyed"}));
}

TEST(Applet, KeepsTheEntriesOfItsServer) {
  GZxOleTemplateServer& server = *GZxApplet::PartOleTemplateServer();
  HWxHost& host = HWxHost::Get();
  GZxDocTemplate docTemplate(HWxGUID::New(), L"Part", L".vqe");
  KVxIApplet applet;
  // The server is shared with other tests, so the checks count from here and not from zero.
  const size_t before = server.Updates().size();
  const int unregistered = server.TimesUnregistered();
  applet.BindDocTemplate(&docTemplate);
  // An ordinary binding leaves the server's entries alone. Only the two flags of the host, set in
  // turn below, cause an update.
  EXPECT_EQ(server.Updates().size(), before);

  host.reregistered = true;
  applet.BindDocTemplate(&docTemplate);
  // Reset right after the one call, because the host is shared and later bindings would see the
  // flag.
  host.reregistered = false;
  ASSERT_EQ(server.Updates().size(), before + 1);
  EXPECT_EQ(server.Updates().back().keys,
            (std::vector<std::wstring>{L"CLSID\\%1\\NotInsertable", L"%2\\NotInsertable"}));
  EXPECT_EQ(server.Updates().back().registering, 1u);
  EXPECT_EQ(server.TimesUnregistered(), unregistered);

  host.unregistered = true;
  applet.BindDocTemplate(&docTemplate);
  host.unregistered = false;
  ASSERT_EQ(server.Updates().size(), before + 2);
  // Unregistering is an update as well, but one without keys, and it is counted separately.
  EXPECT_TRUE(server.Updates().back().keys.empty());
  EXPECT_EQ(server.TimesUnregistered(), unregistered + 1);
}

TYPED_TEST_SUITE(Extensions, AllExtensions);

TYPED_TEST(Extensions, UnlinkWhereverTheyStand) {
  // An extension stands in the chain before the test adds its own, and it has to be the head again
  // after each round.
  TypeParam* own = TypeParam::Head();
  ASSERT_TRUE(own);
  for (size_t first = 0; first < 3; ++first) {
    std::unique_ptr<TypeParam> one[3];
    for (auto& extension : one) extension = std::make_unique<TypeParam>();
    EXPECT_EQ(TypeParam::Head(), one[2].get());
    one[first].reset();
    // The newest extension is the head. Removing the first or second leaves one[2] there, and only
    // removing one[2] itself moves the head to one[1].
    EXPECT_EQ(TypeParam::Head(), one[first == 2 ? 1 : 2].get());
    one[(first + 1) % 3].reset();
    // One is left of the three and must be the head wherever it stood. With first = 1, the second
    // and third are gone and the head is one[0].
    EXPECT_EQ(TypeParam::Head(), one[(first + 2) % 3].get());
    one[(first + 2) % 3].reset();
    EXPECT_EQ(TypeParam::Head(), own);
  }
}

TEST(Schemas, HoldTheirRowsInOrder) {
  struct Expected {
    UloSegmentType* type;
    // The number of rows, of the types listed in all rows together, and of those types whose flag
    // is set.
    size_t migrations, types, flagged;
    uint32_t first, highest;
  };
  const Expected schemas[] = {
      {KVx::AppSegType(), 16, 7, 2, 0, 21},     {KVx::LHxSegType(), 9, 9, 5, 100, 108},
      {KVx::BrepSegType(), 8, 38, 0, 104, 107}, {KVx::RvSegType(), 221, 286, 20, 199, 314},
      {KVx::HQxSegType(), 11, 9, 4, 101, 111},  {KVx::OyDataSegType(), 1, 2, 0, 100, 100},
      {KVx::ResultSegType(), 0, 0, 0, 0, 0},    {KVx::OySceneSegType(), 0, 0, 0, 0, 0},
  };
  for (const Expected& expected : schemas) {
    const auto& rows = expected.type->Migrations();
    SCOPED_TRACE(testing::PrintToString(expected.type->GetName()));
    size_t types = 0, flagged = 0;
    for (const auto& row : rows) {
      types += row.types.size();
      for (const auto& type : row.types) flagged += type.flag;
    }
    EXPECT_EQ(rows.size(), expected.migrations);
    EXPECT_EQ(types, expected.types);
    EXPECT_EQ(flagged, expected.flagged);
    EXPECT_EQ(expected.type->HighestVersion(), expected.highest);
    // A table without rows counts as 0 here. The application's table also starts at 0 but has
    // rows, so the number of rows is needed to tell them apart.
    EXPECT_EQ(rows.empty() ? 0 : rows.front().version, expected.first);
    EXPECT_EQ(expected.type->IsRV(), expected.type == KVx::RvSegType());
  }
  EXPECT_EQ(KVx::RvSegType()->Migrations().back().migrator, L"KVxCleanBehindNodes");
  EXPECT_EQ(KVx::RvSegType()->LoadingContextMetaTypes().size(), 10u);
}

TEST(Schemas, LoadInFourStages) {
  std::vector<std::wstring> names;
  for (GZxDocumentState* state : KVx::DocumentStates()->States()) names.push_back(state->GetName());
  // Cutting the list makes the test independent of whether an earlier one added a state. If there
  // were fewer than four, empty names would fill it up and the comparison would fail.
  names.resize(4);  // a document with a construction environment adds more
  EXPECT_EQ(names, (std::vector<std::wstring>{L"Initialized", L"Viewed", L"Activated", L"FullyLoaded"}));
  EXPECT_EQ(KVx::DocumentStates()->InitializedState(), KVx::InitializedState());
}
