/*
 * Checks what happens to a part when it is opened: segments that may be missing are made anew,
 * files that have moved are found, and views, sketches, units and locks are brought back. A test
 * usually prepares a part, saves and closes it, changes the file or a preference, opens it again
 * and compares. Part.Open opens without options; OpenWith goes to the document manager where
 * options or a failure matter. Preferences, document states and the manager outlive a document, so
 * several tests also check that they are left as they should be.
 */
#include <sys/inotify.h>
#include <unistd.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <map>

#include "Main/Document/KVxInit.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "Request/CombineRequest.h"
#include "browser/features/KVxFeatureEntry.h"
#include "gz/GZxChangeRequest.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxDocumentStates.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxRegistry.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxSwitched.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUtil.h"
#include "lh/YLxEntries.h"
#include "others/ifx/IFxFlatPatternUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxUnitManager.h"
#include "support/AssemblyFixture.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloFile.h"
#include "ulo/UloInterfaceOf.h"
#include "ulo/UloLoader.h"
#include "yl/YLxCommandCtx.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "zo/entities/Entities.h"
#include "zo/entities/GeomId.h"

namespace {

// Saves the part, closes it and takes a segment out of its file.
void SaveWithout(Part& part, const std::wstring& segment) {
  // The document is closed before its file is rewritten. An ASSERT in here leaves only this
  // function, not the test that called it, and after success the part is closed and has to be
  // opened again.
  part.Save();
  part.Close();
  std::unique_ptr<UloFile> file;
  ASSERT_TRUE(UloFile::Open(HWxText::ToUtf8(part.File()), file).IsOk());
  // The new file takes over the values of the stored one and then every segment except the named
  // one, so nothing else differs between the two.
  UloFile less(file->Values());
  for (const UloFile::Segment& stored : file->Segments()) {
    if (stored.name != segment) less.Keep(*file, stored.name);
  }
  // A name that is not in the file would leave it whole, and the test would then prove nothing
  // about a missing segment.
  ASSERT_LT(less.Segments().size(), file->Segments().size());
  ASSERT_TRUE(less.Write(HWxText::ToUtf8(part.File())).IsOk());
}

// Null means that the opening failed or that the document is no part. The manager keeps the
// document, so closing it is a separate step for the caller.
KVxPartDoc* OpenWith(const Part& part, std::unique_ptr<GZxOpenFileOptions> options) {
  return dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(part.File(), std::move(options)));
}

// Makes the sketch directly in the fragment and not through a request, so that a test decides
// exactly how many sketches there are.
UloRef<QNxPlanarSketch> AddSketch(KVxPartDoc* document) {
  const UloRef<QNxFragment> fragment = document->GetPart()->GetFragment();
  return QNx::Make<QNxPlanarSketch>(fragment, QNx::Make<QNxTransform>(fragment));
}

// Hands HWxSwitched a way to read the flag and a way to write it, and the value wanted now. Keep
// the result in a variable for as long as the setting has to last.
HWxSwitched<std::function<bool()>, std::function<void(bool)>> WithoutBaseSketch(bool without) {
  GZxSketchPreferences& preferences = SVxUtil::GetPreferences()->GetSketchPreferences();
  constexpr auto flag = GZxSketchPreferences::E_NoBaseSketch;
  return {[&] { return preferences.IsFlagOn(flag); },
          [&](bool on) { on ? preferences.SetFlag(flag) : preferences.ClearFlag(flag); }, without};
}

}  // namespace

