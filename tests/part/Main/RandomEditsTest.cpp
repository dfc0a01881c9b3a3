#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <map>
#include <optional>
#include <random>
#include <sstream>

#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Request/Appearance/BodyColorReq.h"
#include "Request/Appearance/FaceColorReq.h"
#include "Request/Catalog/CatalogPlaceReq.h"
#include "Request/Catalog/FeatureDocRequest.h"
#include "Request/Coil/CoilRequest.h"
#include "Request/CombineRequest.h"
#include "Request/Delete/DeleteBelowStopNodeRequest.h"
#include "Request/Delete/DeleteRequest.h"
#include "Request/Emboss/EmbossRequest.h"
#include "Request/Extend/ExtendRequest.h"
#include "Request/FeaturePropRequest.h"
#include "Request/FillDrain/FillDrainReq.h"
#include "Request/Loft/LoftRequest.h"
#include "Request/MoveBodies/TransformRequest.h"
#include "Request/PartRequests.h"
#include "Request/Partition/PartitionRequest.h"
#include "Request/ReplaceFace/ReplaceFaceRequest.h"
#include "Request/Rib/RibRequest.h"
#include "Request/RuledSurface/RuledSurfaceReq.h"
#include "Request/Shell/ShellRequest.h"
#include "Main/EditModes/SolidEditReq.h"
#include "Request/Split/SplitRequest.h"
#include "Request/Stitch/KnitRequest.h"
#include "Request/SuppressReq.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "Request/Taper/FaceDraftRequest.h"
#include "Request/Thicken/ThickenRequest.h"
#include "Request/Thread/ThreadRequest.h"
#include "Request/Trim/TrimRequest.h"
#include "Request/VarekFreeformRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxOpenDocumentRequest.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/sketch/QNxSketch.h"
#include "sheetmetal/DYxFlatPatternCreateReq.h"
#include "support/Bodies.h"
#include "support/Colors.h"
#include "support/FeatureOfKind.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/ShownTree.h"
#include "support/StoredForm.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/UloDatabase.h"
#include "yl/YLxCommandCtx.h"
#include "yl/browser/RQxShowHideRequest.h"
#include "yl/feature/CircularPatternRequest.h"
#include "yl/feature/EditParameterRequest.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/feature/MirrorPatternRequest.h"
#include "yl/feature/RQxBaseCreateRequest.h"
#include "yl/feature/RectPatternRequest.h"
#include "yl/feature/SketchRequests.h"
#include "yl/feature/WorkFeatureRequests.h"
#include "yl/feature/YLxThreadDataUtil.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/NFxSketchSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"
#include "zo/Entities.h"

// Random series of what users do with a part. Each step may fail, but then it changes nothing; undo and redo, saving
// and opening, and the replay of the whole series give the part that there was. A seed makes a series. KELVO_SEEDS
// names the first one and the last one, for a long run or to repeat the one that failed:
//   KELVO_SEEDS="1 5000" tests_part --gtest_filter='RandomEdits.*'
namespace {

// What the user sees of a part, but for its title.
std::string Shown(KVxPartDoc* document) {
  std::ostringstream shown;
  const std::string tree = ShownTree(document);
  shown << tree.substr(tree.find('\n', 1));
  for (const UloRef<QNxBody>& body : document->GetPrimaryPart()->GetBodies()) {
    shown << '\n' << std::round(MeasuresOf(body).volume * 1e6) / 1e6 << ' ' << ShownColors(document, body);
  }
  return shown.str();
}

// How often a step was tried, and how often it succeeded. One that never does tests nothing.
struct Tally {
  int tries = 0, successes = 0;
};
std::map<std::string, Tally> tallies;

class Series {
 public:
  explicit Series(unsigned seed) : random_(seed), story_("seed " + std::to_string(seed) + ':') {}

  void Play() {
    part_->SetQuiet(true);
    AddStyles(part_);
    moments_ = {Now()};
    Run(new NFxSketchDetachReq);  // a new part begins with the editing of a sketch
    for (int blocks = 0; blocks < 2; ++blocks) MakeBase();
    for (int step = 0; step < 25 && !testing::Test::HasFailure(); ++step) Step();
    SVxUtil::GetTranscriptMgr()->StopRecording();
    if (!testing::Test::HasFailure()) ExpectRebuilt();
    if (!testing::Test::HasFailure()) ExpectReplayed();
  }

 private:
  using Action = void (Series::*)();

