/*
 * Decides how the row of one imported file looks: text, colour, icon and state icon. Whether it is
 * grey depends on the row's state flags and on a walk over the collector's children, which asks
 * the scene whether a sketch or surface among them is still seen. ShowsAny gives one of three
 * answers: shown, hidden, or nothing to judge by. In the last case E_ContentHidden decides, which
 * OnTouch keeps from the last time there was an answer.
 */
#include "browser/imported/KVxIFOCollectorEntry.h"

#include <optional>

#include "browser/model/KVxBodyMakers.h"
#include "hwx/HWxGuidForIFx.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/IFxFeatExtLibUtil.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "tq/YLxSceneNodeUtil.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxIFOCollectorEntry)

namespace {
template <class SceneNode>
bool IsSeen(const UloRef<QNxNode>& node) {
  return YLxSceneNodeUtil::IsNodeUserVisible(TQxDataUtil::GetSceneTagMap()->GetScene<SceneNode>(node));
}

bool IsOfSurfaces(const UloRef<QNxFeature>& feature) {
  auto* kinds = Ulo::StaticInterfaceSet()->Find<IFxFeatExtLibUtil>(HWxGuidForIFxFeatExtLibUtil());
  if (feature->IsSurfaceFeature() || (kinds && kinds->CountsAsSurface(feature))) return true;
  const UloRef<QNxBody> body = feature->GetOutputBody();
  // A knit feature is judged by its result: it counts here only while its output body is a
  // surface.
  return feature->GetTemplateGUID() == QNxKnit::g_guid && body && body->GetType() == OWx::eSurface;
}

// Sketches and surfaces are shown with the file. Nothing for what is suppressed or of another kind.
std::optional<bool> IsShownWithFile(const UloRef<QNxNode>& child) {
  if (UloRef<QNxSketch3d>(child)) return IsSeen<H4xSketch3dNode>(child);
  const UloRef<QNxBaseSolidCollector> solid(child);
  // A base solid collector is judged by the feature behind it. Any other child is tried as a
  // feature itself and comes out null if it is none.
  const UloRef<QNxFeature> feature = solid ? solid->GetFeature() : UloRef<QNxFeature>(child);
  if (!feature || !feature->IsUnsuppressed()) return {};
  return IsOfSurfaces(feature) && IsSeen<KVxBodyNode>(feature->GetOutputBody());
}

// Whether any child of the group is shown: one is enough. Nothing when none counts.
std::optional<bool> ShowsAny(const UloRef<QNxImportFileObjectCollector>& file) {
  std::optional<bool> shown;
  for (const UloRef<QNxNode>& child : file ? file->GetChildren() : QNxNodes()) {
    const std::optional<bool> answer = IsShownWithFile(child);
    // An empty answer must not wipe out an earlier one: false then nothing stays false, while
    // false, nothing, true gives true and ends the walk.
    if (answer) shown = answer;
    if (shown.value_or(false)) break;
  }
  return shown;
}
}  // namespace

// Children come and go without a touch.
bool KVxIFOCollectorEntry::IsGrey() const {
  // kNormalColor lifts the grey only of a row below the stop node, not the grey from the other
  // flags. The walk over the children stands last, so that it is spared when the flags have
  // settled the matter.
  return (StateFlagIsSet(kBelowStopNode) && !StateFlagIsSet(kNormalColor)) ||
         StateFlagIsSet(uint32_t{kSuppressed} | kInvisible | kInactive) ||
         !ShowsAny(Node()).value_or(!StateFlagIsSet(E_ContentHidden));
}

COLORREF KVxIFOCollectorEntry::ForegroundColor(const LHxContext&) const {
  if (IsGrey()) return GetSysColor(COLOR_GRAYTEXT);
  // A COLORREF has red in its lowest byte and green in the next, so 0xC0 is a dark red and 0xF000
  // a green.
  return StateFlagIsSet(kError) ? 0xC0 : 0xF000;
}

void KVxIFOCollectorEntry::RefreshIcon() { SetIconIndex(KVxEntryIconMapper::GetIconIndex(GetIconGuid(), IsGrey())); }

uint32_t KVxIFOCollectorEntry::StateIcon(const LHxContext& context) const {
  // Runs before the base class picks the icon. The reference is needed because this method is
  // const.
  UloRef<KVxEntryBase>(this)->UpdateNodeState(Node());
  return KVxEntryFrame::StateIcon(context);
}

std::wstring KVxIFOCollectorEntry::Text(const LHxContext& context) const {
  return KVxEntryFrame::Text(context) + KVx::SuppressionMark(*this);
}

void KVxIFOCollectorEntry::OnTouch(KVxEntryManager*, ETouchHint) {
  // Without an answer the flag stays as it was, and IsGrey falls back on that last known value.
  if (const std::optional<bool> shown = ShowsAny(Node())) SetStateFlag(E_ContentHidden, !*shown);
}
