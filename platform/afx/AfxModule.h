#pragma once

#include <span>

// What a shared library does when it is loaded, from one list in one place: the steps run in its order and are undone
// in the reverse order.
struct AfxModuleStep {
  void (*attach)();
  void (*detach)();
};

class AfxModule {
 public:
  constexpr explicit AfxModule(std::span<const AfxModuleStep> steps) : steps_(steps) {}

  bool IsAttached() const { return attached_; }
  void Attach() {
    if (attached_) return;
    for (const AfxModuleStep& step : steps_) {
      if (step.attach) step.attach();
    }
    attached_ = true;
  }
  void Detach() {
    if (!attached_) return;
    for (auto step = steps_.rbegin(); step != steps_.rend(); ++step) {
      if (step->detach) step->detach();
    }
    attached_ = false;
  }

 private:
  std::span<const AfxModuleStep> steps_;
  bool attached_ = false;
};
