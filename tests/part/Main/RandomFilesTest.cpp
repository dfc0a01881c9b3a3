/*
 * Plays seeded series of file operations on four documents that use one another, and keeps a model
 * beside them: which folders there are, what each file is called there and where each document was
 * saved last. All files on disk are read before and after each step, so that a write nobody asked
 * for shows as changed bytes. Steps that work on the folder from outside close all documents
 * first, so an open one has its file in the newest folder. At the end each user is opened alone,
 * and its references and volume are held against the model.
 */
#include <array>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <numeric>
#include <random>
#include <sstream>

#include "Main/Derived/MakePartReq.h"
#include "Request/ShrinkWrapReq.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxText.h"
#include "others/ifx/IFxUpdate.h"
#include "others/ufr/UFRx.h"
#include "support/AssemblyFixture.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/Parameters.h"
#include "ulo/IFxInterfaceSet.h"

// Random series of what happens to the files of a project: a part, a part derived from it, an assembly of both and a
// shrink-wrap of that. They are changed, saved, closed without saving, renamed, copied with their folder, removed and
// brought back. Only a save writes a file, and no other one; and each document finds the files that belong to it.
// KELVO_SEEDS names the first series and the last one, as for the random edits.
namespace {
namespace fs = std::filesystem;

// The values index names, open_, savedIn_ and kUses. kRoles is their number and has to stay last.
enum Role { kSource, kDerived, kAssembly, kWrap, kRoles };
// Direct uses only, in the order of the references in the document: entry i is instance i + 1. The
// constructor therefore inserts the source into the assembly before the derived part.
const std::vector<Role> kUses[kRoles] = {{}, {kSource}, {kSource, kDerived}, {kAssembly}};
using Files = std::map<fs::path, std::string>;

class Project {
 public:
  explicit Project(unsigned seed) : random_(seed) {
    // Folder n is folders_[n] and has n as its name. savedIn_ can start at zero because all four
    // files are first saved here.
    Folder first{root_.path / "0", {"source.vqe", "derived.vqe", "both.vqa", "wrap.vqe"}};
    fs::create_directories(first.path);
    folders_.push_back(first);
    Part source, wrap;
    // The profile is a square of 4 by 4, so a height of 1 cm gives a volume of 16. ExpectAtRest
    // divides by this 16 to get the height back.
    EXPECT_OK(
        Replay(source, {L"RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10", L"NFxProfileCreateReq |; 11",
                        L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"height = 1 cm\" | "
                        L"Operation = Int 1 |; 12"}));
    EXPECT_OK(source->Save(PathOf(kSource), GZxSceneDoc::E_Save));
    KVxSrvRootDPNode root;
    EXPECT_TRUE(root.Initialize(PathOf(kSource), nullptr));
    // The height as a bare number scales all three directions: at 3 cm the source has 48 and the
    // derived part 48 * 27 = 1296.
    root.SetTrnScale(L"height / 1 cm");
    FileInfo file;
    file.SetCompName(L"derived");
    file.SetFileLocation(first.path.wstring());
    const SmartPtr<KVxMakePartReq> make = new KVxMakePartReq(&root, file, FileInfo(), nullptr, nullptr, false);
    EXPECT_OK(source->ProcessChangeRequest(make));
    open_[kDerived] = make->GetTargetPartDoc();
    EXPECT_OK(open_[kDerived]->Save(PathOf(kDerived), GZxSceneDoc::E_Save));
    Assembly both;
    // The square ends at 4, so the shift by 9 sets the derived part beside it. The wrap is
    // compared with the plain sum of both volumes, which holds only while they do not overlap.
    EXPECT_TRUE(both.Insert(PathOf(kSource)) && both.Insert(PathOf(kDerived), WrgMatrix3d::translation({9, 0, 0})));
    EXPECT_OK(both->Save(PathOf(kAssembly), GZxSceneDoc::E_Save));
    EXPECT_OK(wrap->ProcessChangeRequest(new KVxShrinkWrapRequest(PathOf(kAssembly), {})));
    EXPECT_OK(wrap->Save(PathOf(kWrap), GZxSceneDoc::E_Save));
    Close(kDerived);
  }
  // Runs before the members are destroyed, so the documents are closed while root_ still exists.
  ~Project() { CloseAll(); }

  void Play() {
    // Each entry is drawn alike; "save" stands here twice and so gets 2 of 10 draws.
    constexpr struct {
      const char* name;
      void (Project::*act)();
    } steps[] = {{"change", &Project::Change},       {"undo", &Project::Undo},       {"update", &Project::Update},
                 {"save", &Project::Save},           {"save", &Project::Save},       {"close", &Project::CloseOne},
                 {"rename", &Project::Rename},       {"copy", &Project::CopyFolder}, {"remove", &Project::Remove},
                 {"bring back", &Project::BringBack}};
    for (int i = 0; i < 12 && !testing::Test::HasFailure(); ++i) {
      const auto& step = steps[Below(std::size(steps))];
      story_ += std::string(" ") + step.name;
      SCOPED_TRACE(story_);
      // Only Save sets it. A path left from an earlier step would excuse a write that this step
      // must not make.
      written_.clear();
      const Files before = Read();
      (this->*step.act)();
      ExpectWritten(before);
    }
    SCOPED_TRACE(story_ + " end");
    if (!testing::Test::HasFailure()) ExpectAtRest();
  }