// Two of the segments may be missing and are there again after the opening; without any of the
// other five there is no document. In both outcomes nothing may stay behind in the manager or
// among the databases.
TEST(OpenedPart, NeedsItsSegmentsButForThoseThatOlderFilesLack) {
  const struct {
    const wchar_t* segment;
    bool opens;
  } cases[] = {{L"KvResultSegment", true},   {L"DesignViewSegment", true}, {L"KvRVSegment", false},
               {L"KvBRepSegment", false},    {L"KvAppSegment", false},     {L"KvBrowserSegment", false},
               {L"KvGraphicsSegment", false}};
  GZxDocManager* manager = SVxUtil::GetDocManager();
  HWxSwitched inCall(HWxUtil::GetInAPICall, HWxUtil::SetInAPICall, false);
  HWxSwitched named(HWxUtil::GetAPIRepresentation, HWxUtil::SetAPIRepresentation, 0);
  for (const auto& expected : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(expected.segment));
    Part part;
    const HWxGUID database = part->GetUloDb()->GetGuid();
    SaveWithout(part, expected.segment);
    // Counted after SaveWithout has closed the part, so the number is right both for an opening
    // that fails and for one that succeeds and is closed again.
    const size_t open = manager->Documents().size();
    HWxUtil::SetInAPICall(true);
    // The number 3 is arbitrary but not the 0 set above. It shows that opening, whether it
    // succeeds or not, leaves the value as it found it.
    HWxUtil::SetAPIRepresentation(3);
    HWxResultMessageParent messages;
    KVxPartDoc* document = OpenWith(part, nullptr);
    EXPECT_EQ(messages.HasPendingMessages(), !expected.opens) << "only a failure is told";
    messages.AbortMessages();
    EXPECT_EQ(HWxUtil::GetAPIRepresentation(), 3u);
    // Switched off before the ASSERT below, which may leave the test.
    HWxUtil::SetInAPICall(false);
    ASSERT_EQ(!!document, expected.opens);
    EXPECT_FALSE(manager->OpeningDocument());
    if (document) {
      // The file has no such segment any more, so finding it means that opening has made it.
      EXPECT_TRUE(document->GetUloDb()->FindSegment(expected.segment));
      EXPECT_TRUE(manager->CloseDocument(document));
    }
    EXPECT_EQ(manager->Documents().size(), open);
    EXPECT_FALSE(manager->FindDocument(part.File()));
    EXPECT_FALSE(UloDatabase::Find(database));
  }
}

// Goes one step further than the test above: the new segment must also have its root at index 0,
// since an empty segment would be of no use to those who ask for the body manager.
TEST(OpenedPart, MakesTheBodyManagerThatWasMissing) {
  Part part;
  SaveWithout(part, L"KvResultSegment");
  part.Open();
  const UloRef<UloIDed> root = part->GetUloDb()->FindSegment(L"KvResultSegment")->GetRoot(0);
  ASSERT_TRUE(root);
  EXPECT_EQ(root->GetMeta()->Name(), "XTxBodyManager");
}

TEST(OpenedPart, EditsItsOnlySketch) {
  const struct {
    int sketches;
    bool consumed;
    bool withoutBaseSketch;  // when it is opened
    // An empty part gets a new sketch unless the preference forbids it. A single sketch is edited
    // even then, as the preference is about making one. A consumed sketch does not count, and with
    // two there is no telling which is meant.
    bool edits;
  } cases[] = {{0, false, false, true},
               {0, false, true, false},
               {1, false, true, true},
               {1, true, false, false},
               {2, false, false, false}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(testing::Message() << expected.sketches << expected.consumed << expected.withoutBaseSketch);
    // Without this the new part would bring a base sketch of its own, and the number of sketches
    // in the case would be one too low.
    auto none = WithoutBaseSketch(true);
    Part part;
    for (int i = 0; i < expected.sketches; ++i) {
      const UloRef<QNxPlanarSketch> sketch = AddSketch(part);
      if (expected.consumed) sketch->SetConsumed(part->GetPart(), false);
    }
    part.Save();
    part.Close();
    // The setting for the opening may only be made here: it must not affect how the part was
    // created, and it must be there when Open decides about the sketch.
    auto onOpen = WithoutBaseSketch(expected.withoutBaseSketch);
    part.Open();
    ASSERT_TRUE(part.Get());
    EXPECT_EQ(!!part->GetBaseSketch(), expected.edits);
    EXPECT_EQ(part->GetCommandCtx(true)->IsEnabled(), expected.edits);
  }
}

