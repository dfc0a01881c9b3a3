#pragma once

#include "Main/Document/KVxPartDoc.h"
#include "Main/KVxHeadChain.h"
#include "afx/CString.h"

class KVxCatalogFeatureNode;
class KVxCatalogIntermediateNode;
class KVxFeatureDoc;
class QNxPrimaryGUIDAttribute;

// Hooks into the life of every catalog-feature document.
class KVxFeatureDocEx : public KVxHeadChain<KVxFeatureDocEx> {
 public:
  virtual ~KVxFeatureDocEx() = default;
  virtual void AddDocCommands(KVxFeatureDoc* document) {}
  virtual void OnFinalInitialize(KVxFeatureDoc* document) {}
};

// A part document that holds one catalog feature, while it is authored, edited or pasted. Nothing is sketched in it.
class KVxFeatureDoc final : public KVxPartDoc {
  AFX_RUNTIME_CLASS(KVxFeatureDoc, KVxPartDoc)

 public:
  explicit KVxFeatureDoc(GZxIFxDocProvider* provider = nullptr);

  static KVxFeatureDoc* CreateFeatureDoc(GZxIFxDocProvider* provider);  // null when memory is short
  static KVxFeatureDocEx* KVxFeatureDocExtra() { return KVxFeatureDocEx::Head(); }

  // The scene of the feature: below the root a node that places it, and there the feature and its part. Null for none.
  UloRef<KVxCatalogIntermediateNode> IntermediateNode();
  UloRef<KVxCatalogFeatureNode> FeatureNode();

  // The template of the feature, with the attribute that names it; without one a new GUID and null.
  HWxGUID GetCatalogTemplateGuid(UloRef<QNxPrimaryGUIDAttribute>& attribute);

  // The embedded or linked document that explains how the feature is placed. It is found again by its name.
  int GetPlacementHelpClientItem(GZxOleClientItem*& item) const;
  int SetPlacementHelpClientItem(const GZxOleClientItem* item);

  int InitializeNewDocument() { return OnNewDocument(); }
  int OnNewDocument() override;
  bool CreateInitialData() override;
  bool AllowBaseSketchCreate() override { return false; }
  void AddInterfaces() override;
  void AddDocCommands() override { KVxFeatureDocExtra()->AddDocCommands(this); }
  void OnFinalInitialize(bool isNew) override;
  UloRef<HWxHospital> GetHospital() override { return {}; }
  UloRef<HWxHospital> MakeHospital() override { return {}; }
  void Serialize(CArchive& archive) override;

 protected:
  std::vector<UloRef<TQxGroupNode>> NodesAbovePart() override;

 private:
  CString placementHelp_;
};
