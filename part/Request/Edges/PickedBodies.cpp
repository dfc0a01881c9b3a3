/*
 * Turns the picks of a feature into the list of bodies they belong to and stores it at the given
 * state position. On reading it does nothing.
 */
#include "Request/Edges/PickedBodies.h"

#include <algorithm>

#include "yl/feature/FeatureStates.h"
#include "yl/feature/PickList.h"

void PickedBodies::Pass(FeatureStates& states, std::size_t position, const std::vector<const PickList*>& picks) {
  if (states.IsReading()) return;
  std::vector<ZOxENTITY> entities;
  for (const PickList* one : picks) states.Try(one->Find(states.Part(), entities));
  std::vector<UloRef<QNxBody>> bodies;
  for (const ZOxENTITY& entity : entities) {
    const UloRef<QNxBody> body = states.Part()->GetBody(entity);
    // Two edges of one body add it once, and entities without a body add nothing. Bodies keep the
    // order in which they are first met.
    if (body && std::ranges::find(bodies, body) == bodies.end()) bodies.push_back(body);
  }
  states.Bodies(position, bodies);
}
