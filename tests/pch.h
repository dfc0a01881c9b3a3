#pragma once

// What nearly every test of parts includes; a file still names what it uses.
#include <gtest/gtest.h>

#include "../part/pch.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/PartFixture.h"
