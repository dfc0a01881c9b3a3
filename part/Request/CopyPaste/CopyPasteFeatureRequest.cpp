#include "Request/CopyPaste/CopyPasteFeatureRequest.h"

#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request/CopyPasteFeatureRequest"};
constexpr uint32_t kCannotPaste = 0xE04B5EAE, kNoPart = 0xE04B5EAF;
}  // namespace

HWxResult KVxPasteBufferRequest::Script(GZxSceneDoc* document) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  YLxLine line;
  HWX_TRY(transcript.BeginDocRequest(line.Text(), document));
  HWX_TRY(transcript.PutDocRequestName(line.Text(), name_));
  line(L"TemplateType", type_);
  HWX_TRY(Nodes(line));
  HWxGUID guid = item_ ? item_->BufferGuid() : guid_;
  line(L"Guid", guid);
  HWX_TRY(line.Result());
  HWX_TRY(transcript.EndDocRequest(line.Text()));
  return transcript.WriteLine(line.Text());
}

HWxResult KVxPasteBufferRequest::InitFromTranscript(GZxSceneDoc*, const std::wstring& text) {
  YLxLine line(text);
  line(L"Guid", guid_);
  line(L"TemplateType", type_);
  HWX_TRY(line.Result());
  item_ = KVxPasteBufferServer::PasteBufferServer()->FindBuffer(guid_);
  return Nodes(line);
}

HWxResult KVxBuildTemplateRequest::Script(GZxSceneDoc* document) {
  HWX_TRY(KVxPasteBufferRequest::Script(document));
  if (item_) item_->ForgetNodes(type_);  // they were kept for the line
  return {};
}

HWxResult KVxBuildTemplateRequest::Nodes(YLxLine& line) {
  QNxNodes selected, dependent;
  if (item_) selected = item_->GetSelectedNodes(), dependent = item_->GetDependentNodes();
  line(L"SelectedFeatures", selected);
  line(L"DependentFeatures", dependent);
  HWX_TRY(line.Result());
  if (!line.IsReading() || item_) return {};
  auto made = std::make_unique<KVxPasteBufferItem>(guid_);
  made->GetSelectedNodes() = selected;
  made->GetDependentNodes() = dependent;
  if (!selected.empty()) made->SetDocCopiedFrom(SVxDocUtil::DocumentOf(selected.front()));
  item_ = KVxPasteBufferServer::PasteBufferServer()->AddItemAndObserver(std::move(made),
                                                                        type_ != KVxPasteBufferItem::eComplete);
  return {};
}

HWxResult KVxBuildFeatureDocRequest::_Execute(GZxSceneDoc*) {
  if (item_) item_->InternalBuildDocs(type_);
  return {};
}

HWxResult KVxDeleteFeatureDocRequest::_Execute(GZxSceneDoc*) {
  if (item_) item_->InternalDeleteDocs(type_);
  return {};
}

KVxPasteFeatureRequest::KVxPasteFeatureRequest(KVxPasteBufferItem* item, int type, TemplateInputs inputs,
                                               std::vector<double> offset)
    : KVxPasteFeatureRequest() {
  guid_ = item ? item->BufferGuid() : HWxGUID();
  type_ = type;
  inputs_ = std::move(inputs);
  offset_ = std::move(offset);
}

UloRef<QNxTemplate> KVxPasteFeatureRequest::Template() const {
  KVxPasteBufferItem* item = KVxPasteBufferServer::PasteBufferServer()->FindBuffer(guid_);
  if (!item) return {};
  return type_ == KVxPasteBufferItem::eDependent ? item->GetDependentTemplate() : item->GetSelectedTemplate();
}

void KVxPasteFeatureRequest::Inputs(YLxLine& line) {
  bool always = true;
  line(L"Guid", guid_);
  line(L"TemplateType", type_);
  line.Later(L"UzqStyleArg", always);
  line.Later(L"StandardizeBrowserName", always);
  line.IfAny(L"Offset", offset_);
  TemplatePlacement(nullptr, nullptr, Template())
      .PassInputs(line, {L"Guid", L"TemplateType", L"UzqStyleArg", L"StandardizeBrowserName", L"Offset"}, inputs_);
}

HWxResult KVxPasteFeatureRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!document || UloRef<QNxPart>(document->GetDesignUnit()).IsNull()) return Fail(kNoPart, 296);
  return Template() ? HWxResult() : Fail(kCannotPaste, 312);
}

HWxResult KVxPasteFeatureRequest::_Execute(GZxSceneDoc* document) {
  TemplatePlacement placement(document, UloRef<QNxPart>(document->GetDesignUnit()), Template());
  placement.SetInputs(inputs_);
  placement.SetOffset(offset_);
  HWX_TRY(placement.Paste(pasted_));
  inputs_ = placement.GetSet();
  YLxRequestUtil::RegisterRefs(placement.GetCopies());
  return {};
}

// Each can be left out in members of a part family.
HWxResult KVxPasteFeatureRequest::_PostExecute(GZxSceneDoc* document) {
  if (!YLxPartDeselUtil::GetEditScope()) return {};
  for (const UloRef<QNxNode>& node : pasted_) {
    if (const UloRef<QNxFeature> feature(node); feature) {
      YLxPartDeselUtil::CreateNewExcludablePostExecute(document, feature->GetBrowserLabel(), L"Compute", L"Suppress");
    }
  }
  return {};
}
