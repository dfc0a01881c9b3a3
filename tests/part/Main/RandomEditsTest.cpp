#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <map>
#include <optional>
#include <random>
#include <sstream>

#include "Main/EditModes/SolidEditReq.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/Appearance/FaceColorReq.h"
#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/FeaturePropRequest.h"
#include "Request/PartRequests.h"
#include "Request/SuppressReq.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxOpenDocumentRequest.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxFormInWork.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/FeatureOfKind.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "ulo/UloDatabase.h"
#include "yl/YLxCommandCtx.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/select/KVxBodyNodeSelection.h"

// Random series of what users do with a part. Each step may fail, but then it changes nothing; undo and redo, saving
// and opening, and the replay of the whole series give the part that there was. A seed makes a series. KELVO_SEEDS
// names the first one and the last one, for a long run or to repeat the one that failed:
//   KELVO_SEEDS="1 5000" tests_part --gtest_filter='RandomEdits.*'
namespace {
std::vector<UloRef<QNxPart>> FormsOf(KVxPartDoc* document) {
  std::vector<UloRef<QNxPart>> forms;
  for (uint32_t i = 0; const UloRef<QNxPart> form = document->GetRepresentationManager()->GetPartFromUZQIndex(i); ++i)
    forms.push_back(form);
  return forms;
}

// What the user sees of a part, but for its title.
std::string Shown(KVxPartDoc* document) {
  std::ostringstream shown;
  const std::string tree = ShownTree(document);
  shown << tree.substr(tree.find('\n', 1));
  for (const UloRef<QNxPart>& form : FormsOf(document)) {
    for (const UloRef<QNxBody>& body : form->GetBodies()) {
      shown << '\n' << std::round(MeasuresOf(body).volume * 1e6) / 1e6 << ' ' << ShownColors(document, body);
    }
  }
  return shown.str();
}

// How often a step was tried, and how often it succeeded. One that never does tests nothing.
struct Tally {
  int tries = 0, successes = 0;
};
std::map<std::string, Tally> tallies;

// Steps of no family
struct RandomRequests : RandomSteps {
  using RandomSteps::RandomSteps;

  void MakePlane() {
    const std::wstring offset = std::to_wstring(Below(3)) + L" cm";
    const UloRef<QNxBody> body = AnyBody();
    if (const ZOxFACE face = Below(2) ? AnyFace(body) : ZOxFACE()) {
      Do(new PlanarFacePlaneReq(part_->GetPart(), body, face, offset));
    } else {
      Do(new PlaneOffsetPlaneReq(part_->GetPart(), AnyPlane(), offset));
    }
  }

  void MakeOther() {
    std::vector<const QNxFeatureKind*> kinds;
    for (const QNxFeatureKind& kind : QNxFeatureKind::All()) {
      if (!kind.compute) kinds.push_back(&kind);
    }
    Do(new FeatureOfKindReq(*Any(kinds), AnyBody()));
  }

  void Suppress() {
    SuppressData data({AnyRow(), AnyRow()});
    Below(2) ? Do(new RQxSuppressRequest(&data)) : Do(new RQxUnsuppressRequest(&data));
  }

  void Rename() {
    const std::wstring name = L"Name" + std::to_wstring(Below(3));
    Do(new KVxFeaturePropRequest(AnyRow(), SuppressStatus{Below(4)}, name, true, nullptr, {},
                                 QNxConditionalSuppressInfo::E_Equal));
  }

  void Reorder() {
    const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
    const UloRef<QNxNode> row = QNxBrowserUtil::GetTopLevelBrowserParent(AnyRow());
    move->SetRequestData(part_->GetPart(), row, row, AnyRow(),
                         Below(2) ? QNxBrowserUtil::eBefore : QNxBrowserUtil::eAfter);
    Do(move);
  }

  // One or two of all that the browser lists.
  void Delete() {
    DeleteData data(QNxNodeSet{AnyRow(), AnyRow()});
    data.deleteDependents = Below(3);
    data.deleteConsumedSketches = Below(3);
    data.deleteWorkFeatures = Below(3);
    Do(new RQxDeleteRequest(&data));
  }

  void DeleteBelowEnd() {
    const UloRef<QNxPart> part = part_->GetPart();
    const UloRef<QNxNode> stop = part->GetStopNode();
    const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
    move->SetRequestData(part, stop, stop, AnyFeature(), QNxBrowserUtil::eAfter);
    Do(move);
    Do(new RQxDeleteBelowStopNodeRequest(part->GetStopNode(), false));
  }

  void ShowOrHide() { Do(new RQxShowHideRequest({AnyFeature()}, Below(2))); }

