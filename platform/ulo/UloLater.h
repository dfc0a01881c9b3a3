#pragma once

#include <exception>
#include <functional>
#include <utility>
#include <vector>

// A load or the delivery of an event: work that must not disturb it waits for its end.
class UloLater {
 public:
  enum EKind { E_Event, E_Load };

  // The work inside an event waits for the outermost one, that of a load for this load only.
  explicit UloLater(EKind kind) : kind_(kind), outer_(running_) {
    if (!running_ || kind == E_Load) running_ = this;
  }
  UloLater(const UloLater&) = delete;
  UloLater& operator=(const UloLater&) = delete;
  // Does the work of the outermost event or load. An error that it throws is the failure of whoever raised the event,
  // unless he has one already. A load goes on without.
  ~UloLater() noexcept(false) {
    if (running_ != this) return;
    std::exception_ptr failure;
    for (size_t i = 0; i < work_.size(); ++i) {  // which may add some
      try {
        std::exchange(work_[i], nullptr)();
      } catch (...) {
        if (!failure) failure = std::current_exception();
      }
    }
    running_ = outer_;
    if (failure && kind_ == E_Event && std::uncaught_exceptions() == exceptions_) std::rethrow_exception(failure);
  }

  static void Do(std::function<void()> work) {
    if (running_) {
      running_->work_.push_back(std::move(work));
    } else {
      work();
    }
  }

 private:
  static inline UloLater* running_ = nullptr;

  EKind kind_;
  int exceptions_ = std::uncaught_exceptions();
  UloLater* outer_;
  std::vector<std::function<void()>> work_;
};
