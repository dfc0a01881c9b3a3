/*
 * Chooses a body of a part by two rules that look only at its solid bodies with a shape. When a
 * rule finds no answer it leaves the caller's reference as it was, so that should be null at the
 * call if null is to mean no choice.
 */
#include "qn/feature/QNxAutoselectUtil.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"

static std::vector<UloRef<QNxBody>> SolidsWithShape(const UloRef<QNxPart>& part) {
  std::vector<UloRef<QNxBody>> bodies = part ? part->GetSolidBodies() : std::vector<UloRef<QNxBody>>();
  std::erase_if(bodies, [](const UloRef<QNxBody>& body) { return body->IsNull(); });
  return bodies;
}

void QNxAutoselectUtil::BasicSelectionRule(const UloRef<QNxPart>& part, UloRef<QNxBody>& body) {
  const std::vector<UloRef<QNxBody>> bodies = SolidsWithShape(part);
  if (bodies.size() == 1) body = bodies.front();
}

void QNxAutoselectUtil::LastChanceSelection(const UloRef<QNxPart>& part, UloRef<QNxBody>& body) {
  const std::vector<UloRef<QNxBody>> bodies = SolidsWithShape(part);
  const auto lastChange = [](const UloRef<QNxBody>& one) {
    // A body without changers counts as 0, and among equal ids the first in the part's order wins.
    return one->GetChangers().empty() ? 0u : one->GetChangers().back()->GetChronoId();
  };
  const auto last = std::ranges::max_element(bodies, {}, lastChange);
  if (last != bodies.end()) body = *last;
}
