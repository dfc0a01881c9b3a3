/*
 * Tests what becomes of stored browser entries when a part is opened: classes must keep the
 * identity files know them by, older revisions must be readable, and entries that are damaged or
 * of an unknown class must not keep the part from opening. The harder cases save the browser
 * segment to bytes, change a few of them, seal the result, put it into the closed file and open
 * the part again. The last test stays in memory and gives living entries a subject that does not
 * suit them.
 */
#include <algorithm>
#include <cstring>

#include "EntryTestBase.h"
#include "browser/features/KVxFaceLoopEntry.h"
#include "browser/model/KVxFolderEntry.h"
#include "browser/model/KVxViewRepEntry.h"
#include "gz/GZxDesignViewManager.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxMesh.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxImportFileObject.h"
#include "qn/node/QNxNamedNodes.h"
#include "qn/sketch/QNxSketch.h"
#include "support/OlderForm.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "ulo/UloDump.h"
#include "ulo/UloLoader.h"
#include "ulo/UloSegmentType.h"
#include "ulo/UloStream.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// By what the classes of entries are found in every file there is.
struct StoredClass {
  const char* name;
  const wchar_t* guid;
  uint16_t revision;
  const char* base;
};
// The list is made by expanding each line of EntryClasses.def, with the names of class and base
// turned into strings. A class that is not in that list is not checked here.
constexpr StoredClass classes[] = {
#define ENTRY_CLASS(Name, guid, revision, Base) {#Name, guid, revision, #Base},
#include "EntryClasses.def"
#undef ENTRY_CLASS
};
constexpr const wchar_t* kBrowser = L"KvBrowserSegment";
}  // namespace

TEST(StoredEntries, KeepTheIdentityOfTheirClass) {
  for (const StoredClass& stored : classes) {
    const UloMetaType* type = UloMetaType::Get(stored.name);
    // A class that cannot be found by its name ends the test, since the checks after this one need
    // the type.
    ASSERT_TRUE(type) << stored.name;
    EXPECT_EQ(type->GetID(), HWxGUID(stored.guid)) << stored.name;
    EXPECT_EQ(type->GetRevID(), stored.revision) << stored.name;
    EXPECT_EQ(type->Base()->Name(), stored.base) << stored.name;
  }
}

TEST_F(Entries, OfOlderRevisionsAreRead) {
  const UloRef<KVxFaceLoopEntry> loop(UloRef<LHxEntry>(Ask(Make<QNxMatchedLoop>())));
  ASSERT_TRUE(loop->Loop());
  part->GetPart()->SetBrowserLabel(L"Bracket");  // the title is another one after opening
  const std::string tree = ShownTree(part);
  // The object id is what finds the entry again, because references do not outlive the opening.
  const uint32_t id = loop->GetObjectId();
  // Only the classes are written at revision 0; the segment itself keeps its present version.
  OpenOlder(part, {{kBrowser,
                    {{"KVxPartEntry", 0}, {"KVxFolderEntry", 0}, {"KVxFaceLoopEntry", 0}},
                    part->GetBrowserSegment()->GetType()->HighestVersion()}});
  EXPECT_EQ(ShownTree(part), tree);
  const UloRef<KVxFaceLoopEntry> read(part->GetBrowserSegment()->Find(id));
  ASSERT_TRUE(read);
  // The entry survives without its loop, though it had one before it was written at revision 0.
  EXPECT_FALSE(read->Loop());
  ExpectStored(part);
}

// A field of each class of entries is damaged in turn. The part opens, and its browser works with what is left.
TEST_F(Entries, ThatAreDamagedAreLeftOut) {
  Ask(Make<QNxMatchedLoop>());
  const UloSegment& segment = *part->GetBrowserSegment();
  // The description of the segment and its bytes are taken while the part is open, since the
  // segment goes away with it.
  const UloFile::Segment row{segment.GetName(), segment.TypeName(), segment.GetType()->HighestVersion()};
  UloOutline outline;
  // The outline tells where each field of each object begins in the bytes, which is how the loop
  // below finds its target.
  const std::vector<std::byte> whole = UloLoader::Save(*part->GetBrowserSegment(), &outline);
  part.Save();
  part.Close();

  std::set<std::string_view> done;
  for (const UloOutline::Object& object : outline.objects) {
    // Passes over objects that are no entries, and entries of a class that has had its turn, so
    // the first object of each class stands for the rest.
    if (!LHxEntry::Meta()->IsMetaBaseOf(object.type) || !done.insert(object.type->Name()).second) continue;
    SCOPED_TRACE(object.type->Name());
    // Every round starts from the undamaged bytes, so exactly one field is wrong at a time.
    std::vector<std::byte> bytes = whole;
    std::memset(bytes.data() + outline.fields[object.firstField + 1].from, 0xFF, 4);  // the subject
    // Sealing has to come after the change and before the bytes go into the file.
    UloLoader::Seal(bytes);
    ReplaceSegments(part, {{row, bytes}});
    part.Open();
    ASSERT_TRUE(part.Get());
    // The text is not compared; building it makes the browser walk all that is left.
    ShownTree(part);
    const UloRef<KVxEntryBase> top(part->GetBrowserRoot());
    // The damaged entry may have been the root, and then there is nothing to touch.
    if (top) top->Touch(part->GetEntryManager().Get(), KVxEntryBase::E_All);
    part->GetPart()->SetBrowserLabel(L"renamed");
    part.Close();
  }
  // Without this the test would also pass if the loop had found no entries at all.
  EXPECT_GE(done.size(), 6u);
}

