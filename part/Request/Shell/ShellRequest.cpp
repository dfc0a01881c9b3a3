/*
 * Gives the shell requests their names and failure codes, and adds what creating and editing need
 * beyond the shared feature requests. An edit runs in two halves around the change: _PreExecute
 * notes which face thicknesses the feature has, and _PostExecute compares that list with the one
 * after the edit. ownBefore_ carries the list between them, so both must run on the same request
 * object.
 */
#include "Request/Shell/ShellRequest.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/feature/QNxStateSets.h"
#include "yl/YLxPartDeselUtil.h"

namespace {
constexpr HWxSource Fail{"Request/ShellRequest"};
constexpr uint32_t kNoPart = 0xE04B63B6, kCannotCreate = 0xE04B63B7, kCannotEdit = 0xE04B63B8;
}  // namespace

constexpr RequestFamily kFamily{Fail, QNxShell::g_guid};
const RequestFacts RQxCreateShellRequest::facts{kFamily,        L"Create Shell",     0x604B626D, {kCannotCreate, 101},
                                                {kNoPart, 102}, {kCannotCreate, 105}};
const RequestFacts RQxShellEditDataRequest::facts{kFamily,        L"Edit Shell Data", 0x604B626F, {kCannotEdit, 111},
                                                  {kNoPart, 112}, {kCannotEdit, 113}};
const RequestFacts RQxShellReadDataRequest::facts{
    kFamily, L"Read Shell Data", 0x604B626E, {kCannotEdit, 121}, {kNoPart, 122}};

// A request without data adds nothing and still counts as successful.
bool RQxCreateShellRequest::AddKRVCustomData(UsageData& data) { return !data_ || data_->GetKRVCustomData(data); }

bool RQxShellEditDataRequest::AddKRVCustomData(UsageData& data) {
  if (data_) data.emplace_back(L"AShellUIData", std::to_wstring(data_->GetKRVUIData()));
  return true;
}

HWxResult RQxShellEditDataRequest::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(FeatureEditRequest::_PreExecute(document));
  // Taken before the feature changes; later there would be no telling new parameters from old
  // ones.
  ownBefore_ = FeatureVerbs::ParametersAt(feature_, QNxShellState::kOwn);
  return {};
}

// Leaves the other members of a part family their common thickness where the edit gives faces one of their own.
HWxResult RQxShellEditDataRequest::_PostExecute(GZxSceneDoc* document) {
  int row = -1;
  QNxDeselTable* table = YLxPartDeselUtil::GetTableInEditScope(document, &row);
  if (table) {
    const UloRef<QNxUnitManager> units = document->GetUnitMgr();
    std::wstring common;
    YLxPartDeselUtil::GetParameterValue(feature_->State<QNxReal>(QNxShellState::kThickness), common, units);
    for (const UloRef<QNxReal>& own : FeatureVerbs::ParametersAt(feature_, QNxShellState::kOwn)) {
      // Parameters that were there before the edit are passed over, so the values the table
      // already holds for them stay. With A before and A, B after, only B is captured.
      if (std::ranges::find(ownBefore_, own) != ownBefore_.end()) continue;
      YLxPartDeselUtil::AutoCaptureParameter(own, common, table, row, units);
    }
  }
  return FeatureEditRequest::_PostExecute(document);
}
