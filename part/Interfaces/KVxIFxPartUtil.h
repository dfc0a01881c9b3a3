#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxPartUtil.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxPartUtil final : public UloStaticInterfaceOf<IFxPartUtil> {
 public:
  KVxIFxPartUtil() : UloStaticInterfaceOf(HWxGuidForIFxPartUtil()) {}

  bool GetFeatureEntries(GZxSceneDoc* document, Entries& entries, UloRefVect& features) override;
  void GetBodyEntries(GZxSceneDoc* document, Entries& entries) override;
  UloRef<QNxFeature> GetFeatureFromSelection(const GZxSelection* selection) override;
  UloRef<QNxPart> GetPart(GZxSceneDoc* document) override;
  SmartPtr<GZxCompositChangeRequest> CreateFeatPropCompositeRequest() override;
  bool RemoveReferenceFeatureChildren(const UloRef<QNxNode>& feature) override;
  bool RefreshReferenceFeatureChildren(const UloRef<QNxNode>& feature) override;
  UloRef<QNxFeature> InitializeBaseBody(GZxSceneDoc* document, const ZOxBODY& body, const HWxGUID& templateId,
                                        bool newResultBody, QNxTranslatorCreateIFOHelper* importHelper, bool tSpline,
                                        bool markAsRMM) override;
};
