#pragma once

#include <memory>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "ulo/UloJournal.h"
#include "ulo/UloRef.h"

class UloDatabase;
class UloSegment;
class UloTransaction;

// Told of every transaction, and of an undo or redo once for each database that it changes; the default answers do
// nothing.
class UloTxnObserver {
 public:
  UloTxnObserver();
  UloTxnObserver(const UloTxnObserver&) = delete;
  UloTxnObserver& operator=(const UloTxnObserver&) = delete;
  virtual ~UloTxnObserver();

  virtual HWxResult PreCommit(UloTransaction&);
  virtual HWxResult PostCommit(const std::vector<UloDatabase*>&);
  virtual HWxResult PreAbort(UloTransaction&);
  virtual HWxResult PostAbort(const std::vector<UloDatabase*>&);
  virtual HWxResult PreUndo(UloDatabase*);
  virtual HWxResult PostUndo(UloDatabase*);
  virtual HWxResult PreRedo(UloDatabase*);
  virtual HWxResult PostRedo(UloDatabase*);
};

// Changes to persistent objects of any number of databases that are made, or taken back, as one. There is one
// running transaction in a process; what is not committed when it is destroyed is aborted.
class UloTransaction {
 public:
  explicit UloTransaction(std::wstring name);
  UloTransaction(const UloTransaction&) = delete;
  UloTransaction& operator=(const UloTransaction&) = delete;
  ~UloTransaction();

  static UloTransaction* Running() { return running_; }

  const std::wstring& Name() const { return name_; }
  std::vector<UloDatabase*> Databases() const;  // those that were changed so far

  // Makes one undo step of the changes; `also` get it too, though nothing of them has changed.
  void Commit(const std::vector<UloDatabase*>& also = {});
  // Makes no undo step: the changes join the last one, so that it still finds everything as it left it. Without one
  // they are final.
  void CommitToLastStep();
  void Abort();

  // An object whose deletion was announced; should it still be there at the end, its next deletion is news again.
  static void Announced(const UloRefBase& object);

  static bool Undo(UloDatabase* database);
  static bool Redo(UloDatabase* database);

  // A part of the running transaction that can be taken back by itself; with no transaction it stands alone.
  class Child {
   public:
    Child();
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;
    ~Child() { Abort(); }
    void Commit();
    void Abort();

   private:
    std::unique_ptr<UloTransaction> own_;
    size_t from_ = 0;
    bool open_ = true;
  };

 private:
  friend class UloDatabase;

  void End();

  static inline UloTransaction* running_ = nullptr;

  std::wstring name_;
  std::unique_ptr<UloJournal> journal_;
};
