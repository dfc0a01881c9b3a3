#include <gtest/gtest.h>

#include "Main/KVxApplet.h"
#include "Main/KVxDocTemplateBridge.h"
#include "Main/KVxSVxClientContext.h"
#include "Main/KVxSegmentTypes.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxDocumentStates.h"
#include "gz/GZxOpenFileOptions.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxUtil.h"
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
  GZxOpenFileOptions* options = reinterpret_cast<GZxOpenFileOptions*>(1);

  HWxResult result = bridge.CreateOpenFileOptions(nullptr, L"key", &options);
  EXPECT_EQ(result.Code(), 0xE04BA1D2u);
  EXPECT_EQ(result.Line(), 55);
  EXPECT_STREQ(result.Source(), "Main\\KVxDocTemplateBridge");
  EXPECT_EQ(options, nullptr);

  EXPECT_TRUE(bridge.CreateOpenFileOptions(transcript, L"key", &options).IsOk());
  EXPECT_EQ(options, nullptr);
}

TEST(Schemas, HoldTheirRowsInOrder) {
  struct Expected {
    UloSegmentType* type;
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
    EXPECT_EQ(rows.empty() ? 0 : rows.front().version, expected.first);
    EXPECT_EQ(expected.type->IsRV(), expected.type == KVx::RvSegType());
  }
  EXPECT_EQ(KVx::RvSegType()->Migrations().back().migrator, L"KVxCleanBehindNodes");
  EXPECT_EQ(KVx::RvSegType()->LoadingContextMetaTypes().size(), 10u);
}

TEST(Schemas, LoadInFourStages) {
  std::vector<std::wstring> names;
  for (GZxDocumentState* state : KVx::DocumentStates()->States()) names.push_back(state->GetName());
  names.resize(4);  // a document with a construction environment adds more
  EXPECT_EQ(names, (std::vector<std::wstring>{L"Initialized", L"Viewed", L"Activated", L"FullyLoaded"}));
  EXPECT_EQ(KVx::DocumentStates()->InitializedState(), KVx::InitializedState());
}
