/*
 * Scopes on a chain decide which of a document's two parts a request works on. The constructor
 * puts its scope in front of innermost_ and the destructor puts the former one back, so scopes
 * must end in the reverse order of their start. Take and Choose write to the innermost scope only,
 * and In reads the chain from there outwards.
 */
#include "qn/part/QNxFormInWork.h"

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/part/QNxIFxPart.h"
#include "ulo/IFxInterfaceSet.h"
#include "zo/handles/UloKernelEntityWrapper.h"

static IFxPart* PartIn(const UloDatabase* database) {
  return FindInterface<IFxPart>(database ? Ulo::InterfaceSetOf(database) : nullptr, HWxGuidForIFxPart());
}

// Without a flat pattern database_ stays null, so Take accepts all inputs and Choose returns what
// it was given; the scope still joins the chain.
QNxFormInWork::QNxFormInWork(const UloDatabase* database)
    : database_(FlatIn(database) ? database : nullptr), around_(std::exchange(innermost_, this)) {}

UloRef<QNxPart> QNxFormInWork::FlatIn(const UloDatabase* database) {
  IFxPart* part = PartIn(database);
  return part ? part->GetFlatPatternPart() : nullptr;
}

UloRef<QNxPart> QNxFormInWork::ShownIn(const UloDatabase* database) {
  IFxPart* part = PartIn(database);
  return part ? part->GetPart() : nullptr;
}

UloRef<QNxPart> QNxFormInWork::Of(const UloRefBase& object) {
  const UloRef<UloKernelEntityWrapper> picked(object);
  const UloRef<QNxObject> node = picked ? QNxFaceOrigin::BodyOf(picked) : UloRef<QNxObject>(object);
  const UloRef<QNxFragment> fragment = node ? QNxFragment::Of(node) : nullptr;
  return UloRef<QNxPart>(fragment ? fragment->GetContainer() : nullptr);
}

UloRef<QNxPart> QNxFormInWork::In(const UloDatabase* database) {
  // Within a scope ofInputs_ goes before given_, but a nearer scope with just a given_ still beats
  // the inputs of one around it.
  for (const QNxFormInWork* scope = innermost_; scope && database; scope = scope->around_) {
    if (scope->database_ != database) continue;
    if (scope->ofInputs_) return scope->ofInputs_;
    if (scope->given_) return scope->given_;
  }
  return {};
}

bool QNxFormInWork::Take(const UloRefBase& object) {
  if (!innermost_ || !innermost_->database_ || Ulo::DatabaseOf(object) != innermost_->database_) return true;
  if (const UloRef<QNxPart> part(object); part) {
    innermost_->given_ = part;
    return true;
  }
  const UloRef<QNxPart> form = Of(object);
  // The first input fixes the form: after one from the flat part, an input from the folded part
  // leaves ofInputs_ as it is and yields false.
  if (form && !innermost_->ofInputs_) innermost_->ofInputs_ = form;
  return !form || form == innermost_->ofInputs_;
}

UloRef<QNxPart> QNxFormInWork::Choose(const UloRef<QNxPart>& given) {
  if (!innermost_ || !innermost_->database_) return given;
  if (given && Ulo::DatabaseOf(given) != innermost_->database_) return given;
  if (innermost_->ofInputs_) return innermost_->ofInputs_;
  if (given) innermost_->given_ = given;
  return given;
}
