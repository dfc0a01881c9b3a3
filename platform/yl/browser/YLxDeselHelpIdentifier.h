#pragma once

#include <string>

#include "hwx/HWxGUID.h"
#include "ulo/UloIDed.h"
#include "ulo/UloStream.h"

// Tells from which catalog feature a help document in another document came.
class YLxDeselHelpIdentifier : public UloIDed {
  ULO_PERSISTENT(YLxDeselHelpIdentifier, UloIDed, 0)
 public:
  YLxDeselHelpIdentifier(const HWxGUID& templateGuid, int helpItem, std::wstring version, int item)
      : templateGuid_(templateGuid), helpItem_(helpItem), version_(std::move(version)), item_(item) {}

  // Compares with an item of the catalog document
  bool IsFor(const HWxGUID& templateGuid, int helpItem, const std::wstring& version) const {
    return templateGuid_ == templateGuid && helpItem_ == helpItem && version_.Get() == version;
  }
  int GetItemNumber() const { return item_; }  // in the document that has this

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(templateGuid_);
    a(helpItem_);
    a(version_);
    a(item_);
  }

 private:
  YLxDeselHelpIdentifier() = default;

  UloField<HWxGUID> templateGuid_;
  UloField<int> helpItem_;
  UloField<std::wstring> version_;
  UloField<int> item_;
};
