#pragma once

#include <string>

#include "ulo/UloNotifier.h"
#include "ulo/UloRef.h"

class LHxEntry;
class QNxNode;
class YRx3daDRF;

// How the browser shows annotations.
namespace YLxAnnotationBrowserUtil {
inline constexpr uint32_t kUnknownType = 0xFFFFFFFF;
uint32_t GetTypeForEntry(const UloRef<LHxEntry>& entry);
std::wstring GetSuffixForBrowserEntry(const UloRef<LHxEntry>& entry);
std::wstring BuildFullAnnotationName(const std::wstring& name, const std::wstring& suffix, uint32_t type);

// 0 for a type without an icon of its own.
uint32_t GetAnnotationIcon(uint32_t type, bool greyed);
uint32_t GetToleranceFeatureIcon(uint32_t type, bool greyed);
uint32_t GetDrfIcon(bool greyed);

uint32_t GetFolderLabelIdFromType(uint32_t folderType);
void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing);  // what a folder wants to hear
// The entry of an annotation anywhere below a folder; null for none.
UloRef<LHxEntry> FindEntry(const UloRef<LHxEntry>& folder, const UloRef<QNxNode>& annotation, bool = false);
// Behind which a reference frame is to be listed: the last one that is; null for the first.
UloRef<QNxNode> GetSiblingNodeForDRF(const UloRef<YRx3daDRF>& frame);
}  // namespace YLxAnnotationBrowserUtil
