/*
 * Finds the driver behind a wire or wire set, and answers which sketches it takes and whether
 * anything uses its wires. The answers come from the inputs and users of the nodes, so no separate
 * list has to be kept.
 */
#include "qn/sketch/QNxWireDriver.h"

ULO_REGISTER(QNxWireDriver)

UloRef<QNxWireDriver> QNxWireDriver::Of(const UloRef<QNxState>& wires) {
  if (!wires) return {};
  for (const UloRef<QNxNode>& input : wires->Inputs()) {
    if (UloRef<QNxWireDriver> driver(input); driver) return driver;
  }
  const UloRef<QNxWireSet> set(wires);
  const std::vector<UloRef<QNxWire>> members = set ? set->GetWires() : std::vector<UloRef<QNxWire>>();
  // A set without a driver of its own is judged by its first wire alone.
  return members.empty() ? UloRef<QNxWireDriver>() : Of(members.front());
}

void QNxWireDriver::GetSketches(QNxNodeOutput sketches) const {
  for (const UloRef<QNxNode>& input : Inputs()) {
    if (UloRef<QNxSketch>(input)) sketches.Add(input);
  }
}

bool QNxWireDriver::IsUsed() const {
  const UloRef<QNxWireSet> set = GetWireSet();
  const std::vector<UloRef<QNxWire>> wires = GetWires();
  // Either is enough: users may hold the set or a single wire.
  return (set && !set->Users().empty()) ||
         std::any_of(wires.begin(), wires.end(), [](const auto& wire) { return wire && !wire->Users().empty(); });
}

void QNxWireDriver::MarkUsersOf(const UloRef<QNxPlanarSketch>& sketch) {
  for (const UloRef<QNxNode>& user : sketch->Users()) {
    if (!UloRef<QNxWireDriver>(user)) user->MarkEdited(true);
  }
}
