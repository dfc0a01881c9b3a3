#include "others/yr/YLxAnnotationBrowserUtil.h"

#include <algorithm>

#include "lh/KVxEntryManager.h"
#include "lh/LHxAbsPath.h"
#include "others/ifx/IFx3daUtils.h"
#include "others/yr/YRx3daView.h"
#include "qn/browser/QNxBrowserUtil.h"

namespace {
// Each type has two icons, the second one grey. The fixed icons of the browser lie below.
constexpr uint32_t kTypes = 0x100, kAnnotations = 0x1000, kToleranceFeatures = 0x2000, kReferenceFrame = 0x3000;

uint32_t IconOf(uint32_t first, uint32_t type, bool greyed) { return type < kTypes ? first + 2 * type + greyed : 0; }

UloRef<YRx3daItem> ItemOf(const UloRef<LHxEntry>& entry) { return UloRef<YRx3daItem>(entry->Subject()); }

bool IsBelow(const UloRef<LHxEntry>& entry, const UloRef<LHxEntry>& folder) {
  const std::vector<LHxAbsPath> paths = entry->BuildPaths();
  return std::any_of(paths.begin(), paths.end(), [&folder](const LHxAbsPath& path) {
    return std::find(path.GetEntries().begin(), path.GetEntries().end(), folder) != path.GetEntries().end();
  });
}
}  // namespace

uint32_t YLxAnnotationBrowserUtil::GetTypeForEntry(const UloRef<LHxEntry>& entry) {
  const UloRef<YRx3daItem> item = ItemOf(entry);
  return item ? item->GetType() : kUnknownType;
}

std::wstring YLxAnnotationBrowserUtil::GetSuffixForBrowserEntry(const UloRef<LHxEntry>& entry) {
  const UloRef<YRx3daItem> item = ItemOf(entry);
  return item ? item->GetText() : std::wstring();
}

std::wstring YLxAnnotationBrowserUtil::BuildFullAnnotationName(const std::wstring& name, const std::wstring& suffix,
                                                               uint32_t) {
  return name + L" (" + suffix + L")";
}

uint32_t YLxAnnotationBrowserUtil::GetAnnotationIcon(uint32_t type, bool greyed) {
  return IconOf(kAnnotations, type, greyed);
}
uint32_t YLxAnnotationBrowserUtil::GetToleranceFeatureIcon(uint32_t type, bool greyed) {
  return IconOf(kToleranceFeatures, type, greyed);
}
uint32_t YLxAnnotationBrowserUtil::GetDrfIcon(bool greyed) { return IconOf(kReferenceFrame, 0, greyed); }

uint32_t YLxAnnotationBrowserUtil::GetFolderLabelIdFromType(uint32_t folderType) {
  return folderType == IFx3daUtils::E_Notes ? 0x60040351 : 0x60040350;
}

void YLxAnnotationBrowserUtil::GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) {
  using Event = YRx3DAnnotationEvent;
  set = UloEventSet::Of({Event::E_Added, Event::E_Deleted, Event::E_Hidden, Event::E_Shown}, UloEventSet::kPost);
  timing = UloNotifier::E_Immediate;
}

UloRef<LHxEntry> YLxAnnotationBrowserUtil::FindEntry(const UloRef<LHxEntry>& folder, const UloRef<QNxNode>& annotation,
                                                     bool) {
  const UloRef<KVxEntryBase> entry(folder);
  const UloRef<KVxEntryManager> manager = entry ? entry->Manager() : UloRef<KVxEntryManager>();
  const UloRef<LHxEntry> found(manager ? manager->FindBrowserEntry(annotation) : nullptr);
  return found && IsBelow(found, folder) ? found : UloRef<LHxEntry>();
}

UloRef<QNxNode> YLxAnnotationBrowserUtil::GetSiblingNodeForDRF(const UloRef<YRx3daDRF>& frame) {
  const UloRef<YRx3daView> view = YLx3daFrameworkUtility().Get3daView(frame);
  const UloRef<YRx3daViewBrowserRep> folder = view ? view->GetBrowserRep(IFx3daUtils::E_Annotations) : nullptr;
  UloRef<QNxNode> last;
  QNxNodes listed;
  if (folder) QNxBrowserUtil::GetBrowserChildren(folder, listed);
  for (const UloRef<QNxNode>& node : listed) {
    if (node != frame && UloRef<YRx3daDRF>(node)) last = node;
  }
  return last;
}
