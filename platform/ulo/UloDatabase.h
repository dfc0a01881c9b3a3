#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "hwx/HWxGUID.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class UloDatabaseInterfaces;
class UloFile;
class UloSegment;
class UloSegmentType;
class UloUndoStep;

// The address under which an object is found again; a null GUID means the database that holds the reference.
struct UloAddress {
  HWxGUID database;
  std::wstring segment;
  uint32_t id = 0;
};

// The store of a document: named segments, their file, and the changes that can be undone.
class UloDatabase {
 public:
  UloDatabase();
  UloDatabase(const UloDatabase&) = delete;
  UloDatabase& operator=(const UloDatabase&) = delete;
  ~UloDatabase();

  const HWxGUID& GetGuid() const { return guid_; }
  void SetGuid(const HWxGUID& guid);
  static UloDatabase* Find(const HWxGUID& guid);        // among the open ones
  static HWxGUID GuidOfFile(const std::wstring& path);  // null when there is no database
  const std::wstring& Title() const { return title_; }
  void SetName(std::wstring title) { title_ = std::move(title); }
  const std::wstring& Path() const { return path_; }
  HWxPathLocation PathLocation() const { return HWxPathLocation(HWxPath(path_)); }

  // Segments, in the order in which they were made
  UloSegment* CreateSegment(std::wstring name, UloSegmentType* type);  // null when there is one of that name
  UloSegment* FindSegment(const std::wstring& name) const;             // loads nothing
  UloSegment* LoadSegment(const std::wstring& name);
  std::vector<UloSegment*> Segments() const;
  void Clear(UloSegment* segment);
  // Holds the interface objects and what else belongs to the open database only; never saved.
  UloSegment* OwnSegment() const { return own_.get(); }
  UloDatabaseInterfaces* Interfaces() const { return interfaces_.get(); }

  // Values stored beside the segments
  const std::map<std::wstring, std::vector<std::byte>>& Values() const { return values_; }
  void SetValue(const std::wstring& name, std::vector<std::byte> value) { values_[name] = std::move(value); }

  HWxResult Open(const std::wstring& path);
  // Takes over the contents of a template file; identity and place stay this database's.
  HWxResult OpenAsTemplate(const std::wstring& path);
  // Unread and unchanged segments are not written again. With `stay` the database keeps its own file.
  HWxResult Save(const std::wstring& path, bool stay = false);

  // Segments read from a file may need migrations, which look for other objects of the document and its interfaces, so
  // they are held back until it has them. Then `told` hears of every segment that was read, now and later, before its
  // migrations run; the segments take their turn in the order of their types.
  void RunMigrations(std::vector<UloSegmentType*> order = {}, std::function<void(UloSegment*)> told = {});

  // Changes can be undone from here on.
  void StartTransacting();
  bool IsTransacting() const { return transacting_; }
  uint64_t LastUndoStep() const;  // later steps have higher numbers; 0 without any
  static uint64_t NextUndoStep();
  std::vector<UloDatabase*> DatabasesOfLastStep() const;
  std::vector<std::wstring> UndoNames() const;
  std::vector<std::wstring> RedoNames() const;

  static UloAddress AddressOf(const UloRefBase& ref);
  UloRefBase Resolve(const UloAddress& address, const UloMetaType* type);

 private:
  friend class UloSegment;
  friend class UloTransaction;

  HWxResult ReadSegment(UloSegment& segment, HWxResult& partial);
  HWxResult Take(const std::wstring& path);
  void BringUpToDate();
  UloSegment* NextToMigrate(bool tell) const;
  using UndoSteps = std::vector<std::shared_ptr<UloUndoStep>>;
  // Drops a step of undo or redo, and with it the steps that can't be played back without it.
  static void Forget(std::shared_ptr<UloUndoStep> step);
  void ForgetOldest();  // as long as the steps are too large
  void CloseSegments();
  void LeaveHistory();  // other databases keep the steps that they share

  HWxGUID guid_;
  std::wstring title_;
  std::wstring path_;
  std::unique_ptr<UloFile> file_;
  std::map<std::wstring, std::vector<std::byte>> values_;
  std::unique_ptr<UloDatabaseInterfaces> interfaces_;
  std::shared_ptr<UloSegment> own_;
  std::vector<std::shared_ptr<UloSegment>> segments_;
  UndoSteps undo_, redo_;  // the next one is the last of the list
  std::vector<UloSegmentType*> migrationOrder_;
  std::function<void(UloSegment*)> told_;
  bool holdsMigrations_ = false;
  bool transacting_ = false;
};
