/*
 * Checks how the application data of a part is brought up to date from older stored revisions.
 * Most tests prepare a part, have OpenOlder reopen it with a given object revision or segment
 * version, and compare what was loaded with what that revision could hold. Values that must stay
 * the same, such as object counts and property revisions, are therefore read before the reopening.
 * One test leaves storage aside and clones the data to follow the use count of its appearance.
 */
#include "Main/Segments/KVxAppData.h"

#include <gtest/gtest.h>

#include "Main/Document/KVxTextStyleManager.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "hwx/HWxText.h"
#include "others/ow/OWxPropertyManager.h"
#include "others/xj/XJxBOM.h"
#include "others/yr/YRxStandards.h"
#include "qn/part/QNxSettings.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "ulo/UloCloneCommander.h"
#include "ulo/UloFile.h"

namespace {

constexpr uint32_t kVersion = 21;
const std::wstring kApp = L"KvAppSegment";
constexpr HWxGUID kDesign{L"{32853F0F-3444-11D1-9E93-0060B03C1CA6}"};

// Looks for the first occurrence of the class name in the segment's raw bytes and takes the two
// bytes after it as the revision, copied because they need not be aligned. The result stays 0xFFFF
// when the name does not occur.
uint16_t StoredRevision(const Part& part, const std::wstring& segment, std::string_view name) {
  uint16_t revision = 0xFFFF;
  std::unique_ptr<UloFile> file;
  EXPECT_TRUE(UloFile::Open(HWxText::ToUtf8(part.File()), file).IsOk());
  const HWxResult read = file->Read(segment, [&](UloFile::Bytes bytes) {
    const auto* text = reinterpret_cast<const char*>(bytes.data());
    const size_t at = std::string_view(text, bytes.size()).find(name);
    if (at != std::string_view::npos) std::memcpy(&revision, text + at + name.size(), sizeof revision);
    return HWxResult();
  });
  EXPECT_TRUE(read.IsOk());
  return revision;
}

// Sees the settings of the bill of materials on their way, between the reading of the objects and their restoring.
class Witness : public UloIDed {
  ULO_PERSISTENT(Witness, UloIDed, 0)
 public:
  // Static, because the object that appears on loading is not the one the test created. Tests have
  // to clear it before each opening.
  static inline std::vector<UloRef<UloIDed>> seen;

 protected:
  // Reads the packets attached to the segment's first root. The cast to a reference throws if a
  // packet is of another kind, so an unexpected packet cannot pass unnoticed.
  void Appeared() override {
    for (UloMigrationPacket* packet : UloMigrationPacket::PacketsOf(Segment()->GetRoot(0))) {
      seen.push_back(dynamic_cast<XJxBOMSettingsMigrationPacket&>(*packet).settings);
    }
  }
};
ULO_REGISTER(Witness)

}  // namespace

