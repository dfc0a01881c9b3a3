/*
 * Repeats work on copied features as requests: building templates, showing and closing their
 * documents, and pasting. Transcript lines name a copy by its GUID. When a line is read, the paste
 * buffer is asked for that copy, and a line that builds templates makes it again from the nodes it
 * lists if the buffer has none. A paste holds only the GUID and looks its template up whenever it
 * needs it. It checks the part and the template first, then places the template and keeps the new
 * nodes for the steps after it.
 */
#include "Request/CopyPaste/CopyPasteFeatureRequest.h"

#include "gz/GZxPreferences.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxPartDeselUtil.h"
#include "yl/YLxRequestUtil.h"

namespace {
constexpr HWxSource Fail{"Request/CopyPasteFeatureRequest"};
constexpr uint32_t kCannotPaste = 0xE04B5EAE, kNoPart = 0xE04B5EAF;

// Lets a feature fit itself to other parts of an assembly.
void MakeAdaptive(const UloRef<QNxFeature>& feature) {
  // A pasted node need not be a feature. As a feature it is null then, and an empty GUID stands in
  // for its kind.
  const HWxGUID kind = feature ? feature->GetTemplateGUID() : HWxGUID();
  const bool isHole = kind == QNxHole::g_guid;
  if (!isHole && kind != QNxExtrusion::g_guid && kind != QNxRevolution::g_guid) return;
  feature->SetAdaptiveSketch(true);
  feature->EnableAdaptive(true);
  // Tries the states 1 to 4 of a hole and passes over those that hold no scalar. For an extrusion
  // or a revolution the loop doesn't run.
  for (size_t size = 1; isHole && size < 5; ++size) {
    if (const auto parameter = feature->State<QNxScalar>(size)) parameter->SetAdaptiveParameter(true);
  }
}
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
  // This has to come before Nodes, where the build request makes a new copy if item_ is still
  // null.
  item_ = KVxPasteBufferServer::PasteBufferServer()->FindBuffer(guid_);
  return Nodes(line);
}

HWxResult KVxBuildTemplateRequest::Script(GZxSceneDoc* document) {
  HWX_TRY(KVxPasteBufferRequest::Script(document));
  if (item_) item_->ForgetNodes(type_);  // they were kept for the line
  return {};
}

// Writing takes the nodes from the copy. Reading makes a copy only when the buffer had none;
// otherwise the nodes that were read are dropped.
HWxResult KVxBuildTemplateRequest::Nodes(YLxLine& line) {
  QNxNodes selected, dependent;
  if (item_) selected = item_->GetSelectedNodes(), dependent = item_->GetDependentNodes();
  line(L"SelectedFeatures", selected);
  line(L"DependentFeatures", dependent);
  HWX_TRY(line.Result());
  if (!line.IsReading() || item_) return {};
  // It takes the GUID of the line, so that later lines with the same GUID find it.
  auto made = std::make_unique<KVxPasteBufferItem>(guid_);
  made->GetSelectedNodes() = selected;
  made->GetDependentNodes() = dependent;
  if (!selected.empty()) made->SetDocCopiedFrom(SVxDocUtil::DocumentOf(selected.front()));
  item_ = KVxPasteBufferServer::PasteBufferServer()->AddItemAndObserver(std::move(made),
                                                                        type_ != KVxPasteBufferItem::eComplete);
  return {};
}

// Without a copy there is nothing to show, and the request still succeeds.
HWxResult KVxBuildFeatureDocRequest::_Execute(GZxSceneDoc* document) {
  if (item_) item_->InternalBuildDocs(document, type_);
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

// Looks the copy up each time, as the buffer may have dropped it to make room. Only type 2 gives
// the dependent half; types 1 and 3 both give the selected one.
UloRef<QNxTemplate> KVxPasteFeatureRequest::Template() const {
  KVxPasteBufferItem* item = KVxPasteBufferServer::PasteBufferServer()->FindBuffer(guid_);
  if (!item) return {};
  return type_ == KVxPasteBufferItem::eDependent ? item->GetDependentTemplate() : item->GetSelectedTemplate();
}

void KVxPasteFeatureRequest::Inputs(YLxLine& line) {
  // No members stand behind these values: each line is written with the same ones, and what is
  // read for them is dropped.
  bool always = true;
  std::int32_t parameterType = 1, none = 0;
  if (line.IsReading()) line(L"Guid", guid_);  // the copy knows its inputs
  line(L"TemplateType", type_);
  line.Later(L"ParameterType", parameterType);
  line.Later(L"UzqStyleArg", always);
  line.IfAny(L"Offset", offset_);
  // Template() finds the copy by guid_, so reading needs the GUID before this call, while writing
  // can put it after the inputs.
  TemplatePlacement(nullptr, nullptr, Template())
      .PassInputs(line,
                  {L"Guid", L"TemplateType", L"ParameterType", L"UzqStyleArg", L"StandardizeBrowserName", L"Offset",
                   L"SourceBrowserLabelsNum", L"SourcePropsNum"},
                  inputs_);
  if (!line.IsReading()) line(L"Guid", guid_);
  line.Later(L"StandardizeBrowserName", always);
  // Of features with a table of members, which can't be copied
  line.Later(L"SourceBrowserLabelsNum", none);
  line.Later(L"SourcePropsNum", none);
}

// Asking for the template may build it, so a build that fails turns the paste down before _Execute
// touches the part.
HWxResult KVxPasteFeatureRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!document || UloRef<QNxPart>(document->GetDesignUnit()).IsNull()) return Fail(kNoPart, 296);
  return Template() ? HWxResult() : Fail(kCannotPaste, 312);
}

HWxResult KVxPasteFeatureRequest::_Execute(GZxSceneDoc* document) {
  TemplatePlacement placement(document, UloRef<QNxPart>(document->GetDesignUnit()), Template());
  placement.SetInputs(inputs_);
  placement.SetOffset(offset_);
  HWX_TRY(placement.Paste(pasted_));
  // What the placement has set replaces what was asked for, and Inputs passes these values on from
  // here.
  inputs_ = placement.GetSet();
  if (SVxUtil::GetPreferences()->GetAssemblyPreferences().adaptivePastedFeatures) {
    for (const UloRef<QNxNode>& node : pasted_) MakeAdaptive(UloRef<QNxFeature>(node));
  }
  YLxRequestUtil::RegisterRefs(placement.GetCopies());
  return {};
}

// Lets members of a part family leave out each of the new features.
HWxResult KVxPasteFeatureRequest::_PostExecute(GZxSceneDoc* document) {
  if (!YLxPartDeselUtil::GetEditScope()) return {};
  for (const UloRef<QNxNode>& node : pasted_) {
    if (const UloRef<QNxFeature> feature(node); feature) {
      YLxPartDeselUtil::CreateNewExcludablePostExecute(document, feature->GetBrowserLabel(), L"Compute", L"Suppress");
    }
  }
  return {};
}
