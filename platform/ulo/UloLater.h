#pragma once

#include <functional>
#include <utility>
#include <vector>

// A load or the delivery of an event: work that must not disturb it waits for its end.
class UloLater {
 public:
  enum EKind { E_Event, E_Load };

  // The work inside an event waits for the outermost one, that of a load for this load only.
  explicit UloLater(EKind kind) : outer_(running_) {
    if (!running_ || kind == E_Load) running_ = this;
  }
  UloLater(const UloLater&) = delete;
  UloLater& operator=(const UloLater&) = delete;
  ~UloLater() {
    if (running_ != this) return;
    for (size_t i = 0; i < work_.size(); ++i) std::exchange(work_[i], nullptr)();  // which may add some
    running_ = outer_;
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

  UloLater* outer_;
  std::vector<std::function<void()>> work_;
};
