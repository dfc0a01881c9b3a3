#pragma once

#include <string>

#include "zo/handles/ZOxENTITY.h"

// The stored form of a body as text, for lines of the transcript.
namespace zox {
std::wstring ToText(const ZOxBODY& body);
ZOxBODY BodyFromText(const std::wstring& text);  // null for a text that is no body
}  // namespace zox
