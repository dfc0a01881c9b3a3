#include "gz/GZxDesignView.h"

#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/IFxDesignViewUtil.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "hwx/HWxStringResource.h"
#include "qn/node/QNxEvents.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/Ulo.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloSegmentType.h"
#include "ulo/UloStream.h"

ULO_REGISTER(GZxDesignViewModifier)
ULO_REGISTER(GZxDesignView)
ULO_REGISTER(GZxDesignViewManager)

UloSegmentType* GZx::DesignViewManagerSegType() {
  static UloSegmentType type(L"DesignViewManager", 0);
  return &type;
}

std::wstring GZxDesignView::MasterName() { return HWxUtil::LoadHWxMessage(0x604BA8F4); }

void GZxDesignView::OnDelete() {
  const std::vector<UloRef<GZxDesignViewModifier>> modifiers = modifiers_;
  for (const UloRef<GZxDesignViewModifier>& modifier : modifiers) Ulo::Delete(modifier);
}

namespace {
// The browser hears of design views from the part of their document.
QNxRepresentationEvent EventOf(const GZxDesignViewManager* manager, std::uint32_t code,
                               const UloRef<GZxDesignView>& view) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(manager);
  UloRefBase source = document ? UloRefBase(document->GetDesignUnitOf(manager)) : UloRefBase();
  if (source.IsNull()) source = UloRefBase(manager);
  return QNxRepresentationEvent(source, code, view);
}

void Tell(const UloRef<GZxDesignView>& view, bool active) {
  if (!view) return;
  const std::vector<UloRef<GZxDesignViewModifier>> modifiers = view->GetModifiers();
  for (const UloRef<GZxDesignViewModifier>& modifier : modifiers) {
    if (modifier) modifier->OnActivate(active);
  }
}
}  // namespace

GZxDesignViewManager::View GZxDesignViewManager::GetViewRep(const std::wstring& name) const {
  for (const View& view : views_) {
    if (view && view->GetName() == name) return view;
  }
  return {};
}

GZxDesignViewManager::View GZxDesignViewManager::CreateDesignView(const std::wstring& name) {
  View view(Ulo::New<GZxDesignView>(Segment(), name, false));
  views_.Append(view);
  UloNotifier::NotifyOf(EventOf(this, QNx::kDesignViewMade, view), UloNotifier::kPost);
  return view;
}

void GZxDesignViewManager::DeleteDesignView(const View& view) {
  const View deleted = view;
  if (!views_.Remove(deleted)) return;
  if (active_.Get() == deleted) ActivateDesignView({});
  // The entry of the view is still looked up by it.
  UloNotifier::NotifyOf(EventOf(this, QNx::kDesignViewDeleted, deleted), UloNotifier::kPost);
  Ulo::Delete(deleted);
}

void GZxDesignViewManager::ActivateDesignView(const View& view) {
  const View activated = view;
  const QNxRepresentationEvent event = EventOf(this, QNx::kDesignViewActivated, activated);
  UloNotifyOf activation(event);
  if (const View before = active_; before != activated) {
    Tell(before, false);
    active_ = activated;
    Tell(activated, true);
  }
  if (!activated) return;
  // The one to work with when the part is shown again.
  const std::wstring usual = activated->IsSystem() ? std::wstring() : activated->GetName();
  if (defaultName_.Get() != usual) defaultName_ = usual;
}

void GZxDesignViewManager::SetLocked(const View& view, bool locked) {
  if (!view || view->IsLocked() == locked) return;
  const QNxRepresentationEvent event = EventOf(this, QNx::kDesignViewLocked, view);
  UloNotifyOf change(event);
  view->locked_ = locked;
}

void GZxDesignViewManager::DesignViewChanged(const View& view) {
  UloNotifier::NotifyOf(EventOf(this, QNx::kDesignViewChanged, view), UloNotifier::kPost);
}

IFxDesignViewUtil* GZxDesignViewManager::GetDesignViewUtilInterface() {
  return Ulo::StaticInterfaceSet()->Find<IFxDesignViewUtil>(HWxGuidForIFxDesignViewUtil());
}
