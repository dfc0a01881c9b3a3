#pragma once

#include <string>
#include <vector>

#include "PartFixture.h"
#include "RequestChecks.h"

// The lines that a run writes into the transcript.
std::vector<std::wstring> RecordedLines(KVxPartDoc* document, const RunRequest& run);

// The name of the request and the keys of its inputs, in their order.
std::vector<std::wstring> KeysOf(const std::wstring& line);
