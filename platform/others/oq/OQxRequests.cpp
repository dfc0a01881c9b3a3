/*
 * Describes the request for a new assembly by constants, and carries out the one that puts the
 * component of a file into an open assembly and then updates that.
 */
#include "others/oq/OQxRequests.h"

#include "gz/GZxDocManager.h"
#include "others/oq/OQxAssmDoc.h"
#include "qn/part/QNxAssembly.h"
#include "zo/cut/Operations.h"

namespace {
constexpr HWxSource Fail{"oq\\OQxRequests"};
constexpr uint32_t kNotMade = 0xE04BF227, kNoAssembly = 0xE04BF228, kNoPlace = 0xE04BF22A;
}  // namespace

const GZxNewDocumentRequest::Facts OQxNewAssemblyRequest::facts{
    kName, GZxDocManager::kAssemblyTemplate, 0x604BF270, kNotMade, Fail, 22};

OQxInsertComponentRequest::OQxInsertComponentRequest(std::wstring file, const WrgMatrix3d& place)
    : YLxChildRequest(kName, 0x604BF271), file_(std::move(file)), place_(place) {}

void OQxInsertComponentRequest::Inputs(YLxLine& line) {
  line(L"File", file_);
  line.Later(L"Place", place_);
}

HWxResult OQxInsertComponentRequest::_Execute(GZxSceneDoc* document) {
  auto* assembly = dynamic_cast<OQxAssmDoc*>(document);
  if (!assembly) return Fail(kNoAssembly, 31);
  // Checked before Insert, so a place that can't be used leaves the assembly untouched.
  if (!zox::CanPlace(place_)) return Fail(kNoPlace, 32);
  HWX_TRY(assembly->Insert(file_, place_, instance_));
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // Registered before the update, so the transcript has its reference to the instance whatever the
  // update returns.
  transcript.RegisterRef(transcript.GetNextRefRequestId(), 1, UloRef<UloIDed>(instance_));
  return assembly->GetAssembly()->UpdateComponent(false, nullptr);
}
