#include "qn/part/QNxAutoselectUtil.h"

#include <algorithm>

#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxPart.h"

static std::vector<UloRef<QNxBody>> SolidsWithShape(const UloRef<QNxPart>& part) {
  std::vector<UloRef<QNxBody>> bodies = part ? part->GetSolidBodies() : std::vector<UloRef<QNxBody>>();
  std::erase_if(bodies, [](const UloRef<QNxBody>& body) { return body->IsNull(); });
  return bodies;
}

UloRef<QNxBody> QNxAutoselectUtil::BasicSelectionRule(const UloRef<QNxPart>& part) {
  const std::vector<UloRef<QNxBody>> bodies = SolidsWithShape(part);
  return bodies.size() == 1 ? bodies.front() : UloRef<QNxBody>();
}

UloRef<QNxBody> QNxAutoselectUtil::LastChanceSelection(const UloRef<QNxPart>& part) {
  const std::vector<UloRef<QNxBody>> bodies = SolidsWithShape(part);
  const auto changed = [](const UloRef<QNxBody>& body) {
    return body->GetChangers().empty() ? 0 : body->GetChangers().back()->GetChronoId();
  };
  const auto last = std::ranges::max_element(bodies, {}, changed);
  return last == bodies.end() ? UloRef<QNxBody>() : *last;
}
