/*
 * Makes and hands out the command contexts of a part document, one slot for each edit mode. The
 * getters either report what a slot holds or go on to a Create method, and these share the
 * template Context, which fills an empty slot once. The two sketch contexts also bring up the
 * document's base sketch when they are new and sketching is enabled. The 3D print manager follows
 * the same pattern, but lives in the app data.
 */
#include "Main/Document/KVxPartDoc.h"
#include "Main/EditModes/KVxEditContext.h"
#include "Main/EditModes/KVxFlatPatternEditCtx.h"
#include "Main/EditModes/KVxSolidEditCtx.h"
#include "Main/EditModes/KVxSurfaceRepairCtx.h"
#include "Main/Segments/KVxAppData.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/ifx/IFxAssemblyPathUtil.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/part/QNxOccurrence.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/TQxAttributes.h"
#include "tq/TQxSceneNode.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloDatabase.h"
#include "yl/JUx3DPrint.h"
#include "yl/YLxCommandCtx.h"

GZxEditContext* KVxPartDoc::GetEditContext() { return editContext_.get(); }

// A context is made when it is first asked for. It lies beside the document's interface objects and ends with them at
// the latest, also when its making was undone.
template <class Ctx, class... Args>
Ctx* KVxPartDoc::Context(UloTransactedPtr<Ctx>& slot, Args*... args) {
  UloDatabase* database = GetUloDb();
  // A filled slot is returned as it is, and args are then ignored. Without a database nothing is
  // made and the result is null, so callers must check it.
  if (!slot.Get() && database) {
    slot.DbPointee(database);
    slot.Set(Ulo::New<Ctx>(Ulo::SegmentOf(database), args...));
  }
  return slot.Get();
}

// A part that begins with a sketch begins by editing it: by itself, or at its place in an assembly.
static void Edit(const UloRef<QNxPlanarSketch>& sketch, const UloRef<QNxPart>& part,
                 const UloRef<QNxOccurrence>& occurrence, NFxCommandCtx& context) {
  QNxOccurrencePath path;
  TQxScenePath scenePath;
  if (occurrence) {
    path = occurrence->GetPath();
    auto* assemblies = FindInterface<IFxAssemblyPathUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxAssemblyPathUtil());
    if (assemblies) assemblies->OccurrenceToScenePath(path, scenePath, true);
  }
  // Only a valid scene path is handed on, otherwise null. Without an occurrence, the occurrence
  // path stays as constructed.
  context.Attach(part, path, sketch, scenePath.IsValid() ? &scenePath : nullptr, true);
  sketch->SetVisible();

  auto* flatPattern = FindInterface<IFxFlatPattern>(Ulo::InterfaceSet(sketch), HWxGuidForIFxFlatPattern());
  // For the sketch of a flat pattern the work ends here; the body manager is told only about other
  // sketches.
  if (flatPattern && flatPattern->IsFlatPatternSketch(sketch)) return;
  XTxBodyManager* bodies = XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(sketch), true);
  if (bodies) bodies->SetSketchVisible(sketch->GetNodeId(), true);
}

// With create false, this and the getters below only report the slot, so a caller can ask for a
// mode without starting it.
YLxCommandCtx* KVxPartDoc::GetCommandCtx(bool create) { return create ? CreateCommandCtx(nullptr) : sketchCtx_.Get(); }
YLxCommandCtx* KVxPartDoc::GetCommandCtx3d(bool create) { return create ? CreateCommandCtx3d() : sketch3dCtx_.Get(); }
YLxCommandCtx* KVxPartDoc::GetSolidEditCtx(bool create) { return create ? CreateSolidEditCtx() : solidEditCtx_.Get(); }
YLxCommandCtx* KVxPartDoc::GetConstructionEnvCtx(bool create) {
  return create ? CreateConstructionEnvCtx() : constructionEnvCtx_.Get();
}
YLxCommandCtx* KVxPartDoc::GetFlatPatternEditCtx(bool create) {
  return create ? CreateFlatPatternEditCtx() : flatPatternEditCtx_.Get();
}
YLxCommandCtx* KVxPartDoc::GetSurfaceRepairCtx(bool create) {
  return create ? CreateSurfaceRepairCtx() : surfaceRepairCtx_.Get();
}
YLxCommandCtx* KVxPartDoc::GetTSplineCtx(bool create) { return create ? CreateTSplineCtx() : tSplineCtx_.Get(); }
YLxCommandCtx* KVxPartDoc::Get3DPrintCtx(bool create) { return create ? Create3DPrintCtx() : print3dCtx_.Get(); }

