#pragma once

#include <optional>
#include <string>
#include <vector>

#include "PartFixture.h"
#include "ulo/UloFile.h"
#include "ulo/UloRevisions.h"

// A segment as it was stored by earlier revisions of classes, at an earlier version of its type.
struct OlderSegment {
  std::wstring name;
  UloRevisions classes;
  std::optional<uint32_t> version = {};  // the present one without it
};

// Gives the file of a document that is closed other contents for some of its segments.
template <class Document>
void ReplaceSegments(const Document& document, const std::vector<UloFile::Content>& contents);

// Saves the part or assembly, closes it, and opens the file with these segments in their older form.
template <class Document>
void OpenOlder(Document& document, const std::vector<OlderSegment>& older);
