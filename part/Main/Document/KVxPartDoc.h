#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Main/Segments/KVxSegRoot.h"
#include "gz/SVxDocUtil.h"
#include "qn/node/QNxNodeSet.h"
#include "tq/TQxToleranceList.h"
#include "ulo/UloTransactedPtr.h"
#include "yl/YLxSceneDoc.h"

class EVxConstructionEnvCtx;
class EVxInstanceNode;
class GZxPartAssemblyFileOptions;
class H4xCommandCtx;
class JUx3DPrintCtx;
class KVxAppData;
class KVxComponentUpdateObserver;
class KVxEditContext;
class KVxEntryManager;
class KVxFlatPatternBendOrderMgr;
class KVxFlatPatternEditCtx;
class KVxFlatPatternOrientationMgr;
class KVxInitData;
class KVxPartDocEx;
class KVxPartEntry;
class KVxPartNode;
class KVxPartRepresentation;
class KVxPartRepresentationMgr;
class KVxSolidEditCtx;
class KVxSurfaceRepairCtx;
class NFxCommandCtx;
class NZxTSplineCtx;
class OYxCollector;
class OYxDataAnalyst;
class QNxBrowserFolder;
class QNxFeature;
class QNxImportFileObjectCollector;
class QNxNode;
class QNxOccurrence;
class QNxPart;
class QNxPlanarSketch;
class QNxSketch;
class QNxSketch3d;
class QNxTranslatorCreateIFOHelper;
class UloKernelEntityContainer;
class WrgPoint3d;
class XTxBodyManager;
class YLxComponentInterfaceObserver;
class ZOxBODY;
class ZOxBrepComponent;

// Sub-type of a part document that shows flat patterns
inline constexpr HWxGUID KVxFlatPatternSubTypeCLSID{L"{9C464203-9BAE-11D3-8BAD-0060B0CE6BB4}"};

// The part document. Everything that works on a part reaches its data through it: the roots of its nine segments, its
// representations, settings, styles and edit modes. Where a section below names a file, its functions are there.
class KVxPartDoc : public YLxSceneDoc {
  AFX_RUNTIME_CLASS(KVxPartDoc, GZxSceneDoc)

 public:
  class COMAggre;

  // Bits of the flag word
  enum EFlag : uint32_t {
    E_DelayedOpenOptions = 0x1,
    E_DeferFlatPatternUpdates = 0x2,  // to be switched on, or off, when the document is open
    E_UpdateFlatPatterns = 0x4,
  };

  explicit KVxPartDoc(GZxIFxDocProvider* provider = nullptr);
  ~KVxPartDoc() override;

  // The part document that an object, segment or database belongs to; null for none.
  template <class Object>
  static KVxPartDoc* Of(const Object& object) {
    return dynamic_cast<KVxPartDoc*>(SVxDocUtil::DocumentOf(object));
  }

  // A new document round a modeler body; null when it can't be made. In KVxPartDocFromBody.cpp.
  static KVxPartDoc* CreateNewDocument(const ZOxBODY& body, bool openFrame, double scale, const WrgPoint3d& scaleOrigin,
                                       const HWxGUID& templateId, bool checkQuality, const std::wstring& templatePath,
                                       bool = false, const std::wstring& = {},
                                       QNxTranslatorCreateIFOHelper* ifoCreator = nullptr);
  static KVxPartDocEx* PartDocExtra();
  static const HWxGUID& GetGlobalBOMGuid();
  static const HWxGUID& GetRepresentationManagerGuid();
  static const HWxGUID& GetFlatPatternOrientationManagerGuid();
  static const HWxGUID& GetFlatPatternBendOrderManagerGuid();
  static const HWxGUID& RootPartEntryGuid();
  static const HWxGUID& RootPartNodeGuid();
  static const HWxGUID& FlatPartNodeGuid();
  static const HWxGUID& RootFlatPatternPartGuid();

  uint32_t GetDocType() const override { return 0x3002; }
  HWxGUID GetTypeInfoGuid() const override;
  IUnknown* QueryControllingUnknown() override;

  // The part. During a call of the programming interface it is that of the representation the call names.
  UloRef<QNxPart> GetPart();
  UloRef<QNxPart> GetPrimaryPart();
  UloRef<QNxDesignUnit> GetDesignUnit() override;
  UloRef<QNxDesignUnit> GetPrimaryDesignUnit() override;
  void GetSketches(std::vector<UloRef<QNxSketch>>& sketches);
  UloRef<QNxPlanarSketch> GetBaseSketch() const { return baseSketch_; }