NFxCommandCtx* KVxPartDoc::CreateCommandCtx(const UloRef<QNxOccurrence>& occurrence) {
  // Read before Context fills the slot. Editing of the base sketch thus starts once for each
  // context: a second call finds the slot filled and returns the context untouched.
  const bool isNew = !sketchCtx_.Get();
  NFxCommandCtx* context = Context(sketchCtx_, this);
  if (isNew && context && sketching_ && baseSketch_) Edit(baseSketch_, GetPart(), occurrence, *context);
  return context;
}
H4xCommandCtx* KVxPartDoc::CreateCommandCtx3d() {
  const bool isNew = !sketch3dCtx_.Get();
  H4xCommandCtx* context = Context(sketch3dCtx_, this);
  // Unlike the planar base sketch, this one is only made visible here and not attached to the
  // context.
  if (isNew && context && sketching3d_ && baseSketch3d_) baseSketch3d_->SetVisible();
  return context;
}
KVxSolidEditCtx* KVxPartDoc::CreateSolidEditCtx() { return Context(solidEditCtx_, this); }
KVxFlatPatternEditCtx* KVxPartDoc::CreateFlatPatternEditCtx() { return Context(flatPatternEditCtx_, this); }
EVxConstructionEnvCtx* KVxPartDoc::CreateConstructionEnvCtx() { return Context(constructionEnvCtx_, this); }
KVxSurfaceRepairCtx* KVxPartDoc::CreateSurfaceRepairCtx() { return Context(surfaceRepairCtx_, this); }
// This context also takes the document that is active when it is made. Later calls return the same
// context, even if another document is active by then.
NZxTSplineCtx* KVxPartDoc::CreateTSplineCtx() { return Context(tSplineCtx_, this, SVxDocUtil::GetActiveDocument()); }
JUx3DPrintCtx* KVxPartDoc::Create3DPrintCtx() { return Context(print3dCtx_, this); }

void KVxPartDoc::CreateSketchContext() {
  if (sketching_) GetCommandCtx(true);
}
// The flag counts at the moment the context is made: turning it on after sketchCtx_ is filled
// starts no editing.
void KVxPartDoc::EnableSketching(bool on) { sketching_ = on; }
void KVxPartDoc::EnableSketching3d(bool on) { sketching3d_ = on; }

// The context itself is the mark, so once RemoveAll has cleared the slot this answers false.
bool KVxPartDoc::Is3DPrintDoc() { return print3dCtx_.Get() != nullptr; }

JUx3DPrintMgr* KVxPartDoc::Get3DPrintMgr(bool create) {
  if (create) return Create3DPrintMgr();
  UloRef<KVxAppData> data = GetAppData();
  return data ? data->print3dManager.Get().Get() : nullptr;
}
JUx3DPrintMgr* KVxPartDoc::Create3DPrintMgr() {
  UloRef<KVxAppData> data = GetAppData();
  if (!data) return nullptr;
  // The manager is stored in the app data, so later calls, with or without create, find the same
  // one.
  if (!data->print3dManager.Get())
    data->print3dManager = UloRef<JUx3DPrintMgr>(Ulo::New<JUx3DPrintMgr>(GetAppSegment()));
  return data->print3dManager.Get().Get();
}
GZxSceneDoc* KVxPartDoc::Get3DPrintDoc(bool open) {
  // Asks with false, so looking for a print document makes no manager; without one the result is
  // null.
  JUx3DPrintMgr* manager = Get3DPrintMgr(false);
  if (!manager) return nullptr;
  return open ? manager->OpenEmbeddedDoc(GetUloDb()->PathLocation()) : manager->FindPrintDoc(false);
}

void KVxPartDoc::CreateEditInContextAttrib(const UloRef<TQxGroupNode>& group) {
  const UloRef<TQxAttributeStack> stack = group->MakeAttributeStack();
  // A group that already has the role keeps it, so calling this again does not push a second one.
  if (stack->Find<KVxPartRoleAttr>()) return;
  UloRef<KVxPartRoleAttr> role(Ulo::New<KVxPartRoleAttr>(Ulo::SegmentOf(group)));
  role->SetPriority(TQxAttributePriority(5));
  role->SetDocSpecific(true);
  stack->Push(role);
}
