/*
 * Checks which appearances survive a purge of the part's unused styles. The first test gives each
 * kind of user an appearance of its own, stores and reopens the part, purges, and expects exactly
 * the used names to remain; the second compares two modes of purging. An appearance has to be
 * added before something names it, because the helpers look it up by name. Both tests build on the
 * plate and pin that the base fixture supplies.
 */
#include <functional>

#include "Main/Representations/KVxPartRepresentation.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/SuppressReq.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxMaterialStyle.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "qn/feature/QNxFFColor.h"
#include "qn/units/QNxValueState.h"
#include "sheetmetal/FlatPattern.h"
#include "support/Colors.h"
#include "support/Cover.h"
#include "support/Family.h"
#include "support/RequestChecks.h"
#include "ulo/UloTransaction.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {

struct UsedStyles : Cover {
  UloRef<GZxStylesCollection> Collection(const wchar_t* name) {
    return part->GetLocalStylesManager()->GetStylesCollection(name);
  }
  // Returns what AddStyle hands back rather than the style passed to it.
  UloRef<GZxRenderingStyle> AddLook(const std::wstring& name) {
    return UloRef<GZxRenderingStyle>(
        Looks(part)->AddStyle(UloRef<GZxStyle>(GZxRenderingStyle::CreateStyle(Looks(part).Segment(), name))));
  }
  // The material takes its appearance before it is added. Nothing uses the material itself yet, so
  // by itself it does not protect that appearance from a full purge.
  UloRef<GZxMaterialStyle> AddMaterial(const std::wstring& name, const UloRef<GZxRenderingStyle>& look) {
    const auto materials = Collection(OWxStylesManager::c_MaterialCollection);
    const UloRef<GZxMaterialStyle> material(GZxMaterialStyle::CreateStyle(materials.Segment(), name));
    material->SetRenderingStyle(look, false);
    materials->AddStyle(material);
    return material;
  }
  void ColorBody(const UloRef<QNxFeature>& feature, const std::wstring& name) {
    EXPECT_OK(part->ProcessChangeRequest(new RQxBodyColorRequest({feature->GetOutputBody()}, Style(part, name))));
  }
  std::vector<std::wstring> Names() { return Looks(part)->GetStyleNames(); }
};

}  // namespace

