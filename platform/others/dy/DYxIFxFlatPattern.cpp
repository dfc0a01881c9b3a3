/*
 * Recognizes a flat pattern by the attribute on its part. Each query starts from that mark: a
 * sketch is judged by its fragment, a fragment by its container, and without the mark the answer
 * is false or null.
 */
#include "others/dy/DYxIFxFlatPattern.h"

#include "qn/body/DYxFlatPattern.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxSketch.h"
#include "tq/KVxPartNode.h"
#include "tq/TQxSceneTagMap.h"

static UloRef<DYxFlatPatternPartAttribute> MarkOf(const UloRef<QNxObject>& part) {
  return part ? part->FindAttribute<DYxFlatPatternPartAttribute>() : nullptr;
}

bool DYxIFxFlatPattern::IsFlatPatternPart(const UloRef<QNxFragment>& fragment) {
  return fragment && MarkOf(fragment->GetContainer());
}

bool DYxIFxFlatPattern::IsFlatPatternSketch(const UloRef<QNxSketch>& sketch) {
  return sketch && IsFlatPatternPart(sketch->GetFragment());
}

UloRef<QNxNode> DYxIFxFlatPattern::GetFlatPatternNode(const UloRef<QNxPart>& part) {
  const UloRef<DYxFlatPatternPartAttribute> mark = MarkOf(part);
  if (!mark) return {};
  // The first constraint wins if both are set; if neither is, the result is null although the part
  // is marked.
  if (mark->GetVQKFlatPatternConstraint()) return mark->GetVQKFlatPatternConstraint();
  return mark->GetdataMFlatPatternConstraint();
}

UloRef<KVxPartNode> DYxIFxFlatPattern::GetPartNode(const UloRef<QNxPart>& part) {
  return MarkOf(part) ? TQxDataUtil::GetSceneTagMap()->GetScene<KVxPartNode>(part) : nullptr;
}

bool DYxIFxFlatPattern::IsOutOfDate(const UloRef<QNxPart>& part) {
  const UloRef<QNxNode> node = GetFlatPatternNode(part);
  // A part that is not flat, or has no node yet, counts as up to date.
  return node && node->IsEdited();
}
