#include "Request/Catalog/CatalogPlaceReq.h"

#include "Main/Document/KVxFeatureDoc.h"
#include "gz/GZxDocManager.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/units/QNxReal.h"

namespace {
constexpr HWxSource Fail{"Request\\CatalogPlaceReq"};
constexpr std::uint32_t kNoFeature = 0xE04B29B6;
}  // namespace

// The part has a template of its own afterwards, so that a document which was opened for this can close again.
UloRef<QNxTemplate> KVxCompositeCatalogPlaceRequest::FindTemplate() {
  const UloRef<QNxTemplate> known = UloTemplateMgr::Get()->GetTemplate(data_.templateGuid);
  if (known || data_.file.empty()) return known;
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  GZxSceneDoc* there = documents.FindDocument(data_.file);
  if (!there) {
    const GZxSuspendTranscriptWrites silent(false);
    const GZxDoNotTransactOpen onlyRead;
    GZxSceneDoc* active = documents.GetActiveDocument();
    source_ = there = documents.OpenDocument(data_.file);
    documents.SetActiveDocument(active);
  }
  auto* catalog = dynamic_cast<KVxFeatureDoc*>(there);
  UloRef<QNxPrimaryGUIDAttribute> attribute;
  if (catalog) data_.templateGuid = catalog->GetCatalogTemplateGuid(attribute);
  return catalog ? UloTemplateMgr::Get()->GetTemplate(data_.templateGuid) : nullptr;
}

void KVxCompositeCatalogPlaceRequest::CloseSource() {
  if (!source_) return;
  source_->SetQuiet(true);
  SVxUtil::GetDocManager()->CloseDocument(std::exchange(source_, nullptr));
}

TemplatePlacement KVxCompositeCatalogPlaceRequest::Placement(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  TemplatePlacement placement(document, part ? part->GetPart() : nullptr, FindTemplate());
  placement.SetInputs(data_.inputs);
  if (data_.offset.size() == 3) {
    placement.SetOffset(WrgMatrix3d::translation({data_.offset[0], data_.offset[1], 0}) *
                        WrgMatrix3d::rotation(data_.offset[2], {0, 0, 1}));
  }
  return placement;
}

void KVxCompositeCatalogPlaceRequest::Inputs(YLxLine& line) {
  line.IfAny(L"FileName", data_.file);
  if (line.IsReading() || !data_.templateGuid.IsNull()) line.Later(L"Template", data_.templateGuid);
  line.IfAny(L"Offset", data_.offset);
  line.IfAny(L"Pasted", data_.pasted);
  TemplatePlacement(nullptr, nullptr, FindTemplate())
      .PassInputs(line, {L"FileName", L"Template", L"Offset", L"Pasted"}, data_.inputs);
}

HWxResult KVxCompositeCatalogPlaceRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!FindTemplate() || !dynamic_cast<KVxPartDoc*>(document)) return Fail(kNoFeature, 73);
  HWxResult valid = Placement(document).ValidateInputs();
  if (!valid.IsOk()) CloseSource();
  return valid;
}

HWxResult KVxCompositeCatalogPlaceRequest::_Execute(GZxSceneDoc* document) {
  HWxResult placing = Place(document);
  CloseSource();
  return placing;
}

HWxResult KVxCompositeCatalogPlaceRequest::Place(GZxSceneDoc* document) {
  if (!FindTemplate() || !dynamic_cast<KVxPartDoc*>(document)) return Fail(kNoFeature, 78);
  TemplatePlacement placement = Placement(document);
  if (data_.pasted) {
    QNxNodes pasted;
    HWX_TRY(placement.Paste(pasted));
    placed_ = UloRef<QNxFeature>(pasted.front());
  } else {
    UloRef<QNxFeature> placed;
    HWX_TRY(placement.Place(placed));
    placed_ = placed;
  }
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  transcript.RegisterRef(transcript.GetNextRefRequestId(), 1, placed_);
  return {};
}