TEST(OpenedPart, ShowsTheDesignViewInWhichTheUserWorked) {
  Part part;
  const UloRef<GZxDesignViewManager> views = part->GetDesignViewMgr();
  // No default view is set and no options are given, so the name after opening can come only from
  // the view that was active when the part was saved.
  views->ActivateDesignView(views->CreateDesignView(L"Front"));
  part.Save();
  part.Close();
  part.Open();
  EXPECT_EQ(part->GetDesignViewMgr()->GetActiveDesignView(false)->GetName(), L"Front");
}

// Asking a face or an edge for its name has to work on entities read from a file, and must not
// alter what is stored. The segment is therefore turned into bytes before and after, and the two
// must agree byte for byte.
TEST(OpenedPart, StoresItsBodiesAsBeforeWhenTheirEntitiesAreNamed) {
  Part part;
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Cylinder(part->GetPart(), 2, 3)));
  ASSERT_OK(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(part->GetPart(), 2, 2, 2)));
  CombineData data(part->GetPart());
  // The bodies come in the order in which they were made: 0 is the cylinder that is kept, and 1 is
  // the block that is cut out of it.
  data.SetBlankBody(part->GetPart()->GetBodies()[0]);
  data.SetToolBodies({part->GetPart()->GetBodies()[1]});
  data.SetOperation(CombineData::E_Cut);
  ASSERT_OK(part->ProcessChangeRequest(new RQxCombineCreateRequest(&data)));
  part.Save();
  part.Close();
  // Only after opening do the entities come from the file, which is the state this test is about.
  part.Open();
  const ZOxBODY body = part->GetPart()->GetModelerBody();
  UloSegment& segment = *part->GetPart()->GetBrepSegment();
  const std::vector<std::byte> before = UloLoader::Save(segment);
  for (const ZOxFACE& face : zox::get_all_faces(body)) EXPECT_TRUE(zox::NameOf(face).HasPoint());
  for (const ZOxEDGE& edge : zox::get_all_edges(body)) EXPECT_TRUE(zox::NameOf(edge).HasPoint());
  EXPECT_EQ(UloLoader::Save(segment), before);
}

TEST(OpenedPart, ShowsTheDesignViewThatWasAskedFor) {
  Part part;
  part->GetDesignViewMgr()->CreateDesignView(L"Front");
  part->GetDesignViewMgr()->CreateDesignView(L"Top");
  part->GetDesignViewMgr()->SetDefaultDesignViewName(L"Top");
  part.Save();
  const std::wstring master = HWxUtil::LoadHWxMessage(0x604BA8F4);
  // A view that exists is taken by its name. An empty name falls back to the default, which is Top
  // here. A name that no view has leads to the master view.
  const std::pair<std::wstring, std::wstring> cases[] = {{L"Front", L"Front"}, {L"", L"Top"}, {L"Side", master}};
  for (const auto& [asked, active] : cases) {
    SCOPED_TRACE(HWxText::ToUtf8(asked));
    part.Close();
    auto options = std::make_unique<GZxPartAssemblyFileOptions>();
    options->SetDesignView(asked);
    ASSERT_TRUE(OpenWith(part, std::move(options)));
    // The part has to get hold of the document that was just opened with the options. A document
    // opened afresh would show the default Top even where Front was asked for.
    part.Open();
    EXPECT_EQ(part->GetDesignViewMgr()->GetActiveDesignView(false)->GetName(), active);
    EXPECT_EQ(part->IsActiveDVMaster(), active == master);
    // The options are applied late in the opening, and the flag that marks them as waiting has to
    // be off once that has happened.
    EXPECT_FALSE(part->IsFlagOn(KVxPartDoc::E_DelayedOpenOptions));
  }
}

namespace {

// Stands in for the flat pattern utility and records what opening asks of it. A request changes
// the fields only when it is executed, so one that is made but never run is not counted. The other
// functions do nothing.
class FlatPatternUtil final : public UloStaticInterfaceOf<IFxFlatPatternUtil> {
 public:
  FlatPatternUtil() : UloStaticInterfaceOf(HWxGuidForIFxFlatPatternUtil()) {}

