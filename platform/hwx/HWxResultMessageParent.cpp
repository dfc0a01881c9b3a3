#include "hwx/HWxResultMessageParent.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <mutex>
#include <sstream>

#include "hwx/HWxText.h"
#include "hwx/HWxUserMessages.h"

namespace {

thread_local HWxResultMessageParent* innermost = nullptr;
thread_local HWxResultSuspendUserMessages* suspended = nullptr;

struct Log {
  std::mutex mutex;
  std::deque<HWxResult> messages;
  std::size_t count = 0;
};

// Never destroyed: objects that end with the process may still report.
Log& TheLog() {
  static Log& log = *new Log;
  return log;
}

}  // namespace

HWxResultMessageParent::HWxResultMessageParent() : enclosing_(innermost) { innermost = this; }

HWxResultMessageParent::~HWxResultMessageParent() {
  innermost = enclosing_;
  for (const HWxResult& message : pending_) Post(message);
}

bool HWxResultMessageParent::HasPending(int severity, bool orWorse) const {
  return std::any_of(pending_.begin(), pending_.end(), [=](const HWxResult& message) {
    return message.Severity() == severity || (orWorse && message.Severity() > severity);
  });
}

void HWxResultMessageParent::Post(const HWxResult& message) {
  if (suspended && suspended->outside_ == innermost) return;
  if (innermost) {
    innermost->pending_.push_back(message);
  } else {
    HWxUserMessages::Show(message);
  }
}

HWxResultSuspendUserMessages::HWxResultSuspendUserMessages() : enclosing_(suspended), outside_(innermost) {
  suspended = this;
}

HWxResultSuspendUserMessages::~HWxResultSuspendUserMessages() { suspended = enclosing_; }

void HWxUserMessages::Show(const HWxResult& message) {
  if (suspended) return;
  Log& log = TheLog();
  const std::lock_guard lock(log.mutex);
  ++log.count;
  log.messages.push_back(message);
  if (log.messages.size() > kept) log.messages.pop_front();
}

std::vector<HWxResult> HWxUserMessages::Messages() {
  Log& log = TheLog();
  const std::lock_guard lock(log.mutex);
  return {log.messages.begin(), log.messages.end()};
}

std::size_t HWxUserMessages::Count() {
  Log& log = TheLog();
  const std::lock_guard lock(log.mutex);
  return log.count;
}

void HWxUserMessages::Clear() {
  Log& log = TheLog();
  const std::lock_guard lock(log.mutex);
  log.messages.clear();
  log.count = 0;
}

std::string HWxUserMessages::Report(const std::string& where, const HWxResult& message) {
  std::ostringstream out;
  for (const HWxResult& cause : message.Adopted()) out << Report(where, cause);
  out << where << ": " << (message.Severity() == HWxResult::E_Error ? "error" : "warning") << " 0x" << std::hex
      << std::uppercase << message.Code() << std::dec;
  if (*message.Source()) out << " at " << message.Source();
  if (message.Line() != 0) out << ", check " << message.Line();
  out << ": " << HWxText::ToUtf8(message.Text()) << '\n';
  return out.str();
}
