#pragma once

#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "zo/loft/Loft.h"

class QNxFeature;

// Reads what a loft is computed from, as its states are now.
HWxResult GetLoftForm(const UloRef<QNxFeature>& loft, zox::LoftForm& form);
