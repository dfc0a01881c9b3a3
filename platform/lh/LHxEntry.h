#pragma once

#include <string>
#include <vector>

#include "afx/CString.h"
#include "afx/SmartPtr.h"
#include "afx/System.h"
#include "hwx/HWxSelection.h"
#include "hwx/HWxStringResource.h"
#include "ulo/UloIDed.h"
#include "ulo/UloObjectObserver.h"

class LHxAbsPath;
class LHxArrangement;
class LHxContext;
class LHxEntry;
class LHxVisitor;
class UFRxInstance;

namespace LHx {
enum _LHxIconContext : uint32_t { E_Normal = 0, E_Dimmed = 1, E_Off = 3 };
inline constexpr uint32_t kNoIcon = 0xFFFFFFFF;
}  // namespace LHx

// A child was put below the source, or has left it.
class LHxChildEvent : public UloEvent {
 public:
  const UloRef<LHxEntry>& GetChild() const { return child_; }
  bool Equal(const UloEvent& other) const override;

 protected:
  LHxChildEvent(const UloRef<LHxEntry>& parent, uint32_t code, const UloRef<LHxEntry>& child)
      : UloEvent(parent, code), child_(child) {}

 private:
  UloRef<LHxEntry> child_;
};
template <uint32_t code>
class LHxChildEventOf final : public LHxChildEvent {
 public:
  static constexpr uint32_t kCode = code;
  LHxChildEventOf(const UloRef<LHxEntry>& parent, const UloRef<LHxEntry>& child) : LHxChildEvent(parent, code, child) {}
  std::unique_ptr<UloEvent> Clone() const override { return std::make_unique<LHxChildEventOf>(*this); }
};
using LHxAddChildEvent = LHxChildEventOf<1>;
using LHxRemoveChildEvent = LHxChildEventOf<4>;

// An entry of the browser: shows its subject, a data-model object or another entry, and may stand under several
// parents. What a row shows is answered in a context.
class LHxEntry : public UloIDed, public UloObjectObserver {
  ULO_PERSISTENT(LHxEntry, UloIDed, 0)

 public:
  using Entries = std::vector<UloRef<LHxEntry>>;

  const UloRef<UloIDed>& Subject() const { return subject_; }
  void SetSubject(const UloRef<UloIDed>& subject);  // an observation of the subject moves along
  const Entries& Parents() const { return parents_; }

  // Adds a child in front of the anchor or, without the flag, behind it; at the end when the anchor is no child. A
  // child stands once, and never below itself.
  void AddChild(const UloRef<LHxEntry>& child, const UloRef<LHxEntry>& anchor = {}, bool before = true);
  void RemoveChild(const UloRef<LHxEntry>& child);  // deletes nothing
  bool AlreadyChild(const UloRef<LHxEntry>& child) const;
  // Brings a child between two others, one of which may be null. No event: it stays below this entry.
  void MoveChild(const UloRef<LHxEntry>& child, const UloRef<LHxEntry>& previous, const UloRef<LHxEntry>& next);
  // A child leaves, or is deleted.
  virtual void GoodbyeChild(const LHxEntry* child) {}

  // Events of the subject and, independent of it, of an entry, which may be this one
  void StartObservingSubject();
  void StopObservingSubject();
  bool ObservesSubject() const { return observesSubject_; }
  void StartObservingEntry(const UloRef<LHxEntry>& entry);
  void StopObservingEntry();
  const UloRef<LHxEntry>& ObservedEntry() const { return observed_; }

  // Asks for the row to be drawn again. Not part of the document.
  void SetModified() { modified_ = true; }
  void SetDescendentsModified();
  bool IsModified() const { return modified_; }
  void ClearModified() { modified_ = false; }

  // Leaves its parents and announces the end now, and deletes when the running event is delivered.
  void DeleteViaNotification();

  std::vector<LHxAbsPath> BuildPaths() const;           // every chain from a root to this entry
  std::vector<LHxAbsPath> BuildPathsDownwards() const;  // every chain from this entry to one without children

  static std::wstring MakeFromPrefix(const std::wstring& prefix, int number, const std::wstring& suffix);

