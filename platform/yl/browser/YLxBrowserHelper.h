#pragma once

#include "afx/SmartPtr.h"
#include "hwx/HWxSelection.h"
#include "ulo/UloRef.h"

class LHxContext;
class LHxEntry;
class UloMetaType;

// The client's reaction when an entry is picked or activated, one object for each class of entries.
class YLxBrowserHelper {
 public:
  explicit YLxBrowserHelper(const UloMetaType* entryType);
  YLxBrowserHelper(const YLxBrowserHelper&) = delete;
  YLxBrowserHelper& operator=(const YLxBrowserHelper&) = delete;
  virtual ~YLxBrowserHelper();

  static YLxBrowserHelper* GetBrowserHelper(const UloMetaType* entryType);  // null when the client has none

  virtual SmartPtr<HWxSelection> BuildSelection(const UloRef<LHxEntry>& entry, const LHxContext& context) { return {}; }
  virtual void Activate(const UloRef<LHxEntry>& entry, const LHxContext& context) {}

 private:
  const UloMetaType* type_;
};
