#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "afx/CObject.h"
#include "gz/GZxIFxDoc.h"
#include "gz/GZxInPlaceEditor.h"
#include "gz/GZxOleClientItem.h"
#include "gz/GZxSelectionSetMgr.h"
#include "hwx/HWxResult.h"
#include "ulo/IDumpObj.h"
#include "ulo/UloRef.h"

class GZxChangeRequest;
class GZxDesignViewManager;
class GZxDocTemplate;
class GZxEditContext;
class GZxIFxDocProvider;
class GZxIFxSceneDocExBuilder;
class GZxMaterialStyle;
class GZxNoTxnRequest;
class GZxOpenFileOptions;
class GZxRenderingStyle;
class HWxHierPath;
class HWxHospital;
class IFxInterfaceSet;
class JUx3DPrintMgr;
class LHxArrangement;
class LHxDocManager;
class LHxEntry;
class OWxLocalStylesManager;
class OWxPropertyManager;
class QNxDesignUnit;
class QNxDocDisplaySettings;
class QNxDocumentSettings;
class QNxModelingSettings;
class QNxNode;
class QNxSTLMeshSettings;
class QNxSketch3dSettings;
class QNxSketchGridSettings;
class QNxUnitManager;
class TQxGroupNode;
class TQxTextStyleManager;
class UFRxCompSettings;
class UFRxRep;
class UloIDed;
class UloSegment;
class XJxBOM;
class YLxCommandCtx;
class YRxLineStyleManager;
class YRxStandardManager;

// Special kind of a document, stored with it.
class GZxDocSubType {
 public:
  explicit GZxDocSubType(const HWxGUID& clsid) : clsid_(clsid) {}
  const HWxGUID& GetCLSID() const { return clsid_; }

 private:
  HWxGUID clsid_;
};

// A document: a database of the object store with the state that the program keeps for it while it is open, and the
// steps by which it is made, opened, saved and closed. What a step does for one kind of document is in the virtual
// functions; their order is this class's.
class GZxSceneDoc : public CObject, public GZxIFxDoc, public IDumpObj {
  AFX_RUNTIME_CLASS(GZxSceneDoc, CObject)

 public:
  explicit GZxSceneDoc(GZxIFxDocProvider* provider = nullptr);
  GZxSceneDoc(const GZxSceneDoc&) = delete;
  GZxSceneDoc& operator=(const GZxSceneDoc&) = delete;
  ~GZxSceneDoc() override;

  // Counts the documents of the process in the order in which they came up.
  std::size_t Serial() const { return serial_; }
  static std::size_t LastSerial() { return lastSerial_; }

  // Identity
  UloDatabase* GetUloDb() const { return database_.get(); }  // null until the document has one
  IFxInterfaceSet* Interfaces() const;
  IUnknown* GetInterface(const HWxGUID& iid);
  GZxDocTemplate* GetDocTemplate() const { return template_; }
  void SetDocumentType(int type) { documentType_ = type; }  // 1 part, 2 assembly
  int GetDocumentType() const { return documentType_; }
  const std::wstring& GetPathName() const { return path_; }
  std::wstring GetNewPathName() const override { return savingAs_.empty() ? path_ : savingAs_; }
  void SetPathName(const std::wstring& path) override;
  void ClearDocumentName() { path_.clear(); }
  const std::wstring& GetTitle() const { return title_; }
  void SetTitle(std::wstring title) { title_ = std::move(title); }
  const GZxDocSubType* GetDocSubType() const { return subType_.get(); }
  void SetDocSubType(const HWxGUID& clsid);  // the null GUID for none
  HWxResult ActivateSubType(const HWxGUID& clsid);
  bool IsModified() const override { return modified_; }
  void SetModifiedFlag(bool modified = true) override;
  // Mask of the kinds of commands that may run.
  void SetLockInfo(std::uint32_t allowed) { lockInfo_ = allowed; }
  std::uint32_t GetLockInfo() const { return lockInfo_; }

  // A document that is not to be deleted stays open though nothing refers to it.
  bool DontDeleteMe() const { return dontDeleteMe_ > 0; }
  void IncrementDontDeleteMe() { ++dontDeleteMe_; }
  void DecrementDontDeleteMe() { --dontDeleteMe_; }
  // Kept for the caller.
  std::uint64_t GetClientValue() const { return clientValue_; }
  void SetClientValue(std::uint64_t value) { clientValue_ = value; }
  int GetClientMode() const { return clientMode_; }
  void SetClientMode(int mode) { clientMode_ = mode; }