  // Segments; null when not loaded. The first two follow the representation as the part does.
  UloSegment* GetGraphicsSegment() override;
  virtual UloSegment* GetBREPSegment();
  virtual UloSegment* GetPrimaryGraphicsSegment();
  virtual UloSegment* GetPrimaryBREPSegment();
  UloSegment* GetBrowserSegment() override;
  UloSegment* GetAppSegment() const { return app_.Segment(); }
  UloSegment* GetRVSegment() const { return rv_.Segment(); }
  UloSegment* GetDesignViewSegment() const { return designView_.Segment(); }
  virtual UloSegment* GetNotebookSegment();

  // Scene
  UloRef<TQxGroupNode> GetSceneRoot() override;
  UloRef<TQxGroupNode> GetPrimarySceneRoot() override;
  UloRef<KVxPartNode> GetRootPartNode();
  virtual void GetComponentNode(UloRef<TQxGroupNode>& node);

  // Browser
  UloRef<LHxDocManager> GetBrowserMgr() override;
  virtual UloRef<LHxEntry> GetBrowserRoot();
  UloRef<KVxEntryManager> GetEntryManager();
  UloRef<LHxArrangement> GetDefaultArrangement() override;

  // Further roots
  UloRef<KVxAppData> GetAppData();
  UloRef<HWxHospital> GetHospital() override;
  UloRef<HWxHospital> MakeHospital() override;
  UloRef<QNxUnitManager> GetUnitMgr() override;
  virtual UloRef<UloKernelEntityContainer> GetBodyContainer();
  UloRef<XJxBOM> GetBOM() override;
  UloRef<KVxPartRepresentationMgr> GetRepresentationManager();
  UloRef<KVxFlatPatternOrientationMgr> GetFlatPatternOrientationManager();
  UloRef<KVxFlatPatternBendOrderMgr> GetFlatPatternBendOrderManager();
  UloRef<ZOxBrepComponent> GetPrimaryBrepComponent();
  UloRef<GZxDesignViewManager> GetDesignViewMgr() override;
  UloRef<GZxDesignViewManager> GetDesignViewMgrOf(const UloRef<QNxNode>& node) override;
  UloRef<QNxDesignUnit> GetDesignUnitOf(const GZxDesignViewManager* views) override;

  // Settings
  UloRef<QNxSketchGridSettings> GetSketchGridSettings() override;
  UloRef<QNxSketch3dSettings> GetSketch3dSettings() override;
  UloRef<QNxModelingSettings> GetModelingSettings() override;
  UloRef<QNxDocumentSettings> GetDocumentSettings() override;
  UloRef<QNxSTLMeshSettings> GetSTLMeshSettings() override;
  void CreateSTLMeshSettings() override;
  UloRef<QNxDocDisplaySettings> GetDocDisplaySettings() override;

  // Styles: KVxPartDocStyles.cpp
  UloRef<OWxLocalStylesManager> GetLocalStylesManager() override;
  UloRef<GZxMaterialStyle> GetMaterialStyle() override;
  void SetMaterialStyle(const UloRef<GZxMaterialStyle>& style, bool flag) override;
  std::wstring GetMaterialStyleName(const std::wstring& name) override;
  UloRef<GZxRenderingStyle> GetRenderingStyle() override;
  void SetRenderingStyle(const UloRef<GZxRenderingStyle>& style) override;
  void SetRenderAsMaterial(bool on);
  bool ShouldRenderAsMaterial() override;
  TQxTextStyleManager* GetTextStyleManager() override;
  YRxLineStyleManager* GetLineStyleManager() override;
  YRxStandardManager* GetStandardManager() override;
  void PopulateStyles() override;

  // New: KVxPartDocNew.cpp
  int OnNewDocument() override;
  bool CreateInitialData() override;
  virtual bool AllowBaseSketchCreate() { return true; }
  void AddInitData(const UloRef<QNxBrowserFolder>& folder, const QNxNodes& nodes);
  // A program fills the document, which is then no step of a transcript.
  bool ControlledInitialization() override { return controlledInitialization_; }
  void EnableControlledInitialization(bool on) { controlledInitialization_ = on; }

  // Opened: KVxPartDocOpen.cpp
  int OnOpenDocument(const wchar_t* path) override;
  bool Resolve() override;
  bool InitializeOnOpen(GZxOpenFileOptions* options) override;
  void HandleDelayedOpenOptions() override;
  void StoreDelayedOpenOptions(const std::wstring& designView);
  void ClearDelayedOpenOptions();
  void MigrateBrowserRoot();
  void MigrateRootPartNode();
  bool HasBaseFileWithNameChanged() const { return baseFileNameChanged_; }

