/*
 * Authors a catalog feature in one go: _Execute runs one request that extracts a template and
 * another that makes a document showing it, adds a member table if wanted, and saves. The context
 * carries the features, inputs and settings through these steps; it is the caller's, or on a
 * replay one that InitFromTranscript fills from the line. Script and InitFromTranscript pass the
 * same keys and have to be changed together. The extracted template is temporary and goes once the
 * second request has run.
 */
#include "Request/Catalog/FeatureDocRequest.h"

#include "Main/Document/KVxFeatureDoc.h"
#include "Main/KVxSVxClientContext.h"
#include "Request/Catalog/CatalogExtractReq.h"
#include "Request/Catalog/NewFeatureDocReq.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxDocUtil.h"
#include "gz/transcript/GZxReplayedFiles.h"
#include "hwx/HWxResultMessageParent.h"
#include "qn/part/QNxDeselTable.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/KVxPartNode.h"

namespace {
constexpr HWxSource Fail{"Request\\KVxFeatureDocRequest"};
constexpr std::uint32_t kNoDocument = 0xE04B5DD0, kLeftOut = 0xA04BF206, kOtherKind = 0xE04BF017;
constexpr int kAuthoring = 3;  // what the client does with the document

bool IsOtherDocument(const std::wstring& path) {
  const HWxResultSuspendUserMessages quiet;  // mostly there is no such file
  const GZxDocTemplate* kind = SVxUtil::GetDocManager()->TemplateOfFile(path);
  // A path for which no kind is found passes, as does a catalog-feature document that exists
  // already.
  return kind && kind->GetGuid() != KVxNewFeatureDocRequest::kDocument;
}

// The first values that the parameters may have are the first member, and so on. Lists of different lengths give none.
void MakeMemberTable(const UloRef<QNxPart>& part, const QNxTemplateInputItemList& items, int defaultRow) {
  // The pointers lead into items, which must not change while the table is made.
  std::vector<const QNxInputNodeAttrInfo*> columns;
  QNxDeselTable::Row heading{QNxPartDeselUtil::GetMemberNameStr()};
  for (const QNxTemplateInputItem& item : items) {
    // A parameter whose limit is not a list gets no column and doesn't count in the comparison of
    // lengths.
    if (!item.info || item.info->GetLimit() != QNxInputNodeAttrInfo::eList) continue;
    columns.push_back(&*item.info);
    heading.push_back(item.GetLabel());
  }
  const auto rowsOf = [](const QNxInputNodeAttrInfo* column) { return column->GetDiscreteList().size(); };
  // True for a longer list as well as a shorter one: after a first list of 3 values, one of 2 or 4
  // stops the table.
  const auto isShorter = [&](const auto* column) { return rowsOf(column) != rowsOf(columns.front()); };
  // Returning without columns also keeps the loop below from calling front() on an empty vector.
  if (columns.empty() || std::ranges::any_of(columns, isShorter)) return;
  const UloRef<QNxFragment> fragment = part->GetFragment();
  const UloRef<QNxDeselTable> table(Ulo::New<QNxDeselTable>(Ulo::SegmentOf(fragment)));
  table->AppendRow(heading);
  // For a part "Hole" with the lists Diameter {5, 6} and Depth {10, 12}, the rows are "Hole-1", 5,
  // 10 and "Hole-2", 6, 12, under a heading of the member name and both labels.
  for (std::size_t row = 0; row < rowsOf(columns.front()); ++row) {
    QNxDeselTable::Row texts{part->GetName() + L"-" + std::to_wstring(row + 1)};
    for (const QNxInputNodeAttrInfo* column : columns) texts.push_back(column->GetDiscreteList()[row]);
    table->AppendRow(texts);
  }
  table->SetDefaultRow(defaultRow);
  const auto node = QNx::Make<QNxDeselTableNode>(fragment, part, QNxDeselTableNode::kTable);
  node->SetTable(table);
  // Table and node refer to each other, so both links have to be set.
  table->SetNode(node);
}
}  // namespace

KVxConsolidatedFeatureDocRequest::KVxConsolidatedFeatureDocRequest(const UloRef<QNxPart>& sourcePart,
                                                                   QNxFeatureExtractionContext* context,
                                                                   const std::wstring& fileName,
                                                                   const std::wstring& templateName, bool authorTable)
    : KVxConsolidatedFeatureDocRequest() {
  sourcePart_ = sourcePart;
  context_ = context;
  fileName_ = fileName;
  templateName_ = templateName;
  authorTable_ = authorTable;
}

// Script and InitFromTranscript share these keys, which keeps their order the same in writing and
// reading.
void KVxConsolidatedFeatureDocRequest::Head(YLxLine& line) {
  UloRef<UloIDed> none;
  line.Later(L"SourcePart", sourcePart_);
  line.Later(L"GuidWrapperRef", none);
  line(L"FileName", fileName_);
  line(L"TemplateName", templateName_);
}

