/*
 * Makes results, reads what their shared record holds and gathers pending messages beneath the
 * error that sums them up.
 */
#include "hwx/HWxResult.h"

#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxStringResource.h"
#include "hwx/HWxUserMessages.h"

HWxResult::HWxResult(std::uint32_t code, const char* source, int line, const HWxGUID& facility, Texts arguments) {
  // Code 0 is success: record_ stays null and nothing is posted.
  if (code == 0) return;
  record_ = new Record{code, line, source, facility, std::move(arguments), {}};
  if (Severity() >= E_Warning) HWxResultMessageParent::Post(*this);
}

const HWxResult::Texts& HWxResult::Arguments() const {
  static const Texts none;
  return record_ ? record_->arguments : none;
}

const std::vector<HWxResult>& HWxResult::Adopted() const {
  static const std::vector<HWxResult> none;
  return record_ ? record_->adopted : none;
}

std::wstring HWxResult::Text() const {
  return record_ ? HWxUtil::LoadHWxMessage(record_->code, record_->arguments) : std::wstring();
}

std::wstring HWxResult::GetStringFromId(std::uint32_t id) { return HWxUtil::LoadHWxMessage(id); }

void HWxResult::Adopt(HWxResultMessageParent& scope) {
  if (!record_) return;
  // The list is taken out before this error is put in as the only one pending.
  std::vector<HWxResult> messages = std::move(scope.pending_);
  scope.pending_ = {*this};
  for (HWxResult& message : messages) {
    // This error was posted when made and may be in the list itself; a record that adopted itself
    // would keep itself alive.
    if (message.record_ != record_) record_->adopted.push_back(std::move(message));
  }
}

void HWxResult::PostResult() const {
  if (record_) HWxUserMessages::Show(*this);
}
