#pragma once

#include <cstddef>

class UloDatabase;
class UloSegment;

// Something of a class's own in the record of the running transaction. The store owns it and destroys it when the
// record is dropped; without a transaction, when the database closes.
class UloTxnBulletin {
 public:
  UloTxnBulletin(UloDatabase* database, UloSegment* segment, int motive = 0, int placement = 1, bool = false);
  UloTxnBulletin(const UloTxnBulletin&) = delete;
  UloTxnBulletin& operator=(const UloTxnBulletin&) = delete;
  virtual ~UloTxnBulletin() = default;

  // Called when the transaction is taken back, by an abort too, and when it is done again.
  virtual void Undo() {}
  virtual void Redo() {}
};
