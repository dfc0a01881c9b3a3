/*
 * Builds the row of a matched edge or loop and gives it the stretchy form of its state icon while
 * E_Adaptive is set. Both constructors try the subject as a loop and as an edge, and the
 * conversion that does not fit leaves its field null.
 */
#include "browser/features/KVxFaceLoopEntry.h"

#include "lh/YLxBrowserIcons.h"
#include "ulo/UloStream.h"

ULO_REGISTER(KVxFaceLoopEntry)

KVxFaceLoopEntry::KVxFaceLoopEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxMatchedEntity>& subject)
    : KVxEntryFrame(arrangement, subject),
      loop_(UloRef<QNxMatchedLoop>(subject)),
      edge_(UloRef<QNxMatchedEdge>(subject)) {}

KVxFaceLoopEntry::KVxFaceLoopEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxMatchedEntity>& subject,
                                   const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryFrame(parent, subject, anchor, before),
      loop_(UloRef<QNxMatchedLoop>(subject)),
      edge_(UloRef<QNxMatchedEdge>(subject)) {}

uint32_t KVxFaceLoopEntry::StateIcon(const LHxContext& context) const {
  const uint32_t icon = KVxEntryFrame::StateIcon(context);
  return StateFlagIsSet(E_Adaptive) ? YLxBrowserUtil::StretchyForm(icon) : icon;
}
