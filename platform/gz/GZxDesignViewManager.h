#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "gz/GZxDesignView.h"

class IFxDesignViewUtil;
class UloSegmentType;

namespace GZx {
UloSegmentType* DesignViewManagerSegType();
}

// The design views of a document. The browser hears of every change from the part.
class GZxDesignViewManager : public UloIDed {
  ULO_PERSISTENT(GZxDesignViewManager, UloIDed, 0)

 public:
  using View = UloRef<GZxDesignView>;

  GZxDesignViewManager() = default;

  View GetActiveDesignView(bool create) const { return active_; }
  View GetViewRep(const std::wstring& name) const;
  const std::vector<View>& GetDesignViews() const { return views_; }
  const std::wstring& GetDefaultDesignViewName() const { return defaultName_; }
  void SetDefaultDesignViewName(const std::wstring& name) { defaultName_ = name; }

  View CreateDesignView(const std::wstring& name);
  void DeleteDesignView(const View& view);
  void ActivateDesignView(const View& view);  // null for none
  void SetLocked(const View& view, bool locked);
  // Tells the observers of a view; to be called after it was changed.
  void DesignViewChanged(const View& view);
  void RecordTransientChange(std::uint32_t change) { transientChanges_ = transientChanges_ | change; }
  std::uint32_t GetTransientChanges() const { return transientChanges_; }

  // The names and visibilities that an assembly gives to its components; null without one.
  static IFxDesignViewUtil* GetDesignViewUtilInterface();

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(views_);
    a(active_);
    a(defaultName_);
  }

 private:
  UloField<std::vector<View>> views_;
  UloField<View> active_;
  UloField<std::wstring> defaultName_;
  UloField<std::uint32_t> transientChanges_;  // not stored
};
