#pragma once

#include <vector>

#include "afx/SmartPtr.h"
#include "hwx/IFxInterface.h"
#include "qn/browser/QNxBrowserUtil.h"
#include "qn/part/QNxOccurrence.h"
#include "tq/TQxPrimAttributes.h"
#include "zo/handles/ZOxENTITY.h"

class DeleteData;
class FFColorData;
class GZxChangeRequest;
class GZxCompositChangeRequest;
class GZxMaterialStyle;
class GZxRenderingStyle;
class GZxSceneDoc;
class GZxSelection;
class HWxGUID;
class HWxSelection;
class LHxAbsPath;
class LHxEntry;
class QNxAssembly;
class QNxBody;
class QNxComponentInstance;
class QNxFeature;
class QNxMeshFeature;
class QNxNode;
class QNxPart;
class QNxSketch3d;
class QNxTranslatorCreateIFOHelper;

// A body at its place in an assembly
struct KVxReplacedBody {
  UloRef<QNxBody> body;
  QNxPassiveOccPath path;
};
struct KVxBodyReplacement {
  KVxReplacedBody made, replaced;
};
struct KVxReplacedBodyInAssembly {
  KVxReplacedBody body;
  UloRef<QNxAssembly> assembly;
};

// Leads other libraries into part documents. Any other document has nothing of what is asked for.
class IFxPartUtil : public IFxStaticInterface {
 public:
  using Entries = std::vector<UloRef<LHxEntry>>;
  using Selections = std::vector<SmartPtr<HWxSelection>>;
  using Request = SmartPtr<GZxChangeRequest>;

  // The browser entries of features, and their features; false for a document that is no part. They come as often as
  // the browser shows them: in the part, and below the bodies that they change. Those below another feature are left
  // out.
  virtual bool GetFeatureEntries(GZxSceneDoc* document, Entries& entries, UloRefVect& features) = 0;
  virtual void GetBodyEntries(GZxSceneDoc* document, Entries& entries) = 0;  // appends

  // Selections of all that the browser shows below a path, or in all of it: features with work features, or sketches,
  // and the notes on them. False for a document that is no part.
  virtual bool CollectFeatureOrSketchSelections(GZxSceneDoc* document, Selections& selections, bool features,
                                                const LHxAbsPath* start) = 0;
  bool CollectFeatureSelections(GZxSceneDoc* document, Selections& selections, const LHxAbsPath* start = nullptr) {
    return CollectFeatureOrSketchSelections(document, selections, true, start);
  }
  bool CollectSketchSelections(GZxSceneDoc* document, Selections& selections, const LHxAbsPath* start = nullptr) {
    return CollectFeatureOrSketchSelections(document, selections, false, start);
  }
  virtual bool CollectBodySelections(Selections& selections, const LHxAbsPath* start) = 0;

  virtual UloRef<QNxFeature> GetFeatureFromSelection(const GZxSelection* selection) = 0;
  virtual UloRef<QNxPart> GetPart(GZxSceneDoc* document) = 0;
  virtual bool IsPartColorAsMaterial(GZxSceneDoc* document) = 0;
  // The first thing that is picked in the assembly in which the object's document is edited; null for none.
  virtual UloRef<QNxComponentInstance> GetPreselectedInstance(const UloRefBase& object) = 0;

  // Requests for the caller to run. Those that were made by another function are filled and read here.
  virtual Request CreateDeleteRequest(const QNxNodeSet& nodes, bool withDependents) = 0;
  virtual Request CreateDeleteRequest(const DeleteData* data, bool withDependents) = 0;
  virtual Request CreateFFColorChangeRequest(FFColorData* data) = 0;  // takes the data over
  virtual Request CreateBodyTextureRequest(const std::vector<UloRef<QNxBody>>& bodies,
                                           const TQxTextureTypePrimAttr::TextureParameters& parameters) = 0;
  virtual Request CreateBodyColorRequest(const std::vector<UloRef<QNxBody>>& bodies,
                                         const UloRef<GZxRenderingStyle>& style) = 0;
  virtual Request CreateMeshColorChangeRequest(const std::vector<UloRef<QNxMeshFeature>>& meshes,
                                               const std::wstring& color) = 0;
  virtual Request CreateNewSketch3dRequest(const UloRef<QNxPart>& part) = 0;
  virtual UloRef<QNxSketch3d> GetNewSketch3d(GZxChangeRequest* request) = 0;
  virtual Request CreateAddSketchDataToBodyManagerRequest(const UloRef<QNxPart>& part,
                                                          const UloRef<QNxSketch3d>& sketch) = 0;
  // Draws the edges of bodies in the sketch, as fixed curves or as ones that can be moved.
  virtual Request CreateIncludeWireBodiesRequest(const UloRef<QNxSketch3d>& sketch,
                                                 const std::vector<ZOxENTITY>& entities, bool fixed) = 0;
  virtual Request CreateBrowserReorderSurgeryRequest() = 0;
  virtual void SetBrowserReorderSurgeryData(GZxChangeRequest* request, const UloRef<QNxComplexTemplate>& part,
                                            const UloRef<QNxNode>& first, const UloRef<QNxNode>& last,
                                            const UloRef<QNxNode>& anchor,
                                            QNxBrowserUtil::EInsertionLocationType location) = 0;
  virtual Request CreateUpdateActiveMatStyleRequest(const UloRef<GZxMaterialStyle>& style) = 0;
  // Empty, for changes of the properties of features that are undone as one.
  virtual SmartPtr<GZxCompositChangeRequest> CreateFeatPropCompositeRequest() = 0;

  // The entries below that of a feature that stand for what it refers to. False when the feature has no entry.
  virtual bool RemoveReferenceFeatureChildren(const UloRef<QNxNode>& feature) = 0;
  virtual bool RefreshReferenceFeatureChildren(const UloRef<QNxNode>& feature) = 0;

  // A base feature from a body; the caller updates the part.
  virtual UloRef<QNxFeature> InitializeBaseBody(GZxSceneDoc* document, const ZOxBODY& body, const HWxGUID& templateId,
                                                bool newResultBody, QNxTranslatorCreateIFOHelper* importHelper,
                                                bool tSpline, bool markAsRMM) = 0;

  // Bodies that an assembly and those in it change in place become parts of their own, one for each assembly, which are
  // inserted there. Appends what stands for what; the caller then hides what was replaced.
  struct ReplacedBodies {
    std::vector<KVxReplacedBody> replaced;
    std::vector<KVxBodyReplacement> replacements;
    std::vector<KVxReplacedBodyInAssembly> inAssembly;
  };
  virtual HWxResult CreatePartFromAssemblyOverrides(const UloRef<QNxAssembly>& assembly, ReplacedBodies& results) = 0;
  virtual void HideReplacedBodies(const std::vector<KVxReplacedBodyInAssembly>& bodies) = 0;
};
