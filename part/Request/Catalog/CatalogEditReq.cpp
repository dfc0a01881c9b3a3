/*
 * Rewrites the template that a catalog-feature document holds from an edited definition, then
 * brings the feature shown there up to date. A replay first fills the definition from the
 * document's present template, since Inputs goes through the items that are there already and adds
 * none. _Execute changes the template, loads the definition again from the result, and has the
 * feature take its values before the part is updated.
 */
#include "Request/Catalog/CatalogEditReq.h"

#include "Main/Document/KVxFeatureDoc.h"
#include "Request/Catalog/TemplateInputLine.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/compute/HWxHospital.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxEvents.h"
#include "qn/part/QNxPart.h"
#include "tq/KVxInstanceNodes.h"
#include "yl/feature/OwnTemplate.h"
#include "yl/feature/TemplatePlacement.h"

KVxCatalogEditReq::KVxCatalogEditReq(QNxFeatureExtractionContext* context, std::wstring templateName)
    : KVxCatalogEditReq() {
  if (context) definition_ = *context;
  name_ = std::move(templateName);
}

HWxResult KVxCatalogEditReq::InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) {
  UloRef<QNxPrimaryGUIDAttribute> named;
  if (auto* catalog = dynamic_cast<KVxFeatureDoc*>(document); catalog) {
    definition_.InitializeFromTemplate(UloTemplateMgr::Get()->GetTemplate(catalog->GetCatalogTemplateGuid(named)));
  }
  return YLxChildRequest::InitFromTranscript(document, line);
}

void KVxCatalogEditReq::Inputs(YLxLine& line) {
  line(L"TemplateName", name_);
  QNxTemplateInputItemList& items = definition_.GetTemplateInputs();
  // Writing and reading both go through the items by index, so a value meets the item it was
  // written for. The other order is put back after the loop.
  items.SortByIndex(true);
  TemplateInputLine inputs(line);
  for (QNxTemplateInputItem& item : items) line.IsReading() ? inputs.Read(item, true) : inputs.Write(item);
  items.SortByIndex(false);
  bool isPunch = definition_.GetIsPunch();
  std::wstring punch = definition_.GetPunchId(), depth = definition_.GetDepthExpression();
  line.Later(L"IsPunch", isPunch);
  line.Later(L"PunchId", punch);
  line.Later(L"DepthExpression", depth);
  // Runs in both directions: after writing, the setters get back just what the getters gave.
  definition_.SetIsPunch(isPunch);
  definition_.SetPunchId(punch);
  definition_.SetDepthExpression(depth);
}

HWxResult KVxCatalogEditReq::_Execute(GZxSceneDoc* document) {
  auto* catalog = dynamic_cast<KVxFeatureDoc*>(document);
  UloRef<QNxFeature> feature;
  definition_.WriteUnits(document->GetUnitMgr());
  HWX_TRY(
      ChangeOwnTemplate(catalog ? catalog->GetPart() : nullptr, feature, [this](const UloRef<QNxComplexTemplate>& own) {
        own->SetName(name_);
        definition_.DescribeTemplate(own);
      }));
  definition_.InitializeFromTemplate(feature->GetTemplate());  // the line names its inputs by their nodes
  const UloRef<QNxPart> part = catalog->GetPart();
  HWX_TRY(TemplatePlacement(document, part, feature->GetTemplate()).TakeValues(feature));

  // A feature that doesn't fit its base is shown as one that could not be placed.
  HWxResultMessageParent messages;
  const HWxHospitalDontAdmitPatients dontAdmit;
  // A failed update does not fail the request. Its messages are dropped, the feature is made
  // healthy again, and the node is flagged instead.
  const bool isPlaced = part->UpdateComponent(true, nullptr).IsOk();
  if (!isPlaced) {
    messages.AbortMessages();
    feature->SetHealthy();
    QNxNodeEvent::Raise(feature);
  }
  if (const auto node = catalog->FeatureNode(); node) node->SetPlacementFailed(!isPlaced);
  return {};
}
