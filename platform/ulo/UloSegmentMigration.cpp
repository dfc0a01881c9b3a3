/*
 * Collects objects of an old segment for migrators and then runs these. Migrators enter themselves
 * by name in a table for the whole process. Each migration row of the segment's type has at most
 * one context, made when objects are left to it or when the row runs. Run takes the rows by
 * version and passes each context to its migrator.
 */
#include "ulo/UloSegmentMigration.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>

#include "hwx/HWxText.h"
#include "hwx/HWxUtil.h"
#include "ulo/Ulo.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloSegmentType.h"

namespace {
std::unordered_map<std::wstring, UloSegmentMigrator*>& Migrators() {
  // Never destroyed, so migrators with static lifetime can still remove themselves at exit, in
  // whatever order they end.
  static auto* migrators = new std::unordered_map<std::wstring, UloSegmentMigrator*>;
  return *migrators;
}

// The context of the first row that fits and can have one.
template <class Fits>
UloSegmentMigrationContextUloRef* ContextOf(UloSegment* segment, bool always, Fits fits) {
  UloSegmentMigration* migration = segment ? segment->Migration() : nullptr;
  if (!migration) return nullptr;
  const auto& rows = segment->GetType()->Migrations();
  for (size_t i = 0; i < rows.size(); ++i) {
    if (!fits(rows[i])) continue;
    // A fitting row without a context is passed over, but a context of another kind ends the
    // search with null.
    if (auto* context = migration->Context(i, always)) return dynamic_cast<UloSegmentMigrationContextUloRef*>(context);
  }
  return nullptr;
}
}  // namespace

UloSegmentMigrator::UloSegmentMigrator(std::wstring name) : name_(std::move(name)) { Migrators()[name_] = this; }

UloSegmentMigrator::~UloSegmentMigrator() {
  auto found = Migrators().find(name_);
  // A later migrator of the same name may have replaced this one; its entry must stay.
  if (found != Migrators().end() && found->second == this) Migrators().erase(found);
}

UloSegmentMigrator* UloSegmentMigrator::Get(const std::wstring& name) {
  auto found = Migrators().find(name);
  return found == Migrators().end() ? nullptr : found->second;
}

std::unique_ptr<UloSegmentMigrationContext> UloSegmentMigrator::AllocateContext(UloSegment* segment) {
  return std::make_unique<UloSegmentMigrationContextUloRef>(segment);
}

UloSegmentMigrationContextUloRef* Ulo::SegmentMigrationContextUloRef(UloSegment* segment, const UloMetaType* type,
                                                                     uint32_t revision) {
  return ContextOf(segment, false, [&](const UloSegmentType::MigrationRow& row) {
    return std::any_of(row.types.begin(), row.types.end(), [&](const UloSegmentType::TypeRow& typeRow) {
      return typeRow.revision == revision && typeRow.type == type->Name();
    });
  });
}

UloSegmentMigrationContextUloRef* Ulo::SegmentMigrationContextUloRef(UloSegment* segment, UloSegmentMigrator* migrator,
                                                                     bool always) {
  if (!migrator) return nullptr;
  return ContextOf(segment, always,
                   [migrator](const UloSegmentType::MigrationRow& row) { return row.Migrator() == migrator; });
}

void Ulo::LeaveToMigrator(const std::wstring& migrator, UloSegment* segment, const UloRefBase& object, bool always) {
  auto* context = SegmentMigrationContextUloRef(segment, UloSegmentMigrator::Get(migrator), always);
  if (context) context->Add(object);
}

UloSegmentMigration::UloSegmentMigration(UloSegment& segment) : segment_(segment) {}
UloSegmentMigration::~UloSegmentMigration() = default;

bool UloSegmentMigration::IsDue(size_t row) const {
  // With stored version 3, a row of version 4 is due and one of version 3 is not. Version 0 never
  // is.
  return segment_.GetType()->Migrations()[row].version > segment_.StoredVersion();
}

UloSegmentMigrationContext* UloSegmentMigration::Context(size_t row, bool always) {
  const UloSegmentType::MigrationRow& wanted = segment_.GetType()->Migrations()[row];
  auto found = contexts_.find(row);
  // An existing context is returned whatever the value of always, so objects from several callers
  // gather in one place.
  if (found != contexts_.end()) return found->second.get();
  UloSegmentMigrator* migrator = wanted.Migrator();
  if (!migrator || !(always || wanted.version == 0 || IsDue(row))) return nullptr;
  return (contexts_[row] = migrator->AllocateContext(&segment_)).get();
}

void UloSegmentMigration::RunRow(size_t row) {
  // A row that is not due still runs when somebody has asked for its context, which is how rows of
  // version 0 get their turn.
  if (!IsDue(row) && !contexts_.contains(row)) return;
  UloSegmentMigrationContext* context = Context(row, true);
  if (!context) return;  // nobody knows the migrator
  const UloSegmentType::MigrationRow& due = segment_.GetType()->Migrations()[row];
  auto* objects = dynamic_cast<UloSegmentMigrationContextUloRef*>(context);
  if (objects && objects->Objects() == 0) {
    if (!IsDue(row)) return;  // somebody has only asked for it
    // A due row that names no types means every object. One that names types is run even with an
    // empty context.
    if (due.types.empty()) segment_.ForEach([objects](UloIDed& object) { objects->Add(UloRefBase(&object)); });
  }
  try {
    due.Migrator()->Migrate(context);
  } catch (const std::exception& e) {  // the others still have their turn
    HWx::DiagnosticBox(HWxText::FromUtf8(e.what()));
  }
}

void UloSegmentMigration::Run() {
  const auto& rows = segment_.GetType()->Migrations();
  std::vector<size_t> order(rows.size());
  std::iota(order.begin(), order.end(), size_t{0});
  std::stable_sort(order.begin(), order.end(), [&rows](size_t a, size_t b) {
    // The subtraction wraps 0 to the highest value: versions 2, 0, 1 run as 1, 2, 0. Rows of equal
    // version keep the order of the table.
    return rows[a].version - 1 < rows[b].version - 1;  // version 0 comes last
  });
  for (size_t row : order) RunRow(row);
}
