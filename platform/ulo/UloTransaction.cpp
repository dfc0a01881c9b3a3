#include "ulo/UloTransaction.h"

#include <algorithm>

#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloUndoStep.h"

namespace {
std::vector<UloTxnObserver*>& Observers() {
  static auto* observers = new std::vector<UloTxnObserver*>;
  return *observers;
}

std::vector<UloRefBase>& AnnouncedObjects() {
  static auto* announced = new std::vector<UloRefBase>;
  return *announced;
}

template <class... Told, class... Args>
void Tell(HWxResult (UloTxnObserver::*notification)(Told...), Args&&... args) {
  std::vector<UloTxnObserver*> observers = Observers();
  for (UloTxnObserver* observer : observers) {
    HWxResult ignored = (observer->*notification)(args...);
    (void)ignored;
  }
}

std::vector<UloDatabase*> DatabasesOf(const UloJournal& journal) {
  std::vector<UloDatabase*> databases;
  for (UloSegment* segment : journal.Segments()) {
    UloDatabase* database = segment->Database();
    if (database && std::find(databases.begin(), databases.end(), database) == databases.end()) {
      databases.push_back(database);
    }
  }
  return databases;
}
}  // namespace

UloTxnObserver::UloTxnObserver() { Observers().push_back(this); }
UloTxnObserver::~UloTxnObserver() { std::erase(Observers(), this); }
HWxResult UloTxnObserver::PreCommit(UloTransaction&) { return {}; }
HWxResult UloTxnObserver::PostCommit(const std::vector<UloDatabase*>&) { return {}; }
HWxResult UloTxnObserver::PreAbort(UloTransaction&) { return {}; }
HWxResult UloTxnObserver::PostAbort(const std::vector<UloDatabase*>&) { return {}; }
HWxResult UloTxnObserver::PreUndo(UloDatabase*) { return {}; }
HWxResult UloTxnObserver::PostUndo(UloDatabase*) { return {}; }
HWxResult UloTxnObserver::PreRedo(UloDatabase*) { return {}; }
HWxResult UloTxnObserver::PostRedo(UloDatabase*) { return {}; }

UloTransaction::UloTransaction(std::wstring name) : name_(std::move(name)), journal_(std::make_unique<UloJournal>()) {
  running_ = this;
  UloJournal::running_ = journal_.get();
}

UloTransaction::~UloTransaction() {
  if (running_ == this) Abort();
}

std::vector<UloDatabase*> UloTransaction::Databases() const { return DatabasesOf(*journal_); }

void UloTransaction::End() {
  running_ = nullptr;
  UloJournal::running_ = nullptr;
  for (const UloRefBase& object : AnnouncedObjects()) {
    if (UloSlot* slot = object.Slot()) slot->announced = slot->deleting = false;
  }
  AnnouncedObjects().clear();
}

void UloTransaction::Announced(const UloRefBase& object) { AnnouncedObjects().push_back(object); }

void UloTransaction::Commit(const std::vector<UloDatabase*>& also) {
  Tell(&UloTxnObserver::PreCommit, *this);
  End();
  std::vector<UloDatabase*> databases = Databases();
  if (journal_->Count() && !databases.empty()) {
    for (UloDatabase* database : also) {
      if (std::find(databases.begin(), databases.end(), database) == databases.end()) databases.push_back(database);
    }
    auto step = std::make_shared<UloUndoStep>(name_, std::move(journal_), databases);
    for (UloDatabase* database : databases) {
      while (!database->redo_.empty()) database->Forget(database->redo_.back());
      database->undo_.push_back(step);
      database->ForgetOldest();
    }
  }
  Tell(&UloTxnObserver::PostCommit, databases);
}

void UloTransaction::CommitToLastStep() {
  Tell(&UloTxnObserver::PreCommit, *this);
  End();
  const std::vector<UloDatabase*> databases = Databases();
  std::shared_ptr<UloUndoStep> last;
  bool isShared = true;
  for (UloDatabase* database : databases) {
    while (!database->redo_.empty()) database->Forget(database->redo_.back());
    if (database->undo_.empty()) continue;
    isShared = isShared && (!last || last == database->undo_.back());
    last = database->undo_.back();
  }
  if (last && isShared) {
    last->journal->Append(*journal_);
    for (UloDatabase* database : databases) {
      if (!database->undo_.empty()) continue;
      database->undo_.push_back(last);
      last->databases.push_back(database);
    }
  } else if (last) {
    // The changes would have to join several steps; then nothing before them can be undone.
    for (UloDatabase* database : databases) {
      while (!database->undo_.empty()) database->Forget(database->undo_.back());
    }
  }
  journal_->DropFrom(0);
  Tell(&UloTxnObserver::PostCommit, databases);
}

void UloTransaction::Abort() {
  Tell(&UloTxnObserver::PreAbort, *this);
  std::vector<UloDatabase*> databases = Databases();
  journal_->Undo();
  End();
  journal_->DropFrom(0);
  Tell(&UloTxnObserver::PostAbort, databases);
}

namespace {
// A step that other databases share goes only when it is the last one of each of them.
bool IsLastOfAll(const std::shared_ptr<UloUndoStep>& step,
                 const std::vector<std::shared_ptr<UloUndoStep>>& (*steps)(UloDatabase*)) {
  return std::all_of(step->databases.begin(), step->databases.end(),
                     [&](UloDatabase* database) { return steps(database).back() == step; });
}
}  // namespace

bool UloTransaction::Undo(UloDatabase* database) {
  if (running_ || database->undo_.empty()) return false;
  std::shared_ptr<UloUndoStep> step = database->undo_.back();
  if (!IsLastOfAll(
          step, [](UloDatabase * d) -> const auto& { return d->undo_; }))
    return false;
  for (UloDatabase* changed : step->databases) Tell(&UloTxnObserver::PreUndo, changed);
  step->journal->Undo();
  for (UloDatabase* changed : step->databases) {
    changed->undo_.pop_back();
    changed->redo_.push_back(step);
  }
  for (UloDatabase* changed : step->databases) Tell(&UloTxnObserver::PostUndo, changed);
  return true;
}

bool UloTransaction::Redo(UloDatabase* database) {
  if (running_ || database->redo_.empty()) return false;
  std::shared_ptr<UloUndoStep> step = database->redo_.back();
  if (!IsLastOfAll(
          step, [](UloDatabase * d) -> const auto& { return d->redo_; }))
    return false;
  for (UloDatabase* changed : step->databases) Tell(&UloTxnObserver::PreRedo, changed);
  step->journal->Redo();
  for (UloDatabase* changed : step->databases) {
    changed->redo_.pop_back();
    changed->undo_.push_back(step);
  }
  for (UloDatabase* changed : step->databases) Tell(&UloTxnObserver::PostRedo, changed);
  return true;
}

UloTransaction::Child::Child() {
  if (UloTransaction* parent = Running()) {
    from_ = parent->journal_->Count();
  } else {
    own_ = std::make_unique<UloTransaction>(L"");
  }
}

void UloTransaction::Child::Commit() {
  if (!std::exchange(open_, false)) return;
  if (own_) own_->Commit();
}

void UloTransaction::Child::Abort() {
  if (!std::exchange(open_, false)) return;
  if (own_) {
    own_->Abort();
  } else if (UloTransaction* parent = Running()) {
    parent->journal_->Undo(from_);
    parent->journal_->DropFrom(from_);
  }
}