TEST_F(Entries, OfAModuleThatIsNotLoadedAreLeftOut) {
  const LHxEntry::Entries before = root->Children(anywhere);
  const auto loop = Make<QNxMatchedLoop>();
  loop->SetBrowserLabel(L"Loop");
  ASSERT_TRUE(Ask(loop));
  const std::string tree = ShownTree(part);
  const UloSegment& segment = *part->GetBrowserSegment();
  const UloFile::Segment row{segment.GetName(), segment.TypeName(), segment.GetType()->HighestVersion()};
  std::vector<std::byte> bytes = UloLoader::Save(*part->GetBrowserSegment());
  part.Save();
  part.Close();
  const std::string_view name = "KVxFaceLoopEntry";
  // The first place with the class name becomes "QVxFaceLoopEntry". The name keeps its length, so
  // nothing behind it moves, but it no longer leads to the class.
  const auto at = std::search(bytes.begin(), bytes.end(), name.begin(), name.end(),
                              [](std::byte a, char b) { return a == std::byte(b); });
  ASSERT_NE(at, bytes.end());
  *at = std::byte{'Q'};
  UloLoader::Seal(bytes);
  ReplaceSegments(part, {{row, bytes}});
  part.Open();
  const UloRef<LHxEntry> top = part->GetBrowserRoot();
  // The numbers are compared and not the entries, because those in before belong to the part as it
  // was before it was closed. They were counted before the loop got its entry, so only that one
  // may be missing.
  EXPECT_EQ(top->Children(anywhere).size(), before.size());
  EXPECT_LT(ShownTree(part).size(), tree.size());
  // The part must still take changes, not merely open.
  EXPECT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3)).IsOk());
  ExpectStored(part);
}

// As a damaged file may have it.
TEST_F(Entries, BearASubjectOfAnotherClass) {
  // The block comes first because the list below takes the first feature and the first body of the
  // part, and front() needs them to exist.
  ASSERT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 1, 2, 3)).IsOk());
  const UloRef<UloIDed> subjects[] = {Make<QNxBrowserFolder>(),
                                      Make<QNxMatchedLoop>(),
                                      Make<QNxMeshFolder>(),
                                      Make<QNxMeshFeature>(1u),
                                      Make<QNxUCS>(),
                                      Make<QNxPoint3>(WrgPoint3d()),
                                      Make<QNxDirectFeature>(),
                                      Make<QNxPointCloudFolder>(),
                                      Make<QNxImportFileObjectCollector>(L"file"),
                                      Make<QNxClientFeature>(L"AddIn", L"Kind", false),
                                      part->GetPart()->GetAllFeatures().front(),
                                      part->GetPart()->GetBodies().front(),
                                      part->GetBaseSketch(),
                                      part->GetDesignViewMgr()->CreateDesignView(L"view")};
  // Neither of these is among the subjects above, so every entry gets two that do not belong to
  // it.
  const UloRef<UloIDed> others[] = {part->GetDesignViewMgr(), Make<QNxTransform>()};
  for (const UloRef<UloIDed>& subject : subjects) {
    SCOPED_TRACE(subject.TypeOf()->Name());
    const Entry entry = Ask(subject);
    ASSERT_TRUE(entry);
    for (const UloRef<UloIDed>& other : others) {
      entry->SetSubject(other);
      // What the row shows is left open; the only demand is that no exception comes out.
      EXPECT_NO_THROW(Below(root).Row(entry));
      EXPECT_NO_THROW(entry->RefreshIcon());
    }
    // The right subject is put back, so later rounds do not meet an entry with a wrong one.
    entry->SetSubject(subject);
  }
}
