#include "Request/Promote/RedefineBaseReq.h"

#include "Request/Promote/BaseBodies.h"
#include "Request/Promote/PromoteSources.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/compute/QNxSpoiltNodes.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxEntityCopy.h"
#include "qn/part/QNxFormInWork.h"
#include "yl/TransUtil.h"
#include "zo/entities/Bodies.h"
#include "zo/stored/SatFile.h"

namespace {
constexpr HWxSource Fail{"Request/RedefineBaseReq"};
constexpr std::uint32_t kCannotRedefine = 0xE04B63A4, kFaulty = 0xA04B63A5, kNoRecording = 0xE04BA1B8,
                        kNotRedefined = 0x204BA0F5;

// A body of the other program lies beside the recording: "FileDepot" has a file of the same name for it.
std::filesystem::path InDepot(const std::filesystem::path& recording) {
  return recording.parent_path() / "FileDepot" / recording.stem().concat(".sat");
}

HWxResult ReadFromDepot(PromoteData& data) {
  const std::filesystem::path recording = HWxPath::OnDisk(SVxUtil::GetTranscriptMgr()->GetLatestReplayedTranscriptFileName());
  if (recording.empty()) return Fail(kNoRecording, 28);
  std::vector<zox::TopologyPtr> bodies;
  const HWxResultSuspendUserMessages quiet;  // without a body the request tells
  if (zox::LoadSat(1, InDepot(recording).string(), bodies).IsOk()) data.AddBody(zox::make_body(bodies.front()));
  return {};
}

// A body may tell by itself that it comes from the other program. From then on it is like any other.
bool TakeShareMark(const PromoteData& data) {
  std::vector<ZOxBODY> bodies;
  if (!data.IsCrossPartPromote()) data.GetAllBodies(bodies);
  return !bodies.empty() && zox::remove_mark(bodies.front(), zox::Mark::TandelShare);
}
}  // namespace

const RequestFacts RQxRedefineBaseRequest::facts{
    {.fail = Fail, .kind = QNxBase::g_guid, .tellsOfCreate = false}, L"Redefine Base feature", 0x604B625B,
    kCannotRedefine};

HWxResult RQxRedefineBaseRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(BodiesRequest::InitFromTranscript(document, line));
  std::vector<ZOxBODY> bodies;
  data_->GetAllBodies(bodies);
  return data_->Is(PromoteData::E_FromTandel) && bodies.empty() ? ReadFromDepot(*data_) : HWxResult();
}

HWxResult RQxRedefineBaseRequest::ValidateInputs(GZxSceneDoc*) {
  std::vector<ZOxBODY> bodies;
  if (data_) data_->GetAllBodies(bodies);
  return bodies.size() == 1 ? HWxResult() : Fail(kCannotRedefine, 68);
}

HWxResult RQxRedefineBaseRequest::Script(GZxSceneDoc* document) {
  const GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  const std::filesystem::path recording = transcript.GetRecordedFile();
  if (exchanged_ && !recording.empty() && !transcript.IsReplaying()) {
    std::error_code isThere;
    std::filesystem::create_directory(InDepot(recording).parent_path(), isThere);
    HWX_TRY(zox::SaveSat(InDepot(recording).string(), {&exchanged_, 1}));
  }
  return BodiesRequest::Script(document);
}

HWxResult RQxRedefineBaseRequest::_Execute(GZxSceneDoc* document) {
  const UloRef<QNxFeature>& feature = data_->GetFeature();
  const bool fromTandel = data_->Is(PromoteData::E_FromTandel) || TakeShareMark(*data_);
  if (!BaseBodies::InputOf(feature) || !BaseBodies::ResultOf(feature)) return Fail(kCannotRedefine, 74);
  if (TransUtil::IsAssociativeImported(feature)) return Fail(kCannotRedefine, 75);
  if (data_->IsPromoteAsComposite() && !feature->IsSurfaceFeature()) return Fail(kCannotRedefine, 76);
  const bool isFreeform = feature->GetTemplateGUID() == QNxVarekFreeform::g_guid;
  if (isFreeform && !fromTandel && !data_->IsCrossPartPromote()) return Fail(kCannotRedefine, 78);

  std::vector<PromoteSource> sources;
  const bool areThere = GatherSources(*data_, sources).IsOk();
  if (data_->IsCrossPartPromote()) {  // a body without its place can't be brought in
    std::erase_if(sources, [](const PromoteSource& source) { return !source.owner; });
  }
  if (!areThere || sources.empty()) {
    const HWxResult told = Fail(kCannotRedefine, 82);
    return Fail(kNotRedefined, 83);
  }
  if (sources.size() > 1 && !BaseBodies::HoldsSeveral(feature)) return Fail(kCannotRedefine, 84);
  if (data_->Is(PromoteData::E_FromTandel)) exchanged_ = sources.front().body.Topology();
  const UloRef<QNxPart> part = QNxFormInWork::Of(feature);
  QNxSpoiltNodes spoilt(part);
  std::vector<BaseBodies::Member> members;
  HWX_TRY(BaseBodies::TakeOver(feature, ShapesOf(sources), members));
  feature_ = feature;
  BaseBodies::EndLink(feature);  // or its old source would come back
  HWX_TRY(BaseBodies::Put(document, feature, members, fromTandel));
  std::erase_if(sources, [](const PromoteSource& source) { return !source.reference.GetCollectorObject(); });
  HWX_TRY(ConsumeSources(document, part, sources));
  if (HWxResult updated = BaseBodies::Update(part); !updated.IsOk()) {
    spoilt.TellWhoRefuses();
    return updated;
  }
  const auto info = BaseBodies::ResultOf(feature)->FindAttribute<QNxBodyInfoAttr>();
  return info && info->IsSickBody() ? HWxWarning(kFaulty) : HWxResult();
}
