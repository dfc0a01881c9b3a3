#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "hwx/HWxResult.h"

// Collects the errors and warnings that its thread makes while it lives; scopes nest. What is pending at its end
// passes to the enclosing scope, and from the outermost one to the user-message log. An error made outside every
// scope goes to the log at once.
class HWxResultMessageParent {
 public:
  HWxResultMessageParent();
  ~HWxResultMessageParent();
  HWxResultMessageParent(const HWxResultMessageParent&) = delete;
  HWxResultMessageParent& operator=(const HWxResultMessageParent&) = delete;

  bool HasPendingMessages() const { return !pending_.empty(); }
  // Whether a message of exactly that severity waits in this scope, or with orWorse one of at least that severity.
  bool HasPending(int severity, bool orWorse) const;
  std::size_t Count() const { return pending_.size(); }
  const std::vector<HWxResult>& Pending() const { return pending_; }
  void AbortMessages();

  // Hears of each message that is dropped, on the thread that made it: why something was tried in vain before another
  // way was found. Set while nothing is computed.
  using DropObserver = std::function<void(const HWxResult& dropped)>;
  static void SetDropObserver(DropObserver observer);

  static void Post(const HWxResult& message);

 private:
  friend class HWxResult;

  HWxResultMessageParent* enclosing_;
  std::vector<HWxResult> pending_;
};

// While it lives, what its thread would tell the user is dropped, also when it would first pass to a scope that was
// there before.
class HWxResultSuspendUserMessages {
 public:
  HWxResultSuspendUserMessages();
  ~HWxResultSuspendUserMessages();
  HWxResultSuspendUserMessages(const HWxResultSuspendUserMessages&) = delete;
  HWxResultSuspendUserMessages& operator=(const HWxResultSuspendUserMessages&) = delete;

 private:
  friend class HWxResultMessageParent;

  HWxResultSuspendUserMessages* enclosing_;
  HWxResultMessageParent* outside_;
};
