#pragma once

#include <string>
#include <vector>

#include "PartFixture.h"
#include "ulo/UloFile.h"
#include "ulo/UloRevisions.h"

// A segment as it was stored by earlier revisions of classes, at an earlier version of its type.
struct OlderSegment {
  std::wstring name;
  UloRevisions classes;
  uint32_t version;
};

// Gives the file of a part that is closed other contents for some of its segments.
void ReplaceSegments(const Part& part, const std::vector<UloFile::Content>& contents);

// Saves the part, closes it, and opens the file with these segments in their older form.
void OpenOlder(Part& part, const std::vector<OlderSegment>& older);
