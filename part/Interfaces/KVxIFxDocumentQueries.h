/*
 * Declares small interface objects that each answer one group of questions about a part document.
 * Their common base keeps the GUID and the document pointer, so a derived class adds little but
 * its methods. The exception is the object for analysis styles, which is built without a document
 * and keeps its one switch itself.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxDocumentQueries.h"
#include "ulo/UloInterfaceOf.h"

class KVxPartDoc;

// An interface object that asks its document.
template <class Interface>
class KVxDocumentQuery : public UloInterfaceOf<Interface> {
 protected:
  // Protected, because the base is of use only to derived classes, which supply the GUID that fits
  // their Interface.
  KVxDocumentQuery(const HWxGUID& guid, KVxPartDoc* document) : UloInterfaceOf<Interface>(guid), document_(document) {}

  // A plain pointer that is neither checked nor deleted here: the document must be there at
  // construction and outlive the object.
  KVxPartDoc* document_;
};

class KVxIFxDocSegment final : public KVxDocumentQuery<IFxDocSegment> {
 public:
  explicit KVxIFxDocSegment(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxDocSegment(), document) {}
  UloSegment* GetSegment(uint32_t kind) override;
  uint32_t GetSegmentKind(const UloSegment* segment) override;
};

class KVxIFxProxyDocument final : public KVxDocumentQuery<IFxProxyDocument> {
 public:
  explicit KVxIFxProxyDocument(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxProxyDocument(), document) {}
  bool SetProxyDocFlag() override;
  bool IsProxyDoc() override;
};

class KVxIFxLevelsOfDetail final : public KVxDocumentQuery<IFxLevelsOfDetail> {
 public:
  explicit KVxIFxLevelsOfDetail(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxLevelsOfDetail(), document) {}
  void GetTolerancesToSave(TQxToleranceList& tolerances) override;
  void SetSavedLODs(uint32_t mask) override;
};

class KVxIFxBOM final : public KVxDocumentQuery<IFxBOM> {
 public:
  explicit KVxIFxBOM(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxBOM(), document) {}
  UloRef<XJxBOM> GetBOM() override;
  uint32_t GetDefaultBOMStructure() override;
  void SetDefaultBOMStructure(uint32_t structure) override;
  // May be null, which the two methods for the default structure check before they use it.
  UFRxCompSettings* GetBOMSettings() override;
};

class KVxIFxUFRxRoots final : public KVxDocumentQuery<IFxUFRxRoots> {
 public:
  explicit KVxIFxUFRxRoots(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxUFRxRoots(), document) {}
  UloRef<UloIDed> GetRoot(uint32_t kind) override;
};

class KVxIFxSelectionRoot final : public KVxDocumentQuery<IFxSelectionRoot> {
 public:
  explicit KVxIFxSelectionRoot(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxSelectionRoot(), document) {}
  bool GetSelectionRoot(OWxPath& path) override;
};

class KVxIFxAnalysis final : public UloInterfaceOf<IFxAnalysisKVUtil> {
 public:
  KVxIFxAnalysis() : UloInterfaceOf(HWxGuidForIFxAnalysisKVUtil()) {}
  void SetAnalysisStylesSwitch(bool on) override { stylesShown_ = on; }
  bool GetAnalysisStylesSwitch() override { return stylesShown_; }

 private:
  // Off until someone sets it. It lives as long as this object and is not written to a document
  // here.
  bool stylesShown_ = false;
};