  // Both: KVxPartDocFinal.cpp
  void AddInterfaces() override;
  static inline void (*s_pMakeInterfacesFn)(KVxPartDoc*) = nullptr;
  virtual void AddDocCommands();
  void OnFinalInitialize(bool isNew) override;
  void OnPostFinalInitialize(bool isNew) override;
  void OnPreDisplay(bool) override;
  HWxResult OnActivateSubType() override;
  HWxResult CanRefresh() override { return {}; }

  // While it is open: KVxPartDocWhileOpen.cpp
  void OnPostOpenTemplate() override { ShowAnew(); }
  void PrepareForReplay() override;
  void OnHandleStaleLinks(std::vector<GZxLinkInfo*>* links) override;
  // Goes on to the repair of imported bodies that have faults, when the user wants to. False when it can't be entered.
  bool AutoEnterIFO(const UloRef<QNxImportFileObjectCollector>& collector);

  // Queries: KVxPartDocQueries.cpp
  bool IsEmpty() override;
  bool IsActiveDVMaster();
  bool IsEditable() override;
  bool GetUnitsandPrecision(long* length, long* angle, long* time, long* mass, long* lengthPrecision,
                            long* anglePrecision) override;
  bool IsFlatPatternDocument() const;
  UloRef<LHxEntry> GetEntryOf(const UloRef<UloIDed>& object) override;
  // Translates a path through the scene to one through the browser, and back.
  void TranslateHierPath(const HWxHierPath& source, const std::type_info& sourceType, HWxHierPath& target,
                         const std::type_info& targetType) override;
  void Dump_Children(int type, std::vector<const IDumpObj*>& children) const override;
  bool isProxyDoc() const { return proxy_; }
  bool SetProxyDocFlag() { return proxy_ = true; }
  bool SheetMetalTabDisplayed() const { return sheetMetalTab_; }
  void SheetMetalTabDisplayed(bool displayed) { sheetMetalTab_ = displayed; }
  bool SheetMetalModelTabDisplayed() const { return !sheetMetalTab_; }
  bool IsFlagOn(uint32_t bits) const { return (FlagWord() & bits) != 0; }
  void SetFlag(uint32_t bits) { SetFlagWord(FlagWord() | bits); }
  void UnsetFlag(uint32_t bits) { SetFlagWord(FlagWord() & ~bits); }

  // Saved, translated, closed: KVxPartDocSave.cpp, KVxPartDocClose.cpp
  HWxResult OnCanSave(uint32_t flags) override;
  HWxResult OnPreSave(const std::wstring& path) override;
  void OnStartingSave() override;
  int OnSaveDocument(UloDatabase* database) override;
  void OnPostSave() override;
  int OnCancelSaveDocument(const std::wstring& path) override;
  int OnPreTranslate(const std::wstring& path) override;
  int OnCloseDocument(UloDatabase* database) override;
  void DeleteContents() override;
  int SaveModified() override;
  void RemoveAll();

  // Tolerances of the facets that are saved with the bodies: KVxPartDocSave.cpp
  TQxToleranceList GetListOfTolerancesToBeSaved();
  void SetListOfTolerancesToBeSaved(const TQxToleranceList& list);
  virtual void SetSavedLODs(uint32_t mask);
  void AnnounceToleranceList();

  // Representations: KVxPartDocSwitch.cpp
  bool SwitchActiveRepresentation(const HWxGUID& representation);
  bool SwitchToPrimaryRepresentation();
  bool CreateUnInitializedFlatPatternBendOrderMgr();
  bool CreateUnInitializedFlatPatternOrientationMgr();
  bool CreateUnInitializedPartRepresentationMgr();
  bool InitializeFlatPatternBendOrderMgr(const UloRef<QNxNode>& node);
  bool InitializeFlatPatternOrientationMgr(const UloRef<QNxNode>& node);
  bool InitializePartRepresentationMgr();

  // Shape of the browser, KVxPartDocBrowser.cpp: the part's entry at the top, or below an entry of the document
  bool DemotePartEntry();
  bool PromotePartEntry();
  bool PromoteDeselTableEntry();
  void ExpandPartRepEntry(const UloRef<QNxPart>& part);

