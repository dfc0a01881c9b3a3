/*
 * Places a catalog feature in a part, pastes its features, or gives a placed one new inputs; the
 * helpers at the end fill the data for that. The steps look the template up through FindTemplate,
 * which may open the catalog document and then keeps it in source_. That document stays open from
 * validation to execution, until CloseSource runs after a failed check, after Place, or in the
 * destructor. Place does the work, and _PreExecute and _PostExecute fire the events around it.
 */
#include "Request/Catalog/CatalogPlaceReq.h"

#include "Main/Document/KVxFeatureDoc.h"
#include "gz/GZxBorrowedDocument.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxOleClientItem.h"
#include "gz/SVxDocUtil.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/units/QNxReal.h"
#include "yl/YLxRequestUtil.h"
#include "yl/feature/FeatureEventUtil.h"

namespace {
constexpr HWxSource Fail{"Request\\CatalogPlaceReq"};
constexpr std::uint32_t kNoFeature = 0xE04B29B6;

// The suspension ends when the function returns, so it covers the opening of the file and not what
// the caller does with it.
GZxBorrowedDocument BorrowSilently(const std::wstring& path) {
  const GZxSuspendTranscriptWrites silent(false);
  return GZxBorrowedDocument(path);
}
}  // namespace

// The part has a template of its own afterwards, so that a document which was opened for this can close again.
UloRef<QNxTemplate> KVxCompositeCatalogPlaceRequest::FindTemplate() {
  // A placed feature brings its own template, whatever the GUID and the file say. Otherwise the
  // GUID is tried first, and the file is used just when that finds nothing.
  if (data_.feature) return data_.feature->GetTemplate();
  const UloRef<QNxTemplate> known = UloTemplateMgr::Get()->GetTemplate(data_.templateGuid);
  if (known || data_.file.empty()) return known;
  GZxDocManager& documents = *SVxUtil::GetDocManager();
  GZxSceneDoc* there = documents.FindDocument(data_.file);
  if (!there) {
    const GZxSuspendTranscriptWrites silent(false);
    const GZxDoNotTransactOpen onlyRead;
    GZxSceneDoc* active = documents.GetActiveDocument();
    // source_ is set just for a document opened here. One that FindDocument finds was open before,
    // and has to stay open when CloseSource runs.
    source_ = there = documents.OpenDocument(data_.file);
    documents.SetActiveDocument(active);
  }
  auto* catalog = dynamic_cast<KVxFeatureDoc*>(there);
  UloRef<QNxPrimaryGUIDAttribute> attribute;
  // Keeping the GUID lets later calls find the template through the manager, without going to the
  // file again.
  if (catalog) data_.templateGuid = catalog->GetCatalogTemplateGuid(attribute);
  return catalog ? UloTemplateMgr::Get()->GetTemplate(data_.templateGuid) : nullptr;
}

void KVxCompositeCatalogPlaceRequest::CloseSource() {
  if (!source_) return;
  source_->SetQuiet(true);
  // Clearing source_ in the same step makes a second call, such as the destructor's after
  // _Execute, do nothing.
  SVxUtil::GetDocManager()->CloseDocument(std::exchange(source_, nullptr));
}

TemplatePlacement KVxCompositeCatalogPlaceRequest::Placement(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  TemplatePlacement placement(document, part ? part->GetPart() : nullptr, FindTemplate());
  placement.SetInputs(data_.inputs);
  placement.SetOffset(data_.offset);
  return placement;
}

void KVxCompositeCatalogPlaceRequest::Inputs(YLxLine& line) {
  line.IfAny(L"PunchToolPlacement", data_.punch);
  line.IfAny(L"FileName", data_.file);
  if (line.IsReading() || !data_.templateGuid.IsNull()) line.Later(L"Template", data_.templateGuid);
  line.IfAny(L"Offset", data_.offset);
  line.IfAny(L"Pasted", data_.pasted);
  line.IfAny(L"Feature", data_.feature);
  // Has to follow the keys above when reading, because FindTemplate works from the file, GUID and
  // feature they give. The names listed are the keys that this method and HelpKeys pass
  // themselves.
  TemplatePlacement(nullptr, nullptr, FindTemplate())
      .PassInputs(line,
                  {L"FileName", L"Template", L"Offset", L"Pasted", L"PunchToolPlacement", L"Feature",
                   L"DeselHelpExists", L"DeselHelpBrEntryCreate", L"DeselHelpItemId"},
                  data_.inputs);
  HelpKeys(line);
}

// Passes the help documents, which tell a reader of the line; a replay finds them by itself.
void KVxCompositeCatalogPlaceRequest::HelpKeys(YLxLine& line) const {
  bool exists = help_.item, isNew = help_.isNew;
  line.Later(L"DeselHelpExists", exists);
  std::int32_t number = help_.item ? help_.item->GetItemNumber() : 0;
  if (exists) line(L"DeselHelpBrEntryCreate", isNew);
  if (exists && !isNew) line(L"DeselHelpItemId", number);
}

HWxResult KVxCompositeCatalogPlaceRequest::ValidateInputs(GZxSceneDoc* document) {
  if (!FindTemplate() || !dynamic_cast<KVxPartDoc*>(document)) return Fail(kNoFeature, 73);
  HWxResult valid = Placement(document).ValidateInputs();
  // After a check that passes, the source stays open for _Execute. After one that fails there may
  // be no execution to close it.
  if (!valid.IsOk()) CloseSource();
  return valid;
}

