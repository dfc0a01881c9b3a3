/*
 * Describes which segment types a part document has and at which stage of loading each is read.
 * The types come from one table, generated from KVxSegmentRows.def: a head row names a type, and
 * the rows up to the next head belong to it. Schema turns such a group into a segment type, State
 * groups types into a stage, and DocumentStates puts the stages in order. All of them are built on
 * first use and shared afterwards.
 */
#include "Main/Segments/KVxSegmentTypes.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "gz/GZxDocumentStates.h"
#include "gz/GZxPreferences.h"
#include "gz/SVxUtil.h"
#include "others/ow/OWxIFxAttribHost.h"
#include "ulo/UloMetaType.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloSegmentType.h"

namespace {

struct Row {
  enum EKind { E_SegmentType, E_Migration, E_MigrationObject, E_Type, E_Leaking, E_LoadingContext, E_DesignCore };

  EKind kind;
  uint32_t number;  // version of the segment or revision of the class
  std::string_view name;
  // Its use depends on the kind: migrations pass it on as it is, E_Type reads it as a flag that is
  // set when not 0. The macros leave it at 0 unless the row gives more arguments.
  uint32_t extra = 0;
  const char* description = "";
};

// The order of the rows carries meaning, since a row belongs to the nearest head above it. Moving
// one past a head gives it to another type.
constexpr Row rows[] = {
#define SEGMENT_TYPE(name, number) {Row::E_SegmentType, number, #name},
#define MIGRATION(version, name, ...) {Row::E_Migration, version, #name __VA_OPT__(, ) __VA_ARGS__},
#define MIGRATION_OBJECT(version, name, ...) {Row::E_MigrationObject, version, #name __VA_OPT__(, ) __VA_ARGS__},
#define TYPE(name, revision, ...) {Row::E_Type, revision, #name __VA_OPT__(, ) __VA_ARGS__},
#define LEAKING(name, number) {Row::E_Leaking, number, #name},
#define LOADING_CONTEXT(name) {Row::E_LoadingContext, 0, #name},
#define DESIGN_CORE() {Row::E_DesignCore, 0, {}},
#include "Main/Segments/KVxSegmentRows.def"
#undef SEGMENT_TYPE
#undef MIGRATION
#undef MIGRATION_OBJECT
#undef TYPE
#undef LEAKING
#undef LOADING_CONTEXT
#undef DESIGN_CORE
};

void AddMigration(UloSegmentType& type, const Row& row) {
  const std::wstring name(row.name.begin(), row.name.end());
  UloSegmentMigrator* object = row.kind == Row::E_MigrationObject ? UloSegmentMigrator::Get(name) : nullptr;
  // A migrator that is not registered under the name is no error: the name itself is handed over
  // instead, as for a plain E_Migration.
  if (object) {
    type.AddMigrationInfo(row.number, {}, row.description, object, row.extra);
  } else {
    type.AddMigrationInfo(row.number, {}, row.description, name, row.extra);
  }
}

void Add(UloSegmentType& type, const Row& row) {
  switch (row.kind) {
    case Row::E_SegmentType:
      break;
    case Row::E_Migration:
    case Row::E_MigrationObject:
      AddMigration(type, row);
      break;
    case Row::E_Type:
      type.AddMetaType(std::string(row.name), row.number, row.extra != 0);
      break;
    case Row::E_Leaking:
      // A class without a registered meta type is skipped.
      if (const UloMetaType* leaking = UloMetaType::Get(row.name)) type.AddLeakingMetaType(leaking, row.number);
      break;
    case Row::E_LoadingContext:
      type.AddLoadingContextMetaType(std::string(row.name));
      break;
    case Row::E_DesignCore:
      type.MarkAsRV();
      break;
  }
}

// The name must match a head row exactly, because Schema reads the result without asking whether
// it was found.
const Row* Head(std::string_view name) {
  return std::find_if(std::begin(rows), std::end(rows),
                      [&](const Row& row) { return row.kind == Row::E_SegmentType && row.name == name; });
}

// A segment type with the rows that stand below its head.
struct Schema : UloSegmentType {
  explicit Schema(std::string_view name) : Schema(Head(name)) {}
  explicit Schema(const Row* head) : UloSegmentType({head->name.begin(), head->name.end()}, head->number) {
    // With the rows A, a1, a2, B, b1, the type A takes a1 and a2 and stops at B; the last type
    // stops at the end of the table.
    for (const Row* row = head + 1; row != std::end(rows) && row->kind != Row::E_SegmentType; ++row) Add(*this, *row);
    MarkCompleted();
  }
};

struct State : GZxDocumentState {
  State(const wchar_t* name, std::initializer_list<UloSegmentType*> types) : GZxDocumentState(name) {
    for (UloSegmentType* type : types) Add(type);
    MarkCompleted();
  }
};

// Read once: the stages of a document don't change while the program runs.
bool LoadsAllOnView() {
  static const bool all = SVxUtil::GetPreferences()->GetFilePreferences().loadAllOnView;
  return all;
}

}  // namespace