  // Construction environment: KVxExplicitEnvr.cpp
  bool InitializeExplicitEnvr();
  void InitializeConstructionFolder();
  bool DeleteExplicitEnvr();
  // Makes a new collector for further geometry, with a folder of its own. The first one serves while it is empty, but
  // gets a name only in a new environment: later the user may know it.
  UloRef<OYxCollector> AddConstructionGroup(const std::wstring& name);
  bool IsExplicitEnvrInited();
  bool IsCEDataAvailable();
  void NotifyExplicitEnvrOfTranslation();
  UloSegment* GetExplicitEnvrDataSeg() { return oyData_.Open(); }
  UloSegment* GetExplicitEnvrSceneSeg() { return oyScene_.Open(); }
  UloRef<OYxCollector> GetExplicitEnvrDataSegRoot();
  UloRef<OYxDataAnalyst> GetOYDataSegDataAnalystRoot();
  UloRef<TQxGroupNode> GetExplicitEnvrSceneSegRoot();
  UloRef<EVxInstanceNode> GetExplicitEnvrInstanceNode();

  // Edit modes: KVxPartDocContexts.cpp
  GZxEditContext* GetEditContext() override;
  GZxInPlaceEditServer* GetInPlaceEditServer() override { return &inPlaceEditServer_; }
  YLxCommandCtx* GetCommandCtx(bool create) override;
  YLxCommandCtx* GetCommandCtx3d(bool create) override;
  YLxCommandCtx* GetSolidEditCtx(bool create) override;
  YLxCommandCtx* GetConstructionEnvCtx(bool create) override;
  YLxCommandCtx* GetFlatPatternEditCtx(bool create) override;
  YLxCommandCtx* GetSurfaceRepairCtx(bool create) override;
  YLxCommandCtx* GetTSplineCtx(bool create) override;
  YLxCommandCtx* Get3DPrintCtx(bool create) override;
  virtual NFxCommandCtx* CreateCommandCtx(const UloRef<QNxOccurrence>& occurrence);
  virtual H4xCommandCtx* CreateCommandCtx3d();
  virtual KVxSolidEditCtx* CreateSolidEditCtx();
  virtual KVxFlatPatternEditCtx* CreateFlatPatternEditCtx();
  virtual EVxConstructionEnvCtx* CreateConstructionEnvCtx();
  virtual KVxSurfaceRepairCtx* CreateSurfaceRepairCtx();
  virtual NZxTSplineCtx* CreateTSplineCtx();
  virtual JUx3DPrintCtx* Create3DPrintCtx();
  void CreateSketchContext();
  bool Is3DPrintDoc() override;
  JUx3DPrintMgr* Get3DPrintMgr(bool create) override;
  JUx3DPrintMgr* Create3DPrintMgr();
  GZxSceneDoc* Get3DPrintDoc(bool open) override;
  virtual void EnableSketching(bool on);
  virtual void EnableSketching3d(bool on);
  static void CreateEditInContextAttrib(const UloRef<TQxGroupNode>& group);

 protected:
  void EstablishObservers();
  // The scene nodes from the root down to the one that holds the part's. Some may be null.
  virtual std::vector<UloRef<TQxGroupNode>> NodesAbovePart() { return {GetSceneRoot()}; }

 private:
  friend class KVxInit;
  friend class KVxPartDocEx;

  // The part of the representation that a call of the programming interface names; null when it names none.
  UloRef<KVxPartRepresentation> ApiRepresentation();
  UloSegment* RepresentationSegment(const GZxSegWrapper& own, UloSegment* (KVxPartRepresentation::*get)() const);
  template <class Ctx, class... Args>
  Ctx* Context(UloTransactedPtr<Ctx>& slot, Args*... args);

  void SetBrowserTop(const UloRef<KVxPartEntry>& entry);
  bool CreateApplicationData();
  void CreateOriginFolder(const UloRef<KVxPartNode>& partNode);
  void FinishNewPart();
  bool WantsBaseSketch();
  void FindBaseSketch();
  void DropUnusedMemberTable();
  void SwitchFlatPatternDeferral();
  uint32_t FlagWord() const { return flags_.Get() ? flags_.Get()->Get() : 0; }
  void SetFlagWord(uint32_t bits);
  void LockFamilyMember();
  void LockContentLibraryPart();
  void ShowAnew();
  void RestoreAdaptivity();

  // The answer for what follows the representation: by an override to the primary part, by the call that runs, else
  // as the document is.
  template <class R, class Own, class Primary, class OfRepresentation>
  R Choose(Own own, Primary primary, OfRepresentation ofRepresentation);