  // A body, a feature or a face gets a colour, or loses it.
  void Color() {
    const UloRef<GZxStyle> style = Any(Looks(part_)->GetStyles());
    const UloRef<QNxBody> body = AnyBody();
    if (Below(3) == 0) return Do(new RQxBodyColorRequest({body}, UloRef<GZxRenderingStyle>(style)));
    auto data = std::make_unique<FFColorData>();
    FFColorInfo* info = nullptr;
    FFColorInfo::make(static_cast<uint16_t>(1 + Below(2)), style->GetStyleName(), info);
    data->SetFFColorInfo(info);
    data->SetComponent(part_->GetPart());
    data->SetFeature(AnyFeature());
    if (const ZOxFACE face = AnyFace(body)) {
      data->GetFaceSelectionSet()->Add(
          SmartPtr<GZxSelection>(new KVxFaceSelection(nullptr, face, 0, {}, {}, {}, {}, {})));
    }
    Do(new KVxFFColorChangeReq(data.release()));
  }

  void Flatten() {
    lacksFeature_ = FormsOf(part_).size() > 1;
    Do(new DYxFlatPatternCreateReq);
  }
};
const RandomStep kRequests[] = {
    {"base", 4, &RandomSteps::MakeBase},
    {"surface", 3, &RandomSteps::MakeSheet},
    {"plane", 2, &RandomRequests::MakePlane},
    {"feature that nothing computes", 2, &RandomRequests::MakeOther},
    {"suppress or not", 3, &RandomRequests::Suppress},
    {"rename", 1, &RandomRequests::Rename},
    {"reorder", 2, &RandomRequests::Reorder},
    {"delete", 4, &RandomRequests::Delete},
    {"delete below the end", 1, &RandomRequests::DeleteBelowEnd},
    {"show or hide", 1, &RandomRequests::ShowOrHide},
    {"color", 3, &RandomRequests::Color},
    {"flatten", 1, &RandomRequests::Flatten},
};

struct Recording {  // begins before the part is made
  Recording() { SVxUtil::GetTranscriptMgr()->StartRecording(); }
};

class Series final : Recording, public RandomSeries, RandomSteps {
 public:
  explicit Series(unsigned seed)
      : RandomSeries(seed),
        RandomSteps(static_cast<RandomSeries&>(*this)),
        story_("seed " + std::to_string(seed) + ':') {}

  void Play() {
    part_->SetQuiet(true);
    AddStyles(part_);
    moments_ = {Now()};
    Run(new NFxSketchDetachReq);  // a new part begins with the editing of a sketch
    if (Below(2)) {
      MakeBase();
      MakeBase();
    } else {
      Do(RQxBaseCreateRequest::Block(part_->GetPart(), 8, 5, 0.2));
      Do(new DYxFlatPatternCreateReq);
    }
    for (int step = 0; step < 25 && !testing::Test::HasFailure(); ++step) Step();
    SVxUtil::GetTranscriptMgr()->StopRecording();
    if (!testing::Test::HasFailure()) ExpectRebuilt();
    if (!testing::Test::HasFailure()) ExpectReplayed();
  }

  // Other commands end the editing of a solid.
  void Do(const SmartPtr<GZxChangeRequest>& request) override {
    LeaveSolid();
    Run(request);
  }

  // Steps of the series itself

  // By way of a catalog document: as a catalog feature, or by themselves
  void Copy() {
    LeaveSolid();
    QNxFeatureExtractionContext context;
    context.AddFeature(AnyFeature());
    context.AddFeature(AnyFeature());
    if (!context.IdentifyNodesToExtract().IsOk()) return;
    const std::wstring file = folder_.File(("copied" + std::to_string(++copies_) + ".vqe").c_str());
    EXPECT_OK(part_->ProcessNoTxnRequest(
        new KVxConsolidatedFeatureDocRequest(part_->GetPart(), &context, file, L"Copied", false)));
    Do(new KVxCompositeCatalogPlaceRequest({.file = file, .pasted = Below(2) == 1}));
  }
  void Switch() {
    lacksFeature_ = part_->GetRepresentationManager()->GetNonActiveRepGUID().IsNull();
    Do(new RQxSwitchRepresentationRequest);
  }
  void EditSolid() { Run(new KVxSolidEditRequest(AnyFeature(QNxBase::g_guid))); }
  void LeaveSolid() { Run(new KVxEndSolidEditRequest); }
  void Undo() {
    PickNoMore();
    ASSERT_EQ(part_->Undo(), now_ > 0);
    if (now_ > 0) --now_;
    ExpectAsThen();
  }
  void Redo() {
    PickNoMore();
    const bool can = now_ + 1 < moments_.size();
    ASSERT_EQ(part_->Redo(), can);
    if (can) ++now_;
    ExpectAsThen();
  }
  // What a save writes beside the model stays when earlier steps are undone.
  void Save() {
    LeaveSolid();
    PickNoMore();
    const uint64_t step = part_->GetUloDb()->LastUndoStep();
    part_.Save();
    StepMade(step);
    for (Moment& moment : moments_) moment.form.reset();
    moments_[now_] = Now();
  }
  void Reopen() {
    PickNoMore();
    if (part_->GetPart() != part_->GetPrimaryPart()) Switch();  // parts open folded
    Save();
    part_.Close();
    GZxSketchPreferences& sketching = SVxUtil::GetPreferences()->GetSketchPreferences();
    sketching.SetFlag(GZxSketchPreferences::E_NoBaseSketch);  // a part without sketches would get one
    part_.Open();
    sketching.ClearFlag(GZxSketchPreferences::E_NoBaseSketch);
    ASSERT_TRUE(part_.Get());
    isReopened_ = true;
    part_->SetQuiet(true);
    ExpectAsThen();
    moments_ = {Now()};
    now_ = 0;
  }