  GZxChangeRequest* MakeDeferRequest(bool defer) override { return new Defer(this, defer); }
  bool IsDeferred(UloDatabase*) override { return deferred; }
  void DocumentChanged(GZxSceneDoc*) override {}
  void PartChanged(const UloRef<QNxPart>&) override {}
  UloRef<QNxNode> GetFlatPatternNode(UloDatabase*) override { return {}; }
  void Update(const UloRef<QNxComponent>&) override {}

  bool deferred = false;
  int requests = 0;

 private:
  // It can be used in MakeDeferRequest above, because the bodies of member functions are compiled
  // as if the class were complete. It keeps a plain pointer, so the utility has to outlive its
  // requests.
  struct Defer final : GZxChangeRequest {
    Defer(FlatPatternUtil* util, bool defer) : util(util), defer(defer) {}
    HWxResult _Execute(GZxSceneDoc*) override {
      util->deferred = defer;
      ++util->requests;
      return {};
    }
    FlatPatternUtil* util;
    bool defer;
  };
};

}  // namespace

TEST(OpenedPart, DefersFlatPatternUpdatesAsAskedFor) {
  // Declared before the part, so it is destroyed after it and is still there while the document
  // closes.
  FlatPatternUtil util;
  Part part;
  part->SetDocSubType(KVxFlatPatternSubTypeCLSID);
  part.Save();
  int requests = 0;
  // A request is expected only when the state changes. The utility starts with false, so the
  // expected totals after the four openings are 0, 1, 1 and 2.
  for (bool defer : {false, true, true, false}) {
    part.Close();
    // Compares with the state from the round before, so it has to come ahead of the opening that
    // may change it.
    requests += defer != util.deferred;
    auto options = std::make_unique<GZxPartAssemblyFileOptions>();
    options->SetDeferFPUpdate(defer);
    ASSERT_TRUE(OpenWith(part, std::move(options)));
    part.Open();
    EXPECT_EQ(util.deferred, defer);
    EXPECT_EQ(util.requests, requests);
    EXPECT_FALSE(part->IsFlagOn(KVxPartDoc::E_DeferFlatPatternUpdates | KVxPartDoc::E_UpdateFlatPatterns));
  }
}

TEST(OpenedPart, FollowsABaseFileToItsNewName) {
  Part base, part;
  base.Save();
  UFRxInstance* file = part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(base.File())));
  // The pointer to the instance does not survive closing the part. The id does, and finds the
  // instance again in the document that is opened later.
  const uint32_t id = file->Id();
  base.Close();
  // Lies beside the base file so that a search of the folder comes across something that is not a
  // part and has to pass over it.
  std::ofstream(HWxPath::OnDisk(base.File()).replace_filename("notes.txt")) << "not a part";
  part.Save();
  // Tells whether opening found a base file under another name, and checks on the way that there
  // is a message in that case and none otherwise.
  auto reopen = [&] {
    HWxResultMessageParent messages;
    part.Close();
    part.Open();
    const bool hasOtherName = part->HasBaseFileWithNameChanged();
    EXPECT_EQ(messages.HasPendingMessages(), hasOtherName) << "and the user is told";
    messages.AbortMessages();
    return hasOtherName;
  };
  EXPECT_FALSE(reopen());
  const std::wstring renamed = base.File() + L".renamed.vqe";
  std::filesystem::rename(base.File(), renamed);
  EXPECT_TRUE(reopen());
  EXPECT_EQ(part->GetUFRxRep()->FindInstance(id)->PathLoc().DocPath(), renamed);
  std::filesystem::remove(renamed);
  // Nothing that could be the base file is left, so no new name is reported: a missing file is not
  // a renamed one.
  EXPECT_FALSE(reopen());
}

