#include "Main/KVxUtil.h"

#include "afx/System.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"

void KVx::RegisterRefs(const std::vector<UloRef<UloIDed>>& objects) {
  GZxTranscriptMgr* transcript = SVxUtil::GetTranscriptMgr();
  const int id = transcript->GetNextRefRequestId();
  int index = 0;
  for (const UloRef<UloIDed>& object : objects) transcript->RegisterRef(id, ++index, object);
}

uint32_t KVxClipboardUtil::GetReorderClipboardFormatId() { return RegisterClipboardFormatW(L"qdlvCF_Reorder"); }
