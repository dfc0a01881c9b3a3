#pragma once

#include <string>
#include <vector>

#include "lh/KVxEntryBase.h"

class KVxEntryManager;
class QNxBody;
class QNxFeature;
class QNxPart;

// Rules for the entries of all that makes or changes bodies: they stand below the bodies, and are grey while none of
// those is seen.
namespace KVx {
enum class Seen { Yes, HiddenByView, Unknown };
Seen SeenByBodies(const KVxEntryBase& maker, const LHxContext& context);  // that the entry stands below
COLORREF ColorOfMaker(const KVxEntryBase& maker, bool bodiesHidden, const LHxContext& context);

// The part whose bodies are kept track of; null when those of the feature are not.
UloRef<QNxPart> PartWithBodies(const KVxEntryBase& maker, const UloRef<QNxFeature>& feature);
bool IsConsumed(const UloRef<QNxPart>& part, const UloRef<QNxBody>& body);
// A body that was used up counts by its entry, any other by its scene node.
bool AreHidden(const KVxEntryManager* manager, const UloRef<QNxPart>& part, const std::vector<UloRef<QNxBody>>& bodies);

bool IsInFoldedPart(const UloRef<QNxNode>& maker);  // bodies are listed for it alone, not for flat patterns

const std::wstring& SuppressionMark(const KVxEntryBase& entry);  // behind its label
}  // namespace KVx
