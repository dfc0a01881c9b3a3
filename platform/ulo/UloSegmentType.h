#pragma once

#include <cstdint>
#include <string>
#include <vector>

class UloIDed;
class UloMetaType;
class UloSegment;
class UloSegmentMigrator;

// The schema of one kind of segment: the migrations that bring an older one up to date, each with the classes and
// revisions that it is for. Rows are kept as they are registered.
class UloSegmentType {
 public:
  struct TypeRow {
    std::string type;
    uint32_t revision;
    bool flag;
  };
  struct MigrationRow {
    uint32_t version;
    std::string author;
    std::string description;
    std::wstring migrator;
    UloSegmentMigrator* object;  // when it was given instead of the name
    uint32_t number;
    std::vector<TypeRow> types;

    UloSegmentMigrator* Migrator() const;  // null when nobody has registered it
  };
  struct LeakingRow {
    const UloMetaType* type;
    uint32_t number;
  };

  UloSegmentType(std::wstring name, uint32_t number);
  UloSegmentType(const UloSegmentType&) = delete;
  UloSegmentType& operator=(const UloSegmentType&) = delete;
  ~UloSegmentType();

  static UloSegmentType* Find(const std::wstring& name);
  // The segment of the object's database that holds its design core; null when there is none.
  static UloSegment* FindRVSegment(const UloIDed* object);

  void AddMigrationInfo(uint32_t version, std::string author, std::string description, std::wstring migrator,
                        uint32_t number = 0);
  void AddMigrationInfo(uint32_t version, std::string author, std::string description, UloSegmentMigrator* migrator,
                        uint32_t number = 0);
  void AddMetaType(std::string type, uint32_t revision, bool flag = false);  // for the migration added last
  void AddLeakingMetaType(const UloMetaType* type, uint32_t number);
  void AddLoadingContextMetaType(std::string type) { loadingContexts_.push_back(std::move(type)); }
  void MarkAsRV() { isRV_ = true; }
  void MarkCompleted() { completed_ = true; }

  const std::wstring& GetName() const { return name_; }
  uint32_t Number() const { return number_; }
  uint32_t HighestVersion() const { return highestVersion_; }
  bool IsRV() const { return isRV_; }
  bool IsCompleted() const { return completed_; }
  const std::vector<MigrationRow>& Migrations() const { return migrations_; }
  const std::vector<LeakingRow>& LeakingMetaTypes() const { return leaking_; }
  const std::vector<std::string>& LoadingContextMetaTypes() const { return loadingContexts_; }

 private:
  std::wstring name_;
  uint32_t number_;
  uint32_t highestVersion_ = 0;
  std::vector<MigrationRow> migrations_;
  std::vector<LeakingRow> leaking_;
  std::vector<std::string> loadingContexts_;
  bool isRV_ = false;
  bool completed_ = false;
};