  // Views and selections
  void UpdateViews() { ++viewUpdates_; }
  void UpdateAllViews() { UpdateViews(); }
  std::size_t ViewUpdates() const { return viewUpdates_; }
  bool HasView() const { return views_ > 0; }
  void AddView() { ++views_; }
  void RemoveView() { --views_; }
  bool HasBeenDisplayed() const { return displayed_; }
  void SetHasBeenDisplayed() { displayed_ = true; }
  GZxSelectionSetMgr* GetSelectionSetMgr() { return &selectionSets_; }
  GZxSelectionSet* GetPreSelectionSet() const { return selectionSets_.GetPreSelectionSet(); }
  GZxSelectionSet* GetPreviewSelectionSet() const { return previewSet_.Get(); }
  GZxSelectionSet* GetDrawSelectionSet() const { return drawSet_.Get(); }
  bool IsLWResolvedState() const { return false; }  // opened by an assembly for its looks only; parts open whole here

  // Requests; whether one is part of another follows from that one running.
  HWxResult ProcessChangeRequest(SmartPtr<GZxChangeRequest> request, bool = false, bool = false);
  HWxResult ProcessNoTxnRequest(SmartPtr<GZxNoTxnRequest> request);
  HWxResult ProcessQueryRequest(SmartPtr<GZxNoTxnRequest> request);  // never writes a line

  // Files
  enum ESaveType { E_Save = 1, E_SaveAs = 2, E_SaveCopyAs = 3 };
  HWxResult Save(const std::wstring& path, ESaveType type, std::uint32_t flags = 0xFFFFFFFF);
  virtual HWxResult DoFileSave(const std::wstring& path, int = 1, int = 1, int dependencies = 1,
                               const std::vector<UloDatabase*>* databases = nullptr, std::uint32_t flags = 0xFFFFFFFF,
                               int = 1);
  bool Undo();  // false when there is nothing to undo
  bool Redo();
  int GetSaveType() const { return saveType_; }
  // While it is set nobody is asked anything.
  bool IsQuiet() const { return quiet_; }
  void SetQuiet(bool quiet) { quiet_ = quiet; }
  void SetOpenFileOptions(std::unique_ptr<GZxOpenFileOptions> options);
  // Requests can be undone from here on.
  void StartTransacting();
  bool IsTransacting() const;
  void CreateLinkManager() {}  // for a host: a part that was made round a body is filled; nothing here waits for that

  // Embedded and linked documents
  using Position = std::size_t;  // 0: none
  Position GetStartPosition() const { return clientItems_.empty() ? 0 : 1; }
  GZxOleClientItem* GetNextClientItem(Position& position) const;
  GZxOleClientItem* GetCntrItem(int number) const;
  GZxOleClientItem* AddClientItem(int type);
  GZxOleClientItem* AddHelpItem();
  void ClientItemChanged(GZxOleClientItem* item);
  void DeleteClientItem(GZxOleClientItem* item);
  GZxRefdFile* NextRefdFile(bool first);
  void AddRefdFile(std::unique_ptr<GZxRefdFile> file);
  // Tells observers of changes of the embedded documents.
  GZxCntrItemObserverManager* GetCntrItemObserverManager() { return &clientItemObservers_; }
  void SetExtensionBuilder(GZxIFxSceneDocExBuilder* builder) { extensionBuilder_ = builder; }

  // The life of a document
  int OnNewDocument() override;
  int OnOpenDocument(const wchar_t* path) override;
  int OnSaveDocument(UloDatabase* database) override;
  int OnCloseDocument(UloDatabase* database) override;
  void DeleteContents() override;
  int SaveModified() override;
  void Serialize(CArchive& archive) override {}
  virtual bool CreateInitialData() { return true; }
  virtual bool ControlledInitialization() { return false; }
  virtual bool Resolve() { return true; }
  virtual void AddInterfaces() {}
  virtual void PopulateStyles() {}
  virtual bool InitializeOnOpen(GZxOpenFileOptions* options) { return true; }
  virtual void OnFinalInitialize(bool isNew) {}
  virtual void OnPostFinalInitialize(bool isNew) {}
  virtual void OnFinalInitializeFactoryMember() {}
  virtual void OnPostOpenTemplate() {}
  virtual void OnPreDisplay(bool) {}
  virtual void HandleDelayedOpenOptions() {}
  virtual void OnHandleStaleLinks(std::vector<GZxLinkInfo*>* links) {}
  virtual HWxResult OnActivateSubType() { return {}; }
  virtual HWxResult OnCanSave(std::uint32_t flags) { return {}; }
  virtual HWxResult OnPreSave(const std::wstring& path) { return {}; }
  virtual void OnStartingSave() {}
  virtual void OnPostSave() {}
  virtual int OnCancelSaveDocument(const std::wstring& path) { return 1; }
  virtual int OnPreTranslate(const std::wstring& path) { return 1; }
  virtual void OnPostTranslate() {}
  virtual void PrepareForReplay() {}

