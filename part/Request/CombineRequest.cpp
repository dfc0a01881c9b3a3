#include "Request/CombineRequest.h"

#include "hwx/HWxResultMessageParent.h"
#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request/CombineRequest"};
constexpr uint32_t kCannotCombine = 0xE04B63EB, kCannotRead = 0xE04B63EC, kCannotEdit = 0xE04B63ED,
                   kNoPart = 0xE04B63EE, kHasFlatPattern = 0xE04BF263;
}  // namespace

constexpr RequestFamily kFamily{.fail = Fail, .kind = QNxCombine::g_guid, .firstRef = 0};
const RequestFacts RQxCombineCreateRequest::facts{
    kFamily, L"Create Combine", 0x604B62A8, {kCannotCombine, 111}, {kNoPart, 112}, {kCannotCombine, 115}};
const RequestFacts RQxCombineEditRequest::facts{
    kFamily,        L"Edit Combine",    0x604B62AA,        {kCannotCombine, 122},
    {kNoPart, 121}, {kCannotEdit, 124}, {kCannotEdit, 123}};
const RequestFacts RQxCombineReadDataRequest::facts{kFamily, L"Read Combine", 0x604B62A9, {kCannotRead, 131}};

HWxResult RQxCombineCreateRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!YLxRequestUtil::IsSheetMetalDocument(document)) return FeatureCreateRequest::ValidateInputs(document);
  HWxResultMessageParent reasons;
  const HWxResult reason = Fail(kHasFlatPattern, 102);
  HWxResult refused = Fail(kCannotCombine, 101);
  refused.Adopt(reasons);
  return refused;
}