  virtual uint32_t FontStyle(const LHxContext&) const { return 0; }
  virtual COLORREF ForegroundColor(const LHxContext&) const { return 0xF000; }
  virtual COLORREF BackgroundColor(const LHxContext&) const { return GetSysColor(COLOR_WINDOW); }
  virtual uint32_t StateIcon(const LHxContext&) const { return LHx::kNoIcon; }
  virtual uint32_t SecondStateIcon(const LHxContext&) const { return LHx::kNoIcon; }
  virtual uint32_t Icon(const LHxContext&) const { return LHx::kNoIcon; }
  virtual uint32_t OverlayIcon(const LHxContext&) const { return LHx::kNoIcon; }
  virtual std::wstring Text(const LHxContext&) const { return {}; }
  virtual std::wstring IconTooltip(const LHxContext&) const { return {}; }
  virtual std::wstring StateIconTooltip(const LHxContext&) const { return {}; }
  virtual std::wstring SecondStateIconTooltip(const LHxContext&) const { return {}; }
  virtual bool ShouldDisplay(const LHxContext&) const { return true; }
  virtual bool CanExpand(const LHxContext&) const { return !children_.empty(); }
  virtual const Entries& Children(const LHxContext&) const { return children_; }
  virtual bool CanRename(const LHxContext&) const { return true; }
  virtual std::wstring EditableText(const LHxContext& context) const { return Text(context); }
  virtual HWxStringResource GetFilter() const { return {}; }
  virtual HWxResult Activate(const LHxContext&) { return {}; }
  virtual void CreateModifiers(const LHxContext&) const {}
  virtual SmartPtr<HWxSelection> BuildSelection(const LHxContext&) const { return {}; }
  bool OnEvent(const UloEvent* event) override { return false; }
  // The events that the entry wants to hear of what it observes.
  virtual void GetEventSet(UloEventSet& set, UloNotifier::ETiming& timing) const;
  virtual uint32_t OpenIcon(const LHxContext& context) const { return Icon(context); }
  // The inverse of MakeFromPrefix
  virtual bool MatchesPrefix(const std::wstring& text, const std::wstring& prefix, short* number,
                             std::wstring* rest) const;
  virtual UFRxInstance* GetUFRxInstance() const { return nullptr; }
  virtual LHx::_LHxIconContext GetIconContext(const LHxContext&) const { return LHx::E_Normal; }
  virtual std::wstring GetHowToHelp() const { return {}; }
  virtual void DebugAccept(LHxVisitor* visitor, CStringArray& lines, const LHxContext& context);
  virtual bool GetVisibility(const LHxContext&, bool = false) const { return true; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(subject_);
    a(arrangement_);
    a(parents_);
    a(children_);
    a(observed_);
    a(observesSubject_);
  }

 protected:
  LHxEntry() = default;
  // At the top of an arrangement, as its root when it has none.
  LHxEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<UloIDed>& subject);
  // Placed as by AddChild. The parent's observers hear of it when the object is complete.
  LHxEntry(const UloRef<LHxEntry>& parent, const UloRef<UloIDed>& subject, const UloRef<LHxEntry>& anchor, bool before);

  // Classes that own their children delete them here, before they call the base.
  void OnDelete() override;
  void Appeared() override;

 private:
  friend class LHxArrangement;

  bool StandsBelow(const LHxEntry& other) const;  // or is it
  bool Link(const UloRef<LHxEntry>& child, const UloRef<LHxEntry>& anchor, bool before);
  bool Unlink(const UloRef<LHxEntry>& child);
  size_t PlaceOf(const UloRef<LHxEntry>& child) const;  // the number of children when it is none
  void Observe(const UloRefBase& source);
  void Ignore(const UloRefBase& source);

  UloField<UloRef<UloIDed>> subject_;
  UloField<UloRef<LHxArrangement>> arrangement_;  // of an entry at the top
  UloField<Entries> parents_;
  UloField<Entries> children_;
  UloField<UloRef<LHxEntry>> observed_;
  UloField<bool> observesSubject_;
  bool complete_ = false;
  bool newChild_ = false;
  bool modified_ = false;
  mutable size_t place_ = 0;  // among the children of a parent, when it was last looked for
};