  // In-place editing
  virtual GZxInPlaceEditor* GetInPlaceEditor() { return inPlaceEditor_.get(); }
  void SetInPlaceEditor(std::unique_ptr<GZxInPlaceEditor> editor) { inPlaceEditor_ = std::move(editor); }
  virtual GZxInPlaceEditServer* GetInPlaceEditServer() { return nullptr; }
  virtual GZxEditContext* GetEditContext() { return nullptr; }
  virtual void TranslateHierPath(const HWxHierPath& source, const std::type_info& sourceType, HWxHierPath& target,
                                 const std::type_info& targetType) {}
  virtual void OnNewDependentComponent() {}

  // What a document of some kind holds; null for those that do not.
  virtual UFRxRep* GetUFRxRep();
  virtual OWxPropertyManager* GetOWxPropertyManager(const std::wstring& name);
  virtual UFRxCompSettings* GetCompSettings(int);
  virtual UloRef<TQxGroupNode> GetSceneRoot() { return {}; }
  virtual UloRef<TQxGroupNode> GetPrimarySceneRoot() { return {}; }
  virtual UloSegment* GetGraphicsSegment() { return nullptr; }
  virtual UloRef<LHxDocManager> GetBrowserMgr() { return {}; }
  virtual UloSegment* GetBrowserSegment() { return nullptr; }
  virtual UloRef<LHxEntry> GetEntryOf(const UloRef<UloIDed>& object) { return {}; }
  virtual UloRef<LHxArrangement> GetDefaultArrangement() { return {}; }
  virtual UloRef<QNxUnitManager> GetUnitMgr() { return {}; }
  virtual UloRef<OWxLocalStylesManager> GetLocalStylesManager() { return {}; }
  virtual UloRef<GZxMaterialStyle> GetMaterialStyle() { return {}; }
  virtual void SetMaterialStyle(const UloRef<GZxMaterialStyle>& style, bool) {}
  virtual std::wstring GetMaterialStyleName(const std::wstring& name) { return {}; }
  virtual bool ShouldRenderAsMaterial() { return false; }  // the colour of the part is that of its material
  virtual UloRef<GZxRenderingStyle> GetRenderingStyle() { return {}; }
  virtual void SetRenderingStyle(const UloRef<GZxRenderingStyle>& style) {}
  virtual UloRef<QNxSketchGridSettings> GetSketchGridSettings() { return {}; }
  virtual UloRef<QNxSketch3dSettings> GetSketch3dSettings() { return {}; }
  virtual UloRef<QNxModelingSettings> GetModelingSettings() { return {}; }
  virtual UloRef<QNxDocumentSettings> GetDocumentSettings() { return {}; }
  virtual UloRef<QNxSTLMeshSettings> GetSTLMeshSettings() { return {}; }
  virtual void CreateSTLMeshSettings() {}
  virtual UloRef<QNxDocDisplaySettings> GetDocDisplaySettings() { return {}; }
  virtual UloRef<XJxBOM> GetBOM() { return {}; }
  virtual UloRef<GZxDesignViewManager> GetDesignViewMgr() { return {}; }
  // A document may have its part in several forms. Those of the form that a node belongs to, shown now or not,
  virtual UloRef<GZxDesignViewManager> GetDesignViewMgrOf(const UloRef<QNxNode>&) { return GetDesignViewMgr(); }
  // and the form that they belong to
  virtual UloRef<QNxDesignUnit> GetDesignUnitOf(const GZxDesignViewManager*) { return GetDesignUnit(); }
  virtual UloRef<QNxDesignUnit> GetDesignUnit() { return {}; }
  virtual UloRef<QNxDesignUnit> GetPrimaryDesignUnit() { return {}; }
  virtual UloRef<HWxHospital> GetHospital() { return {}; }
  virtual UloRef<HWxHospital> MakeHospital() { return {}; }
  virtual TQxTextStyleManager* GetTextStyleManager() { return nullptr; }
  virtual YRxLineStyleManager* GetLineStyleManager() { return nullptr; }
  virtual YRxStandardManager* GetStandardManager() { return nullptr; }
  virtual bool GetUnitsandPrecision(long* length, long* angle, long* time, long* mass, long* lengthPrecision,
                                    long* anglePrecision) {
    return false;
  }