HWxResult KVxCompositeCatalogPlaceRequest::_PreExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PreExecute(document));
  if (data_.feature) return FeatureEventUtil::FireXLayerPreEntityEvent(data_.feature, FeatureEventUtil::E_Edit);
  const UloRef<QNxPart> part(document->GetDesignUnit());
  if (!part) return Fail(kNoFeature, 96);
  // A new feature does not exist yet, so the event goes to the part's fragment, with a type that
  // depends on whether it is a punch.
  return FeatureEventUtil::FireXLayerPreEntityEvent(part->GetFragment(), FeatureEventUtil::E_Create,
                                                    data_.punch ? 0x9001D00 : 0x501B600);
}

HWxResult KVxCompositeCatalogPlaceRequest::_PostExecute(GZxSceneDoc* document) {
  HWX_TRY(YLxChildRequest::_PostExecute(document));
  if (data_.feature) return {};
  return FeatureEventUtil::FireXLayerPostEntityEvent(placed_, FeatureEventUtil::E_Create);
}

HWxResult KVxCompositeCatalogPlaceRequest::_Execute(GZxSceneDoc* document) {
  HWxResult placing = Place(document);
  // Comes after Place, which still needs the template, and runs whether the placing worked or not.
  CloseSource();
  return placing;
}

HWxResult KVxCompositeCatalogPlaceRequest::Place(GZxSceneDoc* document) {
  if (!FindTemplate() || !dynamic_cast<KVxPartDoc*>(document)) return Fail(kNoFeature, 78);
  const GZxBorrowedDocument file = BorrowSilently(data_.file);  // other parts may know the template, but not its help
  // When the file gives no document, the one in which the template lives is taken.
  auto* catalog = dynamic_cast<KVxFeatureDoc*>(file.Get() ? file.Get() : SVxDocUtil::DocumentOf(FindTemplate()));
  TemplatePlacement placement = Placement(document);
  if (data_.feature) {
    placed_ = data_.feature;
    HWX_TRY(placement.Edit(placed_));
    data_.inputs = placement.GetSet();
    return {};
  }
  if (data_.pasted) {
    QNxNodes pasted;
    HWX_TRY(placement.Paste(pasted));
    // Counts on a paste that succeeds giving at least one node.
    placed_ = UloRef<QNxFeature>(pasted.front());
  } else {
    UloRef<QNxFeature> placed;
    HWX_TRY(placement.Place(placed));
    placed_ = placed;
  }
  data_.inputs = placement.GetSet();
  std::vector<UloRef<UloIDed>> known = placement.GetCopies();
  // The placed feature goes ahead of its copies: with two copies the list is feature, copy, copy.
  // After a paste just the copies are registered.
  if (!data_.pasted) known.insert(known.begin(), placed_);
  YLxRequestUtil::RegisterRefs(known);
  help_ = PlacementHelp::BringAlong(document, catalog, placed_);
  return {};
}

UloRef<QNxTemplate> KVxPlaceCatalogSrvUtil::GetTemplateFromDoc(GZxSceneDoc* document) {
  auto* catalog = dynamic_cast<KVxFeatureDoc*>(document);
  UloRef<QNxPrimaryGUIDAttribute> attribute;
  return catalog ? UloTemplateMgr::Get()->GetTemplate(catalog->GetCatalogTemplateGuid(attribute)) : nullptr;
}

GZxOleClientItem* KVxPlaceCatalogSrvUtil::FindHelpCntrItem(GZxSceneDoc* placing, GZxSceneDoc* catalog) {
  return PlacementHelp::Find(placing, dynamic_cast<KVxFeatureDoc*>(catalog));
}

bool KVxPlaceCatalogSrvUtil::InitUKestrelCreate(const std::wstring& path, YLxCatalogPlacementData& data, bool punch) {
  // Sets the other fields back to their defaults too, so no offset or feature from an earlier use
  // of the data carries over.
  data = {.file = path, .punch = punch};
  const GZxSuspendTranscriptWrites silent(false);
  const GZxBorrowedDocument catalog(path);
  const UloRef<QNxTemplate> made = GetTemplateFromDoc(catalog.Get());
  if (!made) return false;
  data.templateGuid = made->GetGUID();
  data.inputs = TemplatePlacement(catalog.Get(), nullptr, made).GetInitial();
  return true;
}

bool KVxPlaceCatalogSrvUtil::InitUKestrelEdit(const UloRef<QNxFeature>& placed, YLxCatalogPlacementData& data,
                                              bool punch) {
  GZxSceneDoc* document = placed ? SVxDocUtil::DocumentOf(placed) : nullptr;
  if (!document) return false;
  data = {.templateGuid = placed->GetTemplateGUID(), .punch = punch, .feature = placed};
  data.inputs = TemplatePlacement(document, nullptr, placed->GetTemplate()).InputsOf(placed);
  // Without the attribute the offset stays empty, as the assignment to data left it.
  if (const auto how = placed->FindAttribute<QNxPlacementAttribute>(); how) data.offset = how->GetOffset();
  return true;
}
