#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "PartFixture.h"
#include "hwx/HWxResult.h"

// Checks that hold for every request. `run` runs it, or several, on the document and answers the result.
using RunRequest = std::function<HWxResult(KVxPartDoc* document)>;

// When it fails, and after it is undone when it succeeds, every open document is stored as before.
void ExpectUndone(KVxPartDoc* document, const RunRequest& run);

// The recorded transcript, replayed on the same start, gives the same document.
void ExpectReplays(Part& part, const RunRequest& run);

// Saved, closed and opened again the document is the same.
void ExpectStored(Part& part);

// A case of lines that make a part, the last of which fails with the code and leaves the part as it was before it.
struct RefusedLines {
  RefusedLines(std::vector<std::wstring> itsLines, std::uint32_t itsCode) : lines(std::move(itsLines)), code(itsCode) {}
  RefusedLines(const std::wstring& line, std::uint32_t itsCode) : lines{line}, code(itsCode) {}

  std::vector<std::wstring> lines;
  std::uint32_t code;
};
void ExpectRefused(const std::vector<std::wstring>& start, const std::vector<RefusedLines>& cases,
                   const char* source = nullptr);
