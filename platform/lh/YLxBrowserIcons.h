/*
 * Turns one list of names into the numbers of the browser's fixed icons and into a constexpr
 * function for each that returns its number as a plain uint32_t. The enum and the functions expand
 * the same list, so the two cannot drift apart, and a name added to the list gets both.
 * StretchyForm builds on these functions to swap one state icon for another.
 */
#pragma once

#include <cstdint>

// The fixed icons of the browser. Those of kinds of nodes come from KVxEntryIconMapper.
#define YLX_BROWSER_ICONS(Icon)                                                                                        \
  Icon(Error) Icon(Warning) Icon(Stretchy) Icon(StretchyError) Icon(StretchyWarning) Icon(GreenCheck) Icon(BreakLink)  \
      Icon(SanityError) Icon(ViewRep) Icon(ViewRepLocked) Icon(ViewRepActive) Icon(Unresolved) Icon(UpdateRequired)    \
          Icon(DocumentDeferred) Icon(Folder) Icon(OpenFolder) Icon(DisabledFolder) Icon(DisabledOpenFolder)           \
              Icon(AnnotationFolderClosed) Icon(AnnotationFolderOpen) Icon(PointCloudFolderClosed)                     \
                  Icon(PointCloudFolderOpen) Icon(PointCloudCropped) Icon(ActiveRow) Icon(IndependentAdaptivityState)  \
                      Icon(AssemblyDependentWarning) Icon(Cyclic) Icon(DisableLink) Icon(SuppressLink) Icon(UCSHidden) \
                          Icon(UCSVisible) Icon(SharedSketch) Icon(DisabledSharedSketch)                               \
                              Icon(FullyConstrainedSharedSketch) Icon(FullyConstrainedDisabledSharedSketch)            \
                                  Icon(CopiedToFlatPatternSketch) Icon(DisabledCopiedToFlatPatternSketch)              \
                                      Icon(FullyConstrainedCopiedToFlatPatternSketch)                                  \
                                          Icon(FullyConstrainedDisabledCopiedToFlatPatternSketch)                      \
                                              Icon(CopiedFromFoldedModelSketch)                                        \
                                                  Icon(DisabledCopiedFromFoldedModelSketch)

namespace YLxBrowserUtil {
enum class EIcon : uint32_t {
  None = 0,
// Numbers follow the order of the list from 1 on, as None holds 0: Error is 1, Warning 2, Stretchy
// 3. A name put in the middle shifts the numbers of those after it.
#define YLX_ICON(Name) Name,
  YLX_BROWSER_ICONS(YLX_ICON)
#undef YLX_ICON
};
#define YLX_ICON(Name) \
  constexpr uint32_t Name##Icon() { return static_cast<uint32_t>(EIcon::Name); }
YLX_BROWSER_ICONS(YLX_ICON)
#undef YLX_ICON

// The state icon of what adapts itself to others.
constexpr uint32_t StretchyForm(uint32_t icon) {
  // Error (1) becomes StretchyError (4) and Warning (2) becomes StretchyWarning (5); any other
  // icon, None included, becomes Stretchy (3).
  return icon == ErrorIcon() ? StretchyErrorIcon() : icon == WarningIcon() ? StretchyWarningIcon() : StretchyIcon();
}
}  // namespace YLxBrowserUtil
