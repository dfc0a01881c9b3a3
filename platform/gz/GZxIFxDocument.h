#pragma once

#include <vector>

#include "gz/GZxSceneDoc.h"
#include "gz/OWxStylesManager.h"
#include "hwx/HWxGuidForIFx.h"
#include "qn/compute/HWxHospital.h"
#include "ulo/UloInterfaceOf.h"

class GZxDocumentStates;

// Interfaces by which a database leads to what belongs to its document. Their objects are made in the database's own
// segment: Ulo::New<GZxIFxDocument>(database->OwnSegment(), document, 1).

class IFxDocument : public IFxInterface {
 public:
  virtual GZxSceneDoc* Document() = 0;
  virtual int DocumentKind() = 0;  // 1 for a part
  // Names the add-in of a feature in a message when it is missing, before the feature's entry tells of itself.
  virtual void UpdateClientFeatureMissingAddInMessage(const UloRef<LHxEntry>& entry, const std::wstring& featureType,
                                                      const std::wstring& clientId) = 0;
};

class GZxIFxDocument : public UloInterfaceOf<IFxDocument> {
 public:
  GZxIFxDocument(GZxSceneDoc* document, int kind)
      : UloInterfaceOf(HWxGuidForIFxDocument()), document_(document), kind_(kind) {}
  GZxSceneDoc* Document() override { return document_; }
  int DocumentKind() override { return kind_; }
  void UpdateClientFeatureMissingAddInMessage(const UloRef<LHxEntry>&, const std::wstring&,
                                              const std::wstring& clientId) override {
    namedAddIn_ = clientId;
  }
  const std::wstring& NamedAddIn() const { return namedAddIn_; }

 private:
  GZxSceneDoc* document_;
  int kind_;
  std::wstring namedAddIn_;
};

class IFxStyles : public IFxInterface {
 public:
  virtual UloRef<OWxLocalStylesManager> GetLocalStylesManager() = 0;
  virtual UloRef<GZxStylesCollection> GetLocalStylesCollection(const std::wstring& name, bool) = 0;
};

class GZxIFxStyles : public UloInterfaceOf<IFxStyles> {
 public:
  GZxIFxStyles(GZxSceneDoc*, const UloRef<OWxLocalStylesManager>& manager)
      : UloInterfaceOf(HWxGuidForIFxStyles()), manager_(manager) {}
  UloRef<OWxLocalStylesManager> GetLocalStylesManager() override { return manager_; }
  UloRef<GZxStylesCollection> GetLocalStylesCollection(const std::wstring& name, bool) override {
    return manager_ ? manager_->GetStylesCollection(name) : nullptr;
  }

 private:
  UloRef<OWxLocalStylesManager> manager_;
};

class GZxIFxHospital : public UloInterfaceOf<IFxHospital> {
 public:
  explicit GZxIFxHospital(GZxSceneDoc* document) : UloInterfaceOf(HWxGuidForIFxHospital()), document_(document) {}
  UloRef<HWxHospital> MakeHospital() override { return document_->MakeHospital(); }

 private:
  GZxSceneDoc* document_;
};

// Marker without functions: its presence tells that the document has simple segments.
class GZxIFxSimpleSegments : public UloInterfaceOf<IFxInterface> {
 public:
  explicit GZxIFxSimpleSegments(GZxDocumentStates*) : UloInterfaceOf(HWxGuidForIFxSimpleSegments()) {}
};
