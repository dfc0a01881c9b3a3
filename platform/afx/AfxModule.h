#pragma once

#include <span>

// One step of loading a shared library. A module has its steps in one list: they run in its order and are undone in the
// reverse order.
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