  void Step() {
    static constexpr struct {
      const char* name;
      Action act;
      int often;
    } actions[] = {
        {"base", &Series::MakeBase, 4},
        {"coil", &Series::Coil, 3},
        {"edit coil", &Series::EditCoil, 2},
        {"combine", &Series::Combine, 3},
        {"edit combine", &Series::EditCombine, 2},
        {"extrude", &Series::Extrude, 4},
        {"edit extrusion", &Series::EditExtrusion, 2},
        {"pattern", &Series::Repeat, 2},
        {"plane", &Series::MakePlane, 2},
        {"delete", &Series::Delete, 4},
        {"delete below the end", &Series::DeleteBelowEnd, 1},
        {"draft", &Series::Draft, 2},
        {"edit draft", &Series::EditDraft, 1},
        {"move", &Series::MoveBodies, 2},
        {"edit moves", &Series::EditMoves, 1},
        {"emboss", &Series::Emboss, 2},
        {"edit emboss", &Series::EditEmboss, 1},
        {"rib", &Series::Rib, 2},
        {"edit rib", &Series::EditRib, 1},
        {"suppress or not", &Series::Suppress, 3},
        {"rename", &Series::Rename, 1},
        {"edit parameter", &Series::EditParameter, 3},
        {"reorder", &Series::Reorder, 2},
        {"split", &Series::Split, 2},
        {"edit split", &Series::EditSplit, 1},
        {"partition", &Series::Partition, 2},
        {"edit partition", &Series::EditPartition, 1},
        {"freeform", &Series::Freeform, 1},
        {"feature that nothing computes", &Series::MakeOther, 2},
        {"shell", &Series::Shell, 2},
        {"edit shell", &Series::EditShell, 1},
        {"thicken", &Series::Thicken, 2},
        {"edit thicken", &Series::EditThicken, 1},
        {"thread", &Series::Thread, 2},
        {"edit thread", &Series::EditThread, 1},
        {"surface", &Series::MakeSurface, 3},
        {"trim", &Series::Trim, 2},
        {"edit trim", &Series::EditTrim, 1},
        {"stitch", &Series::Stitch, 2},
        {"edit stitch", &Series::EditStitch, 1},
        {"extend", &Series::Extend, 2},
        {"edit extension", &Series::EditExtension, 1},
        {"replace face", &Series::ReplaceFace, 2},
        {"edit replaced face", &Series::EditReplacedFace, 1},
        {"ruled surface", &Series::MakeRuledSurface, 2},
        {"edit ruled surface", &Series::EditRuledSurface, 1},
        {"fill or drain", &Series::FillOrDrain, 2},
        {"edit filled volume", &Series::EditFilledVolume, 1},
        {"loft", &Series::Loft, 3},
        {"edit loft", &Series::EditLoft, 2},
        {"copy", &Series::Copy, 2},
        {"show or hide", &Series::ShowOrHide, 1},
        {"color", &Series::Color, 3},
        {"flatten", &Series::Flatten, 1},
        {"switch", &Series::Switch, 2},
        {"edit solid", &Series::EditSolid, 1},
        {"leave solid", &Series::LeaveSolid, 1},
        {"undo", &Series::Undo, 4},
        {"redo", &Series::Redo, 3},
        {"save", &Series::Save, 1},
        {"reopen", &Series::Reopen, 1},
    };
    int all = 0;
    for (const auto& action : actions) all += action.often;
    int pick = Below(all);
    const auto* action = actions;
    while ((pick -= action->often) >= 0) ++action;
    story_ += std::string(" ") + action->name;
    SCOPED_TRACE(story_);
    ran_ = failed_ = lacksFeature_ = false;
    (this->*action->act)();
    ExpectRowsInOrder();
    ExpectFacesOfTheirOwn();
    Tally& tally = tallies[action->name];
    tally.tries += ran_ && !lacksFeature_;
    tally.successes += ran_ && !failed_;
  }

  // Requests
  void MakeBase() {
    const WrgPoint3d place{1.0 * Below(5), 1.0 * Below(5), 1.0 * Below(3)};
    const double size = 1 + Below(4);
    Do(Below(2) ? RQxBaseCreateRequest::Block(part_->GetPart(), size, 2, 1 + Below(3), place)
                : RQxBaseCreateRequest::Cylinder(part_->GetPart(), size / 2, 3, place));
  }

