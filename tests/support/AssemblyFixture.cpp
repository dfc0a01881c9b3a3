/*
 * Makes, fills and closes an assembly document through the document manager. Save writes to the
 * one file in the test folder from which Open reads. Between Close and Open there is no document,
 * so Insert and Save have no place there.
 */
#include "AssemblyFixture.h"

#include "Ok.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "others/oq/OQxRequests.h"
#include "qn/part/QNxAssembly.h"

static OQxAssmDoc* AsAssembly(GZxSceneDoc* document) {
  auto* assembly = dynamic_cast<OQxAssmDoc*>(document);
  if (!assembly) ADD_FAILURE() << "no assembly document";
  return assembly;
}

Assembly::Assembly()
    : document_(AsAssembly(SVxUtil::GetDocManager()->NewDocument(
          SVxUtil::GetDocManager()->GetDocTemplate(GZxDocManager::kAssemblyTemplate)))) {}

UloRef<QNxComponentInstance> Assembly::Insert(const std::wstring& file, const WrgMatrix3d& place) {
  const SmartPtr<OQxInsertComponentRequest> request = new OQxInsertComponentRequest(file, place);
  return document_->ProcessChangeRequest(request).IsOk() ? request->GetInstance() : nullptr;
}

void Assembly::Save() { EXPECT_OK(document_->Save(file_, GZxSceneDoc::E_Save)); }

void Assembly::Close() {
  // The destructor closes too; after an earlier Close it finds null here and does nothing.
  if (!document_) return;
  document_->SetQuiet(true);
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document_));
  document_ = nullptr;
}

void Assembly::Open() { document_ = AsAssembly(SVxUtil::GetDocManager()->OpenDocument(file_)); }
