#pragma once

#include <functional>

#include "PartFixture.h"
#include "hwx/HWxResult.h"

// What holds for every request. `run` runs it, or several, on the document and answers the result.
using RunRequest = std::function<HWxResult(KVxPartDoc* document)>;

// When it fails, and after it is undone when it succeeds, every open document is stored as before.
void ExpectUndone(KVxPartDoc* document, const RunRequest& run);

// The recorded transcript, replayed on the same start, gives the same document.
void ExpectReplays(Part& part, const RunRequest& run);

// Saved, closed and opened again the document is the same.
void ExpectStored(Part& part);