TEST(OpenedPart, FollowsABaseFileThatHasMovedWithIt) {
  const TestFolder folder;
  const std::filesystem::path before = HWxPath::OnDisk(folder.File("before")), after = before.parent_path() / "after";
  std::filesystem::create_directories(before / "bases");
  {
    // The base is saved first, since the part refers to it by its path. Both are closed at the end
    // of this scope, before the folder that holds them is renamed.
    Part base, part;
    ASSERT_OK(base->Save((before / "bases/base.vqe").wstring(), GZxSceneDoc::E_Save));
    part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(base->GetPathName())));
    ASSERT_OK(part->Save((before / "part.vqe").wstring(), GZxSceneDoc::E_Save));
  }
  const auto found = [&] {
    GZxSceneDoc* part = SVxUtil::GetDocManager()->OpenDocument((after / "part.vqe").wstring());
    // The number 1 is the id of the only instance that was added. The path is copied out before
    // the document it belongs to is closed.
    const std::wstring path = part->GetUFRxRep()->FindInstance(1)->PathLoc().DocPath();
    SVxUtil::GetDocManager()->CloseDocument(part);
    return std::filesystem::path(path);
  };
  std::filesystem::rename(before, after);
  // The stored path no longer exists, but the base still lies in bases below the folder of the
  // part, and there it must be found.
  EXPECT_EQ(found(), after / "bases/base.vqe");
  // Now the base has another folder and another name, so neither its stored path nor its place
  // relative to the part leads to it. It has to be recognized among the files beside the part.
  std::filesystem::rename(after / "bases/base.vqe", after / "other.vqe");
  EXPECT_EQ(found(), after / "other.vqe") << "beside it";
}

TEST(OpenedPart, LooksOnceForAllMissingFiles) {
  Part part;
  part.Save();
  const std::filesystem::path folder = HWxPath::OnDisk(part.File()).parent_path();
  {
    Part bases[3];
    for (Part& base : bases) {
      base.Save();
      // The copy is named after the folder of the base and not after its file. It has to exist
      // while the instance is added and is then removed, so that the part refers to three files
      // that are missing from its own folder.
      const std::filesystem::path moved = folder / HWxPath::OnDisk(base.File()).parent_path().filename();
      std::filesystem::copy_file(HWxPath::OnDisk(base.File()), moved);
      part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(moved.wstring())));
      std::filesystem::remove(moved);
    }
  }
  for (const char* name : {"a.txt", "b.txt"}) std::ofstream(folder / name) << "not a part";
  part.Save();
  part.Close();
  // The watch begins after all files are written, so only what Open itself opens is counted.
  // Without IN_NONBLOCK the read below would wait for ever if nothing had been opened.
  const int watch = inotify_init1(IN_NONBLOCK);
  ASSERT_GE(inotify_add_watch(watch, folder.c_str(), IN_OPEN), 0);
  part.Open();
  std::map<std::string, int> opened;
  // The events are read in place, so the buffer has to be aligned like their struct.
  alignas(inotify_event) std::array<char, 65536> events;
  const ssize_t size = read(watch, events.data(), events.size());
  // If there are no events, read gives -1 and the loop does not run.
  for (ssize_t at = 0; at < size;) {
    const auto* event = reinterpret_cast<const inotify_event*>(events.data() + at);
    // Events about the folder itself have no name and are left out.
    if (event->len) ++opened[event->name];
    // Entries differ in size: the name follows the fixed part, and len includes the zeros that pad
    // it.
    at += static_cast<ssize_t>(sizeof *event + event->len);
  }
  close(watch);
  // With three files missing, a search for each of them would give 3. A file that was never looked
  // at gives 0, which fails as well.
  EXPECT_EQ(opened["a.txt"], 1);
  EXPECT_EQ(opened["b.txt"], 1);
}

TEST(OpenedPart, LoadsAConstructionEnvironmentLast) {
  GZxDocumentStates* states = KVx::DocumentStates();
  Part part;
  part->GetUloDb()->CreateSegment(L"OySceneSegment", KVx::OySceneSegType());
  part.Save();
  // The list of states is not part of the document and is fetched just once, above. Opening a
  // second time must find the same six and not append the two for the environment again.
  for (int i = 0; i < 2; ++i) {
    part.Close();
    part.Open();
    ASSERT_TRUE(part.Get());
    ASSERT_EQ(states->States().size(), 6u);
    EXPECT_EQ(states->States()[4]->GetName(), L"ExplicitEnvrScene");
    EXPECT_EQ(states->LastState()->GetName(), L"ExplicitEnvrData");
  }
}