  GZxSegWrapper app_;
  KVxSegRoot<KVxAppData> appData_{app_, 0};
  KVxSegRoot<QNxUnitManager> unitMgr_{app_, 1};
  KVxSegRoot<OWxLocalStylesManager> localStyles_{app_, 2};
  KVxSegRoot<UloIDed> obsolete_{app_, 3};
  KVxSegRoot<XJxBOM> bom_{app_, GetGlobalBOMGuid()};
  KVxSegRoot<KVxPartRepresentationMgr> representations_{app_, GetRepresentationManagerGuid()};
  KVxSegRoot<KVxFlatPatternOrientationMgr> orientations_{app_, GetFlatPatternOrientationManagerGuid()};
  KVxSegRoot<KVxFlatPatternBendOrderMgr> bendOrders_{app_, GetFlatPatternBendOrderManagerGuid()};

  GZxSegWrapper brep_;
  KVxSegRoot<UloKernelEntityContainer> bodyContainer_{brep_, 0};
  KVxSegRoot<ZOxBrepComponent> brepComponent_{brep_, 1};

  GZxSegWrapper browser_;
  KVxSegRoot<LHxDocManager> browserMgr_{browser_, 0};
  KVxSegRoot<KVxEntryManager> entryManager_{browser_, 1};
  KVxSegRoot<HWxHospital> hospital_{browser_, 2};
  KVxSegRoot<LHxEntry> rootPartEntry_{browser_, RootPartEntryGuid()};

  GZxSegWrapper rv_;
  KVxSegRoot<QNxPart> part_{rv_, 0};

  GZxSegWrapper graphics_;
  KVxSegRoot<TQxGroupNode> sceneRoot_{graphics_, 0};
  KVxSegRoot<KVxPartNode> rootPartNode_{graphics_, RootPartNodeGuid()};

  GZxSegWrapper result_;
  KVxSegRoot<XTxBodyManager> bodyManager_{result_, 0};

  GZxSegWrapper oyData_;
  KVxSegRoot<OYxCollector> collector_{oyData_, 0};
  KVxSegRoot<OYxDataAnalyst> analyst_{oyData_, 1};

  GZxSegWrapper oyScene_;
  KVxSegRoot<TQxGroupNode> oySceneRoot_{oyScene_, 0};

  GZxSegWrapper designView_;
  KVxSegRoot<GZxDesignViewManager> designViewMgr_{designView_, 0};

  UloRef<LHxArrangement> defaultArrangement_;
  UloTransactedPtr<NFxCommandCtx> sketchCtx_;
  bool sketching_ = true;
  UloRef<QNxPlanarSketch> baseSketch_;
  UloTransactedPtr<H4xCommandCtx> sketch3dCtx_;
  bool sketching3d_ = false;
  UloRef<QNxSketch3d> baseSketch3d_;
  UloTransactedPtr<KVxSolidEditCtx> solidEditCtx_;
  UloTransactedPtr<EVxConstructionEnvCtx> constructionEnvCtx_;
  UloTransactedPtr<KVxFlatPatternEditCtx> flatPatternEditCtx_;
  UloTransactedPtr<KVxSurfaceRepairCtx> surfaceRepairCtx_;
  UloTransactedPtr<NZxTSplineCtx> tSplineCtx_;
  UloTransactedPtr<JUx3DPrintCtx> print3dCtx_;
  GZxInPlaceEditServer inPlaceEditServer_{this};
  std::unique_ptr<KVxEditContext> editContext_;
  TQxToleranceList savedTolerances_;
  std::optional<bool> adaptiveBeforeSave_;  // set while a copy is saved
  bool sheetMetalTab_ = true;
  UloTransactedPtr<KVxComponentUpdateObserver> updateObserver_;
  UloTransactedPtr<YLxComponentInterfaceObserver> interfaceObserver_;
  std::unique_ptr<KVxInitData> initData_;  // between the making of a new part and its final initialisation
  bool createBaseSketch_ = false;
  bool controlledInitialization_ = false;
  bool baseFileNameChanged_ = false;
  bool convertsFileReferences_ = false;  // the file is being converted to the present form of file references
  std::unique_ptr<COMAggre> aggregate_;
  bool proxy_ = false;
  std::wstring delayedDesignView_;
  UloTransactedPtr<UloField<uint32_t>> flags_;
  mutable std::unique_ptr<IDumpObj> bodiesDump_;
};