 private:
  struct Folder {
    fs::path path;
    std::array<std::string, kRoles> names;  // empty: removed
  };

  // The standard fixes the sequence of std::mt19937, so a seed repeats its series; one more draw
  // anywhere shifts the choices after it. The end must not be zero.
  size_t Below(size_t end) { return random_() % end; }
  Folder& Now() { return folders_.back(); }
  // A removed file has an empty name, for which this gives the folder itself: ask Has first.
  std::wstring PathOf(Role role) { return (Now().path / Now().names[role]).wstring(); }
  bool Has(Role role) { return !Now().names[role].empty(); }

  // The user's work: documents are open as he has opened them.
  GZxSceneDoc* Open(Role role) {
    if (!Has(role)) return nullptr;
    // Has to exist before the document is opened, for it collects what the opening reports.
    HWxResultMessageParent messages;
    GZxSceneDoc* document = SVxUtil::GetDocManager()->OpenDocument(PathOf(role));
    EXPECT_TRUE(document) << Now().names[role];
    for (const HWxResult& message : messages.Pending()) ExpectNamesAFile(message);
    messages.AbortMessages();
    if (document) document->SetQuiet(true);
    open_[role] = document;
    return document;
  }
  void Close(Role role) {
    if (GZxSceneDoc* document = std::exchange(open_[role], nullptr)) SVxUtil::GetDocManager()->CloseDocument(document);
  }
  void CloseAll() {
    // Users are closed before what they use.
    for (const Role role : {kWrap, kAssembly, kDerived, kSource}) Close(role);
    EXPECT_TRUE(SVxUtil::GetDocManager()->Documents().empty()) << "something is left open";
  }

  void Change() {
    const std::wstring height = std::to_wstring(1 + Below(5)) + L" cm";
    auto* source = dynamic_cast<KVxPartDoc*>(Open(kSource));
    // If the source is removed, the default result passes and the step changes nothing.
    EXPECT_OK(source ? ::Edit(source, L"height", height.c_str()) : HWxResult());
  }
  void Undo() {
    if (GZxSceneDoc* document = open_[Below(kRoles)]) (void)document->Undo();
  }
  void Update() { Update(Open(Below(2) ? kDerived : kWrap)); }
  void Update(GZxSceneDoc* document) {
    constexpr uint32_t kNotFollowed = 0xA04BF208, kIncomplete = 0xA04BF291;
    HWxResultMessageParent messages;
    if (document) (void)document->Interfaces()->Find<IFxUpdate>(HWxGuidForIFxUpdate())->Update();
    for (const HWxResult& message : messages.Pending()) {
      ExpectNamesAFile(message);
      // Either loss may be reported while a file is away, but neither when all are there.
      const bool isLoss = message == kNotFollowed || message == kIncomplete;
      EXPECT_FALSE(isLoss && away_.empty()) << "nothing is missing: " << HWxText::ToUtf8(message.Text());
    }
    messages.AbortMessages();
  }
  void Save() {
    const Role role = static_cast<Role>(Below(kRoles));
    if (!open_[role]) return;
    EXPECT_OK(open_[role]->Save(PathOf(role), GZxSceneDoc::E_Save));
    written_ = PathOf(role);
    // A later copy of the folder leaves this index as it is, so Expected can still fall back on
    // the folder of the last save.
    savedIn_[role] = folders_.size() - 1;
  }
  void CloseOne() { Close(static_cast<Role>(Below(kRoles))); }

  // What other programs do with the folder
  void Rename() {
    CloseAll();
    const Role role = static_cast<Role>(Below(kRoles));
    if (!Has(role)) return;
    // Taken before the name changes, since PathOf reads the name. The counter keeps new names from
    // meeting old ones.
    const fs::path before = PathOf(role);
    Now().names[role] = "renamed" + std::to_string(++made_) + before.extension().string();
    fs::rename(before, PathOf(role));
  }
  void CopyFolder() {
    CloseAll();
    // If a file is away, its empty name is copied too: it is missing in both folders.
    Folder copy = Now();
    copy.path = root_.path / std::to_string(folders_.size());
    fs::copy(Now().path, copy.path);
    folders_.push_back(copy);
  }
  void Remove() {
    CloseAll();
    const Role role = static_cast<Role>(Below(kRoles));
    // One file is away at a time; a filled away_ is the sign of it.
    if (!Has(role) || !away_.empty()) return;
    away_ = Now().names[role];
    removed_ = role;
    fs::create_directories(root_.path / "away");
    fs::rename(PathOf(role), root_.path / "away" / away_);
    Now().names[role].clear();
  }
  void BringBack() {
    CloseAll();
    if (away_.empty()) return;
    // The file goes to the newest folder, wherever it came from: removed from 0 and brought back
    // after a copy, it is in 1 and still missing in 0. The name comes first, as PathOf needs it.
    Now().names[removed_] = std::exchange(away_, {});
    fs::rename(root_.path / "away" / Now().names[removed_], PathOf(removed_));
  }

