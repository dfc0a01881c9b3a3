#pragma once

#include <vector>

#include "gz/GZxDesignViewManager.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxApp.h"
#include "gz/SVxDocUtil.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/UloNotifier.h"
#include "yl/browser/YLxDesignViewUtil.h"

// Colours objects as the active design view shows them: a view of the user's records the colour for itself, the master
// view shows what the scene nodes have. Without an active view nothing changes, and a locked one refuses. Objects of
// another document don't have the style, and stay as they are.
//   record(object, view, modifier) → whether that changed the view;  paint(object)
template <class Object, class Record, class Paint>
HWxResult ColorInActiveView(GZxSceneDoc* document, const std::vector<UloRef<Object>>& objects, Record record,
                            Paint paint) {
  constexpr uint32_t kColorsChanged = 0x200000;
  constexpr int kColorField = 4;
  std::vector<UloRef<Object>> own = objects;
  std::erase_if(own, [=](const auto& object) { return SVxDocUtil::DocumentOf(object) != document; });
  const UloRef<GZxDesignViewManager> views = document->GetDesignViewMgr();
  UloRef<GZxDesignView> view = views ? views->GetActiveDesignView(false) : nullptr;
  // A form of the part that is not shown has no active view, but one with which it will be shown again.
  const UloRef<QNxPart> form = QNxFormInWork::In(document->GetUloDb());
  if (!view && form && form != QNxFormInWork::ShownIn(document->GetUloDb())) {
    view = views->GetViewRep(views->GetDefaultDesignViewName());
    if (!view) view = YLxDesignViewUtil::CreateSystemVisibilityDV(document, nullptr, true);
  }
  if (!view) return {};
  if (view->IsLocked()) return HWxError(0xE04BF277, "Request\\Appearance\\ColorInView", 29);
  if (view->IsSystem()) {
    for (const UloRef<Object>& object : own) paint(object);
    YLxDesignViewUtil::RevDesignViewField(document, kColorField);
  } else {
    bool changed = false;
    for (const UloRef<Object>& object : own) {
      UloRef<GZxDesignViewModifier> modifier;
      if (!record(object, view, modifier)) continue;
      UloNotifier::NotifyOf(GZxDesignViewEvent(view, 1, modifier), UloNotifier::kPost);
      changed = true;
    }
    if (changed && view->IsTransient()) views->RecordTransientChange(kColorsChanged);
  }
  UloNotifier::NotifyOf(UloEvent(SVxApp::Get(), 0), UloNotifier::kPre);
  return {};
}
