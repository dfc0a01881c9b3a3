#pragma once

#include <string>

#include "hwx/HWxResult.h"
#include "qn/node/QNxNodeSet.h"
#include "ulo/UloRef.h"

class KVxSrvRootDPNode;
class QNxDerivedAssembly;
class QNxPart;
struct ShrinkWrapOptions;

// The life of a derived part, which takes bodies over from another part or from an assembly, its source, and follows
// them:
// - Made, it has a base feature for each body that the user chose, or one for all solids that he wants joined.
// - When the source changes, also in its file, the derived part is out of date until the user updates it. The features
//   then bring the bodies in as they are now, and new bodies get features of their own.
// - The feature of a body that the source has lost waits for it without a shape.
// - A body that was edited here stays as the user left it, and a feature that he has deleted stays away.
// - Without its source the part keeps what it has; the source is looked for whenever the part opens or is updated.
class KVxDerivedLink {
 public:
  // Into the target of the choice. The next update of the part shows the bodies.
  static HWxResult Make(const KVxSrvRootDPNode& chosen);
  // Derives a part from the file of an assembly, each body in its place and as simple as the options ask for.
  static HWxResult Make(const UloRef<QNxPart>& part, const std::wstring& assembly, const ShrinkWrapOptions& options);
  // The same bodies anew, as other options ask for. The rows of those that the options leave out are for the caller to
  // delete.
  static HWxResult Change(const UloRef<QNxDerivedAssembly>& link, const ShrinkWrapOptions& options, QNxNodes& leftOut);
  // Takes over whatever has changed, for the next update. Links that can't follow are marked, and told about.
  static void FollowAll(const UloRef<QNxPart>& part);
  static bool IsAnyOutOfDate(const UloRef<QNxPart>& part);
  // Warns of sources that lack changes of their own sources: the part is up to date with them, and yet it is not.
  static void TellWhatIsBehind(const UloRef<QNxPart>& part);

  // A part that opens learns which of its sources are missing.
  static void LookForSources(const UloRef<QNxPart>& part);
};
