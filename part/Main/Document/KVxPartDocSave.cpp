#include <array>

#include "Main/Derived/DerivedSource.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Main/Representations/SwitchRepresentationReq.h"
#include "gz/GZxPreferences.h"
#include "gz/GZxPrompterMgr.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxSelectionSet.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxFormat.h"
#include "hwx/HWxStringResource.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "others/ow/OWxPropertyManager.h"
#include "others/yr/YRx3daView.h"
#include "others/ufr/UFRxShape.h"
#include "qn/node/QNxLostIds.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxIFxPart.h"
#include "tq/KVxPartNode.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloTransaction.h"
#include "yl/JUx3DPrint.h"
#include "yl/YLxCommandCtx.h"
#include "yl/YLxUtil.h"

namespace {

constexpr HWxSource Fail{"Main\\KVxPartDoc"};
constexpr HWxGUID appearanceProperties{L"{BB586990-AF3E-11D3-95A9-00A0C9B6E37A}"};
constexpr uint32_t activeColorStyle = 16;
constexpr std::wstring_view partFile = L".vqe";
// The kinds of files that are written from the flat pattern itself. The case of an extension counts.
constexpr std::array<std::wstring_view, 11> flatPatternFiles = {L".mzt",  L".mztx", L".pdf", L".bmp",  L".gif", L".jpg",
                                                                L".jpeg", L".png",  L".sat", L".tiff", L".tif"};

class PartNodeVisitor : public TQxVisitor {
 public:
  void VisitGroup(TQxGroupNode& node) final {
    if (auto* part = dynamic_cast<KVxPartNode*>(&node)) VisitPart(*part);
  }
  virtual void VisitPart(KVxPartNode& node) = 0;
};

class KVxPartDocRefacetingVisitor final : public PartNodeVisitor {
  void VisitPart(KVxPartNode& node) override { node.ReFacetBeforeSaving(); }
};

class KVxPartDocLODAnnouncingVisitor final : public PartNodeVisitor {
 public:
  explicit KVxPartDocLODAnnouncingVisitor(KVxPartDoc* document) : document_(document) {}
  void VisitPart(KVxPartNode& node) override {
    node.SetMustBeSavedTolerances(document_->GetListOfTolerancesToBeSaved());
  }

 private:
  KVxPartDoc* document_;
};

std::wstring_view ExtensionOf(const std::wstring& path) {
  const size_t dot = path.rfind(L'.');
  return dot == std::wstring::npos ? std::wstring_view() : std::wstring_view(path).substr(dot);
}

// Tells other programs in which colour the part is shown.
void RecordColorStyle(KVxPartDoc* document) {
  const UloRef<GZxRenderingStyle> style = document->GetRenderingStyle();
  if (!style) return;
  style->UpdateVelmor();
  const std::wstring text = HWx::FormatString16(
      L"<PartActiveColorStyle><Category>%s</Category><StyleName>%s</StyleName><Velmor><MaterialId>%s</MaterialId>"
      L"<Scale>%f</Scale><Rotation>%f</Rotation></Velmor></PartActiveColorStyle>",
      style->GetCategory(), style->GetStyleName(), style->GetVelmorMaterialId(), style->GetVelmorScale(),
      style->GetVelmorRotation());
  OWxPropertyManager* properties = document->GetOWxPropertyManager({});
  OWxProperty* property = properties ? properties->Property(appearanceProperties, activeColorStyle) : nullptr;
  if (property && property->Value() != text) property->Value(text);
}

bool MustAskAboutFlatPattern(KVxPartDoc* document) {
  return IsOn(document->GetFlatPatternEditCtx(true)) && !document->IsQuiet();
}

// Returns to the folded part, unless the user wants to stay with the flat pattern.
bool LeaveFlatPattern(KVxPartDoc* document, uint32_t question) {
  GZxPrompter* prompter = GZxPrompterMgr::Get()->GetPrompter(GZxPrompterMgr::E_LeaveFlatPattern);
  if (prompter->Prompt(HWxUtil::LoadHWxMessage(question, {document->GetTitle()})) != 1) return false;
  (void)document->ProcessChangeRequest(new RQxSwitchRepresentationRequest, false, true);
  return true;
}

// The parameters that the flat pattern takes over from the folded part
void UpdateFlatPatternParameters(KVxPartDoc* document) {
  auto* part = FindInterface<IFxPart>(GZx::InterfaceSet(document), HWxGuidForIFxPart());
  const UloRef<QNxPart> flat = part ? part->GetFlatPatternPart() : nullptr;
  const UloRef<KVxPartRepresentationMgr> manager = document->GetRepresentationManager();
  if (!flat || !manager) return;
  const UloRef<KVxVQKFlatPatternPartRepresentation> shown(manager->GetRepresentation(flat));
  if (shown) shown->UpdateExtentParameters();
}

bool CanRedo(const UloDatabase* database) { return !database->RedoNames().empty(); }

// Updates the flat pattern without a step of its own: undo takes it back together with what it follows from.
void UpdateFlatPatternWithLastStep(KVxPartDoc* document) {
  if (!document->IsTransacting() || UloTransaction::Running()) return UpdateFlatPatternParameters(document);
  UloTransaction update(L"");
  UpdateFlatPatternParameters(document);
  update.CommitToLastStep();
}

void UpdateMassProperties(KVxPartDoc* document) {
  IFxInterfaceSet* interfaces = GZx::InterfaceSet(document);
  const bool isCatalogFeature = interfaces && interfaces->Find(HWxGuidForIFxExtractedFeature());
  if (isCatalogFeature || !SVxUtil::GetPreferences()->GetFilePreferences().GetUpdateMassOnSave()) return;
  YLxUtil::UpdateMassProps(document, SVxDocUtil::GetEditingDocument(document));
}

}  // namespace