TEST(AppData, IsBroughtUpToDateFromEveryRevision) {
  // How many objects the upgrade adds, indexed by the revision read. Revision 1 gains 7 and
  // revision 4 gains 1; entry 0 only pads, as the loop starts at 1.
  constexpr size_t created[] = {0, 7, 5, 2, 1, 1, 1, 0, 0, 0};
  for (uint16_t revision = 1; revision <= 9; ++revision) {
    for (bool asMaterial : {true, false}) {
      SCOPED_TRACE(testing::Message() << revision << " " << asMaterial);
      Part part;
      part->CreateSTLMeshSettings();
      // The stored flag is the opposite of what the appearance suggests, so the result tells which
      // of the two was followed. With asMaterial true, revision 4 ignores the stored false and
      // yields true, while revision 5 yields the stored false.
      part->SetRenderAsMaterial(!asMaterial);
      if (!asMaterial) {
        part->SetRenderingStyle(
            UloRef<GZxRenderingStyle>(GZxRenderingStyle::CreateStyle(part->GetAppSegment(), L"Red")));
      }
      const size_t objects = part->GetAppSegment()->CountObjects();
      OpenOlder(part, {{kApp, {{"KVxAppData", revision}}, kVersion}});

      EXPECT_EQ(part->GetAppSegment()->CountObjects(), objects + created[revision]);
      const UloRef<KVxAppData> data = part->GetAppData();
      ASSERT_TRUE(data);
      EXPECT_TRUE(data->materialStyle.Get() && data->renderingStyle.Get() && data->sketchGridSettings.Get() &&
                  data->sketch3dSettings.Get() && data->modelingSettings.Get() && data->standardManager.Get() &&
                  data->lineStyleManager.Get() && data->textStyleManager.Get() && data->documentSettings.Get() &&
                  data->displaySettings.Get());
      EXPECT_EQ(data->sketch3dSettings->GetBendRadius(), L"2.500 mm");
      EXPECT_EQ(data->modelingSettings->GetSnapAngle(), L"5 deg");
      EXPECT_EQ(data->renderAsMaterial, revision < 5 ? asMaterial : !asMaterial);
      // The settings were created above, but only revision 9 carries them; from an older one they
      // come back null.
      EXPECT_EQ(data->stlMeshSettings.Get().IsNull(), revision < 9);
      // The upgrade must neither lose the use of the appearance nor count it twice.
      EXPECT_EQ(data->renderingStyle->GetUseCount(), 1);

      ExpectStored(part);
      part.Close();
      // Whatever revision was read, the file now holds the current one, 9.
      EXPECT_EQ(StoredRevision(part, kApp, "KVxAppData"), 9);
    }
  }
}

TEST(AppData, OfAnOldPartWithoutMaterialDoesNotShowOne) {
  // The first and last revisions for which the flag is worked out rather than read. Without a
  // material the answer is false, even though true was set, and whether or not there is an
  // appearance.
  for (uint16_t revision : {1, 4}) {
    for (bool hasLook : {true, false}) {
      SCOPED_TRACE(testing::Message() << revision << " " << hasLook);
      Part part;
      part->SetRenderAsMaterial(true);
      const UloRef<KVxAppData> data = part->GetAppData();
      data->materialStyle = nullptr;
      if (!hasLook) data->renderingStyle = nullptr;
      OpenOlder(part, {{kApp, {{"KVxAppData", revision}}, kVersion}});
      EXPECT_FALSE(part->ShouldRenderAsMaterial());
      EXPECT_TRUE(part->GetMaterialStyle()) << "it has one from now on";
    }
  }
}

TEST(AppData, OfAnUnknownRevisionIsRefused) {
  Part part;
  // Revision 0 lies below the first known one. The refusal is recorded on the segment, with the
  // code, source and line that the checks below expect.
  OpenOlder(part, {{kApp, {{"KVxAppData", 0}}, kVersion}});
  const HWxResult& refused = part->GetAppSegment()->LoadResult();
  EXPECT_EQ(refused.Code(), 0xE00203ED);
  EXPECT_STREQ(refused.Source(), "Main\\metaKVxAppData");
  EXPECT_EQ(refused.Line(), 106);
  EXPECT_FALSE(part->GetAppData());

  // The rest of the document is there.
  EXPECT_TRUE(part->GetPart());
  EXPECT_TRUE(part->ShouldRenderAsMaterial());
  // With no application data to hold the flag, setting it has no effect and the answer remains
  // true.
  part->SetRenderAsMaterial(false);
  EXPECT_TRUE(part->ShouldRenderAsMaterial());
  EXPECT_FALSE(part->GetMaterialStyle());
}