HWxResult KVxConsolidatedFeatureDocRequest::Script(GZxSceneDoc* document) {
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // Used when there is no context, so the line still gets its keys, with the values of an empty
  // one.
  QNxFeatureExtractionContext none;
  QNxFeatureExtractionContext& context = context_ ? *context_ : none;
  YLxLine line;
  HWX_TRY(transcript.BeginDocRequest(line.Text(), document));
  HWX_TRY(transcript.PutDocRequestName(line.Text(), kName));
  Head(line);
  context.GetTemplateInputs().SortByIndex(true);
  QNxNodes features = context.GetFeatures();
  bool hasKinds = true;
  line(L"SelectedFeatures", features);
  line(L"UzqStyleArg", hasKinds);
  TemplateInputLine inputs(line);
  for (QNxTemplateInputItem& item : context.GetTemplateInputs()) inputs.Write(item);
  bool isPunch = context.GetIsPunch();
  UloRef<QNxPlanarSketch> sketch = context.Get2dAltRepSketch();
  std::wstring punch = context.GetPunchId(), depth = context.GetDepthExpression();
  line(L"IsPunch", isPunch);
  line(L"2dAltRepSketch", sketch);
  line(L"PunchId", punch);
  line(L"DepthExpression", depth);
  line(L"uKestrelAuthor", authorTable_);
  line(L"DefaultRow", defaultRow_);
  // Asked once after the keys, before the line is ended and written; a line with an error is not
  // written.
  HWX_TRY(line.Result());
  HWX_TRY(transcript.EndDocRequest(line.Text()));
  return transcript.WriteLine(line.Text());
}

HWxResult KVxConsolidatedFeatureDocRequest::InitFromTranscript(GZxSceneDoc* document, const std::wstring& text) {
  // Replaces a context that the caller may have set. context_ only points to it, so ownContext_
  // has to be kept as long as context_ is used.
  ownContext_ = std::make_unique<QNxFeatureExtractionContext>(false);
  context_ = ownContext_.get();
  YLxLine line(text);
  Head(line);
  QNxNodes features;
  line(L"SelectedFeatures", features);
  HWX_TRY(YLxLine::Check(document, [&](YLxLine& check) { check(L"SelectedFeatures", features); }));
  for (const UloRef<QNxNode>& feature : features) {
    // A feature that can't be added is left out with a warning, and the replay goes on with the
    // others.
    if (!context_->AddFeature(feature, false)) (void)HWxWarning(kLeftOut);
  }
  (void)context_->IdentifyNodesToExtract();  // the extraction fails of the same reason
  // Script writes true here. A line without the key leaves it false, and Read is told so for each
  // item.
  bool hasKinds = false;
  line.Later(L"UzqStyleArg", hasKinds);
  TemplateInputLine inputs(line);
  // Reads values just for the items that the context has by now, so the features have to be added
  // before.
  for (QNxTemplateInputItem& item : context_->GetTemplateInputs()) inputs.Read(item, hasKinds);
  context_->GetTemplateInputs().SortByIndex(false);

  bool isPunch = false;
  UloRef<QNxPlanarSketch> sketch;
  std::wstring punch, depth;
  line.Later(L"IsPunch", isPunch);
  line.Later(L"2dAltRepSketch", sketch);
  line.Later(L"PunchId", punch);
  line.Later(L"DepthExpression", depth);
  context_->SetIsPunch(isPunch);
  context_->Set2dAltRepSketch(sketch, false, false);
  context_->SetPunchId(punch);
  context_->SetDepthExpression(depth);
  line.Later(L"uKestrelAuthor", authorTable_);
  // Set back first, so a line without the key gives -1 and not a row set earlier.
  defaultRow_ = -1;
  line.Later(L"DefaultRow", defaultRow_);
  return line.Result();
}

HWxResult KVxConsolidatedFeatureDocRequest::_Execute(GZxSceneDoc* document) {
  if (IsOtherDocument(fileName_)) return Fail(kOtherKind, 349, fileName_);
  HWX_TRY(GZxReplayedFiles::Check(fileName_));  // before there is a document that can't be saved
  // The requests run below leave no lines of their own; a replay of this request runs them again.
  const GZxSuspendTranscriptWrites silent(false);
  if (context_) context_->WriteUnits(document->GetUnitMgr());
  const SmartPtr<KVxCatalogExtractReq> extract = new KVxCatalogExtractReq(context_, templateName_);
  HWX_TRY(extract->Execute(document));
  const SmartPtr<KVxNewFeatureDocRequest> show =
      new KVxNewFeatureDocRequest(fileName_, context_, extract->GetTemplateGuid());
  const HWxResult shown = show->Execute(document);
  // Stands before the check of made, so the extracted template goes also when no document came of
  // it.
  Ulo::Delete(extract->GetTemplate());  // the document has one of its own
  KVxFeatureDoc* made = show->ResultingFeatureDocument();
  // The request can succeed without a document, when the document kind is not found; here that
  // becomes an error. An error that still left a document does not stop the authoring.
  if (!made) return shown.IsOk() ? Fail(kNoDocument, 361) : shown;

  if (authorTable_) MakeMemberTable(made->GetPart(), context_->GetTemplateInputs(), defaultRow_);
  TQxToleranceList tolerances;
  tolerances.SetToStandardTols();
  made->SetListOfTolerancesToBeSaved(tolerances);
  made->AnnounceToleranceList();
  if (const UloRef<KVxPartNode> node(show->PartSceneNode()); node) node->PrepareForProgramaticSave();
  return SaveAndClose(document, made);
}

// A document that could not be saved stays open.
HWxResult KVxConsolidatedFeatureDocRequest::SaveAndClose(GZxSceneDoc* source, KVxFeatureDoc* made) {
  if (KVxSVxClientContext* client = KVxSVxClientContext::Get(); client) {
    made->SetClientValue(reinterpret_cast<std::uintptr_t>(client->ProvideSaveData()));
  }
  made->SetClientMode(kAuthoring);
  // The source becomes active again before the save, so that holds also when the save fails and
  // the new document stays.
  SVxUtil::GetDocManager()->SetActiveDocument(source);
  HWX_TRY(made->DoFileSave(fileName_, 1, 1, 1, nullptr, 0xFFFFFFFF, 1));
  SVxDocUtil::CloseUnreferencedDocuments(nullptr);
  return {};
}
