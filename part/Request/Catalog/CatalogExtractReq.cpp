/*
 * Turns the features of a context into a template in the template segment, and records no more
 * than its name, so a replay just returns success.
 */
#include "Request/Catalog/CatalogExtractReq.h"

#include "ulo/Ulo.h"

HWxResult KVxCatalogExtractReq::Script(GZxSceneDoc* document) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  std::wstring line;
  HWX_TRY(transcript.BeginDocRequest(line, document));
  HWX_TRY(transcript.PutDocRequestName(line, kName));
  HWX_TRY(transcript.EndDocRequest(line));
  return transcript.WriteLine(line);
}

HWxResult KVxCatalogExtractReq::InitFromTranscript(GZxSceneDoc*, const std::wstring&) {
  isReplayed_ = true;
  return {};
}

HWxResult KVxCatalogExtractReq::_Execute(GZxSceneDoc*) {
  if (isReplayed_) return {};
  QNxFeatureExtractionContext none;
  // "Hole" becomes "Hole:", while a name that ends with a colon stays, so executing again adds no
  // second one.
  if (!name_.ends_with(L':')) name_ += L':';
  return (context_ ? context_ : &none)->ExtractFeaturesToTemplate(name_, Ulo::TemplateSegment(), template_);
}
