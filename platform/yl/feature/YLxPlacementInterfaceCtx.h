#pragma once

#include <string>

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "wrg/WrgMatrix3d.h"

class GZxSceneDoc;
class QNxDeselTable;
class QNxFeature;
class QNxFragment;
class QNxInstance;
class QNxPart;
class QNxTemplate;
class YLxPlacementInterfaceCtx;
class ZOxBODY;

// Where an instance of a catalog feature comes from and stands.
class YLxCatalogPlacementData {
 public:
  // Finds the catalog template of a document; installed by the library that has such documents.
  static inline UloRef<QNxTemplate> (*m_TemplateFromDocFn)(GZxSceneDoc* document) = nullptr;

  explicit YLxCatalogPlacementData(YLxPlacementInterfaceCtx* context = nullptr, int kind = 0) : kind_(kind) {}

  int GetKind() const { return kind_; }
  const WrgMatrix3d& GetPlacement() const { return placement_; }
  const WrgMatrix3d& GetReference() const { return reference_; }
  const UloRef<QNxTemplate>& GetTemplate() const { return template_; }
  void SetTemplate(const UloRef<QNxTemplate>& made) { template_ = made; }
  const UloRef<QNxFeature>& Feature() const { return feature_; }
  void SetFeature(const UloRef<QNxFeature>& feature) { feature_ = feature; }
  const UloRef<QNxPart>& TruePart() const { return part_; }
  void SetTruePart(const UloRef<QNxPart>& part) { part_ = part; }

 private:
  int kind_;
  WrgMatrix3d placement_;
  WrgMatrix3d reference_;
  UloRef<QNxTemplate> template_;
  UloRef<QNxFeature> feature_;
  UloRef<QNxPart> part_;
};

struct YLxInterfaceElementMachinerySupplierCtx {
  YLxInterfaceElementMachinerySupplierCtx(bool, bool punch) : punch(punch) {}
  bool punch;
};

// Places one instance of a template in a part.
class YLxPlacementInterfaceCtx {
 public:
  void PopulateCtx(GZxSceneDoc* document, const UloRef<QNxTemplate>& made, YLxCatalogPlacementData& data,
                   const YLxInterfaceElementMachinerySupplierCtx&, const std::wstring&);
  void SetTruePart(const UloRef<QNxPart>& part) { data_->SetTruePart(part); }
  void SetTemplate(const UloRef<QNxTemplate>& made) { data_->SetTemplate(made); }
  void Initialize(GZxSceneDoc*, GZxSceneDoc* source, int commandType, const ZOxBODY&, const UloRef<QNxFeature>& feature,
                  const WrgMatrix3d&);
  void SetCommandType(int) {}  // says to its dialog whether a feature is placed or edited
  // Makes the instance and computes it; the data then has it, also when that failed.
  HWxResult Commit();

 private:
  YLxCatalogPlacementData* data_ = nullptr;
};

class YLxPlaceSrvUtil {
 public:
  // As RQxFeatureDimUtil::CreateDimensionAttrs, for the parameters of a catalog feature
  static void AddDimensionAttrs(const UloRef<QNxFragment>&, const UloRef<QNxFeature>&) {}
};

class YLxUKestrelUtil {
 public:
  // A template like that of the instance, under a GUID of its own.
  static UloRef<QNxTemplate> CopyTemplate(const UloRef<QNxInstance>& instance, void* = nullptr);
};