namespace KVx {

// This and the functions below return the same object on each call, so types and states can be
// compared by pointer, as AddExplicitEnvrStates does.
UloSegmentType* AppSegType() {
  static Schema type("KvAppSegmentType");
  return &type;
}
UloSegmentType* LHxSegType() {
  static Schema type("KvLHxSegmentType");
  return &type;
}
UloSegmentType* BrepSegType() {
  static Schema type("KvBrepSegmentType");
  return &type;
}
UloSegmentType* RvSegType() {
  static Schema type("KvRvSegmentType");
  return &type;
}
UloSegmentType* HQxSegType() {
  static Schema type("KvHQxSegmentType");
  return &type;
}
UloSegmentType* ResultSegType() {
  static Schema type("KvResultSegmentType");
  return &type;
}
UloSegmentType* OyDataSegType() {
  static Schema type("OyDataSegmentType");
  return &type;
}
UloSegmentType* OySceneSegType() {
  static Schema type("OySceneSegmentType");
  return &type;
}

GZxDocumentState* InitializedState() {
  static State state(L"Initialized", {AppSegType(), ResultSegType(), LHxSegType(), OWxIFxAttribHost::AttribSegType()});
  return &state;
}
GZxDocumentState* ViewedState() {
  // With loadAllOnView this stage also takes the segments that Activated and FullyLoaded would
  // bring, and DocumentStates then leaves those two out.
  static State state = LoadsAllOnView() ? State(L"Viewed", {HQxSegType(), BrepSegType(), RvSegType()})
                                        : State(L"Viewed", {HQxSegType()});
  return &state;
}
GZxDocumentState* ActivatedState() {
  static State state(L"Activated", {BrepSegType()});
  return &state;
}
GZxDocumentState* FullyLoadedState() {
  static State state(L"FullyLoaded", {RvSegType()});
  return &state;
}

GZxDocumentStates* DocumentStates() {
  static GZxDocumentStates states;
  // The states are filled once; later calls find them completed and return them unchanged.
  if (!states.IsCompleted()) {
    states.AddState(InitializedState());
    states.AddState(ViewedState());
    if (!LoadsAllOnView()) {
      states.AddState(ActivatedState());
      states.AddState(FullyLoadedState());
    }
    states.FlagAsInitialized(InitializedState());
    states.MarkCompleted();
  }
  return &states;
}

void AddExplicitEnvrStates() {
  GZxDocumentStates* states = DocumentStates();
  // Adds the two stages only directly after FullyLoaded. A second call finds ExplicitEnvrData last
  // and does nothing, and neither does a call under loadAllOnView, where Viewed is last.
  if (states->LastState() != FullyLoadedState()) return;
  static State scene(L"ExplicitEnvrScene", {OySceneSegType()});
  static State data(L"ExplicitEnvrData", {OyDataSegType()});
  states->AddState(&scene);
  states->AddState(&data);
}

}  // namespace KVx
