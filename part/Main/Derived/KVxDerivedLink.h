#pragma once

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"

class KVxPartDoc;
class QNxDerivedPart;
class QNxPart;

// Keeps derived parts in line with their sources: base features that bring the bodies of a source in, as they were when
// the user made or updated the derived part.
class KVxDerivedLink {
 public:
  // Takes the present bodies of the source over, whose file is opened for it. The next update of the part shows them.
  static HWxResult Follow(const UloRef<QNxDerivedPart>& derived);
  // The same for all that is out of date. What has lost its source stays as it is.
  static HWxResult FollowAll(const UloRef<QNxPart>& part);
  // Whether a part takes something over from another one, also by way of others.
  static bool DerivesFrom(const UloRef<QNxPart>& part, const UloRef<QNxPart>& source);
  static bool IsAnyOutOfDate(const UloRef<QNxPart>& part);

  // A part that opens learns from the files which of its sources are missing or have changed.
  static void LookForSources(const UloRef<QNxPart>& part);
  static void RecordShape(KVxPartDoc* document);  // for the file
};