// Leaves the modes that are on: each request leaves one, but a sketch may be open beside a solid that is edited. While
// a part is rolled back for an edit it is not whole, and must not be stored so.
HWxResult KVxPartDoc::OnCanSave(uint32_t flags) {
  constexpr int mostModes = 8;
  const UloRef<QNxPart> part = GetPrimaryPart();
  HWxResult left;
  for (int mode = 0; mode < mostModes; ++mode) {
    left = PartDocExtra()->AskAndExitEditModes(this, true, IsModified(), false, flags);
    if (!left.IsOk() || !part || !part->GetRollPoint()) break;
  }
  return left;
}

HWxResult KVxPartDoc::OnPreSave(const std::wstring& path) {
  RecordColorStyle(this);
  if (MustAskAboutFlatPattern(this) && ExtensionOf(path) == partFile && !LeaveFlatPattern(this, 0xE04B5ED1)) {
    return Fail(0x204BA0F4, 1);
  }
  if (const UloRef<QNxPart> part = GetPrimaryPart()) {
    GetPreSelectionSet()->RemoveAll();
    YLxFeatureDimUtil::DeleteFeatureDimNode(part_.Get());
    if (!CanRedo(GetUloDb())) UpdateFlatPatternWithLastStep(this);
    if (const UloRef<YRx3daView> view = YLx3daFrameworkUtility().Get3daView(this)) view->PassivateMaps();
    // The copy is a part of its own, which follows no assembly.
    if (GetSaveType() == E_SaveCopyAs) {
      adaptiveBeforeSave_ = part->IsAdaptive();
      part->EnableAdaptive(false);
    }
  }
  UpdateMassProperties(this);
  JUx3DPrintObject::OnPreSave(this);
  return {};
}

void KVxPartDoc::ShowAnew() {
  const UloRef<LHxArrangement> arrangement = GetDefaultArrangement();
  if (arrangement && arrangement->RootEntry()) arrangement->RootEntry()->SetModified();
  UpdateViews();
}

void KVxPartDoc::RestoreAdaptivity() {
  const std::optional<bool> before = std::exchange(adaptiveBeforeSave_, std::nullopt);
  const UloRef<QNxPart> part = before ? GetPrimaryPart() : nullptr;
  if (part) part->EnableAdaptive(*before);
}

void KVxPartDoc::OnStartingSave() {
  DerivedSource::ShapeOfPart(GetPrimaryPart()).Record(*GetUloDb());
  QNxLostIds::Of(GetPrimaryPart()->GetFragment()).Store();
  if (UloRef<TQxGroupNode> root = sceneRoot_.Get()) {
    KVxPartDocRefacetingVisitor visitor;
    root->Accept(&visitor);
  }
}

// Brings the flat pattern up to date in the file only while there is something to redo, which must find everything as
// it was.
int KVxPartDoc::OnSaveDocument(UloDatabase* database) {
  if (!CanRedo(database) || UloTransaction::Running()) return YLxSceneDoc::OnSaveDocument(database);
  UloTransaction::Child inFileOnly;
  UpdateFlatPatternParameters(this);
  return YLxSceneDoc::OnSaveDocument(database);
}

void KVxPartDoc::OnPostSave() {
  RestoreAdaptivity();
  ShowAnew();
}

// The part goes by the name of its file, which is the old one still.
int KVxPartDoc::OnCancelSaveDocument(const std::wstring& path) {
  RestoreAdaptivity();
  return YLxSceneDoc::OnCancelSaveDocument(path);
}

int KVxPartDoc::OnPreTranslate(const std::wstring& path) {
  if (!MustAskAboutFlatPattern(this)) return 1;
  if (std::ranges::find(flatPatternFiles, ExtensionOf(path)) != flatPatternFiles.end()) return 1;
  return LeaveFlatPattern(this, 0xE04B5ED7);
}

TQxToleranceList KVxPartDoc::GetListOfTolerancesToBeSaved() {
  if (savedTolerances_.Count() == 0) savedTolerances_.SetToStandardTols();
  return savedTolerances_;
}

void KVxPartDoc::SetListOfTolerancesToBeSaved(const TQxToleranceList& list) { savedTolerances_ = list; }

void KVxPartDoc::SetSavedLODs(uint32_t mask) {
  savedTolerances_.Clear();
  for (int bit = 0; bit < 32; ++bit) {
    if (mask >> bit & 1) savedTolerances_.Append(std::ldexp(1.0, -bit));
  }
  AnnounceToleranceList();
}

void KVxPartDoc::AnnounceToleranceList() {
  if (UloRef<TQxGroupNode> root = sceneRoot_.Get()) {
    KVxPartDocLODAnnouncingVisitor visitor(this);
    root->Accept(&visitor);
  }
}
