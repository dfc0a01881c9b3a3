#pragma once

#include "qn/part/QNxPart.h"

class UloDatabase;

// A document can hold its part in two forms, folded and flat; one is shown. A request works on the form that its inputs
// belong to, shown or not. Without inputs it is the part that the request was given, else that of the request around
// it. While a request runs one of these lives, and the document answers by it what its part is.
class QNxFormInWork {
 public:
  explicit QNxFormInWork(const UloDatabase* database);
  ~QNxFormInWork() { innermost_ = around_; }
  QNxFormInWork(const QNxFormInWork&) = delete;
  QNxFormInWork& operator=(const QNxFormInWork&) = delete;

  // The form that an object belongs to, or the body of a picked face; null for what belongs to none.
  static UloRef<QNxPart> Of(const UloRefBase& object);
  static UloRef<QNxPart> FlatIn(const UloDatabase* database);  // null for a part that is only folded
  static UloRef<QNxPart> ShownIn(const UloDatabase* database);

  // The one that is worked on; null when nothing tells. Other documents may be worked on meanwhile.
  static UloRef<QNxPart> In(const UloDatabase* database);
  // The database of the running request; null when its document has its part in one form.
  static const UloDatabase* Database() { return innermost_ ? innermost_->database_ : nullptr; }

  // The running request has this input. False when it belongs to another form than those before. A part itself is what
  // the request was given: dialogs have the shown one, and then get a feature of the other.
  static bool Take(const UloRefBase& object);
  // The form of the inputs, the given one only without any.
  static UloRef<QNxPart> Choose(const UloRef<QNxPart>& given);

 private:
  static inline QNxFormInWork* innermost_ = nullptr;

  const UloDatabase* database_;  // null when there is nothing to choose
  UloRef<QNxPart> ofInputs_, given_;
  QNxFormInWork* around_;
};
