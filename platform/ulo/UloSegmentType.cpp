/*
 * Keeps a process-wide registry of segment types by name and fills the migration schema of each. A
 * type enters itself on construction and leaves on destruction; lookups in between give a plain
 * pointer. A migration row has to be added before the classes it concerns, since these go to the
 * newest row.
 */
#include "ulo/UloSegmentType.h"

#include <algorithm>
#include <unordered_map>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegmentMigrator.h"

namespace {
std::unordered_map<std::wstring, UloSegmentType*>& Types() {
  // Never destroyed, so types held in static objects can still take themselves out during exit.
  static auto* types = new std::unordered_map<std::wstring, UloSegmentType*>;
  return *types;
}
}  // namespace

// Resolved at each call, so a row may name a migrator that is registered only later.
UloSegmentMigrator* UloSegmentType::MigrationRow::Migrator() const {
  return object ? object : UloSegmentMigrator::Get(migrator);
}

UloSegmentType::UloSegmentType(std::wstring name, uint32_t number) : name_(std::move(name)), number_(number) {
  Types()[name_] = this;
}

UloSegmentType::~UloSegmentType() {
  // A later type of the same name takes over the entry, which then has to stay.
  auto found = Types().find(name_);
  if (found != Types().end() && found->second == this) Types().erase(found);
}

UloSegmentType* UloSegmentType::Find(const std::wstring& name) {
  auto found = Types().find(name);
  return found == Types().end() ? nullptr : found->second;
}

UloSegment* UloSegmentType::FindRVSegment(const UloIDed* object) {
  UloDatabase* database = Ulo::DatabaseOf(object);
  if (!database) return nullptr;
  for (UloSegment* segment : database->Segments()) {
    if (segment->GetType() && segment->GetType()->IsRV()) return segment;
  }
  return nullptr;
}

void UloSegmentType::AddMigrationInfo(uint32_t version, std::string author, std::string description,
                                      std::wstring migrator, uint32_t number) {
  migrations_.push_back({version, std::move(author), std::move(description), std::move(migrator), nullptr, number, {}});
  // Rows may come in any order: versions 3, 7 and 5 give 7.
  highestVersion_ = std::max(highestVersion_, version);
}

void UloSegmentType::AddMigrationInfo(uint32_t version, std::string author, std::string description,
                                      UloSegmentMigrator* migrator, uint32_t number) {
  AddMigrationInfo(version, std::move(author), std::move(description), migrator ? migrator->Name() : L"", number);
  migrations_.back().object = migrator;
}

void UloSegmentType::AddMetaType(std::string type, uint32_t revision, bool flag) {
  migrations_.back().types.push_back({std::move(type), revision, flag});
}

void UloSegmentType::AddLeakingMetaType(const UloMetaType* type, uint32_t number) {
  leaking_.push_back({type, number});
}
