#pragma once

#include <cstddef>
#include <map>
#include <memory>

class UloSegment;
class UloSegmentMigrationContext;

// The migrations that a segment from a file still needs until it is up to date.
class UloSegmentMigration {
 public:
  explicit UloSegmentMigration(UloSegment& segment);
  ~UloSegmentMigration();

  bool isTold = false;  // the document knows that the segment was read

  // The context of a row of the schema. One that is not due has it only when somebody asks for it `always`.
  UloSegmentMigrationContext* Context(size_t row, bool always);
  bool IsAwaited() const { return !contexts_.empty(); }  // by objects of other segments
  void Run();

 private:
  bool IsDue(size_t row) const;
  void RunRow(size_t row);

  UloSegment& segment_;
  std::map<size_t, std::unique_ptr<UloSegmentMigrationContext>> contexts_;
};