TEST_F(UsedStyles, AreThoseThatAnythingInTheDocumentNames) {
  using Use = std::function<void(const std::wstring& name)>;
  // Each entry makes one thing in the document use the given name. They all run on the same part,
  // one after the other, so an entry must not take away the use that an earlier one made.
  const std::pair<const wchar_t*, Use> users[] = {
      {L"body", [&](const auto& name) { ColorBody(Plate(), name); }},
      {L"feature", [&](const auto& name) { EXPECT_OK(ColorFeature(part, Plate(), name)); }},
      {L"face",
       [&](const auto& name) {
         // Colours a single face of the plate, so the name belongs to that face and not to the
         // whole feature.
         const ZOxFACE face = zox::get_all_faces(Plate()->GetOutputBody()->GetModelerBody()).front();
         EXPECT_OK(ColorFeature(part, Plate(), name, {face}));
       }},
      {L"suppressed feature",
       [&](const auto& name) {
         EXPECT_OK(ColorFeature(part, Pin(), name));
         // Coloured first and suppressed afterwards: the feature no longer adds to the body, but
         // would show the appearance again once it is resumed.
         SuppressData data({Pin()});
         EXPECT_OK(part->ProcessChangeRequest(new RQxSuppressRequest(&data)));
       }},
      {L"mark of a face",
       [&](const auto& name) {
         FFColorInfo* info = nullptr;
         FFColorInfo::make(E_FaceColor, name, info);
         // Frees the info that make handed out through the raw pointer, once the entry is done.
         const std::unique_ptr<FFColorInfo> own(info);
         const ZOxBODY block = Block(1, 1, 1);
         XTxFFColorUtil::AttachFFColorAttrib(zox::get_all_faces(block).front(), info, {}, true);
         EXPECT_OK(part->ProcessChangeRequest(
             new RQxBaseCreateRequest(block, part->GetPart(), true, false, true, {}, false, true)));
       }},
      {L"design view",
       [&](const auto& name) {
         const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
         const UloRef<GZxDesignView> master = views->GetActiveDesignView(false);
         // The body is coloured while the new view is active, then the master view returns. The
         // purge thus meets a use in a view that is not the active one.
         views->ActivateDesignView(views->CreateDesignView(L"own"));
         ColorBody(Plate(), name);
         views->ActivateDesignView(master);
       }},
      {L"text state",
       [&](const auto& name) { QNx::Make<QNxString>(part->GetPart()->GetFragment(), name, WrgPoint3d()); }},
      {L"flat pattern",
       [&](const auto& name) {
         // The flat pattern has a fragment of its own, so a search through the folded part's
         // fragment alone would miss this name.
         const auto fragment = AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part)->GetPart()->GetFragment();
         QNx::Make<QNxFFColor>(fragment, QNx::Make<QNxString>(fragment, L"feature", WrgPoint3d()), QNxFFColor::kFeature,
                               name, 0);
       }},
      {L"member of a family", [&](const auto& name) { MakeFamily(part, {L"Small"})->AppendRow({name}); }},
      {L"material", [&](const auto& name) { part->GetMaterialStyle()->SetRenderingStyle(Style(part, name), false); }},
      {L"material of a rule",
       [&](const auto& name) {
         // A chain: the default rule uses the material Sheet, which uses the appearance. Making
         // the rule the default is what keeps the chain alive, and the test later checks that
         // Sheet survives too.
         const auto rules = Collection(DYxSheetMetalRuleStyle::m_sSheetMetalCollectionName);
         const UloRef<DYxSheetMetalRuleStyle> rule(DYxSheetMetalRuleStyle::CreateStyle(rules.Segment(), L"Thin"));
         rule->SetMaterialStyle(AddMaterial(L"Sheet", Style(part, name)));
         rules->SetDefaultStyle(rules->AddStyle(rule));
       }},
      {L"part", [&](const auto& name) { part->SetRenderingStyle(Style(part, name)); }},
      {L"default", [&](const auto& name) { Looks(part)->SetDefaultStyle(Style(part, name)); }},
  };
  std::vector<std::wstring> used;
  for (const auto& [name, use] : users) {
    SCOPED_TRACE(HWxText::ToUtf8(name));
    // The appearance must exist before the entry runs, since most entries look it up by name.
    AddLook(std::wstring(L"Of a ") + name);
    use(std::wstring(L"Of a ") + name);
    used.push_back(std::wstring(L"Of a ") + name);
  }
  AddLook(L"Spare");
  // Purging after a reopen shows that the uses are found in a stored document as well. The colours
  // are taken after the reopen, so both sides of the later comparison come from the same state.
  part.Save();
  part.Close();
  part.Open();
  const std::string shown = ShownColors(part, Plate()->GetOutputBody());
  {
    UloTransaction transaction(L"purge");
    part->GetLocalStylesManager()->PurgeStyles(OWxLocalStylesManager::E_AllUnused);
    transaction.Commit();
  }
  // An exact comparison, order included. Spare must be gone, and so must whatever the part began
  // with: the last entries gave the material, the part and the default new appearances.
  EXPECT_EQ(Names(), used);
  EXPECT_TRUE(Collection(OWxStylesManager::c_MaterialCollection)->GetStyleByName(L"Sheet"));
  EXPECT_EQ(ShownColors(part, Plate()->GetOutputBody()), shown);
  // The purge ran in one transaction, so a single undo brings Spare back.
  ASSERT_TRUE(part->Undo());
  EXPECT_TRUE(Style(part, L"Spare"));
}

TEST_F(UsedStyles, UnusedOnesMayKeepWhatTheyReferTo) {
  const std::vector<std::wstring> before = Names();
  AddMaterial(L"Steel", AddLook(L"Grey"));
  const UloRef<OWxLocalStylesManager> styles = part->GetLocalStylesManager();
  // This mode judges by the references that exist when it starts. Nothing refers to Steel, so it
  // goes; Grey was still referred to by Steel and stays, although nothing needs it afterwards.
  styles->PurgeStyles(OWxLocalStylesManager::E_Unreferred);
  EXPECT_FALSE(Collection(OWxStylesManager::c_MaterialCollection)->GetStyleByName(L"Steel"));
  EXPECT_TRUE(Style(part, L"Grey"));
  // Steel was purged above, so the same pair is built again. The full purge removes both, because
  // being used by an unused material does not count.
  AddMaterial(L"Steel", Style(part, L"Grey"));
  styles->PurgeStyles(OWxLocalStylesManager::E_AllUnused);
  EXPECT_EQ(Names(), before);
}