TEST(OpenedPart, BringsTheConstructionEnvironmentBack) {
  GZxPartPreferences& preferences = SVxUtil::GetPreferences()->GetPartPreferences();
  HWxSwitched off([&] { return preferences.GetEnableConstructionEnvironment(); },
                  [&](bool on) { preferences.SetEnableConstructionEnvironment(on); }, false);
  // Compared at the end, so that a registry key which opening leaves open shows up as a higher
  // count.
  const size_t keys = HWxPref_Reg::OpenKeys();
  Part part;
  // Without the folder the preference stays off; with it in the browser, opening turns the
  // preference on. The order matters, because the folder stays in the part once it is made.
  for (bool has : {false, true}) {
    if (has) {
      Ulo::New<YLxConstructionFolderEntry>(part->GetBrowserSegment(), L"Construction", part->GetBrowserRoot(), nullptr,
                                           nullptr, nullptr);
    }
    part.Save();
    part.Close();
    part.Open();
    EXPECT_EQ(preferences.GetEnableConstructionEnvironment(), has);
  }
  EXPECT_EQ(HWxPref_Reg::OpenKeys(), keys);
  HKEY system, user, ofParts;
  ASSERT_TRUE(HWxUtil::GetSystemKey(HKEY_CURRENT_USER, system));
  ASSERT_TRUE(HWxPref_Reg::OpenKey(system, HWxUtil::GetSystemPreferencesKeyString(), user));
  ASSERT_TRUE(HWxPref_Reg::OpenKey(user, L"Part", ofParts));
  bool kept = false;
  // The preference has to be in the registry as well, not only in memory. The variable starts as
  // false, so the check needs both a successful read and a stored true.
  EXPECT_TRUE(HWxPref_Reg::Read(ofParts, L"EnableConstructionEnvironment", kept) && kept);
  HWxPref_Reg::CloseKey(ofParts);
  HWxPref_Reg::CloseKey(user);
}

TEST(OpenedPart, ShowsThePresentIconsOfCatalogFeatures) {
  Part part;
  const UloRef<QNxTemplate> base = UloTemplateMgr::Get()->GetTemplate(QNxBase::g_guid);
  // Each template gets a new id, so two of them can be told apart although they share a name and a
  // base.
  auto makeTemplate = [&](bool hasIcon) {
    const UloRef<QNxTemplate> made(Ulo::New<QNxTemplate>(part->GetRVSegment(), HWxGUID::New(), L"Clip", base));
    made->SetTemplateFlag(QNxTemplate::kCatalogFeature);
    if (hasIcon) Ulo::New<QNxTemplateIconAttribute>(part->GetRVSegment(), made, std::vector<uint8_t>(40));
    return made;
  };
  const UloRef<QNxTemplate> present = makeTemplate(true);
  for (bool hadIcon : {false, true}) {
    const UloRef<QNxTemplate> former = makeTemplate(hadIcon);
    const auto feature = QNx::Make<QNxFeature>(part->GetPart()->GetFragment(), present, -2);
    const UloRef<KVxFeatureEntry> entry(
        Ulo::New<KVxFeatureEntry>(part->GetBrowserSegment(), part->GetBrowserRoot(), feature));
    // The entry still names the former template while its feature already uses the present one.
    // That is the situation in which the icon has to be brought up to date.
    entry->SetIconGuid(former->GetGUID());
    part->OnPreDisplay(true);
    // The entry moves on to the present template only if the former one had an icon. Without one,
    // the id it holds is left alone.
    EXPECT_EQ(entry->GetIconGuid(), hadIcon ? present->GetGUID() : former->GetGUID());
  }
}

