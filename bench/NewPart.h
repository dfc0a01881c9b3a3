/*
 * Gives a benchmark a document for the length of a scope, made from the first template, and aborts
 * if none can be made.
 */
#pragma once

#include <cstdlib>

#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxApplet.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"

// An empty part, as the program makes it. It closes with its scope.
class NewPart {
 public:
  NewPart() {
    GZxDocManager* documents = SVxUtil::GetDocManager();
    // Static, so the applet is attached once however many parts are made.
    static const bool attached = documents->AttachApplet(KVxAppletInterface());
    if (attached) document_ = dynamic_cast<KVxPartDoc*>(documents->NewDocument(documents->Templates().front().get()));
    if (!document_) std::abort();
  }
  // A copy would close the same document twice.
  NewPart(const NewPart&) = delete;
  NewPart& operator=(const NewPart&) = delete;
  ~NewPart() {
    document_->SetQuiet(true);
    SVxUtil::GetDocManager()->CloseDocument(document_);
  }
  KVxPartDoc* operator->() const { return document_; }

 private:
  KVxPartDoc* document_ = nullptr;
};