  Files Read() const {
    Files files;
    // From the root, so that older folders and the one for removed files are watched as well.
    for (const auto& entry : fs::recursive_directory_iterator(root_.path)) {
      std::ostringstream bytes;
      if (entry.is_regular_file()) files[entry.path()] = (bytes << std::ifstream(entry.path()).rdbuf(), bytes.str());
    }
    return files;
  }
  void ExpectWritten(const Files& before) const {
    for (const auto& [path, bytes] : Read()) {
      const auto old = before.find(path);
      // New paths pass, which lets renamed and copied files through. A file that has gone is not
      // looked at.
      EXPECT_TRUE(old == before.end() || path == written_ || old->second == bytes) << path << " was written";
    }
  }
  void ExpectNamesAFile(const HWxResult& message) const {
    const std::string text = HWxText::ToUtf8(message.Text());
    const bool names = text.find(".vqe") != text.npos || text.find(".vqa") != text.npos;
    EXPECT_TRUE(names) << text;
  }

  // That a document uses: its own one, or else the one of the folder where it was saved last.
  fs::path Expected(Role user, Role role) const {
    // If folder 0 was copied to 1 and the source then removed from 1, a derived part last saved in
    // 0 uses 0/source.vqe. An empty path means that neither folder has it.
    for (const Folder& folder : {folders_.back(), folders_[savedIn_[user]]}) {
      if (!folder.names[role].empty()) return folder.path / folder.names[role];
    }
    return {};
  }
  static double VolumeOf(KVxPartDoc* document) {
    const std::vector<double> volumes = Volumes(document);
    return std::accumulate(volumes.begin(), volumes.end(), 0.0);
  }
  // Measures the file as it was saved, without an update. All documents are closed when this is
  // called.
  static double VolumeIn(const fs::path& file) {
    auto* document = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->OpenDocument(file.wstring()));
    EXPECT_TRUE(document) << file;
    if (!document) return 0;
    document->SetQuiet(true);
    const double volume = VolumeOf(document);
    SVxUtil::GetDocManager()->CloseDocument(document);
    return volume;
  }

  // Each document is opened alone, and updated.
  void ExpectAtRest() {
    for (const Role role : {kDerived, kAssembly, kWrap}) {
      CloseAll();
      double expected = 0;
      // A wrap holds what the assembly places, so its volume is reckoned from the files of the
      // assembly, and only if that is in the newest folder.
      const Role placed = role == kWrap ? kAssembly : role;
      bool isWhole = Has(placed);
      for (const Role used : kUses[placed]) {
        const fs::path file = Expected(placed, used);
        isWhole &= !file.empty();
        // A source of 32 has the height 2, so the derived part should get 32 * 8 = 256. A wrap
        // adds the files as they are: with a derived part still saved at 16 it is 32 + 16 = 48.
        const double volume = isWhole ? VolumeIn(file) : 0, height = volume / 16;
        expected += role == kDerived ? volume * std::pow(height, 3) : volume;
      }
      GZxSceneDoc* document = Open(role);
      if (!document) continue;
      const UFRxRep* rep = document->GetUFRxRep();
      for (uint32_t i = 0; i < kUses[role].size(); ++i) {
        const UFRxInstance* instance = rep->FindInstance(i + 1);
        const fs::path file = Expected(role, kUses[role][i]);
        ASSERT_TRUE(instance);
        EXPECT_EQ(instance->Unresolved(), file.empty());
        EXPECT_TRUE(file.empty() || fs::path(instance->PathLoc().DocPath()) == file)
            << file << " and not " << fs::path(instance->PathLoc().DocPath());
        isWhole &= !file.empty();
      }
      auto* part = dynamic_cast<KVxPartDoc*>(document);
      if (!part || !isWhole) continue;
      // Only now, after the references were compared: the file may hold a volume from before the
      // last change of its source.
      Update(part);
      EXPECT_NEAR(VolumeOf(part), expected, 1e-6) << Now().names[role];
    }
  }

  std::mt19937 random_;
  TestFolder root_;
  std::vector<Folder> folders_;  // the last one is worked in, the others stay as they are
  std::array<GZxSceneDoc*, kRoles> open_{};
  std::array<size_t, kRoles> savedIn_{};
  std::string away_, story_;
  Role removed_ = kSource;
  fs::path written_;
  int made_ = 0;
};
}  // namespace

TEST(RandomFiles, BelongToTheirDocuments) {
  unsigned first = 1, last = 20;
  if (const char* seeds = std::getenv("KELVO_SEEDS")) std::istringstream(seeds) >> first >> last;
  for (unsigned seed = first; seed <= last && !HasFailure(); ++seed) {
    // Covers the making and the closing of the project too, as both happen within this turn.
    SCOPED_TRACE("series " + std::to_string(seed));
    Project(seed).Play();
  }
}
