#include "browser/geometry/KVxNFxImageEntry.h"

#include "browser/KVxBrowserContext.h"
#include "tq/YLxObjectNodes.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxNFxImageEntry)

void KVxNFxImageEntry::OnTouch(KVxEntryManager*, ETouchHint) { KVx::FollowScene(*this, NFxImageNode::Meta()); }