TEST(AppData, HandsTheSettingsOfTheBillOfMaterialsOver) {
  for (uint16_t revision = 5; revision <= 8; ++revision) {
    SCOPED_TRACE(revision);
    Part part;
    // Stored along with the part, so that it appears during the reopening and can look at the
    // packets before they are used up.
    Ulo::New<Witness>(part->GetAppSegment());
    Witness::seen.clear();
    OpenOlder(part, {{kApp, {{"KVxAppData", revision}}, kVersion}});
    std::vector<UloRef<UloIDed>> settings;
    // Only revisions 6 and 7 hand the settings over, and what the witness saw must be the very
    // object the part ends up with.
    if (revision == 6 || revision == 7) settings.push_back(part->GetBOM());
    EXPECT_EQ(Witness::seen, settings);
    EXPECT_TRUE(UloMigrationPacket::PacketsOf(part->GetAppData()).empty()) << "used up";
  }
}

TEST(AppData, CountsTheUseOfItsAppearance) {
  Part part;
  const UloRef<KVxAppData> data = part->GetAppData();
  const UloRef<GZxRenderingStyle> style = part->GetRenderingStyle();
  ASSERT_EQ(style->GetUseCount(), 1);
  // Created so that the clone has something to leave out: it shares the appearance and the text
  // styles with the original but does not get this manager.
  part->Create3DPrintMgr();

  UloCloneCommander commander;
  commander.Add(data);
  ASSERT_TRUE(commander.CloneObjects().IsOk());
  const UloRef<KVxAppData> clone(commander.Clones().front());
  EXPECT_EQ(clone->renderingStyle.Get(), style);
  EXPECT_EQ(clone->textStyleManager.Get(), data->textStyleManager.Get());
  EXPECT_TRUE(data->print3dManager.Get());
  EXPECT_FALSE(clone->print3dManager.Get());
  // The clone counts as a second user of the shared appearance, and deleting it gives that use
  // back.
  EXPECT_EQ(style->GetUseCount(), 2);
  Ulo::Delete(clone);
  EXPECT_EQ(style->GetUseCount(), 1);
}

TEST(AppData, PropertiesOfOlderPartsFollowMaterialAndAppearance) {
  struct Case {
    uint32_t version, id;
    std::wstring value;
  };
  // Each property with the segment version from which it is already expected in the file. The last
  // value joins the asset's library, the identifier and the asset's revision with number signs.
  const Case cases[] = {{11, 20, L"Steel"}, {12, 72, L"Grey"}, {13, 71, L"Metals#Steel-7#12"}};
  for (uint32_t stored = 10; stored <= 13; ++stored) {
    SCOPED_TRACE(stored);
    Part part;
    const UloRef<GZxMaterialStyle> steel(GZxMaterialStyle::CreateStyle(part->GetAppSegment(), L"Steel"));
    steel->SetIdentifier(L"Steel-7");
    steel->SetAsset(L"Metals", L"12");
    part->SetMaterialStyle(steel, false);
    part->SetRenderingStyle(UloRef<GZxRenderingStyle>(GZxRenderingStyle::CreateStyle(part->GetAppSegment(), L"Grey")));
    std::map<uint32_t, uint32_t> revisions;
    for (const Case& one : cases) {
      revisions[one.id] = part->GetOWxPropertyManager({})->Property(kDesign, one.id)->Revision();
    }
    OpenOlder(part, {{kApp, {}, stored}});

    OWxPropertyManager* properties = part->GetOWxPropertyManager({});
    for (const Case& one : cases) {
      const OWxProperty* property = properties->Property(kDesign, one.id);
      // Only properties newer than the stored version are filled in. From version 12, property 71
      // gets its value while 20 and 72 stay empty; from 10 all three are filled, and from 13 none.
      EXPECT_EQ(property->Value(), one.version > stored ? one.value : L"") << one.id;
      EXPECT_EQ(property->Revision(), revisions[one.id]);
    }
    // Filling the values in on opening must not look like an edit: revisions stay as they were,
    // and neither the properties nor the part count as changed.
    EXPECT_FALSE(properties->IsDirty() || part->IsModified());
    ExpectStored(part);
  }
}
