#pragma once

#include <cstdint>

// The kind of change that a command makes, as a mask of bits: UloDBCommandClassificationStates{4}.
enum UloDBCommandClassificationStates : std::uint32_t {};
