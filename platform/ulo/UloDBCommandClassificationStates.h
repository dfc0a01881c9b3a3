#pragma once

#include <cstdint>

// What kind of change a command makes, as a mask of bits: UloDBCommandClassificationStates{4}.
enum UloDBCommandClassificationStates : std::uint32_t {};
