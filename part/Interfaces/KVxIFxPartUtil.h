/*
 * Declares the entry point through which other modules read the tree of a part document, gather
 * selections, obtain change requests and set up a base body. The object adds no data of its own,
 * so what a call works on comes in as arguments. Some requests are complete once created, while
 * others have a companion method that takes the request again: GetNewSketch3d reads from the one
 * made by CreateNewSketch3dRequest, and SetBrowserReorderSurgeryData fills the one made by
 * CreateBrowserReorderSurgeryRequest.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxPartUtil.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxPartUtil final : public UloStaticInterfaceOf<IFxPartUtil> {
 public:
  KVxIFxPartUtil() : UloStaticInterfaceOf(HWxGuidForIFxPartUtil()) {}

  bool GetFeatureEntries(GZxSceneDoc* document, Entries& entries, UloRefVect& features) override;
  void GetBodyEntries(GZxSceneDoc* document, Entries& entries) override;
  /* A null `start` means the whole document. */
  bool CollectFeatureOrSketchSelections(GZxSceneDoc* document, Selections& selections, bool features,
                                        const LHxAbsPath* start) override;
  /* Here `start` is required, as there is no document argument to take its place. */
  bool CollectBodySelections(Selections& selections, const LHxAbsPath* start) override;
  UloRef<QNxFeature> GetFeatureFromSelection(const GZxSelection* selection) override;
  UloRef<QNxPart> GetPart(GZxSceneDoc* document) override;
  bool IsPartColorAsMaterial(GZxSceneDoc* document) override;
  /* `object` serves to find the part document it lies in; the instance returned belongs to the
     assembly outside that document. */
  UloRef<QNxComponentInstance> GetPreselectedInstance(const UloRefBase& object) override;
  Request CreateDeleteRequest(const QNxNodeSet& nodes, bool withDependents) override;
  Request CreateDeleteRequest(const DeleteData* data, bool withDependents) override;
  Request CreateFFColorChangeRequest(FFColorData* data) override;
  Request CreateBodyTextureRequest(const std::vector<UloRef<QNxBody>>& bodies,
                                   const TQxTextureTypePrimAttr::TextureParameters& parameters) override;
  Request CreateBodyColorRequest(const std::vector<UloRef<QNxBody>>& bodies,
                                 const UloRef<GZxRenderingStyle>& style) override;
  Request CreateMeshColorChangeRequest(const std::vector<UloRef<QNxMeshFeature>>& meshes,
                                       const std::wstring& color) override;
  Request CreateNewSketch3dRequest(const UloRef<QNxPart>& part) override;
  /* Takes the base type of requests, so the caller need not know the concrete class. */
  UloRef<QNxSketch3d> GetNewSketch3d(GZxChangeRequest* request) override;
  Request CreateAddSketchDataToBodyManagerRequest(const UloRef<QNxPart>& part,
                                                  const UloRef<QNxSketch3d>& sketch) override;
  Request CreateIncludeWireBodiesRequest(const UloRef<QNxSketch3d>& sketch, const std::vector<ZOxENTITY>& entities,
                                         bool fixed) override;
  /* The request is created without data and gets it from the setter below. */
  Request CreateBrowserReorderSurgeryRequest() override;
  void SetBrowserReorderSurgeryData(GZxChangeRequest* request, const UloRef<QNxComplexTemplate>& part,
                                    const UloRef<QNxNode>& first, const UloRef<QNxNode>& last,
                                    const UloRef<QNxNode>& anchor,
                                    QNxBrowserUtil::EInsertionLocationType location) override;
  Request CreateUpdateActiveMatStyleRequest(const UloRef<GZxMaterialStyle>& style) override;
  SmartPtr<GZxCompositChangeRequest> CreateFeatPropCompositeRequest() override;
  /* This method and the next return whether the feature has a browser entry, not whether a child
     was found. */
  bool RemoveReferenceFeatureChildren(const UloRef<QNxNode>& feature) override;
  bool RefreshReferenceFeatureChildren(const UloRef<QNxNode>& feature) override;
  UloRef<QNxFeature> InitializeBaseBody(GZxSceneDoc* document, const ZOxBODY& body, const HWxGUID& templateId,
                                        bool newResultBody, QNxTranslatorCreateIFOHelper* importHelper, bool tSpline,
                                        bool markAsRMM) override;
  HWxResult CreatePartFromAssemblyOverrides(const UloRef<QNxAssembly>& assembly, ReplacedBodies& results) override;
  void HideReplacedBodies(const std::vector<KVxReplacedBodyInAssembly>& bodies) override;
};
