#include "Main/KVxDocTemplateBridge.h"

#include <memory>
#include <new>

#include "Main/Segments/KVxSegmentTypes.h"
#include "gz/GZxOpenFileOptions.h"
#include "others/ow/OWxIFxAttribHost.h"

static constexpr HWxSource Fail{"Main\\KVxDocTemplateBridge"};

HWxResult KVxDocTemplateBridge::CreateOpenFileOptions(GZxTranscriptMgr* transcript, const std::wstring& key,
                                                      GZxOpenFileOptions** options) {
  *options = nullptr;
  if (!transcript) return Fail(0xE04BA1D2, 55);
  std::unique_ptr<GZxPartAssemblyFileOptions> read(new (std::nothrow) GZxPartAssemblyFileOptions);
  if (!read) return Fail(0xE04BA1D2, 60);
  bool found = false;
  HWxResult result = read->InitFromTranscript(transcript, key, found);
  if (result.IsOk() && found) *options = read.release();
  return result;
}

void KVxDocTemplateBridge::InitializeTemplate() {
  Template()->SetDocumentStates(KVx::DocumentStates());
  for (UloSegmentType* type :
       {KVx::AppSegType(), KVx::LHxSegType(), KVx::ResultSegType(), KVx::HQxSegType(), KVx::RvSegType(),
        KVx::BrepSegType(), KVx::OySceneSegType(), KVx::OyDataSegType(), OWxIFxAttribHost::AttribSegType()}) {
    Template()->GetSegmentTypes().push_back(type);
  }
}
