#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxPartUtil.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxPartUtil final : public UloStaticInterfaceOf<IFxPartUtil> {
 public:
  KVxIFxPartUtil() : UloStaticInterfaceOf(HWxGuidForIFxPartUtil()) {}

  bool GetFeatureEntries(GZxSceneDoc* document, Entries& entries, UloRefVect& features) override;
  void GetBodyEntries(GZxSceneDoc* document, Entries& entries) override;
  bool CollectFeatureOrSketchSelections(GZxSceneDoc* document, Selections& selections, bool features,
                                        const LHxAbsPath* start) override;
  bool CollectBodySelections(Selections& selections, const LHxAbsPath* start) override;
  UloRef<QNxFeature> GetFeatureFromSelection(const GZxSelection* selection) override;
  UloRef<QNxPart> GetPart(GZxSceneDoc* document) override;
  bool IsPartColorAsMaterial(GZxSceneDoc* document) override;
  UloRef<QNxComponentInstance> GetPreselectedInstance(const UloRefBase& object) override;
  Request CreateNewSketch3dRequest(const UloRef<QNxPart>& part) override;
  UloRef<QNxSketch3d> GetNewSketch3d(GZxChangeRequest* request) override;
  Request CreateAddSketchDataToBodyManagerRequest(const UloRef<QNxPart>& part,
                                                  const UloRef<QNxSketch3d>& sketch) override;
  Request CreateBrowserReorderSurgeryRequest() override;
  void SetBrowserReorderSurgeryData(GZxChangeRequest* request, const UloRef<QNxComplexTemplate>& part,
                                    const UloRef<QNxNode>& first, const UloRef<QNxNode>& last,
                                    const UloRef<QNxNode>& anchor,
                                    QNxBrowserUtil::EInsertionLocationType location) override;
  Request CreateUpdateActiveMatStyleRequest(const UloRef<GZxMaterialStyle>& style) override;
  SmartPtr<GZxCompositChangeRequest> CreateFeatPropCompositeRequest() override;
  bool RemoveReferenceFeatureChildren(const UloRef<QNxNode>& feature) override;
  bool RefreshReferenceFeatureChildren(const UloRef<QNxNode>& feature) override;
  UloRef<QNxFeature> InitializeBaseBody(GZxSceneDoc* document, const ZOxBODY& body, const HWxGUID& templateId,
                                        bool newResultBody, QNxTranslatorCreateIFOHelper* importHelper, bool tSpline,
                                        bool markAsRMM) override;
  HWxResult CreatePartFromAssemblyOverrides(const UloRef<QNxAssembly>& assembly, ReplacedBodies& results) override;
  void HideReplacedBodies(const std::vector<KVxReplacedBodyInAssembly>& bodies) override;
};