  void Coil() {
    SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), AnyPlane());
    Do(sketch);
    const double x = Below(4), y = Below(3), size = 0.3 + 0.1 * Below(3);
    Do(new RQxPolylineReq(sketch->GetSketch(), {{x, y}, {x + size, y}, {x + size, y + size}, {x, y}}));
    SmartPtr<NFxProfileCreateReq> profile = new NFxProfileCreateReq;
    profile->SetSketch(sketch->GetSketch());
    Do(profile);
    CoilData data(part_->GetPart());
    data.SetProfile(profile->GetProfile());
    Choose(data);
    Do(new RQxCoilCreateRequest(&data));
  }

  void EditCoil() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxCoil::g_guid);
    CoilData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxCoilQueryRequest(feature, &data));
    Choose(data);
    Do(new RQxCoilEditRequest(&data));
  }

  // Through outlines above each other, or from a face
  void Loft() {
    LoftData data(part_->GetPart());
    const ZOxFACE face = Below(3) ? ZOxFACE() : AnyFace(AnyBody());
    if (face) {
      auto* border = static_cast<LoftLoopSet*>(data.AddLoftLoopSet());
      border->SetFaceLoopRequest(new RQxFaceLoopProfileRequest(zox::get_all_loops(face).front()));
      border->SetTangentType(Below(3));
    }
    for (int count = 2 + Below(2), i = face ? 1 : 0; i < count; ++i) AddSection(data, 2 * i);
    Choose(data);
    Do(new RQxLoftCreateRequest(&data));
  }

  void EditLoft() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxLoft::g_guid);
    LoftData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxLoftQueryRequest(&data, feature));
    if (Below(3) == 0) data.RemoveLoftSet(Below(3));
    if (Below(2)) AddSection(data, 1 + Below(6));
    if (Below(2)) data.ReorderSets(Below(3), static_cast<int>(data.GetLoftSetsSize()) - 1, false);
    Choose(data);
    Do(new RQxLoftEditRequest(&data, feature));
  }

  void AddSection(LoftData& data, double height) {
    const SmartPtr<FixedPlaneReq> plane =
        new FixedPlaneReq(part_->GetPart(), {0, 0, height}, {1, 0, 0.1 * Below(3)}, {0, 1, 0});
    Do(plane);
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), plane->GetPlane());
    Do(sketch);
    const double x = Below(3), size = 1 + Below(2);
    if (Below(2)) {
      Do(new RQxCircByCtrReq(sketch->GetSketch(), nullptr, {x, 0}, {x + size, 0}));
    } else {
      Do(new RQxPolylineReq(sketch->GetSketch(), {{x, 0}, {x + size, 0}, {x + size, size}, {x, 0}}));
    }
    auto* section = static_cast<LoftProfileSet*>(data.AddLoftProfileSet());
    const SmartPtr<NFxProfileCreateReq> request = new NFxProfileCreateReq;
    request->SetSketch(sketch->GetSketch());
    section->SetProfileRequest(request);
    section->SetSelectionSet(new GZxSelectionSet);
    section->GetSelectionSet()->Add(new NFxSketchObjectSelection(sketch->GetSketch(), {}));
  }

  void Combine() {
    CombineData data(part_->GetPart());
    Choose(data);
    data.SetKeepToolBodies(Below(2));
    Do(new RQxCombineCreateRequest(&data));
  }

  void EditCombine() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxCombine::g_guid);
    CombineData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxCombineReadDataRequest(&data, feature));
    data.SetFeature(feature);
    Choose(data);
    Do(new RQxCombineEditRequest(&data, feature));
  }

  void Extrude() {
    SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), AnyPlane());
    Do(sketch);
    const double x = Below(5), y = Below(5), size = 1 + Below(3);
    if (Below(2)) {
      Do(new RQxCircByCtrReq(sketch->GetSketch(), nullptr, {x, y}, {x + size / 2, y}));
    } else {
      Do(new RQxPolylineReq(sketch->GetSketch(), {{x, y}, {x + size, y}, {x + size, y + 1}, {x, y + 1}, {x, y}}));
    }
    ExtrudeData data(part_->GetPart());
    data.SetProfileReq(new NFxProfileCreateReq);
    data.GetProfileReq()->SetSketch(sketch->GetSketch());
    Choose(data);
    Do(new RQxExtrudeCreateRequest(&data));
  }

  void EditExtrusion() {
    ExtrudeData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxExtrusion::g_guid);
    if (feature) (void)part_->ProcessQueryRequest(new KVxExtrudeReadDataRequest(feature, &data));
    Choose(data);
    Do(new KVxExtrudeEditRequest(&data));
  }

  void Repeat() {
    const int kind = Below(4);
    const UloRef<QNxFeature> feature = AnyFeature();
    if (feature && feature->FindAttribute<QNxPartitionFeatureChildAttr>()) return;  // nobody sees it
    if (kind == 0) return Mirror(feature);
    if (kind == 1) return RepeatInCircle(feature);
    KVxRectPatternData data(part_->GetPart());
    data.SetFeaturesToPattern({feature});
    data.SetRow(0, {InOrigin<QNxLine3>(L"X Axis"), std::to_wstring(1 + Below(3)), std::to_wstring(Below(4)) + L" cm"});
    Do(new RQxPartRectPatternCreateRequest(&data));
  }

  void RepeatInCircle(const UloRef<QNxFeature>& feature) {
    KVxCircularPatternData data(part_->GetPart());
    data.SetFeaturesToPattern({feature});
    data.SetAxis(InOrigin<QNxLine3>(L"Z Axis"));
    data.SetCount(std::to_wstring(1 + Below(4)));
    data.SetAngle(std::to_wstring(90 * Below(6)) + L" deg");
    Do(new RQxPartCircularPatternCreateRequest(&data));
  }

  void Mirror(const UloRef<QNxFeature>& feature) {
    MirrorPatternData data(part_->GetPart());
    data.SetFeaturesToPattern({feature});
    data.SetPlane(InOrigin<QNxPlane>(L"YZ Plane"));
    Do(new RQxPartMirrorPatternCreateRequest(&data));
  }

  void MoveBodies() {
    TransformData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateTransformRequest(&data));
  }

  void EditMoves() {
    TransformData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxTransformation::g_guid);
    if (feature) (void)part_->ProcessQueryRequest(new RQxTransformReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxTransformEditDataRequest(&data, feature));
  }

  // In a tray, so that there is something to grow to.
  void Rib() {
    ShellUIData tray(part_->GetPart());
    const UloRef<QNxBody> body = AnyBody();
    tray.SetBlankBodies({body});
    tray.SetDefaultThickness(L"2 mm");
    std::vector<ZOxFACE> tops = zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY());
    std::erase_if(tops, [](const ZOxFACE& face) {
      return !zox::is_PlanarFace(face) || !(zox::plane_normal(face) == WrgVector3d::kZAxis);
    });
    if (!tops.empty()) tray.GetRemovedFacesSelectionSet()->Add(Picks::Of(part_->GetPart(), tops.front()));
    if (Below(2)) Do(new RQxCreateShellRequest(&tray));

    const SmartPtr<FixedPlaneReq> plane =
        new FixedPlaneReq(part_->GetPart(), MiddleOf(body), WrgVector3d::kXAxis, WrgVector3d::kYAxis);
    Do(plane);
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), plane->GetPlane());
    Do(sketch);
    Do(new RQxPolylineReq(sketch->GetSketch(), {{-0.2, 0.1 * Below(3)}, {0.2, 0.1}}));
    RibData data(part_->GetPart());
    data.SetProfileReq(new RQxOpenProfileFromPathCreateReq);
    data.GetProfileReq()->SetSketch(sketch->GetSketch());
    data.SetTargetBody(body);
    Choose(data);
    Do(new KVxRibCreateRequest(&data));
  }

  // On a body or a little off it.
  void Emboss() {
    const UloRef<QNxBody> body = AnyBody();
    const BBox box = zox::get_entity_box(body ? body->GetModelerBody() : ZOxBODY());
    const WrgPoint3d corner = box.IsEmpty() ? WrgPoint3d() : WrgPoint3d(box.Min().x, box.Min().y, box.Max().z);
    const SmartPtr<FixedPlaneReq> plane = new FixedPlaneReq(part_->GetPart(), corner, {1, 0, 0}, {0, 1, 0});
    Do(plane);
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), plane->GetPlane());
    Do(sketch);
    const double x = 0.3 * Below(5), y = 0.3 * Below(5);
    Do(new RQxPolylineReq(sketch->GetSketch(), {{x, y}, {x + 1, y}, {x, y + 0.5}, {x, y}}));
    EmbossData data(part_->GetPart());
    data.SetProfileReq(new NFxProfileCreateReq);
    data.GetProfileReq()->SetSketch(sketch->GetSketch());
    data.SetBlankBody(body);
    Choose(data);
    Do(new RQxEmbossCreateRequest(&data));
  }

  void EditEmboss() {
    EmbossData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxEmboss::g_guid);
    if (feature) (void)part_->ProcessQueryRequest(new RQxEmbossQueryRequest(feature, &data));
    Choose(data);
    Do(new RQxEmbossEditRequest(&data, feature));
  }

  void EditRib() {
    RibData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxRib::g_guid);
    if (feature) (void)part_->ProcessQueryRequest(new KVxRibReadDataRequest(&data, feature));
    Choose(data);
    Do(new KVxRibEditDataRequest(&data, feature));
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

  void EditParameter() {
    std::vector<std::wstring> names;
    for (const auto& parameter : QNxParamUtil::GetNamedParameters(part_->GetPart()->GetFragment())) {
      names.push_back(parameter->GetName());
    }
    if (names.empty()) return;
    const std::wstring name = names[Below(names.size())], other = names[Below(names.size())];
    const std::wstring texts[] = {L"1", L"7 mm", other, other + L" / 2", L"2 cm"};
    Do(new RQxEditParameterRequest(name, texts[Below(5)]));
  }

  void Reorder() {
    const SmartPtr<RQxDoBrowserReorderSurgery> move = new RQxDoBrowserReorderSurgery;
    const UloRef<QNxNode> row = QNxBrowserUtil::GetTopLevelBrowserParent(AnyRow());
    move->SetRequestData(part_->GetPart(), row, row, AnyRow(),
                         Below(2) ? QNxBrowserUtil::eBefore : QNxBrowserUtil::eAfter);
    Do(move);
  }

  void Split() {
    PartingLineData data(part_->GetPart());
    data.SetBlankBody(AnyBody());
    Choose(data);
    Do(new RQxPartingLineCreateRequest(&data));
  }

  void EditSplit() {
    PartingLineData data(part_->GetPart(), true);
    const UloRef<QNxFeature> feature = AnyFeature(QNxSplit::g_guid);
    if (feature) (void)part_->ProcessQueryRequest(new RQxPartingLineReadDataRequest(feature, &data));
    Choose(data);
    Do(new RQxPartingLineEditRequest(&data));
  }

  void Partition() {
    PartitionData data(part_->GetPart());
    data.SetBody(AnyBody());
    data.SetBasePlane(InOrigin<QNxPlane>(L"XY Plane"));
    Choose(data);
    Do(new KVxCreatePartitionRequest(&data));
  }

  void EditPartition() {
    std::vector<UloRef<QNxPartitionFeature>> partitions;
    for (const UloRef<QNxNode>& node : part_->GetPart()->GetFragment()->GetNodes()) {
      if (const UloRef<QNxPartitionFeature> partition(node); partition) partitions.push_back(partition);
    }
    lacksFeature_ = partitions.empty();
    PartitionData data(part_->GetPart());
    data.SetPartitionFeature(Any(partitions));
    if (!partitions.empty()) (void)part_->ProcessQueryRequest(new KVxPartitionReadDataRequest(&data));
    Choose(data);
    Below(4) || partitions.empty() ? Do(new KVxEditPartitionRequest(&data))
                                   : Do(new KVxExplodePartitionRequest({data.GetPartitionFeature()}));
  }

  void Freeform() { Do(new RQxVarekFreeformRequest(part_->GetPart(), AnyBody(), false)); }

  void MakeOther() {
    std::vector<const QNxFeatureKind*> kinds;
    for (const QNxFeatureKind& kind : QNxFeatureKind::All()) {
      if (!kind.compute) kinds.push_back(&kind);
    }
    Do(new FeatureOfKindReq(*Any(kinds), AnyBody()));
  }

  void Shell() {
    ShellUIData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateShellRequest(&data));
  }

  void EditShell() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxShell::g_guid);
    ShellUIData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxShellReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxShellEditDataRequest(&data, feature));
  }

  void Thicken() {
    ThickenData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateThickenRequest(&data));
  }

  void EditThicken() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxThicken::g_guid);
    ThickenData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxThickenReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxThickenEditDataRequest(&data, feature));
  }

  void Draft() {
    FaceDraftData data(part_, part_->GetPart());
    const UloRef<QNxBody> body = AnyBody();
    const std::vector<ZOxFACE> faces = zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY());
    const SmartPtr<YLxGetVectorReq> pull = new YLxGetVectorReq(part_->GetPart());
    pull->SetAxis(InOrigin<QNxLine3>(L"Z Axis"));
    data.SetVectorReq(pull);
    if (!faces.empty()) data.AddFace(faces[Below(static_cast<int>(faces.size()))]);
    Choose(data);
    Do(new RQxCreateTaperEdgeRequest(&data));
  }

  void EditDraft() {
    FaceDraftData data(part_, part_->GetPart());
    data.SetFeature(AnyFeature(QNxTaperEdge::g_guid));
    if (data.GetFeature()) (void)part_->ProcessQueryRequest(new RQxTaperEdgeReadDataRequest(&data));
    Choose(data);
    Do(new RQxTaperEdgeEditDataRequest(&data));
  }

  void Thread() {
    ThreadData data(part_->GetPart());
    Choose(data);
    Do(new RQxThreadCreateRequest(&data));
  }

  void EditThread() {
    ThreadData data(part_->GetPart());
    const UloRef<QNxFeature> feature = AnyFeature(QNxThread::g_guid);
    if (feature) (void)part_->ProcessQueryRequest(new RQxThreadQueryRequest(feature, &data));
    Choose(data);
    Do(new RQxThreadEditRequest(&data));
  }

  // Sides of one tetrahedron, so that four of them may close.
  void MakeSurface() {
    std::vector<WrgPoint3d> corners = {{8, 0, 0}, {11, 0, 0}, {8, 3, 0}, {8, 0, 2}};
    corners.erase(corners.begin() + Below(4));
    Do(RQxBaseCreateRequest::Polygon(part_->GetPart(), corners));
  }

  void Trim() {
    if (!AnySheet()) MakeSurface();
    TrimData data(part_->GetPart());
    data.SetBlankBody(AnySheet());
    Choose(data);
    Do(new RQxTrimCreateRequest(&data));
  }

  void EditTrim() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxTrim::g_guid);
    if (!feature) return Trim();
    TrimData data(part_->GetPart());
    (void)part_->ProcessQueryRequest(new RQxTrimReadRequest(&data, feature));
    Choose(data);
    Do(new RQxTrimEditRequest(&data, feature));
  }

  void Stitch() {
    KnitData data(part_->GetPart());
    Choose(data);
    Do(new RQxCreateKnitRequest(&data));
  }

  void EditStitch() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxKnit::g_guid);
    KnitData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxKnitReadDataRequest(&data, feature));
    std::vector<UloRef<QNxBody>> bodies = data.GetInputBodies();
    if (!bodies.empty() && Below(2)) bodies.erase(bodies.begin() + Below(static_cast<int>(bodies.size())));
    data.SetInputBodies(bodies);
    data.SetMaintainAsSurf(Below(3) == 0);
    Do(new RQxKnitEditDataRequest(&data, feature));
  }

  // Over an edge of a surface, by a distance or up to a face.
  void Extend() {
    const UloRef<QNxPart> part = part_->GetPart();
    const SmartPtr<GZxSelectionSet> edges = new GZxSelectionSet;
    const UloRef<QNxBody> sheet = AnySheet();
    if (const ZOxEDGE edge = Any(zox::get_all_edges(sheet ? sheet->GetModelerBody() : ZOxBODY()))) {
      edges->Add(Picks::Of(part, edge));
    }
    ExtendData data = Extension(edges);
    Do(new RQxExtendCreateRequest(&data));
  }

  void EditExtension() {
    const UloRef<QNxFeature> feature = AnyFeature(ExtendUtil::GetExtendGuid());
    const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part_->GetPart());
    const TQxScenePath path = TQxScenePath::To(node);
    const SmartPtr<RQxExtendReadRequest> read = new RQxExtendReadRequest(feature, part_->GetPart(), node, &path);
    if (feature) (void)part_->ProcessQueryRequest(read);
    const std::unique_ptr<ExtendData> before = read->TakeExtendData();
    ExtendData data = Extension(before ? before->GetEdgeSelectionSet() : SmartPtr<GZxSelectionSet>());
    Do(new RQxExtendEditRequest(&data, feature));
  }

  ExtendData Extension(const SmartPtr<GZxSelectionSet>& edges) {
    const auto kind = static_cast<ExtendData::EExtension>(Below(2));
    const UloRef<QNxPart> part = part_->GetPart();
    const ZOxFACE face = Below(3) == 0 ? AnyFace(AnyBody()) : ZOxFACE();
    if (!face) return {part, edges, kind, std::to_wstring(Below(4)) + L" mm", part_->GetUnitMgr(), QNxUnitMeter()};
    const SmartPtr<GZxSelectionSet> goal = new GZxSelectionSet;
    goal->Add(Picks::Of(part, face));
    return {part, edges, kind, goal, Below(2) == 0};
  }

  void ReplaceFace() {
    ReplaceFaceData data(part_->GetPart());
    data.SetBlankBody(AnyBody());
    if (const ZOxFACE face = AnyFace(data.GetBlankBody())) data.GetExistingFaces() = {face};
    Choose(data);
    Do(new RQxReplaceFaceCreateRequest(&data));
  }

  void EditReplacedFace() {
    ReplaceFaceData data(part_->GetPart());
    data.SetFeature(AnyFeature(QNxReplaceFace::g_guid));
    if (data.GetFeature()) (void)part_->ProcessQueryRequest(new RQxReplaceFaceQueryRequest(&data));
    Choose(data);
    Do(new RQxReplaceFaceEditRequest(&data));
  }

  void MakeRuledSurface() {
    RuledSurfaceData data(part_->GetPart());
    Choose(data);
    Do(new RQxRuledSurfaceCreateRequest(&data));
  }

  void EditRuledSurface() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxRuledSurface::g_guid);
    if (!feature) return MakeRuledSurface();
    RuledSurfaceData data(part_->GetPart());
    (void)part_->ProcessQueryRequest(new RQxRuledSurfaceReadRequest(&data, feature));
    Choose(data);
    Do(new RQxRuledSurfaceEditRequest(&data, feature));
  }

  void FillOrDrain() {
    FillDrainData data(part_->GetPart());
    Choose(data);
    Do(new RQxFillDrainCreateRequest(&data));
  }

  void EditFilledVolume() {
    const UloRef<QNxFeature> feature = AnyFeature(QNxFillDrain::g_guid);
    FillDrainData data(part_->GetPart());
    if (feature) (void)part_->ProcessQueryRequest(new RQxFillDrainReadDataRequest(&data, feature));
    Choose(data);
    Do(new RQxFillDrainEditRequest(&data, feature));
  }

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

  void MakePlane() {
    const std::wstring offset = std::to_wstring(Below(3)) + L" cm";
    const UloRef<QNxBody> body = AnyBody();
    const std::vector<ZOxFACE> faces = zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY());
    if (Below(2) && !faces.empty()) {
      Do(new PlanarFacePlaneReq(part_->GetPart(), body, faces[Below(static_cast<int>(faces.size()))], offset));
    } else {
      Do(new PlaneOffsetPlaneReq(part_->GetPart(), AnyPlane(), offset));
    }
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
    const std::vector<ZOxFACE> faces = zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY());
    if (!faces.empty()) {
      const ZOxFACE& face = faces[Below(static_cast<int>(faces.size()))];
      data->GetFaceSelectionSet()->Add(
          SmartPtr<GZxSelection>(new KVxFaceSelection(nullptr, face, 0, {}, {}, {}, {}, {})));
    }
    Do(new KVxFFColorChangeReq(data.release()));
  }
  void Flatten() { Do(new DYxFlatPatternCreateReq); }
  void Switch() {
    lacksFeature_ = part_->GetRepresentationManager()->GetNonActiveRepGUID().IsNull();
    Do(new RQxSwitchRepresentationRequest);
  }
  void EditSolid() { Run(new KVxSolidEditRequest(AnyFeature(QNxBase::g_guid))); }
  void LeaveSolid() { Run(new KVxEndSolidEditRequest); }

  // Other commands end the editing of a solid.
  void Do(const SmartPtr<GZxChangeRequest>& request) {
    LeaveSolid();
    Run(request);
  }
  void Run(const SmartPtr<GZxChangeRequest>& request) {
    ran_ = true;
    const uint64_t step = part_->GetUloDb()->LastUndoStep();
    if (part_->ProcessChangeRequest(request).IsOk()) {
      StepMade(step);
    } else {
      story_ += '!';
      failed_ = true;
      ExpectAsThen();
    }
  }
  void StepMade(uint64_t before) {
    if (part_->GetUloDb()->LastUndoStep() == before) return;
    moments_.erase(moments_.begin() + ++now_, moments_.end());
    moments_.push_back(Now());
  }

  // What can be done at any time
  void Undo() {
    ASSERT_EQ(part_->Undo(), now_ > 0);
    if (now_ > 0) --now_;
    ExpectAsThen();
  }
  void Redo() {
    const bool can = now_ + 1 < moments_.size();
    ASSERT_EQ(part_->Redo(), can);
    if (can) ++now_;
    ExpectAsThen();
  }
  // What a save writes beside the model stays when earlier steps are undone.
  void Save() {
    LeaveSolid();
    const uint64_t step = part_->GetUloDb()->LastUndoStep();
    part_.Save();
    StepMade(step);
    for (Moment& moment : moments_) moment.form.reset();
    moments_[now_] = Now();
  }
  void Reopen() {
    if (part_->GetPart() != part_->GetPrimaryPart()) Switch();  // parts open folded
    Save();
    part_.Close();
    GZxSketchPreferences& sketching = SVxUtil::GetPreferences()->GetSketchPreferences();
    sketching.SetFlag(GZxSketchPreferences::E_NoBaseSketch);  // a part without sketches would get one
    part_.Open();
    sketching.ClearFlag(GZxSketchPreferences::E_NoBaseSketch);
    ASSERT_TRUE(part_.Get());
    part_->SetQuiet(true);
    // The kernel reads some zeros of its bodies with another sign.
    Moment opened = Now();
    for (Moment* moment : {&moments_[now_], &opened}) {
      for (const wchar_t* bodies : {L"KvBRepSegment", L"DyBrepSegment"}) moment->form->LeaveOut(bodies);
    }
    ExpectAsThen(opened);
    moments_ = {Now()};
    now_ = 0;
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

  // No two bodies have a face with one id: what stands on one of them would go over to the other.
  void ExpectFacesOfTheirOwn() {
    std::map<zox::EntityId, UloRef<QNxBody>> owners;
    for (const UloRef<QNxBody>& body : part_->GetPart()->GetBodies()) {
      const zox::TopologyPtr shape = body->Present();
      for (const zox::Face& face : shape ? shape->Faces() : std::vector<zox::Face>()) {
        const UloRef<QNxBody> owner = owners.try_emplace(face.id, body).first->second;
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

  // Choices
  int Below(int end) { return static_cast<int>(random_() % end); }

  void Choose(CoilData& data) {
    const SmartPtr<GZxSelectionSet> axis = data.GetAxisSelSet();
    if (axis->IsEmpty() || Below(3) == 0) {
      axis->RemoveAll();
      const UloRef<QNxLine3> chosen = InOrigin<QNxLine3>(Below(3) ? L"Y Axis" : L"X Axis");
      axis->Add(SmartPtr<GZxSelection>(new YLxWorkaxisSelection({chosen}, {})));
    }
    data.SetBoolOp(1 + Below(5));
    data.SetSelectedBody(Below(2) ? AnyBody() : UloRef<QNxBody>());
    data.SetCoilType(Below(4));
    data.SetPitchValue(5 + 5 * Below(3));
    data.SetHeightValue(10 + 5 * Below(3));
    data.SetRevolutionsValue(0.5 * (1 + Below(4)));
    data.SetTaperAngleValue(10 * Below(2));
    data.SetStartCondition(Below(2));
    data.SetStartFlatAngValue(30);
    data.SetReverse(Below(2));
    data.SetRotation(Below(2));
  }
  void Choose(LoftData& data) {
    for (int i = 0; LoftSet* section = data.GetLoftSet(i); ++i) section->SetWeightValue(Below(2) ? L"0" : L"0.5");
    data.SetBoolOp(1 + Below(4));
    data.SetClosedFlag(Below(9) == 0);
    data.SetMergeSurfacesFlag(Below(2));
    data.SetBlankBodies({});
    if (data.GetBoolOp() != QNxOperationEnum::E_Base) data.SetBlankBodies({AnyBody()});
  }
  void Choose(CombineData& data) {
    data.SetBlankBody(AnyBody());
    data.SetToolBodies({AnyBody()});
    data.SetOperation(CombineData::E_Cut + Below(3));
  }
  void Choose(ExtrudeData& data) {
    data.SetDistance(std::to_wstring(Below(5)) + L" cm");
    data.SetReverse(Below(4) == 0);
    data.SetOperation(1 + Below(4));
    data.SetBlankBodies({});
    if (data.GetOperation() != QNxOperationEnum::E_Base) data.SetBlankBodies({AnyBody()});
  }
  void Choose(TransformData& data) {
    data.SetBodies({AnyBody()});
    TransformMove* move = data.InsertMove(Below(2), static_cast<TransformMove::ETransformType>(Below(3)));
    for (auto set : {&TransformMove::SetDeltaX, &TransformMove::SetDeltaY, &TransformMove::SetDeltaZ,
                     &TransformMove::SetDistance}) {
      (move->*set)(std::to_wstring(Below(3)) + L" cm");
    }
    move->SetAngle(std::to_wstring(30 * Below(5)) + L" deg");
    const ZOxBODY body = AnyBody() ? AnyBody()->GetModelerBody() : ZOxBODY();
    if (Below(2) && body) {
      move->GetDir().SetFace(ZOxFACE(body, static_cast<uint32_t>(Below(6))));
    } else {
      move->GetDir().SetAxis(InOrigin<QNxLine3>(L"Y Axis"));
    }
  }
  void Choose(PartingLineData& data) {
    data.SetSplitMethod(PartingLineData::EMSplitMethod{1 + Below(3)});
    data.SetFaceSelectionOp(PartingLineData::E_AllFaces);
    data.SetRemoveDirection(PartingLineData::EMRemoveDirection{1 + Below(2)});
    data.SetSplitTool(PartingLineData::E_WorkPlane);
    data.SetWorkplane(NewPlane());
  }
  // Some posts come, some go.
  void Choose(PartitionData& data) {
    const WrgPoint3d middle = MiddleOf(data.GetBody());
    if (!data.GetPoints().empty() && Below(2)) data.GetPoints().pop_back();
    for (int post = Below(3); post > 0; --post) data.AddPoint(middle + WrgVector3d(0.4 * Below(3), 0, 0), {});
    data.SetOffset(std::to_wstring(middle.z + 0.1 * Below(3)) + L" cm");
    data.SetPostDiameter(std::to_wstring(1 + Below(3)) + L" mm");
    data.SetDepth(std::to_wstring(1 + Below(3)) + L" mm");
    data.SetFlipped(Below(3) == 0);
  }
  // Some faces of a body with another thickness than the rest.
  void Choose(ShellUIData& data) {
    const UloRef<QNxBody> body = AnyBody();
    data.SetBlankBodies({body});
    data.SetDefaultThickness(std::to_wstring(Below(4)) + L" mm");
    data.SetShellDirection(Below(3));
    data.GetRemovedFacesSelectionSet()->RemoveAll();
    if (!body) return;
    if (Below(4)) data.GetRemovedFacesSelectionSet()->Add(Picks::Of(part_->GetPart(), AnyFace(body)));
    if (Below(2)) data.NewOverride()->GetSelectionSet()->Add(Picks::Of(part_->GetPart(), AnyFace(body)));
  }
  void Choose(ThickenData& data) {
    const UloRef<QNxBody> body = AnyBody();
    if (!body) return;
    if (data.GetThickenFacesOffsetSets().empty() || Below(2)) {
      auto* set = new ThickenFacesOffset(part_->GetPart());
      set->SetFaces({AnyFace(body)});
      data.AddFacesSet(set);
    }
    data.GetThickenFacesOffsetSets().back()->SetOffset(std::to_wstring(Below(5)) + L" mm");
    data.SetBoolOp(1 + Below(5));
    data.SetThickenDirection(Below(3));
    data.SetBlankBodies({});
  }
  ZOxFACE AnyFace(const UloRef<QNxBody>& body) {
    return Any(zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY()));
  }
  void Choose(FaceDraftData& data) {
    data.SetDraftType(FaceDraftData::E_FixedPlane);
    data.AddFixedObject(InOrigin<QNxPlane>(L"XY Plane"));
    data.SetDraftDirection(static_cast<FaceDraftData::EDraftDirection>(Below(3)));
    data.SetDraftAngle1(std::to_wstring(1 + Below(9)) + L" deg");
    data.SetAutomaticFaceChain(Below(3));
  }
  void Choose(ThreadData& data) {
    const UloRef<QNxBody> body = AnyBody();
    std::vector<ZOxFACE> round = zox::get_all_faces(body ? body->GetModelerBody() : ZOxBODY());
    std::erase_if(round, [](const ZOxFACE& face) { return !zox::is_CylindricalFace(face); });
    data.RemoveSelectionSets();
    if (!round.empty()) data.AddFace(round[Below(static_cast<int>(round.size()))]);
    data.SetFullLength(Below(2));
    for (const ZOxEDGE& edge : zox::get_all_edges(round.empty() ? ZOxFACE() : round.front())) data.AddEdge(edge);
    data.SetThreadDepthValue(std::to_wstring(1 + Below(4)) + L" cm");
    data.SetThreadInfo(&YLxThreadDataUtil::GetThreadData()[Below(50)]);
  }
  void Choose(EmbossData& data) {
    data.TakeUnits(part_->GetUnitMgr());
    data.SetDepthValue(std::to_wstring(1 + Below(5)) + L" mm");
    data.SetTaperValue(std::to_wstring(Below(3)) + L" deg");
    data.SetBoolOp(Below(2) ? QNxOperationEnum::E_Cut : QNxOperationEnum::E_Join);
    data.SetReverseDirection(Below(5) == 0);
    data.SetCapWithPlanes(Below(4) == 0);
    data.SetFaceColor(Below(2) ? L"Blue" : L"");
    data.SetDefaultColorStyle(data.GetFaceColor().empty());
  }
  void Choose(RibData& data) {
    data.SetDirectionType(static_cast<RibData::EDirectionType>(Below(4)));
    data.SetTerminationType(Below(3) ? RibData::E_ToNext : RibData::E_Distance);
    data.SetThickness(std::to_wstring(1 + Below(3)) + L" mm");
    data.SetExtent(std::to_wstring(1 + Below(9)) + L" mm");
    data.SetTaperAngle(std::to_wstring(Below(3)) + L" deg");
    data.SetTwoWay(Below(2));
    data.SetReverse(Below(2));
  }
  void Choose(KnitData& data) {
    std::vector<UloRef<QNxBody>> bodies = part_->GetPart()->GetBodies();
    std::erase_if(bodies, [&](const auto& body) { return body->IsNull() || body->GetType() == OWx::eSolid; });
    if (Below(4) == 0) bodies.push_back(AnyBody());
    data.SetInputBodies(bodies);
    data.SetMaintainAsSurf(Below(3) == 0);
  }
  // Through the middle of the surface, or with whatever there is.
  void Choose(TrimData& data) {
    const WrgPoint3d middle = MiddleOf(data.GetBlankBody());
    data.SetCuttingToolType(static_cast<TrimData::EMCuttingToolType>(TrimData::E_Surface + Below(4)));
    switch (data.GetCuttingToolType()) {
      case TrimData::E_WorkPlane: {
        const SmartPtr<FixedPlaneReq> plane =
            new FixedPlaneReq(part_->GetPart(), middle, {1, 0.1 * Below(3), 0}, WrgVector3d::kZAxis);
        Do(plane);
        data.SetWorkPlane(plane->GetPlane());
        break;
      }
      case TrimData::E_WireSet:
        data.SetPathRequest(
            NewPath(InOrigin<QNxPlane>(L"XY Plane"), {{middle.x, -1}, {middle.x, middle.y}, {middle.x - 9, 9}}));
        (void)data.GetPathRequest()->ValidateInputs(part_);  // takes the only loop
        break;
      case TrimData::E_PartFace:
        if (const ZOxFACE face = AnyFace(Below(2) ? AnyBody() : AnySheet())) data.SetPartFace(face);
        break;
      default:
        data.SetToolBody(Below(2) ? AnyBody() : AnySheet());
    }
    if (data.GenerateTrimBodyForPreview()) data.SetFaceGroupsToRemove({Below(data.GetNumOfFaceGroups())});
  }
  void Choose(ReplaceFaceData& data) {
    data.GetNewFaces().clear();
    data.GetNewPlanes().clear();
    if (const ZOxFACE face = Below(2) ? AnyFace(AnyBody()) : ZOxFACE()) {
      data.GetNewFaces() = {face};
    } else {
      data.GetNewPlanes() = {NewPlane()};
    }
  }
  // From one or two edges, or from a line or an arc of a sketch.
  void Choose(RuledSurfaceData& data) {
    data.SetRuledSurfaceType(static_cast<QNxRuledSurfaceTypeEnum::RuledSurfaceTypeValue>(Below(3)));
    data.SetRuledSurfaceSweepType(static_cast<QNxRuledSurfaceUtil::SweepType>(Below(2)));
    data.SetDistance(std::to_wstring(Below(5)) + L" cm");
    data.SetAngle(std::to_wstring(30 * Below(4)) + L" deg");
    data.SetIsReverse(Below(2));
    data.SetIsTrim(Below(4));
    data.SetIsFillCorner(Below(2));
    if (data.IsSweep()) {
      data.SetVectorReq(new YLxGetVectorReq(part_->GetPart()));
      data.GetVectorReq()->SetAxis(InOrigin<QNxLine3>(Below(2) ? L"Z Axis" : L"X Axis"));
    }
    if (data.IsSweepWire()) {
      return data.SetSketchPathReq(NewPath(AnyPlane(), {{0, 0}, {1.0 + Below(3), 0}, {3, 2}}));
    }
    if (Below(2)) data.RemoveEdgeFacePairs();
    const UloRef<QNxBody> body = AnyBody();
    const ZOxEDGE edge = Any(zox::get_all_edges(body ? body->GetModelerBody() : ZOxBODY()));
    if (edge && data.IsNewEdgeSelection(edge)) data.AddEdgeFacePair()->SetEdge(edge);
  }
  SmartPtr<RQx2dPathCreateReq> NewPath(const UloRef<QNxPlane>& plane, const std::vector<WrgPoint2d>& points) {
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), plane);
    Do(sketch);
    Do(new RQxPolylineReq(sketch->GetSketch(), points));
    const SmartPtr<RQx2dPathCreateReq> path = new RQx2dPathCreateReq;
    path->SetSketch(sketch->GetSketch());
    return path;
  }
  void Choose(FillDrainData& data) {
    data.SetFillOperation(Below(3) == 0);
    data.SetCreateNewBodyOption(Below(4) == 0);
    data.SetBlankBody(AnyBody());
    while (data.RemoveLimitEntityObject(1)) continue;
    LimitEntityObject* limit =
        data.GetNumberOfLimitingEntities() ? data.GetLimitEntityObject(0) : data.AddLimitEntityObject();
    limit->SetLimitEntity(Below(2) ? UloRef<QNxState>(NewPlane()) : UloRef<QNxState>(AnyBody()));
    limit->SetDirection(static_cast<FillDrainData::EDirection>(Below(3)));
  }
  UloRef<QNxPlane> NewPlane() {
    const SmartPtr<FixedPlaneReq> request =
        new FixedPlaneReq(part_->GetPart(), {0, 0, 0.5 + Below(4)}, {1, 0, 0.1 * Below(3)}, {0, 1, 0});
    Do(request);
    return request->GetPlane();
  }
  static WrgPoint3d MiddleOf(const UloRef<QNxBody>& body) {
    const BBox box = zox::get_entity_box(body ? body->GetModelerBody() : ZOxBODY());
    return box.IsEmpty() ? WrgPoint3d() : box.Min() + (box.Max() - box.Min()) * 0.5;
  }
  UloRef<QNxBody> AnyBody() { return Any(part_->GetPart()->GetSolidBodies()); }
  UloRef<QNxBody> AnySheet() {
    std::vector<UloRef<QNxBody>> bodies = part_->GetPart()->GetBodies();
    std::erase_if(bodies, [](const auto& body) { return body->IsNull() || body->GetType() == OWx::eSolid; });
    return Any(bodies);
  }
  UloRef<QNxFeature> AnyFeature(const HWxGUID& kind = {}) {
    std::vector<UloRef<QNxFeature>> features = part_->GetPart()->GetAllFeatures();
    std::erase_if(features, [&](const auto& f) { return !kind.IsNull() && f->GetTemplateGUID() != kind; });
    lacksFeature_ |= features.empty();
    return Any(features);
  }
  // What the browser lists of the part as it is made, without the origin.
  UloRef<QNxNode> AnyRow() {
    QNxNodes rows;
    QNxBrowserUtil::GetAllBrowserNodesInOrderNoDups(part_->GetPart()->GetFragment(), rows);
    std::erase_if(rows, [](const UloRef<QNxNode>& node) {
      const UloRef<QNxGeometry3> place(node);
      const UloRef<QNxSketch> sketch(node);
      return UloRef<QNxBody>(node) || UloRef<QNxBrowserFolder>(node) || (place && place->IsBaseOrUCSGeometry()) ||
             (sketch && sketch->IsConsumed());
    });
    return Any(rows);
  }
  UloRef<QNxPlane> AnyPlane() {
    std::vector<UloRef<QNxPlane>> planes{InOrigin<QNxPlane>(L"XY Plane")};
    for (const UloRef<QNxNode>& node : part_->GetPart()->GetFragment()->GetNodes()) {
      const UloRef<QNxPlane> plane(node);
      if (plane && plane->IsWorkGeometry() && !plane->IsGeomFlagOn(QNxGeometry::kBase)) planes.push_back(plane);
    }
    return Any(planes);
  }
  template <class T>
  T Any(const std::vector<T>& all) {
    return all.empty() ? T() : all[Below(static_cast<int>(all.size()))];
  }
  template <class T>
  UloRef<T> InOrigin(const wchar_t* label) {
    return UloRef<T>(YLxWorkFeature::FindInOrigin(part_->GetPart(), label));
  }

  struct Recording {  // begins before the part is made
    Recording() { SVxUtil::GetTranscriptMgr()->StartRecording(); }
  } recording_;
  Part part_;
  TestFolder folder_;
  int copies_ = 0;
  std::mt19937 random_;
  std::string story_;
  bool ran_ = false, failed_ = false, lacksFeature_ = false;  // of this step
  std::vector<Moment> moments_;                               // before and after each step that can be undone or redone
  size_t now_ = 0;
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
