#pragma once

#include <cstdint>
#include <string>

// A colour with red in the lowest byte, then green and blue
using COLORREF = std::uint32_t;

inline constexpr int COLOR_WINDOW = 5;
inline constexpr int COLOR_BTNFACE = 15;
inline constexpr int COLOR_GRAYTEXT = 17;

// Black for a colour that nothing is drawn in.
COLORREF GetSysColor(int index);

// The same id for the same name while the process lives; fits 16 bits. 0 when there are too many names.
std::uint32_t RegisterClipboardFormatW(const std::wstring& name);

// A number that nobody can foresee; answers 0.
int rand_s(unsigned* number);
