#pragma once

#include "Request/Promote/BodiesRequest.h"
#include "Request/Promote/PromoteSources.h"

class KVxPartDoc;

// Brings bodies, or faces of them, into a part as base features, into its construction environment or into an imported
// file; or stitches surfaces of a collector. The originals stay or go.
class RQxPromoteOrStitchCmdRequest final : public BodiesRequest {
  KVX_REQUEST(RQxPromoteOrStitchCmdRequest, GZxChangeRequest)
 public:
  RQxPromoteOrStitchCmdRequest() = default;
  RQxPromoteOrStitchCmdRequest(PromoteData* data, const UloRef<OYxCollector>& collector, bool doHealing,
                               bool alwaysComposite);

  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  void GetOtherChangedDocuments(GZxSceneDoc* document, std::vector<GZxSceneDoc*>& documents) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

  // The edges of a stitched body that belong together, but lie too far apart
  const std::vector<ZOxEDGE>& GetBadUnstitchableEdges() const { return openEdges_; }

 private:
  using Sources = std::vector<PromoteSource>;

  bool HasOccurrenceOfTargetPart() const;
  HWxResult Stitch();
  UloRef<OYxCollector> MakeGroup(KVxPartDoc* document, const Sources& sources) const;
  HWxResult AddToCollector(GZxSceneDoc* document, const Sources& sources);
  HWxResult AddToFeature(GZxSceneDoc* document, const Sources& sources);
  HWxResult MakeFeatures(GZxSceneDoc* document, const Sources& sources);
  HWxResult MakeFeaturesOfFile(GZxSceneDoc* document, const Sources& solids, const Sources& surfaces);
  enum EMade { E_Solid, E_Surface, E_Composite };
  HWxResult MakeFeature(GZxSceneDoc* document, const Sources& sources, EMade made);
  HWxResult Group(GZxSceneDoc* document);

  std::vector<UloRef<QNxFeature>> made_;
  std::vector<ZOxEDGE> openEdges_;
};
