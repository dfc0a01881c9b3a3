#pragma once

#include "Request/Catalog/PlacementHelp.h"
#include "yl/YLxChildRequest.h"
#include "yl/feature/TemplatePlacement.h"

// Inputs of a placement: the catalog feature, and how it is placed.
struct YLxCatalogPlacementData {
  HWxGUID templateGuid = {};  // of one that is open, or that the part has already
  std::wstring file = {};     // else the document that has it
  TemplateInputs inputs = {};
  std::vector<double> offset = {};  // along the X and Y axis on the face, and the turn in radians
  bool pasted = false;              // its features become features of the part, without the catalog feature above them
  bool punch = false;               // it is a tool that punches a sheet
  UloRef<QNxFeature> feature = {};  // that was placed and gets other inputs; null to place a new one
};

// Places a catalog feature in the part of the document.
class KVxCompositeCatalogPlaceRequest final : public YLxChildRequest {
  GZX_REQUEST(KVxCompositeCatalogPlaceRequest, GZxChangeRequest, L"Consolidated Catalog Placement")

 public:
  explicit KVxCompositeCatalogPlaceRequest(YLxCatalogPlacementData data = {})
      : YLxChildRequest(kName, 0x604B5D42), data_(std::move(data)) {}
  ~KVxCompositeCatalogPlaceRequest() override { CloseSource(); }

  const UloRef<QNxFeature>& GetFeature() const { return placed_; }  // the first one of pasted features

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _PreExecute(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;
  HWxResult _PostExecute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  void HelpKeys(YLxLine& line) const;
  UloRef<QNxTemplate> FindTemplate();
  void CloseSource();
  HWxResult Place(GZxSceneDoc* document);
  TemplatePlacement Placement(GZxSceneDoc* document);

  YLxCatalogPlacementData data_;
  GZxSceneDoc* source_ = nullptr;  // opened for the placement
  UloRef<QNxFeature> placed_;
  PlacementHelp::Item help_;
};

// Helpers for the host's commands that place catalog features, or edit placed ones.
struct KVxPlaceCatalogSrvUtil {
  static UloRef<QNxTemplate> GetTemplateFromDoc(GZxSceneDoc* document);  // null for a document of another kind
  static GZxOleClientItem* FindHelpCntrItem(GZxSceneDoc* placing, GZxSceneDoc* catalog);
  // Fills the dialog with the parameters of the feature and their values. False when there is no such feature.
  static bool InitUKestrelCreate(const std::wstring& path, YLxCatalogPlacementData& data, bool punch);
  static bool InitUKestrelEdit(const UloRef<QNxFeature>& placed, YLxCatalogPlacementData& data, bool punch);
};
