/*
 * Shows the condition of a point cloud in its row. OnTouch reads the cloud and its scene node and
 * stores what it finds as state flags. The state icon and its tooltip are both looked up from
 * those flags in one table, so the two cannot disagree. While the cloud is not loaded the flags
 * stay as they are, and its main icon comes from the base class.
 */
#include "browser/imported/KVxPointCloudEntry.h"

#include "browser/KVxBrowserContext.h"
#include "tq/TQxSceneTagMap.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxPointCloudEntry)
ULO_REGISTER(KVxPointCloudFolderEntry)

namespace {
// The worst one shows.
struct Problem {
  uint32_t bit, icon, message;
};
// The order is the rank, as ProblemOf stops at the first bit that is set: a cloud that is cropped
// and has a warning shows the warning.
constexpr Problem problems[] = {
    {KVxPointCloudEntry::E_Unresolved, YLxBrowserUtil::UnresolvedIcon(), 0x604B5F5B},
    {KVxPointCloudEntry::E_HasWarning, YLxBrowserUtil::WarningIcon(), 0x604B2F48},
    {KVxPointCloudEntry::E_Cropped, YLxBrowserUtil::PointCloudCroppedIcon(), 0x604B2F3C},
};

const Problem* ProblemOf(const KVxPointCloudEntry& entry) {
  for (const Problem& problem : problems) {
    if (entry.StateFlagIsSet(problem.bit)) return &problem;
  }
  return nullptr;
}
}  // namespace

void KVxPointCloudEntry::OnTouch(KVxEntryManager*, ETouchHint) {
  const UloRef<QNxPointCloudHolder> cloud = Node();
  if (!cloud.IsLoaded()) return;
  SetStateFlag(E_Unresolved, cloud->IsUnresolved() || !cloud->IsHealthy());
  const auto node = TQxDataUtil::GetSceneTagMap()->GetScene<YLxPointCloudBaseNode>(cloud);
  // With no scene node, E_Cropped and E_HasWarning keep their last values, though E_Unresolved has
  // been renewed by now.
  if (!node) return;
  SetStateFlag(E_Cropped, node->IsCropped());
  SetStateFlag(E_HasWarning, node->HasWarning());
}

uint32_t KVxPointCloudEntry::StateIcon(const LHxContext& context) const {
  const Problem* problem = ProblemOf(*this);
  return problem ? problem->icon : KVxEntryFrame::StateIcon(context);
}

std::wstring KVxPointCloudEntry::StateIconTooltip(const LHxContext& context) const {
  const Problem* problem = ProblemOf(*this);
  return problem ? HWxUtil::LoadHWxMessage(problem->message) : KVxEntryFrame::StateIconTooltip(context);
}

uint32_t KVxPointCloudEntry::Icon(const LHxContext& context) const {
  if (!Subject().IsLoaded()) return KVxEntryFrame::Icon(context);
  // A loaded cloud has its icon worked out at each call, so a change of kDimmed shows without a
  // RefreshIcon.
  return KVxEntryIconMapper::GetIconIndex(GetIconGuid(), StateFlagIsSet(kDimmed));
}

// The kept icon stands for the cloud while that is not read.
void KVxPointCloudEntry::RefreshIcon() {
  if (!Subject().IsLoaded()) return KVxEntryFrame::RefreshIcon();
  SetIconIndex(KVxEntryIconMapper::GetIconIndex(GetIconGuid(), KVxEntryIconMapper::E_Alternate));
}

HWxResult KVxPointCloudEntry::Activate(const LHxContext& context) {
  KVx::ActivateByClient(*this, context);
  return {};
}
