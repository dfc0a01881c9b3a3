#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "ulo/UloRef.h"

class UloIDed;
class UloMetaType;
class UloSegment;

// Data for one migration of one segment. It can be filled while other segments load, before its own is read.
class UloSegmentMigrationContext {
 public:
  explicit UloSegmentMigrationContext(UloSegment* segment) : segment_(segment) {}
  virtual ~UloSegmentMigrationContext() = default;
  UloSegment* Segment() const { return segment_; }

 private:
  UloSegment* segment_;
};

// Objects in the order in which they were added; more may come while they are visited.
class UloSegmentMigrationContextUloRef : public UloSegmentMigrationContext {
 public:
  using UloSegmentMigrationContext::UloSegmentMigrationContext;
  void Add(const UloRefBase& object) { objects_.push_back(UloRef<UloIDed>::Trusted(object)); }
  size_t Objects() const { return objects_.size(); }
  UloRef<UloIDed> Object(size_t index) const { return objects_[index]; }

 private:
  std::vector<UloRef<UloIDed>> objects_;
};

// Brings segments of earlier versions up to date. One static object for each, known by its name.
class UloSegmentMigrator {
 public:
  explicit UloSegmentMigrator(std::wstring name);
  UloSegmentMigrator(const UloSegmentMigrator&) = delete;
  UloSegmentMigrator& operator=(const UloSegmentMigrator&) = delete;
  virtual ~UloSegmentMigrator();

  static UloSegmentMigrator* Get(const std::wstring& name);  // null when there is none
  const std::wstring& Name() const { return name_; }

  // Once for each row of the schema that is due, when all segments are there. Objects that nobody has added to the
  // context of a row without classes are all those of the segment.
  virtual void Migrate(UloSegmentMigrationContext* context) {}
  virtual std::unique_ptr<UloSegmentMigrationContext> AllocateContext(UloSegment* segment);

 private:
  std::wstring name_;
};

namespace Ulo {
// The context of the migration that is for this revision of a class; null when the segment does not need it.
UloSegmentMigrationContextUloRef* SegmentMigrationContextUloRef(UloSegment* segment, const UloMetaType* type,
                                                                uint32_t revision);
// The context of a migrator for a segment; with `always` also when the segment is too new for it, as long as its
// migrations have not run.
UloSegmentMigrationContextUloRef* SegmentMigrationContextUloRef(UloSegment* segment, UloSegmentMigrator* migrator,
                                                                bool always = false);
// Leaves an object to a migrator that works on it when the segment is complete; one that is too new for it needs none.
void LeaveToMigrator(const std::wstring& migrator, UloSegment* segment, const UloRefBase& object, bool always = false);
}  // namespace Ulo
