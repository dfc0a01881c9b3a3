#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ulo/UloRef.h"

struct GZxTranscriptParts;

// The form of a part that a line works on, see QNxFormInWork. A replay would take the shown one, so it has a key
// when that was another:
//   [{…}#1] FixedPointReq | Position = Point3 1,0,2 | Form = Int 0 |;        1: the flat pattern
namespace GZxTranscriptForm {
inline const std::wstring kKey = L"Form";

std::wstring Told(const std::wstring& line);  // by the running request
// Chooses the form for the request that a line is about to make: by the key, else by the objects that the lines name.
void Take(GZxTranscriptParts& parts, const std::wstring_view* told, const std::vector<std::wstring_view>& lines);

// The objects that a line names, those of picked faces too.
std::vector<UloRefBase> ObjectsIn(GZxTranscriptParts& parts, std::wstring_view line);
}  // namespace GZxTranscriptForm
