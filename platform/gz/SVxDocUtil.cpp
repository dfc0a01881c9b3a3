/*
 * Looks up documents through the one document manager, steps between documents that are edited in
 * place inside one another, tries whether a segment loads, and closes documents that nothing holds
 * on to. No state is kept here: each call asks the manager or the document anew. The steps through
 * in-place editing hand a null document back as null.
 */
#include "gz/SVxDocUtil.h"

#include <algorithm>

#include "gz/GZxDocManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"
#include "ulo/UloDatabase.h"

static constexpr HWxSource Fail{"gz\\SVxDocUtil"};

GZxSceneDoc* SVxDocUtil::DocumentOf(const UloDatabase* database) {
  return database ? SVxUtil::GetDocManager()->DocumentOf(database) : nullptr;
}

GZxSceneDoc* SVxDocUtil::GetActiveDocument() { return SVxUtil::GetDocManager()->GetActiveDocument(); }

GZxSceneDoc* SVxDocUtil::GetServerDocument(GZxSceneDoc* document) {
  GZxInPlaceEditor* editor = document ? document->GetInPlaceEditor() : nullptr;
  return editor && editor->IsConnected() ? editor->GetServerDocument() : document;
}

// Goes outward, where GetServerDocument goes inward: from a document to the one whose in-place
// editor it is connected to.
GZxSceneDoc* SVxDocUtil::GetEditingDocument(GZxSceneDoc* document) {
  GZxInPlaceEditServer* server = document ? document->GetInPlaceEditServer() : nullptr;
  return server && server->IsConnectedTo() ? server->GetInPlaceEditor()->GetDocument() : document;
}

// Climbs until GetEditingDocument returns its own argument, which marks the outermost document.
// With C edited in B and B in A, C gives B, then A, and A ends the loop; null ends it at once.
GZxSceneDoc* SVxDocUtil::GetTopMostDocument(GZxSceneDoc* document) {
  for (GZxSceneDoc* outer = GetEditingDocument(document); outer != document; outer = GetEditingDocument(document)) {
    document = outer;
  }
  return document;
}

HWxResult SVxDocUtil::PreOpen(UloDatabase* database, const std::wstring& name) {
  // A null database is reported just as an absent segment is.
  UloSegment* segment = database ? database->FindSegment(name) : nullptr;
  if (!segment) return Fail(0xE04BA280, 41, name);
  HWxResult read = segment->Load();
  if (read.IsOk()) return read;
  switch (read.Code()) {
    case 0xE04BF001:
      return Fail(0xE04BA281, 45, name);
    case 0xE04BF002:
      return Fail(0xE04BA283, 46, name);
    default:
      return Fail(0xE04BA288, 47, name);
  }
}

GZxSceneDoc* SVxDocUtil::OpeningDocument() { return SVxUtil::GetDocManager()->OpeningDocument(); }

void SVxDocUtil::UnregisterDocumentOpen(GZxSceneDoc* document) {
  SVxUtil::GetDocManager()->UnregisterDocumentOpen(document);
}

void SVxDocUtil::UpdateViews() {
  for (const auto& [database, document] : SVxUtil::GetDocManager()->Documents()) {
    if (document->HasView()) document->UpdateViews();
  }
}

void SVxDocUtil::CloseUnreferencedDocuments(void*) {
  // Collected first, so that no document is closed while the manager's table is being walked.
  std::vector<GZxSceneDoc*> unreferenced;
  for (const auto& [database, document] : SVxUtil::GetDocManager()->Documents()) {
    const bool isNeeded = document->HasView() || document->DontDeleteMe() || document->IsModified() ||
                          SVxUtil::GetDocManager()->LoanOf(document) || document == GetActiveDocument();
    if (!isNeeded) unreferenced.push_back(document);
  }
  std::ranges::sort(unreferenced, {}, &GZxSceneDoc::Serial);  // the same order in every run
  for (GZxSceneDoc* document : unreferenced) SVxUtil::GetDocManager()->CloseDocument(document);
}