 private:
  void Step() {
    static const std::vector<const RandomStep*> steps = [] {
      std::vector<const RandomStep*> all = RandomStep::All();
      std::ranges::sort(all, {}, [](const RandomStep* step) { return std::string_view(step->name); });
      return all;
    }();
    int all = 0;
    for (const RandomStep* step : steps) all += step->often;
    int pick = Below(all);
    auto chosen = steps.begin();
    while ((pick -= (*chosen)->often) >= 0) ++chosen;
    const RandomStep& step = **chosen;
    story_ += std::string(" ") + step.name;
    SCOPED_TRACE(story_);
    ran_ = failed_ = lacksFeature_ = false;
    const std::vector<UloRef<QNxPart>> forms = FormsOf(part_);
    form_ = forms.size() > 1 && Below(3) == 0 ? forms[Below(2)] : nullptr;
    Pick();
    step.play(*this);
    picks_.reset();
    ExpectRowsInOrder();
    ExpectRowsNamed();
    ExpectFacesOfTheirOwn();
    Tally& tally = tallies[step.name];
    if (!ran_ || lacksFeature_) return;
    ++tally.tries;
    tally.successes += !failed_;
  }

  // A third of the steps picks from a form by lot, shown or not; the request finds out by itself which one it is.
  void Pick() {
    picks_.emplace(form_ ? part_->GetUloDb() : nullptr);
    QNxFormInWork::Choose(form_);
  }
  void PickNoMore() {
    form_ = nullptr;
    picks_.reset();
  }

  void Run(const SmartPtr<GZxChangeRequest>& request) {
    picks_.reset();
    ran_ = true;
    const uint64_t step = part_->GetUloDb()->LastUndoStep();
    if (part_->ProcessChangeRequest(request).IsOk()) {
      StepMade(step);
    } else {
      story_ += '!';
      failed_ = true;
      ExpectAsThen();
    }
    Pick();
  }
  void StepMade(uint64_t before) {
    if (part_->GetUloDb()->LastUndoStep() == before) return;
    moments_.erase(moments_.begin() + ++now_, moments_.end());
    moments_.push_back(Now());
  }

  struct Moment {
    std::string shown;
    std::optional<StoredForm> form;
  };
  Moment Now() { return {Shown(part_), StoredForm(*part_->GetUloDb())}; }
  void ExpectAsThen() { ExpectAsThen(Now()); }
  void ExpectAsThen(const Moment& now) {
    Moment& then = moments_[now_];
    EXPECT_EQ(then.shown, now.shown);
    if (then.form) {
      EXPECT_TRUE(SameForm(*then.form, *now.form));
    } else {
      then.form = now.form;
    }
  }

  // The browser lists the features of a part as they follow each other.
  void ExpectRowsInOrder() {
    const UloRef<LHxEntry> root = part_->GetDefaultArrangement()->RootEntry();
    LHxEntry::Entries shown = root->Children({});
    shown.push_back(root);
    for (const UloRef<LHxEntry>& entry : shown) {
      const UloRef<QNxNode> part(UloRef<QNxPart>(entry->Subject()));
      uint32_t last = 0;
      for (const UloRef<LHxEntry>& row : part ? entry->Children({}) : LHxEntry::Entries()) {
        const UloRef<QNxNode> node(row->Subject());
        if (!node || UloRef<QNxBodyFolder>(node) || QNxBrowserUtil::GetBrowserParent(node) != part) continue;
        EXPECT_LT(std::exchange(last, node->GetChronoId()), node->GetChronoId())
            << HWxText::ToUtf8(node->GetBrowserLabel());
      }
    }
  }

