/*
 * Builds a new part document around a given solid body, or one without a base body when none is
 * given. The body is copied at its final size before any document exists; then a document is made
 * by the part template, filled from a template path, and given the copy as its base body. Link
 * manager, part update, frame and camera come after that, since they work on a document that has
 * its contents. A failure up to and including the filling returns null.
 */
#include <cmath>

#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxSwitched.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxPart.h"
#include "ulo/UloDatabase.h"
#include "zo/entities/Bodies.h"

namespace {

// A scale of 1.00000000005 is off by 5e-11 and leaves the copy as it is; 1.000000001 is off by
// 1e-9 and gets transformed.
constexpr double scaleTolerance = 1e-10;

// Notes on the part's body whether the one that it comes from is sound.
void CheckQuality(const UloRef<QNxPart>& part, const ZOxBODY& body) {
  std::vector<ZOxENTITY> bad;
  bool checked = false, sound = true;
  (void)zox::check_entity_quality(body, bad, checked, sound);
  // The same body goes on into the part, so attributes of the quality type come off it first.
  zox::strip_attribs(body, 3, zox::entity_quality_attrib_type());
  const UloRef<QNxBody> stored = part->GetStoredSolidBody();
  auto* info = Ulo::New<QNxBodyInfoAttr>(Ulo::SegmentOf(stored), stored);
  // A check that was not carried out proves nothing, so it must not mark the body as sick.
  if (checked && !sound) info->SetSickBody(true);
  info->SetSourceUnknown();
}

// A copy of the body in its size in the part
HWxResult CopyScaled(const ZOxBODY& body, double scale, const WrgPoint3d& origin, ZOxBODY& copy) {
  // Scaling works on this scratch copy, so the caller's body keeps its size.
  HWX_TRY(zox::copy_body(body, copy, ZOxScratchPartition::GetScratchPartition()));
  if (std::abs(scale - 1.0) <= scaleTolerance) return {};
  return zox::transform_body(WrgMatrix3d::scaling(scale, origin), copy);
}

}  // namespace

KVxPartDoc* KVxPartDoc::CreateNewDocument(const ZOxBODY& body, bool openFrame, double scale,
                                          const WrgPoint3d& scaleOrigin, const HWxGUID& templateId, bool checkQuality,
                                          const std::wstring& templatePath, bool, const std::wstring&,
                                          QNxTranslatorCreateIFOHelper* ifoCreator) {
  ZOxBODY scaled;
  if (body && !CopyScaled(body, scale, scaleOrigin, scaled).IsOk()) return nullptr;
  GZxDocTemplate* parts = SVxUtil::GetDocTemplate(GZxDocManager::kPartTemplate, true);
  auto* document = dynamic_cast<KVxPartDoc*>(parts ? parts->CreateNewDocument() : nullptr);
  if (!document) return nullptr;

  GZxSketchPreferences& preferences = SVxUtil::GetPreferences()->GetSketchPreferences();
  constexpr auto noBaseSketch = GZxSketchPreferences::E_NoBaseSketch;
  // WantsBaseSketch reads this flag; with it on, filling the document asks for no base sketch.
  HWxSwitched withoutSketch(
      [&] { return preferences.IsFlagOn(noBaseSketch); },
      [&](bool on) { on ? preferences.SetFlag(noBaseSketch) : preferences.ClearFlag(noBaseSketch); }, true);
  const std::wstring path =
      templatePath.empty() ? SVxUtil::GetDocManager()->GetDefaultTemplatePath(parts, nullptr) : templatePath;
  document->EnableControlledInitialization(true);
  GZxSceneDoc* opening = path.empty() ? SVxDocUtil::OpeningDocument() : nullptr;
  if (opening) SVxDocUtil::UnregisterDocumentOpen(opening);
  if (!GZxDocManager::FillNew(document, path)) return nullptr;
  parts->SetDefaultTitle(document);
  parts->IncrementUntitledDocCount();
  document->ClearDocumentName();
  document->GetUloDb()->SetName(document->GetTitle());
  document->StartTransacting();

  // With rmm set this stays the scaled scratch body; otherwise a copy in the partition of the
  // document's RV segment takes its place.
  ZOxBODY copy = scaled;
  if (body) {
    const bool rmm = KVxInit::FirstRMMFeature(document);
    if (!rmm) (void)zox::copy_body(scaled, copy, zox::PartitionOfUloSegmented(document->GetRVSegment()));
    if (checkQuality) CheckQuality(document->GetPart(), copy);
    KVxInit::InitializeBaseBody(document, copy, templateId, false, ifoCreator, false, rmm, false, 0);
  }
  document->CreateLinkManager();
  if (body) (void)document->GetPart()->UpdateComponent(false, nullptr);
  if (!path.empty()) document->OnPostOpenTemplate();

  if (openFrame && !document->HasView()) parts->CreateNewFrame(document, nullptr, nullptr);
  if (body) KVxInit::FitCamera(document, zox::get_entity_box(copy));
  document->EnableSketching(false);
  // FindBaseSketch returns at once when it finds this value, so a later opening does not start a
  // sketch.
  document->GetUloDb()->SetValue(KVxInit::kWithoutSketch, {});
  if (body) document->SetModifiedFlag(true);
  document->EnableControlledInitialization(false);
  return document;
}
