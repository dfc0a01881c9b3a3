// The object store beside the document framework of the modeling kernel, with the same work for both: many objects with
// a number, a real and a name are made in one transaction, changed, the change taken back, saved and opened.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <BinDrivers.hxx>
#include <TDataStd_Integer.hxx>
#include <TDataStd_Name.hxx>
#include <TDataStd_Real.hxx>
#include <TDocStd_Application.hxx>
#include <TDocStd_Document.hxx>
#include <chrono>
#include <filesystem>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloStream.h"
#include "ulo/UloTransaction.h"

namespace {
constexpr int kObjects = 100000;

class BenchThing : public UloIDed {
  ULO_PERSISTENT(BenchThing, UloIDed, 0)
 public:
  BenchThing() = default;
  BenchThing(int number, double real, std::wstring name) : number(number), real(real), name(std::move(name)) {}

  // The base goes first, then the fields in a fixed order, whatever the archive does with them.
  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(number);
    a(real);
    a(name);
  }

  UloField<int> number;
  UloField<double> real;
  UloField<std::wstring> name;
};

// The process id comes first, so that two runs at the same time don't write to one file: process
// 123 gets 123ours.
std::string FileName(const char* name) {
  return (std::filesystem::temp_directory_path() / (std::to_string(getpid()) + name)).string();
}

class Ours {
 public:
  Ours() : database_(std::make_unique<UloDatabase>()) {
    segment_ = database_->CreateSegment(L"things", nullptr);
    database_->StartTransacting();
  }
  void Make() {
    UloTransaction transaction(L"make");
    things_.reserve(kObjects);
    for (int i = 0; i < kObjects; ++i) {
      things_.emplace_back(Ulo::New<BenchThing>(segment_, i, i * 0.5, L"Extrusion" + std::to_wstring(i)));
    }
    transaction.Commit();
  }
  void Change() {
    // The transaction is kept in a member and left open, for Abort to take back. When no Abort
    // follows, it goes with the store, after the clock was read.
    transaction_ = std::make_unique<UloTransaction>(L"change");
    for (const UloRef<BenchThing>& thing : things_) {
      thing->number = thing->number + 1;
      thing->real = thing->real + 1;
    }
  }
  void Abort() { transaction_->Abort(); }
  void Save() { Check(database_->Save(file_).IsOk()); }
  void Open() {
    opened_ = std::make_unique<UloDatabase>();
    // Loads the segment and counts its objects, so that the time covers more than opening the
    // file. Save must have run before.
    Check(opened_->Open(file_).IsOk() && opened_->LoadSegment(L"things")->CountObjects() == kObjects);
  }
  // Also runs when nothing was saved; a file that isn't there is no error for remove.
  ~Ours() { std::filesystem::remove(file_); }

 private:
  static void Check(bool done) {
    if (!done) std::abort();
  }

  std::wstring file_ = std::filesystem::path(FileName("ours")).wstring();
  // Members are destroyed in reverse order: first the transaction, then the references, and the
  // databases only after them.
  std::unique_ptr<UloDatabase> database_, opened_;
  UloSegment* segment_;
  std::vector<UloRef<BenchThing>> things_;
  std::unique_ptr<UloTransaction> transaction_;
};

class Peer {
 public:
  Peer() : application_(new TDocStd_Application) {
    BinDrivers::DefineFormat(application_);
    application_->NewDocument("BinOcaf", document_);
    // The framework keeps no undo while the limit is 0, its default, and AbortCommand would then
    // have nothing to take back.
    document_->SetUndoLimit(10);
  }
  void Make() {
    document_->NewCommand();
    things_.reserve(kObjects);
    for (int i = 0; i < kObjects; ++i) {
      // FindChild makes the label when there is none yet. The tag 0 is that of the root, so
      // children are counted from 1.
      TDF_Label label = document_->Main().FindChild(i + 1);
      Thing thing{TDataStd_Integer::Set(label, i), TDataStd_Real::Set(label, i * 0.5)};
      TDataStd_Name::Set(label, TCollection_ExtendedString("Extrusion") + TCollection_ExtendedString(i));
      things_.push_back(thing);
    }
    document_->CommitCommand();
  }
  void Change() {
    document_->NewCommand();
    for (const Thing& thing : things_) {
      thing.number->Set(thing.number->Get() + 1);
      thing.real->Set(thing.real->Get() + 1);
    }
  }
  void Abort() { document_->AbortCommand(); }
  void Save() { Check(application_->SaveAs(document_, file_.c_str()) == PCDM_SS_OK); }
  void Open() {
    Handle(TDocStd_Application) other = new TDocStd_Application;
    BinDrivers::DefineFormat(other);
    Check(other->Open(file_.c_str(), opened_) == PCDM_RS_OK && opened_->Main().NbChildren() == kObjects);
  }
  ~Peer() { std::filesystem::remove(file_); }

 private:
  // Handles to the attributes, kept so that Change needn't look them up by label, just as Ours
  // keeps its references.
  struct Thing {
    Handle(TDataStd_Integer) number;
    Handle(TDataStd_Real) real;
  };
  static void Check(bool done) {
    if (!done) std::abort();
  }

  std::string file_ = FileName("peer.cbf");
  Handle(TDocStd_Application) application_;
  Handle(TDocStd_Document) document_, opened_;
  std::vector<Thing> things_;
};

// Times the last of the steps; those before it only prepare.
template <class Store>
void Last(benchmark::State& state, std::vector<void (Store::*)()> steps) {
  // Each round makes a new store, so that no step finds what an earlier round left. Making,
  // preparing and destroying it stay outside of the two clock readings. The time set here counts
  // because Register asks for manual time.
  for (auto _ : state) {
    Store store;
    for (size_t i = 0; i + 1 < steps.size(); ++i) (store.*steps[i])();
    const auto start = std::chrono::steady_clock::now();
    (store.*steps.back())();
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
}

template <class Store>
void Register(const std::string& who) {
  auto add = [&who](const char* step, std::vector<void (Store::*)()> steps) {
    benchmark::RegisterBenchmark(("Store/" + (step + ("/" + who))).c_str(), Last<Store>, steps)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond)
        ->Iterations(7);
  };
  // Each list ends with the step that is timed and has before it what that step needs: abort needs
  // a change that is still open, and open needs a saved file.
  add("make", {&Store::Make});
  add("change", {&Store::Make, &Store::Change});
  add("abort", {&Store::Make, &Store::Change, &Store::Abort});
  add("save", {&Store::Make, &Store::Save});
  add("open", {&Store::Make, &Store::Save, &Store::Open});
}

// Initializing this constant registers the benchmarks before main runs; the comma operator joins
// both calls into one expression.
const bool registered = (Register<Ours>("ours"), Register<Peer>("peer"), true);
}  // namespace

ULO_REGISTER(BenchThing)