  // The edit modes; with `create` the context is made when it is missing.
  virtual YLxCommandCtx* GetCommandCtx(bool create) { return nullptr; }
  virtual YLxCommandCtx* GetCommandCtx3d(bool create) { return nullptr; }
  virtual YLxCommandCtx* GetSolidEditCtx(bool create) { return nullptr; }
  virtual YLxCommandCtx* GetConstructionEnvCtx(bool create) { return nullptr; }
  virtual YLxCommandCtx* GetFlatPatternEditCtx(bool create) { return nullptr; }
  virtual YLxCommandCtx* GetSurfaceRepairCtx(bool create) { return nullptr; }
  virtual YLxCommandCtx* GetTSplineCtx(bool create) { return nullptr; }
  virtual YLxCommandCtx* Get3DPrintCtx(bool create) { return nullptr; }
  virtual JUx3DPrintMgr* Get3DPrintMgr(bool create) { return nullptr; }
  virtual GZxSceneDoc* Get3DPrintDoc(bool open) { return nullptr; }
  virtual bool Is3DPrintDoc() { return false; }

  virtual bool IsEmpty() { return false; }
  virtual bool IsEditable() { return true; }
  virtual bool IsRealDocument() { return true; }
  virtual bool IsModelingChangeAllowed() { return true; }
  virtual bool TranscriptableDocument() { return true; }
  virtual HWxResult CanRefresh() { return {}; }

 private:
  friend class GZxDocTemplate;

  void GiveDatabase(std::unique_ptr<UloDatabase> database);
  void ReleaseDatabase();
  void ReadClientItems(CArchive archive);
  HWxResult ReadDatabase(const std::wstring& path);
  template <class Steps>
  int Fill(Steps steps);
  void StepChanged(std::uint64_t step, const std::vector<UloDatabase*>& changed, bool undone);
  bool IsOutdated() const;
  void RunMigrations();
  HWxResult RunSave(const std::wstring& path, std::uint32_t flags);

  static inline std::size_t lastSerial_ = 0;

  std::size_t serial_ = ++lastSerial_;
  std::unique_ptr<UloDatabase> database_;
  HWxResult saved_;
  GZxDocTemplate* template_ = nullptr;
  std::unique_ptr<GZxDocSubType> subType_;
  std::unique_ptr<GZxOpenFileOptions> openOptions_;
  std::wstring path_;
  std::wstring savingAs_;
  std::wstring title_;
  int documentType_ = 0;
  int saveType_ = E_Save;
  std::uint32_t lockInfo_ = 0xFFFFFFFF;
  int dontDeleteMe_ = 0;
  int clientMode_ = 0;
  std::uint64_t clientValue_ = 0;
  int views_ = 0;
  std::size_t viewUpdates_ = 0;
  bool displayed_ = false;
  bool modified_ = false;
  bool quiet_ = false;
  GZxSelectionSetMgr selectionSets_;
  SmartPtr<GZxSelectionSet> previewSet_{new GZxSelectionSet};
  SmartPtr<GZxSelectionSet> drawSet_{new GZxSelectionSet};
  std::vector<std::unique_ptr<GZxOleClientItem>> clientItems_;
  int lastClientItem_ = 0;
  GZxCntrItemObserverManager clientItemObservers_;
  std::vector<std::unique_ptr<GZxRefdFile>> refdFiles_;
  std::size_t nextRefdFile_ = 0;
  std::unique_ptr<GZxInPlaceEditor> inPlaceEditor_;
  GZxIFxSceneDocExBuilder* extensionBuilder_ = nullptr;
};

namespace GZx {
// The interfaces of a document; null for no document and for one without a database.
IFxInterfaceSet* InterfaceSet(const GZxSceneDoc* document);
}  // namespace GZx
