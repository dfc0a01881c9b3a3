#pragma once

#include <string>
#include <vector>

#include "ulo/UloEvent.h"
#include "ulo/UloIDed.h"

// An override of a design view: one thing that it shows in its own way.
class GZxDesignViewModifier : public UloIDed {
  ULO_PERSISTENT(GZxDesignViewModifier, UloIDed, 0)

 public:
  virtual void OnActivate(bool active) {}  // its view becomes the active one, or ends to be

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
  }
};

// A design view: how a document is shown, that is what is visible and in which colour.
class GZxDesignView : public UloIDed {
  ULO_PERSISTENT(GZxDesignView, UloIDed, 0)

 public:
  GZxDesignView(std::wstring name, bool system) : name_(std::move(name)), system_(system) {}

  static std::wstring MasterName();  // of the view that holds while no other does

  const std::wstring& GetName() const { return name_; }
  void SetName(const std::wstring& name) { name_ = name; }
  bool IsLocked() const { return locked_; }
  bool IsSystem() const { return system_; }  // made by the program, not by the user
  bool IsTransient() const override { return transient_ || UloIDed::IsTransient(); }
  void SetTransient(bool transient) { transient_ = transient; }

  const std::vector<UloRef<GZxDesignViewModifier>>& GetModifiers() const { return modifiers_; }
  void AddModifier(const UloRef<GZxDesignViewModifier>& modifier) { modifiers_.Append(modifier); }
  void RemoveModifier(const UloRef<GZxDesignViewModifier>& modifier) { modifiers_.Remove(modifier); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(name_);
    a(locked_);
    a(system_);
    a(transient_);
    a(modifiers_);
  }

 protected:
  void OnDelete() override;

 private:
  friend class GZxDesignViewManager;
  GZxDesignView() = default;

  UloField<std::wstring> name_;
  UloField<bool> locked_;
  UloField<bool> system_;
  UloField<bool> transient_;
  UloField<std::vector<UloRef<GZxDesignViewModifier>>> modifiers_;
};

// A view shows something else than before: what, its modifier says.
class GZxDesignViewEvent : public UloEvent {
 public:
  GZxDesignViewEvent(const UloRef<GZxDesignView>& view, uint32_t code, const UloRef<GZxDesignViewModifier>& modifier)
      : UloEvent(view, code), modifier_(modifier) {}

  const UloRef<GZxDesignViewModifier>& GetModifier() const { return modifier_; }
  std::unique_ptr<UloEvent> Clone() const override { return std::make_unique<GZxDesignViewEvent>(*this); }

 private:
  UloRef<GZxDesignViewModifier> modifier_;
};
