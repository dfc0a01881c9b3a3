/*
 * Carries out creating and editing of a face draft on top of the general feature requests. A
 * replayed line first fills the data, which then takes the document's units; validation uses these
 * to read both angle texts. After creation the results are registered under fixed numbers, so that
 * later lines can refer to them. Editing also turns a shadow feature into a face draft and looks
 * after a second angle that is new.
 */
#include "Request/Taper/FaceDraftRequest.h"

#include <cmath>
#include <numbers>

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxPartDeselUtil.h"

using namespace QNxTaperState;

namespace {
constexpr HWxSource Fail{"Request\\FaceDraftRequest"};
constexpr std::uint32_t kCannotCreate = 0xE04B63B4, kCannotEdit = 0xE04B63B5, kBadAngle = 0xE04B5828;
}  // namespace

constexpr RequestFamily kFamily{.fail = Fail, .kind = QNxTaperEdge::g_guid, .firstRef = 8};
const RequestFacts RQxCreateTaperEdgeRequest::facts{kFamily,       L"Create Taper Edge", 0x604B626A,
                                                    kCannotCreate, kCannotCreate,        kCannotCreate};
const RequestFacts RQxTaperEdgeEditDataRequest::facts{kFamily,     L"Edit Taper Edge Data", 0x604B626B,
                                                      kCannotEdit, kCannotCreate,           {kCannotEdit, 1917}};
const RequestFacts RQxTaperEdgeReadDataRequest::facts{{Fail}, L"Read Taper Edge Data", 0x604B6267, kCannotEdit};
const RequestFacts RQxTaperShadowReadDataRequest::facts{{Fail}, L"Read Taper Shadow Data", 0x604B6268, kCannotEdit};

template <class Frame>
HWxResult FaceDraftRequest<Frame>::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  HWX_TRY(Frame::InitFromTranscript(document, line));
  // Comes after the frame has read the line, because ValidateInputs can't convert the angle texts
  // without units.
  this->data_->TakeUnits(document->GetUnitMgr());
  return {};
}

// Checks both angles, which count whatever the direction is.
template <class Frame>
HWxResult FaceDraftRequest<Frame>::ValidateInputs(GZxSceneDoc* document) {
  if (!this->data_) return Fail(kCannotCreate, 51);
  HWX_TRY(Frame::ValidateInputs(document));
  const FaceDraftData& data = *this->data_;
  if (!data.GetFragment()) return Fail(kCannotCreate, 53);
  if (!data.GetUnitManager()) return Fail(kBadAngle, 54);
  for (const std::wstring& text : {data.GetAngle1(), data.GetAngle2()}) {
    double angle = 0;
    const bool isAngle = data.Convert2Value(text, data.GetDraftUnit(), angle);
    // The limit itself is out: 89 degrees passes, 90 and -90 fail. The negated comparison also
    // turns away a value that is not a number.
    if (!isAngle || !(std::abs(angle) < std::numbers::pi / 2)) return Fail(kBadAngle, 58);
  }
  return {};
}

HWxResult RQxCreateTaperEdgeRequest::_Execute(GZxSceneDoc* document) {
  // The feature's states are read only after this has succeeded; on failure nothing is registered.
  HWX_TRY(FaceDraftRequest::_Execute(document));
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  const int id = transcript.GetCurrentRefRequestId();
  const auto faces = GetFeature()->State<QNxSet>(kFaces), edges = GetFeature()->State<QNxSet>(kEdges);
  transcript.RegisterRef(id, 1, faces);
  transcript.RegisterRef(id, 2, faces->GetCollector());
  // Without an edge set 3 and 4 stay free, and the angle is still 6, so the numbers in recorded
  // lines keep their meaning.
  if (edges) transcript.RegisterRef(id, 3, edges);
  if (edges) transcript.RegisterRef(id, 4, edges->GetCollector());
  transcript.RegisterRef(id, 6, GetFeature()->State<QNxReal>(kAngle));
  return {};
}

bool RQxTaperEdgeEditDataRequest::AddKRVCustomData(UsageData& data) {
  if (data_) data.emplace_back(L"AFaceDraftUIData", std::to_wstring(data_->GetKRVUIData()));
  return true;
}

HWxResult RQxTaperEdgeEditDataRequest::_Execute(GZxSceneDoc* document) {
  // The template has to change before the frame executes, so that the inputs are written to a
  // feature of the new kind.
  if (feature_->GetTemplateGUID() == QNxTaperShadow::g_guid) {
    feature_->RerouteTemplate(UloTemplateMgr::Get()->GetTemplate(QNxTaperEdge::g_guid));
  }
  // Has to be noted before the execution, which may add the angle; afterwards _PostExecute
  // couldn't tell a new one from an old one.
  hadSecondAngle_ = !feature_->State<QNxReal>(kSecondAngle).IsNull();
  return FaceDraftRequest::_Execute(document);
}

// The frame writes what there was before into the table of a part family.
HWxResult RQxTaperEdgeEditDataRequest::_PostExecute(GZxSceneDoc* document) {
  int row = -1;
  QNxDeselTable* table = YLxPartDeselUtil::GetTableInEditScope(document, &row);
  // A second angle that was there before needs no capture here. A new one is captured before the
  // frame's own step runs.
  if (table && !hadSecondAngle_) {
    const auto angle = feature_->State<QNxReal>(kSecondAngle);
    YLxPartDeselUtil::AutoCaptureParameter(angle, L"", table, row, document->GetUnitMgr());
  }
  return FaceDraftRequest::_PostExecute(document);
}
