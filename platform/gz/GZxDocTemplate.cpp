/*
 * Makes documents of one kind and keeps the list of them, which the iterators walk.
 * CreateNewDocument links a document to its template and gives it an empty database; the manager
 * fills it later and asks for title and frame. A bridge enters itself in its template.
 */
#include "gz/GZxDocTemplate.h"

#include <algorithm>

#include "afx/CObject.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxIFxDocProvider.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxUtil.h"
#include "ulo/UloDatabase.h"

GZxDocTemplate::GZxDocTemplate(const HWxGUID& guid, std::wstring title, std::wstring extension, GZxDocTemplate* base)
    : guid_(guid), title_(std::move(title)), extension_(std::move(extension)), base_(base) {}

GZxDocTemplate::~GZxDocTemplate() {
  while (!documents_.empty()) delete documents_.back();
}

GZxSceneDoc* GZxDocTemplate::CreateNewDocument() {
  GZxIFxDocProvider provider(this);
  GZxSceneDoc* document = nullptr;
  if (factory_) {
    document = factory_(&provider);
  } else if (class_) {
    CObject* object = class_->CreateObject();
    document = dynamic_cast<GZxSceneDoc*>(object);
    // An object of another class is no document and is dropped.
    if (!document) delete object;
  }
  if (!document) return nullptr;
  document->template_ = this;
  documents_.push_back(document);
  auto database = std::make_unique<UloDatabase>();
  const HWxGUID guid = SVxUtil::GetDocManager()->nextGuid_;
  // The reserved GUID stays set until withdrawn, but is skipped while an open database has it.
  if (!guid.IsNull() && !UloDatabase::Find(guid)) database->SetGuid(guid);
  document->GiveDatabase(std::move(database));
  document->SetDocSubType(guid_);  // until it becomes a special kind
  return document;
}

void GZxDocTemplate::SetDefaultTitle(GZxSceneDoc* document) const {
  // With title "Part" and untitled_ 0 this gives "Part1".
  document->SetTitle(title_ + std::to_wstring(untitled_ + 1));
}

void GZxDocTemplate::CreateNewFrame(GZxSceneDoc* document, void*, void*) {
  if (!document->HasBeenDisplayed()) document->OnPreDisplay(true);
  document->SetHasBeenDisplayed();
  document->AddView();
}

GZxDocTemplateAppletBridge::GZxDocTemplateAppletBridge(GZxDocTemplate* docTemplate, bool) : template_(docTemplate) {
  template_->SetBridge(this);
}

GZxDocTemplateAppletBridge::~GZxDocTemplateAppletBridge() {
  // A later bridge may have taken the place and must stay.
  if (template_->GetBridge() == this) template_->SetBridge(nullptr);
}

HWxResult GZxDocTemplateAppletBridge::CreateOpenFileOptions(GZxTranscriptMgr*, const std::wstring&,
                                                            GZxOpenFileOptions** options) {
  *options = nullptr;
  return {};
}

GZxDocTemplate* GZxDocTemplateIterator::Next() {
  const auto& templates = SVxUtil::GetDocManager()->Templates();
  return next_ < templates.size() ? templates[next_++].get() : nullptr;
}
