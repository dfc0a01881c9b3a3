#include "browser/KVxBrowserContext.h"

#include "gz/GZxInPlaceEditor.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/KVxEntryIconMapper.h"
#include "lh/LHxArrangement.h"
#include "others/ifx/IFxAssemblyUtil.h"
#include "tq/TQxSceneNode.h"
#include "ulo/IFxInterfaceSet.h"

GZxSceneDoc* KVx::DocumentAtTop(const LHxContext& context) {
  const UloRef<LHxEntry> top = context.Path().First();
  return top ? SVxDocUtil::DocumentOf(top->Subject()) : nullptr;
}

UloRef<TQxAttributeStack> KVx::SceneAttributesAtTop(const LHxContext& context) {
  GZxSceneDoc* document = DocumentAtTop(context);
  const UloRef<TQxGroupNode> scene = document ? document->GetSceneRoot() : nullptr;
  return scene ? scene->GetAttributeStack() : nullptr;
}

bool KVx::IsEditedAbove(GZxSceneDoc* document, const LHxContext& context) {
  GZxSceneDoc* shown = SVxDocUtil::DocumentOf(context.Path().Arrangement());
  GZxInPlaceEditor* editor = shown ? shown->GetInPlaceEditor() : nullptr;
  auto* util = Ulo::StaticInterfaceSet()->Find<IFxAssemblyUtil>(HWxGuidForIFxAssemblyUtil());
  LHxAbsPath edited;
  return editor && editor->IsConnected() && util && util->GetInPlaceEditPath(shown, edited) &&
         edited.IsOnlyStartOf(context.Path()) && editor->GetServerDocument() == document;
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
