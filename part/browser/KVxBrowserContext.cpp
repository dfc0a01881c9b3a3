#include "browser/KVxBrowserContext.h"

#include "gz/GZxDesignViewManager.h"
#include "gz/GZxInPlaceEditor.h"
#include "gz/GZxSceneDoc.h"
#include "gz/IFxDesignViewUtil.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryIconMapper.h"
#include "lh/LHxArrangement.h"
#include "others/ifx/IFxAssemblyPathUtil.h"
#include "others/ifx/IFxAssemblyUtil.h"
#include "qn/node/QNxNode.h"
#include "qn/part/QNxOccurrence.h"
#include "tq/TQxScenePath.h"
#include "tq/TQxSceneTagMap.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/browser/YLxBrowserHelper.h"
#include "yl/browser/YLxDesignViewUtil.h"

GZxSceneDoc* KVx::DocumentAtTop(const LHxContext& context) {
  const UloRef<LHxEntry> top = context.Path().First();
  return top ? SVxDocUtil::DocumentOf(top->Subject()) : nullptr;
}

UloRef<TQxAttributeStack> KVx::SceneAttributesAtTop(const LHxContext& context) {
  GZxSceneDoc* document = DocumentAtTop(context);
  const UloRef<TQxGroupNode> scene = document ? document->GetSceneRoot() : nullptr;
  return scene ? scene->GetAttributeStack() : nullptr;
}

bool KVx::IsInAssembly(const LHxContext& context) {
  auto* util = Ulo::StaticInterfaceSet()->Find<IFxAssemblyPathUtil>(HWxGuidForIFxAssemblyPathUtil());
  QNxPassiveOccPath occurrence;
  return util && util->BrowserToOccurrencePath(context.Path(), occurrence) && !occurrence.IsEmpty();
}

std::optional<std::wstring> KVx::DesignViewOf(const LHxContext& context) {
  IFxDesignViewUtil* util = GZxDesignViewManager::GetDesignViewUtilInterface();
  std::wstring name;
  if (util && util->GetDesignViewOf(context.Path(), name)) return name;
  return {};
}

static TQxScenePath ScenePathOf(const KVxEntryBase& entry) {
  return TQxScenePath::To(TQxDataUtil::GetSceneTagMap()->GetScene<TQxSceneNode>(entry.Subject()));
}

bool KVx::HasDesignViewOverride(const KVxEntryBase& entry, const LHxContext& context, bool& shown) {
  GZxSceneDoc* document = SVxDocUtil::DocumentOf(&entry);
  const UloRef<GZxDesignViewManager> views =
      document ? document->GetDesignViewMgrOf(UloRef<QNxNode>(entry.Subject())) : nullptr;
  if (!views) return false;
  const bool isInAssembly = IsInAssembly(context);
  if (!isInAssembly && YLxDesignViewUtil::FindHiding(document, ScenePathOf(entry))) {
    shown = false;
    return true;
  }
  const UloRef<GZxDesignView> view =
      isInAssembly ? views->GetViewRep(DesignViewOf(context).value_or(L"")) : views->GetActiveDesignView(false);
  const auto modifier = YLxDVOccVisibilityModifier::Find(view, entry.Subject());
  if (modifier) shown = modifier->IsVisible();
  return !!modifier;
}

bool KVx::IsEditedAbove(GZxSceneDoc* document, const LHxContext& context) {
  GZxSceneDoc* shown = SVxDocUtil::DocumentOf(context.Path().Arrangement());
  GZxInPlaceEditor* editor = shown ? shown->GetInPlaceEditor() : nullptr;
  auto* util = Ulo::StaticInterfaceSet()->Find<IFxAssemblyUtil>(HWxGuidForIFxAssemblyUtil());
  LHxAbsPath edited;
  return editor && editor->IsConnected() && util && util->GetInPlaceEditPath(shown, edited) &&
         edited.IsOnlyStartOf(context.Path()) && editor->GetServerDocument() == document;
}

static YLxBrowserHelper* ClientOf(const KVxEntryBase& entry, const LHxContext& context) {
  return entry.FunctionalInCurrentContext(context) ? YLxBrowserHelper::GetBrowserHelper(entry.GetMeta()) : nullptr;
}

void KVx::ActivateByClient(const KVxEntryBase& entry, const LHxContext& context) {
  if (YLxBrowserHelper* client = ClientOf(entry, context)) client->Activate(&entry, context);
}

SmartPtr<HWxSelection> KVx::SelectByClient(const KVxEntryBase& entry, const LHxContext& context) {
  YLxBrowserHelper* client = ClientOf(entry, context);
  return client ? client->BuildSelection(&entry, context) : SmartPtr<HWxSelection>();
}

bool KVxKindEntryBase::IsHidden(const LHxContext& context) const {
  if (IsHiddenByDocument(context) || StateFlagIsSet(kGrey)) return true;
  bool shown = true;
  return HasDesignViewOverride(context, shown) ? !shown : StateFlagIsSet(kInvisible);
}

uint32_t KVxKindEntryBase::Icon(const LHxContext& context) const {
  bool shown = !IsHiddenByDocument(context);
  if (!shown || (!StateFlagIsSet(kGrey) && HasDesignViewOverride(context, shown))) {
    return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), !shown);
  }
  return KVxEntryBase::Icon(context);
}

LHx::_LHxIconContext KVxKindEntryBase::GetIconContext(const LHxContext& context) const {
  return IsHiddenByDocument(context) ? LHx::E_Dimmed : KVxEntryBase::GetIconContext(context);
}
