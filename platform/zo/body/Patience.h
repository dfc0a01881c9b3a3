#pragma once

#include <Message_ProgressIndicator.hxx>
#include <atomic>

#include "zo/body/Topology.h"

namespace zox {

// The limit for operations of the kernel that may not come back by themselves, such as offsets and healing. They ask
// now and then whether to go on; those that succeed do so less than half as often as is allowed here. It is never a
// time: a replay on another machine must decide alike.
//   const Handle(Patience) patience = new Patience(body);
//   heal.Build(patience->Start());  // fails when the patience is at its end
class Patience final : public Message_ProgressIndicator {
 public:
  explicit Patience(const Topology& body) : Patience(100000 + 2000 * static_cast<long>(body.Faces().size())) {}
  explicit Patience(long questions) : left_(questions) {}

 protected:
  Standard_Boolean UserBreak() override { return left_.fetch_sub(1) <= 0; }
  void Show(const Message_ProgressScope&, Standard_Boolean) override {}

 private:
  std::atomic<long> left_;
};

}  // namespace zox
