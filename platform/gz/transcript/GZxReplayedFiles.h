#pragma once

#include <string>

#include "hwx/HWxResult.h"

// A transcript may come from anybody, so its replay replaces no file but those that it has made itself.
namespace GZxReplayedFiles {
void Begin();                               // a replay does
HWxResult Check(const std::wstring& path);  // before a document is saved there
void Written(const std::wstring& path);
}  // namespace GZxReplayedFiles
