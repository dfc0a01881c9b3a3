/*
 * Makes, saves, closes and reopens a part document through the document manager, with document_ as
 * the one pointer these steps share; AsPart reports another kind of document and gives null for
 * it.
 */
#include "PartFixture.h"

#include "Main/KVxApplet.h"
#include "Ok.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"

static KVxPartDoc* AsPart(GZxSceneDoc* document) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  if (!part) ADD_FAILURE() << "no part document";
  return part;
}

Part::Part() {
  GZxDocManager* manager = SVxUtil::GetDocManager();
  // Attached once per process, however many parts are made.
  static const bool attached = manager->AttachApplet(KVxAppletInterface());
  EXPECT_TRUE(attached);
  document_ = AsPart(manager->NewDocument(manager->Templates().front().get()));
}

void Part::Save() { EXPECT_OK(document_->Save(file_, GZxSceneDoc::E_Save)); }

void Part::Close() {
  // Lets the destructor follow an explicit Close().
  if (!document_) return;
  document_->SetQuiet(true);
  EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document_));
  document_ = nullptr;
}

void Part::Open() { document_ = AsPart(SVxUtil::GetDocManager()->OpenDocument(file_)); }
