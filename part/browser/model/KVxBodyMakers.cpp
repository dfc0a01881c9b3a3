/*
 * Works out from the bodies whether the entry of a feature is drawn grey, and whether bodies count
 * as used up or hidden. ColorOfMaker asks SeenByBodies first and falls back on the caller's own
 * finding only when that gives no clear answer. PartWithBodies supplies a part of the kind that
 * IsConsumed and AreHidden take; with a null part no body counts as used up.
 */
#include "browser/model/KVxBodyMakers.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "browser/model/KVxBodyEntry.h"
#include "browser/model/KVxBodyView.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/xt/XTxBodyManager.h"
#include "others/xt/XTxPartResultUtil.h"
#include "qn/body/IFxBodyManagerUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxFormInWork.h"
#include "ulo/IFxInterfaceSet.h"

// Whether the user sees a feature by its bodies: one is enough, and when there is none, the last one tells.
KVx::Seen KVx::SeenByBodies(const KVxEntryBase& maker, const LHxContext& context) {
  // Keeps the answer of the last body that counted. If a view hides the first body and the second
  // is hidden without one, the result is Unknown, not HiddenByView.
  bool byView = false;
  for (const UloRef<LHxEntry>& parent : maker.Parents()) {
    const UloRef<KVxBodyEntry> body(parent);
    // Grey and used-up bodies say nothing about their makers, so they leave the answer as it was.
    if (!body || body->StateFlagIsSet(uint32_t{KVxEntryBase::kGrey} | KVxBodyEntry::E_Consumed)) continue;
    bool visible = false;
    byView = body->HasDesignViewOverride(context, visible);
    // A design view overrides the body's own visibility; that is asked only when the view has no
    // say.
    if (!byView) visible = body->Body() && body->Body()->IsVisible();
    if (visible) return Seen::Yes;
  }
  return byView ? Seen::HiddenByView : Seen::Unknown;
}

COLORREF KVx::ColorOfMaker(const KVxEntryBase& maker, bool bodiesHidden, const LHxContext& context) {
  if (!maker.StateFlagIsSet(KVxEntryBase::kNormalColor | KVxEntryBase::kGrey | KVxEntryBase::kError)) {
    const Seen seen = SeenByBodies(maker, context);
    // A body hidden by a view is enough for grey. Unknown, as for an entry below no body at all,
    // needs the caller's word as well.
    if (seen == Seen::HiddenByView || (seen == Seen::Unknown && bodiesHidden)) return GetSysColor(COLOR_GRAYTEXT);
  }
  // The qualified call skips virtual dispatch, so an override that delegates to this function does
  // not end up calling itself.
  return maker.KVxEntryBase::ForegroundColor(context);
}

UloRef<QNxPart> KVx::PartWithBodies(const KVxEntryBase& maker, const UloRef<QNxFeature>& feature) {
  // A maker in a part document needs no lookup; otherwise the feature's own database must have a
  // body manager with something in it.
  const XTxBodyManager* known =
      KVxPartDoc::Of(&maker) ? nullptr : XTxPartResultUtil::GetBodyManager(Ulo::DatabaseOf(feature), true);
  const bool hasBodies = KVxPartDoc::Of(&maker) || (known && !known->IsEmptyBodyManager());
  return hasBodies ? QNxFormInWork::Of(feature) : nullptr;
}

bool KVx::IsConsumed(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body) {
  // Without a part or a provider of this interface, the body counts as not used up.
  auto* bodies = part ? Ulo::StaticInterfaceSet()->Find<IFxBodyManagerUtil>(HWxGuidForIFxBodyManagerUtil()) : nullptr;
  return bodies && bodies->IsConsumed(part, body->GetNodeId());
}

bool KVx::AreHidden(const KVxEntryManager* manager, const UloRef<QNxPart>& part,
                    const std::vector<UloRef<QNxBody>>& bodies) {
  // An empty list counts as hidden, whereas a single null body makes the answer false.
  return std::all_of(bodies.begin(), bodies.end(), [&](const UloRef<QNxBody>& body) {
    if (!body) return false;
    if (IsConsumed(part, body)) {
      const UloRef<KVxBodyEntry> entry = FindBodyEntry(manager, body);
      return entry && entry->StateFlagIsSet(KVxBodyEntry::E_Consumed);
    }
    return !body->IsVisible();
  });
}

bool KVx::IsInFoldedPart(const UloRef<QNxNode>& maker) {
  auto* flatPattern =
      FindInterface<IFxFlatPattern>(maker ? Ulo::InterfaceSet(maker) : nullptr, HWxGuidForIFxFlatPattern());
  return flatPattern && !flatPattern->IsFlatPatternPart(maker->GetFragment());
}

const std::wstring& KVx::SuppressionMark(const KVxEntryBase& entry) {
  // Both strings are static, so the returned reference stays valid, and the message is loaded
  // once.
  static const std::wstring none, mark = HWxUtil::LoadHWxMessage(0x604B5F62);
  return entry.StateFlagIsSet(KVxEntryBase::kSuppressed) ? mark : none;
}
