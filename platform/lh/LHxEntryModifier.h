#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "afx/SmartPtr.h"
#include "afx/System.h"
#include "hwx/HWxResult.h"
#include "hwx/HWxSelection.h"
#include "ulo/UloRef.h"

class LHxContext;
class LHxEntry;

// The properties that a row shows, by type and name
#define LHX_ROW_SLOTS(Slot)                                                                                           \
  Slot(uint32_t, FontStyle) Slot(COLORREF, ForegroundColor) Slot(COLORREF, BackgroundColor) Slot(uint32_t, StateIcon) \
      Slot(uint32_t, SecondStateIcon) Slot(uint32_t, Icon) Slot(uint32_t, OverlayIcon) Slot(std::wstring, Text)       \
          Slot(std::wstring, IconTooltip) Slot(std::wstring, StateIconTooltip)                                        \
              Slot(std::wstring, SecondStateIconTooltip) Slot(bool, ShouldDisplay) Slot(bool, CanExpand)              \
                  Slot(bool, CanRename) Slot(std::wstring, EditableText) Slot(uint32_t, OpenIcon)

struct LHxRow {
#define LHX_MEMBER(Type, Name) Type Name{};
  LHX_ROW_SLOTS(LHX_MEMBER)
#undef LHX_MEMBER
};

// Changes what the rows of a context show. Each slot gets the value so far, the entries above the row and the row's
// own entry, and returns the value to use. Those of a context are applied in the order of their making.
class LHxEntryModifier {
 public:
  using Path = std::vector<UloRef<LHxEntry>>;

  LHxEntryModifier() = default;
  LHxEntryModifier(const LHxEntryModifier&) = delete;
  LHxEntryModifier& operator=(const LHxEntryModifier&) = delete;
  virtual ~LHxEntryModifier() = default;

#define LHX_SLOT(Type, Name) \
  virtual Type Name(Type value, const Path& path, const LHxEntry* entry) const { return value; }
  LHX_ROW_SLOTS(LHX_SLOT)
  LHX_SLOT(SmartPtr<HWxSelection>, BuildSelection)
  LHX_SLOT(bool, Activates)
  LHX_SLOT(HWxResult, Activate)
  LHX_SLOT(bool, AllowOverride)
#undef LHX_SLOT
};

// Made with new and given to a context, which ends it.
class LHxPassThruModifier : public LHxEntryModifier {
 protected:
  explicit LHxPassThruModifier(const LHxContext& context);
};