  // Lines of a recording name what the browser lists by the line that made it, for a replay may store it elsewhere.
  void ExpectRowsNamed() {
    if (isReopened_) return;
    QNxNodes rows;
    QNxBrowserUtil::GetAllBrowserNodesInOrderNoDups(part_->GetPart()->GetFragment(), rows);
    for (const UloRef<QNxNode>& row : rows) {
      const bool isOfEachPart = UloRef<QNxBrowserFolder>(row) || UloRef<QNxStopNode>(row);
      EXPECT_TRUE(isOfEachPart || !SVxUtil::GetTranscriptMgr()->GetNumber(row).empty())
          << HWxText::ToUtf8(row->GetBrowserLabel());
    }
  }

  // No two bodies have a face with one id: what stands on one of them would go over to the other.
  void ExpectFacesOfTheirOwn() {
    for (const UloRef<QNxPart>& form : FormsOf(part_)) ExpectFacesOfTheirOwn(form);
  }
  static void ExpectFacesOfTheirOwn(const UloRef<QNxPart>& form) {
    std::map<zox::EntityName, UloRef<QNxBody>> owners;
    for (const UloRef<QNxBody>& body : form->GetBodies()) {
      const zox::TopologyPtr shape = body->Present();
      for (const zox::Face& face : shape ? shape->Faces() : std::vector<zox::Face>()) {
        const UloRef<QNxBody> owner = owners.try_emplace(face.name, body).first->second;
        if (owner == body) continue;
        ADD_FAILURE() << "bodies " << owner->GetNodeId() << " and " << body->GetNodeId() << " share a face";
        return;
      }
    }
  }

  // Computed anew, it is the same part.
  void ExpectRebuilt() {
    SCOPED_TRACE(story_ + " rebuild");
    const YLxCommandCtx* solid = part_->GetSolidEditCtx(false);  // shows the part as it was at the solid
    if (part_->GetPart() != part_->GetPrimaryPart() || IsOn(solid)) return;
    const std::string shown = Shown(part_);
    (void)part_->GetPart()->UpdateComponent(true, nullptr);  // what was sick still is
    EXPECT_EQ(shown, Shown(part_));
  }

  // The recorded lines begin with the making of the part.
  void ExpectReplayed() {
    SCOPED_TRACE(story_ + " replay");
    GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
    std::vector<std::wstring> lines = transcript->RecordedLines();
    std::erase_if(lines,
                  [](const std::wstring& line) { return line.find(GZxOpenDocumentRequest::kName) != line.npos; });
    const std::string shown = Shown(part_);
    part_.Close();
    for (const auto& copied : std::filesystem::directory_iterator(folder_.path)) std::filesystem::remove(copied);
    // In one go from the second line on: lines of one run make one undo step. The recording keeps what the first made.
    transcript->StartRecording();
    HWxResult replayed = transcript->ReplayLines({lines.front()});
    auto* made = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->GetActiveDocument());
    if (made) AddStyles(made);
    lines.erase(lines.begin());
    if (replayed.IsOk()) replayed = transcript->ReplayLines(lines, made);
    transcript->StopRecording();
    EXPECT_TRUE(replayed.IsOk()) << HWxText::ToUtf8(lines[transcript->FailedLine() - 1] + L'\n' + replayed.Text());
    auto* again = dynamic_cast<KVxPartDoc*>(SVxUtil::GetDocManager()->GetActiveDocument());
    ASSERT_TRUE(again);
    EXPECT_EQ(shown, Shown(again));
    again->SetQuiet(true);
    EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(again));
  }

  TestFolder folder_;
  int copies_ = 0;
  std::string story_;
  bool ran_ = false, failed_ = false;  // this step
  bool isReopened_ = false;
  std::vector<Moment> moments_;  // before and after each step that can be undone or redone
  size_t now_ = 0;
  UloRef<QNxPart> form_;  // from which this step picks; null: the shown one
  std::optional<QNxFormInWork> picks_;
};
const RandomStep kOwn[] = {
    {"copy", 2, &Series::Copy},
    {"switch", 2, &Series::Switch},
    {"edit solid", 1, &Series::EditSolid},
    {"leave solid", 1, &Series::LeaveSolid},
    {"undo", 4, &Series::Undo},
    {"redo", 3, &Series::Redo},
    {"save", 1, &Series::Save},
    {"reopen", 1, &Series::Reopen},
};
}  // namespace

TEST(RandomEdits, KeepAPartWhole) {
  unsigned first = 1, last = 20;
  if (const char* seeds = std::getenv("KELVO_SEEDS")) std::istringstream(seeds) >> first >> last;
  for (unsigned seed = first; seed <= last && !HasFailure(); ++seed) Series(seed).Play();
  for (const auto& [name, tally] : tallies) {
    if (std::getenv("KELVO_SEEDS")) std::cout << name << ": " << tally.successes << " of " << tally.tries << std::endl;
    EXPECT_TRUE(tally.tries < 40 || tally.successes * 20 >= tally.tries) << name;
  }
}