TEST(OpenedPart, OfAFamilyIsLockedAndHasItsUnits) {
  Part part;
  // Saves first, so that whatever a test has added is in the file, and returns the interface for
  // the table. That is empty when the part has none.
  auto reopen = [&] {
    part.Save();
    part.Close();
    part.Open();
    return GZx::InterfaceSet(part)->Find<IFxDesel>(HWxGuidForIFxDesel());
  };
  EXPECT_FALSE(reopen()) << "it has no table";
  EXPECT_EQ(part->GetLockInfo(), 0xFFFFFFFF);

  part->GetUFRxRep()->Document()->MakeFactoryMember({L"Small"});
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(part->GetRVSegment()));
  table->SetRowValue(1);
  QNx::Make<QNxDeselTableNode>(fragment, nullptr, QNxDeselTableNode::kTable)->SetTable(table);
  const UloRef<QNxUnitSystem> inches(Ulo::New<QNxUnitSystem>(part->GetAppSegment()));
  inches->SetUnit(QNxUnitInch());
  part->GetUnitMgr()->System()->AddCustomUnitSystem(inches);
  // With no current system set, the custom one in inches is the one that opening has to choose.
  part->GetUnitMgr()->System()->SetCurrentUnitSystem(nullptr);
  ASSERT_TRUE(reopen());
  // The lock is the same value that a new part of the content library gets.
  EXPECT_EQ(part->GetLockInfo(), 0xFFFFFDBE);
  ASSERT_TRUE(part->GetUnitMgr()->CurrentSystem());
  EXPECT_EQ(part->GetUnitMgr()->CurrentSystem()->Length().type, QNxUnit::E_Inch);
  // Opening has changed the part here, so it has to count as edited afterwards.
  EXPECT_TRUE(part->GetPart()->IsEdited());
}

TEST(OpenedPart, KnowsWhatIsDerivedFromMissingFiles) {
  Part part;
  part.Save();
  const UloRef<QNxFragment> fragment = part->GetPart()->GetFragment();
  const UloRef<QNxTransform> place = QNx::Make<QNxTransform>(fragment);
  // Ties a definition to a file and, if there is one, to the component loaded from it. Passing
  // null leaves the file as the only clue to whether the source can be had.
  auto define = [&](const UloRef<QNxComponent>& component, const std::wstring& file) {
    const UloRef<UFRxInstance> instance(part->GetUFRxRep()->AddInstance(HWxPathLocation(HWxPath(file))));
    return UloRef<QNxComponentDef>(Ulo::New<QNxComponentDef>(part->GetRVSegment(), component, instance));
  };
  auto derive = [&](const std::wstring& file) {
    return QNx::Make<QNxDerivedPart>(fragment, QNx::Make<QNxDerivedPartCopier>(fragment, define(nullptr, file), place));
  };
  const UloRef<QNxDerivedPart> there = derive(part.File()), missing = derive(L"missing.vqe"),
                               broken = derive(L"missing.vqe");
  // This one lacks its file just as the one before does. A link that is already broken must not be
  // marked as unresolved too, which is why it is expected to be false below.
  broken->SetDerivedFlag(QNxDerivedCollector::kBroken, true);
  Assembly document;
  document.Save();
  const UloRef<QNxAssembly> assembly = document->GetAssembly();
  const UloRef<QNxComponentDef> definition = define(assembly, document.File());
  // The assembly contains itself, so a search through its components has to remember where it has
  // been or it would not end.
  QNx::Make<QNxComponentInstance>(assembly->GetFragment(), definition);  // it is a part of itself
  const auto derived =
      QNx::Make<QNxDerivedAssembly>(fragment, QNx::Make<QNxDerivedAssemblyCopier>(fragment, definition, place));

  KVxInit::MarkUnresolvedDerivedComponents(part->GetPart());
  EXPECT_FALSE(there->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));
  EXPECT_TRUE(missing->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));
  EXPECT_FALSE(broken->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));
  EXPECT_FALSE(derived->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));

  // The file of the assembly is still there, but something inside it is now missing. That is
  // enough for what is derived from the assembly to be unresolved, so the search must go below the
  // first level.
  QNx::Make<QNxComponentInstance>(assembly->GetFragment(), define(nullptr, L"missing.vqe"));
  KVxInit::MarkUnresolvedDerivedComponents(part->GetPart());
  EXPECT_TRUE(derived->IsDerivedFlagOn(QNxDerivedCollector::kUnresolved));
}
