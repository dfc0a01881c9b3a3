#include "yl/feature/YLxGetVectorReq.h"

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "qn/sketch/QNxVectorDrivers.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/YLxWorkFeature.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "yl/select/YLxWorkGeometrySelection.h"

namespace {
constexpr HWxSource Fail{"yl\\YLxGetVectorReq"};
constexpr std::uint32_t kNoPart = 0xE04BF202, kNothing = 0xE00D0161;

void PassPick(YLxLine& line, const wchar_t* key, PickList& pick) {
  if (line.IsReading() ? line.Has(key) : !pick.IsEmpty()) {
    line(key, pick);
  }
}
}  // namespace

SmartPtr<YLxGetVectorReq> YLxGetVectorReq::GetRequestFromSelection(const SmartPtr<GZxSelection>& selection,
                                                                   const UloRef<QNxPart>& part,
                                                                   const UloRef<QNxFeature>&, bool) {
  SmartPtr<YLxGetVectorReq> request = new YLxGetVectorReq(part);
  const GZxSelection* pick = selection.Get();
  if (const auto* axis = dynamic_cast<const YLxWorkaxisSelection*>(pick)) {
    request->axis_ = axis->GetWorkaxis();
  } else if (const auto* plane = dynamic_cast<const YLxWorkplaneSelection*>(pick)) {
    request->plane_ = plane->GetWorkplane();
  } else if (dynamic_cast<const KVxFaceSelectionBase*>(pick)) {
    request->face_.GetSelectionSet()->Add(selection);
  } else if (dynamic_cast<const KVxEdgeSelection*>(pick)) {
    request->edge_.GetSelectionSet()->Add(selection);
  } else {
    return {};
  }
  return request;
}

HWxStringResource YLxGetVectorReq::GetRequestIdentity() const { return HWxStringResource(0x604BF231); }

void YLxGetVectorReq::Inputs(YLxLine& line) {
  YLxWorkFeature::Pass(line, L"Axis", part_, axis_);
  YLxWorkFeature::Pass(line, L"Plane", part_, plane_);
  PassPick(line, L"Face", face_);
  PassPick(line, L"Edge", edge_);
  line.Later(L"Reversed", reversed_);
}

HWxResult YLxGetVectorReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  part_ = UloRef<QNxPart>(document ? document->GetDesignUnit() : nullptr);
  return YLxChildRequest::InitFromTranscript(document, line);
}

HWxResult YLxGetVectorReq::_Execute(GZxSceneDoc*) {
  part_ = QNxFormInWork::Choose(part_);
  if (!part_) return Fail(kNoPart, 62);
  vector_ = QNx::Make<QNxVector3>(part_->GetFragment());
  HWX_TRY(Drive(part_->GetFragment()));
  YLxRequestUtil::RegisterRefs({vector_});
  return vector_->Inputs().front()->Compute(nullptr);
}

HWxResult YLxGetVectorReq::Drive(const UloRef<QNxFragment>& fragment) const {
  if (axis_) {
    QNx::Make<QNxLineVectorId>(fragment, axis_, vector_, reversed_);
    return {};
  }
  if (plane_) {
    QNx::Make<QNxPlaneToVectorAdapter>(fragment, plane_, reversed_, vector_);
    return {};
  }
  std::vector<ZOxENTITY> found;
  HWX_TRY(face_.Find(part_, found));
  HWX_TRY(edge_.Find(part_, found));
  if (found.empty()) return Fail(kNothing, 81);
  const UloRef<QNxBody> body = part_->GetBody(found.front());
  if (const ZOxFACE face(found.front()); face) {
    QNx::Make<QNxFaceVectorId>(fragment, body, face, reversed_, vector_, NamingVersion_LATEST());
  } else {
    QNx::Make<QNxEdgeVectorId>(fragment, body, ZOxEDGE(found.front()), reversed_, vector_, NamingVersion_LATEST());
  }
  return {};
}
