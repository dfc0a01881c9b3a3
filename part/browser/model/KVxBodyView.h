#pragma once

#include <vector>

#include "lh/LHxEntry.h"

class GZxSceneDoc;
class KVxBodyEntry;
class KVxEntryBase;
class KVxEntryManager;
class QNxBody;
class QNxClientFeature;
class QNxNode;

// The body view of the browser: the folders list the bodies, and each body the features that made it. Features have an
// entry below the part as well.
namespace KVx {
const LHxEntry::Entries& GetEntryChildren(const UloRef<LHxEntry>& entry);
// Appends the bodies among the children; with `listedOnly` those only that have a row.
void CollectBodyEntries(const UloRef<LHxEntry>& entry, std::vector<UloRef<KVxBodyEntry>>& bodies, bool listedOnly);

// Shows something that makes or changes bodies.
bool IsFeatureLikeEntry(const UloRef<LHxEntry>& entry);
UloRef<KVxEntryBase> GetFirstFeatureChild(const UloRef<LHxEntry>& entry);  // null for none
// After the body was used up, shown or hidden: what makes it turns grey or back, wherever it stands.
void TouchMakers(KVxEntryManager* manager, const UloRef<KVxBodyEntry>& entry);

// Order of the bodies that two entries show; false when one shows none.
bool IsSameBody(const UloRef<LHxEntry>& a, const UloRef<LHxEntry>& b);
bool IsBodyAbove(const UloRef<LHxEntry>& a, const UloRef<LHxEntry>& b);
bool IsBodyBelow(const UloRef<LHxEntry>& a, const UloRef<LHxEntry>& b);

UloRef<KVxBodyEntry> FindBodyEntry(const KVxEntryManager* manager, const UloRef<QNxBody>& body);  // null for none
// The entry of a body. A body without one gets it in the folder of its kind, and stands from then on below the maker
// in the part, too. Null when there is no such folder.
UloRef<KVxBodyEntry> BodyEntryOf(KVxEntryManager* manager, const UloRef<QNxBody>& body, const UloRef<QNxNode>& maker);
// Below these bodies, and no others, at the place of the node that it shows.
void PlaceUnderBodies(KVxEntryManager* manager, const UloRef<LHxEntry>& entry, const UloRef<QNxNode>& shown,
                      const std::vector<UloRef<QNxBody>>& bodies);
void LeaveBodies(KVxEntryManager* manager, const UloRef<LHxEntry>& entry);
// What belongs to a client feature stands below that alone; the topmost one stands below the bodies. False without one.
bool PlaceWithClientFeature(KVxEntryManager* manager, const UloRef<LHxEntry>& entry,
                            const UloRef<QNxClientFeature>& owner);

// The entry of an imported file shows the state of what is in it.
void TouchImportedFile(KVxEntryManager* manager, const UloRef<QNxNode>& changed);

// Rows come or go that no entry was made or deleted for.
void RebuildBrowser(GZxSceneDoc* document);
// A part may have become one of solids, of surfaces, or of several bodies.
void PartKindMayChange(KVxEntryManager* manager, GZxSceneDoc* document, uint32_t hint);
}  // namespace KVx
