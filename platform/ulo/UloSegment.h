#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "hwx/HWxGUID.h"
#include "hwx/HWxResult.h"
#include "ulo/UloField.h"
#include "ulo/UloHeap.h"
#include "ulo/UloRef.h"
#include "ulo/UloSlotTable.h"

class UloDatabase;
class UloIDed;
class UloInitializer;
class UloSegmentMigration;
class UloSegmentType;
class UloTerminator;

// A named heap of persistent objects with roots. The segment is known before its contents are read; they are read
// when the first of its objects is needed.
class UloSegment : public std::enable_shared_from_this<UloSegment> {
 public:
  static constexpr uint16_t kNoRoot = 0xFFFF;

  UloSegment(UloDatabase* database, std::wstring name, UloSegmentType* type);
  UloSegment(const UloSegment&) = delete;
  UloSegment& operator=(const UloSegment&) = delete;
  ~UloSegment();

  const std::wstring& GetName() const { return name_; }
  UloDatabase* Database() const { return database_; }
  UloSegmentType* GetType() const { return type_; }
  const std::wstring& TypeName() const { return typeName_; }
  uint32_t StoredVersion() const { return storedVersion_; }
  bool IsOutdated() const;                                             // known before it is read
  UloSegmentMigration* Migration() const { return migration_.get(); }  // null when nothing is left to be done
  bool IsTransient() const { return !database_; }

  // Whether the segment was read from its file; that happens when something of it is first needed.
  bool IsLoaded() const { return loaded_; }
  // Fails when the contents can't be read at all; single objects that can't be read are told by LoadResult.
  HWxResult Load();
  const HWxResult& LoadResult() const { return loadResult_; }

  UloRef<UloIDed> GetRoot(uint16_t index);
  void SetRoot(uint16_t index, const UloRefBase& object);
  // The index that belongs to a key; kNoRoot for an unknown one, unless it is to be declared.
  uint16_t RootIndex(const HWxGUID& key, bool declare);

  UloRefBase Find(uint32_t id);
  // Every object that is there, in order of id. Objects made or deleted on the way are safe.
  void ForEach(const std::function<void(UloIDed&)>& visit);
  std::vector<UloRef<UloIDed>> Objects();
  size_t CountObjects() const { return alive_; }

  bool IsChanged() const { return changed_; }
  void SetChanged(bool changed) { changed_ = changed; }
  bool IsTracked() const { return tracked_; }
  void SetTracked(bool tracked) { tracked_ = tracked; }
  bool IsRemoved() const { return removed_; }

  // Destroys the contents in memory.
  void Clear();
  // Everything in it is gone, but its memory stays as long as records of transactions lead there.
  void Close(int reason);
  bool IsClosed() const { return closed_; }

  // For Ulo::New and Ulo::Delete
  // The class is known to references from the start, inside the constructor too. A constructor may make other objects
  // before its own one begins.
  void* Allocate(size_t size, const UloMetaType* type);
  UloIDed* Construct(const UloMetaType* type);  // empty, and not there before Created was called
  void Created(UloIDed* object);
  void Unmade(void* memory, size_t size);  // its constructor has thrown
  void Delete(UloIDed* object);
  void Destroy(UloIDed* object);  // for good
  void* AllocatePlain(size_t size);
  void OwnPlain(void* object, void (*destroy)(void*));
  static void DeletePlain(void* object);
  // A reference that knows whether an object that is not persistent is still there.
  static UloRefBase WatchPlain(const void* object);

 private:
  friend class UloDatabase;
  friend class UloIDed;
  friend class UloInitializer;
  friend class UloLoader;
  friend class UloTerminator;
  friend struct UloLifeStep;
  friend UloJournal* UloChanging(const void* address);

  struct Roots {
    UloField<std::map<uint16_t, UloRef<UloIDed>>> objects;
    UloField<std::map<HWxGUID, uint16_t>> keys;
  };
  class LoadScope;
  struct Plain;  // stands in front of an object that is not persistent

  void Terminate(int reason);
  UloSlot* Attach(UloIDed* object);
  UloSlot* Place(uint32_t id);  // the slot of an id, made when it is missing
  void Release(UloSlot* slot);
  void Free(UloIDed* object);  // the object, not its slot
  uint32_t FreeId();
  void Unload();                     // back to what it was before it was read
  void Unreadable(UloIDed* object);  // references to it are bogus from now on

  UloDatabase* database_;
  std::wstring name_;
  UloSegmentType* type_;
  std::wstring typeName_;
  uint32_t storedVersion_ = 0;
  std::unique_ptr<UloSegmentMigration> migration_;
  std::vector<UloInitializer*> initializers_;
  std::vector<UloTerminator*> terminators_;
  const uint64_t firstKey_;
  uint64_t nextKey_;
  UloHeap heap_;
  Roots* roots_;
  UloSlotTable slots_;
  Plain* lastPlain_ = nullptr;
  uint32_t nextId_ = 0;
  uint32_t loadingId_ = 0;
  size_t alive_ = 0;
  std::vector<const UloMetaType*> making_;
  HWxResult loadResult_;
  bool loading_ = false;
  bool loaded_ = true;
  bool changed_ = true;
  bool tracked_ = false;
  bool removed_ = false;
  bool closed_ = false;
};
