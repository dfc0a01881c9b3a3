/*
 * Routes messages from where they are made to the log. Post puts a message into the innermost
 * scope of the thread, a scope that ends posts what it still holds one level further out, and
 * outside all scopes Show appends it to the log. Scopes and suspensions form thread-local chains
 * that rely on being destroyed in the reverse order of their making, whereas all threads share the
 * log under its mutex.
 */
#include "hwx/HWxResultMessageParent.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <mutex>
#include <sstream>
#include <utility>

#include "hwx/HWxReport.h"
#include "hwx/HWxStream.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUserMessages.h"

namespace {

thread_local HWxResultMessageParent* innermost = nullptr;
thread_local HWxResultSuspendUserMessages* suspended = nullptr;
HWxResultMessageParent::DropObserver dropObserver;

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
  // Has to come first: Post then reaches the enclosing scope or the log, and not the list that is
  // being walked.
  innermost = enclosing_;
  for (const HWxResult& message : pending_) Post(message);
}

bool HWxResultMessageParent::HasPending(int severity, bool orWorse) const {
  return std::any_of(pending_.begin(), pending_.end(), [=](const HWxResult& message) {
    return message.Severity() == severity || (orWorse && message.Severity() > severity);
  });
}

void HWxResultMessageParent::AbortMessages() {
  if (dropObserver) std::ranges::for_each(pending_, dropObserver);
  pending_.clear();
}

void HWxResultMessageParent::SetDropObserver(DropObserver observer) { dropObserver = std::move(observer); }

void HWxResultMessageParent::Post(const HWxResult& message) {
  // Scopes opened since the suspension still collect; a message is dropped only when it would land
  // outside them.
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
  // PostResult comes here past all scopes, so the suspension has to be asked here too.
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

// Advice is what a text has behind its first sentence, unless it names something of the case at hand.
static std::wstring WithoutAdvice(const HWxResult& message) {
  std::wstring text = message.Text();
  // Loaded without arguments, so advice with a filled-in place differs from this at the end and is
  // kept.
  const std::wstring plain = HWxResult::GetStringFromId(message.Code());
  // For "Bad file. Try again." end is 9 and the last 11 characters go. Without ". " end is the
  // full length and nothing is cut.
  const std::size_t end = std::min(plain.find(L". "), plain.size() - 1) + 1;
  if (text.ends_with(plain.substr(end))) text.resize(text.size() - (plain.size() - end));
  return text;
}

static std::string Tell(const std::string& where, const HWxResult& message, bool follows) {
  HWxStream<std::ostringstream> out;
  const bool isError = message.Severity() == HWxResult::E_Error;
  for (const HWxResult& cause : message.Adopted()) {
    out << Tell(where, cause, follows);
    // From the first cause that is an error, the causes after it and the message itself count as
    // following.
    follows = follows || cause.Severity() == HWxResult::E_Error;
  }
  out << where << ": " << (isError ? "error" : "warning") << " 0x" << std::hex << std::uppercase << message.Code()
      << std::dec;
  if (*message.Source()) out << " at " << message.Source();
  if (message.Line() != 0) out << ", check " << message.Line();
  out << ": " << HWxText::ToUtf8(isError && follows ? WithoutAdvice(message) : message.Text()) << '\n';
  return out.str();
}

std::string HWxUserMessages::Report(const std::string& where, const HWxResult& message) {
  return Tell(where, message, false);
}

std::string HWxUserMessages::ReportNext(const std::string& where, const HWxResult& message) {
  return Tell(where, message, true);
}
