#pragma once

#include <cstdint>

#include "hwx/HWxResult.h"
#include "ulo/IDumpObj.h"
#include "ulo/UloField.h"
#include "ulo/UloMetaType.h"
#include "ulo/UloRef.h"
#include "ulo/UloSlot.h"

class UloCloneCommander;

// A persistent object. It lives in a segment, is made by Ulo::New, found by UloRef and described by its Fields list.
class UloIDed : public IDumpObj {
 public:
  static constexpr uint32_t kGone = 0x40000;  // the store's bit of the flag word

  static const UloMetaType* Meta();
  virtual const UloMetaType* GetMeta() const = 0;
  virtual bool OkToDelete() const { return true; }

  UloIDed(const UloIDed&) = delete;
  UloIDed& operator=(const UloIDed&) = delete;
  void* operator new(size_t) = delete;

  uint32_t GetObjectId() const { return slot_->id; }
  UloSlot* Slot() const { return slot_; }
  UloSegment* Segment() const { return slot_->segment; }
  bool IsGone() const { return slot_->state != UloSlot::State::Alive; }
  // An object that is not saved: by its segment, or because its class says so.
  virtual bool IsTransient() const;

  uint32_t FlagWord() const { return IsGone() ? flags_ | kGone : flags_.Get(); }
  void SetFlagWord(uint32_t word) { flags_ = word & ~kGone; }

  std::wstring Dump_Name() const override;
  void Dump_Attributes(std::vector<std::pair<std::wstring, std::wstring>>& attributes) const override;  // the fields

  template <class Archive>
  void Fields(Archive& a) {
    a(flags_);
  }

 protected:
  UloIDed();

  // Called when the object is deleted, for its effects on others; the derived class first. The destructor only frees
  // memory.
  virtual void OnDelete() {}
  // The object came (made, loaded, revived) or went (deleted, its creation undone): for indexes beside the store.
  virtual void Appeared() {}
  virtual void Vanished() {}
  // Cloning: adds what belongs to this object and is copied with it.
  virtual void CloneParts(UloCloneCommander& commander) {}
  // Called on a copy when its fields and those of the other copies are there, for what is left to do.
  virtual HWxResult PostClone(const UloIDed& source, UloCloneCommander& commander);
  // Called after loading, when all objects of the segment are there. `stored` is the revision it was read from.
  virtual HWxResult PostRestore(uint16_t stored);
  // Calls PostRestore of a base class, with the revision that this part was read from:
  // HWX_TRY(PostRestoreBase<Base>());
  template <class Base>
  HWxResult PostRestoreBase() {
    return UloAccess::PostRestore(static_cast<Base*>(this), StoredRevision(Base::Meta()));
  }
  static uint16_t StoredRevision(const UloMetaType* base);

 private:
  friend struct UloAccess;
  using UloParent = void;
  friend class UloCloneCommander;
  friend class UloJournal;
  friend class UloSegment;
  friend class UloTransaction;
  friend class UloLoader;

  UloSlot* slot_;
  UloField<uint32_t> flags_;
};
