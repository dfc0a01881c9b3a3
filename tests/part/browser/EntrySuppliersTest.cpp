/*
 * Checks which entry the manager makes for a subject, where it puts it, and which prefix a kind of
 * node has. The requests go through the fixture's Ask, which fills in a context and hands it to
 * the manager. A repeated request leads back to the entry that is there, so the tests compare
 * identities and lists of parents and children.
 */
#include "EntryTestBase.h"
#include "browser/KVxBrowserEntries.h"
#include "browser/model/KVxEndOfComputeEntry.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxViewRepEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "lh/LHxExternalEntry.h"
#include "qn/body/QNxBody.h"
#include "qn/browser/EntryPrefixMapper.h"
#include "qn/browser/QNxBrowserNodes.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxMatched.h"
#include "ulo/UloStream.h"

namespace {
// A kind of feature that gets no entry when it is asked for without a class. It is registered at
// the end of the file.
class OtherFeature final : public QNxFeature {
  ULO_PERSISTENT(OtherFeature, QNxFeature, 0)
 public:
  using QNxFeature::QNxFeature;

 private:
  OtherFeature() = default;
};
}  // namespace

TEST_F(Entries, EachSubjectGetsTheFirstClassThatSuits) {
  const UloRef<QNxStopNode> end = part->GetPart()->GetStopNode();
  const UloRef<UloIDed> model = part->GetPart();
  // Without an asked class the subject alone decides, and an empty name means that no entry is
  // made. The stop node shows the difference: it gets an entry only when the class is named. An
  // asked base class still gives the derived one, as for the matched edge.
  struct Case {
    UloRef<UloIDed> subject;
    const UloMetaType* asked;
    const char* entry;
  };
  const Case cases[] = {
      {Make<QNxBrowserFolder>(), nullptr, "KVxFolderEntry"},
      {Make<QNxBodyFolder>(OWx::eSolid), nullptr, "KVxBodyFolderEntry"},
      {Make<QNxMatchedLoop>(), nullptr, "KVxFaceLoopEntry"},
      {Make<QNxMatchedEdge>(), KVxEntryBase::Meta(), "KVxFaceLoopEntry"},
      {part->GetDesignViewMgr()->CreateDesignView(L"view"), nullptr, "KVxViewRepEntry"},
      {end, nullptr, ""},
      {end, KVxEndOfComputeEntry::Meta(), "KVxEndOfComputeEntry"},
      {model, KVxViewRepFolderEntry::Meta(), "KVxViewRepFolderEntry"},
      {root, KVxFolderEntry::Meta(), "KVxFolderEntry"},
      {Make<OtherFeature>(nullptr, -2), nullptr, ""},
  };
  for (const Case& c : cases) EXPECT_STREQ(ClassOf(Ask(c.subject, c.asked)), c.entry) << c.subject.TypeOf()->Name();
}

TEST_F(Entries, ASubjectHasOneEntryUnderSeveralParents) {
  // Initialised from left to right, so b exists when the third entry is put below it.
  const Entry a = Ask(Make<QNxBrowserFolder>()), b = Ask(Make<QNxBrowserFolder>()),
              first = Ask(Make<QNxBrowserFolder>(), nullptr, b);
  const UloRef<QNxBrowserFolder> node = Make<QNxBrowserFolder>();
  const Entry entry = Ask(node, nullptr, a);
  // The anchor puts the entry in front of the one that is there already, which gives b the
  // children entry, first.
  KVxEntryCreateContext inFront;
  inFront.subject = node;
  inFront.parent = b;
  inFront.anchor = first;
  EXPECT_EQ(Ask(inFront), entry);
  EXPECT_EQ(entry->Parents(), (LHxEntry::Entries{a, b}));
  EXPECT_EQ(b->Children({}), (LHxEntry::Entries{entry, first}));
  // Asking again below a parent that it has adds nothing: the parents stay two.
  EXPECT_EQ(Ask(node, nullptr, a), entry);
  EXPECT_EQ(entry->Parents().size(), 2u);

  // With neither a parent nor an arrangement there is no place to put an entry.
  KVxEntryCreateContext nowhere;
  nowhere.subject = Make<QNxBrowserFolder>();
  EXPECT_FALSE(Ask(nowhere));
  KVxEntryCreateContext top;
  top.subject = part->GetPart();
  top.arrangement = part->GetDefaultArrangement();
  EXPECT_FALSE(Ask(top)) << "the part stands there already";
  EXPECT_EQ(part->GetDefaultArrangement()->TopEntries(), (LHxEntry::Entries{root}));
}

TEST(EntryPrefixes, BelongToTheKindOfTheNode) {
  const Part part;
  const std::pair<HWxGUID, uint32_t> prefixes[] = {
      {QNxExtrusion::g_guid, 0x60040028},
      {QNxExtrusion::g_guidSrf, 0x60040051},
      {KVxIconKeys<KVxFeatureEntry>::guidSharedExtrusionSrf, 0x60040051},
      {QNxMatchedEdge::Meta()->GetID(), 0x60040080},
      {QNxMatchedLoop::Meta()->GetID(), 0x60040080},
      {KVxFolderEntry::Meta()->GetID(), 0x604B2D9D},
  };
  // The expected text is loaded by its message number, so the test does not depend on the wording.
  for (const auto& [key, message] : prefixes) {
    EXPECT_EQ(EntryPrefixMapper::GetPrefix(key), HWxUtil::LoadHWxMessage(message));
  }
  EXPECT_EQ(KVx::GetExternalBrowserEntryType()->Name(), L"ExternalBrowserEntryType");
}

ULO_REGISTER(OtherFeature)
